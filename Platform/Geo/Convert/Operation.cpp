/*
 * Makes PROJ operations from parameter strings and sends places through them in either direction.
 * OperationC creates the operation once, and its run serves both ways. OperationStepC and
 * CartesianC copy a PlaceC into an array in PROJ's order and back, so a place keeps its value when
 * run throws. The text functions write numbers and the ellipsoid for such strings.
 */
#include "Operation.h"

#include <proj.h>

#include <charconv>
#include <cmath>
#include <numbers>

namespace CVT {

namespace {

/** Everything runs in the user-interface thread, without PROJ's database and without the network. */
PJ_CONTEXT* context()
{
    // Made at the first call and never destroyed, so that it outlives the operations made in it.
    static PJ_CONTEXT* const s_context = [] {
        PJ_CONTEXT* created = proj_context_create();
        proj_context_set_enable_network(created, 0);
        proj_log_level(created, PJ_LOG_NONE);
        return created;
    }();
    return s_context;
}

}  // namespace

OperationC::OperationC(const std::string& definition)
    : m_upOperation(proj_create(context(), definition.c_str()))
{
    if (!m_upOperation)
        throw ErrorC(ErrorC::NO_RESULT, "The parameters of the coordinate system make no projection.");
}

void OperationC::DeleteC::operator()(PJconsts* operation) const { proj_destroy(operation); }

void OperationC::run(double (&ordinates)[3], bool forward) const
{
    const PJ_COORD from = proj_coord(ordinates[0], ordinates[1], ordinates[2], 0);
    const PJ_COORD to = proj_trans(m_upOperation.get(), forward ? PJ_FWD : PJ_INV, from);
    // PROJ reports a failure as infinite ordinates. The test comes before anything is written
    // back, and the reset clears the error that would otherwise stay with the operation.
    if (!std::isfinite(to.xyz.x) || !std::isfinite(to.xyz.y) || !std::isfinite(to.xyz.z)) {
        proj_errno_reset(m_upOperation.get());
        throw ErrorC(ErrorC::NO_RESULT, "The coordinate system has no result at this place.");
    }
    ordinates[0] = to.xyz.x;
    ordinates[1] = to.xyz.y;
    ordinates[2] = to.xyz.z;
}

void OperationStepC::forward(PlaceC& place) const
{
    double ordinates[3] = {place.second, place.first, place.height};
    m_oOperation.forward(ordinates);
    place = {ordinates[1], ordinates[0], ordinates[2]};
}

void OperationStepC::backward(PlaceC& place) const
{
    double ordinates[3] = {place.second, place.first, place.height};
    m_oOperation.backward(ordinates);
    place = {ordinates[1], ordinates[0], ordinates[2]};
}

CartesianC::CartesianC(const EllipsoidC& ellipsoid) : m_oOperation("+proj=cart" + text(ellipsoid)) {}

// Only the ellipsoidal side is swapped: X, Y, Z keep their order in first, second, height.
PlaceC CartesianC::toCartesian(const PlaceC& place) const
{
    double ordinates[3] = {place.second, place.first, place.height};
    m_oOperation.forward(ordinates);
    return {ordinates[0], ordinates[1], ordinates[2]};
}

PlaceC CartesianC::toEllipsoidal(const PlaceC& place) const
{
    double ordinates[3] = {place.first, place.second, place.height};
    m_oOperation.backward(ordinates);
    return {ordinates[1], ordinates[0], ordinates[2]};
}

std::string text(double value)
{
    // to_chars writes a decimal point in every language.
    char buffer[40];
    // The shortest form that reads back as the same double has at most 24 characters, so the
    // buffer is large enough.
    return {buffer, std::to_chars(buffer, std::end(buffer), value).ptr};
}

std::string degrees(double radians) { return text(radians * 180 / std::numbers::pi); }

std::string text(const EllipsoidC& ellipsoid)
{
    // A sphere has no finite 1 / flattening and gets two equal axes instead. The leading space
    // lets the text follow other parameters.
    const std::string axis = text(ellipsoid.GetSemiMajorAxis());
    return " +a=" + axis +
           (ellipsoid.GetFlattening() == 0 ? " +b=" + axis : " +rf=" + text(1 / ellipsoid.GetFlattening()));
}

}  // namespace CVT
