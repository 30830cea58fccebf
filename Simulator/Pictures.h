#pragma once

#include "Brush.h"

/** Glyphs of the icon font for the status bar and the front. */
namespace glyph {

inline constexpr unsigned POSITION = 0xF1A4;
inline constexpr unsigned SATELLITES = 0xF471;
inline constexpr unsigned CORRECTIONS = 0xF002;
inline constexpr unsigned PHONE = 0xF11C;
inline constexpr unsigned RADIO = 0xF43B;
inline constexpr unsigned CABLE = 0xF65C;
inline constexpr unsigned RECORD = 0xF44A;
inline constexpr unsigned AUTO_POINTS = 0xF34E;
inline constexpr unsigned RECORD_AND_POINTS = 0xF34F;
inline constexpr unsigned CARD = 0xF479;
inline constexpr unsigned INTERNAL_MEMORY = 0xF35B;
inline constexpr unsigned BLUETOOTH = 0xF0AF;
inline constexpr unsigned BLUETOOTH_OFF = 0xF0B2;
inline constexpr unsigned LINES = 0xF561;
inline constexpr unsigned CODE = 0xF4F9;
inline constexpr unsigned CODE_OFF = 0xF4FC;
inline constexpr unsigned MODE = 0xF4E1;
/** The full one; those of 10 to 90 percent follow. */
inline constexpr unsigned BATTERY = 0xF079;
inline constexpr unsigned HOURGLASS = 0xF51F;
inline constexpr unsigned WARNING = 0xF026;
inline constexpr unsigned DONE = 0xF12C;
inline constexpr unsigned NOTE = 0xF3E2;
inline constexpr unsigned SHIFT = 0xF636;
inline constexpr unsigned UP = 0xF143;
inline constexpr unsigned DOWN = 0xF140;
inline constexpr unsigned LEFT = 0xF141;
inline constexpr unsigned RIGHT = 0xF142;
inline constexpr unsigned PAGE_UP = 0xF13F;
inline constexpr unsigned PAGE_DOWN = 0xF13C;
inline constexpr unsigned BACKSPACE = 0xF06E;
inline constexpr unsigned POWER = 0xF425;
inline constexpr unsigned LESS = 0xF374;
inline constexpr unsigned MORE = 0xF415;
inline constexpr unsigned WALK = 0xF583;
inline constexpr unsigned TREE = 0xF531;

}  // namespace glyph

/** Paints a picture of the user interface in the middle of a place; false for a number that has none. */
bool paintPicture(BrushC& brush, const PlaceT& place, int bitmap, ColourT colour);
