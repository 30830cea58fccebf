/*
 * Turns filters for technical points into conditions of an SQL query. Each filter appends its part
 * to the query it is given, with most values bound as parameters in the order of their question
 * marks. The conditions rest on columns that the point table derives from the position, such as
 * class, datum, frame, north and east, so positions need not be decoded for the search. Rectangles
 * and distances work within one frame at a time and allow for longitudes that begin again after a
 * full turn.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "ODM/Codes.h"
#include "ODM/Points.h"
#include "Store/IdOrder.h"
#include "Store/Place.h"
#include "Store/Query.h"

namespace ODM {

namespace {

/** Coordinate class of each mask bit. */
constexpr int CLASSES[] = {50, 15, 20, 25, 30, 35, 40, 45};

// A full circle in radians, the unit of the longitudes here.
constexpr double TURN = 2 * std::numbers::pi;

/** The text as a pattern for GLOB, in which only "*" and "?" are wildcards: "[" would be one, too. */
std::string globOf(const StringC& text)
{
    // A bracket is put into brackets of its own, where GLOB takes it literally: "a[1*" becomes
    // "a[[]1*".
    std::string glob;
    for (const char character : text.ToNarrow())
        glob += character == '[' ? std::string("[[]") : std::string(1, character);
    return glob;
}

bool isGrid(const SDI::RectangleC& rectangle) { return FrameOf(rectangle.GetCRS()) == FRAME_GRID; }

}  // namespace

void DbTechPointIdFilterC::AppendTo(QueryC& query) const
{
    if (m_bWildcards)
        query.where("point_id GLOB ?", {globOf(m_sText)});
    else
        query.where("point_id=?", {m_sText.ToNarrow()});
}

// An empty text leaves its side of the range open, and two empty ones add no condition. Bounds in
// the wrong order are swapped, but not for an empty end: "from B on" would otherwise turn into "up
// to B". CompareIds and the collation ID_ORDER must agree, as the first decides on the swap and
// the second on the hits.
void DbTechPointIdRangeFilterC::AppendTo(QueryC& query) const
{
    std::string start = m_sStart.ToNarrow();
    std::string end = m_sEnd.ToNarrow();
    if (!end.empty() && CompareIds(end, start) < 0)
        std::swap(start, end);
    if (!start.empty())
        query.where("point_id>=? COLLATE ID_ORDER", {start});
    if (!end.empty())
        query.where("point_id<=? COLLATE ID_ORDER", {end});
}

// Both ends belong to the range. A mean whose time is 10, with measurements at 10 and 50, is also
// found by a range from 40 to 60. Measurements with status bit 1 set do not count for this.
void DbTechPointTimeRangeFilterC::AppendTo(QueryC& query) const
{
    // A mean has the time of its first measurement, but was measured at the times of all.
    query.where("time_stamp BETWEEN ? AND ? OR class=? AND EXISTS(SELECT 1 FROM technical_point m WHERE"
                " m.abstract_point=t.abstract_point AND m.class=? AND m.status&1=0 AND"
                " m.time_stamp BETWEEN ? AND ?)",
                {m_dStart, m_dEnd, std::int64_t(SDI::PositionC::CLASS_AVERAGED),
                 std::int64_t(SDI::PositionC::CLASS_MEASURED), m_dStart, m_dEnd});
}

// All bits of the positive mask must be set and none of the negative one. With masks 6 and 1, a
// status of 6 or 14 passes, but 7 does not.
void DbTechPointStatusFilterC::AppendTo(QueryC& query) const
{
    query.showMarked();
    query.whereState(
        "status & ?=? AND status & ?=0",
        {std::int64_t(m_PositiveMask), std::int64_t(m_PositiveMask), std::int64_t(m_NegativeMask)});
}

// Replaces the whole mask by one bit: class 20 is at index 2 and gives 4. A class that is not in
// the table leaves 0, which selects no class.
void DbTechPointCoordinateClassFilterC::SetCoordinateClass(
    SDI::PositionC::CoordinateClassEnumT coordinateClass)
{
    m_uMask = 0;
    for (size_t bit = 0; bit < std::size(CLASSES); ++bit)
        if (CLASSES[bit] == coordinateClass)
            m_uMask = 1UL << bit;
}

// Mask 5 has bits 0 and 2 and so selects classes 50 and 20. With all bits set there is no
// condition, so that points of a class outside the table pass as well.
void DbTechPointCoordinateClassFilterC::AppendTo(QueryC& query) const
{
    std::vector<unsigned long> classes;
    for (size_t bit = 0; bit < std::size(CLASSES); ++bit)
        if (m_uMask >> bit & 1)
            classes.push_back(static_cast<unsigned long>(CLASSES[bit]));
    if (classes.size() < std::size(CLASSES))
        query.whereState("class IN " + QueryC::ListOf(classes));
}

void DbTechPointInstrumentGroupFilterC::AppendTo(QueryC& query) const
{
    query.where("instrument_group=?", {std::int64_t(m_iGroup)});
}

void DbTechPointCoordinateSystemFilterC::AppendTo(QueryC& query) const
{
    using SystemC = SDI::CoordinateReferenceSystemC;
    query.where("datum=?", {std::int64_t(m_oSystem.GetDatumKind())});
    if (m_bHeight)
        query.where("height=?", {std::int64_t(m_oSystem.GetHeightKind())});
    if (m_bAnySystem)
        return;
    // Cartesian and ellipsoidal coordinates share the geographic frame, so either kind is accepted
    // for the other.
    if (FrameOf(m_oSystem) == FRAME_GEOGRAPHIC)
        query.where("system IN " + QueryC::ListOf({SystemC::SYSTEM_CARTESIAN, SystemC::SYSTEM_ELLIPSOIDAL}));
    else
        query.where("system=?", {std::int64_t(m_oSystem.GetSystemKind())});
}

void DbTechPointCodeDescriptorFilterC::AppendCodeDescriptor(const DbCodeDescriptorRefC& code)
{
    if (code.Ptr())
        m_auCodes.push_back(code->GetUniqueId());
}

// Codes belong to the abstract point, so all technical points of a coded point pass. The owner
// type is needed because code instances can have owners of other kinds.
void DbTechPointCodeDescriptorFilterC::AppendTo(QueryC& query) const
{
    query.where("abstract_point IN (SELECT owner FROM code_instance WHERE owner_type=? AND descriptor IN " +
                    QueryC::ListOf(m_auCodes) + ")",
                {std::int64_t(DbCodeInstanceC::COT_AbstractPoint)});
}

void DbTechPointMainPointFilterC::AppendTo(QueryC& query) const { query.mainPointsOnly(); }

void DbTechPointWithoutFilterC::AppendTo(QueryC& query) const
{
    query.whereState("id NOT IN " + QueryC::ListOf(m_auIds));
}

// Keeps one rectangle for the grid and one for WGS84; another of the same kind replaces the
// former. One without a frame is refused and changes nothing.
DbTechPointRectangleFilterC::ReturnCodeT
DbTechPointRectangleFilterC::AppendRectangle(const SDI::RectangleC& rectangle)
{
    if (FrameOf(rectangle.GetCRS()) == FRAME_NONE)
        return RFRC_BadRectangle;
    (isGrid(rectangle) ? m_oGrid : m_oWGS84) = rectangle;
    return RFRC_OK;
}

DbTechPointRectangleFilterC::ConsistencyT DbTechPointRectangleFilterC::CheckConsistency() const
{
    return FrameOf(m_oGrid.GetCRS()) || FrameOf(m_oWGS84.GetCRS()) ? CR_Okay : CR_NoRectangle;
}

// The rectangles are alternatives: a point in either of them passes. Without a rectangle the
// condition is "0", which finds nothing.
void DbTechPointRectangleFilterC::AppendTo(QueryC& query) const
{
    std::string condition;
    std::vector<QueryC::ValueT> values;
    const auto append = [&](const SDI::RectangleC& rectangle, double west, double east) {
        condition += (condition.empty() ? "frame=" : " OR frame=") +
                     std::to_string(FrameOf(rectangle.GetCRS())) +
                     " AND north BETWEEN ? AND ? AND east BETWEEN ? AND ?";
        values.insert(values.end(),
                      {rectangle.GetBottomLeft().GetOrd1(), rectangle.GetTopRight().GetOrd1(), west, east});
    };
    if (FrameOf(m_oGrid.GetCRS()))
        append(m_oGrid, m_oGrid.GetBottomLeft().GetOrd2(), m_oGrid.GetTopRight().GetOrd2());
    if (FrameOf(m_oWGS84.GetCRS())) {
        const double west = m_oWGS84.GetBottomLeft().GetOrd2();
        const double east = m_oWGS84.GetTopRight().GetOrd2();
        // An east below the west means that the rectangle crosses the 180th meridian. From 3.0 to
        // -3.0 the end becomes 3.283, and the second search covers -3.283 to -3.0.
        const double end = east < west ? east + TURN : east;
        append(m_oWGS84, west, end);
        // A rectangle across the 180th meridian is searched twice: beyond it
        // longitudes begin again at the other end.
        if (end > std::numbers::pi)
            append(m_oWGS84, west - TURN, end - TURN);
        if (west < -std::numbers::pi)
            append(m_oWGS84, west + TURN, end + TURN);
    }
    // The condition must not have a constant beside the rectangles: SQLite would not use the index.
    query.where(condition.empty() ? "0" : condition, values);
}

DbTechPointDistanceSortFilterC::ConsistencyT DbTechPointDistanceSortFilterC::CheckConsistency() const
{
    return FrameOf(m_oSystem) ? CR_Okay : CR_NoPlace;
}

void DbTechPointDistanceSortFilterC::AppendTo(QueryC& query) const
{
    const PlaceC place = PlaceOf(SDI::PositionC(m_oSystem, m_oCoordinates));
    // Points in another frame are left out, since their coordinates cannot be compared with this
    // place.
    query.where("frame=?", {std::int64_t(place.frame)});
    // Towards the poles a difference in longitude is a shorter way.
    const bool isGeographic = place.frame == FRAME_GEOGRAPHIC;
    // At 60 degrees of latitude the cosine is 0.5, so the squared difference in longitude counts a
    // quarter.
    const double shrink = isGeographic ? std::pow(std::cos(place.north), 2) : 1;
    // On the globe the east can be reached both ways round; in a grid there is only one.
    const double turn = isGeographic ? TURN : HUGE_VAL;
    // The distance stays squared, which gives the same order without a root. From 3.1 to -3.1 the
    // direct difference is 6.2, but the other way round is about 0.083, and min takes that. In a
    // grid the infinite turn makes the second term infinite, so the direct one wins.
    query.setDistance(
        "(north-?)*(north-?)+?*min((east-?)*(east-?),(abs(east-?)-?)*(abs(east-?)-?))",
        {place.north, place.north, shrink, place.east, place.east, place.east, turn, place.east, turn});
}

}  // namespace ODM
