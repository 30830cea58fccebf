/*
 * Compares the distance between two positions with their combined uncertainty.
 */
#include "Way.h"

#include "MAT.h"

#include <cmath>

namespace FWK {

bool IsWay(const SDI::PositionC& from, const SDI::PositionC& to, SDI::PositionC::CQKindT kind)
{
    constexpr double CLEARLY_LONGER = 3;
    double azimuth = 0, zenith = 0, slope = 0, horizontal = 0, height = 0;
    MAT::Inverse(azimuth, zenith, slope, horizontal, height, from, to);
    float uncertain = 0, other = 0;
    from.CalculateCQ(kind, uncertain);
    to.CalculateCQ(kind, other);
    // Uncertainties of 0.3 and 0.4 combine to 0.5, so the distance must be more than 1.5.
    return (kind == SDI::PositionC::CQ_POSITION ? horizontal : slope) >
           CLEARLY_LONGER * std::hypot(uncertain, other);
}

}  // namespace FWK
