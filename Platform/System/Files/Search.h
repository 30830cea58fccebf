#pragma once

#include <filesystem>
#include <string>
#include <vector>

/** The entries of a host folder whose names fit a pattern with "*" and "?", in the order of their names.
   Letter case is ignored, and "*.*" fits every name. */
std::vector<std::filesystem::directory_entry> SearchFolder(const std::string& folder,
                                                           const std::string& pattern);
