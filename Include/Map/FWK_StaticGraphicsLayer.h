#pragma once

#include "Map/FWK_GraphicsLayer.h"
#include "Map/FWK_MapViewConfig.h"
#include "PointEntry/FWK_SurveyModel.h"

namespace FWK {

/** An element that stays at a corner of the map. */
class StaticGraphicsSimpleElementC : public GraphicsSimpleElementC {
public:
    enum AnchorPos { AP_TopLeft = 0, AP_TopRight = 1, AP_BottomLeft = 2, AP_BottomRight = 3 };
    UTL_FIELD(AnchorPos, AnchorPosition, AP_TopLeft)
};
using StaticGraphicsElementC = GraphicsElementC;
using StaticGraphicsGroupElementC = GraphicsGroupElementC;

/**
 * What lies on the map and does not move with it: scale bar, north arrow, a line about the point being
 * measured, and texts of applications at its corners.
 */
class StaticGraphicsLayerC : public OBS::CommandC, public GUI::LayerC, public GraphicsElementsC {
public:
    StaticGraphicsLayerC() { SetSelectable(false); }

    void ShowScaleBar(bool show) { m_bScaleBar = show; }
    void ShowNorthArrow(bool show) { m_bNorthArrow = show; }
    void ShowCurrPosInfo(bool show) { m_bPositionInfo = show; }
    /** The survey whose point the line is about; null changes nothing. */
    void SetSurveyModel(SurveyModelC* model);
    SurveyModelC* GetSurveyModel() const { return static_cast<SurveyModelC*>(m_oModel.GetModel()); }

    bool IsLive() const override { return true; }
    void Draw(GUI::ScreenDisplayC& display) override;
    void DrawTexts(GUI::ScreenDisplayC& display) override;

    /** The length of the scale bar in words. */
    static StringC ScaleText(double metres);
    /** Label and value in at most 15 characters. With keepLabel, a long value loses its beginning, otherwise
     * the label its end. */
    static StringC LimitTextLength(const StringC& label, const StringC& value, bool keepLabel);

private:
    void OnModelChanged(unsigned short, unsigned long);
    StringC positionInfo() const;
    StringC attributeText(int index) const;
    /** Height of the text in this corner. Texts on the right push north arrow and scale bar towards the
     * middle. */
    short heightAt(StaticGraphicsSimpleElementC::AnchorPos anchor) const;

    bool m_bScaleBar = false;
    bool m_bNorthArrow = false;
    bool m_bPositionInfo = false;
    GUI::ModelHandlerC m_oModel;
    OBS::MultipleObserverC m_oObserver{this, &StaticGraphicsLayerC::OnModelChanged};
};

}  // namespace FWK
