#pragma once

#include "CVT_Parameters.h"
#include "ODM/Object.h"
#include "SDI_Position.h"

namespace ODM {

using ProjectionKindT = CVT::ProjectionKindT;
using TransformationKindT = CVT::TransformationKindT;
using TransformationModelKindT = CVT::TransformationModelKindT;
/** One end of a control-point pair. */
using DbTransformationControlPointC = CVT::TransformationControlPointC;

// The parameter sets are the converter's own classes.
using DbProjectionParamC = CVT::PrjParamC;
using DbTransverseMercatorPrjParamC = CVT::TransverseMercatorPrjParamC;
using DbUtmPrjParamC = CVT::UtmPrjParamC;
using DbLambertPrjParamC = CVT::LambertPrjParamC;
using DbCustomizedPrjParamC = CVT::CustomizedPrjParamC;
using DbObliqueMercatorPrjParamC = CVT::ObliqueMercatorPrjParamC;
using DbCassiniSoldnerPrjParamC = CVT::CassiniSoldnerPrjParamC;
using DbMercatorPrjParamC = CVT::MercatorPrjParamC;
using DbLambert2PrjParamC = CVT::Lambert2PrjParamC;
using DbPolarStereographicPrjParamC = CVT::PolarStereographicPrjParamC;
using DbRectifiedSkewedOrthoPrjParamC = CVT::RectifiedSkewedOrthoPrjParamC;
using DbDoubleStereographicPrjParamC = CVT::DoubleStereographicPrjParamC;
using DbTransverseMercatorXXPrjParamC = CVT::TransverseMercatorXXPrjParamC;

using DbTransformationParamC = CVT::TrfParamC;
using DbHelmert3dTrfParamC = CVT::Helmert3dTrfParamC;
using DbHelmert2dTrfParamC = CVT::Helmert2dTrfParamC;
using DbAffine2dTrfParamC = CVT::Affine2dTrfParamC;
using DbApprox1dTrfParamC = CVT::Approx1dTrfParamC;
using DbAffineCol3dTrfParamC = CVT::AffineCol3dTrfParamC;

/** The parameters of a transformation made of two others, one for the location and one for the height. It
 * names their records; the converter's class of this kind holds the transformations themselves. */
class DbHybrid3dTrfParamC : public DbTransformationParamC {
public:
    TransformationKindT GetKind() const override { return CVT::TRF_HYBRID_3D; }
    std::unique_ptr<DbTransformationParamC> Clone() const override
    {
        return std::make_unique<DbHybrid3dTrfParamC>(*this);
    }
    /** The unique ids of the transformations, and the height kind. */
    std::string ToBytes() const override;

    // Null for a part that has parts itself: in a damaged job a transformation could be its own part.
    DbTransformationRefC GetLocationTransformation() const { return single(m_oLocation); }
    DbTransformationRefC GetHeightTransformation() const { return single(m_oHeight); }
    void SetLocationTransformation(const DbTransformationRefC& location) { m_oLocation = location; }
    void SetHeightTransformation(const DbTransformationRefC& height) { m_oHeight = height; }
    UTL_FIELD(CVT::HeightKindT, HeightKind, CVT::HeightKindT(1))

private:
    static DbTransformationRefC single(const DbTransformationRefC& part);

    DbTransformationRefC m_oLocation;
    DbTransformationRefC m_oHeight;
};

/** Status bit of the records that the instrument brings. */
inline constexpr unsigned char CS_PREDEFINED = 1;

class DbEllipsoidC : public DbObjectC {
    ODM_OBJECT(Ellipsoid)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };

    DbEllipsoidC() = default;
    DbEllipsoidC(const StringC& name, double semiMajorAxis, double flattening, double time,
                 unsigned char status)
        : m_Name(name), m_SemiMajorAxis(semiMajorAxis), m_Flattening(flattening), m_LastModified(time),
          m_Status(status)
    {
    }

    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(double, SemiMajorAxis, 0)
    /** f itself, not its inverse. */
    ODM_FIELD(double, Flattening, 0)
    ODM_FIELD(double, LastModified, 0)
    ODM_BITS(unsigned char, Status)

protected:
    void CheckUnused() const override;
};

class DbProjectionC : public DbObjectC {
    ODM_OBJECT(Projection)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };

    DbProjectionC() = default;
    DbProjectionC(const StringC& name, double time, unsigned char status,
                  const DbProjectionParamC& parameters);

    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(double, ModificationTime, 0)
    ODM_BITS(unsigned char, Status)

    /** Follows the class of the parameter set. */
    ProjectionKindT GetProjectionKind() const;
    /** The record's own set, no copy; null for kind 0. Whoever writes into the set of a
     * stored record calls mark_modified. */
    DbProjectionParamC* GetProjectionParameters() const { return m_Parameters.get(); }
    void SetProjectionParameters(const DbProjectionParamC& parameters);

protected:
    void CheckUnused() const override;

private:
    CopiedC<DbProjectionParamC> m_Parameters;
};

class DbTransformationC : public DbObjectC {
    ODM_OBJECT(Transformation)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };

    DbTransformationC() = default;
    DbTransformationC(const StringC& name, double time, unsigned char status,
                      const DbTransformationParamC& parameters);

    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(double, ModificationTime, 0)
    ODM_BITS(unsigned char, Status)

    /** Follows the class of the parameter set. */
    TransformationKindT GetTransformationKind() const;
    /** The record's own set, no copy; null for kind 0. Whoever writes into the set of a
     * stored record calls mark_modified. */
    DbTransformationParamC* GetTransformationParameters() const { return m_Parameters.get(); }
    void SetTransformationParameters(const DbTransformationParamC& parameters);

    /** Null for a free record that is no copy of a stored one. */
    DbControlPointPairSetC* GetControlPointPairSet() const;

protected:
    void CheckUnused() const override;

private:
    CopiedC<DbTransformationParamC> m_Parameters;
    mutable PartC<DbControlPointPairSetC> m_oPairs;
};

class DbGeoidModelC : public DbObjectC {
    ODM_OBJECT(GeoidModel)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };

    DbGeoidModelC() = default;
    DbGeoidModelC(const StringC& name, const std::string& fileName,
                  SDI::CoordinateReferenceSystemC::CoordSystemKindT system,
                  SDI::CoordinateReferenceSystemC::GeodeticDatumKindT datum, double time)
        : m_Name(name), m_FileName(fileName), m_SystemKind(system), m_DatumKind(datum), m_LastModified(time)
    {
    }

    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(std::string, FileName, {})
    ODM_FIELD(SDI::CoordinateReferenceSystemC::CoordSystemKindT, SystemKind, {})
    ODM_FIELD(SDI::CoordinateReferenceSystemC::GeodeticDatumKindT, DatumKind, {})
    ODM_FIELD(double, LastModified, 0)
    ODM_BITS(unsigned char, Status)

protected:
    void CheckUnused() const override;
};

/** A country-specific grid model. */
class DbCSCSModelC : public DbObjectC {
    ODM_OBJECT(CSCSModel)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };
    /** What the model corrects. The numbered names are for programs that were written with them. */
    enum CSCSModelKindT {
        CMK_None = 0,
        CMK_1 = 1,
        CMK_2 = 2,
        CMK_3 = 3,
        CMK_4 = 4,
        CMK_Geographic = CMK_1,
        CMK_Datum = CMK_2,
        CMK_Grid = CMK_3
    };

    DbCSCSModelC() = default;
    DbCSCSModelC(const StringC& name, const std::string& fileName, const std::string& originalFileName,
                 CSCSModelKindT kind, double time)
        : m_Name(name), m_FileName(fileName), m_OriginalFileName(originalFileName), m_ModelKind(kind),
          m_LastModified(time)
    {
    }

    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(std::string, FileName, {})
    ODM_FIELD(std::string, OriginalFileName, {})
    ODM_FIELD(CSCSModelKindT, ModelKind, CMK_None)
    ODM_FIELD(double, LastModified, 0)
    ODM_BITS(unsigned char, Status)

protected:
    void CheckUnused() const override;
};

/** A coordinate system, made of the records that it names. */
class DbTransformationSetC : public DbObjectC {
    ODM_OBJECT(TransformationSet)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };
    /** Which transformation the system uses. The numbered names are for programs that were written with
     * them. */
    enum KindT {
        TSK_None = 0,
        TSK_1 = 1,
        TSK_2 = 2,
        TSK_3 = 3,
        TSK_WGS84 = 8,
        TSK_PZ90 = 9,
        TSK_Classic3D = TSK_1,
        TSK_OneStep = TSK_2,
        TSK_TwoStep = TSK_3
    };
    enum ResidualDistributionKindT {
        RDK_None = 0,
        RDK_InverseDistance = 1,
        RDK_InverseDistance2 = 2,
        RDK_InverseDistance32 = 3,
        RDK_Multiquadric = 4
    };

    DbTransformationSetC() = default;
    DbTransformationSetC(KindT kind, const StringC& name, unsigned char status,
                         SDI::CoordinateReferenceSystemC::GeodeticDatumKindT targetDatum, double time,
                         ResidualDistributionKindT residuals)
        : m_Kind(kind), m_Name(name), m_TargetDatum(targetDatum), m_ResidualDistributionKind(residuals),
          m_ModificationTime(time), m_Status(status)
    {
    }

    ODM_FIELD(KindT, Kind, TSK_None)
    ODM_FIELD(StringC, Name, {})
    ODM_FIELD(SDI::CoordinateReferenceSystemC::GeodeticDatumKindT, TargetDatum, {})
    ODM_FIELD(ResidualDistributionKindT, ResidualDistributionKind, RDK_None)
    ODM_FIELD(double, ModificationTime, 0)
    ODM_BITS(unsigned char, Status)
    ODM_REFERENCE(DbEllipsoidC, ReferenceEllipsoid)
    ODM_REFERENCE(DbProjectionC, Projection)
    ODM_REFERENCE(DbTransformationC, DatumTransformation)
    ODM_REFERENCE(DbTransformationC, ProjectedTransformation)
    ODM_REFERENCE(DbTransformationC, LocalTransformation)
    ODM_REFERENCE(DbGeoidModelC, GeoidModel)
    ODM_REFERENCE(DbCSCSModelC, CSCSModel)
};

/** The same point before and after a transformation. */
class DbControlPointPairC : public DbObjectC {
    ODM_OBJECT(ControlPointPair)

    ODM_REFERENCE(DbTransformationC, Transformation)
    ODM_BITS(unsigned char, Status)
    ODM_FIELD(DbTransformationControlPointC, SourcePoint, {})
    ODM_FIELD(DbTransformationControlPointC, DestinationPoint, {})
    ODM_FIELD(SDI::CoordinatePointC, DestinationResidual, {})
};

/** Transformations of one kind. */
class DbTrfKindFilterC : public DbTransformationFilterC {
public:
    explicit DbTrfKindFilterC(int kind, bool = false) : m_iKind(kind) {}
    ODM_FILTER(DbTrfKindFilterC)

    int GetKind() const { return m_iKind; }

private:
    int m_iKind;
};

/** Projections that have all bits of `set` in their status, and none of `clear`. */
class DbPrjStatusFilterC : public DbProjectionFilterC {
public:
    DbPrjStatusFilterC(unsigned char set, unsigned char clear) : m_uSet(set), m_uClear(clear) {}
    ODM_FILTER(DbPrjStatusFilterC)

private:
    unsigned char m_uSet;
    unsigned char m_uClear;
};

}  // namespace ODM
