#pragma once

#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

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
        TransactionManagerC::HandleErrorTransaction(error, 0, true);
        return {};
    }
}

}  // namespace FWK
