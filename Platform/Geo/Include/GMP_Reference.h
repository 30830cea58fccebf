#pragma once

#include "CVT_Converter.h"
#include "UTL_RefCounter.h"

/** Shapes of vertices. x = east, y = north, z = height; a missing coordinate is not a number. */
namespace GMP {

using RefCountC = UTL::RefCounterC;
template <class T>
using RefCountPtrC = UTL::RefPtrC<T>;

/** What building and changing a geometry answers. Questions answer bool. */
enum ResultT : std::int32_t {
    S_OK = 0,
    E_FAIL = static_cast<std::int32_t>(0x80004005),
    E_INVALIDARG = static_cast<std::int32_t>(0x80070057)
};
constexpr bool SUCCEEDED(ResultT result)
{
    return result >= 0;
}
constexpr bool FAILED(ResultT result)
{
    return result < 0;
}

double GetQuietNAN4Double();
bool IsNAN(double value);

/** What the numbers of a geometry mean. Never changes once made. */
class SpatialReferenceC : public RefCountC {
public:
    enum TypeT { SR_UNKNOWN, SR_GEOGRAPHIC, SR_PROJECTED };

    SpatialReferenceC(TypeT type, const SDI::CoordinateReferenceSystemC& crs,
                      const CVT::ConverterC& converter = {})
        : m_eType(type), m_oCRS(crs), m_oConverter(converter)
    {
    }

    TypeT GetType() const { return m_eType; }
    int GetSystemKind() const { return m_oCRS.GetSystemKind(); }
    int GetDatumKind() const { return m_oCRS.GetDatumKind(); }
    int GetHeightKind() const { return m_oCRS.GetHeightKind(); }
    SDI::CoordinateReferenceSystemC GetCoordinateReferenceSystem() const { return m_oCRS; }
    bool IsEqual(const SpatialReferenceC& other) const;

    /** The coordinate system behind a local reference. */
    const CVT::ConverterC& converter() const { return m_oConverter; }

private:
    TypeT m_eType;
    SDI::CoordinateReferenceSystemC m_oCRS;
    CVT::ConverterC m_oConverter;
};

using SpatialReferencePtrT = RefCountPtrC<const SpatialReferenceC>;

/** Latitude and longitude; WGS84 unless a coordinate system is given. */
class GeographicCoordinateSystemC : public SpatialReferenceC {
public:
    GeographicCoordinateSystemC() : SpatialReferenceC(SR_GEOGRAPHIC, {2, 0, 1}) {}
    explicit GeographicCoordinateSystemC(const CVT::ConverterC& local)
        : SpatialReferenceC(SR_GEOGRAPHIC, {2, 1, 1}, local)
    {
    }
};

/** The grid of a coordinate system. */
class ProjectedCoordinateSystemC : public SpatialReferenceC {
public:
    explicit ProjectedCoordinateSystemC(const CVT::ConverterC& local)
        : SpatialReferenceC(SR_PROJECTED, {3, 1, 1}, local)
    {
    }
};

/** Numbers that nothing connects to the earth. */
class UnknownCoordinateSystemC : public SpatialReferenceC {
public:
    explicit UnknownCoordinateSystemC(int systemKind) : SpatialReferenceC(SR_UNKNOWN, {systemKind, 1, 1}) {}
};

/** A coordinate system, and the reference that geometries in it have. */
class GeoTransformationSetC : public RefCountC {
public:
    explicit GeoTransformationSetC(const CVT::TransformationSetC& set);

    const SpatialReferencePtrT& GetTargetReference() const { return m_spTarget; }
    const CVT::ConverterC& converter() const { return m_oConverter; }

private:
    CVT::ConverterC m_oConverter;
    SpatialReferencePtrT m_spTarget;
};

/** The active coordinate system for geometries; it follows CVT::ActiveCoordSysC. */
class ActiveCoordSysDefC {
public:
    /** A new object after each change. */
    SpatialReferencePtrT GetSpatialReference() const;
    RefCountPtrC<const GeoTransformationSetC> GetGeoTransformationSet() const;
};

/** Null before a coordinate system is active. */
ActiveCoordSysDefC* GetActiveCoordSysDef();

class ProjectionHelperC {
public:
    /** False when nothing connects the two. */
    static bool CanProject(const SpatialReferenceC* from, const SpatialReferenceC* to,
                           const GeoTransformationSetC* set = nullptr);
};

/** The name of a swap file that is kept and never written. */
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
