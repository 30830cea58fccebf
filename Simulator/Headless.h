#pragma once

#include "Options.h"

/** Starts the instrument, presses the keys, prints the last screen. Answers the exit code of the program. */
int runWithoutWindow(const OptionsT& options);
