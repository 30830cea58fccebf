#pragma once

#include "CVT_Parameters.h"

namespace FWK {

// Whether the user could enter these numbers. What comes from elsewhere is asked as well: with others all
// coordinates would follow it thousands of kilometres away.

bool IsPossibleEllipsoid(double semiMajorAxis, double flattening);
bool IsWithinLimits(const CVT::PrjParamC& projection);
bool IsWithinLimits(const CVT::TrfParamC& transformation);

}  // namespace FWK
