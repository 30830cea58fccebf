#pragma once

#include <string>

#include "GUI_Screen.h"

/** The screen as plain text: title, tabs, lines, rows, message box, message line, function keys. */
std::string describe(const GUI::ScreenT& screen);
