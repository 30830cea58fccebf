#pragma once

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_SourceJob.h"
#include "OBS_Observer.h"
#include "Transfer/FWK_JobSystemChoice.h"

namespace FWK {

/** The page on which the user chooses the job whose points are copied, and the job into which they go. */
class CpyPntsBtwnJobsDlgC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    CpyPntsBtwnJobsDlgC();

    void RefreshControls() override;
    // Null when the job cannot be opened.
    ODM::DbDatabaseC* OpenSource(JobHelperC& job) { return open(*m_poFrom, job); }
    /** For copying: opens a damaged job, too. */
    ODM::DbDatabaseC* OpenSource(SourceJobC& job) { return open(*m_poFrom, job); }
    ODM::DbDatabaseC* OpenTarget(JobHelperC& job) { return open(*m_poTo, job); }
    /** False when a job is missing, or when both are the same; the user is told. */
    bool IsComplete();
    /** Makes the target the job in use. */
    bool ActivateTarget() { return box(*m_poTo).Activate(); }

private:
    static JobComboBoxC& box(JobComboLineC& line);
    template <class Job>
    static ODM::DbDatabaseC* open(JobComboLineC& line, Job& job)
    {
        const ODM::DbDatabaseInfoC* const info = box(line).GetSelectedDbInfo();
        return info ? job.Open(*info, box(line).GetSelectedDevice(), ODM::DbJobC::JK_Job) : nullptr;
    }
    void OnJobChanged(unsigned short code, unsigned long);
    void OnSystemInfo(unsigned short code, unsigned long);
    void ShowSystem();

    JobComboLineC* m_poFrom;
    GUI::EditStringCtrlC* m_poSystem = nullptr;
    JobComboLineC* m_poTo;
    OBS::ObserverListC m_oObservers;
};

/** Copies the points of a job that pass its filter, with their codes, into another job. */
class CpyPntsBtwnJobsControllerC : public GUI::ControllerC {
public:
    CpyPntsBtwnJobsControllerC();

    void OnF1Pressed() override;
    /** Opens the filter, which says which points are copied. */
    void OnF4Pressed() override;
    /** Shows the data of the source. */
    void OnF5Pressed() override;
    /** Gives the source another coordinate system. */
    void OnF6Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    CpyPntsBtwnJobsDlgC* m_poDialog;
    /** The source, open only while its filter or its data are shown. */
    JobHelperC m_oSource;
    JobSystemChoiceC m_oSystem;
};

}  // namespace FWK
