/*
 * Draws boxes, lines, texts and icons on a cairo target, in the units of its current scale. Boxes
 * are first moved to whole pixels, so that their edges are sharp; text is placed freely. All text
 * goes through a single Pango layout: one step loads it with text and font, the next measures it,
 * the last draws whatever it holds. Several methods rely on the state in which another has left
 * this layout, so the order of these calls matters.
 */
#include "Brush.h"

#include <cmath>
#include <numbers>

namespace {

constexpr double QUARTER_TURN = std::numbers::pi / 2;
constexpr char ICON_FONT[] = "Material Design Icons";

/** The part of its size to which a text may shrink before it is cut. */
constexpr double SMALLEST = 0.85;

// Pango counts in parts of a unit, PANGO_SCALE (1024) to one: 2048 becomes 2.
double units(int pango) { return static_cast<double>(pango) / PANGO_SCALE; }

void setColour(cairo_t* target, ColourT colour, double alpha = 1)
{
    cairo_set_source_rgba(target, colour.red, colour.green, colour.blue, alpha);
}

// Only adds the path; the caller fills, strokes or clips it. The radius must not exceed half the
// shorter side, or the centres of the corner arcs would change sides.
void outline(cairo_t* target, const PlaceT& place, double radius)
{
    if (radius <= 0) {
        cairo_rectangle(target, place.x, place.y, place.width, place.height);
        return;
    }
    const double left = place.x + radius;
    const double top = place.y + radius;
    const double right = place.x + place.width - radius;
    const double bottom = place.y + place.height - radius;
    // Otherwise cairo would draw a line from its current point to the first arc. The straight
    // sides need no calls, as cairo joins each arc to the one before.
    cairo_new_sub_path(target);
    cairo_arc(target, right, top, radius, -QUARTER_TURN, 0);
    cairo_arc(target, right, bottom, radius, 0, QUARTER_TURN);
    cairo_arc(target, left, bottom, radius, QUARTER_TURN, 2 * QUARTER_TURN);
    cairo_arc(target, left, top, radius, 2 * QUARTER_TURN, 3 * QUARTER_TURN);
    cairo_close_path(target);
}

/** Whether the text is one number, which is never cut. Rows of numbers, as files have them, may be cut: made
 * to fit, they would be too small to read. */
bool isNumber(const StringC& text)
{
    // There must be a digit and no character outside the list: "-12.5" is a number, while "12.5
    // m", "---" and an empty text are not.
    constexpr size_t LONGEST = 30;
    const std::wstring& characters = text.Str();
    return characters.size() <= LONGEST && characters.find_first_of(L"0123456789") != std::wstring::npos &&
           characters.find_first_not_of(L"0123456789+-.,:/%' \u2005\u00b0\u2032\u2033\"") ==
               std::wstring::npos;
}

}  // namespace

// The brush owns the layout but only borrows the target, which must outlive it.
BrushC::BrushC(cairo_t* target) : m_poTarget(target), m_poLayout(pango_cairo_create_layout(target))
{
    PangoContext* const context = pango_layout_get_context(m_poLayout);
    // Without this, letters would stand on whole units of the screen, which are several pixels wide.
    pango_context_set_round_glyph_positions(context, FALSE);
    // Without hinting the width of a text grows evenly with its size. The fitting of texts counts
    // on this when it derives a smaller size from a single measurement.
    cairo_font_options_t* const options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(context, options);
    cairo_font_options_destroy(options);

    PangoAttrList* const attributes = pango_attr_list_new();
    // Figures of equal width: columns of numbers stay columns.
    pango_attr_list_insert(attributes, pango_attr_font_features_new("tnum=1"));
    // The attributes stay with the layout when text and font are replaced, so they are set only
    // here. The layout holds its own reference to the list.
    pango_layout_set_attributes(m_poLayout, attributes);
    pango_attr_list_unref(attributes);
}

BrushC::~BrushC() { g_object_unref(m_poLayout); }

// Rounds the edges, not the width, so that places which share an edge still meet. At scale 1.5 a
// place from 1 to 2 covers the pixels 1.5 to 3, rounded 2 to 3, and its neighbour starts at 3.
PlaceT BrushC::snap(const PlaceT& place) const
{
    double left = place.x;
    double top = place.y;
    double right = place.x + place.width;
    double bottom = place.y + place.height;
    cairo_user_to_device(m_poTarget, &left, &top);
    cairo_user_to_device(m_poTarget, &right, &bottom);
    left = std::round(left);
    top = std::round(top);
    // At a small scale a thin line keeps one pixel.
    right = std::max(std::round(right), left + 1);
    bottom = std::max(std::round(bottom), top + 1);
    cairo_device_to_user(m_poTarget, &left, &top);
    cairo_device_to_user(m_poTarget, &right, &bottom);
    return {left, top, right - left, bottom - top};
}

// Narrows the clip that is already set. It holds for all later drawing until the caller restores a
// cairo state saved before.
void BrushC::clip(const PlaceT& place)
{
    outline(m_poTarget, snap(place), 0);
    cairo_clip(m_poTarget);
}

void BrushC::fill(const PlaceT& place, ColourT colour, double radius, double alpha)
{
    setColour(m_poTarget, colour, alpha);
    outline(m_poTarget, snap(place), radius);
    cairo_fill(m_poTarget);
}

void BrushC::frame(const PlaceT& place, ColourT colour, double radius, double line)
{
    const PlaceT outer = snap(place);
    // The line, too, gets a whole number of pixels, at least one: at scale 3 a line of 0.5 is 1.5
    // pixels wide and becomes 2.
    const double width = snap({0, 0, line, line}).width;
    setColour(m_poTarget, colour);
    // Cairo strokes to both sides of a path. Moved in by half the line, the frame stays inside its
    // place.
    outline(m_poTarget, outer.inset(width / 2, width / 2), radius);
    cairo_set_line_width(m_poTarget, width);
    cairo_stroke(m_poTarget);
}

void BrushC::line(double x1, double y1, double x2, double y2, ColourT colour, double width)
{
    setColour(m_poTarget, colour);
    cairo_set_line_width(m_poTarget, width);
    cairo_set_line_cap(m_poTarget, CAIRO_LINE_CAP_ROUND);
    cairo_move_to(m_poTarget, x1, y1);
    cairo_line_to(m_poTarget, x2, y2);
    cairo_stroke(m_poTarget);
    // Back to the default of cairo, so that later strokes on this target do not inherit round
    // ends.
    cairo_set_line_cap(m_poTarget, CAIRO_LINE_CAP_BUTT);
}

// Loads the layout for all that follows. The size is in units of the target, not in points.
void BrushC::prepare(const StringC& text, double size, int weight, const char* family)
{
    PangoFontDescription* const font = pango_font_description_new();
    pango_font_description_set_family_static(font, family);
    pango_font_description_set_weight(font, static_cast<PangoWeight>(weight));
    pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
    pango_layout_set_font_description(m_poLayout, font);
    pango_font_description_free(font);
    const std::string narrow = text.ToNarrow();
    pango_layout_set_text(m_poLayout, narrow.data(), static_cast<int>(narrow.size()));
    // Earlier calls may have left a width and an ellipsis behind, which would falsify the next
    // measurement.
    pango_layout_set_width(m_poLayout, -1);
    pango_layout_set_ellipsize(m_poLayout, PANGO_ELLIPSIZE_NONE);
}

// Draws what the layout holds at this moment, with its top left corner at x, y.
void BrushC::show(double x, double y, ColourT colour)
{
    setColour(m_poTarget, colour);
    cairo_move_to(m_poTarget, x, y);
    pango_cairo_show_layout(m_poTarget, m_poLayout);
}

double BrushC::widthOf(const StringC& text, const StyleT& style)
{
    prepare(text, style.size, style.weight, style.font);
    int width = 0;
    pango_layout_get_size(m_poLayout, &width, nullptr);
    return units(width);
}

// For a width of 90, a text of size 20 that needs 100 shrinks to 18. If it needs 150, it would
// have to shrink to 0.67: a number does so, any other text stops at 17 and is cut. The layout is
// left at the full size of the style.
BrushC::FitT BrushC::fit(const StringC& text, const StyleT& style, double width)
{
    const double needed = widthOf(text, style);
    const double scale = needed > width ? width / needed : 1;
    if (scale >= SMALLEST || isNumber(text))
        return {style.size * scale, false};
    return {style.size * SMALLEST, true};
}

// Returns the width that the text really takes, after shrinking or cutting, and 0 if nothing is
// drawn.
double BrushC::text(const PlaceT& place, const StringC& text, const StyleT& style)
{
    if (text.IsEmpty() || place.width <= 0)
        return 0;
    const FitT fitting = fit(text, style, place.width);
    // Fitting has already loaded the layout at the size of the style, so only another size needs a
    // new load. The comparison is exact because an unshrunk size is multiplied by 1.
    if (fitting.size != style.size)
        prepare(text, fitting.size, style.weight, style.font);
    if (fitting.cut) {
        pango_layout_set_width(m_poLayout, static_cast<int>(place.width * PANGO_SCALE));
        pango_layout_set_ellipsize(m_poLayout, style.cut);
    }
    int width = 0;
    int height = 0;
    pango_layout_get_size(m_poLayout, &width, &height);
    const double free = place.width - units(width);
    // With a place of 100 and a text of 60, 40 are free: the text moves by 0, 40 or, centred, 20.
    const double left = place.x + (style.align == LEFT ? 0 : style.align == RIGHT ? free : free / 2);
    show(left, place.y + (place.height - units(height)) / 2, style.colour);
    return units(width);
}

// Draws only the edge, so the text itself must be drawn afterwards on top. It starts at the left
// of the place and neither aligns, shrinks nor cuts, so it matches only a text that is drawn at
// the left in full size.
void BrushC::halo(const PlaceT& place, const StringC& text, const StyleT& style, ColourT edge)
{
    constexpr double WIDTH = 2.4;
    prepare(text, style.size, style.weight, style.font);
    int height = 0;
    pango_layout_get_size(m_poLayout, nullptr, &height);
    cairo_move_to(m_poTarget, place.x, place.y + (place.height - units(height)) / 2);
    pango_cairo_layout_path(m_poTarget, m_poLayout);
    setColour(m_poTarget, edge);
    // Sharp corners of letters would otherwise grow spikes. The default is set again below, as
    // square frames need it for their corners.
    cairo_set_line_join(m_poTarget, CAIRO_LINE_JOIN_ROUND);
    cairo_set_line_width(m_poTarget, WIDTH);
    cairo_stroke(m_poTarget);
    cairo_set_line_join(m_poTarget, CAIRO_LINE_JOIN_MITER);
}

// Leaves the layout wrapped to this width, ready to be drawn. A word longer than a line is broken
// within.
double BrushC::heightOf(const StringC& text, double width, const StyleT& style)
{
    prepare(text, style.size, style.weight, style.font);
    pango_layout_set_width(m_poLayout, static_cast<int>(width * PANGO_SCALE));
    pango_layout_set_wrap(m_poLayout, PANGO_WRAP_WORD_CHAR);
    int height = 0;
    pango_layout_get_size(m_poLayout, nullptr, &height);
    return units(height);
}

void BrushC::paragraph(const PlaceT& place, const StringC& text, const StyleT& style)
{
    // Called for the layout that it prepares, not for the height. The text runs down from the top
    // of the place and is not held to its height.
    heightOf(text, place.width, style);
    show(place.x, place.y, style.colour);
}

// Centres the visible ink on x, y, not the box of the character with its margins. With ink from 2
// to 18 and x at 50, the layout starts at 40 and the ink covers 42 to 58.
void BrushC::icon(double x, double y, unsigned glyph, double size, ColourT colour)
{
    prepare(StringC(std::wstring(1, static_cast<wchar_t>(glyph))), size, REGULAR, ICON_FONT);
    PangoRectangle ink;
    pango_layout_get_extents(m_poLayout, &ink, nullptr);
    show(x - units(ink.x) - units(ink.width) / 2, y - units(ink.y) - units(ink.height) / 2, colour);
}
