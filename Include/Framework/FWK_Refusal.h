#pragma once

#include "Framework/FWK_Messages.h"

#include "UTL_Command.h"

namespace FWK {

/** What a tester answers when its command cannot start: false. The user is told why, unless only the answer
 * is wanted. */
inline bool Refuse(const UTL::ExecuteTesterI& tester, const MsgDefC& reason)
{
    if (!tester.MessagesDisabled())
        ShowMessage(reason);
    return false;
}

}  // namespace FWK
