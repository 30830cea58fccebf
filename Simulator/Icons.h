#pragma once

/** Glyph of the icon font for a picture of the user interface, 0 for none. */
unsigned glyphOf(int bitmap);

/** Glyphs of the status bar and of the front. */
namespace glyph {

inline constexpr unsigned POSITION = 0xF1A4;
inline constexpr unsigned SATELLITES = 0xF471;
inline constexpr unsigned CORRECTIONS = 0xF002;
inline constexpr unsigned CARD = 0xF479;
inline constexpr unsigned NO_CARD = 0xF1EA;
inline constexpr unsigned BATTERY = 0xF079;
inline constexpr unsigned SHIFT = 0xF636;
inline constexpr unsigned HOURGLASS = 0xF51F;
inline constexpr unsigned UP = 0xF143;
inline constexpr unsigned DOWN = 0xF140;
inline constexpr unsigned LEFT = 0xF141;
inline constexpr unsigned RIGHT = 0xF142;
inline constexpr unsigned ENTER = 0xF311;
inline constexpr unsigned WALK = 0xF583;
inline constexpr unsigned SKY = 0xF590;

}  // namespace glyph
