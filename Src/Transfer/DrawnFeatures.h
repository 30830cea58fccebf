#pragma once

#include "ODM/UsedIds.h"

#include <algorithm>

namespace FWK {

/** False of a line or area that was opened by mistake: it has no second corner. With one corner it is stored
 * as running from there to itself. */
inline bool IsDrawn(const ODM::FeaturePointsC& feature)
{
    const auto& points = feature.points;
    // Corners that came with a file may belong to no point: their id is 0.
    return points.size() > 1 && std::ranges::any_of(points, [&](unsigned long point) {
               return !point || point != points.front();
           });
}

}  // namespace FWK
