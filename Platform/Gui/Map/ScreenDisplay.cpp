/*
 * Turns shapes into strokes for painting: a symbol receives its path in pixels and calls back
 * methods such as Line, Picture or Label, which add to the sheet at m_poSheet. GetStrokes then
 * joins the sheets in painting order. Picture and Text also mark the grid m_vTaken, which Label
 * and HasRoom search for free space, so what is drawn earlier keeps its place and later labels
 * move aside or are dropped. Lines, discs and frames mark nothing, and a label may cover them.
 */
#include <cmath>
#include <cwctype>

#include "GUI_MapSymbols.h"
#include "GUI_TextCtrl.h"
#include "RSC_BitmapManager.h"

namespace GUI {

using StrokeT = ScreenT::StrokeT;

namespace {

PointT pixel(double x, double y)
{
    return {static_cast<short>(std::lround(x)), static_cast<short>(std::lround(y))};
}

/** Keeps the part of a line that lies in a rectangle around the frame; false when there is none. */
bool clip(std::pair<double, double>& from, std::pair<double, double>& to, double width, double height)
{
    constexpr double MARGIN = 20;
    const double dx = to.first - from.first, dy = to.second - from.second;
    double first = 0, last = 1;
    // Handles one edge: way is how far the line moves outwards across it, room how far inside it
    // the start lies. A negative way raises first, where the line enters; a positive one lowers
    // last, where it leaves. With a width of 100, a level line from x -120 to 80 gives -100 / -200
    // = 0.5 at the left edge, so it then starts at x -20. With way 0 the line is parallel and room
    // alone decides.
    const auto cut = [&](double way, double room) {
        if (way == 0)
            return room >= 0;
        const double at = room / way;
        (way < 0 ? first : last) = way < 0 ? std::max(first, at) : std::min(last, at);
        return first <= last;
    };
    if (!cut(-dx, from.first + MARGIN) || !cut(dx, width + MARGIN - from.first) ||
        !cut(-dy, from.second + MARGIN) || !cut(dy, height + MARGIN - from.second))
        return false;
    const auto start = from;
    from = {start.first + first * dx, start.second + first * dy};
    to = {start.first + last * dx, start.second + last * dy};
    return true;
}

// An empty text gives no lines, which is how Label recognises it; a newline at the very end adds
// no blank line.
std::vector<StringC> linesOf(const StringC& text)
{
    std::vector<StringC> lines;
    std::wistringstream rows(text.Str());
    for (std::wstring row; std::getline(rows, row);)
        lines.emplace_back(row);
    return lines;
}

}  // namespace

// Works on a clone, so projecting leaves the caller's shape as it was. If either spatial reference
// is missing, the coordinates are used as if they were in the map's system. A symbol that draws
// nothing also leads to E_FAIL.
GMP::ResultT ScreenDisplayC::DrawGeometry(const GMP::GeometryC& shape, const SymbolC& symbol)
{
    GMP::RefCountPtrC<GMP::GeometryC> projected = shape.Clone();
    const GMP::SpatialReferencePtrT& map = m_oTransformation.GetSpatialReference();
    const GMP::SpatialReferencePtrT& own = shape.GetSpatialReference();
    if (map && own && !own->IsEqual(*map) && GMP::FAILED(projected->Project(map)))
        return GMP::E_FAIL;
    GMP::PathT path = projected->GetPath(1 / m_oTransformation.GetPixPerUnit());
    for (ChainT& chain : path)
        for (auto& [x, y] : chain) {
            const GMP::VertexC place = m_oTransformation.Transform({x, y}, DisplayTransformationC::COORD_Map,
                                                                   DisplayTransformationC::COORD_Device);
            x = place.GetX();
            y = place.GetY();
        }
    return symbol.Draw(*this, path) ? GMP::S_OK : GMP::E_FAIL;
}

// The coordinates are taken as pixels of the frame, without projection or transformation.
GMP::ResultT ScreenDisplayC::DrawStaticGeometry(const GMP::GeometryC& shape, const SymbolC& symbol)
{
    return symbol.Draw(*this, shape.GetPath(1)) ? GMP::S_OK : GMP::E_FAIL;
}

bool ScreenDisplayC::isInFrame(double x, double y, double margin) const
{
    const RectT& frame = m_oTransformation.GetFrame();
    return x >= -margin && y >= -margin && x <= frame.width + margin && y <= frame.height + margin;
}

// Clips piece by piece and extends the current stroke while the pieces meet. A chain that leaves
// the frame and returns elsewhere becomes two strokes, with no line across the gap.
void ScreenDisplayC::Line(const ChainT& chain, const PenT& pen)
{
    const RectT& frame = m_oTransformation.GetFrame();
    StrokeT* stroke = nullptr;
    for (size_t i = 1; i < chain.size(); ++i) {
        auto from = chain[i - 1], to = chain[i];
        if (!clip(from, to, frame.width, frame.height)) {
            stroke = nullptr;
            continue;
        }
        const PointT start = pixel(from.first, from.second), end = pixel(to.first, to.second);
        if (!stroke || !(stroke->points.back() == start)) {
            stroke = &m_poSheet->lines.emplace_back();
            stroke->colour = pen.colour;
            stroke->width = pen.width;
            stroke->pattern = static_cast<int>(pen.pattern);
            stroke->points.push_back(start);
        }
        // Points that round to the same pixel are stored once, so a tiny line can leave a stroke
        // with a single point.
        if (!(end == start))
            stroke->points.push_back(end);
    }
}

// x and y are the centre. Places are collected per bitmap, so that GetStrokes can give one stroke
// for many equal pictures. A 16 by 16 picture with its corner at (10, 10) reserves 12 by 12 pixels
// from (12, 12).
void ScreenDisplayC::Picture(double x, double y, int bitmap)
{
    const RSC::BitmapManagerC& bitmaps = *RSC::BitmapManagerC::Instance();
    const short width = static_cast<short>(bitmaps.GetWidth(bitmap));
    const short height = static_cast<short>(bitmaps.GetHeight(bitmap));
    if (!isInFrame(x, y, std::max(width, height)))
        return;
    const PointT corner = pixel(x - width / 2.0, y - height / 2.0);
    m_poSheet->pictures[bitmap].push_back(corner);
    // Only the inner part is kept free of labels: most pictures do not fill their corners.
    Reserve({static_cast<short>(corner.x + width / 8), static_cast<short>(corner.y + height / 8),
             static_cast<short>(width * 3 / 4), static_cast<short>(height * 3 / 4)});
}

void ScreenDisplayC::Disc(double x, double y, short radius, int colour)
{
    if (!isInFrame(x, y, radius))
        return;
    StrokeT& stroke = m_poSheet->lines.emplace_back();
    stroke.kind = StrokeT::DISC;
    // The second point is not a position: it carries the radius in both coordinates.
    stroke.points = {pixel(x, y), {radius, radius}};
    stroke.colour = stroke.fill = colour;
}

void ScreenDisplayC::Frame(double x, double y, short halfSide, const PenT& pen)
{
    if (!isInFrame(x, y, halfSide))
        return;
    StrokeT& stroke = m_poSheet->lines.emplace_back();
    stroke.kind = StrokeT::XOR_RECT;
    stroke.points = {pixel(x - halfSide, y - halfSide), pixel(x + halfSide, y + halfSide)};
    stroke.colour = pen.colour;
    stroke.width = pen.width;
}

// Label tests a place with this estimate and Text reserves with it, so both have to use the same
// one. "A12" gives 1 + 5.4 + 4.6 + 4.6 = 15.6, rounded up to 16.
short ScreenDisplayC::GetTextWidth(const StringC& text)
{
    // Pixels per character, measured with the font of the screen and rather a little more.
    constexpr double FIGURE = 4.6, SMALL = 4.3, CAPITAL = 5.4;
    double width = 1;
    for (const wchar_t character : text.Str())
        width += std::iswdigit(static_cast<wint_t>(character))   ? FIGURE
                 : std::iswupper(static_cast<wint_t>(character)) ? CAPITAL
                                                                 : SMALL;
    return static_cast<short>(std::ceil(width));
}

// x and y are the upper left corner. Each line reserves its own width, so beside a short line the
// row stays free. Whether the place is free is not asked here.
void ScreenDisplayC::Text(double x, double y, const TextT& text)
{
    const PointT corner = pixel(x, y);
    short top = corner.y;
    for (const StringC& line : linesOf(text.text)) {
        StrokeT& stroke = m_poSheet->texts.emplace_back();
        stroke.kind = StrokeT::TEXT;
        stroke.points = {{corner.x, top}};
        stroke.text = line;
        stroke.font = TextCtrlC::FONT_MICRO;
        stroke.colour = text.colour;
        stroke.fill = text.background;
        Reserve({corner.x, top, GetTextWidth(line), TEXT_HEIGHT});
        top = static_cast<short>(top + TEXT_HEIGHT);
    }
}

// Gives the share of marked cells under a place, from 0 to 1, or 2 when part of it is outside the
// frame, so that a covered place inside still beats one that is cut off. The grid has to span the
// whole frame.
double ScreenDisplayC::taken(const RectT& place) const
{
    const RectT& frame = m_oTransformation.GetFrame();
    if (place.x < 0 || place.y < 0 || place.x + place.width > frame.width ||
        place.y + place.height > frame.height)
        return 2;
    int cells = 0, full = 0;
    // The - 1 keeps a place that ends exactly on a cell border from counting the next cell.
    for (int row = place.y / CELL; row <= (place.y + place.height - 1) / CELL; ++row)
        for (int column = place.x / CELL; column <= (place.x + place.width - 1) / CELL; ++column, ++cells)
            full += m_vTaken[static_cast<size_t>(row * COLUMNS + column)];
    return cells ? static_cast<double>(full) / cells : 0;
}

// Marks each cell the place touches, even partly. Unlike taken it accepts places reaching over the
// edge, so the range is first cut to the grid.
void ScreenDisplayC::Reserve(const RectT& place)
{
    const int bottom = std::min<int>(place.y + place.height, ROWS * CELL);
    const int right = std::min<int>(place.x + place.width, COLUMNS * CELL);
    for (int row = std::max<int>(place.y, 0) / CELL; row * CELL < bottom; ++row)
        for (int column = std::max<int>(place.x, 0) / CELL; column * CELL < right; ++column)
            m_vTaken[static_cast<size_t>(row * COLUMNS + column)] = true;
}

// Tries a text 5 pixels wide at the distance Label uses for optional texts: from x + 6 on the
// right and from x - 11 on the left, ending at x - 6. A longer text may still find no room.
bool ScreenDisplayC::HasRoom(double x, double y) const
{
    constexpr short SHORTEST = 5;
    const PointT at = pixel(x, y);
    for (const int dx : {6, -6 - SHORTEST})
        for (const int dy : {-TEXT_HEIGHT, -TEXT_HEIGHT / 2, 0})
            if (taken({static_cast<short>(at.x + dx), static_cast<short>(at.y + dy), SHORTEST,
                       TEXT_HEIGHT}) == 0)
                return true;
    return false;
}

// An optional label is given up when no place is wholly free; one that must be seen takes the
// least covered place. Both are refused when the text is empty or the point lies outside the
// frame.
bool ScreenDisplayC::Label(double x, double y, const TextT& text, bool mustBeSeen)
{
    const std::vector<StringC> lines = linesOf(text.text);
    if (lines.empty() || !isInFrame(x, y, 0))
        return false;
    short width = 0;
    for (const StringC& line : lines)
        width = std::max(width, GetTextWidth(line));
    const short height = static_cast<short>(TEXT_HEIGHT * static_cast<short>(lines.size()));

    // The places to try begin above on the right, where one looks first. A text that must be seen stands
    // further away: its place has a frame around it.
    const short aside = mustBeSeen ? 10 : 6;
    const int right = aside, left = -aside - width, middle = -width / 2;
    const std::pair<int, int> places[] = {
        {right, -height - 1}, {right, -height / 2},      {right, 1},     {left, -height - 1}, {left, 1},
        {left, -height / 2},  {middle, -height - aside}, {middle, aside}};
    const PointT at = pixel(x, y);
    std::pair<int, int> best = places[0];
    // Above 2, the worst answer of taken, so the first place counts even when it is off the frame.
    // Since a later place must be better to replace it, the earlier one wins a tie.
    double least = 3;
    for (const auto& [dx, dy] : places) {
        const double cover =
            taken({static_cast<short>(at.x + dx), static_cast<short>(at.y + dy), width, height});
        if (cover < least) {
            least = cover;
            best = {dx, dy};
        }
        if (cover == 0)
            break;
    }
    if (least > 0 && !mustBeSeen)
        return false;
    Text(at.x + best.first, at.y + best.second, text);
    return true;
}

// The grid keeps its size but is emptied with the sheets; otherwise labels would avoid drawings
// that are gone.
void ScreenDisplayC::Clear()
{
    m_mSheets.clear();
    m_vTaken.assign(m_vTaken.size(), false);
}

// The order decides what covers what when the list is painted from its start: the lines of all
// sheets, then pictures and texts of the sheets that do not live, then those of the living ones.
std::vector<StrokeT> ScreenDisplayC::GetStrokes() const
{
    std::vector<StrokeT> strokes;
    for (const auto& [number, sheet] : m_mSheets)
        strokes.insert(strokes.end(), sheet.lines.begin(), sheet.lines.end());
    for (const bool living : {false, true}) {
        for (const auto& [number, sheet] : m_mSheets)
            for (const auto& [bitmap, places] : sheet.pictures)
                if (sheet.lives == living) {
                    StrokeT& stroke = strokes.emplace_back();
                    stroke.kind = StrokeT::BITMAP;
                    stroke.bitmap = bitmap;
                    stroke.points = places;
                }
        for (const auto& [number, sheet] : m_mSheets)
            if (sheet.lives == living)
                strokes.insert(strokes.end(), sheet.texts.begin(), sheet.texts.end());
    }
    return strokes;
}

}  // namespace GUI
