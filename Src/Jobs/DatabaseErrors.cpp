/*
 * Writes database errors to the trace log and shows the user a message for them, or for a memory
 * device that cannot be used.
 */
#include "Jobs/DatabaseErrors.h"

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_NotWritten.h"
#include "Jobs/FWK_MemoryDevices.h"

#include "UTL_Log.h"

namespace FWK {

void LogError(const ODM::DbErrorC& error, const char* format)
{
    using UTL::LogManagementC;
    // The format receives the kind of the error as its single argument, so a caller's format needs
    // one matching placeholder.
    LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, format, error.GetKind());
    LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Error string: (%s)\n", error.GetErrorString());
}

void TellError(const ODM::DbErrorC& error, unsigned long messageNumber)
{
    LogError(error);
    ShowMessageBox(MsgInfoC::eMsgTypeInfo, messageNumber, DBErrorMsgInfoC(error));
}

void TellDeviceNotUsable(AppSystemInfoC::eDevicesT device)
{
    const int number = NumberOf(device);
    ShowNotWritten(MsgDefC(MSG_DEVICE_NOT_USABLE, 0, NameOfDeviceInSentence(number)), number);
}

}  // namespace FWK
