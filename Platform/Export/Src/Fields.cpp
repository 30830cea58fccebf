/*
 * Gives the names that a format may use their meaning: tables list the blocks and, for each, its
 * fields with the function that computes the value. FindBlock and FindField look names up there,
 * and the function found is then called with a ThingT, which carries the job, the converter and
 * pointers to the current point, corner, feature, setup or measurement. A function reads just the
 * pointers its block provides and returns an empty ValueT for what is missing, so the field stays
 * blank. Corners, attributes and the kind of height are worked out here as well, so that other
 * code agrees with what the fields show.
 */
#include "Fields.h"

#include "BSS_Time.h"
#include "MAT.h"
#include "ODM/Codes.h"
#include "ODM/UsedIds.h"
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

// Each part is padded to two digits: five past nine gives 09:05:00.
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

// Time stamps are counted in days; the result is in local time, as Date and Time print it.
BSS::TIM::YmdhmsC Moment(double days) { return BSS::TIM::ModJulC(days, BSS::TIM::TIMEBASE_LOCAL); }

// Null gives a blank field, so callers can pass on the end of a chain of references unchecked.
ValueT IdOf(const ODM::DbTechnicalPointC* point) { return point ? ValueT(point->GetPointId()) : ValueT(); }

// The order of the tests matters. A corner also carries its feature, but must not show the
// feature's code as its own: a corner without a stored point therefore gets a null reference. Only
// after that come the feature and the free code.
ODM::DbCodeInstanceRefC CodeOf(const ThingT& thing)
{
    using CodeT = ODM::DbCodeInstanceC;
    const auto codeOf = [](const auto* owner, auto... type) {
        return owner ? ODM::DbFirstCodeC::Of(*owner, type...) : ODM::DbCodeInstanceRefC();
    };
    return thing.point || thing.corner ? codeOf(thing.point)
           : thing.feature             ? codeOf(thing.feature, CodeT::COT_Feature)
                                       : codeOf(thing.freeCode, CodeT::COT_FreeCode);
}

ValueT CodeId(const ThingT& thing)
{
    const auto code = CodeOf(thing);
    // Both steps can be missing: the thing may have no code, and the code no descriptor.
    const auto descriptor = code.Ptr() ? code->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    return descriptor.Ptr() ? ValueT(descriptor->GetCodeId()) : ValueT();
}

ValueT CodeOfFeature(const ThingT& thing)
{
    const ValueT own = CodeId(thing);
    // The feature's own code goes first. The callback is optional and is asked only when there is
    // no own code; if it finds none either, the field stays blank.
    const bool hasNone = std::holds_alternative<std::monostate>(own) && thing.codeByPoints;
    const StringC byPoints = hasNone ? thing.codeByPoints(*thing.feature).code : StringC();
    return byPoints.IsEmpty() ? own : byPoints;
}

ValueT ValueOf(const ODM::DbVariantC& value)
{
    // Whatever is neither text nor missing is read as a number. Empty text counts as missing, so
    // ValuesOf leaves it out and it cannot contradict the value of another point.
    if (value.GetValueType() != ODM::DbVariantC::VT_WString)
        return value.GetValueType() == ODM::DbVariantC::VT_None ? ValueT() : value.GetDoubleVal();
    const StringC text = value.GetWStringVal();
    return text.IsEmpty() ? ValueT() : text;
}

std::vector<AttributeT> ValuesOf(const ODM::DbCodeInstanceRefC& code)
{
    std::vector<AttributeT> values;
    ODM::DbCodeAttributeInstanceIteratorC stored;
    // With a null code the iterator is not set up, and the loop relies on a fresh iterator being
    // done at once.
    if (code.Ptr())
        code->GetCodeAttributeInstanceSet()->SetupIterator(stored);
    for (; stored.Not_done(); stored.Advance()) {
        const ValueT value = ValueOf(stored.GetElement()->GetAttributeValue());
        const auto descriptor = stored.GetElement()->GetCodeAttributeDescriptor();
        // A value without a descriptor has no name to show it under, and is skipped like a missing
        // one.
        if (descriptor.Ptr() && !std::holds_alternative<std::monostate>(value))
            values.push_back({descriptor->GetAttrDescrName(), value});
    }
    return values;
}

/** What the first of the points says, and none of the others contradicts. What was noted further on along a
 * line is about that place; an area has also what only a later corner says. */
std::vector<AttributeT> ValuesByPoints(const std::vector<ODM::DbCodeInstanceRefC>& codes, bool isArea)
{
    std::vector<AttributeT> values;
    std::vector<StringC> differing;
    for (const auto& code : codes)
        for (const AttributeT& value : ValuesOf(code)) {
            // Say the first point of a line has depth 2 and the third has depth 3: the name goes
            // to the differing ones. A width that only the third has is ignored for a line, but
            // taken for an area.
            const auto known = std::ranges::find(values, value.name, &AttributeT::name);
            if (known != values.end() && known->value != value.value)
                differing.push_back(value.name);
            else if (known == values.end() && (isArea || code == codes.front()))
                values.push_back(value);
        }
    // Removed only after all points are read. If a contradicted value were dropped at once, a
    // later corner of an area could bring the name back as if it were new.
    std::erase_if(values, [&](const AttributeT& value) {
        return std::ranges::find(differing, value.name) != differing.end();
    });
    return values;
}

void AppendNotes(const ODM::DbTechnicalPointC& point, std::vector<AttributeT>& attributes)
{
    using NotesT = ODM::DbTechnicalPointGenResultAccessorC;
    constexpr int NOTES = 4;
    const NotesT notes(point.PeekGenericResult());
    StringC text;
    NotesT::AnnotationKindT kind{};
    // The number in the name is the place of the note, not a running count: if the second is
    // empty, the others are still Note 1, Note 3 and Note 4. A text equal to the one last added
    // under its name gets no "earlier: " in front.
    for (int i = 0; i < NOTES; ++i)
        if (notes.GetPointAnnotation(i, text, kind) == NotesT::RARC_OK && !text.IsEmpty()) {
            const StringC name = StringC().Format(L"Note %d", i + 1);
            // Behind "repaired", "leaks" alone would read as if both were true now.
            const auto later = std::find_if(attributes.rbegin(), attributes.rend(),
                                            [&](const AttributeT& each) { return each.name == name; });
            const bool isOld = later != attributes.rend() && later->value != ValueT(text);
            attributes.push_back({name, isOld ? L"earlier: " + text : text});
        }
}

/** Adds the notes of all measurements of the point's id, the latest first. */
void AppendNotesOfId(const ThingT& point, std::vector<AttributeT>& attributes)
{
    const ODM::DbTechPointIdFilterC sameId(point.point->GetPointId(), false);
    // AppendNotes marks a differing text as earlier when the name is already in the list, so the
    // latest measurement has to come first.
    const ODM::DbTechnicalPointSortCriterionC latestFirst(ODM::SO_Descending);
    ODM::DbTechnicalPointIteratorC measurements;
    const ODM::DbTechnicalPointExtentC all(&point.job);
    for (all.Select(&sameId, &latestFirst, measurements); measurements.Not_done(); measurements.Advance())
        AppendNotes(*measurements.GetElement(), attributes);
}

/** The measurement takes no part in the mean: the user has said so, or it lies outside the limits. */
bool IsLeftOut(const ODM::DbTechnicalPointC& measurement, const ODM::DbTechnicalPointC& mean,
               const ODM::DbJobC& job)
{
    SDI::OptoMeasDataC way;
    // A status other than 0 decides alone, and the limits are not looked at: a measurement the
    // user has put into the mean stays there however far away it lies.
    if (measurement.GetAveragingStatus() != 0)
        return measurement.GetAveragingStatus() & ODM::DbTechnicalPointC::AS_Never;
    // Inverse fills the way that the next two lines read, so it has to stand before them. With
    // limits of 0.05 for the position and 0.03 for the height, a measurement 0.04 away and 0.035
    // higher is left out; one exactly at a limit is kept. Where no way can be computed, the
    // measurement is kept too.
    return job.GetAveragingMode() == ODM::DbJobC::AM_Limits &&
           MAT::Inverse(way, mean.GetPosition(), measurement.GetPosition()) != MAT::IMPOSSIBLE &&
           (way.GetHorizontalDistance() > job.GetAvgLimitPos() ||
            std::abs(way.GetHeightDiff()) > job.GetAvgLimitHgt());
}

/** In days. The mean of several measurements tells when the point was last found there; a place that hides
 * others tells its own time. */
double TimeOf(const ThingT& point)
{
    // Everything but a mean that stands for its id has its own time. The point itself must not be
    // null; the date and time fields check that before the call.
    if (!point.standsForId || point.point->GetCoordinateClass() != PositionC::CLASS_AVERAGED)
        return point.point->GetTimeStamp();
    const ODM::DbTechPointIdFilterC sameId(point.point->GetPointId(), false);
    const ODM::DbTechnicalPointSortCriterionC latestFirst(ODM::SO_Descending);
    ODM::DbTechnicalPointIteratorC measurements;
    const ODM::DbTechnicalPointExtentC all(&point.job);
    // From the latest backwards, the first measurement that takes part in the mean wins. Other
    // classes under the same id, among them the mean itself, are passed over. If none is left, the
    // time of the mean is used.
    for (all.Select(&sameId, &latestFirst, measurements); measurements.Not_done(); measurements.Advance()) {
        const auto& measurement = *measurements.GetElement();
        if (measurement.GetCoordinateClass() == PositionC::CLASS_MEASURED &&
            !IsLeftOut(measurement, *point.point, *point.job.GetJobObject()))
            return measurement.GetTimeStamp();
    }
    return point.point->GetTimeStamp();
}

ValueT Segment(const ThingT& thing)
{
    // The segment is the one that leads to this corner, as CornersOf has assigned it. Any other
    // kind leaves the field blank.
    switch (thing.corner->segment) {
    case GMP::GeometryBaseC::GT_LINE:
        return L"line";
    case GMP::GeometryBaseC::GT_ARC:
        return L"arc";
    case GMP::GeometryBaseC::GT_MULTIPOINT_CURVE:
        return L"spline";
    default:
        return {};
    }
}

ValueT Class(const ThingT& thing)
{
    // A corner need not have a stored point; it then falls through to the blank default.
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
    // A quality that cannot be calculated is left blank, since 0 would read as a perfect one.
    return thing.position.CalculateCQ(PositionC::CQ_BOTH, quality) ? ValueT(double(quality)) : ValueT();
}

// Conversion errors are not caught here or in InWGS84. Ordinate, Height and HeightKindOf catch
// them, so one point without a conversion does not end the export.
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
        // The first ordinate is north or latitude, the second east or longitude. A benchmark with
        // only a height has fewer than two dimensions and stays blank.
        if (position.GetNumOfDimensions() >= 2)
            return ordinate == 1 ? position.GetOrd1() : position.GetOrd2();
    } catch (const CVT::ErrorC&) {
        // The field stays blank.
    }
    return {};
}

/** The height of the point in another system. A point may have a height without a place. */
template <PositionC (*convert)(const ThingT&)>
ValueT Height(const ThingT& thing)
{
    try {
        const PositionC position = convert(thing);
        // Asks for the kind of height and not for the number of dimensions, because a point with
        // one dimension has a height too. This is also what makes the result of Without blank.
        if (position.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE)
            return position.GetOrd3();
    } catch (const CVT::ErrorC&) {
        // The field stays blank.
    }
    return {};
}

/** The position, without its height when that is of this kind. */
PositionC Without(CrsT::HeightKindT kind, PositionC position)
{
    const CrsT crs = position.GetCRS();
    // Only the reference system changes. The third ordinate keeps its number, but with HEIGHT_NONE
    // nobody may read it as a height; Height checks this first.
    if (crs.GetHeightKind() == kind)
        position.SetCRS({crs.GetSystemKind(), crs.GetDatumKind(), CrsT::HEIGHT_NONE});
    return position;
}

PositionC WithEllipsoidalHeight(const ThingT& thing)
{
    // A height above the sea can be left over after the conversion; it must not get into the
    // column of ellipsoidal heights.
    return Without(CrsT::HEIGHT_ORTHOMETRIC, InWGS84(thing));
}

/**
 * The position in the grid. With a geoid model its height is above the sea, or missing outside the
 * model: an ellipsoidal height among the others would be tens of metres wrong. Without a model the
 * height is that of the grid.
 */
PositionC WithOrthometricHeight(const ThingT& thing)
{
    // Stands outside the try block: without a grid position there is nothing to go on with, so
    // that error goes to the caller. A failure of the geoid step below costs at most the height,
    // and east and north remain.
    PositionC position = InGrid(thing);
    try {
        thing.converter.Transform2OrthoHgt(position);
    } catch (const CVT::ErrorC&) {
        // The place lies outside the model, or its file cannot be read.
    }
    const CVT::TransformationSetC* const system = thing.converter.GetTransformationSet();
    // If a model is set and the height is still ellipsoidal, the step above has not worked for
    // this place, and the height is dropped. Without a system or a model it stays as it is.
    return system && system->GetGeoidModel() ? Without(CrsT::HEIGHT_ELLIPSOIDAL, position) : position;
}

template <int ordinate>
ValueT Degrees(const ThingT& thing)
{
    const ValueT angle = Ordinate<InWGS84, ordinate>(thing);
    // A blank angle is no double, so the pointer is null and the field stays blank. Otherwise 0.8
    // radians give about 45.8366 degrees.
    const double* const radians = std::get_if<double>(&angle);
    return radians ? ValueT(*radians * 180 / std::numbers::pi) : ValueT();
}

ValueT Angle(double radians, const ThingT& thing)
{
    // The target unit comes before the source unit. Half a circle, pi in radians, becomes 200 in
    // gon.
    return MAT::ConvertAngle(radians, thing.angleUnit, MAT::ANGLE_RADIAN);
}

/** A value of the measurement, if the instrument delivered it. */
template <double (SDI::OptoMeasDataC::*value)() const, unsigned delivered>
ValueT Measured(const ThingT& thing)
{
    const SDI::OptoMeasDataC& data = thing.measurement->GetOptoMeasData();
    // The status has one bit for each value delivered. Without its bit the field is blank, so that
    // a missing distance does not look like a distance of 0.
    return data.GetMeasurementStatus() & delivered ? ValueT((data.*value)()) : ValueT();
}

/** The length or area of a line or area. */
template <double (GMP::SegmentCollectionC::*size)() const>
ValueT Size(const ThingT& thing)
{
    // NaN stands for both cases, a missing shape and a size the shape cannot tell, and the next
    // line makes either blank.
    const double value = thing.shape ? (thing.shape->*size)() : GMP::GetQuietNAN4Double();
    return GMP::IsNAN(value) ? ValueT() : ValueT(value);
}

/** The description of the job in one line; the user can enter two. */
ValueT Description(const ThingT& thing)
{
    std::wstring text = thing.job.GetJobObject()->GetComment().Str();
    std::ranges::replace(text, L'\n', L' ');
    StringC line(text);
    // Needed after the replacement: if the second line is empty, its line break has become a space
    // at the end.
    line.Trim();
    return line;
}

ValueT Station(const ThingT& thing)
{
    return thing.setup ? IdOf(thing.setup->GetStationTechPoint().Ptr()) : ValueT();
}

ValueT StationOf(const ODM::DbTechnicalPointC& measured)
{
    // The way leads from the point over the application that created it to that application's
    // setup and its station. A point that was not measured from a setup ends on the way with a
    // blank.
    const auto run = measured.GetCreatorApplication();
    const auto setup = run.Ptr() ? run->GetInstrumentSetup() : ODM::DbOptoInstrumentSetupRefC();
    return setup.Ptr() ? IdOf(setup->GetStationTechPoint().Ptr()) : ValueT();
}

/** From where a total station has measured the point: places from several stations may not fit each other. */
ValueT StationOfPoint(const ThingT& thing)
{
    // A point that is not a mean is traced back through its own creator. For a mean, the
    // measurements with the same id have to be asked.
    if (!thing.point || thing.point->GetCoordinateClass() != PositionC::CLASS_AVERAGED)
        return thing.point ? StationOf(*thing.point) : ValueT();
    ValueT station;
    const ODM::DbTechPointIdFilterC sameId(thing.point->GetPointId(), false);
    ODM::DbTechnicalPointIteratorC measurements;
    const ODM::DbTechnicalPointExtentC all(&thing.job);
    for (all.Select(&sameId, nullptr, measurements); measurements.Not_done(); measurements.Advance())
        if (measurements.GetElement()->GetCoordinateClass() == PositionC::CLASS_MEASURED)
            station = StationOf(*measurements.GetElement());
    return station;
}

// Lengths and areas leave the functions of the tables in metres and square metres, whatever unit
// is chosen. Angles are different: Angle has already converted them.
constexpr NumberT METRES{AS_LENGTHS, 1}, SQUARE_METRES{3, 2}, DEGREES{9}, ANGLE{5};

/** Names of the units, in the order of MAT::DistanceUnitT. The two feet need different names: they differ by
 * 2 mm in a kilometre, and by metres in a northing. */
constexpr const wchar_t* UNITS[] = {L"m", L"km", L"mi", L"US ft", L"ft"};
// Indexed directly with the unit, like UNITS, so the entries must follow the order of the
// enumeration, and a new unit needs an entry here. Two units share the name deg.
constexpr const wchar_t* ANGLE_UNITS[] = {L"rad", L"gon", L"deg", L"deg", L"mil"};

// Fields that need nothing but the job. FindField searches them last, so date and time mean the
// present only where the block and its owner have no such fields: in a point block they are those
// of the point.
constexpr FieldT EVERYWHERE[] = {
    {"job", [](const ThingT& thing) -> ValueT { return thing.job.GetJobObject()->GetName(); }},
    {"description", Description},
    {"creator", [](const ThingT& thing) -> ValueT { return thing.job.GetJobObject()->GetCreator(); }},
    {"system", [](const ThingT& thing) -> ValueT { return thing.system; }},
    {"unit", [](const ThingT& thing) -> ValueT { return UNITS[thing.unit]; }},
    {"angleunit", [](const ThingT& thing) -> ValueT { return ANGLE_UNITS[thing.angleUnit]; }},
    {"date", [](const ThingT&) { return Date(Now()); }},
    {"time", [](const ThingT&) { return Time(Now()); }}};

// The first two entries read the corner and the feature without a check, which a point block does
// not provide; POINT cuts them off by their number. Further fields for corners alone have to go in
// front, and the offset in POINT has to grow with them. The flags at the end tell which kind of
// value is missing when a field is blank; ControllerC::write counts points by them.
constexpr FieldT VERTEX[] = {
    {"segment", Segment},
    {"line", [](const ThingT& thing) -> ValueT { return thing.feature->GetFeatureId(); }},
    {"id", [](const ThingT& thing) { return IdOf(thing.point); }},
    {"code", CodeId},
    {"class", Class},
    {"station", StationOfPoint},
    {"cq", Quality, METRES},
    {"east", Ordinate<InGrid, 2>, METRES, PLACE},
    {"north", Ordinate<InGrid, 1>, METRES, PLACE},
    {"height", Height<WithOrthometricHeight>, METRES, HEIGHT},
    {"lat", Degrees<1>, DEGREES, PLACE | LATITUDE},
    {"lon", Degrees<2>, DEGREES, PLACE | LATITUDE},
    {"ellheight", Height<WithEllipsoidalHeight>, METRES, HEIGHT},
    {"date", [](const ThingT& thing) { return thing.point ? Date(Moment(TimeOf(thing))) : ValueT(); }},
    {"time", [](const ThingT& thing) { return thing.point ? Time(Moment(TimeOf(thing))) : ValueT(); }}};

/** The fields of a point: those of a corner without the first two, segment and line. */
constexpr auto POINT = std::span(VERTEX).subspan(2);

// Shared by lines and areas. Without a shape, length and area are blank while points is 0. The
// number of points is that of CornersOf, so a shape whose vertices all coincide has one.
constexpr FieldT FEATURE[] = {
    {"id", [](const ThingT& thing) -> ValueT { return thing.feature->GetFeatureId(); }},
    {"code", CodeOfFeature},
    {"length", Size<&GMP::SegmentCollectionC::GetLength>, METRES},
    {"area", Size<&GMP::SegmentCollectionC::GetArea>, SQUARE_METRES},
    {"points",
     [](const ThingT& thing) -> ValueT { return thing.shape ? double(CornersOf(*thing.shape).size()) : 0; }},
    {"date", [](const ThingT& thing) { return Date(Moment(thing.feature->GetCreationTime())); }},
    {"time", [](const ThingT& thing) { return Time(Moment(thing.feature->GetCreationTime())); }},
    {"remark",
     [](const ThingT& thing) { return thing.remarkOn ? ValueT(thing.remarkOn(*thing.feature)) : ValueT(); }}};

// The setup must be there for all fields but station, which checks it. The remark comes from an
// optional callback.
constexpr FieldT SETUP[] = {
    {"station", Station},
    {"instrumentheight",
     [](const ThingT& thing) -> ValueT { return thing.setup->GetOptoSetupData().GetInstrumentHeight(); },
     METRES},
    {"orientation",
     [](const ThingT& thing) {
         return Angle(thing.setup->GetOptoSetupData().GetDeltaAzimuthCorrection(), thing);
     },
     ANGLE},
    {"remark", [](const ThingT& thing) {
         return thing.setupRemarkOn ? ValueT(thing.setupRemarkOn(*thing.setup)) : ValueT();
     }}};

using MeasuredT = SDI::OptoMeasDataC;

// Serves target and measurement blocks alike. The three distances pass through Measured and can be
// blank.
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

constexpr FieldT FREE_CODE[] = {
    {"code", CodeId},
    {"date", [](const ThingT& thing) { return Date(Moment(thing.freeCode->GetTimeStamp())); }},
    {"time", [](const ThingT& thing) { return Time(Moment(thing.freeCode->GetTimeStamp())); }}};

constexpr FieldT ATTRIBUTE[] = {
    {"name", [](const ThingT& thing) -> ValueT { return thing.attribute->name; }},
    {"value", [](const ThingT& thing) { return thing.attribute->value; }, {AS_TYPED}}};

// Sets of block kinds with one bit for each kind. They tell which blocks vertex, target and
// attribute belong in. CODED has the kinds for which CodeOf finds a code: features, points and
// free codes.
constexpr unsigned FEATURES = 1 << BLOCK_LINE | 1 << BLOCK_AREA;
constexpr unsigned CODED = FEATURES | 1 << BLOCK_POINT | 1 << BLOCK_FREE_CODE;

// Head and foot have no fields of their own and use those of EVERYWHERE.
constexpr BlockNameT BLOCKS[] = {{"head", BLOCK_ONCE, {}},
                                 {"foot", BLOCK_ONCE, {}},
                                 {"point", BLOCK_POINT, POINT},
                                 {"line", BLOCK_LINE, FEATURE},
                                 {"area", BLOCK_AREA, FEATURE},
                                 {"vertex", BLOCK_VERTEX, VERTEX, FEATURES},
                                 {"setup", BLOCK_SETUP, SETUP},
                                 {"target", BLOCK_TARGET, MEASUREMENT, 1 << BLOCK_SETUP},
                                 {"measurement", BLOCK_MEASUREMENT, MEASUREMENT},
                                 {"freecode", BLOCK_FREE_CODE, FREE_CODE},
                                 {"attribute", BLOCK_ATTRIBUTE, ATTRIBUTE, CODED}};

template <class Named>
const Named* Find(std::span<const Named> all, std::string_view name)
{
    // Names have to match exactly, and the first match wins. The pointer leads into a constant
    // table and stays valid for the whole run.
    const auto found = std::ranges::find(all, name, &Named::name);
    return found == all.end() ? nullptr : &*found;
}

}  // namespace

CrsT::HeightKindT HeightKindOf(const ThingT& thing)
{
    // Takes the same way as the height field, so what the controller says about kinds of heights
    // fits the column written.
    try {
        return WithOrthometricHeight(thing).GetCRS().GetHeightKind();
    } catch (const CVT::ErrorC&) {
        return CrsT::HEIGHT_NONE;
    }
}

std::vector<CornerT> CornersOf(const GMP::SegmentCollectionC& shape)
{
    std::vector<CornerT> corners;
    for (const GMP::VertexC& vertex : shape.vertices())
        corners.push_back({vertex});
    // The last segment of an area leads back to its first corner.
    size_t end = 0;
    for (int i = 0; i < shape.GetSegmentCount(); ++i) {
        const GMP::SegmentC& segment = *shape.GetSegment(i);
        // A segment with n vertices leads on by n - 1 corners, and each of them gets its kind; an
        // arc over three vertices marks two. In a square with 4 corners and 4 lines, end runs from
        // 1 to 4, and 4 % 4 = 0 gives the closing line to the first corner. An open line never
        // gets back there.
        for (size_t steps = segment.vertices().size(); steps > 1; --steps)
            corners[++end % corners.size()].segment = segment.GetGeometryType();
    }
    // If all vertices are equal, the shape is a single place and is reported as one corner.
    if (!corners.empty() &&
        std::ranges::count(corners, corners.front().vertex, &CornerT::vertex) == std::ssize(corners))
        corners.resize(1);
    return corners;
}

std::vector<AttributeT> AttributesOf(const ThingT& thing)
{
    const auto code = CodeOf(thing);
    // The points speak for a line or area only if it has no code itself. For a point or a corner
    // inside it, the feature's values would be wrong, so both are excluded.
    const bool isDrawnByPoints =
        code.IsNull() && thing.feature && !thing.point && !thing.corner && thing.codeByPoints;
    std::vector<AttributeT> attributes =
        isDrawnByPoints ? ValuesByPoints(thing.codeByPoints(*thing.feature).atPoints,
                                         thing.feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA)
                        : ValuesOf(code);
    // Notes follow the values of the code. A point that stands for its id collects them from all
    // measurements of that id, any other point has just its own.
    if (thing.point && thing.standsForId)
        AppendNotesOfId(thing, attributes);
    else if (thing.point)
        AppendNotes(*thing.point, attributes);
    return attributes;
}

std::vector<StringC> NamesOfAttributes(const ODM::DbDatabaseC& job)
{
    std::vector<StringC> names;
    const ODM::DbUsedAttributeFilterC used;
    ODM::DbCodeAttributeDescriptorIteratorC attributes;
    const ODM::DbCodeAttributeDescriptorExtentC all(&job);
    for (all.Select(&used, nullptr, attributes); attributes.Not_done(); attributes.Advance())
        if (const StringC& name = attributes.GetElement()->GetAttrDescrName();
            !std::ranges::count(names, name))
            names.push_back(name);
    return names;
}

const BlockNameT* FindBlock(std::string_view name) { return Find<BlockNameT>(BLOCKS, name); }

const FieldT* FindField(const BlockNameT& block, const BlockNameT& owner, std::string_view name)
{
    // From the inside out, so a nearer field hides one of the same name further out. In a vertex
    // block of a line, code is that of the corner, length that of the line, and creator that of
    // the job. Null means that no table has the name.
    for (const std::span<const FieldT> fields : {block.fields, owner.fields, {EVERYWHERE}})
        if (const FieldT* const found = Find<FieldT>(fields, name))
            return found;
    return nullptr;
}

}  // namespace PRF
