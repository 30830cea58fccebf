#pragma once

#include "CVT_Converter.h"
#include "UTL_RefCounter.h"

/** Shapes of vertices. x = east, y = north, z = height; a missing coordinate is not a number. */
namespace GMP {

using RefCountC = UTL::RefCounterC;
template <class T>
using RefCountPtrC = UTL::RefPtrC<T>;

/** Whether building or changing a geometry has worked. Functions that only ask answer bool. */
enum ResultT : std::int32_t {
    S_OK = 0,
    E_FAIL = static_cast<std::int32_t>(0x80004005),
    E_INVALIDARG = static_cast<std::int32_t>(0x80070057)
};
constexpr bool SUCCEEDED(ResultT result) { return result >= 0; }
constexpr bool FAILED(ResultT result) { return result < 0; }

double GetQuietNAN4Double();
bool IsNAN(double value);

/** What the numbers of a geometry mean. Never changes once made. */
class SpatialReferenceC : public RefCountC {
public:
    enum TypeT { SR_UNKNOWN, SR_GEOGRAPHIC, SR_PROJECTED };
    using CrsT = SDI::CoordinateReferenceSystemC;

    SpatialReferenceC(TypeT type, const CrsT& crs, const CVT::ConverterC& converter)
        : m_eType(type), m_oCRS(crs), m_oConverter(converter)
    {
    }

    TypeT GetType() const { return m_eType; }
    CrsT GetCoordinateReferenceSystem() const { return m_oCRS; }
    CrsT::CoordSystemKindT GetSystemKind() const { return m_oCRS.GetSystemKind(); }
    CrsT::GeodeticDatumKindT GetDatumKind() const { return m_oCRS.GetDatumKind(); }
    CrsT::HeightKindT GetHeightKind() const { return m_oCRS.GetHeightKind(); }

    bool IsEqual(const SpatialReferenceC& other) const;

    /** The coordinate system of a local reference. */
    const CVT::ConverterC& converter() const { return m_oConverter; }

private:
    TypeT m_eType;
    CrsT m_oCRS;
    CVT::ConverterC m_oConverter;
};

using SpatialReferencePtrT = RefCountPtrC<const SpatialReferenceC>;

/** Latitude and longitude; WGS84 unless a coordinate system is given. */
class GeographicCoordinateSystemC : public SpatialReferenceC {
public:
    GeographicCoordinateSystemC() : SpatialReferenceC(SR_GEOGRAPHIC, {2, 0, 1}, {}) {}
    explicit GeographicCoordinateSystemC(const CVT::ConverterC& local)
        : SpatialReferenceC(SR_GEOGRAPHIC, {2, 1, 1}, local)
    {
    }
};

/** The grid of a coordinate system. */
class ProjectedCoordinateSystemC : public SpatialReferenceC {
public:
    explicit ProjectedCoordinateSystemC(const CVT::ConverterC& local)
        : SpatialReferenceC(SR_PROJECTED, {3, 1, local.GetGridHeightKind()}, local)
    {
    }
};

/** Local coordinates of which only the kind is known, grid or ellipsoidal. */
class UnknownCoordinateSystemC : public SpatialReferenceC {
public:
    explicit UnknownCoordinateSystemC(int systemKind, const CVT::ConverterC& local = {})
        : SpatialReferenceC(SR_UNKNOWN, {systemKind, 1, 1}, local)
    {
    }
};

/** A coordinate system, and the reference that geometries in it have. */
class GeoTransformationSetC : public RefCountC {
public:
    explicit GeoTransformationSetC(const CVT::TransformationSetC& set = {});

    const SpatialReferencePtrT& GetTargetReference() const { return m_spTarget; }

private:
    SpatialReferencePtrT m_spTarget;
};

/** The active coordinate system for geometries; it follows CVT::ActiveCoordSysC. */
class ActiveCoordSysDefC {
public:
    /** The reference of the active coordinate system: a new object whenever the system has changed. */
    SpatialReferencePtrT GetSpatialReference() const;
};

/** Null before a coordinate system is active. */
ActiveCoordSysDefC* GetActiveCoordSysDef();

class ProjectionHelperC {
public:
    /** False when nothing connects the two. */
    static bool CanProject(const SpatialReferencePtrT& from, const SpatialReferencePtrT& to);
};

/** Stands for a swap file of geometries. Only its name is kept: nothing is ever written to it. */
class DataFileC {
public:
    void Close() {}
    void Delete() {}
};

class GeometryEnvironmentC {
public:
    static GeometryEnvironmentC& Instance();
    static void Initialize(const StringC& swapFile) { Instance().m_sSwapFile = swapFile; }
    static void UnInitialize() { Instance().m_sSwapFile = StringC(); }

    const StringC& SwapFilename() const { return m_sSwapFile; }
    DataFileC* GetSwapFile(bool) { return &m_oFile; }

private:
    StringC m_sSwapFile;
    DataFileC m_oFile;
};

}  // namespace GMP
