#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "ODM/Transaction.h"

namespace FWK {

/** Writes the error to the log, for the developer. The format gets the kind of the error. */
void LogError(const ODM::DbErrorC& error, const char* format = "Exception catched (%d)\n");

/** Logs the error and shows it to the user, in the message box of this number. */
void TellError(const ODM::DbErrorC& error, unsigned long messageNumber);

/** Tells the user that the device cannot be used, and what may be the reason. */
void TellDeviceNotUsable(AppSystemInfoC::eDevicesT device);

}  // namespace FWK
