#include "FeatureShape.h"

#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

using GeometryT = GMP::GeometryBaseC;

void FeatureShapeC::Read(const GMP::SegmentCollectionC* shape, const BendingT& bending)
{
    m_vCorners.clear();
    m_vBends.clear();
    m_oBending = {};
    if (!shape || shape->IsEmpty())
        return;
    m_spReference = shape->GetSpatialReference();
    for (const auto& vertex : shape->vertices())
        m_vCorners.push_back({vertex, {}});
    if (LinesAreasManagerC::OnePoint(m_eType, shape))
        m_vCorners.resize(1);
    int place = 0;
    for (int i = 0; i < shape->GetSegmentCount(); ++i) {
        const auto* segment = shape->GetSegment(i);
        const int last = place + static_cast<int>(segment->vertices().size()) - 1;
        // The segment that leads back to the first corner of an area is always straight.
        if (segment->GetGeometryType() != GeometryT::GT_LINE && last < GetCount())
            m_vBends.push_back({segment->GetGeometryType(), place, last});
        place = last;
    }
    m_oBending = bending;
}

void FeatureShapeC::GuessBending(LineworkFlagT last, LineworkFlagT before)
{
    const int place = GetCount() - 1;
    const auto spline = std::ranges::find(m_vBends, place, &BendT::last);
    m_oBending = {};
    if (last == LWF_ContinueSpline && spline != m_vBends.end())
        m_oBending = {LWF_BeginSpline, spline->first};
    else if (BeginsBend(last))
        m_oBending = {last, place};
    else if (before == LWF_ThreePointCurve && spline == m_vBends.end())
        m_oBending = {LWF_ThreePointCurve, place - 1};
}

GMP::RefCountPtrC<GMP::SegmentCollectionC> FeatureShapeC::Make() const
{
    GMP::RefCountPtrC<GMP::SegmentCollectionC> shape(new GMP::Polyline2DC);
    if (m_eType == DMF_Areas)
        shape = new GMP::Area2DC;
    shape->SetSpatialReference(m_spReference);
    if (GetCount() == 1)
        shape->AddSegment(makeSegment({GeometryT::GT_LINE, 0, 0}));
    for (int first = 0; first + 1 < GetCount();) {
        const auto bend = std::ranges::find(m_vBends, first, &BendT::first);
        const BendT next = bend == m_vBends.end() ? BendT{GeometryT::GT_LINE, first, first + 1} : *bend;
        shape->AddSegment(makeSegment(next));
        first = next.last;
    }
    return shape;
}

GMP::RefCountPtrC<GMP::SegmentC> FeatureShapeC::makeSegment(const BendT& bend) const
{
    std::vector<GMP::Point3DC> points;
    for (int place = bend.first; place <= bend.last; ++place)
        points.emplace_back(m_vCorners[static_cast<size_t>(place)].vertex);
    if (bend.type == GeometryT::GT_ARC) {
        const GMP::RefCountPtrC<GMP::CircularArcC> arc(new GMP::CircularArcC);
        if (arc->Create(points.front(), points[1], points.back()))
            return GMP::RefCountPtrC<GMP::SegmentC>(arc.get());
    }
    if (bend.type != GeometryT::GT_LINE) {
        const GMP::RefCountPtrC<GMP::MultipointCurveC> spline(new GMP::MultipointCurveC);
        spline->SetFromPoint(points.front());
        spline->SetToPoint(points.back());
        spline->AddPoints(static_cast<unsigned>(points.size() - 2), &points[1]);
        return GMP::RefCountPtrC<GMP::SegmentC>(spline.get());
    }
    const GMP::RefCountPtrC<GMP::LineC> line(new GMP::LineC);
    line->Create(points.front(), points.back());
    return GMP::RefCountPtrC<GMP::SegmentC>(line.get());
}

void FeatureShapeC::Bend(LineworkFlagT linework, bool isSlip)
{
    const int last = GetCount() - 1;
    const int first = m_oBending.first;
    const bool isCurve = m_oBending.bend == LWF_ThreePointCurve;
    const bool ends = linework == LWF_EndSpline || linework == LWF_EndLine || linework == LWF_CloseArea;
    if (isCurve && last >= first + 2 && !isSlip) {
        const BendT curve{GeometryT::GT_ARC, first, first + 2};
        // Three points on a straight line make no arc.
        if (makeSegment(curve)->GetGeometryType() == GeometryT::GT_ARC)
            m_vBends.push_back(curve);
        m_oBending = {};
    } else if (m_oBending.bend == LWF_BeginSpline && !BeginsBend(linework)) {
        const auto spline = std::ranges::find(m_vBends, first, &BendT::first);
        const int end = spline == m_vBends.end() ? first : spline->last;
        if (last == end + 1 && end > first)
            spline->last = last;
        else if (last == end + 1)
            m_vBends.push_back({GeometryT::GT_MULTIPOINT_CURVE, first, last});
        // Corners that came to the line without Bend are not of the spline: it has ended before them.
        if (ends || last > end + 1)
            m_oBending = {};
    }
    // A curve chosen once more while it waits for its third point goes on as it began.
    if (BeginsBend(linework) && !(isCurve && linework == LWF_ThreePointCurve && last < first + 2))
        m_oBending = {linework, last};
}

bool FeatureShapeC::Insert(int place, GMP::Point3DC point, std::optional<LineworkFlagT> mark)
{
    const auto shape = Make();
    if (point.IsEmpty() || !DBCommonFunctionsC::ProjectIntoShape(point, *shape))
        return false;
    m_spReference = shape->GetSpatialReference();
    // Until now a curve or spline that begins with this measurement began at the corner before, and one that
    // goes on to it ended there.
    const int begun = place - BeginsBend(mark.value_or(LWF_None));
    const int ended = place - (mark == LWF_ContinueSpline || mark == LWF_EndSpline);
    BendT rest{};
    for (BendT& bend : m_vBends) {
        const bool isSpline = bend.type == GeometryT::GT_MULTIPOINT_CURVE;
        const bool isBehind = bend.first >= begun;
        const bool isThrough = !isBehind && bend.last >= ended;
        if (isThrough && !mark) {
            // A point put in by hand is joined by straight lines: they part a spline, and of an arc nothing
            // is left.
            if (isSpline)
                rest = {bend.type, place + 1, bend.last + 1};
            bend.last = isSpline ? place - 1 : bend.first;
        } else {
            bend.first += isBehind;
            bend.last += isBehind || (isThrough && isSpline);
        }
    }
    m_vBends.push_back(rest);
    std::erase_if(m_vBends, std::mem_fn(&BendT::IsPoint));
    if (m_oBending.first >= begun)
        ++m_oBending.first;
    else if (m_oBending.bend == LWF_BeginSpline && !mark)
        m_oBending.first = std::min(place + 1, GetCount());
    m_vCorners.insert(m_vCorners.begin() + place, {point.GetVertex(), {point.GetID()}});
    return true;
}

bool FeatureShapeC::MoveTo(GMP::Point3DC point, int place)
{
    if (point.IsEmpty() || GMP::FAILED(point.Project(m_spReference)))
        return false;
    m_vCorners[static_cast<size_t>(place)].vertex = point.GetVertex();
    return true;
}

bool FeatureShapeC::IsBent(int place) const
{
    return (BeginsBend(m_oBending.bend) && place >= m_oBending.first) ||
           std::ranges::any_of(
               m_vBends, [place](const BendT& bend) { return bend.first <= place && place <= bend.last; });
}

int FeatureShapeC::TakeOut(int place)
{
    erase(place);
    // No line leads from a point to itself: the same point twice in a row is one corner.
    const bool isJoined = place > 0 && JoinTwins(place - 1);
    return std::min(place - isJoined, std::max(GetCount() - 1, 0));
}

bool FeatureShapeC::JoinTwins(int place)
{
    const bool areTwins = place + 1 < GetCount() && GetPoint(place) == GetPoint(place + 1);
    if (areTwins)
        JoinWithNext(place);
    return areTwins;
}

void FeatureShapeC::JoinWithNext(int place)
{
    auto& own = MeasuredAt(place);
    auto& next = MeasuredAt(place + 1);
    if (own.empty() != next.empty())
        next.insert(SOMEONE);
    next.merge(own);
    m_oBending.first += m_oBending.first == place;
    erase(place, true);
}

void FeatureShapeC::erase(int place, bool isJoined)
{
    BendingT again;
    for (BendT& bend : m_vBends) {
        const bool isSpline = bend.type == GeometryT::GT_MULTIPOINT_CURVE;
        // A curve or spline that ends where two corners become one stays as it is.
        const bool isThrough = bend.first <= place && place + isJoined <= bend.last;
        // A curve at the end of the line that has lost a corner goes on with the next point; so does a spline
        // that has lost its last one.
        if (isThrough && bend.first < place && bend.last == GetCount() - 1 &&
            (!isSpline || bend.last == place))
            again = {isSpline ? LWF_BeginSpline : LWF_ThreePointCurve, bend.first};
        bend.first -= bend.first > place;
        bend.last = isThrough && !isSpline ? bend.first : bend.last - (bend.last >= place + isJoined);
    }
    std::erase_if(m_vBends, std::mem_fn(&BendT::IsPoint));
    if (m_oBending.first == place && !std::ranges::count(m_vBends, place, &BendT::first))
        m_oBending = {};
    if (m_oBending.bend == LWF_Continue)
        m_oBending = again;
    m_oBending.first -= m_oBending.first > place;
    m_vCorners.erase(m_vCorners.begin() + place);
}

}  // namespace FWK
