/*
 * Builds the status menu and the two menus nested in it, one for the survey and one for the
 * tandem, from the sensor type, the tiles and the properties. The entries are chosen in the
 * constructors, and the nested menus open through entries that name the application and the menu
 * to create. The tandem menu also acts while it is open: it puts its sensor into status mode when
 * activated and deactivates it on closing.
 */
#include "Start/FWK_StatusMenus.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_HWOptionsCmd.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/MenuHelpers.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Start.h"

namespace FWK {

using CPI::HasProperty;
using PictureT = RSC::BitmapManagerC;

namespace {

constexpr unsigned long CMD_STATUS_STATION = 414;
constexpr unsigned long CMD_STATUS_TANDEM_ANTENNA = 834;

// A configuration that cannot be read or has no items counts as not in use. Only the first item is
// looked at.
bool usesHalo()
{
    CCF::HaloConfigC config;
    return config.get() == CPI::RC_OK && !config.items.empty() && config.items.front().useDevice;
}

}  // namespace

StatusSubMenuC::StatusSubMenuC() : SubMenuC(MENU_STATE_STATUS, GraphicalForm())
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_TITLE_TOK);
    SetHelpTok(IsGnss() ? STATUS_MENU_HELP_TOK : TOTAL_STATION_STATUS_HELP_TOK);

    // With tiles the entries for satellites, real time and position stand directly in this menu.
    // Without them GNSS finds these one level deeper, in the survey menu, and other sensors get
    // the station command instead; the reduced property drops both.
    if (HasTiles()) {
        AddQuitKey();
        AddCommand(CMD_STATUS_SATELLITES, {PictureT::MENU_SAT_STATUS});
        AddCommandWhenPossible(CMD_STATUS_REAL_TIME,
                               {PictureT::MENU_REALTIME_STATUS, L_GMENU_STATUS_REAL_TIME_TOK});
        AddCommand(CMD_STATUS_POSITION, {PictureT::MENU_CURRENT_POS});
    } else if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        if (IsGnss())
            AddEntry(STATUS_SURVEY_TITLE_TOK, OpenNestedMenu<AppStatusSubMenuC, StatusSurveySubMenuC>);
        else
            AddCommand(CMD_STATUS_STATION);
    }
    AddCommand(CMD_STATUS_BATTERY, {PictureT::MENU_BATTERY, L_GMENU_STATUS_BATTERY_MEM_TOK});
    AddCommand(CMD_STATUS_SYSTEM_INFO, {PictureT::MENU_SYSTEM_INFO, L_GMENU_STATUS_SYS_INFO_TOK});
    AddCommand(CMD_STATUS_INTERFACES);
    // Tiles take precedence over the sensor type, so GNSS with tiles gets logging here and not
    // Bluetooth.
    if (HasTiles())
        AddCommand(CMD_STATUS_LOGGING, {PictureT::MENU_LOGGING_STATUS});
    else if (IsGnss())
        AddCommand(CMD_STATUS_BLUETOOTH);
    else if (IsTotalStation())
        AddTpsItems();
}

void StatusSubMenuC::AddTpsItems()
{
    const bool twoModes = HasProperty(CPI::PROP_TWO_SENSOR_MODES);
    const bool reduced = HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    // The tandem is asked for only without two sensor modes, so twoModes and tandem are never both
    // true. At most one of the two entries below that open the tandem menu is therefore added.
    const bool tandem = !twoModes && AskCommand(CMD_ASK_TANDEM) == 1;
    const auto openTandem = OpenNestedMenu<AppStatusSubMenuC, StatusTandemSubMenuC>;
    if (twoModes || tandem)
        AddCommand(CMD_STATUS_BLUETOOTH);
    if (HWOptionsCmdC::IsOffered(CMD_INSTRUMENT_OPTIONS))
        AddCommand(CMD_INSTRUMENT_OPTIONS);
    if (twoModes && !reduced && usesHalo())
        AddEntry(MENU_STATUS_HALO_TOK, openTandem);
    if (tandem && !reduced && !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS)) {
        const short item = AddEntry(STATUS_TANDEM_TITLE_TOK, openTandem);
        // An answer of 0 leaves the entry in the menu but disabled; this needs the item number
        // that AddEntry returned.
        if (AskCommand(CMD_ASK_TANDEM_STATUS) == 0)
            DisableMenuItem(item);
    }
}

StatusSurveySubMenuC::StatusSurveySubMenuC() : SubMenuC(MENU_STATE_STATUS_SURVEY)
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_SURVEY_TITLE_TOK);
    SetHelpTok(STATUS_MENU_HELP_TOK);
    // For other sensors the menu keeps its titles but gets no entries.
    if (!IsGnss())
        return;
    AddCommand(CMD_STATUS_SATELLITES);
    AddCommandWhenPossible(CMD_STATUS_REAL_TIME);
    AddCommand(CMD_STATUS_POSITION);
    AddCommand(CMD_STATUS_LOGGING);
    AddCommand(CMD_STATUS_INTERNET);
}

StatusTandemSubMenuC::StatusTandemSubMenuC() : SubMenuC(MENU_STATE_STATUS_TANDEM)
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_TANDEM_TITLE_TOK);
    SetHelpTok(STATUS_MENU_HELP_TOK);

    AddCommand(CMD_STATUS_SATELLITES);
    AddCommandWhenPossible(CMD_STATUS_REAL_TIME);
    AddCommand(CMD_STATUS_POSITION);
    // The status of logging depends on another command: it is offered only if there is a factory
    // for configuring raw data logging.
    if (CommandFactoryContainerC::Instance()->GetFactory(CMD_CONFIG_RAW_DATA_LOGGING))
        AddCommand(CMD_STATUS_LOGGING);
    AddCommandAs(MENU_TANDEM_STATUS_ANTENNA_TOK, CMD_STATUS_TANDEM_ANTENNA);
}

void StatusTandemSubMenuC::OnDialogActivated()
{
    SubMenuC::OnDialogActivated();
    m_oSensor.ActivateStatusMode();
}

void StatusTandemSubMenuC::OnDialogClosed(long code)
{
    // The order mirrors the activation: there the base class goes first and the sensor follows,
    // here the sensor is deactivated before the base class closes the dialog.
    m_oSensor.Deactivate();
    SubMenuC::OnDialogClosed(code);
}

AppStatusSubMenuC::AppStatusSubMenuC() : SubMenuAppC(new StatusSubMenuC) {}

}  // namespace FWK
