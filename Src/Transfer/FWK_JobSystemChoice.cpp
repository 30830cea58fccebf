/*
 * Gives a job the coordinate system that the user picks, and asks first when the job's points
 * would get other places by it. Open fills a list model with the job's present system and shows
 * the page for managing systems. Take reads the choice from that same model, so Open has to come
 * before it. The question needs two things: the systems differ in more than their names, and the
 * job holds points with local coordinates.
 */
#include "Transfer/FWK_JobSystemChoice.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_OdmCvtAssignment.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointListIterator.h"

#include "Tokens/Transfer.h"

namespace FWK {

using GUI::MessageDialogC;

namespace {

/** Whether the job has points with coordinates of its own system. A control height does not count: its place
 * comes from a measurement, which follows every system. */
bool HasLocalPoints(const ODM::DbDatabaseC* job, const DMPointFilterSettingC* filter)
{
    bool isAny = false;
    const SystemOfJobC system(job);
    TransactionManagerC::Read([&] {
        auto points = PointListIteratorC::CreateFilterList(job, filter, nullptr);
        points.filters.AppendFilter(ODM::DbTechPointCoordinateSystemFilterC(
            {0, SDI::CoordinateReferenceSystemC::DATUM_LOCAL, 0}, true, false, true));
        ODM::DbTechnicalPointIteratorC point;
        const ODM::DbTechnicalPointExtentC all(job);
        // The loop stops at the first point that counts, so a job is read to its end only when it
        // has none.
        for (all.Select(&points.filters, nullptr, point); point.Not_done() && !isAny; point.Advance()) {
            const SDI::PositionC position = point.GetElement()->GetPosition();
            isAny = position.GetNumOfDimensions() > 1 &&
                    position.GetCoordinateSubClass() != SDI::PositionC::SUBCLASS_HEIGHT_ONLY;
        }
    });
    return isAny;
}

}  // namespace

StringC SystemNameOf(const JobHelperC& job)
{
    ODM::DbTransformationSetC system;
    // The job is asked for its system only while it is open. A closed job gets the same WGS84 text
    // as one without a system.
    return job.IsOpen() && job.GetJobTrfSet(system) ? ShownName(system) : StringC(0, WGS84_TOK);
}

CVT::TransformationSetC SystemOf(const ODM::DbDatabaseC* job)
{
    CVT::TransformationSetC system;
    TransactionManagerC::Read([&] { OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(SystemInJob(job), system); });
    return system;
}

bool HasOtherPlacesIn(CVT::TransformationSetC other, const ODM::DbDatabaseC* job,
                      const DMPointFilterSettingC* filter)
{
    // Both sets are copies, so their names can be blanked here without touching the job or the
    // caller's set. Two systems that differ in name alone then compare as equal.
    CVT::TransformationSetC own = SystemOf(job);
    own.SetName({});
    other.SetName({});
    // The points are searched only when the systems differ, which spares the reading of the job
    // otherwise.
    return !(own == other) && HasLocalPoints(job, filter);
}

void JobSystemChoiceC::Open(GUI::ControllerC& pages, long id, JobHelperC& job)
{
    m_spSystems = new CrdSysListModelC;
    ODM::DbTransformationSetC system;
    if (job.GetJobTrfSet(system)) {
        m_spSystems->SetName(system.GetName());
        job.TransferJobTrfSetToGlobal(true, false);
    }
    pages.AddController(id, new CrdSysManagementControllerC(nullptr, m_spSystems.get(), true), true);
}

void JobSystemChoiceC::Take(JobHelperC& job) const
{
    const ODM::DbTransformationSetC& chosen = m_spSystems->GetTransformationSet();
    CVT::TransformationSetC system;
    OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(chosen, system);
    const StringC former = SystemNameOf(job), name = ShownName(chosen);
    const StringC question = StringC().Format(StringC(0, GIVE_OTHER_SYSTEM_MSG_TOK),
                                              job.GetDatabase()->GetJobObject()->GetName(), former, name);
    constexpr unsigned long ANSWERS = MessageDialogC::MR_YES | MessageDialogC::MR_NO;
    const DMPointFilterSettingC every;
    // An answer other than YES leaves the job with its former system. When no point would get
    // another place, the system is given without a question.
    if (HasOtherPlacesIn(system, job.GetDatabase(), &every) &&
        ShowMessage(MsgDefC(MessageDialogC::MT_QUESTION, 0, question, ANSWERS)) != MessageDialogC::MR_YES)
        return;
    GiveSystem(job, chosen);
}

}  // namespace FWK
