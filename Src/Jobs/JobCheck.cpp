/*
 * Tells from the failure flags of a job's description whether the job can be used, after looking
 * the description up by job name if need be.
 */
#include "JobCheck.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DatabaseListIterator.h"

namespace FWK {

bool CheckJob(ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device, ODM::DbJobC::SubKindT subKind,
              bool showMessage)
{
    if (info.GetDatabaseName().empty()) {
        DatabaseListIteratorC jobs(device, ODM::DbJobC::JK_Job, subKind);
        if (!jobs.Search(info.GetJobName()) || !jobs.GetDbDatabaseInfo())
            return false;
        info = *jobs.GetDbDatabaseInfo();
    }
    if (!info.GetVersionFailureFlag() && !info.GetSemanticFailureFlag())
        return true;
    // With both flags set, the message about the version is shown.
    if (showMessage)
        ShowMessage(MsgDefC(info.GetVersionFailureFlag() ? MSG_JOB_VERSION : MSG_JOB_CONTENTS));
    return false;
}

}  // namespace FWK
