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
using ConvertT = void (CVT::ConverterC::*)(PositionC, PositionC&) const;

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

BSS::TIM::YmdhmsC TimeOf(const ThingT& thing)
{
    return BSS::TIM::ModJulC(thing.point->GetTimeStamp(), BSS::TIM::TIMEBASE_LOCAL);
}

ValueT Code(const ThingT& thing)
{
    const auto point = thing.point->GetAbstractPoint();
    const auto* codes = point.Ptr() ? point->GetCodeInstanceSet() : nullptr;
    if (!codes) {
        return {};
    }
    ODM::DbCodeInstanceIteratorC code;
    codes->SetupIterator(code);
    const auto descriptor =
        code.Not_done() ? code.GetElement()->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    return descriptor.Ptr() ? ValueT(descriptor->GetCodeId()) : ValueT();
}

ValueT Class(const ThingT& thing)
{
    switch (thing.point->GetCoordinateClass()) {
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
    return thing.point->GetPosition().CalculateCQ(PositionC::CQ_BOTH, quality) ? ValueT(double(quality))
                                                                               : ValueT();
}

/** One ordinate of the point in another system; missing when there is no way to it. */
template <ConvertT convert, int ordinate>
ValueT Ordinate(const ThingT& thing)
{
    PositionC position = thing.point->GetPosition();
    try {
        (thing.converter.*convert)(position, position);
    } catch (const CVT::ErrorC&) {
        return {};
    }
    const bool height = ordinate == 3;
    if (height ? position.GetCRS().GetHeightKind() == CrsT::HEIGHT_NONE : position.GetNumOfDimensions() < 2) {
        return {};
    }
    return height ? position.GetOrd3() : ordinate == 1 ? position.GetOrd1() : position.GetOrd2();
}

template <int ordinate>
ValueT Grid(const ThingT& thing)
{
    return Ordinate<&CVT::ConverterC::Convert2LocalGridPosition, ordinate>(thing);
}

template <int ordinate>
ValueT Geographic(const ThingT& thing)
{
    ValueT value = Ordinate<&CVT::ConverterC::Convert2WGS84EllipsoidalPosition, ordinate>(thing);
    if (double* const angle = std::get_if<double>(&value); angle && ordinate != 3) {
        *angle *= 180 / std::numbers::pi;
    }
    return value;
}

constexpr int METRES = 3, DEGREES = 9;

constexpr FieldT EVERYWHERE[] = {
    {"job", [](const ThingT& thing) -> ValueT { return thing.job.GetJobObject()->GetName(); }},
    {"system", [](const ThingT& thing) -> ValueT { return thing.system; }},
    {"date", [](const ThingT&) { return Date(Now()); }},
    {"time", [](const ThingT&) { return Time(Now()); }}};

constexpr FieldT POINT[] = {
    {"id", [](const ThingT& thing) -> ValueT { return thing.point->GetAbstractPoint()->GetPointId(); }},
    {"code", Code},
    {"class", Class},
    {"cq", Quality, METRES},
    {"east", Grid<2>, METRES},
    {"north", Grid<1>, METRES},
    {"height", Grid<3>, METRES},
    {"lat", Geographic<1>, DEGREES},
    {"lon", Geographic<2>, DEGREES},
    {"ellheight", Geographic<3>, METRES},
    {"date", [](const ThingT& thing) { return Date(TimeOf(thing)); }},
    {"time", [](const ThingT& thing) { return Time(TimeOf(thing)); }}};

template <size_t N>
const FieldT* Find(const FieldT (&fields)[N], std::string_view name)
{
    const auto* const found = std::ranges::find(fields, name, &FieldT::name);
    return found == std::end(fields) ? nullptr : found;
}

}  // namespace

bool IsBlock(std::string_view block)
{
    return block == "head" || block == "foot" || IsBlockOfPoints(block);
}

bool IsBlockOfPoints(std::string_view block)
{
    return block == "point";
}

const FieldT* FindField(std::string_view block, std::string_view name)
{
    const FieldT* const field = IsBlockOfPoints(block) ? Find(POINT, name) : nullptr;
    return field ? field : Find(EVERYWHERE, name);
}

}  // namespace PRF
