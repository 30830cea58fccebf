#include "Receiver/Occupation.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CSC_Survey.h"
#include "SIM_Instrument.h"

#include <algorithm>
#include <cmath>

namespace CSC::SVY {

namespace {

/** No mean is better than this. */
constexpr double BEST_PLACE = 0.005;

constexpr double INIT_TOLERANCE = 0.3;

SIM::ReceiverC& receiver() { return SIM::InstrumentC::Instance().receiver(); }

float placeQuality(const SDI::PositionC& position)
{
    float quality = 0;
    position.CalculateCQ(SDI::PositionC::CQ_POSITION, quality);
    return quality;
}

float heightQuality(const SDI::PositionC& position)
{
    float quality = 0;
    position.CalculateCQ(SDI::PositionC::CQ_HEIGHT, quality);
    return quality;
}

/** The part of the way that is done, 1 at most. */
double share(double reached, double wanted) { return wanted > 0 ? std::min(reached / wanted, 1.0) : 1; }

}  // namespace

void CollectedT::add(const SIM::EpochT& epoch)
{
    if (epochs++ == 0) {
        first = epoch.time;
        position = epoch.position;
        data = epoch.data;
        belowAntenna = epoch.belowAntenna;
        fewestSatellites = epoch.used.size();
    }
    last = epoch.time;
    latest = epoch.solution;
    fewestSatellites = std::min(fewestSatellites, int(epoch.used.size()));

    // The settings may have changed since.
    const double height = epoch.position.GetOrd3() + epoch.belowAntenna - belowAntenna;
    const double weight = std::pow(placeQuality(epoch.position), -2);
    weights += weight;
    const auto mean = [&](double before, double now) { return before + (now - before) * weight / weights; };
    const SDI::CoordinatePointC coordinates(mean(position.GetOrd1(), epoch.position.GetOrd1()),
                                            mean(position.GetOrd2(), epoch.position.GetOrd2()),
                                            mean(position.GetOrd3(), height));
    if (epoch.solution < worst || epoch.position.GetNumOfDimensions() < position.GetNumOfDimensions()) {
        worst = epoch.solution;
        position = epoch.position;
    }
    position.SetCoords(coordinates);
    position.SetQuality(
        SIM::MakeQuality(std::max(BEST_PLACE, 1 / std::sqrt(weights)), position.GetNumOfDimensions() == 3));
}

OccupationC::OccupationC() = default;

OccupationC::~OccupationC()
{
    if (m_poController)
        m_poController->detachOccupation(this);
}

long OccupationC::startAt(const SDI::GPSTimeC& time)
{
    if (!m_poController || m_bRunning)
        return CPI::RCE::RC_NOTOK;
    m_poCollected = std::make_unique<CollectedT>();
    // The epoch of this moment counts only for a start at its time.
    m_poCollected->start = time.IsSet() ? time.GetTotal() - 1 : receiver().lastTime();
    m_bRunning = true;
    m_poController->onOccupationChanged(*this);
    return RC_OK;
}

long OccupationC::stop(bool force)
{
    if (!force && (!m_bRunning || m_poCollected->epochs == 0))
        return CPI::RCE::RC_NOTOK;
    end(DONE_FINISHED);
    return RC_OK;
}

void OccupationC::add(const SIM::EpochT& epoch)
{
    if (epoch.time <= m_poCollected->start)
        return;
    m_poCollected->add(epoch);
    if (isComplete(*m_poCollected))
        end(DONE_FINISHED);
}

void OccupationC::end(DoneT reason)
{
    if (!m_bRunning)
        return;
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
    data.SetOccupationTime(SDI::GPSTimeC::FromTotal(m_poCollected->last - m_poCollected->first));
    return RC_OK;
}

void NormalOccupationC::setIndicatorTime(unsigned long time)
{
    m_oConfiguration.timeStop = time;
    m_oConfiguration.realTimeStopCriterion = CCF::TIME_INDICATOR;
    m_oConfiguration.postProcessingStopCriterion = CCF::TIME_INDICATOR;
}

bool NormalOccupationC::isComplete(const CollectedT& collected) const
{
    return m_oConfiguration.autoStop && progress(collected) >= 100;
}

float NormalOccupationC::progress(const CollectedT& collected) const
{
    const CCF::OccupationConfigC& wanted = m_oConfiguration;
    CCF::CommonConfiguratorC* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    const bool realTime = configurator && configurator->isRtmeInConfigured();
    const double elapsed = collected.last - collected.start;
    double done = 0;
    switch (realTime ? wanted.realTimeStopCriterion : wanted.postProcessingStopCriterion) {
    case CCF::ACCURACY_INDICATOR:
        done = std::min({share(collected.epochs, wanted.numberOfPositions),
                         share(wanted.positionQuality, placeQuality(collected.position)),
                         share(wanted.heightQuality, heightQuality(collected.position))});
        break;
    case CCF::NUM_POS_INDICATOR:
        done = share(collected.epochs, wanted.numberOfPositions);
        break;
    case CCF::TIME_INDICATOR:
        done = share(elapsed, wanted.timeStop);
        break;
    case CCF::STO_OBS_INDICATOR:
        done = share(collected.observations, wanted.numberOfObservations);
        break;
    case CCF::SAT_TIME_INDICATOR:
        done = share(elapsed, wanted.satellitesTime[std::clamp(collected.fewestSatellites - 4, 0, 4)]);
        break;
    }
    return 100 * done;
}

bool StaticAmbInitOccupationC::isComplete(const CollectedT& collected) const
{
    return collected.latest == SIM::SOLUTION_FIXED;
}

int KnownAmbInitOccupationC::getInitResult() const
{
    const SIM::PlaceT& place = receiver().place();
    const SIM::PlaceT known = {m_oKnown.GetOrd1(), m_oKnown.GetOrd2(), place.height};
    return SIM::Distance(place, known) <= INIT_TOLERANCE ? INIT_DONE : INIT_FAILED;
}

}  // namespace CSC::SVY
