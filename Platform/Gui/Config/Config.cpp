/*
 * Keeps the one set of units and formats, reads and writes it as an archive record, and tells
 * observers when the coordinate order changes. Loading and the two format setters prepare a copy
 * and hand it to replace(), where that notice is sent.
 */
#include "GUI_Config.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"

namespace GUI {

namespace {

constexpr unsigned long UNITS_RECORD = 116;
constexpr unsigned long UNITS_VERSION = 1;

constexpr unsigned char MOST_DECIMALS_DISTANCE = 4;
constexpr unsigned char MOST_DECIMALS_ANGLE = 5;
/** The last value of each choice, in the order in which the record holds them. */
constexpr int LAST_CHOICES[] = {
    ConfigC::UD_USMile,          ConfigC::UA_Mil,          ConfigC::RA_TenthSecond,
    ConfigC::FG_Angle,           ConfigC::UVE_Knot,        ConfigC::UAR_IntAcre,
    ConfigC::UV_CubicUSYard,     ConfigC::UT_Fahrenheit,   ConfigC::UP_Psi,
    ConfigC::FAH_Bearing,        ConfigC::NDB_Magnetic,    ConfigC::FAV_Percent,
    ConfigC::FT_12Hours,         ConfigC::FD_YearMonthDay, ConfigC::FGR_Ordinate1First,
    ConfigC::FGE_LongitudeFirst, MOST_DECIMALS_DISTANCE,   MOST_DECIMALS_ANGLE};

}  // namespace

ConfigC* ConfigC::Instance()
{
    static ConfigC instance;
    return &instance;
}

bool ConfigC::Load(const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, UNITS_RECORD);
    archive.SetConfigSetProxy(proxy ? proxy : m_spProxy);
    // Starts from defaults, not from the current values, and a failed read leaves the latter
    // untouched.
    UnitsFormatsC loaded;
    // Instruments of the second brand begin with degrees: they do not offer gon.
    if (CPI::HasProperty(CPI::PROP_SECOND_BRAND) && !CPI::HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS))
        loaded.SetUnitAngle(UA_DMS);
    if (archive.Load())
        loaded.forEach([&archive, last = std::begin(LAST_CHOICES)]<class Value>(Value& value) mutable {
            // Floating-point values have no entry in LAST_CHOICES, so the iterator moves on only
            // for the others. A new choice needs its limit at the same place there, or all later
            // ones are checked against the wrong limit.
            if constexpr (std::floating_point<Value>)
                archive >> value;
            else
                archive.Read(value, Value(*last++));
        });
    if (!archive.good())
        return false;
    replace(loaded);
    return true;
}

bool ConfigC::Store(const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, UNITS_RECORD);
    archive.SetConfigSetProxy(proxy ? proxy : m_spProxy);
    archive.SetVersionNumber(UNITS_VERSION);
    // Visits the values in the same order as Load(), which is what matches them up again.
    forEach([&archive](auto value) { archive << value; });
    return archive.Store();
}

void ConfigC::SetFormatGrid(FormatGridT format)
{
    UnitsFormatsC changed = *this;
    changed.SetFormatGrid(format);
    replace(changed);
}

void ConfigC::SetFormatGeod(FormatGeodT format)
{
    UnitsFormatsC changed = *this;
    changed.SetFormatGeod(format);
    replace(changed);
}

void ConfigC::replace(const UnitsFormatsC& values)
{
    // Has to be compared before the assignment overwrites the old formats. The notice follows it,
    // so that observers asking back find the new values.
    const bool newOrder =
        values.GetFormatGrid() != GetFormatGrid() || values.GetFormatGeod() != GetFormatGeod();
    UnitsFormatsC::operator=(values);
    if (newOrder)
        m_oCoordOrder.Notify(0, 0);
}

}  // namespace GUI
