#pragma once

#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

/**
 * Tells the user, once for an application: after the list has answered, as it may be in the middle of being
 * drawn, and is drawn again behind the message.
 */
void TellListError(const ODM::DbErrorC& error);

/**
 * What a list answers while it is drawn or searched. After an error of the database it answers as if it were
 * empty and tells the user, also within a transaction of somebody else: nobody catches errors around a list.
 */
template <class Work>
auto ReadForList(const Work& work) -> decltype(work())
{
    try {
        return work();
    } catch (const ODM::DbErrorC& error) {
        TellListError(error);
        return {};
    }
}

}  // namespace FWK
