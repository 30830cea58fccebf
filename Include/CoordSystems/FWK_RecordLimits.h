#pragma once

#include "CVT_Parameters.h"

namespace FWK {

// Whether the user could enter these numbers on a page. Ask this for all that is received or read from a
// file, too: wrong parameters would move all coordinates by thousands of kilometres.

bool IsPossibleEllipsoid(double semiMajorAxis, double flattening);
bool IsWithinLimits(const CVT::PrjParamC& projection);
bool IsWithinLimits(const CVT::TrfParamC& transformation);

}  // namespace FWK
