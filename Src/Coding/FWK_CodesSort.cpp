#include "Coding/FWK_CodesSort.h"

#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_SettingsPage.h"

#include "ODM/Database.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

constexpr ChoiceT ORDERS[] = {{SORT_BY_CREATION_TOK, DbCodeDescriptorC::SC_UniqueId},
                              {SORT_BY_CODE_TOK, DbCodeDescriptorC::SC_CodeId},
                              {SORT_BY_DESCRIPTION_TOK, DbCodeDescriptorC::SC_Description},
                              {SORT_BY_QUICK_CODE_TOK, DbCodeDescriptorC::SC_ShortCut},
                              {SORT_BY_LAST_USE_TOK, DbCodeDescriptorC::SC_LastUsageTime}};

class CodesSortDialogC : public SettingsPageC<CodesSortModelC> {
public:
    explicit CodesSortDialogC(CodesSortModelC* model) : SettingsPageC(model)
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        SetTitleTok(SORT_CODES_TITLE_TOK);
        AddChoice(SORT_BY_TOK, ORDERS, &CodesSortModelC::GetSortCriterion,
                  &CodesSortModelC::SetSortCriterion);
    }
};

}  // namespace

CodesSortControllerC::CodesSortControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database)
    : FormControllerC(parent)
{
    auto* const model = new CodesSortModelC;
    SetModel(model);
    model->SetDatabase(database);
    model->SetSortCriterion(
        DbCodeDescriptorC::SortCriterionEnumT(database->GetJobObject()->GetCodeDescriptorSorting()));
    AddDialog(0, new CodesSortDialogC(model), true);
}

bool CodesSortControllerC::Store()
{
    const auto& model = static_cast<const CodesSortModelC&>(*GetModel());
    return TransactionManagerC::Write(
        [&] { model.GetDatabase()->GetJobObject()->SetCodeDescriptorSorting(model.GetSortCriterion()); });
}

}  // namespace FWK
