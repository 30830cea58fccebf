/*
 * Runs the measurement of points with a GNSS receiver, from the start of an occupation to the
 * stored point. The survey state in the model steers it: ready, occupying, occupied while a result
 * waits, then ready again. Subjects of the receiver, the configuration and a timer call in here;
 * their handlers refresh the model, take the result of a finished occupation and store it, at once
 * or on a later tick. The occupation object is owned here and stays alive after it has ended,
 * because storing and discarding still look at it. A model must be set before the measurement is
 * activated.
 */
#include "Survey/GPM_Measurement.h"

#include "QualityText.h"

#include "Survey/GPM_ReferenceStation.h"

#include "Coding/FWK_QuickCodeHandler.h"
#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_StatusController.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_MemoryDevices.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"
#include "Settings/FWK_TandemItem.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "CSC_Status.h"
#include "CSC_Survey.h"
#include "GUI_Edit.h"
#include "GUI_Reading.h"
#include "ODM/Codes.h"
#include "RSC_Beep.h"
#include "Tokens/Survey.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"

namespace GPM {

namespace {

using namespace CSC::SVY;
using FWK::MsgInfoC;
using FWK::StatusController;
using ModelC = SurveyModelC;

constexpr int RECORDER = MDB_RECORDER_CONFIG;
// Timers count in GUI ticks, so these periods are converted from milliseconds, while SAMPLE_PERIOD
// stays in milliseconds for the sample filter.
constexpr unsigned long TICKS_SAMPLE = 200 / GUI::lMS_PER_TICK;
constexpr unsigned long TICKS_INCLINE = 20'000 / GUI::lMS_PER_TICK;
constexpr unsigned long SAMPLE_PERIOD = 200;

SurveyControllerC* Engine()
{
    return CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController();
}

void ShowBox(unsigned long number, unsigned short text)
{
    ShowMessageBox(MsgInfoC::eMsgTypeError, number, MsgInfoC(StringC(0, text)));
}

/** True while the user has to answer a question: it may concern something that a stored point would change. A
 * box that only tells something does not count, as it can stand there for hours. */
bool IsAsked()
{
    // The cast gives null when the current window is not a message box. Such a modal dialog counts
    // as a question, and so does a box whose refusal is anything but MR_OK.
    const auto* const box = dynamic_cast<GUI::MessageDialogC*>(GUI::DesktopC::Instance()->GetCurrentWindow());
    return GUI::IsModalDialogActive() && !(box && box->refusal() == GUI::MessageDialogC::MR_OK);
}

/** An open entry keeps the point from storing itself. Whoever has typed a value and left out ENTER would walk
 * on, and F1 at the next point would store this one. */
void TellOfOpenEntry(const ModelC& survey)
{
    GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    // storeByItself comes here on each tick while the point is blocked. A page that already shows
    // a message is left alone, so the text and the beep are not repeated every 200 ms.
    if (GUI::IsFillingIn() || !page || !page->editing() || !page->pageMessage().IsEmpty())
        return;
    page->ShowMsgStr(StringC(0, MEASURED_POINT_WAITS_TOK));
    if (survey.GetBeepOnStore())
        RSC::Beep(RSC::BEEP_WARNING);
}

/** The start time that is proposed for an occupation: a whole minute. */
SDI::GPSTimeC NextLocalMinute()
{
    constexpr long long MINUTE = 60'000;
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    // The division drops the begun minute and the addition moves to the next: 125,000 ms gives 2,
    // then 3, thus 180,000. An exact minute moves on as well, 120,000 also giving 180,000, so the
    // proposal always lies ahead.
    return SDI::GPSTimeC::FromTotal((now.getMs() / MINUTE + 1) * MINUTE);
}

/** The settings of the occupation as the survey has them now. */
CCF::OccupationConfigC SettingsOf(const ModelC& survey)
{
    using ConfigT = CCF::OccupationConfigC;
    ConfigT settings;
    UTL_CHECK(FWK::GetItem<CCF::TandemOccupationConfigC>(
                  settings, survey.GetHaloUsage() != ModelC::HU_Receiver, {}) == RC_OK);
    const unsigned long modifier = survey.GetSurveyModifier();
    // The first flag wins when both are set: 1 for the first, 2 for the second alone, 0 for
    // neither. With 0 as the second flag only 1 or 0 can come out.
    const auto choose = [modifier](unsigned long first, unsigned long second) -> std::uint8_t {
        return modifier & first ? 1 : modifier & second ? 2 : 0;
    };
    settings.endSurvey = choose(ModelC::SM_EndSurvey, ModelC::SM_EndSurveyAndOff);
    settings.autoOccupy = choose(ModelC::SM_AutoOccupy, ModelC::SM_OccupyAtTime);
    settings.autoStop = choose(ModelC::SM_AutoStop, 0);
    settings.autoStore = choose(ModelC::SM_AutoStore, 0);
    settings.pointOccupation = ConfigT::NORMAL_OCCUPATION;
    return settings;
}

}  // namespace

MeasurementGpsC::MeasurementGpsC()
{
    m_oObservers.Attach(FWK::GetConfigSubject(), this, &MeasurementGpsC::OnConfigChanged);
    m_oObservers.Attach(CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceDetectionSubject(),
                        this, &MeasurementGpsC::OnHaloDetectionChanged);
}

MeasurementGpsC::~MeasurementGpsC()
{
    if (m_poStopQuestion)
        m_poStopQuestion->AbortExecute();
}

void MeasurementGpsC::SetSurveyModel(SurveyModelC* survey)
{
    // The results object must exist by now, as it is used unchecked below. One that is exchanged
    // later gets the model from SetMeasResults, which also takes ownership of it.
    survey->SetHaloUsage(GetHaloUsage());
    m_spSurvey = UTL::RefPtrC<SurveyModelC>(survey);
    m_upResults->SetModel(survey);
}

void MeasurementGpsC::SetMeasResults(MeasResultsC* results)
{
    m_upResults.reset(results);
    m_upResults->SetModel(m_spSurvey.get());
}

FWK::IdGeneratorC* MeasurementGpsC::GetIdGenerator()
{
    // Made on first use and tied to the model of that moment, so SetSurveyModel has to come first.
    if (!m_upIds)
        m_upIds = std::make_unique<FWK::IdGeneratorC>(CPI::ID_TEMPLATE_SURVEY_POINTS, m_spSurvey.get());
    return m_upIds.get();
}

bool MeasurementGpsC::isTandem() const
{
    return FWK::IsTotalStation() && m_spSurvey && m_spSurvey->GetHaloUsage() == ModelC::HU_OnTotalStation;
}

// States

void MeasurementGpsC::SetSurveyState(SurveyStateT state)
{
    // Entering a state a second time has no effect, so sensor and quick codes hear only of real
    // changes. BecomeReady exists for the case where the clean-up below is needed anyway.
    if (state == GetSurveyState())
        return;
    m_spSurvey->SetSurveyState(state);
    if (state == SS_Ready) {
        // The old occupation goes before the model is cleared. The epochs and latency of the last
        // point would otherwise still be shown for the next one.
        dropOccupation();
        proposeStartTime();
        m_spSurvey->SetStaticEpochs(0);
        m_spSurvey->SetLatency(0);
        m_spSurvey->OnOccupationChanged();
        m_spSurvey->OnTimeChanged();
    }
    UpdateDisplay(state);
    // A point that waits to be stored counts as running too: quick codes stay held back until the
    // state leaves SS_Occupied.
    const bool isRunning = state == SS_Occupying || state == SS_Occupied;
    m_oSensor.SetMeasurementState(isRunning);
    FWK::QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(
        isRunning ? FWK::QuickCodeHandlerC::NC_STORE_BEGINS : FWK::QuickCodeHandlerC::NC_STORE_ENDS);
}

void MeasurementGpsC::BecomeReady()
{
    // SetSurveyState does nothing when the state stays the same. By way of SS_Inactive all that belongs to
    // the last point is dropped, even when the state was SS_Ready.
    m_spSurvey->SetSurveyState(SS_Inactive);
    SetSurveyState(SS_Ready);
}

bool MeasurementGpsC::isTimed() const
{
    // A reference station ignores the start time even when the modifier asks for one.
    return m_spSurvey->GetSurveyModifier() & ModelC::SM_OccupyAtTime && !m_bReference;
}

void MeasurementGpsC::proposeStartTime()
{
    if (isTimed())
        m_spSurvey->SetStartTime(NextLocalMinute());
}

void MeasurementGpsC::dropOccupation()
{
    // The observer lets go first, since its subject belongs to the occupation destroyed next.
    // Clearing the flag keeps a later tick from storing on behalf of a point that is gone.
    m_oDoneObserver.Detach();
    m_upOccupation.reset();
    m_bStoresItself = false;
}

void MeasurementGpsC::giveUp(unsigned long message, unsigned short text)
{
    // The point is discarded before the alert appears, so the survey is already ready for the next
    // point while the user reads.
    DiscardPoint();
    using BoxC = GUI::MessageDialogC;
    FWK::Announce(FWK::MsgDefC(BoxC::MT_ALERT, message, 0, text, BoxC::MR_OK), FWK::ABOUT_NEWS);
}

// The survey begins and ends

void MeasurementGpsC::ActivateMeasurement()
{
    if (isTandem()) {
        m_oActive.Attach(m_oInclineTimer.GetSubject(), this, &MeasurementGpsC::OnPeriodicInclineValidation);
        m_oInclineTimer.SetTimer(TICKS_INCLINE, TICKS_INCLINE);
    }
    if (FWK::SensorManagerC::IsBackGroundLogging())
        FWK::SensorManagerC::StopBackgroundLogging();
    // The antenna has to be active before an occupation can start further down. A reference
    // station keeps the heights that the model already has instead of reading them from the
    // configuration here.
    useAntenna();
    if (!m_bReference)
        readAntennaHeights();
    m_oSamples.setRate(SAMPLE_PERIOD);
    m_oSamples.reset();
    const bool isReplay = FWK::TestDataEngineC::IsEnabled() && m_oTestData.Start();
    // Replayed data takes the place of the receiver's subjects. OnPositionType is then not
    // attached, so the position state is reported by hand.
    if (isReplay) {
        m_oActive.Attach(m_oTestData.GetSubject(), this, &MeasurementGpsC::OnMeasDataUpdate);
        OnPosStateChanged(true);
    } else {
        m_oActive.Attach(StatusController()->getUserPositionSubject(), this,
                         &MeasurementGpsC::OnMeasDataUpdate);
        m_oActive.Attach(StatusController()->getPositionTypeSubject(), this,
                         &MeasurementGpsC::OnPositionType);
        m_oActive.Attach(StatusController()->getDopLimitSubject(), this, &MeasurementGpsC::OnDopLimit);
    }
    m_upReferenceStation = std::make_unique<ReferenceStationC>();
    m_oActive.Attach(m_oTick.GetSubject(), this, &MeasurementGpsC::OnTimerTick);
    m_oTick.SetTimer(TICKS_SAMPLE, TICKS_SAMPLE);
    TellJob();
    m_upNotes = std::make_unique<AnnotationInputC>(m_spSurvey.get());
    // Occupations need the sensor also while the positions come from a job.
    m_oSensor.Activate();
    const bool begins = m_bReference || m_spSurvey->GetSurveyModifier() & ModelC::SM_AutoOccupy;
    // StartOccupation can fail before it has touched the state, for instance without an antenna,
    // so the survey is made ready here. If it has already called BecomeReady, this call does
    // nothing.
    if (!begins || !StartOccupation())
        SetSurveyState(SS_Ready);
    // Called once by hand so that a limit exceeded before the observer was attached is told as
    // well.
    OnDopLimit(0, 0);
}

void MeasurementGpsC::DeactivateMeasurement()
{
    m_oInclineTimer.KillTimer();
    // With background logging on, only the incline timer and the sensor are shut down; occupation,
    // observers and model state stay as they are.
    if (FWK::SensorManagerC::IsBackGroundLogging()) {
        m_oSensor.Deactivate();
        return;
    }
    m_oActive.DetachAll();
    m_oTick.KillTimer();
    const SurveyStateT state = GetSurveyState();
    dropOccupation();
    // A point that was still being measured or waiting to be stored is saved as cancelled. A
    // reference station has no such point.
    if ((state == SS_Occupying || state == SS_Occupied) && !m_bReference)
        SaveCanceledPointToMdb();
    m_oTestData.Stop();
    m_oSensor.SetMeasurementState(false);
    m_oSensor.Deactivate();
    m_upReferenceStation.reset();
    m_upNotes.reset();
    m_bHasPosition = false;
    // This bypasses SetSurveyState, which is why the sensor's measurement state had to be cleared
    // separately above.
    if (m_spSurvey)
        m_spSurvey->SetSurveyState(SS_Inactive);
}

void MeasurementGpsC::useAntenna() const
{
    CCF::AntennaConfigC ofReceiver;
    CCF::TandemAntennaConfigC ofTotalStation;
    // The base reference lets the same two calls below work on whichever item fits the halo usage.
    CCF::AntennaConfigC& own = GetHaloUsage() == ModelC::HU_Receiver ? ofReceiver : ofTotalStation;
    if (own.get() == RC_OK)
        UTL_CHECK(own.activate(true) == RC_OK);
}

void MeasurementGpsC::ResetAntennaHeights()
{
    // With no earlier configuration to compare against, both heights count as changed, and heights
    // entered by hand are replaced by the configured ones.
    m_oAntenna.reset();
    readAntennaHeights();
}

void MeasurementGpsC::readAntennaHeights()
{
    CCF::AntennaConfigC antenna;
    if (FWK::GetItem<CCF::TandemAntennaConfigC>(antenna, GetHaloUsage() != ModelC::HU_Receiver, {}) != RC_OK)
        antenna = {};
    // Heights are written to the model only when the configured value or its flag has changed. If
    // the user enters 1.8 while the configuration stays at 2.0, a further call leaves 1.8 alone; a
    // change to 2.1 replaces it. The default and the moving height are compared separately.
    const auto before = std::exchange(m_oAntenna, antenna);
    SDI::GPSAntHeightC height;
    if (!before || before->defaultAntennaHeight != antenna.defaultAntennaHeight ||
        before->defaultAntennaHeightFlag != antenna.defaultAntennaHeightFlag) {
        height.SetHeight(antenna.defaultAntennaHeight, antenna.defaultAntennaHeightFlag);
        m_spSurvey->SetStaticAntHeight(height);
    }
    if (!before || before->movingAntennaHeight != antenna.movingAntennaHeight ||
        before->movingAntennaHeightFlag != antenna.movingAntennaHeightFlag) {
        height.SetHeight(antenna.movingAntennaHeight, antenna.movingAntennaHeightFlag);
        m_spSurvey->SetMovingAntHeight(height);
    }
}

void MeasurementGpsC::TellJob()
{
    FWK::JobHelperC job;
    // The survey runs without this information: a job that does not open is passed over silently,
    // and a database error only brings a warning.
    if (!job.Open(FWK::JobHelperC::JUT_MeasJob))
        return;
    FWK::TransactionManagerC transaction;
    try {
        transaction.BeginRead();
        const ODM::DbJobC& record = *job.GetDatabase()->GetJobObject();
        CDT::MDB::SurveyInfoDataT info;
        info.database = job.GetDatabaseInfo().GetDatabaseName();
        info.job = record.GetName().ToNarrow();
        info.comment = record.GetComment().ToNarrow();
        info.creator = record.GetCreator().ToNarrow();
        info.fieldParty = record.GetStreet().ToNarrow();
        info.device = FWK::NumberOf(job.GetDatabaseDevice());
        UTL_CHECK(Engine()->setSurveyInfoData(info) == RC_OK);
    } catch (const ODM::DbErrorC& error) {
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, FWK::MSG_JOB_INFO_NOT_READ, FWK::DBErrorMsgInfoC(error));
    }
}

// Occupation

bool MeasurementGpsC::IsMeasEngineAttached()
{
    return !FWK::IsTotalStation() || FWK::AskCommand(FWK::CMD_ASK_GNSS_ANTENNA) == 1;
}

bool MeasurementGpsC::checkCompensator(bool tell)
{
    // The flag guards against re-entry, as the check may show a message during which the incline
    // timer fires again. A nested call returns true and leaves the flag for the outer call to
    // clear. Outside tandem use the flag is not touched at all.
    if (!isTandem() || std::exchange(m_bInclineBusy, true))
        return true;
    const auto station = FWK::ChildrenCommandC::OfTotalStation();
    const bool stands = !station || station->CheckCompensator(tell);
    m_bInclineBusy = false;
    return stands;
}

bool MeasurementGpsC::canOccupy()
{
    // The compensator comes first because it reports its own trouble. Both checks run before
    // anything is dropped, so a refusal leaves the present state alone.
    if (!checkCompensator(true))
        return false;
    m_spSurvey->SetOccupyTimeStamp(0);
    if (!IsMeasEngineAttached()) {
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_NO_GNSS_ANTENNA));
        return false;
    }
    return true;
}

std::optional<SDI::GPSTimeC> MeasurementGpsC::timeOfStart() const
{
    // The three outcomes differ: an empty time means start at once, a filled one is the start in
    // GPS time, and nullopt means that the start has passed or could not be converted. With a
    // start at 10:16:00, a call at 10:16:00 still passes and one at 10:16:01 does not.
    if (!isTimed())
        return SDI::GPSTimeC();
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    BSS::TIM::GpsC start(m_spSurvey->GetStartTime().GetTotal(), BSS::TIM::TIMEBASE_LOCAL);
    if (now > start || !UTL_CHECK(start.toTimeBase(BSS::TIM::TIMEBASE_GPS)))
        return std::nullopt;
    return SDI::GPSTimeC(start);
}

std::unique_ptr<OccupationC> MeasurementGpsC::createOccupation() const
{
    const unsigned long modifier = m_spSurvey->GetSurveyModifier();
    // The order decides when several flags are set: reference station, next epoch, instantaneous,
    // and the normal occupation for the rest. Only the normal one takes over the occupation
    // settings.
    if (m_bReference)
        return createReference();
    if (modifier & ModelC::SM_NextEpoch)
        return std::make_unique<TTPOccupationC>();
    if (modifier & ModelC::SM_Instantaneous)
        return std::make_unique<InstantOccupationC>();
    auto occupation = std::make_unique<NormalOccupationC>();
    SettingsOf(*m_spSurvey).initNormalOccupation(*occupation);
    return occupation;
}

/** Null without a point on which the reference station stands. */
std::unique_ptr<OccupationC> MeasurementGpsC::createReference() const
{
    float height = 0;
    bool isSlope = false;
    m_spSurvey->GetStaticAntHeight().GetHeight(height, isSlope);
    auto reference = std::make_unique<RefOccupationC>();
    reference->setRefOutPosition(m_spSurvey->GetPosition(), height, isSlope);
    bool hasPoint = false;
    FWK::TransactionManagerC::Read([&] {
        const ODM::DbTechnicalPointC* const point = m_spSurvey->GetPointRef().Ptr();
        if (!point)
            return;
        const std::string id = point->GetAbstractPoint()->GetPointId().ToNarrow();
        RefCMRExtraInfoT info;
        // snprintf cuts an identifier that is too long for the field and still ends it with a
        // zero.
        std::snprintf(info.shortName, sizeof info.shortName, "%s", id.c_str());
        std::snprintf(info.longName, sizeof info.longName, "%s", id.c_str());
        if (const auto code = FWK::DBCommonFunctionsC::GetCodeDescriptor(m_spSurvey->GetPointRef());
            code.Ptr())
            std::snprintf(info.code, sizeof info.code, "%s", code->GetCodeId().ToNarrow().c_str());
        info.set = true;
        reference->setCMRExtraInfo(info);
        reference->setDbInfo(point->GetUniqueId(), id.c_str());
        // Set last, so leaving the block early without a point leads to null, which begin refuses.
        hasPoint = true;
    });
    return hasPoint ? std::move(reference) : nullptr;
}

bool MeasurementGpsC::StartOccupation()
{
    if (!canOccupy())
        return false;
    const auto time = timeOfStart();
    if (!time) {
        // BecomeReady also proposes the next whole minute, so the expired time does not block the
        // next attempt.
        BecomeReady();
        ShowBox(FWK::MSG_START_TIME_OVER, START_TIME_OVER_TOK);
        return false;
    }
    if (!begin(createOccupation(), *time)) {
        BecomeReady();
        // Points without an occupation time fail simply because no position is there yet, and the
        // user can press again at once: a line is enough. Other failures get a box.
        if (m_spSurvey->GetSurveyModifier() & (ModelC::SM_Instantaneous | ModelC::SM_NextEpoch))
            ShowMsgLine(NO_POSITION_YET_TOK);
        else
            ShowBox(FWK::MSG_OCCUPATION_FAILED, NOT_STARTED_TOK);
        return false;
    }
    tellWhatKeepsIt();
    return true;
}

void MeasurementGpsC::tellWhatKeepsIt()
{
    const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    const CCF::OccupationConfigC settings = SettingsOf(*m_spSurvey);
    // Only one line is shown, so the order is a ranking: an exceeded DOP limit hides the start
    // time, and that hides the hint about raw data.
    if (StatusController()->isDopLimitExceeded())
        ShowMsgLine(DOP_LIMIT_EXCEEDED_TOK);
    else if (isTimed())
        FWK::Tell(
            StringC().Format(StringC(0, OCCUPATION_BEGINS_TOK),
                             GUI::EditTimeCtrlC::Time2String(
                                 BSS::TIM::ModJulC(BSS::TIM::GpsC(m_spSurvey->GetStartTime())).getDays())));
    else if (settings.autoStop && !Engine()->isLoggingRawData() &&
             settings.criterion(configurator->isRtmeInConfigured()) == CCF::STO_OBS_INDICATOR)
        ShowMsgLine(NO_RAW_DATA_TOK);
}

bool MeasurementGpsC::StartOccupation(unsigned long duration, bool autoStop)
{
    const auto* const properties =
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getSensorTypeProperties();
    // In tandem use this occupation is refused when the sensor cannot log raw data. The check
    // precedes canOccupy, so no message appears.
    if (FWK::AskCommand(FWK::CMD_ASK_TANDEM) == 1 && !properties->hasRawDataLogging(0))
        return false;
    if (!canOccupy())
        return false;
    auto occupation = std::make_unique<NormalOccupationC>();
    // The indicator time is set only together with automatic stopping; with a duration of 0 the
    // occupation keeps its own default.
    if (duration > 0 && autoStop)
        occupation->setIndicatorTime(duration);
    occupation->setAutoStop(autoStop);
    // An empty time starts at once, even if the survey modifier asks for a start time.
    const bool begun = begin(std::move(occupation), {});
    if (!begun)
        BecomeReady();
    return begun;
}

bool MeasurementGpsC::begin(std::unique_ptr<OccupationC> occupation, const SDI::GPSTimeC& time)
{
    // The previous occupation is dropped even if the new one then fails. A null occupation is
    // refused like one that the engine does not accept, and time stamp and state change only after
    // a successful start.
    dropOccupation();
    if (!occupation || Engine()->attachOccupation(occupation.get()) != RC_OK)
        return false;
    // An instantaneous occupation ends while it starts: the observer has to be there before.
    m_oDoneObserver.AttachHandle(occupation->getDoneSubject());
    if (occupation->startAt(time) != RC_OK)
        return false;
    m_upOccupation = std::move(occupation);
    m_spSurvey->SetOccupyTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    SetSurveyState(SS_Occupying);
    return true;
}

bool MeasurementGpsC::StopOccupation()
{
    if (!m_upOccupation)
        return false;
    // The gentle stop succeeds when the occupation can end with what it has. Only when it refuses
    // are the cases below needed, ending with a forced stop.
    if (m_upOccupation->stop(false) == RC_OK)
        return true;
    // A timed occupation that refuses to stop has not begun yet, so there is nothing to keep and
    // no question to ask.
    if (isTimed()) {
        giveUp(FWK::MSG_OCCUPATION_NOT_BEGUN, NOT_BEGUN_TOK);
        return false;
    }
    if (!FWK::IsTotalStation()) {
        GUI::MessageDialogC question;
        question.SetMessageTitle(GUI::MessageDialogC::MT_QUESTION, FWK::MSG_STOP_WITHOUT_POSITION);
        question.SetMessageStr(StringC(
            0, StatusController()->isDopLimitExceeded() ? STOP_AT_DOP_LIMIT_TOK : STOP_WITHOUT_RESULT_TOK));
        question.SetResultMask(GUI::MessageDialogC::MR_YES | GUI::MessageDialogC::MR_NO);
        // Published while Execute blocks, so that OnOccupationDone can close the question when the
        // occupation ends by itself. It points to a local object and must be cleared as soon as
        // Execute returns.
        m_poStopQuestion = &question;
        const unsigned long answer = question.Execute();
        m_poStopQuestion = nullptr;
        // The occupation is checked again, as it may have gone while the question stood. Only Yes
        // with a living occupation reaches the forced stop. No returns false; a question closed in
        // another way returns true.
        if (answer != GUI::MessageDialogC::MR_YES || !m_upOccupation)
            return answer != GUI::MessageDialogC::MR_NO;
    }
    return m_upOccupation->stop(true) == RC_OK;
}

bool MeasurementGpsC::AbortOccupation()
{
    if (!m_upOccupation)
        return false;
    // Stopping comes before dropping, which destroys the occupation. The survey state is not
    // changed here, so that is left to the caller.
    const bool stopped = m_upOccupation->stop(true) == RC_OK;
    dropOccupation();
    return stopped;
}

void MeasurementGpsC::OnOccupationDone(unsigned short reason, unsigned long)
{
    // A notice that arrives after the occupation was dropped has nothing left to work on.
    if (!m_upOccupation)
        return;
    m_spSurvey->OnOccupationChanged();
    m_spSurvey->OnTimeChanged();
    m_spSurvey->SetInitOccupation(false);
    if (m_poStopQuestion) {
        ShowMsgLine(OCCUPATION_ENDED_TOK);
        m_poStopQuestion->AbortExecute();
    }
    // Observer and engine let go, but the object is kept: takeResult reads the position from it,
    // and DiscardPoint and finishRefused still examine it later.
    m_oDoneObserver.Detach();
    Engine()->detachOccupation(m_upOccupation.get());
    // A reference station yields no point, so there is no result to take or store.
    if (m_bReference)
        return;
    if (reason != OccupationC::DONE_FINISHED) {
        giveUp(FWK::MSG_OCCUPATION_FAILED, OCCUPATION_BROKEN_OFF_TOK);
        return;
    }
    if (m_spSurvey->GetBeepOnStop() && !(m_spSurvey->GetSurveyModifier() & ModelC::SM_Instantaneous))
        RSC::Beep(RSC::BEEP_DONE);
    // A point that was cut short because the antenna was lost does not store itself: whether it is good
    // enough is the user's choice.
    m_bStoresItself =
        takeResult() && IsMeasEngineAttached() && m_spSurvey->GetSurveyModifier() & ModelC::SM_AutoStore;
    // The first attempt is made right away. If something blocks it, OnTimerTick tries again on
    // each tick.
    storeByItself();
}

void MeasurementGpsC::storeByItself()
{
    // Without an occupation time the user enters what belongs to the point before measuring it.
    const bool isAtOnce = m_spSurvey->GetSurveyModifier() & (ModelC::SM_Instantaneous | ModelC::SM_NextEpoch);
    // An open question blocks every point, and so does IsBeingEntered; an entry in progress blocks
    // only points with an occupation time.
    const bool isFree = !IsAsked() && (isAtOnce || !GUI::IsFillingIn()) && !IsBeingEntered();
    // Points without an occupation time may follow each other each second: then F1 is soon for the next one.
    const long long timeToNotice = isAtOnce ? GUI::TIME_TO_LOOK_UP : 1000;
    if (m_bStoresItself && isFree && Store())
        m_llUnnoticed = UTL::ClockC::Ticks() + timeToNotice;
    // Store clears the flag whatever it returns, so it is still set here only when the attempt was
    // blocked.
    if (m_bStoresItself)
        TellOfOpenEntry(*m_spSurvey);
}

// True for a while after a point stored itself, so a caller can tell a late key press from one
// meant for the next point. A normal point stored at tick 50,000 gives true up to 50,999.
bool MeasurementGpsC::HasJustStoredItself() const { return UTL::ClockC::Ticks() < m_llUnnoticed; }

void MeasurementGpsC::NoteTold() { m_llUnnoticed = UTL::ClockC::Ticks() + GUI::TIME_TO_READ; }

bool MeasurementGpsC::takeResult()
{
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    const bool hasResult = m_oTestData.IsRunning() ? m_oTestData.GetPosition(position, data)
                                                   : m_upOccupation->getPosition(position, data) == RC_OK;
    if (!hasResult) {
        giveUp(FWK::MSG_OCCUPATION_FAILED, NO_RESULT_TOK);
        return false;
    }
    const auto* const known = dynamic_cast<const KnownAmbInitOccupationC*>(m_upOccupation.get());
    // BecomeReady destroys the occupation, so known must not be used after it. The result of a
    // failed initialisation never gets into the model.
    if (known && known->getInitResult() != KnownAmbInitOccupationC::INIT_DONE) {
        BecomeReady();
        OnInitialisationFailed();
        ShowBox(FWK::MSG_INITIALISATION_FAILED, INITIALISATION_FAILED_TOK);
        return false;
    }
    SetSurveyState(SS_Occupied);
    m_spSurvey->SetPosition(position);
    m_spSurvey->SetMeasData(data);
    OnPointWaits(true);
    return true;
}

bool MeasurementGpsC::SaveCanceledPointToMdb() { return Engine()->saveCanceledPointToMdb(RECORDER) == RC_OK; }

// Storing

bool MeasurementGpsC::EndOccupation()
{
    if (GetSurveyState() == SS_Occupying && m_upOccupation && m_upOccupation->stop(false) == RC_OK) {
        // Detached so that OnOccupationDone does not take the same result a second time. That also
        // leaves automatic storing out; the caller decides what happens to the waiting point.
        m_oDoneObserver.Detach();
        takeResult();
    }
    return GetSurveyState() == SS_Occupied;
}

void MeasurementGpsC::DiscardPoint()
{
    // Has to be found out first, since BecomeReady destroys the occupation. Without one the cast
    // gives null and no failed initialisation is reported.
    const bool wasOnKnownPoint = dynamic_cast<const KnownAmbInitOccupationC*>(m_upOccupation.get());
    OnPointWaits(false);
    BecomeReady();
    SaveCanceledPointToMdb();
    if (wasOnKnownPoint)
        OnInitialisationFailed();
}

void MeasurementGpsC::correctHeight()
{
    SDI::GPSMeasDataC data = m_spSurvey->GetMeasData();
    SDI::GPSAntHeightC measured;
    data.GetAntHeight(measured);
    SDI::GPSAntHeightC entered = m_spSurvey->GetStaticAntHeight();
    // The user enters only a height, so the horizontal offset is carried over from the measured
    // antenna data.
    entered.SetHorizontalOffset(measured.GetHorizontalOffset());
    m_spSurvey->SetStaticAntHeight(entered);
    // The entered height becomes the measured one. If storing fails and is tried again, the
    // difference is 0 and the position is not shifted twice.
    data.SetAntHeight(entered);
    m_spSurvey->SetMeasData(data);

    SDI::PositionC position = m_spSurvey->GetPosition();
    SDI::CoordinatePointC place = position.GetCoords();
    // A higher antenna means a lower ground point: measured with 2.000 and entered as 2.050, a
    // height of 100.000 becomes 99.950.
    place.SetOrd3(place.GetOrd3() - (entered.GetVertAntHeight() - measured.GetVertAntHeight()));
    position.SetCoords(place);
    m_spSurvey->SetPosition(position);
}

bool MeasurementGpsC::hasRawData() const
{
    CCF::RawDataLogConfigC settings;
    const bool ofTotalStation = GetHaloUsage() != ModelC::HU_Receiver;
    UTL_CHECK(FWK::GetItem<CCF::TandemRawDataLogConfigC>(settings, ofTotalStation, {}) == RC_OK);
    return settings.loggingMode != 0;
}

bool MeasurementGpsC::Store()
{
    // Whatever the user is asked below is asked once: the point does not try to store itself again.
    m_bStoresItself = false;
    // The steps run from cheap to final: a refusal here leaves the point untouched and waiting.
    // The height is corrected before the quality check and before the results are written, so both
    // see the final values.
    if (!OnStoring())
        return false;
    correctHeight();
    if (!CheckCQLimit(m_spSurvey->GetPosition()))
        return false;
    m_upResults->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    if (!m_upResults->Store()) {
        // The point still waits, so quick codes stay refused: the next one is not for this point.
        FWK::QuickCodeHandlerC::GetQuickCodeStoreSubject()->NotifySync(
            FWK::QuickCodeHandlerC::NC_STORE_BEGINS);
        // A point that was taken back goes to finishRefused, which may give it up. After any other
        // failure it goes on waiting, and the user is told its number.
        if (m_upResults->IsTakenBack())
            return finishRefused();
        FWK::TellMore(StringC().Format(StringC(0, POINT_WAITS_TOK), m_spSurvey->GetPointId()));
        return false;
    }
    OnPointWaits(false);
    if (m_spSurvey->GetBeepOnStore())
        RSC::Beep(RSC::BEEP_DONE);
    // The model is cleared only after the results are stored, because they read from it. OnStored
    // then finds the survey ready for the next point.
    BecomeReady();
    OnStored();
    return true;
}

bool MeasurementGpsC::finishRefused()
{
    // Whoever works by heart goes on as if nothing had been measured, so the point is given up without a
    // question. But a point from before a power cut, or with the raw data of an hour, cannot be measured
    // again: there the user is asked.
    const unsigned long answer = m_upOccupation && !hasRawData()
                                     ? GUI::MessageDialogC::MR_NO
                                     : FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_STORE_POINT));
    // Yes runs the whole of Store again, which may lead back here, but each further round needs
    // another answer. An answer other than Yes or No leaves the point waiting.
    if (answer == GUI::MessageDialogC::MR_YES)
        return Store();
    if (answer == GUI::MessageDialogC::MR_NO) {
        DiscardPoint();
        // Told on the page itself: a quick code in its message line would hide what Tell shows.
        if (GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage())
            page->ShowMsgStr(StringC(0, POINT_GIVEN_UP_TOK));
    }
    return false;
}

bool MeasurementGpsC::CheckCQLimit(const SDI::PositionC& position)
{
    using ControlC = FWK::ConfigGpsQualityControlC;
    const ControlC& control = *ControlC::Instance();
    const int kinds[] = {0, SDI::PositionC::CQ_POSITION, SDI::PositionC::CQ_HEIGHT, SDI::PositionC::CQ_BOTH};
    // The setting serves directly as an index, so it must lie between 0 and 3 and the order of the
    // table must match its values.
    const int kind = kinds[control.GetCQControl()];
    const auto limit = static_cast<float>(control.GetCQMaximum());
    // The limit itself already raises the question: 0.05 against a limit of 0.05 asks, 0.049 does
    // not. Written as a negation, the test lets a NaN quality pass without a question.
    if (control.GetCQControl() == ControlC::CQ_Off || !(position.GetCQ(kind) >= limit))
        return true;
    const FWK::MsgDefC question(FWK::MSG_QUALITY_EXCEEDED, 0, DistanceText(limit),
                                QualityText(position, kind));
    const unsigned long answer = FWK::ShowMessage(question);
    // No discards the point, Back keeps it waiting, and both stop the storing. Any other answer
    // accepts the quality.
    if (answer == GUI::MessageDialogC::MR_NO)
        DiscardPoint();
    return answer != GUI::MessageDialogC::MR_NO && answer != GUI::MessageDialogC::MR_BACK;
}

bool MeasurementGpsC::HandleEndSurvey()
{
    const unsigned long modifier = m_spSurvey->GetSurveyModifier();
    const bool ends = modifier & (ModelC::SM_EndSurvey | ModelC::SM_EndSurveyAndOff);
    // The result says that the user wants the survey to end, even if incomplete reference data
    // keeps it open. CloseSurvey gets true only when SM_EndSurveyAndOff is set without
    // SM_EndSurvey.
    if (ends && CheckCompleteReferenceData())
        CloseSurvey(!(modifier & ModelC::SM_EndSurvey));
    return ends;
}

bool MeasurementGpsC::CheckCompleteReferenceData() { return ReferenceStationC::CheckComplete(); }

ODM::DbApplicationRefC MeasurementGpsC::CreateApplication(const StringC& name, unsigned long domain,
                                                          unsigned long number,
                                                          const SDI::VersionInfoC& version)
{
    FWK::JobHelperC job;
    if (!job.Open(FWK::JobHelperC::JUT_MeasJob))
        return {};
    try {
        FWK::TransactionManagerC transaction;
        transaction.Begin(true, false);
        ODM::DbApplicationRefC application =
            ODM::DbApplicationC::CreateApplication(job.GetDatabase(), name, domain, number);
        application->SetVersion(version);
        application->SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
        // Copied from the creation time rather than read from the clock again, so a new record has
        // two equal times.
        application->SetModificationTime(application->GetCreationTime());
        application->ModifyApplicationInfoFlag(1, 0);
        if (const auto station = FWK::ChildrenCommandC::OfTotalStation())
            application->SetInstrumentInfo(station->GetInstrumentInfoRef());
        transaction.Commit();
        return application;
    } catch (const ODM::DbErrorC& error) {
        ShowMessageBox(MsgInfoC::eMsgTypeWarning, FWK::MSG_SURVEY_RECORD_NOT_STORED,
                       FWK::DBErrorMsgInfoC(error));
        // An empty reference tells the caller that there is no record, just as when the job does
        // not open.
        return {};
    }
}

// Ambiguities

void MeasurementGpsC::InitAmbKinematic() { UTL_CHECK(Engine()->restartKinematicAmbInit() == RC_OK); }

void MeasurementGpsC::InitAmbStatic() { beginInitialisation(std::make_unique<StaticAmbInitOccupationC>()); }

void MeasurementGpsC::InitAmbKnownPnt(const SDI::PositionC& position, unsigned long pointUniqueId)
{
    float height = 0;
    bool isSlope = false;
    m_spSurvey->GetStaticAntHeight().GetHeight(height, isSlope);
    auto occupation = std::make_unique<KnownAmbInitOccupationC>();
    occupation->setKnownPosition(position, height, isSlope, m_spSurvey->GetPointId().ToNarrow().c_str(),
                                 pointUniqueId);
    beginInitialisation(std::move(occupation));
}

void MeasurementGpsC::beginInitialisation(std::unique_ptr<OccupationC> occupation)
{
    // begin would drop the present occupation, and with it a point that is still being measured or
    // waits to be stored. That is why only the ready state is accepted.
    if (GetSurveyState() != SS_Ready) {
        ShowMsgLine(STORE_POINT_FIRST_TOK);
        return;
    }
    const bool begun = begin(std::move(occupation), {});
    // Marks the running occupation as an initialisation; OnOccupationDone takes the mark away
    // again.
    m_spSurvey->SetInitOccupation(begun);
    if (!begun)
        ShowBox(FWK::MSG_OCCUPATION_FAILED, NOT_STARTED_TOK);
}

// What the receiver tells

void MeasurementGpsC::ShowMsgLine(unsigned short token) { FWK::Tell(token); }

void MeasurementGpsC::OnMeasDataUpdate(unsigned short, unsigned long)
{
    // With the first position the question whether to stop without one closes, and the occupation ends. One
    // that stops by itself goes on: its user may only have pressed twice.
    if (m_poStopQuestion && m_upOccupation && !(m_spSurvey->GetSurveyModifier() & ModelC::SM_AutoStop))
        m_upOccupation->stop(false);
    // The position of the occupation waits in the model to be stored: no other one may replace it.
    if (GetSurveyState() == SS_Occupied)
        return;
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    if (m_oTestData.IsRunning()) {
        m_oTestData.GetPosition(position, data);
    } else if (StatusController()->getPosition(StatusController()->getPositionHandleLast(0), &position,
                                               &data) == RC_OK) {
        // Time plus occupation time is the moment of the newest epoch. Data that comes faster than
        // the sample period is dropped here, before it reaches the model.
        if (!m_oSamples.isNextSample((data.GetTime() + data.GetOccupationTime()).GetTotal()))
            return;
        showOccupation(data);
        // Has to follow showOccupation, which replaces the receiver's epoch count with that of the
        // occupation in progress.
        m_spSurvey->SetStaticEpochs(data.GetStaticEpochs());
        m_spSurvey->SetLatency(data.GetLatency());
    } else {
        // Without a position an empty one goes into the model, so no old coordinates stay on view.
        // The epoch time is still passed on to keep the occupation time running.
        SDI::GPSTimeC last, epoch;
        StatusController()->getPositionTiming(last, epoch);
        data.SetTime(epoch);
        showOccupation(data);
    }
    m_spSurvey->SetPosition(position);
    m_spSurvey->SetMeasData(data);
}

/** How long the point has been occupied so far, even while no satellites are seen, and with how many
 * positions. */
void MeasurementGpsC::showOccupation(SDI::GPSMeasDataC& data) const
{
    SDI::PositionC position;
    SDI::GPSMeasDataC collected;
    if (!m_upOccupation)
        return;
    // The occupation may still wait for its start time: then it has no positions.
    data.SetStaticEpochs(0);
    if (m_upOccupation->getPosition(position, collected) == RC_OK) {
        data.SetStaticEpochs(collected.GetStaticEpochs());
        // Taken before SetTime overwrites the start on which it is based. If the newest epoch is
        // at 100 s and the occupation began at 40 s, the data then reads start 40 s, duration 60
        // s.
        const SDI::GPSTimeC now = data.GetTime() + data.GetOccupationTime();
        data.SetTime(collected.GetTime());
        data.SetOccupationTime(now - collected.GetTime());
    }
}

SDI::PositionC MeasurementGpsC::GetMeanSoFar() const
{
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    const bool isMeasuring = GetSurveyState() == SS_Occupying && m_upOccupation && !m_oTestData.IsRunning();
    // Outside a running occupation, during a replay or before the first position, the result is a
    // default position, so callers have to check what they get.
    return isMeasuring && m_upOccupation->getPosition(position, data) == RC_OK ? position : SDI::PositionC();
}

void MeasurementGpsC::OnTimerTick(unsigned short, unsigned long)
{
    // While occupying, the views of time and occupation are refreshed even if the receiver sends
    // nothing.
    if (GetSurveyState() == SS_Occupying) {
        m_spSurvey->OnTimeChanged();
        m_spSurvey->OnOccupationChanged();
    }
    storeByItself();
}

void MeasurementGpsC::OnConfigChanged(unsigned short code, unsigned long item)
{
    if (code != 0 || !m_spSurvey)
        return;
    const bool isNewSet = item == CCF::NEW_CONFIG_SET;
    if (isNewSet || item == CCF::OccupationConfigC::EVENT || item == CCF::TandemOccupationConfigC::EVENT) {
        m_spSurvey->LoadSurveyModifierFromConfig();
        // Only a survey that is ready gets a new proposal; the start time of an occupation already
        // begun must not move.
        if (GetSurveyState() == SS_Ready)
            proposeStartTime();
    }
    if (isNewSet || item == CCF::AntennaConfigC::EVENT)
        readAntennaHeights();
    m_spSurvey->OnTimeChanged();
}

void MeasurementGpsC::OnPositionType(unsigned short code, unsigned long)
{
    constexpr unsigned short HAS_POSITION = 3;
    // Only a change is passed on, so repeated notices of the same kind do not reach
    // OnPosStateChanged.
    if (const bool hasPosition = code == HAS_POSITION; hasPosition != m_bHasPosition) {
        m_bHasPosition = hasPosition;
        OnPosStateChanged(hasPosition);
    }
}

void MeasurementGpsC::OnDopLimit(unsigned short, unsigned long)
{
    if (StatusController()->isDopLimitExceeded())
        ShowMsgLine(DOP_LIMIT_EXCEEDED_TOK);
}

void MeasurementGpsC::OnHaloDetectionChanged(unsigned short code, unsigned long data)
{
    constexpr unsigned GNSS_ANTENNA = 8;
    // The device stands in the high byte of the code and its state in the low byte of the data:
    // code 0x0803 gives 8, and data 0x0100 has a low byte of 0, so the antenna counts as lost.
    const bool isLost = code >> 8 == GNSS_ANTENNA && (data & 0xFF) == 0;
    if (isLost && FWK::IsTotalStation() && GetSurveyState() == SS_Occupying) {
        // Without this the receiver breaks the occupation off while the message stands, and what was measured
        // is lost.
        UTL_CHECK(m_upOccupation && m_upOccupation->stop(true) == RC_OK);
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_NO_GNSS_ANTENNA));
    }
}

}  // namespace GPM
