#include "Projection.h"

#include <cmath>
#include <numbers>

#include "Operation.h"
#include "Transformation.h"

namespace CVT {

namespace {

template <class Param>
std::string origin(const Param& p)
{
    return " +lat_0=" + degrees(p.GetPhi0()) + " +lon_0=" + degrees(p.GetLambda0());
}

template <class Param>
std::string falseOrigin(const Param& p)
{
    return " +x_0=" + text(p.GetFalseE()) + " +y_0=" + text(p.GetFalseN());
}

/** A negative scale turns the grid by half a turn: it counts to the south and to the west. */
std::string scale(double value)
{
    return " +k_0=" + text(std::fabs(factor(value))) + (value < 0 ? " +axis=wsu" : "");
}

/** The scale with the false coordinates, which must not turn with the grid when the scale is negative. */
template <class Param>
std::string scaledAt(const Param& p, double value)
{
    const double side = value < 0 ? -1 : 1;
    return scale(value) + " +x_0=" + text(side * p.GetFalseE()) + " +y_0=" + text(side * p.GetFalseN());
}

std::string describe(const TransverseMercatorPrjParamC& p)
{
    return "tmerc" + origin(p) + scaledAt(p, p.GetScale0());
}

std::string describe(const TransverseMercatorXXPrjParamC& p)
{
    return "tmerc" + origin(p) + scaledAt(p, p.GetScale0());
}

std::string describe(const UtmPrjParamC& p)
{
    constexpr int ZONE_WIDTH = 6;
    const int meridian = std::max<int>(p.GetZoneNumber(), 1) * ZONE_WIDTH - 183;
    const bool south = p.GetHemisphere() == UtmPrjParamC::HEMISPHERE_SOUTH;
    return "tmerc +lat_0=0 +lon_0=" + std::to_string(meridian) +
           " +k_0=0.9996 +x_0=500000 +y_0=" + (south ? "10000000" : "0");
}

std::string describe(const LambertPrjParamC& p)
{
    return "lcc +lat_1=" + degrees(p.GetPhi() == 0 ? p.GetPhi0() : p.GetPhi()) + origin(p) +
           scaledAt(p, p.GetScale());
}

std::string describe(const Lambert2PrjParamC& p)
{
    return "lcc +lat_1=" + degrees(p.GetPhi1()) + " +lat_2=" + degrees(p.GetPhi2()) + origin(p) +
           falseOrigin(p);
}

/** The central line can be followed both ways. Answers the azimuth that leads
 * north, or east where neither does. */
double northward(double azimuth)
{
    constexpr double WEST = -std::numbers::pi / 2, ROUNDING = 1e-12;
    const double north = std::remainder(azimuth, std::numbers::pi);
    return north < WEST + ROUNDING ? -north : north;
}

template <class Param>
std::string oblique(const Param& p)
{
    const bool atCentre = p.GetAngleChoice() == Param::ANGLE_AT_CENTRE;
    return "omerc +lat_0=" + degrees(p.GetPhi0()) + " +lonc=" + degrees(p.GetLambda0()) +
           (atCentre ? " +alpha=" : " +gamma=") + degrees(northward(p.GetAngle()));
}

/** The false coordinates belong to the equator. */
std::string describe(const ObliqueMercatorPrjParamC& p)
{
    return oblique(p) + scaledAt(p, p.GetScale()) + " +no_uoff";
}

/** The false coordinates belong to the centre. In a skewed grid, one that is not rectified, addProjection
 * adds them after the grid has been turned. */
std::string describe(const RectifiedSkewedOrthoPrjParamC& p)
{
    // Where the central line runs east, omerc loses centimetres to rounding.
    constexpr double ROUNDING = 1e-12;
    const bool runsEast = p.GetAngleChoice() == RectifiedSkewedOrthoPrjParamC::ANGLE_AT_CENTRE &&
                          std::fabs(std::cos(p.GetAngle())) < ROUNDING;
    return (runsEast ? "somerc" + origin(p) : oblique(p)) +
           (p.GetRectify() ? scaledAt(p, p.GetScale()) : scale(p.GetScale()));
}

std::string describe(const CassiniSoldnerPrjParamC& p) { return "cass" + origin(p) + falseOrigin(p); }

std::string describe(const MercatorPrjParamC& p)
{
    return "merc +lon_0=" + degrees(p.GetLambda0()) + falseOrigin(p);
}

/** The latitude is that of the pole, or the one where the scale is true. */
std::string describe(const PolarStereographicPrjParamC& p)
{
    constexpr double POLE = std::numbers::pi / 2 - 1e-9;
    const bool atPole = std::fabs(p.GetPhi0()) > POLE;
    return std::string("stere +lat_0=") + (p.GetPhi0() < 0 ? "-90" : "90") +
           " +lon_0=" + degrees(p.GetLambda0()) +
           (atPole ? scaledAt(p, p.GetScale()) : " +lat_ts=" + degrees(p.GetPhi0()) + falseOrigin(p));
}

std::string describe(const DoubleStereographicPrjParamC& p)
{
    return "sterea" + origin(p) + scaledAt(p, p.GetScale());
}

/**
 * The national grids as their survey offices publish them, by their numbers in the EPSG data set. The Danish
 * ones are missing: their polynomials stand in no source that we could take over digit by digit.
 */
constexpr std::pair<CustomizedPrjParamC::CustomizedPrjKindT, const char*> NATIONAL_GRIDS[] = {
    // 21781
    {CustomizedPrjParamC::CUSTOM_SWISS,
     "somerc +lat_0=46.9524055555556 +lon_0=7.43958333333333 +k_0=1 +x_0=600000 +y_0=200000"},
    // 2056
    {CustomizedPrjParamC::CUSTOM_SWISS_95,
     "somerc +lat_0=46.9524055555556 +lon_0=7.43958333333333 +k_0=1 +x_0=2600000 +y_0=1200000"},
    // 27200
    {CustomizedPrjParamC::CUSTOM_NEW_ZEALAND, "nzmg +lat_0=-41 +lon_0=173 +x_0=2510000 +y_0=6023150"},
    // 24571, in metres
    {CustomizedPrjParamC::CUSTOM_MALAYAN,
     "omerc +no_uoff +lat_0=4 +lonc=102.25 +alpha=323.0257905 +gamma=323.130102361111 +k_0=0.99984 "
     "+x_0=804671.299775 +y_0=0"},
    // 23700
    {CustomizedPrjParamC::CUSTOM_HUNGARIAN,
     "somerc +lat_0=47.1443937222222 +lon_0=19.0485717777778 +k_0=0.99993 +x_0=650000 +y_0=200000"},
    // 28992
    {CustomizedPrjParamC::CUSTOM_DUTCH,
     "sterea +lat_0=52.1561605555556 +lon_0=5.38763888888889 +k_0=0.9999079 +x_0=155000 +y_0=463000"},
    // 31700
    {CustomizedPrjParamC::CUSTOM_ROMANIA_STEREO_70,
     "sterea +lat_0=46 +lon_0=25 +k_0=0.99975 +x_0=500000 +y_0=500000"},
    // 2393
    {CustomizedPrjParamC::CUSTOM_FINNISH_KKJ, "tmerc +lat_0=0 +lon_0=27 +k_0=1 +x_0=3500000 +y_0=0"},
    // 5514: east and north, both negative
    {CustomizedPrjParamC::CUSTOM_CZECH_SLOVAK,
     "krovak +lat_0=49.5 +lon_0=24.8333333333333 +alpha=30.2881397527778 +k_0=0.9999 +x_0=0 +y_0=0"},
    // 5513: south and west
    {CustomizedPrjParamC::CUSTOM_CZECH_JTSK,
     "krovak +axis=wsu +lat_0=49.5 +lon_0=24.8333333333333 +alpha=30.2881397527778 +k_0=0.9999 +x_0=0 "
     "+y_0=0"},
};

std::string describe(const CustomizedPrjParamC& p)
{
    for (const auto& [kind, projection] : NATIONAL_GRIDS)
        if (kind == p.GetCustPrjKind())
            return projection;
    throw ErrorC(ErrorC::NO_RESULT, "The constants of this national grid are not known to the instrument.");
}

std::string describe(const PrjParamC& p)
{
    switch (p.GetKind()) {
    case PRJ_TRANSVERSE_MERCATOR:
        return describe(static_cast<const TransverseMercatorPrjParamC&>(p));
    case PRJ_UTM:
        return describe(static_cast<const UtmPrjParamC&>(p));
    case PRJ_LAMBERT_1:
        return describe(static_cast<const LambertPrjParamC&>(p));
    case PRJ_CUSTOMIZED:
        return describe(static_cast<const CustomizedPrjParamC&>(p));
    case PRJ_OBLIQUE_MERCATOR:
        return describe(static_cast<const ObliqueMercatorPrjParamC&>(p));
    case PRJ_CASSINI_SOLDNER:
        return describe(static_cast<const CassiniSoldnerPrjParamC&>(p));
    case PRJ_MERCATOR:
        return describe(static_cast<const MercatorPrjParamC&>(p));
    case PRJ_LAMBERT_2:
        return describe(static_cast<const Lambert2PrjParamC&>(p));
    case PRJ_POLAR_STEREOGRAPHIC:
        return describe(static_cast<const PolarStereographicPrjParamC&>(p));
    case PRJ_SKEWED_ORTHOMORPHIC:
        return describe(static_cast<const RectifiedSkewedOrthoPrjParamC&>(p));
    case PRJ_DOUBLE_STEREOGRAPHIC:
        return describe(static_cast<const DoubleStereographicPrjParamC&>(p));
    case PRJ_TRANSVERSE_MERCATOR_XX:
        return describe(static_cast<const TransverseMercatorXXPrjParamC&>(p));
    case PRJ_UNDEFINED:
        break;
    }
    return {};
}

}  // namespace

void addProjection(StepsT& steps, const PrjParamC& parameters, const EllipsoidC& ellipsoid)
{
    add<OperationStepC>(steps, "+proj=" + describe(parameters) + text(ellipsoid));
    Helmert2dTrfParamC plane;
    if (parameters.GetKind() == PRJ_TRANSVERSE_MERCATOR_XX) {
        const auto& turned = static_cast<const TransverseMercatorXXPrjParamC&>(parameters);
        plane.SetShiftdX(turned.GetShiftdX());
        plane.SetShiftdY(turned.GetShiftdY());
        plane.SetRotation(turned.GetRotation());
        plane.SetScale(turned.GetScale());
        add<PlaneC>(steps, plane);
    } else if (parameters.GetKind() == PRJ_SKEWED_ORTHOMORPHIC) {
        const auto& skewed = static_cast<const RectifiedSkewedOrthoPrjParamC&>(parameters);
        if (skewed.GetRectify())
            return;
        // Turns the grid so that north runs along the central line.
        plane.SetShiftdX(skewed.GetFalseE());
        plane.SetShiftdY(skewed.GetFalseN());
        plane.SetRotation(-northward(skewed.GetAngle()));
        add<PlaneC>(steps, plane);
    }
}

}  // namespace CVT
