#include "Coding/FWK_StdCode.h"

#include "StdCodeDialog.h"

#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_EnterAttributes.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeChangedSubject.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

constexpr long CTL_LAST_USED = 8;
constexpr long CTL_ATTRIBUTES = 17;

const ControllerCommandFactoryC<StdFreeCodeControllerC, CMD_STANDARD_FREE_CODE, 0, TYPED_FREE_CODE_LIST_TOK,
                                TYPED_FREE_CODE_MENU_TOK, 0, MemoryCardExecTesterC>
    s_typedFreeCode;

/** They are taken with the values used last. */
GUI::ControllerC* CreateLastUsedCodes(ODM::DbDatabaseC* database,
                                      ODM::DbCodeDescriptorC::IntendedUseKindT kind)
{
    switch (kind) {
    case ODM::DbCodeDescriptorC::IUK_FreeCode:
        return new LastFreeCodesControllerC(database, true);
    case ODM::DbCodeDescriptorC::IUK_LineCode:
        return new LastLineCodesControllerC(database, true);
    case ODM::DbCodeDescriptorC::IUK_AreaCode:
        return new LastAreaCodesControllerC(database, true);
    default:
        return new LastPointCodesControllerC(database, true);
    }
}

}  // namespace

BaseStdCodeControllerC::BaseStdCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database,
                                               DlgT type, bool showPointId, bool inTabbedDialog)
    : CodeEntryControllerC(parent, database, inTabbedDialog), m_eType(type),
      m_oCodeObserver(this, &BaseStdCodeControllerC::OnCodeEntered)
{
    prepare();
    setPage(new BaseStdCodeDialogC(&GetCodeModel(), type, GetSurveyModel(), showPointId));
    m_oCodeObserver.Attach(typedPage().GetCodeInput().GetSubject());
    UpdateButtons();
}

BaseStdCodeDialogC& BaseStdCodeControllerC::typedPage() const
{
    return static_cast<BaseStdCodeDialogC&>(codePage());
}

void BaseStdCodeControllerC::UpdateButtons()
{
    const bool isOfCodelist = typedPage().IsCodeOfCodelist();
    const bool offersLast =
        isOfCodelist || IsAnyCodeUsed(GetCodeModel().GetDatabase(), GetSurveyModel()->GetCodeType());
    SetFunctionKey(KEY_F2, isOfCodelist ? FKDef(NEW_ATTRIBUTE_KEY_TOK, this) : FKDef());
    SetFunctionKey(KEY_F4, offersLast ? FKDef(LAST_USED_KEY_TOK, this) : FKDef());
    SetFunctionKey(KEY_F5, isOfCodelist ? FKDef(DEFAULTS_KEY_TOK, this) : FKDef());
}

void BaseStdCodeControllerC::OnCodeEntered(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_EDIT_END)
        UpdateButtons();
}

bool BaseStdCodeControllerC::CheckAndStoreNewAttributes()
{
    const bool isNew = GetCurrentCodeRef().IsNull();
    const SDI::DisplayAttributesC drawing = typedPage().GetDisplayAttributes();
    if (!CodeEntryControllerC::CheckAndStoreNewAttributes())
        return false;
    const ODM::DbCodeDescriptorRefC code = GetCurrentCodeRef();
    const bool isDrawn = IsPageOfLines(m_eType) || IsPageOfAreas(m_eType);
    return code.IsNull() || !isNew || !isDrawn ||
           TransactionManagerC::Write([&] { code->SetDisplayAttributes(drawing); });
}

void BaseStdCodeControllerC::OnF4Pressed()
{
    if (typedPage().IsCodeOfCodelist()) {
        CodeEntryControllerC::OnF4Pressed();
    } else {
        AddController(CTL_LAST_USED,
                      CreateLastUsedCodes(GetCodeModel().GetDatabase(), GetSurveyModel()->GetCodeType()),
                      true);
    }
}

void BaseStdCodeControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_LAST_USED && code == EC_KEY_CONT) {
        const auto& codes = static_cast<const CodesModelC&>(*GetController(id)->GetModel());
        const auto chosen =
            DBCommonFunctionsC::GetCode(codes.GetUniqueString(), GetSurveyModel()->GetCodeType(), true,
                                        GetCodeModel().GetDatabase(), false);
        typedPage().GetCodeInput().SelectCode(chosen);
        typedPage().RefreshControls();
        GetSurveyModel()->GetCodeChangedSubject()->NotifySync(CE_ShowLastUsed);
        UpdateButtons();
    } else if (code == EC_KEY_QUIT) {
        Close(EC_KEY_QUIT);
    }
    DestroyController(id);
}

// Free codes

StdFreeCodeControllerC::StdFreeCodeControllerC()
    : BaseStdCodeControllerC(nullptr, nullptr, DLG_StandardFreeCode, false, false)
{
    SetTitleTok(0, FREE_CODE_TITLE_TOK);
    SetCaptionTok(CODING_CAPTION_TOK);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
}

void StdFreeCodeControllerC::OnCodeEntered(unsigned short code, unsigned long data)
{
    BaseStdCodeControllerC::OnCodeEntered(code, data);
    if (code != GUI::BaseCtrlC::NTF_EDIT_END || !typedPage().IsCodeOfCodelist())
        return;
    auto* page = new EnterAttributsControllerC(this, GetCodeModel().GetDatabase(), DLG_StandardFreeCode);
    page->SetDefaultCode(GetCurrentCodeRef()->GetCodeId());
    AddController(CTL_ATTRIBUTES, page, true);
}

void StdFreeCodeControllerC::OnF1Pressed()
{
    if (GetCurrentCode().IsEmpty())
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, CODE_TOK)));
    else if (storeEntries(false))
        Close(EC_KEY_CONT);
}

/** Both pages store the free code themselves. */
void StdFreeCodeControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    if (code != EC_KEY_BACK)
        Close(code == EC_KEY_QUIT ? EC_KEY_QUIT : EC_KEY_CONT);
}

}  // namespace FWK
