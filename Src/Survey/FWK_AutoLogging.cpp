/*
 * Turns the running stream of measurements into automatically stored points. Start attaches the
 * engine to the sensor's measurement subject and Stop detaches it; in between, OnNewMeasurement
 * judges each position against the last logged one, by time, distance, height or standing still,
 * and passes what is due to Store. AddStoredPoint counts a stored point and hands it to both
 * offsets. A counter shared by all models keeps a second engine from starting while one runs, and
 * changes of the settings reach a running engine through its own observer.
 */
#include "Survey/FWK_AutoLogging.h"

#include "GoingOn.h"

#include "Coding/FWK_CodeToStore.h"
#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_System.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_LineworkHelper.h"
#include "Survey/FWK_AutoLogOffsetPanel.h"

#include "CPI_Sensor.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "MAT.h"
#include "ODM/Transaction.h"
#include "Tokens/Survey.h"
#include "Tokens/common.h"

namespace FWK {

using ConfigT = AutoPntsConfigModelC;

// The model

static int s_iRunning = 0;

// Calling it twice with the same value changes nothing, so the shared counter goes up and down
// once for each real start and stop. The counter moves before the notification, so an observer
// that asks IsAnyRunning gets the new state.
void AutoLogModelC::SetAutoLogRunning(bool running)
{
    if (std::exchange(m_bRunning, running) == running)
        return;
    s_iRunning += running ? 1 : -1;
    m_oSubject.Notify(running ? NC_ON_AUTO_LOG_STARTED : NC_ON_AUTO_LOG_STOPPED);
}

bool AutoLogModelC::IsAnyRunning() { return s_iRunning > 0; }

void AutoLogModelC::SetOffsetConfMode(bool enabled)
{
    if (std::exchange(m_bOffsets, enabled) != enabled)
        m_oSubject.Notify(enabled ? NC_ON_OFFSET_CONF_ENABLED : NC_ON_OFFSET_CONF_DISABLED);
}

// Start and stop

AutoLogEngineC::AutoLogEngineC(AutoPntsConfigModelC* settings, SurveyModelC* points)
    : m_spSettings(settings),
      m_spModel(new AutoLogModelC(points)), m_aOffsets{AutoLogOffsetC(AutoLogOffsetModelC::OT_First),
                                                       AutoLogOffsetC(AutoLogOffsetModelC::OT_Second)},
      m_oMeasObserver(this, &AutoLogEngineC::OnMeasEvent),
      m_oConfigObserver(this, &AutoLogEngineC::OnConfigChanged)
{
    // Stays attached while logging is stopped, since a change of the store kind alters the access
    // to codes and notes even then.
    m_oConfigObserver.Attach(settings->GetSubject());
}

AutoLogEngineC::~AutoLogEngineC() = default;

OBS::SubjectC* AutoLogEngineC::GetIconSubject()
{
    // One subject serves all engines and is built at the first call, so an observer of the icon
    // need not know which engine is running.
    static OBS::SubjectC s_subject;
    return &s_subject;
}

bool AutoLogEngineC::canStart() const
{
    // The engine's own state is asked first: past this check a running model must belong to
    // another engine, and only that case deserves the message below.
    if (IsRunning())
        return false;
    if (AutoLogModelC::IsAnyRunning()) {
        Tell(AUTO_POINTS_ELSEWHERE_TOK);
        return false;
    }
    return HasPointId(points());
}

bool AutoLogEngineC::Start(bool resume)
{
    if (!canStart())
        return false;
    // Resuming keeps the count, the last point and the gaps, so the next distance or interval is
    // measured from the point logged before the break. A fresh start empties m_oLast, which makes
    // judge store the first due position without comparing it.
    if (!resume) {
        points().SetAutoStoredPointsCount(0);
        m_oLast.reset();
        m_bStoreNext = false;
        m_oStanding.reset();
        m_bMissedPosition = false;
        m_oGaps = {};
        std::ranges::for_each(m_aOffsets, &AutoLogOffsetC::Reset);
    }
    // Code and notes stay as they are while points are logged.
    points().ModifyAccessRestriction(SurveyModelC::AR_CodesNoFocus | SurveyModelC::AR_AnnotationsNoFocus,
                                     SurveyModelC::AR_AutoPointsHidden);
    m_oMeasObserver.AttachHandle(GetMeasEventSubject());
    m_spModel->SetAutoLogRunning(true);
    tellStarted();
    return true;
}

void AutoLogEngineC::Stop(bool keepOffsets)
{
    if (!IsRunning())
        return;
    // Detached first, so that no further measurement arrives while the states below are being
    // changed.
    m_oMeasObserver.Detach();
    m_spModel->SetAutoLogRunning(false);
    // The first argument sets flags and the second clears them: this is the exact reverse of the
    // call in Start.
    points().ModifyAccessRestriction(SurveyModelC::AR_AutoPointsHidden,
                                     SurveyModelC::AR_CodesNoFocus | SurveyModelC::AR_AnnotationsNoFocus);
    // Kept offsets are not finalized, and Start(true) does not reset them. Together the two calls
    // interrupt logging without ending the offsets.
    if (!keepOffsets)
        std::ranges::for_each(m_aOffsets, &AutoLogOffsetC::Finalize);
    GetIconSubject()->Notify(NC_LOG_STOPPED);
}

void AutoLogEngineC::tellStarted() const
{
    // Also called when the condition changes during logging, so the icon follows without a stop.
    // Distance, height, both together and logging on request share the last notification.
    const auto condition = m_spSettings->GetAutoLogCondition();
    GetIconSubject()->Notify(condition == ConfigT::ALC_Time        ? NC_LOG_BY_TIME_STARTED
                             : condition == ConfigT::ALC_StopAndGo ? NC_LOG_BY_STOP_AND_GO_STARTED
                                                                   : NC_LOG_BY_DIST_OR_HEIGHT_STARTED);
}

void AutoLogEngineC::OnConfigChanged(unsigned short change, unsigned long)
{
    if (change == ConfigT::NC_ON_AUTO_LOG_CONDITION_CHANGED && IsRunning()) {
        tellStarted();
    } else if (change == ConfigT::NC_ON_AUTO_LOG_STORE_KIND_CHANGED) {
        // The receiver stores neither codes nor notes.
        constexpr unsigned long DISABLED =
            SurveyModelC::AR_CodesDisabled | SurveyModelC::AR_AnnotationsDisabled;
        constexpr unsigned long NO_FOCUS =
            SurveyModelC::AR_CodesNoFocus | SurveyModelC::AR_AnnotationsNoFocus;
        const bool byReceiver = m_spSettings->GetAutoLogStoreKind() == ConfigT::SK_Receiver;
        // Three cases: with the receiver as store, codes and notes are disabled; with the job as
        // store they merely lose the focus while logging runs; when it does not run, both kinds of
        // restriction are lifted. Each case also clears the flags it does not set, so none is left
        // over from the former store kind.
        points().ModifyAccessRestriction(byReceiver    ? DISABLED
                                         : IsRunning() ? NO_FOCUS
                                                       : 0,
                                         byReceiver    ? NO_FOCUS
                                         : IsRunning() ? DISABLED
                                                       : DISABLED | NO_FOCUS);
        m_spModel->SetOffsetConfMode(!byReceiver);
    }
}

// Measurements

BSS::TSK::SubjectC* AutoLogEngineC::GetMeasEventSubject() const { return CPI::Sensor()->GetMeasSubject(); }

bool AutoLogEngineC::GetPosition(unsigned short measurement, SDI::PositionC& position) const
{
    return CPI::Sensor()->GetPosition(measurement, position);
}

namespace {

/** Whoever has gone to another path before he began again learns that its points join the former line. */
void TellIfGoesOn(const ODM::DbTechnicalPointRefC& first)
{
    StringC line;
    // They would join the user's line again, whatever has been chosen in between.
    bool isUsers = false;
    // The name is copied out during the read and told only afterwards, so the message does not
    // hold up the read. An empty name means that there is nothing to tell.
    TransactionManagerC::Read(
        [&] {
            const auto& manager = *LinesAreasManagerC::Instance();
            const auto open = manager.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
            isUsers = open == manager.GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
            const auto mark = MarkOf(first);
            // The point has to be the last one of the open line already, and its mark must not
            // begin a new line or area; otherwise nothing was continued.
            if (!open.IsNull() && mark != LWF_BeginLine && mark != LWF_BeginArea &&
                LinesAreasManagerC::GetLastPoint(open, MeasJob()) == first)
                line = open->GetFeatureId();
        },
        false);
    if (!line.IsEmpty())
        TellMore(StringC().Format(StringC(0, isUsers ? STILL_JOINS_USERS_TOK : STILL_JOINS_TOK), line));
}

/** Where logging begins by itself, nobody is asked whether offset points go on. */
void TellIfMissesOffsets()
{
    constexpr int LETTERS_IN_LINE = 84;
    if (MissedOffsets(MeasJob()).empty())
        return;
    const StringC text(0, NO_OFFSET_POINTS_TOK), told = GUI::DesktopC::Instance()->GetMessageText();
    // Adds to the text already shown instead of replacing it, if both fit. With 40 and 43 letters
    // the sum is 83, and the space makes 84, a full line; with 40 and 44 the new text stands
    // alone.
    const bool isAlone = told.IsEmpty() || told.GetLength() + text.GetLength() >= LETTERS_IN_LINE;
    Tell(isAlone ? text : told + L" " + text);
}

}  // namespace

AutoLogEngineC::StoreResultT AutoLogEngineC::AddStoredPoint(const ODM::DbTechnicalPointRefC& point)
{
    // Asked before the count goes up, so these hints come with the first point after a fresh start
    // and not again after a resume that follows stored points.
    if (points().GetAutoStoredPointsCount() == 0) {
        TellIfGoesOn(point);
        if (m_spSettings->IsAutoStartEnabled())
            TellIfMissesOffsets();
    }
    points().SetAutoStoredPointsCount(points().GetAutoStoredPointsCount() + 1);
    bool stored = true;
    // The call stands left of && on purpose: the second offset gets the point even if the first
    // one failed.
    for (AutoLogOffsetC& offset : m_aOffsets)
        stored = offset.AddMeasPoint(point) && stored;
    return stored ? SR_Stored : SR_Failed;
}

std::optional<unsigned long> AutoLogEngineC::timeSinceLast(unsigned short measurement) const
{
    const unsigned long time = GetMeasTime(measurement);
    // Gives nothing if no point was logged yet or if the time has begun anew; the unsigned
    // difference would otherwise wrap to a huge value.
    return m_oLast && time >= m_oLast->time ? std::optional(time - m_oLast->time) : std::nullopt;
}

/** True while somebody else writes into the job, or asks the user about it. */
bool AutoLogEngineC::isBusy()
{
    const auto* const transaction = ODM::DbTransactionC::Current();
    return (transaction && transaction->Is_active()) || IsCodeQuestionOpen() ||
           LineworkHelperC::LineworkAutoLogLockC::IsLocked();
}

void AutoLogEngineC::OnNewMeasurement(unsigned short measurement)
{
    // Only an open code question is worth a message. An active transaction or the lock makes
    // isBusy skip the measurement silently.
    if (IsCodeQuestionOpen())
        Tell(AUTO_POINTS_WAIT_TOK);
    if (isBusy())
        return;
    // Measurements go on coming while a message box says why this one was not stored: the lock skips them.
    const LineworkHelperC::LineworkAutoLogLockC lock;
    if (SubSystemC::Instance()->GetBatteryIsExtremlyLow()) {
        Stop(false);
        // A short message would be over before the warning above it is read.
        TellMore(StringC(0, AUTO_POINTS_STOPPED_TOK));
        return;
    }
    SDI::PositionC position;
    if (!GetPosition(measurement, position))
        return;
    // Taken back only once there is a position, so a request outlasts measurements without one. A
    // requested point skips judge altogether.
    const bool isRequested = std::exchange(m_bStoreNext, false);
    const unsigned long time = GetMeasTime(measurement);
    const VerdictT verdict = isRequested ? V_Store : judge(position, time);
    if (verdict == V_Skip)
        return;
    // V_Failed is treated like a failed store: both end logging.
    const StoreResultT result = verdict == V_Store ? Store(measurement, position) : SR_Failed;
    if (result == SR_Failed) {
        // A failure ends logging, while a refusal only notes that a position was missed and leaves
        // m_oLast alone, so the next measurement is judged against the same point. A requested
        // point does not become m_oLast either: the automatic rhythm goes on as if it had not been
        // stored.
        Stop(false);
    } else if (result == SR_Refused) {
        m_bMissedPosition = true;
    } else if (!isRequested) {
        // Must come before m_oLast is overwritten, because the gap is measured from the former
        // point.
        countGap({position, time});
        m_oLast = LoggedT{position, time};
        m_oStanding.reset();
    }
}

AutoLogEngineC::VerdictT AutoLogEngineC::judge(const SDI::PositionC& position, unsigned long time)
{
    const auto condition = m_spSettings->GetAutoLogCondition();
    // With an interval of 5000, a GNSS time of 12000 is not due (remainder 2000), but 15000 is.
    // Even the first point waits for such a multiple when logging by time. An interval of 0 is
    // sorted out before the division.
    const unsigned long interval = settings().time;
    // The receiver measures at whole multiples of its rate.
    const bool isDue = !IsGnss() || interval == 0 || time % interval == 0;
    if (condition == ConfigT::ALC_Time && !isDue)
        return V_Skip;
    // Holds for every condition, so even logging on request stores its first position unasked.
    if (!m_oLast)
        return V_Store;
    switch (condition) {
    case ConfigT::ALC_Time:
        // A time before the last one means that the count began anew; the point is stored rather
        // than compared through a wrapped difference.
        return time < m_oLast->time || time - m_oLast->time >= interval ? V_Store : V_Skip;
    case ConfigT::ALC_StopAndGo:
        return judgeStanding(position, time);
    case ConfigT::ALC_OnRequest:
        return V_Skip;
    default:
        return judgeDistance(position);
    }
}

namespace {

struct WayT {
    double slope = 0;
    double horizontal = 0;
    double height = 0;
};

std::optional<WayT> WayBetween(const SDI::PositionC& from, const SDI::PositionC& to)
{
    double azimuth = 0, zenith = 0;
    WayT way;
    const int result = MAT::Inverse(azimuth, zenith, way.slope, way.horizontal, way.height, from, to);
    // Not having moved is a valid way, not an error. With any other result judge reports a
    // failure, which stops logging, whereas countGap merely counts nothing.
    return result == MAT::WITH_HEIGHT || result == MAT::SAME_PLACE ? std::optional(way) : std::nullopt;
}

}  // namespace

// m_oStanding holds where and when the present stand began. With a limit of 0.05 and a time of
// 3000, a position 0.20 from the last point at 10000 begins a stand; at 13000, still within the
// limit, exactly 3000 have passed, which is not enough; at 14000 the point is stored.
// OnNewMeasurement then clears m_oStanding, so the user has to leave before another point can
// follow.
AutoLogEngineC::VerdictT AutoLogEngineC::judgeStanding(const SDI::PositionC& position, unsigned long time)
{
    const auto way = WayBetween((m_oStanding ? m_oStanding : m_oLast)->position, position);
    if (!way)
        return V_Failed;
    // At the end of a GPS week the time begins anew.
    const bool isNewWeek = m_oStanding && time < m_oStanding->time;
    // As long as the user has not left the last point, no other one is stored there.
    const bool hasLeft = m_oStanding || MAT::IsWay(m_oLast->position, position, SDI::PositionC::CQ_BOTH);
    // Moving beyond the limit begins the stand again at the new place. A new week does the same,
    // since the difference below would wrap.
    if ((way->slope > settings().stationaryLimit && hasLeft) || isNewWeek) {
        m_oStanding = LoggedT{position, time};
        return V_Skip;
    }
    return m_oStanding && time - m_oStanding->time > settings().stationaryTime ? V_Store : V_Skip;
}

AutoLogEngineC::VerdictT AutoLogEngineC::judgeDistance(const SDI::PositionC& position) const
{
    const auto way = WayBetween(m_oLast->position, position);
    if (!way)
        return V_Failed;
    const auto condition = m_spSettings->GetAutoLogCondition();
    // Each test excludes only the opposite condition, so logging by distance or height uses both.
    // With limits of 10 and 1, a way of 4 that descends by 1.2 is stored there, but not when
    // logging by distance alone.
    const bool isFar = condition != ConfigT::ALC_Height && way->horizontal >= settings().distance;
    const bool isHigh = condition != ConfigT::ALC_Distance && std::fabs(way->height) >= settings().height;
    return isFar || isHigh ? V_Store : V_Skip;
}

void AutoLogEngineC::countGap(const LoggedT& next)
{
    // Whoever stands while positions are missing has hardly moved when they come back.
    constexpr double SHORTEST = 5;
    // The flag is cleared by every point that gets here, counted or not, so a gap covers just the
    // refusals since the last logged point.
    if (!std::exchange(m_bMissedPosition, false) || !m_oLast)
        return;
    const auto condition = m_spSettings->GetAutoLogCondition();
    const bool isByDistance =
        condition == ConfigT::ALC_Distance || condition == ConfigT::ALC_DistanceOrHeight;
    // With an interval of 5000 a point is lacking from 10000 on: after 5000 the next one is simply
    // on time.
    const bool lacksPoint =
        condition == ConfigT::ALC_Time && next.time - m_oLast->time >= 2 * settings().time;
    const auto way = WayBetween(m_oLast->position, next.position);
    // By distance the way must reach twice the set distance, but at least 5: a setting of 2 gives
    // 5, a setting of 10 gives 20. By time only the 5 counts. Under the other conditions no gap is
    // counted.
    if ((isByDistance || lacksPoint) && way &&
        way->horizontal >= std::max(SHORTEST, isByDistance ? 2.0 * settings().distance : 0) &&
        MAT::IsWay(m_oLast->position, next.position, SDI::PositionC::CQ_POSITION)) {
        ++m_oGaps.count;
        m_oGaps.length += way->horizontal;
    }
}

void AutoLogEngineC::ShowOffsetPanel(AutoLogOffsetModelC::OffsetTypeT type)
{
    auto* const application = new GUI::SingleControllerAppC;
    application->SetCaptionTok(SURVEY_CAPTION_TOK);
    application->SetController(new AutoLogOffsetControllerC(this, type));
    GUI::AppMgntC::SetActiveApp(application);
}

}  // namespace FWK
