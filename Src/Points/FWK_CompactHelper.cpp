/*
 * Rewrites the coordinate system databases in compact form, first in the system directory and then
 * in its Default directory. Each is compacted into a scratch directory on the RAM disk and copied
 * back over the old file only when that has succeeded. The databases held by AppSystemInfoC are
 * reset before either file is touched.
 */
#include "Points/FWK_CompactHelper.h"

#include "Jobs/FWK_AppSystemInfo.h"

#include "BSS_Files.h"
#include "CDT_Transfer.h"
#include "ODM/Transaction.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using BSS::HAL::PathMapC;

/** The old file stays until the new one is complete. */
bool Compact(const std::string& directory)
{
    const std::string file = std::string("\\") + ODM::DbConnectionC::GetGlobalTrafoSetName();
    // A directory without the file has nothing to compact and counts as success.
    if (!UTL::FileExists(directory + file))
        return true;
    const std::string scratch = std::string(PathMapC::getDRamDiskPath()) + "Cmpct";
    bool done = false;
    try {
        ODM::DbConnectionC connection;
        connection.Connect(directory);
        PathMapC::removeDir(scratch);
        done = PathMapC::makeDir(scratch) == 0;
        if (done) {
            connection.CompactGlobalTrafoSet(scratch);
            done = PathMapC::copyFile(scratch + file, directory + file, true) == 0;
        }
    } catch (const ODM::DbErrorC& error) {
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Not compacted: %s\n",
                                 error.GetErrorString());
        done = false;
    }
    PathMapC::removeDir(scratch);
    return done;
}

}  // namespace

bool CompactHelperC::CompactGlobalTrafoSet()
{
    AppSystemInfoC::Instance()->ResetCrdSysDatabase();
    AppSystemInfoC::Instance()->ResetDfltCrdSysDatabase();
    std::string systems;
    if (CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM, CDT::FIL::PATH_COORDINATE_SYSTEMS, systems) != 0)
        return false;
    const bool own = Compact(systems);
    // The second directory is compacted even when the first has failed; the result is true only
    // when both succeed.
    return Compact(systems + "Default") && own;
}

}  // namespace FWK
