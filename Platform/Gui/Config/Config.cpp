#include "GUI_Config.h"

#include "CPI_Archive.h"

namespace GUI {

namespace {

constexpr unsigned long UNITS_RECORD = 116;
constexpr unsigned long UNITS_VERSION = 1;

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
    UnitsFormatsC loaded;
    if (archive.Load())
        loaded.forEach([&archive]<class Value>(Value& value) {
            if constexpr (std::is_enum_v<Value>) {
                int number = value;
                archive >> number;
                value = static_cast<Value>(number);
            } else {
                archive >> value;
            }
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
    forEach([&archive]<class Value>(Value value) {
        if constexpr (std::is_enum_v<Value>)
            archive << int(value);
        else
            archive << value;
    });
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
    const bool newOrder =
        values.GetFormatGrid() != GetFormatGrid() || values.GetFormatGeod() != GetFormatGeod();
    UnitsFormatsC::operator=(values);
    if (newOrder)
        m_oCoordOrder.Notify(0, 0);
}

}  // namespace GUI
