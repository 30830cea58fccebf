#include "Points/FeaturesOnPoints.h"

#include "FeatureCorners.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_SetupsOnPoints.h"

#include "ODM/UsedIds.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

/** The last successor: the point that took the place of this one may have been replaced, too. */
ODM::DbTechnicalPointRefC SuccessorOf(const SuccessorsT& points, unsigned long point)
{
    const auto& next = points.at(point);
    const bool isLast = next.IsNull() || next.GetUniqueId() == point || !points.contains(next.GetUniqueId());
    return isLast ? next : SuccessorOf(points, next.GetUniqueId());
}

/** When the centre of the filter by radius is deleted, the filter is switched off: it would hide every
 * point. */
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

/** Calls the work with each line and area that runs through one of the points, and stores the line or area
 * when the work answers that it has changed it. */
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

/** A measurement that got another id, while others keep the former one. */
struct RenamedT {
    ODM::DbTechnicalPointRefC point;
    /** The points that lists show for its new id and for the former one. */
    ODM::DbTechnicalPointRefC now, former;
    /** The points that keep the former id, by unique id. */
    std::set<unsigned long> others = {};
};

/** When only the renamed measurement had come to a corner, the corner moves to its new id. Else the corner is
 * parted in the order of measuring: when the second of three measurements was renamed, the line runs to the
 * former point, to the renamed one, and back. Answers how many corners it is now; 0 when nothing changes. */
int PartCorner(FeatureCornersC& corners, int place, const RenamedT& renamed)
{
    const unsigned long own = renamed.point.GetUniqueId();
    std::set<unsigned long> before, after;
    for (const unsigned long one : corners.MeasuredAt(place))
        if (renamed.others.contains(one))
            (one < own ? before : after).insert(one);
    // The renamed measurement did not bring the corner. But the corner may stand on it, because lists showed
    // it for the former id: then the corner goes to the point that they show now.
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

/** The place of the last corner that the line or area had before the measurement was made; at least the first
 * place given. Corners that nobody knows of stay before the one measured next: the line went on from there.
 * Where none was, it is the last corner that is known to have been there. */
int LastBefore(const std::vector<unsigned long>& firstMeasured, int first, unsigned long measurement)
{
    int last = static_cast<int>(firstMeasured.size()) - 1, next = -1;
    for (; last > first; --last) {
        const unsigned long corner = firstMeasured[static_cast<size_t>(last)];
        if (corner > measurement)
            next = last;
        else if (corner != FeatureShapeC::SOMEONE)
            break;
    }
    return next < 0 ? last : next - 1;
}

/** As PartCorner, for an area, or a line with a corner measured again elsewhere, where the corner keeps its
 * place when it is measured again: when the measurements turn out to be of two points, the one measured later
 * gets a corner behind those that the area had by then. False when the corner stands for one point only. */
bool PartCornerOfArea(const ODM::DbFeatureC& feature, FeatureCornersC& corners, int place,
                      const RenamedT& renamed)
{
    const unsigned long own = renamed.point.GetUniqueId();
    std::set<unsigned long> others;
    std::ranges::set_intersection(corners.MeasuredAt(place), renamed.others,
                                  std::inserter(others, others.end()));
    if (!corners.MeasuredAt(place).contains(own) || others.empty())
        return false;
    const bool isFirst = own < *others.begin();
    const auto& first = isFirst ? renamed.now : renamed.former;
    const auto& later = isFirst ? renamed.former : renamed.now;
    if (!corners.MoveTo(VertexOf(first), place))
        return false;
    std::set<unsigned long> ofLater{own};
    if (isFirst)
        std::swap(ofLater, others);
    corners.MeasuredAt(place) = others;
    if (const int there = corners.PlaceOf(DBCommonFunctionsC::GetPointId(later)); there >= 0) {
        auto& measured = corners.MeasuredAt(there);
        if (measured.empty())
            measured = {FeatureShapeC::SOMEONE};
        measured.merge(ofLater);
        return true;
    }
    const int last = LastBefore(corners.FirstMeasured(feature), place, *ofLater.begin());
    if (corners.Insert(last + 1, VertexOf(later), MarkOf(isFirst ? later : renamed.point)))
        corners.MeasuredAt(last + 1) = ofLater;
    return true;
}

/** A point measured elsewhere than its id says has joined no line or area that did not have it. It gets its
 * corner once its id is corrected. So it does when the other point of the id is deleted or put right, unless
 * the point is a corner already: whoever puts right that of a lawn does not mean the fence that was open. */
void AddMissingCorners(const StringC& pointId, ODM::DbDatabaseC* job, bool isIdCorrected)
{
    StringC joined;
    const PointsOfIdC ofId(pointId, job);
    const auto isHere = [&](unsigned long corner) {
        return std::ranges::count(ofId.GetAll(), corner, &ODM::DbTechnicalPointRefC::GetUniqueId) > 0;
    };
    for (const auto& point : ofId.GetAll()) {
        if (!IsBesideLines(point))
            continue;
        const auto known = KnownBeside(point, job);
        if (known.Ptr() && IsElsewhere(point, known))
            continue;
        const auto features = ODM::DbFeaturePointsC(job).GetAll();
        const auto hasIt = [&](const auto& each) { return std::ranges::any_of(each.points, isHere); };
        if (!isIdCorrected && std::ranges::any_of(features, hasIt))
            break;
        for (const ODM::FeaturePointsC& each : features) {
            const auto feature = ODM::DbFeatureExtentC(job).CreateRefForUniqueId(each.feature);
            if (hasIt(each) || !IsSameCorner(point, *feature))
                continue;
            FeatureCornersC corners(*feature, job);
            const auto firstMeasured = corners.FirstMeasured(*feature);
            const int last = LastBefore(firstMeasured, 0, point.GetUniqueId());
            const auto next = static_cast<size_t>(last) + 1;
            // Nobody knows whether a corner that was never measured belongs before this one or behind it.
            if (next < firstMeasured.size() && firstMeasured[next] == FeatureShapeC::SOMEONE) {
                Tell(StringC().Format(StringC(0, PLACE_IN_LINE_UNKNOWN_TOK), pointId,
                                      feature->GetFeatureId()));
                continue;
            }
            if (corners.Insert(last + 1, VertexOf(DBCommonFunctionsC::GetMain(pointId, job)), MarkOf(point)))
                corners.MeasuredAt(last + 1) = {point.GetUniqueId()};
            corners.StoreIn(*ODM::DbFeatureRefC(feature));
            NoteBesideLines(point, false);
            joined += (joined.IsEmpty() ? L"" : L", ") + feature->GetFeatureId();
        }
    }
    // Behind STORE he has read that the point is not in them.
    if (!isIdCorrected && !joined.IsEmpty())
        Tell(StringC().Format(StringC(0, NOW_IN_TOK), pointId, joined));
}

/** Joins each of the `count` corners from `first` on with neighbours that have the same point id. Answers the
 * place of the first one then. */
int JoinNeighbours(FeatureCornersC& corners, int first, int count)
{
    int joined = first;
    for (int place = std::min(first + count, corners.GetCount() - 1); place >= std::max(first, 1); --place) {
        if (corners.IdAt(place) != corners.IdAt(place - 1))
            continue;
        // Where there are no notes, the corner came with the measurement on which it stands.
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
    // The successor may have been replaced before: now it stands for itself again.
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
                // A corner whose successor has no place in the shape stays as long as its own point exists.
                corners.TakeOut(place);
            }
        }
        return true;
    });
    std::set<StringC> ids;
    for (const auto& [former, successor] : points)
        if (!successor.IsNull())
            ids.insert(DBCommonFunctionsC::GetPointId(successor));
    for (const StringC& id : ids)
        AddMissingCorners(id, job, false);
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
        const bool isOnce =
            feature.GetGeometryType() == GMP::GeometryBaseC::GT_AREA ||
            std::ranges::any_of(all, [&](const auto& each) { return IsSameCorner(each.second, feature); });
        for (int place = corners.GetCount() - 1; place >= 0; --place) {
            if (isOnce && PartCornerOfArea(feature, corners, place, renamed)) {
                isChanged = true;
                continue;
            }
            const int parts = PartCorner(corners, place, renamed);
            if (parts == 0)
                continue;
            isChanged = true;
            // The corner before may have been joined with this one: both need no second look.
            place = JoinNeighbours(corners, place, parts);
        }
        // A curve may have waited for the third corner that it has now.
        corners.Bend(LWF_None);
        return isChanged;
    });
    AddMissingCorners(id, job, true);
    AddMissingCorners(formerId, job, true);
}

void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job)
{
    PointsT all;
    bool isOther = false, isCorrected = false, isAlone = true;
    const StringC id = DBCommonFunctionsC::GetPointId(slip);
    const PointsOfIdC ofId(id, job);
    for (const auto& one : ofId.GetAll()) {
        all[one.GetUniqueId()] = one;
        const auto kind = one->GetCoordinateClass();
        if (kind == SDI::PositionC::CLASS_AVERAGED || one == slip)
            continue;
        // The corner waits at the estimated place of its point until it is measured again.
        if (kind == SDI::PositionC::CLASS_ESTIMATED && !IsElsewhere(slip, one))
            continue;
        // A measurement close beside an earlier one was meant for that point, and is no mistake.
        if (AverageHelperC::IsOnePlace(one->GetPosition(), slip->GetPosition(), job, AverageHelperC::BESIDE))
            isAlone = false;
        else
            (one.GetUniqueId() < slip.GetUniqueId() ? isOther : isCorrected) = true;
    }
    // The later measurement brought a corner of its own. Now it takes the place of the wrong one: the outline
    // of an area runs through each point once. Only a curve or spline may lead back to a point.
    if (isCorrected && isAlone && !isOther)
        ChangeFeatures(all, job, [&](const ODM::DbFeatureC& feature, FeatureCornersC& corners) {
            const int count = corners.GetCount(), first = corners.PlaceOf(id);
            for (int place = count - 1; place > first; --place)
                if (feature.GetGeometryType() == GMP::GeometryBaseC::GT_AREA &&
                    all.contains(corners.GetPoint(place)) && !corners.IsBent(place))
                    corners.TakeOut(place);
            return corners.GetCount() < count;
        });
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
                // The deleted measurement alone began or ended a curve or spline here. It gets a corner of
                // its own for a moment: taking that out undoes the curve or spline, too.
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
