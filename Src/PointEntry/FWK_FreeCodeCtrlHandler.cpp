#include "PointEntry/FWK_FreeCodeCtrlHandler.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_ListReading.h"

#include "ODM/Codes.h"

namespace FWK {

FreeCodeCtrlHandlerC::FreeCodeCtrlHandlerC(OBS::SubjectC* lines)
    : m_poLines(lines), m_oObserver(this, &FreeCodeCtrlHandlerC::OnSystemEvent)
{
    m_oObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void FreeCodeCtrlHandlerC::OnSystemEvent(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED || code == NC_ON_FREE_CODE_STORED)
        ShowLast();
}

void FreeCodeCtrlHandlerC::ShowLast() const
{
    const ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    if (!job)
        return;
    using InstanceC = ODM::DbCodeInstanceC;
    ODM::DbCodeInstanceRefC last = ReadForList([job] {
        const ODM::DbCodeInstanceSortCriterionC newestFirst(ODM::SO_Descending, InstanceC::SC_LastEditTime);
        ODM::DbCodeInstanceIteratorC place;
        const ODM::DbCodeInstanceExtentC instances(job);
        instances.SetupIterator(place, &newestFirst);
        while (place.Not_done() && place.GetElement()->GetOwnerType() != InstanceC::COT_FreeCode)
            place.Advance();
        return place.GetElement();
    });
    m_poLines->NotifySync(NC_SHOW_FREE_CODE, reinterpret_cast<unsigned long>(&last));
}

}  // namespace FWK
