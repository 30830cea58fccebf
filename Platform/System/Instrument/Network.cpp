/*
 * Keeps the start time of the online state, cleared when offline, and announces only changes.
 */
#include "SIM_Network.h"

namespace SIM {

void NetworkC::setOnline(bool online)
{
    if (online == isOnline())
        return;
    BSS::TIM::ModJulC now;
    now.setFromCurrentTime();
    m_oStart = online ? BSS::TIM::GpsC(now) : BSS::TIM::GpsC();
    subjects.online.notify(0, online);
}

}  // namespace SIM
