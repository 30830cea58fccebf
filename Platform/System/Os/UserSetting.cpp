/*
 * Keeps numbers as text in the table of user settings. open or create sets the key first; reading
 * and writing put the name behind it, so "A" and "B" give "A\B".
 */
#include "OS.h"

#include "Store/Store.h"

namespace OS {

namespace {

SIM::KeyT keyOf(const std::string& name)
{
    return {SIM::TableT::UserSettings, 0, name};
}

} // namespace

bool UserSettingC::open(const std::string& key)
{
    // Set even when the key is not found, because create then writes its empty entry under it.
    m_sKey = key + "\\";
    return SIM::Store().find(keyOf(m_sKey));
}

bool UserSettingC::create(const std::string& key)
{
    return open(key) || SIM::Store().write(keyOf(m_sKey), "");
}

bool UserSettingC::readNumber(const std::string& name, unsigned long& value) const
{
    const std::string* text = SIM::Store().find(keyOf(m_sKey + name));
    if (!text)
        return false;
    value = std::stoul(*text);
    return true;
}

bool UserSettingC::writeNumber(const std::string& name, unsigned long value)
{
    return SIM::Store().write(keyOf(m_sKey + name), std::to_string(value));
}

} // namespace OS
