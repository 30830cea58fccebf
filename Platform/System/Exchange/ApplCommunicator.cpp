/*
 * Passes messages between the simulation and the application: Send queues one and announces its
 * reference, GetApplMessage hands it over once, and WriteApplMessage collects the answers.
 */
#include "CPI_Sensor.h"

#include <algorithm>

namespace CPI {

long ApplCommunicatorC::GetApplMessage(unsigned short reference, ApplMessageInfoC& info,
                                       unsigned char* buffer, unsigned long& length, unsigned long& data)
{
    const auto message = std::ranges::find(m_aWaiting, reference, &MessageT::reference);
    if (message == m_aWaiting.end())
        return RC_NA;
    info = message->info;
    length = message->bytes.size();
    data = message->data;
    // The caller's buffer must hold the whole message; Send has cut it to at most LENGTH_MAX
    // bytes.
    std::ranges::copy(message->bytes, buffer);
    m_aWaiting.erase(message);
    return RC_OK;
}

long ApplCommunicatorC::WriteApplMessage(unsigned short reference, const ApplMessageInfoC& info,
                                         const unsigned char* buffer, unsigned long length,
                                         unsigned long data)
{
    if (length > LENGTH_MAX)
        return RC_IVPARAM;
    m_aAnswers.push_back({reference, info, {buffer, buffer + length}, data});
    return RC_OK;
}

void ApplCommunicatorC::Send(const MessageT& message)
{
    // Queued before the notification, so that a listener can fetch the message while it is being
    // notified.
    MessageT& waiting = m_aWaiting.emplace_back(message);
    waiting.bytes.resize(std::min(waiting.bytes.size(), std::size_t(LENGTH_MAX)));
    m_oMessage.notify(waiting.reference, waiting.data);
}

}  // namespace CPI
