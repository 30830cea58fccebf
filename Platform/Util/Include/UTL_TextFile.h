#pragma once

#include <istream>
#include <memory>
#include <string>

namespace UTL {

/**
 * Opens a text file that comes from an office, by its host path, to be read as UTF-8. Office programs also
 * write UTF-16, and mark the beginning with bytes that nobody sees. Null when the file cannot be opened.
 */
std::unique_ptr<std::istream> OpenTextFile(const std::string& hostPath);

}  // namespace UTL
