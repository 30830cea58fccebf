#pragma once

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Jobs/FWK_JobHelper.h"

#include "Tokens/common.h"

namespace FWK {

/** The coordinate system of the job as the user reads it. */
inline StringC SystemNameOf(const JobHelperC& job)
{
    ODM::DbTransformationSetC system;
    return job.IsOpen() && job.GetJobTrfSet(system) ? ShownName(system) : StringC(0, WGS84_TOK);
}

/** Gives a job another coordinate system. */
class JobSystemChoiceC {
public:
    /** Opens the list over the pages of the controller; it begins with the system of the job. */
    void Open(GUI::ControllerC& pages, long id, JobHelperC& job)
    {
        m_spSystems = new CrdSysListModelC;
        ODM::DbTransformationSetC system;
        if (job.GetJobTrfSet(system)) {
            m_spSystems->SetName(system.GetName());
            job.TransferJobTrfSetToGlobal(true, false);
        }
        pages.AddController(id, new CrdSysManagementControllerC(nullptr, m_spSystems.get(), true), true);
    }
    void Take(JobHelperC& job) const
    {
        job.TransferGlobalTrfSetToJob(m_spSystems->GetName(), true, false);
        // It may be the job in use.
        AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    }

private:
    UTL::RefPtrC<CrdSysListModelC> m_spSystems;
};

}  // namespace FWK
