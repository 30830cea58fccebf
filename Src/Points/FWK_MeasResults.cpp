#include "Points/FWK_MeasResults.h"

#include "FeatureCorners.h"
#include "PointStore.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

using AddResultT = LinesAreasManagerC::AddResultT;
using ODM::DbFeatureC;
using ODM::DbJobC;
using SDI::PositionC;

/** Which points a line or area takes, by where they come from: the choice "Takes" on its page. Lines of the
 * first kind take all points but the offset points beside auto points, which would make them run to and
 * fro. The bare numbers are those of programs. */
struct SourcesT {
    DbFeatureC::StoredPointKindT kind;
    std::initializer_list<int> sources;
};
const SourcesT SOURCES[] = {
    {DbFeatureC::SPK_Measured,
     {10, 11, 12, 13, 15, SOURCE_GNSS_SURVEY, SOURCE_GNSS_INSTANTANEOUS, SOURCE_TPS_SURVEY, 110, 130}},
    {DbFeatureC::SPK_AutoPoints, {PositionC::SOURCE_GNSS_AUTO_POINT, PositionC::SOURCE_TPS_AUTO_POINT}},
    {DbFeatureC::SPK_Offset1, {PositionC::SOURCE_GNSS_OFFSET_1, PositionC::SOURCE_TPS_OFFSET_1}},
    {DbFeatureC::SPK_Offset2, {PositionC::SOURCE_GNSS_OFFSET_2, PositionC::SOURCE_TPS_OFFSET_2}},
};

bool CheckPointRequirementsForFeature(const ODM::DbFeatureRefC& feature,
                                      const ODM::DbTechnicalPointRefC& point)
{
    const auto kind = feature->GetStoredPointKind();
    const int source = point->GetPosition().GetCoordinateSourcePos();
    const auto* const row = std::ranges::find_if(SOURCES, [source](const SourcesT& each) {
        return std::ranges::find(each.sources, source) != each.sources.end();
    });
    const auto own = row == std::end(SOURCES) ? DbFeatureC::SPK_All : row->kind;
    return kind == own || (kind == DbFeatureC::SPK_All && own < DbFeatureC::SPK_Offset1);
}

struct OpenOnesT {
    bool (LinesAreasManagerC::*first)(ODM::DbFeatureRefC&);
    bool (LinesAreasManagerC::*next)(ODM::DbFeatureRefC&);
    AddResultT (*add)(const ODM::DbTechnicalPointRefC&, const ODM::DbFeatureRefC&, const ODM::DbDatabaseC*,
                      bool);
};

AddResultT AddPoint(const OpenOnesT& open, const ODM::DbTechnicalPointRefC& point,
                    const ODM::DbDatabaseC* job, bool messages)
{
    auto* manager = LinesAreasManagerC::Instance();
    ODM::DbFeatureRefC feature;
    JobHelperC helper;
    const auto linework = MarkOf(point);
    for (bool more = (manager->*open.first)(feature); more; more = (manager->*open.next)(feature)) {
        if (!job)
            job = helper.Open(JobHelperC::JUT_MeasJob);
        if (!feature.IsInDB() || !point.Ptr() || !CheckPointRequirementsForFeature(feature, point))
            continue;
        const auto last = LinesAreasManagerC::GetLastPoint(feature, job);
        // Lists show one point for all measurements of an id. When it is the last corner already, it gets no
        // second one.
        const StringC id = DBCommonFunctionsC::GetPointId(point);
        const bool isThere = last == point || (!id.IsEmpty() && DBCommonFunctionsC::GetPointId(last) == id);
        // Bend adds the note that some lines lack, such as those of older jobs: whether a curve or spline
        // goes on.
        Bend(*feature, LWF_None, job);
        if (!isThere && !BeginsBend(linework) && IsMeasuredAgain(point, feature, job))
            continue;
        const auto result = isThere ? LinesAreasManagerC::AR_Added : open.add(point, feature, job, messages);
        if (result == LinesAreasManagerC::AR_Failure)
            return result;
        // A point measured again at the same place only checks the corner: the line does not remember it.
        if (result == LinesAreasManagerC::AR_Added &&
            !(isThere && AverageHelperC::IsOnePlace(last->GetPosition(), point->GetPosition(), job)))
            RememberCorner(point, feature, job);
        if (result == LinesAreasManagerC::AR_Added)
            Bend(*feature, linework, job);
        // When several lines refuse the point, the user is told once.
        messages &= result == LinesAreasManagerC::AR_Added;
    }
    return messages ? LinesAreasManagerC::AR_Added : LinesAreasManagerC::AR_NotAdded;
}

}  // namespace

AddResultT MeasResultsC::AddPointToOpenLines(const ODM::DbTechnicalPointRefC& point,
                                             const ODM::DbDatabaseC* job, bool messages)
{
    return AddPoint({&LinesAreasManagerC::GetOpenLineFirst, &LinesAreasManagerC::GetOpenLineNext,
                     &LinesAreasManagerC::AddPointToLine},
                    point, job, messages);
}

AddResultT MeasResultsC::AddPointToOpenAreas(const ODM::DbTechnicalPointRefC& point,
                                             const ODM::DbDatabaseC* job, bool messages)
{
    return AddPoint({&LinesAreasManagerC::GetOpenAreaFirst, &LinesAreasManagerC::GetOpenAreaNext,
                     &LinesAreasManagerC::AddPointToArea},
                    point, job, messages);
}

bool MeasResultsC::Store()
{
    m_bTakenBack = false;
    // When a program refuses this point, the members set below stay those of the point stored before.
    if (!GetModel() || (m_bLockCheck && !RunValidations()))
        return false;
    m_bStoreBusy = m_bOutOfLimit = m_bAveragingChanged = false;
    return PointStoreC(*this).Store();
}

void MeasResultsC::ShowLine() const { LineAreaSelectionC(*GetModel(), false).Show(); }

void MeasResultsC::TellOfArea() const { LineAreaSelectionC(*GetModel(), false).TellOfArea(); }

void MeasResultsC::SetApplication(const ODM::DbApplicationRefC& application)
{
    m_oApplication = application;
    if (m_spAverage) {
        m_eAveraging = DbJobC::AM_None;
        m_bOutOfLimit = m_bAveragingChanged = false;
    }
}

void MeasResultsC::SetPointAveragingAllowed(bool allowed)
{
    JobHelperC helper;
    if (!allowed) {
        m_spAverage.reset();
        m_eAveraging = DbJobC::AM_None;
    } else if (auto* job = helper.Open(JobHelperC::JUT_MeasJob)) {
        if (!m_spAverage)
            m_spAverage = std::make_shared<AverageHelperC>();
        m_spAverage->SetDatabase(job);
    }
}

void MeasResultsC::SetPointAveragingState(AveragingStateT state)
{
    m_bAveragingChanged |= state != m_eAveraging;
    m_eAveraging = state;
}

void MeasResultsC::average(bool isFurther)
{
    bool averaged = false;
    if (isFurther && m_spAverage) {
        m_spAverage->SetPointId(GetModel()->GetPointId());
        m_spAverage->SetRefTP(m_oPoint);
        averaged = m_spAverage->CalculateAverage(m_bOutOfLimit);
    }
    const unsigned char datum = averaged ? m_spAverage->GetDatumForAveraging() : 0;
    const bool isOtherDatum = (datum == AverageHelperC::DATUM_WGS84_ONLY && GetSensorType() != GUI::SP_GPS) ||
                              (datum == AverageHelperC::DATUM_LOCAL_ONLY && GetSensorType() != GUI::SP_TPS);
    SetPointAveragingState(averaged && !isOtherDatum ? m_spAverage->GetAverageMode() : DbJobC::AM_None);
}

bool MeasResultsC::ShowPointStoreMessage()
{
    auto* page = GUI::DesktopC::Instance()->GetCurrentPage();
    const bool hasMore =
        m_spAverage &&
        (m_eAveraging == DbJobC::AM_AbsoluteDifferences ||
         (m_eAveraging == DbJobC::AM_Limits && (m_bOutOfLimit || m_spAverage->GetNumOfPoints(true) >= 2)));
    if (!page || hasMore)
        return false;
    page->ShowMsgStr(StringC().Format(StringC(0, POINT_STORED_TOK), GetModel()->GetPointId()));
    return true;
}

}  // namespace FWK
