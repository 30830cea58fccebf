#pragma once

#include "CoordSystems/FWK_CrdSysManagement.h"
#include "Jobs/FWK_FilterSettings.h"
#include "Jobs/FWK_JobHelper.h"

#include "CVT_Converter.h"

namespace FWK {

/** The coordinate system of the job as the user reads it. */
StringC SystemNameOf(const JobHelperC& job);

/** The coordinate system of the job for conversions; empty when it has none. */
CVT::TransformationSetC SystemOf(const ODM::DbDatabaseC* job);

/** Whether the job has coordinates that mean another place in the other system: then the user has to decide.
 * Without a filter only the points count that pass the filter of the job. */
bool HasOtherPlacesIn(CVT::TransformationSetC other, const ODM::DbDatabaseC* job,
                      const DMPointFilterSettingC* filter = nullptr);

/** Gives a job another coordinate system. */
class JobSystemChoiceC {
public:
    /** Opens the list over the pages of the controller; it begins with the system of the job. */
    void Open(GUI::ControllerC& pages, long id, JobHelperC& job);
    /** The job gets what the user has taken in the list, if they still want it when they know what it means.
     */
    void Take(JobHelperC& job) const;

private:
    UTL::RefPtrC<CrdSysListModelC> m_spSystems;
};

}  // namespace FWK
