#pragma once

#include "GUI_Config.h"
#include "MAT.h"

namespace FWK {

/** The unit in which the instrument shows lengths. Feet and inches are a way to show feet. */
inline MAT::DistanceUnitT LengthUnit()
{
    constexpr MAT::DistanceUnitT UNITS[] = {MAT::DIST_METRE,   MAT::DIST_INT_FOOT, MAT::DIST_INT_FOOT,
                                            MAT::DIST_US_FOOT, MAT::DIST_US_FOOT,  MAT::DIST_KILOMETRE,
                                            MAT::DIST_US_MILE};
    return UNITS[GUI::ConfigC::Instance()->GetUnitDistance()];
}

}  // namespace FWK
