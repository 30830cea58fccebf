#pragma once

#include <cairo.h>

#include "GUI_Screen.h"

/** What the status bar tells beside the icons of the user interface. */
struct StatusT {
    StringC solution;
    bool good = false;
    int satellites = 0;
    /** Seconds since the last correction, negative without corrections. */
    double age = -1;
    int memory = 0;
    bool card = true;
    StringC time;
    int battery = 0;

    bool operator==(const StatusT&) const = default;
};

/** Paints the screen of the instrument, 320 by 240 units, sharp at any scale of the target. */
void paintScreen(cairo_t* target, const GUI::ScreenT& screen, const StatusT& status);
