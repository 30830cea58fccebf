#include "Framework/FWK_MessageInfo.h"

#include "Framework/FWK_Messages.h"

#include "CMN_Accessor.h"
#include "GUI_SubSystem.h"

namespace {

using TypeT = GUI::MessageDialogC::MessageTypeT;

struct BoxT {
    int type;
    int buttons;
};

/** By MsgInfoC::eMsgType. */
constexpr BoxT BOXES[] = {{1, 2}, {0, 2}, {2, 4 | 8 | 64}, {3, 2}, {2, 4 | 8 | 512}};

}  // namespace

namespace FWK {

void LogMessage(const char* text)
{
    auto* logger = CMN::CommonSystemAccessorC::getMessageLogger();
    if (logger && *text && GUI::SubSystemC::GetPlatform() == GUI::SP_GPS) {
        logger->logMessage(text);
    }
}

void SystemStateModifierC::RemoveAllPendingESC()
{
    GUI::SubSystemC::RemoveAllPendingESC();
}

}  // namespace FWK

unsigned long ShowMessageBox(FWK::MsgInfoC::eMsgType type, unsigned long number, const FWK::MsgInfoC& info)
{
    return ShowMessageBoxAutoClose(type, number, info, -1, GUI::MessageDialogC::MR_NONE);
}

unsigned long ShowMessageBoxAutoClose(FWK::MsgInfoC::eMsgType type, unsigned long number,
                                      const FWK::MsgInfoC& info, short seconds, unsigned long result)
{
    info.SetMsgNumber(number);
    info.SetMsgType(type);
    const BoxT& box = BOXES[type];
    return FWK::ShowMessageAutoClose(FWK::MsgDefC(TypeT(box.type), number, info.GetMessageA(), box.buttons),
                                     seconds, result);
}
