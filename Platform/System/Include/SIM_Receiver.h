#pragma once

#include "BSS_Task.h"

namespace SIM {

/** The satellite receiver. */
class ReceiverC {
public:
    struct {
        BSS::TSK::SubjectC positionType, userPosition, rtme, trackingMode, visibleSats, trackedSats, usedSats,
            glonass, staticFlag, online, asciiInput, refStationData, dopLimit, lossOfLock, badRefPos,
            badRefOutPos, rtkInfoMsg, cmrMsgCheck, refLinkDown, measEngineConnection, transformationMsg,
            rawDataLogging, lessFiveSats, waasReset, autoLoggingBeep;
    } subjects;
};

}  // namespace SIM
