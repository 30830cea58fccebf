#pragma once

#include "SDI_Measurement.h"

#include <cstdint>

namespace CCF {

/** Versions of the instrument's own software. */
struct CommonVersionC {
    SDI::VersionInfoC system{7, 0};
    SDI::VersionInfoC receiver{7, 0};
};

/** Kinds of firmware, as their files carry them. */
enum FirmwareTypeT : std::uint16_t { FIRMWARE_GNSS = 16, FIRMWARE_TOTAL_STATION = 32 };

}  // namespace CCF

namespace CDV {

struct RxVersionInfoC {
    std::uint8_t receiverKind = 1;
    SDI::VersionInfoC version{7, 0};
};

}  // namespace CDV
