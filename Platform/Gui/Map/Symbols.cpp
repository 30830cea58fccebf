/*
 * Draws points, lines and texts by turning a path, already in pixels, into calls of the display's
 * Picture, Line, Disc and Label. For points and lines the result says whether the path offered
 * something to draw, even if it lies outside the frame; for a text it is Label's own answer.
 */
#include "GUI_MapSymbols.h"

#include <cmath>

#include "RSC_BitmapManager.h"

namespace GUI {

// A bitmap of UNKNOWN width is refused, and the symbol keeps the bitmap and anchor it had.
GMP::ResultT PointSymbolIconC::SetBitmap(int bitmap, int anchor, int, int)
{
    if (RSC::BitmapManagerC::Instance()->GetWidth(bitmap) == RSC::BitmapManagerC::UNKNOWN)
        return GMP::E_FAIL;
    m_iBitmap = bitmap;
    m_iAnchor = anchor;
    return GMP::S_OK;
}

bool PointSymbolIconC::Draw(ScreenDisplayC& display, const GMP::PathT& path) const
{
    if (m_iBitmap < 0)
        return false;
    const RSC::BitmapManagerC& bitmaps = *RSC::BitmapManagerC::Instance();
    const double halfWidth = bitmaps.GetWidth(m_iBitmap) / 2.0,
                 halfHeight = bitmaps.GetHeight(m_iBitmap) / 2.0;
    // Picture expects the centre, so the anchor becomes a shift: a 16 by 24 bitmap with
    // BMP_A_BottomCenter at (100, 100) is centred on (100, 88) and stands on the point.
    const double dx = m_iAnchor == DeviceContextC::BMP_A_TopLeft ? halfWidth : 0;
    const double dy = m_iAnchor == DeviceContextC::BMP_A_TopLeft        ? halfHeight
                      : m_iAnchor == DeviceContextC::BMP_A_BottomCenter ? -halfHeight
                                                                        : 0;
    for (const auto& chain : path)
        for (const auto& [x, y] : chain)
            display.Picture(x + dx, y + dy, m_iBitmap);
    return !path.empty();
}

bool SurveyPointSymbolC::Draw(ScreenDisplayC& display, const GMP::PathT& path) const
{
    constexpr double ARM = 3;
    for (const auto& chain : path)
        for (const auto& [x, y] : chain) {
            // Two calls, because a single chain would also join the ends of the two arms.
            display.Line({{x - ARM, y - ARM}, {x + ARM, y + ARM}}, {m_Color.first});
            display.Line({{x - ARM, y + ARM}, {x + ARM, y - ARM}}, {m_Color.first});
        }
    return !path.empty();
}

bool TrackPointSymbolC::Draw(ScreenDisplayC& display, const GMP::PathT& path) const
{
    for (const auto& chain : path)
        for (const auto& [x, y] : chain)
            display.Disc(x, y, 1, m_Color.first);
    return !path.empty();
}

namespace {

// Indexed by m_Style; LineSymbolC::Draw takes entry 0 for a style outside the table.
constexpr unsigned long PATTERNS[] = {0, 0xFF00FF00, 0xC0C0C0C0, 0xFF18FF18, 0xFE0C0C00};

// The tip is at to, while from gives the direction alone. From (0, 0) to (20, 0) the angle is 0
// and the barbs end near (12.6, -3.1) and (12.6, 3.1).
void drawArrow(ScreenDisplayC& display, const std::pair<double, double>& from,
               const std::pair<double, double>& to, const ScreenDisplayC::PenT& pen)
{
    constexpr double LENGTH = 8, SPREAD = 0.4;
    const double way = std::atan2(to.second - from.second, to.first - from.first);
    const auto barb = [&](double angle) {
        return std::pair(to.first - LENGTH * std::cos(way + angle),
                         to.second - LENGTH * std::sin(way + angle));
    };
    display.Line({barb(SPREAD), to, barb(-SPREAD)}, {pen.colour, pen.width, 0});
}

}  // namespace

bool LineSymbolC::Draw(ScreenDisplayC& display, const GMP::PathT& path) const
{
    const size_t style = m_Style >= 0 && m_Style < int(std::size(PATTERNS)) ? size_t(m_Style) : 0;
    const ScreenDisplayC::PenT pen{m_Color.first, m_Width, PATTERNS[style]};
    bool drawn = false;
    for (const auto& chain : path) {
        // The arrow needs two points for its direction, and the index size() - 2 would wrap around
        // with fewer.
        if (chain.size() < 2)
            continue;
        display.Line(chain, pen);
        drawn = true;
        if (m_eArrow == ArrowDefC::AP_End)
            drawArrow(display, chain[chain.size() - 2], chain.back(), pen);
        else if (m_eArrow == ArrowDefC::AP_Begin)
            drawArrow(display, chain[1], chain[0], pen);
    }
    return drawn;
}

// Labels the first point of the first chain. The last argument has the text placed even where it
// covers something.
bool TextSymbolC::Draw(ScreenDisplayC& display, const GMP::PathT& path) const
{
    if (path.empty() || path.front().empty())
        return false;
    const auto& [x, y] = path.front().front();
    return display.Label(x, y, {m_Text, m_TextColor, m_BackgroundColor}, true);
}

}  // namespace GUI
