/*
 * Works through waiting requests one at a time: an answer counts only for the class at the front,
 * and then the next request is announced.
 */
#include "CMN_Accessor.h"
#include "CSC_Exchange.h"
#include "SIM_Instrument.h"

namespace CSC::AXC {

void ZuzExchangeControllerC::signalAnswer(unsigned short classId)
{
    if (m_aWaiting.empty() || m_aWaiting.front().classId != classId)
        return;
    // Taken out first, so the callback runs last and finds the queue already moved on.
    const WaitingT answered = std::move(m_aWaiting.front());
    m_aWaiting.pop_front();
    if (!m_aWaiting.empty())
        m_oRequest.notify(m_aWaiting.front().classId);
    answered.answered(answered.request);
}

}  // namespace CSC::AXC

CSC::AXC::ZuzExchangeControllerC* CMN::CommonSystemAccessorC::getZuzExchangeController()
{
    return SIM::InstrumentC::Instance().service<CSC::AXC::ZuzExchangeControllerC>();
}
