/*
 * Lists the configuration sets and lets the user select, create, edit, delete and restore them.
 * Almost every key first makes the marked row the selected set of the model, and the later steps
 * work on that selection. activate() then puts the selected set into use, which the user can
 * refuse because of the interfaces. After a change the table is filled again from the present list
 * of sets. The code passed to Close tells the caller whether to go on, edit the set or treat it as
 * new.
 */
#include "Configure/FWK_ConfigSetManagement.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_FormPage.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Configure.h"

namespace FWK {

using CCF::InfoConfigC;

namespace {

constexpr long CTL_NEW_SET = 0;

CCF::CommonConfiguratorC& Configurator() { return *CMN::CommonSystemAccessorC::getCommonConfigurator(); }

std::vector<RecordListPageC<InfoConfigC>::ColumnT> Columns()
{
    using ColsT = GUI::ListConfigColsC;
    // A creation time of 0 means that none is known, and the column stays empty.
    const auto date = [](const InfoConfigC& set) {
        return set.m_dCreationTime != 0 ? GUI::EditDateCtrlC::Date2String(set.m_dCreationTime) : StringC();
    };
    return {{NAME_TOK, ColsT::CW_17, &InfoConfigC::m_szConfigName},
            {DESCRIPTION_TOK, ColsT::CW_AUTO, &InfoConfigC::m_szConfigDescription},
            {JOB_CREATOR_TOK, ColsT::CW_AUTO, &InfoConfigC::m_szConfigCreator},
            {DATE_TOK, ColsT::CW_AUTO, date}};
}

// A new set

class NewConfigSetPageC : public FormPageC {
public:
    // The lines are bound to the fields of the given set, which therefore has to live as long as
    // the page. The name is added in the initializer and so becomes the first line.
    explicit NewConfigSetPageC(InfoConfigC& set) : m_poName(AddText(NAME_TOK, set.m_szConfigName))
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        SetTitleTok(NEW_CONFIG_SET_TITLE_TOK);
        SetHelpTok(NEW_CONFIG_SET_HELP_TOK);
        AddText(DESCRIPTION_TOK, set.m_szConfigDescription);
        AddText(JOB_CREATOR_TOK, set.m_szConfigCreator);
    }

    GUI::ComboLineCtrlC* GetNameLine() const { return m_poName; }

private:
    GUI::ComboLineCtrlC* m_poName;
};

/** Creates a copy of the selected set and selects it. */
class NewConfigSetControllerC : public FormControllerC {
public:
    NewConfigSetControllerC(GUI::ControllerC* parent, const StringC& name)
        : FormControllerC(parent, STORE_KEY_TOK)
    {
        SetModel(parent->GetModel());
        // Proposes what the user typed to search the list as the name of the new set.
        UTL::AsciiToUnicode(name.ToNarrow().c_str(), m_oSet.m_szConfigName);
        AddDialog(0, m_poPage, true);
    }

protected:
    bool Store() override
    {
        auto& model = static_cast<ConfigSetModelC&>(*GetModel());
        const StringC name = m_oSet.m_szConfigName;
        // Looks the name up with a temporary model, because the lookup selects what it finds. In
        // the shared model it would replace the set that is to be copied.
        if (!AcceptsName(m_poPage->GetNameLine(), ConfigSetModelC().SetSelectedInfoConfig(name)))
            return false;
        const bool stored =
            Configurator().copyUserConfig(model.GetSelectedInfoConfig(), m_oSet, false) == RC_OK;
        // The new set becomes the selected one only after the copy succeeded; the list controller
        // activates it when this form closes.
        if (stored)
            model.SetSelectedInfoConfig(name);
        else
            m_poPage->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
        return stored;
    }

private:
    // Has to be declared before m_poPage, whose initializer hands a reference to it to the page.
    InfoConfigC m_oSet;
    NewConfigSetPageC* m_poPage = new NewConfigSetPageC(m_oSet);
};

}  // namespace

// The sets

ConfigSetManagementControllerC::ConfigSetManagementControllerC(bool inComboBox)
    : m_poTable(new RecordListPageC<InfoConfigC>(*this, MANAGEMENT_CAPTION_TOK, MENU_CONFIG_SETS_TOK,
                                                 Columns(), RecordListPageC<InfoConfigC>::FIRST_AND_ONE))
{
    m_poTable->GetTable()->SetSortMode(GUI::ListMultiColCtrlC::SM_Rising);
    m_poTable->SetHelpTok(CONFIG_SETS_HELP_TOK);
    // The label of this key depends on the marked set, so it is renewed with each mark.
    m_poTable->OnMarked = [this] { showUserDefaultKey(); };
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

// Refuses a model of another type, since the form for a new set casts it without a test.
bool ConfigSetManagementControllerC::SetModel(GUI::ModelC* model)
{
    return dynamic_cast<ConfigSetModelC*>(model) && ControllerC::SetModel(model);
}

void ConfigSetManagementControllerC::OnControllerActivated()
{
    fill(model().GetConfigSetName());
    ControllerC::OnControllerActivated();
}

void ConfigSetManagementControllerC::fill(const StringC& name)
{
    m_poTable->Show(ConfigSetModelC::GetConfigSets(),
                    [&name](const InfoConfigC& set) { return name == set.m_szConfigName; });
}

void ConfigSetManagementControllerC::showUserDefaultKey()
{
    const InfoConfigC* const set = m_poTable->GetMarked();
    if (!set) {
        HideFunctionKey(KEY_SHIFT_F4);
        return;
    }
    SetFunctionKey(KEY_SHIFT_F4,
                   set->setKind == InfoConfigC::USER_DEFAULT_SET ? NO_USER_DEFAULT_TOK : USER_DEFAULT_TOK);
}

// Returns false when no row is marked, and the selection stays as it was; the callers then do
// nothing.
bool ConfigSetManagementControllerC::selectMarked()
{
    const InfoConfigC* const set = m_poTable->GetMarked();
    if (set)
        model().SetSelectedInfoConfig(*set);
    return set;
}

bool ConfigSetManagementControllerC::activate()
{
    constexpr unsigned long SECONDS = 5;
    // Has to be found out before the activation, after which the selected set would count as
    // active. A set already in use is activated again, but without the question about the
    // interfaces and without the message.
    const bool changes = !model().IsSelectedInfoConfigActive();
    if (changes && !AcceptsInterfaces(model().GetSelectedConfigSet(), true, true))
        return false;
    const bool done = model().SetSelectedInfoConfigActive() == RC_OK;
    if (!done) {
        ShowMessage(MsgDefC(MSG_CONFIG_SET_NOT_ACTIVATED));
    } else if (changes) {
        GUI::DesktopC::Instance()->MessageShow(
            StringC().Format(StringC(0, CONFIG_SET_IN_USE_TOK), model().GetConfigSetName()), SECONDS);
    }
    return done;
}

void ConfigSetManagementControllerC::OnF1Pressed()
{
    // In combo box mode the set is only chosen for the caller and not put into use.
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
    // One set has to remain, and remove() relies on a second one to select instead.
    if (ConfigSetModelC::GetConfigSets().size() == 1) {
        ShowMessage(MsgDefC(MSG_LAST_ONE_STAYS, 0, StringC(0, CONFIG_SET_TOK)));
        return;
    }
    // A copy is needed, because remove() moves the selection of the model to another set before it
    // deletes this one.
    const InfoConfigC set = model().GetSelectedInfoConfig();
    if (DeleteWhenWanted(Named(CONFIG_SET_SUBJECT_TOK, set.m_szConfigName), [&] { return remove(set); }))
        fill(model().GetConfigSetName());
}

/** Deletes the set. The set before it is selected then, or the second one when it was the first. */
bool ConfigSetManagementControllerC::remove(const InfoConfigC& set)
{
    const GUI::HourGlasC hourGlass;
    const CCF::ConfigSetListC sets = ConfigSetModelC::GetConfigSets();
    const auto place = std::ranges::find_if(sets, [&set](const InfoConfigC& other) {
        return StringC(set.m_szConfigName) == other.m_szConfigName;
    });
    const bool isActive = model().IsSelectedInfoConfigActive();
    // With the sets A, B and C, deleting C selects B, and deleting A selects B as well.
    model().SetSelectedInfoConfig(place == sets.begin() ? sets[1] : *std::prev(place));
    // A set in use is replaced before it is deleted. If the user refuses the change, the deletion
    // is not tried, and the old selection comes back.
    if ((isActive && !activate()) || Configurator().deleteUserConfig(set, false) != RC_OK) {
        model().SetSelectedInfoConfig(set);
        return false;
    }
    return true;
}

void ConfigSetManagementControllerC::OnSHF4Pressed()
{
    if (!selectMarked())
        return;
    InfoConfigC set = model().GetSelectedInfoConfig();
    const long result = set.setKind == InfoConfigC::USER_DEFAULT_SET
                            ? Configurator().convertUserDefault2NormalConfig(set)
                            : Configurator().convertConfig2UserDefault(set, false);
    if (result != RC_OK)
        m_poTable->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    fill(set.m_szConfigName);
}

void ConfigSetManagementControllerC::OnSHF5Pressed()
{
    if (ShowMessage(MsgDefC(MSG_RECREATE_CONFIG_SETS)) != GUI::MessageDialogC::MR_YES)
        return;
    const GUI::HourGlasC hourGlass;
    const bool done = Configurator().createDefaultConfig() == RC_OK;
    const long userDefault = Configurator().restoreUserDefaultConfig();
    // RC_NA is no failure, it only means that there was no user default to restore. In that case
    // the user is told which set is in use, unless it is the default one.
    if (!done || (userDefault != RC_OK && userDefault != CPI::RC_NA))
        m_poTable->ShowMsgTok(SETTINGS_NOT_STORED_TOK);
    else if (userDefault == RC_OK)
        m_poTable->ShowMsgTok(USER_DEFAULT_IS_BACK_TOK);
    else if (const StringC used = AppSystemInfoC::GetCurrentConfigurationSet(); used != L"Default")
        m_poTable->ShowMsgStr(StringC().Format(StringC(0, CONFIG_SET_IN_USE_TOK), used));
    fill(model().GetConfigSetName());
}

void ConfigSetManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    // The form is finished here, so it goes first. Quitting it closes the list too; after storing,
    // the list closes only if the new set could be activated, and otherwise stays open.
    DestroyController(id);
    if (code == EC_KEY_QUIT)
        Close(code);
    else if (code == EC_KEY_CONT && activate())
        Close(CLOSE_NEW);
}

}  // namespace FWK
