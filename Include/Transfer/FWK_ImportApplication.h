#pragma once

#include "Framework/FWK_SubMenu.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "Jobs/FWK_JobManagement.h"
#include "OBS_Observer.h"
#include "Transfer/FWK_ImportModel.h"

namespace FWK {

/** When data can be imported, by add-on applications too. */
using ImpJobExecuteTesterC = JobManagementExecTesterC;

/** The page on which the user chooses the file and the job, and says what has to be known of the file. */
class ImportToJobDlgC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    explicit ImportToJobDlgC(ImportToJobModelC* model);

    void RefreshControls() override;
    void UpdateData() override;
    /** Tells the user where the files have to lie when none is chosen. */
    bool HasFile();

private:
    GUI::ComboLineCtrlC* AddLine(GUI::ComboLineCtrlC* line, unsigned short label);
    void OnFromDeviceChanged(unsigned short code, unsigned long);
    void OnFileTypeChanged(unsigned short code, unsigned long);
    void ShowFiles();

    ImportToJobModelC* m_poModel;
    /** Null without internal memory. */
    GUI::ComboBoxCtrlC* m_poFromDevice = nullptr;
    GUI::ComboBoxCtrlC* m_poType;
    DataFilesComboBoxCtrlC* m_poFile;
    GUI::ComboLineCtrlC* m_poJob;
    GUI::ComboLineCtrlC* m_poHeader;
    OBS::ObserverListC m_oObservers;
};

/** Reads points from a data file into a job. */
class ImportToJobControllerC : public GUI::ControllerC {
public:
    ImportToJobControllerC();

    void OnF1Pressed() override;
    /** Opens the page that says how the file is to be read. */
    void OnF2Pressed() override;
    /** Shows the file. */
    void OnF3Pressed() override;
    /** Opens the page that says what the heights of the file are. */
    void OnSHF2Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnActiveDialogClosed(long id, long code) override;

private:
    ImportToJobModelC& Model() const { return static_cast<ImportToJobModelC&>(*GetModel()); }

    ImportToJobDlgC* m_poDialog;
};

/** The import of points, and those of add-on applications. */
class ImportToJobSubMenuDlgC : public SubMenuC {
public:
    ImportToJobSubMenuDlgC();
};

class ImportToJobSubMenuC : public SubMenuAppC {
public:
    ImportToJobSubMenuC() : SubMenuAppC(new ImportToJobSubMenuDlgC) {}
};

/** Opens the menu, or the import of points while there is no other. */
void StartImport();

}  // namespace FWK
