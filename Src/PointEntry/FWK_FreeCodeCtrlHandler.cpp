/*
 * Keeps the newest free code of the measurement job, read at construction and searched again
 * whenever the job changes or a free code is stored, and then notifies the lines.
 */
#include "PointEntry/FWK_FreeCodeCtrlHandler.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_ListReading.h"

namespace FWK {

namespace {

ODM::DbCodeInstanceRefC FindLastFreeCode()
{
    using InstanceC = ODM::DbCodeInstanceC;
    const auto* const job = MeasJob();
    if (!job)
        return {};
    return ReadForList([job] {
        const ODM::DbCodeInstanceSortCriterionC newestFirst(ODM::SO_Descending, InstanceC::SC_UniqueId);
        ODM::DbCodeInstanceIteratorC place;
        const ODM::DbCodeInstanceExtentC instances(job);
        instances.SetupIterator(place, &newestFirst);
        // The ids run downwards: with free codes 4 and 7 and an instance 9 of another owner, the
        // loop passes 9 and stops at 7.
        while (place.Not_done() && place.GetElement()->GetOwnerType() != InstanceC::COT_FreeCode)
            place.Advance();
        return place.GetElement();
    });
}

}  // namespace

FreeCodeCtrlHandlerC::FreeCodeCtrlHandlerC(OBS::SubjectC* lines)
    : m_poLines(lines), m_oLast(FindLastFreeCode()), m_oObserver(this, &FreeCodeCtrlHandlerC::OnSystemEvent)
{
    m_oObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void FreeCodeCtrlHandlerC::OnSystemEvent(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED || code == NC_ON_FREE_CODE_STORED) {
        // Must come before the notification, so that a line reacting to it at once finds the new
        // code.
        m_oLast = FindLastFreeCode();
        m_poLines->NotifySync(NC_SHOW_FREE_CODE);
    }
}

}  // namespace FWK
