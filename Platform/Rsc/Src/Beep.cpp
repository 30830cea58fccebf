/*
 * Passes each beep's number on to one replaceable function, if one is set.
 */
#include "RSC_Beep.h"

namespace RSC {

namespace {

std::function<void(int)> s_beeper;

}  // namespace

void Beep(int kind)
{
    if (s_beeper)
        s_beeper(kind);
}

void SetBeeper(std::function<void(int kind)> beeper) { s_beeper = std::move(beeper); }

}  // namespace RSC
