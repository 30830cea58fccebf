#include "FeatureShape.h"

#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

using GeometryT = GMP::GeometryBaseC;

void FeatureShapeC::Read(const GMP::SegmentCollectionC* shape, const BendingT& bending)
{
    m_vVertices.clear();
    m_vBends.clear();
    m_oBending = {};
    if (!shape || shape->IsEmpty())
        return;
    m_spReference = shape->GetSpatialReference();
    m_vVertices = shape->vertices();
    if (LinesAreasManagerC::OnePoint(m_eType, shape))
        m_vVertices.resize(1);
    int place = 0;
    for (int i = 0; i < shape->GetSegmentCount(); ++i) {
        const auto* segment = shape->GetSegment(i);
        const int last = place + static_cast<int>(segment->vertices().size()) - 1;
        // What closes an area is straight.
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
    else if (last == LWF_ThreePointCurve || last == LWF_BeginSpline)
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
        shape->AddSegment(makeSegment(0, 0));
    for (int first = 0; first + 1 < GetCount();) {
        const auto bend = std::ranges::find(m_vBends, first, &BendT::first);
        const int last = bend == m_vBends.end() ? first + 1 : bend->last;
        shape->AddSegment(makeSegment(first, last));
        first = last;
    }
    return shape;
}

GMP::RefCountPtrC<GMP::SegmentC> FeatureShapeC::makeSegment(int first, int last) const
{
    const auto pointAt = [this](int place) {
        GMP::Point3DC point(m_vVertices[static_cast<size_t>(place)]);
        point.SetSpatialReference(m_spReference);
        return point;
    };
    const auto bend = std::ranges::find_if(
        m_vBends, [&](const BendT& one) { return one.first == first && one.last == last; });
    if (bend != m_vBends.end() && bend->type == GeometryT::GT_ARC) {
        const GMP::RefCountPtrC<GMP::CircularArcC> arc(new GMP::CircularArcC);
        if (arc->Create(pointAt(first), pointAt(first + 1), pointAt(last)))
            return GMP::RefCountPtrC<GMP::SegmentC>(arc.get());
    }
    if (bend != m_vBends.end()) {
        const GMP::RefCountPtrC<GMP::MultipointCurveC> spline(new GMP::MultipointCurveC);
        spline->SetFromPoint(pointAt(first));
        spline->SetToPoint(pointAt(last));
        for (int place = first + 1; place < last; ++place) {
            const auto inner = pointAt(place);
            spline->AddPoints(1, &inner);
        }
        return GMP::RefCountPtrC<GMP::SegmentC>(spline.get());
    }
    const GMP::RefCountPtrC<GMP::LineC> line(new GMP::LineC);
    line->Create(pointAt(first), pointAt(last));
    return GMP::RefCountPtrC<GMP::SegmentC>(line.get());
}

void FeatureShapeC::Bend(LineworkFlagT linework, bool isSlip)
{
    const int last = GetCount() - 1;
    const int first = m_oBending.first;
    const bool isCurve = m_oBending.bend == LWF_ThreePointCurve;
    const bool begins = linework == LWF_ThreePointCurve || linework == LWF_BeginSpline;
    const bool ends = linework == LWF_EndSpline || linework == LWF_EndLine || linework == LWF_CloseArea;
    if (isCurve && last >= first + 2 && !isSlip) {
        m_vBends.push_back({GeometryT::GT_ARC, first, first + 2});
        // In line they stay straight.
        if (makeSegment(first, first + 2)->GetGeometryType() != GeometryT::GT_ARC)
            m_vBends.pop_back();
        m_oBending = {};
    } else if (m_oBending.bend == LWF_BeginSpline && !begins) {
        const auto spline = std::ranges::find(m_vBends, first, &BendT::first);
        const int end = spline == m_vBends.end() ? first : spline->last;
        if (last == end + 1 && end > first)
            spline->last = last;
        else if (last == end + 1)
            m_vBends.push_back({GeometryT::GT_MULTIPOINT_CURVE, first, last});
        // What has gone on without notes has left it behind.
        if (ends || last > end + 1)
            m_oBending = {};
    }
    // A curve that waits for its third point goes on.
    if (begins && !(isCurve && linework == LWF_ThreePointCurve && last < first + 2))
        m_oBending = {linework, last};
}

bool FeatureShapeC::Insert(int place, GMP::Point3DC point, std::optional<LineworkFlagT> mark)
{
    const auto shape = Make();
    if (!DBCommonFunctionsC::ProjectIntoShape(point, *shape))
        return false;
    m_spReference = shape->GetSpatialReference();
    // The bend that begins with a measurement, or goes on with it, had the corner before until now.
    const int begun = place - (mark == LWF_ThreePointCurve || mark == LWF_BeginSpline);
    const int ended = place - (mark == LWF_ContinueSpline || mark == LWF_EndSpline);
    std::vector<BendT> bends;
    for (const BendT& bend : m_vBends) {
        const bool isSpline = bend.type == GeometryT::GT_MULTIPOINT_CURVE;
        if (bend.last < ended) {
            bends.push_back(bend);
        } else if (bend.first >= begun) {
            bends.push_back({bend.type, bend.first + 1, bend.last + 1});
        } else if (mark) {
            bends.push_back({bend.type, bend.first, bend.last + isSpline});
        } else if (isSpline) {
            bends.push_back({bend.type, bend.first, place - 1});
            bends.push_back({bend.type, place + 1, bend.last + 1});
        }
    }
    keepBends(bends);
    if (m_oBending.first >= begun)
        ++m_oBending.first;
    else if (m_oBending.bend == LWF_BeginSpline && !mark)
        m_oBending.first = std::min(place + 1, GetCount());
    m_vVertices.insert(m_vVertices.begin() + place, point.GetVertex());
    return true;
}

bool FeatureShapeC::MoveTo(GMP::Point3DC point, int place)
{
    if (GMP::FAILED(point.Project(m_spReference)))
        return false;
    m_vVertices[static_cast<size_t>(place)] = point.GetVertex();
    return true;
}

void FeatureShapeC::TakeOut(int place)
{
    std::vector<BendT> bends;
    BendingT again;
    for (const BendT& bend : m_vBends) {
        const bool isSpline = bend.type == GeometryT::GT_MULTIPOINT_CURVE;
        if (bend.last < place) {
            bends.push_back(bend);
        } else if (bend.first > place) {
            bends.push_back({bend.type, bend.first - 1, bend.last - 1});
        } else {
            if (isSpline)
                bends.push_back({bend.type, bend.first, bend.last - 1});
            // What misses its end goes on with the next point.
            if (bend.last == GetCount() - 1 && bend.first < place && (!isSpline || bend.last == place))
                again = {isSpline ? LWF_BeginSpline : LWF_ThreePointCurve, bend.first};
        }
    }
    keepBends(bends);
    if (m_oBending.first == place && !std::ranges::count(m_vBends, place, &BendT::first))
        m_oBending = {};
    if (m_oBending.bend == LWF_Continue)
        m_oBending = again;
    m_oBending.first -= m_oBending.first > place;
    m_vVertices.erase(m_vVertices.begin() + place);
}

void FeatureShapeC::JoinWithNext(int place)
{
    m_oBending.first += m_oBending.first == place;
    TakeOut(place);
}

void FeatureShapeC::keepBends(const std::vector<BendT>& bends)
{
    m_vBends.clear();
    std::ranges::copy_if(bends, std::back_inserter(m_vBends),
                         [](const BendT& bend) { return bend.last > bend.first; });
}

}  // namespace FWK
