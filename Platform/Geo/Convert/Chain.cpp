#include "Chain.h"

#include <algorithm>
#include <cmath>
#include <deque>

namespace CVT {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

constexpr int CSCS_DATUM_BIT = 1 << CSCSModelC::CSCS_DATUM;
constexpr int CSCS_GRID_BIT = 1 << CSCSModelC::CSCS_GRID;
constexpr int CSCS_PLACE_BITS = 1 << CSCSModelC::CSCS_GEOGRAPHIC | 1 << CSCSModelC::CSCS_GEOGRAPHIC_4;

/** Cartesian coordinates of an ellipsoid, from latitude, longitude and height; one operation an ellipsoid. */
const OperationC& cartesian(const EllipsoidC& ellipsoid)
{
    static std::deque<std::pair<EllipsoidC, OperationC>> s_operations;
    for (const auto& [known, operation] : s_operations)
        if (known == ellipsoid)
            return operation;
    s_operations.emplace_back(ellipsoid, OperationC("+proj=cart" + text(ellipsoid)));
    return s_operations.back().second;
}

bool isLocal(ChainC::FrameT frame)
{
    return frame >= ChainC::LOCAL_CARTESIAN;
}

ChainC::FrameT frameOf(const SDI::PositionC& position)
{
    const bool local = position.GetCRS().GetDatumKind() == CrsT::DATUM_LOCAL;
    switch (position.GetCRS().GetSystemKind()) {
    case CrsT::SYSTEM_CARTESIAN:
        return local ? ChainC::LOCAL_CARTESIAN : ChainC::WGS_CARTESIAN;
    case CrsT::SYSTEM_ELLIPSOIDAL:
        return local ? ChainC::LOCAL_ELLIPSOIDAL : ChainC::WGS_ELLIPSOIDAL;
    default:
        return ChainC::LOCAL_GRID;
    }
}

CrsT crsOf(ChainC::FrameT frame, CrsT::HeightKindT height)
{
    constexpr int SYSTEMS[] = {CrsT::SYSTEM_CARTESIAN, CrsT::SYSTEM_ELLIPSOIDAL, CrsT::SYSTEM_CARTESIAN,
                               CrsT::SYSTEM_ELLIPSOIDAL, CrsT::SYSTEM_GRID};
    return {SYSTEMS[frame], isLocal(frame) ? CrsT::DATUM_LOCAL : CrsT::DATUM_WGS84, height};
}

void check(const SDI::PositionC& position)
{
    const bool numbers = std::isfinite(position.GetOrd1()) && std::isfinite(position.GetOrd2()) &&
                         std::isfinite(position.GetOrd3());
    if (position.GetCRS().GetSystemKind() == CrsT::SYSTEM_NONE || !numbers)
        throw ErrorC(ErrorC::BAD_POSITION, "The position has no coordinates.");
}

}  // namespace

void ChainC::PlaneC::forward(double& x, double& y) const
{
    const double dx = x - x0;
    const double dy = y - y0;
    x = a0 + a1 * dx + a2 * dy;
    y = b0 + b1 * dx + b2 * dy;
}

void ChainC::PlaneC::backward(double& x, double& y) const
{
    const double determinant = a1 * b2 - a2 * b1;
    if (determinant == 0)
        throw ErrorC(ErrorC::NO_RESULT, "The transformation of the coordinate system cannot be reversed.");
    const double dx = x - a0;
    const double dy = y - b0;
    x = x0 + (b2 * dx - a2 * dy) / determinant;
    y = y0 + (a1 * dy - b1 * dx) / determinant;
}

ChainC::ChainC(const TransformationSetC& set) : m_oSet(set)
{
    try {
        makeSteps();
    } catch (const ErrorC& error) {
        m_oStepError = error;
    }
    const TransformationC* const controlled =
        set.GetProjectedTransformation() ? set.GetProjectedTransformation() : set.GetDatumTransformation();
    if (controlled)
        m_oResiduals = ResidualsC(controlled->GetControlPointPairs(), set.GetResidualDistribution());
    if (const GeoidModelC* geoid = set.GetGeoidModel())
        m_spGeoid = open(geoid->GetFileName(), ErrorC::GEOID_FILE);
    if (const CSCSModelC* cscs = set.GetCSCSModel())
        m_spCSCS = open(cscs->GetFileName(), ErrorC::CSCS_FILE);
}

PartT<ModelFileC> ChainC::open(const std::string& path, ErrorC::KindT unreadable)
{
    try {
        return std::make_shared<const ModelFileC>(path, unreadable);
    } catch (const ErrorC& error) {
        m_oFileError = error;
        return nullptr;
    }
}

void ChainC::makeSteps()
{
    add(m_oSet->GetDatumTransformation(), true);
    if (const ProjectionC* projection = m_oSet->GetProjection();
        projection && projection->GetProjectionKind() != PRJ_UNDEFINED) {
        const PrjParamC& parameters = *projection->GetProjectionParameters();
        m_oProjection = makeProjection(parameters, m_oSet->GetReferenceEllipsoid());
        if (const auto* turned = dynamic_cast<const TransverseMercatorXXPrjParamC*>(&parameters)) {
            Helmert2dTrfParamC helmert;
            helmert.SetShiftdX(turned->GetShiftdX());
            helmert.SetShiftdY(turned->GetShiftdY());
            helmert.SetRotation(turned->GetRotation());
            helmert.SetScale(turned->GetScale());
            add(helmert, false);
        }
    }
    add(m_oSet->GetProjectedTransformation(), false);
    add(m_oSet->GetLocalTransformation(), false);
}

void ChainC::add(const TransformationC* transformation, bool datum)
{
    if (transformation)
        add(*transformation->GetTransformationParameters(), datum);
}

void ChainC::add(const TrfParamC& parameters, bool datum)
{
    const auto deliver = [this, datum](HeightT kind) {
        m_eGridHeight = kind;
        if (datum)
            m_eDatumHeight = kind;
    };
    switch (parameters.GetKind()) {
    case TRF_HELMERT_3D: {
        const EllipsoidC* const ellipsoid = m_oSet->GetReferenceEllipsoid();
        m_oDatum = makeDatumShift(&parameters, ellipsoid ? *ellipsoid : EllipsoidC());
        deliver(static_cast<const Helmert3dTrfParamC&>(parameters).GetHeightKind());
        break;
    }
    case TRF_AFFINE_3D:
        m_oAffine = static_cast<const AffineCol3dTrfParamC&>(parameters);
        deliver(m_oAffine->GetHeightKind());
        break;
    case TRF_HELMERT_2D: {
        const auto& p = static_cast<const Helmert2dTrfParamC&>(parameters);
        const double scale = p.GetScale() == 0 ? 1 : p.GetScale();
        const bool turnsAboutOrigin = p.GetModelKind() == MODEL_MOLODENSKY_BADEKAS;
        PlaneC plane;
        plane.x0 = turnsAboutOrigin ? p.GetRotationOriginalX() : 0;
        plane.y0 = turnsAboutOrigin ? p.GetRotationOriginalY() : 0;
        plane.a0 = plane.x0 + p.GetShiftdX();
        plane.b0 = plane.y0 + p.GetShiftdY();
        plane.a1 = plane.b2 = scale * std::cos(p.GetRotation());
        plane.a2 = scale * std::sin(p.GetRotation());
        plane.b1 = -plane.a2;
        m_vPlanes.push_back(plane);
        break;
    }
    case TRF_AFFINE_2D: {
        const auto& p = static_cast<const Affine2dTrfParamC&>(parameters);
        m_vPlanes.push_back(
            {p.GetX0(), p.GetY0(), p.GetA0(), p.GetA1(), p.GetA2(), p.GetB0(), p.GetB1(), p.GetB2()});
        break;
    }
    case TRF_HEIGHT_APPROXIMATION:
        m_vHeights.push_back(static_cast<const Approx1dTrfParamC&>(parameters));
        m_eGridHeight = m_vHeights.back().GetHeightKind();
        break;
    case TRF_HYBRID_3D: {
        const auto& hybrid = static_cast<const Hybrid3dTrfParamC&>(parameters);
        add(hybrid.GetLocationTransformation(), datum);
        add(hybrid.GetHeightTransformation(), false);
        m_eGridHeight = hybrid.GetHeightKind();
        break;
    }
    default:
        break;
    }
}

bool ChainC::isConnected() const
{
    return m_oDatum || m_oAffine || m_oProjection || !m_vPlanes.empty() || !m_vHeights.empty() || m_spCSCS;
}

void ChainC::checkWay(FrameT from, FrameT to) const
{
    if (m_oStepError)
        throw *m_oStepError;
    const bool grid = from == LOCAL_GRID || to == LOCAL_GRID;
    if (isLocal(from) != isLocal(to) && (!isConnected() || (grid && !m_oProjection)))
        throw ErrorC(ErrorC::NOT_CONNECTED,
                     "The coordinate system does not connect WGS84 and local coordinates.");
    if (isLocal(from) && isLocal(to) && grid && !m_oProjection)
        throw ErrorC(ErrorC::NO_PROJECTION, "The coordinate system has no projection.");
}

ChainC::HeightT ChainC::heightKindOf(FrameT frame) const
{
    return frame == LOCAL_GRID          ? m_eGridHeight
           : frame == LOCAL_ELLIPSOIDAL ? m_eDatumHeight
                                        : CrsT::HEIGHT_ELLIPSOIDAL;
}

void ChainC::correct(PlaceC& place, int kindMask, bool forward) const
{
    if (!m_spCSCS || !(1 << m_oSet->GetCSCSModel()->GetModelKind() & kindMask))
        return;
    constexpr int MOST_STEPS = 10;
    const double from[2] = {place.ord[0], place.ord[1]};
    double shift[2] = {0, 0};
    for (int step = 0; step < (forward ? 1 : MOST_STEPS); ++step) {
        const double first = forward ? from[0] : from[0] - shift[0];
        const double second = forward ? from[1] : from[1] - shift[1];
        if (!m_spCSCS->interpolate(first, second, shift))
            throw ErrorC(ErrorC::CSCS_AREA,
                         "The place lies outside the grid model of the coordinate system.");
    }
    const double sign = forward ? 1 : -1;
    place.ord[0] = from[0] + sign * shift[0];
    place.ord[1] = from[1] + sign * shift[1];
}

void ChainC::shiftDatum(PlaceC& place, bool forward) const
{
    if (m_spCSCS && m_oSet->GetCSCSModel()->GetModelKind() == CSCSModelC::CSCS_DATUM) {
        correct(place, CSCS_DATUM_BIT, forward);
        return;
    }
    if (!forward)
        correct(place, CSCS_PLACE_BITS, false);
    double ordinates[3] = {place.ord[1], place.ord[0], place.ord[2]};
    if (m_oAffine) {
        const EllipsoidC* const reference = m_oSet->GetReferenceEllipsoid();
        const OperationC& local = cartesian(reference ? *reference : EllipsoidC());
        const OperationC& wgs = cartesian(EllipsoidC());
        const AffineCol3dTrfParamC& p = *m_oAffine;
        // The shift counts at the WGS84 place; backwards the local one is near enough to begin with.
        double latitude = place.ord[0];
        double longitude = place.ord[1];
        for (int step = 0; step < (forward ? 1 : 3); ++step) {
            const double dPhi = latitude - p.GetPhi0();
            const double dLambda = longitude - p.GetLambda0();
            const double shift[3] = {p.GetX0() + p.GetA11() * dPhi + p.GetA12() * dLambda,
                                     p.GetY0() + p.GetA21() * dPhi + p.GetA22() * dLambda,
                                     p.GetZ0() + p.GetA31() * dPhi + p.GetA32() * dLambda};
            double moved[3] = {place.ord[1], place.ord[0], place.ord[2]};
            (forward ? wgs : local).forward(moved);
            for (int i = 0; i < 3; ++i)
                moved[i] += forward ? shift[i] : -shift[i];
            (forward ? local : wgs).backward(moved);
            std::copy(std::begin(moved), std::end(moved), ordinates);
            latitude = moved[1];
            longitude = moved[0];
        }
    } else if (m_oDatum) {
        if (forward)
            m_oDatum.forward(ordinates);
        else
            m_oDatum.backward(ordinates);
    }
    place = {{ordinates[1], ordinates[0], ordinates[2]}};
    if (forward)
        correct(place, CSCS_PLACE_BITS, true);
}

double ChainC::heightChange(double north, double east) const
{
    double change = 0;
    for (const Approx1dTrfParamC& p : m_vHeights)
        change += p.GetParA() * (east - p.GetX0()) + p.GetParB() * (north - p.GetY0()) + p.GetParC();
    return change;
}

void ChainC::project(PlaceC& place, bool forward) const
{
    double& north = place.ord[0];
    double& east = place.ord[1];
    double& height = place.ord[2];
    if (forward) {
        double ordinates[3] = {east, north, 0};
        m_oProjection.forward(ordinates);
        east = ordinates[0];
        north = ordinates[1];
        correct(place, CSCS_GRID_BIT, true);
        for (const PlaneC& plane : m_vPlanes)
            plane.forward(east, north);
        height += heightChange(north, east);
        m_oResiduals.forward(place.ord);
        return;
    }
    m_oResiduals.backward(place.ord);
    height -= heightChange(north, east);
    for (auto plane = m_vPlanes.rbegin(); plane != m_vPlanes.rend(); ++plane)
        plane->backward(east, north);
    correct(place, CSCS_GRID_BIT, false);
    double ordinates[3] = {east, north, 0};
    m_oProjection.backward(ordinates);
    north = ordinates[1];
    east = ordinates[0];
}

void ChainC::move(PlaceC& place, FrameT from, FrameT to) const
{
    const EllipsoidC* const reference = m_oSet ? m_oSet->GetReferenceEllipsoid() : nullptr;
    const auto turn = [&place](const OperationC& operation, bool forward) {
        double ordinates[3] = {place.ord[1], place.ord[0], place.ord[2]};
        if (forward) {
            operation.forward(ordinates);
            place = {{ordinates[0], ordinates[1], ordinates[2]}};
            return;
        }
        std::swap(ordinates[0], ordinates[1]);
        operation.backward(ordinates);
        place = {{ordinates[1], ordinates[0], ordinates[2]}};
    };
    if (from == WGS_CARTESIAN)
        turn(cartesian(EllipsoidC()), false);
    if (from == LOCAL_CARTESIAN)
        turn(cartesian(reference ? *reference : EllipsoidC()), false);
    if (from == LOCAL_GRID && to != LOCAL_GRID)
        project(place, false);
    if (isLocal(from) != isLocal(to))
        shiftDatum(place, isLocal(to));
    if (to == LOCAL_GRID && from != LOCAL_GRID)
        project(place, true);
    if (to == WGS_CARTESIAN)
        turn(cartesian(EllipsoidC()), true);
}

SDI::PositionC ChainC::convert(const SDI::PositionC& position, FrameT target) const
{
    check(position);
    if (position.GetCRS().GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY)
        return position;
    const FrameT source = frameOf(position);
    if (source == target)
        return position;
    checkWay(source, target);

    SDI::PositionC from = position;
    const HeightT given = position.GetCRS().GetHeightKind();
    const bool cartesianTarget = target == WGS_CARTESIAN;
    // An orthometric height is the same for WGS84 and local coordinates of a place.
    bool kept = given != CrsT::HEIGHT_NONE && given != heightKindOf(source) && isLocal(target);
    HeightT height = given;
    if (given != CrsT::HEIGHT_NONE && !isLocal(target) && given != heightKindOf(source)) {
        try {
            height = toEllipsoidalHeight(from) ? CrsT::HEIGHT_ELLIPSOIDAL : CrsT::HEIGHT_NONE;
        } catch (const ErrorC&) {
            height = CrsT::HEIGHT_NONE;
        }
        if (height == CrsT::HEIGHT_NONE && cartesianTarget)
            throw ErrorC(ErrorC::GEOID_AREA, "The height needs a geoid model that covers the place.");
    }
    PlaceC place{{from.GetOrd1(), from.GetOrd2(), from.GetOrd3()}};
    if (height == CrsT::HEIGHT_NONE && source != WGS_CARTESIAN && source != LOCAL_CARTESIAN)
        place.ord[2] = 0;
    const double heightBefore = place.ord[2];
    move(place, source, target);
    if (kept)
        place.ord[2] = heightBefore;
    else if (height != CrsT::HEIGHT_NONE)
        height = isLocal(target) ? heightKindOf(target) : CrsT::HEIGHT_ELLIPSOIDAL;
    else if (!cartesianTarget)
        place.ord[2] = 0;

    SDI::PositionC result = position;
    result.SetUndulationMemento(from.GetUndulationMemento());
    result.SetCRS(crsOf(target, height));
    result.SetCoords({place.ord[0], place.ord[1], place.ord[2]});
    return result;
}

bool ChainC::belongsToWgs() const
{
    const GeoidModelC& geoid = *m_oSet->GetGeoidModel();
    return geoid.GetDatumKind() == CrsT::DATUM_WGS84 && geoid.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL;
}

double ChainC::undulationAt(const PlaceC& place, FrameT frame) const
{
    const GeoidModelC& geoid = *m_oSet->GetGeoidModel();
    const FrameT wanted = geoid.GetDatumKind() == CrsT::DATUM_WGS84    ? WGS_ELLIPSOIDAL
                          : geoid.GetSystemKind() == CrsT::SYSTEM_GRID ? LOCAL_GRID
                                                                       : LOCAL_ELLIPSOIDAL;
    PlaceC there = place;
    checkWay(frame, wanted);
    if (frame != wanted)
        move(there, frame, wanted);
    double values[2] = {0, 0};
    if (!m_spGeoid->interpolate(there.ord[0], there.ord[1], values))
        throw ErrorC(ErrorC::GEOID_AREA, "The place lies outside the geoid model.");
    return values[0];
}

bool ChainC::toEllipsoidalHeight(SDI::PositionC& position) const
{
    const CrsT crs = position.GetCRS();
    if (crs.GetHeightKind() == CrsT::HEIGHT_NONE || crs.GetSystemKind() == CrsT::SYSTEM_NONE ||
        crs.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY)
        return false;
    if (crs.GetHeightKind() == CrsT::HEIGHT_ELLIPSOIDAL)
        return true;
    const FrameT frame = frameOf(position);
    if (isLocal(frame) && !isConnected())
        throw ErrorC(ErrorC::NO_PROJECTION,
                     "The coordinate system does not connect WGS84 and local coordinates.");
    if (!hasGeoid() || frame == WGS_CARTESIAN || frame == LOCAL_CARTESIAN || heightKindOf(frame) != 1)
        return false;
    PlaceC place{{position.GetOrd1(), position.GetOrd2(), position.GetOrd3()}};
    const double undulation = undulationAt(place, frame);
    const FrameT owner = belongsToWgs()   ? WGS_ELLIPSOIDAL
                         : isLocal(frame) ? frame
                         : m_oProjection  ? LOCAL_GRID
                                          : LOCAL_ELLIPSOIDAL;
    const double orthometric = place.ord[2];
    if (owner != frame)
        move(place, frame, owner);
    place.ord[2] = orthometric + undulation;
    if (belongsToWgs() && m_oProjection) {
        PlaceC grid = place;
        move(grid, WGS_ELLIPSOIDAL, LOCAL_GRID);
        place.ord[2] -= heightChange(grid.ord[0], grid.ord[1]);
    }
    if (owner != frame)
        move(place, owner, frame);
    position.SetCoords({position.GetOrd1(), position.GetOrd2(), place.ord[2]});
    position.SetCRS({crs.GetSystemKind(), crs.GetDatumKind(), CrsT::HEIGHT_ELLIPSOIDAL});
    SDI::UndulationMementoC memento;
    memento.SetUndulation(static_cast<float>(undulation));
    memento.SetDatumKind(CrsT::GeodeticDatumKindT(m_oSet->GetGeoidModel()->GetDatumKind()));
    memento.SetValid(true);
    position.SetUndulationMemento(memento);
    return true;
}

bool ChainC::toOrthometricHeight(SDI::PositionC& position) const
{
    CrsT crs = position.GetCRS();
    if (crs.GetHeightKind() == CrsT::HEIGHT_NONE || crs.GetSystemKind() == CrsT::SYSTEM_NONE ||
        crs.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY)
        return false;
    if (crs.GetHeightKind() == CrsT::HEIGHT_ORTHOMETRIC)
        return true;
    FrameT frame = frameOf(position);
    if (isLocal(frame) && !isConnected())
        throw ErrorC(ErrorC::NO_PROJECTION,
                     "The coordinate system does not connect WGS84 and local coordinates.");
    if (!hasGeoid() || heightKindOf(frame) != CrsT::HEIGHT_ELLIPSOIDAL)
        return false;
    PlaceC place{{position.GetOrd1(), position.GetOrd2(), position.GetOrd3()}};
    if (frame == WGS_CARTESIAN || frame == LOCAL_CARTESIAN) {
        const FrameT ellipsoidal = frame == WGS_CARTESIAN ? WGS_ELLIPSOIDAL : LOCAL_ELLIPSOIDAL;
        move(place, frame, ellipsoidal);
        frame = ellipsoidal;
        crs = crsOf(frame, CrsT::HEIGHT_ELLIPSOIDAL);
    }
    PlaceC there = place;
    const double undulation = undulationAt(place, frame);
    double orthometric = 0;
    if (belongsToWgs()) {
        if (isLocal(frame))
            move(there, frame, WGS_ELLIPSOIDAL);
        orthometric = there.ord[2] - undulation;
        if (m_oProjection) {
            PlaceC grid = there;
            move(grid, WGS_ELLIPSOIDAL, LOCAL_GRID);
            orthometric += heightChange(grid.ord[0], grid.ord[1]);
        }
    } else {
        if (!isLocal(frame))
            move(there, frame, m_oProjection ? LOCAL_GRID : LOCAL_ELLIPSOIDAL);
        orthometric = there.ord[2] - undulation;
    }
    position.SetCoords({place.ord[0], place.ord[1], orthometric});
    position.SetCRS({crs.GetSystemKind(), crs.GetDatumKind(), CrsT::HEIGHT_ORTHOMETRIC});
    return true;
}

}  // namespace CVT
