#pragma once

#include "BSS_Task.h"
#include "BSS_Time.h"

#include <cstdint>
#include <string>

namespace CCF {
class OccupationConfigC;
}

namespace CDT::MDB {

/** What the recorder notes about the job. */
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

class OccupationC;

/** WGS84 seen from PZ90: shifts, then the upper triangle of the matrix column by column. */
struct TransformationPZ90T {
    double values[9] = {-0.36, 0.08, 0.18, 1, 0, 1, 0, 0, 1};
};

/** The configuration of the recorder that stores points by itself. */
inline constexpr int MDB_RECORDER_CONFIG = 10;

/** The survey engine of the receiver. 0 is done. */
class SurveyControllerC {
public:
    /** Both are harmless when it is so already. */
    long activateSurvey();
    long deactivateSurvey();

    /** One occupation at a time, and only while the survey is active. It stays the caller's. */
    long attachOccupation(OccupationC* occupation);
    long detachOccupation(OccupationC* occupation);

    long restartKinematicAmbInit();

    long getOccupationIndicatorStatus(float& percent, float& value) const;
    long getNumIntervalObs(unsigned long& count, bool& valid) const;
    long getAllObservationCounters(unsigned long& statics, unsigned long& moving) const;
    bool isLoggingRawData() const;

    long setSurveyInfoData(const CDT::MDB::SurveyInfoDataT& info);
    long saveNewExtSensorData(const CDV::CDV_DATA& data);
    long saveCanceledPointToMdb(int recorder);
    long SetTransformationsetPZ90ToWGS84(const TransformationPZ90T& transformation);

    long startAutoLogging(int recorder);
    long stopAutoLogging(int recorder);
    long SetNextManualAutoPoint(int recorder, bool next);
    long getAutoLoggingStatus(int recorder, unsigned long& points) const;

    BSS::TSK::SubjectC* getRawDataLoggingSubject();

    /** Event 0: fewer than five satellites are tracked; 1: enough again. */
    BSS::TSK::SubjectC* getLessFiveSatTrackedSubject();
    BSS::TSK::SubjectC* getWaasResetSubject();

    /** Event 0: quality limit exceeded; 1: point stored; 2: no point possible. */
    BSS::TSK::SubjectC* getSubjectAutoLoggingBeep(int recorder);
};

}  // namespace CSC::SVY
