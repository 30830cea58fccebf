#pragma once

#include "Map/FWK_MapDialog.h"
#include "Points/FWK_UnknownBsPoint.h"

namespace FWK {

/**
 * Shows the setups that aimed at a point before its coordinates were known: each station with an arrow to the
 * point, and a dashed one along the backsight as it was measured. All other points are grey.
 */
class UnknownBsPointMapViewControllerC : public MapControllerC {
public:
    explicit UnknownBsPointMapViewControllerC(UnknownBsPointModelC* model);

    void OnControllerActivated() override;
    /** When the tab opens for the first time, the map shows all setups. */
    void OnTabActivated() override;
    void OnMapSHF4Pressed() override { FitToGraphics(); }
    void OnMapSHF5Pressed() override { RedrawMap(); }

    void RedrawMap() { DrawSelected(); }
    void FitToGraphics();

private:
    void drawSetup(const ODM::DbTechnicalPointRefC& backsight, const ODM::DbTechnicalPointRefC& target);
    /** Draws a point with its symbol and id, and answers its place; empty for a point without one. */
    GMP::Point3DC drawPoint(const ODM::DbTechnicalPointRefC& point);
    void drawArrow(const GMP::Point3DC& from, const GMP::Point3DC& to, bool dashed);

    bool m_bFitWanted = true;
};

}  // namespace FWK
