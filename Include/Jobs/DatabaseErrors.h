#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "ODM/Transaction.h"

namespace FWK {

/** Of errors of the database that no other box names. */
inline constexpr unsigned long MSG_BOX_DATABASE = 9997;

/** For the developer; the format takes the kind of the error. */
void LogError(const ODM::DbErrorC& error, const char* format = "Exception catched (%d)\n");

/** Also for the user, in a box of this number. */
void TellError(const ODM::DbErrorC& error, unsigned long messageNumber);

/** It is missing, full or not formatted. */
void TellDeviceNotUsable(AppSystemInfoC::eDevicesT device);

}  // namespace FWK
