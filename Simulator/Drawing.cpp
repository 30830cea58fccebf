/*
 * Replays the recorded strokes of a drawing through cairo, in their order, so that later ones
 * cover earlier ones. paintDrawing clips to the frame and moves the origin to its corner, which
 * makes all points relative to the frame. paintStroke then hands each stroke to the painter for
 * pictures, texts or paths. Colours are palette entries until paletteOf turns them into those of
 * the look.
 */
#include "Drawing.h"

#include <cmath>
#include <numbers>

#include "GUI_ComboBox.h"
#include "GUI_TextCtrl.h"
#include "Pictures.h"
#include "RSC_BitmapManager.h"

namespace {

using StrokeT = GUI::ScreenT::StrokeT;

// Paper colour. As the fill of a text it asks for a halo around the letters instead of a box.
constexpr int ERASE = 15;

/** The first entries of the palette are the colours of the look, the others are those that users choose. */
ColourT paletteOf(int entry)
{
    // The order of the tests counts: ERASE is above QUIET and must be caught before the users'
    // colours. So 3 gives INK, 9 goes to GetColor and 15 gives PAPER.
    constexpr int ACCENT = 6;
    constexpr int ALERT = 7;
    constexpr int QUIET = 8;
    return entry == ACCENT  ? look::ACCENT
           : entry == ALERT ? look::ALERT
           : entry == QUIET ? look::OFF
           : entry == ERASE ? look::PAPER
           : entry > QUIET  ? colour(static_cast<unsigned>(GUI::GetColor(static_cast<short>(entry))))
                            : look::INK;
}

GUI::PointT pointOf(const StrokeT& stroke, size_t i)
{
    // A stroke with too few points gets a default point instead of a read beyond the vector.
    return i < stroke.points.size() ? stroke.points[i] : GUI::PointT();
}

/** Runs of drawn and blank pixels, from 32 bits that begin with the highest. */
std::vector<double> dashesOf(int pattern)
{
    constexpr int PIXELS = 32;
    const auto bits = static_cast<unsigned>(pattern);
    const auto isDrawn = [bits](int pixel) { return (bits >> (PIXELS - 1 - pixel) & 1) != 0; };
    std::vector<double> dashes;
    // An empty result means a solid line. Cairo takes the first length as drawn, so a pattern that
    // begins blank cannot be given as it is and is drawn solid too.
    if (bits == 0 || !isDrawn(0) || bits == ~0u)
        return dashes;
    for (int pixel = 0; pixel < PIXELS; ++pixel) {
        // Pixel 0 opens the first run, and testing it first avoids asking for pixel -1. The
        // pattern 0xFFFF0000 gives the runs 16 and 16.
        if (pixel == 0 || isDrawn(pixel) != isDrawn(pixel - 1))
            dashes.push_back(0);
        ++dashes.back();
    }
    return dashes;
}

void tracePath(cairo_t* target, const StrokeT& stroke)
{
    const GUI::PointT first = pointOf(stroke, 0);
    const GUI::PointT second = pointOf(stroke, 1);
    cairo_new_path(target);
    switch (stroke.kind) {
    case StrokeT::CIRCLE:
    case StrokeT::DISC:
        // Here the x of the second point is the radius, not a position.
        cairo_arc(target, first.x, first.y, second.x, 0, 2 * std::numbers::pi);
        break;
    case StrokeT::ARC:
        cairo_arc(target, first.x, first.y, second.x, stroke.from, stroke.to);
        break;
    case StrokeT::ELLIPSE:
        cairo_save(target);
        cairo_translate(target, (first.x + second.x) / 2.0, (first.y + second.y) / 2.0);
        // A unit circle is stretched between two opposite corners: (10,20) and (50,40) give the
        // centre (30,30) and half axes of 20 and 10. The minimum of 0.5 keeps a flat ellipse from
        // making a scale of zero, which cairo treats as an error. Restoring before the stroke
        // keeps the line width even, and the path survives it.
        cairo_scale(target, std::max((second.x - first.x) / 2.0, 0.5),
                    std::max((second.y - first.y) / 2.0, 0.5));
        cairo_arc(target, 0, 0, 1, 0, 2 * std::numbers::pi);
        cairo_restore(target);
        break;
    case StrokeT::XOR_RECT:
        cairo_rectangle(target, first.x, first.y, second.x - first.x, second.y - first.y);
        break;
    default:
        // After cairo_new_path the first cairo_line_to only sets the starting point.
        for (const GUI::PointT& point : stroke.points)
            cairo_line_to(target, point.x, point.y);
    }
}

void paintPath(cairo_t* target, const StrokeT& stroke)
{
    const bool filled = stroke.kind == StrokeT::DISC || stroke.kind == StrokeT::POLYGON;
    // Filled shapes have no outline; without a fill of their own they take the stroke's colour.
    const ColourT ink = paletteOf(filled && stroke.fill >= 0 ? stroke.fill : stroke.colour);
    cairo_set_source_rgb(target, ink.red, ink.green, ink.blue);
    tracePath(target, stroke);
    if (filled) {
        cairo_fill(target);
        return;
    }
    const std::vector<double> dashes = dashesOf(stroke.pattern);
    cairo_set_dash(target, dashes.data(), static_cast<int>(dashes.size()), 0);
    cairo_set_line_width(target, stroke.width);
    cairo_stroke(target);
    // Dashes stay in the context until changed, so they are switched off for what is painted next.
    cairo_set_dash(target, nullptr, 0, 0);
}

/** Paints a picture at all its places. Where these are many it is painted once and then copied: a map may
 * have thousands of them. */
void paintBitmaps(BrushC& brush, const StrokeT& stroke)
{
    constexpr size_t FEW = 8;
    // Units by which a picture may reach beyond its edge.
    constexpr double EDGE = 1;
    const RSC::BitmapManagerC& bitmaps = *RSC::BitmapManagerC::Instance();
    const double width = bitmaps.GetWidth(stroke.bitmap), height = bitmaps.GetHeight(stroke.bitmap);
    if (stroke.points.size() <= FEW) {
        for (const GUI::PointT& at : stroke.points)
            paintPicture(brush, PlaceT(at.x, at.y, width, height), stroke.bitmap, look::ACCENT);
        return;
    }
    cairo_t* const target = brush.target();
    double scale = 1, skew = 0;
    // The device length of one unit across serves for both axes, so the target must be scaled
    // evenly and not rotated. At scale 2 a picture of 16 by 16 gets a surface of (16 + 2) * 2 + 1
    // = 37 pixels each way.
    cairo_user_to_device_distance(target, &scale, &skew);
    cairo_surface_t* const picture = cairo_surface_create_similar(
        cairo_get_target(target), CAIRO_CONTENT_COLOR_ALPHA, static_cast<int>((width + 2 * EDGE) * scale) + 1,
        static_cast<int>((height + 2 * EDGE) * scale) + 1);
    cairo_t* const once = cairo_create(picture);
    cairo_scale(once, scale, scale);
    {
        // The block ends the life of this brush before its context is destroyed.
        BrushC painter(once);
        paintPicture(painter, PlaceT(EDGE, EDGE, width, height), stroke.bitmap, look::ACCENT);
    }
    cairo_destroy(once);
    cairo_save(target);
    cairo_matrix_t matrix;
    cairo_get_matrix(target, &matrix);
    // The places are worked out by hand with the saved matrix, and the surface is copied pixel for
    // pixel. Rounding to whole pixels keeps the copies from being blurred.
    cairo_identity_matrix(target);
    for (const GUI::PointT& at : stroke.points) {
        // The picture stands EDGE inside its surface, so the surface starts that much earlier.
        double x = at.x - EDGE, y = at.y - EDGE;
        cairo_matrix_transform_point(&matrix, &x, &y);
        cairo_set_source_surface(target, picture, std::round(x), std::round(y));
        cairo_paint(target);
    }
    cairo_restore(target);
    cairo_surface_destroy(picture);
}

void paintText(BrushC& brush, const StrokeT& stroke, const GUI::RectT& frame)
{
    const GUI::PointT at = pointOf(stroke, 0);
    const double size = stroke.font == GUI::TextCtrlC::FONT_MICRO   ? 7.2
                        : stroke.font == GUI::TextCtrlC::FONT_SMALL ? 8.4
                                                                    : 9.6;
    const BrushC::StyleT style{size, stroke.fill >= 0 ? MEDIUM : REGULAR, paletteOf(stroke.colour)};
    // The text may reach to the right edge of the frame: at x 50 in a frame of 200 it has 150
    // units, and brush.text shrinks or cuts what is wider.
    const PlaceT place(at.x, at.y, frame.width - at.x, size * 1.3);
    if (stroke.fill == ERASE)
        brush.halo(place, stroke.text, style, look::PAPER);
    else if (stroke.fill >= 0)
        brush.fill({place.x - 2, place.y - 0.5, brush.widthOf(stroke.text, style) + 4, place.height + 0.5},
                   paletteOf(stroke.fill), 1.5);
    brush.text(place, stroke.text, style);
}

void paintStroke(BrushC& brush, const StrokeT& stroke, const GUI::RectT& frame)
{
    if (stroke.kind == StrokeT::BITMAP)
        paintBitmaps(brush, stroke);
    else if (stroke.kind == StrokeT::TEXT)
        paintText(brush, stroke, frame);
    else
        paintPath(brush.target(), stroke);
}

}  // namespace

void paintDrawing(BrushC& brush, const GUI::ScreenT::DrawingT& drawing)
{
    cairo_t* const target = brush.target();
    const GUI::RectT& rect = drawing.rect;
    const PlaceT place(rect);
    cairo_save(target);
    brush.clip(place);
    cairo_translate(target, place.x, place.y);
    for (const StrokeT& stroke : drawing.strokes)
        paintStroke(brush, stroke, rect);
    cairo_restore(target);
    // Drawn after the restore because place is in units of the screen; under the moved origin it
    // would be shifted twice.
    if (drawing.frame)
        brush.frame(place, look::EDIT_LINE);
}
