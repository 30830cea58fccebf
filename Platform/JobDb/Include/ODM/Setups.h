#pragma once

#include "ODM/Points.h"
#include "ODM/TotalStation.h"

namespace ODM {

/** The status of a point whose position follows the backsight of its station. */
inline constexpr unsigned long ST_FollowsBacksight = 0x200;

/** True for a backsight that a setup aimed at before anybody knew its coordinates:
 * it is a direction, no place. */
inline bool IsUnknownBacksight(const DbTechnicalPointRefC& point)
{
    constexpr auto UNKNOWN = DbTechnicalPointC::ST_UnknownBacksight;
    return (point->GetStatus() & UNKNOWN) == UNKNOWN;
}

/** True when the application sets up the total station; false for null. */
bool IsSetup(const DbApplicationRefC& application);

}  // namespace ODM
