#pragma once

#include <functional>

namespace RSC {

enum BeepT {
    BEEP_DONE = 0,
    BEEP_WARNING = 1,
    BEEP_REFUSED = 3,
    BEEP_AUTO_POINT = 4,
    BEEP_TOUCH_SOFT = 5,
    BEEP_TOUCH_LOUD = 6
};

void Beep(int kind);

/** Sets who makes the sound, or listens in a test. Without a beeper the instrument is silent. */
void SetBeeper(std::function<void(int kind)> beeper);

}  // namespace RSC
