#pragma once

#include "GUI_MapDisplay.h"

namespace GUI {

/** How a shape looks on a map. */
class SymbolC : public GMP::RefCountC {
public:
    /** Draws the shape, whose path is in coordinates of the frame. False when there is nothing to draw. */
    virtual bool Draw(ScreenDisplayC& display, const GMP::PathT& path) const = 0;
};
using SymbolPtrT = GMP::RefCountPtrC<SymbolC>;

/** A picture at every point of the shape. Without one it draws nothing. */
class PointSymbolIconC : public SymbolC {
public:
    /** RSC::BitmapManagerC::BitmapIndex and DeviceContextC::BitmapAnchorT. */
    GMP::ResultT SetBitmap(int bitmap, int anchor = DeviceContextC::BMP_A_Center, int = 0, int = 0);

    bool Draw(ScreenDisplayC& display, const GMP::PathT& path) const override;

private:
    int m_iBitmap = -1;
    int m_iAnchor = 0;
};

/** A small cross: a point that has no picture. */
class SurveyPointSymbolC : public SymbolC {
public:
    UTL_FIELD(ColorT, Color, {})
    bool Draw(ScreenDisplayC& display, const GMP::PathT& path) const override;
};

/** A small dot where something has been. */
class TrackPointSymbolC : public SymbolC {
public:
    UTL_FIELD(ColorT, Color, {})
    bool Draw(ScreenDisplayC& display, const GMP::PathT& path) const override;
};

/** The head of an arrow. */
class ArrowDefC {
public:
    enum PlaceT { AP_None = 0, AP_Begin = 1, AP_End = 2 };
    UTL_FIELD(int, Style, 4)
};

class LineSymbolC : public SymbolC {
public:
    enum StyleT { LS_Solid = 0, LS_Dashed = 1, LS_Dotted = 2, LS_DashDot = 3, LS_DashDotDot = 4 };

    UTL_FIELD(int, Style, LS_Solid)
    UTL_FIELD(short, Width, 1)
    UTL_FIELD(ColorT, Color, {})

    void SetArrow(const ArrowDefC& arrow, ArrowDefC::PlaceT place) { m_oArrow = arrow, m_eArrow = place; }

    bool Draw(ScreenDisplayC& display, const GMP::PathT& path) const override;

private:
    ArrowDefC m_oArrow;
    ArrowDefC::PlaceT m_eArrow = ArrowDefC::AP_None;
};

/** A text beside the first point of the shape. */
class TextSymbolC : public SymbolC {
public:
    explicit TextSymbolC(const StringC& text = {}) : m_Text(text) {}

    UTL_FIELD(StringC, Text, {})
    UTL_FIELD(int, TextColor, 0)
    UTL_FIELD(int, BackgroundColor, 15)

    short GetTextWidth() const { return ScreenDisplayC::GetTextWidth(m_Text); }
    short GetFontSize() const { return ScreenDisplayC::TEXT_HEIGHT; }

    bool Draw(ScreenDisplayC& display, const GMP::PathT& path) const override;
};

}  // namespace GUI
