#include "Points/FWK_FeatureVertices.h"

#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_SetupsOnPoints.h"

#include "ODM/UsedIds.h"

#include <set>

namespace FWK {

namespace {

using GeometryT = GMP::GeometryBaseC;

/** In the end: who took the place of a point may have got a successor, too. */
ODM::DbTechnicalPointRefC SuccessorOf(const SuccessorsT& points, unsigned long point)
{
    ODM::DbTechnicalPointRefC last;
    for (auto next = points.find(point); next != points.end(); next = points.find(point)) {
        last = next->second;
        if (last.IsNull() || last.GetUniqueId() == point)
            break;
        point = last.GetUniqueId();
    }
    return last;
}

/** A corner by the unique id of its point, and the measurements that came to it by theirs. */
struct CornerT {
    unsigned long point = 0;
    std::set<unsigned long> measured;
};
/** Another job may have the same unique ids, but made no line or area at the same time. */
std::map<std::pair<unsigned long, double>, std::vector<CornerT>> s_corners;

std::vector<CornerT>& CornersOf(const ODM::DbFeatureC& feature)
{
    return s_corners[{feature.GetUniqueId(), feature.GetCreationTime()}];
}

/** Stands for the measurements that came to a corner before anybody took notes. */
constexpr unsigned long SOMEONE = 0;

/** The filter by radius ends with its centre: it would hide every point. */
void MoveFilterCentre(const SuccessorsT& points, ODM::DbDatabaseC* job)
{
    const auto centre = DMPointFilterAccessorC(static_cast<const ODM::DbDatabaseC*>(job)).GetPointIdRadius();
    if (centre.IsNull() || !points.contains(centre.GetUniqueId()))
        return;
    const auto successor = SuccessorOf(points, centre.GetUniqueId());
    if (successor == centre)
        return;
    DMPointFilterAccessorC changed(FilterAccessorC::CreateFilterSettings(job));
    changed.SetPointIdRadius(successor);
    if (successor.IsNull() && changed.GetPointFilter() == FilterChoicesC::PF_Radius)
        changed.SetPointFilter(FilterChoicesC::PF_None);
}

}  // namespace

void FeatureVerticesC::read(const ODM::DbFeatureC& feature)
{
    m_vVertices.clear();
    m_vMeasured.clear();
    m_vBends.clear();
    m_oBending = {};
    const auto geometry = feature.GetGeometry();
    const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    if (!shape || shape->IsEmpty())
        return;
    m_spReference = shape->GetSpatialReference();
    m_vVertices = shape->vertices();
    if (LinesAreasManagerC::OnePoint(m_eType, shape))
        m_vVertices.resize(1);
    const auto& corners = CornersOf(feature);
    m_vMeasured.resize(m_vVertices.size());
    for (size_t i = 0; i < std::min(corners.size(), m_vVertices.size()); ++i)
        if (corners[i].point == m_vVertices[i].GetID())
            m_vMeasured[i] = corners[i].measured;
    int place = 0;
    for (int i = 0; i < shape->GetSegmentCount(); ++i) {
        const auto* segment = shape->GetSegment(i);
        const int last = place + static_cast<int>(segment->vertices().size()) - 1;
        // What closes an area is straight.
        if (segment->GetGeometryType() != GeometryT::GT_LINE && last < count())
            m_vBends.push_back({segment->GetGeometryType(), place, last});
        place = last;
    }
    m_oBending = BendingOf(feature);
    if (m_oBending.bend == LWF_None)
        m_oBending = bendingByMarks();
}

BendingT FeatureVerticesC::bendingByMarks() const
{
    const int last = count() - 1;
    const auto mark = MarkOf(pointAt(last));
    const auto spline = std::ranges::find(m_vBends, last, &BendT::last);
    if (mark == LWF_ContinueSpline && spline != m_vBends.end())
        return {LWF_BeginSpline, spline->first};
    if (mark == LWF_ThreePointCurve || mark == LWF_BeginSpline)
        return {mark, last};
    if (MarkOf(pointAt(last - 1)) == LWF_ThreePointCurve && spline == m_vBends.end())
        return {LWF_ThreePointCurve, last - 1};
    return {};
}

GMP::RefCountPtrC<GMP::SegmentC> FeatureVerticesC::makeSegment(int first, int last) const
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

GMP::RefCountPtrC<GMP::SegmentCollectionC> FeatureVerticesC::MakeShape() const
{
    GMP::RefCountPtrC<GMP::SegmentCollectionC> shape(new GMP::Polyline2DC);
    if (m_eType == DMF_Areas)
        shape = new GMP::Area2DC;
    shape->SetSpatialReference(m_spReference);
    if (count() == 1)
        shape->AddSegment(makeSegment(0, 0));
    for (int first = 0; first + 1 < count();) {
        const auto bend = std::ranges::find(m_vBends, first, &BendT::first);
        const int last = bend == m_vBends.end() ? first + 1 : bend->last;
        shape->AddSegment(makeSegment(first, last));
        first = last;
    }
    return shape;
}

// Changes

void FeatureVerticesC::Bend(LineworkFlagT linework)
{
    const int last = count() - 1;
    const int first = m_oBending.first;
    const bool isCurve = m_oBending.bend == LWF_ThreePointCurve;
    const bool begins = linework == LWF_ThreePointCurve || linework == LWF_BeginSpline;
    const bool ends = linework == LWF_EndSpline || linework == LWF_EndLine || linework == LWF_CloseArea;
    // A third point under the id of the first one is a slip.
    if (isCurve && last >= first + 2 && idAt(first) != idAt(first + 2)) {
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

bool FeatureVerticesC::insert(const ODM::DbTechnicalPointRefC& point,
                              const ODM::DbTechnicalPointRefC& measurement)
{
    const auto shape = MakeShape();
    GMP::Point3DC vertex;
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex) || vertex.IsEmpty() ||
        !DBCommonFunctionsC::ProjectIntoShape(vertex, *shape))
        return false;
    m_spReference = shape->GetSpatialReference();
    m_vChanges.push_back({idsToCurrent(), point, idAt(m_iPlace)});
    const int place = IsEmpty() ? 0 : m_iPlace + 1;
    // The bend that begins with a measurement, or goes on with it, had the corner before until now.
    const auto mark = MarkOf(measurement);
    const int begun = place - (mark == LWF_ThreePointCurve || mark == LWF_BeginSpline);
    const int ended = place - (mark == LWF_ContinueSpline || mark == LWF_EndSpline);
    std::vector<BendT> bends;
    for (const BendT& bend : m_vBends) {
        const bool isSpline = bend.type == GeometryT::GT_MULTIPOINT_CURVE;
        if (bend.last < ended) {
            bends.push_back(bend);
        } else if (bend.first >= begun) {
            bends.push_back({bend.type, bend.first + 1, bend.last + 1});
        } else if (measurement.Ptr()) {
            bends.push_back({bend.type, bend.first, bend.last + isSpline});
        } else if (isSpline) {
            bends.push_back({bend.type, bend.first, place - 1});
            bends.push_back({bend.type, place + 1, bend.last + 1});
        }
    }
    keepBends(bends);
    if (m_oBending.first >= begun)
        ++m_oBending.first;
    else if (m_oBending.bend == LWF_BeginSpline && measurement.IsNull())
        m_oBending.first = std::min(place + 1, count());
    m_vVertices.insert(m_vVertices.begin() + place, vertex.GetVertex());
    m_vMeasured.insert(m_vMeasured.begin() + place, std::set{point.GetUniqueId()});
    m_iPlace = place;
    return true;
}

bool FeatureVerticesC::moveTo(const ODM::DbTechnicalPointRefC& point, int place)
{
    GMP::Point3DC vertex;
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex) || vertex.IsEmpty() ||
        GMP::FAILED(vertex.Project(m_spReference)))
        return false;
    m_vVertices[static_cast<size_t>(place)] = vertex.GetVertex();
    return true;
}

bool FeatureVerticesC::standsTwice(int place) const
{
    const auto idAt = [this](int other) { return m_vVertices[static_cast<size_t>(other)].GetID(); };
    return place + 1 < count() && idAt(place) == idAt(place + 1);
}

void FeatureVerticesC::joinWithNext(int place)
{
    m_oBending.first += m_oBending.first == place;
    auto& own = m_vMeasured[static_cast<size_t>(place)];
    auto& next = m_vMeasured[static_cast<size_t>(place) + 1];
    if (own.empty() != next.empty())
        next.insert(SOMEONE);
    next.merge(own);
    takeOut(place);
}

std::vector<unsigned long> FeatureVerticesC::idsToCurrent() const
{
    std::vector<unsigned long> ids;
    for (int place = 0; place <= m_iPlace && place < count(); ++place)
        ids.push_back(m_vVertices[static_cast<size_t>(place)].GetID());
    return ids;
}

/** Of several vertices with one point, the one that lies next to the former place. */
bool FeatureVerticesC::standOnLast(const std::vector<unsigned long>& ids)
{
    m_iPlace = -1;
    int former = static_cast<int>(ids.size()) - 1;
    for (; former >= 0 && m_iPlace < 0; --former)
        for (int place = 0; place < count(); ++place)
            if (m_vVertices[static_cast<size_t>(place)].GetID() == ids[static_cast<size_t>(former)] &&
                (m_iPlace < 0 || std::abs(place - former) < std::abs(m_iPlace - former)))
                m_iPlace = place;
    return m_iPlace >= 0 && former + 2 == static_cast<int>(ids.size());
}

void FeatureVerticesC::Follow(const ODM::DbFeatureC& feature)
{
    const auto current = idsToCurrent();
    const int place = m_iPlace;
    read(feature);
    for (const ChangeT& change : std::exchange(m_vChanges, {})) {
        const bool isThere = standOnLast(change.ids);
        if (IsStored(change.added)) {
            // Another one of its id may stand there now: a measurement in place of its mean.
            const int next = m_iPlace + 1;
            m_iPlace += !isThere && next < count() && idAt(next) == change.id;
            InsertPoint(change.added);
        } else if (isThere && change.added.IsNull()) {
            Delete();
        }
    }
    if (!standOnLast(current))
        m_iPlace = std::clamp(place, 0, std::max(count() - 1, 0));
}

void FeatureVerticesC::StoreIn(ODM::DbFeatureC& feature) const
{
    feature.SetGeometry(MakeShape().get());
    NoteBending(feature, m_oBending);
    auto& corners = CornersOf(feature);
    corners.clear();
    for (size_t i = 0; i < m_vVertices.size(); ++i)
        corners.push_back({m_vVertices[i].GetID(), m_vMeasured[i]});
    LinesAreasManagerC::Instance()->GetPointsAddedSubject()->Notify(0);
}

void FeatureVerticesC::FollowPoints(const SuccessorsT& points)
{
    for (int place = count() - 1; place >= 0; --place) {
        const unsigned long former = m_vVertices[static_cast<size_t>(place)].GetID();
        if (!points.contains(former))
            continue;
        const auto successor = SuccessorOf(points, former);
        if (!successor.IsNull() && moveTo(successor, place)) {
            if (successor.GetUniqueId() == former)
                continue;
            if (standsTwice(place))
                joinWithNext(place);
        } else if (successor.IsNull() || pointAt(place).IsNull()) {
            m_iPlace = place;
            Delete();
        }
    }
}

/** Only times tell what came before the instrument was switched on. There may be poles among it: when it is
 * more than the corners, nobody knows which. */
void FeatureVerticesC::recall(const ODM::DbTechnicalPointRefC& point, const StringC& id,
                              std::vector<unsigned long> measured)
{
    std::vector<int> places;
    for (int place = 0; place < count(); ++place)
        if (m_vMeasured[static_cast<size_t>(place)].empty() &&
            (m_vVertices[static_cast<size_t>(place)].GetID() == point.GetUniqueId() || idAt(place) == id))
            places.push_back(place);
    for (const auto& known : m_vMeasured)
        std::erase_if(measured, [&](unsigned long one) { return known.contains(one); });
    for (size_t i = 0; i < places.size() && places.size() <= measured.size(); ++i)
        m_vMeasured[static_cast<size_t>(places[i])] = {places.size() == measured.size() ? measured[i]
                                                                                        : SOMEONE};
}

bool FeatureVerticesC::Separate(const ODM::DbTechnicalPointRefC& left, const StringC& id,
                                const std::vector<unsigned long>& meanwhile)
{
    const unsigned long own = left.GetUniqueId();
    const auto isOnLeft = [&](int place) { return m_vVertices[static_cast<size_t>(place)].GetID() == own; };
    const bool isForgotten = !IsEmpty() && m_vMeasured.back().empty();
    recall(left, id, meanwhile);

    const auto now = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(left), m_poJob);
    const auto former = DBCommonFunctionsC::GetMain(id, m_poJob);
    const PointsOfIdC all(id, m_poJob);
    std::set<unsigned long> others{SOMEONE};
    for (const auto& other : all.GetAll())
        others.insert(other.GetUniqueId());
    const auto stays = [&](unsigned long one) { return !former.IsNull() && others.contains(one); };
    // Where nobody has taken notes, the measurement on which a corner stands came to it.
    const auto noteMeasurement = [&](int place) {
        const auto point = pointAt(place);
        auto& measured = m_vMeasured[static_cast<size_t>(place)];
        if (measured.empty() && point.Ptr() && point->GetCoordinateClass() == SDI::PositionC::CLASS_MEASURED)
            measured = {point.GetUniqueId()};
    };
    // What came to the last corner again did not change the line: its time tells nothing.
    if (isForgotten && m_vMeasured.back() == std::set{own} && count() > 1 &&
        idAt(count() - 2) == DBCommonFunctionsC::GetPointId(left))
        for (const auto& other : all.GetAll(SDI::PositionC::CLASS_MEASURED))
            if (other.GetUniqueId() > own)
                m_vMeasured.back().insert(other.GetUniqueId());
    // A corner to which three measurements came, and the second one leaves, becomes three: the line runs to
    // the former point, to that of the left one, and back.
    bool isChanged = false;
    for (int place = count() - 1; place >= 0; --place) {
        const std::set<unsigned long> measured = m_vMeasured[static_cast<size_t>(place)];
        const auto mine = measured.find(own);
        if (mine == measured.end()) {
            // What was put in by hand stays where it was seen.
            if (isOnLeft(place) && std::ranges::any_of(measured, stays))
                isChanged |= moveTo(former, place);
            continue;
        }
        const std::set<unsigned long> before(measured.begin(), mine), after(std::next(mine), measured.end());
        const bool isFirst = std::ranges::none_of(before, stays);
        if (!moveTo(isFirst ? now : former, place))
            continue;
        isChanged = true;
        m_iPlace = place;
        m_vMeasured[static_cast<size_t>(place)] = isFirst ? std::set{own} : before;
        if (!isFirst && insert(now, left))
            m_vMeasured[static_cast<size_t>(m_iPlace)] = {own};
        if (std::ranges::any_of(after, stays) && insert(former, former))
            m_vMeasured[static_cast<size_t>(m_iPlace)] = after;
        const int first = place;
        for (int next = std::min(m_iPlace + 1, count() - 1); next >= std::max(first, 1); --next) {
            if (idAt(next) != idAt(next - 1))
                continue;
            noteMeasurement(next - 1);
            noteMeasurement(next);
            joinWithNext(next - 1);
            // The corner before has taken this one in, and keeps what came to both.
            place = std::min(place, next - 1);
        }
    }
    Bend(LWF_None);
    return isChanged;
}

bool FeatureVerticesC::DeleteCornersOf(const ODM::DbTechnicalPointRefC& measurement,
                                       const std::vector<unsigned long>& meanwhile)
{
    recall(measurement, DBCommonFunctionsC::GetPointId(measurement), meanwhile);
    const auto hasItsMark = [&](unsigned long other) {
        const auto point = ODM::DbTechnicalPointExtentC(m_poJob).CreateRefForUniqueId(other);
        return MarkOf(point) == MarkOf(measurement);
    };
    bool isChanged = false;
    for (int place = count() - 1; place >= 0; --place) {
        auto& measured = m_vMeasured[static_cast<size_t>(place)];
        if (!measured.erase(measurement.GetUniqueId()))
            continue;
        isChanged = true;
        m_iPlace = place;
        // What it alone began or ended at the last corner goes with it, too.
        if (measured.empty() || (place == count() - 1 && std::ranges::none_of(measured, hasItsMark) &&
                                 insert(measurement, measurement)))
            Delete();
    }
    return isChanged;
}

bool FeatureVerticesC::Delete()
{
    if (IsEmpty())
        return false;
    m_vChanges.push_back({idsToCurrent(), {}, {}});
    const int place = m_iPlace;
    takeOut(place);
    // Nothing leads from a point to itself.
    if (place > 0 && standsTwice(place - 1))
        joinWithNext(place - 1);
    return true;
}

void FeatureVerticesC::takeOut(int place)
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
            if (bend.last == count() - 1 && bend.first < place && (!isSpline || bend.last == place))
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
    m_vMeasured.erase(m_vMeasured.begin() + place);
    m_iPlace = std::clamp(place, 0, std::max(count() - 1, 0));
}

void FeatureVerticesC::keepBends(const std::vector<BendT>& bends)
{
    m_vBends.clear();
    std::ranges::copy_if(bends, std::back_inserter(m_vBends),
                         [](const BendT& bend) { return bend.last > bend.first; });
}

// The list

ODM::DbTechnicalPointRefC FeatureVerticesC::pointAt(int place) const
{
    if (place < 0 || place >= count())
        return {};
    const auto point = ODM::DbTechnicalPointExtentC(m_poJob).CreateRefForUniqueId(
        m_vVertices[static_cast<size_t>(place)].GetID());
    return IsStored(point) ? point : ODM::DbTechnicalPointRefC();
}

StringC FeatureVerticesC::idAt(int place) const { return DBCommonFunctionsC::GetPointId(pointAt(place)); }

bool FeatureVerticesC::Contains(const StringC& pointId) const
{
    for (int place = 0; place < count(); ++place)
        if (idAt(place) == pointId)
            return true;
    return false;
}

bool FeatureVerticesC::Advance()
{
    const bool can = !IsAtEnd();
    m_iPlace -= can;
    return can;
}

bool FeatureVerticesC::StepBack()
{
    const bool can = !IsAtBegin();
    m_iPlace += can;
    return can;
}

bool FeatureVerticesC::Reset(bool toLast)
{
    m_iPlace = toLast ? 0 : std::max(count() - 1, 0);
    return !IsEmpty();
}

bool FeatureVerticesC::SearchUnique(const StringC& text, bool)
{
    int place = -1;
    if (text.Scan(L"%d", place) != 1 || place < 0 || place >= count())
        return false;
    m_iPlace = place;
    return true;
}

const StringC& FeatureVerticesC::GetElementStr()
{
    m_sElement = idAt(m_iPlace);
    return m_sElement;
}

const StringC& FeatureVerticesC::GetUniqueStr()
{
    m_sUnique = IsEmpty() ? StringC() : StringC().Format(L"%d", m_iPlace);
    return m_sUnique;
}

void Succeed(SuccessorsT& points, unsigned long point, const ODM::DbTechnicalPointRefC& successor)
{
    points[point] = successor;
    // It may have given its place away before.
    if (!successor.IsNull())
        points[successor.GetUniqueId()] = successor;
}

void SucceedByShown(SuccessorsT& points, const StringC& pointId, const ODM::DbDatabaseC* job)
{
    const auto all = PointsOfIdC(pointId, job).GetAll();
    const auto shown = all.size() == 1 ? all.front() : DBCommonFunctionsC::GetMain(pointId, job);
    if (!shown.IsNull())
        LetHeightFollow(shown, job);
    if (all.size() < 2)
        return;
    for (const auto& point : all)
        Succeed(points, point.GetUniqueId(), shown);
}

namespace {

/** Calls the work with each line and area through a point that passes the test, and stores the shape when the
 * work has changed it. */
template <class Test, class Work>
void ChangeFeatures(ODM::DbDatabaseC* job, const Test& test, const Work& work)
{
    const ODM::DbFeatureExtentC features(job);
    for (const auto& [id, corners] : ODM::DbFeaturePointsC(job).GetAll()) {
        if (std::ranges::none_of(corners, test))
            continue;
        const auto feature = features.CreateRefForUniqueId(id);
        const bool isArea = feature->GetGeometryType() == GeometryT::GT_AREA;
        const UTL::RefPtrC<FeatureVerticesC> vertices(
            new FeatureVerticesC(isArea ? DMF_Areas : DMF_Lines, job));
        vertices->Follow(*feature);
        if (work(*feature, *vertices))
            vertices->StoreIn(*feature);
    }
}

/** The same with each that runs through one of the points. The work gets those, too, that were stored while
 * it was open, in that order. */
template <class Work>
void ChangeFeaturesOf(std::vector<ODM::DbTechnicalPointRefC> points, ODM::DbDatabaseC* job, const Work& work)
{
    std::ranges::sort(points, {}, [](const auto& one) { return one.GetUniqueId(); });
    ChangeFeatures(
        job,
        [&](unsigned long corner) {
            return std::ranges::any_of(points, [&](const auto& one) { return one.GetUniqueId() == corner; });
        },
        [&](const ODM::DbFeatureC& feature, FeatureVerticesC& vertices) {
            std::vector<unsigned long> meanwhile;
            for (const auto& one : points)
                if (one->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
                    feature.GetCreationTime() <= one->GetTimeStamp() &&
                    one->GetTimeStamp() <= feature.GetModificationTime())
                    meanwhile.push_back(one.GetUniqueId());
            return work(vertices, meanwhile);
        });
}

}  // namespace

void MoveFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job)
{
    if (points.empty())
        return;
    MoveFilterCentre(points, job);
    ChangeFeatures(
        job, [&](unsigned long corner) { return points.contains(corner); },
        [&](const ODM::DbFeatureC&, FeatureVerticesC& vertices) {
            vertices.FollowPoints(points);
            return true;
        });
    MoveSetups(points, job);
}

void RunThroughShown(const StringC& pointId, ODM::DbDatabaseC* job)
{
    SuccessorsT points;
    SucceedByShown(points, pointId, job);
    MoveFeatures(points, job);
}

void TakeCornersAlong(const ODM::DbTechnicalPointRefC& point, const StringC& formerId, ODM::DbDatabaseC* job)
{
    auto all = PointsOfIdC(formerId, job).GetAll();
    all.push_back(point);
    ChangeFeaturesOf(all, job, [&](FeatureVerticesC& vertices, const auto& meanwhile) {
        return vertices.Separate(point, formerId, meanwhile);
    });
}

void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job)
{
    // Metres. Who aims beside a known point came for that one, and the line runs to it.
    constexpr double BESIDE = 1;
    const auto all = PointsOfIdC(DBCommonFunctionsC::GetPointId(slip), job).GetAll();
    const bool isOther = std::ranges::any_of(all, [&](const auto& one) {
        return one->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
               one.GetUniqueId() < slip.GetUniqueId() &&
               !AverageHelperC::IsOnePlace(one->GetPosition(), slip->GetPosition(), job, BESIDE);
    });
    if (!isOther)
        return;
    ChangeFeaturesOf(all, job, [&](FeatureVerticesC& vertices, const auto& meanwhile) {
        return vertices.DeleteCornersOf(slip, meanwhile);
    });
}

void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature)
{
    const auto geometry = feature->GetGeometry();
    const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    if (!shape || shape->IsEmpty())
        return;
    const auto type = shape->GetGeometryType() == GeometryT::GT_AREA ? DMF_Areas : DMF_Lines;
    const size_t count = LinesAreasManagerC::GetNumberOfPointsInFeature(type, shape);
    const unsigned long last = shape->vertices()[count - 1].GetID();
    auto& corners = CornersOf(*feature);
    corners.resize(count);
    if (last == point.GetUniqueId())
        corners.back() = {last, {}};
    else if (corners.back().point != last || corners.back().measured.empty())
        corners.back() = {last, {SOMEONE}};
    corners.back().measured.insert(point.GetUniqueId());
}

void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job)
{
    if (linework != LWF_ThreePointCurve && linework != LWF_BeginSpline &&
        BendingOf(feature).bend == LWF_Continue)
        return;
    const UTL::RefPtrC<FeatureVerticesC> vertices(
        new FeatureVerticesC(feature.GetGeometryType() == GeometryT::GT_AREA ? DMF_Areas : DMF_Lines, job));
    vertices->Follow(feature);
    vertices->Bend(linework);
    vertices->StoreIn(feature);
}

void FollowFeatureId(const ODM::DbDatabaseC* job, const StringC& former, const StringC& id)
{
    const DMPointFilterAccessorC stored(job);
    const auto filter = stored.GetPointFilter();
    const bool isLine = stored.GetIndivLine() == former, isArea = stored.GetIndivArea() == former;
    if (former == id || former.IsEmpty() || !(isLine || isArea))
        return;
    DMPointFilterAccessorC changed(stored.GetUsedJobAttachment()->GetGenericResult());
    if (isLine)
        changed.SetIndivLine(id);
    if (isArea)
        changed.SetIndivArea(id);
    const bool isInForce =
        (isLine && filter == FilterChoicesC::PF_Line) || (isArea && filter == FilterChoicesC::PF_Area);
    if (id.IsEmpty() && isInForce)
        changed.SetPointFilter(FilterChoicesC::PF_None);
}

}  // namespace FWK
