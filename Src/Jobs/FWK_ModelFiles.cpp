/*
 * Looks up geoid and CSCS model files by their bare names in the model folders of the devices. All
 * searches end in Find, which gives back both the device index and the full path. FindModelFiles
 * uses them to turn the file names in a transformation set into paths.
 */
#include "Jobs/FWK_ModelFiles.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"

namespace FWK {

namespace {

using namespace BSS::HAL;

// The MODEL_FILES constants index this table, so its order has to match theirs. The order of
// searching is set separately in Find.
constexpr int DEVICES[] = {MEM_CARD, MEM_SYSTEM, MEM_INTERNAL};

// An index out of range gives an empty path, which Find skips.
std::string DirectoryOf(int index, int place)
{
    std::string path;
    if (0 <= index && index < int(std::size(DEVICES)))
        CDT::FIL::PathMapC::getPath(DEVICES[index], place, path);
    return path;
}

bool Find(const std::string& file, int place, int& index, std::string& path)
{
    // The name comes from a record, perhaps from another instrument: it must not lead out of the folder.
    if (file.empty() || file.find_first_of("\\/:") != std::string::npos)
        return false;
    // The first hit wins: a file present both on the system and on the card is taken from the
    // system. Without a hit, index and path stay as the caller passed them.
    for (const int candidate : {MODEL_FILES_SYSTEM, MODEL_FILES_CARD, MODEL_FILES_INTERNAL}) {
        const std::string directory = DirectoryOf(candidate, place);
        if (!directory.empty() &&
            BSS::HAL::PathMapC::fileAccess(directory + file, BSS::HAL::PathMapC::ACCESS_FILE) == RC_OK) {
            index = candidate;
            path = directory + file;
            return true;
        }
    }
    return false;
}

}  // namespace

std::string GetGeoidModelDirectory(int index) { return DirectoryOf(index, CDT::FIL::PATH_GEOID); }

std::string GetCscsModelDirectory(int index) { return DirectoryOf(index, CDT::FIL::PATH_CSCS); }

bool FindGeoidModelFile(const std::string& file, int& index, std::string& path)
{
    return Find(file, CDT::FIL::PATH_GEOID, index, path);
}

bool FindCscsModelFile(const std::string& file, int& index, std::string& path)
{
    return Find(file, CDT::FIL::PATH_CSCS, index, path);
}

bool GeoidModelFileExists(const std::string& file, int& index)
{
    std::string path;
    return FindGeoidModelFile(file, index, path);
}

bool CscsModelFileExists(const std::string& file, int& index)
{
    std::string path;
    return FindCscsModelFile(file, index, path);
}

// Stops at the first missing file, so tell is called at most once. If the CSCS file is missing,
// the geoid model may already hold its full path. Find refuses names with separators, so the set
// must come in with bare names.
bool FindModelFiles(CVT::TransformationSetC& system, const MissingFileT& tell)
{
    int device = 0;
    std::string path;
    const auto isMissing = [&](bool isGeoid, const std::string& file) {
        const bool found = (isGeoid ? FindGeoidModelFile : FindCscsModelFile)(file, device, path);
        if (!found && tell)
            tell(isGeoid, file);
        return !found;
    };
    if (const auto* model = system.GetGeoidModel()) {
        // The set hands out its model as const, so a copy gets the path and is then set in its
        // place.
        CVT::GeoidModelC found = *model;
        if (isMissing(true, found.GetFileName()))
            return false;
        found.SetFileName(path);
        system.SetGeoidModel(&found);
    }
    if (const auto* model = system.GetCSCSModel()) {
        CVT::CSCSModelC found = *model;
        if (isMissing(false, found.GetFileName()))
            return false;
        found.SetFileName(path);
        system.SetCSCSModel(&found);
    }
    return true;
}

}  // namespace FWK
