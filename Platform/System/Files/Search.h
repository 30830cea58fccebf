#pragma once

#include <string>
#include <vector>

/** The host paths in a folder whose names fit a pattern with "*" and "?", in the order of their names.
   Letter case is ignored, and "*.*" fits every name. */
std::vector<std::string> SearchFolder(const std::string& folder, const std::string& pattern);

/** Whether a name fits a pattern with "*" and "?", letter case ignored. */
bool FitsPattern(const std::string& name, const std::string& pattern);
