#include "Status/FWK_GpsStatusSurveyRealTime.h"

#include "NetworkNames.h"
#include "TrackedSystems.h"

#include "Framework/FWK_StatusController.h"

#include "Tokens/Gui.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

constexpr unsigned long PERIOD = 1000;

/** How many satellites of a system are used on some of its signals. */
struct UsedT {
    std::uint8_t system;
    /** Place of the first signal in the statistics. */
    int first;
    std::array<std::uint8_t, 3> signals;
    int count;
};
constexpr UsedT USED[] = {{SAT_GPS, 0, {0, 2, 5}, 3},
                          {SAT_GLONASS, 3, {0, 2}, 2},
                          {SAT_GALILEO, 5, {0, 1}, 2},
                          {SAT_GALILEO, 7, {2, 3}, 2}};

StringC CountsOf(const UsedT& used, const CDV::REL::RtmeInObservationStatT& statistics, bool hasL5)
{
    const CSC::CommonStatusControllerC& status = *StatusController();
    const int count = used.system == SAT_GPS && !hasL5 ? 2 : used.count;
    std::array<int, 3> counts{};
    for (int i = 0; i < count; ++i)
        counts[i] = status.getNumSatsUsedFreqGroup(used.system, used.signals[i]);
    // A receiver that does not count the used satellites by signal has the numbers that came with the
    // corrections.
    if (counts == std::array<int, 3>{})
        std::copy_n(statistics.satellites + used.first, count, counts.begin());
    if (CPI::HasProperty(CPI::PROP_SINGLE_FREQUENCY))
        return used.system == SAT_GALILEO ? StringC() : StringC().Format("%02d/--", counts[0]);
    StringC text = StringC().Format("%02d/%02d", counts[0], counts[1]);
    return count > 2 ? text + StringC().Format("/%02d", counts[2]) : text;
}

/** Satellites that send corrections themselves go by the name of their system. */
StringC FormatName(const ConfigRealTimeModeModelC& model)
{
    const RealTimeDataT data = model.GetRealTimeData();
    constexpr std::pair<RealTimeDataT, const char*> VERSIONS[] = {
        {RTD_Rtcm1_2, "RTCM 1,2(v2.x)"},       {RTD_Rtcm9_2, "RTCM 9,2(v2.x)"},
        {RTD_Rtcm18_19, "RTCM 18,19 v2.x"},    {RTD_Rtcm20_21, "RTCM 20,21 v2.x"},
        {RTD_Rtcm1_2_18_19, "RTCM 1,2,18,19"}, {RTD_Rtcm1_2_20_21, "RTCM 1,2,20,21"}};
    for (const auto& [version, name] : VERSIONS)
        if (version == data)
            return name;
    if (data != RTD_WaasEgnosMsat)
        return ConfigRealTimeModeModelC::getRtcmFormatAsString(data);
    constexpr const char* SYSTEMS[] = {"WAAS/EGNOS/MSAS", "WAAS",       "EGNOS", "MSAS",
                                       "EGNOS(Test)",     "WAAS(Test)", "GAGAN"};
    CCF::SatSettingsConfigC settings;
    settings.get(model.GetConfigSetProxy());
    return settings.sbasTracking && settings.sbasMode < std::size(SYSTEMS)
               ? StringC(SYSTEMS[settings.sbasMode])
               : StringC();
}

template <class Record>
using InCallT = long (CSC::CommonStatusControllerC::*)(Record&) const;
template <class Record>
using OutCallT = long (CSC::CommonStatusControllerC::*)(int, Record&) const;

template <class Record>
bool ReadLink(const ConfigRealTimeModeModelC& model, Record& record, InCallT<Record> in, OutCallT<Record> out)
{
    const CSC::CommonStatusControllerC* const status = StatusController();
    if (!status)
        return false;
    return (model.GetRealTimeMode() == RTM_Rover ? (status->*in)(record)
                                                 : (status->*out)(model.GetRefNo(), record)) == CPI::RC_OK;
}

}  // namespace

RealTimePageC::RealTimePageC(unsigned short title, ConfigRealTimeModeModelC* model)
    : StatusPageC(title, PERIOD), m_spModel(model)
{
}

bool RealTimePageC::Read(CDV::REL::RtmeInObservationStatT& statistics) const
{
    using StatusT = CSC::CommonStatusControllerC;
    return ReadLink(Model(), statistics, &StatusT::getRtmeInObservationStatistics,
                    &StatusT::getRtmeOutObservationStatistics);
}

bool RealTimePageC::Read(CDV::REL::RtmeInObservationDataT& observations) const
{
    using StatusT = CSC::CommonStatusControllerC;
    return ReadLink(Model(), observations, &StatusT::getCurrentRtmeInObservation,
                    &StatusT::getCurrentRtmeOutObservation);
}

bool RealTimePageC::Read(CDV::REL::RtmeInRtcm1_2ObservationDataT& corrections) const
{
    using StatusT = CSC::CommonStatusControllerC;
    return ReadLink(Model(), corrections, &StatusT::getCurrentRtmeInObservationRtcmMsg1_2,
                    &StatusT::getCurrentRtmeOutObservationRtcmMsg1_2);
}

StatusRTGeneralDlgC::StatusRTGeneralDlgC(ConfigRealTimeModeModelC* model)
    : RealTimePageC(REAL_TIME_TITLE_TOK, model)
{
    m_poFormat = AddLine(REAL_TIME_FORMAT_TOK);
    m_aUsed = {AddLine(USED_GPS_TOK), AddLine(USED_GLONASS_TOK), AddLine(USED_GALILEO_E1_E5A_TOK),
               AddLine(USED_GALILEO_E5B_E5AB_TOK)};
    InsertEmptyLineHalf();
    AddCtrl(new GUI::TextCtrlC(0, 0, GUI::SCREEN_WIDTH, CORRECTIONS_HEADING_TOK));
    m_poAge = AddLine(IsRover() ? CORRECTIONS_AGE_TOK : CORRECTIONS_SENT_TOK, GUI::IC_Value);
    m_poAge->GetValueInputCtrl()->SetGenericUnit(StringC(0, SECONDS_UNIT_TOK));
    m_poAge->GetValueInputCtrl()->SetDecimalPlaces(1);
    if (IsRover()) {
        m_poReceived = AddLine(CORRECTIONS_RECEIVED_TOK, GUI::IC_Fraction);
        m_poNetwork = AddLine(NETWORK_SERVICE_TOK);
    }
}

void StatusRTGeneralDlgC::RefreshControls()
{
    const TrackedSystemsT tracked = ReadTrackedSystems(Model().GetConfigSetProxy());
    m_aUsed[0]->GetTextCtrl()->SetTextTok(tracked.l5 ? USED_GPS_L5_TOK : USED_GPS_TOK);
    for (std::size_t i = 0; i < m_aUsed.size(); ++i)
        m_aUsed[i]->SetInvisible(!tracked.has(USED[i].system));
    ShowText(m_poFormat, FormatName(Model()));
    if (m_poNetwork)
        ShowText(m_poNetwork, NetworkTok(Model().GetInput().referenceNetwork, SERVICE_NONE_TOK));

    CDV::REL::RtmeInObservationStatT statistics;
    if (!Read(statistics)) {
        for (GUI::ComboLineCtrlC* line : m_aUsed)
            ShowNothing(line);
        ShowNothing(m_poAge);
        if (m_poReceived)
            ShowNothing(m_poReceived);
        return;
    }
    for (std::size_t i = 0; i < m_aUsed.size(); ++i)
        ShowText(m_aUsed[i], CountsOf(USED[i], statistics, tracked.l5));
    m_poAge->GetValueInputCtrl()->SetValueStd(statistics.age / 1000.0);
    if (m_poReceived)
        m_poReceived->GetFractionInputCtrl()->SetValueStd(statistics.received / 100);
}

}  // namespace FWK
