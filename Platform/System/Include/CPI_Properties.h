#pragma once

namespace CPI {

/** Properties of a kind of instrument. Their numbers are fixed: add-on applications ask by them. */
enum PropertyT : int {
    PROP_VIEWER_ON_CARD = 0,
    PROP_TRANSFER_ANY_FILE = 1,
    PROP_SINGLE_FREQUENCY = 2,
    PROP_COLOUR_SCREEN = 3,
    PROP_CONFIG_SETS = 100,
    PROP_LINES_PAGE = 101,
    PROP_AREAS_PAGE = 102,
    PROP_POINT_AVERAGING = 103,
    PROP_ID_TEMPLATES = 104,
    PROP_GRAPHICAL_MENUS = 107,
    PROP_CARD_IS_INTERNAL_MEMORY = 108,
    PROP_SECOND_BRAND = 109,
    PROP_REDUCED_GNSS = 200,
    PROP_SCAN_ALL_FORMATS = 201,
    /** A total station with GNSS functions: the user switches between two sensor modes. */
    PROP_TWO_SENSOR_MODES = 202,
    PROP_SERIES_203 = 203,
    PROP_SERIES_205 = 205,
    PROP_SECOND_BRAND_FULL_MENUS = 206,
    PROP_NO_HELP = 207,
    PROP_JOBS_AND_EXPORT_ONLY = 208,
    PROP_NO_KEY_LIGHT = 209,
    PROP_NO_HOTKEY_PAGES = 211,
    PROP_NO_GSM_PAGES = 212,
    PROP_NO_INSTRUMENT_SELECTION = 213,
    PROP_NO_POINT_COPY = 214,
    PROP_COORDINATE_SYSTEM_LINE = 215,
    PROP_NO_COORDINATE_SYSTEMS = 217,
    PROP_IP_PARAMETERS = 1001,
    PROP_RAW_DATA_MENU = 1006,
    PROP_NO_APPLICATION_PROGRAMS = 1009,
    PROP_L2C_LINE_REDUCED = 1010,
    PROP_GLONASS = 1023,
    PROP_NO_UPDATE_RATE = 1032,
    PROP_START_UP_TEXT = 1043,
    PROP_REMOTE_KEYBOARD_LIGHT = 1048,
    PROP_ANTENNAS_1050 = 1050,
    PROP_GALILEO = 1063,
    PROP_L5 = 1065,
    PROP_SLOPE_DISTANCES = 1066,
    PROP_L2C_LINE = 1068,
    PROP_NTRIP = 2006,
    PROP_AUTO_COORDINATE_SYSTEMS = 2010,
    PROP_CODING_MENU = 2012,
    PROP_INSTRUMENT_ID = 2013,
    PROP_ENTRY_241 = 2014,
    PROP_CONFIG_WIZARD = 2015,
    PROP_OFFICE_TRANSFER = 2017,
    PROP_SBAS_KEY = 2030,
    PROP_REDUCED_PORT_KEYS = 2031,
    PROP_HOST_NAMES = 2033,
    PROP_STATIONS_CHOOSE_ONLY = 2035,
    PROP_FULL_OCCUPATION_PAGE = 2036,
    PROP_ENTRY_220 = 2037,
    PROP_ENTRY_234 = 2038,
    PROP_CODELISTS = 2039,
    PROP_REFLECTORS = 2041,
    PROP_CHANGE_HOTKEYS = 2042,
    PROP_CONFIG_SETS_MENU = 2043,
    PROP_PLAIN_EDITION = 2044,
    PROP_MAP_PAGES = 2045,
    PROP_ANTENNAS_2046 = 2046,
    PROP_ANTENNAS_2048 = 2048,
    PROP_SURVEY = 2049,
    /** Formats of real-time data. */
    PROP_FORMAT_OWN = 3000,
    PROP_FORMAT_OWN_4G = 3002,
    PROP_FORMAT_CMR = 3004,
    PROP_FORMAT_RTCM3 = 3008,
    PROP_FORMAT_RTCM_1_2 = 3010,
    PROP_FORMAT_RTCM_9_2 = 3012,
    PROP_FORMAT_RTCM_18_19 = 3014,
    PROP_FORMAT_RTCM_20_21 = 3016
};

/** Properties of this kind of instrument, by number. They never change while the system runs. */
bool HasProperty(int number);

}  // namespace CPI

namespace CCF {

using CPI::HasProperty;
using CPI::PropertyT;

/** What the sensor of this instrument has. */
class SensorTypePropertiesC {
public:
    /** Whether there is an internal memory beside the card. */
    bool hasInternalMemory() const { return !HasProperty(CPI::PROP_CARD_IS_INTERNAL_MEMORY); }
    bool hasExternalCFCard() const { return true; }
    bool isApplicationLoadingEnabled() const { return true; }
    bool hasRawDataLogging(int) const { return true; }
    bool isEthernetAvail() const { return true; }
    bool hasGlonassFixing() const { return true; }
    bool hasGlonassFixingChoice() const { return true; }
    bool hasExtendedAnglePrecision() const { return true; }
    bool hasAdditionalHotkey() const;
    bool hasRemoteKeyboard() const;
    bool hasWakeUp() const { return false; }
    bool isMachineAutomationSensor() const { return false; }
    bool hasNuthatchFullFeaturesNafta() const { return false; }
    bool hasNuthatchRoboticsFeatures() const { return false; }
    bool hasBTConnectionToHalo() const { return false; }
    bool hasIntegratedME() const { return false; }
    bool isSbasDefault() const { return false; }
    bool usesCorvelAsInternalRadio() const { return false; }
    bool needsRtcm22ForGlonass() const { return false; }

    /** Milliseconds. */
    unsigned long getFixedPosUpdateRate() const { return 200; }
};

}  // namespace CCF
