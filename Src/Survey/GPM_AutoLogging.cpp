/*
 * Stores points by itself during a GPS survey, in one of two ways. Either the recorder in the
 * receiver logs, and a timer fetches its count and shows the next free id, or each position is
 * checked here for height, quality, occupation and interval, and then stored through Store.
 * m_bRecorderLogs says which way is running. Positions may also come from the test data instead of
 * the receiver. Poor quality is remembered until a point is good enough again, which drives the
 * message and the beeps.
 */
#include "Survey/GPM_AutoLogging.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CSC_Status.h"
#include "CSC_Survey.h"
#include "GUI_Desktop.h"
#include "RSC_Beep.h"
#include "Tokens/Survey.h"
#include "UTL_Log.h"

namespace GPM {

using ConfigT = FWK::AutoPntsConfigModelC;

namespace {

constexpr int RECORDER = CSC::SVY::MDB_RECORDER_CONFIG;
// 200 ms, converted to timer ticks.
constexpr unsigned long TIMER_TICKS = 200 / GUI::lMS_PER_TICK;
constexpr unsigned long BEEP_PERIOD = 450;
/** One point a second is the most. */
constexpr unsigned long SHORTEST_INTERVAL = 1000;

CSC::SVY::SurveyControllerC* Recorder()
{
    return CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController();
}

using FWK::Tell;

/** Points that store themselves have an id, a code and notes of their own. */
SurveyModelC* NewPoints()
{
    // The new model takes its starting values from a fresh set, not from the running survey. The
    // set itself is released when this function ends.
    const UTL::RefPtrC<FWK::SurveyModelC> values(new FWK::SurveyModelC);
    return new SurveyModelC(values.get());
}

}  // namespace

GpsAutoLogEngineC::GpsAutoLogEngineC(ConfigT* settings, AutoLogSurveyI* survey)
    : AutoLogEngineC(settings, NewPoints()), m_oSurvey(*survey), m_oNotes(&points())
{
    m_oPointBeeps.setRate(BEEP_PERIOD);
    // Half as often as the beeps for stored points: every 900 ms instead of 450.
    m_oQualityBeeps.setRate(2 * BEEP_PERIOD);
    m_oObservers.Attach(m_oTimer.GetSubject(), this, &GpsAutoLogEngineC::OnTimer);
    m_oObservers.Attach(m_oTestData.GetSubject(), this, &GpsAutoLogEngineC::OnTestData);
    m_oObservers.Attach(Recorder()->getSubjectAutoLoggingBeep(RECORDER), this,
                        &GpsAutoLogEngineC::OnRecorderEvent);
    points().SetRunningPtIdPrompt(AUTO_POINT_ID_LINE_TOK);
    m_upIdGenerator = std::make_unique<FWK::IdGeneratorC>(CPI::ID_TEMPLATE_AUTO_POINTS, &points());
    m_upIdGenerator->GenerateFirstPointId();
    // Run once as if the kind of storing had just changed, so the base class sets itself up for
    // the present kind. The class is named so that its handler runs, not the override below.
    AutoLogEngineC::OnConfigChanged(ConfigT::NC_ON_AUTO_LOG_STORE_KIND_CHANGED, 0);
}

GpsAutoLogEngineC::~GpsAutoLogEngineC()
{
    // Stopped here, while the timer and the id generator, which stopping uses, still exist.
    if (IsRunning())
        GpsAutoLogEngineC::Stop(false);
}

// Start and stop

bool GpsAutoLogEngineC::Start(bool resume)
{
    const bool started = m_spSettings->GetAutoLogStoreKind() == ConfigT::SK_Receiver
                             ? startRecorder()
                             : AutoLogEngineC::Start(resume);
    if (started) {
        m_bQualityExceeded = false;
        // Test data replace only positions that are handled here; the recorder works with its own.
        if (!m_bRecorderLogs && FWK::TestDataEngineC::IsEnabled()) {
            m_oTestData.Start();
        } else if (!m_bRecorderLogs && !m_spSettings->IsAutoStartEnabled() &&
                   FWK::StatusController()->getStaticFlag()) {
            // No points are logged during an occupation, which may have begun by itself.
            Tell(AUTO_POINTS_FOLLOW_TOK);
        }
        // Needed in both ways of logging: it polls the recorder, and it repeats the beeps for poor
        // quality.
        m_oTimer.SetTimer(TIMER_TICKS, TIMER_TICKS);
    }
    return started;
}

void GpsAutoLogEngineC::Stop(bool keepOffsets)
{
    // The sources of new events are shut off first, so that none comes in while the logging is
    // being ended.
    m_oTimer.KillTimer();
    m_oTestData.Stop();
    // Goes by what is running, not by the setting: when the kind of storing changes, the setting
    // may already name the other way.
    m_bRecorderLogs ? stopRecorder() : AutoLogEngineC::Stop(keepOffsets);
}

void GpsAutoLogEngineC::OnConfigChanged(unsigned short change, unsigned long data)
{
    // Logging of the old kind ends before the base class deals with the new one.
    if (change == ConfigT::NC_ON_AUTO_LOG_STORE_KIND_CHANGED && IsRunning())
        Stop(false);
    AutoLogEngineC::OnConfigChanged(change, data);
}

void GpsAutoLogEngineC::StoreNextPosition()
{
    if (m_bRecorderLogs)
        UTL_CHECK(Recorder()->SetNextManualAutoPoint(RECORDER, true) == RC_OK);
    else
        AutoLogEngineC::StoreNextPosition();
}

// The recorder of the receiver

bool GpsAutoLogEngineC::startRecorder()
{
    if (!canStart())
        return false;
    // Nothing in the model has changed up to here, so a refusal by the recorder leaves nothing to
    // undo.
    if (Recorder()->startAutoLogging(RECORDER) != RC_OK) {
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_NOT_NOW));
        return false;
    }
    points().SetAutoStoredPointsCount(0);
    // Hides the auto points for as long as the recorder logs; stopRecorder swaps the two arguments
    // to lift this again.
    points().ModifyAccessRestriction(0, SurveyModelC::AR_AutoPointsHidden);
    points().SetPointIdAccessMode(true);
    m_upIdGenerator->UpdateDataFromModel();
    m_bRecorderLogs = true;
    m_spModel->SetAutoLogRunning(true);
    tellStarted();
    return true;
}

void GpsAutoLogEngineC::stopRecorder()
{
    UTL_CHECK(Recorder()->stopAutoLogging(RECORDER) == RC_OK);
    // The count is fetched a last time, as points may have been stored since the last tick of the
    // timer.
    showRecorderState();
    m_bRecorderLogs = false;
    points().SetPointIdAccessMode(false);
    points().ModifyAccessRestriction(SurveyModelC::AR_AutoPointsHidden, 0);
    m_spModel->SetAutoLogRunning(false);
    GetIconSubject()->Notify(NC_LOG_STOPPED);
}

void GpsAutoLogEngineC::showRecorderState()
{
    unsigned long count = 0;
    if (UTL_CHECK(Recorder()->getAutoLoggingStatus(RECORDER, count) == RC_OK))
        points().SetAutoStoredPointsCount(count);
    // The recorder counts the ids up without knowing which of them the job has: the next free one is shown.
    StringC id;
    // The model is updated only if the id really differs, since this runs at every tick. Ids made
    // from time and date have no next free one to show and are left out.
    if (!m_upIdGenerator->IsTimeAndDateActive() && m_upIdGenerator->GetCurrentPtID(id, nullptr) &&
        id != points().GetPointId())
        m_upIdGenerator->UpdateModel();
}

void GpsAutoLogEngineC::OnRecorderEvent(unsigned short event, unsigned long)
{
    constexpr unsigned short QUALITY_EXCEEDED = 0, POINT_STORED = 1, NO_POINT = 2, NOT_WRITTEN = 3, NO_ID = 4;
    // The recorder's events are followed only if this engine started it.
    if (!m_bRecorderLogs)
        return;
    if (event == QUALITY_EXCEEDED) {
        onQualityExceeded();
    } else if (event == POINT_STORED) {
        m_bQualityExceeded = false;
        showRecorderState();
        if (m_spSettings->GetBeepBehaviour() == ConfigT::BB_PointStored)
            beep(m_oPointBeeps);
    } else if (event == NO_POINT) {
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_NO_POSITION));
    } else if (event == NOT_WRITTEN) {
        // Logging ends before the message is shown, so it does not go on while the user reads. The
        // same holds for a missing id, whereas a missing position lets the recorder continue.
        Stop(false);
        FWK::TellDeviceNotUsable(FWK::AppSystemInfoC::Instance()->GetMeasJobDevice());
    } else if (event == NO_ID) {
        Stop(false);
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_NO_NEXT_ID));
    }
}

// Quality

bool GpsAutoLogEngineC::isGoodEnough(const SDI::PositionC& position) const
{
    // Without monitoring every position will do. The limit itself still passes: 0.05 is accepted
    // at a limit of 0.05.
    return !settings().monitorCQ || position.GetCQ(SDI::PositionC::CQ_BOTH) <= settings().cqLimit;
}

void GpsAutoLogEngineC::onQualityExceeded()
{
    // Stays set until a point is good enough, so that OnTimer can keep beeping between the
    // positions.
    m_bQualityExceeded = true;
    Tell(AUTO_QUALITY_TOK);
    // When points are logged by another condition than time, the timer beeps.
    if (m_spSettings->GetBeepBehaviour() == ConfigT::BB_QualityExceeded &&
        settings().condition == ConfigT::ALC_Time)
        beep(m_oPointBeeps);
}

void GpsAutoLogEngineC::beep(BSS::TIM::RateC& rate) const
{
    // The rate lets a beep through only once per period, however often this is called.
    if (rate.isNextSample(BSS::TIM::SysTimeC::getSysTime()))
        RSC::Beep(RSC::BEEP_AUTO_POINT);
}

void GpsAutoLogEngineC::OnTimer(unsigned short, unsigned long)
{
    // Logging by time beeps in onQualityExceeded, at each refused position. With other conditions
    // such positions may be far apart, so the timer keeps the signal going.
    if (m_bQualityExceeded && m_spSettings->GetBeepBehaviour() == ConfigT::BB_QualityExceeded &&
        settings().condition != ConfigT::ALC_Time)
        beep(m_oQualityBeeps);
    if (m_bRecorderLogs)
        showRecorderState();
}

// Positions

BSS::TSK::SubjectC* GpsAutoLogEngineC::GetMeasEventSubject() const
{
    return FWK::StatusController()->getUserPositionSubject();
}

bool GpsAutoLogEngineC::read(unsigned short handle, SDI::PositionC& position, SDI::GPSMeasDataC& data) const
{
    // While test data are replayed, the handle has no meaning and is ignored.
    return m_oTestData.IsRunning() ? m_oTestData.GetPosition(position, data)
                                   : FWK::StatusController()->getPosition(handle, &position, &data) == RC_OK;
}

bool GpsAutoLogEngineC::GetPosition(unsigned short handle, SDI::PositionC& position) const
{
    SDI::GPSMeasDataC data;
    return read(handle, position, data);
}

SDI::GPSMeasDataC GpsAutoLogEngineC::measData(unsigned short handle) const
{
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    // The result is not looked at: if nothing could be read, the data are returned as they were
    // initialised.
    read(handle, position, data);
    return data;
}

unsigned long GpsAutoLogEngineC::GetMeasTime(unsigned short handle) const
{
    return measData(handle).GetTime().GetMilliseconds();
}

void GpsAutoLogEngineC::OnMeasEvent(unsigned short handle, unsigned long error)
{
    // The receiver may go on reporting during a replay; its positions must not mix with the test
    // data.
    if (m_oTestData.IsRunning())
        return;
    if (!error && handle != CSC::CommonStatusControllerC::NO_POSITION) {
        takePosition(handle);
        return;
    }
    m_bMissedPosition = true;
    Tell(AUTO_NO_POSITION_TOK);
    // Clears the user's request while testing it, so the message comes once and no later position
    // is stored for it.
    if (std::exchange(m_bStoreNext, false))
        FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_NO_POSITION));
}

void GpsAutoLogEngineC::takePosition(unsigned short handle)
{
    constexpr int WITH_HEIGHT = 3;
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    if (!read(handle, position, data))
        return;
    // A position without height is never logged; it counts as missed.
    if (position.GetNumOfDimensions() != WITH_HEIGHT) {
        m_bMissedPosition = true;
        // The user asked for a point at this place, not where the height comes back.
        if (std::exchange(m_bStoreNext, false))
            Tell(NO_HEIGHT_NOT_STORED_TOK);
        return;
    }
    // Nothing is logged during an occupation, and the user may be elsewhere when it has ended.
    if (data.IsStatic() && std::exchange(m_bStoreNext, false))
        Tell(STOP_FIRST_TOK);
    // Three conditions apply: full quality, no occupation, and at least a second since the last
    // point. 999 ms are too few, 1000 ms will do. With no earlier point, value_or supplies the
    // limit itself, so the first one passes.
    if (position.GetQuality().GetStatus() == SDI::CoordinateQualityC::QUALITY_FULL && !data.IsStatic() &&
        timeSinceLast(handle).value_or(SHORTEST_INTERVAL) >= SHORTEST_INTERVAL)
        OnNewMeasurement(handle);
}

GpsAutoLogEngineC::StoreResultT GpsAutoLogEngineC::Store(unsigned short handle,
                                                         const SDI::PositionC& position)
{
    // Tested before an id is generated, so a refused position uses none up.
    if (!isGoodEnough(position)) {
        onQualityExceeded();
        return SR_Refused;
    }
    m_bQualityExceeded = false;
    const SDI::GPSMeasDataC data = measData(handle);
    points().SetMeasData(data);
    points().SetPosition(position);
    // The end of the measurement, which the generator gets for the id; the time stamp below is
    // taken from its beginning.
    const SDI::GPSTimeC time = data.GetTime() + data.GetOccupationTime();
    if (!m_upIdGenerator->GenerateNextPointIdBeforeStore(&time)) {
        points().FocusPointId();
        return SR_Failed;
    }
    BSS::TIM::ModJulC stamp = BSS::TIM::GpsC(data.GetTime());
    // Points carry their stamp in local time, so the GPS time is converted before it is set.
    UTL_CHECK(stamp.toTimeBase(BSS::TIM::TIMEBASE_LOCAL));
    const auto owned = m_oSurvey.CreateAutoPointResults();
    MeasResultsC& results = *owned;
    results.SetModel(&points());
    results.SetApplicationSource(SDI::PositionC::SOURCE_GNSS_AUTO_POINT);
    // An auto point stands for itself and is never averaged with others.
    results.ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0);
    results.SetApplication(GetApplication());
    results.SetTimeStamp(stamp.getDays());
    results.EnableUnknownBsPointCheck(false);
    // Returns before the generator moves on, so a point that could not be stored does not advance
    // the id.
    if (!results.Store())
        return SR_Failed;
    if (m_spSettings->GetBeepBehaviour() == ConfigT::BB_PointStored)
        beep(m_oPointBeeps);
    // The point is in the job by now and is added whatever happens next. SR_Failed below then
    // concerns the id of the following point, not this one.
    const StoreResultT result = AddStoredPoint(results.GetTechPointRef());
    if (!m_upIdGenerator->GenerateNextPointIdAfterStore()) {
        points().FocusPointId();
        return SR_Failed;
    }
    return result;
}

}  // namespace GPM
