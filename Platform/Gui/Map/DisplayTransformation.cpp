/*
 * Converts places between the map's coordinates and pixels, and keeps the scale at values for
 * which the scale bar has a round length. A place passes through four systems in a fixed order,
 * map, own, device and screen, and Transform walks this chain in either direction. The view itself
 * is the middle (m_dX, m_dY) in own coordinates, the scale in pixels per own unit, and the frame;
 * a section adds a rotation between map and own. Show and Zoom both set the scale through
 * takeScale. The frame must have a size before Show divides by it.
 */
#include <cmath>
#include <numbers>

#include "GUI_MapDisplay.h"

namespace GUI {

using GMP::VertexC;

namespace {

constexpr double EARTH_RADIUS = 6378137;

// A place without a height counts as height 0. One NaN in a rotation would otherwise spoil all
// three coordinates.
double orZero(double value) { return GMP::IsNAN(value) ? 0 : value; }

VertexC transformed(const GMP::TransformationC& trafo, double x, double y, double z)
{
    VertexC place(x, y, z);
    trafo.apply(place);
    return place;
}

/** Lengths that the scale bar may stand for, so that its text is exact. */
constexpr double ROUND_LENGTHS[] = {1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10};
constexpr double SHORTEST_BAR = 0.1;
/** So long that the map can show even a point with a mistyped coordinate together with the others. */
constexpr double LONGEST_BAR = 1e9;

/** The round length nearest to these metres, or with `notLess` the shortest one that is not less. */
double roundLength(double metres, bool notLess)
{
    // The clamp also keeps the logarithm away from 0, which an extent without any size would bring
    // here.
    metres = std::clamp(metres, SHORTEST_BAR, LONGEST_BAR);
    // A length that is round already must stay the same, in spite of rounding errors.
    constexpr double TOLERANCE = 1e-6;
    // The power of ten at or below the length: 0.23 gives 0.1, and 70 gives 10.
    const double unit = std::pow(10, std::floor(std::log10(metres * (1 + TOLERANCE))));
    // Compares by ratio, not by difference: for 7 the candidate 8 (ratio 1.14) beats 6 (ratio
    // 1.17).
    const auto differs = [metres](double length) { return std::abs(std::log(length / metres)); };
    double best = 0;
    for (const double factor : ROUND_LENGTHS) {
        const double length = factor * unit;
        // Below a metre the text of the scale bar has one decimal only.
        if (unit < 1 && factor != std::floor(factor))
            continue;
        // For 0.23 the candidates are 0.1, 0.2, 0.3 and so on, as 0.15 and 0.25 are skipped; this
        // answers 0.3, while the nearest would be 0.2. The factor 10 always reaches the length, so
        // with `notLess` the loop ends here.
        if (notLess && length >= metres * (1 - TOLERANCE))
            return length;
        if (best == 0 || differs(length) < differs(best))
            best = length;
    }
    return best;
}

}  // namespace

bool DisplayTransformationC::isGeographic() const
{
    return m_spReference &&
           m_spReference->GetSystemKind() == SDI::CoordinateReferenceSystemC::SYSTEM_ELLIPSOIDAL;
}

// Own units are radians on an ellipsoidal reference, so one unit along a meridian is about an
// earth radius in metres; otherwise a unit counts as a metre.
double DisplayTransformationC::metresPerUnit() const { return isGeographic() ? EARTH_RADIUS : 1; }

// Keeps the metres per pixel while the unit changes between metres and radians. The middle is not
// converted, so the caller has to centre the view anew.
void DisplayTransformationC::SetSpatialReference(const GMP::SpatialReferencePtrT& reference)
{
    m_dScale /= metresPerUnit();
    m_spReference = reference;
    m_dScale *= metresPerUnit();
}

// Narrows longitudes by the cosine of the latitude in the middle: at 60 degrees a radian of
// longitude gets half the pixels of a radian of latitude. The lower limit keeps the divisions by
// it finite at the poles.
double DisplayTransformationC::stretch() const
{
    constexpr double NEAR_POLE = 0.01;
    return isGeographic() ? std::max(std::cos(m_dY), NEAR_POLE) : 1;
}

double DisplayTransformationC::GetMetres(double pixels) const { return pixels / m_dScale * metresPerUnit(); }

// Shifts a longitude by full turns until it lies within half a turn of `other`, so that places on
// both sides of the 180 degree meridian stay together. With x = -3.1 and other = 3.1 the result is
// about 3.183. Eastings pass unchanged.
double DisplayTransformationC::Beside(double x, double other) const
{
    constexpr double HALF_TURN = std::numbers::pi;
    return std::abs(x - other) > HALF_TURN && isGeographic()
               ? other + std::remainder(x - other, 2 * HALF_TURN)
               : x;
}

VertexC DisplayTransformationC::toOwn(const VertexC& map) const
{
    VertexC own = map;
    if (!m_bTrafo)
        own.SetX(Beside(own.GetX(), m_dX));
    if (m_bTrafo) {
        own.SetZ(orZero(map.GetZ()));
        m_oTrafo.apply(own);
    }
    return own;
}

// Undoes toOwn for a section. This holds only while m_oTrafo is a rotation with a shift: a scale
// factor in it would come back squared. Without a section a longitude may stay beyond half a turn.
VertexC DisplayTransformationC::fromOwn(const VertexC& own) const
{
    if (!m_bTrafo)
        return own;
    // The transposed matrix of a rotation undoes it. Its rows are the images of the axes.
    const VertexC shift = transformed(m_oTrafo, 0, 0, 0);
    const double x = own.GetX() - shift.GetX(), y = own.GetY() - shift.GetY(),
                 z = orZero(own.GetZ()) - shift.GetZ();
    const auto along = [&](const VertexC& axis) {
        return x * (axis.GetX() - shift.GetX()) + y * (axis.GetY() - shift.GetY()) +
               z * (axis.GetZ() - shift.GetZ());
    };
    return {along(transformed(m_oTrafo, 1, 0, 0)), along(transformed(m_oTrafo, 0, 1, 0)),
            along(transformed(m_oTrafo, 0, 0, 1)), own.GetID()};
}

VertexC DisplayTransformationC::Transform(const VertexC& place, CoordinateT from, CoordinateT to) const
{
    // Turning the view by 180 degrees flips both signs. The y term has the opposite sign because
    // pixels count downwards.
    const double turn = m_bRotated ? -1 : 1;
    const double middleX = m_oFrame.width / 2.0, middleY = m_oFrame.height / 2.0;
    VertexC result = place;
    // The loops rely on the order of CoordinateT: screen, device, own, map. This one goes towards
    // the map, the next one towards the screen, and with equal systems neither runs.
    for (int kind = from; kind < to; ++kind)
        if (kind == COORD_Screen)
            result = {result.GetX() - m_oFrame.x, result.GetY() - m_oFrame.y, result.GetZ(), result.GetID()};
        else if (kind == COORD_Device)
            result = {m_dX + turn * (result.GetX() - middleX) / (m_dScale * stretch()),
                      m_dY - turn * (result.GetY() - middleY) / m_dScale, result.GetZ() / m_dScale,
                      result.GetID()};
        else
            result = fromOwn(result);
    for (int kind = from; kind > to; --kind)
        if (kind == COORD_Map)
            result = toOwn(result);
        else if (kind == COORD_Own)
            result = {middleX + turn * (result.GetX() - m_dX) * m_dScale * stretch(),
                      middleY - turn * (result.GetY() - m_dY) * m_dScale, result.GetZ() * m_dScale,
                      result.GetID()};
        else
            result = {result.GetX() + m_oFrame.x, result.GetY() + m_oFrame.y, result.GetZ(), result.GetID()};
    return result;
}

// Reduces the whole chain from map to device to factors, found by transforming the centre and one
// step along each axis. Index 3 holds the pixels of the centre, 0 to 2 the change per map unit. A
// step of one radian is below half a turn, so Beside does not wrap it. Without a slice the limit
// is infinite.
DisplayTransformationC::ToFrameC::ToFrameC(const DisplayTransformationC& view)
    : m_oView(view), m_dSlice(view.m_bTrafo && view.m_dSlice > 0 ? view.m_dSlice * view.m_dScale : HUGE_VAL)
{
    // The factors are worked out around the middle of the view, where pixels are exact.
    const VertexC centre = view.fromOwn({view.m_dX, view.m_dY, 0});
    m_oCentre = {centre.GetX(), centre.GetY(), orZero(centre.GetZ())};
    const auto at = [&](double x, double y, double z) {
        const VertexC place(m_oCentre.GetX() + x, m_oCentre.GetY() + y, m_oCentre.GetZ() + z);
        return view.Transform(place, COORD_Map, COORD_Device);
    };
    const VertexC start = at(0, 0, 0);
    m_aRight[3] = start.GetX();
    m_aDown[3] = start.GetY();
    m_aDepth[3] = start.GetZ();
    const VertexC ends[] = {at(1, 0, 0), at(0, 1, 0), at(0, 0, 1)};
    for (int axis = 0; axis < 3; ++axis) {
        m_aRight[axis] = ends[axis].GetX() - start.GetX();
        m_aDown[axis] = ends[axis].GetY() - start.GetY();
        m_aDepth[axis] = ends[axis].GetZ() - start.GetZ();
    }
}

// Takes the input to be in the map's reference already and does not project it. On an empty point
// `out` stays as it was.
GMP::ResultT DisplayTransformationC::TransformCoords(const GMP::Point3DC& in, GMP::Point3DC& out,
                                                     CoordinateT from, CoordinateT to) const
{
    if (in.IsEmpty())
        return GMP::E_FAIL;
    VertexC place = Transform(in.GetVertex(), from, to);
    // Brings a longitude back to within half a turn of 0, since the view may have been moved
    // across the 180 degree meridian.
    if (to == COORD_Map)
        place.SetX(Beside(place.GetX(), 0));
    out = GMP::Point3DC(place);
    out.SetSpatialReference(to == COORD_Map ? m_spReference : nullptr);
    return GMP::S_OK;
}

GMP::EnvelopeC DisplayTransformationC::GetDeviceFrame() const
{
    return {0, 0, double(m_oFrame.width), double(m_oFrame.height)};
}

GMP::EnvelopeC DisplayTransformationC::DevEnvelopeToMapEnvelope(const GMP::EnvelopeC& device) const
{
    GMP::EnvelopeC map(m_spReference);
    // A section also shows what lies before and behind its plane, up to the width of the slice.
    const double depth = m_bTrafo ? m_dSlice * m_dScale : 0;
    // All corners are needed, because under a rotation any of them can be the outermost one on the
    // map.
    for (const double x : {device.GetMinX(), device.GetMaxX()})
        for (const double y : {device.GetMinY(), device.GetMaxY()})
            for (const double z : {-depth, depth}) {
                const VertexC corner = Transform({x, y, z}, COORD_Device, COORD_Map);
                map.Add(corner.GetX(), corner.GetY());
            }
    return map;
}

// The slice reaches this far to either side of the plane; 0 or less means no limit.
bool DisplayTransformationC::IsWithinSlice(const VertexC& own) const
{
    return !m_bTrafo || m_dSlice <= 0 || std::abs(orZero(own.GetZ())) <= m_dSlice;
}

void DisplayTransformationC::Centre(const VertexC& own)
{
    m_dX = own.GetX();
    m_dY = own.GetY();
}

void DisplayTransformationC::takeScale(double barMetres, bool coarser)
{
    m_dScale = SCALE_BAR * metresPerUnit() / roundLength(barMetres, coarser);
}

void DisplayTransformationC::Show(const GMP::EnvelopeC& own)
{
    // The middle comes first, since stretch() depends on its latitude.
    Centre({(own.GetMinX() + own.GetMaxX()) / 2, (own.GetMinY() + own.GetMaxY()) / 2});
    const double unitsPerPixel =
        std::max(own.GetWidth() * stretch() / m_oFrame.width, own.GetHeight() / m_oFrame.height);
    // Rounding goes to the coarser side, so that the extent still fits.
    takeScale(SCALE_BAR * unitsPerPixel * metresPerUnit(), true);
}

void DisplayTransformationC::Zoom(double factor) { takeScale(GetMetres(SCALE_BAR) / factor, false); }

}  // namespace GUI
