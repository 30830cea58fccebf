/*
 * Decides for each epoch whether its position becomes an automatic point, and appends stored
 * points as lines to a text file of the job. An epoch enters through add(): a request set by
 * takeNext() or a condition checked in isDue() lets it pass, after which the quality limit, the id
 * template or write() can still turn it down, each with its own beep. The id advances and the
 * point becomes the reference for later epochs only once its line has been written.
 */
#include "Receiver/Recorder.h"

#include "BSS_Files.h"
#include "CCF_Items.h"
#include "CPI_IdTemplates.h"
#include "CPI_Sensor.h"
#include "MAT.h"
#include "OS.h"
#include "UTL_Files.h"

#include <cmath>

namespace SIM {

namespace {

enum ConditionT { BY_TIME, BY_DISTANCE, BY_HEIGHT, BY_DISTANCE_OR_HEIGHT, STOP_AND_GO, ON_REQUEST };

/** Gives the automatic points their ids. */
CPI::IdTemplateGeneratorC& ids()
{
    return *CPI::Sensor()->GetTemplateCategories()->GetIdTemplateGenerator(CPI::ID_TEMPLATE_AUTO_POINTS);
}

}  // namespace

// m_sLastId survives a restart, so a template that still gives the id of the last stored point is
// refused in the new run as well.
void RecorderC::start()
{
    m_bRunning = true;
    m_bNext = false;
    m_ulPoints = 0;
    m_oLast.reset();
    m_oCandidate.reset();
}

void RecorderC::add(const EpochT* epoch)
{
    if (!m_bRunning)
        return;
    if (!epoch) {
        // An epoch without a position beeps only when a point was requested. The request is
        // dropped, not kept for the next position.
        if (m_bNext)
            beep.notify(BEEP_IMPOSSIBLE);
        m_bNext = false;
        return;
    }
    const SDI::PositionC& position = epoch->position;
    const StationT now = {
        epoch->time, {position.GetOrd1(), position.GetOrd2(), position.GetOrd3()}, position};
    CCF::RawDataAutoLogConfigC configuration;
    configuration.get();
    // The request is tested first, so a requested point skips isDue() and leaves the candidate of
    // hasStopped() as it is.
    if (!m_bNext && !isDue(now, configuration))
        return;
    // The request is used up before the checks below: a point refused for its quality, id or file
    // has to be requested again.
    m_bNext = false;
    if (configuration.monitorCQ && position.GetCQ(SDI::PositionC::CQ_BOTH) > configuration.cqLimit) {
        beep.notify(BEEP_QUALITY);
        return;
    }
    wchar_t id[18] = L"";
    const SDI::GPSTimeC time = SDI::GPSTimeC::FromTotal(epoch->time);
    ids().GetCurrentRunningId(id, &time);
    const std::string name = StringC(id).ToNarrow();
    // A template may be used up, or have an increment of 0.
    if (name.empty() || name == m_sLastId) {
        beep.notify(BEEP_NO_ID);
        return;
    }
    if (!write("auto", position, name)) {
        beep.notify(BEEP_NOT_WRITTEN);
        return;
    }
    // A failed write returns before this step, so the same id is tried again with the next point.
    m_sLastId = name;
    // After a restart the ids go on from here.
    ids().SetNewId(id);
    ids().GetNextId(id);
    m_oLast = now;
    // Without this, an antenna that stays where it is would be due again at the next epoch in
    // STOP_AND_GO.
    m_oCandidate.reset();
    ++m_ulPoints;
    beep.notify(BEEP_STORED);
}

bool RecorderC::isDue(const StationT& now, const CCF::RawDataAutoLogConfigC& configuration)
{
    if (configuration.condition == ON_REQUEST)
        return false;
    // The first epoch after start() is due at once, in STOP_AND_GO too. The code below relies on
    // m_oLast being set.
    if (!m_oLast)
        return true;
    const bool far = Distance(m_oLast->place, now.place) >= configuration.distance;
    const bool high = std::abs(now.place.height - m_oLast->place.height) >= configuration.height;
    switch (configuration.condition) {
    case BY_TIME:
        return now.time - m_oLast->time >= configuration.time;
    case BY_DISTANCE:
        return far;
    case BY_HEIGHT:
        return high;
    case BY_DISTANCE_OR_HEIGHT:
        return far || high;
    case STOP_AND_GO:
        return hasStopped(now, configuration);
    default:
        return false;
    }
}

// The candidate is the place where the current rest began. Each move beyond stationaryLimit
// replaces it and so restarts the clock. With a limit of 0.1 and a time of 5, a candidate set at
// 10 and positions staying within 0.1 of it give false at 15 and true at 16.
bool RecorderC::hasStopped(const StationT& now, const CCF::RawDataAutoLogConfigC& configuration)
{
    const StationT& from = m_oCandidate ? *m_oCandidate : *m_oLast;
    // Once there is a candidate, the antenna has left the last point for good; coming back to it
    // does not undo that.
    const bool hasLeft =
        m_oCandidate || MAT::IsWay(m_oLast->position, now.position, SDI::PositionC::CQ_POSITION);
    const bool moved = hasLeft && Distance(from.place, now.place) > configuration.stationaryLimit;
    if (moved)
        m_oCandidate = now;
    return !moved && m_oCandidate && now.time - m_oCandidate->time > configuration.stationaryTime;
}

bool RecorderC::write(const char* kind, const SDI::PositionC& position, const std::string& id) const
{
    std::string folder;
    if (CDT::FIL::PathMapC::getPath(m_oJob.device, CDT::FIL::PATH_GPS, folder) != RC_OK)
        return false;
    const std::string job = BSS::HAL::PathMapC::parseFilePath(m_oJob.database).name;
    constexpr std::uint64_t LONGEST_LINE = 200;
    // Room for a line is checked before the file is opened, so a full or missing storage does not
    // leave a new empty file.
    if (UTL::GetStorageState(UTL::HostPath(folder), LONGEST_LINE) != UTL::STORAGE_READY)
        return false;
    std::FILE* file = OS::openFile(folder + job + ".mdb.txt", "a");
    if (!file)
        return false;
    BSS::TIM::ModJulC time;
    time.setFromCurrentTime();
    const auto [x, y, z] = ToCartesian({position.GetOrd1(), position.GetOrd2(), position.GetOrd3()});
    std::fprintf(file, "%.8f\t%s\t%s\t%.4f\t%.4f\t%.4f\t%.4f", time.getDays(), kind, id.c_str(), x, y, z,
                 position.GetCQ(SDI::PositionC::CQ_BOTH));
    // An invalid value leaves out its column as well, so the number of columns can differ between
    // lines.
    for (const CDV::CDV_DATA::EntryT& entry : m_oWeather.entries)
        if (entry.valid)
            std::fprintf(file, "\t%.2f", entry.value);
    std::fputs("\r\n", file);
    // The text may sit in the buffer until the file is closed, so a full storage may show up only
    // in this result.
    return std::fclose(file) == 0;
}

}  // namespace SIM
