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

/** Made for sunlight and gloves: near-black on near-white and one accent. */
namespace look {

inline constexpr ColourT INK = colour(0x0F1C26);
inline constexpr ColourT PAPER = colour(0xFBFCFD);
inline constexpr ColourT ACCENT = colour(0x0B5A74);
inline constexpr ColourT SOFT_LINE = colour(0xE3E9ED);
inline constexpr ColourT LABEL = colour(0x3C5462);
inline constexpr ColourT KEY = colour(0x3B4F5D);
inline constexpr ColourT KEY_BAR = colour(0x22313D);
inline constexpr ColourT GOOD = colour(0x58D68D);
inline constexpr ColourT NOTICE = colour(0xFFF4D6);
inline constexpr ColourT NOTICE_INK = colour(0x5C4300);
inline constexpr ColourT ALERT = colour(0xB4530A);
inline constexpr ColourT TABS = colour(0xD5DFE5);
inline constexpr ColourT GREY = colour(0x9AA8B1);
inline constexpr ColourT WHITE = colour(0xFFFFFF);

}  // namespace look

enum AlignT { LEFT, CENTRE, RIGHT };
enum WeightT { REGULAR = PANGO_WEIGHT_NORMAL, MEDIUM = PANGO_WEIGHT_MEDIUM, BOLD = PANGO_WEIGHT_SEMIBOLD };

/** Draws rectangles, texts and icons in units of the screen. */
class BrushC {
public:
    explicit BrushC(cairo_t* target);
    ~BrushC();
    BrushC(const BrushC&) = delete;
    BrushC& operator=(const BrushC&) = delete;

    cairo_t* target() const { return m_poTarget; }

    void fill(double x, double y, double width, double height, ColourT colour, double radius = 0,
              double alpha = 1);
    void frame(double x, double y, double width, double height, ColourT colour, double radius = 0,
               double line = 0.6);

    struct StyleT {
        double size = 10;
        WeightT weight = REGULAR;
        ColourT colour = look::INK;
        AlignT align = LEFT;
    };
    /** One line, in the middle of the height; what does not fit ends in an ellipsis. Answers its width. */
    double text(double x, double y, double width, double height, const StringC& text, const StyleT& style);
    double widthOf(const StringC& text, const StyleT& style);
    /** Several lines from the top; answers their height. */
    double paragraph(double x, double y, double width, const StringC& text, const StyleT& style,
                     bool draw = true);

    /** A picture of the icon font in the middle of a place. */
    void icon(double x, double y, unsigned glyph, double size, ColourT colour);

private:
    void prepare(const StringC& text, const StyleT& style, const char* family = "Inter");

    cairo_t* m_poTarget;
    PangoLayout* m_poLayout;
};
