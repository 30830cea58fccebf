#include "Points/FeaturesOnPoints.h"

#include "FeatureCorners.h"

#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_SetupsOnPoints.h"

#include "ODM/UsedIds.h"

namespace FWK {

namespace {

/** In the end: who took the place of a point may have got a successor, too. */
ODM::DbTechnicalPointRefC SuccessorOf(const SuccessorsT& points, unsigned long point)
{
    const auto& next = points.at(point);
    const bool isLast = next.IsNull() || next.GetUniqueId() == point || !points.contains(next.GetUniqueId());
    return isLast ? next : SuccessorOf(points, next.GetUniqueId());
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

/** Calls the work with each line and area through one of the points, and stores it when the work has changed
 * it. */
template <class Work>
void ChangeFeatures(const PointsT& points, ODM::DbDatabaseC* job, const Work& work)
{
    const ODM::DbFeatureExtentC features(job);
    for (const auto& [id, corners] : ODM::DbFeaturePointsC(job).GetAll()) {
        if (std::ranges::none_of(corners, [&](unsigned long corner) { return points.contains(corner); }))
            continue;
        const auto feature = features.CreateRefForUniqueId(id);
        FeatureCornersC changed(*feature, job);
        if (work(*feature, changed))
            changed.StoreIn(*feature);
    }
}

/** A measurement that has left the others of its former id. */
struct RenamedT {
    ODM::DbTechnicalPointRefC point;
    /** What lists show for its id, and for the former one. */
    ODM::DbTechnicalPointRefC now, former;
    /** Who still has the former id. */
    std::set<unsigned long> others = {};
};

/** A corner to which it alone had come goes with it. One to which three measurements came, and the second one
 * leaves, becomes three: the line runs to the former point, to that of the renamed one, and back. Answers how
 * many it has become; none when it stays as it is. */
int PartCorner(FeatureCornersC& corners, int place, const RenamedT& renamed)
{
    const unsigned long own = renamed.point.GetUniqueId();
    std::set<unsigned long> before, after;
    for (const unsigned long one : corners.MeasuredAt(place))
        if (renamed.others.contains(one))
            (one < own ? before : after).insert(one);
    // What was put in by hand stays where it was seen.
    if (!corners.MeasuredAt(place).contains(own)) {
        const bool isSeen = corners.GetPoint(place) == own && !(before.empty() && after.empty());
        return isSeen && corners.MoveTo(VertexOf(renamed.former), place) ? 1 : 0;
    }
    if (!corners.MoveTo(VertexOf(before.empty() ? renamed.now : renamed.former), place))
        return 0;
    int last = place;
    corners.MeasuredAt(last) = before.empty() ? std::set{own} : before;
    if (!before.empty() && corners.Insert(last + 1, VertexOf(renamed.now), MarkOf(renamed.point)))
        corners.MeasuredAt(++last) = {own};
    if (!after.empty() && corners.Insert(last + 1, VertexOf(renamed.former), MarkOf(renamed.former)))
        corners.MeasuredAt(++last) = after;
    return last + 1 - place;
}

/** Each of so many corners, from the first one on, with those beside it that have its id. Answers where the
 * first one stands then. */
int JoinNeighbours(FeatureCornersC& corners, int first, int count)
{
    int joined = first;
    for (int place = std::min(first + count, corners.GetCount() - 1); place >= std::max(first, 1); --place) {
        if (corners.IdAt(place) != corners.IdAt(place - 1))
            continue;
        // Where nobody has taken notes, the measurement on which a corner stands came to it.
        for (const int each : {place - 1, place}) {
            const auto point = corners.PointAt(each);
            if (corners.MeasuredAt(each).empty() && point.Ptr() &&
                point->GetCoordinateClass() == SDI::PositionC::CLASS_MEASURED)
                corners.MeasuredAt(each) = {point.GetUniqueId()};
        }
        corners.JoinWithNext(place - 1);
        joined = std::min(joined, place - 1);
    }
    return joined;
}

}  // namespace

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

void MoveFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job)
{
    if (points.empty())
        return;
    MoveFilterCentre(points, job);
    ChangeFeatures(points, job, [&](const ODM::DbFeatureC&, FeatureCornersC& corners) {
        for (int place = corners.GetCount() - 1; place >= 0; --place) {
            const unsigned long former = corners.GetPoint(place);
            if (!points.contains(former))
                continue;
            const auto successor = SuccessorOf(points, former);
            if (corners.MoveTo(VertexOf(successor), place)) {
                if (successor.GetUniqueId() != former)
                    corners.JoinTwins(place);
            } else if (successor.IsNull() || corners.PointAt(place).IsNull()) {
                // One whose successor has no place in the shape stays as long as it is there.
                corners.TakeOut(place);
            }
        }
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
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    RenamedT renamed{point, DBCommonFunctionsC::GetMain(id, job), DBCommonFunctionsC::GetMain(formerId, job)};
    PointsT all{{point.GetUniqueId(), point}};
    const PointsOfIdC others(formerId, job);
    for (const auto& other : others.GetAll()) {
        all[other.GetUniqueId()] = other;
        renamed.others.insert({FeatureShapeC::SOMEONE, other.GetUniqueId()});
    }
    ChangeFeatures(all, job, [&](const ODM::DbFeatureC& feature, FeatureCornersC& corners) {
        corners.Recall(feature, all, point);
        bool isChanged = false;
        for (int place = corners.GetCount() - 1; place >= 0; --place) {
            const int parts = PartCorner(corners, place, renamed);
            if (parts == 0)
                continue;
            isChanged = true;
            // The corner before may have taken this one in, and keeps what came to both.
            place = JoinNeighbours(corners, place, parts);
        }
        // A curve may have waited for the third corner that it has now.
        corners.Bend(LWF_None);
        return isChanged;
    });
}

void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job)
{
    PointsT all;
    bool isOther = false;
    const PointsOfIdC ofId(DBCommonFunctionsC::GetPointId(slip), job);
    for (const auto& one : ofId.GetAll()) {
        all[one.GetUniqueId()] = one;
        // Who aims beside a known point came for that one, and the line runs to it.
        isOther |=
            one->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
            one.GetUniqueId() < slip.GetUniqueId() &&
            !AverageHelperC::IsOnePlace(one->GetPosition(), slip->GetPosition(), job, AverageHelperC::BESIDE);
    }
    if (!isOther)
        return;
    const auto hasItsMark = [&](unsigned long other) {
        return MarkOf(ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(other)) == MarkOf(slip);
    };
    ChangeFeatures(all, job, [&](const ODM::DbFeatureC& feature, FeatureCornersC& corners) {
        corners.Recall(feature, all, slip);
        bool isChanged = false;
        for (int place = corners.GetCount() - 1; place >= 0; --place) {
            auto& measured = corners.MeasuredAt(place);
            if (!measured.erase(slip.GetUniqueId()))
                continue;
            isChanged = true;
            if (measured.empty()) {
                corners.TakeOut(place);
            } else if (place == corners.GetCount() - 1 && std::ranges::none_of(measured, hasItsMark) &&
                       corners.Insert(place + 1, VertexOf(slip), MarkOf(slip))) {
                // A corner of its own takes along what it alone began or ended there.
                corners.TakeOut(place + 1);
            }
        }
        return isChanged;
    });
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
