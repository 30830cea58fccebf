#include "Map/FWK_BullsEyeDrawCtrl.h"

#include "GUI_Config.h"
#include "GUI_TextCtrl.h"
#include "MAT.h"
#include "RSC_BitmapManager.h"

#include <numbers>

namespace FWK {

namespace {

using BitmapT = RSC::BitmapManagerC;
using std::numbers::pi;

// The size of the whole circle for each scale, in the unit of the distances. The last value is
// repeated so that index BEYOND, which stands for too far away, still has a factor to divide by.
constexpr double SCALES[] = {0.5, 2, 5, 10, 50, 100, 500, 1000, 1000};
constexpr int BEYOND = 8;
constexpr GUI::ColorT INK{0, 0, 0};
constexpr GUI::ColorT ALERT{7, 0, 0};

// Cuts towards zero and does not round. The value has to fit into a short, so callers limit large
// ones first.
short truncated(double value) { return static_cast<short>(value); }

}  // namespace

// What it shows

double BullsEyeDrawCtrlC::GetScaleFactor() const { return SCALES[m_iScale]; }

void BullsEyeDrawCtrlC::SetPointDistances(double x, double y)
{
    m_dX = x;
    m_dY = y;
    chooseScale();
}

void BullsEyeDrawCtrlC::SetPointDistZ(double z)
{
    m_dZ = z;
    chooseScale();
}

void BullsEyeDrawCtrlC::chooseScale()
{
    // Doubled, because the distance is measured from the centre while a scale spans the whole
    // diameter.
    const double needed = 2 * (m_eMode == BEM_Horizontal ? std::hypot(m_dX, m_dY) : std::abs(m_dZ));
    // The search takes the smallest scale that leaves 5 percent to spare. A distance of 1.2 needs
    // 2.4: 0.475 and 1.9 are too small, 4.75 is enough, so it stops at index 2, the scale of 5. It
    // ends at BEYOND at the latest.
    int scale = 0;
    while (scale < BEYOND && SCALES[scale] * 0.95 <= needed)
        ++scale;
    // Near the limit between two scales, the present one stays.
    if ((scale == m_iScaleBefore + 1 && needed < SCALES[m_iScaleBefore]) ||
        (scale == m_iScaleBefore - 1 && needed > SCALES[scale] * 0.9))
        scale = m_iScaleBefore;
    m_iScaleBefore = std::exchange(m_iScale, scale);
}

void BullsEyeDrawCtrlC::SetOrientationAngle(double angle)
{
    // The angle is brought into range in place; when that fails, the former orientation stays.
    if (MAT::AdjustAngle(angle))
        m_dOrientation = angle;
}

void BullsEyeDrawCtrlC::SetOriLine(double offset, double angle)
{
    m_dLineOffset = offset;
    m_dLineAngle = angle;
}

// The sign of the radius matters: it tells on which side of the arc its centre lies.
void BullsEyeDrawCtrlC::SetOriArc(double offset, double angle, double radius)
{
    m_dArcOffset = offset;
    m_dArcAngle = angle;
    m_dArcRadius = radius;
}

// A picture wider or higher than 16 pixels is replaced by none and the result is false, though
// place and visibility are stored even then. Asking for no picture is fine and returns true.
bool BullsEyeDrawCtrlC::SetUserBitmap(int bitmap, bool show, short x, short y)
{
    constexpr unsigned short LARGEST = 16;
    // The usual place is used just when both values are -1; a single -1 is taken as a coordinate.
    const bool usual = x == -1 && y == -1;
    m_nUserX = usual ? 121 : x;
    m_nUserY = usual ? 12 : y;
    m_bUserBitmap = show;
    const BitmapT& bitmaps = *BitmapT::Instance();
    const bool fits = bitmap == BitmapT::NO_BITMAP ||
                      (bitmaps.GetWidth(bitmap) <= LARGEST && bitmaps.GetHeight(bitmap) <= LARGEST);
    m_iUserBitmap = fits ? bitmap : int(BitmapT::NO_BITMAP);
    return fits;
}

void BullsEyeDrawCtrlC::OnShow()
{
    // Scale and circle stand apart and away from the edges, as far as the words on the scale leave room.
    const int width = GetWidth() - 6, height = GetHeight() - 16;
    const int label = BitmapT::Instance()->GetWidth(BitmapT::SCALE_LABEL);
    // The circle's diameter, limited by the height or by the width left beside the label. For a
    // control of 120 by 120 and a label 40 wide, that is the smaller of 104 and 78.
    m_nLength = short(std::min(height, GetWidth() - label - 2));
    // What is left of the width is shared by three gaps. In the same example, (114 - 78 - 12) / 3
    // gives 8.
    const double margin = std::max((width - m_nLength - 12) / 3.0, 0.0);
    // Half a label must fit to the right of the scale, so the example gives 100 and not 106.
    m_nScaleX = std::min(truncated(width - margin), short(GetWidth() - label / 2));
    // The circle must end before the label begins: the smaller of 14 and 1 is taken, so it reaches
    // from 1 to 79 and the label starts at 80.
    const double left = std::min(6 + margin, double(m_nScaleX - label / 2 - m_nLength - 1));
    m_nCentreX = truncated(left + m_nLength * 0.5);
    m_nCentreY = truncated(GetHeight() * 0.5);
    // Comes last, so the base class finds the layout ready.
    DrawCtrlC::OnShow();
}

// Drawing

void BullsEyeDrawCtrlC::Draw()
{
    Clear();
    DrawCtrlC::Draw();
    if (m_eMode == BEM_Height) {
        DrawScale();
        // On the finest scale the arrow moves with the height, so it needs the line as its
        // reference. On the others it stays in the middle and shows the direction alone.
        if (m_bValid && m_iScale == 0)
            DrawLevellingLine();
        if (m_bValid)
            DrawLevellingArrow();
    }
    // Drawn last, so it lies on top of everything else.
    DrawUserBitmap();
}

// Invalid data turns the ink to the alert colour whatever the caller asks for.
GUI::ColorT BullsEyeDrawCtrlC::inkOf(bool alert) const { return alert || !m_bValid ? ALERT : INK; }

// In reverse view everything that has a direction is turned by half a circle.
double BullsEyeDrawCtrlC::turned(double angle) const { return angle + (m_bReverse ? pi : 0); }

// The height of the circle's upper edge, or of its lower edge in reverse view, since y grows
// downwards. With the centre at 60 and a length of 104, that is 8 or 112.
short BullsEyeDrawCtrlC::ahead() const { return short(m_nCentreY + (m_bReverse ? 1 : -1) * (m_nLength / 2)); }

// Places the middle of the bitmap at the given point, whatever its size.
void BullsEyeDrawCtrlC::picture(int x, int y, int bitmap)
{
    const BitmapT& bitmaps = *BitmapT::Instance();
    Bitmap(short(x - bitmaps.GetWidth(bitmap) / 2), short(y - bitmaps.GetHeight(bitmap) / 2), bitmap);
}

void BullsEyeDrawCtrlC::DrawUserBitmap()
{
    if (!m_bUserBitmap || m_iUserBitmap == BitmapT::NO_BITMAP)
        return;
    // On a drawing of half a page, the usual place of the picture would reach over the edge.
    const int room = GetWidth() - BitmapT::Instance()->GetWidth(m_iUserBitmap);
    // On a width of 120, a picture of 16 pixels has room up to 104, so the usual 121 becomes 104.
    // The height is not limited.
    Bitmap(short(std::min<int>(m_nUserX, room)), m_nUserY, m_iUserBitmap);
}

void BullsEyeDrawCtrlC::DrawScale()
{
    // Must match the number of entries in SCALES, because the label pictures are found by
    // counting: nine for metric units, then nine for the others, each in the order of the scales.
    constexpr int SCALE_COUNT = 9;
    const int half = m_nLength / 2;
    const auto unit = GUI::ConfigC::Instance()->GetUnitDistance();
    const bool metric = unit == GUI::ConfigC::UD_Metre || unit == GUI::ConfigC::UD_Kilometre;
    // Stops 7 pixels short at both ends, where the end pictures go.
    Line(m_nScaleX, short(m_nCentreY - half + 7), m_nScaleX, short(m_nCentreY + half - 7), INK);
    Bitmap(short(m_nScaleX - 6), short(m_nCentreY - half), BitmapT::SCALE_END_TOP, false);
    if (m_bValid)
        picture(m_nScaleX, m_nCentreY, BitmapT::SCALE_LABEL + (metric ? 0 : SCALE_COUNT) + m_iScale);
    Bitmap(short(m_nScaleX - 6), short(m_nCentreY + half - 7), BitmapT::SCALE_END_BOTTOM, false);
}

void BullsEyeDrawCtrlC::DrawBullsEye()
{
    // The alert colour also tells that the point is too far away for the largest scale.
    Circle(m_nCentreX, m_nCentreY, short(m_nLength / 2), inkOf(m_iScale == BEYOND), 2);
}

void BullsEyeDrawCtrlC::DrawBullsEyeDashes()
{
    constexpr unsigned long DASHES = 0xF0F0F0F0;
    // The dashes run inwards from the circle: for a length of 104, from 52 to 26 pixels from the
    // centre on each of the four sides.
    const short half = short(m_nLength / 2), quarter = truncated(m_nLength * 0.25);
    for (const int side : {-1, 1}) {
        PatternLine(short(m_nCentreX + side * half), m_nCentreY, short(m_nCentreX + side * (half - quarter)),
                    m_nCentreY, INK, 1, DASHES);
        PatternLine(m_nCentreX, short(m_nCentreY + side * half), m_nCentreX,
                    short(m_nCentreY + side * (half - quarter)), INK, 1, DASHES);
    }
}

void BullsEyeDrawCtrlC::DrawDesignPoint()
{
    constexpr short RADIUS = 4;
    // On the finest scale the point is a large cross without a circle, with arms of 32 pixels for
    // a length of 104. Otherwise it is a small circle with a cross of 2 pixels inside.
    const bool near = m_bValid && m_iScale == 0;
    const short arm = near ? truncated(m_nLength * 0.62 * 0.5) : short(2);
    if (!near)
        Circle(m_nCentreX, m_nCentreY, RADIUS, inkOf(false));
    Line(short(m_nCentreX - arm), m_nCentreY, short(m_nCentreX + arm), m_nCentreY, inkOf(false));
    Line(m_nCentreX, short(m_nCentreY - arm), m_nCentreX, short(m_nCentreY + arm), inkOf(false));
}

void BullsEyeDrawCtrlC::DrawNorthSymbol(bool atTop)
{
    // Reverse view swaps the two places, so a symbol meant for the top appears at the bottom.
    picture(m_nCentreX, m_nCentreY + (atTop != m_bReverse ? -1 : 1) * (m_nLength / 2), BitmapT::NORTH);
}

void BullsEyeDrawCtrlC::DrawSunSymbol() { picture(m_nCentreX, ahead(), BitmapT::SUN); }

void BullsEyeDrawCtrlC::DrawCompass()
{
    // From north in steps of 45 degrees, by the number behind that of the first picture
    constexpr int PICTURES[] = {0, 5, 3, 7, 1, 6, 2, 4};
    int direction = 0;
    if (m_bValid) {
        const GUI::ConfigC& config = *GUI::ConfigC::Instance();
        const bool magnetic = config.GetNorthDirectionBase() == GUI::ConfigC::NDB_Magnetic;
        // The angle counts from magnetic north when that is the configured base, so the
        // declination is taken off before the picture is chosen.
        double angle = turned(m_dOrientation - (magnetic ? config.GetDeclinationMagnetic() : 0));
        MAT::AdjustAngle(angle);
        // Rounds to the nearest eighth: 100 degrees give 2.22, so step 2 and picture 3. Angles
        // from 337.5 degrees on round up to 8, which the remainder brings back to north. The index
        // relies on AdjustAngle leaving no negative angle.
        direction = PICTURES[int(std::floor(angle / (pi / 4) + 0.5)) % 8];
    }
    const int x = m_nCentreX - m_nLength / 2 + 7, y = ahead() + (m_bReverse ? -7 : 7);
    picture(x, y, BitmapT::COMPASS_NORTH + direction);
    picture(x, y, BitmapT::COMPASS);
}

void BullsEyeDrawCtrlC::DrawOriPointSymbol()
{
    constexpr short RADIUS = 4;
    constexpr int FONT = GUI::TextCtrlC::FONT_MICRO;
    // The text goes below the dot, or above it in reverse view, where its own height has to be
    // taken off as well.
    const int below = m_bReverse ? -GetTextHeight(m_sOriPoint, FONT) - RADIUS : RADIUS;
    FillCircle(m_nCentreX, ahead(), RADIUS, INK);
    Text(short(m_nCentreX - GetTextWidth(m_sOriPoint, FONT) / 2), short(ahead() + below), m_sOriPoint, INK,
         FONT);
}

void BullsEyeDrawCtrlC::DrawArrow()
{
    constexpr int FAR = 90, NEAR = 50;
    const double length = m_iScale <= 1 ? NEAR : FAR;
    const double angle = m_bValid ? turned(m_dArrow) : 0;
    // The arrow points up with its tip at the origin. The last entry is no corner but the middle
    // of the round end of the shaft.
    const std::pair<double, double> outline[] = {{0, 0},          {-18, 34}, {-6, 26}, {-6, length - 6},
                                                 {6, length - 6}, {6, 26},   {18, 34}, {0, length - 6}};
    GUI::PointT points[8];
    for (size_t i = 0; i < std::size(outline); ++i) {
        // Moves the origin to the middle of the arrow, so it turns about the centre of the circle.
        const double x = outline[i].first, y = outline[i].second - length * 0.5;
        // Turns clockwise on the screen, as y grows downwards: at 90 degrees the tip of a 90 pixel
        // arrow lies 45 pixels to the right. Rounding comes before the cut to whole pixels.
        points[i] = {truncated(std::floor(m_nCentreX + x * std::cos(angle) - y * std::sin(angle) + 0.5)),
                     truncated(std::floor(m_nCentreY + x * std::sin(angle) + y * std::cos(angle) + 0.5))};
    }
    const auto fill = [&](std::initializer_list<int> corners) {
        std::vector<GUI::PointT> polygon;
        for (const int corner : corners)
            polygon.push_back(points[corner]);
        FillPolygon(polygon.data(), static_cast<unsigned short>(polygon.size()), INK);
    };
    // The outline is hollow at corners 2 and 5, so it is filled as three convex pieces: the shaft
    // with the point, then the two barbs.
    fill({0, 2, 3, 4, 5, 0});
    fill({0, 1, 2, 0});
    fill({0, 5, 6, 0});
    FillCircle(points[7].x, points[7].y, 6, INK);
}

void BullsEyeDrawCtrlC::DrawLevellingLine()
{
    const int half = m_nLength / 2;
    Line(short(m_nCentreX - half), m_nCentreY, short(m_nCentreX + half), m_nCentreY, INK);
}

void BullsEyeDrawCtrlC::DrawLevellingArrow()
{
    struct SizesT {
        int length, head, shaftWidth, headWidth;
    };
    const bool near = m_iScale == 0;
    const SizesT sizes = near ? SizesT{37, 12, 3, 13} : SizesT{75, 25, 7, 25};
    // A height of exactly 0 counts as positive, so the arrow points up.
    const int sign = m_dZ < 0 ? -1 : 1;
    const int half = sign * (sizes.length / 2), neck = sign * (sizes.length / 2 - sizes.head);
    // On the finest scale the offset puts the tip at the measured height. For a length of 104 and
    // a height of 0.1 the tip is 20 pixels below the line, pointing up at it; the base lies 18
    // further down. On other scales the arrow is centred.
    const int base = m_nCentreY + (near ? truncated(m_nLength * m_dZ / GetScaleFactor()) + half : 0);
    Line(m_nCentreX, short(base - neck), m_nCentreX, short(base + half), INK, short(sizes.shaftWidth));
    const short tip = short(base - half), barbs = short(base - neck);
    const GUI::PointT head[] = {{m_nCentreX, tip},
                                {short(m_nCentreX - sizes.headWidth / 2), barbs},
                                {short(m_nCentreX + sizes.headWidth / 2), barbs},
                                {m_nCentreX, tip}};
    FillPolygon(head, static_cast<unsigned short>(std::size(head)), INK);
    FillCircle(m_nCentreX, short(base + half), short(sizes.shaftWidth / 2), INK);
}

// Turns an offset into pixels from the centre and tells whether it had to be cut. Both the line
// and the arc use it, so they shift alike.
BullsEyeDrawCtrlC::ShiftT BullsEyeDrawCtrlC::shiftOf(double offset) const
{
    constexpr double TOLERANCE = 1e-6;
    if (!m_bValid) {
        // Without valid data just the side is shown, a quarter of the length away, or none for an
        // offset close to 0.
        const int side = std::abs(offset) < TOLERANCE ? 0 : offset > 0 ? 1 : -1;
        return {side * m_nLength * 0.25, false};
    }
    // The shift stops at 90 percent of the radius, so that the line stays visible in the circle.
    // For a length of 104 on the finest scale, an offset of 0.3 would be 62.4 pixels; it becomes
    // 46.8 and is marked as clipped.
    const double most = m_nLength * 0.9 * 0.5;
    const double pixels = offset * m_nLength / GetScaleFactor();
    return {std::clamp(pixels, -most, most), std::abs(pixels) > most};
}

void BullsEyeDrawCtrlC::DrawOriLine()
{
    const ShiftT shift = shiftOf(m_dLineOffset);
    const double radius = m_nLength * 0.5;
    const double half = std::acos(std::clamp(-shift.pixels / std::max(radius, 1.0), -1.0, 1.0));
    const double across = turned(m_dOrientation - m_dLineAngle);
    const auto end = [&](double angle) {
        // The sine is subtracted because y grows downwards on the screen.
        return GUI::PointT{short(m_nCentreX + truncated(radius * std::cos(angle))),
                           short(m_nCentreY - truncated(radius * std::sin(angle)))};
    };
    const GUI::PointT from = end(across + half), to = end(across - half);
    Line(from.x, from.y, to.x, to.y, inkOf(shift.clipped));
}

void BullsEyeDrawCtrlC::DrawOriArc()
{
    // In pixels. Within the circle such an arc looks straight, and the centre of a wider one would not fit
    // into the coordinates of a drawing.
    constexpr double WIDEST = 10000;
    const ShiftT shift = shiftOf(m_dArcOffset);
    const double arcRadius = std::clamp(m_dArcRadius * m_nLength / GetScaleFactor(), -WIDEST, WIDEST);
    const double radius = std::abs(arcRadius), circle = m_nLength * 0.5;
    const double towards = turned(m_dOrientation - m_dArcAngle);
    // How far the centre of the arc lies along the direction, negative when it is on the other
    // side. The arc itself then passes the centre of the circle at the shift, like the line.
    const double away = arcRadius - shift.pixels;
    const double x = m_nCentreX + away * std::cos(towards), y = m_nCentreY - away * std::sin(towards);
    const double distance = std::abs(away);
    // The two circles do not cross, because they lie apart or one encloses the other, so there is
    // no part to cut out. This also catches a distance or a radius of 0, by which the formula
    // below would divide.
    if (radius + circle < distance || distance <= std::abs(radius - circle)) {
        Circle(truncated(x), truncated(y), truncated(radius), inkOf(false));
        return;
    }
    // The part that lies in the circle, seen from the centre of the arc
    const double back = std::atan2(m_nCentreY - y, m_nCentreX - x);
    // By the law of cosines, half the angle between the two crossing points. With a radius of 104,
    // a distance of 84 and a circle of 52, the cosine is 0.868 and the angle about 30 degrees.
    const double half =
        std::acos((radius * radius + distance * distance - circle * circle) / (2 * radius * distance));
    Arc(truncated(x), truncated(y), truncated(radius), float(back - half), float(back + half),
        inkOf(shift.clipped));
}

}  // namespace FWK
