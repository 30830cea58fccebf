#pragma once

#include "BSS_Time.h"

#include <cstdint>

namespace BSS::NET {

/** A connection of one of the NET ports. */
struct PortStatus {
    std::uint16_t socketPort = 0;
    char aszRemoteIPAdresses[4][16] = {};
    /** How long the connection has lasted, given as a date: so many days after the modified Julian date 0. */
    TIM::GpsC connectionTime;
    std::uint32_t bytesReceived = 0;
    std::uint32_t bytesSent = 0;
};

/** The instrument's connection to the internet. */
struct PPPStatusT {
    TIM::GpsC start;
    std::uint32_t bytesReceived = 0;
    std::uint32_t bytesSent = 0;
    /** The first byte of the dotted form comes first in memory. */
    std::uint32_t ownAddress = 0;
};

}  // namespace BSS::NET
