#include "Jobs/FWK_AppSystemInfo.h"

#include "BSS_Hardware.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"

#include <bit>

namespace FWK {

namespace {

BSS::HAL::MemDeviceControllerC* MemoryDevices()
{
    auto* hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    return hardware ? hardware->getMemDeviceController() : nullptr;
}

/** Number of the device in the system library. */
int NumberOf(AppSystemInfoC::eDevicesT device)
{
    const auto bit = static_cast<unsigned>(device);
    return bit <= AppSystemInfoC::MEM_Application && std::has_single_bit(bit) ? std::countr_zero(bit)
                                                                              : BSS::HAL::MEM_NONE;
}

}  // namespace

AppSystemInfoC::SensorPlatformT AppSystemInfoC::GetInstrumentType()
{
    return GUI::SubSystemC::GetPlatform();
}

AppSystemInfoC::eDevicesT AppSystemInfoC::GetAvailableDevices()
{
    int available = MEM_None;
    const auto* devices = MemoryDevices();
    for (const eDevicesT device : {MEM_Internal, MEM_Card, MEM_System, MEM_Application}) {
        if (devices && devices->isAvailable(NumberOf(device))) {
            available |= device;
        }
    }
    return eDevicesT(available);
}

AppSystemInfoC::eDevicesT AppSystemInfoC::GetDefaultDevice()
{
    return (GetAvailableDevices() & (MEM_Card | MEM_Internal)) == MEM_Internal ? MEM_Internal : MEM_Card;
}

unsigned long AppSystemInfoC::GetFreeSpaceOnDevice(eDevicesT device)
{
    std::uint32_t bytes = 0;
    const auto* devices = MemoryDevices();
    return devices && devices->getAvailableSpace(NumberOf(device), bytes) == RC_OK ? bytes : 0;
}

std::string AppSystemInfoC::GetDatabasePath(eDevicesT device, ODM::DbJobC::KindT kind)
{
    std::string path;
    const int place = kind == ODM::DbJobC::JK_Codelist ? CDT::FIL::PATH_CODELIST : CDT::FIL::PATH_JOB;
    CDT::FIL::PathMapC::getPath(NumberOf(device), place, path);
    return path;
}

std::string AppSystemInfoC::GetTffsDatabasePath()
{
    return BSS::HAL::PathMapC::getTrueFFsPath();
}

std::string AppSystemInfoC::GetTffsDefaultDatabasePath()
{
    return GetTffsDatabasePath() + "JDF\\Default";
}

}  // namespace FWK
