#pragma once

#include "ODM/TotalStation.h"

namespace ODM {

/** The status of a point whose position follows the backsight of its station. */
inline constexpr unsigned long ST_FollowsBacksight = 0x200;

/** Whether the application sets up the total station; null does not. */
bool IsSetup(const DbApplicationRefC& application);

}  // namespace ODM
