/*
 * Bends the end of a line or area after a point has joined it: the last straight segments are
 * replaced by an arc or taken into a spline. The marks are not in the shape but at the points, so
 * each segment's start is looked up in the job. Both functions go through ChangeShape, which
 * stores the geometry only when a replacement has succeeded.
 */
#include "LineworkCurves.h"

#include "Jobs/FWK_LineworkMarks.h"

#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

namespace {

using GMP::SegmentCollectionC;

/** Those between its points: the one that closes an area does not count. */
int CountSegments(const SegmentCollectionC& shape)
{
    // An area whose shape holds four segments counts three, so the last drawn one has index 2.
    return shape.GetSegmentCount() - (shape.GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? 1 : 0);
}

bool BeginsWith(const GMP::SegmentC& segment, LineworkFlagT mark, const ODM::DbDatabaseC* job)
{
    GMP::Point3DC start;
    return segment.GetFromPoint(start) &&
           MarkOf(DBCommonFunctionsC::GetTechPointRefFromPoint3DC(&start, job)) == mark;
}

/** Lets change work on the shape, and stores it when it answers true. */
template <class Change>
void ChangeShape(const ODM::DbFeatureRefC& feature, const Change& change)
{
    // A null feature, or one whose geometry is no collection of segments, is left alone without a
    // message.
    const auto geometry = feature.Ptr() ? feature->GetGeometry() : GMP::RefCountPtrC<GMP::GeometryC>();
    auto* shape = dynamic_cast<SegmentCollectionC*>(geometry.get());
    if (shape && change(*shape))
        feature->SetGeometry(geometry);
}

bool IsStraight(const GMP::SegmentC* segment)
{
    return segment && segment->GetGeometryType() == GMP::GeometryBaseC::GT_LINE;
}

}  // namespace

void Create3PtCurve(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job)
{
    ChangeShape(feature, [job](SegmentCollectionC& shape) {
        const int last = CountSegments(shape) - 1;
        const auto* first = shape.GetSegment(last - 1);
        const auto* second = shape.GetSegment(last);
        if (last < 1 || !IsStraight(first) || !IsStraight(second) ||
            !BeginsWith(*first, LWF_ThreePointCurve, job))
            return false;
        GMP::Point3DC from;
        GMP::Point3DC mid;
        GMP::Point3DC to;
        const GMP::RefCountPtrC<GMP::CircularArcC> arc(new GMP::CircularArcC);
        // The order matters: the arc is built first, so three points that give none leave both
        // segments in place. With last = 3, segment 3 goes and the arc then replaces segment 2,
        // whose index is still valid.
        return first->GetFromPoint(from) && first->GetToPoint(mid) && second->GetToPoint(to) &&
               arc->Create(from, mid, to) && GMP::SUCCEEDED(shape.RemoveSegment(last)) &&
               GMP::SUCCEEDED(shape.ReplaceSegment(last - 1, GMP::RefCountPtrC<GMP::SegmentC>(arc.get())));
    });
}

void HandleSpline(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job)
{
    ChangeShape(feature, [job](SegmentCollectionC& shape) {
        const int last = CountSegments(shape) - 1;
        const auto* segment = shape.GetSegment(last);
        GMP::Point3DC from;
        GMP::Point3DC to;
        if (last < 0 || !IsStraight(segment) || !segment->GetFromPoint(from) || !segment->GetToPoint(to))
            return false;
        if (BeginsWith(*segment, LWF_BeginSpline, job)) {
            const GMP::RefCountPtrC<GMP::MultipointCurveC> curve(new GMP::MultipointCurveC);
            curve->SetFromPoint(from);
            curve->SetToPoint(to);
            return GMP::SUCCEEDED(shape.ReplaceSegment(last, GMP::RefCountPtrC<GMP::SegmentC>(curve.get())));
        }
        const GMP::RefCountPtrC<GMP::MultipointCurveC> curve(
            dynamic_cast<GMP::MultipointCurveC*>(shape.GetSegment(last - 1)));
        if (!curve || !BeginsWith(*segment, LWF_ContinueSpline, job))
            return false;
        // The old end of the curve, where this segment starts, becomes a point on the way. A curve
        // 1-2 followed by the segment 2-3 becomes one curve from 1 through 2 to 3.
        curve->AddPoints(1, &from);
        curve->SetToPoint(to);
        return GMP::SUCCEEDED(shape.RemoveSegment(last));
    });
}

}  // namespace FWK
