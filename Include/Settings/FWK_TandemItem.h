#pragma once

#include "CCF_ConfigItem.h"
#include "Framework/FWK_Sensor.h"

namespace FWK {

/** GNSS settings exist twice: a total station keeps those of its GNSS antenna in an item of its own. */
template <class TandemItem, class Item>
long GetItem(Item& item, bool tandem, const CCF::ConfigSetProxyPtrT& set)
{
    if (!tandem)
        return item.get(set);
    TandemItem stored;
    const long result = stored.get(set);
    item = stored;
    return result;
}

/** Stores it. The receiver goes by the item that the measurement puts into force, whichever page is open. */
template <class TandemItem, class Item>
long ActivateItem(const Item& item, bool tandem, const CCF::ConfigSetProxyPtrT& set)
{
    if (!tandem)
        return Item(item).activate(set, false);
    TandemItem stored;
    static_cast<Item&>(stored) = item;
    return stored.activate(set, false);
}

/** A total station also has a page for each; the title tells them apart. */
inline unsigned short TitleOfItem(bool tandem, unsigned short usual, unsigned short ofRover,
                                  unsigned short ofTandem)
{
    if (tandem)
        return ofTandem;
    return IsTotalStation() ? ofRover : usual;
}

}  // namespace FWK
