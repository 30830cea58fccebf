#include "CSC_Status.h"

#include "SIM_Instrument.h"
#include "SIM_Receiver.h"

using BSS::TSK::SubjectC;

namespace CSC {

namespace {

SIM::ReceiverC& receiver()
{
    return SIM::InstrumentC::Instance().receiver();
}

}  // namespace

SubjectC* CommonStatusControllerC::getPositionTypeSubject()
{
    return &receiver().subjects.positionType;
}

SubjectC* CommonStatusControllerC::getUserPositionSubject()
{
    return &receiver().subjects.userPosition;
}

SubjectC* CommonStatusControllerC::getRtmeSubject()
{
    return &receiver().subjects.rtme;
}

SubjectC* CommonStatusControllerC::getTrackingModeSubject()
{
    return &receiver().subjects.trackingMode;
}

SubjectC* CommonStatusControllerC::getVisibleSatsSubject()
{
    return &receiver().subjects.visibleSats;
}

SubjectC* CommonStatusControllerC::getTrackedSatsSubject()
{
    return &receiver().subjects.trackedSats;
}

SubjectC* CommonStatusControllerC::getUsedSatsSubject()
{
    return &receiver().subjects.usedSats;
}

SubjectC* CommonStatusControllerC::getGlonassSubject()
{
    return &receiver().subjects.glonass;
}

SubjectC* CommonStatusControllerC::getStaticFlagSubject()
{
    return &receiver().subjects.staticFlag;
}

SubjectC* CommonStatusControllerC::getOnlineSubject()
{
    return &receiver().subjects.online;
}

SubjectC* CommonStatusControllerC::getAsciiInputSubject()
{
    return &receiver().subjects.asciiInput;
}

SubjectC* CommonStatusControllerC::getRefStationDataSubject()
{
    return &receiver().subjects.refStationData;
}

SubjectC* CommonStatusControllerC::getDopLimitSubject()
{
    return &receiver().subjects.dopLimit;
}

SubjectC* CommonStatusControllerC::getLoLSubject()
{
    return &receiver().subjects.lossOfLock;
}

SubjectC* CommonStatusControllerC::getBadRefPosSubject()
{
    return &receiver().subjects.badRefPos;
}

SubjectC* CommonStatusControllerC::getBadRefOutPosSubject()
{
    return &receiver().subjects.badRefOutPos;
}

SubjectC* CommonStatusControllerC::getRtkInfoMsgSubject()
{
    return &receiver().subjects.rtkInfoMsg;
}

SubjectC* CommonStatusControllerC::getCmrHaventaMsgCheckSubject()
{
    return &receiver().subjects.cmrMsgCheck;
}

SubjectC* CommonStatusControllerC::getRefLinkDownSubject()
{
    return &receiver().subjects.refLinkDown;
}

SubjectC* CommonStatusControllerC::getMEConnStatusSubject()
{
    return &receiver().subjects.measEngineConnection;
}

SubjectC* CommonStatusControllerC::getRtcm3TrafoMsgSubject()
{
    return &receiver().subjects.transformationMsg;
}

}  // namespace CSC
