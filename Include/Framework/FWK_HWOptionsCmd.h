#pragma once

#include "UTL_Command.h"

namespace FWK {

/**
 * Hardware that only some instruments have: command CMD_HARDWARE_OPTIONS, made by a sensor application. Once
 * Execute has returned 0, the object tells which commands of that hardware are offered.
 */
class HWOptionsCmdC : public UTL::CommandI {
public:
    /** False for a command of hardware that this instrument lacks or does not tell of. */
    static bool IsOffered(unsigned long commandId);

    long Execute() override { return 1; }

    /** Commands 26 and 47. */
    bool m_bOption1 = false;
    /** Commands 4 and 25. */
    bool m_bOption2 = false;
    /** Command 405. */
    bool m_bOption3 = false;
};

}  // namespace FWK
