#pragma once

#include "GUI_Desktop.h"

namespace GUI {

/** A person needs so many milliseconds to see what has changed on the screen. */
inline constexpr long long TIME_TO_READ = 400;

/** Whoever writes on sooner has not looked up. */
inline constexpr long long TIME_TO_LOOK_UP = 800;

/** Longer than between the keys of one entry, also with gloves on. */
inline constexpr long long BETWEEN_KEYS = 3000;

/** From now on a person looks at the screen: what they have not had the time to read takes no answer. Scripts
 * and tests look before they press. */
void SetRead(bool byPerson);

/** The user has just typed something, or come to a line or page where the next entry may begin: what takes
 * the entries by itself waits until their hands rest. */
bool IsFillingIn();

/** While one lives, handlers wait for what the user did not ask for: whatever they press ends the wait, and
 * does what it does without it. */
using WaitGivesWayC = ScopeLockC<struct WaitTagT>;

}  // namespace GUI
