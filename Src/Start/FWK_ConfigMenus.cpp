#include "Start/FWK_ConfigMenus.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/MenuHelpers.h"
#include "GUI_SubSystem.h"
#include "Start/FWK_GraphMenu.h"
#include "Tokens/Start.h"

namespace FWK {

using CPI::HasProperty;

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

bool isTps() { return GUI::SubSystemC::GetPlatform() == GUI::SP_TPS; }

bool isGnss() { return GUI::SubSystemC::GetPlatform() == GUI::SP_GPS; }

/** A total station that carries a GNSS antenna. */
bool isTandem()
{
    return AskCommand(CMD_ASK_TANDEM) == 1 || (HasProperty(CPI::PROP_TWO_SENSOR_MODES) && isTps());
}

}  // namespace

ConfigurationSubMenuC::ConfigurationSubMenuC() : SubMenuC(MENU_STATE_CONFIG, KEYS_PLAIN)
{
    SetMenuCaption(*this);
    SetConfigSetTitle(*this, CONFIG_TITLE_TOK);

    if (!HasProperty(CPI::PROP_PLAIN_EDITION) && !HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        AddEntry(1, MENU_CONFIG_SURVEY_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigSurveySubMenuC>);
    AddEntry(2, MENU_CONFIG_INSTRUMENT_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigInstrumentSubMenuC>);
    AddEntry(3, MENU_CONFIG_GENERAL_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigGeneralSubMenuC>);
    AddCommand(4, MENU_CONFIG_INTERFACES_TOK, CMD_CONFIG_INTERFACES);
    if (!HasProperty(CPI::PROP_NO_HELP) && !HasProperty(CPI::PROP_NO_POINT_COPY) && isTandem())
        AddEntry(5, MENU_CONFIG_TANDEM_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigTandemSubMenuC>);
    if (isTps() && HasProperty(CPI::PROP_TWO_SENSOR_MODES) && !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS))
        AddEntry(6, MENU_CONFIG_ROAMER_TOK, OpenNestedMenu<AppConfigureSubMenuC, ConfigRoamerSubMenuC>);
}

ConfigSurveySubMenuC::ConfigSurveySubMenuC() : SubMenuC(MENU_STATE_CONFIG_SURVEY, KEYS_PLAIN)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_SURVEY_TITLE_TOK);

    if (HasProperty(CPI::PROP_ID_TEMPLATES))
        AddCommand(1, MENU_ID_TEMPLATES_TOK, CMD_CONFIG_ID_TEMPLATES);
    AddCommand(2, MENU_DISPLAY_TOK, CMD_CONFIG_DISPLAY);
    if (HasProperty(CPI::PROP_CODING_MENU))
        AddCommand(3, MENU_CODING_TOK, CMD_CONFIG_CODING);
    if (isTps() && HasProperty(CPI::PROP_ENTRY_220))
        AddCommandByName(4, CMD_TPS_220);
    if (HasProperty(CPI::PROP_ENTRY_241))
        AddCommandByName(10, CMD_TPS_241);
    if (!isGnss())
        return;
    AddCommand(5, MENU_QUALITY_CONTROL_TOK, CMD_CONFIG_QUALITY_CONTROL);
    if (HasProperty(CPI::PROP_RAW_DATA_MENU))
        AddCommand(7, MENU_RAW_DATA_TOK, CMD_CONFIG_RAW_DATA_LOGGING);
    AddCommand(6, MENU_POINT_OCCUPATION_TOK, CMD_CONFIG_POINT_OCCUPATION);
    AddOptionalCommand(8, MENU_LOGGING_RULES_TOK, CMD_LOGGING_RULES);
    if (HasProperty(CPI::PROP_RAW_DATA_MENU) && !HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        AddOptionalCommand(9, MENU_SURVEY_OFFSETS_TOK, CMD_SURVEY_OFFSETS);
}

ConfigInstrumentSubMenuC::ConfigInstrumentSubMenuC() : SubMenuC(MENU_STATE_CONFIG_INSTRUMENT, KEYS_PLAIN)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_INSTRUMENT_TITLE_TOK);
    if (isTps())
        AddTpsItems();
    else
        AddGnssItems();
}

void ConfigInstrumentSubMenuC::AddTpsItems()
{
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        if (HasProperty(CPI::PROP_SLOPE_DISTANCES))
            AddCommandByName(1, CMD_TPS_207);
        AddCommandByName(3, CMD_TPS_231);
        AddCommandByName(2, CMD_TPS_203);
    }
    if (HasProperty(CPI::PROP_ENTRY_234))
        AddCommandByName(4, CMD_TPS_234);
    AddCommandByName(6, CMD_TPS_205);
    if (HasProperty(CPI::PROP_INSTRUMENT_ID))
        AddCommandByName(11, CMD_CONFIG_INSTRUMENT_ID, MENU_INSTRUMENT_ID_TOK);
    AddCommandByName(5, CMD_TPS_200);
    AddCommandByName(12, CMD_TPS_247);
}

void ConfigInstrumentSubMenuC::AddGnssItems()
{
    AddCommandByName(7, CMD_CONFIG_ANTENNA, MENU_ANTENNA_TOK);
    AddCommandByName(8, CMD_CONFIG_SATELLITES, MENU_SATELLITES_TOK);
    AddCommandByName(9, CMD_CONFIG_TIME_ZONE, MENU_TIME_ZONE_TOK);
    if (HasProperty(CPI::PROP_INSTRUMENT_ID))
        AddCommandByName(11, CMD_CONFIG_INSTRUMENT_ID, MENU_INSTRUMENT_ID_TOK);
    if (HasProperty(CPI::PROP_IP_PARAMETERS))
        AddCommandByName(10, CMD_CONFIG_IP_PARAMETERS, MENU_IP_PARAMETERS_TOK);
}

ConfigGeneralSubMenuC::ConfigGeneralSubMenuC() : SubMenuC(MENU_STATE_CONFIG_GENERAL, KEYS_PLAIN)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_GENERAL_TITLE_TOK);

    const bool reduced = HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    AddCommandByName(3, CMD_CONFIG_UNITS_FORMATS, MENU_UNITS_FORMATS_TOK);
    if (HasProperty(CPI::PROP_CONFIG_WIZARD) && !reduced) {
        AddCommandByName(1, CMD_CONFIG_WIZARD);
        AddCommandByName(2, CMD_CONFIG_HOTKEYS_USER_MENU, MENU_HOTKEYS_TOK);
    }
    AddCommand(4, MENU_LANGUAGE_TOK, CMD_CONFIG_LANGUAGE);
    if (reduced)
        AddCommand(5, LIGHTS_MENU_TOK, CMD_CONFIG_LIGHTS_BEEPS);
    else
        AddCommandByName(5, CMD_CONFIG_LIGHTS_BEEPS, LIGHTS_BEEPS_MENU_TOK);
    const bool startUpOnly = !reduced && HasProperty(CPI::PROP_START_UP_TEXT);
    AddCommand(6, startUpOnly ? MENU_START_UP_ONLY_TOK : MENU_START_UP_TOK, CMD_CONFIG_START_UP);
}

ConfigTandemSubMenuC::ConfigTandemSubMenuC()
    : ConfigTandemSubMenuC(CMD_CONFIG_TANDEM_POINT_OCCUPATION, CMD_CONFIG_TANDEM_RAW_DATA_LOGGING)
{
}

ConfigTandemSubMenuC::ConfigTandemSubMenuC(unsigned long occupation, unsigned long logging)
    : SubMenuC(MENU_STATE_CONFIG_TANDEM, KEYS_PLAIN)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_TANDEM_TITLE_TOK);

    AddCommand(1, MENU_TANDEM_ANTENNA_TOK, CMD_CONFIG_TANDEM_ANTENNA);
    AddCommand(2, MENU_TANDEM_OCCUPATION_TOK, occupation);
    AddCommand(3, MENU_TANDEM_SATELLITES_TOK, CMD_CONFIG_SATELLITES);
    AddCommand(4, MENU_TANDEM_TIME_TOK, CMD_CONFIG_TIME_ZONE);
    AddCommand(5, MENU_TANDEM_QUALITY_TOK, CMD_CONFIG_QUALITY_CONTROL);
    if (OffersRawDataLogging())
        AddCommand(6, MENU_TANDEM_RAW_DATA_TOK, logging);
}

ConfigRoamerSubMenuC::ConfigRoamerSubMenuC()
    : ConfigTandemSubMenuC(CMD_CONFIG_POINT_OCCUPATION, CMD_CONFIG_RAW_DATA_LOGGING)
{
    SetTitleTok(CONFIG_ROAMER_TITLE_TOK);
    AddCommand(100, MENU_ROAMER_ANTENNA_TOK, CMD_CONFIG_ANTENNA);
}

AppConfigureSubMenuC::AppConfigureSubMenuC()
    : SubMenuAppC(NewMenu<GraphMenuConfigurationC, ConfigurationSubMenuC>())
{
}

AppConfigTandemSubMenuC::AppConfigTandemSubMenuC() : SubMenuAppC(new ConfigTandemSubMenuC) {}

}  // namespace FWK
