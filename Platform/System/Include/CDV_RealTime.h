#pragma once

#include "BSS_Time.h"
#include "SDI_Position.h"

#include <cstdint>

namespace CDV::ASC {

/** What a device has sent as text for the annotations. */
struct AsciiInputDataT {
    bool valid = false;
    /** For each annotation: 1 when `texts` holds one for it. */
    std::uint8_t present[4] = {};
    std::uint8_t flags[2] = {};
    char texts[4][256] = {};
    BSS::TIM::GpsTimeC time;
};

}  // namespace CDV::ASC

/** What the receiver knows of the corrections that come in. */
namespace CDV::REL {

struct RtmeInObservationStatT {
    /** Satellites used: GPS on signals 0, 2 and 5, GLONASS on 0 and 2, Galileo on 0 to 3. */
    std::uint8_t satellites[9] = {};
    /** Age of the corrections in milliseconds. */
    std::uint32_t age = 0;
    /** Percent of the corrections that arrived. */
    double received = 0;
};
using RtmeOutObservationStatT = RtmeInObservationStatT;

struct RtmeObservationT {
    /** Bits of the values that are there. */
    enum {
        PHASE_1 = 1,
        PHASE_2 = 2,
        CODE_1 = 4,
        CODE_2 = 8,
        PHASE_5 = 16,
        CODE_5 = 32,
        PHASE_4 = 64,
        CODE_4 = 128
    };

    std::uint8_t satellite = 0;
    std::uint8_t flags = 0;
    /** Cycles. */
    double phase1 = 0;
    double phase2 = 0;
    double phase5 = 0;
    double phase4 = 0;
    /** Metres. */
    double code1 = 0;
    double code2 = 0;
    double code5 = 0;
    double code4 = 0;
};

/** The entries of each system stand without gaps, as many as its count says. */
struct RtmeInObservationDataT {
    BSS::TIM::GpsC epoch;
    /** GPS, GLONASS, Galileo, Compass. */
    std::uint8_t counts[4] = {};
    RtmeObservationT gps[32];
    RtmeObservationT glonass[24];
    RtmeObservationT galileo[40];
    RtmeObservationT compass[1];
};

struct RtmeInRtcm1_2ObservationDataT {
    struct CorrectionT {
        std::uint8_t satellite = 0;
        /** Metres, and metres a second. */
        double range = 0;
        float rate = 0;
        std::uint8_t issue = 0;
    };

    BSS::TIM::GpsC epoch;
    std::uint8_t count = 0;
    CorrectionT corrections[32];
};

/** Make of the reference station's receiver. */
enum eRefSensorType : int { REF_SENSOR_UNKNOWN = 0 };

struct RtmeInReferenceStationT {
    char name[17] = "";
    /** The station's number in its low 13 bits. */
    std::uint16_t id = 0;
    bool antennaHeightKnown = false;
    float antennaHeight = 0;
    /** 0: the coordinates are those of the marker. */
    std::uint32_t coordinatesKind = 0;
    /** WGS84, cartesian. */
    double x = 0;
    double y = 0;
    double z = 0;
};

/** The reference station as a job stores it. */
struct RefStationDataT : RtmeInReferenceStationT {
    std::uint32_t stationNumber = 0;
    wchar_t antennaName[31] = L"";
    std::uint8_t antennaType = 0;
    std::uint8_t antennaMeasurementType = 0;
    std::uint8_t measuringPoint = 0;
    std::uint16_t status = 0;
};

struct BatteryStatusTalvexReferenceT {
    /** 0 none, 1 A, 2 B, 3 external. */
    std::int32_t inUse = 0;
    /** Percent. */
    std::uint8_t chargeA = 0;
    std::uint8_t chargeB = 0;
    std::uint8_t chargeExternal = 0;
};

struct BatteryStatusCMRReferenceT {
    std::uint8_t ok = 0;
};

struct MemoryStatusTalvexReferenceT {
    std::uint8_t onCard = 0;
    /** In minutes, until the internal memory or the card is full. */
    std::uint16_t timeLeftInternal = 0;
    std::uint16_t timeLeftCard = 0;
};

struct MemoryStatusCMRReferenceT {
    std::uint8_t ok = 0;
};

}  // namespace CDV::REL
