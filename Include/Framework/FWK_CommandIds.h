/*
 * Gives commands fixed numbers, so that a key, icon or menu can start one without knowing its
 * class or linking to its library. A library registers a factory under the number in
 * CommandFactoryContainerC; whoever holds the number finds the factory there and has it make or
 * run the command. NumberedCommandC does this look-up only when it runs, so a number may be held
 * while its library is absent. The constants are also template arguments of CommandFactoryC, and
 * must therefore stay compile-time values. Each number may occur once only, because the registry
 * keeps the first factory and refuses a second of the same rank.
 */
#pragma once

namespace FWK {

/**
 * Commands by number: everything that a key, an icon, a menu entry or another library can start.
 * The range of a number decides its class (CommandListingC).
 */

// Functions and keys
inline constexpr unsigned long CMD_NOTHING = 0;
// Commands that do something start above 0, because ConfigCommandC marks an empty slot with 0. A
// command with that number could not be told from a slot without one.
inline constexpr unsigned long CMD_TOGGLE_GSM_CONNECT = 6;
inline constexpr unsigned long CMD_DELETE_LAST_POINT = 7;
inline constexpr unsigned long CMD_TOGGLE_DIRECTION_REFERENCE = 8;
inline constexpr unsigned long CMD_TOGGLE_METRE_INT_FOOT = 9;
inline constexpr unsigned long CMD_TOGGLE_METRE_US_FOOT = 10;
// The six keys follow one another without a gap, so key n has the number 12 + n: F4 gives 16. A
// number put between them would break this reckoning.
inline constexpr unsigned long CMD_PRESS_F1 = 13;
inline constexpr unsigned long CMD_PRESS_F2 = 14;
inline constexpr unsigned long CMD_PRESS_F3 = 15;
inline constexpr unsigned long CMD_PRESS_F4 = 16;
inline constexpr unsigned long CMD_PRESS_F5 = 17;
inline constexpr unsigned long CMD_PRESS_F6 = 18;
inline constexpr unsigned long CMD_FREE_CODE = 19;
// A gap in this list is not proof of a free number. HWOptionsCmdC, for example, speaks of commands
// 4, 25, 26 and 47, which have no constant here.
inline constexpr unsigned long CMD_TOGGLE_QUICK_CODE = 28;
inline constexpr unsigned long CMD_TOGGLE_SCREEN_LIGHT = 32;
inline constexpr unsigned long CMD_STANDARD_FREE_CODE = 33;
inline constexpr unsigned long CMD_TOGGLE_TOUCH_SCREEN = 35;
inline constexpr unsigned long CMD_NEW_LINE = 37;
inline constexpr unsigned long CMD_NEW_AREA = 38;
inline constexpr unsigned long CMD_NEW_LINE_QUICK = 39;
inline constexpr unsigned long CMD_NEW_AREA_QUICK = 40;
inline constexpr unsigned long CMD_CLOSE_LINES_AREAS = 41;
inline constexpr unsigned long CMD_FUNC_REOPEN_LAST_LINE_QUICK_ID = 42;
inline constexpr unsigned long CMD_REOPEN_LAST_AREA = 43;
inline constexpr unsigned long CMD_CHANGE_SURVEY_MODE = 46;
inline constexpr unsigned long CMD_SWITCH_SATELLITES_USED = 48;

// Configuration
inline constexpr unsigned long CMD_CONFIG_ANTENNA = 201;
inline constexpr unsigned long CMD_CONFIG_CODING = 204;
inline constexpr unsigned long CMD_CONFIG_DISPLAY = 206;
// ConfigCommandC keeps the user's choices as plain numbers in the configuration set, even while no
// library registers them. A number that is given to another command later would therefore start
// that command from an old slot, so a retired number should not be used again.
inline constexpr unsigned long CMD_CONFIG_HOTKEYS_USER_MENU = 213;
inline constexpr unsigned long CMD_CONFIG_ID_TEMPLATES = 214;
inline constexpr unsigned long CMD_CONFIG_INTERFACES = 216;
inline constexpr unsigned long CMD_CONFIG_LANGUAGE = 217;
inline constexpr unsigned long CMD_CONFIG_LIGHTS_BEEPS = 218;
inline constexpr unsigned long CMD_CONFIG_RAW_DATA_LOGGING = 219;
inline constexpr unsigned long CMD_CONFIG_START_UP = 221;
inline constexpr unsigned long CMD_CONFIG_POINT_OCCUPATION = 222;
inline constexpr unsigned long CMD_CONFIG_QUALITY_CONTROL = 223;
inline constexpr unsigned long CMD_CONFIG_TANDEM_ANTENNA = 228;
inline constexpr unsigned long CMD_CONFIG_UNITS_FORMATS = 235;
inline constexpr unsigned long CMD_CONFIG_TANDEM_POINT_OCCUPATION = 243;
inline constexpr unsigned long CMD_CONFIG_TANDEM_RAW_DATA_LOGGING = 244;
inline constexpr unsigned long CMD_CONFIG_COMMUNICATION = 246;

// Status
inline constexpr unsigned long CMD_STATUS_ASCII_INPUT = 400;
inline constexpr unsigned long CMD_STATUS_BATTERY = 401;
inline constexpr unsigned long CMD_STATUS_INTERFACES = 403;
inline constexpr unsigned long CMD_STATUS_SYSTEM_INFO = 404;
// Whether this command is offered depends on m_bOption3 of HWOptionsCmdC, which names it by its
// value 405. Changing the number here means changing it there too.
inline constexpr unsigned long CMD_INSTRUMENT_OPTIONS = 405;
inline constexpr unsigned long CMD_STATUS_LOGGING = 406;
inline constexpr unsigned long CMD_STATUS_INTERNET = 410;
inline constexpr unsigned long CMD_STATUS_POSITION = 411;
inline constexpr unsigned long CMD_STATUS_REAL_TIME = 412;
inline constexpr unsigned long CMD_STATUS_SATELLITES = 413;

// Management
inline constexpr unsigned long CMD_ANTENNAS = 600;
inline constexpr unsigned long CMD_CODELISTS = 601;
inline constexpr unsigned long CMD_CONFIG_SETS = 602;
inline constexpr unsigned long CMD_COORDINATE_SYSTEMS = 603;
inline constexpr unsigned long CMD_DATA_MANAGEMENT = 604;
inline constexpr unsigned long CMD_DATA_LOG = 605;
inline constexpr unsigned long CMD_EDIT_JOB = 606;
inline constexpr unsigned long CMD_JOBS = 607;
inline constexpr unsigned long CMD_REFLECTORS = 608;

// Export, import, tools
inline constexpr unsigned long CMD_EXPORT = 700;
// CommandListingI has separate class bits for export, import and tools, and only the number tells
// these commands apart. A new one has to lie among the numbers of its own kind.
inline constexpr unsigned long CMD_IMPORT = 720;
inline constexpr unsigned long CMD_CHECK_AND_ADJUST = 740;
inline constexpr unsigned long CMD_COPY_POINTS = 741;
inline constexpr unsigned long CMD_CALCULATOR = 742;

// Further configuration and status
inline constexpr unsigned long CMD_CONFIG_INSTRUMENT_ID = 801;
// Configuration and status go on here, far from their first stretches at 201 and 400. A test for
// 201 to 246 alone would miss CMD_CONFIG_TIME_ZONE, which is 808.
inline constexpr unsigned long CMD_CONFIG_EXPORT_JOB = 803;
inline constexpr unsigned long CMD_CONFIG_NMEA_OUTPUT = 804;
inline constexpr unsigned long CMD_CONFIG_TIME_ZONE = 808;
inline constexpr unsigned long CMD_CONFIG_SATELLITES = 809;
inline constexpr unsigned long CMD_CONFIG_WIZARD = 810;
inline constexpr unsigned long CMD_CONFIG_IP_PARAMETERS = 812;
inline constexpr unsigned long CMD_CONFIG_RADIO_LOON = 813;
inline constexpr unsigned long CMD_CONFIG_RADIO_PACCREST = 814;
inline constexpr unsigned long CMD_CONFIG_RADIO_ARWEST = 815;
inline constexpr unsigned long CMD_CONFIG_RADIO_SAT3AS = 816;
inline constexpr unsigned long CMD_CONFIG_RADIO_EIDER = 818;
inline constexpr unsigned long CMD_STATUS_REFERENCE_MEMORY = 830;
inline constexpr unsigned long CMD_STATUS_REFERENCE_BATTERY = 831;
inline constexpr unsigned long CMD_STATUS_MEMORY = 832;
// The answer lies in the members of the HWOptionsCmdC object, so the caller has to create the
// command, run it and keep it. ExecuteCommand returns only a bool and would lose the flags. They
// count only after Execute has returned 0; the base class returns 1.
inline constexpr unsigned long CMD_HARDWARE_OPTIONS = 833;
inline constexpr unsigned long CMD_STATUS_BLUETOOTH = 835;
inline constexpr unsigned long CMD_STATUS_REMOTE_BATTERY = 836;
inline constexpr unsigned long CMD_SORT_AND_FILTER = 851;
inline constexpr unsigned long CMD_EXPORT_JOB = 871;
inline constexpr unsigned long CMD_IMPORT_JOB = 891;

// Memory devices and transfer
inline constexpr unsigned long CMD_FILE_VIEWER = 910;
inline constexpr unsigned long CMD_FORMAT_MEMORY = 911;
inline constexpr unsigned long CMD_TRANSFER_CODELISTS = 912;
inline constexpr unsigned long CMD_TRANSFER_CONFIG_SETS = 913;
inline constexpr unsigned long CMD_TRANSFER_COORDINATE_SYSTEMS = 914;
inline constexpr unsigned long CMD_TRANSFER_GEOID_FILES = 915;
inline constexpr unsigned long CMD_TRANSFER_CSCS_FILES = 916;
inline constexpr unsigned long CMD_TRANSFER_FORMAT_FILES = 917;
inline constexpr unsigned long CMD_TRANSFER_JOBS = 918;
inline constexpr unsigned long CMD_TRANSFER_SYSTEM_RAM = 919;
inline constexpr unsigned long CMD_TRANSFER_ANTENNAS = 920;
inline constexpr unsigned long CMD_TRANSFER_GSM_STATIONS = 921;
inline constexpr unsigned long CMD_UPLOAD_APPLICATIONS = 922;
inline constexpr unsigned long CMD_UPLOAD_FIRMWARE = 924;
inline constexpr unsigned long CMD_UPLOAD_LANGUAGES = 925;
inline constexpr unsigned long CMD_TRANSFER_PZ90 = 927;
inline constexpr unsigned long CMD_TRANSFER_RADIO_CONFIG = 928;
inline constexpr unsigned long CMD_TRANSFER_HOSTS = 929;
inline constexpr unsigned long CMD_FTP_CLIENT = 930;

// Codes
inline constexpr unsigned long CMD_CODES = 950;
inline constexpr unsigned long CMD_CODE_GROUPS = 951;

// Questions: the result of Execute is the answer
inline constexpr unsigned long CMD_ASK_REAL_TIME_MODE = 955;
// Types of the applications that show the menus of the keys PROG and USER
inline constexpr unsigned long APP_PROG_MENU = 956;
// These two have the same plain type as the commands, so the compiler accepts them where a command
// number is expected.
inline constexpr unsigned long APP_USER_MENU = 957;
inline constexpr unsigned long CMD_ASK_PORT = 964;
inline constexpr unsigned long CMD_ASK_STATION = 966;
inline constexpr unsigned long CMD_CHECK_INTERFACES = 967;
inline constexpr unsigned long CMD_CHILDREN = 968;
inline constexpr unsigned long CMD_SERVICE_1 = 969;
inline constexpr unsigned long CMD_SERVICE_2 = 970;
inline constexpr unsigned long CMD_ASK_RAW_DATA_RATE = 971;
inline constexpr unsigned long CMD_ASK_TANDEM = 972;
inline constexpr unsigned long CMD_ASK_RAW_DATA_LOGGING = 973;
inline constexpr unsigned long CMD_GNSS_MODE_ON = 974;
inline constexpr unsigned long CMD_GNSS_MODE_OFF = 975;
inline constexpr unsigned long CMD_ASK_TANDEM_STATUS = 976;
inline constexpr unsigned long CMD_ASK_BLUETOOTH_LIMIT = 980;
inline constexpr unsigned long CMD_REFERENCE_TO_ROVER = 982;
inline constexpr unsigned long CMD_ASK_PORT_REMOTE = 984;
inline constexpr unsigned long CMD_ASK_GNSS_ANTENNA = 986;
inline constexpr unsigned long CMD_ASK_GNSS_MODE = 987;
/** Run when the survey with the receiver begins; on instruments with two sensor modes also when an
 * application begins or ends while a survey is open. */
inline constexpr unsigned long CMD_APPLICATIONS_CHANGED = 988;
// Lying between 955 and 991 does not make a command a question: 988 is run to announce an event.
// Do not use the range to decide whether a result is an answer.
inline constexpr unsigned long CMD_HALO_PORT_SEARCHED = 989;
inline constexpr unsigned long CMD_HALO_PORT_LEFT = 990;
inline constexpr unsigned long CMD_ASK_AUTO_COORDINATE_SYSTEM = 991;

// For developers
inline constexpr unsigned long CMD_TEST_MENU = 999;

// Application programs: the number is that of the application
inline constexpr unsigned long CMD_SURVEY = 10000;
// As an application number it can also go into FactoryKey, which shifts it left by 16 bits:
// controller 6 of application 10070 gets the key 659947526. Where unsigned long has 32 bits, an
// application number above 65535 would lose its upper bits there.
inline constexpr unsigned long CMD_SETUP = 10070;

}  // namespace FWK
