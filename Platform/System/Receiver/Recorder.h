#pragma once

#include "BSS_Task.h"
#include "CCF_Items.h"
#include "CSC_Survey.h"
#include "SIM_Receiver.h"

#include <optional>
#include <string>

namespace SIM {

/** Stores automatic points. Writes a line for each of them, and for each occupation, into a file of the job
 * in the folder "Gps" of the job's device: time, kind, id, X, Y, Z, quality and the values of the weather
 * station. */
class RecorderC {
public:
    /** Events of the beep subject. */
    enum BeepT {
        BEEP_QUALITY = 0,
        BEEP_STORED = 1,
        BEEP_IMPOSSIBLE = 2,
        BEEP_NOT_WRITTEN = 3,
        BEEP_NO_ID = 4
    };

    void setJob(const CDT::MDB::SurveyInfoDataT& job) { m_oJob = job; }
    const CDT::MDB::SurveyInfoDataT& job() const { return m_oJob; }
    void setWeather(const CDV::CDV_DATA& weather) { m_oWeather = weather; }

    void start();
    void stop() { m_bRunning = false; }
    bool isRunning() const { return m_bRunning; }

    /** The next position is stored whatever the conditions are. */
    void takeNext(bool next) { m_bNext = next; }
    unsigned long points() const { return m_ulPoints; }

    /** Called with every epoch; null when the epoch has no position. */
    void add(const EpochT* epoch);

    /** False when the line could not be written. */
    bool write(const char* kind, const SDI::PositionC& position, const std::string& id = "-") const;

    BSS::TSK::SubjectC beep;

private:
    struct StationT {
        std::int64_t time;
        PlaceT place;
        SDI::PositionC position;
    };

    bool isDue(const StationT& now, const CCF::RawDataAutoLogConfigC& configuration);

    /** The antenna went away from the last point and has stood still since for long enough. */
    bool hasStopped(const StationT& now, const CCF::RawDataAutoLogConfigC& configuration);

    CDT::MDB::SurveyInfoDataT m_oJob;
    CDV::CDV_DATA m_oWeather;
    bool m_bRunning = false;
    bool m_bNext = false;
    unsigned long m_ulPoints = 0;
    std::string m_sLastId;

    std::optional<StationT> m_oLast;
    /** Where the antenna may have come to rest. */
    std::optional<StationT> m_oCandidate;
};

}  // namespace SIM
