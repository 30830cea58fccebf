/*
 * Draws the small pictures of the guidance with lines, discs and text instead of stored bitmaps.
 * paintGuidancePicture() picks the drawing by the number of the bitmap: single numbers are
 * compared first, then two ranges whose offset selects a scale label or a direction of the needle.
 * Everything is placed relative to the given rectangle, and no state is kept between calls.
 */
#include "GuidancePictures.h"

#include <iterator>
#include <numbers>

#include "RSC_BitmapManager.h"

namespace {

using BitmapT = RSC::BitmapManagerC;
using std::numbers::pi;

/** Texts of the scale labels: the length that the diameter of the circle stands for. */
constexpr const char* SCALES[] = {"0.5 m", "2 m",    "5 m",    "10 m",    "50 m",    "100 m",
                                  "500 m", "1 km",   ">1 km",  "1.6 ft",  "6.6 ft",  "16 ft",
                                  "33 ft", "164 ft", "328 ft", "1640 ft", "3281 ft", ">3281 ft"};

/** The pictures of the needle, clockwise from the top of the screen in steps of 45 degrees. */
constexpr int DIRECTIONS[] = {0, 4, 2, 6, 1, 7, 3, 5};

void paintNeedle(BrushC& brush, const PlaceT& place, int direction)
{
    constexpr double LENGTH = 5;
    const double angle = direction * pi / 4;
    const double x = place.x + place.width / 2, y = place.y + place.height / 2;
    // The angle runs clockwise from the top and y grows downwards, hence the minus. Direction 2 is
    // 90 degrees: dx = 5 and dy = 0, so the ALERT half points right and the INK half left.
    const double dx = LENGTH * std::sin(angle), dy = -LENGTH * std::cos(angle);
    brush.line(x, y, x + dx, y + dy, look::ALERT, 2);
    brush.line(x, y, x - dx, y - dy, look::INK, 1.2);
}

void paintSun(BrushC& brush, const PlaceT& place)
{
    constexpr int RAYS = 8;
    constexpr double RADIUS = 3, INNER = 4.6, OUTER = 7;
    const double x = place.x + place.width / 2, y = place.y + place.height / 2;
    // A square whose corner radius is half its side comes out as a disc. The rays begin at 4.6,
    // which leaves a ring of 1.6 free around it.
    brush.fill({x - RADIUS, y - RADIUS, 2 * RADIUS, 2 * RADIUS}, look::ALERT, RADIUS);
    for (int ray = 0; ray < RAYS; ++ray) {
        const double dx = std::cos(2 * pi * ray / RAYS), dy = std::sin(2 * pi * ray / RAYS);
        brush.line(x + INNER * dx, y + INNER * dy, x + OUTER * dx, y + OUTER * dy, look::ALERT, 1.2);
    }
}

void paintNorth(BrushC& brush, const PlaceT& place)
{
    brush.fill(place.inset(1, 1), look::INK, place.width / 2 - 1);
    brush.text(place, "N", {9, BOLD, look::WHITE, CENTRE});
}

}  // namespace

bool paintGuidancePicture(BrushC& brush, const PlaceT& place, int bitmap)
{
    const double middle = place.x + place.width / 2;
    if (bitmap == BitmapT::SUN) {
        paintSun(brush, place);
    } else if (bitmap == BitmapT::NORTH) {
        paintNorth(brush, place);
    } else if (bitmap == BitmapT::COMPASS) {
        brush.frame(place.inset(0.5, 0.5), look::INK, place.width / 2 - 0.5, 1);
    } else if (bitmap == BitmapT::SCALE_END_TOP || bitmap == BitmapT::SCALE_END_BOTTOM) {
        // Half a unit inwards, so that the line of width 1 lies fully within the place.
        const double edge = bitmap == BitmapT::SCALE_END_TOP ? place.y + 0.5 : place.bottom() - 0.5;
        brush.line(place.x + 2, edge, place.right() - 2, edge, look::INK, 1);
        brush.line(middle, place.y, middle, place.bottom(), look::INK, 1);
    } else if (bitmap >= BitmapT::SCALE_LABEL && bitmap < BitmapT::SCALE_LABEL + std::ssize(SCALES)) {
        // The ground hides the line of the scale, which runs behind the label.
        brush.fill(place, look::PAPER);
        // The offset is the index in SCALES, so the order there must match the numbers of the
        // bitmaps: offset 9 is "1.6 ft", the first label in feet.
        brush.text(place, SCALES[bitmap - BitmapT::SCALE_LABEL], {8, MEDIUM, look::INK, CENTRE});
    } else if (bitmap >= BitmapT::COMPASS_NORTH && bitmap < BitmapT::COMPASS_NORTH + std::ssize(DIRECTIONS)) {
        // Looks up the position of the offset, not the entry at it: offset 6 stands at index 3,
        // thus 135 degrees. DIRECTIONS holds each of 0 to 7 once, so the search finds every offset
        // that gets here.
        const auto* const direction = std::ranges::find(DIRECTIONS, bitmap - BitmapT::COMPASS_NORTH);
        paintNeedle(brush, place, int(direction - DIRECTIONS));
    } else {
        return false;
    }
    return true;
}
