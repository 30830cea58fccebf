#include "Survey/FWK_AutoLogging.h"

#include "GoingOn.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"
#include "Survey/FWK_EditAutoMask.h"
#include "Survey/FWK_SurveyGui.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "Tokens/Survey.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

/** Whether the user can ask for a point: small GNSS instruments allow it neither while points are logged by
 * time nor by distance. */
bool CanRequestPoints(const AutoPntsConfigModelC& settings)
{
    return !CPI::HasProperty(CPI::PROP_REDUCED_GNSS) ||
           settings.GetAutoLogCondition() > AutoPntsConfigModelC::ALC_Distance;
}

/** These lines are about the points that are logged, the others about the sensor. */
bool DescribesPoints(unsigned short line)
{
    return line >= LINE_ANNOTATION_1 && line <= LINE_CODE_TYPE &&
           (line < LINE_QUALITY_HEIGHT || line > LINE_QUALITY_BOTH);
}

/** The line or area that the auto points have drawn, if their next ones begin another as soon as the user
 * chooses another code and goes back to this one. A code with a string would lead back to the same line, and
 * so would a line that the user draws, too. */
ODM::DbFeatureRefC LineOfCode(const SurveyModelC& points)
{
    const auto& open = *LinesAreasManagerC::Instance();
    const auto line = open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    const ConfigCodingModelC coding = CodingSettings();
    const bool hasCode = points.GetEnteredCode().GetCode().Ptr() &&
                         !(points.GetAccessRestriction() & SurveyModelC::AR_CodesDisabled);
    const bool isOfCode = hasCode && points.GetAutoStoredPointsCount() > 0 && open.IsOpenedByCode(line) &&
                          line != open.GetFirstOpen(LinesAreasManagerC::OPENER_POINTS) &&
                          coding.GetLinework() == CL_On && coding.GetStringAttrib() == 0;
    return isOfCode ? line : ODM::DbFeatureRefC();
}

/** Whether the next auto points can go on with lines and areas of the job. The receiver stores its own
 * elsewhere, and they have no code. */
bool CanDraw(const AutoLogEngineC& engine)
{
    return MeasJob() && !engine.IsRunning() && !LinesAreasManagerC::ProgramC::IsAny() &&
           !(engine.GetAutoLogModel()->GetPointDescModel()->GetAccessRestriction() &
             SurveyModelC::AR_CodesDisabled);
}

/** Whether they draw by the code on the page, which the user can choose. */
bool DrawsByCode(const AutoLogEngineC& engine)
{
    return CanDraw(engine) && CodingSettings().GetLinework() == CL_On;
}

/** Whoever has chosen "Begin line" for a hedge, and walks along it, may expect that the auto points draw it.
 */
void TellOfBegin(const SurveyModelC& survey, const ODM::DbCodeDescriptorC* code)
{
    const bool isArea = survey.GetLineworkValue() == LWF_BeginArea;
    const bool draws = code && (code->GetStringableFlag() ||
                                code->GetIntendedUse() != ODM::DbCodeDescriptorC::IUK_PointCode);
    if ((isArea || survey.GetLineworkValue() == LWF_BeginLine) && !draws &&
        LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull())
        Tell(StringC().Format(StringC(0, BEGIN_WAITS_TOK),
                              StringC(0, isArea ? STRINGABLE_TO_AREAS_TOK : STRINGABLE_TO_LINES_TOK)));
}

/** The user may have taken the line of the code from the page. */
bool ShowsCode(const ConfigMaskC& page)
{
    int place = 0;
    while (place < ConfigMaskC::LINES && page.GetComboLineId(place) != LINE_POINT_CODE_AUTO)
        ++place;
    return place < ConfigMaskC::LINES;
}

/** How many of the auto points just logged are not fixed: nobody looks at the screen while he walks. Whoever
 * has set up no corrections expects no other. */
unsigned long CountNotFixed(unsigned long logged)
{
    if (!MeasJob() || !CMN::CommonSystemAccessorC::getCommonConfigurator()->isRtmeInConfigured())
        return 0;
    unsigned long count = 0;
    TransactionManagerC::Read([&] {
        const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending,
                                                         ODM::DbTechnicalPointC::SC_UniqueId);
        ODM::DbTechnicalPointIteratorC place;
        ODM::DbTechnicalPointExtentC(MeasJob()).Select(nullptr, &latest, place);
        for (; logged > 0 && place.Not_done(); place.Advance()) {
            const SDI::PositionC position = place.GetElement()->GetPosition();
            if (!IsAutoPoint(position.GetCoordinateSourcePos()))
                continue;
            count += IsNotFixed(position);
            --logged;
        }
    });
    return count;
}

StringC TextOf(const AutoLogEngineC::GapsT& gaps)
{
    constexpr double LONGEST = 1e7;
    constexpr int METRES = 5;
    const StringC length = GUI::EditDistanceCtrlC::Value2String(gaps.length, LONGEST, METRES);
    return gaps.count == 1 ? StringC().Format(StringC(0, ONE_GAP_TOK), length)
                           : StringC().Format(StringC(0, GAPS_TOK), gaps.count, length);
}

/** Answers the text, and behind it what became of the points and which line stays open. */
StringC StopLogging(AutoLogEngineC& engine, StringC text = {})
{
    engine.Stop(false);
    NoteStopped();
    const SurveyModelC& points = *engine.GetAutoLogModel()->GetPointDescModel();
    const auto line = LineOfCode(points);
    // Those that the receiver stores itself are not in the job.
    const bool isInJob = engine.GetSettings().GetAutoLogStoreKind() == AutoPntsConfigModelC::SK_Application;
    const auto add = [&](const StringC& part) { text += text.IsEmpty() ? part : L" " + part; };
    if (const auto poor = isInJob ? CountNotFixed(points.GetAutoStoredPointsCount()) : 0)
        add(StringC().Format(StringC(0, AUTO_NOT_FIXED_TOK), poor, points.GetAutoStoredPointsCount()));
    if (isInJob && engine.GetGaps().count > 0)
        add(TextOf(engine.GetGaps()));
    if (!line.IsNull())
        add(StringC().Format(StringC(0, text.IsEmpty() ? LINE_STAYS_OPEN_TOK : STAYS_OPEN_TOK),
                             line->GetFeatureId()));
    return text;
}

}  // namespace

AutoLogPageC::AutoLogPageC(AutoLogEngineC* engine, SurveyModelC* survey, GUI::SensorPlatformT platform)
    : ConfigMaskC(0, DisplayMaskDialogC::DetermineConfigKey(EditAutoMaskControllerC::AUTO_MASK, platform),
                  platform, true),
      m_oEngine(*engine), m_spSurvey(survey)
{
    SetCaptionTok(AUTO_POINTS_CAPTION_TOK);
    SetHelpTok(AUTO_POINTS_HELP_TOK);
    buildLines();
    CodeConfigSetC last;
    last.LoadTempConfig();
    // After a start the code comes from the job. Where logging begins by itself, nobody has seen that code
    // yet: it would draw on the way to work, or ask for values while no points are stored.
    if (engine->GetSettings().IsAutoStartEnabled() && last.GetLastStoredAutoPointCode().IsEmpty())
        engine->GetAutoLogModel()->GetPointDescModel()->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
    m_oObservers.Attach(engine->GetAutoLogModel()->GetPointDescModel()->GetFocusPointIdSubject(), this,
                        &AutoLogPageC::OnFocusPointId);
    m_oObservers.Attach(GetConfigSubject(), this, &AutoLogPageC::OnMaskChanged);
    m_oObservers.Attach(engine->GetAutoLogModel()->GetSubject(), this, &AutoLogPageC::OnStateChanged);
    SetFunctionKey(KEY_SHIFT_F2, CONF_TOK, this);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK, this);
    // These keys of the survey are about its measured points, not about auto points.
    for (const FncKeys key : {KEY_F2, KEY_SHIFT_F4, KEY_SHIFT_F5})
        HideFunctionKey(key);
    showKeys();
    if (engine->GetIdGenerator())
        engine->GetIdGenerator()->UpdateModel();
}

void AutoLogPageC::buildLines()
{
    m_poPointId = nullptr;
    BuildDisplay(this, m_spSurvey.get());
}

GUI::ComboLineCtrlC* AutoLogPageC::CreateMeasControl(unsigned short id, GUI::ModelC* surveyModel)
{
    GUI::ModelC* const points = m_oEngine.GetAutoLogModel()->GetPointDescModel();
    GUI::ComboLineCtrlC* const line =
        ConfigMaskC::CreateMeasControl(id, DescribesPoints(id) ? points : surveyModel);
    if (!m_poPointId && (id == LINE_POINT_ID || id == LINE_POINT_ID_AUTO))
        m_poPointId = line;
    return line;
}

void AutoLogPageC::showKeys()
{
    const AutoLogModelC& state = *m_oEngine.GetAutoLogModel();
    const bool isRunning = state.IsAutoLogRunning();
    SetFunctionKey(KEY_F1, isRunning ? STOP_KEY_TOK : START_LOGGING_KEY_TOK, this);
    if (isRunning && CanRequestPoints(m_oEngine.GetSettings())) {
        SetFunctionKey(KEY_F3, IsGnss() ? OCCUPY_KEY_TOK : STORE_NOW_KEY_TOK, this);
    } else {
        HideFunctionKey(KEY_F3);
    }
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        // After each start the offsets are off: without a mark the user would miss them only on the map.
        // Points that the receiver stores itself have none.
        const bool canStore = state.IsOffsetConfEnabled();
        const auto showOffset = [&](FncKeys key, AutoLogOffsetModelC::OffsetTypeT type,
                                    unsigned short token) {
            const bool isStored = canStore && m_oEngine.GetOffset(type)->GetOffsetEnabled();
            SetFunctionKey(key, {(isStored ? L"✓ " : L"") + StringC(0, token), this, canStore});
        };
        showOffset(KEY_F4, AutoLogOffsetModelC::OT_First, OFFSET_1_KEY_TOK);
        showOffset(KEY_F5, AutoLogOffsetModelC::OT_Second, OFFSET_2_KEY_TOK);
    }
}

void AutoLogPageC::OnShow()
{
    StandardDialogC::OnShow();
    if (DrawsByCode(m_oEngine) && ShowsCode(*this))
        ShowLogged(m_oEngine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode(), MeasJob());
}

void AutoLogPageC::OnF1Pressed()
{
    auto* const survey = dynamic_cast<SurveyTabbedDlgC*>(tabs());
    if (m_oEngine.IsRunning()) {
        if (const StringC text = StopLogging(m_oEngine); !text.IsEmpty())
            ShowMsgStr(text);
    } else if (!survey || survey->AcceptsEntries()) {
        const std::weak_ptr<void> page = life();
        MissedOffsetsT missed;
        const auto start = [&] {
            const bool isStarted = m_oEngine.Start(false);
            if (isStarted && m_oEngine.GetAutoLogModel()->IsOffsetConfEnabled())
                missed = MissedOffsets(MeasJob());
            return isStarted;
        };
        const SurveyModelC& points = *m_oEngine.GetAutoLogModel()->GetPointDescModel();
        if (DrawsByCode(m_oEngine))
            TellOfBegin(*m_spSurvey, points.GetEnteredCode().GetCode().Ptr());
        const auto stop = [&] {
            // Whoever has pressed START twice would take his YES for a start.
            if (!page.expired() && m_oEngine.IsRunning())
                ShowMsgStr(StopLogging(m_oEngine, StringC(0, AUTO_POINTS_STOPPED_TOK)));
        };
        if (CanDraw(m_oEngine))
            GoOnLogging(m_oEngine, m_spSurvey->GetEnteredCode(), MeasJob(), start, stop, page);
        else
            start();
        if (!missed.empty() && !page.expired())
            GoOnWithOffsets(m_oEngine, missed, MeasJob(), stop, page);
    }
}

void AutoLogPageC::OnFocusPointId(unsigned short, unsigned long)
{
    if (m_poPointId)
        m_poPointId->SetFocus();
}

void AutoLogPageC::OnMaskChanged(unsigned short record, unsigned long)
{
    if (record == SET_DISPLAY_MASK_TOTAL_STATION + EditAutoMaskControllerC::AUTO_MASK ||
        record == SET_DISPLAY_MASK_GNSS + EditAutoMaskControllerC::AUTO_MASK) {
        RemoveAllCtrls();
        LoadConfigMaskDef();
        buildLines();
    }
}

}  // namespace FWK
