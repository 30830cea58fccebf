#pragma once

#include "StringC.h"

namespace FWK {

/** Stores a page whose record may have changed since the page showed it. Only the values that the user
 * changed on the page go into the record as it is now; all others stay as they are stored. */
template <class Page, class Record>
class UserChangesC {
public:
    UserChangesC(const Page& shown, const Page& entered, Record& now)
        : m_roShown(shown), m_roEntered(entered), m_roNow(now)
    {
    }

    /** Takes over one value: `get` reads it from the page, `set` writes it into the record. */
    template <class Get, class Set>
    void Take(Get get, Set set) const
    {
        if (!((m_roEntered.*get)() == (m_roShown.*get)()))
            (m_roNow.*set)((m_roEntered.*get)());
    }

private:
    const Page& m_roShown;
    const Page& m_roEntered;
    Record& m_roNow;
};

/** Tells the user that the record which the page shows was deleted meanwhile. */
void TellDeleted(const StringC& name);

}  // namespace FWK
