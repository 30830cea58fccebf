#pragma once

#include "BSS_Task.h"
#include "CSC_Occupation.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace SIM {
struct EpochT;
class RecorderC;
}  // namespace SIM

namespace CDT::MDB {

/** The open job, as the recorder of the survey needs it. */
struct SurveyInfoDataT {
    std::string database;
    std::string job;
    std::string comment;
    std::string creator;
    std::string fieldParty;
    int device = 0;
};

}  // namespace CDT::MDB

namespace CDV {

/** Values of a weather station. */
struct CDV_DATA {
    enum KindT { PRESSURE = 2, DRY_TEMPERATURE = 3, HUMIDITY = 4, UNUSED = 24 };

    struct EntryT {
        long kind = UNUSED;
        bool valid = false;
        double value = 0;
    };
    EntryT entries[23];
};

}  // namespace CDV

namespace CSC::SVY {

/** WGS84 seen from PZ90: shifts, then the upper triangle of the matrix column by column. */
struct TransformationPZ90T {
    double values[9] = {-0.36, 0.08, 0.18, 1, 0, 1, 0, 0, 1};
};

/** Number of the recorder that stores automatic points. Calls with another recorder answer RC_NA. */
inline constexpr int MDB_RECORDER_CONFIG = 10;

/** The survey engine of the receiver. A long is 0 when the call is done. */
class SurveyControllerC {
public:
    SurveyControllerC();
    SurveyControllerC(const SurveyControllerC&) = delete;
    SurveyControllerC& operator=(const SurveyControllerC&) = delete;
    ~SurveyControllerC();

    /** Switch the survey on and off; harmless when it is so already. */
    long activateSurvey();
    long deactivateSurvey();

    /** There is one occupation at a time, and only while the survey is active. The object stays the
     * caller's. */
    long attachOccupation(OccupationC* occupation);
    long detachOccupation(OccupationC* occupation);

    long restartKinematicAmbInit();

    // The first two keep what they tell when the occupation has ended, until the next one begins.

    /** How far the occupation is, in percent, and the number of its epochs. RC_NA before the first
     * occupation. */
    long getOccupationIndicatorStatus(float& percent, float& value) const;

    /** Raw observations of the occupation, and whether it still runs. */
    long getNumIntervalObs(unsigned long& count, bool& running) const;
    long getAllObservationCounters(unsigned long& standing, unsigned long& moving) const;
    bool isLoggingRawData() const { return m_bLogging; }

    long setSurveyInfoData(const CDT::MDB::SurveyInfoDataT& info);
    long saveNewExtSensorData(const CDV::CDV_DATA& data);

    /** Notes in the recorder's file that the user has given up the occupation that ended last. */
    long saveCanceledPointToMdb(int recorder);

    /** Ignored: the receiver knows by itself how PZ90 lies to WGS84. */
    long SetTransformationsetPZ90ToWGS84(const TransformationPZ90T&) { return 0; }

    long startAutoLogging(int recorder);
    long stopAutoLogging(int recorder);

    /** The recorder stores the next position whatever the conditions are. */
    long SetNextManualAutoPoint(int recorder, bool next);
    long getAutoLoggingStatus(int recorder, unsigned long& points) const;

    /** Event when the logging of raw data has begun or ended. */
    BSS::TSK::SubjectC* getRawDataLoggingSubject() { return &m_oRawDataLogging; }

    /** Event 0: fewer than five satellites are tracked; 1: enough again. */
    BSS::TSK::SubjectC* getLessFiveSatTrackedSubject();
    BSS::TSK::SubjectC* getWaasResetSubject();

    /** Event 0: quality limit exceeded; 1: point stored; 2: no point possible. */
    BSS::TSK::SubjectC* getSubjectAutoLoggingBeep(int recorder);

private:
    friend class OccupationC;

    struct ProgressT {
        float percent = 0;
        unsigned long epochs = 0;
        unsigned long observations = 0;
    };
    std::optional<ProgressT> progress() const;

    /** Called with every epoch; null when the epoch has no position. */
    void onEpoch(const SIM::EpochT* epoch);
    void logRawData(bool hasSatellites);
    void setLogging(bool logging);

    /** The occupation has begun or ended. */
    void onOccupationChanged(const OccupationC& occupation);

    bool m_bActive = false;
    OccupationC* m_poOccupation = nullptr;
    // Of the occupation that ended last
    std::optional<SDI::PositionC> m_oLastPoint;
    std::optional<ProgressT> m_oLastProgress;

    bool m_bLogging = false;
    std::int64_t m_llLastObservation = 0;
    unsigned long m_ulStanding = 0;
    unsigned long m_ulMoving = 0;
    BSS::TSK::SubjectC m_oRawDataLogging;

    std::unique_ptr<SIM::RecorderC> m_poRecorder;
    BSS::TSK::ConnectionT m_poPositions;
};

}  // namespace CSC::SVY
