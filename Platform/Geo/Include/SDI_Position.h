#pragma once

#include "API_Bytes.h"
#include "UTL_RefCounter.h"

/**
 * Measured and computed values. Metres, radians and days everywhere. Ordinates: grid north, east, height;
 * ellipsoidal latitude, longitude, height; cartesian X, Y, Z.
 */
namespace SDI {

/** What the ordinates of a position mean. */
class CoordinateReferenceSystemC {
public:
    enum CoordSystemKindT {
        SYSTEM_NONE,
        SYSTEM_CARTESIAN,
        SYSTEM_ELLIPSOIDAL,
        SYSTEM_GRID,
        SYSTEM_HEIGHT_ONLY
    };
    enum GeodeticDatumKindT { DATUM_WGS84, DATUM_LOCAL };
    enum HeightKindT { HEIGHT_NONE, HEIGHT_ELLIPSOIDAL, HEIGHT_ORTHOMETRIC };

    CoordinateReferenceSystemC() = default;
    CoordinateReferenceSystemC(CoordSystemKindT system, GeodeticDatumKindT datum, HeightKindT height)
        : m_SystemKind(system), m_DatumKind(datum), m_HeightKind(height)
    {
    }
    CoordinateReferenceSystemC(int system, int datum, int height)
        : CoordinateReferenceSystemC(CoordSystemKindT(system), GeodeticDatumKindT(datum), HeightKindT(height))
    {
    }
    bool operator==(const CoordinateReferenceSystemC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_SystemKind, m_DatumKind, m_HeightKind);
    }

    UTL_FIELD(CoordSystemKindT, SystemKind, SYSTEM_NONE)
    UTL_FIELD(GeodeticDatumKindT, DatumKind, DATUM_WGS84)
    UTL_FIELD(HeightKindT, HeightKind, HEIGHT_NONE)
};

class CoordinatePointC {
public:
    CoordinatePointC() = default;
    CoordinatePointC(double ord1, double ord2, double ord3) : m_Ord1(ord1), m_Ord2(ord2), m_Ord3(ord3) {}
    bool operator==(const CoordinatePointC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_Ord1, m_Ord2, m_Ord3);
    }

    UTL_FIELD(double, Ord1, 0)
    UTL_FIELD(double, Ord2, 0)
    UTL_FIELD(double, Ord3, 0)
};

/** Least and greatest ordinates. Not set while its system kind is 0. */
class RectangleC {
public:
    RectangleC() = default;
    RectangleC(const CoordinatePointC& bottomLeft, const CoordinatePointC& topRight,
               const CoordinateReferenceSystemC& crs)
        : m_BottomLeft(bottomLeft), m_TopRight(topRight), m_CRS(crs)
    {
    }
    bool operator==(const RectangleC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_BottomLeft, m_TopRight, m_CRS);
    }

    UTL_FIELD(CoordinatePointC, BottomLeft, {})
    UTL_FIELD(CoordinatePointC, TopRight, {})
    UTL_FIELD(CoordinateReferenceSystemC, CRS, {})
};

/** Cofactors in north, east and up, whatever system the ordinates are in. */
class QMatrixC {
public:
    QMatrixC() = default;
    QMatrixC(double nn, double ne, double nu, double ee, double eu, double uu)
        : m_NN(nn), m_NE(ne), m_NU(nu), m_EE(ee), m_EU(eu), m_UU(uu)
    {
    }
    bool operator==(const QMatrixC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_NN, m_NE, m_NU, m_EE, m_EU, m_UU);
    }

    UTL_FIELD(double, NN, 0)
    UTL_FIELD(double, NE, 0)
    UTL_FIELD(double, NU, 0)
    UTL_FIELD(double, EE, 0)
    UTL_FIELD(double, EU, 0)
    UTL_FIELD(double, UU, 0)
};

class CoordinateQualityC {
public:
    /** Which ordinates have a quality. */
    enum StatusT : unsigned { QUALITY_NORTH = 1, QUALITY_EAST = 2, QUALITY_HEIGHT = 4, QUALITY_FULL = 7 };

    CoordinateQualityC() = default;
    /** From the mean errors of place and height in metres; an infinite error stands for an unknown one. */
    CoordinateQualityC(double place, double height);
    CoordinateQualityC(const QMatrixC& matrix, double meanError, unsigned status)
        : m_QMatrix(matrix), m_MeanError(meanError), m_Status(status)
    {
    }
    bool operator==(const CoordinateQualityC&) const = default;
    bool IsEqual(const CoordinateQualityC& other) const { return *this == other; }

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_QMatrix, m_MeanError, m_Status);
    }

    UTL_FIELD(QMatrixC, QMatrix, {})
    UTL_FIELD(double, MeanError, 0)
    UTL_FIELD(unsigned, Status, 0)
};

/**
 * The mean error of a weighted mean. Measurements have part of their errors in common, so their mean is
 * at most twice as good as one of them. When they lie farther apart than their own errors explain, the
 * mean is as uncertain as that.
 */
class MeanErrorC {
public:
    /** Adds a measurement with its own mean error, its weight and the square of its distance to the mean. */
    void Add(double error, double weight, double square);
    /** Infinite without measurements, and when the error of one is not known. */
    double Get() const;

private:
    double m_dWeights = 0;
    double m_dSquares = 0;
    double m_dVarianceOfOne = 0;
    double m_dVarianceOfMean = 0;
};

/** The geoid undulation by which a height was converted. */
class UndulationMementoC {
public:
    bool operator==(const UndulationMementoC&) const = default;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_Undulation, m_DatumKind, m_Valid);
    }

    UTL_FIELD(float, Undulation, 0)
    UTL_FIELD(CoordinateReferenceSystemC::GeodeticDatumKindT, DatumKind,
              CoordinateReferenceSystemC::DATUM_WGS84)
    UTL_FIELD(bool, Valid, false)
};

/** A place with what is known of its origin and quality. */
class PositionC {
public:
    /** The lower, the better. An empty position has 0. */
    enum CoordinateClassEnumT {
        CLASS_EMPTY = 0,
        CLASS_CONTROL = 15,
        CLASS_ADJUSTED = 20,
        CLASS_REFERENCE = 25,
        CLASS_AVERAGED = 30,
        CLASS_MEASURED = 35,
        CLASS_NAVIGATED = 40,
        CLASS_ESTIMATED = 45,
        CLASS_NONE = 50
    };
    enum CoordinateSubClassEnumT {
        SUBCLASS_NONE = 0,
        SUBCLASS_TPS = 1,
        SUBCLASS_GNSS_CODE = 2,
        SUBCLASS_GNSS_FLOAT = 3,
        SUBCLASS_GNSS_FIXED = 4,
        SUBCLASS_HEIGHT_ONLY = 8,
        SUBCLASS_POSITION_ONLY = 9,
        SUBCLASS_FULL = 10
    };
    enum InstrumentGroupKindT { GROUP_UNKNOWN = 0, GROUP_TPS = 1, GROUP_GNSS_OTHER = 2, GROUP_GNSS = 3 };
    /** Which application or method gave the coordinates. Further numbers stand in
     * FWK_PointSources.h. */
    enum CoordinateSourceEnumT : int {
        SOURCE_UNKNOWN = 0,
        // Automatic points, and the offset points beside their line
        SOURCE_GNSS_AUTO_POINT = 52,
        SOURCE_GNSS_OFFSET_1 = 53,
        SOURCE_GNSS_OFFSET_2 = 54,
        SOURCE_TPS_AUTO_POINT = 81,
        SOURCE_TPS_OFFSET_1 = 82,
        SOURCE_TPS_OFFSET_2 = 83
    };
    enum CQKindT { CQ_HEIGHT = 1, CQ_POSITION = 2, CQ_BOTH = 3 };

    PositionC() = default;
    PositionC(const CoordinateReferenceSystemC& crs, const CoordinatePointC& coords)
        : m_CRS(crs), m_Coords(coords)
    {
    }
    bool operator==(const PositionC&) const = default;

    double GetOrd1() const { return m_Coords.GetOrd1(); }
    double GetOrd2() const { return m_Coords.GetOrd2(); }
    double GetOrd3() const { return m_Coords.GetOrd3(); }

    /** 0 without system, 1 height only, 2 without height, else 3. */
    int GetNumOfDimensions() const;

    /** Mean error in metres; false when the kind's quality is not known. */
    bool CalculateCQ(int kind, float& quality) const;
    /** The mean error for a comparison with a limit: an unknown one is infinite, and so over every limit. */
    float GetCQ(int kind) const;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_CRS, m_Coords, m_CoordinateClass, m_CoordinateSubClass, m_InstrumentGroup,
                m_CoordinateSourcePos, m_CoordinateSourceHgt, m_Quality, m_UndulationMemento);
    }

    UTL_FIELD(CoordinateReferenceSystemC, CRS, {})
    UTL_FIELD(CoordinatePointC, Coords, {})
    UTL_FIELD(CoordinateClassEnumT, CoordinateClass, CLASS_EMPTY)
    UTL_FIELD(CoordinateSubClassEnumT, CoordinateSubClass, SUBCLASS_NONE)
    UTL_FIELD(InstrumentGroupKindT, InstrumentGroup, GROUP_UNKNOWN)
    UTL_FIELD(CoordinateSourceEnumT, CoordinateSourcePos, SOURCE_UNKNOWN)
    UTL_FIELD(CoordinateSourceEnumT, CoordinateSourceHgt, SOURCE_UNKNOWN)
    UTL_FIELD(CoordinateQualityC, Quality, {})
    UTL_FIELD(UndulationMementoC, UndulationMemento, {})
};

}  // namespace SDI
