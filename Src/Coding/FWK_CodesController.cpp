/*
 * Runs the pages that list codes. The constructor puts a model, a sorted and filtered list and a
 * page together, and the function keys open child controllers for a new code, the groups and the
 * sort order. When a child closes, its model is read first, then the list is refreshed, the stored
 * code is marked and the child is destroyed. The list control reads its settings through a pointer
 * to a member of the controller, so both work on the same sort order and filter. The derived
 * controller adds editing and deleting.
 */
#include "Coding/FWK_CodesController.h"

#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_SystemState.h"
#include "PointEntry/FWK_CodeValues.h"

#include "Coding/FWK_CodeGroups.h"
#include "Coding/FWK_CodesCtrl.h"
#include "Coding/FWK_CodesSort.h"
#include "Coding/FWK_EditCode.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_Form.h"

#include "GUI_ComboBox.h"
#include "Tokens/Coding.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbCodeDescriptorC;

const ControllerCommandFactoryC<CodesControllerC, CMD_CODES, 1, CommandFactoryI::NO_TEXT,
                                CommandFactoryI::NO_TEXT>
    s_codes;

CodesIteratorConfigSetC AllCodes()
{
    // The same flag later lets tellWhenEmpty name switched-off groups as a possible reason for an
    // empty list.
    CodesIteratorConfigSetC config;
    config.SetActiveGroupsOnly(true);
    return config;
}

/** The group for a new code: the default group or, when that is switched off, another one. The list would not
 * show a code of a group that is off. */
StringC GroupOfNewCode(const ODM::DbDatabaseC* database)
{
    const StringC usual(0, DEFAULT_CODE_GROUP_TOK);
    StringC name;
    // The first active group serves as a fallback until the usual one turns up; after that the
    // name is neither empty nor replaced. With active groups A, B, C and B as the usual one, the
    // name goes from A to B and stays. Without an active group the result is empty.
    for (const auto& group : AllRecordsByName<ODM::DbCodeGroupC>(database))
        if (group->GetStatus() != ODM::DbCodeGroupC::ST_Deactivated &&
            (name.IsEmpty() || group->GetName() == usual))
            name = group->GetName();
    return name;
}

std::vector<CodeAttributeT> ShownAttributes(const DbCodeDescriptorC& code)
{
    // Either bit is enough: a fixed value is shown in the same way as a default.
    constexpr unsigned short HAS_DEFAULT =
        DbCodeAttributeDescriptorC::CAS_Fixed | DbCodeAttributeDescriptorC::CAS_Default;
    std::vector<CodeAttributeT> attributes;
    for (const auto& attribute : AttributesOf(code)) {
        const bool hasDefault = attribute->GetCodeAttrDescrStatus() & HAS_DEFAULT;
        attributes.push_back({attribute->GetAttrDescrName(),
                              hasDefault ? AttributeText(attribute->GetDefault()) : StringC(),
                              CodeAttributeT::AS_Stored, attribute});
    }
    return attributes;
}

/** A new code draws what the marked code draws, unless the user chooses otherwise. Who did not look at those
 * lines of the page would find his trees joined by a line, and of their values only the last ones: he is
 * asked. While linework is off, he is told: several such codes in a row bring no further question.
 */
void AskWhatItDraws(const CodeModelC& code, const DbCodeDescriptorC* marked)
{
    const auto kind = code.GetCodeType();
    // The flag counts for point codes alone. For a line or area code it is taken as 0, so the
    // comparison below also expects 0 from the marked code.
    const auto ofPoints = kind == DbCodeDescriptorC::IUK_PointCode ? code.GetStringableFlag() : 0;
    const bool isLine = kind == DbCodeDescriptorC::IUK_LineCode || ofPoints == DbCodeDescriptorC::SF_Lines;
    const bool isArea = kind == DbCodeDescriptorC::IUK_AreaCode || ofPoints == DbCodeDescriptorC::SF_Areas;
    // Silent unless both codes draw the same thing in the same way. A new point code strung to
    // lines beside a marked line code ends here, because their kinds differ.
    if (!(isLine || isArea) || !marked || marked->GetIntendedUse() != kind ||
        marked->GetStringableFlag() != ofPoints)
        return;
    const bool isOfJob = code.GetDatabase()->GetJobObject()->GetKind() == ODM::DbJobC::JK_Job;
    if (CodingSettings().GetLinework() != CL_On) {
        // Of the code of a whole line a job tells that already.
        if (!isOfJob || kind == DbCodeDescriptorC::IUK_PointCode)
            Tell(StringC().Format(StringC(0, isArea ? AREA_WITH_LINEWORK_TOK : LINE_WITH_LINEWORK_TOK),
                                  code.GetCodeId(), marked->GetCodeId()));
        return;
    }
    // A codelist gets many codes in a row.
    if (!isOfJob) {
        Tell(StringC().Format(StringC(0, isArea ? AREA_LIKE_TOK : LINE_LIKE_TOK), code.GetCodeId(),
                              marked->GetCodeId()));
        return;
    }
    using BoxT = GUI::MessageDialogC;
    const StringC question = StringC().Format(StringC(0, isArea ? FORMS_AREA_LIKE_TOK : FORMS_LINE_LIKE_TOK),
                                              code.GetCodeId(), marked->GetCodeId());
    // The id alone does not identify a code, since codes of different kinds may share it; the kind
    // is therefore part of the lookup.
    const auto find = [&code](DbCodeDescriptorC::IntendedUseKindT of) {
        return DBCommonFunctionsC::GetCode(code.GetCodeId(), of, false, code.GetDatabase(), false);
    };
    // Taken before the question and tested with IsInDB after it, as the record may be gone by the
    // time the user answers.
    const auto made = find(kind);
    // A point code of that name is there already: NO would make a second one.
    if (kind != DbCodeDescriptorC::IUK_PointCode && find(DbCodeDescriptorC::IUK_PointCode).Ptr())
        return;
    // When the card is pulled, or the instrument switched off, the code stays as it was stored.
    const auto* const state = SystemStateC::Instance();
    // ShowMessage has to stay the first operand: the tests after it must see what happened while
    // the question was open. Any result other than NO leaves the code as it is.
    if (ShowMessage(MsgDefC(BoxT::MT_QUESTION, 0, question, BoxT::MR_YES | BoxT::MR_NO)) != BoxT::MR_NO ||
        state->ShutDownApplIsActive() || state->IsESCPending() || !made.IsInDB())
        return;
    // For a line or area code the first call makes the change, for a point code strung to lines or
    // areas the second one. Afterwards either is a plain point code.
    TransactionManagerC::Write([&] {
        made->SetIntendedUse(DbCodeDescriptorC::IUK_PointCode);
        made->SetStringableFlag(0);
    });
}

}  // namespace

// Answers with the measurement job whatever the argument is. The page may have been opened on
// another database, so the methods below ask the model instead.
ODM::DbDatabaseC* CodesBaseControllerC::GetDatabase(bool) { return MeasJob(); }

CodesBaseControllerC::CodesBaseControllerC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config,
                                           unsigned short title, DlgT newCode)
    : m_oConfig(config), m_eNewCode(newCode), m_oSystemObserver(this, &CodesBaseControllerC::OnSystemEvent)
{
    auto* model = new CodesModelC;
    SetModel(model);
    // Without a database from the caller the page opens the measurement job. That may fail too,
    // hence the test before the keys are set.
    model->SetDatabase(database ? database : m_oJob.Open(JobHelperC::JUT_MeasJob));
    // A list of last used codes keeps the order that came with its configuration. For the others
    // the stored order must be loaded before the list control is built on m_oConfig.
    if (config.GetDialogType() != CodesIteratorConfigSetC::CD_LastUsed)
        m_oConfig.LoadSortCriterion(model->GetDatabase());
    m_poCodes = new CodesCtrlC(model->GetDatabase(), &m_oConfig);
    AddDialog(0, new ListPageC(*this, m_poCodes), true);
    GetDialog(0)->SetHelpTok(CODES_HELP_TOK);
    SetTitleTok(0, title);
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());

    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    // The pages behind these keys are all built on the database, so without one only continue and
    // quit are offered.
    if (model->GetDatabase()) {
        SetFunctionKey(KEY_F2, NEW_KEY_TOK);
        SetFunctionKey(KEY_SHIFT_F4, GROUPS_KEY_TOK);
        SetFunctionKey(KEY_SHIFT_F5, SORT_KEY_TOK);
    }
}

// The selected code

bool CodesBaseControllerC::FillCodeModelWithDesc(CodeModelC* code)
{
    const DbCodeDescriptorC* const selected = m_poCodes->GetSelectedCode();
    // Set even when nothing is selected; on false the remaining fields are untouched.
    code->SetDatabase(model().GetDatabase());
    if (!selected)
        return false;
    code->SetCode(selected);
    // Identifies the record even when another code has the same id.
    code->SetUniqueString(CodesIteratorC::CreateUniqueString(selected));
    code->SetCodeId(selected->GetCodeId());
    // Starts equal to the code id, so a later difference between the two means that the id was
    // changed.
    code->SetStoredCodeId(selected->GetCodeId());
    code->SetDescription(selected->GetDescription());
    code->SetLineStyle(static_cast<unsigned short>(selected->GetDisplayAttributes().GetLineStyle()));
    code->SetColourIndex(
        static_cast<unsigned char>(GUI::GetColorVal(selected->GetDisplayAttributes().GetColour())));
    return true;
}

bool CodesBaseControllerC::FillCodeModel(CodeModelC* code)
{
    // This group stays when the selected code has none, as codes from elsewhere may.
    code->SetCodeGroupName(GroupOfNewCode(model().GetDatabase()));
    // The group set above stays in the model on false as well; FillCodeModelForNewCode relies on
    // that.
    if (!FillCodeModelWithDesc(code))
        return false;
    // Cannot be null here: FillCodeModelWithDesc returned true only after setting the selected
    // code.
    const DbCodeDescriptorC& selected = *code->GetCode();
    if (selected.GetCodeGroup().IsInDB())
        code->SetCodeGroupName(selected.GetCodeGroup()->GetName());
    code->SetCodeType(selected.GetIntendedUse());
    code->SetStoredCodeType(selected.GetIntendedUse());
    code->SetStringableFlag(selected.GetStringableFlag());
    code->GetAttributes() = ShownAttributes(selected);
    return true;
}

bool CodesBaseControllerC::FillCodeModelForNewCode(CodeModelC* code)
{
    // Filled in full, then copied in part: the id, unique string, description, colour and
    // attributes of the marked code must not pass to the new one. The group is copied even when
    // nothing is selected.
    CodeModelC pattern;
    const bool selected = FillCodeModel(&pattern);
    code->SetCodeGroupName(pattern.GetCodeGroupName());
    if (selected) {
        code->SetCodeType(pattern.GetCodeType());
        code->SetStringableFlag(pattern.GetStringableFlag());
        code->SetLineStyle(pattern.GetLineStyle());
    }
    return selected;
}

void CodesBaseControllerC::selectCode()
{
    // The unique string comes first because several codes may share an id. With neither set, the
    // text of the "none" entry is looked for.
    if (!model().GetUniqueString().IsEmpty()) {
        m_poCodes->SetSelectedStr(model().GetUniqueString(), true);
    } else {
        const StringC& codeId = model().GetCodeId();
        m_poCodes->SetSelectedStr(codeId.IsEmpty() ? StringC(0, NONE_TOK) : codeId, false);
    }
}

void CodesBaseControllerC::tellWhenEmpty()
{
    if (!model().GetDatabase() || !m_poCodes->GetCodes().IsEmpty())
        return;
    const auto isOff = [](const auto& group) {
        return group->GetStatus() == ODM::DbCodeGroupC::ST_Deactivated;
    };
    // Groups are blamed only if the list filters by them and at least one is off. Otherwise the
    // message just says that there are no codes.
    const bool mayBeHidden =
        m_oConfig.GetActiveGroupsOnly() &&
        std::ranges::any_of(AllRecordsByName<ODM::DbCodeGroupC>(model().GetDatabase()), isOff);
    GetDialog(0)->ShowMsgTok(mayBeHidden ? NO_CODES_IN_GROUPS_TOK : NO_CODES_HERE_TOK);
}

// Keys

void CodesBaseControllerC::OnControllerActivated()
{
    // The order matters: the model's code is searched in the refreshed list, and the keys depend
    // on whether that list is empty.
    m_poCodes->Refresh();
    selectCode();
    UpdateButtons();
    ControllerC::OnControllerActivated();
    tellWhenEmpty();
}

void CodesBaseControllerC::OnF1Pressed()
{
    // Both strings are written before closing, so that whoever opened the page can read the choice
    // from the model.
    model().SetCodeId(m_poCodes->GetSelectedStr(false));
    model().SetUniqueString(m_poCodes->GetSelectedStr(true));
    model().Modified();
    Close(EC_KEY_CONT);
}

void CodesBaseControllerC::OnF2Pressed()
{
    auto* page = new NewCodeControllerC(this, model().GetDatabase(), m_eNewCode);
    // The result does not matter here: without a marked code the page still gets a group.
    FillCodeModelForNewCode(&page->GetCodeModel());
    // What the user typed to search, probably without finding it, becomes the id of the new code.
    page->GetCodeModel().SetCodeId(m_poCodes->GetSearchStr());
    AddController(CTL_NewCode, page, true);
}

void CodesBaseControllerC::OnSHF4Pressed()
{
    AddController(CTL_CodeGroups, new CodeGroupsControllerC(model().GetDatabase()), true);
}

void CodesBaseControllerC::OnSHF5Pressed()
{
    AddController(CTL_Sort, new CodesSortControllerC(this, model().GetDatabase()), true);
}

void CodesBaseControllerC::OnActiveControllerClosed(long id, long code)
{
    // Belongs to the child controller, so every use of it has to come before DestroyController.
    const GUI::ModelC* const closed = GetController(id)->GetModel();
    if (id == CTL_Sort)
        m_oConfig.LoadSortCriterion(model().GetDatabase());
    const bool isOfPoints = m_eNewCode != DLG_NewLineCode && m_eNewCode != DLG_NewAreaCode;
    // The question below can stay open while this controller is destroyed. Once the pointer has
    // expired, no member may be touched any more.
    const std::weak_ptr<void> life = GetLife();
    // The list is not refreshed yet, so the selected code is still the one that was marked when
    // the new page was opened.
    if (id == CTL_NewCode && isOfPoints && closed->IsModified())
        AskWhatItDraws(static_cast<const CodeModelC&>(*closed), m_poCodes->GetSelectedCode());
    if (life.expired())
        return;
    m_poCodes->Refresh();
    const bool isCode = id == CTL_NewCode || id == CTL_EditCode;
    // Refresh restores the earlier mark; this moves it to the code that was just stored.
    if (isCode && closed->IsModified())
        m_poCodes->SetSelectedStr(static_cast<const CodeModelC*>(closed)->GetUniqueString(), true);
    DestroyController(id);
    UpdateButtons();
    tellWhenEmpty();
    // Quitting a code page leaves the list as well, while its other ways of closing return to the
    // list.
    if (isCode && code == EC_KEY_QUIT)
        Close(EC_KEY_QUIT);
}

/** Codes may come into the measurement job while the page is open. */
void CodesBaseControllerC::OnSystemEvent(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_CODELIST_CHANGED)
        m_poCodes->Refresh();
}

// All codes

CodesControllerC::CodesControllerC(ODM::DbDatabaseC* database)
    : CodesBaseControllerC(database, AllCodes(), CODE_MANAGEMENT_TITLE_TOK, DLG_NewCode)
{
}

void CodesControllerC::OpenWithEnter()
{
    // The cast holds because the base constructor adds a ListPageC as dialog 0. The callback keeps
    // a plain pointer to this controller, so it must not be called after the controller is gone.
    static_cast<ListPageC*>(GetDialog(0))->OnAccepted = [this] { OnF3Pressed(); };
}

void CodesControllerC::UpdateButtons()
{
    if (codes().GetCodes().IsEmpty()) {
        HideFunctionKey(KEY_F3);
        HideFunctionKey(KEY_F4);
        return;
    }
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    // Deleting is offered in a codelist only; in a job of another kind F4 is not set.
    if (model().GetDatabase()->GetJobObject()->GetKind() == ODM::DbJobC::JK_Codelist)
        SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
}

void CodesControllerC::OnF3Pressed()
{
    // Owned here until it is handed over, so the page is freed when no code is selected.
    auto page = std::make_unique<EditCodeControllerC>(this, model().GetDatabase());
    if (FillCodeModel(&page->GetCodeModel()))
        AddController(CTL_EditCode, page.release(), true);
}

void CodesControllerC::OnF4Pressed()
{
    const StringC code = Named(THE_CODE_TOK, codes().GetSelectedStr(false));
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, code)) == GUI::MessageDialogC::MR_YES) {
        codes().DeleteSelectedItem();
        // The deleted code may have been the last one, and then edit and delete have to disappear.
        UpdateButtons();
    }
}

}  // namespace FWK
