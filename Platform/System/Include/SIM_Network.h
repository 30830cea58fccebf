#pragma once

#include "BSS_Task.h"
#include "BSS_Time.h"

namespace SIM {

/** The instrument's connection to the internet. */
class NetworkC {
public:
    bool isOnline() const { return m_oStart.isSet(); }

    /** When the connection began; not set while there is none. */
    const BSS::TIM::GpsC& start() const { return m_oStart; }

    void setOnline(bool online);

    /** Event 0, data: 1 online, else 0. */
    struct {
        BSS::TSK::SubjectC online;
    } subjects;

private:
    BSS::TIM::GpsC m_oStart;
};

}  // namespace SIM
