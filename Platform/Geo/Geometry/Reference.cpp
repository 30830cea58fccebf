/*
 * Decides which kind of spatial reference belongs to a transformation set and whether coordinates
 * can pass between two references. A set is loaded into a converter, and the parts that it has
 * choose between projected, geographic and unknown. The reference of the active system is kept and
 * built again only when that system changes.
 */
#include "GMP_Reference.h"

#include <cmath>
#include <limits>

namespace GMP {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

const CrsT WGS84(CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL);

/** Kind of the set without a coordinate system. */
constexpr int KIND_NONE = 1;

SpatialReferencePtrT referenceOf(const CVT::ConverterC& converter)
{
    const CVT::TransformationSetC* const set = converter.GetTransformationSet();
    // A set without projection but with a geoid model also ends here, as a grid of unknown kind.
    if (!set || set->GetKind() == KIND_NONE || !set->GetReferenceEllipsoid() ||
        (!set->GetProjection() && set->GetGeoidModel()))
        return new UnknownCoordinateSystemC(CrsT::SYSTEM_GRID, converter);
    if (set->GetProjection())
        return new ProjectedCoordinateSystemC(converter);
    // Nothing but an ellipsoid: the coordinate system is WGS84 itself.
    if (!converter.Connects(WGS84, {CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE}))
        return new GeographicCoordinateSystemC;
    return new GeographicCoordinateSystemC(converter);
}

CVT::ConverterC makeReady(const CVT::TransformationSetC& set)
{
    CVT::ConverterC converter;
    try {
        // The set is loaded here once, so that the reference gets a converter ready for use.
        converter.SetTransformationSet(set);
    } catch (const CVT::ErrorC&) {
        // The converter is ready all the same: only a conversion that needs the missing model file fails.
    }
    return converter;
}

}  // namespace

double GetQuietNAN4Double() { return std::numeric_limits<double>::quiet_NaN(); }

bool IsNAN(double value) { return std::isnan(value); }

// For WGS84 the converter does not matter, since the coordinates mean the same with each one.
bool SpatialReferenceC::IsEqual(const SpatialReferenceC& other) const
{
    return m_eType == other.m_eType && m_oCRS == other.m_oCRS &&
           (GetDatumKind() == CrsT::DATUM_WGS84 || m_oConverter == other.m_oConverter);
}

GeoTransformationSetC::GeoTransformationSetC(const CVT::TransformationSetC& set)
    : m_spTarget(referenceOf(makeReady(set)))
{
}

SpatialReferencePtrT ActiveCoordSysDefC::GetSpatialReference() const
{
    static CVT::ConverterC s_converter;
    static SpatialReferencePtrT s_reference;
    const CVT::ActiveCoordSysC active;
    // The kept reference is compared with the active system on each call, so callers get the same
    // object until the system changes.
    if (!s_reference || !s_converter.isSame(active)) {
        s_converter = active;
        s_reference = referenceOf(active);
    }
    return s_reference;
}

ActiveCoordSysDefC* GetActiveCoordSysDef()
{
    // The definition itself lives on; only the pointer becomes null while no system is active.
    static ActiveCoordSysDefC s_definition;
    return CVT::ActiveCoordSysC::IsActive() ? &s_definition : nullptr;
}

bool ProjectionHelperC::CanProject(const SpatialReferencePtrT& from, const SpatialReferencePtrT& to)
{
    if (!from || !to)
        return false;
    const CrsT source = from->GetCoordinateReferenceSystem();
    const CrsT target = to->GetCoordinateReferenceSystem();
    // Two different local systems need both halves of the way over WGS84. The choice of converter
    // must match that of RoadC in Geometry.cpp, or this check would promise conversions that fail
    // there.
    if (source.GetDatumKind() == CrsT::DATUM_LOCAL && target.GetDatumKind() == CrsT::DATUM_LOCAL &&
        !(from->converter() == to->converter()))
        return from->converter().Connects(source, WGS84) && to->converter().Connects(WGS84, target);
    const bool local = target.GetDatumKind() == CrsT::DATUM_LOCAL;
    return (local ? to : from)->converter().Connects(source, target);
}

GeometryEnvironmentC& GeometryEnvironmentC::Instance()
{
    static GeometryEnvironmentC s_environment;
    return s_environment;
}

}  // namespace GMP
