#include "Brush.h"

namespace {

constexpr double HALF_TURN = 3.14159265358979323846;

void source(cairo_t* target, ColourT colour, double alpha = 1)
{
    cairo_set_source_rgba(target, colour.red, colour.green, colour.blue, alpha);
}

void outline(cairo_t* target, double x, double y, double width, double height, double radius)
{
    if (radius <= 0) {
        cairo_rectangle(target, x, y, width, height);
        return;
    }
    cairo_new_sub_path(target);
    cairo_arc(target, x + width - radius, y + radius, radius, -HALF_TURN / 2, 0);
    cairo_arc(target, x + width - radius, y + height - radius, radius, 0, HALF_TURN / 2);
    cairo_arc(target, x + radius, y + height - radius, radius, HALF_TURN / 2, HALF_TURN);
    cairo_arc(target, x + radius, y + radius, radius, HALF_TURN, 1.5 * HALF_TURN);
    cairo_close_path(target);
}

}  // namespace

BrushC::BrushC(cairo_t* target) : m_poTarget(target), m_poLayout(pango_cairo_create_layout(target))
{
    PangoAttrList* const attributes = pango_attr_list_new();
    // Figures of equal width: columns of numbers stay columns.
    pango_attr_list_insert(attributes, pango_attr_font_features_new("tnum=1"));
    pango_layout_set_attributes(m_poLayout, attributes);
    pango_attr_list_unref(attributes);
}

BrushC::~BrushC()
{
    g_object_unref(m_poLayout);
}

void BrushC::fill(double x, double y, double width, double height, ColourT colour, double radius,
                  double alpha)
{
    source(m_poTarget, colour, alpha);
    outline(m_poTarget, x, y, width, height, radius);
    cairo_fill(m_poTarget);
}

void BrushC::frame(double x, double y, double width, double height, ColourT colour, double radius,
                   double line)
{
    source(m_poTarget, colour);
    outline(m_poTarget, x + line / 2, y + line / 2, width - line, height - line, radius);
    cairo_set_line_width(m_poTarget, line);
    cairo_stroke(m_poTarget);
}

void BrushC::prepare(const StringC& text, const StyleT& style, const char* family)
{
    PangoFontDescription* const font = pango_font_description_new();
    pango_font_description_set_family_static(font, family);
    pango_font_description_set_weight(font, static_cast<PangoWeight>(style.weight));
    pango_font_description_set_absolute_size(font, style.size * PANGO_SCALE);
    pango_layout_set_font_description(m_poLayout, font);
    pango_font_description_free(font);
    const std::string narrow = text.ToNarrow();
    pango_layout_set_text(m_poLayout, narrow.data(), static_cast<int>(narrow.size()));
    pango_layout_set_width(m_poLayout, -1);
    pango_layout_set_ellipsize(m_poLayout, PANGO_ELLIPSIZE_NONE);
}

double BrushC::widthOf(const StringC& text, const StyleT& style)
{
    prepare(text, style);
    int width = 0;
    pango_layout_get_size(m_poLayout, &width, nullptr);
    return static_cast<double>(width) / PANGO_SCALE;
}

double BrushC::text(double x, double y, double width, double height, const StringC& text, const StyleT& style)
{
    if (text.IsEmpty() || width <= 0)
        return 0;
    double needed = widthOf(text, style);
    if (needed > width) {
        pango_layout_set_width(m_poLayout, static_cast<int>(width * PANGO_SCALE));
        pango_layout_set_ellipsize(m_poLayout, PANGO_ELLIPSIZE_END);
        needed = width;
    }
    int textHeight = 0;
    pango_layout_get_size(m_poLayout, nullptr, &textHeight);
    const double left = style.align == LEFT    ? x
                        : style.align == RIGHT ? x + width - needed
                                               : x + (width - needed) / 2;
    source(m_poTarget, style.colour);
    cairo_move_to(m_poTarget, left, y + (height - static_cast<double>(textHeight) / PANGO_SCALE) / 2);
    pango_cairo_show_layout(m_poTarget, m_poLayout);
    return needed;
}

double BrushC::paragraph(double x, double y, double width, const StringC& text, const StyleT& style,
                         bool draw)
{
    prepare(text, style);
    pango_layout_set_width(m_poLayout, static_cast<int>(width * PANGO_SCALE));
    pango_layout_set_wrap(m_poLayout, PANGO_WRAP_WORD_CHAR);
    int height = 0;
    pango_layout_get_size(m_poLayout, nullptr, &height);
    if (draw) {
        source(m_poTarget, style.colour);
        cairo_move_to(m_poTarget, x, y);
        pango_cairo_show_layout(m_poTarget, m_poLayout);
    }
    return static_cast<double>(height) / PANGO_SCALE;
}

void BrushC::icon(double x, double y, unsigned glyph, double size, ColourT colour)
{
    const wchar_t text[] = {static_cast<wchar_t>(glyph), L'\0'};
    prepare(StringC(text), {size, REGULAR, colour, CENTRE}, "Material Design Icons");
    PangoRectangle ink;
    pango_layout_get_extents(m_poLayout, &ink, nullptr);
    const auto units = [](int value) { return static_cast<double>(value) / PANGO_SCALE; };
    source(m_poTarget, colour);
    cairo_move_to(m_poTarget, x - units(ink.x) - units(ink.width) / 2,
                  y - units(ink.y) - units(ink.height) / 2);
    pango_cairo_show_layout(m_poTarget, m_poLayout);
}
