#pragma once

#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "ODM/Codes.h"

namespace FWK {

/** The order of the codes in the lists of a job. */
class CodesSortModelC : public GUI::ModelC {
public:
    UTL_FIELD(ODM::DbDatabaseC*, Database, nullptr)
    UTL_FIELD(ODM::DbCodeDescriptorC::SortCriterionEnumT, SortCriterion, ODM::DbCodeDescriptorC::SC_UniqueId)
};

class CodesSortDialogC : public GUI::StandardDialogC {
public:
    explicit CodesSortDialogC(CodesSortModelC* model);

    void RefreshControls() override;
    void UpdateData() override;

private:
    CodesSortModelC* m_poModel;
    GUI::ComboLineCtrlC* m_poSortLine;
};

/** Lets the user choose the order and keeps it in the job; its model is marked modified then. */
class CodesSortControllerC : public GUI::ControllerC {
public:
    CodesSortControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database);

    void OnControllerActivated() override;
    void OnF1Pressed() override;

private:
    CodesSortModelC& model() const { return static_cast<CodesSortModelC&>(*GetModel()); }
};

}  // namespace FWK
