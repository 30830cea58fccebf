/*
 * Turns reports from the receiver and its links into short notes, announcements, beeps and log
 * entries. Attach ties the handlers to the subjects of the status controller and the configurator,
 * and these call them until Detach. Most handlers judge a report by itself and by the current
 * settings; the one for the position type compares it with the report before, because it tells of
 * changes and not of states.
 */
#include "Start/FWK_ReceiverEvents.h"

#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_StatusController.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CCF_Version.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "RSC_Beep.h"
#include "SDI_Position.h"
#include "Tokens/Start.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

/** Older firmware does not work with this software. */
bool IsTooOld(const CDV::RxVersionInfoC& receiver)
{
    constexpr std::uint8_t KIND_WITH_OWN_NUMBERS = 3;
    const std::pair version(receiver.version.getVersionNumber(), receiver.version.getRelease());
    // Pairs compare the version number first, and the release only when the numbers are equal. For
    // the kind with its own numbers 6.97 is the oldest that passes: 6.96 and 5.99 are too old,
    // 6.100 and 7.0 are not. For the others the limit is 1.68.
    return receiver.receiverKind == KIND_WITH_OWN_NUMBERS ? version < std::pair(6u, 97u)
                                                          : version < std::pair(1u, 68u);
}

}  // namespace

void ReceiverEventsC::Attach()
{
    // Either source may be absent; its events are then left out and the other source is still
    // attached.
    if (auto* status = StatusController()) {
        // This subject has an observer of its own, so that OnBaseMessageCheck can end it alone
        // while the others go on.
        m_oBaseMessageObserver.AttachHandle(status->getCmrHaventaMsgCheckSubject());
        m_oObservers.Attach(status->getDopLimitSubject(), this, &ReceiverEventsC::OnDopLimit);
        m_oObservers.Attach(status->getPositionTypeSubject(), this, &ReceiverEventsC::OnPositionType);
        m_oObservers.Attach(status->getLoLSubject(), this, &ReceiverEventsC::OnLossOfLock);
        m_oObservers.Attach(status->getMEConnStatusSubject(), this, &ReceiverEventsC::OnPortConnStatus);
        m_oObservers.Attach(status->getRefLinkDownSubject(), this, &ReceiverEventsC::OnRefLinkDown);
        m_oObservers.Attach(status->getBadRefPosSubject(), this, &ReceiverEventsC::OnBadRefPosition);
        m_oObservers.Attach(status->getBadRefOutPosSubject(), this, &ReceiverEventsC::OnBadRefPosition);
        m_oObservers.Attach(status->getRtkInfoMsgSubject(), this, &ReceiverEventsC::OnRtkInfoMessage);
    }
    if (auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator())
        m_oObservers.Attach(configurator->getRxVersionInfoSubject(), this, &ReceiverEventsC::OnRCSAttach);
}

void ReceiverEventsC::Detach()
{
    m_oBaseMessageObserver.Detach();
    m_oObservers.DetachAll();
}

void ReceiverEventsC::OnBaseMessageCheck(unsigned short, unsigned long)
{
    // Detaching before the announcement makes this a single message: further reports are not heard
    // until the observer is attached again.
    m_oBaseMessageObserver.Detach();
    Announce(MsgDefC(MSG_REFERENCE_MESSAGE), ABOUT_REFERENCE);
}

/** Tells the user once that the limit is exceeded; a survey goes on telling it. */
void ReceiverEventsC::OnDopLimit(unsigned short event, unsigned long)
{
    if (event == 1 &&
        ConfigGpsQualityControlC::Instance()->GetCQControl() != ConfigGpsQualityControlC::CQ_Off)
        Tell(DOP_LIMIT_EXCEEDED_TOK);
}

void ReceiverEventsC::OnPositionType(unsigned short kind, unsigned long type)
{
    using PositionT = SDI::PositionC;
    const bool hasPosition = kind == 2 || kind == 3;
    // Two values are packed into one number, the first from bit 16 upwards and the second in the
    // lower 16 bits: 0x00030002 gives 3 and 2. Kinds other than 2 and 3 bring no position,
    // whatever the number holds.
    const PositionTypeT now = hasPosition ? PositionTypeT{type >> 16, type & 0xFFFF} : NO_POSITION;
    // The new type is stored before anything is decided, so that a report which leads to no
    // message is still the one the next is compared with.
    const PositionTypeT before = std::exchange(m_oPositionType, now);
    const bool wasFixed = before.subClass == PositionT::SUBCLASS_GNSS_FIXED;
    const bool isFixed = now.subClass == PositionT::SUBCLASS_GNSS_FIXED;
    if (now.coordinateClass == PositionT::CLASS_NAVIGATED &&
        before.coordinateClass == PositionT::CLASS_MEASURED) {
        // On the fall from measured to navigated the user learns which solution was lost. If it
        // was neither fixed nor code, nothing is told.
        if (wasFixed || before.subClass == PositionT::SUBCLASS_GNSS_CODE)
            Tell(wasFixed ? FIXED_SOLUTION_LOST_TOK : CODE_SOLUTION_LOST_TOK);
    } else if (now.coordinateClass == PositionT::CLASS_MEASURED && wasFixed != isFixed) {
        // Within measured positions only a change of the fixed state counts. The sequence not
        // fixed, fixed, fixed, not fixed gives a beep at the second report, nothing at the third
        // and the message at the fourth.
        isFixed ? RSC::Beep(RSC::BEEP_DONE) : Tell(FIXED_SOLUTION_LOST_TOK);
    }
}

void ReceiverEventsC::OnLossOfLock(unsigned short, unsigned long)
{
    CCF::SatSettingsConfigC settings;
    // The beep setting governs the message and the log entry as well. Settings that cannot be read
    // silence all three.
    if (settings.get() == RC_OK && settings.lossOfLockBeep) {
        Tell(ALL_SATELLITES_LOST_TOK);
        RSC::Beep(RSC::BEEP_WARNING);
        LogMessage("Complete loss of lock");
    }
}

void ReceiverEventsC::OnPortConnStatus(unsigned short status, unsigned long port)
{
    constexpr unsigned short DISCONNECTED = 1;
    constexpr unsigned short CONNECTED = 2;
    if (status == DISCONNECTED || status == CONNECTED) {
        // The token's text serves as the format into which the short name of the port is put.
        const StringC text(0, status == CONNECTED ? PORT_CONNECTED_TOK : PORT_DISCONNECTED_TOK);
        Tell(StringC().Format(text, DevicesModelC::GetPortShortName(static_cast<unsigned int>(port))));
    }
}

void ReceiverEventsC::OnRefLinkDown(unsigned short code, unsigned long)
{
    if (code == 0)
        Tell(REFERENCE_LINK_DOWN_TOK);
}

void ReceiverEventsC::OnBadRefPosition(unsigned short, unsigned long) { Tell(BAD_REFERENCE_POSITION_TOK); }

void ReceiverEventsC::OnRCSAttach(unsigned short code, unsigned long)
{
    constexpr unsigned short ATTACHED = 1;
    CDV::RxVersionInfoC receiver;
    // The version is asked for only on attaching, and a failed reading gives no warning.
    if (code == ATTACHED &&
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getRxVersionInfo(receiver) == RC_OK &&
        IsTooOld(receiver))
        Announce(MsgDefC(MSG_RECEIVER_TOO_OLD), ABOUT_RECEIVER);
}

void ReceiverEventsC::OnRtkInfoMessage(unsigned short, unsigned long)
{
    using InputT = CCF::RtmeInConfigItemC;
    char text[256] = "";
    CCF::RtmeInConfigC input;
    if (StatusController()->getRtmeInInformationMessage(text, sizeof text) != RC_OK || input.get() != RC_OK ||
        input.items.empty())
        return;
    // Logging and showing are separate bits of the first item: with both set the text goes both
    // ways, with neither it is dropped.
    if (input.items.front().informationMessages & InputT::INFO_MESSAGES_LOG)
        LogMessage(text);
    if (input.items.front().informationMessages & InputT::INFO_MESSAGES_SHOW)
        Announce(MsgDefC(MSG_REFERENCE_SAYS, 0, text), ABOUT_NEWS);
}

}  // namespace FWK
