/*
 * Leads the user through the settings pages of a configuration set, either one after another or
 * from a list. One table gives the pages and their order; ConfigSetPagesC walks it and passes over
 * what the sensor, the ports or the user's choice of the reduced way rule out. The first page
 * holds that choice, stored in the set itself, and opens the list with F6. The flow, the list and
 * the pages share one ConfigSetModelC and its proxy, so that they work on the same copy until it
 * is stored or discarded.
 */
#include "Configure/FWK_ConfigWizard.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Records.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

// Goes with both the reading and the writing of the wizard record, so a change to what is stored
// has to be made in both places.
constexpr long VERSION = 1;

// The pages

struct PageT {
    unsigned long controller;
    unsigned short text;
    /** A survey needs the page: it is also shown when the user wants the reduced way. */
    bool isReduced = false;
    bool isGnss = false;
    /** An instrument without a port for it does not have the page. */
    bool needsPort = false;
};

/** In the order of the menus, but what depends on the corrections comes after them. */
constexpr PageT PAGES[] = {
    {CTL_CONFIG_WIZARD, CONFIG_WIZARD_MENU_TOK, true},
    {CTL_CONFIG_ID_TEMPLATES, MENU_ID_TEMPLATES_TOK, true},
    {CTL_ID_DISPLAY_MASK, MENU_DISPLAY_TOK},
    {CTL_CONFIG_CODING, MENU_CODING_TOK, true},
    {CTL_CONFIG_QUALITY_CONTROL, MENU_QUALITY_CONTROL_TOK, false, true},
    {CTL_CONFIG_ANTENNA, MENU_ANTENNA_TOK, true, true},
    {CTL_CONFIG_SATELLITES, MENU_SATELLITES_TOK, false, true},
    {CTL_CONFIG_REAL_TIME, INTERFACE_REAL_TIME_TOK, true, true},
    {CTL_CONFIG_RAW_DATA_LOGGING, MENU_RAW_DATA_TOK, false, true},
    {CTL_CONFIG_POINT_OCCUPATION, MENU_POINT_OCCUPATION_TOK, false, true},
    {CTL_CONFIG_ASCII_INPUT, INTERFACE_ASCII_INPUT_TOK, false, true, true},
    {CTL_CONFIG_HALO, HALO_ANTENNA_TOK, false, true, true},
    {CTL_CONFIG_EXPORT_JOB, INTERFACE_EXPORT_JOB_TOK, false, false, true},
    {CTL_CONFIG_INSTR_ID, MENU_INSTRUMENT_ID_TOK},
    {CTL_CONFIG_UNITS_FORMATS, MENU_UNITS_FORMATS_TOK, true},
    {CTL_CONFIG_HOTKEYS_USER_MENU, MENU_HOTKEYS_TOK},
    {CTL_CONFIG_LIGHTS_BEEPS, LIGHTS_BEEPS_MENU_TOK},
};

// Finds out by creating the controller and destroying it at once; null means that the instrument
// lacks the page. Pages that need no port are not tried.
bool IsThere(const PageT& page)
{
    return !page.needsPort || std::unique_ptr<GUI::ControllerC>(
                                  ControllerFactoryContainerC::Instance()->CreateController(page.controller));
}

/** The pages that this instrument has and the user wants to see. */
class ConfigSetPagesC : public ConfigPanelFlowC {
public:
    unsigned short GetPanelTok() const override { return PAGES[m_iPage].text; }

    // The first page is given without any test, since it holds the choice that the tests for the
    // others depend on.
    long GetFirstPanelId() override
    {
        m_iPage = 0;
        return static_cast<long>(PAGES[0].controller);
    }
    long GetNextPanelId() override { return step(1); }
    long GetPreviousPanelId() override { return step(-1); }

private:
    // Looks in the direction of by for the next page that passes, and returns -1 at either end
    // without moving. On a total station the reduced way goes from index 0 to 1, 3 and 14, and
    // then ends.
    long step(int by)
    {
        // Read again at each step, from the copy being edited, because the user may have changed
        // the choice on the first page in the meantime.
        ConfWizardModelC choice;
        // The cast is not checked at run time: the model of this flow must be a ConfigSetModelC or
        // null.
        if (const auto* const set = static_cast<const ConfigSetModelC*>(GetModel()))
            choice.SetConfigSetProxy(set->m_spConfigSetProxy);
        choice.LoadConfigData();
        for (int next = m_iPage + by; next >= 0 && next < std::ssize(PAGES); next += by) {
            const PageT& page = PAGES[next];
            // IsThere stands last because it may create a controller, which is wasted work for a
            // page that the cheaper tests already rule out.
            if ((page.isReduced || !choice.GetReduced()) && (IsGnss() || !page.isGnss) && IsThere(page)) {
                m_iPage = next;
                return static_cast<long>(page.controller);
            }
        }
        return -1;
    }

    int m_iPage = 0;
};

class QuickAccessPageC : public QuickAccessControllerC {
public:
    QuickAccessPageC() : QuickAccessControllerC(new ConfigSetPagesC) {}
};

class ConfigSetsAppC : public ConfigManagementAppC {
public:
    ConfigSetsAppC() : ConfigManagementAppC(new ConfigSetPagesC) {}
};

/** Leads through the pages of the active set, without the list of sets. */
class ConfigWizardAppC : public ConfigSetsAppC {
public:
    void OnInitApplication() override { BeginConfigFlow(); }
    void OnActiveControllerClosed(long id, long code) override
    {
        // The base class has to deal with the closed page first; only then does GetEditedSet tell
        // whether editing goes on.
        ConfigSetsAppC::OnActiveControllerClosed(id, code);
        // The user has gone back from the first page.
        if (!GetEditedSet())
            Close(EC_KEY_BACK);
    }

protected:
    // There is no list of sets to return to, so the end of the pages ends the application.
    void OnConfigFlowEnd() override { Close(EC_KEY_BACK); }
};

const ControllerFactoryC<ConfWizardControllerC, CTL_CONFIG_WIZARD> s_wizard;
const ControllerFactoryC<QuickAccessPageC, CTL_QUICK_ACCESS> s_quickAccess;
const ApplicationCommandFactoryC<ConfigSetsAppC, CMD_CONFIG_SETS, 0, MENU_CONFIG_SETS_TOK,
                                 MENU_CONFIG_SETS_TOK, 0, CnfSetMgmtExecTesterC>
    s_configSets;
const ApplicationCommandFactoryC<ConfigWizardAppC, CMD_CONFIG_WIZARD, 1, CONFIG_WIZARD_MENU_TOK,
                                 CONFIG_WIZARD_MENU_TOK, 0, CnfSetMgmtExecTesterC>
    s_configWizard;

// The choice

constexpr ChoiceT EXTENTS[] = {{REDUCED_PAGES_TOK, true}, {ALL_PAGES_TOK, false}};

class ConfWizardDlgC : public SettingsPageC<ConfWizardModelC> {
public:
    explicit ConfWizardDlgC(ConfWizardModelC* model) : SettingsPageC(model)
    {
        SetTitleTok(CONFIG_WIZARD_MENU_TOK);
        SetHelpTok(WIZARD_HELP_TOK);
        AddChoice(WIZARD_PAGES_TOK, EXTENTS, &ConfWizardModelC::GetReduced, &ConfWizardModelC::SetReduced);
    }
};

}  // namespace

bool ConfWizardModelC::LoadConfigData()
{
    CPI::ConfigSetArchiveC record(0, SET_WIZARD);
    record.SetConfigSetProxy(GetConfigSetProxy());
    // The value for a set that has no wizard record yet: all pages. The result of the read is not
    // looked at, so loading never fails.
    SetReduced(false);
    ReadRecord(record, VERSION, m_Reduced);
    return true;
}

bool ConfWizardModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC record(0, SET_WIZARD);
    record.SetConfigSetProxy(GetConfigSetProxy());
    return WriteRecord(record, VERSION, m_Reduced);
}

ConfWizardControllerC::ConfWizardControllerC()
{
    AddDialog(0, new ConfWizardDlgC(&model()), true);
    SetFunctionKey(KEY_F6, PAGES_KEY_TOK);
}

void ConfWizardControllerC::OnF6Pressed()
{
    // Must come first: the list learns through the set which pages to show, so the choice has to
    // be accepted before it is built.
    if (!Accept())
        return;
    if (auto* const pages = ControllerFactoryContainerC::Instance()->CreateController(CTL_QUICK_ACCESS)) {
        // The list gets the same set model, so its pages edit the same copy. The model is set
        // before the controller is added because OnInitController hands it to the flow.
        pages->SetModel(m_spSet.get());
        AddController(CTL_QUICK_ACCESS, pages, true);
    }
}

// Storing from the list with F1 clears the proxy, so there is nothing left to edit and this page
// closes as well.
void ConfWizardControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    // When the user only leaves the list, this page goes on, and the working copy keeps what was changed
    // there.
    if (code == EC_KEY_QUIT || !m_spSet->m_spConfigSetProxy)
        Close(code);
}

// The list

QuickAccessControllerC::QuickAccessControllerC(ConfigPanelFlowC* flow)
    : m_upFlow(flow),
      m_poPages(new RecordListPageC<EntryT>(*this, CONFIG_CAPTION_TOK, QUICK_ACCESS_TITLE_TOK,
                                            {{PAGE_NAME_TOK, GUI::ListConfigColsC::CW_AUTO,
                                              [](const EntryT& page) { return StringC(0, page.name); }}}))
{
    m_poPages->SetHelpTok(WIZARD_LIST_HELP_TOK);
    // Accepting an entry in the list does the same as the edit key.
    m_poPages->OnAccepted = [this] { OnF3Pressed(); };
    AddDialog(0, m_poPages, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void QuickAccessControllerC::OnInitController()
{
    m_upFlow->SetModel(GetModel());
    // Sets the flow to its start. The first page itself is left out of the list, since the list is
    // opened from it.
    if (m_upFlow->GetFirstPanelId() < 0)
        return;
    std::vector<EntryT> pages;
    // GetPanelTok names the page that the last step reached, so it must be read before the next
    // step.
    for (long id = m_upFlow->GetNextPanelId(); id >= 0; id = m_upFlow->GetNextPanelId())
        pages.push_back({id, m_upFlow->GetPanelTok()});
    // Marks the top entry; with no pages, -1 matches nothing.
    const long first = pages.empty() ? -1 : pages.front().controller;
    m_poPages->Show(pages, [first](const EntryT& page) { return page.controller == first; });
}

void QuickAccessControllerC::OnF1Pressed()
{
    auto* const set = dynamic_cast<ConfigSetModelC*>(GetModel());
    // EndEditing reports the result to the user itself and clears the proxy even if storing
    // failed. Without a proxy there is nothing to store and the list just closes.
    if (set && set->m_spConfigSetProxy)
        set->EndEditing(ConfigSetModelC::STORE);
    Close(EC_KEY_BACK);
}

void QuickAccessControllerC::OnF3Pressed()
{
    auto* const set = dynamic_cast<ConfigSetModelC*>(GetModel());
    const EntryT* const marked = m_poPages->GetMarked();
    // An empty list has no marked entry, and without a set no page could be given its working
    // copy.
    if (!set || !marked)
        return;
    if (GUI::ControllerC* const page = set->CreatePage(static_cast<unsigned long>(marked->controller)))
        AddController(marked->controller, page, true);
}

void QuickAccessControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    GUI::ListMultiColCtrlC& list = *m_poPages->GetTable();
    // Moves on to the next entry however the page was closed, so pressing the edit key again and
    // again leads through the list in order.
    list.SetSelectedId(static_cast<unsigned short>(list.GetSelectedId() + 1));
}

}  // namespace FWK
