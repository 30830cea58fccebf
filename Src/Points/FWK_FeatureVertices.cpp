#include "Points/FWK_FeatureVertices.h"

#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_SetupsOnPoints.h"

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

/** A measurement that has come to a line or area. */
struct CornerT {
    unsigned long feature = 0;
    /** Unique ids tell the order of storing. Another job may have the same ones, but not at the same time. */
    unsigned long point = 0;
    double time = 0;
    auto operator<=>(const CornerT&) const = default;
};
std::set<CornerT> s_corners;

CornerT CornerOf(const ODM::DbFeatureC& feature, const ODM::DbTechnicalPointRefC& point)
{
    return {feature.GetUniqueId(), point.GetUniqueId(), point->GetTimeStamp()};
}

/** Of those before the instrument was switched on only times tell it: there may be poles among them. */
bool IsCorner(const ODM::DbFeatureC& feature, const ODM::DbTechnicalPointRefC& point)
{
    const CornerT corner = CornerOf(feature, point);
    const auto first = s_corners.lower_bound({corner.feature});
    if (first != s_corners.end() && first->feature == corner.feature && first->point <= corner.point)
        return s_corners.contains(corner);
    return feature.GetCreationTime() <= corner.time && corner.time <= feature.GetModificationTime();
}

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

FeatureVerticesC::FeatureVerticesC(const GMP::SegmentCollectionC* shape, DMFeatureTypeT type,
                                   ODM::DbDatabaseC* job)
    : m_eType(type), m_poJob(job)
{
    read(shape);
    Reset();
}

void FeatureVerticesC::read(const GMP::SegmentCollectionC* shape)
{
    m_vVertices.clear();
    m_vBends.clear();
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
        if (segment->GetGeometryType() != GeometryT::GT_LINE && last < count())
            m_vBends.push_back({segment->GetGeometryType(), place, last});
        place = last;
    }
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

bool FeatureVerticesC::InsertPoint(const ODM::DbTechnicalPointRefC& point)
{
    const auto shape = MakeShape();
    GMP::Point3DC vertex;
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex) || vertex.IsEmpty() ||
        !DBCommonFunctionsC::ProjectIntoShape(vertex, *shape))
        return false;
    m_spReference = shape->GetSpatialReference();
    m_vChanges.push_back({currentId(), m_iPlace, point});
    const int place = IsEmpty() ? 0 : m_iPlace + 1;
    std::vector<BendT> bends;
    for (const BendT& bend : m_vBends) {
        if (bend.last < place) {
            bends.push_back(bend);
        } else if (bend.first >= place) {
            bends.push_back({bend.type, bend.first + 1, bend.last + 1});
        } else if (bend.type == GeometryT::GT_MULTIPOINT_CURVE) {
            bends.push_back({bend.type, bend.first, place - 1});
            bends.push_back({bend.type, place + 1, bend.last + 1});
        }
    }
    keepBends(bends);
    m_vVertices.insert(m_vVertices.begin() + place, vertex.GetVertex());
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

unsigned long FeatureVerticesC::currentId() const
{
    return count() ? m_vVertices[static_cast<size_t>(m_iPlace)].GetID() : 0;
}

/** Of several vertices with one point, the one that lies next to the former place. */
bool FeatureVerticesC::standOn(unsigned long id, int formerPlace)
{
    int nearest = -1;
    for (int place = 0; place < count(); ++place)
        if (m_vVertices[static_cast<size_t>(place)].GetID() == id &&
            (nearest < 0 || std::abs(place - formerPlace) < std::abs(nearest - formerPlace)))
            nearest = place;
    m_iPlace = nearest < 0 ? std::clamp(formerPlace, 0, std::max(count() - 1, 0)) : nearest;
    return nearest >= 0;
}

void FeatureVerticesC::Follow(const GMP::SegmentCollectionC* shape)
{
    const unsigned long id = currentId();
    const int place = m_iPlace;
    read(shape);
    for (const ChangeT& change : std::exchange(m_vChanges, {})) {
        const bool isThere = standOn(change.id, change.place);
        if (IsStored(change.added))
            InsertPoint(change.added);
        else if (isThere && change.added.IsNull())
            Delete();
    }
    standOn(id, place);
}

void FeatureVerticesC::FollowPoints(const SuccessorsT& points)
{
    for (int place = count() - 1; place >= 0; --place) {
        const unsigned long former = m_vVertices[static_cast<size_t>(place)].GetID();
        if (!points.contains(former))
            continue;
        const auto successor = SuccessorOf(points, former);
        const bool isLeft = !successor.IsNull() && moveTo(successor, place)
                                ? successor.GetUniqueId() != former && standsTwice(place)
                                : successor.IsNull() || pointAt(place).IsNull();
        if (isLeft) {
            m_iPlace = place;
            Delete();
        }
    }
}

bool FeatureVerticesC::Separate(const ODM::DbTechnicalPointRefC& left, const StringC& id,
                                const std::vector<ODM::DbTechnicalPointRefC>& corners, bool mayAdd)
{
    const auto had = [&](const ODM::DbTechnicalPointRefC& point) {
        return point == left || DBCommonFunctionsC::GetPointId(point) == id;
    };
    const auto former = DBCommonFunctionsC::GetMain(id, m_poJob);
    const auto now = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(left), m_poJob);
    const auto own = std::ranges::find(corners, left);
    bool isChanged = false;
    // What was put in by hand stays where it was seen.
    if (std::ranges::any_of(corners, [&](const auto& one) { return one != left && had(one); }))
        for (int place = 0; place < count(); ++place)
            if (m_vVertices[static_cast<size_t>(place)].GetID() == left.GetUniqueId())
                isChanged |= moveTo(former, place);
    if (own == corners.end())
        return isChanged;
    const bool isFirst = own == corners.begin() || !had(*std::prev(own));
    const bool isLast = std::next(own) == corners.end() || !had(*std::next(own));
    if (!mayAdd && !(isFirst && isLast))
        return isChanged;
    // Those that follow each other under one id stand there once.
    int visits = 0;
    for (auto one = corners.begin(); one != own; ++one)
        visits += had(*one) && !had(*std::next(one));
    int place = 0;
    while (place < count() && !(had(pointAt(place)) && visits-- == 0))
        ++place;
    if (place == count() || !moveTo(isFirst ? now : former, place))
        return isChanged;
    m_iPlace = place;
    if (!isFirst)
        InsertPoint(now);
    if (!isLast)
        InsertPoint(former);
    for (int next = std::min(m_iPlace + 1, count() - 1); next >= std::max(place, 1); --next)
        if (idAt(next) == idAt(next - 1)) {
            m_iPlace = next;
            Delete();
        }
    return true;
}

bool FeatureVerticesC::Delete()
{
    if (IsEmpty())
        return false;
    m_vChanges.push_back({currentId(), m_iPlace, {}});
    std::vector<BendT> bends;
    for (const BendT& bend : m_vBends)
        if (bend.last < m_iPlace)
            bends.push_back(bend);
        else if (bend.first > m_iPlace)
            bends.push_back({bend.type, bend.first - 1, bend.last - 1});
        else if (bend.type == GeometryT::GT_MULTIPOINT_CURVE)
            bends.push_back({bend.type, bend.first, bend.last - 1});
    keepBends(bends);
    m_vVertices.erase(m_vVertices.begin() + m_iPlace);
    m_iPlace = std::clamp(m_iPlace, 0, std::max(count() - 1, 0));
    return true;
}

void FeatureVerticesC::keepBends(const std::vector<BendT>& bends)
{
    m_vBends.clear();
    std::ranges::copy_if(bends, std::back_inserter(m_vBends),
                         [](const BendT& bend) { return bend.last - bend.first > 1; });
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

/** Calls the work with each line and area of which a vertex passes the test, and stores the shape when the
 * work has changed it. */
template <class Test, class Work>
void ChangeFeatures(ODM::DbDatabaseC* job, const Test& test, const Work& work)
{
    ODM::DbFeatureIteratorC place;
    const ODM::DbFeatureExtentC all(job);
    for (all.SetupIterator(place); place.Not_done(); place.Advance()) {
        const auto feature = place.GetElement();
        const auto geometry = feature->GetGeometry();
        const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
        if (!shape || std::ranges::none_of(shape->vertices(), test))
            continue;
        const bool isArea = shape->GetGeometryType() == GeometryT::GT_AREA;
        const UTL::RefPtrC<FeatureVerticesC> vertices(
            new FeatureVerticesC(shape, isArea ? DMF_Areas : DMF_Lines, job));
        if (work(*feature, *vertices))
            feature->SetGeometry(vertices->MakeShape().get());
    }
}

}  // namespace

void MoveFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job)
{
    if (points.empty())
        return;
    MoveFilterCentre(points, job);
    ChangeFeatures(
        job, [&](const GMP::VertexC& vertex) { return points.contains(vertex.GetID()); },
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
    std::set<unsigned long> ids{point.GetUniqueId()};
    const PointsOfIdC former(formerId, job);
    for (const auto& other : former.GetAll())
        ids.insert(other.GetUniqueId());
    ChangeFeatures(
        job, [&](const GMP::VertexC& vertex) { return ids.contains(vertex.GetID()); },
        [&](const ODM::DbFeatureC& feature, FeatureVerticesC& vertices) {
            std::set<StringC> names{formerId, DBCommonFunctionsC::GetPointId(point)};
            for (bool more = vertices.Reset(); more; more = vertices.Advance())
                names.insert(vertices.GetElementStr());
            std::vector<ODM::DbTechnicalPointRefC> corners;
            for (const StringC& name : names)
                std::ranges::copy_if(PointsOfIdC(name, job).GetAll(), std::back_inserter(corners),
                                     [&](const auto& one) {
                                         return one->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
                                                IsCorner(feature, one);
                                     });
            std::ranges::sort(corners, {}, [](const auto& one) { return one.GetUniqueId(); });
            return vertices.Separate(point, formerId, corners, s_corners.contains(CornerOf(feature, point)));
        });
}

void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature)
{
    s_corners.insert(CornerOf(*feature, point));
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
