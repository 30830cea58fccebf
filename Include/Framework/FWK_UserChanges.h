#pragma once

#include "StringC.h"

namespace FWK {

/** Others may have changed a record since a page showed it: of what was entered there, only what the user
 * changed goes into the record as it is now. */
template <class Page, class Record>
class UserChangesC {
public:
    UserChangesC(const Page& shown, const Page& entered, Record& now)
        : m_roShown(shown), m_roEntered(entered), m_roNow(now)
    {
    }

    /** A value, by what reads it on the page and what sets it in the record. */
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

/** What the page shows is stored no longer. */
void TellDeleted(const StringC& name);

}  // namespace FWK
