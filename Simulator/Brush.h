#pragma once

#include <cairo.h>
#include <pango/pangocairo.h>

#include "GUI_Screen.h"

struct ColourT {
    double red, green, blue;
};

constexpr ColourT colour(unsigned rgb)
{
    return {(rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0};
}

/** The colours of the screen, made for sunlight: near-black on near-white, and one accent. */
namespace look {

inline constexpr ColourT INK = colour(0x0F1C26);
inline constexpr ColourT PAPER = colour(0xFBFCFD);
inline constexpr ColourT WHITE = colour(0xFFFFFF);
inline constexpr ColourT ACCENT = colour(0x0B5A74);
/** Quiet text on the accent. */
inline constexpr ColourT ON_ACCENT = colour(0xC9DFE7);
inline constexpr ColourT SOFT_LINE = colour(0xE3E9ED);
inline constexpr ColourT EDIT_LINE = colour(0xC4D0D7);
inline constexpr ColourT HEADINGS = colour(0xEDF3F6);
inline constexpr ColourT TABS = colour(0xD5DFE5);
inline constexpr ColourT LABEL = colour(0x3C5462);
inline constexpr ColourT OFF = colour(0x8B9AA4);
inline constexpr ColourT KEY = colour(0x3B4F5D);
inline constexpr ColourT KEY_BAR = colour(0x22313D);
inline constexpr ColourT NO_KEY = colour(0x2A3A46);
inline constexpr ColourT GOOD = colour(0x58D68D);
inline constexpr ColourT LOW = colour(0xFF9A2E);
inline constexpr ColourT NOTICE = colour(0xFFF4D6);
inline constexpr ColourT NOTICE_INK = colour(0x5C4300);
inline constexpr ColourT ALERT = colour(0xB4530A);

}  // namespace look

enum AlignT { LEFT, CENTRE, RIGHT };
enum WeightT { REGULAR = PANGO_WEIGHT_NORMAL, MEDIUM = PANGO_WEIGHT_MEDIUM, BOLD = PANGO_WEIGHT_SEMIBOLD };

struct PlaceT {
    double x, y, width, height;

    PlaceT(double left, double top, double across, double down) : x(left), y(top), width(across), height(down)
    {
    }
    explicit PlaceT(const GUI::RectT& rect) : PlaceT(rect.x, rect.y, rect.width, rect.height) {}

    double right() const { return x + width; }
    double bottom() const { return y + height; }
    PlaceT inset(double horizontal, double vertical = 0) const
    {
        return {x + horizontal, y + vertical, width - 2 * horizontal, height - 2 * vertical};
    }
};

/** Draws areas, texts and icons in units of the screen. Straight edges fall between pixels at any scale. */
class BrushC {
public:
    explicit BrushC(cairo_t* target);
    ~BrushC();
    BrushC(const BrushC&) = delete;
    BrushC& operator=(const BrushC&) = delete;

    cairo_t* target() const { return m_poTarget; }

    /** Limits all drawing to this place, until cairo_restore. */
    void clip(const PlaceT& place);

    void fill(const PlaceT& place, ColourT colour, double radius = 0, double alpha = 1);
    void frame(const PlaceT& place, ColourT colour, double radius = 0, double line = 0.6);
    /** A line with round ends. */
    void line(double x1, double y1, double x2, double y2, ColourT colour, double width);

    struct StyleT {
        double size = 10;
        WeightT weight = REGULAR;
        ColourT colour = look::INK;
        AlignT align = LEFT;
        PangoEllipsizeMode cut = PANGO_ELLIPSIZE_END;
        const char* font = "Inter";
    };

    /** Writes one line of text in the middle of the height. A text that is too wide is set a little smaller,
     * and if that is not enough ends in an ellipsis. A number, of which no figure may be missing, gets as
     * small as it must. Answers the width. */
    double text(const PlaceT& place, const StringC& text, const StyleT& style);

    /** How a text gets into a width: its size, and whether it still has to be cut. */
    struct FitT {
        double size;
        bool cut;
    };
    /** A light edge around the letters of that text, to be painted before it. */
    void halo(const PlaceT& place, const StringC& text, const StyleT& style, ColourT edge);

    FitT fit(const StringC& text, const StyleT& style, double width);

    double widthOf(const StringC& text, const StyleT& style);

    /** Writes several lines from the top of the place, wrapped to its width. */
    void paragraph(const PlaceT& place, const StringC& text, const StyleT& style);
    double heightOf(const StringC& text, double width, const StyleT& style);

    /** A picture of the icon font around a point. */
    void icon(double x, double y, unsigned glyph, double size, ColourT colour);

private:
    PlaceT snap(const PlaceT& place) const;
    void prepare(const StringC& text, double size, int weight, const char* family);
    void show(double x, double y, ColourT colour);

    cairo_t* m_poTarget;
    PangoLayout* m_poLayout;
};
