/*
 * Shows that something could not be written and adds the likely cause found on the device.
 * WhyNotWritten tries the causes in order, a missing device, a full one, then a protected one, and
 * the first that fits is appended to the message text.
 */
#include "Framework/FWK_NotWritten.h"

#include "Framework/FWK_MemorySpace.h"

#include "BSS_Files.h"
#include "Tokens/Framework.h"
#include "UTL_Files.h"

namespace FWK {

/** Empty when the device is in order. */
static StringC WhyNotWritten(int device)
{
    const auto* devices = MemoryDevices();
    const char* const root = BSS::HAL::PathMapC::getRootPath(device);
    if (!devices || !*root)
        return {};
    const StringC name = NameOfDeviceInSentence(device);
    if (!devices->isAvailable(device))
        return StringC().Format(StringC(0, INSERT_MEMORY_TOK), name);
    if (FreePercentOf(device) == NOTHING_FREE)
        return MsgDefC(MSG_MEMORY_FULL, 0, name).GetMsgText();
    // No file of the user has such a name.
    const std::string probe = UTL::Unfinished(UTL::HostPath(std::string(root) + "Probe"));
    const bool isProtected = bool(UTL::WriteFile(probe, ""));
    UTL::Remove(probe);
    return isProtected ? StringC().Format(StringC(0, MEMORY_PROTECTED_TOK), name) : StringC();
}

void ShowNotWritten(MsgDefC message, int device)
{
    // message is a copy, so the added cause does not reach the caller's object.
    if (const StringC why = WhyNotWritten(device); !why.IsEmpty())
        message.SetMsgText(message.GetMsgText() + L" " + why);
    ShowMessage(message);
}

}  // namespace FWK
