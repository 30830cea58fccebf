#pragma once

#include "CVT_Converter.h"
#include "Step.h"

namespace CVT {

/** Adds the steps from latitude and longitude on the ellipsoid to north and east; throws ErrorC. */
void addProjection(StepsT& steps, const PrjParamC& parameters, const EllipsoidC& ellipsoid);

}  // namespace CVT
