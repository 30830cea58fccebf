#pragma once

#include "CCF_ConfigSetProxy.h"

namespace FWK {

/** What a configuration set starts with the instrument: a command, or CMD_NOTHING for the main menu. */
class AutostartC {
public:
    /** In place of a command: the menu of the programs. */
    static constexpr unsigned long PROGRAMS_MENU = 65535;

    // Without a proxy it is the active set.
    static unsigned long GetCommandId(const CCF::ConfigSetProxyPtrT& proxy = {});
    static bool SetCommandId(unsigned long commandId, const CCF::ConfigSetProxyPtrT& proxy = {});

    /** Programs begin without their begin panel, and only what may start now does (in
     * Start/FWK_SystemEvents.cpp).
     */
    static void Execute();
};

}  // namespace FWK
