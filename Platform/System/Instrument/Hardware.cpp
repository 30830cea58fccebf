/*
 * Answers the application's questions about batteries, serial number, sensor type and memory from
 * the simulated instrument. Controllers are services of the running instrument, while power events
 * and the irregular shutdown flag come straight from its power part. Apart from the memory report,
 * which depends on the host, the calls that return a result code always report success.
 */
#include "BSS_Hardware.h"

#include "CPI_Results.h"
#include "OS.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "UTL_Files.h"

#include <fstream>

namespace BSS::HAL {

namespace {

constexpr std::uint32_t SERIAL_NUMBER = 471100;
// The same number for both platforms; only the text version of getSensorType tells them apart.
constexpr std::uint16_t SENSOR_TYPE = 3;

SIM::InstrumentC& instrument() { return SIM::InstrumentC::Instance(); }

}  // namespace

long EFIControllerC::GetBatteryConditions(int& active, EFI_BATTERY_CONDITION (&conditions)[BATTERIES]) const
{
    active = instrument().power().active();
    // One entry is written for each battery without counting, so there must not be more batteries
    // than BATTERIES. Entries after the last battery keep what the caller had in them.
    EFI_BATTERY_CONDITION* condition = conditions;
    for (const SIM::PowerC::BatteryT& battery : instrument().power().batteries())
        *condition++ = {EFI_BAT_POS_TYPE(battery.position), true, static_cast<unsigned char>(battery.charge)};
    return RC_OK;
}

long CommonNvRamControllerC::getSerialNo(std::uint32_t& number) const
{
    number = SERIAL_NUMBER;
    return RC_OK;
}

long CommonNvRamControllerC::getSensorType(std::uint16_t& type) const
{
    type = SENSOR_TYPE;
    return RC_OK;
}

long CommonNvRamControllerC::getSensorType(char* text, std::size_t size) const
{
    const bool gnss = instrument().platform() == SIM::PLATFORM_GNSS;
    UTL::UnicodeToAscii(gnss ? L"GNSS receiver" : L"Total station", text, size);
    return RC_OK;
}

MemDeviceControllerC* HardwareControllerC::getMemDeviceController()
{
    return instrument().service<MemDeviceControllerC>();
}

CommonNvRamControllerC* HardwareControllerC::getNvRamController()
{
    return instrument().service<CommonNvRamControllerC>();
}

EFIControllerC* HardwareControllerC::getEFIController() { return instrument().service<EFIControllerC>(); }

TSK::SubjectC* HardwareControllerC::getPowerSubject() { return &instrument().power().subjects.power; }

TSK::SubjectC* HardwareControllerC::getBatterySubject() { return &instrument().power().subjects.battery; }

bool HardwareControllerC::isIrregularShutdown() const { return instrument().power().isIrregularShutdown(); }

void HardwareControllerC::resetIrregularShutdown() { instrument().power().resetIrregularShutdown(); }

// Both arguments are ignored; the reboot is only requested here.
void HardwareControllerC::requestReboot(int, int) { instrument().requestEnd(SIM::END_REBOOT); }

long HardwareControllerC::getMemoryUsage()
{
    const std::string folder = PathMapC::getCFCardPath() + std::string("DBG\\");
    // The folder must exist first, because opening a file stream does not create it.
    PathMapC::makeDir(folder);
    std::ofstream report(UTL::HostPath(folder + "memusage.dat"));
    // The first lines of the process's status on the host name it and tell what memory it takes.
    report << std::ifstream("/proc/self/status").rdbuf();
    // The stream also fails when not a single character was copied, so a host without that status
    // file leads to RC_NA, just like a report that cannot be opened.
    return report ? RC_OK : CPI::RC_NA;
}

}  // namespace BSS::HAL
