/*
 * Asks the reference station for its battery and memory and shows the answers on two pages of a
 * tabbed dialog. Each refresh creates a command by its number and runs it; the command picks the
 * request that suits the correction format and leaves the answer in its own fields. The page gets
 * the command object back and reads format and values from it, next to the result code. The own
 * format gives details, the CMR format a single good or bad, and other formats no answer.
 */
#include "Status/FWK_ReferenceStatus.h"

#include "RealTimeModel.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_StatusController.h"

#include "Tokens/Status.h"

namespace FWK {

namespace {

const CommandFactoryC<GpsRefBatteryStatusCmdC, CMD_STATUS_REFERENCE_BATTERY> s_battery;
const CommandFactoryC<GpsRefMemoryStatusCmdC, CMD_STATUS_REFERENCE_MEMORY> s_memory;

/** Runs the command of this class; null when another library has taken its number. */
template <class Command>
std::unique_ptr<Command> Ask(unsigned long commandId, long& result)
{
    // The factory returns a general command, but the page needs the fields of its own class, so
    // the type is checked first. On a mismatch the object is destroyed and result keeps the value
    // of the caller.
    std::unique_ptr<UTL::CommandI> command =
        CommandFactoryContainerC::Instance()->CreateCommandObject(commandId);
    auto* const own = dynamic_cast<Command*>(command.get());
    if (!own)
        return nullptr;
    result = own->Execute();
    // Ownership moves to the typed pointer; without the release both pointers would delete the
    // same object.
    command.release();
    return std::unique_ptr<Command>(own);
}

StringC ChargeText(long result, int charge)
{
    // The result is tested first, as the charge means nothing after a failed request. A charge of
    // 0 is read as no battery, and 85 gives "85%".
    return result != CPI::RC_OK ? StringC(0, NOT_AVAILABLE_TOK)
           : charge == 0        ? StringC(0, NO_BATTERY_TOK)
                                : StringC().Format("%d%%", charge);
}

unsigned short TimeLeftTok(int minutes)
{
    // Takes the first limit that is reached, so 45 minutes gives the 30 minute text. The top limit
    // is exclusive: exactly 300 still falls under 3 hours.
    return minutes > 300    ? TIME_LEFT_OVER_5_H_TOK
           : minutes >= 180 ? TIME_LEFT_3_H_TOK
           : minutes >= 120 ? TIME_LEFT_2_H_TOK
           : minutes >= 60  ? TIME_LEFT_1_H_TOK
           : minutes >= 30  ? TIME_LEFT_30_MIN_TOK
           : minutes >= 20  ? TIME_LEFT_20_MIN_TOK
           : minutes >= 10  ? TIME_LEFT_10_MIN_TOK
                            : TIME_LEFT_UNDER_10_MIN_TOK;
}

}  // namespace

// Commands

namespace {

/** Asks the reference station in the way of the format in which its corrections come. Formats of other kinds
 * have no answer. */
template <class Own, class Cmr>
long AskReference(int& format, const Own& askOwn, const Cmr& askCmr)
{
    // Stored before anything can fail, so that a page can tell a format without an answer from a
    // failed request.
    format = LoadRealTimeModel()->GetRealTimeData();
    const CSC::CommonStatusControllerC* const status = StatusController();
    if (status && IsOwnFormat(format))
        return askOwn(*status);
    return status && IsCmrFormat(format) ? askCmr(*status) : CPI::RCE::RC_FAILED;
}

}  // namespace

long GpsRefBatteryStatusCmdC::Execute()
{
    // Passes the member by reference, so AskReference fills in the format while the lambdas fill
    // in the rest.
    return AskReference(
        format,
        [this](const CSC::CommonStatusControllerC& status) {
            CDV::REL::BatteryStatusTalvexReferenceT battery;
            const long result = status.getRtmeInReferenceBatteryStatus(battery);
            inUse = battery.inUse;
            // The order is that of the lines on the battery page, which picks charges by line
            // index. They are copied even after a failure, so readers must check the result.
            charges = {battery.chargeA, battery.chargeB, battery.chargeExternal};
            return result;
        },
        [this](const CSC::CommonStatusControllerC& status) {
            CDV::REL::BatteryStatusCMRReferenceT battery;
            const long result = status.getRtmeInReferenceBatteryStatus(battery);
            isOk = battery.ok;
            return result;
        });
}

long GpsRefMemoryStatusCmdC::Execute()
{
    // Works like the battery request: the own format tells device and remaining times, the CMR
    // format only sets isOk.
    return AskReference(
        format,
        [this](const CSC::CommonStatusControllerC& status) {
            CDV::REL::MemoryStatusTalvexReferenceT memory;
            const long result = status.getRtmeInReferenceMemoryStatus(memory);
            isOnCard = memory.onCard;
            timeLeftInternal = memory.timeLeftInternal;
            timeLeftCard = memory.timeLeftCard;
            return result;
        },
        [this](const CSC::CommonStatusControllerC& status) {
            CDV::REL::MemoryStatusCMRReferenceT memory;
            const long result = status.getRtmeInReferenceMemoryStatus(memory);
            isOk = memory.ok;
            return result;
        });
}

// Pages

BatteryStatusDlgGPSRefC::BatteryStatusDlgGPSRefC() : StatusPageC(MENU_STATUS_BATTERY_TOK)
{
    // The format at construction fixes the number of lines, and RefreshControls later tells the
    // two layouts apart by that number.
    if (IsOwnFormat(LoadRealTimeModel()->GetRealTimeData()))
        for (const unsigned short label : {P_BATTERY_A_TOK, P_BATTERY_B_TOK, P_BATTERY_EXT_TOK})
            m_vLines.push_back(AddLine(label));
    else
        m_vLines.push_back(AddLine(P_BATTERY_TOK));
}

void BatteryStatusDlgGPSRefC::RefreshControls()
{
    long result = CPI::RCE::RC_FAILED;
    const auto status = Ask<RefBatteryStatusCmdC>(CMD_STATUS_REFERENCE_BATTERY, result);
    // Without a command of the right class the lines keep their text.
    if (!status)
        return;
    if (m_vLines.size() == 1) {
        // The format is checked before the result, because a format without an answer also reports
        // a failure and would otherwise read as not available.
        const unsigned short text = !IsCmrFormat(status->format) ? NOT_IN_FORMAT_TOK
                                    : result != CPI::RC_OK       ? NOT_AVAILABLE_TOK
                                    : status->isOk               ? REFERENCE_BATTERY_OK_TOK
                                                                 : REFERENCE_BATTERY_LOW_TOK;
        ShowText(m_vLines[0], text);
        return;
    }
    for (int i = 0; i < static_cast<int>(m_vLines.size()); ++i) {
        ShowText(m_vLines[i], ChargeText(result, status->charges[i]));
        // inUse counts from 1: a value of 2 marks the line of battery B, and the other lines are
        // shown as disabled.
        m_vLines[i]->SetCtrlState(status->inUse == i + 1 ? GUI::BaseCtrlC::CS_FocusUnable
                                                         : GUI::BaseCtrlC::CS_Disabled);
    }
}

MemoryStatusGPSRefDlgC::MemoryStatusGPSRefDlgC()
    : StatusPageC(MENU_STATUS_BATTERY_TOK), m_poDevice(AddLine(P_ACT_DEVICE_TOK)),
      m_poTimeLeft(AddLine(P_TIME_LEFT_TOK))
{
}

void MemoryStatusGPSRefDlgC::RefreshControls()
{
    long result = CPI::RCE::RC_FAILED;
    const auto status = Ask<RefMemoryStatusCmdC>(CMD_STATUS_REFERENCE_MEMORY, result);
    // These texts remain when there is no command or when a request in the own format fails.
    unsigned short device = NOT_AVAILABLE_TOK;
    unsigned short timeLeft = NOT_AVAILABLE_TOK;
    if (status && IsOwnFormat(status->format) && result == CPI::RC_OK) {
        device = status->isOnCard ? REFERENCE_ON_CARD_TOK : DEVICE_INTERNAL_TOK;
        // Only the time of the memory in use is shown, so it must follow the same flag as the
        // device.
        timeLeft = TimeLeftTok(status->isOnCard ? status->timeLeftCard : status->timeLeftInternal);
    } else if (status && IsCmrFormat(status->format)) {
        // A CMR answer does not name the device. The second line tells whether the memory is
        // sufficient, or stays not available if the request failed.
        device = NOT_IN_FORMAT_TOK;
        if (result == CPI::RC_OK)
            timeLeft = status->isOk ? REFERENCE_MEMORY_OK_TOK : REFERENCE_MEMORY_LOW_TOK;
    } else if (status && !IsOwnFormat(status->format)) {
        // Reached only by formats that are neither own nor CMR; a failed request in the own format
        // is kept out by the condition.
        device = timeLeft = NOT_IN_FORMAT_TOK;
    }
    ShowText(m_poDevice, device);
    ShowText(m_poTimeLeft, timeLeft);
}

BatteryStatusTabbedGPSRefDlgC::BatteryStatusTabbedGPSRefDlgC()
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetHelpTok(REFERENCE_STATUS_HELP_TOK);
    SetTitleStr(StringC(0, MENU_STATUS_BATTERY_TOK) + L" (" + StringC(0, REFERENCE_VIEW_TOK) + L")");
    AddPage(new BatteryStatusDlgGPSRefC, BATTERY_TAB_TOK);
    AddPage(new MemoryStatusGPSRefDlgC, MEMORY_TAB_TOK);
}

}  // namespace FWK
