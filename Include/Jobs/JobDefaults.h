/*
 * Gives the usual limits between measurements of one point, and a table that ties each limit to
 * its getter and setter in the job. Code can read, set or compare the limits in one loop over the
 * table instead of naming them.
 */
#pragma once

#include "ODM/Database.h"

namespace FWK {

inline constexpr float AVERAGING_LIMIT_POSITION = 0.05F;
inline constexpr float AVERAGING_LIMIT_HEIGHT = 0.075F;
inline constexpr float DIFFERENCE_LIMIT = 0.07F;

/** A limit between measurements of one point. */
struct LimitT {
    float (ODM::DbJobC::*get)() const;
    void (ODM::DbJobC::*set)(const float&);
    float usual;
};

// The members need a job to work on: (job.*LIMITS[0].set)(LIMITS[0].usual) sets the position limit
// to 0.05. The six difference limits share 0.07. A limit without a row here is passed over by
// loops over the table.
inline constexpr LimitT LIMITS[] = {
    {&ODM::DbJobC::GetAvgLimitPos, &ODM::DbJobC::SetAvgLimitPos, AVERAGING_LIMIT_POSITION},
    {&ODM::DbJobC::GetAvgLimitHgt, &ODM::DbJobC::SetAvgLimitHgt, AVERAGING_LIMIT_HEIGHT},
    {&ODM::DbJobC::GetAbsDiffLimitEasting, &ODM::DbJobC::SetAbsDiffLimitEasting, DIFFERENCE_LIMIT},
    {&ODM::DbJobC::GetAbsDiffLimitNorthing, &ODM::DbJobC::SetAbsDiffLimitNorthing, DIFFERENCE_LIMIT},
    {&ODM::DbJobC::GetAbsDiffLimitHeight, &ODM::DbJobC::SetAbsDiffLimitHeight, DIFFERENCE_LIMIT},
    {&ODM::DbJobC::GetAbsDiffLimitCartesian_X, &ODM::DbJobC::SetAbsDiffLimitCartesian_X, DIFFERENCE_LIMIT},
    {&ODM::DbJobC::GetAbsDiffLimitCartesian_Y, &ODM::DbJobC::SetAbsDiffLimitCartesian_Y, DIFFERENCE_LIMIT},
    {&ODM::DbJobC::GetAbsDiffLimitCartesian_Z, &ODM::DbJobC::SetAbsDiffLimitCartesian_Z, DIFFERENCE_LIMIT},
};

/** Copies how a job averages: mode, limits and systems. True when the target averaged otherwise before. */
bool CopyAveraging(const ODM::DbJobC& source, ODM::DbJobC& target);
bool HoldsMeans(const ODM::DbDatabaseC* job);

}  // namespace FWK
