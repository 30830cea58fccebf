#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

namespace FWK {

/**
 * False when the device has no such job, and when it cannot be opened, which the user learns with
 * showMessage. A description without a database name is completed.
 */
bool CheckJob(ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device, ODM::DbJobC::SubKindT subKind,
              bool showMessage);

}  // namespace FWK
