#pragma once

#include "CCF_ConfigSetProxy.h"
#include "CCF_Fields.h"

namespace CCF {

/** One theme of the configuration: a value whose public members are its fields.
 *
 * Items of the user belong to a configuration set. Items of the system exist once and ignore the proxy.
 * Every call answers 0 when it is done. */
class ConfigItemC {
public:
    virtual ~ConfigItemC() = default;

    /** Reads the active set. */
    long get() { return get({}); }
    /** RC_NA when the set lacks the item, which is then unchanged. */
    long get(const ConfigSetProxyPtrT& proxy);

    /** Whether the set would take the item. */
    long checkConsistency(const ConfigSetProxyPtrT& proxy = {}) const;

    /** Writes the item, which is in force once it is on the disk. With a proxy, an item of the sets only
     * becomes one of the proxy's edits. `inForce` counts for antennas alone: the receiver then uses this
     * one. */
    long activate(bool inForce) { return activate({}, inForce); }
    long activate(const ConfigSetProxyPtrT& proxy, bool inForce = true);

    virtual void setDefault() = 0;

protected:
    struct KindT {
        const char* name;         ///< under which it is stored
        std::uint16_t event = 0;  ///< announced when it comes into force; 0 for none
        bool inNewSet = true;
    };

    ConfigItemC() = default;
    ConfigItemC(const ConfigItemC&) = default;
    ConfigItemC& operator=(const ConfigItemC&) = default;

    virtual KindT kind() const = 0;
    virtual bool isSystem() const = 0;
    virtual void exchange(FieldsC& fields) = 0;
    virtual void activated(bool /*done*/) {}

private:
    friend class FieldsC;
};

namespace USR {
struct CommonUserConfigSetC {
    static constexpr bool SYSTEM = false;
};
}  // namespace USR

namespace SYS {
struct CommonSystemConfigSetC {
    static constexpr bool SYSTEM = true;
};
}  // namespace SYS

template <class Set, class Item>
class CommonConfigC : public ConfigItemC {
public:
    void setDefault() override { static_cast<Item&>(*this) = Item(); }

protected:
    bool isSystem() const override { return Set::SYSTEM; }
};

template <class Item>
using UserConfigC = CommonConfigC<USR::CommonUserConfigSetC, Item>;

template <class Item>
using SystemConfigC = CommonConfigC<SYS::CommonSystemConfigSetC, Item>;

}  // namespace CCF
