/*
 * Collects drawing calls as strokes and hands them to the screen when it is written. Each drawing
 * method goes through record(), which appends one stroke, and then fills in what is special to its
 * kind. The strokes stay in the order of the calls. Writing copies them, so a later write delivers
 * them again.
 */
#include "GUI_Draw.h"

#include "GUI_TextCtrl.h"
#include "RSC_BitmapManager.h"

namespace GUI {

using StrokeT = ScreenT::StrokeT;

bool DrawCtrlC::SetSize(short width, short height)
{
    // Sizes of zero or less are refused and the old rectangle stays; the position never changes
    // here.
    if (width <= 0 || height <= 0)
        return false;
    setRect({GetSize().x, GetSize().y, width, height});
    return true;
}

StrokeT& DrawCtrlC::record(StrokeT::KindT kind, std::vector<PointT> points, ColorT colour, short width)
{
    StrokeT stroke;
    stroke.kind = kind;
    stroke.points = std::move(points);
    stroke.colour = colour.first;
    stroke.width = width;
    // The reference points into the vector and is valid only until the next stroke is added, so
    // callers complete the stroke at once.
    return m_vStrokes.emplace_back(std::move(stroke));
}

void DrawCtrlC::Line(short x1, short y1, short x2, short y2, ColorT colour, short width)
{
    record(StrokeT::LINE, {{x1, y1}, {x2, y2}}, colour, width);
}

void DrawCtrlC::PatternLine(short x1, short y1, short x2, short y2, ColorT colour, short width,
                            unsigned long pattern)
{
    record(StrokeT::LINE, {{x1, y1}, {x2, y2}}, colour, width).pattern = static_cast<int>(pattern);
}

void DrawCtrlC::Circle(short x, short y, short radius, ColorT colour, short width)
{
    // The second point is no position: it carries the radius in both coordinates, as for discs and
    // arcs.
    record(StrokeT::CIRCLE, {{x, y}, {radius, radius}}, colour, width);
}

void DrawCtrlC::FillCircle(short x, short y, short radius, ColorT colour)
{
    record(StrokeT::DISC, {{x, y}, {radius, radius}}, colour).fill = colour.first;
}

void DrawCtrlC::Arc(short x, short y, short radius, float from, float to, ColorT colour, short width)
{
    StrokeT& stroke = record(StrokeT::ARC, {{x, y}, {radius, radius}}, colour, width);
    stroke.from = from;
    stroke.to = to;
}

void DrawCtrlC::Ellipse(short x1, short y1, short x2, short y2, ColorT colour, short width)
{
    record(StrokeT::ELLIPSE, {{x1, y1}, {x2, y2}}, colour, width);
}

void DrawCtrlC::FillPolygon(const PointT* points, unsigned short count, ColorT colour)
{
    record(StrokeT::POLYGON, {points, points + count}, colour).fill = colour.first;
}

bool DrawCtrlC::Bitmap(short x, short y, int bitmap, bool)
{
    // An unknown bitmap records nothing and returns false.
    if (RSC::BitmapManagerC::Instance()->GetWidth(bitmap) == RSC::BitmapManagerC::UNKNOWN)
        return false;
    record(StrokeT::BITMAP, {{x, y}}, {}).bitmap = bitmap;
    return true;
}

void DrawCtrlC::Text(short x, short y, const StringC& text, ColorT colour, int font, short)
{
    StrokeT& stroke = record(StrokeT::TEXT, {{x, y}}, colour);
    stroke.text = text;
    stroke.font = font;
}

short DrawCtrlC::GetTextWidth(const StringC& text, int font) const
{
    // Counts every character at the greatest width of the font, so 5 characters of at most 8 give
    // 40, even if the text is narrower.
    return static_cast<short>(text.GetLength() * TextCtrlC::GetMaxCharacterWidth(font));
}

short DrawCtrlC::GetTextHeight(const StringC&, int font) const
{
    return font == TextCtrlC::FONT_MICRO ? 8 : font == TextCtrlC::FONT_SMALL ? 11 : 15;
}

void DrawCtrlC::writeTo(ScreenT& screen)
{
    screen.drawings.push_back({GetId(), GetSize(), m_bFrame, m_vStrokes});
}

}  // namespace GUI
