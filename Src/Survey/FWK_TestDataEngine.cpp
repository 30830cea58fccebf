/*
 * Replays the points of a job on the memory card as if a receiver were measuring them. Engines
 * that are started share one session, which reads the points once and steps through them by a
 * timer, notifying each engine at every step. GetPosition then hands out the sample the session
 * has reached. The session lives as long as some engine holds it, and the next start after that
 * reads the job again.
 */
#include "Survey/FWK_TestDataEngine.h"

#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Time.h"
#include "CCF_Items.h"
#include "CPI_Results.h"
#include "GUI_Timer.h"
#include "ODM/Points.h"
#include "UTL_Log.h"

namespace FWK {

using SDI::PositionC;

namespace {

// In milliseconds; faster update rates are slowed down to this.
constexpr unsigned long SHORTEST_PERIOD = 200;

// Only a switch for callers to ask: Start does not look at it.
bool s_bEnabled = false;

/** Replayed points are measured anew, whatever they were in the job. */
PositionC AsMeasured(PositionC position)
{
    // Classes above that of averaged points keep their value.
    if (position.GetCoordinateClass() <= PositionC::CLASS_AVERAGED)
        position.SetCoordinateClass(PositionC::CLASS_MEASURED);
    return position;
}

/** The whole second at which the point was stored. */
SDI::GPSTimeC TimeOf(const ODM::DbTechnicalPointC& point)
{
    // The stamp of the point is in local time and has to be converted before it can serve as GPS
    // time.
    BSS::TIM::ModJulC stamp(point.GetTimeStamp(), BSS::TIM::TIMEBASE_LOCAL);
    UTL_CHECK(stamp.toTimeBase(BSS::TIM::TIMEBASE_GPS));
    constexpr long long SECOND = 1000;
    // The whole-number division cuts off the fraction: 12345 ms become 12000 ms.
    return SDI::GPSTimeC::FromTotal(stamp.getMs() / SECOND * SECOND);
}

}  // namespace

/** The replay that all running engines share. */
class TestDataEngineC::TestSessionC : public OBS::CommandC {
public:
    struct SampleT {
        PositionC position;
        SDI::GPSMeasDataC data;
    };

    /** Null without points. */
    static std::shared_ptr<TestSessionC> Join()
    {
        // An engine that joins a running session continues at the point reached, not at the first
        // one.
        auto session = s_wpRunning.lock();
        if (!session) {
            session = std::make_shared<TestSessionC>();
            // A session that could not be read is never noted as running, so the next start tries
            // again.
            if (!session->read())
                return nullptr;
            session->begin();
            s_wpRunning = session;
        }
        return session;
    }
    static std::shared_ptr<TestSessionC> Running() { return s_wpRunning.lock(); }

    // Needs at least one sample, which Join ensures by discarding a session whose read found none.
    const SampleT& current() const { return m_vSamples[m_uIndex]; }
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    bool read()
    {
        JobHelperC job;
        if (!job.Open(StringC(L"TestData"), AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job))
            return false;
        TransactionManagerC::Read(
            [&] {
                // The replay follows the order of the point ids, not the time of measurement.
                const ODM::DbTechnicalPointSortCriterionC byId(ODM::SO_Ascending,
                                                               ODM::DbTechnicalPointC::SC_PointId);
                ODM::DbTechnicalPointIteratorC points;
                ODM::DbTechnicalPointExtentC(job.GetDatabase()).Select(nullptr, &byId, points);
                // Each point is copied into a sample, because the job is open only during this
                // call.
                for (; points.Not_done(); points.Advance())
                    add(*points.GetElement());
            },
            false);
        return !m_vSamples.empty();
    }

    void add(const ODM::DbTechnicalPointC& point)
    {
        SampleT sample{AsMeasured(point.GetPosition()), {}};
        // A point without GPS data still needs a time, which is taken from its stamp.
        if (!point.GetGPSMeasData(sample.data))
            sample.data.SetTime(TimeOf(point));
        m_vSamples.push_back(std::move(sample));
    }

    void begin()
    {
        CCF::PositionConfigC rate;
        UTL_CHECK(rate.get() == RC_OK);
        // With a rate of 50 ms the period is 200 ms; with 1000 ms it stays 1000 ms. The result is
        // then converted to timer ticks.
        const unsigned long ticks =
            std::max<unsigned long>(rate.updateRate, SHORTEST_PERIOD) / GUI::lMS_PER_TICK;
        m_oObserver.Attach(m_oTimer.GetSubject());
        m_oTimer.SetTimer(ticks, ticks);
    }

    void OnTimer(unsigned short, unsigned long)
    {
        // Starts over after the last point: with three samples the index runs 0, 1, 2, 0. The
        // first notification thus comes with sample 1, and a single sample is simply repeated.
        m_uIndex = (m_uIndex + 1) % m_vSamples.size();
        m_oSubject.Notify(0);
    }

    // Weak on purpose: only the engines keep the session alive, and releasing the last one ends
    // the timer as well.
    static inline std::weak_ptr<TestSessionC> s_wpRunning;

    std::vector<SampleT> m_vSamples;
    size_t m_uIndex = 0;
    GUI::TimerC m_oTimer;
    OBS::SubjectC m_oSubject;
    // Declared last and so destroyed first, while the timer it is attached to still exists.
    OBS::ObserverC m_oObserver{this, &TestSessionC::OnTimer};
};

void TestDataEngineC::Enable(bool enable) { s_bEnabled = enable; }

bool TestDataEngineC::IsEnabled() { return s_bEnabled; }

bool TestDataEngineC::Start()
{
    // False also when the engine runs already: the result says whether this call started it.
    if (IsRunning())
        return false;
    m_spSession = TestSessionC::Join();
    if (m_spSession)
        m_oObserver.Attach(m_spSession->GetSubject());
    return IsRunning();
}

void TestDataEngineC::Stop()
{
    // Detached first, since releasing the session may destroy the subject.
    m_oObserver.Detach();
    m_spSession.reset();
}

bool TestDataEngineC::GetPosition(PositionC& position, SDI::GPSMeasDataC& data) const
{
    // Asks for the shared session, not that of this engine, and holds it while copying. Without
    // one the arguments are left unchanged.
    const auto session = TestSessionC::Running();
    if (session) {
        position = session->current().position;
        data = session->current().data;
    }
    return session != nullptr;
}

}  // namespace FWK
