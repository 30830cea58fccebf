#pragma once

#include <filesystem>
#include <string>

#include "ODM/Database.h"

/**
 * Empty files beside a database mark it as a job or codelist for those who see only the directory. The
 * library never reads them.
 */
namespace ODM {

inline constexpr char DATABASE_EXTENSION[] = ".xcf";

/** True for the extension in any letter case. */
bool HasExtension(const std::filesystem::path& file, const std::string& extension);

/** Host paths of the markers that the database has. */
std::vector<std::string> MarkersOf(const std::string& hostPath);
void WriteMarkers(const std::string& hostPath, DbJobC::KindT kind);
void RemoveMarkers(const std::string& hostPath);

}  // namespace ODM
