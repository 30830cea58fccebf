#include "Status/FWK_GpsStatusSurveyRealTime.h"

#include "TrackedSystems.h"

#include "BSS_Time.h"
#include "Tokens/Gui.h"
#include "Tokens/Status.h"

#include <span>

namespace FWK {

using CDV::REL::RtmeObservationT;

namespace {

/** One value of an observation. The formats name the first signals in their own way; the others come in one
 * format only. */
struct ValueT {
    std::uint8_t flag;
    double RtmeObservationT::*value;
    bool isPhase;
    unsigned short label;
    unsigned short rawLabel;
    unsigned short correctionLabel;
};
constexpr ValueT VALUES[] = {
    {RtmeObservationT::PHASE_1, &RtmeObservationT::phase1, true, RT_PHASE_L1_TOK, RT_RAW_PHASE_L1_TOK,
     RT_PHASE_CORRECTION_L1_TOK},
    {RtmeObservationT::PHASE_2, &RtmeObservationT::phase2, true, RT_PHASE_L2_TOK, RT_RAW_PHASE_L2_TOK,
     RT_PHASE_CORRECTION_L2_TOK},
    {RtmeObservationT::PHASE_5, &RtmeObservationT::phase5, true, RT_PHASE_5_TOK, 0, 0},
    {RtmeObservationT::PHASE_4, &RtmeObservationT::phase4, true, RT_PHASE_4_TOK, 0, 0},
    {RtmeObservationT::CODE_1, &RtmeObservationT::code1, false, RT_CODE_L1_TOK, RT_RAW_CODE_L1_TOK,
     RT_CODE_CORRECTION_L1_TOK},
    {RtmeObservationT::CODE_2, &RtmeObservationT::code2, false, RT_CODE_L2_TOK, RT_RAW_CODE_L2_TOK,
     RT_CODE_CORRECTION_L2_TOK},
    {RtmeObservationT::CODE_5, &RtmeObservationT::code5, false, RT_CODE_5_TOK, 0, 0},
    {RtmeObservationT::CODE_4, &RtmeObservationT::code4, false, RT_CODE_4_TOK, 0, 0},
};

unsigned short LabelOf(const ValueT& value, int format)
{
    return format == RTD_Rtcm18_19 || format == RTD_Rtcm1_2_18_19   ? value.rawLabel
           : format == RTD_Rtcm20_21 || format == RTD_Rtcm1_2_20_21 ? value.correctionLabel
                                                                    : value.label;
}

bool IsCodeCorrection(int format) { return format == RTD_Rtcm1_2 || format == RTD_Rtcm9_2; }

/** Whether the satellites of the system have this signal, and the receiver tracks it. */
bool HasSignal(const ValueT& value, std::uint8_t system, bool hasL5)
{
    const bool isFifth = value.flag == RtmeObservationT::PHASE_5 || value.flag == RtmeObservationT::CODE_5;
    const bool isFourth = value.flag == RtmeObservationT::PHASE_4 || value.flag == RtmeObservationT::CODE_4;
    return (!isFifth && !isFourth) || system == SAT_GALILEO || (isFifth && system == SAT_GPS && hasL5);
}

}  // namespace

StatusRTDataDlgC::StatusRTDataDlgC(ConfigRealTimeModeModelC* model)
    : RealTimePageC(
          model->GetRealTimeMode() == RTM_Rover ? RT_DATA_RECEIVED_TITLE_TOK : RT_DATA_SENT_TITLE_TOK, model),
      m_poSatellite(AddLine(RT_SATELLITE_TOK)), m_poTime(AddLine(RT_TIME_TOK))
{
    SetHelpTok(REAL_TIME_DATA_HELP_TOK);
    SetFunctionKey(KEY_F2, RT_PREVIOUS_KEY_TOK);
    SetFunctionKey(KEY_F3, RT_NEXT_KEY_TOK);
    InsertEmptyLineHalf();
    if (IsCodeCorrection(Model().GetRealTimeData()))
        AddCorrectionLines();
    else
        AddObservationLines();
}

void StatusRTDataDlgC::AddObservationLines()
{
    for (const ValueT& value : VALUES) {
        GUI::ComboLineCtrlC* const line = AddLine(LabelOf(value, Model().GetRealTimeData()),
                                                  value.isPhase ? GUI::IC_Value : GUI::IC_Distance);
        if (value.isPhase)
            line->GetValueInputCtrl()->SetGenericUnit(StringC(0, CYCLES_UNIT_TOK));
        static_cast<GUI::EditUnitCtrlC*>(line->GetInputCtrl())->SetDecimalPlaces(3);
        m_vValues.push_back(line);
    }
    ShowObservationLines(SAT_GPS);
}

void StatusRTDataDlgC::ShowObservationLines(std::uint8_t system)
{
    const bool isOwn4G = Model().GetRealTimeData() == RTD_Talvex_4G;
    const bool hasL5 = ReadTrackedSystems(Model().GetConfigSetProxy()).l5;
    for (std::size_t i = 0; i < std::size(VALUES); ++i) {
        const bool isFurther = VALUES[i].rawLabel == 0;
        m_vValues[i]->SetInvisible((isFurther && !isOwn4G) || !HasSignal(VALUES[i], system, hasL5));
    }
}

void StatusRTDataDlgC::AddCorrectionLines()
{
    m_vValues = {AddLine(RT_CORRECTION_TOK, GUI::IC_Distance),
                 AddLine(RT_CORRECTION_RATE_TOK, GUI::IC_Distance),
                 AddLine(RT_CORRECTION_ISSUE_TOK, GUI::IC_Integer)};
    for (int i = 0; i < 2; ++i)
        m_vValues[i]->GetDistanceInputCtrl()->SetDecimalPlaces(3);
}

void StatusRTDataDlgC::RefreshControls()
{
    const int format = Model().GetRealTimeData();
    const bool isThere = format != RTD_None && format != RTD_WaasEgnosMsat &&
                         (IsCodeCorrection(format) ? ShowCorrection() : ShowObservation());
    if (isThere)
        return;
    SetCount(0);
    for (GUI::ComboLineCtrlC* line : {m_poSatellite, m_poTime})
        ShowNothing(line);
    for (GUI::ComboLineCtrlC* line : m_vValues)
        ShowNothing(line);
}

bool StatusRTDataDlgC::ShowObservation()
{
    CDV::REL::RtmeInObservationDataT data;
    if (!Read(data))
        return false;
    const TrackedSystemsT tracked = ReadTrackedSystems(Model().GetConfigSetProxy());
    std::vector<ObservationT> observations;
    const auto add = [&](std::uint8_t system, std::span<const RtmeObservationT> entries) {
        // The counts come from outside, with the corrections: they may be larger than the table.
        const std::size_t count = std::min<std::size_t>(data.counts[system], entries.size());
        for (const RtmeObservationT& entry : entries.first(count))
            observations.push_back({system, &entry});
    };
    add(SAT_GPS, data.gps);
    if (tracked.glonass)
        add(SAT_GLONASS, data.glonass);
    if (tracked.galileo && Model().GetRealTimeData() == RTD_Talvex_4G)
        add(SAT_GALILEO, data.galileo);
    if (observations.empty())
        return false;

    SetCount(static_cast<int>(observations.size()));
    const auto& [system, values] = observations[m_iChosen];
    ShowSatellite(system, values->satellite, data.epoch);
    ShowObservationLines(system);
    for (std::size_t i = 0; i < std::size(VALUES); ++i) {
        GUI::ComboLineCtrlC* const line = m_vValues[i];
        if (values->flags & VALUES[i].flag)
            static_cast<GUI::EditUnitCtrlC*>(line->GetInputCtrl())->SetValueStd(values->*VALUES[i].value);
        else
            ShowNothing(line);
    }
    return true;
}

bool StatusRTDataDlgC::ShowCorrection()
{
    CDV::REL::RtmeInRtcm1_2ObservationDataT data;
    if (!Read(data) || data.count == 0)
        return false;
    SetCount(std::min<int>(data.count, std::size(data.corrections)));
    const auto& correction = data.corrections[m_iChosen];
    ShowSatellite(SAT_GPS, correction.satellite, data.epoch);
    m_vValues[0]->GetDistanceInputCtrl()->SetValueStd(correction.range);
    m_vValues[1]->GetDistanceInputCtrl()->SetValueStd(correction.rate);
    m_vValues[2]->GetIntegerInputCtrl()->SetLong(correction.issue);
    return true;
}

void StatusRTDataDlgC::ShowSatellite(std::uint8_t system, int number, const BSS::TIM::GpsC& epoch)
{
    ShowText(m_poSatellite, SatelliteName(system, number));
    ShowText(m_poTime, GUI::EditTimeCtrlC::Time2String(BSS::TIM::ModJulC(epoch).getDays(), true));
}

void StatusRTDataDlgC::SetCount(int count)
{
    m_iChosen = std::clamp(m_iChosen, 0, std::max(count - 1, 0));
    const auto enable = [this](FncKeys key, bool on) {
        on ? EnableFunctionKey(key) : DisableFunctionKey(key);
    };
    enable(KEY_F2, m_iChosen > 0);
    enable(KEY_F3, m_iChosen < count - 1);
}

void StatusRTDataDlgC::Step(int step)
{
    m_iChosen += step;
    RefreshControls();
}

}  // namespace FWK
