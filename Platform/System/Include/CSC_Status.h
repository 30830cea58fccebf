#pragma once

#include "BSS_Task.h"
#include "BSS_Time.h"
#include "CPI_Results.h"

#include <cstdint>

namespace CSC {

/** The state of the receiver. Getters answer 0 when they filled their outputs. */
class CommonStatusControllerC {
public:
    /** A position that does not exist. */
    static constexpr unsigned short NO_POSITION = 65535;

    /** Event 3: a position, data: class << 16 | subclass. Event 0: none. */
    BSS::TSK::SubjectC* getPositionTypeSubject();

    /** Event: handle of the new position with data 0, or NO_POSITION with data 1. */
    BSS::TSK::SubjectC* getUserPositionSubject();

    /** Event: real-time mode, 0 none, 1 rover, 2 reference. */
    BSS::TSK::SubjectC* getRtmeSubject();

    /** These five: look again. */
    BSS::TSK::SubjectC* getTrackingModeSubject();
    BSS::TSK::SubjectC* getVisibleSatsSubject();
    BSS::TSK::SubjectC* getTrackedSatsSubject();
    BSS::TSK::SubjectC* getUsedSatsSubject();
    BSS::TSK::SubjectC* getGlonassSubject();

    /** Event and data 1: the antenna stands still. */
    BSS::TSK::SubjectC* getStaticFlagSubject();

    /** Event 0, data: bit 0 online. */
    BSS::TSK::SubjectC* getOnlineSubject();

    /** Event 0: new data. */
    BSS::TSK::SubjectC* getAsciiInputSubject();

    /** Event 0: new data of the reference station; 1: no change. */
    BSS::TSK::SubjectC* getRefStationDataSubject();

    BSS::TSK::SubjectC* getDopLimitSubject();
    BSS::TSK::SubjectC* getLoLSubject();
    BSS::TSK::SubjectC* getBadRefPosSubject();
    BSS::TSK::SubjectC* getBadRefOutPosSubject();
    BSS::TSK::SubjectC* getRtkInfoMsgSubject();
    BSS::TSK::SubjectC* getCmrHaventaMsgCheckSubject();

    /** Event 0: no corrections any more. */
    BSS::TSK::SubjectC* getRefLinkDownSubject();

    /** Event 1 or 2, data: port. */
    BSS::TSK::SubjectC* getMEConnStatusSubject();

    enum TransformationEventT {
        NC_NEW_TRANSFORMATION_SET_RECEIVED = 1,
        NC_CURRENT_TRANSFORMATION_SET_CHANGED = 2,
        NC_TRANSMISSION_OF_TRFSET_STOPPED = 3
    };
    BSS::TSK::SubjectC* getRtcm3TrafoMsgSubject();
};

}  // namespace CSC
