/*
 * Recomputes the averaged point of one point id from its measurements and stores it in the job.
 * UpdateAverage drives the steps: it hands the job's limits and weighting to a manager, fills
 * m_oList, sees to it that an entry can take part, and has the mean calculated. The steps share
 * m_oList, so it must be built first.
 */
#include "Survey/FWK_AverageHelper.h"

#include "Coding/FWK_TapsetsCodeBlock.h"
#include "Jobs/FWK_AverageAccessor.h"
#include "Jobs/FWK_DBCommonFunctions.h"

#include "GUI_Edit.h"

namespace FWK {

namespace {

using ODM::DbJobC;
using ODM::DbTechnicalPointC;
using SDI::PositionC;

constexpr unsigned char DATUM_WGS84_ONLY = 1;
constexpr unsigned char DATUM_LOCAL_ONLY = 2;

// A job without the attachment counts as weighted; fixed weights need an attachment that says so.
bool AreWeighted(const ODM::DbDatabaseC* job)
{
    const auto attachment = TapsetBlockCollectionC::SearchJobAttachmentRef(job, AverageAccessorC::NAME);
    return attachment.IsNull() || AverageAccessorC(*attachment->GetGenericResult()).IsWeightingUsed();
}

}  // namespace

ODM::DbTechnicalPointRefC AverageHelperC::pointOf(PositionC::CoordinateClassEnumT coordinateClass) const
{
    return DBCommonFunctionsC::CheckIfTechPointExistsRef(
        m_sPointId, DBCommonFunctionsC::MapCC2CCF(coordinateClass), m_poJob, false);
}

void AverageHelperC::readSettings(ODM::DbAverageManagerC& manager) const
{
    const DbJobC& job = *m_poJob->GetJobObject();
    if (job.GetAveragingMode() == DbJobC::AM_AbsoluteDifferences) {
        // The limits for easting and northing become one horizontal limit, their diagonal: 0.03
        // and 0.04 give 0.05.
        manager.SetAvgLimitHorDist(std::hypot(job.GetAbsDiffLimitEasting(), job.GetAbsDiffLimitNorthing()));
        manager.SetAvgLimitVertDist(job.GetAbsDiffLimitHeight());
    } else {
        manager.SetAvgLimitHorDist(job.GetAvgLimitPos());
        manager.SetAvgLimitVertDist(job.GetAvgLimitHgt());
    }
    manager.SetUseFixedWeights(!AreWeighted(m_poJob));
}

void AverageHelperC::buildList(ODM::DbAverageManagerC& manager, const ODM::DbTechnicalPointRefC& example)
{
    const unsigned char datum = m_poJob->GetJobObject()->GetDatumForAveraging();
    // The middle value is 1 for local only and 0 for WGS84 only. With another setting a null
    // pointer is passed instead of the filter.
    const ODM::DbTechPointCoordinateSystemFilterC ofDatum({0, datum == DATUM_LOCAL_ONLY, 0}, true, false,
                                                          true);
    const bool isOneDatum = datum == DATUM_WGS84_ONLY || datum == DATUM_LOCAL_ONLY;
    manager.BuildAvrgPointList(m_poJob, example, m_oList, true, isOneDatum ? &ofDatum : nullptr, true);
}

// Changes something only when all entries are flagged AS_Never: the first one without that flag
// ends the search. The list must not be empty, or best stays null; UpdateAverage has checked the
// count before.
void AverageHelperC::letBestTakePart(ODM::DbAverageManagerC& manager)
{
    ODM::DbAveragePointListEntryC* best = nullptr;
    float bestQuality = 0;
    for (auto* entry = m_oList.GetFirstEntry(); entry; entry = m_oList.GetNextEntry()) {
        if (!(entry->GetTempAveragingStatus() & DbTechnicalPointC::AS_Never)) {
            return;
        }
        const PositionC position = entry->GetTechnicalPoint()->GetPosition();
        float quality = std::numeric_limits<float>::max();
        position.CalculateCQ(position.GetNumOfDimensions(), quality);
        // The smaller value wins, and on a tie the earlier entry stays.
        if (!best || quality < bestQuality) {
            best = entry;
            bestQuality = quality;
        }
    }
    best->SetTempAveragingStatus(0);
    manager.TransferTempStatusToTechPoints(m_oList);
}

void AverageHelperC::storeMean(const PositionC& mean, const ODM::DbTechnicalPointRefC& example) const
{
    auto average = pointOf(PositionC::CLASS_AVERAGED);
    // Only a new point gets an abstract point and a time stamp here; an existing one just gets the
    // new position.
    if (average.IsNull()) {
        average = DbTechnicalPointC::CreateTechnicalPoint(m_poJob);
        average->SetAbstractPoint(example->GetAbstractPoint());
        average->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    }
    PositionC position = mean;
    position.SetCoordinateClass(PositionC::CLASS_AVERAGED);
    average->SetPosition(position);
}

bool AverageHelperC::UpdateAverage()
{
    if (!m_poJob || m_sPointId.IsEmpty()) {
        return false;
    }
    const auto example = pointOf(PositionC::CLASS_MEASURED);
    const CVT::ActiveCoordSysC converter;
    ODM::DbAverageManagerC manager;
    manager.SetConverter(&converter);
    readSettings(manager);
    buildList(manager, example);
    // One measurement makes no mean, so an average from earlier must go. This counts as success,
    // too.
    if (m_oList.GetCount() < 2) {
        pointOf(PositionC::CLASS_AVERAGED).DeleteObject();
        return true;
    }
    letBestTakePart(manager);
    manager.AutoDetermineTargetCRS(m_oList);
    manager.HomogenizeAvrgPointList(m_oList);
    PositionC mean;
    if (manager.CalculateAveragePosition(m_oList, mean)) {
        storeMean(mean, example);
    }
    return true;
}

}  // namespace FWK
