/*
 * Draws what stays at a fixed place in the map frame while the map moves: scale bar, north arrow,
 * the frame of a section, the line about the current position and the elements anchored to a
 * corner. Draw makes the graphics and DrawTexts the words; both use the same lower edge and the
 * same shifts, so bar and length stay together. The elements of the layer are divided between the
 * two passes by whether their symbol is a text. An attached survey model reports changes of id,
 * code and position, which redraw the map if the position line shows something.
 */
#include "Map/FWK_StaticGraphicsLayer.h"

#include "PointEntry/FWK_CodeValues.h"

#include "GUI_Edit.h"
#include "GUI_Screen.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Map.h"

namespace FWK {

using BitmapT = RSC::BitmapManagerC;
using ElementT = StaticGraphicsSimpleElementC;

namespace {

/** Null for an element that is no text. */
const GUI::TextSymbolC* TextOf(const GraphicsSimpleElementC& element)
{
    return dynamic_cast<const GUI::TextSymbolC*>(element.GetSymbol().get());
}

// An element that has no anchor of its own counts as standing at the top left.
ElementT::AnchorPos AnchorOf(const GraphicsSimpleElementC& element)
{
    const auto* const anchored = dynamic_cast<const ElementT*>(&element);
    return anchored ? anchored->GetAnchorPosition() : ElementT::AP_TopLeft;
}

/** Messages lie over the lower edge of the map: what has to be readable stands above them. */
double LowerEdge(const GMP::EnvelopeC& frame) { return frame.GetMaxY() - (GUI::KEYS_TOP - GUI::MESSAGE_TOP); }

/** Whether north is at the lower edge: the map may be turned, and some grids count to the south. */
bool IsNorthDown(const GUI::DisplayTransformationC& view)
{
    using ViewT = GUI::DisplayTransformationC;
    constexpr double STEP = 1e-4;
    const GMP::EnvelopeC frame = view.GetDeviceFrame();
    const GMP::VertexC centre(frame.GetMaxX() / 2, frame.GetMaxY() / 2, 0);
    // The direction is tested at the centre of the frame: its place is taken to geographic
    // coordinates, moved a little to the north and brought back to the frame.
    GMP::Point3DC place(view.Transform(centre, ViewT::COORD_Device, ViewT::COORD_Map));
    place.SetSpatialReference(view.GetSpatialReference());
    const GMP::SpatialReferencePtrT earth(new GMP::GeographicCoordinateSystemC);
    // Without a spatial reference, or if the projection fails, north cannot be computed, and the
    // rotation setting decides alone. The null test must stay in front, so that Project is not
    // tried without a reference.
    if (!view.GetSpatialReference() || GMP::FAILED(place.Project(earth)))
        return view.IsMapRotated180Deg();
    GMP::Point3DC further(GMP::VertexC(place.GetX(), place.GetY() + STEP, place.GetZ()));
    further.SetSpatialReference(earth);
    // Device y grows downwards. If the centre has y 120 and the northern point arrives at 121,
    // north is down; at 119 it is up. A failed projection back counts as up.
    return GMP::SUCCEEDED(further.Project(view.GetSpatialReference())) &&
           view.Transform(further.GetVertex(), ViewT::COORD_Map, ViewT::COORD_Device).GetY() > centre.GetY();
}

}  // namespace

// Null and the model already in use are ignored, so null does not detach the present model. The
// old subjects are detached first, or the former model would go on causing redraws.
void StaticGraphicsLayerC::SetSurveyModel(SurveyModelC* model)
{
    if (!model || model == GetSurveyModel())
        return;
    m_oObserver.DetachAll();
    m_oModel.SetModel(model);
    for (OBS::SubjectC* subject :
         {model->GetPointIdSubject(), model->GetPointCodeSubject(), model->GetPositionSubject()})
        m_oObserver.Attach(subject);
}

void StaticGraphicsLayerC::OnModelChanged(unsigned short, unsigned long)
{
    // The setting is used as a truth value here and in DrawTexts, so CPI_None has to be 0.
    if (GetMapView() && m_bPositionInfo && MapConfigC::Instance()->GetCurrPosInfo())
        GetMapView()->RedrawChanges();
}

// Texts

StringC StaticGraphicsLayerC::ScaleText(double metres)
{
    // Rounds more coarsely the longer the bar is: to tenths up to 1 m, halves up to 10 m, then
    // steps of 1, 10, 100 and 500. So 3.3 gives 3.5, 347 gives 350 and 12340 gives 12500.
    constexpr double LONGEST = 99000;
    if (metres > LONGEST)
        return L">99000";
    if (metres <= 1)
        return StringC().Format("%.1f", metres);
    if (metres <= 10)
        return StringC().Format("%.1f", std::floor(2 * metres + 0.5) / 2);
    const int step = metres <= 100 ? 1 : metres <= 1000 ? 10 : metres <= 10000 ? 100 : 500;
    return StringC().Format("%d", static_cast<int>(metres / step + 0.5) * step);
}

StringC StaticGraphicsLayerC::LimitTextLength(const StringC& label, const StringC& value, bool keepLabel)
{
    // The limit of 15 characters includes the colon and the blank, which leaves 13 for label and
    // value.
    constexpr int LENGTH = 15;
    const StringC text = label + L": " + value;
    const int room = LENGTH - 2;
    if (text.GetLength() <= LENGTH)
        return text;
    if (keepLabel) {
        // One more character goes to the "~" that marks the cut, and the end of the value is kept.
        // "Code" with "1234567890" gives left = 8 and "Code: ~34567890", just 15 characters.
        const int left = room - 1 - label.GetLength();
        return label + L": ~" + (left > 0 ? value.Right(left) : StringC());
    }
    // Here the value stays whole and the label gives way: "Quality" with "12.345 m" becomes
    // "Quali: 12.345 m". A value of more than 13 characters removes the label and still exceeds
    // the limit.
    return label.Left(std::max(room - value.GetLength(), 0)) + L": " + value;
}

StringC StaticGraphicsLayerC::attributeText(int index) const
{
    // A code with fewer attributes than asked for gives an empty text, which positionInfo replaces
    // by "not available".
    const auto& values = GetSurveyModel()->GetEnteredCode().GetValues();
    return index < int(values.size()) ? AttributeText(values[size_t(index)]) : StringC();
}

StringC StaticGraphicsLayerC::positionInfo() const
{
    // Expects a survey model and a mode other than CPI_None, both of which DrawTexts checks. With
    // CPI_None the last branch would compute a meaningless attribute index.
    const int mode = MapConfigC::Instance()->GetCurrPosInfo();
    const SurveyModelC& model = *GetSurveyModel();
    StringC label;
    StringC value;
    if (mode == MapConfigC::CPI_PointId) {
        label = StringC(0, POSITION_ID_TOK);
        value = model.GetPointId();
    } else if (mode == MapConfigC::CPI_Code) {
        label = StringC(0, POSITION_CODE_TOK);
        value = model.GetEnteredCode().GetText();
    } else if (mode == MapConfigC::CPI_Quality) {
        label = StringC(0, MAP_POSITION_QUALITY_TOK);
        constexpr double LARGEST = 100;
        float quality = 0;
        if (model.GetPosition().CalculateCQ(SDI::PositionC::CQ_BOTH, quality))
            value = GUI::EditDistanceCtrlC::Value2String(quality, LARGEST, 9);
    } else {
        const int index = mode - MapConfigC::CPI_Attribute1;
        label = StringC(0, POSITION_ATTRIBUTE_TOK) + StringC().Format(" %d", index + 1);
        value = attributeText(index);
    }
    // An empty value gets a replacement text. For quality the label is shortened rather than the
    // figure, since a number with its front cut off would mislead.
    const unsigned short nothing = mode == MapConfigC::CPI_Code ? NONE_TOK : NOT_AVAILABLE_TOK;
    return LimitTextLength(label, value.IsEmpty() ? StringC(0, nothing) : value,
                           mode != MapConfigC::CPI_Quality);
}

// Drawing

short StaticGraphicsLayerC::heightAt(ElementT::AnchorPos anchor) const
{
    // Gives the height of one text line if a text stands in this corner, else 0. Bar, arrow and
    // length move by it to leave the corner free.
    short height = 0;
    ForEachElement([&](const GraphicsSimpleElementC& element) {
        if (TextOf(element) && AnchorOf(element) == anchor)
            height = GUI::ScreenDisplayC::TEXT_HEIGHT;
    });
    return height;
}

void StaticGraphicsLayerC::Draw(GUI::ScreenDisplayC& display)
{
    const GUI::DisplayTransformationC& view = *display.GetDisplayTransformation();
    const double right = view.GetDeviceFrame().GetMaxX(), bottom = LowerEdge(view.GetDeviceFrame());
    if (m_bScaleBar) {
        const double height = bottom - heightAt(ElementT::AP_BottomRight);
        display.Picture(right - 25, height - 12, BitmapT::SCALE_BAR);
        // Reserves 50 by 24 pixels around the position of the picture, which lies 25 and 12 from
        // the sides.
        display.Reserve({short(right - 50), short(height - 24), 50, 24});
    }
    if (m_bNorthArrow) {
        // The section is tested first, because its arrow shows the height and north has no meaning
        // there.
        display.Picture(right - 9, 14 + heightAt(ElementT::AP_TopRight),
                        view.IsTrafoUsed()  ? BitmapT::Z_ARROW
                        : IsNorthDown(view) ? BitmapT::NORTH_ARROW_DOWN
                                            : BitmapT::NORTH_ARROW);
    }
    if (view.IsTrafoUsed()) {
        constexpr double INSET = 19;
        constexpr unsigned long DASHES = 0xF0F0F0F0;
        display.Line({{INSET, INSET},
                      {right - INSET, INSET},
                      {right - INSET, bottom - INSET},
                      {INSET, bottom - INSET},
                      {INSET, INSET}},
                     {GetSymbolColor().first, 1, DASHES});
    }
    ForEachElement([&](const GraphicsSimpleElementC& element) {
        if (!TextOf(element))
            display.DrawStaticGeometry(*element.GetGeometry(), *element.GetSymbol());
    });
}

void StaticGraphicsLayerC::DrawTexts(GUI::ScreenDisplayC& display)
{
    using DisplayT = GUI::ScreenDisplayC;
    const GMP::EnvelopeC frame = display.GetDisplayTransformation()->GetDeviceFrame();
    const double right = frame.GetMaxX(), bottom = LowerEdge(frame);
    const auto text = [&](double x, double y, const StringC& words) {
        display.Text(x, y, {words, GetTextColor().first, GetTextColor().second});
    };
    if (m_bScaleBar) {
        const StringC length = ScaleText(GetMapView()->GetScaleBarValue()) + L" m";
        // Centres the length on the bar: a text 30 wide begins at right - 40 and ends at right -
        // 10.
        text(right - 25 - DisplayT::GetTextWidth(length) / 2.0,
             bottom - 19 - heightAt(ElementT::AP_BottomRight), length);
    }
    // The model must be tested before positionInfo, which dereferences it.
    if (m_bPositionInfo && GetSurveyModel() && MapConfigC::Instance()->GetCurrPosInfo())
        text(4, bottom - 12, positionInfo());
    ForEachElement([&](const GraphicsSimpleElementC& element) {
        if (const GUI::TextSymbolC* const words = TextOf(element)) {
            // The anchor fixes the edges that the text touches; its own width and font size are
            // subtracted at the right and lower edges.
            const int anchor = AnchorOf(element);
            const bool atRight = anchor == ElementT::AP_TopRight || anchor == ElementT::AP_BottomRight;
            const bool atBottom = anchor == ElementT::AP_BottomLeft || anchor == ElementT::AP_BottomRight;
            display.Text(atRight ? right - words->GetTextWidth() : 0,
                         atBottom ? bottom - words->GetFontSize() : 0,
                         {words->GetText(), words->GetTextColor(), words->GetBackgroundColor()});
        }
    });
}

}  // namespace FWK
