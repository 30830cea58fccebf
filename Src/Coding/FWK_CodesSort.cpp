#include "Coding/FWK_CodesSort.h"

#include "Coding/FWK_CodeModels.h"
#include "Jobs/FWK_TransactionManager.h"

#include "ODM/Database.h"
#include "Tokens/Coding.h"

namespace FWK {

using ODM::DbCodeDescriptorC;

CodesSortDialogC::CodesSortDialogC(CodesSortModelC* model)
    : m_poModel(model), m_poSortLine(new GUI::ComboLineCtrlC(GUI::IC_ComboBox, 1))
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    m_poSortLine->GetTextCtrl()->SetTextTok(SORT_BY_TOK);
    auto* const orders = m_poSortLine->GetComboBoxInputCtrl();
    orders->AddItemTok(SORT_BY_CREATION_TOK, 0, DbCodeDescriptorC::SC_UniqueId);
    orders->AddItemTok(SORT_BY_CODE_TOK, 0, DbCodeDescriptorC::SC_CodeId);
    orders->AddItemTok(SORT_BY_DESCRIPTION_TOK, 0, DbCodeDescriptorC::SC_Description);
    orders->AddItemTok(SORT_BY_QUICK_CODE_TOK, 0, DbCodeDescriptorC::SC_ShortCut);
    orders->AddItemTok(SORT_BY_LAST_USE_TOK, 0, DbCodeDescriptorC::SC_LastUsageTime);
    AddCtrl(m_poSortLine);
}

void CodesSortDialogC::RefreshControls()
{
    m_poSortLine->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(m_poModel->GetSortCriterion()));
    StandardDialogC::RefreshControls();
}

void CodesSortDialogC::UpdateData()
{
    const short order = m_poSortLine->GetComboBoxInputCtrl()->GetSelectedId();
    if (order >= 0)
        m_poModel->SetSortCriterion(static_cast<DbCodeDescriptorC::SortCriterionEnumT>(order));
    StandardDialogC::UpdateData();
}

CodesSortControllerC::CodesSortControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database)
    : ControllerC(parent)
{
    auto* model = new CodesSortModelC;
    SetModel(model);
    model->SetDatabase(database);
    AddDialog(0, new CodesSortDialogC(model), true);
    SetTitleTok(0, SORT_CODES_TITLE_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void CodesSortControllerC::OnControllerActivated()
{
    const unsigned long stored = model().GetDatabase()->GetJobObject()->GetCodeDescriptorSorting();
    model().SetSortCriterion(static_cast<DbCodeDescriptorC::SortCriterionEnumT>(stored));
    ControllerC::OnControllerActivated();
}

void CodesSortControllerC::OnF1Pressed()
{
    GetDialog(0)->UpdateData();
    const bool stored = TransactionManagerC::Write([this] {
        model().GetDatabase()->GetJobObject()->SetCodeDescriptorSorting(model().GetSortCriterion());
    });
    if (stored) {
        model().Modified();
        Close(EC_CHANGED);
    }
}

}  // namespace FWK
