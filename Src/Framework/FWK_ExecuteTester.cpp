#include "Framework/FWK_ExecuteTester.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Framework/FWK_SystemState.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "GUI_Application.h"
#include "RSC_Beep.h"
#include "Tokens/Framework.h"

#include <algorithm>
#include <optional>

namespace FWK {

namespace {

using BSS::HAL::MEM_CARD;
using BSS::HAL::MEM_INTERNAL;
using BSS::HAL::MEM_NONE;

constexpr int WARN_PERCENT = 10;

/** Application programs that have rules of their own. */
constexpr unsigned long APP_ALONE = 10030;
constexpr unsigned long APP_BACKGROUND_LOGGING = 10069;
constexpr unsigned long APP_BESIDE_MEASUREMENT = 15004;

/** Programs that share one application: one of them at a time. */
struct GroupT {
    unsigned long first;
    unsigned long last;
};
constexpr GroupT GROUPS[] = {{10020, 10025}, {16012, 16016}};

/** Programs that start on instruments without application programs all the same. */
constexpr unsigned long ALWAYS_OFFERED[] = {CMD_CHECK_AND_ADJUST, 10140, 10142, 13100};

/** A refusal without a message. */
constexpr unsigned long SILENT = 0;

long CountRunning(unsigned long classes)
{
    return GUI::AppMgntC::GetNumberOfRunningCmdTypes(classes, CommandListingC::Instance());
}

bool IsRunning(unsigned long commandId) { return GUI::AppMgntC::IsAppRunning(commandId); }

/** The message that refuses another program of the range while one is running: SILENT when that one is on the
 * screen, nothing when none is running. */
std::optional<unsigned long> RefuseSecond(GroupT group)
{
    bool running = false;
    for (unsigned long id = group.first; id <= group.last; ++id) {
        if (GUI::AppMgntC::IsAppActive(id))
            return SILENT;
        running = running || IsRunning(id);
    }
    return running ? std::optional(MSG_RUNS_ALREADY) : std::nullopt;
}

/** The message that refuses the command; nothing when it may start. */
std::optional<unsigned long> RefusalOf(unsigned long id, bool program)
{
    if (CountRunning(COMMANDS_CONFIGURATION) > 0)
        return MSG_CONFIGURATION_RUNS;
    if (IsRunning(CMD_CHECK_AND_ADJUST))
        return MSG_NOT_NOW;
    if (CountRunning(0xFF & ~COMMANDS_FUNCTIONS) > 3)
        return MSG_TOO_MANY_RUNNING;
    const bool measures = SystemStateC::Instance()->IsMeasurementRunning() && id != APP_BESIDE_MEASUREMENT;
    // The user may be looking at the data of another job. Then that job's coordinate system is in force, and
    // a program would measure in it.
    const bool showsData = IsRunning(CMD_DATA_MANAGEMENT) || GUI::LockCoordSysCmdExecuteC::IsLocked();
    if ((program && (measures || showsData || IsRunning(CMD_SETUP))) || GUI::LockCmdExecuteC::IsLocked())
        return MSG_NOT_NOW;
    if (const auto refusal = RefuseSecond({id, id}))
        return refusal;
    if (id == APP_ALONE && CountRunning(COMMANDS_PROGRAMS) > 0)
        return MSG_NOT_NOW;
    for (const GroupT& group : GROUPS)
        if (group.first <= id && id <= group.last)
            return RefuseSecond(group);
    return std::nullopt;
}

bool CanWakeUp()
{
    auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator && configurator->getSensorTypeProperties()->hasWakeUp();
}

bool IsThere(int device)
{
    auto* devices = MemoryDevices();
    return devices && devices->isAvailable(device);
}

/** Tells the user that there is no card. Answers the key pressed: F4 to look again, F5 to take the internal
 * memory, F6 to give up. */
unsigned long AskForCard()
{
    GUI::MessageDialogC dialog;
    dialog.SetMessageTitle(GUI::MessageDialogC::MT_ALERT, MSG_NO_CARD);
    dialog.SetMessageStr(StringC(0, NO_CARD_TOK));
    dialog.SetFunctionKey(KEY_F4, AGAIN_TOK);
    dialog.SetFunctionKey(KEY_F5, K_INTRN_TOK);
    dialog.SetFunctionKey(KEY_F6, CANCEL_TOK);
    return dialog.Execute() - GUI::MessageDialogC::OWN_KEY;
}

/** The device that the program will store on, MEM_NONE when there is none. A silent call never waits for one.
 */
int ChooseDevice(bool silent)
{
    for (;;) {
        auto* devices = MemoryDevices();
        const int jobDevice = devices ? devices->getActiveDevice() : MEM_NONE;
        if (IsThere(jobDevice))
            return jobDevice;
        if (IsThere(MEM_CARD))
            return MEM_CARD;
        if (!IsThere(MEM_INTERNAL)) {
            if (silent || ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) == GUI::MessageDialogC::MR_GIVE_UP)
                return MEM_NONE;
            continue;
        }
        const unsigned long key = silent ? +KEY_F5 : AskForCard();
        if (key != KEY_F4)
            return key == KEY_F5 ? MEM_INTERNAL : MEM_NONE;
    }
}

/** Warns when the device is nearly full; only background logging needs free space to begin. */
bool HasSpace(int device, unsigned long commandId)
{
    const int percent = FreePercentOf(device).value_or(100);
    const bool logging = commandId == APP_BACKGROUND_LOGGING;
    if (logging && percent == NOTHING_FREE) {
        WarnOfSpace(device, percent);
        return false;
    }
    if (!logging && percent <= WARN_PERCENT)
        WarnOfSpace(device, std::max(percent, 0));
    return true;
}

}  // namespace

bool DefaultExecuteTesterC::CanExecute() const
{
    const unsigned long id = GetCommandId();
    const bool program = CommandListingC::Instance()->GetCommandType(id) == COMMANDS_PROGRAMS;
    if (SystemStateC::Instance()->IsGuiInEditMode() ||
        (id == 29 && CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)))
        return false;
    if (program && CPI::HasProperty(CPI::PROP_NO_APPLICATION_PROGRAMS) &&
        std::ranges::find(ALWAYS_OFFERED, id) == std::end(ALWAYS_OFFERED)) {
        if (!MessagesDisabled()) {
            RSC::Beep(3);
            Tell(NO_PROGRAMS_TOK);
        }
        return false;
    }
    if (const auto refusal = RefusalOf(id, program))
        return *refusal != SILENT && Refuse(*this, MsgDefC(*refusal));
    if (!program)
        return true;
    if (id == APP_BACKGROUND_LOGGING && !CanWakeUp())
        return false;
    const int device = ChooseDevice(MessagesDisabled());
    return device != MEM_NONE && (MessagesDisabled() || HasSpace(device, id));
}

bool MemoryCardExecTesterC::CanExecute() const
{
    return IsMemoryCardAvailable() && DefaultExecuteTesterC::CanExecute();
}

bool MemoryCardExecTesterC::IsMemoryCardAvailable() const
{
    while (!IsThere(MEM_CARD) && !IsThere(MEM_INTERNAL))
        if (MessagesDisabled() ||
            ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) == GUI::MessageDialogC::MR_GIVE_UP)
            return false;
    return true;
}

}  // namespace FWK
