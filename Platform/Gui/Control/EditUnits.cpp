/*
 * Turns stored numbers into the text of an input line and back, for lengths, angles, positions,
 * times and other quantities. The stored number keeps one fixed internal unit, and the settings
 * decide only how it is shown and read. Each kind of line supplies a scale or its own textOf and
 * numberOf, which have to stay inverse to each other: a change in one format branch needs its
 * counterpart in the other method. Angles are in radians, dates and times in days.
 */
#include "GUI_Edit.h"

#include "BSS_Time.h"
#include "Config/Units.h"
#include "GUI_Desktop.h"
#include "Tokens/Gui.h"
#include "Tokens/common.h"

#include <numbers>

namespace GUI {

namespace {

constexpr double PI = std::numbers::pi;

const ConfigC& config() { return *ConfigC::Instance(); }

/** Telephones and exported files write decimal degrees. Typed in a line for latitude or longitude they name
 * another place, or none: there the digits behind the point are minutes and seconds. */
void TellIfDecimal(const StringC& degrees)
{
    constexpr unsigned long SECONDS = 4;
    constexpr double SAME = 1e-12;
    const std::optional<double> decimal = Units::readAngle(degrees, ConfigC::UA_Degree);
    const std::optional<double> read = Units::readAngle(degrees, ConfigC::UA_DMS);
    // The tolerance absorbs the rounding of two different calculations. Text that means the same
    // angle in both readings, or that is no decimal number at all, brings no message.
    if (decimal && (!read || std::fabs(*read - *decimal) > SAME))
        DesktopC::Instance()->MessageShow(READ_AS_MINUTES_TOK, 0, SECONDS);
}

}  // namespace

EditValueCtrlC::EditValueCtrlC(short x, short y, short width) : EditUnitCtrlC(x, y, width)
{
    constexpr double LIMIT = 9999999999;
    setRange(-LIMIT, LIMIT);
}

bool EditValueCtrlC::SetGenericUnit(const StringC& unit)
{
    m_sUnit = unit;
    return true;
}

StringC EditScaledCtrlC::textOf(double number) const
{
    return Units::linearText(number, scale(), decimalPlaces(usualDecimals())).text;
}

StringC EditScaledCtrlC::shownUnit() const { return StringC(0, scale().unitTok); }

// The inverse of textOf: the number is read as the user sees it and then taken back through the
// scale. Text that is no number gives no value, rather than 0.
std::optional<double> EditScaledCtrlC::numberOf(const StringC& text) const
{
    const std::optional<double> shown = Units::readNumber(text);
    return shown ? std::optional(scale().read(*shown)) : std::nullopt;
}

namespace {

/** The unit in which the calculator got its number. The user may have chosen another unit by the time the
 * result comes back. One variable is enough, as the calculator works with one number at a time. */
Units::LinearT s_oCalculated;

}  // namespace

double EditScaledCtrlC::toCalculator() const
{
    // Has to run before fromCalculator, which relies on the scale kept here and not on the current
    // setting.
    s_oCalculated = scale();
    return s_oCalculated.show(number());
}

void EditScaledCtrlC::fromCalculator(double value) { takeNumber(s_oCalculated.read(value)); }

Units::LinearT EditDistanceCtrlC::scale() const { return Units::distance(config().GetUnitDistance()); }

StringC EditDistanceCtrlC::textOf(double number) const
{
    return Units::distanceText(number, config().GetUnitDistance(), decimalPlaces(usualDecimals())).text;
}

StringC EditDistanceCtrlC::shownUnit() const
{
    // A line names the US foot in full, since a northing taken for international feet would lie metres away.
    // Lists and messages have room for "ft" only.
    if (config().GetUnitDistance() == ConfigC::UD_USFoot)
        return StringC(0, US_FOOT_UNIT_TOK);
    return Units::hasInches(config().GetUnitDistance()) ? StringC() : EditScaledCtrlC::shownUnit();
}

std::optional<double> EditDistanceCtrlC::numberOf(const StringC& text) const
{
    return Units::readDistance(text, config().GetUnitDistance());
}

// Shortens a length to fit a list or message by giving up decimals. The limit must not be
// negative: the inner call passes it as the value, and the recursion ends because it then no
// longer exceeds itself.
StringC EditDistanceCtrlC::Value2String(double metres, double largest, int characters)
{
    // The two characters of "> " are taken from the room left for the number.
    if (std::fabs(metres) > largest)
        return L"> " + Value2String(largest, largest, characters - 2);
    StringC text;
    int decimals = config().GetDecimalPlacesDistance();
    do {
        text = Units::joined(Units::distanceText(metres, config().GetUnitDistance(), decimals));
    } while (text.GetLength() > characters && --decimals >= 0);
    return text;
}

Units::LinearT EditVelocityCtrlC::scale() const { return Units::velocity(config().GetUnitVelocity()); }

Units::LinearT EditAreaCtrlC::scale() const { return Units::area(config().GetUnitArea()); }

StringC EditAreaCtrlC::Value2String(double squareMetres, bool)
{
    constexpr int DECIMALS = 3;
    return Units::joined(Units::linearText(squareMetres, Units::area(config().GetUnitArea()), DECIMALS));
}

Units::LinearT EditPressureCtrlC::scale() const { return Units::pressure(config().GetUnitPressure()); }

Units::LinearT EditTemperatureCtrlC::scale() const
{
    return Units::temperature(config().GetUnitTemperature());
}

bool EditFractionCtrlC::SetFractionMode(int mode)
{
    if (mode != FM_Percent && mode != FM_PartsPerMillion)
        return false;
    m_iMode = mode;
    return true;
}

// The stored number is a plain ratio: 0.05 is shown as 5 in percent and as 50000 in parts per
// million.
Units::LinearT EditFractionCtrlC::scale() const
{
    return m_iMode == FM_Percent ? Units::LinearT{100, 0, UNIT_PERCENT_TOK}
                                 : Units::LinearT{1e6, 0, UNIT_PARTS_PER_MILLION_TOK};
}

bool EditAngleCtrlC::SetUnit(ConfigC::UnitAngleT unit)
{
    m_oUnit = unit;
    return true;
}

bool EditAngleCtrlC::SetResolution(ConfigC::ResolutionAngleT resolution)
{
    m_oResolution = resolution;
    return true;
}

// A unit or resolution set on this line wins; without one the setting is looked up on each call,
// so a change of the settings shows up at the next drawing.
Units::AngleFormatT EditAngleCtrlC::format() const
{
    return {unit(), m_oResolution.value_or(config().GetResolutionAngle()),
            decimalPlaces(config().GetDecimalPlacesAngle())};
}

ConfigC::UnitAngleT EditAngleCtrlC::unit() const { return m_oUnit.value_or(config().GetUnitAngle()); }

StringC EditAngleCtrlC::textOf(double number) const { return Units::angleText(number, format()).text; }

// Formats an angle of 0 just to learn the unit that goes with the current format.
StringC EditAngleCtrlC::shownUnit() const { return Units::angleText(0, format()).unit; }

std::optional<double> EditAngleCtrlC::numberOf(const StringC& text) const
{
    return Units::readAngle(text, unit());
}

// The stored angle counts clockwise from north. The other formats are only views of it, and
// numberOf has to undo each of them.
StringC EditAngleHzCtrlC::textOf(double number) const
{
    switch (config().GetFormatAngleHoriz()) {
    case ConfigC::FAH_SouthAzimuth:
        return Units::fullTurnText(number - PI, format()).text;
    case ConfigC::FAH_NorthAnticlockwise:
        return Units::fullTurnText(-number, format()).text;
    case ConfigC::FAH_Bearing: {
        // Brings the angle into the half turns on both sides of north. 200 degrees becomes -160:
        // beyond a quarter turn, so south; negative, so west; and 180 - 160 leaves 20, which is
        // shown as south 20 west.
        const double turned = std::remainder(number, 2 * PI);
        const bool south = std::fabs(turned) > PI / 2;
        const StringC angle =
            Units::angleText(south ? PI - std::fabs(turned) : std::fabs(turned), format()).text;
        return StringC(0, south ? DIRECTION_SOUTH_TOK : DIRECTION_NORTH_TOK) + L" " + angle + L" " +
               StringC(0, turned < 0 ? DIRECTION_WEST_TOK : DIRECTION_EAST_TOK);
    }
    default:
        return Units::fullTurnText(number, format()).text;
    }
}

std::optional<double> EditAngleHzCtrlC::numberOf(const StringC& text) const
{
    if (config().GetFormatAngleHoriz() == ConfigC::FAH_Bearing) {
        StringC digits = text;
        // takeWord takes the direction out of the text, so that only the digits are left for the
        // angle. Index 1 means south or west; a missing letter counts as north or east.
        const bool isSouth = Units::takeWord(digits, Units::NORTH_SOUTH) == 1;
        const bool isWest = Units::takeWord(digits, Units::EAST_WEST) == 1;
        std::optional<double> angle = EditAngleCtrlC::numberOf(digits);
        // A bearing has letters in place of a sign.
        if (angle && std::signbit(*angle))
            return std::nullopt;
        if (angle && isSouth)
            angle = PI - *angle;
        return angle && isWest ? -*angle : angle;
    }
    const std::optional<double> angle = EditAngleCtrlC::numberOf(text);
    if (!angle)
        return angle;
    // Nothing is wrapped here: 270 typed as a south azimuth gives 450 degrees, the same direction
    // as 90.
    switch (config().GetFormatAngleHoriz()) {
    case ConfigC::FAH_SouthAzimuth:
        return *angle + PI;
    case ConfigC::FAH_NorthAnticlockwise:
        return -*angle;
    default:
        return angle;
    }
}

// The set for bearings adds the direction letters and has no minus, in line with numberOf, which
// refuses a signed bearing.
const wchar_t* EditAngleHzCtrlC::characters() const
{
    return config().GetFormatAngleHoriz() == ConfigC::FAH_Bearing ? L"0123456789. °'\"NSEWnsew"
                                                                  : EditAngleCtrlC::characters();
}

// The stored angle is measured from the zenith: 90 degrees is horizontal and shows as elevation 0.
StringC EditAngleVCtrlC::textOf(double number) const
{
    switch (config().GetFormatAngleVert()) {
    case ConfigC::FAV_Elevation:
        return EditAngleCtrlC::textOf(PI / 2 - number);
    case ConfigC::FAV_Percent: {
        constexpr double STEEPEST = 99999;
        // The slope is 100 times the cotangent: 45 degrees from the zenith gives 100 percent, 135
        // degrees gives -100. Towards the vertical it grows without limit, and dashes replace it
        // above 99999.
        const double percent = 100 / std::tan(number);
        return std::fabs(percent) <= STEEPEST ? Units::numberText(percent, decimalPlaces(2))
                                              : StringC(L"-----");
    }
    default:
        return EditAngleCtrlC::textOf(number);
    }
}

StringC EditAngleVCtrlC::shownUnit() const
{
    return config().GetFormatAngleVert() == ConfigC::FAV_Percent ? StringC(0, UNIT_PERCENT_TOK)
                                                                 : EditAngleCtrlC::shownUnit();
}

std::optional<double> EditAngleVCtrlC::numberOf(const StringC& text) const
{
    if (config().GetFormatAngleVert() == ConfigC::FAV_Percent) {
        const std::optional<double> percent = Units::readNumber(text);
        // atan2 with a positive first argument stays between 0 and a half turn, so no slope needs
        // a case of its own: 100 gives 45 degrees, 0 gives 90 and -100 gives 135.
        return percent ? std::optional(std::atan2(100, *percent)) : std::nullopt;
    }
    const std::optional<double> angle = EditAngleCtrlC::numberOf(text);
    return angle && config().GetFormatAngleVert() == ConfigC::FAV_Elevation ? PI / 2 - *angle : angle;
}

StringC EditGeodeticCtrlC::textOf(double number) const
{
    constexpr int DECIMALS = 5;
    if (m_iHemisphere == HEMISPHERE_SIGN)
        return Units::dmsText(number, decimalPlaces(DECIMALS));
    // The letter takes the place of the sign, so the digits show the absolute value. Index 0 is
    // north or east and also serves for zero.
    return Units::dmsText(std::fabs(number), decimalPlaces(DECIMALS)) + L" " +
           StringC(0, letters()[number < 0]);
}

// A typed minus decides by itself, whatever letter stands beside it. Otherwise the typed letter
// counts, and without one the hemisphere kept from before: in a line that holds a southern
// latitude, a bare 33 means 33 degrees south.
std::optional<double> EditGeodeticCtrlC::numberOf(const StringC& text) const
{
    StringC digits = text;
    const int hemisphere = Units::takeWord(digits, letters());
    const std::optional<double> angle = Units::readAngle(digits, ConfigC::UA_DMS);
    if (!angle || std::signbit(*angle))
        return angle;
    return (hemisphere < 0 ? m_iHemisphere : hemisphere) == 1 ? -*angle : *angle;
}

bool EditGeodeticCtrlC::readValue(const StringC& text)
{
    // The letter is removed only for the hint about decimal degrees. The base class gets the whole
    // text, because numberOf still needs the letter.
    StringC digits = text;
    Units::takeWord(digits, letters());
    TellIfDecimal(digits);
    if (!EditUnitCtrlC::readValue(text))
        return false;
    // Kept only after the value was accepted, so a refused entry doesn't change the hemisphere for
    // the next bare number. A line that shows signs stays in that mode.
    if (m_iHemisphere != HEMISPHERE_SIGN)
        m_iHemisphere = number() < 0;
    return true;
}

EditLatitudeCtrlC::EditLatitudeCtrlC(short x, short y, short width) : EditGeodeticCtrlC(x, y, width)
{
    setRange(-PI / 2, PI / 2);
}

// The order matters: textOf and numberOf take index 1 as the negative side.
std::array<unsigned short, 2> EditLatitudeCtrlC::letters() const
{
    return {DIRECTION_NORTH_TOK, DIRECTION_SOUTH_TOK};
}

EditLongitudeCtrlC::EditLongitudeCtrlC(short x, short y, short width) : EditGeodeticCtrlC(x, y, width)
{
    setRange(-PI, PI);
}

std::array<unsigned short, 2> EditLongitudeCtrlC::letters() const
{
    return {DIRECTION_EAST_TOK, DIRECTION_WEST_TOK};
}

bool EditTimeCtrlC::SetUnit(int unit)
{
    m_iUnit = unit;
    return true;
}

StringC EditTimeCtrlC::textOf(double number) const
{
    if (m_iUnit != UNIT_Elapsed)
        return Units::timeOfDayText(number, config().GetFormatTime(), decimalPlaces(0));
    constexpr double GPS_EPOCH = 44244;
    // Numbers from the epoch on are taken as dates and counted from there, smaller ones as
    // durations already. Both 44246.5 and 2.5 are shown as two and a half days.
    return Units::elapsedText(number < GPS_EPOCH ? number : number - GPS_EPOCH, decimalPlaces(0));
}

std::optional<double> EditTimeCtrlC::numberOf(const StringC& text) const
{
    const bool elapsed = m_iUnit == UNIT_Elapsed;
    // A time typed without AM or PM belongs to the same half of the day as the old value.
    const bool hasHalf = !elapsed && hasValue() && config().GetFormatTime() == ConfigC::FT_12Hours;
    // 0 stands for the morning, 1 for the afternoon and -1 for no preference. With 60000.75
    // stored, which is 18:00, a typed 7:30 is read as 19:30.
    const int half = hasHalf ? number() - std::floor(number()) >= 0.5 : -1;
    const std::optional<double> time = Units::readTime(text, elapsed, half);
    // Only the time of day is replaced; the whole days of the old value stay, so 19:30 typed over
    // 60000.75 gives 60000.8125.
    return time && !elapsed ? std::floor(number()) + *time : time;
}

StringC EditTimeCtrlC::Time2String(double mjd, bool secondsFraction)
{
    return Units::timeText(mjd, secondsFraction ? 1 : 0);
}

double EditTimeCtrlC::GetActualTime()
{
    BSS::TIM::ModJulC now;
    now.setFromLocalTime();
    return now.getDays();
}

StringC EditDateCtrlC::textOf(double number) const
{
    return Units::dateText(number, config().GetFormatDate());
}

std::optional<double> EditDateCtrlC::numberOf(const StringC& text) const
{
    const std::optional<double> date = Units::readDate(text, config().GetFormatDate());
    // The counterpart of the time line: the date changes and the time of day stays. Day 60010
    // typed over 60000.75 gives 60010.75.
    return date ? std::optional(*date + number() - std::floor(number())) : std::nullopt;
}

StringC EditDateCtrlC::Date2String(double mjd, bool)
{
    return Units::dateText(mjd, config().GetFormatDate());
}

void UnitDateC::Std2DMY(double mjd, int& day, int& month, int& year)
{
    const std::chrono::year_month_day date = Units::calendarDay(mjd);
    day = static_cast<int>(unsigned(date.day()));
    month = static_cast<int>(unsigned(date.month()));
    year = int(date.year());
}

}  // namespace GUI
