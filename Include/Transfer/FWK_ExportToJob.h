#pragma once

#include "Points/FWK_PointListIterator.h"
#include "Framework/FWK_SubMenu.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "OBS_Observer.h"
#include "PRF_Controller.h"
#include "Programs/FWK_UtiFormatFiles.h"
#include "Transfer/FWK_ExportModel.h"
#include "Transfer/FWK_JobSystemChoice.h"

#include <array>
#include <optional>

namespace FWK {

/** When jobs can be exported, by add-on applications too. */
using ExpJobExecuteTesterC = JobManagementExecTesterC;

/** The page on which the user chooses job, format and file. */
class ExportToJobDlgC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    explicit ExportToJobDlgC(ExportToJobModelC* model);

    void RefreshControls() override;
    void UpdateData() override;
    /** Tells the user what is missing, and puts the focus there. */
    bool IsComplete();
    /** Proposes the name of the job with the extension. A name that the user has typed stays until another
     * job or extension is chosen. */
    void ProposeFileName();
    /** The name of the target as the user reads it. */
    StringC GetDeviceName() const { return m_poTarget->GetSelectedStr(); }
    const FileModelC& GetFormatFiles() const { return m_poFormatFile->GetFileComboBox()->GetFileModel(); }
    /** Puts the focus on the line that a failure is about. */
    void FocusFormatFile() { m_poFormatFile->SetFocus(); }
    /** The file has been written: who types another name now replaces nothing. */
    void NameIsUsed()
    {
        GUI::EditStringCtrlC& name = *m_poFileName->GetStringInputCtrl();
        name.SetString(name.GetString());
    }
    void FocusFileName() { m_poFileName->SetFocus(); }
    /** The subjects of the lines that say which file is written. */
    std::array<OBS::SubjectC*, 4> GetFileSubjects() const
    {
        return {m_poTargetLine->GetSubject(), m_poDirectory->GetSubject(), m_poJob->GetSubject(),
                m_poFileName->GetSubject()};
    }

private:
    GUI::ComboLineCtrlC* AddLine(GUI::ComboLineCtrlC* line, unsigned short label);
    void OnJobChanged(unsigned short code, unsigned long);
    void OnTargetChanged(unsigned short code, unsigned long);
    void OnSystemInfo(unsigned short code, unsigned long);
    /** Shows the coordinate system of the job, and proposes a format file that suits it. */
    void ShowSystem();
    /** Shows what the target needs: a folder, a file name, or a device. */
    void ShowTarget();

    ExportToJobModelC* m_poModel;
    GUI::ComboLineCtrlC* m_poTargetLine;
    GUI::ComboBoxCtrlC* m_poTarget;
    GUI::ComboLineCtrlC* m_poDevice;
    GUI::ComboLineCtrlC* m_poDirectory;
    GUI::ComboLineCtrlC* m_poJob;
    /** Null on instruments without coordinate systems. */
    GUI::EditStringCtrlC* m_poSystem = nullptr;
    FormatFilesComboLineCtrlC* m_poFormatFile;
    GUI::ComboLineCtrlC* m_poFileName;
    StringC m_sProposed;
    OBS::ObserverListC m_oObservers;
};

/** Writes the points of a job into a text file, the way a format file says. */
class ExportToJobControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    ExportToJobControllerC();

    void OnF1Pressed() override;
    /** Opens the page for the extension of the file and the blocks in it. */
    void OnF2Pressed() override;
    /** Shows the file. */
    void OnF3Pressed() override;
    /** Opens the filter, which says which points are exported. */
    void OnF4Pressed() override;
    /** Opens the settings of the serial port. */
    void OnF5Pressed() override;
    /** Gives the job another coordinate system. */
    void OnF6Pressed() override;
    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    ExportToJobModelC& Model() const { return static_cast<ExportToJobModelC&>(*GetModel()); }
    ODM::DbDatabaseInfoC ChosenJob() const;
    /** Null when the job cannot be opened; the user was told. */
    ODM::DbDatabaseC* OpenJob(JobHelperC& job) const;
    /** Writes the file. Answers nothing when the user knows already why it was not written. */
    std::optional<PRF::ResultT> Write(PRF::ControllerC& writer, ODM::DbDatabaseC* job,
                                      const PointListIteratorC::SelectionT& points,
                                      const std::string& output) const;
    void OnFileChanged(unsigned short, unsigned long) { ShowTargetKeys(); }
    void ShowTargetKeys();

    ExportToJobDlgC* m_poDialog;
    // The job and its filter, while the user changes the filter
    JobHelperC m_oJob;
    DMPointFilterSettingC m_oFilter;
    JobSystemChoiceC m_oSystem;
    OBS::ObserverListC m_oObservers;
};

/** Extension of the file, and which measurements of a station setup are written. */
class DefineExportDataControllerC : public GUI::ControllerC {
public:
    explicit DefineExportDataControllerC(ExportToJobModelC* model);

    void OnF1Pressed() override;
    void OnF5Pressed() override;

private:
    GUI::EditStringCtrlC* m_poExtension;
    GUI::ComboBoxCtrlC* m_poSetup;
};

/** The export of points, and those of add-on applications. */
class ExportToJobSubMenuDlgC : public SubMenuC {
public:
    ExportToJobSubMenuDlgC();
};

class ExportToJobSubMenuC : public SubMenuAppC {
public:
    ExportToJobSubMenuC() : SubMenuAppC(new ExportToJobSubMenuDlgC) {}
};

/** Opens the menu, or the export of points while there is no other. */
void StartExport();

}  // namespace FWK
