/*
 * Translates between the real-time settings of a rover as the user sees them and the fields stored
 * in a configuration set. RoverInputModelC loads and stores the input together with the NTRIP
 * settings of its port, and its two descendants add the mode and the further options. One table
 * links each data format to its stored codes, message type and text. The options model shows the
 * format of the mode model until it gets a format of its own. A command answers with the mode of a
 * given set.
 */
#include "Settings/FWK_RealTimeModel.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "BSS_Hardware.h"
#include "CCF_Devices.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Settings.h"
#include "UTL_Log.h"

namespace FWK {

using InputT = CCF::RtmeInConfigItemC;

namespace {

// One row per format the user may see; storeData, GetStoredData and the text and message lookups
// all use it.
struct FormatT {
    RealTimeDataT data;
    std::uint8_t kind;
    /** For the own format and CMR the sub-format, for RTCM 2 the message set. */
    std::uint8_t detail;
    CDV::REL::eRtmeMsg message;
    const wchar_t* text;
};

// Row order matters for RTCM 2, because GetStoredData takes the first row with the stored message
// set. RTCM2_18_19 stands in two rows, so a stored 1,2,18,19 is read back as 18,19. The three CMR
// rows share one sub-format and are read back as RTD_CmrCmrPlus.
constexpr FormatT FORMATS[] = {
    {RTD_Talvex, InputT::FORMAT_OWN_OR_CMR, InputT::SUBFORMAT_OWN, CDV::REL::RTME_OWN, L"Talvex"},
    {RTD_Talvex_4G, InputT::FORMAT_OWN_4G, 0, CDV::REL::RTME_OWN_4G, L"Talvex 4G"},
    {RTD_Cmr, InputT::FORMAT_OWN_OR_CMR, InputT::SUBFORMAT_CMR, CDV::REL::RTME_CMR, L"CMR"},
    {RTD_CmrPlus, InputT::FORMAT_OWN_OR_CMR, InputT::SUBFORMAT_CMR, CDV::REL::RTME_CMR_PLUS, L"CMR+"},
    {RTD_CmrCmrPlus, InputT::FORMAT_OWN_OR_CMR, InputT::SUBFORMAT_CMR, CDV::REL::RTME_CMR, L"CMR/CMR+"},
    {RTD_Rtcm3, InputT::FORMAT_RTCM3, 0, CDV::REL::RTME_RTCM3, L"RTCM v3.1"},
    {RTD_Rtcm1_2, InputT::FORMAT_RTCM2, InputT::RTCM2_1_2, CDV::REL::RTME_RTCM_1_2, L"RTCM 1,2 v2"},
    {RTD_Rtcm9_2, InputT::FORMAT_RTCM2, InputT::RTCM2_9_2, CDV::REL::RTME_RTCM_9_2, L"RTCM 9,2 v2"},
    {RTD_Rtcm18_19, InputT::FORMAT_RTCM2, InputT::RTCM2_18_19, CDV::REL::RTME_RTCM_18_19, L"RTCM 18,19 v2"},
    {RTD_Rtcm20_21, InputT::FORMAT_RTCM2, InputT::RTCM2_20_21, CDV::REL::RTME_RTCM_20_21, L"RTCM 20,21 v2"},
    {RTD_Rtcm1_2_18_19, InputT::FORMAT_RTCM2, InputT::RTCM2_18_19, CDV::REL::RTME_RTCM_1_2_18_19,
     L"RTCM 1,2,18,19 v2"},
    {RTD_Rtcm1_2_20_21, InputT::FORMAT_RTCM2, InputT::RTCM2_20_21, CDV::REL::RTME_RTCM_1_2_20_21,
     L"RTCM 1,2,20,21 v2"}};

// Null for data without a row, such as RTD_WaasEgnosMsat; callers have to test for it.
const FormatT* FindFormat(RealTimeDataT data)
{
    const auto* const found = std::ranges::find(FORMATS, data, &FormatT::data);
    return found == std::end(FORMATS) ? nullptr : found;
}

/** Answers which real-time mode a configuration set has. */
class AskRealTimeModeC : public ConfigWizardCmdC {
public:
    // The mode is the result of the command, which AskConfigSet passes on to its caller. The set
    // has to be given before Execute.
    long Execute() override
    {
        ConfigRealTimeModeModelC model;
        model.SetConfigSetProxy(GetConfigSetProxy());
        model.LoadConfigData();
        return model.GetRealTimeMode();
    }
};

const StandInCommandFactoryC<AskRealTimeModeC, CMD_ASK_REAL_TIME_MODE> s_askRealTimeMode;

/** Switches the automatic stop of occupations off: its criteria differ with and without corrections. */
template <class Item>
bool EndAutoStop(const CCF::ConfigSetProxyPtrT& set)
{
    Item settings;
    // If the settings cannot be read, nothing is changed and the store as a whole reports failure.
    if (settings.get(set) != RC_OK)
        return false;
    // A message that stands there already stays: it may say why no corrections come.
    if (std::exchange(settings.autoStop, 0) && GUI::DesktopC::Instance()->GetMessageText().IsEmpty())
        Tell(AUTO_STOP_ENDED_TOK);
    // The criteria are cleared even if the automatic stop was already off.
    settings.realTimeStopCriterion = CCF::NO_INDICATOR;
    settings.postProcessingStopCriterion = CCF::NO_INDICATOR;
    return settings.activate(set) == RC_OK;
}

}  // namespace

// The input of a set

bool RoverInputModelC::LoadConfigData()
{
    const CCF::ConfigSetProxyPtrT set = GetConfigSetProxy();
    CCF::RtmeInConfigC input;
    CCF::NtripConfigC ntrip;
    // A failed read is reported by the result, yet the objects are still taken over below, so the
    // model has an input item in any case.
    const bool done = input.get(set) == RC_OK && ntrip.get(set) == RC_OK;
    SetRoverConfigData(input);
    // NTRIP settings exist per port. The input must be set before this line, because its port
    // picks the entry.
    SetNtripConfigData(ntrip[GetInput().port]);
    m_iLoadedPort = GetInput().port;
    return done;
}

// Works on what the set holds now and on what the model holds: the old state decides about the
// caster and the automatic stop, then the new one is activated.
bool RoverInputModelC::StoreConfigData()
{
    const CCF::ConfigSetProxyPtrT set = GetConfigSetProxy();
    const std::uint8_t port = GetInput().port;
    CCF::NtripConfigC ntrip;
    if (ntrip.get(set) != RC_OK)
        return false;
    // Clears the entry of the port used before. If port 1 was loaded and the user chose port 2,
    // entry 1 is reset and entry 2 gets the settings. A negative loaded port means that there is
    // nothing to clear.
    if (m_iLoadedPort >= 0 && m_iLoadedPort != port)
        ntrip[static_cast<std::uint8_t>(m_iLoadedPort)] = {};
    CCF::RtmeInConfigC before;
    // Has to be read before the activation below, which replaces the stored input.
    before.get(set);
    const bool wasRover = !before.items.empty() && before.items.front().useDevice == 1;
    // When a choice of satellites switched the corrections off, the set has kept their caster
    // (ConfigSatSettingsControllerC). It stays for the time when the user switches them on again.
    const bool keepsCaster = !wasRover && ntrip[port].casterType != CCF::NtripConfigItemC::CASTER_NONE;
    ntrip[port] = m_oNtrip;
    // With the input off, the caster type is cleared in the set only; m_oNtrip keeps it.
    if (GetInput().useDevice == 0 && !keepsCaster)
        ntrip[port].casterType = CCF::NtripConfigItemC::CASTER_NONE;
    // Both checks come before the first activation, so inconsistent settings leave the set as it
    // was.
    if (m_oRtmeIn.checkConsistency(set) != RC_OK || ntrip.checkConsistency(set) != RC_OK ||
        m_oRtmeIn.activate(set) != RC_OK || ntrip.activate(set) != RC_OK)
        return false;
    m_iLoadedPort = port;
    // The automatic stop is touched only when the rover was switched on or off. At this point the
    // input is already activated, so false can also mean that just the occupation settings failed.
    return wasRover == (GetInput().useDevice == 1) ||
           (EndAutoStop<CCF::OccupationConfigC>(set) && EndAutoStop<CCF::TandemOccupationConfigC>(set));
}

void RoverInputModelC::SetRoverConfigData(const CCF::RtmeInConfigC& input)
{
    m_oRtmeIn = input;
    // The input list must have an item, since the load and store functions go on to use GetInput.
    if (m_oRtmeIn.items.empty())
        m_oRtmeIn.items.emplace_back();
}

// Changes one option and keeps the rest. With bits 5 and option 4, switching off gives 1 and
// switching on gives 5.
void RoverInputModelC::SetOption(unsigned option, bool on)
{
    const unsigned others = GetInput().optionBits & ~option;
    GetInput().optionBits = static_cast<std::uint8_t>(on ? others | option : others);
}

void RoverInputModelC::SetUserId(const StringC& id, bool first)
{
    UTL::UnicodeToAscii(id, first ? GetInput().userId1 : GetInput().userId2);
}

// Leaves out port, device use, sensor, option bits and the format fields; the position to send has
// its own function, CopySentPosition. A new option field must be added here or it will not be
// copied.
void RoverInputModelC::CopyOptions(const RoverInputModelC& from)
{
    const InputT& source = from.GetInput();
    InputT& input = GetInput();
    input.referenceAcceptance = source.referenceAcceptance;
    input.referenceNetwork = source.referenceNetwork;
    input.sendUserId = source.sendUserId;
    std::ranges::copy(source.userId1, input.userId1);
    std::ranges::copy(source.userId2, input.userId2);
    input.stationId8 = source.stationId8;
    input.embedded = source.embedded;
    input.stationId16 = source.stationId16;
    input.rtcm2StationId = source.rtcm2StationId;
    input.rtcmVersion = source.rtcmVersion;
    input.eightBitsPerByte = source.eightBitsPerByte;
    input.automaticCoordinateSystem = source.automaticCoordinateSystem;
    input.informationMessages = source.informationMessages;
    m_oNtrip = from.m_oNtrip;
}

void RoverInputModelC::CopySentPosition(const RoverInputModelC& from)
{
    const InputT& source = from.GetInput();
    InputT& input = GetInput();
    input.positionSending = source.positionSending;
    std::ranges::copy(source.fixedPosition, input.fixedPosition);
    input.undulation = source.undulation;
    input.undulationFlag = source.undulationFlag;
}

// Reverses storeData as far as the stored codes allow. CMR and CMR+ cannot be told apart here, and
// any unknown format kind counts as RTD_WaasEgnosMsat.
RealTimeDataT RoverInputModelC::GetStoredData() const
{
    const InputT& input = GetInput();
    switch (input.formatKind) {
    case InputT::FORMAT_OWN_OR_CMR:
        return input.subFormat == InputT::SUBFORMAT_OWN ? RTD_Talvex : RTD_CmrCmrPlus;
    case InputT::FORMAT_OWN_4G:
        return RTD_Talvex_4G;
    case InputT::FORMAT_RTCM3:
        return RTD_Rtcm3;
    case InputT::FORMAT_RTCM2:
        for (const FormatT& format : FORMATS)
            if (IsRtcm2(format.data) && format.detail == input.rtcm2MessageSet)
                return format.data;
        return RTD_None;
    default:
        return RTD_WaasEgnosMsat;
    }
}

// Data without a row in the table, such as RTD_None, changes nothing. Formats without a sub-format
// leave subFormat and rtcm2MessageSet as they were.
void RoverInputModelC::storeData(RealTimeDataT data)
{
    InputT& input = GetInput();
    if (data == RTD_WaasEgnosMsat) {
        input.formatKind = InputT::FORMAT_SBAS;
        input.configured = 0;
    } else if (const FormatT* const format = FindFormat(data)) {
        input.formatKind = format->kind;
        input.configured = 1;
        if (format->kind == InputT::FORMAT_OWN_OR_CMR)
            input.subFormat = format->detail;
        else if (format->kind == InputT::FORMAT_RTCM2)
            input.rtcm2MessageSet = format->detail;
    }
}

// Each format family has a station field of its own, so changing the format brings up the number
// last given for that family. Formats without a station give 0.
std::uint16_t RoverInputModelC::stationId(RealTimeDataT data) const
{
    const InputT& input = GetInput();
    if (data == RTD_Talvex || data == RTD_CmrCmrPlus)
        return input.stationId8;
    if (data == RTD_Talvex_4G || data == RTD_Rtcm3)
        return input.stationId16;
    return IsRtcm2(data) ? input.rtcm2StationId : 0;
}

bool RoverInputModelC::setStationId(RealTimeDataT data, std::uint16_t id)
{
    InputT& input = GetInput();
    // This field has 8 bits: callers must stay within 0 to 255, as 300 would be kept as 44.
    if (data == RTD_Talvex || data == RTD_CmrCmrPlus)
        input.stationId8 = static_cast<std::uint8_t>(id);
    else if (data == RTD_Talvex_4G || data == RTD_Rtcm3)
        input.stationId16 = id;
    else if (IsRtcm2(data))
        input.rtcm2StationId = id;
    else
        return false;
    return true;
}

// The real-time mode

bool ConfigRealTimeModeModelC::LoadConfigData()
{
    const bool done = RoverInputModelC::LoadConfigData();
    // Remembers the format as it was loaded, apart from later changes to the input.
    m_eLoadedData = GetStoredData();
    return done;
}

void ConfigRealTimeModeModelC::SetRealTimeMode(RealTimeModeT mode)
{
    // RTM_Reference leaves the input untouched; RTM_Rover sets useDevice to 1 and any other mode
    // sets it to 0.
    if (mode != RTM_Reference)
        GetInput().useDevice = mode == RTM_Rover;
}

void ConfigRealTimeModeModelC::SetRealTimeData(RealTimeDataT data)
{
    // A copy of the whole input, because storeData changes several fields that would all have to
    // be put back.
    const CCF::RtmeInConfigC before = GetRoverConfigData();
    storeData(data);
    // A format that the user cannot choose would be stored as another one: then all stays as it was.
    if (GetRealTimeData() != data)
        SetRoverConfigData(before);
}

void ConfigRealTimeModeModelC::SetPort(unsigned int port)
{
    // Ignored while no rover is set, so the port keeps its value until the input is on.
    if (isRover())
        GetInput().port = static_cast<std::uint8_t>(port);
}

StringC ConfigRealTimeModeModelC::GetDevice(unsigned int port) const
{
    const CCF::ITF::DeviceProxyPtrT device = DeviceOn(port, GetConfigSetProxy());
    // An empty name means that there is no device on the port.
    return device ? device->getName() : StringC();
}

void ConfigRealTimeModeModelC::SetRefSensor(std::uint8_t sensor)
{
    if (isRover())
        GetInput().referenceSensor = sensor;
}

void ConfigRealTimeModeModelC::SetRtcmVersion(std::uint8_t version)
{
    if (isRover())
        GetInput().rtcmVersion = version;
}

void ConfigRealTimeModeModelC::SetEightBitsPerByte(bool eight)
{
    if (IsRtcm2(GetRealTimeData()))
        GetInput().eightBitsPerByte = eight;
}

// The option bit alone is not enough: these formats switch prediction off without clearing the
// bit, so it counts again once another format is chosen.
bool ConfigRealTimeModeModelC::IsPredictionUsed() const
{
    const RealTimeDataT data = GetRealTimeData();
    return isRover() && HasOption(InputT::OPTION_PREDICTION) && data != RTD_Rtcm1_2 && data != RTD_Rtcm9_2 &&
           data != RTD_WaasEgnosMsat;
}

StringC ConfigRealTimeModeModelC::getRtcmFormatAsString(RealTimeDataT data)
{
    // Tested before the table, which holds only one name for each format.
    if (data == RTD_Talvex && CPI::HasProperty(CPI::PROP_SECOND_BRAND))
        return L"Sentrel";
    const FormatT* const format = FindFormat(data);
    return format ? format->text : L"";
}

// When there is no row, the result is false and message keeps its old value.
bool ConfigRealTimeModeModelC::GetCDVRELRtmeMsgType(RealTimeDataT data, CDV::REL::eRtmeMsg& message)
{
    const FormatT* const format = FindFormat(data);
    if (format)
        message = format->message;
    return format;
}

// The options of a rover

CCF::ConfigSetProxyPtrT ConfigAddRoverOptionsModelC::GetConfigSetProxy() const
{
    return m_spMode ? m_spMode->GetConfigSetProxy() : CCF::ConfigSetProxyPtrT();
}

// A new mode model makes its format count again instead of one set here. Null is ignored and keeps
// the present model.
void ConfigAddRoverOptionsModelC::SetRealTimeModeModel(ConfigRealTimeModeModelC* mode)
{
    if (mode) {
        m_spMode = mode;
        m_bDataChanged = false;
    }
}

// After SetRealTimeData the own input decides; before that the mode model does, and without one
// the answer is RTD_None.
RealTimeDataT ConfigAddRoverOptionsModelC::GetRealTimeData() const
{
    if (m_bDataChanged)
        return GetStoredData();
    return m_spMode ? m_spMode->GetRealTimeData() : RTD_None;
}

void ConfigAddRoverOptionsModelC::SetRealTimeData(RealTimeDataT data, bool embedded)
{
    storeData(data);
    // The range test relies on the CMR values standing together in the enumeration. For other
    // formats the embedded flag stays as it was.
    if (data == RTD_Talvex || (data >= RTD_Cmr && data <= RTD_CmrCmrPlus))
        GetInput().embedded = embedded;
    m_bDataChanged = true;
    // Sent last, so that observers asking for the format already get the new one.
    m_oSubject.Notify(EVENT_FORMAT, data);
}

bool ConfigAddRoverOptionsModelC::IsEmbeddedIntoTalvexLite() const
{
    return GetStoredData() == RTD_Talvex && GetInput().embedded;
}

void ConfigAddRoverOptionsModelC::SetRefStnId(std::uint16_t id)
{
    // Observers are told only if the current format has a station field to put the number into.
    if (setStationId(GetRealTimeData(), id))
        m_oSubject.Notify(EVENT_STATION, id);
}

StringC ConfigAddRoverOptionsModelC::GetUserId(bool first) const
{
    const StringC id = first ? GetInput().userId1 : GetInput().userId2;
    // An entered id wins. Otherwise the serial number is offered with at least six digits, so 1234
    // becomes 001234; it is not written into the input.
    if (!id.IsEmpty())
        return id;
    std::uint32_t serialNumber = 0;
    if (auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController())
        UTL_CHECK(hardware->getNvRamController()->getSerialNo(serialNumber) == RC_OK);
    return StringC().Format(L"%06lu", static_cast<unsigned long>(serialNumber));
}

void ConfigAddRoverOptionsModelC::SetEightBitsPerByte(bool eight)
{
    if (IsRtcm2(GetRealTimeData()))
        GetInput().eightBitsPerByte = eight;
}

void ConfigAddRoverOptionsModelC::EnableAutoCoordSystem(bool enable)
{
    // Compares before the assignment below. The flag stays set once there was a change, even if
    // the user switches back to the first value.
    m_bAutoCoordSystemChanged |= enable != IsAutoCoordSystemEnabled();
    GetInput().automaticCoordinateSystem = enable;
}

}  // namespace FWK
