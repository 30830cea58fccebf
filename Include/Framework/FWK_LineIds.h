/*
 * Numbers the lines of dialogs and display masks, so that a mask can name a line without knowing
 * the class that draws it. FactoryContainerC::CreateComboLineCtrl takes such a number together
 * with a model and an application number. The type is unsigned short, which fits the lower 16 bits
 * that FactoryKey leaves for the number.
 */
#pragma once

namespace FWK {

/** Combo lines by number: the lines from which dialogs and display masks are put together. */
inline constexpr unsigned short LINE_EMPTY = 0;
inline constexpr unsigned short LINE_HALF_EMPTY = 1;
inline constexpr unsigned short LINE_LOG_FILE = 30;
inline constexpr unsigned short LINE_FORMAT_FILE = 31;
inline constexpr unsigned short LINE_AREA_PICKER = 50;
inline constexpr unsigned short LINE_LINE_PICKER = 51;
inline constexpr unsigned short LINE_POINT_PICKER = 52;
inline constexpr unsigned short LINE_DATA_JOB = 60;
inline constexpr unsigned short LINE_DTM_JOB = 61;
inline constexpr unsigned short LINE_JOB = 62;
inline constexpr unsigned short LINE_COORDINATE_SYSTEM = 70;
inline constexpr unsigned short LINE_CSCS = 71;
inline constexpr unsigned short LINE_ELLIPSOID = 72;
inline constexpr unsigned short LINE_GEOID = 73;
inline constexpr unsigned short LINE_PROJECTION = 74;
inline constexpr unsigned short LINE_TRANSFORMATION = 75;
inline constexpr unsigned short LINE_CODELIST = 80;
inline constexpr unsigned short LINE_CONFIG_SET = 90;

// Only the first of a run has a name; the others are reached by adding to it. Annotation 4 is 100
// + 3 = 103, and 104 already belongs to the next run, so there is no room for a fifth.
inline constexpr unsigned short LINE_ANNOTATION_1 = 100;  // to 103
// Twenty numbers: the last is 104 + 19 = 123, directly before LINE_FREE_CODE.
inline constexpr unsigned short LINE_INFO_1 = 104;        // to 123
inline constexpr unsigned short LINE_FREE_CODE = 124;
inline constexpr unsigned short LINE_FREE_CODE_DESCRIPTION = 125;
inline constexpr unsigned short LINE_AUTO_POINTS = 126;
// Also twenty, 127 to 146. An index of 20 counted from 0 would give 147, the point code, so check
// the index before adding it.
inline constexpr unsigned short LINE_ATTRIBUTE_1 = 127;  // to 146
inline constexpr unsigned short LINE_POINT_CODE = 147;
inline constexpr unsigned short LINE_POINT_CODE_AUTO = 148;
inline constexpr unsigned short LINE_POINT_CODE_DESCRIPTION = 149;
inline constexpr unsigned short LINE_POINT_ID = 150;
inline constexpr unsigned short LINE_POINT_ID_AUTO = 151;
inline constexpr unsigned short LINE_QUALITY_HEIGHT = 152;
inline constexpr unsigned short LINE_QUALITY_PLAN = 153;
inline constexpr unsigned short LINE_QUALITY_BOTH = 154;
inline constexpr unsigned short LINE_STANDARD_CODE = 155;
inline constexpr unsigned short LINE_LINEWORK = 156;
inline constexpr unsigned short LINE_CODE_TYPE = 157;

inline constexpr unsigned short LINE_ON_OFF = 201;
inline constexpr unsigned short LINE_YES_NO = 202;
inline constexpr unsigned short LINE_LINE_STYLE = 203;
inline constexpr unsigned short LINE_FREE_CODE_SELECTION = 204;
inline constexpr unsigned short LINE_POINT_CODE_SELECTION = 205;
inline constexpr unsigned short LINE_LINE_COLOUR = 206;

inline constexpr unsigned short LINE_ANTENNA_HEIGHT_STATIC = 240;
inline constexpr unsigned short LINE_ANTENNA_HEIGHT_MOVING = 241;
inline constexpr unsigned short LINE_PRESSURE = 242;
inline constexpr unsigned short LINE_GDOP = 243;
inline constexpr unsigned short LINE_HDOP = 244;
inline constexpr unsigned short LINE_REAL_TIME_POSITIONS = 245;
inline constexpr unsigned short LINE_PDOP = 246;
inline constexpr unsigned short LINE_PERCENT_COMPLETE = 247;
inline constexpr unsigned short LINE_HUMIDITY = 248;
inline constexpr unsigned short LINE_STATIC_OBSERVATIONS = 249;
inline constexpr unsigned short LINE_TEMPERATURE_DRY = 250;
inline constexpr unsigned short LINE_TEMPERATURE_WET = 251;
inline constexpr unsigned short LINE_TIME_AT_POINT = 252;
inline constexpr unsigned short LINE_VDOP = 253;
inline constexpr unsigned short LINE_HEIGHT = 281;
// The three tandem qualities lie 138 above their counterparts, 152 to 154, but the time at the
// point lies 81 above its own, 252 to 333. Use the names and not a common offset.
inline constexpr unsigned short LINE_TANDEM_QUALITY_HEIGHT = 290;
inline constexpr unsigned short LINE_TANDEM_QUALITY_PLAN = 291;
inline constexpr unsigned short LINE_TANDEM_QUALITY_BOTH = 292;
inline constexpr unsigned short LINE_TANDEM_TIME_AT_POINT = 333;

// Of total stations; their sensors bring them
inline constexpr unsigned short LINE_HEIGHT_DIFFERENCE = 309;
// These numbers lie below LINE_TANDEM_TIME_AT_POINT, 333, although they come after it. The list is
// not sorted throughout, so compare a new number with the whole list and not just with its
// neighbours.
inline constexpr unsigned short LINE_HORIZONTAL_DISTANCE = 310;
inline constexpr unsigned short LINE_HORIZONTAL_ANGLE = 311;
inline constexpr unsigned short LINE_REFLECTOR_HEIGHT = 321;
inline constexpr unsigned short LINE_VERTICAL_ANGLE = 329;

}  // namespace FWK
