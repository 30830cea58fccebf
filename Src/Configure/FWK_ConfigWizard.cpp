#include "Configure/FWK_ConfigWizard.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_SubSystem.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

constexpr long VERSION = 1;

// The pages

struct PageT {
    unsigned long controller;
    unsigned short text;
    /** A survey needs it. */
    bool isReduced = false;
    bool isGnss = false;
};

/** In the order of the menus. */
constexpr PageT PAGES[] = {
    {CTL_CONFIG_WIZARD, CONFIG_WIZARD_MENU_TOK, true},
    {CTL_CONFIG_ID_TEMPLATES, MENU_ID_TEMPLATES_TOK, true},
    {CTL_ID_DISPLAY_MASK, MENU_DISPLAY_TOK},
    {CTL_CONFIG_CODING, MENU_CODING_TOK, true},
    {CTL_CONFIG_QUALITY_CONTROL, MENU_QUALITY_CONTROL_TOK, false, true},
    {CTL_CONFIG_RAW_DATA_LOGGING, MENU_RAW_DATA_TOK, false, true},
    {CTL_CONFIG_POINT_OCCUPATION, MENU_POINT_OCCUPATION_TOK, false, true},
    {CTL_CONFIG_ANTENNA, MENU_ANTENNA_TOK, true, true},
    {CTL_CONFIG_SATELLITES, MENU_SATELLITES_TOK, false, true},
    {CTL_CONFIG_REAL_TIME, INTERFACE_REAL_TIME_TOK, true, true},
    {CTL_CONFIG_ASCII_INPUT, INTERFACE_ASCII_INPUT_TOK, false, true},
    {CTL_CONFIG_HALO, HALO_ANTENNA_TOK, false, true},
    {CTL_CONFIG_EXPORT_JOB, INTERFACE_EXPORT_JOB_TOK},
    {CTL_CONFIG_INSTR_ID, MENU_INSTRUMENT_ID_TOK},
    {CTL_CONFIG_UNITS_FORMATS, MENU_UNITS_FORMATS_TOK, true},
    {CTL_CONFIG_HOTKEYS_USER_MENU, MENU_HOTKEYS_TOK},
    {CTL_CONFIG_LIGHTS_BEEPS, LIGHTS_BEEPS_MENU_TOK},
};

/** The pages that this instrument has and the user wants to see. */
class ConfigSetPagesC : public ConfigPanelFlowC {
public:
    unsigned short GetPanelTok() const override { return PAGES[m_iPage].text; }

    long GetFirstPanelId() override
    {
        m_iPage = 0;
        return static_cast<long>(PAGES[0].controller);
    }
    long GetNextPanelId() override { return step(1); }
    long GetPreviousPanelId() override { return step(-1); }

private:
    long step(int by)
    {
        ConfWizardModelC choice;
        if (const auto* const set = static_cast<const ConfigSetModelC*>(GetModel()))
            choice.SetConfigSetProxy(set->m_spConfigSetProxy);
        choice.LoadConfigData();
        const bool isGnss = GUI::SubSystemC::GetPlatform() == GUI::SP_GPS;
        for (int next = m_iPage + by; next >= 0 && next < std::ssize(PAGES); next += by) {
            const PageT& page = PAGES[next];
            if ((page.isReduced || !choice.GetReduced()) && (isGnss || !page.isGnss)) {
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

/** The way through the active set alone. */
class ConfigWizardAppC : public ConfigSetsAppC {
public:
    void OnInitApplication() override { BeginConfigFlow(); }

protected:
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
        AddChoice(WIZARD_PAGES_TOK, EXTENTS, &ConfWizardModelC::GetReduced, &ConfWizardModelC::SetReduced);
    }
};

}  // namespace

bool ConfWizardModelC::LoadConfigData()
{
    CPI::ConfigSetArchiveC record(0, SET_WIZARD);
    record.SetConfigSetProxy(GetConfigSetProxy());
    SetReduced(false);
    long version = 0;
    if (record.Load() && record.GetVersionNumber(version) && version == VERSION)
        record >> m_Reduced;
    return true;
}

bool ConfWizardModelC::StoreConfigData()
{
    CPI::ConfigSetArchiveC record(0, SET_WIZARD);
    record.SetConfigSetProxy(GetConfigSetProxy());
    record.SetVersionNumber(VERSION);
    record << m_Reduced;
    return record.Store();
}

ConfWizardControllerC::ConfWizardControllerC()
{
    AddDialog(0, new ConfWizardDlgC(&model()), true);
    SetFunctionKey(KEY_F6, PAGES_KEY_TOK);
}

void ConfWizardControllerC::OnF6Pressed()
{
    if (!Accept(*GetActiveDialog()))
        return;
    if (auto* const pages = ControllerFactoryContainerC::Instance()->CreateController(CTL_QUICK_ACCESS)) {
        pages->SetModel(m_spSet.get());
        AddController(CTL_QUICK_ACCESS, pages, true);
    }
}

void ConfWizardControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    // Whoever only leaves the list keeps what its pages changed.
    if (code == EC_KEY_QUIT || !m_spSet->m_spConfigSetProxy)
        Close(code);
}

// The list

QuickAccessControllerC::QuickAccessControllerC(ConfigPanelFlowC* flow) : m_upFlow(flow)
{
    constexpr int COLUMN_NAME = 0;
    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(CONFIG_CAPTION_TOK);
    page->SetTitleTok(QUICK_ACCESS_TITLE_TOK);
    m_poPages->AddColTok(PAGE_NAME_TOK, 0, COLUMN_NAME);
    GUI::ListConfigColsC view;
    view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, COLUMN_NAME);
    m_poPages->AddColConfig(view, true);
    m_poPages->SetConfig(0);
    page->AddTable(m_poPages);
    m_oObserver.Attach(m_poPages->GetSubject());
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void QuickAccessControllerC::OnInitController()
{
    m_upFlow->SetModel(GetModel());
    if (m_upFlow->GetFirstPanelId() < 0)
        return;
    for (long id = m_upFlow->GetNextPanelId(); id >= 0; id = m_upFlow->GetNextPanelId()) {
        const auto row = static_cast<unsigned short>(id);
        m_vPages.push_back(row);
        m_poPages->AddRow(row);
        m_poPages->SetCellTok(0, row, m_upFlow->GetPanelTok(), 0);
    }
    if (!m_vPages.empty())
        m_poPages->SetSelectedId(m_vPages.front());
}

void QuickAccessControllerC::OnMenuSelectionDone(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF3Pressed();
}

void QuickAccessControllerC::OnF1Pressed()
{
    auto* const set = dynamic_cast<ConfigSetModelC*>(GetModel());
    if (set && set->m_spConfigSetProxy)
        set->EndEditing(true);
    Close(EC_KEY_BACK);
}

void QuickAccessControllerC::OnF3Pressed()
{
    auto* const set = dynamic_cast<ConfigSetModelC*>(GetModel());
    const unsigned short marked = m_poPages->GetSelectedId();
    if (!set || marked == GUI::ListMultiColCtrlC::NOTHING_SELECTED)
        return;
    if (GUI::ControllerC* const page = set->CreatePage(marked))
        AddController(marked, page, true);
}

void QuickAccessControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    const auto next = std::ranges::find(m_vPages, static_cast<unsigned short>(id)) + 1;
    if (next != m_vPages.end())
        m_poPages->SetSelectedId(*next);
}

}  // namespace FWK
