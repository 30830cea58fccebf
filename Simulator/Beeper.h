#pragma once

#include <SDL.h>

/** Sounds the beeps of the instrument while it lives. Without a sound device it is silent. */
class BeeperC {
public:
    BeeperC();
    BeeperC(const BeeperC&) = delete;
    BeeperC& operator=(const BeeperC&) = delete;
    ~BeeperC();

private:
    void sound(int kind);

    SDL_AudioDeviceID m_uDevice = 0;
};
