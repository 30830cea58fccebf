#pragma once

#include "BSS_Task.h"
#include "BSS_Time.h"
#include "CPI_Results.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <cstdint>

namespace CSC {

/** The state of the receiver. Getters answer 0 when they filled their outputs. */
class CommonStatusControllerC {
public:
    /** A position that does not exist. */
    static constexpr unsigned short NO_POSITION = 65535;

    /** Event 3: a position, data: class << 16 | subclass. Event 0: none. */
    BSS::TSK::SubjectC* getPositionTypeSubject() { return &m_oPositionType; }

    /** Event: handle of the new position with data 0, or NO_POSITION with data 1. */
    BSS::TSK::SubjectC* getUserPositionSubject() { return &m_oUserPosition; }

    /** Event: real-time mode, 0 none, 1 rover, 2 reference. */
    BSS::TSK::SubjectC* getRtmeSubject() { return &m_oRtme; }

    /** These five: look again. */
    BSS::TSK::SubjectC* getTrackingModeSubject() { return &m_oTrackingMode; }
    BSS::TSK::SubjectC* getVisibleSatsSubject() { return &m_oVisibleSats; }
    BSS::TSK::SubjectC* getTrackedSatsSubject() { return &m_oTrackedSats; }
    BSS::TSK::SubjectC* getUsedSatsSubject() { return &m_oUsedSats; }
    BSS::TSK::SubjectC* getGlonassSubject() { return &m_oGlonass; }

    /** Event and data 1: the antenna stands still. */
    BSS::TSK::SubjectC* getStaticFlagSubject() { return &m_oStaticFlag; }

    /** Event 0, data: bit 0 online. */
    BSS::TSK::SubjectC* getOnlineSubject() { return &m_oOnline; }

    /** Event 0: new data. */
    BSS::TSK::SubjectC* getAsciiInputSubject() { return &m_oAsciiInput; }

    /** Event 0: new data of the reference station; 1: no change. */
    BSS::TSK::SubjectC* getRefStationDataSubject() { return &m_oRefStationData; }

    BSS::TSK::SubjectC* getDopLimitSubject() { return &m_oDopLimit; }
    BSS::TSK::SubjectC* getLoLSubject() { return &m_oLossOfLock; }
    BSS::TSK::SubjectC* getBadRefPosSubject() { return &m_oBadRefPos; }
    BSS::TSK::SubjectC* getBadRefOutPosSubject() { return &m_oBadRefOutPos; }
    BSS::TSK::SubjectC* getRtkInfoMsgSubject() { return &m_oRtkInfoMsg; }
    BSS::TSK::SubjectC* getCmrHaventaMsgCheckSubject() { return &m_oCmrMsgCheck; }

    /** Event 0: no corrections any more. */
    BSS::TSK::SubjectC* getRefLinkDownSubject() { return &m_oRefLinkDown; }

    /** Event 1 or 2, data: port. */
    BSS::TSK::SubjectC* getMEConnStatusSubject() { return &m_oMEConnStatus; }

    enum TransformationEventT {
        NC_NEW_TRANSFORMATION_SET_RECEIVED = 1,
        NC_CURRENT_TRANSFORMATION_SET_CHANGED = 2,
        NC_TRANSMISSION_OF_TRFSET_STOPPED = 3
    };
    BSS::TSK::SubjectC* getRtcm3TrafoMsgSubject() { return &m_oRtcm3TrafoMsg; }

private:
    BSS::TSK::SubjectC m_oPositionType, m_oUserPosition, m_oRtme, m_oTrackingMode, m_oVisibleSats,
        m_oTrackedSats, m_oUsedSats, m_oGlonass, m_oStaticFlag, m_oOnline, m_oAsciiInput, m_oRefStationData,
        m_oDopLimit, m_oLossOfLock, m_oBadRefPos, m_oBadRefOutPos, m_oRtkInfoMsg, m_oCmrMsgCheck,
        m_oRefLinkDown, m_oMEConnStatus, m_oRtcm3TrafoMsg;
};

} // namespace CSC
