/*
 * Converts positions between WGS84, the local ellipsoid and the local grid, and changes heights
 * between ellipsoidal and orthometric. The constructor turns a transformation set into two lists
 * of steps; a part that cannot be made is kept as an error, which is thrown when a conversion
 * needs that part. A conversion checks the position, finds the frames of source and target, turns
 * the coordinates into a place, moves it through the lists and writes it back in the target
 * system. Heights that are not of the frame's own kind go through the height frame. The moves
 * share m_oLast, the memory of the latest one.
 */
#include "Chain.h"

#include <algorithm>
#include <cmath>

#include "Projection.h"
#include "Residuals.h"
#include "Transformation.h"

namespace CVT {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

/** Stands in place of a step that could not be made, and throws the reason whenever that step is needed. */
class MissingC : public StepI {
public:
    explicit MissingC(const ErrorC& reason) : m_oReason(reason) {}
    void forward(PlaceC&) const override { throw m_oReason; }
    void backward(PlaceC&) const override { throw m_oReason; }

private:
    ErrorC m_oReason;
};

/** The corrections of a country's grid model. */
class CorrectionsC : public StepI {
public:
    // With the kind CSCS_FILE the model must hold two values per node, and attempt keeps a failed
    // read as the file error.
    explicit CorrectionsC(const std::string& file) : m_oFile(file, ErrorC::CSCS_FILE) {}

    void forward(PlaceC& place) const override { place = place + at(place); }

    // The model is looked up at the uncorrected place, which is what is sought here, so each
    // estimate is put into the model again. This closes in because corrections change slowly from
    // place to place. If they were 0.001 of the coordinate, 1001 would lead to 999.999 and then to
    // 1000.000001, close to the true 1000.
    void backward(PlaceC& place) const override
    {
        constexpr int STEPS = 5;
        const PlaceC to = place;
        for (int step = 0; step < STEPS; ++step)
            place = to - at(place);
    }

private:
    PlaceC at(const PlaceC& place) const
    {
        // The model has no third value, so heights pass through the corrections unchanged.
        double values[2] = {0, 0};
        if (!m_oFile.interpolate(place.first, place.second, values))
            throw ErrorC(ErrorC::CSCS_AREA,
                         "The place lies outside the grid model of the coordinate system.");
        return {values[0], values[1], 0};
    }

    ModelFileC m_oFile;
};

bool isCartesian(const CrsT& crs) { return crs.GetSystemKind() == CrsT::SYSTEM_CARTESIAN; }

bool hasHeight(const CrsT& crs) { return crs.GetHeightKind() != CrsT::HEIGHT_NONE; }

// Rejects a position before any step works with it. A height-only position needs no finite first
// and second ordinate; the third must be finite when there is a height kind, and in a cartesian
// system, where it is a coordinate like the others.
void check(const SDI::PositionC& position)
{
    const CrsT crs = position.GetCRS();
    const bool place = crs.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY ||
                       (std::isfinite(position.GetOrd1()) && std::isfinite(position.GetOrd2()));
    const bool height = (!hasHeight(crs) && !isCartesian(crs)) || std::isfinite(position.GetOrd3());
    if (crs.GetSystemKind() == CrsT::SYSTEM_NONE || !place || !height)
        throw ErrorC(ErrorC::BAD_POSITION, "The position has no coordinates.");
}

}  // namespace

// The order matters: the grid steps may override the grid height kind that the datum steps set,
// and the residuals already convert control points through the steps made before them.
ChainC::ChainC(const TransformationSetC& set) : m_oSet(set)
{
    const EllipsoidC ellipsoid = set.GetReferenceEllipsoid() ? *set.GetReferenceEllipsoid() : EllipsoidC();
    // An ellipsoid that cannot be used leaves its error among the datum steps, so that moves
    // between WGS84 and the local frame report it.
    attempt(m_vDatumSteps, [&](StepsT&) { m_oLocal = CartesianC(ellipsoid); });
    makeDatumSteps(ellipsoid);
    makeGridSteps(ellipsoid);
    if (const GeoidModelC* geoid = set.GetGeoidModel()) {
        try {
            m_spGeoid = std::make_shared<const ModelFileC>(geoid->GetFileName(), ErrorC::GEOID_FILE);
        } catch (const ErrorC& error) {
            // The geoid error is kept apart as well, because separationAt throws it only when a
            // height really needs the geoid.
            m_oGeoidError = m_oFileError = error;
        }
    }
}

/** Adds a step; when it cannot be made, adds a MissingC with the reason. */
template <class Add>
void ChainC::attempt(StepsT& steps, Add addition)
{
    try {
        addition(steps);
    } catch (const ErrorC& error) {
        add<MissingC>(steps, error);
        if (error.GetKind() == ErrorC::CSCS_FILE)
            m_oFileError = error;
    }
}

bool ChainC::addCorrections(StepsT& steps, CSCSModelC::ModelKindT kind)
{
    // The answer says that the set has such a model, not that its file could be read; a failed
    // read leaves a MissingC and still answers true.
    const CSCSModelC* const model = m_oSet->GetCSCSModel();
    if (!model || model->GetModelKind() != kind)
        return false;
    attempt(steps, [model](StepsT& all) { add<CorrectionsC>(all, model->GetFileName()); });
    return true;
}

void ChainC::makeDatumSteps(const EllipsoidC& ellipsoid)
{
    const TransformationC* const transformation = m_oSet->GetDatumTransformation();
    // A grid model of the datum kind takes the place of the datum transformation, even when its
    // file cannot be read.
    if (!addCorrections(m_vDatumSteps, CSCSModelC::CSCS_DATUM) && transformation) {
        const TrfParamC& parameters = *transformation->GetTransformationParameters();
        attempt(m_vDatumSteps, [&](StepsT& steps) { addDatumShift(steps, parameters, ellipsoid); });
        // The grid takes over the local height kind until a grid transformation delivers another
        // one.
        m_eLocalHeight = m_eGridHeight = deliveredHeight(parameters).value_or(m_eLocalHeight);
    }
    addCorrections(m_vDatumSteps, CSCSModelC::CSCS_GEOGRAPHIC);
    addCorrections(m_vDatumSteps, CSCSModelC::CSCS_GEOGRAPHIC_4);
}

void ChainC::makeGridSteps(const EllipsoidC& ellipsoid)
{
    if (const ProjectionC* projection = m_oSet->GetProjection();
        projection && projection->GetProjectionKind() != PRJ_UNDEFINED) {
        // Set before the step is made, so that a projection that fails is reported with its own
        // error and not as NO_PROJECTION.
        m_bProjection = true;
        attempt(m_vGridSteps, [&](StepsT& steps) {
            addProjection(steps, *projection->GetProjectionParameters(), ellipsoid);
        });
    }
    // These corrections are looked up by grid coordinates and must therefore follow the
    // projection.
    addCorrections(m_vGridSteps, CSCSModelC::CSCS_GRID);
    for (const TransformationC* transformation :
         {m_oSet->GetProjectedTransformation(), m_oSet->GetLocalTransformation()}) {
        if (!transformation)
            continue;
        const TrfParamC& parameters = *transformation->GetTransformationParameters();
        attempt(m_vGridSteps, [&](StepsT& steps) { addGridTransformation(steps, parameters); });
        // The last transformation that delivers a kind of height decides for the grid. It also
        // counts as lifting, which makes separationAt measure what the grid steps do to the
        // height.
        if (const auto kind = deliveredHeight(parameters)) {
            m_eGridHeight = *kind;
            m_bLifts = true;
        }
    }
    addResiduals();
}

// Must run last among the grid steps: control points are converted through all steps made so far,
// so the residuals are tied to grid places that do not contain them yet.
void ChainC::addResiduals()
{
    const auto distribution = TransformationSetC::ResidualDistributionT(m_oSet->GetResidualDistribution());
    const TransformationC* const controlled = m_oSet->GetProjectedTransformation()
                                                  ? m_oSet->GetProjectedTransformation()
                                                  : m_oSet->GetDatumTransformation();
    if (distribution == TransformationSetC::RESIDUALS_NONE || !controlled || !m_bProjection)
        return;
    std::vector<ResidualsC::PointC> points;
    for (const ControlPointPairC& pair : controlled->GetControlPointPairs().pairs()) {
        const TransformationControlPointC& point = pair.GetDestinationPoint();
        const SDI::CoordinatePointC& residual = pair.GetDestinationResidual();
        try {
            const SDI::PositionC grid =
                convert({point.GetCoordinateReferenceSystem(), point.GetCoordinates()}, CrsT::SYSTEM_GRID,
                        CrsT::DATUM_LOCAL);
            // A height-only control point comes back from convert unchanged and has no place to
            // tie a residual to.
            if (grid.GetNumOfDimensions() > 1)
                points.push_back({{grid.GetOrd1(), grid.GetOrd2(), 0},
                                  {residual.GetOrd1(), residual.GetOrd2(), residual.GetOrd3()}});
        } catch (const ErrorC&) {
            // A control point that has no place in the grid is left out.
        }
        m_bLifts = m_bLifts || residual.GetOrd3() != 0;
    }
    if (!points.empty())
        add<ResidualsC>(m_vGridSteps, points, distribution);
}

CrsT::HeightKindT ChainC::ownHeight(FrameT frame) const
{
    return frame == GRID ? m_eGridHeight : frame == LOCAL ? m_eLocalHeight : CrsT::HEIGHT_ELLIPSOIDAL;
}

// A grid position belongs to GRID whatever its datum says. Of the others, all that are not marked
// local count as WGS84.
ChainC::FrameT ChainC::frameOf(const CrsT& crs)
{
    if (crs.GetSystemKind() == CrsT::SYSTEM_GRID)
        return GRID;
    return crs.GetDatumKind() == CrsT::DATUM_LOCAL ? LOCAL : WGS84;
}

std::optional<ErrorC> ChainC::obstacle(FrameT from, FrameT to) const
{
    // Without a projection, WGS84 to GRID answers NOT_CONNECTED, but LOCAL to GRID answers
    // NO_PROJECTION. One step in either list is enough to connect WGS84 with the local frame; if
    // the datum list is empty, places pass between the two unchanged.
    const bool grid = from != to && (from == GRID || to == GRID);
    if ((from == WGS84) != (to == WGS84) && (!isConnected() || (grid && !m_bProjection)))
        return ErrorC(ErrorC::NOT_CONNECTED,
                      "The coordinate system does not connect WGS84 and local coordinates.");
    if (grid && !m_bProjection)
        return ErrorC(ErrorC::NO_PROJECTION, "The coordinate system has no projection.");
    return {};
}

bool ChainC::connects(const CrsT& from, const CrsT& to) const
{
    // Only the frames are compared, so a conversion can still throw, for example outside a grid
    // model.
    return !obstacle(frameOf(from), frameOf(to));
}

void ChainC::move(PlaceC& place, FrameT from, FrameT to) const
{
    if (from == to)
        return;
    // The place must equal the stored end exactly, height included. The stored start then comes
    // back without the small error that running the steps backward would add.
    if (m_oLast.to == from && m_oLast.from == to && m_oLast.end == place) {
        place = m_oLast.start;
        return;
    }
    const PlaceC start = place;
    const auto back = [&place](const StepsT& steps) {
        for (auto step = steps.rbegin(); step != steps.rend(); ++step)
            (*step)->backward(place);
    };
    const auto forth = [&place](const StepsT& steps) {
        for (const StepPtrT& step : steps)
            step->forward(place);
    };
    // The four conditions run in the order of the way. GRID to WGS84 undoes the grid steps and
    // then the datum steps, each list from its end; WGS84 to GRID applies the datum steps first.
    if (from == GRID && to != GRID)
        back(m_vGridSteps);
    if (from != WGS84 && to == WGS84)
        back(m_vDatumSteps);
    if (from == WGS84 && to != WGS84)
        forth(m_vDatumSteps);
    if (from != GRID && to == GRID)
        forth(m_vGridSteps);
    m_oLast = {from, to, start, place};
}

const CartesianC& ChainC::cartesian(const CrsT& crs) const
{
    return crs.GetDatumKind() == CrsT::DATUM_LOCAL ? m_oLocal : m_oWgs84;
}

/** The place of a position; cartesian coordinates become latitude, longitude and height. */
PlaceC ChainC::placeOf(const SDI::PositionC& position) const
{
    const PlaceC place{position.GetOrd1(), position.GetOrd2(), position.GetOrd3()};
    if (isCartesian(position.GetCRS()))
        return cartesian(position.GetCRS()).toEllipsoidal(place);
    return hasHeight(position.GetCRS()) ? place : PlaceC{place.first, place.second, 0};
}

SDI::PositionC ChainC::convert(const SDI::PositionC& position, CrsT::CoordSystemKindT system,
                               CrsT::GeodeticDatumKindT datum) const
{
    check(position);
    const CrsT crs = position.GetCRS();
    CrsT target(system, datum, CrsT::HEIGHT_NONE);
    // Nothing is computed here, so the height keeps its kind even if it is not the frame's own.
    if (crs.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY ||
        (crs.GetSystemKind() == system && crs.GetDatumKind() == datum))
        return position;
    FrameT from = frameOf(crs);
    const FrameT to = frameOf(target);
    if (const auto reason = obstacle(from, to))
        throw *reason;

    // Starts as a copy of the input, because bringOwnHeight may note an undulation in it before
    // the coordinates are known.
    SDI::PositionC result = position;
    PlaceC place = placeOf(position);
    const double height = place.height;
    const bool other = hasHeight(crs) && !isCartesian(crs) && crs.GetHeightKind() != ownHeight(from);
    // May move both the place and `from` to the height frame, so the move below has to start from
    // the changed values.
    const bool known = other ? bringOwnHeight(place, from, isCartesian(target), result) : hasHeight(crs);
    move(place, from, to);
    if (other && to != WGS84) {
        // A height that is not of the frame's own kind is the same number in the local system and its grid.
        place.height = height;
        // An orthometric 412.5 in the grid thus stays an orthometric 412.5 on the local ellipsoid,
        // whatever the steps did to the height.
        target.SetHeightKind(crs.GetHeightKind());
    } else if (known) {
        // A position without height becomes cartesian with the kind HEIGHT_NONE, which tells the
        // way back to drop the height again.
        target.SetHeightKind(ownHeight(to));
    } else if (!isCartesian(target)) {
        place.height = 0;
    }
    if (isCartesian(target))
        place = cartesian(target).toCartesian(place);
    result.SetCRS(target);
    result.SetCoords({place.first, place.second, place.height});
    return result;
}

/** Turns an orthometric height into the own one. That is known in the height frame, to which place and frame
 * therefore move. When nothing leads there, answers false, or throws if the height is needed. */
bool ChainC::bringOwnHeight(PlaceC& place, FrameT& frame, bool needed, SDI::PositionC& position) const
{
    try {
        PlaceC there;
        if (const auto separation = fromOrthometric(place, frame, there)) {
            note(*separation, position);
            place = there;
            frame = heightFrame();
            return true;
        }
    } catch (const ErrorC&) {
        // If the target can do without the height, an error such as a place outside the geoid only
        // means that the height is unknown.
        if (needed)
            throw;
    }
    if (needed)
        throw ErrorC(ErrorC::GEOID_AREA, "The height needs a geoid model that covers the place.");
    return false;
}

ChainC::FrameT ChainC::heightFrame() const
{
    const GeoidModelC* const geoid = m_oSet ? m_oSet->GetGeoidModel() : nullptr;
    // A geoid on WGS84 latitude and longitude is used in WGS84 itself, but only if the steps end
    // with ellipsoidal heights. Otherwise heights are compared where the steps end, in the grid
    // or, without a projection, in the local frame.
    const bool belongsToWgs84 = geoid && geoid->GetDatumKind() == CrsT::DATUM_WGS84 &&
                                geoid->GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL;
    return belongsToWgs84 && ownHeight(lastFrame()) == CrsT::HEIGHT_ELLIPSOIDAL ? WGS84 : lastFrame();
}

double ChainC::undulationAt(const PlaceC& place) const
{
    const GeoidModelC& geoid = *m_oSet->GetGeoidModel();
    const FrameT frame = geoid.GetDatumKind() == CrsT::DATUM_WGS84    ? WGS84
                         : geoid.GetSystemKind() == CrsT::SYSTEM_GRID ? GRID
                                                                      : LOCAL;
    // The caller's place stands in the height frame, while the model is looked up in the
    // coordinates it was made for.
    PlaceC there = place;
    move(there, heightFrame(), frame);
    double values[2] = {0, 0};
    if (!m_spGeoid->interpolate(there.first, there.second, values))
        throw ErrorC(ErrorC::GEOID_AREA, "The place lies outside the geoid model.");
    return values[0];
}

/** The separation at a place in the height frame; nothing when no way leads from one
 * kind of height to the other. */
std::optional<ChainC::SeparationC> ChainC::separationAt(const PlaceC& place) const
{
    // The steps already end in orthometric heights, so the difference is zero and no geoid is
    // needed. This stands before the error of the geoid file, which does not matter in that case.
    if (ownHeight(lastFrame()) == CrsT::HEIGHT_ORTHOMETRIC)
        return SeparationC();
    if (m_oGeoidError)
        throw *m_oGeoidError;
    if (!m_spGeoid)
        return {};
    const double undulation = undulationAt(place);
    if (heightFrame() != WGS84 || !m_bLifts)
        return SeparationC{undulation, undulation};
    // What the grid steps add to a height has to reach the orthometric height too. With an
    // undulation of 48 and a lift of -0.3 the separation is 48.3, and an ellipsoidal 500 becomes
    // 451.7.
    PlaceC local = place;
    move(local, WGS84, LOCAL);
    PlaceC grid = local;
    move(grid, LOCAL, lastFrame());
    return SeparationC{undulation - (grid.height - local.height), undulation};
}

/** Turns an orthometric height into the frame's own one; `there` gets the place in the height frame. Without
 * a way answers nothing, and the place stays as it was. */
std::optional<ChainC::SeparationC> ChainC::fromOrthometric(PlaceC& place, FrameT frame, PlaceC& there) const
{
    if (ownHeight(frame) == CrsT::HEIGHT_ORTHOMETRIC)
        return {};
    const double orthometric = place.height;
    // The frames are numbered along the way, so the smaller of the frame and LOCAL takes GRID to
    // LOCAL and leaves WGS84 as it is.
    const FrameT end = heightFrame();
    // Grid steps move a place alike at every height; only the datum steps need the right height.
    const FrameT begin = end == WGS84 ? std::min(frame, LOCAL) : frame;
    PlaceC here = place;
    move(here, frame, begin);
    std::optional<SeparationC> separation;
    // The datum steps need the own height, which is not known yet. With the orthometric one in its place they
    // are wrong by less than a millimetre, so that the second time is exact.
    for (int step = 0; step < (begin == end ? 1 : 2); ++step) {
        there = here;
        move(there, begin, end);
        separation = separationAt(there);
        if (!separation)
            return {};
        // The error found in the height frame is put right at the start of the way. If the steps
        // add 2 and the separation is 48, an orthometric 400 arrives as 402 but should be 448; the
        // start is raised by 46 to 446, and the second round arrives at 448.
        const double own = orthometric + separation->height;
        place.height += own - there.height;
        here.height += own - there.height;
        there.height = own;
    }
    return separation;
}

std::optional<ChainC::SeparationC> ChainC::toOrthometric(PlaceC& place, FrameT frame) const
{
    if (ownHeight(frame) == CrsT::HEIGHT_ORTHOMETRIC)
        return {};
    PlaceC there = place;
    move(there, frame, heightFrame());
    const auto separation = separationAt(there);
    // Only the height is replaced; the caller's place stays in its own frame.
    if (separation)
        place.height = there.height - separation->height;
    return separation;
}

void ChainC::note(const SeparationC& separation, SDI::PositionC& position) const
{
    // The undulation is set only if a geoid model was used, so the set and its geoid exist below.
    if (!separation.undulation)
        return;
    SDI::UndulationMementoC memento;
    memento.SetUndulation(static_cast<float>(*separation.undulation));
    memento.SetDatumKind(CrsT::GeodeticDatumKindT(m_oSet->GetGeoidModel()->GetDatumKind()));
    memento.SetValid(true);
    position.SetUndulationMemento(memento);
}

bool ChainC::changeHeight(SDI::PositionC& position, CrsT::HeightKindT kind) const
{
    if (position.GetNumOfDimensions() != 3)
        return false;
    check(position);
    const CrsT::GeodeticDatumKindT datum = position.GetCRS().GetDatumKind();
    // Works on a copy, so the caller's position stays as it was when the answer is false or an
    // error is thrown. A cartesian position comes out as an ellipsoidal one.
    SDI::PositionC result =
        isCartesian(position.GetCRS()) ? convert(position, CrsT::SYSTEM_ELLIPSOIDAL, datum) : position;
    const CrsT crs = result.GetCRS();
    if (crs.GetHeightKind() != kind) {
        const FrameT frame = frameOf(crs);
        const bool way = !obstacle(frame, heightFrame());
        // A local or grid position without a way is an error, whereas a WGS84 position without one
        // only gets false below.
        if (frame != WGS84 && !(way && isConnected()))
            throw ErrorC(ErrorC::NO_PROJECTION,
                         "The coordinate system does not connect WGS84 and local coordinates.");
        PlaceC place = placeOf(result);
        PlaceC there;
        const bool orthometric = kind == CrsT::HEIGHT_ORTHOMETRIC;
        const auto separation = !way          ? std::nullopt
                                : orthometric ? toOrthometric(place, frame)
                                              : fromOrthometric(place, frame, there);
        if (!separation)
            return false;
        note(*separation, result);
        result.SetCRS({crs.GetSystemKind(), datum, kind});
        result.SetCoords({result.GetOrd1(), result.GetOrd2(), place.height});
    }
    position = result;
    return true;
}

}  // namespace CVT
