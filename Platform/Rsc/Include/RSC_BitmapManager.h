#pragma once

namespace RSC {

/** The sizes of the pictures of the user interface, by number. What they look like is known where the screen
 * is painted: in the simulator. */
class BitmapManagerC {
public:
    enum BitmapIndex : int {
        SAT_GPS = 191,
        SAT_GPS_UNUSED = 192,

        // Guidance to a point; the eight directions of the compass begin at 200, the scale labels at 208.
        SUN = 195,
        COMPASS = 199,
        COMPASS_NORTH = 200,
        SCALE_LABEL = 208,
        NORTH = 226,

        // Map
        P_MEAS = 230,
        P_REF = 231,
        P_AVG = 232,
        P_CTRL_2D = 234,
        P_CTRL_3D = 235,
        SCALE_BAR = 246,
        NORTH_ARROW = 247,
        P_MEAS_GREY = 248,
        P_REF_GREY = 249,
        P_AVG_GRAY = 250,
        P_CTRL_2D_GRAY = 252,
        P_CTRL_3D_GRAY = 253,
        P_STATION1 = 254,
        P_ADJ = 256,
        P_ADJ_GRAY = 257,
        P_SPP = 258,
        P_NAV = 260,
        P_NAV_GREY = 261,
        BE_ROVER = 262,
        P_ESTIMATED = 279,
        P_ESTIMATED_GREY = 280,
        ZOOM_IN = 281,
        ZOOM_OUT = 282,
        FIT_ALL = 283,
        P_CROWD = 284,
        /** For a map with the south at its top. */
        NORTH_ARROW_DOWN = 285,
        Z_ARROW = 296,

        // Main menu
        MAIN_PROGRAMS = 236,
        MAIN_MANAGEMENT = 237,
        MAIN_TRANSFER = 238,
        MAIN_CONFIGURATION = 239,
        MAIN_SURVEY = 240,
        MAIN_UTILITIES = 241,
        MAIN_SURVEY_GNSS = 366,

        // Touch icons of the map, then the same pressed
        TOUCH_ARROW = 270,
        TOUCH_WINDOW = 271,
        TOUCH_STATION = 272,
        TOUCH_ARROW_ACT = 273,
        TOUCH_WINDOW_ACT = 274,
        TOUCH_STATION_ACT = 275,
        TOUCH_WINDOW_GREY = 276,
        TOUCH_FIT = 277,

        // Graphical menus
        MENU_ANTENNA_HEIGHT = 336,
        MENU_BATTERY = 338,
        MENU_CALCULATOR = 339,
        MENU_CODELIST_CONFIG = 340,
        MENU_CODELIST_MGMT = 341,
        MENU_COORD_SYS_MGMT = 343,
        MENU_COPY_BETW_JOBS = 344,
        MENU_CURRENT_POS = 345,
        MENU_DSPL_BEEP_TEXT = 346,
        MENU_DSPL_CONFIG = 347,
        MENU_EXPORT_JOB = 348,
        MENU_FILE_VIEWER = 349,
        MENU_FORMAT = 350,
        MENU_GENERAL_CONFIG = 351,
        MENU_HOTKEYS = 352,
        MENU_IMPORT_JOB = 353,
        MENU_INSTR_ID = 354,
        MENU_INSTR_CONFIG = 355,
        MENU_JOB_MGMT = 356,
        MENU_LANGUAGE = 357,
        MENU_POINT_OCC = 359,
        MENU_POINT_QUALITY = 360,
        MENU_REALTIME_STATUS = 363,
        MENU_SAT_CONFIG = 364,
        MENU_SAT_STATUS = 365,
        MENU_SURVEY_CONFIG = 367,
        MENU_SYSTEM_FILES = 368,
        MENU_SYSTEM_INFO = 369,
        MENU_TIME = 370,
        MENU_TRANSFER_OBJ = 372,
        MENU_UNITS = 373,
        MENU_CNF_RAW_DATA = 411,
        MENU_CNF_COMSETTINGS = 412,
        MENU_LOGGING_STATUS = 489,

        SAT_GLONASS = 374,
        SAT_GLONASS_UNUSED = 375,

        INSTRUMENT_TOTAL_STATION = 397,
        INSTRUMENT_GNSS = 398,

        SCALE_END_TOP = 409,
        SCALE_END_BOTTOM = 410,

        SAT_GALILEO = 419,
        SAT_GALILEO_UNUSED = 420,
        SAT_COMPASS = 421,
        SAT_COMPASS_UNUSED = 422,

        NO_BITMAP = 490
    };

    static constexpr unsigned short UNKNOWN = 0xFFFF;

    static BitmapManagerC* Instance();

    /** Both in units of the screen; UNKNOWN when there is no such picture. */
    unsigned short GetWidth(int index) const;
    unsigned short GetHeight(int index) const;
};

}  // namespace RSC
