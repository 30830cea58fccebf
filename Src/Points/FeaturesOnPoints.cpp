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
void ChangeFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job, const Work& work)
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

/** The measurement had the id until now: a corner to which it alone had come goes with it, and where it came
 * with others it gets one of its own. False when nothing changes. */
bool Separate(FeatureCornersC& corners, const ODM::DbTechnicalPointRefC& left, const StringC& id,
              const ODM::DbDatabaseC* job)
{
    const unsigned long own = left.GetUniqueId();
    const auto now = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(left), job);
    const auto former = DBCommonFunctionsC::GetMain(id, job);
    const PointsOfIdC all(id, job);
    std::set<unsigned long> others{FeatureShapeC::SOMEONE};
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
    // A corner to which three measurements came, and the second one leaves, becomes three: the line runs to
    // the former point, to that of the left one, and back.
    bool isChanged = false;
    for (int place = corners.GetCount() - 1; place >= 0; --place) {
        const std::set<unsigned long> measured = corners.MeasuredAt(place);
        const auto mine = measured.find(own);
        if (mine == measured.end()) {
            // What was put in by hand stays where it was seen.
            if (corners.GetPoint(place) == own && std::ranges::any_of(measured, stays))
                isChanged |= corners.MoveTo(VertexOf(former), place);
            continue;
        }
        const std::set<unsigned long> before(measured.begin(), mine), after(std::next(mine), measured.end());
        const bool isFirst = std::ranges::none_of(before, stays);
        if (!corners.MoveTo(VertexOf(isFirst ? now : former), place))
            continue;
        isChanged = true;
        int end = place;
        corners.MeasuredAt(place) = isFirst ? std::set{own} : before;
        if (!isFirst && corners.Insert(end + 1, VertexOf(now), MarkOf(left)))
            corners.MeasuredAt(++end) = {own};
        if (std::ranges::any_of(after, stays) && corners.Insert(end + 1, VertexOf(former), MarkOf(former)))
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
    SuccessorsT all{{point.GetUniqueId(), point}};
    const PointsOfIdC others(formerId, job);
    for (const auto& other : others.GetAll())
        all[other.GetUniqueId()] = other;
    ChangeFeatures(all, job, [&](const ODM::DbFeatureC& feature, FeatureCornersC& corners) {
        corners.Recall(feature, all, point);
        return Separate(corners, point, formerId, job);
    });
}

void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job)
{
    // Metres. Who aims beside a known point came for that one, and the line runs to it.
    constexpr double BESIDE = 1;
    SuccessorsT all;
    bool isOther = false;
    const PointsOfIdC ofId(DBCommonFunctionsC::GetPointId(slip), job);
    for (const auto& one : ofId.GetAll()) {
        all[one.GetUniqueId()] = one;
        isOther |= one->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
                   one.GetUniqueId() < slip.GetUniqueId() &&
                   !AverageHelperC::IsOnePlace(one->GetPosition(), slip->GetPosition(), job, BESIDE);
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
            // What it alone began or ended at the last corner goes with it, too.
            if (measured.empty())
                corners.TakeOut(place);
            else if (place == corners.GetCount() - 1 && std::ranges::none_of(measured, hasItsMark) &&
                     corners.Insert(place + 1, VertexOf(slip), MarkOf(slip)))
                corners.TakeOut(place + 1);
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
