#include "AntennaUse.h"

#include "Configure/FWK_ConfigManagementApp.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

/** A set that lacks the item has its first values. */
template <class Item, class Change>
bool changeItem(const CCF::ConfigSetProxyPtrT& set, const StringC& name, StringC& (*nameOf)(Item&),
                Change change)
{
    Item item;
    item.get(set);
    if (nameOf(item) != name)
        return false;
    change(item);
    return UTL_CHECK(item.activate(set) == RC_OK);
}

/** True when some settings named the antenna. */
template <class ChangeOwn>
bool changeSettings(const StringC& name, const StringC& newReference, ChangeOwn changeOwn)
{
    bool found = false;
    ChangeConfigSets([&](const CCF::ConfigSetProxyPtrT& set) {
        const auto own = [](auto& item) -> StringC& { return item.antennaName; };
        const auto reference = [](auto& input) -> StringC& {
            return input.items.front().referenceAntennaName;
        };
        found |= changeItem<CCF::AntennaConfigC>(set, name, own, changeOwn);
        found |= changeItem<CCF::TandemAntennaConfigC>(set, name, own, changeOwn);
        found |= changeItem<CCF::RtmeInConfigC>(set, name, reference,
                                                [&](auto& input) { reference(input) = newReference; });
    });
    return found;
}

}  // namespace

void RenameInSettings(const StringC& from, const StringC& to)
{
    changeSettings(from, to, [&to](CCF::AntennaConfigC& own) { own.antennaName = to; });
}

bool ReplaceInSettings(const StringC& name, const StringC& by)
{
    return changeSettings(name, {}, [&by](CCF::AntennaConfigC& own) {
        own.antennaName = by;
        own.defaultAntennaHeight = own.movingAntennaHeight = UsualAntennaHeight(by);
    });
}

}  // namespace FWK
