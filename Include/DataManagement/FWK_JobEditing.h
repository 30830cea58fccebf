#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "Framework/FWK_MessageInfo.h"
#include "GUI_Controller.h"

namespace FWK {

class EditJobControllerC;
class JobModelC;
class JobTabbedDialogC;

/** Messages about a job; the text may name it. */
class JobMsgInfoC : public MsgInfoC {
public:
    explicit JobMsgInfoC(const StringC& jobName) : m_sName(jobName) {}
    StringC GetMessageA() const override;

private:
    StringC m_sName;
};

/** What creating and editing a job have in common: a model, and the pages that show it. */
class JobEditingControllerC : public GUI::ControllerC, public OBS::CommandC {
public:
    JobModelC* GetJobModel() const;

    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    /** Stores and closes; a job that cannot be stored stays on the screen. */
    void OnF1Pressed() override;

protected:
    JobEditingControllerC(GUI::ControllerC* parent, EditJobControllerC* editor);

    JobTabbedDialogC* GetPages() const { return m_poPages; }
    /** Null while no job is open. */
    ODM::DbDatabaseC* GetJob() const { return m_upJob.get(); }
    /** Opens a job, and takes its coordinate system into the model. False when the job cannot be opened; the
     * user was told why, unless its memory device is missing. */
    bool OpenJob(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device, int access,
                 unsigned long messageNumber);
    /** The job as the pages showed it first: what differs from it in the model was changed by the user. */
    JobModelC& GetShown() const { return *m_spShown; }
    /** The open job has a coordinate system, and the user has not chosen another one. */
    bool KeepsSystem() const;
    /** Takes the coordinate system that the open job has now into the model. */
    void TakeSystemOfJob();

private:
    /** Opens the job with whose settings the pages begin. */
    virtual void Begin() = 0;
    /** Stores what the user has entered. After false, everything is as it was. */
    virtual bool Store() = 0;
    void OnSystemInfo(unsigned short code, unsigned long data);

    std::unique_ptr<ODM::DbConnectionC> m_upConnection;
    std::unique_ptr<ODM::DbDatabaseC> m_upJob;
    JobTabbedDialogC* m_poPages;
    UTL::RefPtrC<JobModelC> m_spShown;
    OBS::ObserverC m_oSystemObserver;
};

/** Creates a job with the settings of another one. */
class NewJobControllerC : public JobEditingControllerC {
public:
    explicit NewJobControllerC(GUI::ControllerC* parent = nullptr);
    void OnSHF6Pressed() override;

private:
    void Begin() override;
    bool Store() override;
    void finish();
};

/** Edits the job of its model, without one the measurement job. */
class EditJobControllerC : public JobEditingControllerC {
public:
    explicit EditJobControllerC(GUI::ControllerC* parent = nullptr);

    // Codes come from a codelist, go into one, or are edited in the job. These changes are stored at once,
    // also when the user then leaves the pages without F1.
    void StartCodelistImport();
    void StartCodelistExport();
    void StartCodes();

    void OnActiveControllerClosed(long id, long code) override;
    /** F5 opens the data of the job, SHIFT+F5 the log of what was stored when. */
    void OnF5Pressed() override;
    void OnSHF5Pressed() override;

private:
    void chooseCodelist(long id);
    void Begin() override;
    bool Store() override;

    bool isInUse(eJobModeT mode) const;
    void countCodes();
};

}  // namespace FWK
