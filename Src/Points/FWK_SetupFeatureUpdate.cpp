/*
 * Remembers which lines and areas were open while the setup of the total station was incomplete,
 * so that they can be rebuilt when the setup is updated. The memory is a feature result in the
 * job, tied to the setup by its role name. Opening a line or area marks the open features, and the
 * update later finds them by the same name. Writing and searching both use BuildRoleName, so a
 * change of its format would cut off marks that are already in a job.
 */
#include "Points/FWK_SetupFeatureUpdate.h"

#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Edit.h"

namespace FWK {

namespace {

/** The lines and areas of the setup carry results with this role. */
StringC BuildRoleName(const ODM::DbOptoInstrumentSetupRefC& setup)
{
    // The id is filled up with zeros to ten digits: setup 42 gives _SFU_0000000042.
    return StringC().Format(L"_SFU_%010lu", setup->GetUniqueId());
}

// Results without a feature are left out. A feature with two marks would be returned twice and
// rebuilt twice, which is why MarksOpenFeatures looks for existing marks first.
std::vector<ODM::DbFeatureRefC> FeaturesOf(const ODM::DbOptoInstrumentSetupRefC& setup,
                                           const ODM::DbDatabaseC* job)
{
    std::vector<ODM::DbFeatureRefC> features;
    const ODM::DbFeatureResultRolenameFilterC ofSetup(BuildRoleName(setup));
    ODM::DbFeatureResultIteratorC result;
    ODM::DbFeatureResultExtentC(job).Select(&ofSetup, nullptr, result);
    for (; result.Not_done(); result.Advance())
        if (!result.GetElement()->GetFeature().IsNull())
            features.push_back(result.GetElement()->GetFeature());
    return features;
}

// Lines come first, then areas; when none are open the list is empty.
std::vector<ODM::DbFeatureRefC> OpenFeatures()
{
    auto& manager = *LinesAreasManagerC::Instance();
    std::vector<ODM::DbFeatureRefC> features;
    ODM::DbFeatureRefC feature;
    for (bool more = manager.GetOpenLineFirst(feature); more; more = manager.GetOpenLineNext(feature))
        features.push_back(feature);
    for (bool more = manager.GetOpenAreaFirst(feature); more; more = manager.GetOpenAreaNext(feature))
        features.push_back(feature);
    return features;
}

/** The setup of the total station while it is not complete; else null. */
ODM::DbOptoInstrumentSetupRefC IncompleteSetup()
{
    const auto totalStation = ChildrenCommandC::OfTotalStation();
    // A setup with an unknown backsight counts as incomplete even when no setup session is open.
    // Without a total station the condition is false and the methods after it are not reached.
    const bool isIncomplete = totalStation && (totalStation->HasOpenSetupSession(nullptr) ||
                                               totalStation->GetSystemRamSetupData().GetSetupMethod() ==
                                                   SDI::OptoSetupDataC::SETUP_UNKNOWN_BACKSIGHT);
    return isIncomplete ? totalStation->GetOptoInstrumentSetupRef() : ODM::DbOptoInstrumentSetupRefC();
}

void MarkFeature(const ODM::DbFeatureRefC& feature, const ODM::DbOptoInstrumentSetupRefC& setup,
                 ODM::DbDatabaseC* job)
{
    // Sorted downwards by unique id and without a filter, the first element is the application
    // with the highest id, which is taken as the newest.
    const ODM::DbApplicationSortCriterionC newestFirst(ODM::SO_Descending, ODM::DbApplicationC::SC_UniqueId);
    auto* result = ODM::DbFeatureResultC::CreateFeatureResult(job);
    result->SetFeature(feature);
    result->SetRoleName(BuildRoleName(setup));
    result->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    result->SetApplication(ODM::DbApplicationExtentC(job).SelectElement(nullptr, &newestFirst));
}

}  // namespace

SetupFeatureUpdateHelperC::SetupFeatureUpdateHelperC()
{
    // On other sensors nothing is attached, so no features are marked through this observer.
    if (IsTotalStation()) {
        m_oObserver.Attach(LinesAreasManagerC::Instance()->GetOpenLinesCountSubject());
        m_oObserver.Attach(LinesAreasManagerC::Instance()->GetOpenAreasCountSubject());
    }
}

void SetupFeatureUpdateHelperC::OnOpenLinesAreas(unsigned short, unsigned long event)
{
    // Closing is ignored and marks stay: a line that was closed before the setup is complete is
    // still rebuilt later.
    if (event == LinesAreasManagerC::NC_ON_LINE_OPEN || event == LinesAreasManagerC::NC_ON_AREA_OPEN)
        MarksOpenFeatures();
}

void SetupFeatureUpdateHelperC::MarksOpenFeatures()
{
    // Without an incomplete setup the job is not even opened, and the method ends without writing.
    const auto setup = IncompleteSetup();
    JobHelperC helper;
    auto* job = setup.IsNull() ? nullptr : helper.Open(JobHelperC::JUT_MeasJob);
    if (!job)
        return;
    TransactionManagerC::Write([&] {
        // Each event goes through the whole list of open features. If line A is marked and area B
        // is opened, both are looked at, but only B gets a new mark.
        const auto marked = FeaturesOf(setup, job);
        for (const auto& feature : OpenFeatures())
            if (std::ranges::find(marked, feature) == marked.end())
                MarkFeature(feature, setup, job);
    });
}

void SetupFeatureUpdateHelperC::UpdateFeaturesGeometry(const ODM::DbOptoInstrumentSetupRefC& setup,
                                                       ODM::DbDatabaseC* job)
{
    // The points need their new positions before this runs, since the features are rebuilt here.
    // The list is complete before the first rebuild, so no database iterator is open while
    // features change.
    for (const auto& feature : FeaturesOf(setup, job)) {
        DBCommonFunctionsC::RebuildFeature(feature, job);
        feature->SetModificationTime(GUI::EditTimeCtrlC::GetActualTime());
    }
}

}  // namespace FWK
