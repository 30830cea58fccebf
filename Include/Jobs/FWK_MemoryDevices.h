#pragma once

#include "Framework/FWK_MemorySpace.h"
#include "Jobs/FWK_AppSystemInfo.h"

namespace FWK {

/** Number of the device in the system library. */
int NumberOf(AppSystemInfoC::eDevicesT device);

/** As it stands behind the names of what lies there: "(card)". */
StringC InBrackets(AppSystemInfoC::eDevicesT device);

/** Where to look for what lies on the device: there, else on the other one; none when neither is there. */
AppSystemInfoC::eDevicesT UsableDevice(AppSystemInfoC::eDevicesT device);

/** Holds card and internal memory, or lets go of them; each counts. Work on a job needs both: codelists,
 * models and files may lie on the other one. */
void ClaimDevices(bool claim);

}  // namespace FWK
