#pragma once

#include "BSS_Task.h"
#include "CDV_RtmeMessage.h"
#include "SIM_Inbox.h"
#include "SIM_Sky.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace CCF {
class NtripConfigItemC;
}

namespace CVT {
class TransformationSetC;
}

namespace SIM {

/** How good a position is, from the worst to the best. */
enum SolutionT { SOLUTION_NONE, SOLUTION_NAVIGATED, SOLUTION_CODE, SOLUTION_FLOAT, SOLUTION_FIXED };

struct ReferenceStationT {
    std::string name;
    std::uint16_t id = 0;
    CDV::REL::eRtmeMsg format = CDV::REL::RTME_RTCM3;
    PlaceT place;
    /** Channel of the station's radio. */
    int channel = 1;
    /** Name of the station at the NTRIP caster. */
    std::string mountpoint;
};

/** The corrections of reference stations as they reach the receiver. */
class CorrectionsC {
public:
    /** The stations of the neighbourhood. */
    std::vector<ReferenceStationT> stations;

    /** Who the NTRIP caster of the stations lets in. */
    std::string casterUser = "rover";
    std::string casterPassword = "rover";

    /** What the caster says to a rover that connects, numbered as its events are. */
    enum CasterAnswerT { CASTER_CONNECTED = 0, CASTER_HAS_NO_SUCH_STATION = 1, CASTER_REFUSED = 5 };
    CasterAnswerT logIn(const CCF::NtripConfigItemC& access) const;

    /** The caster's source table; nothing for a wrong user or password, or without a link. */
    std::optional<std::string> sourceTable(const CCF::NtripConfigItemC& access) const;

    /** False while no corrections get through, whatever brings them. */
    bool link = true;

    /** The best solution that corrections can give at this place. */
    SolutionT best = SOLUTION_FIXED;

    /** Takes in the corrections of this GPS time in milliseconds. */
    void step(std::int64_t time);

    /** The station whose corrections come in; none when they have stayed away too long. */
    const std::optional<ReferenceStationT>& station() const { return m_oStation; }

    /** Whether the station observes this satellite. The sky over the station is open, whatever hides ours. */
    bool observes(const SatelliteT& satellite) const;

    /** Number of the record that the job has of this station, 0 for none. Positions carry it. */
    void setRecord(unsigned long station, unsigned long record) { m_oRecord = {station, record}; }
    unsigned long record() const
    {
        return m_oStation && m_oStation->id == m_oRecord.first ? m_oRecord.second : 0;
    }

    /** The solution that the corrections allow by now. */
    SolutionT solution(std::int64_t time) const;

    /** Milliseconds since the last correction. */
    std::int64_t age(std::int64_t time) const { return time - m_llLast; }

    /** The solution begins anew at float. */
    void restartAmbiguities(std::int64_t time) { m_llAmbiguities = time; }

    /** The antenna stands on a known point, which solves the ambiguities: the solution is fixed at once. */
    void solveAmbiguities() { m_llFirst = m_llAmbiguities = 0; }

    /** The station sends a message, or a coordinate system, beside its corrections. It is lost while no
     * corrections come in. */
    void send(const std::string& message);
    void send(const CVT::TransformationSetC& set);
    InboxC<std::string> messages;
    InboxC<std::shared_ptr<const CVT::TransformationSetC>> transformationSets;

    struct {
        BSS::TSK::SubjectC rtme, refStationData, refLinkDown;
    } subjects;

private:
    std::optional<ReferenceStationT> findSender() const;
    bool isWelcome(const CCF::NtripConfigItemC& access) const;

    std::optional<ReferenceStationT> m_oStation;
    std::pair<unsigned long, unsigned long> m_oRecord;
    /** The first and the last correction, and the beginning of the search for the ambiguities. */
    std::int64_t m_llFirst = 0;
    std::int64_t m_llLast = 0;
    std::int64_t m_llAmbiguities = 0;
};

}  // namespace SIM
