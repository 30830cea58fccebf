/*
 * Lets the user choose a code on a page, by entering it or from the codes used last, together with
 * its attribute values. The base controller observes the code input and fits the function keys to
 * the code; the list of last codes runs as a child controller, whose choice is taken over when it
 * closes. The controller for free codes also stores: a code with attributes of its own leads on to
 * a second page, any other is stored with F1.
 */
#include "Coding/FWK_StdCode.h"

#include "CodeValuesDialog.h"

#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_EnterAttributes.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "PointEntry/FWK_CodeValues.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

// The ids of the child controllers; when a child closes, its id tells where the result comes from.
constexpr long CTL_LAST_USED = 8;
constexpr long CTL_ATTRIBUTES = 17;

const ControllerCommandFactoryC<StdFreeCodeControllerC, CMD_STANDARD_FREE_CODE, 0, TYPED_FREE_CODE_LIST_TOK,
                                TYPED_FREE_CODE_MENU_TOK, 0, MemoryCardExecTesterC>
    s_typedFreeCode;

/** The list of the codes used last; the chosen one comes with the values used last. The list of free codes
 * stores the chosen code itself, and lets the user enter other values before. */
GUI::ControllerC* CreateLastUsedCodes(ODM::DbDatabaseC* database,
                                      ODM::DbCodeDescriptorC::IntendedUseKindT kind)
{
    switch (kind) {
    case ODM::DbCodeDescriptorC::IUK_FreeCode:
        return new LastFreeCodesControllerC(database);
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
    : CodeEntryControllerC(parent, database, inTabbedDialog),
      m_oCodeObserver(this, &BaseStdCodeControllerC::OnCodeEntered)
{
    prepare();
    GetEnteredCode().SetKind(KindOf(type), true);
    setPage(new CodeValuesDialogC(&GetCodeModel(), type, GetSurveyModel(), true, showPointId));
    // The code input belongs to the page, so it can be observed only after setPage.
    m_oCodeObserver.Attach(codePage().GetCodeInput().GetSubject());
    UpdateButtons();
}

void BaseStdCodeControllerC::OnControllerActivated()
{
    UpdateButtons();
    CodeEntryControllerC::OnControllerActivated();
}

void BaseStdCodeControllerC::UpdateButtons()
{
    const bool hasOwnAttributes = codePage().HasOwnAttributes();
    // F4 has two meanings: with a code that has its own attributes it is left to the base class,
    // otherwise it opens the list of last codes. That list is offered only if a code of this kind
    // has been used.
    const bool offersLast =
        hasOwnAttributes || IsAnyCodeUsed(GetEnteredCode().GetDatabase(), GetEnteredCode().GetKind());
    SetFunctionKey(KEY_F2, hasOwnAttributes ? FKDef(NEW_ATTRIBUTE_KEY_TOK, this) : FKDef());
    SetFunctionKey(KEY_F4, offersLast ? FKDef(LAST_USED_KEY_TOK, this) : FKDef());
    SetFunctionKey(KEY_F5, hasOwnAttributes ? FKDef(DEFAULTS_KEY_TOK, this) : FKDef());
}

void BaseStdCodeControllerC::OnCodeEntered(unsigned short code, unsigned long)
{
    // Only the end of an edit counts; while the user is typing, the keys stay as they are.
    if (code == GUI::BaseCtrlC::NTF_EDIT_END)
        UpdateButtons();
}

void BaseStdCodeControllerC::OnF4Pressed()
{
    if (codePage().HasOwnAttributes()) {
        CodeEntryControllerC::OnF4Pressed();
    } else {
        AddController(CTL_LAST_USED,
                      CreateLastUsedCodes(GetEnteredCode().GetDatabase(), GetEnteredCode().GetKind()), true);
    }
}

void BaseStdCodeControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_LAST_USED && code == EC_KEY_CONT) {
        const auto& codes = static_cast<const CodesModelC&>(*GetController(id)->GetModel());
        // The list hands over its choice as a string, which is turned back into a reference in the
        // database of the entered code. If that gives none, the entered code stays.
        const auto chosen = CodesIteratorC::CreateRefFromUniqueString(codes.GetUniqueString(),
                                                                      GetEnteredCode().GetDatabase());
        if (chosen.Ptr())
            GetEnteredCode().Select(chosen, InitialValues(*chosen, true));
        UpdateButtons();
    } else if (code == EC_KEY_QUIT) {
        // Quitting the child quits this page as well; other results lead back to it.
        Close(EC_KEY_QUIT);
    }
    // Must come last, because the choice is read from the model of the child above.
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
    // A code without attributes of its own needs no second page and waits here for F1.
    if (code != GUI::BaseCtrlC::NTF_EDIT_END || !codePage().HasOwnAttributes())
        return;
    // The new page is given no present code, so the code is passed by its id before the page is
    // shown.
    auto* page = new EnterAttributsControllerC(this, GetEnteredCode().GetDatabase(), DLG_StandardFreeCode);
    page->SetDefaultCode(GetCurrentCodeRef()->GetCodeId());
    AddController(CTL_ATTRIBUTES, page, true);
}

void StdFreeCodeControllerC::OnF1Pressed()
{
    if (GetCurrentCode().IsEmpty())
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, CODE_TOK)));
    else if (storeFreeCode(0))
        Close(EC_KEY_CONT);
}

/** Both pages store the free code themselves. */
void StdFreeCodeControllerC::OnActiveControllerClosed(long id, long code)
{
    // Replaces the handling of the base class, as no choice has to be taken over here. Only
    // EC_KEY_BACK returns to this page; after any result but quitting, the free code counts as
    // stored and this page closes too.
    DestroyController(id);
    if (code != EC_KEY_BACK)
        Close(code == EC_KEY_QUIT ? EC_KEY_QUIT : EC_KEY_CONT);
}

}  // namespace FWK
