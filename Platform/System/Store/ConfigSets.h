#pragma once

#include "CCF_ConfigSetProxy.h"
#include "CCF_ConfigSets.h"
#include "Store/Store.h"
#include "StringC.h"

#include <cstdint>
#include <set>
#include <string>

namespace SIM {

/** An item or a record of the configuration. */
struct ConfigValueT {
    TableT table;
    std::string name;
    /** Announces the value when it comes into force; 0 for none. */
    std::uint16_t event = 0;
    /** False for a value that exists once, outside the sets; a proxy then makes no difference. */
    bool inSet = true;
};

/** What a new instrument begins with: the default set, active. */
StoreC::ChangesT firstConfigSet();

/** The values of the configuration sets: as they are stored, or as a proxy has changed them. */
class ConfigSetsC {
public:
    /** Number of the active set. */
    static std::int64_t active();
    /** Numbers of all sets. */
    static std::set<std::int64_t> all();

    /** Null when the set has no such value. */
    static const std::string* find(const ConfigValueT& value, const CCF::ConfigSetProxyPtrT& proxy);

    /** Writes into the edits of the proxy; without one, onto the disk and into force. False when that
     * failed. */
    static bool write(const ConfigValueT& value, const std::string& text,
                      const CCF::ConfigSetProxyPtrT& proxy);

    /** Stores the edits of the proxy, and makes its set the active one when that is asked for. */
    static long commit(CCF::CommonConfigSetProxyC& proxy, bool activate);
    static void discard(CCF::CommonConfigSetProxyC& proxy) { proxy.m_aEdits.clear(); }

    /** All that a set holds; nothing when it is gone. */
    static StoreC::ValuesT take(const CCF::InfoConfigC& info);
    /** Stores values that take() gave, together with the other changes. Their set replaces the one of its
     * name, or is new. Refused when the values are no set. */
    static long put(const StoreC::ValuesT& values, StoreC::ChangesT others = {});
    /** Whether an instrument could work with these settings: they have an active set. */
    static bool haveActive(const StoreC::ValuesT& values);
    static void announceActive();
    /** Name of the set that has these values; empty when they are no set. */
    static StringC nameOf(const StoreC::ValuesT& values);
};

/** NET ports have a copy of their host's address, so that they connect without the list of hosts. When a host
 * changes, this adds the new copy for the ports that know it by the name `before`. `host` is its new record;
 * an empty one takes the host away from the ports. */
void FollowHost(const StringC& before, const std::string& host, StoreC::ChangesT& changes);

/** Phones know the station that they dial by its name. When a station is renamed, this adds the new name for
 * the phones that dial it; an empty one leaves them without a station. */
void FollowStation(const StringC& before, const StringC& now, StoreC::ChangesT& changes);

}  // namespace SIM
