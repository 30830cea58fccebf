#include "DatabaseErrors.h"

#include "Framework/FWK_MessageInfo.h"

#include "UTL_Log.h"

namespace FWK {

void LogError(const ODM::DbErrorC& error, const char* format)
{
    using UTL::LogManagementC;
    LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, format, error.GetKind());
    LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Error string: (%s)\n", error.GetErrorString());
}

void TellError(const ODM::DbErrorC& error, unsigned long messageNumber)
{
    LogError(error);
    ShowMessageBox(MsgInfoC::eMsgTypeInfo, messageNumber, DBErrorMsgInfoC(error));
}

}  // namespace FWK
