#pragma once

#include "GUI_Config.h"
#include "StringC.h"
#include "Tokens/common.h"

#include <chrono>
#include <optional>
#include <span>

/** Values in standard units (m, m/s, rad, m², hPa, °C, days) as the user reads and types them. */
namespace GUI::Units {

struct ShownT {
    StringC text;
    /** Empty when the text contains the unit. */
    StringC unit;
};

/** "1.234 m" */
StringC joined(const ShownT& shown);

/** What is shown = value * factor + offset. */
struct LinearT {
    double factor;
    double offset;
    unsigned short unitTok;

    double show(double value) const { return value * factor + offset; }
    double read(double shown) const { return (shown - offset) / factor; }
};

LinearT distance(ConfigC::UnitDistanceT unit);
LinearT velocity(ConfigC::UnitVelocityT unit);
LinearT area(ConfigC::UnitAreaT unit);
LinearT pressure(ConfigC::UnitPressureT unit);
LinearT temperature(ConfigC::UnitTemperatureT unit);
LinearT angle(ConfigC::UnitAngleT unit);

/** Never "-0.00". */
StringC numberText(double number, int decimals);
std::optional<double> readNumber(const StringC& text);

/** Tokens of words of which one may stand with a number, such as north and south. They are read in the
 * language of the screen and as N, S, E, W, AM and PM. */
using WordsT = std::span<const unsigned short>;
/** Takes the word that stands with the number out of a typed text. Answers the place of the word in `words`,
 * -1 when there is none. */
int takeWord(StringC& text, WordsT words);
inline constexpr unsigned short NORTH_SOUTH[] = {DIRECTION_NORTH_TOK, DIRECTION_SOUTH_TOK};
inline constexpr unsigned short EAST_WEST[] = {DIRECTION_EAST_TOK, DIRECTION_WEST_TOK};
inline constexpr unsigned short AM_PM[] = {TIME_AM_TOK, TIME_PM_TOK};

/** The number with the decimals that it has, but at least and at most so many. */
StringC shortNumberText(double number, int least, int most);

ShownT linearText(double value, const LinearT& unit, int decimals);

/** The units that show feet, inches and eighths. */
bool hasInches(ConfigC::UnitDistanceT unit);
ShownT distanceText(double metres, ConfigC::UnitDistanceT unit, int decimals);
/** With inches: "5' 7 3/8", "5 7", "67\"" or decimal feet. */
std::optional<double> readDistance(const StringC& text, ConfigC::UnitDistanceT unit);

struct AngleFormatT {
    ConfigC::UnitAngleT unit;
    /** Degrees, minutes and seconds obey the resolution, the other units the decimals. */
    ConfigC::ResolutionAngleT resolution;
    int decimals;
};

ShownT angleText(double radians, const AngleFormatT& format);
/** Between 0 and a full turn, after rounding too. */
ShownT fullTurnText(double radians, const AngleFormatT& format);
/** Degrees, minutes and seconds, parted by blanks, dashes or their marks, or as the one number D.MMSSs. */
std::optional<double> readAngle(const StringC& text, ConfigC::UnitAngleT unit);

/** Degrees, minutes and seconds with so many decimals of the seconds. */
StringC dmsText(double radians, int decimals);

/** "07:05:09", with tenths when asked; days are left out. */
StringC timeText(double days, int decimals = 0);
/** As timeText, with "AM" or "PM" in the 12-hour format. */
StringC timeOfDayText(double days, ConfigC::FormatTimeT format, int decimals);
/** Hours beyond a day are counted on. */
StringC elapsedText(double days, int decimals);
/** Reads hours, minutes and seconds, as far as typed, and AM or PM; answers days. `half` says which half of
 * the day counts for a text without AM and PM: 0 or 1 as in AM_PM, -1 when hours count to 24. */
std::optional<double> readTime(const StringC& text, bool elapsed, int half = -1);

std::chrono::year_month_day calendarDay(double mjd);
StringC dateText(double mjd, ConfigC::FormatDateT format);
std::optional<double> readDate(const StringC& text, ConfigC::FormatDateT format);

}  // namespace GUI::Units
