/*
 * Builds the configuration menus as a tree: a top menu opens nested menus for survey, instrument
 * and general settings and, on suitable instruments, for the GNSS side of a total station. The
 * constructors set the texts and then add entries according to the sensor at work, the properties
 * of the instrument and the presence of tiles. These choices are made while a menu is being built,
 * so an existing menu object does not follow a later change of sensor. The order of the add calls
 * matters, and some entries are added at different places for different instruments.
 */
#include "Start/FWK_ConfigMenus.h"

#include "CPI_Properties.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/MenuHelpers.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Start.h"

namespace FWK {

using CPI::HasProperty;
using PictureT = RSC::BitmapManagerC;

namespace {

// Commands of total-station applications, which bring their texts along.
constexpr unsigned long CMD_TPS_200 = 200;
constexpr unsigned long CMD_TPS_203 = 203;
constexpr unsigned long CMD_TPS_205 = 205;
constexpr unsigned long CMD_TPS_207 = 207;
constexpr unsigned long CMD_TPS_220 = 220;
constexpr unsigned long CMD_TPS_231 = 231;
constexpr unsigned long CMD_TPS_234 = 234;
constexpr unsigned long CMD_TPS_241 = 241;
constexpr unsigned long CMD_TPS_247 = 247;
constexpr unsigned long CMD_LOGGING_RULES = 232;
constexpr unsigned long CMD_SURVEY_OFFSETS = 811;

/** The second brand, which has a shorter choice of settings. */
bool isShort()
{
    // PROP_SECOND_BRAND alone gives true. Together with PROP_SECOND_BRAND_FULL_MENUS, or without
    // the brand, the answer is false.
    return HasProperty(CPI::PROP_SECOND_BRAND) && !HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS);
}

/** A total station that carries a GNSS antenna. */
bool isTandem()
{
    // The second half also counts an instrument with two sensor modes while its total station is
    // at work, even if the command does not answer 1.
    return AskCommand(CMD_ASK_TANDEM) == 1 || (HasProperty(CPI::PROP_TWO_SENSOR_MODES) && IsTotalStation());
}

}  // namespace

ConfigurationSubMenuC::ConfigurationSubMenuC() : SubMenuC(MENU_STATE_CONFIG, GraphicalForm())
{
    if (HasTiles())
        AddQuitKey();
    SetMenuCaption(*this);
    SetConfigSetTitle(*this, CONFIG_TITLE_TOK);
    SetHelpTok(HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_CONFIGURE_MENU_HELP_TOK
                                                           : CONFIGURE_MENU_HELP_TOK);

    if (!HasProperty(CPI::PROP_PLAIN_EDITION) && !HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        AddEntry(MENU_CONFIG_SURVEY_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigSurveySubMenuC>,
                 {PictureT::MENU_SURVEY_CONFIG});
    const short instrument =
        AddEntry(MENU_CONFIG_INSTRUMENT_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigInstrumentSubMenuC>,
                 {PictureT::MENU_INSTR_CONFIG});
    // A temporary menu is built just to learn whether it has entries for this instrument. Its
    // constructor therefore runs without the menu being opened, and must not do anything that
    // outlasts the object.
    if (ConfigInstrumentSubMenuC().IsEmpty())
        DisableMenuItem(instrument);
    AddEntry(MENU_CONFIG_GENERAL_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigGeneralSubMenuC>,
             {PictureT::MENU_GENERAL_CONFIG});
    AddCommand(CMD_CONFIG_INTERFACES, {PictureT::MENU_CNF_COMSETTINGS});
    // isTandem() stands last, so the tandem command is not asked when a property already rules the
    // entry out.
    if (!HasProperty(CPI::PROP_NO_HELP) && !HasProperty(CPI::PROP_NO_POINT_COPY) && isTandem())
        AddEntry(CONFIG_TANDEM_TITLE_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigTandemSubMenuC>);
    // With two sensor modes and the total station at work isTandem() is true as well, so this
    // entry can stand next to the tandem entry.
    if (IsTotalStation() && HasProperty(CPI::PROP_TWO_SENSOR_MODES) &&
        !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS))
        AddEntry(CONFIG_ROAMER_TITLE_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigRoamerSubMenuC>);
}

ConfigSurveySubMenuC::ConfigSurveySubMenuC() : SubMenuC(MENU_STATE_CONFIG_SURVEY, GraphicalForm())
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_SURVEY_TITLE_TOK);
    SetHelpTok(CONFIG_SURVEY_MENU_HELP_TOK);

    const bool secondBrand = HasProperty(CPI::PROP_SECOND_BRAND);
    // One entry with two possible places: the second brand gets it first, the others after raw
    // data logging. The later place lies behind the return for instruments without GNSS, so a
    // total station of the first brand does not get it here.
    const auto addOccupation = [this] {
        AddCommand(CMD_CONFIG_POINT_OCCUPATION, {PictureT::MENU_POINT_OCC, L_GMENU_CONFIG_PT_OCC_TOK});
    };
    if (secondBrand)
        addOccupation();
    if (HasProperty(CPI::PROP_ID_TEMPLATES))
        AddCommand(CMD_CONFIG_ID_TEMPLATES);
    if (!secondBrand)
        AddCommand(CMD_CONFIG_DISPLAY, {PictureT::MENU_DSPL_CONFIG, L_GMENU_CONFIG_DISPLAY_TOK});
    if (HasProperty(CPI::PROP_CODING_MENU) && !isShort())
        AddCommand(CMD_CONFIG_CODING, {PictureT::MENU_CODELIST_CONFIG});
    if (IsTotalStation() && HasProperty(CPI::PROP_ENTRY_220))
        AddCommand(CMD_TPS_220);
    if (HasProperty(CPI::PROP_ENTRY_241))
        AddCommand(CMD_TPS_241);
    // Entries from here on need a GNSS sensor at work. Whatever a total station shall show too
    // must be added above.
    if (!IsGnss())
        return;
    // With tiles, quality control is left to the second brand; without tiles both brands have it.
    if (!HasTiles() || secondBrand)
        AddCommand(CMD_CONFIG_QUALITY_CONTROL, {PictureT::MENU_POINT_QUALITY, L_GMENU_CONFIG_QUALITY_TOK});
    if (HasTiles() || HasProperty(CPI::PROP_RAW_DATA_MENU))
        AddCommand(CMD_CONFIG_RAW_DATA_LOGGING,
                   {PictureT::MENU_CNF_RAW_DATA, L_GMENU_CNF_RAWDATA_LOGGING_TOK});
    if (!secondBrand)
        addOccupation();
    AddCommandAs(MENU_LOGGING_RULES_TOK, CMD_LOGGING_RULES);
    if (HasProperty(CPI::PROP_RAW_DATA_MENU) && !HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        AddCommandAs(MENU_SURVEY_OFFSETS_TOK, CMD_SURVEY_OFFSETS);
}

ConfigInstrumentSubMenuC::ConfigInstrumentSubMenuC() : SubMenuC(MENU_STATE_CONFIG_INSTRUMENT, GraphicalForm())
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_INSTRUMENT_TITLE_TOK);
    SetHelpTok(IsTotalStation() ? TOTAL_STATION_SETTINGS_HELP_TOK : CONFIG_INSTRUMENT_MENU_HELP_TOK);
    if (IsTotalStation())
        AddTpsItems();
    else
        AddGnssItems();
}

void ConfigInstrumentSubMenuC::AddTpsItems()
{
    // These entries exist on the reduced instrument alone and come before the common ones, with
    // slope distances as a further condition for the first.
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        if (HasProperty(CPI::PROP_SLOPE_DISTANCES))
            AddCommand(CMD_TPS_207);
        AddCommand(CMD_TPS_231);
        AddCommand(CMD_TPS_203);
    }
    if (HasProperty(CPI::PROP_ENTRY_234))
        AddCommand(CMD_TPS_234);
    AddCommand(CMD_TPS_205);
    if (HasProperty(CPI::PROP_INSTRUMENT_ID))
        AddCommand(CMD_CONFIG_INSTRUMENT_ID);
    AddCommand(CMD_TPS_200);
    AddCommand(CMD_TPS_247);
}

void ConfigInstrumentSubMenuC::AddGnssItems()
{
    AddCommand(CMD_CONFIG_ANTENNA, {PictureT::MENU_ANTENNA_HEIGHT});
    AddCommand(CMD_CONFIG_SATELLITES, {PictureT::MENU_SAT_CONFIG});
    if (isShort())
        AddNmeaOutput();
    AddCommand(CMD_CONFIG_TIME_ZONE, {PictureT::MENU_TIME});
    // With tiles the brand decides, without tiles the property does. A second-brand instrument
    // with tiles has no such entry even if PROP_INSTRUMENT_ID is set.
    if (HasTiles() ? !HasProperty(CPI::PROP_SECOND_BRAND) : HasProperty(CPI::PROP_INSTRUMENT_ID))
        AddCommand(CMD_CONFIG_INSTRUMENT_ID, {PictureT::MENU_INSTR_ID});
    if (HasProperty(CPI::PROP_IP_PARAMETERS))
        AddCommand(CMD_CONFIG_IP_PARAMETERS);
}

// Adds the entry with a text of its own through AddEntry, which gets a ready action. The check for
// a factory is therefore made here, and without one the entry keeps its place but cannot be
// chosen.
void ConfigInstrumentSubMenuC::AddNmeaOutput()
{
    const short item =
        AddEntry(P_CONF_NMEA_OUT_1_TOK, RunCommand(CMD_CONFIG_NMEA_OUTPUT), {PictureT::MENU_CNF_COMSETTINGS});
    if (!CommandFactoryContainerC::Instance()->GetFactory(CMD_CONFIG_NMEA_OUTPUT))
        DisableMenuItem(item);
}

ConfigGeneralSubMenuC::ConfigGeneralSubMenuC() : SubMenuC(MENU_STATE_CONFIG_GENERAL, GraphicalForm())
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_GENERAL_TITLE_TOK);
    SetHelpTok(CONFIG_GENERAL_MENU_HELP_TOK);

    const bool reduced = HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    // The place depends on the tiles. With the wizard property on a full instrument the order is
    // units, wizard, hotkeys, language without tiles, and wizard, hotkeys, units, language with
    // them.
    const auto addUnits = [this] {
        AddCommand(CMD_CONFIG_UNITS_FORMATS, {PictureT::MENU_UNITS, L_GMENU_CONFIG_UNITS_FORMATS_TOK});
    };
    if (!HasTiles())
        addUnits();
    // The wizard property governs the hotkeys entry too, so both appear or are missing together.
    if (HasProperty(CPI::PROP_CONFIG_WIZARD) && !reduced && !isShort()) {
        AddCommand(CMD_CONFIG_WIZARD);
        AddCommand(CMD_CONFIG_HOTKEYS_USER_MENU, {PictureT::MENU_HOTKEYS, L_GMENU_CONFIG_HOTKEYS_USER_TOK});
    }
    if (HasTiles())
        addUnits();
    AddCommand(CMD_CONFIG_LANGUAGE, {PictureT::MENU_LANGUAGE});
    if (reduced)
        AddCommandAs(LIGHTS_MENU_TOK, CMD_CONFIG_LIGHTS_BEEPS);
    else
        AddCommand(CMD_CONFIG_LIGHTS_BEEPS, {PictureT::MENU_DSPL_BEEP_TEXT, L_GMENU_CONFIG_DSP_BEEP_TOK});
    // The reduced instrument takes the second branch even if PROP_START_UP_TEXT is set.
    if (!reduced && HasProperty(CPI::PROP_START_UP_TEXT))
        AddCommandAs(MENU_START_UP_ONLY_TOK, CMD_CONFIG_START_UP);
    else
        AddCommand(CMD_CONFIG_START_UP);
}

ConfigTandemSubMenuC::ConfigTandemSubMenuC()
    : ConfigTandemSubMenuC(CMD_CONFIG_TANDEM_POINT_OCCUPATION, CMD_CONFIG_TANDEM_RAW_DATA_LOGGING)
{
}

// Common layout of the tandem and the roamer menu, which differ in the commands for occupation and
// logging. Both share the state key MENU_STATE_CONFIG_TANDEM.
ConfigTandemSubMenuC::ConfigTandemSubMenuC(unsigned long occupation, unsigned long logging)
    : SubMenuC(MENU_STATE_CONFIG_TANDEM)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_TANDEM_TITLE_TOK);
    SetHelpTok(GNSS_ON_TOTAL_STATION_HELP_TOK);

    AddCommand(CMD_CONFIG_TANDEM_ANTENNA);
    AddCommandAs(MENU_TANDEM_OCCUPATION_TOK, occupation);
    AddCommand(CMD_CONFIG_SATELLITES);
    AddCommand(CMD_CONFIG_TIME_ZONE);
    AddCommand(CMD_CONFIG_QUALITY_CONTROL);
    AddCommand(logging);
}

// The base constructor has already run completely when this body begins. Title and help set here
// replace those of the tandem menu, and the antenna entry follows the entries of the base.
ConfigRoamerSubMenuC::ConfigRoamerSubMenuC()
    : ConfigTandemSubMenuC(CMD_CONFIG_POINT_OCCUPATION, CMD_CONFIG_RAW_DATA_LOGGING)
{
    SetTitleTok(CONFIG_ROAMER_TITLE_TOK);
    SetHelpTok(GNSS_ROVER_HELP_TOK);
    AddCommandAs(MENU_ROAMER_ANTENNA_TOK, CMD_CONFIG_ANTENNA);
}

AppConfigureSubMenuC::AppConfigureSubMenuC() : SubMenuAppC(new ConfigurationSubMenuC) {}

AppConfigTandemSubMenuC::AppConfigTandemSubMenuC() : SubMenuAppC(new ConfigTandemSubMenuC) {}

}  // namespace FWK
