#pragma once

#include "BSS_Task.h"

#include <deque>
#include <optional>

namespace SIM {

/** Takes in what comes one after the other. Each value has its own event, and who hears the event finds just
 * that value, also when the next ones have come already. */
template <class Value>
class InboxC {
public:
    void take(Value value, unsigned short event = 0)
    {
        m_aComing.push_back(std::move(value));
        m_oSubject.notify(event);
    }

    /** The value of the last event; none before the first. */
    const std::optional<Value>& last() const { return m_oLast; }
    BSS::TSK::SubjectC* subject() { return &m_oSubject; }

private:
    BSS::TSK::SubjectC m_oSubject;
    std::deque<Value> m_aComing;
    std::optional<Value> m_oLast;
    /** Connected before all others, it hears of each event first. */
    BSS::TSK::ConnectionT m_oNext = m_oSubject.connect([this](unsigned short, unsigned long) {
        m_oLast = std::move(m_aComing.front());
        m_aComing.pop_front();
    });
};

}  // namespace SIM
