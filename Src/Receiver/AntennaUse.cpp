/*
 * Finds the configuration sets that name an antenna and changes them, either to a new name or to
 * another antenna. Both public functions go through ChangeSettings(), which visits every set
 * ForEachConfigSet() hands it and tries three items in each. They differ in what they do to the
 * own antenna and in the name a reference gets.
 */
#include "AntennaUse.h"

#include "Configure/FWK_ConfigManagementApp.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

/** Changes the item of the set when it names this antenna; false when it does not. A set that lacks the item
 * has its first values. */
template <class Item, class Change>
bool ChangeItem(const CCF::ConfigSetProxyPtrT& set, const StringC& name, StringC& (*nameOf)(Item&),
                Change change)
{
    Item item;
    item.get(set);
    if (nameOf(item) != name)
        return false;
    change(item);
    return UTL_CHECK(item.activate(set, false) == RC_OK);
}

template <class ChangeOwn>
AntennaUseT ChangeSettings(const StringC& name, const StringC& newReference, ChangeOwn changeOwn)
{
    AntennaUseT found;
    ForEachConfigSet([&](const CCF::ConfigSetProxyPtrT& set) {
        const auto own = [](auto& item) -> StringC& { return item.antennaName; };
        const auto reference = [](auto& input) -> StringC& {
            return input.items.front().referenceAntennaName;
        };
        // The |= evaluates its right side even when something was found before, so a match does
        // not keep later items and sets from being changed.
        found.own |= ChangeItem<CCF::TandemAntennaConfigC>(set, name, own, changeOwn);
        found.own |= ChangeItem<CCF::AntennaConfigC>(set, name, own, changeOwn);
        found.reference |= ChangeItem<CCF::RtmeInConfigC>(
            set, name, reference, [&](auto& input) { reference(input) = newReference; });
    });
    return found;
}

}  // namespace

void RenameInSettings(const StringC& from, const StringC& to)
{
    ChangeSettings(from, to, [&to](CCF::AntennaConfigC& own) { own.antennaName = to; });
}

AntennaUseT ReplaceInSettings(const StringC& name, const StringC& by)
{
    // The empty second argument clears a reference antenna of this name, while an own antenna gets
    // the replacement. Both heights follow, since they depend on the antenna.
    return ChangeSettings(name, {}, [&by](CCF::AntennaConfigC& own) {
        own.antennaName = by;
        own.defaultAntennaHeight = own.movingAntennaHeight = UsualAntennaHeight(by);
    });
}

}  // namespace FWK
