#include "Fields.h"

#include "BSS_Time.h"
#include "ODM/Codes.h"
#include "Unit.h"

#include <algorithm>
#include <numbers>

namespace PRF {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;

ValueT Date(const BSS::TIM::YmdhmsC& time)
{
    return StringC().Format("%04d-%02d-%02d", time.getYear(), time.getMonth(), time.getDay());
}

ValueT Time(const BSS::TIM::YmdhmsC& time)
{
    return StringC().Format("%02d:%02d:%02d", time.getHour(), time.getMinute(), time.getSecond());
}

BSS::TIM::YmdhmsC Now()
{
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    return now;
}

BSS::TIM::YmdhmsC Moment(double days) { return BSS::TIM::ModJulC(days, BSS::TIM::TIMEBASE_LOCAL); }

ValueT IdOf(const ODM::DbTechnicalPointC* point)
{
    const auto named = point ? point->GetAbstractPoint() : ODM::DbAbstractPointRefC();
    return named.Ptr() ? ValueT(named->GetPointId()) : ValueT();
}

ValueT FirstCode(const ODM::DbCodeInstanceSetC* codes)
{
    if (!codes)
        return {};
    ODM::DbCodeInstanceIteratorC code;
    codes->SetupIterator(code);
    const auto descriptor =
        code.Not_done() ? code.GetElement()->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    return descriptor.Ptr() ? ValueT(descriptor->GetCodeId()) : ValueT();
}

ValueT PointCode(const ThingT& thing)
{
    return thing.named ? FirstCode(thing.named->GetCodeInstanceSet()) : ValueT();
}

ValueT Class(const ThingT& thing)
{
    switch (thing.point ? thing.point->GetCoordinateClass() : PositionC::CLASS_NONE) {
    case PositionC::CLASS_CONTROL:
        return L"CTRL";
    case PositionC::CLASS_ADJUSTED:
        return L"ADJ";
    case PositionC::CLASS_REFERENCE:
        return L"REF";
    case PositionC::CLASS_AVERAGED:
        return L"AVGE";
    case PositionC::CLASS_MEASURED:
        return L"MEAS";
    case PositionC::CLASS_NAVIGATED:
        return L"NAV";
    case PositionC::CLASS_ESTIMATED:
        return L"EST";
    default:
        return {};
    }
}

ValueT Quality(const ThingT& thing)
{
    float quality = 0;
    return thing.position.CalculateCQ(PositionC::CQ_BOTH, quality) ? ValueT(double(quality)) : ValueT();
}

PositionC InGrid(const ThingT& thing)
{
    PositionC position;
    thing.converter.Convert2LocalGridPosition(thing.position, position);
    return position;
}

PositionC InWGS84(const ThingT& thing)
{
    PositionC position;
    thing.converter.Convert2WGS84EllipsoidalPosition(thing.position, position);
    return position;
}

/** One ordinate of the point in another system; missing when there is no way to it. */
template <PositionC (*convert)(const ThingT&), int ordinate>
ValueT Ordinate(const ThingT& thing)
{
    try {
        const PositionC position = convert(thing);
        if (position.GetNumOfDimensions() >= 2)
            return ordinate == 1 ? position.GetOrd1() : position.GetOrd2();
    } catch (const CVT::ErrorC&) {
        // It stays blank.
    }
    return {};
}

/** The same for the height, which a point may have without a place. */
template <PositionC (*convert)(const ThingT&)>
ValueT Height(const ThingT& thing)
{
    try {
        const PositionC position = convert(thing);
        if (position.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE)
            return position.GetOrd3();
    } catch (const CVT::ErrorC&) {
        // It stays blank.
    }
    return {};
}

/** The position, without its height when that is of this kind. */
PositionC Without(CrsT::HeightKindT kind, PositionC position)
{
    const CrsT crs = position.GetCRS();
    if (crs.GetHeightKind() == kind)
        position.SetCRS({crs.GetSystemKind(), crs.GetDatumKind(), CrsT::HEIGHT_NONE});
    return position;
}

PositionC WithEllipsoidalHeight(const ThingT& thing)
{
    return Without(CrsT::HEIGHT_ORTHOMETRIC, InWGS84(thing));
}

/**
 * Above the sea with a geoid model, and none where it does not reach: an ellipsoidal one among them would be
 * tens of metres wrong. As the grid has it without a model.
 */
PositionC WithOrthometricHeight(const ThingT& thing)
{
    PositionC position = InGrid(thing);
    try {
        thing.converter.Transform2OrthoHgt(position);
    } catch (const CVT::ErrorC&) {
        // The place lies outside the model, or its file cannot be read.
    }
    const CVT::TransformationSetC* const system = thing.converter.GetTransformationSet();
    return system && system->GetGeoidModel() ? Without(CrsT::HEIGHT_ELLIPSOIDAL, position) : position;
}

template <int ordinate>
ValueT Degrees(const ThingT& thing)
{
    const ValueT angle = Ordinate<InWGS84, ordinate>(thing);
    const double* const radians = std::get_if<double>(&angle);
    return radians ? ValueT(*radians * 180 / std::numbers::pi) : ValueT();
}

ValueT Angle(double radians, const ThingT& thing)
{
    return MAT::ConvertAngle(radians, thing.angleUnit, MAT::ANGLE_RADIAN);
}

/** A value of the measurement, if the instrument delivered it. */
template <double (SDI::OptoMeasDataC::*value)() const, unsigned delivered>
ValueT Measured(const ThingT& thing)
{
    const SDI::OptoMeasDataC& data = thing.measurement->GetOptoMeasData();
    return data.GetMeasurementStatus() & delivered ? ValueT((data.*value)()) : ValueT();
}

/** Length or area. */
template <double (GMP::SegmentCollectionC::*size)() const>
ValueT Size(const ThingT& thing)
{
    const double value = thing.shape ? (thing.shape->*size)() : GMP::GetQuietNAN4Double();
    return GMP::IsNAN(value) ? ValueT() : ValueT(value);
}

ValueT Station(const ThingT& thing)
{
    return thing.setup ? IdOf(thing.setup->GetStationTechPoint().Ptr()) : ValueT();
}

constexpr NumberT METRES{3, 1}, SQUARE_METRES{3, 2}, DEGREES{9}, ANGLE{5};

/** In the order of the units. The two feet differ by 2 mm in a kilometre, and by metres in a northing. */
constexpr const wchar_t* UNITS[] = {L"m", L"km", L"mi", L"US ft", L"ft"};
constexpr const wchar_t* ANGLE_UNITS[] = {L"rad", L"gon", L"deg", L"deg", L"mil"};

constexpr FieldT EVERYWHERE[] = {
    {"job", [](const ThingT& thing) -> ValueT { return thing.job.GetJobObject()->GetName(); }},
    {"system", [](const ThingT& thing) -> ValueT { return thing.system; }},
    {"unit", [](const ThingT& thing) -> ValueT { return UNITS[thing.unit]; }},
    {"angleunit", [](const ThingT& thing) -> ValueT { return ANGLE_UNITS[thing.angleUnit]; }},
    {"date", [](const ThingT&) { return Date(Now()); }},
    {"time", [](const ThingT&) { return Time(Now()); }}};

constexpr FieldT POINT[] = {
    {"id", [](const ThingT& thing) { return thing.named ? ValueT(thing.named->GetPointId()) : ValueT(); }},
    {"code", PointCode},
    {"class", Class},
    {"cq", Quality, METRES},
    {"east", Ordinate<InGrid, 2>, METRES, PLACE},
    {"north", Ordinate<InGrid, 1>, METRES, PLACE},
    {"height", Height<WithOrthometricHeight>, METRES, HEIGHT},
    {"lat", Degrees<1>, DEGREES, PLACE | LATITUDE},
    {"lon", Degrees<2>, DEGREES, PLACE | LATITUDE},
    {"ellheight", Height<WithEllipsoidalHeight>, METRES, HEIGHT},
    {"date",
     [](const ThingT& thing) { return thing.point ? Date(Moment(thing.point->GetTimeStamp())) : ValueT(); }},
    {"time",
     [](const ThingT& thing) { return thing.point ? Time(Moment(thing.point->GetTimeStamp())) : ValueT(); }}};

constexpr FieldT FEATURE[] = {
    {"id", [](const ThingT& thing) -> ValueT { return thing.feature->GetFeatureId(); }},
    {"code", [](const ThingT& thing) { return FirstCode(thing.feature->GetCodeInstanceSet()); }},
    {"length", Size<&GMP::SegmentCollectionC::GetLength>, METRES},
    {"area", Size<&GMP::SegmentCollectionC::GetArea>, SQUARE_METRES},
    {"points",
     [](const ThingT& thing) -> ValueT { return thing.shape ? double(VerticesOf(*thing.shape).size()) : 0; }},
    {"date", [](const ThingT& thing) { return Date(Moment(thing.feature->GetCreationTime())); }},
    {"time", [](const ThingT& thing) { return Time(Moment(thing.feature->GetCreationTime())); }}};

constexpr FieldT SETUP[] = {
    {"station", Station},
    {"instrumentheight",
     [](const ThingT& thing) -> ValueT { return thing.setup->GetOptoSetupData().GetInstrumentHeight(); },
     METRES},
    {"orientation",
     [](const ThingT& thing) {
         return Angle(thing.setup->GetOptoSetupData().GetDeltaAzimuthCorrection(), thing);
     },
     ANGLE}};

using MeasuredT = SDI::OptoMeasDataC;

constexpr FieldT MEASUREMENT[] = {
    {"id", [](const ThingT& thing) { return IdOf(thing.measurement->GetResultTechPoint().Ptr()); }},
    {"station", Station},
    {"hz",
     [](const ThingT& thing) {
         return Angle(thing.measurement->GetOptoMeasData().GetHorizontalAngle(), thing);
     },
     ANGLE},
    {"v",
     [](const ThingT& thing) {
         return Angle(thing.measurement->GetOptoMeasData().GetVerticalAngle(), thing);
     },
     ANGLE},
    {"slope", Measured<&MeasuredT::GetSlopeDistance, MeasuredT::HAS_SLOPE_DISTANCE>, METRES},
    {"horizontal", Measured<&MeasuredT::GetHorizontalDistance, MeasuredT::HAS_HORIZONTAL_DISTANCE>, METRES},
    {"heightdiff", Measured<&MeasuredT::GetHeightDiff, MeasuredT::HAS_HEIGHT_DIFF>, METRES},
    {"reflector",
     [](const ThingT& thing) -> ValueT {
         return double(thing.measurement->GetOptoMeasData().GetReflectorHeight());
     },
     METRES}};

constexpr BlockNameT BLOCKS[] = {{"head", BLOCK_ONCE, {}},
                                 {"foot", BLOCK_ONCE, {}},
                                 {"point", BLOCK_POINT, POINT},
                                 {"line", BLOCK_LINE, FEATURE},
                                 {"area", BLOCK_AREA, FEATURE},
                                 {"vertex", BLOCK_VERTEX, POINT},
                                 {"setup", BLOCK_SETUP, SETUP},
                                 {"target", BLOCK_TARGET, MEASUREMENT},
                                 {"measurement", BLOCK_MEASUREMENT, MEASUREMENT}};

template <class Named>
const Named* Find(std::span<const Named> all, std::string_view name)
{
    const auto found = std::ranges::find(all, name, &Named::name);
    return found == all.end() ? nullptr : &*found;
}

}  // namespace

CrsT::HeightKindT HeightKindOf(const ThingT& thing)
{
    try {
        return WithOrthometricHeight(thing).GetCRS().GetHeightKind();
    } catch (const CVT::ErrorC&) {
        return CrsT::HEIGHT_NONE;
    }
}

std::vector<GMP::VertexC> VerticesOf(const GMP::SegmentCollectionC& shape)
{
    std::vector<GMP::VertexC> vertices = shape.vertices();
    if (!vertices.empty() && std::ranges::count(vertices, vertices.front()) == std::ssize(vertices))
        vertices.resize(1);
    return vertices;
}

const BlockNameT* FindBlock(std::string_view name) { return Find<BlockNameT>(BLOCKS, name); }

const FieldT* FindField(const BlockNameT& block, std::string_view name)
{
    const FieldT* const own = Find<FieldT>(block.fields, name);
    return own ? own : Find<FieldT>(EVERYWHERE, name);
}

}  // namespace PRF
