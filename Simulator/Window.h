#pragma once

#include "Options.h"

/** The instrument in a window, with its keys and its surroundings. Answers the exit code of the program. */
int runWindow(const OptionsT& options);
