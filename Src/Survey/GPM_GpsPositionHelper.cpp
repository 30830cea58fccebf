#include "Survey/GPM_GpsPositionHelper.h"

#include "CMN_Accessor.h"
#include "CSC_Status.h"

namespace GPM {

namespace {

CSC::CommonStatusControllerC* Receiver()
{
    return CMN::CommonSystemAccessorC::getCommonSystemController()->getCommonStatusController();
}

}  // namespace

void GpsPositionHelperC::Start() { m_oObserver.AttachHandle(Receiver()->getUserPositionSubject()); }

bool GpsPositionHelperC::GetUserPosition(unsigned short code, unsigned long data, SDI::PositionC& position,
                                         SDI::GPSMeasDataC& measData)
{
    return data == 0 && Receiver()->getPosition(code, &position, &measData) == CPI::RC_OK;
}

}  // namespace GPM
