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
    /** Those of lines, or of areas. */
    DMFeatureFilterSettingC& GetFeatureFilterSettings(bool areas)
    {
        return areas ? static_cast<DMFeatureFilterSettingC&>(m_oAreas) : m_oLines;
    }

    /** Into the job, and as what new jobs begin with. */
    void Store();

private:
    ODM::DbDatabaseC* m_poDatabase;
    DMPointFilterSettingC m_oPoints;
    DMLineFilterSettingC m_oLines;
    DMAreaFilterSettingC m_oAreas;
};

/** The user says how the lists are filtered and sorted. It closes with 1 when the job has changed. */
class DMFilterControllerC : public GUI::TabbedControllerC {
public:
    /**
     * Without a job, that of measurements. The setting of a caller takes the place of the job's one for
     * points; the choice goes there, and the job stays as it is. It has fewer orders.
     */
    explicit DMFilterControllerC(ODM::DbDatabaseC* job = nullptr, int pages = DMSettingsC::PV_All,
                                 DMPointFilterSettingC* ownPoints = nullptr);

    DMFilterModelC* GetModel() const { return static_cast<DMFilterModelC*>(ControllerC::GetModel()); }
    /** It is opened above the lists, and begins with this page; a bit of PageViewT. */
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
