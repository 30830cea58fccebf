/*
 * Chooses the reference station that the receiver hears and tells how good the solution is. step
 * asks findSender for a station that fits configuration and link, and keeps it in m_oStation.
 * solution works from the times that step has noted, and both forms of send pass something on only
 * while a station is held. logIn and sourceTable answer for the caster from the same list of
 * stations.
 */
#include "SIM_Corrections.h"

#include "CCF_Items.h"
#include "CVT_Converter.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"

#include <algorithm>
#include <numbers>

namespace SIM {

namespace {

using namespace CDV::REL;
using ItemT = CCF::RtmeInConfigItemC;

constexpr std::int64_t FLOAT_AFTER = 5000;
constexpr std::int64_t FIXED_AFTER = 15000;
constexpr std::int64_t LINK_DOWN_AFTER = 10000;

/** Events of the subjects. */
constexpr unsigned short MODE_ROVER = 1;
constexpr unsigned short NEW_SET = 1;

/** Names of the formats in the list of a caster, by eRtmeMsg. */
constexpr const char* FORMATS[] = {"RTCM 2.3", "RTCM 2.3", "RTCM 2.3", "RTCM 2.3", "RTCM 2.3", "RTCM 2.3",
                                   "RTCM 3.1", "own",      "CMR",      "CMR+",     "own 4G"};
constexpr double DEGREES = 180 / std::numbers::pi;
// DEGREES turns radians into degrees, so dividing by it gives 10 degrees in radians, about 0.175.
constexpr double CUT_OFF = 10 / DEGREES;

bool accepts(const ItemT& item, eRtmeMsg format)
{
    // All bits of the set must be chosen: with RTCM2_18_19 alone, RTME_RTCM_1_2_18_19 is refused.
    // A wider choice still accepts the narrower formats.
    const auto sends = [&](int set) { return (item.rtcm2MessageSet & set) == set; };
    switch (format) {
    case RTME_RTCM_1_2:
        return item.formatKind == ItemT::FORMAT_RTCM2 && sends(ItemT::RTCM2_1_2);
    case RTME_RTCM_9_2:
        return item.formatKind == ItemT::FORMAT_RTCM2 && sends(ItemT::RTCM2_9_2);
    case RTME_RTCM_18_19:
        return item.formatKind == ItemT::FORMAT_RTCM2 && sends(ItemT::RTCM2_18_19);
    case RTME_RTCM_20_21:
        return item.formatKind == ItemT::FORMAT_RTCM2 && sends(ItemT::RTCM2_20_21);
    case RTME_RTCM_1_2_18_19:
        return item.formatKind == ItemT::FORMAT_RTCM2 && sends(ItemT::RTCM2_1_2 | ItemT::RTCM2_18_19);
    case RTME_RTCM_1_2_20_21:
        return item.formatKind == ItemT::FORMAT_RTCM2 && sends(ItemT::RTCM2_1_2 | ItemT::RTCM2_20_21);
    case RTME_RTCM3:
        return item.formatKind == ItemT::FORMAT_RTCM3;
    case RTME_OWN:
        return item.formatKind == ItemT::FORMAT_OWN_OR_CMR && item.subFormat == ItemT::SUBFORMAT_OWN;
    case RTME_CMR:
    case RTME_CMR_PLUS:
        return item.formatKind == ItemT::FORMAT_OWN_OR_CMR && item.subFormat == ItemT::SUBFORMAT_CMR;
    case RTME_OWN_4G:
        return item.formatKind == ItemT::FORMAT_OWN_4G;
    }
    return false;
}

/** Each kind of format has a station id of its own. */
std::uint16_t chosenStation(const ItemT& item)
{
    return item.formatKind == ItemT::FORMAT_OWN_OR_CMR ? item.stationId8
           : item.formatKind == ItemT::FORMAT_RTCM2    ? item.rtcm2StationId
                                                       : item.stationId16;
}

}  // namespace

void CorrectionsC::step(std::int64_t time)
{
    // The clock was set back.
    if (time < m_llLast)
        m_oStation.reset();
    const std::optional<ReferenceStationT> sender = findSender();
    if (!sender) {
        // A short gap keeps the station and its times, so the solution does not begin again. After
        // LINK_DOWN_AFTER the station is dropped, and as it is then gone, the event is sent only
        // once per loss.
        if (m_oStation && age(time) >= LINK_DOWN_AFTER) {
            m_oStation.reset();
            subjects.refLinkDown.notify(0);
        }
        return;
    }
    // A station that has been set up at another place may have kept its number.
    if (!m_oStation || m_oStation->id != sender->id || m_oStation->place != sender->place) {
        // Both times start anew, so the solution begins again at SOLUTION_CODE.
        m_llFirst = time;
        m_llAmbiguities = time;
        subjects.refStationData.notify(0);
    }
    // Taken over at each step, so that changes of the station other than id and place arrive too.
    m_oStation = sender;
    m_llLast = time;
    subjects.rtme.notify(MODE_ROVER, 1);
}

bool CorrectionsC::observes(const SatelliteT& satellite) const
{
    return m_oStation && satellite.elevation >= CUT_OFF;
}

SolutionT CorrectionsC::solution(std::int64_t time) const
{
    if (!m_oStation)
        return SOLUTION_NAVIGATED;
    // If both times are 0, a time of 4000 gives SOLUTION_CODE, 8000 gives SOLUTION_FLOAT and 15000
    // gives SOLUTION_FIXED. Ambiguities that began later, at 12000, hold the solution at
    // SOLUTION_FLOAT until 27000.
    const SolutionT reached = time - m_llFirst < FLOAT_AFTER         ? SOLUTION_CODE
                              : time - m_llAmbiguities < FIXED_AFTER ? SOLUTION_FLOAT
                                                                     : SOLUTION_FIXED;
    // The limit in best works through the order of the enumerators, which must rise with the
    // quality.
    return std::min(reached, best);
}

void CorrectionsC::send(const std::string& message)
{
    if (m_oStation)
        messages.take(message);
}

void CorrectionsC::send(const CVT::TransformationSetC& set)
{
    // The receivers share one constant copy, so the caller may change or destroy its set
    // afterwards.
    if (m_oStation)
        transformationSets.take(std::make_shared<const CVT::TransformationSetC>(set), NEW_SET);
}

CorrectionsC::CasterAnswerT CorrectionsC::logIn(const CCF::NtripConfigItemC& access) const
{
    // Tested before the mountpoint, so a wrong user or password gives CASTER_REFUSED even for a
    // station that does not exist.
    if (!isWelcome(access))
        return CASTER_REFUSED;
    const bool isThere =
        std::ranges::find(stations, access.mountpoint, &ReferenceStationT::mountpoint) != stations.end();
    return isThere ? CASTER_CONNECTED : CASTER_HAS_NO_SUCH_STATION;
}

std::optional<std::string> CorrectionsC::sourceTable(const CCF::NtripConfigItemC& access) const
{
    // No value means that the caster gives no answer; a list without stations gives an empty table
    // instead.
    if (!link || !isWelcome(access))
        return {};
    StringC table;
    for (const ReferenceStationT& station : stations) {
        StringC line;
        // One line per station. Its format indexes FORMATS, so that list must keep the order of
        // eRtmeMsg. Places are held in radians: a latitude of 0.8727 is written as 50.00.
        line.Format("STR;%s;%s;%s;;2;GPS+GLO+GAL;none;none;%.2f;%.2f;0;0;%s;none;B;N;9600;\r\n",
                    station.mountpoint, station.name, FORMATS[station.format],
                    station.place.latitude * DEGREES, station.place.longitude * DEGREES, station.name);
        table += line;
    }
    return table.ToNarrow();
}

bool CorrectionsC::isWelcome(const CCF::NtripConfigItemC& access) const
{
    return access.userId == casterUser && access.password == casterPassword;
}

std::optional<ReferenceStationT> CorrectionsC::findSender() const
{
    CCF::RtmeInConfigC configuration;
    configuration.get();
    // The first item that uses a device decides; later ones are not considered.
    const auto item = std::ranges::find_if(configuration.items, &ItemT::useDevice);
    if (!link || item == configuration.items.end())
        return {};
    CCF::NtripConfigC casters;
    casters.get();
    const CCF::NtripConfigItemC& access = casters[item->port];
    const DevicesC& devices = InstrumentC::Instance().devices();
    // Without a caster, or when the port does not reach the internet, login and mountpoint play no
    // part and only the device decides what is heard.
    const bool caster =
        access.casterType != CCF::NtripConfigItemC::CASTER_NONE && devices.reachesInternet(item->port);
    // ACCEPT_USERDEF wants the chosen id. ACCEPT_1ST takes any station while none is held and then
    // stays with its id: holding 5, it does not change to a 3 that stands earlier in the list.
    // Other settings take each station.
    const auto isWanted = [&](const ReferenceStationT& one) {
        return item->referenceAcceptance == ItemT::ACCEPT_USERDEF ? one.id == chosenStation(*item)
               : item->referenceAcceptance == ItemT::ACCEPT_1ST   ? !m_oStation || one.id == m_oStation->id
                                                                  : true;
    };
    // Where several stations fit, the first in the list wins.
    const auto station = std::ranges::find_if(stations, [&](const ReferenceStationT& one) {
        return accepts(*item, one.format) && isWanted(one) && devices.carries(item->port, one) &&
               (!caster || (isWelcome(access) && access.mountpoint == one.mountpoint));
    });
    return station == stations.end() ? std::nullopt : std::optional(*station);
}

}  // namespace SIM
