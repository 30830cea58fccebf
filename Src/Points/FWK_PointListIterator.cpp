/*
 * Turns the filter settings of the job and of a calling page into one database query and fills a
 * point list with its result. CreateFilterList merges the two settings into a list of filters, a
 * sort order and a flag for main points; the helpers above it add one kind of filter at a time.
 * Select reads the job's setting afresh, removes a filter that the caller merely repeats and runs
 * the query. A new caller setting or a deleted point refreshes the list. Rectangles are compared
 * on the local grid and in WGS84, since a job may hold points of both.
 */
#include "Points/FWK_PointListIterator.h"

#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "ListFilters.h"

#include "Jobs/FWK_DBCommonFunctions.h"

#include "CVT_Converter.h"
#include "GMP_Geometry.h"
#include "MAT.h"

#include <cmath>
#include <numbers>

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using PointC = ODM::DbTechnicalPointC;
using SettingT = DMPointFilterSettingC;
using ChoicesT = FilterChoicesC;

// In metres. AppendRadius raises smaller radii to this, so that its square never shrinks to a
// single place.
constexpr double SMALLEST_RADIUS = 1e-5;
// Bits in the mask of coordinate classes; AppendClasses clears them. A mask of 19 without this bit
// is 3, and without the next one as well 2.
constexpr unsigned long AVERAGED_BIT = 16;
constexpr unsigned long NO_COORDINATES_BIT = 1;

const CrsT GRID(CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE);
const CrsT WGS84(CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_NONE);

// Compares the kinds of system and datum and ignores the height. A position with a height
// therefore still counts as GRID or WGS84, though both are declared without one.
bool IsIn(const CrsT& system, const CrsT& other)
{
    return system.GetSystemKind() == other.GetSystemKind() && system.GetDatumKind() == other.GetDatumKind();
}

// An order that has no case here gives the newest points first.
ODM::DbTechnicalPointSortCriterionC SortCriterionOf(ChoicesT::PointSortOrderT order)
{
    switch (order) {
    case ChoicesT::PSO_IdRising:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Ascending, PointC::SC_PointId);
    case ChoicesT::PSO_IdFalling:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Descending, PointC::SC_PointId);
    case ChoicesT::PSO_TimeRising:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Ascending, PointC::SC_TimeStamp);
    case ChoicesT::PSO_StorageRising:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Ascending, PointC::SC_UniqueId);
    case ChoicesT::PSO_StorageFalling:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Descending, PointC::SC_UniqueId);
    case ChoicesT::PSO_Place:
    case ChoicesT::PSO_AlongFeature:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Ascending, PointC::SC_Place);
    default:
        return ODM::DbTechnicalPointSortCriterionC(ODM::SO_Descending, PointC::SC_TimeStamp);
    }
}

/** The rectangle around this one in the other system, grid or WGS84: the sides of this one may run in any
 * direction there. */
SDI::RectangleC Surround(const SDI::RectangleC& rectangle)
{
    const CVT::ActiveCoordSysC active;
    // Whatever is not on the grid is taken for WGS84 and converted to the grid.
    const bool toWGS84 = IsIn(rectangle.GetCRS(), GRID);
    const SDI::CoordinatePointC& low = rectangle.GetBottomLeft();
    const SDI::CoordinatePointC& high = rectangle.GetTopRight();
    GMP::EnvelopeC around;
    for (const double north : {low.GetOrd1(), high.GetOrd1()}) {
        for (const double east : {low.GetOrd2(), high.GetOrd2()}) {
            SDI::PositionC corner(rectangle.GetCRS(), {north, east, 0});
            toWGS84 ? active.Convert2WGS84EllipsoidalPosition(corner, corner)
                    : active.Convert2LocalGridPosition(corner, corner);
            // Positions hold north or latitude first, the envelope takes x first. The two are
            // swapped here and swapped back in the returned rectangle.
            double x = corner.GetOrd2();
            // The first corner has nothing to be compared with. After one at 3.14 rad, a corner at
            // -3.14 differs by -6.28, which the remainder turns into 0.0032: it is added as
            // 3.1432, and the rectangle stays narrow instead of spanning the globe.
            if (toWGS84 && !around.IsEmpty()) {
                // Across the 180th meridian the longitudes go on.
                x = around.GetMinX() + std::remainder(x - around.GetMinX(), 2 * std::numbers::pi);
            }
            around.Add(x, corner.GetOrd1());
        }
    }
    return {{around.GetMinY(), around.GetMinX(), 0},
            {around.GetMaxY(), around.GetMaxX(), 0},
            toWGS84 ? WGS84 : GRID};
}

/** The rectangle, and unless ownSystemOnly also as it is in the other system, if it can be converted. */
ODM::DbTechPointRectangleFilterC RectangleFilter(const SDI::RectangleC& rectangle, bool ownSystemOnly)
{
    ODM::DbTechPointRectangleFilterC filter;
    // Goes in before the conversion is tried, so that a failed conversion still leaves a filter
    // with this rectangle.
    filter.AppendRectangle(rectangle);
    if (ownSystemOnly)
        return filter;
    try {
        filter.AppendRectangle(Surround(rectangle));
    } catch (const CVT::ErrorC&) {
        // Without a coordinate system only points of the rectangle's own one can be compared.
    }
    return filter;
}

/** The corner of a square around the centre: the north-eastern one, or with a negative distance the
 * south-western one. The distance is half the side, in metres. */
SDI::CoordinatePointC Corner(const SDI::PositionC& centre, double distance)
{
    // On the grid metres can be added directly: a centre at 1000, 500 with a distance of -10 gives
    // 990, 490.
    if (IsIn(centre.GetCRS(), GRID))
        return {centre.GetOrd1() + distance, centre.GetOrd2() + distance, 0};
    const auto* ellipsoid = CVT::ActiveCoordSysC().GetReferenceEllipsoid();
    const CVT::EllipsoidC wgs84;
    const CVT::EllipsoidC& shape = ellipsoid ? *ellipsoid : wgs84;
    // Clockwise from north: 225 degrees points south-west, 45 degrees north-east. The way to the
    // corner is half the diagonal, so a distance of 10 m becomes 14.14 m along the ellipsoid.
    const double azimuth = distance < 0 ? 1.25 * std::numbers::pi : 0.25 * std::numbers::pi;
    double latitude = centre.GetOrd1();
    double longitude = centre.GetOrd2();
    MAT::GaussMB1(latitude, longitude, azimuth, std::numbers::sqrt2 * std::abs(distance),
                  shape.GetSemiMajorAxis(), shape.GetFlattening(), latitude, longitude);
    return {latitude, longitude, 0};
}

// Selects by a square whose half side is the radius, not by a circle: points near its corners lie
// farther away than the radius. Without a usable centre no filter is added, and the radius then
// leaves no point out.
void AppendRadius(ODM::DbTechnicalPointFilterListC& filters, const SettingT& setting)
{
    const auto& centre = setting.GetPointIdRadius();
    if (!centre.IsInDB() || centre->GetStatus() & PointC::ST_Deleted)
        return;
    SDI::PositionC position = centre->GetPosition();
    // Corner can go north and east only from grid or geographic coordinates, so geocentric ones
    // are converted first. A position that is in neither system after this adds no filter.
    if (position.GetCRS().GetSystemKind() == CrsT::SYSTEM_CARTESIAN)
        CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(position, position);
    if (!IsIn(position.GetCRS(), GRID) && !IsIn(position.GetCRS(), WGS84))
        return;
    // Corner reads the direction from the sign, so the radius itself must be positive: -5 counts
    // as 5. A radius of 0 becomes 0.00001 m, which leaves a tiny square around the centre.
    const double radius = std::max(std::abs(setting.GetRadius()), SMALLEST_RADIUS);
    filters.AppendFilter(
        RectangleFilter({Corner(position, -radius), Corner(position, radius), position.GetCRS()}, false));
}

void AppendInstrument(ODM::DbTechnicalPointFilterListC& filters, ChoicesT::InstrumentClassT instrument)
{
    // Indexed by the distance from IC_1, so the order must follow the enumeration from IC_1 to
    // IC_7: IC_2 gives the second entry, 3. Other choices add no filter.
    constexpr int GROUPS[] = {1, 3, 4, 2, 6, 5, 0};
    if (instrument >= ChoicesT::IC_1 && instrument <= ChoicesT::IC_7)
        filters.AppendFilter(ODM::DbTechPointInstrumentGroupFilterC(GROUPS[instrument - ChoicesT::IC_1]));
}

/** The user takes the times from the list, which shows whole seconds: the range holds all of its last
 * second. */
ODM::DbTechPointTimeRangeFilterC TimeFilter(double start, double end)
{
    // Times are in days. The half millisecond catches a whole second that the division by 86400
    // has left slightly too small. With start and end both at second 36000, the range runs from
    // 35999.9995 to 36000.9995.
    constexpr double PER_DAY = 86400, HALF_MS = 0.0005;
    const auto beginOfSecond = [](double time) { return std::floor(time * PER_DAY + HALF_MS) - HALF_MS; };
    return {beginOfSecond(start) / PER_DAY, (beginOfSecond(end) + 1) / PER_DAY};
}

/** The filters that a setting asks for by itself. */
void AppendChosen(ODM::DbTechnicalPointFilterListC& filters, const ODM::DbDatabaseC* job,
                  const SettingT& setting)
{
    // Radius, class, coordinate type, line and area add nothing here. CreateFilterList handles
    // them separately, because they need the position of another point, a choice between the two
    // settings or an order of their own.
    switch (setting.GetPointFilter()) {
    case ChoicesT::PF_IdRange:
        filters.AppendFilter(
            ODM::DbTechPointIdRangeFilterC(setting.GetPointIdRangeStart(), setting.GetPointIdRangeEnd()));
        break;
    case ChoicesT::PF_IdWildcard:
        // An empty pattern leaves no point out, like a range without ends.
        if (!setting.GetPointIdWildcard().IsEmpty())
            filters.AppendFilter(ODM::DbTechPointIdFilterC(setting.GetPointIdWildcard(), true));
        break;
    case ChoicesT::PF_Time:
        filters.AppendFilter(TimeFilter(setting.GetStartDate(), setting.GetEndDate()));
        break;
    case ChoicesT::PF_Instrument:
        AppendInstrument(filters, setting.GetInstrClass());
        break;
    case ChoicesT::PF_Code:
        AppendCodeFilter<ODM::DbTechPointCodeDescriptorFilterC>(filters, job,
                                                                CodesIteratorConfigSetC::IUF_PointCodes);
        break;
    default:
        break;
    }
}

// Whether this setting lets the list be narrowed to main points. For classes the user decides;
// PF_All says no. The comparison needs line and area to stand last in the enumeration, as does the
// one in CreateFilterList.
bool ShowsMainPoints(const SettingT& setting)
{
    const auto filter = setting.GetPointFilter();
    return filter == ChoicesT::PF_CoordinateClass ? setting.GetMainFilter()
                                                  : filter != ChoicesT::PF_All && filter < ChoicesT::PF_Line;
}

// The first mask holds bits that a point must have, the second those it must not have. Deleted
// points are excluded in every case.
ODM::DbTechPointStatusFilterC StatusFilter(ChoicesT::StakeOutFilterT stakeOut)
{
    switch (stakeOut) {
    case ChoicesT::SOF_NotStakedOut:
        return {0, PointC::ST_Deleted | PointC::ST_StakedOut};
    case ChoicesT::SOF_StakedOut:
        return {PointC::ST_StakedOut, PointC::ST_Deleted | PointC::ST_StakedOutSecond};
    default:
        return {0, PointC::ST_Deleted};
    }
}

/** The value of the caller's setting, or that of the job when the caller leaves the choice to the job. */
template <class Value>
Value Choose(const SettingT* caller, const SettingT& stored, Value (SettingT::*get)() const)
{
    // Zero stands for "not chosen", as does a missing caller. A caller can therefore not impose a
    // value of zero on a job that has another one.
    const Value value = caller ? (caller->*get)() : Value();
    return value ? value : (stored.*get)();
}

void AppendClasses(ODM::DbTechnicalPointFilterListC& filters, const ODM::DbDatabaseC* job,
                   const SettingT& stored, const SettingT* caller)
{
    // The classes of the two settings are not combined: those of the caller go before those of the
    // job, and without either all classes count.
    unsigned long classes = SettingT::ALL_CLASSES;
    if (caller && caller->GetPointFilter() == ChoicesT::PF_CoordinateClass)
        classes = caller->GetCoordinateClass();
    else if (stored.GetPointFilter() == ChoicesT::PF_CoordinateClass)
        classes = stored.GetCoordinateClass();
    // A job without a job object is treated like one with averaging switched off.
    const auto* settings = job->GetJobObject();
    if (!settings || settings->GetAveragingMode() == ODM::DbJobC::AM_None)
        classes &= ~AVERAGED_BIT;
    // Either setting is enough to hide these points; the other cannot bring them back.
    if (stored.GetNoNonePoints() || (caller && caller->GetNoNonePoints()))
        classes &= ~NO_COORDINATES_BIT;
    filters.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(classes));
}

/** Points that can be chosen where coordinates of the instrument's own system are needed. */
void AppendUsable(ODM::DbTechnicalPointFilterListC& filters)
{
    filters.AppendFilter(
        ODM::DbTechPointCoordinateSystemFilterC(IsGnss() ? WGS84 : GRID, true, false, false));
}

void AppendSystem(ODM::DbTechnicalPointFilterListC& filters, const SettingT& stored, const SettingT* caller)
{
    // The caller comes first, and the return lets one setting count at most. The system is always
    // Cartesian; the setting supplies just the datum.
    for (const SettingT* setting : {caller, &stored}) {
        if (setting && setting->GetPointFilter() == ChoicesT::PF_CoordinateType) {
            const CrsT system(CrsT::SYSTEM_CARTESIAN, setting->GetCoordinateType(), CrsT::HEIGHT_NONE);
            filters.AppendFilter(ODM::DbTechPointCoordinateSystemFilterC(system, true, false, true));
            return;
        }
    }
}

/** Corners are main points: an export gives them the notes of all their measurements. */
class CornersFilterC : public ODM::ReferencesFilterC<PointC> {
public:
    using ReferencesFilterC::ReferencesFilterC;

    FilterTypeT GetFilterType() const override { return FT_MainPoint; }
    // A copy must remain a CornersFilterC: as a plain ReferencesFilterC it would lose the filter
    // type above.
    std::unique_ptr<ODM::DbAnyFilterC> Clone() const override
    {
        return std::make_unique<CornersFilterC>(*this);
    }
};

/** The points of the line or area, in its order; false when the job does not have it. */
bool AppendVertices(ODM::DbTechnicalPointFilterListC& filters, const ODM::DbDatabaseC* job,
                    const SettingT& setting)
{
    const bool line = setting.GetPointFilter() == ChoicesT::PF_Line;
    const auto feature = DBCommonFunctionsC::CheckIfFeatureExistsRef(
        line ? setting.GetIndivLine() : setting.GetIndivArea(), job, false);
    const auto shape = feature.IsNull() ? nullptr : feature->GetGeometry();
    // Also refuses a shape of the wrong kind: an area where a line is wanted, or anything but an
    // area where an area is wanted.
    if (!shape || (shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA) == line)
        return false;
    std::vector<unsigned long> ids;
    // The vertices carry the unique ids of their points. Collected in drawing order, they give the
    // list its order when it is sorted by place.
    for (const GMP::VertexC& vertex : shape->vertices())
        ids.push_back(vertex.GetID());
    filters.AppendFilter(CornersFilterC(ids));
    return true;
}

/** The caller's setting, without a filter that the job has, too: such a filter counts once, with the values
 * of the job. */
std::optional<SettingT> WithoutRepetition(const std::optional<SettingT>& caller, const SettingT& stored)
{
    std::optional<SettingT> rest = caller;
    // Only the kind of filter is reset. Order, mode and rectangle of the caller must still reach
    // CreateFilterList.
    if (rest && rest->GetPointFilter() == stored.GetPointFilter())
        rest->SetPointFilter(ChoicesT::PF_None);
    return rest;
}

}  // namespace

PointListIteratorC::PointListIteratorC(ODM::DbDatabaseC* database, const DMPointFilterSettingC* setting,
                                       bool fast)
    : JobListIteratorC(fast)
{
    // Stored before Begin, so that a selection made there already takes it into account.
    if (setting)
        m_oCaller = *setting;
    Begin(database);
}

PointListIteratorC::PointListIteratorC(const PointListIteratorC& other)
    : JobListIteratorC(other), m_oCaller(other.m_oCaller)
{
    // The copy gets the database first, then looks up the other's current point by its unique
    // string to stand at the same entry.
    SetDatabase(other.GetDatabase());
    SearchUnique(CreateUniqueString(other.GetCurrentRef()));
}

void PointListIteratorC::SetFilterSettingsOfCallingAppl(const DMPointFilterSettingC* setting)
{
    // Null keeps the present setting and list; it does not remove the caller's filter.
    if (setting) {
        m_oCaller = *setting;
        Refresh();
    }
}

// Looks at the job's setting alone: a filter of the calling page does not count as hiding points.
bool PointListIteratorC::HidesPoints(const DMPointFilterAccessorC& stored)
{
    return stored.GetPointFilter() != ChoicesT::PF_All || stored.GetStakeOutFilter() != ChoicesT::SOF_All;
}

PointListIteratorC::SelectionT
PointListIteratorC::CreateFilterList(const ODM::DbDatabaseC* job, const DMPointFilterSettingC* storedSetting,
                                     const DMPointFilterSettingC* caller)
{
    SettingT stored;
    if (storedSetting)
        stored = *storedSetting;
    else
        stored = DMPointFilterAccessorC(job);
    const auto order = Choose(caller, stored, &SettingT::GetSortOrder);
    const auto mode = Choose(caller, stored, &SettingT::GetFunctionalityMode);
    const bool choosing = mode == ChoicesT::FM_Chooser;
    const bool everything = mode == ChoicesT::FM_Everything;

    SelectionT selection;
    selection.order = SortCriterionOf(order);
    auto& filters = selection.filters;
    // Choosing and showing everything ignore the stake-out choice, but deleted points stay out
    // even then.
    filters.AppendFilter(StatusFilter(
        choosing || everything ? ChoicesT::SOF_All : Choose(caller, stored, &SettingT::GetStakeOutFilter)));
    // The caller names the points itself, so the filters and classes of the job are passed over,
    // and the order is that of its list, whatever order was chosen.
    if (mode == ChoicesT::FM_References && caller) {
        filters.AppendFilter(ODM::ReferencesFilterC<PointC>(caller->GetReferencesToShow()));
        selection.order = SortCriterionOf(ChoicesT::PSO_Place);
        return selection;
    }
    // Changes the local copy, not the job. A filter of the caller still applies.
    if (everything)
        stored.SetPointFilter(ChoicesT::PF_None);
    // A line or area replaces the remaining filters, in any mode that gets this far. When its
    // vertices cannot be had, the status filter and the chosen order are what is left.
    if (stored.GetPointFilter() >= ChoicesT::PF_Line) {
        if (AppendVertices(filters, job, stored))
            selection.order = SortCriterionOf(ChoicesT::PSO_Place);
        return selection;
    }
    selection.mainPoints = true;
    if (choosing) {
        AppendUsable(filters);
    } else {
        // The cast gives both pointers one type, which the braced list needs. One setting that
        // does not ask for main points is enough to switch them off for the whole list.
        for (const SettingT* setting : {const_cast<const SettingT*>(&stored), caller}) {
            if (setting) {
                AppendChosen(filters, job, *setting);
                selection.mainPoints = selection.mainPoints && ShowsMainPoints(*setting);
            }
        }
        AppendSystem(filters, stored, caller);
        if (stored.GetPointFilter() == ChoicesT::PF_Radius)
            AppendRadius(filters, stored);
    }
    // Applies when choosing, too, so averaged points stay out of a job without averaging there as
    // well.
    AppendClasses(filters, job, stored, caller);
    if (selection.mainPoints)
        filters.AppendFilter(ODM::DbTechPointMainPointFilterC());
    const bool inRectangle = mode == ChoicesT::FM_CountInRectangle || mode == ChoicesT::FM_InRectangle;
    // A system kind of zero means that the caller has set no rectangle.
    if (inRectangle && caller && caller->GetFocusSelectRectangle().GetCRS().GetSystemKind()) {
        filters.AppendFilter(
            RectangleFilter(caller->GetFocusSelectRectangle(), order == ChoicesT::PSO_Place));
    }
    return selection;
}

void PointListIteratorC::Select(ODM::DbTechnicalPointIteratorC& iterator)
{
    const DMPointFilterAccessorC ofJob(GetDatabase());
    m_bFilterSet = HidesPoints(ofJob);
    SettingT stored;
    stored = ofJob;
    // Compared with the same copy that goes to CreateFilterList, so both steps see the same state
    // of the job's filter.
    const auto caller = WithoutRepetition(m_oCaller, stored);
    const SelectionT selection = CreateFilterList(GetDatabase(), &stored, caller ? &*caller : nullptr);
    m_bMainPoints = selection.mainPoints;
    EscapeTesterC escape;
    ODM::DbTechnicalPointExtentC(GetDatabase())
        .Select(&selection.filters, &selection.order, iterator, &escape);
}

unsigned long PointListIteratorC::SizeOfExtent() const
{
    // Counts the points of the job without any filter, so the number may exceed that of the list.
    // Before a database is set up it is 0.
    return IsInitialized()
               ? ReadForList([this] { return ODM::DbTechnicalPointExtentC(GetDatabase()).Cardinality(); })
               : 0;
}

bool PointListIteratorC::Delete()
{
    const bool deleted = DBCommonFunctionsC::DeleteTechPoint(GetDatabase(), GetCurrentRef(), false) ==
                         DBCommonFunctionsC::OD_Deleted;
    // After a refusal the list and its current entry stay as they were.
    if (deleted)
        Refresh();
    return deleted;
}

}  // namespace FWK
