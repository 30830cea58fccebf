#pragma once

#include "GUI_Widget.h"

namespace GUI {

/** Entries of the palette: line, filling and one more. Entry 15 is the colour of the page and so erases. */
struct ColorT {
    unsigned char first = 0;
    unsigned char second = 0;
    unsigned char third = 0;

    bool operator==(const ColorT&) const = default;
};

/** How a picture lies at its place. */
struct DeviceContextC {
    enum BitmapAnchorT { BMP_A_Center = 0, BMP_A_TopLeft = 1, BMP_A_BottomCenter = 2 };
};

/** A drawing. What is drawn is recorded and stays until Clear; places count from its upper left corner. */
class DrawCtrlC : public WindowC {
public:
    DrawCtrlC() = default;
    DrawCtrlC(short x, short y, short width, short height) { setRect({x, y, width, height}); }

    void SetFrame(bool frame) { m_bFrame = frame; }
    bool SetSize(short width, short height);
    short GetWidth() const { return GetSize().width; }
    short GetHeight() const { return GetSize().height; }

    void Clear() { m_vStrokes.clear(); }
    void Line(short x1, short y1, short x2, short y2, ColorT colour, short width = 1);
    /** A dashed line. The pattern has a bit for each of 32 pixels; those with a set bit are drawn. */
    void PatternLine(short x1, short y1, short x2, short y2, ColorT colour, short width,
                     unsigned long pattern);
    void Circle(short x, short y, short radius, ColorT colour, short width = 1);
    void FillCircle(short x, short y, short radius, ColorT colour);
    /** Angles in radians. */
    void Arc(short x, short y, short radius, float from, float to, ColorT colour, short width = 1);
    /** An ellipse in the rectangle between two corners. */
    void Ellipse(short x1, short y1, short x2, short y2, ColorT colour, short width = 1);
    void FillPolygon(const PointT* points, unsigned short count, ColorT colour);
    /** RSC::BitmapManagerC::BitmapIndex. */
    bool Bitmap(short x, short y, int bitmap, bool = true);
    void Text(short x, short y, const StringC& text, ColorT colour, int font, short = -1);

    short GetTextWidth(const StringC& text, int font) const;
    short GetTextHeight(const StringC& text, int font) const;

    /** Called each time the drawing appears. */
    virtual void Draw() {}

    void OnShow() override { Draw(); }
    void writeTo(ScreenT& screen) override;

private:
    ScreenT::StrokeT& record(ScreenT::StrokeT::KindT kind, std::vector<PointT> points, ColorT colour,
                             short width = 1);

    bool m_bFrame = true;
    std::vector<ScreenT::StrokeT> m_vStrokes;
};

}  // namespace GUI
