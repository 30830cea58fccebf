#pragma once

#include "BSS_Task.h"
#include "BSS_Time.h"
#include "CDV_RtmeMessage.h"

#include <cstdint>
#include <vector>

namespace CDV::REL {

/** A reference station that a scan heard. */
struct RtmeInScanInfoT {
    std::uint16_t stationId = 0;
    eRtmeMsg format = RTME_RTCM3;
    /** Milliseconds. */
    std::uint32_t latency = 0;
    std::uint8_t flag = 0;
    BSS::TIM::GpsC time;
};

/** Listens which reference stations can be heard. */
class ScanControllerC {
public:
    static constexpr int STATIONS_MAX = 10;

    ScanControllerC() = default;
    ScanControllerC(const ScanControllerC&) = delete;
    ScanControllerC& operator=(const ScanControllerC&) = delete;
    ~ScanControllerC() { stop(); }

    /** Event: place of a station that is new in the list or has been heard again. */
    BSS::TSK::SubjectC* getRtmeInScanInfoSubject() { return &m_oScanInfo; }
    long getRtmeInScanInfoList(RtmeInScanInfoT (&list)[STATIONS_MAX], std::uint8_t& count) const;

    void start(std::uint8_t port);
    void stop();

private:
    void listen();

    BSS::TSK::SubjectC m_oScanInfo;
    std::vector<RtmeInScanInfoT> m_aHeard;
    std::uint8_t m_ucPort = 0;
    unsigned long m_ulNext = 0;
};

/** One line of an NTRIP caster's source table. Texts are cut to their fields. */
struct NtripSourceT {
    /** As long as in the settings: a mountpoint that was cut would be unknown to the caster. */
    char mountpoint[37] = "";
    char identifier[23] = "";
    char format[23] = "";
    char formatDetails[23] = "";
    /** '0' none, '1' L1, '2' L1 and L2. */
    char carrier = '0';
    char system[23] = "";
    char network[23] = "";
    char country[23] = "";
    char latitude[23] = "";
    char longitude[23] = "";
    /** '1': the caster wants to know the position. */
    char nmea = '0';
    /** '1': a network of stations. */
    char solution = '0';
    char generator[23] = "";
    char compression[23] = "";
    /** 'N' none, 'B' basic, 'D' digest. */
    char authentication = 'N';
    /** 'Y' or 'N'. */
    char fee = 'N';
    char bitrate[23] = "";
    char misc[23] = "";
};

/** The streams of a source table; its other lines are passed over. */
std::vector<NtripSourceT> ReadSourceTable(const std::string& text);

}  // namespace CDV::REL
