#pragma once

#include "Framework/FWK_MemorySpace.h"
#include "Jobs/FWK_AppSystemInfo.h"

namespace FWK {

/** Number of the device in the system library. */
int NumberOf(AppSystemInfoC::eDevicesT device);

/** The device as it stands behind a name: "(card)". */
StringC InBrackets(AppSystemInfoC::eDevicesT device);

/** The device if it is there, else the other one of card and internal memory; none when neither is there. */
AppSystemInfoC::eDevicesT UsableDevice(AppSystemInfoC::eDevicesT device);

/** Claims card and internal memory for work on a job, or gives them back. Claims are counted. The work needs
 * both: codelists, models and files may lie on the other one. */
void ClaimDevices(bool claim);

}  // namespace FWK
