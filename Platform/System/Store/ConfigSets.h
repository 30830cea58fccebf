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
    /** Outside the sets there is one value, and a proxy changes nothing. */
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

    /** With a proxy into its edits, else onto the disk and into force. False when that failed. */
    static bool write(const ConfigValueT& value, const std::string& text,
                      const CCF::ConfigSetProxyPtrT& proxy);

    /** Stores the edits of the proxy, and makes its set the active one when that is asked for. */
    static long commit(CCF::CommonConfigSetProxyC& proxy, bool activate);
    static void discard(CCF::CommonConfigSetProxyC& proxy) { proxy.m_aEdits.clear(); }

    /** All that a set holds; nothing when it is gone. */
    static StoreC::ValuesT take(const CCF::InfoConfigC& info);
    /** Puts what was taken into the set of its name, which may be a new one, together with the other changes.
     * Refused when it is no set. */
    static long put(const StoreC::ValuesT& values, StoreC::ChangesT others = {});
    /** Whether an instrument could work with these settings. */
    static bool haveActive(const StoreC::ValuesT& values);
    static void announceActive();
    /** The name that the values of a set say; empty when they are none. */
    static StringC nameOf(const StoreC::ValuesT& values);
};

/** NET ports keep what they need of their host: they connect without the list of hosts. Adds to the changes
 * what a host brings them that had this name before. */
void FollowHost(const StringC& before, const std::string& host, StoreC::ChangesT& changes);

/** Phones know the station that they dial by name; without one now they dial none. */
void FollowStation(const StringC& before, const StringC& now, StoreC::ChangesT& changes);

}  // namespace SIM
