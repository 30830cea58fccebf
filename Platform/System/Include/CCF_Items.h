#pragma once

#include "CCF_ConfigItem.h"
#include "CDV_RtmeMessage.h"

#include <cstdint>
#include <vector>

namespace CDT::FIL {
struct HostHeaderT;
}

namespace CSC::SVY {
class NormalOccupationC;
}

/** All items of the configuration. Lengths are metres and times are milliseconds; IP addresses have the first
   byte of the dotted form first in memory. */
namespace CCF {

// ---------------------------------------------------------------------------------------------------- survey

/** What ends an occupation with automatic stop; without it, what the progress is measured by. */
enum OccupationIndicCfgT : std::uint8_t {
    NO_INDICATOR = 0,
    ACCURACY_INDICATOR = 1,
    NUM_POS_INDICATOR = 2,
    TIME_INDICATOR = 3,
    STO_OBS_INDICATOR = 4,
    SAT_TIME_INDICATOR = 5,
};

/** How a point is occupied with GNSS. */
class OccupationConfigC : public UserConfigC<OccupationConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2112;

    enum { NORMAL_OCCUPATION = 0, INSTANTANEOUS_OCCUPATION = 1 };
    enum { NO_AUTO_OCCUPY = 0, AUTO_OCCUPY = 1, TIMED_AUTO_OCCUPY = 2 };
    enum { MANUAL_SURVEY_END = 0, AUTO_SURVEY_END = 1, AUTO_SURVEY_END_AND_OFF = 2 };
    enum { BEEP_ON_STOP = 1, BEEP_ON_STORE = 2 };

    std::uint8_t pointOccupation = NORMAL_OCCUPATION;
    std::uint8_t autoOccupy = NO_AUTO_OCCUPY;
    std::uint8_t autoStop = 0;
    std::uint8_t autoStore = 0;
    std::uint8_t endSurvey = MANUAL_SURVEY_END;
    std::uint8_t beepFlags = BEEP_ON_STOP | BEEP_ON_STORE;
    std::uint8_t realTimeStopCriterion = NO_INDICATOR;
    std::uint8_t postProcessingStopCriterion = NO_INDICATOR;
    std::uint16_t numberOfPositions = 5;
    double positionQuality = 0.05;
    double heightQuality = 0.07;
    std::uint32_t timeStop = 180'000;
    std::uint32_t numberOfObservations = 5;
    /** How long an occupation takes with four or fewer satellites, with five, six, seven, and with eight or
     * more. */
    std::uint32_t satellitesTime[5] = {1'200'000, 360'000, 300'000, 240'000, 180'000};

    /** What ends the occupation, or shows its progress, with corrections or without them. A stored criterion
     * that the settings do not offer for this case counts as the first one that they do offer. */
    OccupationIndicCfgT criterion(bool realTime) const;

    /** Gives the occupation these settings. */
    void initNormalOccupation(CSC::SVY::NormalOccupationC& occupation) const;

    STORED_FIELDS(pointOccupation, autoOccupy, autoStop, autoStore, endSurvey, beepFlags,
                  realTimeStopCriterion, postProcessingStopCriterion, numberOfPositions, positionQuality,
                  heightQuality, timeStop, numberOfObservations, satellitesTime)

protected:
    KindT kind() const override { return {"Occupation", EVENT}; }
};

/** How a point is occupied with the GNSS antenna on a total station. */
class TandemOccupationConfigC : public OccupationConfigC {
public:
    static constexpr std::uint16_t EVENT = 2219;

protected:
    KindT kind() const override { return {"TandemOccupation", EVENT}; }
};

class AntennaConfigC : public UserConfigC<AntennaConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2111;

    /** The height while a point is being occupied; movingAntennaHeight is the one on the way. */
    float defaultAntennaHeight = 0;
    std::uint8_t defaultAntennaHeightFlag = 0;
    float movingAntennaHeight = 0;
    std::uint8_t movingAntennaHeightFlag = 0;
    /** "None" is the default antenna without any data; an empty name stands for it, too. */
    StringC antennaName = L"None";
    /** 1 after an activation that worked. */
    std::uint8_t activationFlag = 0;

    STORED_FIELDS(defaultAntennaHeight, defaultAntennaHeightFlag, movingAntennaHeight,
                  movingAntennaHeightFlag, antennaName)

protected:
    KindT kind() const override { return {"Antenna", EVENT}; }
    void activated(bool done) override;
};

/** The antenna on a total station. The receiver follows either this item or AntennaConfigC: the one that was
 * activated last. */
class TandemAntennaConfigC : public AntennaConfigC {
protected:
    KindT kind() const override { return {"TandemAntenna", EVENT}; }
    void activated(bool done) override;
};

class RawDataLogConfigC : public UserConfigC<RawDataLogConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2210;

    /** 0 is off. */
    std::uint8_t loggingMode = 0;
    /** Time between observations while a point is being occupied; loggingRate is the one on the way. */
    std::uint32_t staticLoggingRate = 5000;
    std::uint32_t loggingRate = 5000;

    STORED_FIELDS(loggingMode, staticLoggingRate, loggingRate)

protected:
    KindT kind() const override { return {"RawDataLog", EVENT}; }
};

class TandemRawDataLogConfigC : public RawDataLogConfigC {
protected:
    KindT kind() const override { return {"TandemRawDataLog", EVENT}; }
};

/** When automatic points are stored. A set has this item only after it was stored once. */
class RawDataAutoLogConfigC : public UserConfigC<RawDataAutoLogConfigC> {
public:
    std::uint8_t available = 1;
    /** 0 time, 1 distance, 2 height, 3 distance or height, 4 stop and go, 5 on request. */
    std::uint8_t condition = 1;
    std::uint32_t time = 200;
    float distance = 2.3F;
    float height = 2.3F;
    float stationaryLimit = 0.05F;
    std::uint32_t stationaryTime = 1000;
    /** Who stores the points: 0 the recorder, 1 the application. */
    std::uint8_t storeKind = 1;
    /** 0 logging starts by itself, 1 it does not. */
    std::uint8_t autoStart = 1;
    std::uint8_t monitorCQ = 1;
    float cqLimit = 0.5F;
    /** 0 when a point is stored, 1 when the limit is exceeded, 2 never. */
    std::uint8_t beep = 0;

    STORED_FIELDS(available, condition, time, distance, height, stationaryLimit, stationaryTime, storeKind,
                  autoStart, monitorCQ, cqLimit, beep)

protected:
    KindT kind() const override { return {.name = "RawDataAutoLog", .inNewSet = false}; }
};

class PositionConfigC : public UserConfigC<PositionConfigC> {
public:
    std::uint32_t updateRate = 1000;
    /** 0 no limit, 1 GDOP, 2 PDOP, 3 HDOP, 4 VDOP. */
    std::uint8_t dopLimitKind = 0;
    float dopMaximum = 20;
    std::uint8_t allow2DPositions = 1;

    STORED_FIELDS(updateRate, dopLimitKind, dopMaximum, allow2DPositions)

protected:
    KindT kind() const override { return {"Position"}; }
};

class SatSettingsConfigC : public UserConfigC<SatSettingsConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2119;

    enum { GLONASS = 1, GALILEO = 2 };
    enum { L2C_FORCED = 0, L2C_AUTOMATIC = 4 };
    enum eWAASMode : std::uint8_t {
        WAAS_MODE_AUTOMATIC,
        WAAS_MODE_WAAS,
        WAAS_MODE_EGNOS,
        WAAS_MODE_MSAS,
        WAAS_MODE_EGNOS_TEST,
        WAAS_MODE_WAAS_TEST,
        WAAS_MODE_GAGAN,
    };
    enum eSatHealth : std::uint8_t { SAT_HEALTH_AUTOMATIC, SAT_HEALTH_HEALTHY, SAT_HEALTH_UNHEALTHY };

    /** Systems beside GPS, which is always tracked. At first it is GLONASS, which the usual corrections
     * serve. */
    std::uint8_t trackedSystems = GLONASS;
    std::uint8_t mmtFlag = 0;
    std::uint8_t l2cTracking = L2C_AUTOMATIC;
    /** True: the user says which satellites are healthy. */
    bool healthMode = false;
    bool sbasTracking = false;
    eWAASMode sbasMode = WAAS_MODE_AUTOMATIC;
    bool lossOfLockBeep = true;
    bool l5Tracking = false;

    /** Whole degrees. */
    std::int8_t getMinTrackElevAngle() const { return cutOffAngle; }
    void setMinTrackElevAngle(std::int8_t angle) { cutOffAngle = angle; }

    /** System 0 GPS, 1 GLONASS, 2 Galileo, 4 Compass; satellites count from 1 to 40. */
    eSatHealth GetSatHealth(std::uint8_t system, std::uint8_t satellite) const;
    void SetSatHealth(std::uint8_t system, std::uint8_t satellite, eSatHealth health);

    /** Whether corrections in this message serve all satellites that are tracked. */
    bool IsFullySupported(CDV::REL::eRtmeMsg message) const;

    STORED_FIELDS(trackedSystems, mmtFlag, l2cTracking, healthMode, sbasTracking, sbasMode, lossOfLockBeep,
                  l5Tracking, cutOffAngle, satHealth)

protected:
    KindT kind() const override { return {"SatSettings", EVENT}; }

private:
    struct HealthT {
        std::uint8_t system = 0;
        std::uint8_t satellite = 0;
        eSatHealth health = SAT_HEALTH_AUTOMATIC;
        STORED_FIELDS(system, satellite, health)
    };

    std::int8_t cutOffAngle = 10;
    std::vector<HealthT> satHealth;
};

// ------------------------------------------------------------------------------------------------ interfaces

/** Whether an interface, such as the export of jobs, is used, and over which port. */
class InterfConfigItemC {
public:
    std::uint8_t useDevice = 0;
    std::uint8_t configured = 0;
    std::uint8_t port = 0;

    bool usesPort() const { return useDevice != 0; }

    STORED_FIELDS(useDevice, configured, port)
};

enum RtmeInServiceCfgT : std::uint8_t {
    SERVICE_NONE = 0,
    SERVICE_VRS = 1,
    SERVICE_FKP = 2,
    SERVICE_NEAREST = 4,
    SERVICE_WEAVEI = 5,
    SERVICE_WEAVE = 6,
};

enum RtcmVersionCfgT : std::uint8_t { RTCM1_x = 0, RTCM2_1 = 1, RTCM2_2 = 2, RTCM2_3 = 3 };

/** Corrections that a rover takes in. useDevice switches them on; configured says that they come over the
 * port. */
class RtmeInConfigItemC : public InterfConfigItemC {
public:
    enum { ACCEPT_USERDEF = 0, ACCEPT_1ST = 1, ACCEPT_ANY = 2 };
    enum { OPTION_PREDICTION = 1, OPTION_HEIGHT_FILTER = 2 };
    enum { GLONASSFIXING_AUTO = 0, GLONASSFIXING_ON = 1, GLONASSFIXING_OFF = 2 };
    enum { FORMAT_OWN_OR_CMR = 0, FORMAT_RTCM2 = 1, FORMAT_RTCM3 = 2, FORMAT_SBAS = 3, FORMAT_OWN_4G = 4 };
    enum { SUBFORMAT_CMR = 0, SUBFORMAT_OWN = 1 };
    enum { RTCM2_1_2 = 1, RTCM2_9_2 = 2, RTCM2_18_19 = 4, RTCM2_20_21 = 8 };
    enum { INFO_MESSAGES_LOG = 1, INFO_MESSAGES_SHOW = 2 };
    enum { SEND_NO_POSITION = 0, SEND_OWN_POSITION = 1, SEND_FIXED_POSITION = 2 };

    /** Receivers of reference stations. */
    enum {
        RCV_UNKNOWN = 0,
        Oriole = 1,
        Linnet = 2,
        Thrush = 3,
        Crake = 4,
        Warbler = 5,
        Kinglet = 6,
        Waxwing = 7,
        Shrike = 8,
        Shrike_PLUS = 9,
        Jacana = 10,
        Coot = 11,
        Wren = 12,
        Finch = 13,
        Heron = 14,
        Auk = 15,
        AukPro = 16,
        AukLite = 19,
        DoveX = 25,
        AukGGPro = 27,
        HeronGG = 28,
        FinchGG = 30,
        DoveT = 32,
        DoveXC = 34,
        DoveTC = 35,
        HeronGNSS = 38,
        AukGNSS = 39,
        FinchGNSS = 41,
        WrenP = 43,
        FinchP = 44,
        HeronP = 45,
        AukP = 46,
        Dipper = 49,
        Tanager = 50,
        Pochard = 55,
        PochardC = 56,
        SkuaC = 57,
        PochardCS = 58,
        PochardCSC = 59,
        Dunlin = 60,
        Petrel = 61,
        TRIMBLE = 100,
        TOPCON = 101,
        JAVAD = 103,
        MAGELLAN = 104,
    };

    RtmeInConfigItemC();

    /** Corrections from satellites, SBAS, need no port. */
    bool usesPort() const { return useDevice != 0 && formatKind != FORMAT_SBAS; }

    std::uint8_t referenceAcceptance = ACCEPT_ANY;
    std::uint8_t optionBits = OPTION_PREDICTION;
    std::uint8_t referenceSensor = RCV_UNKNOWN;
    std::uint8_t glonassFixing = GLONASSFIXING_AUTO;
    StringC referenceAntennaName;
    std::uint8_t referenceNetwork = SERVICE_NONE;
    bool sendUserId = false;
    char userId1[17] = "";
    char userId2[17] = "";
    std::uint8_t formatKind = FORMAT_RTCM3;
    std::uint8_t subFormat = SUBFORMAT_OWN;
    /** Number of the wanted reference station in the own format and in CMR. */
    std::uint8_t stationId8 = 0;
    bool embedded = false;
    std::uint8_t rtcm2MessageSet = RTCM2_18_19;
    std::uint16_t rtcm2StationId = 0;
    std::uint8_t rtcmVersion = RTCM2_3;
    bool eightBitsPerByte = false;
    /** Number of the wanted reference station in RTCM 3 and in the own 4G format. */
    std::uint16_t stationId16 = 0;
    /** Whether jobs get the coordinate system that comes with the corrections. It is off at first, because it
     * takes the choice of a system from the user. */
    bool automaticCoordinateSystem = false;
    std::uint8_t informationMessages = INFO_MESSAGES_SHOW;

    std::uint8_t positionSending = SEND_NO_POSITION;
    double fixedPosition[3] = {};
    float undulation = 0;
    std::uint8_t undulationFlag = 0;

    STORED_FIELDS(useDevice, configured, port, referenceAcceptance, optionBits, referenceSensor,
                  glonassFixing, referenceAntennaName, referenceNetwork, sendUserId, userId1, userId2,
                  formatKind, subFormat, stationId8, embedded, rtcm2MessageSet, rtcm2StationId, rtcmVersion,
                  eightBitsPerByte, stationId16, automaticCoordinateSystem, informationMessages,
                  positionSending, fixedPosition, undulation, undulationFlag)
};

/** Event of the settings for corrections that this instrument sends as a reference station. Their item comes
 * with add-on applications. */
inline constexpr std::uint16_t RTME_OUT_EVENT = 2116;

class RtmeInConfigC : public UserConfigC<RtmeInConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2115;

    std::vector<RtmeInConfigItemC> items{1};

    STORED_FIELDS(items)

protected:
    KindT kind() const override { return {"RtmeIn", EVENT}; }
};

class NtripConfigItemC {
public:
    enum { CASTER_NONE = 0, CASTER_SERVER = 1, CASTER_CLIENT = 2 };

    std::int32_t casterType = CASTER_NONE;
    char userId[37] = "";
    char password[37] = "";
    char mountpoint[37] = "";

    STORED_FIELDS(casterType, userId, password, mountpoint)
};

class NtripConfigC : public UserConfigC<NtripConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2115;

    /** The item of a port; a port that has none yet gets the default one. */
    NtripConfigItemC& operator[](std::uint8_t port);

    STORED_FIELDS(items)

protected:
    KindT kind() const override { return {"Ntrip", EVENT}; }

private:
    std::vector<NtripConfigItemC> items;
};

/** How a point's annotation takes its text from an ASCII message. */
struct AsciiAnnotationT {
    bool accept = false;
    char szMsgDesc[20] = "";
    char szMsgID[20] = "";
    bool usePrefix = false;
    std::uint8_t eReply = 0;

    STORED_FIELDS(accept, szMsgDesc, szMsgID, usePrefix, eReply)
};

class AsciiInputConfigC : public UserConfigC<AsciiInputConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2013;

    bool useDevice = false;
    std::uint8_t port = 0;
    std::uint8_t endOfMessage = 0;
    AsciiAnnotationT m_aAnnotations[4];

    STORED_FIELDS(useDevice, port, endOfMessage, m_aAnnotations)

protected:
    KindT kind() const override { return {"AsciiInput", EVENT}; }
};

class ExportJobConfigItemC : public InterfConfigItemC {};

class ExportJobConfigC : public UserConfigC<ExportJobConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2014;

    std::vector<ExportJobConfigItemC> items{1};

    STORED_FIELDS(items)

protected:
    KindT kind() const override { return {"ExportJob", EVENT}; }
};

/** useDevice: the Halo antenna is used. */
class HaloAntennaConfigItemC : public InterfConfigItemC {};

class HaloAntennaConfigC : public UserConfigC<HaloAntennaConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2132;

    std::vector<HaloAntennaConfigItemC> items{1};

    STORED_FIELDS(items)

protected:
    KindT kind() const override { return {"HaloAntenna", EVENT}; }
};

using HaloConfigC = HaloAntennaConfigC;

/** The instrument's way into the internet. */
class PPPConfigItemC {
public:
    std::uint32_t ipAddress = 0;
    bool m_bActive = false;
    bool configured = false;
    std::uint8_t port = 0;
    bool dynamicAddress = true;
    char userId[35] = "";
    char password[19] = "";

    STORED_FIELDS(ipAddress, m_bActive, configured, port, dynamicAddress, userId, password)
};

class SerialNetConfigC : public UserConfigC<SerialNetConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2015;

    std::vector<PPPConfigItemC> items{1};

    STORED_FIELDS(items)

protected:
    KindT kind() const override { return {"SerialNet", EVENT}; }
};

class EthernetConfigC : public UserConfigC<EthernetConfigC> {
public:
    std::uint32_t ipAddress = 0;
    std::uint32_t networkMask = 0;
    std::uint32_t gateway = 0;

    STORED_FIELDS(ipAddress, networkMask, gateway)

protected:
    KindT kind() const override { return {"Ethernet"}; }
};

// ------------------------------------------------------------------------------------------------ instrument

class InstIdConfigC : public UserConfigC<InstIdConfigC> {
public:
    StringC id = L"0001";

    STORED_FIELDS(id)

protected:
    KindT kind() const override { return {"InstId"}; }
};

/** Names a point-id template for good: handles may change, this does not. */
struct UniqueIdT {
    std::uint32_t high = 0;
    std::uint32_t low = 0;

    friend bool operator==(const UniqueIdT&, const UniqueIdT&) = default;
    STORED_FIELDS(high, low)
};

/** Handles of the default templates, which are also the lower half of their unique ids. */
enum DefaultTemplateT : std::int32_t {
    TEMPLATE_POINT = 50,
    TEMPLATE_AUTO = 51,
    TEMPLATE_LINE = 52,
    TEMPLATE_AREA = 53
};

/** The point-id templates that the set uses. */
class IdGeneratorConfigC : public UserConfigC<IdGeneratorConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2011;

    static constexpr const char* NAME = "IdGenerator";

    const UniqueIdT& GetUniqueIdSurveyPoint() const { return surveyPoint; }
    const UniqueIdT& GetUniqueIdAutoPoint() const { return autoPoint; }
    const UniqueIdT& GetUniqueIdAuxilPoint() const { return auxilPoint; }
    const UniqueIdT& GetUniqueIdLines() const { return lines; }
    const UniqueIdT& GetUniqueIdAreas() const { return areas; }

    void SetUniqueIdSurveyPoint(const UniqueIdT& id) { surveyPoint = id; }
    void SetUniqueIdAutoPoint(const UniqueIdT& id) { autoPoint = id; }
    void SetUniqueIdAuxilPoint(const UniqueIdT& id) { auxilPoint = id; }
    void SetUniqueIdLines(const UniqueIdT& id) { lines = id; }
    void SetUniqueIdAreas(const UniqueIdT& id) { areas = id; }

    STORED_FIELDS(surveyPoint, autoPoint, auxilPoint, lines, areas)

protected:
    KindT kind() const override { return {NAME, EVENT}; }

private:
    UniqueIdT surveyPoint{0, TEMPLATE_POINT};
    UniqueIdT autoPoint{0, TEMPLATE_AUTO};
    UniqueIdT auxilPoint{0, TEMPLATE_POINT};
    UniqueIdT lines{0, TEMPLATE_LINE};
    UniqueIdT areas{0, TEMPLATE_AREA};
};

/** How text is entered, on every keyboard. */
struct KeyboardTextT {
    /** Letters come from the function keys, or from the number keys. */
    enum { ALPHA_FUNCTION_KEYS = 0, ALPHA_NUMBER_KEYS = 1 };

    /** Milliseconds between two strokes of a key that stays pressed. */
    std::uint16_t keyRepeatDelay = 100;
    std::uint32_t alphaMode = ALPHA_NUMBER_KEYS;
    /** Characters that the function keys begin with, by GUI::GetButtonLayer. */
    std::uint16_t defaultLayer = 0;
};

/** Display and beeps of an instrument that is worked through a remote keyboard. */
class RemoteKeyboardDisplayConfigC : public UserConfigC<RemoteKeyboardDisplayConfigC>, public KeyboardTextT {
public:
    bool touchScreenOn = true;
    std::uint32_t screenBeep = 0;
    std::uint16_t brightness = 4;
    std::uint16_t contrast = 50;
    std::uint32_t heating = 0;
    std::uint32_t keyIllumination = 0;
    std::uint32_t screenIllumination = 1;
    std::uint32_t beep1 = 0;
    std::uint32_t beep2 = 0;

    long getTouchScreenAvailability(bool& available) const;

    STORED_FIELDS(touchScreenOn, screenBeep, brightness, contrast, heating, keyIllumination,
                  screenIllumination, beep1, beep2, keyRepeatDelay, alphaMode, defaultLayer)

protected:
    KindT kind() const override { return {"RemoteKeyboardDisplay"}; }
};

/** Display and beeps of the instrument itself. */
class KeyboardDisplayConfigC : public SystemConfigC<KeyboardDisplayConfigC>, public KeyboardTextT {
public:
    std::uint16_t brightness = 4;
    std::uint16_t contrast = 50;
    std::uint32_t heating = 0;
    std::uint32_t keyIllumination = 0;
    std::uint32_t screenIllumination = 1;
    bool touchScreenOn = true;
    std::uint32_t screenBeep = 0;

    long getTouchScreenAvailability(bool& available) const;

    STORED_FIELDS(brightness, contrast, heating, keyIllumination, screenIllumination, touchScreenOn,
                  screenBeep, keyRepeatDelay, alphaMode, defaultLayer)

protected:
    KindT kind() const override { return {"KeyboardDisplay"}; }
};

class TimeConfigC : public SystemConfigC<TimeConfigC> {
public:
    /** BSS::TIM::TimeZoneC::TimeZoneT, 0 to 37. */
    std::uint32_t timeZone = 17;

    STORED_FIELDS(timeZone)

protected:
    KindT kind() const override { return {"Time"}; }
};

struct NetPortConfigT {
    enum { MODE_CLIENT = 1, MODE_SERVER = 2 };

    std::uint8_t mode = MODE_CLIENT;
    /** The host to which a client connects. */
    StringC hostName{};
    char dnsName[64] = "";
    std::uint32_t ipAddress = 0;
    std::uint16_t port = 0;
    std::uint8_t autoConnect = 0;
    /** The port on which a server listens. */
    std::uint16_t serverPort = 50'000;
    /** Addresses that a server lets in: three ranges, each from and to. */
    std::uint32_t addressRanges[6] = {};

    void setHost(const CDT::FIL::HostHeaderT& host);

    STORED_FIELDS(mode, hostName, dnsName, ipAddress, port, autoConnect, serverPort, addressRanges)
};

/** NET 1 to NET 3. */
class NetConfigC : public SystemConfigC<NetConfigC> {
public:
    static constexpr const char* NAME = "Net";

    NetPortConfigT ports[3] = {{.serverPort = 50'000}, {.serverPort = 50'001}, {.serverPort = 50'002}};

    STORED_FIELDS(ports)

protected:
    KindT kind() const override { return {NAME}; }
};

}  // namespace CCF
