#pragma once

#include "CCF_ConfigItem.h"
#include "Framework/FWK_Sensor.h"

namespace FWK {

/** Reads GNSS settings, which exist twice: a total station keeps those of its GNSS antenna (tandem) in an
 * item of its own. */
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

/** Stores the item without putting it into force. A measurement puts the item that it needs into force when
 * it begins, whichever page is open. */
template <class TandemItem, class Item>
long ActivateItem(const Item& item, bool tandem, const CCF::ConfigSetProxyPtrT& set)
{
    if (!tandem)
        return Item(item).activate(set, false);
    TandemItem stored;
    static_cast<Item&>(stored) = item;
    return stored.activate(set, false);
}

/** The title of a page for such settings. A total station has one page for each item, and the titles tell
 * them apart. */
inline unsigned short TitleOfItem(bool tandem, unsigned short usual, unsigned short ofRover,
                                  unsigned short ofTandem)
{
    if (tandem)
        return ofTandem;
    return IsTotalStation() ? ofRover : usual;
}

}  // namespace FWK
