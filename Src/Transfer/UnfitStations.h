#pragma once

#include "Points/FWK_PointListIterator.h"

namespace FWK {

/** The stations that a survey has made by itself behind others: nobody knows how their points lie to those of
 * the others. Only these points count. */
std::vector<StringC> StationsThatDoNotFit(const ODM::DbDatabaseC* job,
                                          const ODM::DbTechnicalPointFilterListC& points);

}  // namespace FWK
