#include "GMP_Reference.h"

#include <cmath>
#include <limits>

namespace GMP {

namespace {

/** Kinds of coordinate systems whose local side has a grid of its own but no earth behind it. */
constexpr int KIND_NONE = 1;

SpatialReferencePtrT targetOf(const CVT::ConverterC& converter)
{
    const CVT::TransformationSetC* const set = converter.GetTransformationSet();
    if (!set || set->GetKind() == KIND_NONE)
        return new UnknownCoordinateSystemC(SDI::CoordinateReferenceSystemC::SYSTEM_GRID);
    if (set->GetProjection())
        return new ProjectedCoordinateSystemC(converter);
    return new GeographicCoordinateSystemC(converter);
}

CVT::ConverterC makeReady(const CVT::TransformationSetC& set)
{
    CVT::ConverterC converter;
    try {
        converter.SetTransformationSet(set);
    } catch (const CVT::ErrorC&) {
        // A model file that cannot be read spoils heights only; places still convert.
    }
    return converter;
}

}  // namespace

double GetQuietNAN4Double()
{
    return std::numeric_limits<double>::quiet_NaN();
}

bool IsNAN(double value)
{
    return std::isnan(value);
}

bool SpatialReferenceC::IsEqual(const SpatialReferenceC& other) const
{
    if (m_eType != other.m_eType || m_oCRS != other.m_oCRS)
        return false;
    if (m_oCRS.GetDatumKind() == SDI::CoordinateReferenceSystemC::DATUM_WGS84 ||
        m_oConverter.isSame(other.m_oConverter))
        return true;
    const auto* const mine = m_oConverter.GetTransformationSet();
    const auto* const others = other.m_oConverter.GetTransformationSet();
    return mine && others ? *mine == *others : mine == others;
}

GeoTransformationSetC::GeoTransformationSetC(const CVT::TransformationSetC& set)
    : m_oConverter(makeReady(set)), m_spTarget(targetOf(m_oConverter))
{
}

namespace {

/** References of the active coordinate system, made anew when it changed. */
struct ActiveC {
    CVT::ConverterC converter;
    RefCountPtrC<const GeoTransformationSetC> set;
};

const ActiveC& active()
{
    static ActiveC s_active;
    const CVT::ActiveCoordSysC now;
    if (!s_active.set || !s_active.converter.isSame(now)) {
        s_active.converter = now;
        s_active.set = new GeoTransformationSetC(now.GetTransformationSet() ? *now.GetTransformationSet()
                                                                            : CVT::TransformationSetC());
    }
    return s_active;
}

}  // namespace

SpatialReferencePtrT ActiveCoordSysDefC::GetSpatialReference() const
{
    return active().set->GetTargetReference();
}

RefCountPtrC<const GeoTransformationSetC> ActiveCoordSysDefC::GetGeoTransformationSet() const
{
    return active().set;
}

ActiveCoordSysDefC* GetActiveCoordSysDef()
{
    static ActiveCoordSysDefC s_definition;
    return CVT::ActiveCoordSysC::IsActive() ? &s_definition : nullptr;
}

bool ProjectionHelperC::CanProject(const SpatialReferenceC* from, const SpatialReferenceC* to,
                                   const GeoTransformationSetC* set)
{
    if (!from || !to)
        return false;
    if (from->IsEqual(*to))
        return true;
    if (from->GetType() == SpatialReferenceC::SR_UNKNOWN || to->GetType() == SpatialReferenceC::SR_UNKNOWN)
        return false;
    const auto isGrid = [](const SpatialReferenceC& reference) {
        return reference.GetType() == SpatialReferenceC::SR_PROJECTED;
    };
    const auto connects = [&](const CVT::ConverterC& converter) {
        const CVT::TransformationSetC* const definition = converter.GetTransformationSet();
        return definition && (!(isGrid(*from) || isGrid(*to)) || definition->GetProjection());
    };
    return connects(from->converter()) || connects(to->converter()) || (set && connects(set->converter()));
}

GeometryEnvironmentC& GeometryEnvironmentC::Instance()
{
    static GeometryEnvironmentC s_environment;
    return s_environment;
}

}  // namespace GMP
