#pragma once

namespace FWK {

/** Numbers of the instrument's own records, by the archive that keeps them. In CPI::ArchiveC their owner is
 * 0; the records of an add-on have its number as owner. */

// Configuration set
inline constexpr unsigned long SET_WIZARD = 1;
inline constexpr unsigned long SET_IMPORT = 6;
inline constexpr unsigned long SET_EXPORT = 7;
inline constexpr unsigned long SET_FORMAT_MEMORY = 8;
inline constexpr unsigned long SET_USER_MENU_TOTAL_STATION = 101;
inline constexpr unsigned long SET_USER_MENU_GNSS = 102;
inline constexpr unsigned long SET_HOTKEYS_TOTAL_STATION = 103;
inline constexpr unsigned long SET_HOTKEYS_GNSS = 104;
inline constexpr unsigned long SET_DISPLAY_MASK_TOTAL_STATION = 105;  // to 109, one a mask
inline constexpr unsigned long SET_DISPLAY_MASK_GNSS = 110;           // to 114, one a mask
inline constexpr unsigned long SET_UNITS_FORMATS = 116;
inline constexpr unsigned long SET_DATA_MANAGEMENT_PAGE = 119;
inline constexpr unsigned long SET_NEW_POINT = 120;
inline constexpr unsigned long SET_EDIT_POINT = 121;
inline constexpr unsigned long SET_EDIT_LINE = 124;
inline constexpr unsigned long SET_EDIT_AREA = 127;
inline constexpr unsigned long SET_MAP_VIEW = 132;
inline constexpr unsigned long SET_QUALITY_CONTROL = 135;
inline constexpr unsigned long SET_LAST_CODE_KIND = 139;
inline constexpr unsigned long SET_CODING = 140;
inline constexpr unsigned long SET_CODELIST = 144;
inline constexpr unsigned long SET_TRANSFER_CODELISTS = 146;
inline constexpr unsigned long SET_TRANSFER_CONFIG_SETS = 147;
inline constexpr unsigned long SET_TRANSFER_COORDINATE_SYSTEMS = 148;
inline constexpr unsigned long SET_TRANSFER_GEOID_FILES = 149;
inline constexpr unsigned long SET_TRANSFER_CSCS_FILES = 150;
inline constexpr unsigned long SET_TRANSFER_FORMAT_FILES = 151;
inline constexpr unsigned long SET_TRANSFER_JOBS = 152;
inline constexpr unsigned long SET_TRANSFER_ANTENNAS = 154;
inline constexpr unsigned long SET_TRANSFER_GSM_STATIONS = 155;
inline constexpr unsigned long SET_UPLOAD_FIRMWARE = 156;
inline constexpr unsigned long SET_UPLOAD_LANGUAGES = 157;
inline constexpr unsigned long SET_UPLOAD_APPLICATIONS = 159;
inline constexpr unsigned long SET_SEISMIC_RECORDING = 167;
inline constexpr unsigned long SET_TRANSFER_SYSTEM_RAM = 168;
inline constexpr unsigned long SET_POSITION_SENDING = 169;
inline constexpr unsigned long SET_TRANSFER_HOSTS = 176;
inline constexpr unsigned long SET_EXTRA_HOTKEY = 179;
inline constexpr unsigned long SET_CODE_BLOCK = 180;
inline constexpr unsigned long SET_FTP_CLIENT = 182;
inline constexpr unsigned long SET_AUTOSTART = 414;

// System archive
inline constexpr unsigned long SYS_DECIMALS = 143;
inline constexpr unsigned long SYS_LAST_JOBS = 145;
inline constexpr unsigned long SYS_LAST_DTM_JOB = 160;
inline constexpr unsigned long SYS_POINT_OFFSET = 162;
inline constexpr unsigned long SYS_POINT_OFFSET_OTHER = 163;
inline constexpr unsigned long SYS_LAST_ASCII_COMMAND = 165;
inline constexpr unsigned long SYS_LAST_POINT_ID = 166;
inline constexpr unsigned long SYS_FILTER = 181;
/** Whether the survey goes on by itself after a power cut. Only add-ons write it: the instrument reads it
 * after such a cut. It never tells whether a survey is running now. */
inline constexpr unsigned long SYS_SURVEY_RUNNING = 314;
inline constexpr unsigned long SYS_MAIN_MENU_LAYOUT = 421;
inline constexpr unsigned long SYS_WAITING_POINTS = 430;
inline constexpr unsigned long SYS_REFLECTOR_HEIGHT = 431;
inline constexpr unsigned long SYS_LANGUAGE = 500;
inline constexpr unsigned long SYS_SERVICE_CODES = 501;
inline constexpr unsigned long SYS_ANONYMOUS_PASSWORD = 502;
/** The command that the instrument begins with, until its first page is on the screen. When the next start
 * still finds it here, the last one was broken off: the command is left out. */
inline constexpr unsigned long SYS_BEGINNING = 503;
/** While the card with the measurement job is missing: the job in the internal memory that takes its place,
 * and the newest point that it had before. */
inline constexpr unsigned long SYS_JOB_WITHOUT_CARD = 504;

// Temporary archive
inline constexpr unsigned long TMP_SURVEY_PAGE = 300;
inline constexpr unsigned long TMP_NEW_POINT = 301;
inline constexpr unsigned long TMP_EDIT_POINT = 302;
inline constexpr unsigned long TMP_LAST_CODES = 307;
inline constexpr unsigned long TMP_MAP_TEST = 310;
inline constexpr unsigned long TMP_POINT_OFFSET = 311;
inline constexpr unsigned long TMP_POINT_OFFSET_OTHER = 312;
inline constexpr unsigned long TMP_SURVEY_PAGE_GNSS = 317;
inline constexpr unsigned long TMP_INTERFACES_ROW = 413;
inline constexpr unsigned long TMP_INTERFACES_ROW_OTHER = 415;

}  // namespace FWK
