#pragma once

#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_JobHelper.h"
#include "Programs/FWK_AppConfig.h"

#include "GUI_Desktop.h"

#include <optional>

namespace FWK {

class BeginPanelDialogC;
class CrdSysManagementControllerC;
class DatabaseListIteratorC;

/**
 * The first screen of an application that measures: the user chooses the jobs and settings for the work. An
 * application derives its controller, gives it a BeginPanelDialogBaseC as active dialog, and in OnF1Pressed
 * calls the base and then Activate; when that answers true it closes the panel and measures.
 */
class BeginPanelControllerC : public GUI::ControllerC {
public:
    /** Lines that a begin panel may have. ModifyConfig chooses them, before the dialog is made. */
    enum ConfigItemT : unsigned long { CI_StakeoutJob = 2, CI_DtmJob = 8, CI_MeasJob = 16 };

    /** Sub-controllers. */
    enum IdT : long { ID_ConfigPanelController = 1, ID_CoordSystems = 2, ID_DataManagement = 604 };

    explicit BeginPanelControllerC(GUI::ApplicationC* application = nullptr) : ControllerC(application) {}
    explicit BeginPanelControllerC(GUI::ControllerC* parent) : ControllerC(parent) {}

    void ModifyConfig(unsigned long add, unsigned long remove) { m_ulItems = (m_ulItems | add) & ~remove; }
    unsigned long GetConfig() const { return m_ulItems; }

    /** The settings of the application, which F2 opens. The panel owns the controller. */
    bool AddConfigPanelController(AppConfigControllerC* controller);
    /** Whether the application works with a terrain model, as its settings say. */
    bool IsDtmJobUsed() const;

    /** Names of the jobs that the application worked on; they are proposed again. */
    UTL_FIELD(StringC, StakeoutJobLastUsed, {})
    UTL_FIELD(StringC, DtmJobLastUsed, {})
    /** Number of the line that has the focus next. */
    void SetStartFocus(long line);

    /** The chosen jobs; null without such a line. */
    ODM::DbDatabaseInfoC* GetMeasJobInfo() const;
    ODM::DbDatabaseInfoC* GetStakeoutJobInfo() const;

    /** True while a begin panel is open. */
    static bool IsBeginPanelActive() { return ActiveC::IsLocked(); }

    void OnInitController() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    void OnActiveControllerClosed(long id, long code) override;

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF5Pressed() override;
    void OnF6Pressed() override;

protected:
    /** Puts all that was chosen into force. False when something was refused; the user knows why. */
    bool Activate();

private:
    friend class BeginPanelDialogC;
    using ActiveC = BeginPanelOpenC;

    AppConfigControllerC* configPanel() const;
    CrdSysManagementControllerC* coordSystems() const;
    void keepLastUsed(bool alsoNone);

    unsigned long m_ulItems = CI_MeasJob;
    BeginPanelDialogC* m_poDialog = nullptr;
    std::optional<ActiveC> m_oActive;
    /** The job whose data the user is looking at. It is open only while they do so. */
    JobHelperC m_oDataJob;
};

/** The lines of the begin panel. */
class BeginPanelDialogC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    enum LineT : long {
        LINE_STAKEOUT_JOB = 1,
        LINE_MEAS_JOB = 2,
        LINE_COORD_SYSTEM = 3,
        LINE_CODELIST_INFO = 4,
        LINE_CODELIST_CHOICE = 5,
        LINE_DTM_JOB = 6,
        LINE_CONFIGURATION_SET = 7
    };

    explicit BeginPanelDialogC(BeginPanelControllerC* controller);
    ~BeginPanelDialogC() override;

    /** The list of the jobs from which the user chooses; it stands at the chosen one. Null when the panel has
     * no such line. */
    DatabaseListIteratorC* GetMeasJobIterator() const;
    DatabaseListIteratorC* GetStakeoutJobIterator() const;

    /** The name of the chosen job; empty when the panel has no such line. */
    StringC GetStakeoutJobSelection() const;
    StringC GetDtmJobSelection() const;
    /** When there is no such job any more, the measurement job takes its place. */
    bool SetStakeoutJobSelection(const StringC& name);
    /** False when there is no such job: then the choice stays as it was. */
    bool SetDtmJobSelection(const StringC& name);

    /** Shows the coordinate system of the measurement job. */
    void RefreshCoordSys();
    /** Shows a coordinate system that takes the place of the job's own when the user goes on with CONT. */
    void SetGlobalCoordSystem(const StringC& name);
    /** A job with codes keeps them; for any other the user chooses a codelist. */
    void RefreshCodelistCtrl();
    void RefreshControls() override;
    /** The line for the terrain model is there only while the application uses one. */
    virtual void UpdateControls();
    void OnShow() override { UpdateControls(); }

private:
    friend class BeginPanelControllerC;

    void addJobs();
    GUI::ComboLineCtrlC* addRegistered(unsigned short number, long id);
    void showCodelist(GUI::ComboLineCtrlC* line);
    /** Puts the chosen set into force; false when that was refused. */
    bool activateConfigSet();
    void OnMeasJobChanged(unsigned short code, unsigned long data);

    BeginPanelControllerC* m_poController;
    GUI::ComboLineCtrlC* m_poMeasJob;
    // Null while the panel has no such line
    GUI::ComboLineCtrlC* m_poStakeoutJob = nullptr;
    GUI::ComboLineCtrlC* m_poCoordSystem = nullptr;
    GUI::ComboLineCtrlC* m_poCodelistInfo = nullptr;
    GUI::ComboLineCtrlC* m_poCodelist = nullptr;
    GUI::ComboLineCtrlC* m_poDtmJob = nullptr;
    GUI::ComboLineCtrlC* m_poConfigSet = nullptr;
    /** Lines that exist, but are not on the page now. */
    std::unique_ptr<GUI::ComboLineCtrlC> m_upHiddenMeasJob;
    std::unique_ptr<GUI::ComboLineCtrlC> m_upHiddenCodelist;
    OBS::ObserverC m_oMeasJobObserver;
};

/** The class that applications use for their begin panel. */
class BeginPanelDialogBaseC : public BeginPanelDialogC {
public:
    using BeginPanelDialogC::BeginPanelDialogC;
};

}  // namespace FWK
