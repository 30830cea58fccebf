/*
 * Reports a read error through OBS::Later, but stays quiet if the last report fell into the same
 * hostLife. Without an active application each error is reported.
 */
#include "Jobs/FWK_ListReading.h"

#include "GUI_Application.h"
#include "OBS_Later.h"

namespace FWK {

void TellListError(const ODM::DbErrorC& error)
{
    static std::weak_ptr<void> s_wpTold;
    const GUI::ApplicationC* const application = GUI::AppMgntC::GetActiveApp();
    const std::weak_ptr<void> life = application ? application->hostLife() : std::weak_ptr<void>();
    if (application && s_wpTold.lock() == life.lock())
        return;
    s_wpTold = life;
    // The error is captured by value, since the caller's reference may be gone by then.
    OBS::Later([error] { TransactionManagerC::HandleErrorTransaction(error, 0, true); });
}

}  // namespace FWK
