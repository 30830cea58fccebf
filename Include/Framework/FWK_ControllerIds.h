/*
 * Numbers the pages that one room opens for another through ControllerFactoryContainerC, which
 * finds the factory, lets it make the controller and gives the controller the number as its type.
 * The numbers count separately from the commands: the antenna page is 19 here, while
 * CMD_CONFIG_ANTENNA is 201. Both are unsigned long, so the compiler does not notice when one is
 * passed for the other. A number has to stay below 65536, or it would run into the application's
 * part of FactoryKey.
 */
#pragma once

namespace FWK {

/** Controllers by number: pages that menus, configuration flows and other rooms open without knowing their
 * class. */
inline constexpr unsigned long CTL_CONFIG_ASCII_INPUT = 0;
// Unlike in the command list, 0 is a real page here, so it cannot stand for "no controller".
inline constexpr unsigned long CTL_CONFIG_CODING = 2;
inline constexpr unsigned long CTL_QUICK_ACCESS = 3;
inline constexpr unsigned long CTL_ID_DISPLAY_MASK = 4;
inline constexpr unsigned long CTL_CONFIG_HOTKEYS_USER_MENU = 6;
inline constexpr unsigned long CTL_CONFIG_ID_TEMPLATES = 7;
inline constexpr unsigned long CTL_CONFIG_LANGUAGE = 8;
inline constexpr unsigned long CTL_CONFIG_WIZARD = 13;
inline constexpr unsigned long CTL_POINT_ATTRIBUTES = 14;
inline constexpr unsigned long CTL_CODE_FILTER = 15;
inline constexpr unsigned long CTL_TOUCH_CALIBRATION = 16;
inline constexpr unsigned long CTL_CONFIG_HALO = 17;
inline constexpr unsigned long CTL_EDIT_LINE_AREA = 18;
inline constexpr unsigned long CTL_CONFIG_ANTENNA = 19;
inline constexpr unsigned long CTL_BEGIN_PANEL = 100;
inline constexpr unsigned long CTL_COORDINATE_SYSTEMS = 103;
inline constexpr unsigned long CTL_NEW_POINT = 108;
inline constexpr unsigned long CTL_DEVICES = 109;
inline constexpr unsigned long CTL_ID_SURVEY = 114;
inline constexpr unsigned long CTL_SURVEY_CONFIG = 115;
inline constexpr unsigned long CTL_BEFORE_SURVEY = 116;
inline constexpr unsigned long CTL_BLUETOOTH_DEVICES = 117;
inline constexpr unsigned long CTL_ID_CONFIG_ANNOTATIONS = 118;
inline constexpr unsigned long CTL_STATUS_ASCII_INPUT = 119;
inline constexpr unsigned long CTL_GSM_COMMAND_LINE = 121;
inline constexpr unsigned long CTL_SURVEY_GNSS = 123;
inline constexpr unsigned long CTL_CONFIG_REMOTE_INSTR = 214;
inline constexpr unsigned long CTL_CONFIG_INSTR_ID = 404;
inline constexpr unsigned long CTL_CONFIG_EXPORT_JOB = 410;
inline constexpr unsigned long CTL_CONFIG_REAL_TIME = 415;
inline constexpr unsigned long CTL_CONFIG_IP_PARAMETERS = 427;
inline constexpr unsigned long CTL_CONFIG_IP_PORT = 428;
inline constexpr unsigned long CTL_CONFIG_INTERNET = 431;
inline constexpr unsigned long CTL_CONFIG_POSITION_SENDING = 434;
inline constexpr unsigned long CTL_CONFIG_RADIO_ARWEST = 437;
inline constexpr unsigned long CTL_CONFIG_RADIO_SAT3AS = 438;
inline constexpr unsigned long CTL_CONFIG_POINT_OCCUPATION = 450;
inline constexpr unsigned long CTL_CONFIG_QUALITY_CONTROL = 451;
inline constexpr unsigned long CTL_CONFIG_RAW_DATA_LOGGING = 452;
inline constexpr unsigned long CTL_CONFIG_SATELLITES = 453;
inline constexpr unsigned long CTL_CONFIG_UNITS_FORMATS = 454;
inline constexpr unsigned long CTL_CONFIG_LIGHTS_BEEPS = 455;

// Maps that other rooms show among their pages. They work on the model of the page that opens them.
inline constexpr unsigned long CTL_MAP_OF_DATA = 901;
// PageOfModelFactoryC suits such pages. It returns null without a parent, and casts the parent's
// model without a check, so the opening page must pass itself as parent and have a model of the
// expected class.
inline constexpr unsigned long CTL_MAP_OF_BACKSIGHTS = 902;

}  // namespace FWK
