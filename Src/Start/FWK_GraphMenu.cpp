/*
 * Builds the icon menus for management, transfer, configuration, utilities and status. The base
 * class keeps a map from item number to action; the derived constructors fill it through
 * AddCommand and AddEntry, and a selection looks up the chosen number and runs what is stored
 * there. Item numbers are therefore keys that must be unique within one menu, but they may have
 * gaps and need not follow the order of the calls. Brand and properties are read during
 * construction, so a menu keeps its entries as long as it lives.
 */
#include "Start/FWK_GraphMenu.h"

#include "CMN_Accessor.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/MenuHelpers.h"
#include "RSC_BitmapManager.h"
#include "Start/FWK_ConfigMenus.h"
#include "Start/FWK_UtiMenu.h"
#include "Tokens/Start.h"
#include "Tools/FWK_FileViewer.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;
using BitmapT = RSC::BitmapManagerC;

bool OffersRawDataLogging() { return CCF::SensorTypePropertiesC().hasRawDataLogging(0); }

GraphSubMenuC::GraphSubMenuC(MenuStateKeyT state) { KeepState(state); }

// Ties the key to this menu, where OnSHF6Pressed closes it with EC_KEY_QUIT. The nested
// configuration menus do not call this and so do not set the key.
void GraphSubMenuC::AddQuitKey() { SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this)); }

// A command without a factory stays visible but disabled, so the user sees the same icons whether
// or not the command is available. The factory is looked up once, while the menu is being built.
void GraphSubMenuC::AddCommand(short item, int bitmap, unsigned short text, unsigned long command)
{
    AddEntry(item, bitmap, text, RunCommand(command));
    if (!CommandFactoryContainerC::Instance()->GetFactory(command))
        DisableItem(item);
}

// The action is stored only after the dialog has accepted the item, so the map holds no action for
// an icon that is not there. Storing under a number already in use would replace the earlier
// action.
void GraphSubMenuC::AddEntry(short item, int bitmap, unsigned short text, std::function<void()> action)
{
    if (UTL_CHECK(AddItem(bitmap, text, 0, nullptr, item) == MR_Ok))
        m_mActions[item] = std::move(action);
}

// A selection without a stored action is ignored.
void GraphSubMenuC::OnSelectionDone()
{
    const auto found = m_mActions.find(GetSelected());
    if (found == m_mActions.end())
        return;
    // The action is copied before it runs. If it ended this menu, the map and the function stored
    // in it would be destroyed while that function was still running.
    const std::function<void()> action = found->second;
    action();
}

void GraphSubMenuC::OnSHF6Pressed() { Close(EC_KEY_QUIT); }

GraphMenuManagementC::GraphMenuManagementC() : GraphSubMenuC(MENU_STATE_MANAGEMENT)
{
    AddQuitKey();
    SetCaptionTok(GnssCaptionTok());
    SetTitleTok(MANAGEMENT_TITLE_TOK);
    AddCommand(1, BitmapT::MENU_JOB_MGMT, L_GMENU_MANAGE_JOBS_TOK, CMD_JOBS);
    AddCommand(2, BitmapT::MENU_CODELIST_MGMT, L_GMENU_MANAGE_CODELISTS_TOK, CMD_CODELISTS);
    // Leaving out this item does not touch the numbers of the other two.
    if (!HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS))
        AddCommand(3, BitmapT::MENU_COORD_SYS_MGMT, L_GMENU_MANAGE_COORD_SYS_TOK, CMD_COORDINATE_SYSTEMS);
}

GraphMenuConvertC::GraphMenuConvertC() : GraphSubMenuC(MENU_STATE_TRANSFER)
{
    AddQuitKey();
    SetCaptionTok(GnssCaptionTok());
    SetTitleTok(TRANSFER_TITLE_TOK);
    AddCommand(1, BitmapT::MENU_EXPORT_JOB, L_GMENU_CONVERT_EXP_DATA_TOK, CMD_EXPORT);
    // The numbers go from 1 to 5 and 6, which is harmless because they serve as keys to the
    // actions and not as a count.
    AddCommand(5, BitmapT::MENU_IMPORT_JOB, L_GMENU_CONVERT_IMP_ASCII_RSF_TOK, CMD_IMPORT);
    AddCommand(6, BitmapT::MENU_COPY_BETW_JOBS, L_GMENU_CONVERT_COPY_PTS_TOK, CMD_COPY_POINTS);
}

GraphMenuConfigurationC::GraphMenuConfigurationC() : GraphSubMenuC(MENU_STATE_CONFIG)
{
    AddQuitKey();
    SetCaptionTok(GnssCaptionTok());
    SetConfigSetTitle(*this, CONFIG_TITLE_TOK);
    // The first three entries open menus and have no command, so they go through AddEntry and are
    // not checked for a factory. The fourth is a command and can end up disabled.
    AddEntry(1, BitmapT::MENU_SURVEY_CONFIG, L_GMENU_CONFIG_SURVEY_TOK,
             OpenNestedMenu<AppConfigureSubMenuC, GraphMenuConfigSurveyC>);
    AddEntry(2, BitmapT::MENU_INSTR_CONFIG, L_GMENU_CONFIG_INSTR_TOK,
             OpenNestedMenu<AppConfigureSubMenuC, GraphMenuConfigInstrumentC>);
    AddEntry(3, BitmapT::MENU_GENERAL_CONFIG, L_GMENU_CONFIG_GENERAL_TOK,
             OpenNestedMenu<AppConfigureSubMenuC, GraphMenuConfigGeneralC>);
    AddCommand(4, BitmapT::MENU_CNF_COMSETTINGS, L_MENU_CONFIG_COMM_TOK, CMD_CONFIG_COMMUNICATION);
}

GraphMenuConfigSurveyC::GraphMenuConfigSurveyC() : GraphSubMenuC(MENU_STATE_CONFIG_SURVEY)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_SURVEY_TITLE_TOK);

    const bool secondBrand = HasProperty(CPI::PROP_SECOND_BRAND);
    const bool rawData = OffersRawDataLogging();
    // The entry has number 4 wherever it is added. With raw data logging the first brand gets the
    // items in the order 1, 2, 5, 4, and the second brand without full menus gets 4, 3, 5.
    const auto addOccupation = [this] {
        AddCommand(4, BitmapT::MENU_POINT_OCC, L_GMENU_CONFIG_PT_OCC_TOK, CMD_CONFIG_POINT_OCCUPATION);
    };
    if (secondBrand)
        addOccupation();
    else
        AddCommand(1, BitmapT::MENU_DSPL_CONFIG, L_GMENU_CONFIG_DISPLAY_TOK, CMD_CONFIG_DISPLAY);
    if (!secondBrand || HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS))
        AddCommand(2, BitmapT::MENU_CODELIST_CONFIG, L_GMENU_CONFIG_CODE_TOK, CMD_CONFIG_CODING);
    // Quality control gives way to raw data logging on the first brand, while the second brand can
    // show both. A first-brand instrument without raw data thus gets 1, 2, 3, 4.
    if (secondBrand || !rawData)
        AddCommand(3, BitmapT::MENU_POINT_QUALITY, L_GMENU_CONFIG_QUALITY_TOK, CMD_CONFIG_QUALITY_CONTROL);
    if (rawData)
        AddCommand(5, BitmapT::MENU_CNF_RAW_DATA, L_GMENU_CNF_RAWDATA_LOGGING_TOK,
                   CMD_CONFIG_RAW_DATA_LOGGING);
    if (!secondBrand)
        addOccupation();
}

GraphMenuConfigInstrumentC::GraphMenuConfigInstrumentC() : GraphSubMenuC(MENU_STATE_CONFIG_INSTRUMENT)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_INSTRUMENT_TITLE_TOK);

    const bool secondBrand = HasProperty(CPI::PROP_SECOND_BRAND);
    // The first brand gets items 1 to 4, the second brand with full menus 1 to 3, and the second
    // brand without them 1, 2 and 5, where NMEA output takes the place of the time zone.
    const bool full = !secondBrand || HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS);
    AddCommand(1, BitmapT::MENU_ANTENNA_HEIGHT, L_GMENU_CONFIG_ANTENNA_TOK, CMD_CONFIG_ANTENNA);
    AddCommand(2, BitmapT::MENU_SAT_CONFIG, L_GMENU_CONFIG_SATELLITE_TOK, CMD_CONFIG_SATELLITES);
    if (full)
        AddCommand(3, BitmapT::MENU_TIME, L_GMENU_CONFIG_TIME_ZONE_TOK, CMD_CONFIG_TIME_ZONE);
    else
        AddCommand(5, BitmapT::MENU_CNF_COMSETTINGS, P_CONF_NMEA_OUT_1_TOK, CMD_CONFIG_NMEA_OUTPUT);
    if (!secondBrand)
        AddCommand(4, BitmapT::MENU_INSTR_ID, L_GMENU_CONFIG_INSTR_ID_TOK, CMD_CONFIG_INSTRUMENT_ID);
}

GraphMenuConfigGeneralC::GraphMenuConfigGeneralC() : GraphSubMenuC(MENU_STATE_CONFIG_GENERAL)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(CONFIG_GENERAL_TITLE_TOK);
    // The same condition as for coding and the time zone: the second brand needs the full menus
    // for this entry.
    if (!HasProperty(CPI::PROP_SECOND_BRAND) || HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS))
        AddCommand(1, BitmapT::MENU_HOTKEYS, L_GMENU_CONFIG_HOTKEYS_USER_TOK, CMD_CONFIG_HOTKEYS_USER_MENU);
    AddCommand(2, BitmapT::MENU_UNITS, L_GMENU_CONFIG_UNITS_FORMATS_TOK, CMD_CONFIG_UNITS_FORMATS);
    AddCommand(3, BitmapT::MENU_LANGUAGE, L_GMENU_CONFIG_LANGUAGE_TOK, CMD_CONFIG_LANGUAGE);
    AddCommand(4, BitmapT::MENU_DSPL_BEEP_TEXT, L_GMENU_CONFIG_DSP_BEEP_TOK, CMD_CONFIG_LIGHTS_BEEPS);
}

GraphMenuUtilitiesC::GraphMenuUtilitiesC() : GraphSubMenuC(MENU_STATE_UTILITIES)
{
    AddQuitKey();
    SetCaptionTok(GnssCaptionTok());
    SetTitleTok(UTILITIES_TITLE_TOK);
    AddCommand(1, BitmapT::MENU_FORMAT, L_GMENU_TOOLS_FORMAT_TOK, CMD_FORMAT_MEMORY);
    // Items 2, 3 and 5 start their applications directly and not by a command number, so the
    // missing factory that disables the other items plays no part for them.
    AddEntry(2, BitmapT::MENU_TRANSFER_OBJ, L_GMENU_TOOLS_TRANSFER_TOK, StartApp<AppUtiTransferObjSubMenuC>);
    AddEntry(3, BitmapT::MENU_SYSTEM_FILES, L_GMENU_TOOLS_SYS_FILES_TOK,
             StartApp<AppUtiUploadSysFileSubMenuC>);
    AddCommand(4, BitmapT::MENU_CALCULATOR, L_GMENU_TOOLS_CALCULATOR_TOK, CMD_CALCULATOR);
    AddEntry(5, BitmapT::MENU_FILE_VIEWER, L_GMENU_TOOLS_FILE_VIEWER_TOK, StartFileViewer);
}

GraphMenuStatusC::GraphMenuStatusC() : GraphSubMenuC(MENU_STATE_STATUS)
{
    AddQuitKey();
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(STATUS_TITLE_TOK);
    AddCommand(1, BitmapT::MENU_SAT_STATUS, L_GMENU_STATUS_SAT_TOK, CMD_STATUS_SATELLITES);
    AddCommand(2, BitmapT::MENU_REALTIME_STATUS, L_GMENU_STATUS_REAL_TIME_TOK, CMD_STATUS_REAL_TIME);
    AddCommand(3, BitmapT::MENU_CURRENT_POS, L_GMENU_STATUS_CURR_POS_TOK, CMD_STATUS_POSITION);
    AddCommand(4, BitmapT::MENU_BATTERY, L_GMENU_STATUS_BATTERY_MEM_TOK, CMD_STATUS_BATTERY);
    AddCommand(5, BitmapT::MENU_SYSTEM_INFO, L_GMENU_STATUS_SYS_INFO_TOK, CMD_STATUS_SYSTEM_INFO);
    AddCommand(6, BitmapT::MENU_LOGGING_STATUS, T_STATUS_LOGGING_TOK, CMD_STATUS_LOGGING);
}

}  // namespace FWK
