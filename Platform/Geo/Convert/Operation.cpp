#include "Operation.h"

#include <proj.h>

#include <cmath>
#include <cstdio>

namespace CVT {

namespace {

constexpr double DEGREES = 180 / 3.14159265358979323846;
constexpr double SECONDS = DEGREES * 3600;

/** Everything runs in the user-interface thread, without PROJ's database and without the network. */
PJ_CONTEXT* context()
{
    static PJ_CONTEXT* const s_context = [] {
        PJ_CONTEXT* created = proj_context_create();
        proj_context_set_enable_network(created, 0);
        proj_log_level(created, PJ_LOG_NONE);
        return created;
    }();
    return s_context;
}

/** Scales are stored as a factor or as its difference from 1; 0 stands for 1. */
double factor(double scale)
{
    constexpr double DIFFERENCE = 0.5;
    return std::fabs(scale) < DIFFERENCE ? 1 + scale : scale;
}

template <class Param>
std::string origin(const Param& param)
{
    return " +lat_0=" + degrees(param.GetPhi0()) + " +lon_0=" + degrees(param.GetLambda0());
}

template <class Param>
std::string falseOrigin(const Param& param)
{
    return " +x_0=" + text(param.GetFalseE()) + " +y_0=" + text(param.GetFalseN());
}

std::string describe(const TransverseMercatorPrjParamC& p)
{
    return "tmerc" + origin(p) + " +k=" + text(factor(p.GetScale0())) + falseOrigin(p);
}

std::string describe(const TransverseMercatorXXPrjParamC& p)
{
    return "tmerc" + origin(p) + " +k=" + text(factor(p.GetScale0())) + falseOrigin(p);
}

std::string describe(const UtmPrjParamC& p)
{
    constexpr int ZONE_WIDTH = 6;
    const int zone = std::max<int>(p.GetZoneNumber(), 1);
    const bool south = p.GetHemisphere() == UtmPrjParamC::HEMISPHERE_SOUTH;
    return "tmerc +lat_0=0 +lon_0=" + std::to_string(zone * ZONE_WIDTH - 183) +
           " +k=0.9996 +x_0=500000 +y_0=" + (south ? "10000000" : "0");
}

std::string describe(const LambertPrjParamC& p)
{
    const double parallel = p.GetPhi() == 0 ? p.GetPhi0() : p.GetPhi();
    return "lcc +lat_1=" + degrees(parallel) + origin(p) + " +k_0=" + text(factor(p.GetScale())) +
           falseOrigin(p);
}

std::string describe(const Lambert2PrjParamC& p)
{
    return "lcc +lat_1=" + degrees(p.GetPhi1()) + " +lat_2=" + degrees(p.GetPhi2()) + origin(p) +
           falseOrigin(p);
}

/** The oblique Mercator of both kinds; the angle counts at the centre or at the equator. */
template <class Param>
std::string oblique(const Param& p)
{
    const bool centre = p.GetAngleChoice() == Param::ANGLE_AT_CENTRE;
    return "omerc +lat_0=" + degrees(p.GetPhi0()) + " +lonc=" + degrees(p.GetLambda0()) +
           (centre ? " +alpha=" : " +gamma=") + degrees(p.GetAngle()) + " +k=" + text(factor(p.GetScale())) +
           falseOrigin(p);
}

std::string describe(const ObliqueMercatorPrjParamC& p)
{
    return oblique(p) + " +no_uoff";
}

std::string describe(const RectifiedSkewedOrthoPrjParamC& p)
{
    return oblique(p) + (p.GetRectify() ? "" : " +no_rot");
}

std::string describe(const CassiniSoldnerPrjParamC& p)
{
    return "cass" + origin(p) + falseOrigin(p);
}

std::string describe(const MercatorPrjParamC& p)
{
    return "merc +lon_0=" + degrees(p.GetLambda0()) + falseOrigin(p);
}

std::string describe(const PolarStereographicPrjParamC& p)
{
    constexpr double AT_POLE = 1e-9;
    const bool pole = std::fabs(std::fabs(p.GetPhi0()) * DEGREES - 90) < AT_POLE;
    return std::string("stere +lat_0=") + (p.GetPhi0() < 0 ? "-90" : "90") +
           " +lon_0=" + degrees(p.GetLambda0()) +
           (pole ? " +k=" + text(factor(p.GetScale())) : " +lat_ts=" + degrees(p.GetPhi0())) + falseOrigin(p);
}

std::string describe(const DoubleStereographicPrjParamC& p)
{
    return "sterea" + origin(p) + " +k=" + text(factor(p.GetScale())) + falseOrigin(p);
}

/** National grids as their survey offices publish them (EPSG 21781, 27200, 24571, 23700, 28992, 2393, 2056,
   5514, 31700, 5513), each with the ellipsoid it belongs to. */
struct NationalGridC {
    CustomizedPrjParamC::CustomizedPrjKindT kind;
    const char* projection;
    const char* ellipsoid;
};

constexpr NationalGridC NATIONAL_GRIDS[] = {
    {CustomizedPrjParamC::CUSTOM_SWISS,
     "somerc +lat_0=46.9524055555556 +lon_0=7.43958333333333 +k_0=1 +x_0=600000 +y_0=200000", "bessel"},
    {CustomizedPrjParamC::CUSTOM_SWISS_95,
     "somerc +lat_0=46.9524055555556 +lon_0=7.43958333333333 +k_0=1 +x_0=2600000 +y_0=1200000", "bessel"},
    {CustomizedPrjParamC::CUSTOM_NEW_ZEALAND, "nzmg +lat_0=-41 +lon_0=173 +x_0=2510000 +y_0=6023150", "intl"},
    {CustomizedPrjParamC::CUSTOM_MALAYAN,
     "omerc +no_uoff +lat_0=4 +lonc=102.25 +alpha=323.0257905 +gamma=323.130102361111 +k=0.99984 "
     "+x_0=804671.299775 +y_0=0",
     "evrst48"},
    {CustomizedPrjParamC::CUSTOM_HUNGARIAN,
     "somerc +lat_0=47.1443937222222 +lon_0=19.0485717777778 +k_0=0.99993 +x_0=650000 +y_0=200000", "GRS67"},
    {CustomizedPrjParamC::CUSTOM_DUTCH,
     "sterea +lat_0=52.1561605555556 +lon_0=5.38763888888889 +k=0.9999079 +x_0=155000 +y_0=463000", "bessel"},
    {CustomizedPrjParamC::CUSTOM_ROMANIA_STEREO_70,
     "sterea +lat_0=46 +lon_0=25 +k=0.99975 +x_0=500000 +y_0=500000", "krass"},
    {CustomizedPrjParamC::CUSTOM_FINNISH_KKJ, "tmerc +lat_0=0 +lon_0=27 +k=1 +x_0=3500000 +y_0=0", "intl"},
    {CustomizedPrjParamC::CUSTOM_CZECH_SLOVAK,
     "krovak +lat_0=49.5 +lon_0=24.8333333333333 +alpha=30.2881397527778 +k=0.9999 +x_0=0 +y_0=0", "bessel"},
    {CustomizedPrjParamC::CUSTOM_CZECH_JTSK,
     "krovak +axis=wsu +lat_0=49.5 +lon_0=24.8333333333333 +alpha=30.2881397527778 +k=0.9999 +x_0=0 +y_0=0",
     "bessel"},
};

OperationC makeNationalGrid(const CustomizedPrjParamC& param, const EllipsoidC* ellipsoid)
{
    for (const NationalGridC& grid : NATIONAL_GRIDS)
        if (grid.kind == param.GetCustPrjKind())
            return OperationC(std::string("+proj=") + grid.projection +
                              (ellipsoid ? text(*ellipsoid) : std::string(" +ellps=") + grid.ellipsoid));
    throw ErrorC(ErrorC::NO_RESULT, "The constants of this national grid are not known to the instrument.");
}

template <class... Params>
std::string describeAny(const PrjParamC& parameters)
{
    std::string result;
    (void)((Params().GetKind() == parameters.GetKind() &&
            (result = describe(static_cast<const Params&>(parameters)), true)) ||
           ...);
    return result;
}

std::string helmert(const Helmert3dTrfParamC& p)
{
    const bool badekas = p.GetModelKind() == MODEL_MOLODENSKY_BADEKAS;
    std::string step =
        std::string(" +step +proj=") + (badekas ? "molobadekas" : "helmert") +
        " +convention=coordinate_frame +x=" + text(p.GetShiftdX()) + " +y=" + text(p.GetShiftdY()) +
        " +z=" + text(p.GetShiftdZ()) + " +rx=" + text(p.GetRotationX() * SECONDS) +
        " +ry=" + text(p.GetRotationY() * SECONDS) + " +rz=" + text(p.GetRotationZ() * SECONDS) +
        " +s=" + text((factor(p.GetScale()) - 1) * 1e6);
    if (badekas)
        step += " +px=" + text(p.GetRotationOriginalX()) + " +py=" + text(p.GetRotationOriginalY()) +
                " +pz=" + text(p.GetRotationOriginalZ());
    return step + " +exact";
}

}  // namespace

std::string text(double value)
{
    char buffer[40];
    std::snprintf(buffer, sizeof buffer, "%.17g", value);
    return buffer;
}

std::string degrees(double radians)
{
    return text(radians * DEGREES);
}

std::string text(const EllipsoidC& ellipsoid)
{
    const std::string axis = " +a=" + text(ellipsoid.GetSemiMajorAxis());
    return axis + (ellipsoid.GetFlattening() == 0 ? " +b=" + text(ellipsoid.GetSemiMajorAxis())
                                                  : " +rf=" + text(1 / ellipsoid.GetFlattening()));
}

OperationC::OperationC(const std::string& definition)
    : m_upOperation(proj_create(context(), definition.c_str()))
{
    if (!m_upOperation)
        throw ErrorC(ErrorC::NO_RESULT, "The parameters of the coordinate system make no projection.");
}

void OperationC::DeleteC::operator()(PJconsts* operation) const
{
    proj_destroy(operation);
}

void OperationC::run(double (&ordinates)[3], bool forward) const
{
    const PJ_COORD from = proj_coord(ordinates[0], ordinates[1], ordinates[2], 0);
    const PJ_COORD to = proj_trans(m_upOperation.get(), forward ? PJ_FWD : PJ_INV, from);
    if (!std::isfinite(to.xyz.x) || !std::isfinite(to.xyz.y) || !std::isfinite(to.xyz.z)) {
        proj_errno_reset(m_upOperation.get());
        throw ErrorC(ErrorC::NO_RESULT, "The coordinate system has no result at this place.");
    }
    ordinates[0] = to.xyz.x;
    ordinates[1] = to.xyz.y;
    ordinates[2] = to.xyz.z;
}

OperationC makeProjection(const PrjParamC& parameters, const EllipsoidC* ellipsoid)
{
    if (parameters.GetKind() == PRJ_CUSTOMIZED)
        return makeNationalGrid(static_cast<const CustomizedPrjParamC&>(parameters), ellipsoid);
    const std::string projection =
        describeAny<TransverseMercatorPrjParamC, UtmPrjParamC, LambertPrjParamC, ObliqueMercatorPrjParamC,
                    CassiniSoldnerPrjParamC, MercatorPrjParamC, Lambert2PrjParamC,
                    PolarStereographicPrjParamC, RectifiedSkewedOrthoPrjParamC, DoubleStereographicPrjParamC,
                    TransverseMercatorXXPrjParamC>(parameters);
    return OperationC("+proj=" + projection + text(ellipsoid ? *ellipsoid : EllipsoidC()));
}

OperationC makeDatumShift(const TrfParamC* parameters, const EllipsoidC& ellipsoid)
{
    std::string steps = "+proj=pipeline +step +proj=cart" + text(EllipsoidC());
    if (parameters)
        steps += helmert(static_cast<const Helmert3dTrfParamC&>(*parameters));
    return OperationC(steps + " +step +inv +proj=cart" + text(ellipsoid));
}

}  // namespace CVT
