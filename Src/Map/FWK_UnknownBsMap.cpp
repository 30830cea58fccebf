/*
 * Draws how a new reference point is seen from the setups that measured it. For each backsight in
 * the model's list it finds the setup, then draws the station, the point, a solid arrow between
 * their coordinates and a dashed one in the measured direction. The gap between the two arrows
 * thus shows how well measurement and coordinates agree. The graphics are built anew at each
 * activation of the controller, while the view is fitted to them when the tab is activated and a
 * fit is wanted.
 */
#include "Map/FWK_UnknownBsMap.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"

#include "Tokens/Map.h"

namespace FWK {

namespace {

constexpr long MAP_DIALOG = 10;
constexpr GUI::ColorT GREY{8, 15, 0};

const PageOfModelFactoryC<UnknownBsPointMapViewControllerC, UnknownBsPointModelC, CTL_MAP_OF_BACKSIGHTS>
    s_page;

}  // namespace

UnknownBsPointMapViewControllerC::UnknownBsPointMapViewControllerC(UnknownBsPointModelC* model)
    : MapControllerC(MAP_DIALOG, model->GetDatabase())
{
    SetModel(model);
    SetMapFunctionKey(KEY_SHIFT_F4, FIT_KEY_TOK);
    SetMapFunctionKey(KEY_SHIFT_F5, SHORTEN_KEY_TOK);
    HideMapFunctionKeys(KEY_F2);
    SurveyPointLayerC& points = *GetMapDialog()->GetSurveyPointLayer();
    // The points of the job are mere background here, grey and not selectable. Those that matter
    // are drawn by drawPoint on the graphics layer.
    points.SetSymbolColor(GREY);
    points.SetTextColor(GREY);
    points.SetSelectable(false);
    points.SetIconType(1);
}

void UnknownBsPointMapViewControllerC::OnControllerActivated()
{
    auto& model = static_cast<UnknownBsPointModelC&>(*GetModel());
    // Without this, each activation would add the same elements once more.
    GetMapDialog()->GetGraphicsLayer()->RemoveAllElements();
    TransactionManagerC::Read([&] {
        PointListIteratorC* const backsights = model.GetPointListIterator();
        // A model without an iterator and an empty list both end here with nothing drawn.
        bool more = backsights && backsights->Reset(false);
        for (; more; more = backsights->Advance())
            drawSetup(backsights->GetCurrentPointRef(), model.GetNewRefPnt());
    });
    MapControllerC::OnControllerActivated();
}

GMP::Point3DC UnknownBsPointMapViewControllerC::drawPoint(const ODM::DbTechnicalPointRefC& point)
{
    GMP::Point3DC place;
    // The order counts: the reference must be in the database before its coordinates are asked
    // for. An empty result tells drawSetup that there is no place.
    if (!point.IsInDB() ||
        !DBCommonFunctionsC::GetPoint3dFromTechPointRef(
            point, place, SDI::CoordinateReferenceSystemC::DATUM_LOCAL, false) ||
        place.IsEmpty())
        return {};
    SurveyPointLayerC& points = *GetMapDialog()->GetSurveyPointLayer();
    auto* const icon = new GUI::PointSymbolIconC;
    const GUI::SymbolPtrT symbol(icon);
    // The layer supplies the symbol for this point. Its icon type is switched to 0 for that one
    // call and must go back to 1, the type its own points are drawn with since the constructor.
    points.SetIconType(0);
    points.GetPointSymbolIcon(point.Ptr(), *icon);
    points.SetIconType(1);
    GraphicsLayerC& graphics = *GetMapDialog()->GetGraphicsLayer();
    const GUI::SymbolPtrT text(new GUI::TextSymbolC(point->GetAbstractPoint()->GetPointId()));
    // Both elements get a copy of their own, so neither shares geometry with the other or with the
    // returned place.
    graphics.AddElement(new GraphicsSimpleElementC(place.Clone(), symbol));
    graphics.AddElement(new GraphicsSimpleElementC(place.Clone(), text));
    return place;
}

void UnknownBsPointMapViewControllerC::drawArrow(const GMP::Point3DC& from, const GMP::Point3DC& to,
                                                 bool dashed)
{
    const GMP::RefCountPtrC<GMP::LineC> line(new GMP::LineC);
    // The line takes its system from the first end, so both ends must be in the same one, as those
    // from drawPoint are.
    line->SetSpatialReference(from.GetSpatialReference());
    line->Create(from, to);
    auto* const symbol = new GUI::LineSymbolC;
    const GUI::SymbolPtrT held(symbol);
    symbol->SetStyle(dashed ? GUI::LineSymbolC::LS_Dashed : GUI::LineSymbolC::LS_Solid);
    symbol->SetArrow({}, GUI::ArrowDefC::AP_End);
    GetMapDialog()->GetGraphicsLayer()->AddElement(new GraphicsSimpleElementC(line->Clone(), held));
}

void UnknownBsPointMapViewControllerC::drawSetup(const ODM::DbTechnicalPointRefC& backsight,
                                                 const ODM::DbTechnicalPointRefC& target)
{
    const auto setup = SetupOf(backsight);
    if (setup.IsNull())
        return;
    const GMP::Point3DC station = drawPoint(setup->GetStationTechPoint());
    const GMP::Point3DC point = drawPoint(target);
    // Whichever of the two has a place is already drawn by now; the arrows need both.
    if (station.IsEmpty() || point.IsEmpty())
        return;
    drawArrow(station, point, false);

    ODM::DbOptoMeasurementRefC measurement;
    SDI::OptoMeasDataC data;
    bool more = false;
    if (DBCommonFunctionsC::GetOptoMeasurmentForTechPnt(GetMapModel()->GetDatabase(), backsight, measurement,
                                                        data, more)) {
        // The correction of the setup turns the reading of the horizontal circle into an azimuth.
        // The sum may pass a full circle, which sine and cosine do not mind.
        const double azimuth =
            setup->GetOptoSetupData().GetDeltaAzimuthCorrection() + data.GetHorizontalAngle();
        // The dashed arrow gets the length of the solid one, so that they differ in direction
        // alone.
        const double length = std::hypot(point.GetX() - station.GetX(), point.GetY() - station.GetY());
        GMP::Point3DC end = station;
        // An azimuth counts clockwise from north, hence the sine for east and the cosine for
        // north. With a length of 100 and an azimuth of a quarter circle, the end lies 100 east of
        // the station.
        end.SetCoords(station.GetX() + length * std::sin(azimuth),
                      station.GetY() + length * std::cos(azimuth));
        drawArrow(station, end, true);
    }
}

void UnknownBsPointMapViewControllerC::OnTabActivated()
{
    MapControllerC::OnTabActivated();
    // The wish is used up by the first activation, so later changes of tab keep the piece of the
    // map that the user has chosen.
    if (std::exchange(m_bFitWanted, false)) {
        GetMapDialog()->BeginWithInitialRect();
        FitToGraphics();
    }
}

void UnknownBsPointMapViewControllerC::FitToGraphics()
{
    GUI::MapViewC& map = *GetMapDialog()->GetMapView();
    const auto ignoreOthers = [&](bool ignore) {
        for (unsigned long i = 0; i < map.GetLayerCount(); ++i)
            map.GetLayer(i)->IgnoreExtent(ignore &&
                                          map.GetLayer(i).get() != GetMapDialog()->GetGraphicsLayer());
    };
    // Fit goes by the extents of the layers. With the others ignored, distant points of the job
    // cannot shrink the setups; afterwards every layer counts again.
    ignoreOthers(true);
    GetMapDialog()->Fit();
    ignoreOthers(false);
}

}  // namespace FWK
