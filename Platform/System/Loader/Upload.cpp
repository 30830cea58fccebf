/*
 * Lists the firmware files in the System folder of a device and copies a chosen one to the same
 * folder of the system memory. getFirstUploadFileFromCF reads the whole list into m_aFiles, and
 * each call, the first included, takes one entry from its front until RC_NA tells the end.
 */
#include "LOD_Apps.h"

#include "BSS_Files.h"
#include "UTL_Files.h"

#include <fstream>

using BSS::HAL::PathMapC;
using namespace CPI::RCE;

namespace LOD {

namespace {

std::string systemFolder(int device) { return std::string(PathMapC::getRootPath(device)) + "System\\"; }

}  // namespace

long CommonUploadC::getFirstUploadFileFromCF(FileInfo& file, int device)
{
    m_aFiles.clear();
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO found;
    for (long result = PathMapC::findFirstFile(systemFolder(device) + "*.fw", search, found); result == RC_OK;
         result = PathMapC::findNextFile(search, found)) {
        FileInfo firmware{found.name};
        std::ifstream header(UTL::HostPath(systemFolder(device) + found.name));
        // A file that does not begin with type, major and minor number is left out of the list.
        if (header >> firmware.type >> firmware.major >> firmware.minor)
            m_aFiles.push_back(firmware);
    }
    return getNextUploadFileFromCF(file, device);
}

long CommonUploadC::getNextUploadFileFromCF(FileInfo& file, int)
{
    if (m_aFiles.empty())
        return RC_NA;
    file = m_aFiles.front();
    m_aFiles.erase(m_aFiles.begin());
    return RC_OK;
}

long CommonUploadC::uploadFromCF(const std::string& name, int device, bool)
{
    const std::string file = systemFolder(device) + name;
    unsigned short type = 0;
    if (PathMapC::fileAccess(file, PathMapC::ACCESS_FILE) != RC_OK)
        return RC_UPLOAD_MISSING;
    // Reading the type is the whole test here; the version numbers are not looked at again.
    if (!(std::ifstream(UTL::HostPath(file)) >> type))
        return RC_UPLOAD_DAMAGED;
    PathMapC::makeDir(systemFolder(BSS::HAL::MEM_SYSTEM));
    return PathMapC::copyFile(file, systemFolder(BSS::HAL::MEM_SYSTEM) + name, true);
}

}  // namespace LOD
