#pragma once

#include "Painter.h"

/** What the simulated instrument has to tell in its status bar now. */
StatusT readStatus();
