#include "Start/FWK_StatusMenus.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_HWOptionsCmd.h"
#include "Framework/MenuHelpers.h"
#include "GUI_SubSystem.h"
#include "Start/FWK_GraphMenu.h"
#include "Tokens/Start.h"

namespace FWK {

using CPI::HasProperty;

namespace {

constexpr unsigned long CMD_STATUS_STATION = 414;
constexpr unsigned long CMD_STATUS_TANDEM_ANTENNA = 834;

/** What the real-time question answers when no corrections are used. */
constexpr long REAL_TIME_OFF = 2;

bool usesHalo()
{
    CCF::HaloConfigC config;
    return config.get() == CPI::RC_OK && !config.items.empty() && config.items.front().useDevice;
}

}  // namespace

StatusSubMenuC::StatusSubMenuC() : SubMenuC(MENU_STATE_STATUS, KEYS_PLAIN)
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_TITLE_TOK);

    const bool gnss = GUI::SubSystemC::GetPlatform() == GUI::SP_GPS;
    if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        if (gnss)
            AddEntry(1, MENU_STATUS_SURVEY_TOK, OpenNestedMenu<AppStatusSubMenuC, StatusSurveySubMenuC>);
        else
            AddCommandByName(2, CMD_STATUS_STATION);
    }
    AddCommand(3, MENU_STATUS_BATTERY_TOK, CMD_STATUS_BATTERY);
    AddCommand(4, MENU_STATUS_SYSTEM_TOK, CMD_STATUS_SYSTEM_INFO);
    AddCommand(5, MENU_STATUS_INTERFACES_TOK, CMD_STATUS_INTERFACES);
    if (gnss)
        AddCommand(8, MENU_STATUS_BLUETOOTH_TOK, CMD_STATUS_BLUETOOTH);
    else if (GUI::SubSystemC::GetPlatform() == GUI::SP_TPS)
        AddTpsItems();
}

void StatusSubMenuC::AddTpsItems()
{
    const bool twoModes = HasProperty(CPI::PROP_TWO_SENSOR_MODES);
    const bool reduced = HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    const bool tandem = !twoModes && AskCommand(CMD_ASK_TANDEM) == 1;
    const auto openTandem = OpenNestedMenu<AppStatusSubMenuC, StatusTandemSubMenuC>;
    if (twoModes || tandem)
        AddCommand(8, MENU_STATUS_BLUETOOTH_TOK, CMD_STATUS_BLUETOOTH);
    if (HWOptionsCmdC::IsOffered(CMD_INSTRUMENT_OPTIONS))
        AddCommandByName(6, CMD_INSTRUMENT_OPTIONS);
    if (twoModes && !reduced && usesHalo())
        AddEntry(7, MENU_STATUS_HALO_TOK, openTandem);
    if (tandem && !reduced && !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS)) {
        AddEntry(7, MENU_STATUS_TANDEM_TOK, openTandem);
        if (AskCommand(CMD_ASK_TANDEM_STATUS) == 0)
            DisableMenuItem(7);
    }
}

StatusSurveySubMenuC::StatusSurveySubMenuC() : SubMenuC(MENU_STATE_STATUS_SURVEY, KEYS_PLAIN)
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_SURVEY_TITLE_TOK);
    if (GUI::SubSystemC::GetPlatform() != GUI::SP_GPS)
        return;
    AddCommandByName(2, CMD_STATUS_SATELLITES, MENU_SATELLITES_TOK);
    AddCommand(5, MENU_STATUS_REAL_TIME_TOK, CMD_STATUS_REAL_TIME);
    if (AskCommand(CMD_ASK_REAL_TIME_MODE) == REAL_TIME_OFF)
        DisableMenuItem(5);
    AddCommandByName(1, CMD_STATUS_POSITION, MENU_POSITION_TOK);
    AddCommandByName(3, CMD_STATUS_LOGGING, MENU_STATUS_LOGGING_TOK);
    AddCommandByName(4, CMD_STATUS_INTERNET, MENU_STATUS_INTERNET_TOK);
}

StatusTandemSubMenuC::StatusTandemSubMenuC() : SubMenuC(MENU_STATE_STATUS_TANDEM, KEYS_PLAIN)
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_TANDEM_TITLE_TOK);

    const CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
    AddCommand(1, MENU_TANDEM_STATUS_SATELLITES_TOK, CMD_STATUS_SATELLITES);
    AddCommand(2, MENU_TANDEM_STATUS_REAL_TIME_TOK, CMD_STATUS_REAL_TIME);
    if (const CommandFactoryI* realTime = commands.GetFactory(CMD_STATUS_REAL_TIME);
        realTime && !realTime->SilentQueryCanExecute())
        DisableMenuItem(2);
    AddCommand(3, MENU_TANDEM_STATUS_POSITION_TOK, CMD_STATUS_POSITION);
    if (commands.GetFactory(CMD_CONFIG_RAW_DATA_LOGGING))
        AddCommand(4, MENU_TANDEM_LOGGING_TOK, CMD_STATUS_LOGGING);
    AddOptionalCommand(5, MENU_TANDEM_STATUS_ANTENNA_TOK, CMD_STATUS_TANDEM_ANTENNA);
}

void StatusTandemSubMenuC::OnDialogActivated()
{
    SubMenuC::OnDialogActivated();
    m_oSensor.ActivateStatusMode();
}

void StatusTandemSubMenuC::OnDialogClosed(long code)
{
    m_oSensor.Deactivate();
    SubMenuC::OnDialogClosed(code);
}

AppStatusSubMenuC::AppStatusSubMenuC() : SubMenuAppC(NewMenu<GraphMenuStatusC, StatusSubMenuC>()) {}

}  // namespace FWK
