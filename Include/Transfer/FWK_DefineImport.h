#pragma once

#include "GUI_AssemblyDialog.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "OBS_Observer.h"
#include "Transfer/FWK_ImportModel.h"

namespace FWK {

/** The page that says which field of a line holds what. A field belongs to one value only. */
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

/** The page that says which words hold easting and northing, and which feet are meant. */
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
    /** Shows the defaults. */
    void OnF5Pressed() override;

private:
    /** The copy of the model that the pages change. */
    UTL::RefPtrC<ImportToJobModelC> m_spDraft;
};

/** The page that says whether the heights of the file are orthometric or ellipsoidal, and whether its
 * eastings change their sign. */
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
