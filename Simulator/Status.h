#pragma once

#include "StringC.h"

/** What the status bar tells of the instrument beside the icons that the applications set. */
struct StatusT {
    StringC solution;
    bool good = false;
    /** Whether the instrument works as a satellite receiver. */
    bool hasReceiver = false;
    /** Seconds since the last correction, negative without corrections. */
    double age = -1;
    /** Free memory in percent, negative where there is none. */
    int card = -1;
    int internalMemory = -1;
    StringC time;
    int battery = 100;

    bool operator==(const StatusT&) const = default;
};

StatusT readStatus();
