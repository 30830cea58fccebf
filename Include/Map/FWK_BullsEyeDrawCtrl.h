#pragma once

#include "GUI_Draw.h"

namespace FWK {

/**
 * Guides the user to a point: a circle whose diameter stands for a round distance, an arrow that points the
 * way, and aids to find the direction. By itself it draws the guidance in height; pages that guide in the
 * plane derive from it and choose what they draw.
 */
class BullsEyeDrawCtrlC : public GUI::DrawCtrlC {
public:
    enum BullsEyeModeT { BEM_Horizontal = 0, BEM_Height = 1 };
    /** Which round distance the diameter of the circle stands for, from 0 on: 0.5, 2, 5, 10, 50, 100, 500 or
     * 1000 m; 8 means farther away. */
    using ScaleFactorT = int;

    using DrawCtrlC::DrawCtrlC;

    /** False while the offsets to the target are not known; the drawing shows that. */
    virtual void SetValid(bool valid) { m_bValid = valid; }
    virtual bool IsValid() const { return m_bValid; }
    /** Turned by 180 degrees, for a user who looks back to the instrument. */
    virtual void SetReverse(bool reverse) { m_bReverse = reverse; }
    virtual bool IsReverse() const { return m_bReverse; }
    virtual BullsEyeModeT GetBullsEyeMode() const { return m_eMode; }
    virtual void SetBullsEyeMode(BullsEyeModeT mode) { m_eMode = mode; }

    // Offsets to the target; each change chooses the scale.
    virtual void SetPointDistances(double x, double y);
    virtual double GetPointDistX() const { return m_dX; }
    virtual double GetPointDistY() const { return m_dY; }
    virtual void SetPointDistZ(double z);
    virtual double GetPointDistZ() const { return m_dZ; }

    virtual void SetOrientationAngle(double angle);
    virtual double GetOrientationAngle() const { return m_dOrientation; }
    virtual void SetArrowAngle(double angle) { m_dArrow = angle; }
    virtual double GetArrowAngle() const { return m_dArrow; }
    virtual void SetOriPointId(const StringC& id) { m_sOriPoint = id; }

    // A line or an arc to find the direction, for pages that draw them
    virtual void SetOriLine(double offset, double angle);
    virtual bool ShowOriLine() const { return m_bOriLine; }
    virtual void ShowOriLine(bool show) { m_bOriLine = show; }
    virtual void SetOriArc(double offset, double angle, double radius);
    virtual bool ShowOriArc() const { return m_bOriArc; }
    virtual void ShowOriArc(bool show) { m_bOriArc = show; }

    /** Puts a small picture beside the circle; x and y of -1 mean its usual place. False for a picture of
     * more than 16 pixels, which is not shown. */
    virtual bool SetUserBitmap(int bitmap, bool show, short x = -1, short y = -1);

    ScaleFactorT GetScaleFactorType() const { return m_iScale; }

    void OnShow() override;
    void Draw() override;

protected:
    double GetScaleFactor() const;
    short GetScaleLen() const { return m_nLength; }
    short GetCenterX() const { return m_nCentreX; }
    short GetCenterY() const { return m_nCentreY; }

    virtual void DrawUserBitmap();
    virtual void DrawScale();
    virtual void DrawBullsEye();
    virtual void DrawBullsEyeDashes();
    virtual void DrawDesignPoint();
    virtual void DrawOriLine();
    virtual void DrawOriArc();
    virtual void DrawCompass();
    virtual void DrawNorthSymbol(bool ahead);
    virtual void DrawSunSymbol();
    virtual void DrawOriPointSymbol();
    virtual void DrawArrow();
    virtual void DrawLevellingLine();
    virtual void DrawLevellingArrow();

private:
    struct ShiftT {
        double pixels;
        bool clipped;
    };

    void chooseScale();
    /** How far a line or arc of this offset lies from the centre; it stays within the circle. */
    ShiftT shiftOf(double offset) const;
    GUI::ColorT inkOf(bool alert) const;
    double turned(double angle) const;
    /** Draws a picture with its middle at this place. */
    void picture(int x, int y, int bitmap);
    /** The upper end of the circle, or the lower one when turned. */
    short ahead() const;

    bool m_bValid = false;
    bool m_bReverse = false;
    BullsEyeModeT m_eMode = BEM_Horizontal;
    double m_dX = 0;
    double m_dY = 0;
    double m_dZ = 0;
    double m_dOrientation = 0;
    double m_dArrow = 0;
    StringC m_sOriPoint;
    bool m_bOriLine = false;
    double m_dLineOffset = 0;
    double m_dLineAngle = 0;
    bool m_bOriArc = false;
    double m_dArcOffset = 0;
    double m_dArcAngle = 0;
    double m_dArcRadius = 0;

    int m_iScale = 1;
    int m_iScaleBefore = 1;
    short m_nLength = 0;
    short m_nCentreX = 0;
    short m_nCentreY = 0;
    short m_nScaleX = 0;

    int m_iUserBitmap = 490;
    bool m_bUserBitmap = false;
    short m_nUserX = 121;
    short m_nUserY = 12;
};

}  // namespace FWK
