#include "CSC_Survey.h"

#include "CSC_Status.h"
#include "Receiver/Occupation.h"
#include "Receiver/Recorder.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "SIM_Receiver.h"

namespace CSC::SVY {

namespace {

SIM::ReceiverC& receiver() { return SIM::InstrumentC::Instance().receiver(); }

enum LoggingModeT { LOG_NEVER, LOG_STANDING, LOG_ALWAYS, LOG_WITHOUT_FIX };

/** Whether the settings want raw data of this moment, and there is space for them. */
bool canLog(const SIM::RecorderC& recorder)
{
    if (SIM::InstrumentC::Instance().memory().free(recorder.job().device) == 0)
        return false;
    CCF::RawDataLogConfigC settings;
    settings.get();
    const auto isFixed = [] {
        const SIM::EpochT* const last = receiver().find(receiver().lastHandle());
        return last && last->solution == SIM::SOLUTION_FIXED;
    };
    switch (settings.loggingMode) {
    case LOG_NEVER:
        return false;
    case LOG_STANDING:
        return receiver().isStatic();
    case LOG_WITHOUT_FIX:
        return !isFixed();
    default:
        return true;
    }
}

}  // namespace

SurveyControllerC::SurveyControllerC()
    : m_poRecorder(std::make_unique<SIM::RecorderC>()),
      m_poPositions(receiver().subjects.userPosition.connect(
          [this](unsigned short handle, unsigned long) { onEpoch(receiver().find(handle)); }))
{
}

SurveyControllerC::~SurveyControllerC()
{
    if (m_poOccupation)
        m_poOccupation->m_poController = nullptr;
}

long SurveyControllerC::activateSurvey()
{
    m_bActive = true;
    return RC_OK;
}

long SurveyControllerC::deactivateSurvey()
{
    if (m_poOccupation)
        m_poOccupation->end(OccupationC::DONE_CANCELLED);
    m_bActive = false;
    setLogging(false);
    return RC_OK;
}

long SurveyControllerC::attachOccupation(OccupationC* occupation)
{
    if (!m_bActive || m_poOccupation)
        return CPI::RCE::RC_NOTOK;
    m_poOccupation = occupation;
    occupation->m_poController = this;
    return RC_OK;
}

long SurveyControllerC::detachOccupation(OccupationC* occupation)
{
    if (!occupation || m_poOccupation != occupation)
        return CPI::RCE::RC_NOTOK;
    m_oLastProgress = progress();
    m_poOccupation = nullptr;
    occupation->m_poController = nullptr;
    occupation->m_bRunning = false;
    receiver().setStatic(false);
    return RC_OK;
}

long SurveyControllerC::restartKinematicAmbInit()
{
    receiver().corrections().restartAmbiguities(receiver().lastTime());
    return RC_OK;
}

std::optional<SurveyControllerC::ProgressT> SurveyControllerC::progress() const
{
    if (!m_poOccupation || !m_poOccupation->m_poCollected)
        return m_oLastProgress;
    const CollectedT& collected = *m_poOccupation->m_poCollected;
    return ProgressT{collected.epochs ? m_poOccupation->progress(collected) : 0, collected.epochs,
                     collected.observations};
}

long SurveyControllerC::getOccupationIndicatorStatus(float& percent, float& value) const
{
    const auto reached = progress();
    if (!reached)
        return CPI::RC_NA;
    percent = reached->percent;
    value = reached->epochs;
    return RC_OK;
}

long SurveyControllerC::getNumIntervalObs(unsigned long& count, bool& running) const
{
    running = m_poOccupation && m_poOccupation->m_bRunning;
    count = progress().value_or(ProgressT()).observations;
    return RC_OK;
}

long SurveyControllerC::getAllObservationCounters(unsigned long& standing, unsigned long& moving) const
{
    standing = m_ulStanding;
    moving = m_ulMoving;
    return RC_OK;
}

long SurveyControllerC::setSurveyInfoData(const CDT::MDB::SurveyInfoDataT& info)
{
    m_poRecorder->setJob(info);
    return RC_OK;
}

long SurveyControllerC::saveNewExtSensorData(const CDV::CDV_DATA& data)
{
    m_poRecorder->setWeather(data);
    return RC_OK;
}

long SurveyControllerC::saveCanceledPointToMdb(int recorder)
{
    if (recorder != MDB_RECORDER_CONFIG)
        return CPI::RC_NA;
    if (m_oLastPoint)
        m_poRecorder->write("cancelled", *m_oLastPoint);
    m_oLastPoint.reset();
    return RC_OK;
}

long SurveyControllerC::startAutoLogging(int recorder)
{
    if (recorder != MDB_RECORDER_CONFIG || !m_bActive)
        return CPI::RC_NA;
    m_poRecorder->start();
    receiver().setRecording(true);
    return RC_OK;
}

long SurveyControllerC::stopAutoLogging(int recorder)
{
    if (recorder != MDB_RECORDER_CONFIG)
        return CPI::RC_NA;
    m_poRecorder->stop();
    receiver().setRecording(false);
    return RC_OK;
}

long SurveyControllerC::SetNextManualAutoPoint(int recorder, bool next)
{
    if (recorder != MDB_RECORDER_CONFIG || !m_poRecorder->isRunning())
        return CPI::RC_NA;
    m_poRecorder->takeNext(next);
    return RC_OK;
}

long SurveyControllerC::getAutoLoggingStatus(int recorder, unsigned long& points) const
{
    if (recorder != MDB_RECORDER_CONFIG)
        return CPI::RC_NA;
    points = m_poRecorder->points();
    return RC_OK;
}

BSS::TSK::SubjectC* SurveyControllerC::getLessFiveSatTrackedSubject()
{
    return &receiver().subjects.lessFiveSats;
}

BSS::TSK::SubjectC* SurveyControllerC::getWaasResetSubject() { return &receiver().subjects.waasReset; }

BSS::TSK::SubjectC* SurveyControllerC::getSubjectAutoLoggingBeep(int) { return &m_poRecorder->beep; }

void SurveyControllerC::onEpoch(const SIM::EpochT* epoch)
{
    if (!m_bActive)
        return;
    logRawData(epoch);
    m_poRecorder->add(epoch);
    if (!m_poOccupation || !m_poOccupation->m_bRunning)
        return;
    if (!receiver().isOn())
        m_poOccupation->end(OccupationC::DONE_RECEIVER_LOST);
    else if (receiver().isReset())
        m_poOccupation->end(OccupationC::DONE_CANCELLED);
    else
        m_poOccupation->add(epoch);
}

/** Counts observations, at the rate of the settings. */
void SurveyControllerC::logRawData(bool hasSatellites)
{
    setLogging(canLog(*m_poRecorder));
    CCF::RawDataLogConfigC configuration;
    configuration.get();
    const std::int64_t time = receiver().lastTime();
    const bool standing = receiver().isStatic();
    const std::int64_t period = standing ? configuration.staticLoggingRate : configuration.loggingRate;
    if (!m_bLogging || !hasSatellites || time - m_llLastObservation < period)
        return;
    m_llLastObservation = time;
    ++(standing ? m_ulStanding : m_ulMoving);
    if (standing)
        ++m_poOccupation->m_poCollected->observations;
}

void SurveyControllerC::setLogging(bool logging)
{
    if (m_bLogging != logging) {
        m_bLogging = logging;
        m_oRawDataLogging.notify(logging);
    }
}

void SurveyControllerC::onOccupationChanged(const OccupationC& occupation)
{
    receiver().setStatic(occupation.m_bRunning && occupation.isStatic());
    setLogging(canLog(*m_poRecorder));
    if (occupation.m_bRunning || occupation.m_poCollected->epochs == 0)
        return;
    m_oLastPoint = occupation.m_poCollected->position;
    m_poRecorder->write("occupation", *m_oLastPoint);
}

}  // namespace CSC::SVY
