#pragma once

#include "Framework/FWK_Messages.h"

#include <functional>

namespace FWK {

/** What a message is about that nobody asked for. Of a state only the newest message counts. */
enum AboutT : unsigned {
    /** Told for its own sake: they come in their order, of one number only the latest few. */
    ABOUT_NEWS,
    ABOUT_BATTERY,
    ABOUT_POWER_SUPPLY,
    ABOUT_SATELLITES,
    ABOUT_REFERENCE,
    ABOUT_RECEIVER,
    ABOUT_NTRIP,
    ABOUT_CARD,
    /** And the number of the device. */
    ABOUT_SPACE,
    /** And the number of the port. */
    ABOUT_PORT = 100
};

/**
 * Shows a message that nobody asked for, one at a time. A newer one about the same state takes its place,
 * also on the screen. It waits while the user types. What follows from the answer stands in then, which is
 * not called when the message goes unanswered.
 */
void Announce(const MsgDefC& message, unsigned about, std::function<void(unsigned long answer)> then = {});

/** What was told about the state holds no longer: its message goes, also from the screen. */
void Withdraw(unsigned about);

/** As long as one of these lives, announcements wait; one that was on the screen comes back. */
class AnnouncementsHeldC {
public:
    AnnouncementsHeldC();
    AnnouncementsHeldC(const AnnouncementsHeldC&) = delete;
    AnnouncementsHeldC& operator=(const AnnouncementsHeldC&) = delete;
    ~AnnouncementsHeldC();
};

}  // namespace FWK
