#pragma once

#include "Settings/FWK_ConfigModel.h"

#include "CCF_Items.h"
#include "OBS_Observer.h"
#include "UTL_Files.h"

namespace FWK {

/** What the instrument does with real-time corrections. The instrument's own pages never make it a reference
 * station; an add-on can. */
enum RealTimeModeT { RTM_Rover = 0, RTM_Reference = 1, RTM_None = 2 };

/** Formats of the corrections. The receiver hears more of them than the user can choose. */
enum RealTimeDataT {
    RTD_None = 0,
    RTD_Talvex = 1,
    RTD_Talvex_4G = 2,
    RTD_Cmr = 3,
    RTD_CmrPlus = 4,
    RTD_CmrCmrPlus = 5,
    RTD_Rtcm3 = 6,
    RTD_Rtcm1_2 = 7,
    RTD_Rtcm9_2 = 8,
    RTD_Rtcm18_19 = 9,
    RTD_Rtcm20_21 = 10,
    RTD_Rtcm1_2_18_19 = 11,
    RTD_Rtcm1_2_20_21 = 12,
    RTD_WaasEgnosMsat = 13
};

/** RTCM version 2 in any of its messages. */
constexpr bool IsRtcm2(RealTimeDataT data) { return data >= RTD_Rtcm1_2 && data <= RTD_Rtcm20_21; }

/**
 * The corrections that a rover takes in, and the NTRIP access of their port, as a configuration set keeps
 * them. Pages that change a part of it work on a copy of their own.
 */
class RoverInputModelC : public ConfigModelC {
public:
    /** False when the set could not be read; the model then holds the values of a new set. */
    virtual bool LoadConfigData();
    /** False when the set refuses the input or the access; it then keeps what it has. When corrections are
     * switched on or off, the automatic stop of occupations is switched off: its criteria differ with and
     * without corrections. */
    virtual bool StoreConfigData();

    const CCF::RtmeInConfigC& GetRoverConfigData() const { return m_oRtmeIn; }
    void SetRoverConfigData(const CCF::RtmeInConfigC& input);
    /** The rover has one input. */
    CCF::RtmeInConfigItemC& GetInput() { return m_oRtmeIn.items.front(); }
    const CCF::RtmeInConfigItemC& GetInput() const { return m_oRtmeIn.items.front(); }

    const CCF::NtripConfigItemC& GetNtripConfigData() const { return m_oNtrip; }
    void SetNtripConfigData(const CCF::NtripConfigItemC& access) { m_oNtrip = access; }
    void SetCasterType(long type) { m_oNtrip.casterType = static_cast<std::int32_t>(type); }

    /** The format that the input holds, whether it is switched on or not. */
    RealTimeDataT GetStoredData() const;

    /** OPTION_PREDICTION or OPTION_HEIGHT_FILTER. */
    bool HasOption(unsigned option) const { return (GetInput().optionBits & option) != 0; }
    void SetOption(unsigned option, bool on);
    void SetPredictionUsed(bool used) { SetOption(CCF::RtmeInConfigItemC::OPTION_PREDICTION, used); }
    void SetHeightFilterUsed(bool used) { SetOption(CCF::RtmeInConfigItemC::OPTION_HEIGHT_FILTER, used); }
    std::uint8_t GetGlonassFixedStrategy() const { return GetInput().glonassFixing; }
    void SetGlonassFixedStrategy(std::uint8_t strategy) { GetInput().glonassFixing = strategy; }
    void SetRefAcceptance(std::uint8_t acceptance) { GetInput().referenceAcceptance = acceptance; }
    void SetRefNetwork(std::uint8_t network) { GetInput().referenceNetwork = network; }
    void SetSendUserId(bool send) { GetInput().sendUserId = send; }
    /** The first or the second id; at most 16 characters, the rest is cut. */
    void SetUserId(const StringC& id, bool first);
    bool IsAutoCoordSystemEnabled() const { return GetInput().automaticCoordinateSystem; }
    std::uint8_t GetRTKInfoMsgConfig() const { return GetInput().informationMessages; }
    void SetRTKInfoMsgConfig(std::uint8_t messages) { GetInput().informationMessages = messages; }

    /** Copies reference station, network and their access: all but mode, format and port. */
    void CopyOptions(const RoverInputModelC& from);
    /** Copies the position that the rover sends to the network. */
    void CopySentPosition(const RoverInputModelC& from);

protected:
    void storeData(RealTimeDataT data);
    /** Each kind of format has a station id of its own; 0 without one. */
    std::uint16_t stationId(RealTimeDataT data) const;
    /** False when the format has none. */
    bool setStationId(RealTimeDataT data, std::uint16_t id);

    CCF::NtripConfigItemC m_oNtrip;

private:
    CCF::RtmeInConfigC m_oRtmeIn;
    /** The port that the input had when it was loaded; -1 before. When the input moves to another port, the
     * NTRIP access of this one is cleared. */
    int m_iLoadedPort = -1;
};

/** The real-time mode of a configuration set. Without corrections all that belongs to them reads as 0 and
 * cannot be set. */
class ConfigRealTimeModeModelC : public RoverInputModelC {
public:
    using RealTimeDataT = FWK::RealTimeDataT;
    using enum FWK::RealTimeDataT;
    enum ReferenceNumberT { REFERENCE_1 = 0, REFERENCE_2 = 1 };

    bool LoadConfigData() override;

    virtual RealTimeModeT GetRealTimeMode() const { return GetInput().useDevice == 1 ? RTM_Rover : RTM_None; }
    virtual void SetRealTimeMode(RealTimeModeT mode);

    virtual RealTimeDataT GetRealTimeData() const { return isRover() ? GetStoredData() : RTD_None; }
    virtual void SetRealTimeData(RealTimeDataT data);
    /** Whether the format is another one than when the model was loaded. */
    bool GetRealTimeDataChanged() const { return GetStoredData() != m_eLoadedData; }

    virtual unsigned int GetPort() const { return isRover() ? GetInput().port : 0; }
    virtual void SetPort(unsigned int port);
    /** Name of the device that the set has on the port; empty when there is none. */
    StringC GetDevice(unsigned int port) const;

    virtual std::uint16_t GetRefStnId() const { return stationId(GetRealTimeData()); }
    virtual void SetRefStnId(std::uint16_t id) { setStationId(GetRealTimeData(), id); }
    std::uint8_t GetRefSensor() const { return isRover() ? GetInput().referenceSensor : 0; }
    void SetRefSensor(std::uint8_t sensor);
    const StringC& GetRefAntenna() const { return GetInput().referenceAntennaName; }
    void SetRefAntenna(const StringC& antenna) { GetInput().referenceAntennaName = antenna; }
    virtual std::uint8_t GetRtcmVersion() const { return isRover() ? GetInput().rtcmVersion : 0; }
    virtual void SetRtcmVersion(std::uint8_t version);
    void SetEightBitsPerByte(bool eight);
    /** Some formats know no prediction. */
    bool IsPredictionUsed() const;
    void EnableAutoCoordSystem(bool enable) { GetInput().automaticCoordinateSystem = enable; }

    // For add-ons whose model is that of a reference station
    virtual ReferenceNumberT GetRefNo() const { return REFERENCE_1; }
    virtual void SetRefNo(ReferenceNumberT) {}
    virtual bool IsRefActive(ReferenceNumberT) const { return false; }

    /** Empty for RTD_WaasEgnosMsat, which is named by its system. */
    static StringC getRtcmFormatAsString(RealTimeDataT data);
    /** The receiver's message of this format; false when it has none. */
    static bool GetCDVRELRtmeMsgType(RealTimeDataT data, CDV::REL::eRtmeMsg& message);

private:
    bool isRover() const { return GetRealTimeMode() == RTM_Rover; }

    RealTimeDataT m_eLoadedData = RTD_None;
};

/**
 * The options of a rover, on pages that the page of the real-time mode opens. That page may hold another
 * format than the set, because it is not stored yet: GetRealTimeData answers the format of that page until
 * SetRealTimeData is called here.
 */
class ConfigAddRoverOptionsModelC : public RoverInputModelC {
public:
    /** Events of the subject; the data is the new value. */
    enum EventT : unsigned short { EVENT_FORMAT = 1, EVENT_STATION = 2, EVENT_NETWORK = 3 };

    /** The set that the page of the real-time mode edits. */
    CCF::ConfigSetProxyPtrT GetConfigSetProxy() const override;

    void SetRealTimeModeModel(ConfigRealTimeModeModelC* mode);
    ConfigRealTimeModeModelC* GetRealTimeModeModel() const { return m_spMode.get(); }
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    void SetConfigData(const CCF::RtmeInConfigC& input) { SetRoverConfigData(input); }
    const CCF::RtmeInConfigC& GetConfigData() const { return GetRoverConfigData(); }

    unsigned int GetPort() const { return m_spMode ? m_spMode->GetPort() : 0; }
    RealTimeDataT GetRealTimeData() const;
    /** `embedded`: the corrections lie within those of a lighter format. */
    void SetRealTimeData(RealTimeDataT data, bool embedded);
    bool IsRealTimeDataDirty() const { return m_bDataChanged; }
    bool IsEmbeddedIntoTalvexLite() const;

    std::uint8_t GetRefAcceptance() const { return GetInput().referenceAcceptance; }
    std::uint16_t GetRefStnId() const { return stationId(GetRealTimeData()); }
    void SetRefStnId(std::uint16_t id);
    std::uint8_t GetRefNetwork() const { return GetInput().referenceNetwork; }
    bool IsUserIdSent() const { return GetInput().sendUserId; }
    /** The serial number of the instrument when none was entered. */
    StringC GetUserId(bool first) const;
    std::uint8_t GetRtcmVersion() const { return GetInput().rtcmVersion; }
    void SetRtcmVersion(std::uint8_t version) { GetInput().rtcmVersion = version; }
    bool IsEightBitsPerByte() const { return GetInput().eightBitsPerByte; }
    /** Only RTCM version 2 leaves the choice. */
    void SetEightBitsPerByte(bool eight);

    void EnableAutoCoordSystem(bool enable);
    /** Whether the user touched the switch at all. */
    bool AutoCoordSystemConfigChanged() const { return m_bAutoCoordSystemChanged; }

    long GetCasterType() const { return m_oNtrip.casterType; }
    static bool IsCasterTypeNone(long type) { return type == CCF::NtripConfigItemC::CASTER_NONE; }
    // At most 36 characters each, the rest is cut
    StringC GetNtripUserId() const { return m_oNtrip.userId; }
    void SetNtripUserId(const StringC& id) { UTL::UnicodeToAscii(id, m_oNtrip.userId); }
    StringC GetNtripPassword() const { return m_oNtrip.password; }
    void SetNtripPassword(const StringC& password) { UTL::UnicodeToAscii(password, m_oNtrip.password); }
    StringC GetNtripMountPnt() const { return m_oNtrip.mountpoint; }
    void SetNtripMountPnt(const StringC& mountpoint) { UTL::UnicodeToAscii(mountpoint, m_oNtrip.mountpoint); }

private:
    UTL::RefPtrC<ConfigRealTimeModeModelC> m_spMode;
    OBS::SubjectC m_oSubject;
    bool m_bDataChanged = false;
    bool m_bAutoCoordSystemChanged = false;
};

}  // namespace FWK
