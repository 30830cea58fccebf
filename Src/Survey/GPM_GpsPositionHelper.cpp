/*
 * Attaches an observer to the user position subject and fetches a position by its handle; nonzero
 * data means failure before the status controller is asked.
 */
#include "Survey/GPM_GpsPositionHelper.h"

#include "Framework/FWK_StatusController.h"

namespace GPM {

void GpsPositionHelperC::Start()
{
    m_oObserver.AttachHandle(FWK::StatusController()->getUserPositionSubject());
}

bool GpsPositionHelperC::GetUserPosition(unsigned short code, unsigned long data, SDI::PositionC& position,
                                         SDI::GPSMeasDataC& measData)
{
    return data == 0 && FWK::StatusController()->getPosition(code, &position, &measData) == CPI::RC_OK;
}

}  // namespace GPM
