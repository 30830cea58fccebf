/*
 * Turns database and converter errors into message texts, and shows numbered message boxes for
 * callers that hold a MsgInfoC. A box type is translated through the BOXES table into a dialog
 * type and a button mask, and the display itself is left to FWK::ShowMessageAutoClose. Beside this
 * it passes texts to the message logger and clears or takes a pending ESC.
 */
#include "Framework/FWK_MessageInfo.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"

#include "CMN_Accessor.h"
#include "CVT_Converter.h"
#include "GUI_SubSystem.h"
#include "ODM/Transaction.h"
#include "Tokens/Framework.h"

namespace {

using TypeT = GUI::MessageDialogC::MessageTypeT;

struct BoxT {
    int type;
    // A bit mask that may combine several values, as 4 | 8 gives 12.
    int buttons;
};

/** By MsgInfoC::eMsgType. */
constexpr BoxT BOXES[] = {{1, 2}, {0, 2}, {2, 4 | 8}, {3, 2}, {2, 4 | 8 | 512}};

StringC TextOf(const ODM::DbErrorC& error)
{
    const long kind = error.GetKind();
    if (kind == ODM::DbErrorC::EK_OutOfMemory)
        return "out of memory";
    if (kind == ODM::DbErrorC::EK_DeviceFull)
        return StringC(0, DEVICE_FULL_TOK);
    // Another page works on the same record.
    if (kind == ODM::DbErrorC::EK_StillOpen)
        return StringC(0, NOT_NOW_MSG_TOK);
    if (kind == ODM::DbErrorC::EK_Storage)
        return StringC().Format(StringC(0, JOB_FILE_NOT_USABLE_TOK), kind);
    if (kind == ODM::DbErrorC::EK_Damaged)
        return StringC().Format(StringC(0, JOB_DAMAGED_TOK), kind);
    if (kind == ODM::DbErrorC::EK_NewerVersion)
        return StringC(0, JOB_VERSION_MSG_TOK);
    // Kinds with a text of their own are handled above, so these ranges only sort the rest: 25000
    // reads as refused, 30000 as a general error.
    const bool refused = (20000 <= kind && kind <= 29999) || (40000 <= kind && kind <= 49999);
    return StringC().Format(StringC(0, refused ? JOB_REFUSES_TOK : JOB_ERROR_TOK), kind);
}

}  // namespace

namespace FWK {

DBErrorMsgInfoC::DBErrorMsgInfoC(const ODM::DbErrorC& error) : MsgInfoC(TextOf(error)) {}

CvtErrorMsgInfoC::CvtErrorMsgInfoC(const CVT::ErrorC& error)
    : MsgInfoC(StringC("Converter exception thrown!") + error.what())
{
}

void LogMessage(const char* text)
{
    auto* logger = CMN::CommonSystemAccessorC::getMessageLogger();
    // The first character is read to leave out empty texts, so text must not be null.
    if (logger && *text && IsGnss())
        logger->logMessage(text);
}

void SystemStateModifierC::RemoveAllPendingESC() { GUI::SubSystemC::RemoveAllPendingESC(); }

bool SystemStateModifierC::TakePendingESC()
{
    // The state is read first, because the next call clears it.
    const bool pending = GUI::SubSystemC::ESCPending();
    RemoveAllPendingESC();
    return pending;
}

}  // namespace FWK

unsigned long ShowMessageBox(FWK::MsgInfoC::eMsgType type, unsigned long number, const FWK::MsgInfoC& info)
{
    return ShowMessageBoxAutoClose(type, number, info, -1, GUI::MessageDialogC::MR_NONE);
}

unsigned long ShowMessageBoxAutoClose(FWK::MsgInfoC::eMsgType type, unsigned long number,
                                      const FWK::MsgInfoC& info, short seconds, unsigned long result)
{
    // The cast turns a negative type into a huge number, so one test covers both ends of the
    // table.
    if (std::size_t(type) >= std::size(BOXES))
        return 0;
    info.SetMsgNumber(number);
    info.SetMsgType(type);
    const BoxT& box = BOXES[type];
    return FWK::ShowMessageAutoClose(FWK::MsgDefC(TypeT(box.type), number, info.GetMessageA(), box.buttons),
                                     seconds, result);
}
