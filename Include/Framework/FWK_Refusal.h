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

/** How often a question was answered with NO. When it grows while something is done, that did not fail: the
 * user did not want it. */
unsigned long CountRefusals();

}  // namespace FWK
