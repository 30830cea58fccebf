#pragma once

#include "BSS_Net.h"
#include "BSS_Task.h"
#include "CDV_RealTime.h"
#include "CPI_Results.h"
#include "CSC_Satellites.h"

#include <cstddef>
#include <cstdint>

namespace CDT::FIL {
struct AntennaT;
}

namespace CVT {
class TransformationSetC;
}

namespace CSC {

/** The state of the receiver. Getters answer 0 when they filled their outputs. */
class CommonStatusControllerC {
public:
    /** Handle of a position that does not exist. */
    static constexpr unsigned short NO_POSITION = 65535;

    /** Handle of the current position; NO_POSITION when the last epoch had none. The argument chooses a
     * receiver; this instrument has one. */
    unsigned short getPositionHandleLast(int) const;

    /** The last 50 positions keep their handles. Either output may be null. */
    long getPosition(unsigned short handle, SDI::PositionC* position, SDI::GPSMeasDataC* data) const;
    long getPosition(unsigned short handle, POS::PositionC& position, POS::GPSMeasDataC& data) const;

    /** Times of the current position, which is left alone when there is none, and of the last epoch. */
    long getPositionTiming(SDI::GPSTimeC& position, SDI::GPSTimeC& epoch) const;

    /** Position of the reference station. Kind 0: of its marker. */
    long getRefPosition(SDI::PositionC& position, int& kind) const;

    long getActiveAntenna(CDT::FIL::AntennaT& antenna) const;
    long getReferenceParameters(CDT::FIL::AntennaT& antenna, void*) const;
    long getStaticAntennaHeight(float& height) const;
    long getMovingAntennaHeight(float& height) const;
    bool getStaticFlag() const;
    /** Whether there is no position because the DOP exceeds its limit in the settings. */
    bool isDopLimitExceeded() const;
    bool isSetupIncomplete(bool) const { return false; }

    long getSatelliteStatus(SatelliteStatusT& status) const;
    int getNumSatsVisible(std::uint8_t system) const;
    int getNumSatsTracked(std::uint8_t system, std::uint8_t group, bool) const;
    int getNumSatsUsedFreqGroup(std::uint8_t system, std::uint8_t group) const;

    /** Bit 0: online. */
    std::uint8_t getOnlineFlags() const;
    /** Ports 1 to 3; RC_NA while offline. */
    long getNetPortStatus(int port, BSS::NET::PortStatus& status) const;
    long getPPPStatus(BSS::NET::PPPStatusT* status) const;

    long getAsciiInputData(CDV::ASC::AsciiInputDataT& data) const;

    // The reference station whose corrections come in; RC_NA without corrections.
    long getRefStationData(SDI::PositionC& position, CDV::REL::RefStationDataT& data) const;
    /** Tells under which id the job keeps the station. */
    long setReferenceDbInfo(unsigned long station, unsigned long record, const char*);
    long getRtmeInNumAuxStations(std::uint16_t& stations) const;
    /** Milliseconds. */
    long getRtmeInReferenceLoggingRate(std::uint32_t& rate) const;
    long getCurrentRtmeInStationInfo(CDV::REL::RtmeInReferenceStationT& station,
                                     CDV::REL::eRefSensorType& sensor, char* antenna, std::size_t size) const;
    long getRtmeInObservationStatistics(CDV::REL::RtmeInObservationStatT& statistics) const;
    long getCurrentRtmeInObservation(CDV::REL::RtmeInObservationDataT& data) const;
    long getCurrentRtmeInObservationRtcmMsg1_2(CDV::REL::RtmeInRtcm1_2ObservationDataT& data) const;
    long getRtmeInReferenceBatteryStatus(CDV::REL::BatteryStatusTalvexReferenceT& status) const;
    long getRtmeInReferenceBatteryStatus(CDV::REL::BatteryStatusCMRReferenceT& status) const;
    long getRtmeInReferenceMemoryStatus(CDV::REL::MemoryStatusTalvexReferenceT& status) const;
    long getRtmeInReferenceMemoryStatus(CDV::REL::MemoryStatusCMRReferenceT& status) const;

    /** The text that the station sent last, cut to the buffer. */
    long getRtmeInInformationMessage(char* text, std::size_t size) const;
    long getRtmeInTransformationSet(CVT::TransformationSetC& set) const;

    // The same for corrections that this instrument sends. There are none, so each answer is RC_NA.
    long getRtmeOutObservationStatistics(int, CDV::REL::RtmeOutObservationStatT&) const { return CPI::RC_NA; }
    long getCurrentRtmeOutObservation(int, CDV::REL::RtmeInObservationDataT&) const { return CPI::RC_NA; }
    long getCurrentRtmeOutObservationRtcmMsg1_2(int, CDV::REL::RtmeInRtcm1_2ObservationDataT&) const
    {
        return CPI::RC_NA;
    }
    long getCurrentRtmeOutStationInfo(int, CDV::REL::RtmeInReferenceStationT&, CDV::REL::eRefSensorType&,
                                      char*, std::size_t) const
    {
        return CPI::RC_NA;
    }

    /** Event 3: a position, data: class << 16 | subclass. Event 0: none. */
    BSS::TSK::SubjectC* getPositionTypeSubject();

    /** Event: handle of the new position with data 0, or NO_POSITION with data 1. */
    BSS::TSK::SubjectC* getUserPositionSubject();

    /** Event: real-time mode, 0 none, 1 rover, 2 reference. */
    BSS::TSK::SubjectC* getRtmeSubject();

    /** These five only say that something has changed: whoever hears them asks for it again. */
    BSS::TSK::SubjectC* getTrackingModeSubject();
    BSS::TSK::SubjectC* getVisibleSatsSubject();
    BSS::TSK::SubjectC* getTrackedSatsSubject();
    BSS::TSK::SubjectC* getUsedSatsSubject();
    BSS::TSK::SubjectC* getGlonassSubject();

    /** Event and data 1: the antenna stands still. */
    BSS::TSK::SubjectC* getStaticFlagSubject();

    /** Event 0, data: bit 0 online. */
    BSS::TSK::SubjectC* getOnlineSubject();

    /** Event 0: new data. */
    BSS::TSK::SubjectC* getAsciiInputSubject();

    /** Event 0: new data of the reference station; 1: no change. */
    BSS::TSK::SubjectC* getRefStationDataSubject();

    /** Event 1: there is no position, because the DOP exceeds its limit; 2: a reminder that it still does. */
    BSS::TSK::SubjectC* getDopLimitSubject();
    BSS::TSK::SubjectC* getLoLSubject();
    BSS::TSK::SubjectC* getBadRefPosSubject();
    BSS::TSK::SubjectC* getBadRefOutPosSubject();
    BSS::TSK::SubjectC* getRtkInfoMsgSubject();
    BSS::TSK::SubjectC* getCmrHaventaMsgCheckSubject();

    /** Event 0: no corrections any more. */
    BSS::TSK::SubjectC* getRefLinkDownSubject();

    /** Event 1: a port is disconnected; 2: connected. Data: the port. */
    BSS::TSK::SubjectC* getMEConnStatusSubject();

    enum TransformationEventT {
        NC_NEW_TRANSFORMATION_SET_RECEIVED = 1,
        NC_CURRENT_TRANSFORMATION_SET_CHANGED = 2,
        NC_TRANSMISSION_OF_TRFSET_STOPPED = 3
    };
    BSS::TSK::SubjectC* getRtcm3TrafoMsgSubject();
};

}  // namespace CSC
