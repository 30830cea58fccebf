/*
 * Averages the epochs of the receiver into one occupied point and decides when enough has been
 * gathered. startAt() makes a fresh CollectedT, add() and takeMoment() feed it, and end() closes
 * the run. The feeding methods use the collection unchecked, so startAt() must have succeeded
 * before. The result outlives the run, so getPosition() still answers afterwards. The derived
 * occupations differ in what they do at the start and in when they are complete.
 */
#include "Receiver/Occupation.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CSC_Survey.h"
#include "SIM_Instrument.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace CSC::SVY {

namespace {

constexpr double INIT_TOLERANCE = 0.3;

SIM::ReceiverC& receiver() { return SIM::InstrumentC::Instance().receiver(); }

SIM::PlaceT placeOf(const SDI::PositionC& position)
{
    return {position.GetOrd1(), position.GetOrd2(), position.GetOrd3()};
}

/** How much of what is wanted has been reached: 1 is all. */
double share(double reached, double wanted) { return wanted > 0 ? std::min(reached / wanted, 1.0) : 1; }

}  // namespace

// Starts the mean over with this epoch but keeps the time at which the data began, since the
// occupation itself goes on. add() has already counted the epoch, so `epochs == 1` means that
// there is no earlier time to keep.
void CollectedT::beginMean(const SIM::EpochT& epoch)
{
    const SDI::GPSTimeC began = epochs == 1 ? epoch.data.GetTime() : data.GetTime();
    solution = epoch.solution;
    positions = 0;
    weights = 0;
    placeError = heightError = {};
    position = epoch.position;
    data = epoch.data;
    data.SetTime(began);
    belowAntenna = epoch.belowAntenna;
}

void CollectedT::add(const SIM::EpochT& epoch)
{
    if (epochs++ == 0)
        first = epoch.time;
    last = epoch.time;
    // The receiver had no epoch yet when the occupation began.
    if (previous == 0)
        previous = epoch.time;
    // The time since the previous epoch goes to the class of the present satellite count: 7
    // satellites give index 3, and 10 are held at index 4.
    times[std::clamp(int(epoch.used.size()) - 4, 0, 4)] += epoch.time - std::exchange(previous, epoch.time);

    const int dimensions = epoch.position.GetNumOfDimensions();
    // Such an epoch has already counted for epochs and times; it only stays out of the mean. A
    // position without height does not replace one with height, even if its solution is better.
    if (epoch.solution < solution || dimensions < position.GetNumOfDimensions())
        return;
    if (epoch.solution > solution || dimensions > position.GetNumOfDimensions())
        beginMean(epoch);
    ++positions;
    data.SetReferenceStationId(epoch.data.GetReferenceStationId());

    // The antenna height may have been changed in the settings since the mean began: the mean keeps to the
    // first one.
    SIM::PlaceT now = placeOf(epoch.position);
    // With 1.8 m below the antenna at first and 2.0 m now, the new height is 0.2 m lower and gets
    // that back.
    now.height += epoch.belowAntenna - belowAntenna;
    const SIM::PlaceT before = placeOf(position);
    const double error = epoch.position.GetCQ(SDI::PositionC::CQ_POSITION);
    // An error of 0.01 weighs four times as much as one of 0.02. The first position has part 1 and
    // so becomes the mean itself.
    const double weight = 1 / (error * error);
    weights += weight;
    const double part = weight / weights;
    const auto mean = [&](double mean, double value) { return mean + (value - mean) * part; };
    position.SetCoords({mean(before.latitude, now.latitude), mean(before.longitude, now.longitude),
                        mean(before.height, now.height)});
    // The position moves the mean towards itself by its part, so it lies nearer to the new mean than to the
    // old one.
    const auto square = [&](double distance) { return distance * distance * (1 - part); };
    placeError.Add(error, weight, square(SIM::Distance(before, now)));
    heightError.Add(epoch.position.GetCQ(SDI::PositionC::CQ_HEIGHT), weight,
                    square(now.height - before.height));
    position.SetQuality({placeError.Get(), heightError.Get()});
}

OccupationC::OccupationC() = default;

OccupationC::~OccupationC()
{
    if (m_poController)
        m_poController->detachOccupation(this);
}

long OccupationC::startAt(const SDI::GPSTimeC& time)
{
    // A moving occupation without a time needs a position that is there already; the others may
    // start without one and wait.
    const bool waits = time.IsSet() || isStatic();
    if (!m_poController || m_bRunning || (!waits && receiver().lastHandle() == SIM::ReceiverC::NO_EPOCH))
        return CPI::RCE::RC_NOTOK;
    m_poCollected = std::make_unique<CollectedT>();
    // An epoch at exactly the given time counts. Without a time, the epoch that is already there does not.
    m_poCollected->start = time.IsSet() ? time.GetTotal() - 1 : receiver().lastTime();
    m_poCollected->previous = m_poCollected->start;
    m_bRunning = true;
    m_poController->onOccupationChanged(*this);
    onStarted();
    return RC_OK;
}

long OccupationC::stop(bool force)
{
    // An unforced stop needs a running occupation with at least one epoch. A forced one succeeds
    // even when nothing runs, as end() then does nothing.
    if (!force && (!m_bRunning || m_poCollected->epochs == 0))
        return CPI::RCE::RC_NOTOK;
    end(DONE_FINISHED);
    return RC_OK;
}

void OccupationC::add(const SIM::EpochT* epoch)
{
    // Null stands for an epoch without a position. It still moves `previous` on, so that the gap
    // is not credited to the satellite class of the next position.
    const std::int64_t time = epoch ? epoch->time : receiver().lastTime();
    if (time <= m_poCollected->start)
        return;
    if (epoch)
        m_poCollected->add(*epoch);
    else
        m_poCollected->previous = time;
    // An occupation of a single moment does not wait for a position: an epoch without one ends it, too.
    if (epoch ? isComplete(*m_poCollected) : !isStatic())
        end(DONE_FINISHED);
}

void OccupationC::takeMoment()
{
    if (const SIM::EpochT* const epoch = receiver().measureNow())
        m_poCollected->add(*epoch);
    end(DONE_FINISHED);
}

void OccupationC::end(DoneT reason)
{
    if (!m_bRunning)
        return;
    // Cleared before anyone is told, so that a stop() called from a notification cannot end the
    // occupation a second time.
    m_bRunning = false;
    m_poController->onOccupationChanged(*this);
    m_oDone.notify(reason);
}

long OccupationC::getPosition(SDI::PositionC& position, SDI::GPSMeasDataC& data) const
{
    if (!m_poCollected || m_poCollected->epochs == 0)
        return CPI::RC_NA;
    position = m_poCollected->position;
    data = m_poCollected->data;
    data.SetStaticEpochs(m_poCollected->epochs);
    data.SetInstantaneous(!isStatic());
    // Counted from the first epoch and not from the start, so a single epoch gives zero.
    data.SetOccupationTime(SDI::GPSTimeC::FromTotal(m_poCollected->last - m_poCollected->first));
    return RC_OK;
}

void NormalOccupationC::setIndicatorTime(unsigned long time)
{
    // Both criteria are set because progress() picks one of them by whether real time is
    // configured. The time is in milliseconds, like CollectedT::times.
    m_oConfiguration.timeStop = time;
    m_oConfiguration.realTimeStopCriterion = CCF::TIME_INDICATOR;
    m_oConfiguration.postProcessingStopCriterion = CCF::TIME_INDICATOR;
}

bool NormalOccupationC::isComplete(const CollectedT& collected) const
{
    return m_oConfiguration.autoStop && progress(collected) >= 100;
}

// Gives percent, capped at 100. It can fall again, because a better solution restarts the count of
// positions. A criterion without a case stays at 0, so autoStop does not end such an occupation.
float NormalOccupationC::progress(const CollectedT& collected) const
{
    const CCF::OccupationConfigC& wanted = m_oConfiguration;
    CCF::CommonConfiguratorC* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    const bool realTime = configurator && configurator->isRtmeInConfigured();
    const SDI::PositionC& reached = collected.position;
    double done = 0;
    switch (realTime ? wanted.realTimeStopCriterion : wanted.postProcessingStopCriterion) {
    case CCF::ACCURACY_INDICATOR:
        // A quality is better when it is smaller, so share() gets the two the other way round:
        // 0.01 wanted and 0.02 reached make one half. The part that is furthest behind decides.
        done = std::min({share(collected.positions, wanted.numberOfPositions),
                         share(wanted.positionQuality, reached.GetCQ(SDI::PositionC::CQ_POSITION)),
                         share(wanted.heightQuality, reached.GetCQ(SDI::PositionC::CQ_HEIGHT))});
        break;
    case CCF::NUM_POS_INDICATOR:
        done = share(collected.positions, wanted.numberOfPositions);
        break;
    case CCF::TIME_INDICATOR:
        done = share(std::accumulate(collected.times.begin(), collected.times.end(), 0.0), wanted.timeStop);
        break;
    case CCF::STO_OBS_INDICATOR:
        done = share(collected.observations, wanted.numberOfObservations);
        break;
    case CCF::SAT_TIME_INDICATOR:
        // The more satellites, the more a second is worth.
        for (std::size_t i = 0; i < collected.times.size(); ++i)
            done += share(collected.times[i], wanted.satellitesTime[i]);
        done = std::min(done, 1.0);
        break;
    }
    return 100 * done;
}

void StaticAmbInitOccupationC::onStarted()
{
    receiver().corrections().restartAmbiguities(receiver().lastTime());
}

bool StaticAmbInitOccupationC::isComplete(const CollectedT& collected) const
{
    return collected.solution == SIM::SOLUTION_FIXED;
}

bool KnownAmbInitOccupationC::isOverKnownPoint() const
{
    return SIM::Distance(receiver().place(), placeOf(m_oKnown)) <= INIT_TOLERANCE;
}

void KnownAmbInitOccupationC::onStarted()
{
    if (isOverKnownPoint())
        receiver().corrections().solveAmbiguities();
}

int KnownAmbInitOccupationC::getInitResult() const
{
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    const bool isFixed = getPosition(position, data) == RC_OK &&
                         position.GetCoordinateSubClass() == SDI::PositionC::SUBCLASS_GNSS_FIXED;
    // The place is checked again, because the receiver may have moved since onStarted().
    return isFixed && isOverKnownPoint() ? INIT_DONE : INIT_FAILED;
}

}  // namespace CSC::SVY
