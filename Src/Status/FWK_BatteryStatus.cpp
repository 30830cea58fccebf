/*
 * Shows battery charge and memory space as two tabs of one screen, run by a controller that can
 * also open a second dialog for the reference. The kind of instrument decides which battery page
 * is built. Battery pages create their lines in the constructor, keyed by battery position, and
 * RefreshControls later fills them from a new hardware reading. The combined page builds on the
 * GNSS page and adds two lines for remote batteries, which it reads through a command instead.
 */
#include "Status/FWK_BatteryStatus.h"

#include "Framework/FWK_Sensor.h"
#include "Status/FWK_ReferenceStatus.h"

#include "Jobs/FWK_MemoryDevices.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_RealTimeModel.h"

#include "BSS_Files.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Status.h"

namespace FWK {

using CPI::HasProperty;
using GUI::BaseCtrlC;

namespace {

enum DialogT { DLG_OWN = 0, DLG_REFERENCE = 1 };

const ControllerCommandFactoryC<BatteryStatusControllerC, CMD_STATUS_BATTERY, 1, STATUS_BATTERY_LIST_TOK,
                                STATUS_BATTERY_MENU_TOK, 0, MemBatExecuteTester>
    s_battery;
const ControllerCommandFactoryC<MemoryStatusControllerC, CMD_STATUS_MEMORY, 0, STATUS_BATTERY_LIST_TOK,
                                STATUS_BATTERY_MENU_TOK, 0, MemBatExecuteTester>
    s_memory;

// The real-time mode is asked for only on a GNSS sensor, as the && stops there otherwise.
bool IsRover() { return IsGnss() && AskConfigSet(CMD_ASK_REAL_TIME_MODE, {}, RTM_None) == RTM_Rover; }

/** "524288/520000": the whole space and the free one. */
StringC SpaceOf(int device)
{
    const BSS::HAL::MemDeviceControllerC devices;
    std::uint64_t size = 0;
    std::uint64_t free = 0;
    // The dashes stand for a device that is absent as well as for one that fails either query, so
    // a half-read pair is not shown.
    if (!devices.isAvailable(device) || devices.getSpace64(device, size) != CPI::RC_OK ||
        devices.getAvailableSpace64(device, free) != CPI::RC_OK)
        return L"-----";
    constexpr std::uint64_t KILOBYTE = 1024;
    return StringC().Format("%lu/%lu", size / KILOBYTE, free / KILOBYTE);
}

}  // namespace

// Both commands use this tester, so neither can start while the battery or the memory screen is
// running.
bool MemBatExecuteTester::CanExecute() const
{
    return !GUI::AppMgntC::IsAppRunning(CMD_STATUS_MEMORY) &&
           !GUI::AppMgntC::IsAppRunning(CMD_STATUS_BATTERY);
}

// Batteries

BatteryPageC::BatteryPageC()
    : StatusPageC(MENU_STATUS_BATTERY_TOK), m_oObserver(this, &BatteryPageC::OnBatteryChanged)
{
    if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController())
        m_oObserver.AttachHandle(hardware->getBatterySubject());
}

std::optional<BatteryPageC::ReportT> BatteryPageC::ReadBatteries()
{
    auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    auto* const controller = hardware ? hardware->getEFIController() : nullptr;
    ReportT report;
    // A failed read gives nothing rather than an empty report, so callers can tell it from a
    // report without batteries.
    if (!controller || controller->GetBatteryConditions(report.active, report.batteries) != CPI::RC_OK)
        return {};
    return report;
}

void BatteryPageC::AddBattery(int position, unsigned short label)
{
    GUI::ComboLineCtrlC* const line = AddLine(label);
    // The line starts as "no battery" and keeps that until a refresh finds a battery at its
    // position.
    ShowCharge(line, false, 0, false);
    m_vLines.push_back({position, line});
}

void BatteryPageC::ShowCharge(GUI::ComboLineCtrlC* line, bool isPresent, int charge, bool isInUse)
{
    const GUI::InputControlT kind = isPresent ? GUI::IC_Fraction : GUI::IC_String;
    // The kind must be right before the value is set, because the fraction control is used only
    // for a battery that is present. A charge of 85 is passed on as 0.85.
    if (line->GetInputControlType() != kind)
        line->SetInputInputControlType(kind);
    if (isPresent)
        line->GetFractionInputCtrl()->SetValueStd(charge / 100.0);
    else
        ShowText(line, NO_BATTERY_TOK);
    line->SetCtrlState(isInUse ? BaseCtrlC::CS_FocusUnable : BaseCtrlC::CS_Disabled);
}

void BatteryPageC::RefreshControls()
{
    const std::optional<ReportT> report = ReadBatteries();
    // After a failed read the lines keep what they last showed.
    if (!report)
        return;
    // `active` is an index into the batteries, while the lines are keyed by position, so it is
    // translated here before any comparison.
    const int active = report->batteries[report->active].position;
    for (const LineT& each : m_vLines) {
        const auto battery = std::ranges::find_if(
            report->batteries, [&](const auto& condition) { return condition.position == each.position; });
        // With no active position every line shows as empty. The test against the end has to come
        // before `battery` is dereferenced.
        const bool isPresent = active != BSS::HAL::EFI_BAT_POS_NONE &&
                               battery != std::end(report->batteries) && battery->present;
        ShowCharge(each.line, isPresent, isPresent ? battery->charge : 0, IsSameLine(each.position, active));
    }
}

BatteryStatusDlgOptoC::BatteryStatusDlgOptoC()
{
    AddBattery(BSS::HAL::EFI_BAT_POS_3, BATTERY_INTERNAL_TOK);
    AddBattery(BSS::HAL::EFI_BAT_POS_1, P_BATTERY_EXT_TOK);
}

bool BatteryStatusDlgOptoC::IsSameLine(int line, int position) const
{
    // Positions count in pairs: 1 and 2 share one line, 3 and 4 the other, so active position 4
    // marks the line made for 3. The first test is needed because whole division rounds towards
    // zero: a position of 0 would give -1 / 2 = 0 and match the line for 1.
    return position != BSS::HAL::EFI_BAT_POS_NONE && (line - 1) / 2 == (position - 1) / 2;
}

BatteryStatusDlgGPSC::BatteryStatusDlgGPSC()
{
    const bool isCombined = HasProperty(CPI::PROP_TWO_SENSOR_MODES) && IsTotalStation();
    const struct {
        int position;
        unsigned short label;
    } PLACES[] = {{BSS::HAL::EFI_BAT_POS_3, isCombined ? BATTERY_INTERNAL_TOK : P_BATTERY_A_TOK},
                  {BSS::HAL::EFI_BAT_POS_4, P_BATTERY_B_TOK},
                  {BSS::HAL::EFI_BAT_POS_1, isCombined ? P_BATTERY_EXT_TOK : BATTERY_EXTERNAL_1_TOK},
                  {BSS::HAL::EFI_BAT_POS_2, BATTERY_EXTERNAL_2_TOK}};
    if (isCombined)
        AddCtrl(new GUI::TextCtrlC(0, 0, GUI::SCREEN_WIDTH, BATTERIES_GNSS_TOK));
    // The lines are settled here once. A position missing from this reading gets no line, even if
    // a later refresh reports it.
    const ReportT report = ReadBatteries().value_or(ReportT());
    for (const auto& place : PLACES)
        if (std::ranges::count(report.batteries, place.position, &BSS::HAL::EFI_BATTERY_CONDITION::position))
            AddBattery(place.position, place.label);
    m_poBackup = AddLine(BACKUP_BATTERY_TOK);
}

void BatteryStatusDlgGPSC::RefreshControls()
{
    // The base fills the lines in m_vLines; the backup battery is not among them and has only a
    // good or replace state, so it is set separately.
    BatteryPageC::RefreshControls();
    if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController())
        ShowText(m_poBackup, hardware->isBackupBatteryOk() ? OK_TOK : REPLACE_BATTERY_TOK);
}

BatteryStatusDlgKestrixC::BatteryStatusDlgKestrixC()
{
    InsertEmptyLineHalf();
    AddCtrl(new GUI::TextCtrlC(0, 0, GUI::SCREEN_WIDTH, BATTERIES_REMOTE_TOK));
    m_aRemote = {AddLine(BATTERY_INTERNAL_TOK), AddLine(P_BATTERY_EXT_TOK)};
    SetPeriod(3000);
}

void BatteryStatusDlgKestrixC::RefreshControls()
{
    BatteryStatusDlgGPSC::RefreshControls();
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(CMD_STATUS_REMOTE_BATTERY);
    auto* const remote = dynamic_cast<RemoteInstrumentBatteryStatusCmdC*>(command.get());
    // A missing command, one of another type, a failed call or an `inUse` of 0 all make both
    // remote lines show no battery. `command` has to outlive the loop, since `remote` only points
    // into it.
    const bool isThere = remote && remote->Execute() == CPI::RC_OK && remote->inUse != 0;
    // `inUse` counts from 1 and the array from 0, so an `inUse` of 2 marks m_aRemote[1].
    for (int i = 0; i < static_cast<int>(m_aRemote.size()); ++i) {
        const bool isPresent = isThere && remote->batteries[i].present;
        ShowCharge(m_aRemote[i], isPresent, isPresent ? remote->batteries[i].charge : 0,
                   isThere && remote->inUse == i + 1);
    }
}

// Memory

MemoryStatusDlgC::MemoryStatusDlgC() : ValuesPageC(MENU_STATUS_BATTERY_TOK)
{
    SetHelpTok(MEMORY_HELP_TOK);
    AddText(P_ACT_DEVICE_TOK,
            [] { return NameOfDevice(NumberOf(AppSystemInfoC::Instance()->GetMeasJobDevice())); });
    // Serves as a heading for the rows below, whose values SpaceOf gives in kilobytes.
    AddText(MEMORY_SPACE_TOK, [] { return StringC(0, MEMORY_SIZE_FREE_TOK) + L" (KB)"; });
    const auto add = [this](int device, unsigned short label) {
        // `device` is captured by value because the parameter ends when `add` returns.
        AddText(label, [device] { return SpaceOf(device); });
    };
    add(BSS::HAL::MEM_CARD, IsInternalMemory(BSS::HAL::MEM_CARD) ? P_MEM_INTERNAL_TOK : P_MEM_PCCARD_TOK);
    if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        if (CCF::SensorTypePropertiesC().hasInternalMemory() && !HasProperty(CPI::PROP_REDUCED_GNSS))
            add(BSS::HAL::MEM_INTERNAL, P_MEM_INSTR_TOK);
        add(BSS::HAL::MEM_APPLICATION, P_MEM_APPL_TOK);
    }
    add(BSS::HAL::MEM_SYSTEM, P_MEM_SYSTEM_TOK);
}

// Screen

BatteryStatusTabbedDlgC::BatteryStatusTabbedDlgC(bool isRover, bool batteryFirst)
{
    StringC title(0, MENU_STATUS_BATTERY_TOK);
    GUI::DialogC* batteries = nullptr;
    // Only the GNSS page gets the rover mark in its title; both total station pages keep the plain
    // one.
    if (!IsTotalStation()) {
        batteries = new BatteryStatusDlgGPSC;
        if (isRover)
            title += L" (" + StringC(0, ROVER_TOK) + L")";
    } else if (HasProperty(CPI::PROP_TWO_SENSOR_MODES)) {
        batteries = new BatteryStatusDlgKestrixC;
    } else {
        batteries = new BatteryStatusDlgOptoC;
    }
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleStr(title);
    batteries->SetHelpTok(BATTERY_HELP_TOK);
    AddPage(batteries, BATTERY_TAB_TOK);
    AddPage(new MemoryStatusDlgC, MEMORY_TAB_TOK);
    // Pages count from 0 in the order they were added, so 1 is the memory tab and both must exist
    // by now.
    if (!batteryFirst)
        SelectPage(1);
}

// The rover state is asked once and kept, so the title, the F5 key and OnF5Pressed agree for as
// long as the controller lives.
BatteryStatusControllerC::BatteryStatusControllerC(bool batteryFirst) : m_bRover(IsRover())
{
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    if (m_bRover)
        SetFunctionKey(KEY_F5, REFERENCE_KEY_TOK);
    AddDialog(DLG_OWN, new BatteryStatusTabbedDlgC(m_bRover, batteryFirst), true);
}

void BatteryStatusControllerC::OnF1Pressed()
{
    // On the reference dialog F1 closes just that one and returns to the own batteries; elsewhere
    // it ends the whole controller.
    if (GetActiveDialog() == GetDialog(DLG_REFERENCE))
        GetActiveDialog()->Close(EC_KEY_BACK);
    else
        Close(EC_KEY_CONT);
}

void BatteryStatusControllerC::OnF5Pressed()
{
    // The second test keeps a repeated key press from adding the reference dialog twice.
    if (!m_bRover || GetDialog(DLG_REFERENCE))
        return;
    AddDialog(DLG_REFERENCE, new BatteryStatusTabbedGPSRefDlgC, true);
    HideFunctionKey(KEY_F5);
}

void BatteryStatusControllerC::OnActiveDialogClosed(long id, long)
{
    if (id != DLG_REFERENCE)
        return;
    // Destroying the dialog makes GetDialog find none again, which OnF5Pressed needs before it can
    // open a new one; the key hidden there comes back too.
    DestroyDialog(DLG_REFERENCE);
    SetFunctionKey(KEY_F5, REFERENCE_KEY_TOK);
}

}  // namespace FWK
