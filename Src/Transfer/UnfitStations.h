#pragma once

#include "Points/FWK_PointListIterator.h"

namespace FWK {

/** The stations that a survey has made by itself behind others: nobody knows how their points lie to those of
 * the others. Only points that pass the filter count. */
std::vector<StringC> StationsThatDoNotFit(const ODM::DbDatabaseC* job, const DMPointFilterSettingC& filter);

}  // namespace FWK
