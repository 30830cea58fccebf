#pragma once

#include "GUI_AssemblyDialog.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "OBS_Observer.h"
#include "Transfer/FWK_ImportModel.h"

namespace FWK {

/** Which field of a line holds what. A field belongs to one value only. */
class DefineAsciiImportDlgC : public OBS::CommandC, public GUI::AssemblyDialogC {
public:
    explicit DefineAsciiImportDlgC(ImportToJobModelC* model);

    void RefreshControls() override;
    void UpdateData() override;

private:
    void OnComboBoxChanged(unsigned short code, unsigned long);
    /** Each value is offered the fields that no value before it has. */
    void FillPositions();

    ImportToJobModelC* m_poModel;
    GUI::ComboBoxCtrlC* m_poDelimiter;
    /** Point id, easting, northing, height, code. */
    GUI::ComboBoxCtrlC* m_apoPositions[5] = {};
    GUI::ComboBoxCtrlC* m_poLines;
    GUI::ComboBoxCtrlC* m_poMultiSpace;
    GUI::EditStringCtrlC* m_poExample;
    OBS::MultipleObserverC m_oObserver;
};

/** Which words hold easting and northing, and which feet are meant. */
class DefineRsfImportDlgC : public GUI::StandardDialogC {
public:
    explicit DefineRsfImportDlgC(ImportToJobModelC* model);

    void RefreshControls() override;
    void UpdateData() override;

private:
    ImportToJobModelC* m_poModel;
    GUI::ComboBoxCtrlC* m_poSwitchWi;
    GUI::ComboBoxCtrlC* m_poFeet;
};

/** How the type of file that is imported is to be read. The model changes with CONT only. */
class DefineDataImportControllerC : public GUI::ControllerC {
public:
    explicit DefineDataImportControllerC(ImportToJobModelC* model);

    void OnControllerActivated() override;
    void OnF1Pressed() override;
    /** The defaults. */
    void OnF5Pressed() override;

private:
    /** What is being defined. */
    UTL::RefPtrC<ImportToJobModelC> m_spDraft;
};

/** What the heights of the file are, and which way its eastings go. */
class DefineHeightTypeDlgC : public GUI::StandardDialogC {
public:
    explicit DefineHeightTypeDlgC(ImportToJobModelC* model);

    void RefreshControls() override;
    void UpdateData() override;
    void OnF1Pressed() override;
    /** Back to the import. */
    void OnSHF6Pressed() override { Close(EC_KEY_QUIT); }

private:
    ImportToJobModelC* m_poModel;
    GUI::ComboBoxCtrlC* m_poHeights;
    GUI::ComboBoxCtrlC* m_poEasting;
};

}  // namespace FWK
