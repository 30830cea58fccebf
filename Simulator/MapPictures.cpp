/*
 * Paints the symbols and signs of a map as vector shapes, picked by bitmap number. paintMapPicture
 * looks the number up in SYMBOLS, then in SIGNS, then compares it with some single numbers; when
 * nothing matches it paints nothing and returns false. The trace functions just lay a path on the
 * cairo target and leave the painting to their caller. Symbols, arrows and the pin use one such
 * path more than once: first for a light edge, then for the ink on top.
 */
#include "MapPictures.h"

#include <algorithm>
#include <iterator>
#include <numbers>

#include "Pictures.h"
#include "RSC_BitmapManager.h"

namespace {

using BitmapT = RSC::BitmapManagerC;

/** Points differ by their shape: what is given is drawn solid, what is uncertain hollow. */
enum ShapeT { TRIANGLE, SQUARE, DIAMOND, ROUND, CROSS, TARGET, STATION };

// The radius is in units of the target and is not scaled to the place: a symbol keeps its size and
// is just centred there. solid must be false for CROSS, as two bare lines have no area to fill.
struct SymbolT {
    int bitmap;
    ShapeT shape;
    bool solid;
    bool grey;
    double radius;
};

// The first row with the bitmap wins. A number that also stood in SIGNS would be painted as a
// symbol, because this table is searched first.
constexpr SymbolT SYMBOLS[] = {
    {BitmapT::P_CTRL_3D, TRIANGLE, true, false, 4.6},   {BitmapT::P_CTRL_3D_GRAY, TRIANGLE, true, true, 4.6},
    {BitmapT::P_CTRL_2D, TRIANGLE, false, false, 4.6},  {BitmapT::P_CTRL_2D_GRAY, TRIANGLE, false, true, 4.6},
    {BitmapT::P_ADJ, SQUARE, true, false, 4.2},         {BitmapT::P_ADJ_GRAY, SQUARE, true, true, 4.2},
    {BitmapT::P_REF, TARGET, false, false, 4},          {BitmapT::P_REF_GREY, TARGET, false, true, 4},
    {BitmapT::P_AVG, DIAMOND, true, false, 4},          {BitmapT::P_AVG_GRAY, DIAMOND, true, true, 4},
    {BitmapT::P_MEAS, ROUND, true, false, 1.8},         {BitmapT::P_MEAS_GREY, ROUND, true, true, 1.8},
    {BitmapT::P_SPP, SQUARE, false, false, 4},          {BitmapT::P_NAV, ROUND, false, false, 3},
    {BitmapT::P_NAV_GREY, ROUND, false, true, 3},       {BitmapT::P_ESTIMATED, CROSS, false, false, 3},
    {BitmapT::P_ESTIMATED_GREY, CROSS, false, true, 3}, {BitmapT::P_STATION1, STATION, true, false, 5},
};

struct SignT {
    int bitmap;
    unsigned glyph;
    bool pressed;
    bool off;
};

constexpr SignT SIGNS[] = {
    {BitmapT::TOUCH_ARROW, 0xF04C, false, false},      {BitmapT::TOUCH_ARROW_ACT, 0xF04C, true, false},
    {BitmapT::TOUCH_WINDOW, 0xF489, false, false},     {BitmapT::TOUCH_WINDOW_ACT, 0xF489, true, false},
    {BitmapT::TOUCH_WINDOW_GREY, 0xF489, false, true}, {BitmapT::TOUCH_STATION, 0xF34E, false, false},
    {BitmapT::TOUCH_STATION_ACT, 0xF34E, true, false}, {BitmapT::TOUCH_FIT, 0xF04C, false, false},
    {BitmapT::FIT_ALL, 0xF04C, false, false},          {BitmapT::ZOOM_IN, glyph::MORE, false, false},
    {BitmapT::ZOOM_OUT, glyph::LESS, false, false},
};

void setInk(cairo_t* target, ColourT ink) { cairo_set_source_rgb(target, ink.red, ink.green, ink.blue); }

// y grows downwards, so the angles run clockwise on the screen and -pi/2 is the top. A triangle of
// radius 4.6 that starts there has its first corner at y - 4.6 and the two others at y + 2.3.
void tracePolygon(cairo_t* target, double x, double y, double radius, int corners, double firstAngle)
{
    cairo_new_path(target);
    for (int i = 0; i < corners; ++i) {
        const double angle = firstAngle + 2 * std::numbers::pi * i / corners;
        cairo_line_to(target, x + radius * std::cos(angle), y + radius * std::sin(angle));
    }
    cairo_close_path(target);
}

void traceRound(cairo_t* target, double x, double y, double radius)
{
    // Without a new path cairo_arc would draw a line from the last point to the start of the
    // circle.
    cairo_new_path(target);
    cairo_arc(target, x, y, radius, 0, 2 * std::numbers::pi);
}

void traceShape(cairo_t* target, double x, double y, const SymbolT& symbol)
{
    constexpr double UP = -std::numbers::pi / 2;
    constexpr double CORNER = std::numbers::pi / 4;
    if (symbol.shape == TRIANGLE) {
        // About its centre the triangle reaches from -4.6 to +2.3; lowered by 0.7 it reaches from
        // -3.9 to +3.0 and sits nearer the middle of its place.
        tracePolygon(target, x, y + 0.7, symbol.radius, 3, UP);
    } else if (symbol.shape == SQUARE) {
        // Starting at 45 degrees puts the sides level and upright. The radius runs to a corner, so
        // 4.2 gives sides of about 5.9.
        tracePolygon(target, x, y, symbol.radius, 4, CORNER);
    } else if (symbol.shape == DIAMOND) {
        tracePolygon(target, x, y, symbol.radius, 4, 0);
    } else if (symbol.shape == CROSS) {
        cairo_new_path(target);
        for (const double side : {-1.0, 1.0}) {
            cairo_move_to(target, x - symbol.radius, y - side * symbol.radius);
            cairo_line_to(target, x + symbol.radius, y + side * symbol.radius);
        }
    } else {
        traceRound(target, x, y, symbol.radius);
    }
}

void paintSymbol(cairo_t* target, double x, double y, const SymbolT& symbol)
{
    const ColourT ink = symbol.grey ? look::OFF : symbol.shape == STATION ? look::ACCENT : look::INK;
    // A light edge parts the symbol from lines and other symbols.
    traceShape(target, x, y, symbol);
    setInk(target, look::PAPER);
    if (symbol.shape != CROSS)
        cairo_fill_preserve(target);
    // The edge is stroked along the outline and is wider than the ink to come: 2.4 under a line of
    // 1.1 leaves 0.65 to see on both sides, 1.4 under a fill leaves the outer 0.7.
    cairo_set_line_width(target, symbol.solid ? 1.4 : 2.4);
    cairo_stroke_preserve(target);
    setInk(target, ink);
    cairo_set_line_width(target, 1.1);
    // Uses up the path that the preserving calls above have kept, so the inner mark below has to
    // trace its own.
    symbol.solid ? cairo_fill(target) : cairo_stroke(target);
    if (symbol.shape == TARGET || symbol.shape == STATION) {
        const bool station = symbol.shape == STATION;
        setInk(target, station ? look::WHITE : ink);
        station ? tracePolygon(target, x, y + 0.5, 3.4, 3, -std::numbers::pi / 2)
                : traceRound(target, x, y, 1.3);
        cairo_fill(target);
    }
}

void paintSign(BrushC& brush, const PlaceT& place, const SignT& sign)
{
    const PlaceT box = place.inset(1, 1);
    brush.fill(box, sign.pressed ? look::ACCENT : look::PAPER, 3);
    brush.frame(box, sign.pressed ? look::ACCENT : look::EDIT_LINE, 3, 0.8);
    brush.icon(place.x + place.width / 2, place.y + place.height / 2, sign.glyph, 15,
               sign.off       ? look::EDIT_LINE
               : sign.pressed ? look::WHITE
                              : look::ACCENT);
}

/** The scale bar, with room for its length above it. Its ground keeps the map below from shining through. */
void paintScaleBar(BrushC& brush, const PlaceT& place)
{
    constexpr double EDGE = 3;
    brush.fill({place.x - EDGE, place.y - EDGE, place.width + 2 * EDGE, place.height + 2 * EDGE}, look::PAPER,
               2, 0.85);
    const double bar = place.bottom() - 3;
    brush.line(place.x, bar, place.right(), bar, look::INK, 1.2);
    brush.line(place.x, bar - 3, place.x, bar + 3, look::INK, 1.2);
    brush.line(place.right(), bar - 3, place.right(), bar + 3, look::INK, 1.2);
}

void paintArrow(BrushC& brush, const PlaceT& place, const char* letter, bool down)
{
    cairo_t* const target = brush.target();
    const double x = place.x + place.width / 2;
    // An arrow up has its tip at 0, its notch at 8.5 and its feet at 11; one down has them at 11,
    // 2.5 and 0. Both fill the same 11 units, so the letter can stand at 11.5 either way.
    const double tip = place.y + (down ? 11 : 0), way = down ? -1 : 1;
    cairo_new_path(target);
    cairo_move_to(target, x, tip);
    cairo_line_to(target, x + 4.5, tip + 11 * way);
    cairo_line_to(target, x, tip + 8.5 * way);
    cairo_line_to(target, x - 4.5, tip + 11 * way);
    cairo_close_path(target);
    setInk(target, look::PAPER);
    cairo_set_line_width(target, 2);
    cairo_stroke_preserve(target);
    setInk(target, look::INK);
    cairo_fill(target);
    brush.text({place.x - 4, place.y + 11.5, place.width + 8, 9}, letter, {7.4, BOLD, look::INK, CENTRE});
}

/** The receiver or the reflector: a pin whose tip stands on its place. */
void paintRover(cairo_t* target, const PlaceT& place)
{
    const double x = place.x + place.width / 2, radius = place.width / 2 - 1;
    const double y = place.y + radius + 1;
    cairo_new_path(target);
    // An end angle below the start makes cairo add a full turn: the arc runs from 153 degrees at
    // the lower left over the top to 27 degrees at the lower right. The lines to the tip close the
    // gap below.
    cairo_arc(target, x, y, radius, 0.85 * std::numbers::pi, 0.15 * std::numbers::pi);
    cairo_line_to(target, x, place.bottom());
    cairo_close_path(target);
    setInk(target, look::PAPER);
    cairo_set_line_width(target, 1.6);
    cairo_stroke_preserve(target);
    setInk(target, look::ACCENT);
    cairo_fill(target);
    setInk(target, look::WHITE);
    traceRound(target, x, y, radius * 0.42);
    cairo_fill(target);
}

}  // namespace

bool paintMapPicture(BrushC& brush, const PlaceT& place, int bitmap)
{
    if (const auto symbol = std::ranges::find(SYMBOLS, bitmap, &SymbolT::bitmap); symbol != std::end(SYMBOLS))
        paintSymbol(brush.target(), place.x + place.width / 2, place.y + place.height / 2, *symbol);
    else if (const auto sign = std::ranges::find(SIGNS, bitmap, &SignT::bitmap); sign != std::end(SIGNS))
        paintSign(brush, place, *sign);
    else if (bitmap == BitmapT::SCALE_BAR)
        paintScaleBar(brush, place);
    else if (bitmap == BitmapT::NORTH_ARROW || bitmap == BitmapT::Z_ARROW ||
             bitmap == BitmapT::NORTH_ARROW_DOWN)
        paintArrow(brush, place, bitmap == BitmapT::Z_ARROW ? "H" : "N", bitmap == BitmapT::NORTH_ARROW_DOWN);
    else if (bitmap == BitmapT::P_CROWD)
        brush.fill(place.inset(0.8, 0.8), look::INK, 0.7);
    else if (bitmap == BitmapT::BE_ROVER)
        paintRover(brush.target(), place);
    else
        return false;
    return true;
}
