#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace BSS::HAL {

/** What the factory wrote into the instrument. Every call answers 0 when it is done. */
class CommonNvRamControllerC {
public:
    static CommonNvRamControllerC& getInstance();

    long getSerialNo(std::uint32_t& number) const;
    long getSensorType(std::uint16_t& type) const;
    long getSensorType(std::span<char> name) const;
};

}  // namespace BSS::HAL
