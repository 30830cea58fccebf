/*
 * Selects, activates and edits stored configuration sets. To activate a set, its name is looked
 * up, its interfaces are checked and its proxy is activated, after which the display configuration
 * is loaded again. Editing goes through one shared proxy: BeginEditing opens it, CreatePage gives
 * it to the settings pages and remembers their models, and EndEditing stores or discards it and
 * drops both. The combo box and AppSystemInfoC::SetCurrentConfigurationSet are two entrances to
 * the same activation.
 */
#include "Configure/FWK_ConfigSets.h"

#include "Configure/FWK_ConfigWizard.h"
#include "Configure/FWK_InterfaceCheck.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_EachConfigSet.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_Config.h"
#include "GUI_Desktop.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

constexpr int USER_SETS = 2;
/** The menus of the keys PROG and USER: they may be open while the set changes. */
constexpr unsigned long APP_BESIDE_OTHERS[] = {956, 957};

/** Whether a program beneath the topmost one works with the set. */
bool IsSetNeeded()
{
    // The topmost program counts too, so 1 leaves the set free to change and 2 is the first count
    // that blocks it.
    return GUI::AppMgntC::GetNumberOfRunningCmdTypes(COMMANDS_PROGRAMS, CommandListingC::Instance()) > 1;
}

const ComboLineFactoryC<ConfigSetComboLineC, LINE_CONFIG_SET, CONFIG_SET_TOK> s_configSetLine;

}  // namespace

CCF::ConfigSetListC ConfigSetModelC::GetConfigSets() { return StoredConfigSets(); }

// An unknown name returns false and leaves the earlier selection as it was, so callers that must
// not act on it have to look at the result.
bool ConfigSetModelC::SetSelectedInfoConfig(const StringC& name)
{
    for (const CCF::InfoConfigC& set : GetConfigSets()) {
        if (name == set.m_szConfigName) {
            m_InfoConfig = set;
            return true;
        }
    }
    return false;
}

bool ConfigSetModelC::IsSelectedInfoConfigActive() const
{
    return AppSystemInfoC::GetCurrentConfigurationSet() == GetConfigSetName();
}

long ConfigSetModelC::SetSelectedInfoConfigActive() const
{
    AppSystemInfoC::Instance()->GetSubject()->Notify(CCF::NEW_CONFIG_SET);
    if (IsSelectedInfoConfigActive())
        return RC_OK;
    // Tested after the check for the active set, so choosing the active set again succeeds even
    // while another program works with it.
    if (IsSetNeeded())
        return CPI::RCE::RC_NOTOK;
    const GUI::HourGlasC hourGlass;
    const CCF::ConfigSetProxyPtrT set = GetSelectedConfigSet();
    const long result = set ? set->activate(USER_SETS) : CPI::RCE::RC_FAILED;
    // Runs after a failed activation too, so the display configuration is read afresh whatever the
    // result.
    GUI::ConfigC::Instance()->Load();
    return result;
}

CCF::ConfigSetProxyPtrT ConfigSetModelC::GetSelectedConfigSet() const { return LoadConfigSet(m_InfoConfig); }

// The caller owns the returned controller. A controller that is no ConfigControllerI gives null
// and is destroyed here by the unique_ptr.
GUI::ControllerC* ConfigSetModelC::CreatePage(unsigned long controllerId)
{
    std::unique_ptr<GUI::ControllerC> controller(
        ControllerFactoryContainerC::Instance()->CreateController(controllerId));
    auto* const page = dynamic_cast<ConfigControllerI*>(controller.get());
    if (!page)
        return nullptr;
    page->EnableConfigStore(true);
    if (auto* const wizard = dynamic_cast<ConfWizardControllerC*>(page))
        wizard->SetConfigSetModel(this);
    // With the proxy, the page's model works on the copy being edited. It is remembered because
    // EndEditing asks it for changes and StoreEdited lets it send its notification.
    if (auto* const model = dynamic_cast<ConfigModelC*>(controller->GetModel())) {
        model->SetConfigSetName(GetConfigSetName());
        model->SetConfigSetProxy(m_spConfigSetProxy);
        m_vEdited.emplace_back(model);
    }
    return controller.release();
}

bool ConfigSetModelC::BeginEditing()
{
    // Taken before any page can change the display; EndEditing activates it again when the changes
    // are not kept.
    m_oDisplay.get();
    m_spConfigSetProxy = GetSelectedConfigSet();
    return m_spConfigSetProxy &&
           CMN::CommonSystemAccessorC::getCommonConfigurator()->editConfigSet(m_spConfigSetProxy) == RC_OK;
}

// A store that fails takes the same way as a discard, but with its own message. DROP is always
// reported, while any other way of ending is reported only if a remembered model was modified.
void ConfigSetModelC::EndEditing(EndT how)
{
    const auto isModified = [](const auto& model) { return model->IsModified(); };
    if (how == STORE && StoreEdited()) {
        Tell(CONFIG_SET_STORED_TOK);
    } else {
        CMN::CommonSystemAccessorC::getCommonConfigurator()->discardConfigSet(m_spConfigSetProxy);
        m_oDisplay.activate(true);
        if (how == STORE)
            Tell(SETTINGS_NOT_STORED_TOK);
        else if (how == DROP || std::ranges::any_of(m_vEdited, isModified))
            Tell(CONFIG_SET_DISCARDED_TOK);
    }
    m_vEdited.clear();
    m_spConfigSetProxy = {};
}

// A set that is not active is only written. The active one is activated from the edited proxy
// instead, and the models then announce their changes. The proxy must not be null here.
bool ConfigSetModelC::StoreEdited()
{
    const GUI::HourGlasC hourGlass;
    if (!IsSelectedInfoConfigActive()) {
        return CMN::CommonSystemAccessorC::getCommonConfigurator()->storeConfigSet(m_spConfigSetProxy) ==
               RC_OK;
    }
    if (m_spConfigSetProxy->activate(USER_SETS) != RC_OK)
        return false;
    for (const auto& model : m_vEdited)
        model->SendUpdateNotification();
    return true;
}

// The first run of the check has no set; unless it returns 1, the set is accepted without a closer
// look. The second run judges the set itself. If that does not return 1, allowIncompatible=false
// refuses without a message, ask=false accepts silently, and otherwise every answer but MR_NO
// accepts.
bool AcceptsInterfaces(const CCF::ConfigSetProxyPtrT& set, bool allowIncompatible, bool ask)
{
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(CMD_CHECK_INTERFACES);
    auto* const check = dynamic_cast<CommonInterFaceCheckC*>(command.get());
    if (!check || check->Execute() != 1)
        return true;
    check->SetCommonConfigSetProxy(set);
    if (check->Execute() == 1)
        return true;
    return allowIncompatible &&
           (!ask || ShowMessage(MsgDefC(MSG_OTHER_INTERFACES)) != GUI::MessageDialogC::MR_NO);
}

// The choice

ConfigSetComboLineC::ConfigSetComboLineC()
{
    GetTextCtrl()->SetTextTok(CONFIG_SET_TOK);
    SetInputCtrl(new ConfigSetComboBoxCtrlC, GUI::IC_ComboBox);
}

void ConfigSetComboLineC::OnPreShow()
{
    if (IsSetNeeded())
        SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    ComboLineCtrlC::OnPreShow();
}

void ConfigSetComboBoxCtrlC::FillComboBox()
{
    SetEmpty();
    for (const CCF::InfoConfigC& set : ConfigSetModelC::GetConfigSets())
        AddItemStr(set.m_szConfigName);
    SetSortMode(SM_ByText);
    // Selects by text, so the place that the sorting gave the entry does not matter.
    SetSelectedStr(AppSystemInfoC::GetCurrentConfigurationSet());
}

ConfigSetModelC ConfigSetComboBoxCtrlC::selected() const
{
    ConfigSetModelC set;
    set.SetSelectedInfoConfig(GetSelectedStr());
    return set;
}

// The active set passes without the interface check, so the user is not questioned about a set
// already in force.
bool ConfigSetComboBoxCtrlC::ValidateActivate()
{
    const ConfigSetModelC set = selected();
    return set.IsSelectedInfoConfigActive() || AcceptsInterfaces(set.GetSelectedConfigSet(), true, true);
}

bool ConfigSetComboBoxCtrlC::Activate()
{
    if (selected().SetSelectedInfoConfigActive() == RC_OK)
        return true;
    ShowMessage(MsgDefC(MSG_CONFIG_SET_NOT_ACTIVATED));
    // Puts the box back on the set in force, since the refused name is still selected in it.
    SetSelectedStr(AppSystemInfoC::GetCurrentConfigurationSet());
    return false;
}

AppSystemInfoC::CnfSetActivationResultT
AppSystemInfoC::SetCurrentConfigurationSet(const StringC& name, bool allowIncompatible, bool ask)
{
    // Each open menu raises the limit by one: with one of them running, three applications are
    // accepted and a fourth gives CSA_TooManyApplications.
    const auto beside = std::ranges::count_if(APP_BESIDE_OTHERS, GUI::AppMgntC::IsAppRunning);
    if (GUI::AppMgntC::GetNumberOfRunningApplications() > 2UL + beside)
        return CSA_TooManyApplications;
    ConfigSetModelC set;
    if (!set.SetSelectedInfoConfig(name))
        return CSA_Unknown;
    // Comes before the interface check, so naming the active set never raises a question.
    if (set.IsSelectedInfoConfigActive())
        return CSA_IsActive;
    if (!AcceptsInterfaces(set.GetSelectedConfigSet(), allowIncompatible, ask))
        return CSA_Refused;
    return set.SetSelectedInfoConfigActive() == RC_OK ? CSA_Activated : CSA_Failed;
}

}  // namespace FWK
