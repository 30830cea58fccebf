#pragma once

#include "BSS_Task.h"

#include <deque>
#include <optional>

namespace SIM {

/** Hands on values that come one after the other. Each has an event of its own: whoever hears it finds this
 * value in last(), even when newer ones have come already. */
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
    /** This listener is the first one connected, so it hears each event first and last() is ready for the
     * others. */
    BSS::TSK::ConnectionT m_oNext = m_oSubject.connect([this](unsigned short, unsigned long) {
        m_oLast = std::move(m_aComing.front());
        m_aComing.pop_front();
    });
};

}  // namespace SIM
