#pragma once

#include "BSS_Files.h"

#include <cstddef>
#include <cstdint>

namespace BSS::HAL {

/** 1 to 4: place of the battery; 0 none. */
enum EFI_BAT_POS_TYPE { EFI_BAT_POS_NONE = 0, EFI_BAT_POS_1, EFI_BAT_POS_2, EFI_BAT_POS_3, EFI_BAT_POS_4 };

struct EFI_BATTERY_CONDITION {
    EFI_BAT_POS_TYPE position = EFI_BAT_POS_NONE;
    bool present = false;
    /** Percent. */
    unsigned char charge = 0;
};

class EFIControllerC {
public:
    static constexpr int BATTERIES = 3;

    /** active: index of the battery in use. */
    long GetBatteryConditions(int& active, EFI_BATTERY_CONDITION (&conditions)[BATTERIES]) const;
};

class CommonNvRamControllerC {
public:
    long getSerialNo(std::uint32_t& number) const;
    long getSensorType(std::uint16_t& type) const;

    /** The type as text, cut to the buffer. */
    long getSensorType(char* text, std::size_t size) const;
};

class HardwareControllerC {
public:
    MemDeviceControllerC* getMemDeviceController();
    CommonNvRamControllerC* getNvRamController();
    EFIControllerC* getEFIController();

    /** Event: 0 low, 1 extremely low, 2 empty, 3 irregular power-down, 4 to 6 warnings of the power supply, 7
       normal again. */
    TSK::SubjectC* getPowerSubject();

    /** Event when the charge of a battery has changed: ask for the conditions again. */
    TSK::SubjectC* getBatterySubject();

    /** The instrument lost its power while it ran, and nobody has reset this report since. */
    bool isIrregularShutdown() const;
    void resetIrregularShutdown();

    bool isBackupBatteryOk() const { return true; }
    bool isWinCEDownloadNecessary() const { return false; }
    void requestReboot(int, int);

    /** Writes "memusage.dat" into the folder "DBG" of the card. */
    long getMemoryUsage();
};

}  // namespace BSS::HAL
