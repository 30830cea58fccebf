/*
 * Works out distances that help in surveying: the text for the way between two positions, the
 * place of a point to measure against, and the way to a drawn path. The functions keep no state
 * and do not call each other.
 */
#include "Points/WayBetween.h"

#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"

#include "GUI_Edit.h"
#include "MAT.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace FWK {

StringC WayBetween(const SDI::PositionC& from, const SDI::PositionC& to)
{
    constexpr auto PLACE = SDI::PositionC::CQ_POSITION;
    constexpr double LONGEST = 1e7;
    constexpr int CHARACTERS = 4;
    SDI::OptoMeasDataC way;
    // No text for positions that count as the same place, nor where no way can be calculated.
    if (MAT::SamePosition(from, to, PLACE, 0, AverageHelperC::BESIDE, 0) != MAT::PLACE_DIFFERS ||
        !MAT::IsWay(from, to, PLACE) || MAT::Inverse(way, from, to) == MAT::IMPOSSIBLE)
        return {};
    return GUI::EditDistanceCtrlC::Value2String(way.GetHorizontalDistance(), LONGEST, CHARACTERS);
}

// A control point may also have a measured position. That one is taken if it lies within 5 of the
// listed one and is nearer to here: with 3 between them, 8 to the listed and 6 to the measured,
// the measured one wins. If they are equally far, or a calculation is impossible, the listed one
// stays.
SDI::PositionC PlaceNear(const SDI::PositionC& here, const ODM::DbTechnicalPointRefC& shown,
                         const ODM::DbDatabaseC* job)
{
    // Farther away, the measurement may be a slip: of another point, under this id.
    constexpr double FARTHEST_ON_MAP = 5;
    const SDI::PositionC listed = shown->GetPosition();
    const auto measured = shown->GetCoordinateClass() == SDI::PositionC::CLASS_CONTROL
                              ? PointsOfIdC(shown->GetPointId(), job).GetMeasured()
                              : ODM::DbTechnicalPointRefC();
    SDI::OptoMeasDataC between, toListed, toMeasured;
    const bool isMeasuredNearer =
        measured.Ptr() && MAT::Inverse(between, listed, measured->GetPosition()) != MAT::IMPOSSIBLE &&
        between.GetHorizontalDistance() <= FARTHEST_ON_MAP &&
        MAT::Inverse(toListed, here, listed) != MAT::IMPOSSIBLE &&
        MAT::Inverse(toMeasured, here, measured->GetPosition()) != MAT::IMPOSSIBLE &&
        toMeasured.GetHorizontalDistance() < toListed.GetHorizontalDistance();
    return isMeasuredNearer ? measured->GetPosition() : listed;
}

// With a longest way of 10 the limit is 30, so 31 is a jump; with 40 the limit is 80, and 70 is
// none.
bool IsJump(double way, double longest)
{
    // Posts of a fence stand far from each other, too, but always as far.
    constexpr double SHORTEST = 30, MUCH_LONGER = 2;
    return way > std::max(SHORTEST, MUCH_LONGER * longest);
}

// Infinity when no chain has two points, as a single point makes no line.
double WayTo(const GMP::PathT& path, double x, double y)
{
    double shortest = std::numeric_limits<double>::infinity();
    for (const auto& chain : path)
        for (size_t i = 1; i < chain.size(); ++i) {
            const auto& [fromX, fromY] = chain[i - 1];
            const double dx = chain[i].first - fromX, dy = chain[i].second - fromY;
            const double toX = x - fromX, toY = y - fromY;
            // The square of the length, which saves a root: the division below needs just this.
            const double length = dx * dx + dy * dy;
            // The share of the line at which the nearest place lies, held between its ends. From
            // (0, 0) to (10, 0), the point (13, 4) gives 1.3, cut to 1, and so a distance of 5 to
            // the end. A line without length counts as its first point.
            const double along = length > 0 ? std::clamp((toX * dx + toY * dy) / length, 0.0, 1.0) : 0;
            shortest = std::min(shortest, std::hypot(toX - along * dx, toY - along * dy));
        }
    return shortest;
}

}  // namespace FWK
