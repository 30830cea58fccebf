#pragma once

#include "GMP_Geometry.h"
#include "ODM/Object.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

namespace ODM {

/** The geometry of a feature. It is kept as bytes until somebody changes it in place: `own` makes an object
 * of them, which counts from then on. A copy takes the geometry as it is at that moment. */
class HeldGeometryC {
public:
    HeldGeometryC() = default;
    explicit HeldGeometryC(std::string bytes) : m_sBytes(std::move(bytes)) {}
    HeldGeometryC(const HeldGeometryC& other) : m_sBytes(other.bytes()) {}
    HeldGeometryC& operator=(const HeldGeometryC& other);

    std::string bytes() const { return m_spOwn ? m_spOwn->ToBytes() : m_sBytes; }
    /** A new object made of the bytes, null without geometry. Local geometries get
     * the active coordinate system. */
    GMP::RefCountPtrC<GMP::GeometryC> made() const { return GMP::GeometryC::FromBytes(bytes()); }
    const GMP::RefCountPtrC<GMP::GeometryC>& own();

private:
    std::string m_sBytes;
    GMP::RefCountPtrC<GMP::GeometryC> m_spOwn;
};

/** A line, an area or a terrain layer. */
class DbFeatureC : public DbObjectC {
    ODM_OBJECT(Feature)

    enum SortCriterionEnumT {
        SC_UniqueId = 0,
        SC_FeatureId = 1,
        SC_CreationTime = 2,
        SC_ModificationTime = 3,
        SC_CreatorApplication = 4,
        /** Feature type, then lines before areas, then id. */
        SC_TypeAndId = 5,
        SC_Place = 6
    };
    enum _FeatureTypeT { FT_None = 0, FT_Ordinary = 1, FT_NotEditable = 6 };
    enum StatusT : unsigned long {
        /** The points of the feature are measured one by one, not logged. */
        ST_ByHand = 4
    };
    /** Which new points join the feature while it is open. The numbered names are for programs that were
     * written with them. */
    enum StoredPointKindT {
        SPK_None = 0,
        SPK_1 = 1,
        SPK_2 = 2,
        SPK_3 = 3,
        SPK_4 = 4,
        SPK_5 = 5,
        SPK_All = SPK_1,
        SPK_Measured = SPK_2,
        SPK_AutoPoints = SPK_3,
        SPK_Offset1 = SPK_4,
        SPK_Offset2 = SPK_5
    };

    ODM_FIELD(StringC, FeatureId, {})
    ODM_FIELD(_FeatureTypeT, FeatureType, FT_None)
    ODM_FIELD(StoredPointKindT, StoredPointKind, SPK_None)
    /** Days, like the modification time. */
    ODM_FIELD(double, CreationTime, 0)
    ODM_FIELD(double, ModificationTime, 0)
    ODM_REFERENCE(DbApplicationC, CreatorApplication)
    ODM_FIELD(SDI::DisplayAttributesC, DisplayAttributes, {})
    ODM_BITS(unsigned long, Status)

    /** A copy of the geometry of a stored feature, which only SetGeometry changes; of a free feature the
     * geometry itself, to be changed in place. */
    GMP::RefCountPtrC<GMP::GeometryC> GetGeometry() const;
    void SetGeometry(const GMP::GeometryC* geometry);
    void SetGeometry(const GMP::RefCountPtrC<GMP::GeometryC>& geometry) { SetGeometry(geometry.get()); }
    GMP::GeometryBaseC::TypeT GetGeometryType() const { return m_GeometryType; }
    /** Triangles of a terrain layer, counted without making the layer, which may be large. */
    int GetTriangleCount() const { return GMP::TerrainModelC::CountTriangles(m_Geometry.bytes()); }
    /** For probes: only features of this geometry type compare equal. */
    void SetGeometryType(GMP::GeometryBaseC::TypeT type);

    /** Null for a free feature that is no copy of a stored one. */
    DbCodeInstanceSetC* GetCodeInstanceSet() const;

protected:
    ProbeC GetProbe() const override;

private:
    GMP::GeometryBaseC::TypeT m_GeometryType = {};
    mutable HeldGeometryC m_Geometry;
    mutable PartC<DbCodeInstanceSetC> m_oCodeInstances;
};

/** A note of an application about a feature: the role of the feature. */
class DbFeatureResultC : public DbObjectC {
    ODM_OBJECT(FeatureResult)

    ODM_REFERENCE(DbFeatureC, Feature)
    ODM_FIELD(StringC, RoleName, {})
    ODM_FIELD(double, TimeStamp, 0)
    ODM_REFERENCE(DbApplicationC, Application)
};

/** A feature as part of another one. */
class DbFeatureRelationC : public DbObjectC {
    ODM_OBJECT(FeatureRelation)

    enum RolesOfChildT : unsigned long { RC_Centerline = 4, RC_Excluded = 8 };

    ODM_REFERENCE(DbFeatureC, ParentFeature)
    ODM_REFERENCE(DbFeatureC, ChildFeature)
    ODM_BITS(unsigned long, RolesOfChildFlag)
};

/** Makes a polyline the centerline of a road. */
class DbRoadStationingC : public DbObjectC {
    ODM_OBJECT(RoadStationing)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Polyline = 2 };

    ODM_REFERENCE(DbFeatureC, Polyline)
    ODM_REFERENCE(DbFeatureC, Centerline)
};

class DbFeatureTypeFilterC : public DbFeatureFilterC {
public:
    explicit DbFeatureTypeFilterC(int type, bool = false) : m_iType(type) {}
    ODM_FILTER(DbFeatureTypeFilterC)

private:
    int m_iType;
};

/** Features of some geometry types. The mask has the bit 1 << type for each: 48
 * lines, 192 areas, 16384 terrain. */
class DbFeatureGeometryTypeFilterC : public DbFeatureFilterC {
public:
    explicit DbFeatureGeometryTypeFilterC(unsigned long mask, bool = false) : m_uMask(mask) {}
    ODM_FILTER(DbFeatureGeometryTypeFilterC)

private:
    unsigned long m_uMask;
};

/** The feature has one of the codes; without any code nothing passes. */
class DbFeatureCodeDescriptorFilterC : public DbFeatureFilterC {
public:
    ODM_FILTER(DbFeatureCodeDescriptorFilterC)
    void AppendCodeDescriptor(const DbCodeDescriptorRefC& code);

private:
    std::vector<unsigned long> m_auCodes;
};

class DbFeatureApplicationFilterC : public DbFeatureFilterC {
public:
    explicit DbFeatureApplicationFilterC(const DbApplicationRefC& application);
    ODM_FILTER(DbFeatureApplicationFilterC)

private:
    unsigned long m_uApplication;
};

/** Features whose envelope touches the rectangle. */
class DbFeatureRectangleFilterC : public DbFeatureFilterC {
public:
    ODM_FILTER(DbFeatureRectangleFilterC)
    void SetRectangle(const SDI::RectangleC& rectangle) { m_oRectangle = rectangle; }

private:
    SDI::RectangleC m_oRectangle;
};

/** Features that were stored while another coordinate system was active. Those in latitude and longitude
 * count, too: the active system may have a grid for them. */
class DbFeatureOldSystemFilterC : public DbFeatureFilterC {
public:
    ODM_FILTER(DbFeatureOldSystemFilterC)
};

class DbFeatureRelationParentFilterC : public DbFeatureRelationFilterC {
public:
    explicit DbFeatureRelationParentFilterC(const DbFeatureRefC& parent, bool = false);
    ODM_FILTER(DbFeatureRelationParentFilterC)

private:
    unsigned long m_uParent;
};

class DbFeatureResultRolenameFilterC : public DbFeatureResultFilterC {
public:
    explicit DbFeatureResultRolenameFilterC(const StringC& name) : m_sName(name) {}
    ODM_FILTER(DbFeatureResultRolenameFilterC)

private:
    StringC m_sName;
};

}  // namespace ODM
