/*
 * Turns values in standard units into texts and typed texts back into values. Linear units take a
 * factor and an offset from the tables, while angles in degrees, minutes and seconds, feet with
 * inches, times and dates have code of their own. Showing rounds to a whole count of the smallest
 * visible part first and splits that count afterwards, so a carry reaches the larger parts.
 * Reading cuts the text into runs or marked parts, passes them through readNumber and answers
 * nothing when they do not fit together. No state is kept between calls.
 */
#include "Config/Units.h"

#include "Tokens/common.h"

#include <charconv>
#include <numbers>
#include <numeric>
#include <span>

namespace GUI::Units {

namespace {

constexpr double INT_FOOT = 0.3048;
// The 1200.0 makes this a floating division; two integers would give 0.
constexpr double US_FOOT = 1200.0 / 3937;
constexpr double DEGREE = std::numbers::pi / 180;

constexpr double square(double value) { return value * value; }

// Each in the order of its enumeration.
constexpr LinearT DISTANCES[] = {
    {1, 0, UNIT_METRE_TOK},
    {1 / INT_FOOT, 0, UNIT_INT_FOOT_TOK},
    {1 / INT_FOOT, 0, UNIT_INT_FOOT_TOK},
    {1 / US_FOOT, 0, UNIT_US_FOOT_TOK},
    {1 / US_FOOT, 0, UNIT_US_FOOT_TOK},
    {1e-3, 0, UNIT_KILOMETRE_TOK},
    {1 / (5280 * US_FOOT), 0, UNIT_MILE_TOK},
};
// The factors apply to metres per second: 10 m/s show as 36 km/h.
constexpr LinearT VELOCITIES[] = {
    {3.6, 0, UNIT_KILOMETRE_PER_HOUR_TOK},
    {3600 / (5280 * INT_FOOT), 0, UNIT_MILE_PER_HOUR_TOK},
    {3600.0 / 1852, 0, UNIT_KNOT_TOK},
};
// An acre is 43560 square feet, so the two acres differ only by the foot that is squared.
constexpr LinearT AREAS[] = {
    {1, 0, UNIT_SQUARE_METRE_TOK},
    {1 / square(INT_FOOT), 0, UNIT_SQUARE_INT_FOOT_TOK},
    {1 / square(US_FOOT), 0, UNIT_SQUARE_US_FOOT_TOK},
    {1 / (43560 * square(US_FOOT)), 0, UNIT_US_ACRE_TOK},
    {1e-4, 0, UNIT_HECTARE_TOK},
    {1 / (43560 * square(INT_FOOT)), 0, UNIT_INT_ACRE_TOK},
};
// The standard value is in hectopascal, which equals the millibar, hence the factor 1 twice.
// 1013.25 hPa show as about 760 mm or 29.92 inches of mercury.
constexpr LinearT PRESSURES[] = {
    {1, 0, UNIT_MILLIBAR_TOK},
    {1 / 1.33322387415, 0, UNIT_MILLIMETRE_MERCURY_TOK},
    {1 / 33.8638866667, 0, UNIT_INCH_MERCURY_TOK},
    {1, 0, UNIT_HECTOPASCAL_TOK},
    {1 / 68.9475729317, 0, UNIT_PSI_TOK},
};
// The only table with an offset: 20 °C show as 20 * 1.8 + 32 = 68 °F, and reading takes the 32 off
// before it divides.
constexpr LinearT TEMPERATURES[] = {
    {1, 0, UNIT_CELSIUS_TOK},
    {1.8, 32, UNIT_FAHRENHEIT_TOK},
};
// The factors apply to radians: a full turn gives 400 gon, 360 degrees or 6400 mil. Degrees take
// two rows because the enumeration has two units that count in them.
constexpr LinearT ANGLES[] = {
    {200 / std::numbers::pi, 0, UNIT_GON_TOK},
    {1 / DEGREE, 0, UNIT_DEGREE_TOK},
    {1 / DEGREE, 0, UNIT_DEGREE_TOK},
    {3200 / std::numbers::pi, 0, UNIT_MIL_TOK},
};

struct SecondsT {
    int decimals;
    /** Seconds are rounded to a multiple of this step; a step of 60 leaves them out. */
    int step;
};

// Decimals first, then the step, which counts in the last decimal shown: {0, 5} gives multiples of
// 5 seconds, {1, 1} gives tenths, {0, 60} whole minutes.
constexpr SecondsT RESOLUTIONS[] = {{0, 1}, {0, 5}, {0, 10}, {0, 60}, {0, 1}, {1, 1}};

/** A configuration set may come from another instrument: a unit that is unknown here shows as the first one.
 */
template <class Row, std::size_t N>
const Row& rowOf(const Row (&table)[N], int index)
{
    // Negative and too large values both end at row 0, so a foreign enumeration value never reads
    // outside the table.
    return table[index >= 0 && index < int(N) ? index : 0];
}

// The values go into a printf-like format, so each needs exactly the type its conversion names:
// long long for %lld, int for a width given as *.
StringC format(const wchar_t* text, auto... values) { return StringC().Format(text, values...); }

double powerOfTen(int exponent) { return std::pow(10.0, exponent); }

// Calculates in whole counts of the smallest part shown. With whole seconds 12.5° is 45000, which
// splits into 12 degrees, 750 % 60 = 30 minutes and 0 seconds.
StringC dms(double radians, SecondsT seconds)
{
    const long long second = std::llround(powerOfTen(seconds.decimals));
    const long long step = seconds.step;
    // Rounding has to come before the split: 59.7" becomes 60 and so 0°01'00", never 0°00'60".
    // With a step of 5, 12.6" is 2.52 steps, rounded to 3, which gives 15".
    const long long total =
        std::llround(std::fabs(radians) / DEGREE * 3600 * double(second) / double(step)) * step;
    const long long degrees = total / (3600 * second);
    const long long minutes = total / (60 * second) % 60;
    // The sign is written apart because the count is absolute, so -0°30' keeps its dash. An angle
    // that rounds to 0 gets none.
    StringC text = format(L"%s%lld°%02lld'", radians < 0 && total ? L"-" : L"", degrees, minutes);
    if (step == 60)
        return text;
    // The width covers two digits, the point and the decimals: with one decimal it is 4, as in
    // 05.0.
    const int width = seconds.decimals ? seconds.decimals + 3 : 2;
    return text +
           format(L"%0*.*f\"", width, seconds.decimals, double(total % (60 * second)) / double(second));
}

/** Smallest difference that the format shows, in radians. */
double stepOf(const AngleFormatT& format)
{
    // One unit of the last decimal, taken back to radians: 3 decimals in gon are 0.001 / 63.66,
    // about 0.0000157.
    if (format.unit != ConfigC::UA_DMS)
        return powerOfTen(-format.decimals) / angle(format.unit).factor;
    const SecondsT seconds = rowOf(RESOLUTIONS, format.resolution);
    return seconds.step * powerOfTen(-seconds.decimals) * DEGREE / 3600;
}

/** The parts of a text that consist of these characters only. */
std::vector<std::wstring> runsOf(const StringC& text, std::wstring_view characters)
{
    std::vector<std::wstring> runs;
    const std::wstring& all = text.Str();
    // "12:5" gives "12" and "5" with DIGITS. Leading, trailing and repeated separators yield no
    // empty runs.
    for (size_t from = all.find_first_of(characters); from != std::wstring::npos;) {
        // A run that reaches the end of the text finds no end mark; the minimum then gives the
        // text size, and the next search from there ends the loop.
        const size_t to = std::min(all.find_first_not_of(characters, from), all.size());
        runs.push_back(all.substr(from, to - from));
        from = all.find_first_of(characters, to);
    }
    return runs;
}

constexpr std::wstring_view DIGITS = L"0123456789";
constexpr std::wstring_view NUMBER = L"0123456789.";

/** The texts as numbers; nothing when one of them is no number. */
std::optional<std::vector<double>> numbersOf(std::span<const std::wstring> texts)
{
    // No texts give an empty list, not a failure, so callers check the count themselves.
    std::vector<double> numbers;
    for (const std::wstring& text : texts) {
        const std::optional<double> number = readNumber(text);
        if (!number)
            return std::nullopt;
        numbers.push_back(*number);
    }
    return numbers;
}

/** Numbers that stand together, with the mark behind each: degrees, minutes and seconds, or feet and inches.
 */
struct MarkedT {
    struct PartT {
        std::wstring digits;
        /** 0 when there is none. */
        wchar_t mark = 0;
    };
    bool isNegative = false;
    std::vector<PartT> parts;
};

/** Only a dash before the first digit is a sign; further ones part the numbers, as blanks do. */
std::optional<MarkedT> markedOf(const StringC& text, std::wstring_view number, std::wstring_view marks)
{
    // With a slash among the number characters, 5' 7 3/8 yields "5" with its mark, then "7" and
    // "3/8" without one. A mark may follow its number after blanks, but a mark before the first
    // number or a second one behind the same number makes the text unreadable.
    MarkedT marked;
    // Tells whether the previous character belonged to a number; a number character after any
    // other one begins a new part.
    bool isWithin = false;
    for (const wchar_t character : text.Str()) {
        const bool isDigit = number.find(character) != number.npos;
        if (isDigit && !isWithin)
            marked.parts.emplace_back();
        if (isDigit)
            marked.parts.back().digits += character;
        else if (marks.find(character) != marks.npos && !marked.parts.empty() && !marked.parts.back().mark)
            marked.parts.back().mark = character;
        else if (character == L'-' && marked.parts.empty() && !marked.isNegative)
            marked.isNegative = true;
        else if (character != L' ' && character != L'-' && !(character == L'+' && marked.parts.empty()))
            return std::nullopt;
        isWithin = isDigit;
    }
    return marked;
}

/** Reads "12.304" as 12° 30' 40": the digits behind the point are minutes, then seconds. */
std::vector<MarkedT::PartT> partsOfDms(const std::wstring& text)
{
    // The caller has checked that there is exactly one point.
    const size_t point = text.find(L'.');
    std::wstring digits = text.substr(point + 1);
    // Missing places count as zeros behind the digits: "12.5" becomes "5000", thus 12° 50' and not
    // 12° 5'.
    digits.resize(std::max<size_t>(digits.size(), 4), L'0');
    // Digits after the fourth are decimals of the seconds: "12.30405" gives 40.5 seconds.
    return {{text.substr(0, point)}, {digits.substr(0, 2)}, {digits.substr(2, 2) + L"." + digits.substr(4)}};
}

/** Parts a single run of digits into pieces of these lengths, as far as it reaches. */
void partDigits(std::vector<std::wstring>& runs, std::initializer_list<size_t> lengths)
{
    // Texts with separators are already parted, and a run no longer than the first piece is a lone
    // first number, such as the hour "7".
    if (runs.size() != 1 || runs[0].size() <= *lengths.begin())
        return;
    // Empties the list and keeps the run, so that the pieces can take its place.
    const std::wstring all = std::exchange(runs, {})[0];
    size_t from = 0;
    for (const size_t length : lengths)
        if (from < all.size())
            runs.push_back(all.substr(from, length)), from += length;
    // What the lengths leave over stays together: {2, 2} parts "31122024" into 31, 12 and 2024,
    // and "123045.5" into 12, 30 and 45.5.
    if (from < all.size())
        runs.push_back(all.substr(from));
}

struct ClockT {
    // Not limited to a day, since elapsed times use this type too.
    long long hours;
    int minutes;
    double seconds;
};

/** `total` counts seconds or, with decimals, the smallest part of a second that is shown. */
ClockT clockOf(long long total, int decimals)
{
    // With one decimal, a total of 36005 tenths gives 1 hour, 0 minutes and 0.5 seconds.
    const long long second = std::llround(powerOfTen(decimals));
    return {total / (3600 * second), int(total / (60 * second) % 60),
            double(total % (60 * second)) / double(second)};
}

StringC clockText(const ClockT& clock, int decimals)
{
    // Two digits, and with decimals also the point and the decimals.
    const int width = decimals ? decimals + 3 : 2;
    return format(L"%02lld:%02d:%0*.*f", clock.hours, clock.minutes, width, decimals, clock.seconds);
}

constexpr double MS_PER_DAY = 86'400'000;

/** Times are exact to a millisecond; what lies nearer to midnight belongs to the new day. */
double exact(double days) { return std::round(days * MS_PER_DAY) / MS_PER_DAY; }

/** The time of day, rounded down: rounded up, the end of a day would show as 00:00:00 of the next. */
ClockT clockOfDay(double days, int decimals)
{
    // Takes the floor of the rounded value, so the result stays below one day, and negative days
    // work too: -0.25 gives 0.75, which is 18:00.
    const double time = exact(days) - std::floor(exact(days));
    // The product is rounded to whole milliseconds first; a value a hair too small would otherwise
    // lose a whole second in the integer division. That division does the rounding down: 86399999
    // ms give 86399 s, thus 23:59:59.
    return clockOf(std::llround(time * MS_PER_DAY) * std::llround(powerOfTen(decimals)) / 1000, decimals);
}

// Day 0 of the Modified Julian Date, from which all dates here are counted.
constexpr std::chrono::sys_days MJD_0 = std::chrono::year(1858) / 11 / 17;

}  // namespace

StringC joined(const ShownT& shown)
{
    return shown.unit.IsEmpty() ? shown.text : shown.text + L" " + shown.unit;
}

LinearT distance(ConfigC::UnitDistanceT unit) { return rowOf(DISTANCES, unit); }

LinearT velocity(ConfigC::UnitVelocityT unit) { return rowOf(VELOCITIES, unit); }

LinearT area(ConfigC::UnitAreaT unit) { return rowOf(AREAS, unit); }

LinearT pressure(ConfigC::UnitPressureT unit) { return rowOf(PRESSURES, unit); }

LinearT temperature(ConfigC::UnitTemperatureT unit) { return rowOf(TEMPERATURES, unit); }

LinearT angle(ConfigC::UnitAngleT unit) { return rowOf(ANGLES, unit); }

StringC numberText(double number, int decimals)
{
    // Whatever would round to zero is replaced by a plain 0, which drops the sign: -0.004 with 2
    // decimals shows as 0.00.
    const bool isZero = std::fabs(number) < 0.5 * powerOfTen(-decimals);
    return format(L"%.*f", decimals, isZero ? 0.0 : number);
}

std::optional<double> readNumber(const StringC& text)
{
    StringC trimmed = text;
    trimmed.Trim();
    const std::string digits = trimmed.ToNarrow();
    // from_chars takes a minus but no plus, so a single plus is skipped here. "+-5" keeps its plus
    // and is refused below.
    const bool hasPlus = digits.starts_with('+') && !digits.starts_with("+-");
    const char* const first = digits.data() + hasPlus;
    const char* const last = digits.data() + digits.size();
    double number = 0;
    // The fixed format knows no exponent: "1e3" stops at the e and fails the check that the whole
    // text was used. The decimal sign is the point in any locale.
    const auto [end, error] = std::from_chars(first, last, number, std::chars_format::fixed);
    // from_chars also accepts "inf" and "nan", which the last condition refuses. Empty and
    // overflowing texts come back with an error.
    if (error != std::errc() || end != last || !std::isfinite(number))
        return std::nullopt;
    return number;
}

namespace {

/** Each word in all ways to write it, in the order in which they count: where a letter means west in one
 * language and east in another, the one that the instrument speaks decides. */
std::vector<std::pair<StringC, int>> writtenWords(WordsT words)
{
    constexpr std::pair<unsigned short, const wchar_t*> USUAL[] = {
        {DIRECTION_NORTH_TOK, L"N"}, {DIRECTION_SOUTH_TOK, L"S"}, {DIRECTION_EAST_TOK, L"E"},
        {DIRECTION_WEST_TOK, L"W"},  {TIME_AM_TOK, L"AM"},        {TIME_PM_TOK, L"PM"},
    };
    std::vector<std::pair<StringC, int>> written;
    // The words in the language of the screen go first, because takeWord stops at the first match.
    for (size_t i = 0; i < words.size(); ++i)
        written.emplace_back(StringC(0, words[i]), int(i));
    // Adds only the letters whose token the caller asked for, with its place there: for EAST_WEST,
    // E counts as 0 and W as 1.
    for (const auto& [token, text] : USUAL)
        if (const auto word = std::ranges::find(words, token); word != words.end())
            written.emplace_back(text, int(word - words.begin()));
    return written;
}

}  // namespace

// The text changes only when a word is found.
int takeWord(StringC& text, WordsT words)
{
    // The search runs in capitals while the cut is made in the text as typed, so both must keep
    // the same positions.
    StringC capitals = text;
    capitals.ToUpper();
    for (const auto& [written, place] : writtenWords(words)) {
        StringC word = written;
        word.ToUpper();
        // A word without text must not count as found.
        const int at = word.IsEmpty() ? -1 : capitals.Find(word);
        if (at < 0)
            continue;
        // The blank keeps the numbers on both sides apart: "12N30" becomes "12 30", not "1230".
        text = text.Left(at) + L" " + text.Mid(at + word.GetLength());
        text.Trim();
        return place;
    }
    return -1;
}

StringC shortNumberText(double number, int least, int most)
{
    std::wstring text = numberText(number, most).Str();
    // At most `most - least` zeros go, so the zeros of 100 itself stay. With least 1 and most 3,
    // 2.5 goes from "2.500" to "2.5".
    while (most-- > least && text.ends_with(L'0'))
        text.pop_back();
    // With no decimals left, the point would stand alone at the end: "100." becomes "100".
    if (text.ends_with(L'.'))
        text.pop_back();
    return text;
}

ShownT linearText(double value, const LinearT& unit, int decimals)
{
    return {numberText(unit.show(value), decimals), StringC(0, unit.unitTok)};
}

bool hasInches(ConfigC::UnitDistanceT unit)
{
    return unit == ConfigC::UD_IntFootInch || unit == ConfigC::UD_USFootInch;
}

ShownT distanceText(double metres, ConfigC::UnitDistanceT unit, int decimals)
{
    if (!hasInches(unit))
        return linearText(metres, distance(unit), decimals);
    constexpr int EIGHTHS = 8;
    // Counts eighths of an inch, 96 to the foot. 1.7 m are 5.577 feet or 535 eighths: 5 feet, 6
    // inches and 7 eighths.
    const long long total = std::llround(std::fabs(distance(unit).show(metres)) * 12 * EIGHTHS);
    StringC text = format(L"%s%lld' %lld", metres < 0 && total ? L"-" : L"", total / (12 * EIGHTHS),
                          total / EIGHTHS % 12);
    if (const int eighths = int(total % EIGHTHS)) {
        // Shortens the fraction: 4/8 is shown as 1/2.
        const int common = std::gcd(eighths, EIGHTHS);
        text += format(L" %d/%d", eighths / common, EIGHTHS / common);
    }
    return {text + L"\"", {}};
}

std::optional<double> readDistance(const StringC& text, ConfigC::UnitDistanceT unit)
{
    if (!hasInches(unit)) {
        const std::optional<double> number = readNumber(text);
        return number ? std::optional(distance(unit).read(*number)) : std::nullopt;
    }
    // The slash counts as a number character here, so that a fraction stays one part.
    std::optional<MarkedT> typed = markedOf(text, L"0123456789./", L"'\"");
    if (!typed || typed->parts.empty())
        return std::nullopt;
    std::vector<MarkedT::PartT>& parts = typed->parts;
    // Has to be known before the fraction is taken off, since that part may carry the mark: in 7
    // 3/8" it makes the 7 inches too.
    const bool endsInInches = parts.back().mark == L'"';
    double inches = 0;
    if (parts.back().digits.find(L'/') != std::wstring::npos) {
        const auto fraction = numbersOf(runsOf(parts.back().digits, DIGITS));
        // A fraction must be less than 1, which also rules out a zero below the line. Standing
        // alone it needs the inch mark.
        if (!fraction || fraction->size() != 2 || (*fraction)[1] <= (*fraction)[0] ||
            (parts.size() == 1 && !endsInInches))
            return std::nullopt;
        inches = (*fraction)[0] / (*fraction)[1];
        parts.pop_back();
    }
    const auto isOrMay = [&parts](size_t place, wchar_t mark) {
        // A part fits its place when it has the right mark or none.
        return !parts[place].mark || parts[place].mark == mark;
    };
    if (parts.size() > 2 || (parts.size() == 2 && !(isOrMay(0, L'\'') && isOrMay(1, L'"'))))
        return std::nullopt;
    // Without a mark the first number is feet, unless inches are all there is.
    const bool hasFeet =
        parts.size() == 2 || (parts.size() == 1 && (parts[0].mark ? parts[0].mark == L'\'' : !endsInInches));
    double feet = 0;
    // The inches may already hold the fraction: 5' 7 3/8 gives 5 feet and 7 + 0.375 inches, which
    // is 1.7113 m.
    for (size_t i = 0; i < parts.size(); ++i) {
        const std::optional<double> number = readNumber(parts[i].digits);
        if (!number)
            return std::nullopt;
        (hasFeet && i == 0 ? feet : inches) += *number;
    }
    // Beside feet the inches must stay below 12; alone, as in 67", they may be more.
    if (hasFeet && inches >= 12)
        return std::nullopt;
    // The sign covers the sum: -5' 6" is -5.5 feet, not -4.5.
    return distance(unit).read((typed->isNegative ? -1 : 1) * (feet + inches / 12));
}

ShownT angleText(double radians, const AngleFormatT& format)
{
    if (format.unit == ConfigC::UA_DMS)
        return {dms(radians, rowOf(RESOLUTIONS, format.resolution)), {}};
    return linearText(radians, angle(format.unit), format.decimals);
}

ShownT fullTurnText(double radians, const AngleFormatT& format)
{
    constexpr double TURN = 2 * std::numbers::pi;
    // The floor also brings negative angles into the turn: -90° becomes 270°.
    const double turned = radians - std::floor(radians / TURN) * TURN;
    // An angle less than half a step below the full turn would round up to 360°00'00", so it shows
    // as 0: with whole seconds, 359.9999° lacks only 0.36".
    return angleText(turned < TURN - stepOf(format) / 2 ? turned : 0, format);
}

std::optional<double> readAngle(const StringC& text, ConfigC::UnitAngleT unit)
{
    if (unit != ConfigC::UA_DMS) {
        const std::optional<double> number = readNumber(text);
        return number ? std::optional(angle(unit).read(*number)) : std::nullopt;
    }
    // The position of a mark is also the place of its value below: degrees 0, minutes 1, seconds
    // 2.
    constexpr std::wstring_view MARKS = L"°'\"";
    std::optional<MarkedT> typed = markedOf(text, NUMBER, MARKS);
    if (!typed || typed->parts.empty())
        return std::nullopt;
    std::vector<MarkedT::PartT>& parts = typed->parts;
    // A first number marked as minutes or seconds keeps its point as a decimal point, so 30.5' is
    // not split.
    const bool isMinutes = parts[0].mark && parts[0].mark != MARKS[0];
    if (parts.size() == 1 && !isMinutes && std::ranges::count(parts[0].digits, L'.') == 1)
        parts = partsOfDms(parts[0].digits);
    // Degrees, minutes and seconds: each part is what its mark says, else the next one.
    std::array<double, 3> values{};
    size_t next = 0;
    for (const MarkedT::PartT& part : parts) {
        // A part without a mark takes the place after the previous one.
        const size_t place = part.mark ? MARKS.find(part.mark) : next;
        const std::optional<double> number = readNumber(part.digits);
        // Only the last part may have decimals.
        const bool isBroken = &part != &parts.back() && part.digits.find(L'.') != std::wstring::npos;
        // Places must rise, so a repeated or backward mark fails, as does a fourth number. Leaving
        // one out is allowed: 12° 30" has 0 minutes.
        if (!number || isBroken || place < next || place >= values.size() || (place > 0 && *number >= 60))
            return std::nullopt;
        values[place] = *number;
        next = place + 1;
    }
    // The sign applies to the sum, so that -0° 30' is read as -0.5°.
    return (typed->isNegative ? -1 : 1) * (values[0] + values[1] / 60 + values[2] / 3600) * DEGREE;
}

StringC dmsText(double radians, int decimals) { return dms(radians, {decimals, 1}); }

StringC timeText(double days, int decimals) { return clockText(clockOfDay(days, decimals), decimals); }

StringC timeOfDayText(double days, ConfigC::FormatTimeT format, int decimals)
{
    if (format == ConfigC::FT_24Hours)
        return timeText(days, decimals);
    ClockT clock = clockOfDay(days, decimals);
    // Has to be asked before the next step, which drops the half of the day.
    const bool isAfternoon = clock.hours >= 12;
    // Maps 0 and 12 to 12, and 13 to 1.
    clock.hours = (clock.hours + 11) % 12 + 1;
    return clockText(clock, decimals) + L" " + StringC(0, isAfternoon ? TIME_PM_TOK : TIME_AM_TOK);
}

StringC elapsedText(double days, int decimals)
{
    // Rounds to the nearest part shown, unlike the time of day: 1.5 days are 129600 s and show as
    // 36:00:00.
    const long long total = std::llround(std::fabs(days) * 86400 * powerOfTen(decimals));
    const StringC text = clockText(clockOf(total, decimals), decimals);
    return days < 0 ? L"-" + text : text;
}

std::optional<double> readTime(const StringC& text, bool elapsed, int half)
{
    StringC digits = text;
    // AM or PM has to go first, since the check below lets no letters pass.
    const int word = takeWord(digits, AM_PM);
    if (digits.Str().find_first_not_of(L"0123456789.:;-/ ") != std::wstring::npos)
        return std::nullopt;
    // A point parts the numbers as a colon does, except the point before a fraction of a second.
    const int point = digits.Find(L'.');
    // A point within the first three characters and no colon means points as separators: "7.05.09"
    // becomes "7:05:09", while "123045.5" keeps its fraction.
    if (digits.Find(L':') < 0 && point >= 0 && point <= 2)
        digits.Replace(L'.', L':');
    std::vector<std::wstring> runs = runsOf(digits, NUMBER);
    partDigits(runs, {2, 2});
    auto parts = numbersOf(runs);
    if (!parts || parts->empty() || parts->size() > 3)
        return std::nullopt;
    // Parts that were not typed become 0: "7" is 7:00:00.
    parts->resize(3);
    double hours = (*parts)[0];
    const double minutes = (*parts)[1], seconds = (*parts)[2];
    const bool isOfHalf = hours >= 1 && hours <= 12;
    // AM and PM go only with the hours 1 to 12.
    if (word >= 0 && !isOfHalf)
        return std::nullopt;
    // 12 AM gives 0 and 12 PM gives 12. Without a word `half` decides, but an hour such as 15
    // stays as typed.
    if (const int known = word < 0 ? half : word; known >= 0 && isOfHalf)
        hours = std::fmod(hours, 12) + 12 * known;
    // Elapsed times are freed only from the limit on the hours.
    if (minutes >= 60 || seconds >= 60 || (!elapsed && hours >= 24))
        return std::nullopt;
    return (hours * 3600 + minutes * 60 + seconds) / 86400;
}

std::chrono::year_month_day calendarDay(double mjd)
{
    constexpr double LAST = 2973483;  // 31.12.9999
    // Uses the same rounding as the time of day, so date and time change at the same midnight. The
    // clamp keeps the day fit for an int; earlier days show as 17.11.1858.
    return MJD_0 + std::chrono::days(static_cast<int>(std::clamp(std::floor(exact(mjd)), 0.0, LAST)));
}

StringC dateText(double mjd, ConfigC::FormatDateT format_)
{
    const std::chrono::year_month_day date = calendarDay(mjd);
    const int year = int(date.year());
    const unsigned month = unsigned(date.month()), day = unsigned(date.day());
    switch (format_) {
    case ConfigC::FD_MonthDayYear:
        return format(L"%02u/%02u/%04d", month, day, year);
    case ConfigC::FD_YearMonthDay:
        return format(L"%04d/%02u/%02u", year, month, day);
    // Day first is also the answer to an unknown format.
    default:
        return format(L"%02u.%02u.%04d", day, month, year);
    }
}

std::optional<double> readDate(const StringC& text, ConfigC::FormatDateT format)
{
    // Whatever is not a digit parts the numbers, so 31.12.2024 and 31/12/2024 read alike.
    std::vector<std::wstring> runs = runsOf(text, DIGITS);
    const bool yearFirst = format == ConfigC::FD_YearMonthDay;
    partDigits(runs, yearFirst ? std::initializer_list<size_t>{4, 2} : std::initializer_list<size_t>{2, 2});
    const auto parts = numbersOf(runs);
    if (!parts || parts->size() != 3)
        return std::nullopt;
    // Where year, month and day stand among the numbers, for each format.
    constexpr std::array<std::array<int, 3>, 3> ORDER = {{{2, 1, 0}, {2, 0, 1}, {0, 1, 2}}};
    // The remainder keeps an unknown format within the table.
    const auto& order = ORDER[static_cast<size_t>(format) % ORDER.size()];
    int year = static_cast<int>((*parts)[order[0]]);
    // Two-digit years run from 1980 to 2079: 79 becomes 2079, 80 becomes 1980.
    if (year < 100)
        year += year < 80 ? 2000 : 1900;
    const std::chrono::year_month_day date{std::chrono::year(year),
                                           std::chrono::month(static_cast<unsigned>((*parts)[order[1]])),
                                           std::chrono::day(static_cast<unsigned>((*parts)[order[2]]))};
    // Refuses days that the calendar lacks, such as 31 February.
    if (!date.ok())
        return std::nullopt;
    return double((std::chrono::sys_days(date) - MJD_0).count());
}

}  // namespace GUI::Units
