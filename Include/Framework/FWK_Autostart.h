#pragma once

#include "CCF_ConfigSetProxy.h"

namespace FWK {

/** The command with which the instrument begins, kept in each configuration set; CMD_NOTHING for the main
 * menu. */
class AutostartC {
public:
    /** In place of a command: the menu of the programs. */
    static constexpr unsigned long PROGRAMS_MENU = 65535;

    // Without a proxy it is the active set.
    static unsigned long GetCommandId(const CCF::ConfigSetProxyPtrT& proxy = {});
    static bool SetCommandId(unsigned long commandId, const CCF::ConfigSetProxyPtrT& proxy = {});

    /** Runs the command of the active set when the instrument has started. A program begins without its begin
     * panel; a command that may not start now is left out. Defined in Start/FWK_SystemEvents.cpp. */
    static void Execute();
};

}  // namespace FWK
