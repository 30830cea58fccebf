#pragma once

#include "GUI_Desktop.h"

namespace GUI {

/** A person needs so many milliseconds to see what has changed on the screen. */
inline constexpr long long TIME_TO_READ = 400;

/** Milliseconds between two keys after which a user has looked at the screen; whoever types on sooner has
 * not. */
inline constexpr long long TIME_TO_LOOK_UP = 800;

/** Milliseconds without a key after which an entry is over, even with gloves on. */
inline constexpr long long BETWEEN_KEYS = 3000;

/** Whether a person works the instrument. Then a key or tap does not count when it comes too soon for the
 * person to have read what it answers. Scripts and tests know the screen before they press. */
void SetRead(bool byPerson);

/** Whether the user is filling in a page: the last key or tap is so recent that the next entry may follow. A
 * page that uses the entries by itself, as for automatic points, waits until this is over. */
bool IsFillingIn();

/** While an object lives, handlers that wait do so for something that the user did not ask for: any key ends
 * the wait, and then does what it always does. */
using WaitGivesWayC = ScopeLockC<struct WaitTagT>;

}  // namespace GUI
