#include "MissedCorner.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/WayBetween.h"

#include "GMP_Geometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace FWK {

namespace {

using PlaceT = CornersT::value_type;

double Way(const PlaceT& a, const PlaceT& b) { return std::hypot(b.first - a.first, b.second - a.second); }

/** Twice the size of the triangle; negative when its corners follow each other clockwise. */
double Turn(const PlaceT& a, const PlaceT& b, const PlaceT& c)
{
    return (b.first - a.first) * (c.second - a.second) - (c.first - a.first) * (b.second - a.second);
}

bool Cross(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& d)
{
    return Turn(c, d, a) * Turn(c, d, b) < 0 && Turn(a, b, c) * Turn(a, b, d) < 0;
}

/** By 135 degrees or more. */
bool TurnsBack(const PlaceT& from, const PlaceT& at, const PlaceT& to)
{
    const double along =
        (from.first - at.first) * (to.first - at.first) + (from.second - at.second) * (to.second - at.second);
    return along > std::numbers::sqrt2 / 2 * Way(from, at) * Way(at, to);
}

/** The corners of a line or area without curves and splines, else none. */
CornersT StraightCorners(const GMP::SegmentCollectionC& shape)
{
    constexpr double RADIUS = 6'378'137;
    for (int i = 0; i < shape.GetSegmentCount(); ++i)
        if (shape.GetSegment(i)->GetGeometryType() != GMP::GeometryBaseC::GT_LINE)
            return {};
    const auto vertices = shape.vertices();
    const auto& reference = shape.GetSpatialReference();
    const bool isGeographic = reference && reference->GetType() == GMP::SpatialReferenceC::SR_GEOGRAPHIC;
    const double north = isGeographic ? RADIUS : 1;
    const double east = isGeographic ? RADIUS * std::cos(vertices.front().GetY()) : 1;
    CornersT corners;
    for (const GMP::VertexC& vertex : vertices)
        corners.emplace_back(vertex.GetX() * east, vertex.GetY() * north);
    return corners;
}

/** The open line or area when it ends at the stored point, else null. */
GMP::RefCountPtrC<GMP::GeometryC> OpenThatEndsAt(const ODM::DbTechnicalPointRefC& stored)
{
    const auto feature = LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
    const auto geometry = feature.IsNull() ? GMP::RefCountPtrC<GMP::GeometryC>() : feature->GetGeometry();
    const auto* const shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    const auto vertices = shape ? shape->vertices() : std::vector<GMP::VertexC>();
    return !vertices.empty() && vertices.back().GetID() == stored.GetUniqueId()
               ? geometry
               : GMP::RefCountPtrC<GMP::GeometryC>();
}

}  // namespace

int SideMissing(const CornersT& corners, bool isArea, double uncertain)
{
    constexpr size_t FEWEST = 3;
    constexpr double LONGEST_DETOUR = 0.5, LEAST_BESIDE = 0.02, FROM_OTHERS = 0.1;
    constexpr double LONGEST_WAY = 1.3, STRAIGHT_WAY = 1.01, SURELY = 3;
    if (corners.size() < FEWEST)
        return -1;
    const PlaceT &last = corners.back(), &end = corners[corners.size() - 2];
    const auto detour = [&](size_t side) {
        const PlaceT &from = corners[side], &to = corners[side + 1];
        return Way(from, last) + Way(last, to) - Way(from, to);
    };
    size_t side = 0;
    for (size_t i = 1; i + 2 < corners.size(); ++i)
        if (detour(i) < detour(side))
            side = i;
    const PlaceT &from = corners[side], &to = corners[side + 1];
    const double back = Way(end, last);
    // Who closes an outline by hand comes only near its first corner.
    if (detour(side) > LONGEST_DETOUR * back ||
        std::min(Way(from, last), Way(last, to)) < std::max(FROM_OTHERS * back, SURELY * uncertain))
        return -1;
    // Beside a narrow wall, the line goes back without crossing itself. Around a path with a curve, the side
    // back to the first corner mostly crosses others until the last corner is measured.
    const bool isBesideEnd = side + 3 == corners.size();
    const double beside = std::abs(Turn(from, to, last)) / Way(from, to);
    if (beside > std::max(LEAST_BESIDE * back, SURELY * uncertain) &&
        (Cross(end, last, from, to) || (isArea && isBesideEnd && Cross(corners.front(), last, from, to))))
        return static_cast<int>(side);
    // Along a path it runs back over itself. The outline of an area may do so in a narrow corner.
    double between = Way(last, to);
    for (size_t i = side + 1; i + 2 < corners.size(); ++i)
        between += Way(corners[i], corners[i + 1]);
    const bool isOver = side + 4 < corners.size() && detour(side) < FROM_OTHERS * back &&
                        between < LONGEST_WAY * back && TurnsBack(corners[corners.size() - 3], end, last);
    // A post lies on the line of its straight fence, the other face of a wall beside it.
    const bool isPost =
        beside < std::min(LEAST_BESIDE * back, SURELY * uncertain) && between < STRAIGHT_WAY * back;
    return (isOver || isPost) && !isArea ? static_cast<int>(side) : -1;
}

std::pair<StringC, StringC> MissedSide(const ODM::DbTechnicalPointRefC& stored)
{
    const auto geometry = OpenThatEndsAt(stored);
    const auto* const shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    if (!shape)
        return {};
    float quality = 0;
    stored->GetPosition().CalculateCQ(SDI::PositionC::CQ_POSITION, quality);
    const bool isArea = shape->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
    const int side = SideMissing(StraightCorners(*shape), isArea, quality);
    if (side < 0)
        return {};
    const auto idAt = [&](int corner) {
        const unsigned long point = shape->vertices()[static_cast<size_t>(corner)].GetID();
        return DBCommonFunctionsC::GetPointId(
            ODM::DbTechnicalPointExtentC(MeasJob()).CreateRefForUniqueId(point));
    };
    return {idAt(side), idAt(side + 1)};
}

double JumpTo(const ODM::DbTechnicalPointRefC& stored)
{
    constexpr size_t FEWEST = 3;
    const auto geometry = OpenThatEndsAt(stored);
    const auto* const shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    const CornersT corners = shape ? StraightCorners(*shape) : CornersT();
    if (corners.size() < FEWEST)
        return 0;
    const double jump = Way(corners[corners.size() - 2], corners.back());
    double longest = 0;
    for (size_t i = 0; i + 2 < corners.size(); ++i)
        longest = std::max(longest, Way(corners[i], corners[i + 1]));
    return IsJump(jump, longest) ? jump : 0;
}

}  // namespace FWK
