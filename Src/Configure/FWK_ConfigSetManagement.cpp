#include "Configure/FWK_ConfigSetManagement.h"

#include "Framework/FWK_Messages.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"
#include "Tokens/Configure.h"

namespace FWK {

using CCF::InfoConfigC;

namespace {

constexpr long CTL_NEW_SET = 0;

CCF::CommonConfiguratorC& configurator() { return *CMN::CommonSystemAccessorC::getCommonConfigurator(); }

template <std::size_t N>
void copy(const StringC& text, wchar_t (&target)[N])
{
    const StringC fitting = text.Left(N - 1);
    std::copy_n(fitting.c_str(), fitting.GetLength() + 1, target);
}

}  // namespace

// The table

/** ENTER or a tap on the selected row is CONT. */
class ConfigSetTableDlgC : public OBS::CommandC, public GUI::TableDialogC {
public:
    explicit ConfigSetTableDlgC(GUI::FunctionKeyI& controller);

    /** Shows the sets as they are now and marks the one of this name. */
    void Fill(const StringC& name);
    /** Null when none is marked. */
    const InfoConfigC* GetMarked() const;

private:
    enum ColumnT { COLUMN_NAME, COLUMN_DESCRIPTION, COLUMN_CREATOR, COLUMN_DATE };

    void OnListEvent(unsigned short code, unsigned long);
    void showUserDefaultKey();

    GUI::FunctionKeyI& m_oController;
    CCF::ConfigSetListC m_vSets;
    OBS::ObserverC m_oObserver;
};

ConfigSetTableDlgC::ConfigSetTableDlgC(GUI::FunctionKeyI& controller)
    : m_oController(controller), m_oObserver(this, &ConfigSetTableDlgC::OnListEvent)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    SetTitleTok(MENU_CONFIG_SETS_TOK);
    auto* const list = new GUI::ListMultiColCtrlC;
    list->AddColTok(NAME_TOK, 0, COLUMN_NAME);
    list->AddColTok(DESCRIPTION_TOK, 0, COLUMN_DESCRIPTION);
    list->AddColTok(JOB_CREATOR_TOK, 0, COLUMN_CREATOR);
    list->AddColTok(DATE_TOK, 0, COLUMN_DATE);
    for (const int beside : {COLUMN_DESCRIPTION, COLUMN_CREATOR, COLUMN_DATE}) {
        GUI::ListConfigColsC view;
        view.AddCol(GUI::ListConfigColsC::CW_17, GUI::ListConfigColsC::AL_LEFT, COLUMN_NAME);
        view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, beside);
        list->AddColConfig(view, true);
    }
    list->SetConfig(0);
    list->SetSortMode(GUI::ListMultiColCtrlC::SM_Rising);
    AddTable(list);
    m_oObserver.Attach(list->GetSubject());
}

void ConfigSetTableDlgC::Fill(const StringC& name)
{
    GUI::ListMultiColCtrlC& list = *GetTable();
    list.DestroyAll();
    m_vSets = ConfigSetModelC::GetConfigSets();
    for (unsigned short id = 0; id < m_vSets.size(); ++id) {
        const InfoConfigC& set = m_vSets[id];
        GUI::RowC& row = *list.CreateRow();
        row.SetItemStr(COLUMN_NAME, set.m_szConfigName);
        row.SetItemStr(COLUMN_DESCRIPTION, set.m_szConfigDescription);
        row.SetItemStr(COLUMN_CREATOR, set.m_szConfigCreator);
        row.SetItemStr(COLUMN_DATE, set.m_dCreationTime != 0
                                        ? GUI::EditDateCtrlC::Date2String(set.m_dCreationTime)
                                        : StringC());
        list.AddItem(row, id);
        if (name == set.m_szConfigName)
            list.SetSelectedId(id);
    }
    showUserDefaultKey();
}

const InfoConfigC* ConfigSetTableDlgC::GetMarked() const
{
    const unsigned short id = GetTable()->GetSelectedId();
    return id < m_vSets.size() ? &m_vSets[id] : nullptr;
}

void ConfigSetTableDlgC::OnListEvent(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        m_oController.OnF1Pressed();
    else
        showUserDefaultKey();
}

void ConfigSetTableDlgC::showUserDefaultKey()
{
    const InfoConfigC* const set = GetMarked();
    if (!set) {
        HideFunctionKey(KEY_SHIFT_F4);
        return;
    }
    SetFunctionKey(KEY_SHIFT_F4, FKDef(set->setKind == InfoConfigC::USER_DEFAULT_SET ? NO_USER_DEFAULT_TOK
                                                                                     : USER_DEFAULT_TOK,
                                       &m_oController));
}

// A new set

namespace {

/** Creates a copy of the selected set and makes it the active one. */
class NewConfigSetControllerC : public GUI::ControllerC {
public:
    NewConfigSetControllerC(GUI::ControllerC* parent, const StringC& name);

    void OnF1Pressed() override;

private:
    GUI::ComboLineCtrlC* addLine(long id, unsigned short label);
    /** False with a message when the name cannot be used. */
    bool checkName(const StringC& name);

    GUI::StandardDialogC* m_poPage = new GUI::StandardDialogC;
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poDescription;
    GUI::ComboLineCtrlC* m_poCreator;
};

NewConfigSetControllerC::NewConfigSetControllerC(GUI::ControllerC* parent, const StringC& name)
    : ControllerC(parent), m_poName(addLine(1, NAME_TOK)), m_poDescription(addLine(2, DESCRIPTION_TOK)),
      m_poCreator(addLine(3, JOB_CREATOR_TOK))
{
    SetModel(parent->GetModel());
    m_poName->GetStringInputCtrl()->SetString(name);
    m_poPage->SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    m_poPage->SetTitleTok(NEW_CONFIG_SET_TITLE_TOK);
    AddDialog(0, m_poPage, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

GUI::ComboLineCtrlC* NewConfigSetControllerC::addLine(long id, unsigned short label)
{
    auto* const line = new GUI::ComboLineCtrlC(GUI::IC_String, id);
    line->GetTextCtrl()->SetTextTok(label);
    line->GetStringInputCtrl()->SetCharsCountMax(std::size(InfoConfigC().m_szConfigName) - 1);
    line->SetEmptyAllowed(true);
    m_poPage->AddCtrl(line);
    return line;
}

bool NewConfigSetControllerC::checkName(const StringC& name)
{
    if (name.IsEmpty())
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, NAME_TOK)));
    else if (ConfigSetModelC().SetSelectedInfoConfig(name))
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
    else
        return true;
    m_poName->SetFocus();
    return false;
}

void NewConfigSetControllerC::OnF1Pressed()
{
    const auto text = [](const GUI::ComboLineCtrlC* line) { return line->GetStringInputCtrl()->GetString(); };
    if (!checkName(text(m_poName)))
        return;
    auto& model = static_cast<ConfigSetModelC&>(*GetModel());
    InfoConfigC set;
    copy(text(m_poName), set.m_szConfigName);
    copy(text(m_poDescription), set.m_szConfigDescription);
    copy(text(m_poCreator), set.m_szConfigCreator);
    if (configurator().copyUserConfig(model.GetSelectedInfoConfig(), set, false) != RC_OK) {
        m_poPage->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
        return;
    }
    model.SetSelectedInfoConfig(set.m_szConfigName);
    model.Modified();
    if (model.SetSelectedInfoConfigActive() == RC_OK) {
        Close(ConfigSetManagementControllerC::CLOSE_NEW);
    } else {
        ShowMessage(MsgDefC(MSG_CONFIG_SET_NOT_ACTIVATED));
        Close(EC_KEY_BACK);
    }
}

}  // namespace

// The sets

ConfigSetManagementControllerC::ConfigSetManagementControllerC(bool inComboBox)
    : m_poTable(new ConfigSetTableDlgC(*this))
{
    SetInComboBoxMode(inComboBox);
    SetModel(new ConfigSetModelC);
    AddDialog(0, m_poTable, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    if (CPI::HasProperty(CPI::PROP_CONFIG_WIZARD))
        SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

bool ConfigSetManagementControllerC::SetModel(GUI::ModelC* model)
{
    return dynamic_cast<ConfigSetModelC*>(model) && ControllerC::SetModel(model);
}

void ConfigSetManagementControllerC::OnControllerActivated()
{
    m_poTable->Fill(model().GetConfigSetName());
    ControllerC::OnControllerActivated();
}

bool ConfigSetManagementControllerC::selectMarked()
{
    const InfoConfigC* const set = m_poTable->GetMarked();
    if (set)
        model().SetSelectedInfoConfig(*set);
    return set;
}

bool ConfigSetManagementControllerC::activate()
{
    if (!model().IsSelectedInfoConfigActive() &&
        !AcceptsInterfaces(model().GetSelectedConfigSet(), true, true))
        return false;
    const bool done = model().SetSelectedInfoConfigActive() == RC_OK;
    if (!done)
        ShowMessage(MsgDefC(MSG_CONFIG_SET_NOT_ACTIVATED));
    return done;
}

void ConfigSetManagementControllerC::OnF1Pressed()
{
    if (selectMarked() && (GetInComboBoxMode() || activate()))
        Close(EC_KEY_CONT);
}

void ConfigSetManagementControllerC::OnF2Pressed()
{
    if (selectMarked()) {
        AddController(CTL_NEW_SET, new NewConfigSetControllerC(this, m_poTable->GetTable()->GetSearchStr()),
                      true);
    }
}

void ConfigSetManagementControllerC::OnF3Pressed()
{
    if (selectMarked() && activate())
        Close(CLOSE_EDIT);
}

void ConfigSetManagementControllerC::OnF4Pressed()
{
    if (!selectMarked())
        return;
    if (ConfigSetModelC::GetConfigSets().size() == 1) {
        ShowMessage(MsgDefC(MSG_LAST_ONE_STAYS, 0, StringC(0, CONFIG_SET_TOK)));
        return;
    }
    const InfoConfigC set = model().GetSelectedInfoConfig();
    const StringC what = StringC(0, CONFIG_SET_SUBJECT_TOK) + L" " + set.m_szConfigName;
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, what)) == GUI::MessageDialogC::MR_YES)
        remove(set);
}

/** The set before it, for the first one the set after it, takes its place. */
void ConfigSetManagementControllerC::remove(const InfoConfigC& set)
{
    const GUI::HourGlasC hourGlass;
    const CCF::ConfigSetListC sets = ConfigSetModelC::GetConfigSets();
    const auto place = std::ranges::find_if(sets, [&set](const InfoConfigC& other) {
        return StringC(set.m_szConfigName) == other.m_szConfigName;
    });
    const bool isActive = model().IsSelectedInfoConfigActive();
    model().SetSelectedInfoConfig(place == sets.begin() ? sets[1] : *std::prev(place));
    if (isActive && !activate())
        model().SetSelectedInfoConfig(set);
    else if (configurator().deleteUserConfig(set, false) != RC_OK)
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, StringC(0, CONFIG_SET_SUBJECT_TOK)));
    m_poTable->Fill(model().GetConfigSetName());
}

void ConfigSetManagementControllerC::OnSHF4Pressed()
{
    if (!selectMarked())
        return;
    InfoConfigC set = model().GetSelectedInfoConfig();
    const long result = set.setKind == InfoConfigC::USER_DEFAULT_SET
                            ? configurator().convertUserDefault2NormalConfig(set)
                            : configurator().convertConfig2UserDefault(set, false);
    if (result != RC_OK)
        m_poTable->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    m_poTable->Fill(set.m_szConfigName);
}

void ConfigSetManagementControllerC::OnSHF5Pressed()
{
    if (ShowMessage(MsgDefC(MSG_RECREATE_CONFIG_SETS)) != GUI::MessageDialogC::MR_YES)
        return;
    const GUI::HourGlasC hourGlass;
    const bool done = configurator().createDefaultConfig() == RC_OK;
    const long userDefault = configurator().restoreUserDefaultConfig();
    if (!done || (userDefault != RC_OK && userDefault != CPI::RC_NA))
        m_poTable->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    m_poTable->Fill(model().GetConfigSetName());
}

void ConfigSetManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    if (code == EC_KEY_QUIT || code == CLOSE_NEW)
        Close(code);
}

}  // namespace FWK
