#pragma once

#include <optional>

#include "ODM/GenericResult.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

namespace ODM {

/** A point id with its codes. Each measurement of the point is a technical point. */
class DbAbstractPointC : public DbObjectC {
    ODM_OBJECT(AbstractPoint)

    const StringC& GetPointId() const { return m_PointId; }
    /** The technical points of the point get the id, too. An id exists once in a job: throws when another
     * point has it, and the old id stays. An empty id may occur any number of times. */
    void SetPointId(const StringC& id);

    ODM_BITS(unsigned long, Status)

    /** Null for a free point that is no copy of a stored one. */
    DbCodeInstanceSetC* GetCodeInstanceSet() const;

protected:
    void OnCreated() override;

private:
    /** Throws when another point has the id. If that point has no technical points
     * left, it is deleted instead. */
    void claim(const StringC& id);

    StringC m_PointId;
    mutable PartC<DbCodeInstanceSetC> m_oCodeInstances;
};

/** One measured, typed or computed position of a point. */
class DbTechnicalPointC : public DbResultOwnerC {
    ODM_OBJECT(TechnicalPoint)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_PointId = 1, SC_TimeStamp = 2, SC_Place = 4 };
    enum StatusT : unsigned long {
        ST_Deleted = 1,
        ST_StakedOutSecond = 4,
        ST_StakedOut = 8,
        ST_UnknownBacksight = 0x220
    };
    enum AveragingStatusT : unsigned short { AS_Never = 1, AS_Always = 2 };

    DbAbstractPointRefC GetAbstractPoint() const { return Present(m_AbstractPoint); }
    /** The id of a stored point, known without reading its abstract point. */
    const StringC& GetPointId() const { return m_PointId; }
    void SetAbstractPoint(const DbAbstractPointRefC& point);

    const SDI::PositionC& GetPosition() const { return m_Position; }
    /** The position's coordinate class becomes the point's. */
    void SetPosition(const SDI::PositionC& position);
    SDI::PositionC::CoordinateClassEnumT GetCoordinateClass() const
    {
        return m_Position.GetCoordinateClass();
    }
    void SetCoordinateClass(SDI::PositionC::CoordinateClassEnumT coordinateClass);

    /** Days (MJD) on the clock of the instrument, in the time zone that was set then. */
    ODM_FIELD(double, TimeStamp, 0)
    ODM_REFERENCE(DbApplicationC, CreatorApplication)
    ODM_BITS(unsigned long, Status)
    ODM_BITS(unsigned short, AveragingStatus)

    bool HasGPSMeasData() const { return m_GPSMeasData.has_value(); }
    bool GetGPSMeasData(SDI::GPSMeasDataC& data) const;
    void SetGPSMeasData(const SDI::GPSMeasDataC& data);

protected:
    void OnCreated() override;
    ProbeC GetProbe() const override;

private:
    friend class DbAbstractPointC;
    friend class DbFirstCodeC;

    StringC pointId() const;

    DbAbstractPointRefC m_AbstractPoint;
    /** A copy of the abstract point's id, since selections sort by it. */
    mutable StringC m_PointId;
    SDI::PositionC m_Position;
    std::optional<SDI::GPSMeasDataC> m_GPSMeasData;
};

/** A note of an application about a technical point: the role of the point, and further values. */
class DbPointResultC : public DbResultOwnerC {
    ODM_OBJECT(PointResult)

    ODM_FIELD(StringC, RoleName, {})
    ODM_FIELD(double, TimeStamp, 0)
    ODM_REFERENCE(DbTechnicalPointC, TechnicalPoint)
    ODM_REFERENCE(DbApplicationC, Application)
    ODM_BITS(unsigned long, Status)

    const DbGenericResultC* GetGenericPointResData() const { return PeekGenericResult(); }
    void SetGenericPointResData(const DbGenericResultC& data) { SetGenericResult(data); }
};

/** A reference station of real-time measurements, as it was received. */
class DbGpsReferenceStationC : public DbObjectC {
    ODM_OBJECT(GpsReferenceStation)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_ReferenceId = 1 };
    enum ReferencePositionTypeT { RPT_None = 0 };

    ODM_FIELD(unsigned short, ReferenceId, 0)
    ODM_FIELD(ReferencePositionTypeT, ReferencePositionType, RPT_None)
    ODM_FIELD(ReferencePositionTypeT, MeasuringPoint, RPT_None)
    ODM_FIELD(SDI::CoordinateReferenceSystemC, CoordinateReferenceSystem, {})
    ODM_FIELD(SDI::CoordinatePointC, Coordinates, {})
    ODM_FIELD(float, AntennaHeight, 0)
    ODM_FIELD(StringC, AntennaName, {})
    ODM_FIELD(unsigned char, AntennaType, 0)
    ODM_FIELD(unsigned char, AntennaMeasType, 0)
    ODM_REFERENCE(DbTechnicalPointC, StationPoint)
    ODM_BITS(unsigned short, Status)
};

/** Points whose id is the text or, with wildcards, matches it: "*" is any characters, "?" one character. */
class DbTechPointIdFilterC : public DbTechnicalPointFilterC {
public:
    DbTechPointIdFilterC(const StringC& text, bool wildcards) : m_sText(text), m_bWildcards(wildcards) {}
    ODM_FILTER(DbTechPointIdFilterC)

private:
    StringC m_sText;
    bool m_bWildcards;
};

/** Points with an id from start to end, both included. An empty start or end is no limit. */
class DbTechPointIdRangeFilterC : public DbTechnicalPointFilterC {
public:
    DbTechPointIdRangeFilterC(const StringC& start, const StringC& end) : m_sStart(start), m_sEnd(end) {}
    ODM_FILTER(DbTechPointIdRangeFilterC)

private:
    StringC m_sStart;
    StringC m_sEnd;
};

/** Points with a time stamp from start to end, both included, and means with such a measurement. */
class DbTechPointTimeRangeFilterC : public DbTechnicalPointFilterC {
public:
    DbTechPointTimeRangeFilterC(double start, double end) : m_dStart(start), m_dEnd(end) {}
    ODM_FILTER(DbTechPointTimeRangeFilterC)

private:
    double m_dStart;
    double m_dEnd;
};

/**
 * Points that have all bits of the positive mask set and all of the negative mask clear. A selection without
 * this filter leaves out the points marked deleted; with it only the masks count, so (0, 0) gives all points.
 */
class DbTechPointStatusFilterC : public DbTechnicalPointFilterC {
public:
    DbTechPointStatusFilterC(unsigned long positive, unsigned long negative)
        : m_PositiveMask(positive), m_NegativeMask(negative)
    {
    }
    ODM_FILTER(DbTechPointStatusFilterC)
    FilterTypeT GetFilterType() const override { return FT_Status; }

    UTL_FIELD(unsigned long, PositiveMask, 0)
    UTL_FIELD(unsigned long, NegativeMask, 0)
};

/** Points of some coordinate classes. Bits of the mask: 1 class 50, 2 class 15, 4 class 20, 8 class 25, 16
 * class 30, 32 class 35, 64 class 40, 128 class 45. */
class DbTechPointCoordinateClassFilterC : public DbTechnicalPointFilterC {
public:
    explicit DbTechPointCoordinateClassFilterC(unsigned long mask = 0) : m_uMask(mask) {}
    ODM_FILTER(DbTechPointCoordinateClassFilterC)
    FilterTypeT GetFilterType() const override { return FT_CoordinateClass; }

    /** Passes this class only. */
    void SetCoordinateClass(SDI::PositionC::CoordinateClassEnumT coordinateClass);

private:
    unsigned long m_uMask;
};

class DbTechPointInstrumentGroupFilterC : public DbTechnicalPointFilterC {
public:
    explicit DbTechPointInstrumentGroupFilterC(int group, bool = false) : m_iGroup(group) {}
    ODM_FILTER(DbTechPointInstrumentGroupFilterC)

private:
    int m_iGroup;
};

/** Points with the datum of the system; if `height` also with its height kind, and unless `anySystem` also
 * with its system kind, for which cartesian and ellipsoidal count as one. */
class DbTechPointCoordinateSystemFilterC : public DbTechnicalPointFilterC {
public:
    DbTechPointCoordinateSystemFilterC(const SDI::CoordinateReferenceSystemC& system, bool, bool height,
                                       bool anySystem)
        : m_oSystem(system), m_bHeight(height), m_bAnySystem(anySystem)
    {
    }
    ODM_FILTER(DbTechPointCoordinateSystemFilterC)

private:
    SDI::CoordinateReferenceSystemC m_oSystem;
    bool m_bHeight;
    bool m_bAnySystem;
};

/** The point has one of the codes; without any code nothing passes. */
class DbTechPointCodeDescriptorFilterC : public DbTechnicalPointFilterC {
public:
    ODM_FILTER(DbTechPointCodeDescriptorFilterC)
    void AppendCodeDescriptor(const DbCodeDescriptorRefC& code);

private:
    std::vector<unsigned long> m_auCodes;
};

/** Of each point id one technical point: among those that pass the status and class filters of the same list,
 * the one of the lowest coordinate class; of several in that class the one stored last. */
class DbTechPointMainPointFilterC : public DbTechnicalPointFilterC {
public:
    ODM_FILTER(DbTechPointMainPointFilterC)
    FilterTypeT GetFilterType() const override { return FT_MainPoint; }
};

/** Leaves out the points with these unique ids, also when the main one of a point id is chosen: the next one
 * takes its place. */
class DbTechPointWithoutFilterC : public DbTechnicalPointFilterC {
public:
    explicit DbTechPointWithoutFilterC(std::vector<unsigned long> ids) : m_auIds(std::move(ids)) {}
    ODM_FILTER(DbTechPointWithoutFilterC)

private:
    std::vector<unsigned long> m_auIds;
};

/**
 * Points in a rectangle. Points in a local grid are compared with the rectangle in local grid, all
 * others by latitude and longitude with the one in WGS84, which may begin west of the 180th
 * meridian and end east of it.
 */
class DbTechPointRectangleFilterC : public DbTechnicalPointFilterC {
public:
    enum ReturnCodeT { RFRC_OK = 0, RFRC_BadRectangle = 1 };
    enum ConsistencyT { CR_Okay = 0, CR_NoRectangle = 1 };

    ODM_FILTER(DbTechPointRectangleFilterC)
    ReturnCodeT AppendRectangle(const SDI::RectangleC& rectangle);
    ConsistencyT CheckConsistency() const;

private:
    SDI::RectangleC m_oGrid;
    SDI::RectangleC m_oWGS84;
};

/** Points whose distance to a place can be told. With this filter, criterion
 * SC_Place sorts the nearest first. */
class DbTechPointDistanceSortFilterC : public DbTechnicalPointFilterC {
public:
    enum ConsistencyT { CR_Okay = 0, CR_NoPlace = 1 };

    DbTechPointDistanceSortFilterC(const SDI::CoordinateReferenceSystemC& system,
                                   const SDI::CoordinatePointC& coordinates)
        : m_oSystem(system), m_oCoordinates(coordinates)
    {
    }
    ODM_FILTER(DbTechPointDistanceSortFilterC)
    FilterTypeT GetFilterType() const override { return FT_DistanceSort; }
    ConsistencyT CheckConsistency() const;

private:
    SDI::CoordinateReferenceSystemC m_oSystem;
    SDI::CoordinatePointC m_oCoordinates;
};

}  // namespace ODM
