#pragma once

#include "CCF_ConfigItem.h"

namespace FWK {

/** GNSS settings exist twice: a total station keeps those of its GNSS antenna in an item of its own. */
template <class TandemItem, class Item>
long GetItem(Item& item, bool tandem, const CCF::ConfigSetProxyPtrT& set)
{
    if (!tandem) {
        return item.get(set);
    }
    TandemItem stored;
    const long result = stored.get(set);
    item = stored;
    return result;
}

template <class TandemItem, class Item>
long ActivateItem(const Item& item, bool tandem, const CCF::ConfigSetProxyPtrT& set)
{
    if (!tandem) {
        return Item(item).activate(set);
    }
    TandemItem stored;
    static_cast<Item&>(stored) = item;
    return stored.activate(set);
}

}  // namespace FWK
