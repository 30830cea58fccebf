#pragma once

#include "Framework/FWK_Messages.h"

#include <functional>

namespace FWK {

/** What an announcement is about: news, or a state of the instrument. About a state only the newest message
 * is shown. */
enum AboutT : unsigned {
    /** Events, no state: they are shown in their order. The same text waits only once, and of one message
     * number at most the latest three. */
    ABOUT_NEWS,
    ABOUT_BATTERY,
    ABOUT_POWER_SUPPLY,
    ABOUT_SATELLITES,
    ABOUT_REFERENCE,
    ABOUT_RECEIVER,
    ABOUT_NTRIP,
    ABOUT_CARD,
    /** How much space a memory device has: ABOUT_SPACE plus the number of the device. */
    ABOUT_SPACE,
    /** How a port connects: ABOUT_PORT plus the number of the port. */
    ABOUT_PORT = 100
};

/**
 * Shows a message that the user did not ask for, such as that of a low battery. It waits while the user types
 * and while another announcement is on the screen. A newer message about the same state replaces it, also on
 * the screen. `then` is called with the answer, even when a change of the sensor has closed the message. It
 * is not called when the message was replaced or withdrawn.
 */
void Announce(const MsgDefC& message, unsigned about, std::function<void(unsigned long answer)> then = {});

/** Call this when the state no longer holds, such as a low battery that is charged again: its message goes,
 * also from the screen. */
void Withdraw(unsigned about);

/** Holds announcements back as long as it lives. An announcement whose box is closed meanwhile is shown again
 * afterwards. */
class AnnouncementsHeldC {
public:
    AnnouncementsHeldC();
    AnnouncementsHeldC(const AnnouncementsHeldC&) = delete;
    AnnouncementsHeldC& operator=(const AnnouncementsHeldC&) = delete;
    ~AnnouncementsHeldC();
};

}  // namespace FWK
