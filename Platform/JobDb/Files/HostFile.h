#pragma once

#include <string>

namespace ODM {

bool Exists(const std::string& hostPath);
/** Bytes; 0 for a missing file. */
unsigned long SizeOf(const std::string& hostPath);
/** Puts a finished file in its place, safe against a loss of power. */
void Publish(const std::string& unfinished, const std::string& hostPath);

}  // namespace ODM
