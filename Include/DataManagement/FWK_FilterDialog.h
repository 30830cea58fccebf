#pragma once

#include "Points/FWK_DMSettings.h"

#include "Jobs/FWK_JobHelper.h"

#include "GUI_Model.h"
#include "GUI_TabbedDialog.h"

namespace FWK {

/** How the lists of a job are to be filtered and sorted. */
class DMFilterModelC : public GUI::ModelC {
public:
    explicit DMFilterModelC(ODM::DbDatabaseC* job);

    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }
    DMPointFilterSettingC& GetPointFilterSettings() { return m_oPoints; }
    /** The settings for areas or, with false, for lines. */
    DMFeatureFilterSettingC& GetFeatureFilterSettings(bool areas)
    {
        return areas ? static_cast<DMFeatureFilterSettingC&>(m_oAreas) : m_oLines;
    }

    /** Stores the settings in the job, and also as those with which new jobs begin. */
    void Store();

private:
    ODM::DbDatabaseC* m_poDatabase;
    DMPointFilterSettingC m_oPoints;
    DMLineFilterSettingC m_oLines;
    DMAreaFilterSettingC m_oAreas;
};

/** The pages on which the user says how the lists are filtered and sorted. They close with 1 when the choice
 * was taken over. */
class DMFilterControllerC : public GUI::TabbedControllerC {
public:
    /** Without a job, the pages are for the measurement job. With ownPoints, they edit that filter of points
     * in place of the job's own, which stays as it is, and offer fewer orders. */
    explicit DMFilterControllerC(ODM::DbDatabaseC* job = nullptr, int pages = DMSettingsC::PV_All,
                                 DMPointFilterSettingC* ownPoints = nullptr);

    DMFilterModelC* GetModel() const { return static_cast<DMFilterModelC*>(ControllerC::GetModel()); }
    /** To call when the pages open above the lists. They begin with the page of this list, a bit of
     * PageViewT, and F1 warns before it sorts a long list. */
    void ShowFirst(DMSettingsC::PageViewT page);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
    void OnF1Pressed() override;

private:
    JobHelperC m_oJob;
    DMPointFilterSettingC* m_poOwnPoints;
    /** In the order of the tabs. */
    std::vector<DMSettingsC::PageViewT> m_vePages;
    bool m_bAboveLists = false;
};

}  // namespace FWK
