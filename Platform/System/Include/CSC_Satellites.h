#pragma once

#include "BSS_Time.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <cstdint>

/** Satellite systems are numbers: 0 GPS, 1 GLONASS, 2 Galileo, 4 Compass. Satellites count from 1. */

/** Index of a system, 0 to 3, in arrays that have an entry for each system; 65535 for other numbers. */
unsigned short POS_UTI_GetIndexSystemArray(std::uint8_t system);

/** Index of a signal among the signals of its system; -1 when the system has none of this code. */
int POS_UTI_GetIndexForFrequency(std::uint8_t system, std::uint8_t signal);

/** Notes a programming error. */
void SYS_panicRel(const char* text);

/** The satellites that a position was made from. */
class POS_GNSSAVAILABILITY {
public:
    static constexpr int SIGNALS = 6;

    /** Bit n: satellite n was used on this signal. */
    std::uint64_t GetBitFieldUsedSats(std::uint8_t signal, std::uint8_t system) const;
    void AddSatellite(std::uint8_t signal, std::uint8_t system, std::uint8_t number);

private:
    std::uint64_t m_aUsed[3][SIGNALS] = {};
};

namespace POS {

using PositionC = SDI::PositionC;

class GPSMeasDataC : public SDI::GPSMeasDataC, public POS_GNSSAVAILABILITY {
public:
    GPSMeasDataC() = default;
    explicit GPSMeasDataC(const SDI::GPSMeasDataC& data) : SDI::GPSMeasDataC(data) {}

    /** A frequency group has the number of its signal. */
    int getNumberOfSatsUsedFreqGroup(std::uint8_t group, std::uint8_t system) const;
};

}  // namespace POS

namespace CSC {

/** A satellite as the receiver sees it. */
struct SatStatT {
    enum {
        LISTED = 1,
        /** The health is told twice, in the bits 2 and 4 and in the bits 8 and 16: some readers look at one
         * pair only. */
        HEALTH_KNOWN = 2 | 8,
        HEALTHY = 4 | 16,
        USED = 32
    };
    static constexpr int SIGNALS = 4;

    std::uint8_t flags = 0;
    /** 1 healthy, 2 unhealthy, else unknown. */
    std::uint8_t healthCode = 0;
    /** Radians; not a number while unknown. */
    float elevation;
    float azimuth;
    /** Signal to noise in steps of 0.05 dB, at the place of the signal's code; 0 without this signal. */
    std::uint16_t rover[SIGNALS] = {};
    std::uint16_t reference[SIGNALS] = {};

    SatStatT();
};

struct SatelliteStatusT {
    static constexpr int SYSTEMS = 4;
    static constexpr int SATELLITES = 40;

    /** Null when the system has no such satellite. */
    const SatStatT* GetSatStat(std::uint8_t system, std::uint8_t number, int) const;

    /** Bit 0 GPS, 1 GLONASS, 2 Galileo; and the times of the almanacs in this order. */
    std::uint8_t almanacFlags = 0;
    BSS::TIM::GpsC almanacTimes[3];
    /** Entry k belongs to satellite k + 1. */
    SatStatT satellites[SYSTEMS][SATELLITES];
    /** Numbers of the satellites in the order in which tables show them. */
    std::uint8_t numbers[SYSTEMS][SATELLITES] = {};
};

}  // namespace CSC
