#include "Points/FWK_FeatureVertices.h"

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
    ODM::DbTechnicalPointRefC last;
    for (auto next = points.find(point); next != points.end(); next = points.find(point)) {
        last = next->second;
        if (last.IsNull() || last.GetUniqueId() == point)
            break;
        point = last.GetUniqueId();
    }
    return last;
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

/** Runs through those that stand in the place of its points, and past points without a successor. A point
 * whose successor has no place in the shape stays as long as it is there. */
void FollowPoints(FeatureCornersC& corners, const SuccessorsT& points)
{
    for (int place = corners.GetCount() - 1; place >= 0; --place) {
        const unsigned long former = corners.GetShape().GetPoint(place);
        if (!points.contains(former))
            continue;
        const auto successor = SuccessorOf(points, former);
        if (!successor.IsNull() && corners.MoveTo(successor, place)) {
            if (successor.GetUniqueId() == former)
                continue;
            if (corners.StandsTwice(place))
                corners.JoinWithNext(place);
        } else if (successor.IsNull() || corners.PointAt(place).IsNull()) {
            corners.TakeOut(place);
        }
    }
}

/** The measurement had the id until now: a corner to which it alone had come goes with it, and where it came
 * with others it gets one of its own. meanwhile: those that had the id and were stored while the line or area
 * was open, in that order. False when nothing changes. */
bool Separate(FeatureCornersC& corners, const ODM::DbTechnicalPointRefC& left, const StringC& id,
              const std::vector<unsigned long>& meanwhile, const ODM::DbDatabaseC* job)
{
    const unsigned long own = left.GetUniqueId();
    const auto isOnLeft = [&](int place) { return corners.GetShape().GetPoint(place) == own; };
    const int last = corners.GetCount() - 1;
    const bool isForgotten = last >= 0 && corners.MeasuredAt(last).empty();
    corners.Recall(own, id, meanwhile);

    const auto now = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(left), job);
    const auto former = DBCommonFunctionsC::GetMain(id, job);
    const PointsOfIdC all(id, job);
    std::set<unsigned long> others{SOMEONE};
    for (const auto& other : all.GetAll())
        others.insert(other.GetUniqueId());
    const auto stays = [&](unsigned long one) { return !former.IsNull() && others.contains(one); };
    // Where nobody has taken notes, the measurement on which a corner stands came to it.
    const auto noteMeasurement = [&](int place) {
        const auto point = corners.PointAt(place);
        auto& measured = corners.MeasuredAt(place);
        if (measured.empty() && point.Ptr() && point->GetCoordinateClass() == SDI::PositionC::CLASS_MEASURED)
            measured = {point.GetUniqueId()};
    };
    // What came to the last corner again did not change the line: its time tells nothing.
    if (isForgotten && corners.MeasuredAt(last) == std::set{own} && last > 0 &&
        corners.IdAt(last - 1) == DBCommonFunctionsC::GetPointId(left))
        for (const auto& other : all.GetAll(SDI::PositionC::CLASS_MEASURED))
            if (other.GetUniqueId() > own)
                corners.MeasuredAt(last).insert(other.GetUniqueId());
    // A corner to which three measurements came, and the second one leaves, becomes three: the line runs to
    // the former point, to that of the left one, and back.
    bool isChanged = false;
    for (int place = last; place >= 0; --place) {
        const std::set<unsigned long> measured = corners.MeasuredAt(place);
        const auto mine = measured.find(own);
        if (mine == measured.end()) {
            // What was put in by hand stays where it was seen.
            if (isOnLeft(place) && std::ranges::any_of(measured, stays))
                isChanged |= corners.MoveTo(former, place);
            continue;
        }
        const std::set<unsigned long> before(measured.begin(), mine), after(std::next(mine), measured.end());
        const bool isFirst = std::ranges::none_of(before, stays);
        if (!corners.MoveTo(isFirst ? now : former, place))
            continue;
        isChanged = true;
        int end = place;
        corners.MeasuredAt(place) = isFirst ? std::set{own} : before;
        if (!isFirst && corners.Insert(end + 1, now, left))
            corners.MeasuredAt(++end) = {own};
        if (std::ranges::any_of(after, stays) && corners.Insert(end + 1, former, former))
            corners.MeasuredAt(++end) = after;
        const int first = place;
        for (int next = std::min(end + 1, corners.GetCount() - 1); next >= std::max(first, 1); --next) {
            if (corners.IdAt(next) != corners.IdAt(next - 1))
                continue;
            noteMeasurement(next - 1);
            noteMeasurement(next);
            corners.JoinWithNext(next - 1);
            // The corner before has taken this one in, and keeps what came to both.
            place = std::min(place, next - 1);
        }
    }
    corners.Bend(LWF_None);
    return isChanged;
}

/** The corners to which the measurement alone had come, or the last one of several; meanwhile as above. False
 * when nothing changes. */
bool DeleteCorners(FeatureCornersC& corners, const ODM::DbTechnicalPointRefC& measurement,
                   const std::vector<unsigned long>& meanwhile, const ODM::DbDatabaseC* job)
{
    corners.Recall(measurement.GetUniqueId(), DBCommonFunctionsC::GetPointId(measurement), meanwhile);
    const auto hasItsMark = [&](unsigned long other) {
        const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(other);
        return MarkOf(point) == MarkOf(measurement);
    };
    bool isChanged = false;
    for (int place = corners.GetCount() - 1; place >= 0; --place) {
        auto& measured = corners.MeasuredAt(place);
        if (!measured.erase(measurement.GetUniqueId()))
            continue;
        isChanged = true;
        // What it alone began or ended at the last corner goes with it, too.
        if (measured.empty())
            corners.TakeOut(place);
        else if (place == corners.GetCount() - 1 && std::ranges::none_of(measured, hasItsMark) &&
                 corners.Insert(place + 1, measurement, measurement))
            corners.TakeOut(place + 1);
    }
    return isChanged;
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
        FeatureCornersC points(*feature, job);
        if (work(*feature, points))
            points.StoreIn(*feature);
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
        [&](const ODM::DbFeatureC& feature, FeatureCornersC& corners) {
            std::vector<unsigned long> meanwhile;
            for (const auto& one : points)
                if (one->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
                    feature.GetCreationTime() <= one->GetTimeStamp() &&
                    one->GetTimeStamp() <= feature.GetModificationTime())
                    meanwhile.push_back(one.GetUniqueId());
            return work(corners, meanwhile);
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
        [&](const ODM::DbFeatureC&, FeatureCornersC& corners) {
            FollowPoints(corners, points);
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
    ChangeFeaturesOf(all, job, [&](FeatureCornersC& corners, const auto& meanwhile) {
        return Separate(corners, point, formerId, meanwhile, job);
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
    ChangeFeaturesOf(all, job, [&](FeatureCornersC& corners, const auto& meanwhile) {
        return DeleteCorners(corners, slip, meanwhile, job);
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
