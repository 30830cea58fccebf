/*
 * Turns positions into local grid coordinates, using the active coordinate system or, for WGS84
 * positions when that has no projection, a transverse Mercator grid laid around an origin. This
 * grid must be set up by one of the Initialize methods before Convert can use it. The first
 * conversion also settles whether the incoming system is left-handed, unless the constructor has
 * done so.
 */
#include "Jobs/FWK_GridConverter.h"

#include "Framework/FWK_Sensor.h"

#include "CPI_Results.h"
#include "MAT.h"

#include <numbers>

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;

// Six degrees in radians, about 0.105.
constexpr double ZONE_WIDTH = 6 * std::numbers::pi / 180;

bool IsLocalGrid(const CrsT& system)
{
    return system.GetSystemKind() == CrsT::SYSTEM_GRID && system.GetDatumKind() == CrsT::DATUM_LOCAL;
}

}  // namespace

GridConverterC::GridConverterC()
{
    // Without a projection the system counts as right-handed at once; otherwise the answer stays
    // open until Convert sees a position.
    if (!CVT::ActiveCoordSysC().GetProjection())
        m_oLeftHanded = false;
}

void GridConverterC::SetupPseudoGridConverter(double centralMeridian, double originLatitude)
{
    CVT::TransverseMercatorPrjParamC parameters;
    parameters.SetLambda0(centralMeridian);
    parameters.SetPhi0(originLatitude);
    // A scale of 1 keeps lengths true along the central meridian, which runs through the origin.
    parameters.SetScale0(1);
    parameters.SetZoneWidth(ZONE_WIDTH);
    const CVT::ProjectionC projection({}, parameters);
    const CVT::EllipsoidC wgs84;

    CVT::TransformationSetC grid;
    grid.SetProjection(&projection);
    grid.SetReferenceEllipsoid(&wgs84);
    m_oConverter.SetTransformationSet(grid);
    m_bInitialized = true;
}

bool GridConverterC::Initialize(const PositionC& origin)
{
    const CrsT system = origin.GetCRS();
    // Cleared first, so that a failed second call does not leave the grid of an earlier origin in
    // use.
    m_bInitialized = false;
    if (system.GetDatumKind() == CrsT::DATUM_WGS84 && system.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL &&
        origin.GetCoordinateClass() != PositionC::CLASS_NONE)
        SetupPseudoGridConverter(origin.GetOrd2(), origin.GetOrd1());
    return m_bInitialized;
}

bool GridConverterC::Initialize(const GMP::Point3DC& origin)
{
    GMP::Point3DC geographic = origin;
    m_bInitialized = false;
    if (GMP::SUCCEEDED(geographic.Project(new GMP::GeographicCoordinateSystemC)))
        SetupPseudoGridConverter(geographic.GetX(), geographic.GetY());
    return m_bInitialized;
}

long GridConverterC::IsLeftHandSystem(bool& leftHanded) const
{
    if (!m_oLeftHanded)
        return CPI::RC_NA;
    leftHanded = *m_oLeftHanded;
    return CPI::RC_OK;
}

bool GridConverterC::Convert(PositionC& position)
{
    const CrsT system = position.GetCRS();
    if (IsLocalGrid(system))
        return true;
    // Has to be determined before the conversion, which overwrites the position in place.
    if (!m_oLeftHanded)
        m_oLeftHanded = MAT::IsLeftHandedSystem(position);
    const CVT::ActiveCoordSysC active;
    const bool usesOwnGrid = !active.GetProjection() && system.GetDatumKind() == CrsT::DATUM_WGS84;
    // Total stations are refused this grid even after a successful Initialize.
    if (usesOwnGrid && (!m_bInitialized || IsTotalStation()))
        return false;
    try {
        if (usesOwnGrid) {
            m_oConverter.Convert2LocalGridPosition(position, position);
            position.SetCoordinateClass(PositionC::CLASS_ADJUSTED);
        } else {
            active.Convert2LocalGridPosition(position, position);
        }
        return true;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

}  // namespace FWK
