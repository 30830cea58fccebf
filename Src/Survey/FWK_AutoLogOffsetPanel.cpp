/*
 * Lets the user edit one of the two kinds of offset points on a general page and, while that kind
 * is switched on and no logging runs, on a code page. The pages work on the model that the engine
 * uses itself. Both ways forward, CONT and the key to the other kind, pass through accept(), which
 * checks the pages, fills the model, stores it and tells the auto points. The switch is observed,
 * so that the code page comes and goes with it.
 */
#include "Survey/FWK_AutoLogOffsetPanel.h"

#include "Coding/FWK_CodeEntry.h"
#include "Coding/FWK_CodesControllerConfig.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_SettingsPage.h"
#include "Survey/FWK_AutoLogging.h"

#include "Tokens/Survey.h"

namespace FWK {

using ModelC = AutoLogOffsetModelC;

namespace {

constexpr long DLG_MAIN = 1;
// Places of the pages in the panel: the general page is added first and stays, the code page
// follows.
constexpr int GENERAL_TAB = 0, CODE_TAB = 1;
constexpr ChoiceT YES_NO[] = {{YES_CHOICE_TOK, true}, {NO_CHOICE_TOK, false}};
constexpr ChoiceT ADD_ON_PLACES[] = {{ID_PREFIX_TOK, ModelC::AO_Prefix}, {ID_SUFFIX_TOK, ModelC::AO_Suffix}};

ModelC::OffsetTypeT OtherType(ModelC::OffsetTypeT type)
{
    return type == ModelC::OT_First ? ModelC::OT_Second : ModelC::OT_First;
}

class AutoLogGeneralPageDlgC : public SettingsPageC<ModelC> {
public:
    AutoLogGeneralPageDlgC(ModelC* model, const ModelC* other);

    // Asks the control and not the model, which gets the choice only in UpdateData().
    bool IsSwitchedOn() const { return m_poSwitch->GetComboBoxInputCtrl()->GetSelectedId() != 0; }
    OBS::SubjectC* GetSwitchSubject() { return m_poSwitch->GetSubject(); }

    /** Refuses settings with which both kinds of offset points would get the same ids. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

private:
    // The model of the other kind, needed only to compare the ids.
    const ModelC& m_oOther;
    GUI::ComboLineCtrlC* m_poSwitch;
    GUI::ComboLineCtrlC* m_poIdentifier;
    GUI::ComboLineCtrlC* m_poPlace;
};

AutoLogGeneralPageDlgC::AutoLogGeneralPageDlgC(ModelC* model, const ModelC* other)
    : SettingsPageC(model), m_oOther(*other)
{
    const bool isFirst = model->GetOffsetType() == ModelC::OT_First;
    SetCaptionTok(SURVEY_CAPTION_TOK);
    SetColonPosLong(140);
    m_poSwitch = AddChoice(isFirst ? STORE_OFFSET_1_TOK : STORE_OFFSET_2_TOK, YES_NO,
                           &ModelC::GetOffsetEnabled, &ModelC::SetOffsetEnabled);
    InsertEmptyLineHalf();
    // Negative values lie to the left of the way.
    auto* const right = AddNumber(GUI::IC_Distance, OFFSET_RIGHT_TOK, -1000, 1000, *model,
                                  &ModelC::GetHorizontalOffset, &ModelC::SetHorizontalOffset);
    auto* const height = AddNumber(GUI::IC_Distance, HEIGHT_OFFSET_TOK, -100, 100, *model,
                                   &ModelC::GetHeightOffset, &ModelC::SetHeightOffset);
    InsertEmptyLineHalf();
    m_poIdentifier = AddText(ID_ADD_ON_TOK, ModelC::IDENTIFIER_LENGTH, &ModelC::GetPointIdIdentifier,
                             &ModelC::SetPointIdIdentifier);
    // Without an identifier the offset point would ask for the same id as its measured point.
    m_poIdentifier->SetEmptyAllowed(false);
    m_poIdentifier->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_Id);
    m_poPlace = AddChoice(ID_ADD_ON_PLACE_TOK, ADD_ON_PLACES, &ModelC::GetPointIdAddOnKind,
                          &ModelC::SetPointIdAddOnKind);
    // While the switch is off, these lines can't be edited.
    for (GUI::ComboLineCtrlC* const line : {right, height, m_poIdentifier, m_poPlace})
        EnableBy(m_poSwitch, line);
}

// Ids are equal only if both the identifier and its place are: "OS1" as suffix for both kinds
// would make "P12OS1" twice, whereas prefix and suffix differ. The other kind is compared even if
// it is off, as it may be switched on later. Errors found by the base class go first, so the user
// sees one message at a time.
GUI::InputValidationC::ResultT AutoLogGeneralPageDlgC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    const auto result = SettingsPageC::ValidateInput(bad);
    const bool isEqual =
        IsSwitchedOn() &&
        m_poIdentifier->GetStringInputCtrl()->GetString() == m_oOther.GetPointIdIdentifier() &&
        m_poPlace->GetComboBoxInputCtrl()->GetSelectedId() == m_oOther.GetPointIdAddOnKind();
    if (result != GUI::InputValidationC::RES_Valid || !isEqual)
        return result;
    ShowMessage(MsgDefC(MSG_OFFSET_IDS_EQUAL));
    bad = m_poIdentifier;
    return GUI::InputValidationC::RES_Invalid;
}

class AutoLogGeneralPageControllerC : public GUI::ControllerC {
public:
    explicit AutoLogGeneralPageControllerC(AutoLogGeneralPageDlgC* page) { AddDialog(DLG_MAIN, page, true); }
};

AutoLogGeneralPageDlgC& PageOf(const GUI::TabbedControllerC& panel)
{
    // The cast holds because the constructor puts this page first and only the code page is ever
    // removed.
    return static_cast<AutoLogGeneralPageDlgC&>(*panel.GetTabbedDialog()->GetDialogAtTabIndex(GENERAL_TAB));
}

/** Whoever has given them the code of an edge may expect that it draws the edge. */
void TellIfDrawing(const ODM::DbCodeDescriptorRefC& code)
{
    // Looks through all open lines for one that takes offset points. Only without such a line, and
    // with a code that would draw while linework by code is on, is the user told.
    auto& open = *LinesAreasManagerC::Instance();
    ODM::DbFeatureRefC line;
    bool hasLine = false;
    for (bool found = open.GetOpenLineFirst(line); found; found = open.GetOpenLineNext(line))
        hasLine |= line.IsInDB() && line->GetStoredPointKind() >= ODM::DbFeatureC::SPK_Offset1;
    if (!hasLine && code.Ptr() && code->GetStringableFlag() && CodingSettings().GetLinework() == CL_On)
        Tell(OFFSETS_DRAW_NONE_TOK);
}

}  // namespace

// The model belongs to the engine, so what is accepted here also holds for the next offset points.
AutoLogOffsetControllerC::AutoLogOffsetControllerC(AutoLogEngineC* engine, ModelC::OffsetTypeT type)
    : m_oEngine(*engine), m_oModel(*engine->GetOffset(type)),
      m_oSwitchObserver(this, &AutoLogOffsetControllerC::OnSwitch)
{
    const bool isFirst = type == ModelC::OT_First;
    SetModel(&m_oModel);
    GetTabbedDialog()->SetTitleTok(isFirst ? OFFSET_1_TITLE_TOK : OFFSET_2_TITLE_TOK);
    GetTabbedDialog()->SetHelpTok(AUTO_OFFSET_HELP_TOK);
    auto* const page = new AutoLogGeneralPageDlgC(&m_oModel, engine->GetOffset(OtherType(type)));
    AddPage(new AutoLogGeneralPageControllerC(page), 0, TT_GENERAL_TOK);
    // Each change of the switch calls OnSwitch, so the panel can follow before anything is
    // accepted.
    m_oSwitchObserver.Attach(page->GetSwitchSubject());
    SetFunctionKey(KEY_F1, CONT_TOK, this);
    SetFunctionKey(KEY_F2, isFirst ? OFFSET_2_KEY_TOK : OFFSET_1_KEY_TOK, this);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK, this);
}

// The code page is settled on each activation, as logging may have begun or ended since the last
// one.
void AutoLogOffsetControllerC::OnControllerActivated()
{
    TabbedControllerC::OnControllerActivated();
    showCodePage();
}

void AutoLogOffsetControllerC::showCodePage()
{
    const bool isWanted = PageOf(*this).IsSwitchedOn() && !m_oEngine.IsRunning();
    // Without this comparison a page in sight would be added again, or a missing one removed.
    if (isWanted == isCodePageShown())
        return;
    // Only the tab goes. The controller remains in m_poCodes, so a code entered before comes back
    // when the user switches the offset on again.
    if (!isWanted)
        GetTabbedDialog()->RemovePage(CODE_TAB);
    else if (m_poCodes)
        GetTabbedDialog()->AddPage(m_poCodes->GetActiveDialog(), TT_CODE_TOK);
    else
        createCodePage();
}

void AutoLogOffsetControllerC::createCodePage()
{
    CodesControllerConfigC pages;
    m_poCodes = static_cast<CodeEntryControllerC*>(pages.GetCodeController({}, false, this));
    ODM::DbDatabaseC* const job = MeasJob();
    const ODM::DbCodeDescriptorRefC code = DBCommonFunctionsC::GetCode(
        m_oModel.GetPointCodeName(), ODM::DbCodeDescriptorC::IUK_PointCode, false, job, false);
    // The values entered earlier belong to this very code, so they are shown again only if the job
    // still has the same one.
    if (code.Ptr() && code == m_oModel.GetCode().code)
        m_poCodes->GetEnteredCode().Select(code, m_oModel.GetCode().values);
    else
        m_poCodes->GetEnteredCode().Select(code);
    AddPage(m_poCodes, 0, TT_CODE_TOK);
}

// Stops at the first page with an error and brings it to the front. The general page is checked
// before the code is taken, and the model is stored last, as StoreSettings() writes what the model
// holds by then.
bool AutoLogOffsetControllerC::accept()
{
    AutoLogGeneralPageDlgC& page = PageOf(*this);
    if (!IsValid(page)) {
        SelectPage(GENERAL_TAB);
        return false;
    }
    if (isCodePageShown() && !acceptCode()) {
        SelectPage(CODE_TAB);
        return false;
    }
    page.UpdateData();
    if (!m_oModel.StoreSettings()) {
        GetTabbedDialog()->ShowMsgTok(SET_CONFIG_FAILED_TOK);
        return false;
    }
    // The keys of the auto points tell whether their offset is on.
    m_oEngine.GetAutoLogModel()->GetSubject()->Notify(AutoLogModelC::NC_ON_OFFSET_CONF_ENABLED);
    return true;
}

// Without a valid code the model stays as it was, and the answer false keeps the panel open.
bool AutoLogOffsetControllerC::acceptCode()
{
    const auto code = m_poCodes->TakeCode();
    if (code) {
        // Compared before the new name is set. Whoever keeps his code is not told again.
        if (m_oModel.GetPointCodeName() != m_poCodes->GetCurrentCode())
            TellIfDrawing(code->code);
        m_oModel.SetPointCodeName(m_poCodes->GetCurrentCode());
        m_oModel.SetCode(*code);
    }
    return code.has_value();
}

void AutoLogOffsetControllerC::OnF1Pressed()
{
    if (accept())
        Close(EC_KEY_CONT);
}

void AutoLogOffsetControllerC::OnF2Pressed()
{
    // The other panel opens only after the entries here are stored, since its check of the ids
    // compares with this model.
    if (accept()) {
        m_oEngine.ShowOffsetPanel(OtherType(m_oModel.GetOffsetType()));
        Close(EC_KEY_CONT);
    }
}

}  // namespace FWK
