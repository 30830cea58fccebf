/*
 * Leads the user from the list of configuration sets through the pages of one set and stores or
 * discards the changes at the end. begin() opens the selected set for editing, runPanel() finds
 * the next page to show, and OnActiveControllerClosed() turns the code a page closes with into a
 * step forward, a step back or end(). The pages share the set's proxy through the model, and
 * m_vPanels lists those that exist. A flow with the pages in menu order and the command that
 * starts it follow further down.
 */
#include "Config/FWK_ConfigManagementApp.h"

#include "Config/FWK_ConfigController.h"
#include "Config/FWK_ConfigSetManagement.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_SubSystem.h"
#include "Tokens/Config.h"
#include "Tokens/Framework.h"

namespace FWK {

namespace {

constexpr long CTL_SETS = 440;
constexpr int USER_SETS = 2;
constexpr unsigned long MESSAGE_SECONDS = 4;

CCF::CommonConfiguratorC& configurator()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator();
}

}  // namespace

ConfigManagementAppC::ConfigManagementAppC(ConfigPanelFlowC* flow) : m_upFlow(flow)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    auto* const sets = new ConfigSetManagementControllerC;
    // The list works on the same model, which is how begin() learns what was selected there.
    sets->SetModel(m_spModel.get());
    AddController(CTL_SETS, sets, true);
}

// The list and the pages close through here. CONT goes on and stores after the last page, QUIT
// asks, and other codes of a page go back.
void ConfigManagementAppC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_SETS) {
        const bool edit = code == ConfigSetManagementControllerC::CLOSE_NEW ||
                          code == ConfigSetManagementControllerC::CLOSE_EDIT;
        // begin() stands last because it opens the set for editing. When it fails, the whole
        // application closes as if no editing had been asked for.
        if (!edit || !CPI::HasProperty(CPI::PROP_CONFIG_WIZARD) || !begin()) {
            Close(code);
        }
    } else if (code == EC_KEY_CONT) {
        if (!runPanel(m_upFlow->GetNextPanelId(), FORWARD)) {
            end(true);
        }
    } else if (code == EC_KEY_QUIT) {
        // The question needs a page behind it.
        SetActiveController(CTL_SETS);
        end(ShowMessage(MsgDefC(MSG_STORE_CONFIG_CHANGES)) == GUI::MessageDialogC::MR_YES);
    } else {
        DestroyController(id);
        // store() uses the controller of each id in this list without a check, so a destroyed page
        // must leave it at once.
        std::erase(m_vPanels, id);
        // Going back from the first page leaves the walk and discards the changes without a
        // question.
        if (!runPanel(m_upFlow->GetPreviousPanelId(), BACK)) {
            end(false);
        }
    }
}

bool ConfigManagementAppC::begin()
{
    // Set before the first page is created, as createPanel() hands it on to the page's model.
    m_spModel->m_spConfigSetProxy = m_spModel->GetSelectedConfigSet();
    return m_spModel->m_spConfigSetProxy &&
           configurator().editConfigSet(m_spModel->m_spConfigSetProxy) == RC_OK &&
           runPanel(m_upFlow->GetFirstPanelId(), FORWARD);
}

// Skips pages that the instrument lacks, in the direction of the walk: if the second of three
// cannot be created, CONT on the first leads to the third and going back from there to the first.
// A negative id means that the walk is over, and the result is false.
bool ConfigManagementAppC::runPanel(long id, DirectionT direction)
{
    for (; id >= 0; id = direction == FORWARD ? m_upFlow->GetNextPanelId() : m_upFlow->GetPreviousPanelId()) {
        // A page that still exists is shown again as it was left.
        if (GetController(id)) {
            return SetActiveController(id);
        }
        if (GUI::ControllerC* const panel = createPanel(id)) {
            m_vPanels.push_back(id);
            return AddController(id, panel, true);
        }
    }
    return false;
}

/** Null when the instrument has no such page of settings. */
GUI::ControllerC* ConfigManagementAppC::createPanel(long id) const
{
    // Held here so that a controller that is no page of settings is deleted on the early return.
    std::unique_ptr<GUI::ControllerC> panel(
        ControllerFactoryContainerC::Instance()->CreateController(static_cast<unsigned long>(id)));
    // The cast also gives null when the factory created nothing, so one check covers both cases.
    auto* const page = dynamic_cast<ConfigControllerI*>(panel.get());
    if (!page) {
        return nullptr;
    }
    page->EnableConfigStore(true);
    if (auto* const model = dynamic_cast<ConfigModelC*>(panel->GetModel())) {
        model->SetConfigSetName(m_spModel->GetConfigSetName());
        // Makes the page load and save in the set that is being edited.
        model->SetConfigSetProxy(m_spModel->m_spConfigSetProxy);
    }
    return panel.release();
}

/** The pages go: the next walk may be through another set. */
void ConfigManagementAppC::end(bool keep)
{
    // Three outcomes: stored, discarded because the user wanted it, and failed to store. The last
    // one discards as well but has its own message.
    const bool stored = keep && store();
    if (!stored) {
        configurator().discardConfigSet(m_spModel->m_spConfigSetProxy);
    }
    GUI::DesktopC::Instance()->MessageShow(stored ? CONFIG_SET_STORED_TOK
                                           : keep ? SETTINGS_NOT_STORED_TOK
                                                  : CONFIG_SET_DISCARDED_TOK,
                                           0, MESSAGE_SECONDS);
    // The list is emptied before the first page is destroyed, so it holds no id of a page that is
    // gone.
    for (const long id : std::exchange(m_vPanels, {})) {
        DestroyController(id);
    }
    // Let go after the pages, whose models were given the same proxy.
    m_spModel->m_spConfigSetProxy = {};
    OnConfigFlowEnd();
    SetActiveController(CTL_SETS);
}

bool ConfigManagementAppC::store()
{
    const GUI::HourGlasC hourGlass;
    // A set that is not in use is just stored. The active one has to be activated again for its
    // changes to take effect.
    if (!m_spModel->IsSelectedInfoConfigActive()) {
        return configurator().storeConfigSet(m_spModel->m_spConfigSetProxy) == RC_OK;
    }
    if (m_spModel->m_spConfigSetProxy->activate(USER_SETS) != RC_OK) {
        return false;
    }
    // Told after the activation has succeeded. Pages that were not visited have no model here and
    // send nothing.
    for (const long id : m_vPanels) {
        if (auto* const model = dynamic_cast<ConfigModelC*>(GetController(id)->GetModel())) {
            model->SendUpdateNotification();
        }
    }
    return true;
}

namespace {

constexpr unsigned long SURVEY_PAGES[] = {CTL_CONFIG_ID_TEMPLATES, CTL_ID_DISPLAY_MASK, CTL_CONFIG_CODING};
constexpr unsigned long GNSS_PAGES[] = {
    CTL_CONFIG_QUALITY_CONTROL, CTL_CONFIG_RAW_DATA_LOGGING, CTL_CONFIG_POINT_OCCUPATION, CTL_CONFIG_ANTENNA,
    CTL_CONFIG_SATELLITES,      CTL_CONFIG_REAL_TIME,        CTL_CONFIG_ASCII_INPUT,      CTL_CONFIG_HALO};
constexpr unsigned long GENERAL_PAGES[] = {CTL_CONFIG_INSTR_ID, CTL_CONFIG_UNITS_FORMATS,
                                           CTL_CONFIG_HOTKEYS_USER_MENU, CTL_CONFIG_LIGHTS_BEEPS};

/** The pages of a set in the order of the menus. */
class ConfigSetPagesC : public ConfigPanelFlowC {
public:
    // The order of the calls is the order of the walk: 3 pages, 8 more on a GPS platform, then 4,
    // so 15 or 7 in all.
    ConfigSetPagesC()
    {
        const auto add = [this](const auto& pages) {
            m_vPages.insert(m_vPages.end(), std::begin(pages), std::end(pages));
        };
        add(SURVEY_PAGES);
        if (GUI::SubSystemC::GetPlatform() == GUI::SP_GPS) {
            add(GNSS_PAGES);
        }
        add(GENERAL_PAGES);
    }

    long GetFirstPanelId() override { return at(0); }
    long GetNextPanelId() override { return at(m_iPage + 1); }
    long GetPreviousPanelId() override { return at(m_iPage - 1); }

private:
    // Moves the position even when it leaves the range and then returns -1, which ends runPanel().
    // With 7 pages the step after index 6 leaves it at 7, and one step back gives the last page
    // again.
    long at(int page)
    {
        m_iPage = page;
        return page >= 0 && page < std::ssize(m_vPages)
                   ? static_cast<long>(m_vPages[static_cast<std::size_t>(page)])
                   : -1;
    }

    std::vector<unsigned long> m_vPages;
    int m_iPage = 0;
};

class ConfigSetsAppC : public ConfigManagementAppC {
public:
    // The base class takes over the flow.
    ConfigSetsAppC() : ConfigManagementAppC(new ConfigSetPagesC) {}
};

// Not used by name: constructing it at program start is what makes the command known, with the
// tester below as its condition.
const ApplicationCommandFactoryC<ConfigSetsAppC, CMD_CONFIG_SETS, 0, MENU_CONFIG_SETS_TOK,
                                 MENU_CONFIG_SETS_TOK, 0, CnfSetMgmtExecTesterC>
    s_configSets;

}  // namespace

bool CnfSetMgmtExecTesterC::CanExecute() const
{
    if (GUI::AppMgntC::GetNumberOfRunningCmdTypes(COMMANDS_PROGRAMS, CommandListingC::Instance()) > 0) {
        // Affects the message alone; the command is refused either way.
        if (!MessagesDisabled()) {
            ShowMessage(MsgDefC(MSG_NOT_NOW));
        }
        return false;
    }
    return DefaultExecuteTesterC::CanExecute();
}

}  // namespace FWK
