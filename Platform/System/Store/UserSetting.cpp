#include "OS.h"

#include "Store/Store.h"

#include <charconv>

namespace OS {

namespace {

/** A key stands in the table with an empty name. */
SIM::KeyT place(const std::string& key, const std::string& name)
{
    return {SIM::TableT::UserSettings, 0, key + "\\" + name};
}

}  // namespace

bool UserSettingC::open(const std::string& key)
{
    m_sKey = key;
    return SIM::Store().find(place(key, ""));
}

bool UserSettingC::create(const std::string& key)
{
    return open(key) || SIM::Store().write(place(key, ""), "");
}

bool UserSettingC::readNumber(const std::string& name, unsigned long& value) const
{
    const std::string* text = SIM::Store().find(place(m_sKey, name));
    return text && std::from_chars(text->data(), text->data() + text->size(), value).ec == std::errc();
}

bool UserSettingC::writeNumber(const std::string& name, unsigned long value)
{
    return SIM::Store().write(place(m_sKey, name), std::to_string(value));
}

}  // namespace OS
