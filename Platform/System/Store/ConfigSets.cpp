#include "Store/ConfigSets.h"

#include "BSS_Time.h"
#include "CCF_Configurator.h"
#include "CPI_Results.h"
#include "SIM_Instrument.h"

#include <algorithm>
#include <charconv>

namespace SIM {

namespace {

/** No configuration set: the number of values that exist once, and of a set that was not found. */
constexpr std::int64_t NO_SET = 0;
constexpr std::int64_t FIRST_SET = 1;
/** Number of the copy that was made of the user default set when it became one. */
constexpr std::int64_t USER_DEFAULT_COPY = -1;
/** Kind of getConfigSetList that also lists this copy. */
constexpr int WITH_USER_DEFAULT_COPY = 3;

constexpr const char* INFO = "Info";
constexpr const wchar_t* DEFAULT_SET = L"Default";

const KeyT& activeSetKey()
{
    static const KeyT key{TableT::Instrument, 0, "activeSet"};
    return key;
}

KeyT infoKey(std::int64_t set) { return {TableT::Items, set, INFO}; }

std::string asText(const CCF::InfoConfigC& info) { return CCF::FieldsC::write("", info); }

/** NO_SET for a text that is no number. */
std::int64_t asNumber(const std::string& text)
{
    std::int64_t number = NO_SET;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

CCF::InfoConfigC asInfo(const std::string& text)
{
    CCF::InfoConfigC info;
    CCF::FieldsC::read(text, info);
    return info;
}

std::int64_t findSet(const StringC& name)
{
    for (const auto& [key, text] : Store().select(TableT::Items))
        if (key.number > NO_SET && key.name == INFO && name == asInfo(text).m_szConfigName)
            return key.number;
    return NO_SET;
}

/** A description from getConfigSetList knows the number of its set, which counts while that set has this
 * name. */
std::int64_t findSet(const CCF::InfoConfigC& info)
{
    const std::string* const stored = info.place != NO_SET ? Store().find(infoKey(info.place)) : nullptr;
    const StringC name = info.m_szConfigName;
    return stored && name == asInfo(*stored).m_szConfigName ? info.place : findSet(name);
}

/** Number of the set with this name, or a free one for a new set. */
std::int64_t placeFor(const StringC& name)
{
    const std::int64_t set = findSet(name);
    return set != NO_SET ? set : Store().freeNumber(TableT::Items);
}

void removeSet(std::int64_t set, StoreC::ChangesT& changes)
{
    for (const TableT table : {TableT::Items, TableT::Records})
        for (const auto& [key, text] : Store().select(table, set))
            changes[key] = std::nullopt;
}

StoreC::ValuesT valuesOf(std::int64_t set)
{
    StoreC::ValuesT values;
    for (const TableT table : {TableT::Items, TableT::Records})
        for (const auto& value : Store().select(table, set))
            values.insert(value);
    return values;
}

/** Replaces all that the target set holds by what the values say of the source set. */
void replaceBy(const StoreC::ValuesT& values, std::int64_t source, std::int64_t target,
               StoreC::ChangesT& changes)
{
    removeSet(target, changes);
    for (const auto& [key, text] : values)
        if (key.number == source && (key.table == TableT::Items || key.table == TableT::Records))
            changes[{key.table, target, key.name}] = text;
}

/** The description of the first set among the values; their end when there is none. */
StoreC::ValuesT::const_iterator findInfo(const StoreC::ValuesT& values)
{
    return std::ranges::find_if(values, [](const auto& value) {
        return value.first.table == TableT::Items && value.first.name == INFO;
    });
}

/** Description of the default set, which holds nothing else: what a set lacks has its first value. */
std::string defaultInfo()
{
    CCF::InfoConfigC info;
    std::wcscpy(info.m_szConfigName, DEFAULT_SET);
    return asText(info);
}

CCF::CommonConfiguratorC* configurator()
{
    return InstrumentC::Instance().service<CCF::CommonConfiguratorC>();
}

void announce(TableT table, std::uint16_t event, bool inSet = true)
{
    auto* receiver = configurator();
    if (!receiver || event == 0 || table == TableT::Temporary)
        return;
    if (table == TableT::Items)
        receiver->getNewConfigSubject()->notify(event);
    else if (inSet)
        receiver->getConfigSetArchiveSubject()->notify(event);
    else
        receiver->getSystemArchiveSubject()->notify(event);
}

/** Writes what a set shall hold. When it is the active one, all of it comes into force. */
long replaceSet(std::int64_t set, const StoreC::ChangesT& changes)
{
    if (!Store().write(changes))
        return CPI::RCE::RC_FAILED;
    if (set == ConfigSetsC::active())
        ConfigSetsC::announceActive();
    return RC_OK;
}

}  // namespace

StoreC::ChangesT firstConfigSet()
{
    return {{infoKey(FIRST_SET), defaultInfo()}, {activeSetKey(), std::to_string(FIRST_SET)}};
}

std::int64_t ConfigSetsC::active()
{
    const std::string* active = Store().find(activeSetKey());
    return active ? asNumber(*active) : FIRST_SET;
}

void ConfigSetsC::announceActive()
{
    if (auto* receiver = configurator())
        receiver->getNewConfigSubject()->notify(CCF::NEW_CONFIG_SET);
}

const std::string* ConfigSetsC::find(const ConfigValueT& value, const CCF::ConfigSetProxyPtrT& proxy)
{
    if (!value.inSet)
        return Store().find({value.table, NO_SET, value.name});
    if (!proxy)
        return Store().find({value.table, active(), value.name});
    const auto edit = proxy->m_aEdits.find({int(value.table), value.name});
    return edit != proxy->m_aEdits.end() ? &edit->second.value
                                         : Store().find({value.table, proxy->m_lSet, value.name});
}

bool ConfigSetsC::write(const ConfigValueT& value, const std::string& text,
                        const CCF::ConfigSetProxyPtrT& proxy)
{
    if (value.inSet && proxy) {
        proxy->m_aEdits[{int(value.table), value.name}] = {text, value.event};
        return true;
    }
    const KeyT key{value.table, value.inSet ? active() : NO_SET, value.name};
    Store().endTrial(key);
    const std::string* stored = Store().find(key);
    if ((!stored || *stored != text) && !Store().write(key, text))
        return false;
    announce(value.table, value.event, value.inSet);
    return true;
}

long ConfigSetsC::commit(CCF::CommonConfigSetProxyC& proxy, bool activate)
{
    if (!Store().find(infoKey(proxy.m_lSet)))
        return CPI::RC_NA;
    StoreC::ChangesT changes;
    std::set<std::pair<TableT, std::uint16_t>> events;
    for (const auto& [place, edit] : proxy.m_aEdits) {
        const KeyT key{TableT(place.first), proxy.m_lSet, place.second};
        const std::string* stored = Store().find(key);
        if (!stored || *stored != edit.value) {
            changes[key] = edit.value;
            events.emplace(key.table, edit.event);
        }
    }
    const bool wasActive = proxy.m_lSet == active();
    if (activate && !wasActive)
        changes[activeSetKey()] = std::to_string(proxy.m_lSet);
    if (!Store().write(changes))
        return CPI::RCE::RC_FAILED;
    proxy.m_aEdits.clear();
    if (wasActive)
        for (const auto& [table, event] : events)
            announce(table, event);
    else if (activate)
        ConfigSetsC::announceActive();
    return RC_OK;
}

std::set<std::int64_t> ConfigSetsC::all()
{
    std::set<std::int64_t> sets;
    for (const auto& [key, text] : Store().select(TableT::Items))
        if (key.name == INFO)
            sets.insert(key.number);
    return sets;
}

bool ConfigSetsC::haveActive(const StoreC::ValuesT& values)
{
    const auto active = values.find(activeSetKey());
    return active != values.end() && values.contains(infoKey(asNumber(active->second)));
}

StoreC::ValuesT ConfigSetsC::take(const CCF::InfoConfigC& info)
{
    const std::int64_t set = findSet(info);
    return set != NO_SET ? valuesOf(set) : StoreC::ValuesT();
}

StringC ConfigSetsC::nameOf(const StoreC::ValuesT& values)
{
    const auto info = findInfo(values);
    return info != values.end() ? StringC(asInfo(info->second).m_szConfigName) : StringC();
}

long ConfigSetsC::put(const StoreC::ValuesT& values, StoreC::ChangesT others)
{
    const StringC name = nameOf(values);
    if (name.IsEmpty())
        return CPI::RCE::RC_CONFIG_REFUSED;
    const std::int64_t set = placeFor(name);
    replaceBy(values, findInfo(values)->first.number, set, others);
    return replaceSet(set, others);
}

}  // namespace SIM

namespace CCF {

using SIM::ConfigSetsC;
using SIM::Store;

long CommonConfigSetProxyC::load()
{
    m_lSet = ConfigSetsC::active();
    m_aEdits.clear();
    return RC_OK;
}

long CommonConfigSetProxyC::load(const InfoConfigC& info)
{
    const std::int64_t set = SIM::findSet(info);
    if (set == SIM::NO_SET)
        return CPI::RC_NA;
    m_lSet = set;
    m_aEdits.clear();
    return RC_OK;
}

long CommonConfigSetProxyC::activate(int) { return ConfigSetsC::commit(*this, true); }

long CommonConfigSetProxyC::close(int) { return RC_OK; }

long CommonConfiguratorC::getConfigSetList(ConfigSetListC& list, int kind) const
{
    list.clear();
    const StringC userDefault = ConfigSetsC::nameOf(SIM::valuesOf(SIM::USER_DEFAULT_COPY));
    for (const auto& [key, text] : Store().select(SIM::TableT::Items)) {
        const bool isWanted = key.number > SIM::NO_SET || kind == SIM::WITH_USER_DEFAULT_COPY;
        if (isWanted && key.name == SIM::INFO) {
            InfoConfigC& info = list.emplace_back();
            FieldsC::read(text, info);
            info.place = key.number;
            // A set may come from another instrument, where it was the user default set: what counts is the
            // copy kept here.
            info.setKind = userDefault == info.m_szConfigName ? InfoConfigC::USER_DEFAULT_SET
                                                              : InfoConfigC::ORDINARY_SET;
        }
    }
    return RC_OK;
}

long CommonConfiguratorC::copyUserConfig(const InfoConfigC& source, const InfoConfigC& target, bool)
{
    const std::int64_t from = SIM::findSet(source);
    if (from == SIM::NO_SET)
        return CPI::RC_NA;
    if (!target.m_szConfigName[0] || SIM::findSet(target.m_szConfigName) != SIM::NO_SET)
        return CPI::RCE::RC_NOTOK;
    BSS::TIM::ModJulC now;
    now.setFromLocalTime();
    InfoConfigC info = target;
    info.m_dCreationTime = now.getDays();
    info.setKind = InfoConfigC::ORDINARY_SET;

    const std::int64_t set = Store().freeNumber(SIM::TableT::Items);
    SIM::StoreC::ChangesT changes;
    SIM::replaceBy(SIM::valuesOf(from), from, set, changes);
    changes[SIM::infoKey(set)] = SIM::asText(info);
    return Store().write(changes) ? RC_OK : CPI::RCE::RC_FAILED;
}

long CommonConfiguratorC::deleteUserConfig(const InfoConfigC& info, bool)
{
    const std::int64_t set = SIM::findSet(info);
    if (set == SIM::NO_SET)
        return CPI::RC_NA;
    if (set == ConfigSetsC::active())
        return CPI::RCE::RC_NOTOK;
    SIM::StoreC::ChangesT changes;
    SIM::removeSet(set, changes);
    return Store().write(changes) ? RC_OK : CPI::RCE::RC_FAILED;
}

long CommonConfiguratorC::createDefaultConfig()
{
    const std::int64_t set = SIM::placeFor(SIM::DEFAULT_SET);
    SIM::StoreC::ChangesT changes;
    SIM::removeSet(set, changes);
    changes[SIM::infoKey(set)] = SIM::defaultInfo();
    return SIM::replaceSet(set, changes);
}

long CommonConfiguratorC::restoreUserDefaultConfig()
{
    const SIM::StoreC::ValuesT values = SIM::valuesOf(SIM::USER_DEFAULT_COPY);
    return values.empty() ? CPI::RC_NA : ConfigSetsC::put(values);
}

long CommonConfiguratorC::convertConfig2UserDefault(InfoConfigC& info, bool)
{
    const std::int64_t set = SIM::findSet(info);
    if (set == SIM::NO_SET)
        return CPI::RC_NA;
    SIM::StoreC::ChangesT changes;
    SIM::replaceBy(SIM::valuesOf(set), set, SIM::USER_DEFAULT_COPY, changes);
    ConfigSetListC sets;
    getConfigSetList(sets, 2);
    for (InfoConfigC& other : sets) {
        other.setKind = other.place == set ? InfoConfigC::USER_DEFAULT_SET : InfoConfigC::ORDINARY_SET;
        changes[SIM::infoKey(other.place)] = SIM::asText(other);
    }
    changes[SIM::infoKey(SIM::USER_DEFAULT_COPY)] = changes[SIM::infoKey(set)];
    if (!Store().write(changes))
        return CPI::RCE::RC_FAILED;
    info.setKind = InfoConfigC::USER_DEFAULT_SET;
    return RC_OK;
}

long CommonConfiguratorC::convertUserDefault2NormalConfig(InfoConfigC& info)
{
    const std::int64_t set = SIM::findSet(info);
    if (set == SIM::NO_SET)
        return CPI::RC_NA;
    InfoConfigC ordinary = info;
    ordinary.setKind = InfoConfigC::ORDINARY_SET;
    SIM::StoreC::ChangesT changes;
    SIM::removeSet(SIM::USER_DEFAULT_COPY, changes);
    changes[SIM::infoKey(set)] = SIM::asText(ordinary);
    if (!Store().write(changes))
        return CPI::RCE::RC_FAILED;
    info = ordinary;
    return RC_OK;
}

long CommonConfiguratorC::createConfigSetProxy(ConfigSetProxyPtrT& proxy)
{
    proxy = new CommonConfigSetProxyC;
    return proxy->load();
}

long CommonConfiguratorC::editConfigSet(const ConfigSetProxyPtrT& proxy)
{
    return proxy ? RC_OK : RC_IVPARAM;
}

long CommonConfiguratorC::discardConfigSet(const ConfigSetProxyPtrT& proxy)
{
    if (!proxy)
        return RC_IVPARAM;
    ConfigSetsC::discard(*proxy);
    return RC_OK;
}

long CommonConfiguratorC::storeConfigSet(const ConfigSetProxyPtrT& proxy)
{
    return proxy ? ConfigSetsC::commit(*proxy, false) : RC_IVPARAM;
}

}  // namespace CCF
