/*
 * Shows, on one tab for each tracked system, the health that the receiver reports for the
 * satellites next to the health that the user wants to be used. A tab reads the reported health
 * again each time it is activated. F5 steps the user's value for the selected satellite in the
 * controller's settings, which the tabs share by reference. CONT assigns these settings to the
 * model and closes the page.
 */
#include "SatTracking.h"

#include "Framework/FWK_StatusController.h"

#include "CPI_Results.h"
#include "CSC_Satellites.h"
#include "CSC_Status.h"
#include "GUI_TabbedDialog.h"
#include "GUI_TableDialog.h"
#include "Tokens/Receiver.h"

namespace FWK {

using SettingsT = CCF::SatSettingsConfigC;

namespace {

struct SystemT {
    std::uint8_t number;
    /** The bit of the system in trackedSystems; 0 for GPS, which is always tracked. */
    std::uint8_t tracked;
    unsigned short name;
    wchar_t letter;
    // Satellite numbers run from 1 up to and including this one. It has to stay below 255, since
    // the loops count in a std::uint8_t, which would wrap to 0 and never end.
    std::uint8_t satellites;
};

constexpr SystemT SYSTEMS[] = {{0, 0, GPS_TAB_TOK, L'G', 32},
                               {1, SettingsT::GLONASS, GLONASS_TOK, L'R', 24},
                               {2, SettingsT::GALILEO, GALILEO_TOK, L'E', 40}};

/** By SettingsT::eSatHealth. */
constexpr unsigned short HEALTHS[] = {HEALTH_AUTOMATIC_TOK, HEALTH_OK_TOK, HEALTH_BAD_TOK};

/** The satellites of one system. */
class ConfigSatTrackingDlgC : public OBS::CommandC, public GUI::TableDialogC {
public:
    ConfigSatTrackingDlgC(const SystemT& system, SettingsT& settings);

    void OnDialogActivated() override;
    /** The next health for the selected satellite. */
    void OnF5Pressed() override;

private:
    enum ColumnT { COLUMN_SATELLITE = 1, COLUMN_RECEIVER, COLUMN_USER };

    void showUser(std::uint8_t satellite);
    void showKey();
    void OnRow(unsigned short, unsigned long) { showKey(); }

    // Refers to an entry of SYSTEMS, which lives as long as the program. The settings below belong
    // to the controller and have to outlive the tab.
    const SystemT& m_oSystem;
    SettingsT& m_oSettings;
    /** By satellite: the receiver knows its health. */
    std::vector<bool> m_vReported;
    OBS::ObserverC m_oObserver{this, &ConfigSatTrackingDlgC::OnRow};
};

// m_vReported gets one entry more than there are satellites, 33 for GPS, so that satellite numbers
// index it directly; entry 0 stays false.
ConfigSatTrackingDlgC::ConfigSatTrackingDlgC(const SystemT& system, SettingsT& settings)
    : m_oSystem(system), m_oSettings(settings), m_vReported(system.satellites + 1U)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(HEALTH_TITLE_TOK);
    SetHelpTok(HEALTH_HELP_TOK);
    auto* const list = new GUI::ListMultiColCtrlC;
    GUI::ListConfigColsC view;
    for (const auto& [column, heading] :
         {std::pair(COLUMN_SATELLITE, SATELLITE_TOK), std::pair(COLUMN_RECEIVER, HEALTH_REPORTED_TOK),
          std::pair(COLUMN_USER, HEALTH_USED_TOK)}) {
        list->AddColTok(heading, 0, column);
        view.AddCol(GUI::ListConfigColsC::CW_10, GUI::ListConfigColsC::AL_LEFT, column);
    }
    list->AddColConfig(view, true);
    list->SetConfig(0);
    for (std::uint8_t satellite = 1; satellite <= system.satellites; ++satellite) {
        list->AddRow(satellite);
        // Gives names such as G01 or R24.
        list->SetCellStr(COLUMN_SATELLITE, satellite, StringC().Format(L"%c%02d", system.letter, satellite));
    }
    AddTable(list);
    // Attached after AddTable, because OnRow leads to showKey, which needs the table.
    m_oObserver.Attach(list->GetSubject());
}

void ConfigSatTrackingDlgC::OnDialogActivated()
{
    CSC::SatelliteStatusT status;
    StatusController()->getSatelliteStatus(status);
    for (std::uint8_t satellite = 1; satellite <= m_oSystem.satellites; ++satellite) {
        // A satellite without an entry, or with one that lacks HEALTH_KNOWN, is shown as not
        // available and stays closed to F5.
        const CSC::SatStatT* const seen = status.GetSatStat(m_oSystem.number, satellite, 0);
        unsigned short health = NOT_AVAILABLE_TOK;
        m_vReported[satellite] = seen && (seen->flags & CSC::SatStatT::HEALTH_KNOWN);
        if (m_vReported[satellite])
            health = seen->flags & CSC::SatStatT::HEALTHY ? HEALTH_OK_TOK : HEALTH_BAD_TOK;
        GetTable()->SetCellTok(COLUMN_RECEIVER, satellite, health, 0);
        showUser(satellite);
    }
    showKey();
    TableDialogC::OnDialogActivated();
}

void ConfigSatTrackingDlgC::showUser(std::uint8_t satellite)
{
    GetTable()->SetCellTok(COLUMN_USER, satellite,
                           HEALTHS[m_oSettings.GetSatHealth(m_oSystem.number, satellite)], 0);
}

/** The user can only judge satellites whose health the receiver reports. */
void ConfigSatTrackingDlgC::showKey()
{
    // An ID of 0 finds the false entry 0, and one beyond the last satellite fails the size test;
    // both disable the key.
    const unsigned short satellite = GetTable()->GetSelectedId();
    const bool seen = satellite < m_vReported.size() && m_vReported[satellite];
    SetFunctionKey(KEY_F5, FKDef(SATELLITE_HEALTH_KEY_TOK, this, seen));
}

void ConfigSatTrackingDlgC::OnF5Pressed()
{
    const auto satellite = static_cast<std::uint8_t>(GetTable()->GetSelectedId());
    // Steps from automatic to OK to bad and round again: from bad, index 2, (2 + 1) % 3 gives 0,
    // automatic.
    const auto next = (m_oSettings.GetSatHealth(m_oSystem.number, satellite) + 1) % std::size(HEALTHS);
    m_oSettings.SetSatHealth(m_oSystem.number, satellite, SettingsT::eSatHealth(next));
    showUser(satellite);
}

}  // namespace

ConfigSatTrackingTabbedControllerC::ConfigSatTrackingTabbedControllerC(GUI::ControllerC* parent,
                                                                       ConfigSatSettingsModelC* model)
    : ControllerC(parent), m_oSettings(model->m_oSettings)
{
    SetModel(model);
    auto* const tabs = new GUI::TabbedDialogC;
    // GPS passes by its 0, the others need their bit. The tabs are settled here, once, when the
    // page is built.
    for (const SystemT& system : SYSTEMS)
        if (system.tracked == 0 || (m_oSettings.trackedSystems & system.tracked))
            tabs->AddPage(new ConfigSatTrackingDlgC(system, m_oSettings), system.name);
    AddDialog(0, tabs, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void ConfigSatTrackingTabbedControllerC::OnF1Pressed()
{
    // The model gets the new settings before Modified is called, so whoever reacts to that call
    // finds them there.
    static_cast<ConfigSatSettingsModelC&>(*GetModel()).m_oSettings = m_oSettings;
    GetModel()->Modified();
    Close(EC_KEY_CONT);
}

}  // namespace FWK
