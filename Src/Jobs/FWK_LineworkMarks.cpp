#include "Jobs/FWK_LineworkMarks.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Settings/FWK_CodingSettings.h"

#include "UTL_Log.h"

namespace FWK {

namespace {

struct MarkT {
    LineworkFlagT stored;
    const StringC& (ConfigCodingModelC::*text)() const;
};

using CodingT = ConfigCodingModelC;

/** By LineworkFlagT, from LWF_BeginLine on. */
constexpr MarkT MARKS[] = {
    {LWF_BeginLine, &CodingT::GetBeginLineFlag},
    {LWF_ThreePointCurve, &CodingT::Get3ptCurveFlag},
    {LWF_ReopenLastLine, &CodingT::GetReOpenLastLineFlag},
    {LWF_ReopenLastLine, &CodingT::GetReOpenLastLineFlag},
    {LWF_EndLine, &CodingT::GetEndLineFlag},
    {LWF_Continue, &CodingT::GetContLineAreaFlag},
    {LWF_BeginSpline, &CodingT::GetSplineFlag},
    {LWF_EndSpline, &CodingT::GetEndSplineFlag},
    {LWF_ContinueSpline, &CodingT::GetContSplineFlag},
    {LWF_BeginArea, &CodingT::GetBeginAreaFlag},
    {LWF_ReopenLastArea, &CodingT::GetReOpenLastAreaFlag},
    {LWF_ReopenLastArea, &CodingT::GetReOpenLastAreaFlag},
    {LWF_CloseArea, &CodingT::GetCloseAreaFlag},
};

}  // namespace

void MarkPoint(const ODM::DbTechnicalPointRefC& point, LineworkFlagT flag)
{
    if (!point.Ptr() || flag < LWF_BeginLine || flag > LWF_CloseArea)
        return;
    const MarkT& mark = MARKS[flag - LWF_BeginLine];
    const StringC text = (CodingSettings().*mark.text)();
    LineworkFlagAccessorC stored(point->GetGenericResult());
    if (stored.GetLineworkFlagEnum() != mark.stored || stored.GetLineworkFlagString() != text) {
        stored.SetLineworkFlagString(text);
        stored.SetLineworkFlagEnum(mark.stored);
    }
}

LineworkFlagT MarkOf(const ODM::DbTechnicalPointRefC& point)
{
    return point.Ptr() ? LineworkFlagAccessorC(point->PeekGenericResult()).GetLineworkFlagEnum() : LWF_None;
}

bool IsSplineOpen(const ODM::DbFeatureRefC& feature)
{
    const ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    const auto mark =
        job && !feature.IsNull() ? MarkOf(LinesAreasManagerC::GetLastPoint(feature, job)) : LWF_None;
    if (mark != LWF_ContinueSpline)
        return mark == LWF_BeginSpline;
    // With the point that began it the spline may have gone.
    const auto geometry = feature->GetGeometry();
    const auto* const shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    const int closing = shape && shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
    const auto* const last = shape ? shape->GetSegment(shape->GetSegmentCount() - 1 - closing) : nullptr;
    return last && last->GetGeometryType() == GMP::GeometryBaseC::GT_MULTIPOINT_CURVE;
}

}  // namespace FWK
