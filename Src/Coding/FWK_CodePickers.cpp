/*
 * Lets the user pick a code of one kind and hands it to the opener through the model. takeChoice
 * is the one way out with a result: F1, the list of codes used last and the attributes page all
 * end there, and it closes the page with EC_KEY_CONT. With CD_StoreFreeCode, F1 stores a free code
 * at once and hands over the id of the stored record instead of the code. The two other pages run
 * as child controllers, and their results must be read before they are destroyed.
 */
#include "Coding/FWK_CodePickers.h"

#include "Coding/FWK_CodesCtrl.h"
#include "Coding/FWK_EnterAttributes.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"

#include "GUI_Edit.h"
#include "Tokens/Coding.h"
#include "UTL_Names.h"

namespace FWK {

namespace {

using ConfigC = CodesIteratorConfigSetC;
using ODM::DbCodeDescriptorC;

// OnActiveControllerClosed handles these two ids and leaves others to the base class, so they must
// differ from the ids used there.
constexpr long CTL_LAST_USED = 4;
constexpr long CTL_ATTRIBUTES = 9;

const ControllerCommandFactoryC<FreeCodesControllerC, CMD_FREE_CODE, 0, FREE_CODE_LIST_TOK,
                                FREE_CODE_MENU_TOK, 0, MemoryCardExecTesterC>
    s_freeCode;

ConfigC Config(unsigned long codes, ConfigC::eCodesDialogT dialogType)
{
    ConfigC config;
    config.SetActiveGroupsOnly(true);
    config.SetIntendedUseFilter(codes);
    config.SetDialogType(dialogType);
    if (dialogType == ConfigC::CD_LastUsed) {
        config.SetSortCriterion(DbCodeDescriptorC::SC_LastUsageTime);
    } else {
        // A free code is stored on its own: an entry for none would store nothing.
        config.SetNoneOption(codes != ConfigC::IUF_FreeCodes);
    }
    return config;
}

/** Whether any of the codes has been used. */
bool IsAnyUsed(ODM::DbDatabaseC* database, unsigned long codes)
{
    // Only the first code is looked at, which relies on this order putting the latest one first. A
    // time of 0 means never used.
    const ConfigC byLastUse = Config(codes, ConfigC::CD_LastUsed);
    const DbCodeDescriptorC* const latest = CodesIteratorC(database, &byLastUse).GetCurrentCode();
    return latest && latest->GetLastUsageTime() != 0;
}

}  // namespace

// The kinds are told apart by address, as in setCaption, and the controller keeps a pointer. Pass
// one of these constants, not a copy.
const CodePickerControllerC::KindT CodePickerControllerC::FREE_CODES = {
    ConfigC::IUF_FreeCodes, FREE_CODES_TITLE_TOK, LAST_FREE_CODES_TITLE_TOK, DLG_NewFreeCode,
    DLG_FreeCodeValues};
const CodePickerControllerC::KindT CodePickerControllerC::POINT_CODES = {
    ConfigC::IUF_PointCodes, POINT_CODES_TITLE_TOK, LAST_POINT_CODES_TITLE_TOK, DLG_NewPointCode,
    DLG_PointCodeValues};
// The last page is only a default here, since valuesPage goes by the intended use of the selected
// code.
const CodePickerControllerC::KindT CodePickerControllerC::LINEWORK_CODES = {
    ConfigC::IUF_Linework, POINT_CODES_TITLE_TOK, LAST_POINT_CODES_TITLE_TOK, DLG_NewLineworkCode,
    DLG_PointCodeValues};
const CodePickerControllerC::KindT CodePickerControllerC::LINE_CODES = {
    ConfigC::IUF_LineCodes, LINE_CODES_TITLE_TOK, LAST_LINE_CODES_TITLE_TOK, DLG_NewLineCode,
    DLG_LineCodeValues};
const CodePickerControllerC::KindT CodePickerControllerC::AREA_CODES = {
    ConfigC::IUF_AreaCodes, AREA_CODES_TITLE_TOK, LAST_AREA_CODES_TITLE_TOK, DLG_NewAreaCode,
    DLG_AreaCodeValues};

// With lastUsed the list gets another order and title, but m_eDialogType keeps the type of the
// opener. So F1 still stores a free code from the list of last used ones if it does so in the list
// before.
CodePickerControllerC::CodePickerControllerC(ODM::DbDatabaseC* database, const KindT& kind,
                                             ConfigC::eCodesDialogT dialogType, bool noAttributes,
                                             bool lastUsed)
    : CodesBaseControllerC(database, Config(kind.codes, lastUsed ? ConfigC::CD_LastUsed : dialogType),
                           lastUsed ? kind.lastUsedTitle : kind.title, kind.newCode),
      m_poKind(&kind), m_eDialogType(dialogType),
      // The page that opened the list shows the attributes itself.
      m_bNoAttributes(noAttributes || dialogType == ConfigC::CD_FreeCodes), m_bLastUsed(lastUsed)
{
    setCaption();
    if (lastUsed) {
        GetDialog(0)->SetHelpTok(LAST_CODES_HELP_TOK);
        HideFunctionKey(KEY_F2);
        HideFunctionKey(KEY_SHIFT_F4);
        HideFunctionKey(KEY_SHIFT_F5);
    }
}

void CodePickerControllerC::setCaption()
{
    if (m_poKind == &FREE_CODES)
        GetDialog(0)->SetCaptionTok(CODING_CAPTION_TOK);
}

void CodePickerControllerC::OnControllerActivated()
{
    if (m_eDialogType == ConfigC::CD_StoreFreeCode)
        SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    // The free code stored last is proposed only while the model names no code yet, and before the
    // base class activates the page.
    if (m_poKind == &FREE_CODES && !m_bLastUsed && model().GetUniqueString().IsEmpty() &&
        model().GetCodeId().IsEmpty()) {
        CodeConfigSetC last;
        last.LoadTempConfig();
        model().SetCodeId(last.GetLastStoredFreeCode());
    }
    CodesBaseControllerC::OnControllerActivated();
}

void CodePickerControllerC::UpdateButtons()
{
    const bool isEmpty = codes().GetCodes().IsEmpty();
    SetFunctionKey(KEY_F3, isEmpty || m_bNoAttributes ? FKDef() : FKDef(ATTRIBUTES_KEY_TOK, this));
    const bool offersLastUsed = !isEmpty && !m_bLastUsed && IsAnyUsed(model().GetDatabase(), m_poKind->codes);
    SetFunctionKey(KEY_F4, offersLastUsed ? FKDef(LAST_USED_KEY_TOK, this) : FKDef());
}

// Taking a code

void CodePickerControllerC::takeChoice(const StringC& uniqueString, const StringC& codeId,
                                       const std::vector<ODM::DbVariantC>& values)
{
    // For a stored free code this is the number of its record, and the code id and values are
    // empty.
    model().SetUniqueString(uniqueString);
    model().SetCodeId(codeId);
    model().SetAttributeValues(values);
    model().Modified();
    Close(EC_KEY_CONT);
}

void CodePickerControllerC::storeFreeCode()
{
    DbCodeDescriptorC* const code = codes().GetSelectedCode();
    if (!code) {
        tellWhenEmpty();
        return;
    }
    EnteredCodeC entered;
    entered.SetDatabase(model().GetDatabase());
    entered.Select(code, m_bLastUsed ? InitialValues(*code, true) : UsualValues(*code));
    // TakeCode may ask for mandatory values. It gives nothing when the user quits, and then
    // nothing is stored and the list stays open.
    const auto taken = TakeCode(entered, false);
    // A time of 0 in the model stands for now.
    const double time = model().GetFreeCodeTime();
    ODM::DbFreeCodeRefC stored;
    if (taken && TransactionManagerC::Write([&] {
            stored = StoreFreeCode(*taken, {}, model().GetDatabase(),
                                   time != 0 ? time : GUI::EditTimeCtrlC::GetActualTime());
        }))
        takeChoice(StringC().Format(L"%d", stored->GetUniqueId()), {}, {});
}

void CodePickerControllerC::OnF1Pressed()
{
    // When no code begins with what was typed, the mark stands on another one. Whoever types slowly has typed
    // only the end of the right one.
    const StringC typed = codes().GetSearchStr();
    // The typed text may stand anywhere in the name: ree is found in Tree and goes on, while rex
    // is not and brings the message.
    if (UTL::PlainName(codes().GetSelectedStr(false)).Find(UTL::PlainName(typed)) < 0) {
        GetActiveDialog()->ShowMsgStr(StringC().Format(StringC(0, NO_SUCH_CODE_TOK), typed));
        return;
    }
    if (m_eDialogType == ConfigC::CD_StoreFreeCode) {
        storeFreeCode();
        return;
    }
    // Values go along only from the list of last used codes. Without a selected code they stay
    // empty.
    const DbCodeDescriptorC* const code = codes().GetSelectedCode();
    takeChoice(codes().GetSelectedStr(true), codes().GetSelectedStr(false),
               m_bLastUsed && code ? InitialValues(*code, true) : std::vector<ODM::DbVariantC>());
}

DlgT CodePickerControllerC::valuesPage() const
{
    DlgT page = m_poKind->values;
    if (m_eDialogType == ConfigC::CD_ChooseFreeCode) {
        page = DLG_ChosenFreeCodeValues;
    } else if (const DbCodeDescriptorC* code = codes().GetSelectedCode();
               code && m_poKind == &LINEWORK_CODES) {
        page = code->GetIntendedUse() == DbCodeDescriptorC::IUK_LineCode   ? DLG_LineCodeValues
               : code->GetIntendedUse() == DbCodeDescriptorC::IUK_AreaCode ? DLG_AreaCodeValues
                                                                           : DLG_PointCodeValues;
    }
    // The sum relies on each page for last used values following its ordinary one directly. For
    // DLG_LineCodeValues, true adds 1 and gives the next DlgT.
    return static_cast<DlgT>(page + m_bLastUsed);
}

void CodePickerControllerC::OnF3Pressed()
{
    if (!codes().GetSelectedCode()) {
        GetDialog(0)->ShowMsgTok(CHOOSE_CODE_FIRST_TOK);
        return;
    }
    auto* page = new EnterAttributsControllerC(this, model().GetDatabase(), valuesPage());
    DbCodeDescriptorC* const code = codes().GetSelectedCode();
    const auto& present = model().GetPresentValues();
    // Reopening the code that the model already holds brings back its present values and which of
    // them were entered. Another code starts with its last or usual values.
    const bool isPresent = !present.empty() && codes().GetSelectedStr(true) == model().GetUniqueString();
    if (isPresent)
        page->GetEnteredCode().Select(code, present, model().GetEntered());
    else
        page->GetEnteredCode().Select(code, m_bLastUsed ? InitialValues(*code, true) : UsualValues(*code));
    AddController(CTL_ATTRIBUTES, page, true);
}

void CodePickerControllerC::OnF4Pressed()
{
    auto* list =
        new CodePickerControllerC(model().GetDatabase(), *m_poKind, m_eDialogType, m_bNoAttributes, true);
    // The second list may store the free code itself, so it needs the time that was set for this
    // one.
    list->model().SetFreeCodeTime(model().GetFreeCodeTime());
    AddController(CTL_LAST_USED, list, true);
}

void CodePickerControllerC::OnActiveControllerClosed(long id, long code)
{
    if (id != CTL_LAST_USED && id != CTL_ATTRIBUTES) {
        CodesBaseControllerC::OnActiveControllerClosed(id, code);
        return;
    }
    if (id == CTL_LAST_USED && code == EC_KEY_CONT) {
        const auto& chosen = static_cast<const CodesModelC&>(*GetController(id)->GetModel());
        // takeChoice closes this page, so the entered indices go into the model first.
        model().SetEntered(chosen.GetEntered());
        takeChoice(chosen.GetUniqueString(), chosen.GetCodeId(), chosen.GetAttributeValues());
    } else if (id == CTL_ATTRIBUTES && code == EC_ATTRIBUTES_ENTERED) {
        auto& page = static_cast<EnterAttributsControllerC&>(*GetController(id));
        const auto& freeCode = page.GetCodeModel().GetFreeCode();
        // The attributes page may have stored the free code itself, and then only the record
        // number is handed on.
        if (freeCode.IsInDB()) {
            takeChoice(StringC().Format(L"%d", freeCode->GetUniqueId()), {}, {});
        } else {
            model().SetEntered(page.GetEnteredCode().GetEntered());
            takeChoice(CodesIteratorC::CreateUniqueString(page.GetCurrentCodeRef()), page.GetCurrentCode(),
                       page.GetEnteredCode().GetValues());
        }
    } else if (code == EC_KEY_QUIT) {
        Close(EC_KEY_QUIT);
    }
    // The references chosen, page and freeCode lead into the child, which therefore has to live
    // until here.
    DestroyController(id);
    UpdateButtons();
}

bool IsAnyCodeUsed(ODM::DbDatabaseC* database, DbCodeDescriptorC::IntendedUseKindT kind)
{
    // The kind of a code is turned into the filter that the iterator expects.
    return IsAnyUsed(database, DBCommonFunctionsC::MapCIU2CIUF(kind));
}

}  // namespace FWK
