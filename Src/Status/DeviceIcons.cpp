/*
 * Packs device and job state into one number per icon and hands it to Write. The Check methods
 * build their words anew on each call, and some return without a Write where properties rule the
 * icon out. The memory icon also depends on two remembered members, the job device and the card's
 * released flag, which the two event handlers update before they call CheckPCCards. CheckBluetooth
 * does more than display, since it also changes the shared Bluetooth link states.
 */
#include "Status/FWK_IconStatus.h"

#include "IconWords.h"

#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"

namespace FWK {

using CPI::HasProperty;

namespace {

/** How full the device is, from 0 to `steps`; 0 for a device that is too small for the steps. Nothing when it
 * does not answer. */
std::optional<unsigned long> FillLevel(int device, unsigned long steps)
{
    const BSS::HAL::MemDeviceControllerC devices;
    std::uint64_t size = 0;
    std::uint64_t free = 0;
    if (devices.getSpace64(device, size) != CPI::RC_OK ||
        devices.getAvailableSpace64(device, free) != CPI::RC_OK)
        return {};
    // Whole division: a size of 1000 in 8 steps makes a step of 125, and with 300 free the level
    // is 700 / 125 = 5.
    const std::uint64_t step = size / steps;
    return step == 0 ? 0 : (size - free) / step;
}

}  // namespace

void CommonIconStatusC::CheckBluetooth()
{
    constexpr unsigned long ANY = 0x80;
    constexpr int CONNECTED_SHIFT = 4;
    constexpr int SHOWN_PORTS = 3;
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    if (!configurator)
        return;
    BluetoothConnectionStateC& links = *BluetoothConnectionStateC::Instance();
    std::vector<unsigned long> ports;
    BluetoothCtrlC::GetBluetoothPorts(&ports);
    unsigned long word = 0;
    for (std::size_t i = 0; i < ports.size(); ++i) {
        const int port = static_cast<int>(ports[i]);
        const int number = HasProperty(CPI::PROP_TWO_SENSOR_MODES) ? static_cast<int>(i) + 1
                                                                   : DevicesModelC::GetPortNameNumber(port);
        const bool hasBit = number >= 1 && number <= SHOWN_PORTS && !HasProperty(CPI::PROP_REDUCED_GNSS);
        // Bits 0 to 2 mark used ports still waiting, bits 4 to 6 connected ones. Number 2 gives
        // 0x02 while waiting and 0xA0 once connected, as ANY is added. A connected port without a
        // bit of its own still sets ANY.
        const unsigned long bit = hasBit ? 1ul << (number - 1) : 0;
        if (links.GetBluetoothState(port)) {
            word |= bit << CONNECTED_SHIFT | ANY;
        } else if (configurator->IsPortUsed(port) && DeviceOn(port)) {
            word |= bit;
            links.SetBluetoothPortPending(port);
        } else {
            links.RemoveBluetoothPort(port);
        }
    }
    Write(ICON_BLUETOOTH, word);
}

void CommonIconStatusC::CheckLinesAreas() const
{
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) || HasProperty(CPI::PROP_PLAIN_EDITION))
        return;
    const LinesAreasManagerC& features = *LinesAreasManagerC::Instance();
    // Clamping keeps a count inside its byte, so 300 lines cannot spill into the areas. 3 lines
    // and 2 areas give 3 + 2 * 256 = 515.
    const auto byteOf = [](short count) {
        return static_cast<unsigned long>(std::clamp<int>(count, 0, 255));
    };
    Write(ICON_LINES_AREAS, byteOf(features.GetOpenLinesCount()) | byteOf(features.GetOpenAreasCount()) << 8);
}

void CommonIconStatusC::OnMeasJobChange(unsigned short event, unsigned long)
{
    if (event != AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED)
        return;
    m_eJobDevice = AppSystemInfoC::Instance()->GetMeasJobDevice();
    // Only a job on the card asks for the released state afresh; otherwise the flag keeps its last
    // value.
    if (m_eJobDevice == AppSystemInfoC::MEM_Card)
        m_bCardReleased = BSS::HAL::MemDeviceControllerC().isDeviceReleased(BSS::HAL::MEM_CARD);
    CheckPCCards();
}

void CommonIconStatusC::OnPCCardAccessStatus(unsigned short isHeld, unsigned long)
{
    m_bCardReleased = isHeld == 0;
    CheckPCCards();
}

void CommonIconStatusC::CheckPCCards() const
{
    using namespace BSS::HAL;
    if (HasProperty(CPI::PROP_REDUCED_GNSS))
        return;
    const MemDeviceControllerC devices;
    const bool hasInternal = devices.isAvailable(MEM_INTERNAL);
    const bool isInternal =
        hasInternal && (m_eJobDevice == AppSystemInfoC::MEM_Internal || !devices.isAvailable(MEM_CARD));
    unsigned long word = 0;
    if (isInternal) {
        constexpr unsigned long STEPS = 8;
        // Levels 0 to 8 become 1 to 9, which leaves 0 for a memory that does not answer.
        if (const auto level = FillLevel(MEM_INTERNAL, STEPS))
            word = std::min(*level + 1, 9ul);
    } else if (devices.isAvailable(MEM_CARD)) {
        constexpr unsigned long STEPS = 7;
        constexpr unsigned long HELD = 100;
        // Levels 0 to 5 become 11 to 16, and higher ones share 17. A held card adds 100 after the
        // cap, so level 3 gives 14 or 114.
        if (const auto level = FillLevel(MEM_CARD, STEPS))
            word = std::min(*level + 11, 17ul) + (m_bCardReleased ? 0 : HELD);
    }
    Write(ICON_MEMORY, word);
}

void CommonIconStatusC::CheckQuickCoding() const
{
    const ConfigCodingModelC coding = CodingSettings();
    const unsigned long setting = coding.GetQuickCodeSetting();
    const unsigned long digits = coding.GetDigits();
    const bool isShown = coding.IsQuickCodingAllowed() && (setting == CQC_On || setting == CQC_Off) &&
                         digits >= 1 && digits <= 3;
    // With 3 digits the word is 4 plus the setting. The digits are checked first, as 0 would wrap
    // around in the unsigned subtraction.
    Write(ICON_QUICK_CODE, isShown ? 2 * (digits - 1) + setting : 0);
}

void CommonIconStatusC::CheckInstrumentSelection() const
{
    if (!HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return;
    Write(ICON_INSTRUMENT_MODE, 0);
    Write(ICON_INSTRUMENT_SELECTION, 1);
}

}  // namespace FWK
