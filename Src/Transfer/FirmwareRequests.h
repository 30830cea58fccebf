#pragma once

#include "CSC_Exchange.h"
#include "Framework/FWK_SensorManager.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Survey/GPM_ReferenceStation.h"

namespace FWK {

// Each fills the answer into the request; the result tells whether it could be done.

// Lists
void Answer(CSC::AXC::ExchangeSystemInformationC& request);
void Answer(CSC::AXC::ExchangeJobFileListC& request);

// Jobs, coordinate systems and their parts
void Answer(CSC::AXC::ExchangeDatabaseActionC& request);

// A point that the firmware has occupied; it is stored as one of a survey.
void Answer(CSC::AXC::ExchangePointOccupationC& request);

/** Keeps the receiver on, and the reference station in the job, while the firmware measures. */
class FirmwareSurveyC {
public:
    FirmwareSurveyC();

private:
    GPM::ReferenceStationC m_oReferenceStation;
    SensorManagerC m_oSensor;
};

/** Requests number memory devices by their bits; other numbers are none. */
inline AppSystemInfoC::eDevicesT DeviceOf(unsigned number)
{
    return number < 4 ? AppSystemInfoC::eDevicesT(1 << number) : AppSystemInfoC::MEM_None;
}

}  // namespace FWK
