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
    /** Of its radio. */
    int channel = 1;
    /** At the NTRIP caster. */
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

    /** The way by which corrections come works. */
    bool link = true;

    /** Corrections give no better solution than this here. */
    SolutionT best = SOLUTION_FIXED;

    /** What comes in at this GPS time. */
    void step(std::int64_t time);

    /** Where the corrections come from; none when they have stayed away too long. */
    const std::optional<ReferenceStationT>& station() const { return m_oStation; }

    /** The station sends observations of this satellite. Its sky is open, whatever hides ours. */
    bool observes(const SatelliteT& satellite) const;

    /** The record that the job has of this station: positions name it. 0 for none. */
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

    /** A known point gives them: the solution is fixed at once. */
    void solveAmbiguities() { m_llFirst = m_llAmbiguities = 0; }

    /** What the station sends beside its corrections. It is lost while none come in. */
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
