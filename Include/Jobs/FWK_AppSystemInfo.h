#pragma once

#include "GUI_SubSystem.h"
#include "ODM/Database.h"

#include <string>

namespace FWK {

/** What the instrument is and has: sensor platform, memory devices, places of the databases. */
class AppSystemInfoC {
public:
    using SensorPlatformT = GUI::SensorPlatformT;

    /** Memory devices, single bits. */
    enum eDevicesT {
        MEM_None = 0,
        MEM_Internal = 1,
        MEM_Card = 2,
        MEM_System = 4,
        MEM_Application = 8,
    };

    static SensorPlatformT GetInstrumentType();

    /** The bits of all devices that are there now. */
    static eDevicesT GetAvailableDevices();

    /** The card when it is there, else the internal memory. */
    static eDevicesT GetDefaultDevice();

    /** In bytes; 0 also when the device is not there. */
    static unsigned long GetFreeSpaceOnDevice(eDevicesT device);

    /** Directory of the databases of jobs or codelists, ending in a backslash; empty
     * without device. */
    static std::string GetDatabasePath(eDevicesT device, ODM::DbJobC::KindT kind);

    static std::string GetTffsDatabasePath();
    static std::string GetTffsDefaultDatabasePath();
};

}  // namespace FWK
