/*
 * Creates, finds and removes the marker files of a database, all driven by one table. A marker's
 * path is the database path with its extension replaced, so databases that differ only in
 * extension share their markers.
 */
#include "Files/Markers.h"

#include <fstream>

#include "Files/HostFile.h"
#include "StringC.h"

namespace ODM {

namespace {

struct MarkerC {
    const char* extension;
    bool isForCodelists;
};

// A job gets all three, a codelist only .x02 and .x03.
constexpr MarkerC MARKERS[] = {{".x01", false}, {".x02", true}, {".x03", true}};

}  // namespace

bool HasExtension(const std::filesystem::path& file, const std::string& extension)
{
    // The extension includes its dot, as in ".xcf".
    return StringC(file.extension().string()).Compare(extension, false) == 0;
}

std::vector<std::string> MarkersOf(const std::string& hostPath)
{
    std::vector<std::string> files;
    for (const MarkerC& marker : MARKERS) {
        const std::string file = std::filesystem::path(hostPath).replace_extension(marker.extension);
        if (Exists(file))
            files.push_back(file);
    }
    return files;
}

void WriteMarkers(const std::string& hostPath, DbJobC::KindT kind)
{
    for (const MarkerC& marker : MARKERS) {
        const auto file = std::filesystem::path(hostPath).replace_extension(marker.extension);
        // Removes what an earlier marking as a job left; when there is no such file, the failure
        // is ignored.
        if (kind == DbJobC::JK_Codelist && !marker.isForCodelists)
            std::remove(file.c_str());
        else if (!Exists(file))
            std::ofstream(file).close();
    }
}

void RemoveMarkers(const std::string& hostPath)
{
    for (const std::string& file : MarkersOf(hostPath))
        std::remove(file.c_str());
}

}  // namespace ODM
