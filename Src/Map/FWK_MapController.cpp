/*
 * Runs a map page: it fills the map model with the layers that a bit mask asks for, keeps the
 * coordinate system of the view in step with the settings, and turns taps and keys into selected
 * objects or a picked position. A select notice from the dialog leads to selectObject(), which
 * goes on to select() for one object, choose() for several or pick() for a position. A choice made
 * in a list comes back through OnActiveControllerClosed() and takeChoice(). Results go out as
 * notices of the dialog's subject. The controller can exist without a dialog, so check
 * m_poMapDialog or view() before using the map.
 */
#include "Map/FWK_MapDialog.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PerformanceTest.h"

#include "Tokens/Map.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"

namespace FWK {

using TrafoT = GUI::DisplayTransformationC;

// Function keys

void MapFunctionKeyC::OnF1Pressed() { m_poOwner->OnMapF1Pressed(); }
void MapFunctionKeyC::OnF2Pressed() { m_poOwner->OnMapF2Pressed(); }
void MapFunctionKeyC::OnF3Pressed() { m_poOwner->OnMapF3Pressed(); }
void MapFunctionKeyC::OnF4Pressed() { m_poOwner->OnMapF4Pressed(); }
void MapFunctionKeyC::OnF5Pressed() { m_poOwner->OnMapF5Pressed(); }
void MapFunctionKeyC::OnF6Pressed() { m_poOwner->OnMapF6Pressed(); }
void MapFunctionKeyC::OnSHF1Pressed() { m_poOwner->OnMapSHF1Pressed(); }
void MapFunctionKeyC::OnSHF2Pressed() { m_poOwner->OnMapSHF2Pressed(); }
void MapFunctionKeyC::OnSHF3Pressed() { m_poOwner->OnMapSHF3Pressed(); }
void MapFunctionKeyC::OnSHF4Pressed() { m_poOwner->OnMapSHF4Pressed(); }
void MapFunctionKeyC::OnSHF5Pressed() { m_poOwner->OnMapSHF5Pressed(); }
void MapFunctionKeyC::OnSHF6Pressed() { m_poOwner->OnMapSHF6Pressed(); }

void MapControllerC::SetMapFunctionKey(FncKeys key, FKDef definition)
{
    // The key reports to m_oKeys, which passes the press on to the matching method of its owner.
    // The dialog must be set before this call, as it is used here without a test.
    definition.receiver = &m_oKeys;
    m_poMapDialog->SetFunctionKey(key, definition);
}

// Layers and view

MapControllerC::MapControllerC(long dialogId, ODM::DbDatabaseC* database, GUI::ControllerC* multiSelect,
                               unsigned short layers)
    : m_unLayers(layers), m_bOwnMultiSelect(!multiSelect)
{
    // The model comes first because GetMapModel() is used from here on, and it needs its database
    // before SetMapDialog() builds the layers that take it over.
    m_oMapModel.SetModel(new MapModelC);
    m_oKeys.SetOwner(this);
    // A chooser given by the caller is only registered. m_bOwnMultiSelect is then false, which
    // keeps it from being destroyed when it closes.
    if (multiSelect)
        AddController(eMultiSelectController, multiSelect);
    // When the model refuses the database, or has none afterwards, the job from MeasJob() takes
    // its place.
    if (!GetMapModel()->SetDatabase(database) || !GetMapModel()->GetDatabase())
        GetMapModel()->SetDatabase(MeasJob());
    // With -1 there is no dialog and there are no layers yet; a later SetMapDialog() builds them.
    if (dialogId == -1)
        return;
    auto* const dialog = new MapDialogC(GetMapModel());
    AddDialog(dialogId, dialog, true);
    dialog->SetHelpTok(MAP_OF_DATA_HELP_TOK);
    // Must stand before the function keys, since SetMapFunctionKey() goes through m_poMapDialog.
    SetMapDialog(dialog);
    SetMapFunctionKey(KEY_F2, FOCUS_ON_KEY_TOK);
    SetMapFunctionKey(KEY_SHIFT_F2, CONF_TOK);
    SetMapFunctionKey(KEY_SHIFT_F4, CENTRE_KEY_TOK);
}

MapControllerC::~MapControllerC() = default;

void MapControllerC::SetMapDialog(MapDialogC* dialog)
{
    m_poMapDialog = dialog;
    InitController();
}

// Makes one layer for each bit set in m_unLayers and hands it to both the model, where the other
// methods look it up, and the view. A layer without its bit is not set in the model here, so code
// that uses a layer has to test for null.
void MapControllerC::InitController()
{
    if (!m_poMapDialog)
        return;
    MapModelC& model = *GetMapModel();
    GUI::MapViewC& map = *m_poMapDialog->GetMapView();
    if (m_unLayers & ML_Points) {
        model.SetSurveyPointLayer(new SurveyPointLayerC(model.GetDatabase()));
        map.AddLayer(model.GetSurveyPointLayer());
    }
    if (m_unLayers & ML_Features) {
        model.SetFeatureLayer(new FeatureLayerC);
        model.GetFeatureLayer()->SetDatabase(model.GetDatabase());
        map.AddLayer(model.GetFeatureLayer());
    }
    if (m_unLayers & ML_Graphics) {
        model.SetGraphicsLayer(new GraphicsLayerC);
        map.AddLayer(model.GetGraphicsLayer());
    }
    if (m_unLayers & ML_Tracks) {
        model.SetTrackLayer(new TrackLayerC);
        map.AddLayer(model.GetTrackLayer());
    }
    if (m_unLayers & ML_Static) {
        StaticGraphicsLayerC* const layer = new StaticGraphicsLayerC;
        model.SetStaticGraphicsLayer(layer);
        layer->ShowScaleBar(true);
        layer->ShowNorthArrow(true);
        // The information on the current position needs a survey model, so it is switched on only
        // when GetModel() returns one.
        if (auto* const survey = dynamic_cast<SurveyModelC*>(GetModel())) {
            layer->ShowCurrPosInfo(true);
            layer->SetSurveyModel(survey);
        }
        map.AddLayer(layer);
    }
    // The observers come after the layers, because their handlers reach for the layers and the
    // view. takeDatumView() then sets the first coordinate system without waiting for a notice of
    // change.
    m_oDialogObserver.Attach(m_poMapDialog->GetSubject());
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    m_oConfigObserver.Attach(GetConfigSubject());
    takeDatumView();
}

// Adds a layer made by the caller. A survey point layer that is selectable also becomes the
// model's point layer, and so the one that taps, selections and filter reloads work on; one that
// is not selectable is only passed to the view. The model takes the layer even when there is no
// dialog and the result is E_FAIL.
GMP::ResultT MapControllerC::AddLayer(GUI::LayerC* layer)
{
    const GUI::LayerPtrT held(layer);
    if (auto* const points = dynamic_cast<SurveyPointLayerC*>(layer); points && points->GetSelectable())
        GetMapModel()->SetSurveyPointLayer(points);
    return m_poMapDialog ? m_poMapDialog->GetMapView()->AddLayer(held) : GMP::E_FAIL;
}

// Null without a dialog; the methods for the transformation use this as their test for whether
// there is a map to work on.
TrafoT* MapControllerC::view() const
{
    return m_poMapDialog ? m_poMapDialog->GetMapView()->GetScreenDisplay()->GetDisplayTransformation()
                         : nullptr;
}

// Brings the rotation and the coordinate system of the view in line with the settings. Dialog and
// view are used untested, so a caller has to check m_poMapDialog first.
void MapControllerC::takeDatumView()
{
    const MapConfigC& config = *MapConfigC::Instance();
    const bool wgs84 = config.GetDatumView() == MapConfigC::DV_WGS84;
    const GMP::ActiveCoordSysDefC* const active = GMP::GetActiveCoordSysDef();
    // WGS84 gets a geographic system made here. The local grid gets the system of the active
    // definition, or null when none is active.
    const GMP::SpatialReferencePtrT reference =
        wgs84 ? GMP::SpatialReferencePtrT(new GMP::GeographicCoordinateSystemC)
              : (active ? active->GetSpatialReference() : nullptr);
    // The half turn belongs to the local grid: a WGS84 view is set to unrotated even when the
    // setting is on.
    view()->SetRotateMap180Deg(!wgs84 && config.IsMapRotated180Deg());
    m_poMapDialog->ChangeReference(reference);
}

void MapControllerC::OnDatumViewChanged()
{
    if (m_poMapDialog) {
        takeDatumView();
        // Lets the dialog store the part now seen, under the new coordinate system. This has to
        // follow takeDatumView(), or the old view would be stored.
        m_poMapDialog->SetInitialRect();
    }
}

void MapControllerC::OnSystemInfo(unsigned short code, unsigned long)
{
    // The local grid follows the active coordinate system, so the reference has to be taken again.
    // Unlike after a change of the datum view, the part that is seen is not stored here.
    if (code == AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED && m_poMapDialog)
        takeDatumView();
}

/** Heights stand beside their points without a unit: when the unit changes, all heights are written anew. */
void MapControllerC::OnConfigChanged(unsigned short record, unsigned long)
{
    const auto& points = GetMapModel()->GetSurveyPointLayer();
    if (record == SET_UNITS_FORMATS && points) {
        points->OnMapActivated();
        DrawSelected();
    }
}

bool MapControllerC::SetConfigManuallyToLocalGrid()
{
    return MapConfigC::Instance()->SetDatumView(MapConfigC::DV_LocalGrid);
}

bool MapControllerC::SetConfigManuallyToWGS84()
{
    return MapConfigC::Instance()->SetDatumView(MapConfigC::DV_WGS84);
}

void MapControllerC::Center(const GMP::Point3DC& point)
{
    if (m_poMapDialog)
        m_poMapDialog->Center(point);
}

void MapControllerC::Fit(const GMP::EnvelopeC& extent, bool redraw)
{
    // An empty extent has no area to show, so the view stays as it is.
    if (m_poMapDialog && !extent.IsEmpty()) {
        UTL_CHECK(GMP::SUCCEEDED(m_poMapDialog->GetMapView()->SetFilterExtent(extent, redraw)));
        m_poMapDialog->GetMapView()->SetArrowKeyPressed(true);
    }
}

// Draws the map view again through its Draw(), with nothing said about what has changed. Code that
// alters a selection, the track or the height texts calls this afterwards.
void MapControllerC::DrawSelected()
{
    if (m_poMapDialog)
        m_poMapDialog->GetMapView()->Draw();
}

void MapControllerC::ReloadFilterSetting()
{
    if (const auto& points = GetMapModel()->GetSurveyPointLayer())
        points->ReloadFilterSetting();
}

bool MapControllerC::SetTrafo(const GMP::TransformationC& trafo)
{
    if (view())
        view()->SetTrafo(trafo);
    // The result only says whether there was a view to take the transformation.
    return view();
}

bool MapControllerC::GetTrafo(GMP::TransformationC& trafo) const
{
    // Without a view, trafo keeps the values the caller put in and the result is false.
    if (view())
        trafo = view()->GetTrafo();
    return view();
}

void MapControllerC::UseTrafo(bool use)
{
    if (view()) {
        // The order counts: the reading depends on whether a section is in use, and the fit comes
        // last so that it works with the points as read again.
        view()->UseTrafo(use);
        // The points are read again, because their heights are only there in a section.
        ReloadFilterSetting();
        m_poMapDialog->Fit();
    }
}

bool MapControllerC::IsTrafoUsed() const { return view() && view()->IsTrafoUsed(); }

void MapControllerC::SetSliceWidth(double width)
{
    if (view())
        view()->SetSliceWidth(width);
}

double MapControllerC::GetSliceWidth() const { return view() ? view()->GetSliceWidth() : 0; }

// Keys of the map

void MapControllerC::HandleFocusTool()
{
    if (!m_poMapDialog)
        return;
    // Switches the focus mode to its opposite, so a caller that wants it off must first know that
    // it is on, as ConfirmClose() does.
    const bool show = !GetMapModel()->GetFocusMode();
    SetMapFunctionKey(KEY_SHIFT_F2, CONF_TOK, !show);
    SetMapFunctionKey(KEY_F2, show ? FOCUS_OFF_KEY_TOK : FOCUS_ON_KEY_TOK);
    // The window icon and the focus mode exclude each other: the icon gets its off state, and a
    // windowing that has begun is given up, since taps now move the focus.
    m_poMapDialog->SetIconState(MapDialogC::eWindow, show ? MapDialogC::IS_Off : MapDialogC::IS_Normal);
    m_poMapDialog->GetMapView()->SetWindowingState(GUI::MapViewC::WS_None);
    GetMapModel()->SetFocusMode(show);
    const GMP::EnvelopeC frame = view()->GetDeviceFrame();
    // The focus starts in the middle of the frame, on whole device units. A frame 240 wide and 161
    // high gives (120, 81), as 80.5 is rounded away from zero.
    GetMapModel()->SetFocusPos({std::round(frame.GetWidth() / 2), std::round(frame.GetHeight() / 2)});
}

void MapControllerC::OnMapSHF2Pressed()
{
    // Remembered before the settings open, so that takeSettings() can tell whether the user has
    // changed it.
    m_eCentreTo = MapConfigC::Instance()->GetCenterTo();
    AddController(eMapViewConfigController, new MVConfigControllerC, true);
}

// Centres on the selected point. With none or several selected there is no single place to go to,
// and a point whose position cannot be converted has none either; the map then stays where it is.
// takeSettings() uses this too.
void MapControllerC::OnMapSHF4Pressed()
{
    const SelectionPTR points = GetSelection();
    GMP::Point3DC place;
    if (points && points->GetSelObjectCount() == 1 &&
        DBCommonFunctionsC::MapTechPoint2GeoPoint(points->GetSelObject(0), place))
        Center(place);
}

void MapControllerC::OnMapSHF5Pressed()
{
    if (GetMapModel()->GetTrackLayer())
        GetMapModel()->GetTrackLayer()->ResetTrackingPath();
    DrawSelected();
}

// Closing undoes one mode at a time. With the focus mode on, the first call ends it and returns
// false; if a windowing is under way, a call ends that and returns false as well; only with
// neither does the map close. Without asking, or when the map is not visible, it may close at
// once.
bool MapControllerC::ConfirmClose(bool ask)
{
    if (!ask || !m_poMapDialog || !m_poMapDialog->IsWindowVisible())
        return true;
    GUI::MapViewC& map = *m_poMapDialog->GetMapView();
    if (GetMapModel()->GetFocusMode()) {
        HandleFocusTool();
        return false;
    }
    if (map.GetWindowingState() != GUI::MapViewC::WS_None) {
        map.SetWindowingState(GUI::MapViewC::WS_None);
        m_poMapDialog->SetIconState(MapDialogC::eWindow, MapDialogC::IS_Normal);
        return false;
    }
    return true;
}

// Selecting

SelectionPTR MapControllerC::GetSelection() const
{
    const auto& points = GetMapModel()->GetSurveyPointLayer();
    return points ? points->GetSelection() : nullptr;
}

SelectionLinePTR MapControllerC::GetLineSelection() const
{
    const auto& features = GetMapModel()->GetFeatureLayer();
    return features ? features->GetLineSelection() : nullptr;
}

SelectionAreaPTR MapControllerC::GetAreaSelection() const
{
    const auto& features = GetMapModel()->GetFeatureLayer();
    return features ? features->GetAreaSelection() : nullptr;
}

// The order is points, lines, areas and must match LAYER_Points, LAYER_Lines and LAYER_Areas,
// which serve as indexes into the result. An entry is null when its layer is missing.
std::array<SelectionC*, 3> MapControllerC::GetSelections() const
{
    // The layers keep the selections alive.
    return {GetSelection().get(), GetLineSelection().get(), GetAreaSelection().get()};
}

void MapControllerC::OnEventArrived(unsigned short code, unsigned long data)
{
    if (code == MapDialogC::NC_SELECT) {
        // The data is 1 for a tap and 0 for the Enter key or a tap in focus mode.
        selectObject(data != 0);
    } else if (code == NC_PERFORMANCE_TEST) {
        // The page that holds the map may have any number from 0 on.
        constexpr long TEST_DIALOG = -2;
        AddDialog(TEST_DIALOG, new PerformanceTestDlgC, true);
    }
}

void MapControllerC::selectObject(bool byTap)
{
    // Without a tap, only the focus mode has a place to select at. While another controller is
    // active, such as the chooser, the map selects nothing.
    if (!m_poMapDialog || (!byTap && !GetMapModel()->GetFocusMode()) || GetActiveController())
        return;
    constexpr double REACH = 10;
    const GMP::Point3DC place = GetMapModel()->GetFocusPos();
    const bool positioning = m_poMapDialog->GetMapView()->GetPositioningState();
    const auto& pointLayer = GetMapModel()->GetSurveyPointLayer();
    const auto& featureLayer = GetMapModel()->GetFeatureLayer();
    std::vector<unsigned long> points, lines, areas;
    // Someone who picks a position may use a known point even where points cannot be selected.
    if (pointLayer && (pointLayer->GetSelectable() || positioning))
        points = pointLayer->FindNear(place, REACH);
    if (featureLayer && featureLayer->GetSelectable() && featureLayer->GetSelectableLines())
        lines = featureLayer->FindNear(place, REACH, false);
    if (featureLayer && featureLayer->GetSelectable() && featureLayer->GetSelectableAreas())
        areas = featureLayer->FindNear(place, REACH, true);
    // A single line or area can still be selected in a section. With one point and two lines, the
    // sum is 3, the lines are dropped and the point is selected without a list; with two lines
    // alone, nothing is left.
    if (view()->IsTrafoUsed() && points.size() + lines.size() + areas.size() > 1) {
        // In a section, the user can only choose between points.
        lines.clear();
        areas.clear();
    }
    const size_t found = points.size() + lines.size() + areas.size();
    if (found > 1) {
        choose(points, lines, areas);
    } else if (found == 0 && positioning) {
        // No object within reach, so the place itself becomes the position.
        pick(nullptr);
    } else if (!points.empty()) {
        // More than one hit has gone to choose(), so exactly one object is left here and front()
        // is the whole result. When picking, its stored position is used in place of the spot that
        // was touched.
        const auto point =
            ODM::DbTechnicalPointExtentC(pointLayer->GetDatabase()).CreateRefForUniqueId(points.front());
        if (positioning && point.IsInDB())
            pick(&point->GetPosition());
        else
            select(pointLayer->GetSelection().get(), point, NC_POINT_SELECTED, 0);
    } else if (found == 1) {
        const bool line = !lines.empty();
        const auto feature = ODM::DbFeatureExtentC(featureLayer->GetDatabase())
                                 .CreateRefForUniqueId(line ? lines.front() : areas.front());
        select(GetSelections()[line ? MapConfigC::LAYER_Lines : MapConfigC::LAYER_Areas], feature,
               line ? NC_LINE_SELECTED : NC_AREA_SELECTED, 0);
    }
}

void MapControllerC::select(SelectionC* selection, const ODM::DbRefAnyC& object, unsigned short code,
                            unsigned long data)
{
    // Observers hear of the object only after the selection has accepted it. The data tells them
    // the source: 0 from the map, 2 from a list.
    if (selection && GMP::SUCCEEDED(selection->AddSelObject(object))) {
        m_poMapDialog->GetSubject()->Notify(code, data);
        DrawSelected();
    }
}

/** Takes this position as the one that the user has picked or, for null, the place at which the user
 * points. */
void MapControllerC::pick(const SDI::PositionC* position)
{
    // This is the model's own object, and the notice below carries its address. It outlives the
    // call, but the next pick overwrites it.
    SDI::PositionC& picked = GetMapModel()->GetPosition();
    bool known = position;
    if (position) {
        picked = *position;
    } else if (const GMP::ActiveCoordSysDefC* const active = GMP::GetActiveCoordSysDef()) {
        GMP::Point3DC place;
        // Goes from device to map coordinates and then into the active system; place is changed by
        // each step, so the order is fixed. If one of them fails, the old position remains and no
        // notice is sent.
        known = GMP::SUCCEEDED(view()->TransformCoords(GetMapModel()->GetFocusPos(), place,
                                                       TrafoT::COORD_Device, TrafoT::COORD_Map)) &&
                GMP::SUCCEEDED(place.Project(active->GetSpatialReference()));
        if (known) {
            SDI::CoordinateReferenceSystemC system =
                place.GetSpatialReference()->GetCoordinateReferenceSystem();
            // A touch on the map gives no height, so the system must not claim that the 0 below is
            // one.
            system.SetHeightKind(SDI::CoordinateReferenceSystemC::HEIGHT_NONE);
            // The position takes Y before X: a place with X = 500 and Y = 200 is stored as (200,
            // 500, 0).
            picked.SetCoords({place.GetY(), place.GetX(), 0});
            picked.SetCRS(system);
        }
    }
    if (known)
        m_poMapDialog->GetSubject()->Notify(NC_POSITION_PICKED, reinterpret_cast<unsigned long>(&picked));
    // The mode ends in any case, even when no position could be found, so that the next tap
    // selects again.
    m_poMapDialog->GetMapView()->SetPositioningState(false);
    m_poMapDialog->SetIconState(MapDialogC::eStation, MapDialogC::IS_Normal);
}

namespace {

/** A list of exactly these objects. Null when there are none, unless the page for the list is there in any
 * case. */
template <class List, class Setting>
List* ListOf(ODM::DbDatabaseC* job, const std::vector<unsigned long>& ids, bool hasPage)
{
    if (ids.empty() && !hasPage)
        return nullptr;
    Setting setting;
    setting.SetFunctionalityMode(FilterChoicesC::FM_References);
    // The references alone decide what the list holds; without ids it is an empty list for a page
    // that exists anyway.
    setting.SetReferencesToShow(ids);
    return new List(job, &setting, false);
}

}  // namespace

void MapControllerC::choose(const std::vector<unsigned long>& points, const std::vector<unsigned long>& lines,
                            const std::vector<unsigned long>& areas)
{
    ODM::DbDatabaseC* const job = GetMapModel()->GetDatabase();
    // A program may show the points of another job.
    const auto& pointLayer = GetMapModel()->GetSurveyPointLayer();
    // The id of a point is only valid in the database of its own layer, so the list of points must
    // be built on that one.
    ODM::DbDatabaseC* const jobOfPoints = pointLayer ? pointLayer->GetDatabase() : job;
    // Null means that the chooser is made here, with pages only for the kinds that were found. A
    // given chooser has its pages already, so it gets all three lists, empty ones too, and none
    // from an earlier tap remains.
    GUI::ControllerC* const given = m_bOwnMultiSelect ? nullptr : GetController(eMultiSelectController);
    auto* const pointList = ListOf<PointListIteratorC, DMPointFilterSettingC>(jobOfPoints, points, given);
    auto* const lineList = ListOf<LineListIteratorC, DMLineFilterSettingC>(job, lines, given);
    auto* const areaList = ListOf<AreaListIteratorC, DMAreaFilterSettingC>(job, areas, given);
    if (given) {
        if (auto* const model = dynamic_cast<DataManagementModelC*>(given->GetModel())) {
            model->SetPointListIterator(pointList);
            model->SetLineListIterator(lineList);
            model->SetAreaListIterator(areaList);
        }
        SetActiveController(eMultiSelectController);
        return;
    }
    DMSettingsC settings;
    settings.SetFunctionalityMode(FilterChoicesC::FM_Chooser);
    AddController(eMultiSelectController,
                  new DataManagementControllerC(pointList ? jobOfPoints : job, pointList, lineList, areaList,
                                                &settings),
                  true);
}

void MapControllerC::selectOnly(int layer, const ODM::DbRefAnyC& object)
{
    constexpr unsigned short CODES[] = {NC_POINT_SELECTED, NC_LINE_SELECTED, NC_AREA_SELECTED};
    constexpr unsigned long FROM_LIST = 2;
    // Tested before anything is cleared, so a list without a current object leaves the selection
    // as it was.
    if (!object.IsInDB())
        return;
    // All three kinds are emptied, so that the chosen object is the only one selected. A direct
    // tap skips this and adds to the selection.
    for (SelectionC* const selection : GetSelections()) {
        if (selection) {
            selection->RemoveAllSelObjects();
            selection->RemoveAllDeSelObject();
        }
    }
    select(GetSelections()[size_t(layer)], object, CODES[layer], FROM_LIST);
}

void MapControllerC::takeChoice()
{
    const auto* const chooser = GetController(eMultiSelectController);
    const auto* const pages = dynamic_cast<const DataManagementControllerC*>(chooser);
    const auto* const model = dynamic_cast<const DataManagementModelC*>(chooser->GetModel());
    if (!model)
        return;
    const auto* const features = dynamic_cast<const DataManagementFeatureControllerC*>(chooser);
    // A chooser with pages knows which one was used last. One for a single kind is asked for its
    // feature type, and one that is no feature controller can only hold points.
    const int page = pages                                     ? pages->GetLastActivePage()
                     : !features                               ? DMSettingsC::PV_Points
                     : features->GetFeatureType() == DMF_Areas ? DMSettingsC::PV_Areas
                                                               : DMSettingsC::PV_Lines;
    if (page == DMSettingsC::PV_Points && model->GetPointListIterator()) {
        const ODM::DbTechnicalPointRefC point = model->GetPointListIterator()->GetCurrentPointRef();
        // pick() also ends the positioning, so the state must be read before it. The point is then
        // selected as well.
        if (m_poMapDialog->GetMapView()->GetPositioningState() && point.IsInDB())
            pick(&point->GetPosition());
        selectOnly(MapConfigC::LAYER_Points, point);
    } else if (page == DMSettingsC::PV_Lines && model->GetLineListIterator()) {
        selectOnly(MapConfigC::LAYER_Lines, model->GetLineListIterator()->GetCurrentFeatureRef());
    } else if (page == DMSettingsC::PV_Areas && model->GetAreaListIterator()) {
        selectOnly(MapConfigC::LAYER_Areas, model->GetAreaListIterator()->GetCurrentFeatureRef());
    }
}

// Finds a point that has a place on the map. One with only a height has 1 dimension and is passed
// over; the first in the list with 2 or more replaces the caller's reference. A reference not in
// the database counts as fine, so the caller must test for it. With no list or no match the result
// is false, and point may by then refer to the last entry tried.
bool MapControllerC::CheckNumOfDim(ODM::DbTechnicalPointRefC& point, PointListIteratorC* list)
{
    const auto isOnMap = [&point] { return point->GetPosition().GetNumOfDimensions() >= 2; };
    if (!point.IsInDB() || isOnMap())
        return true;
    for (bool more = list && list->Reset(false); more; more = list->Advance()) {
        point = list->GetCurrentPointRef();
        if (point.IsInDB() && isOnMap())
            return true;
    }
    return false;
}

/** Selects the first point that passes the filter, when no such point is selected. Not while points are
 * hidden, or a line or an area is selected. True when it has selected another point. */
bool MapControllerC::keepPointSelected(const DMPointFilterSettingC* filter)
{
    const auto [points, lines, areas] = GetSelections();
    if (!points || !GetMapModel()->GetSurveyPointLayer()->GetSelectable() ||
        !MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points) ||
        (lines && lines->GetSelObjectCount() > 0) || (areas && areas->GetSelObjectCount() > 0))
        return false;
    PointListIteratorC list(GetMapModel()->GetSurveyPointLayer()->GetDatabase(), filter);
    const ODM::DbRefAnyC selected = points->GetSelObject(0);
    // The list is searched for the unique id, written as decimal text. If the first selected point
    // still passes the filter, the selection stays untouched.
    if (selected.IsInDB() && list.SearchUnique(StringC().Format("%lu", selected->GetUniqueId())))
        return false;
    points->RemoveAllSelObjects();
    list.Reset();
    ODM::DbTechnicalPointRefC first = list.GetCurrentPointRef();
    // The order of these tests matters: CheckNumOfDim() returns true for a missing point, so that
    // is ruled out first, and it may exchange first for a later point, so adding comes last.
    return first.IsInDB() && CheckNumOfDim(first, &list) && GMP::SUCCEEDED(points->AddSelObject(first));
}

/** What is no longer shown is no longer selected either. */
void MapControllerC::takeSettings()
{
    const std::array<SelectionC*, 3> selections = GetSelections();
    for (int layer = MapConfigC::LAYER_Points; layer <= MapConfigC::LAYER_Areas; ++layer)
        if (selections[size_t(layer)] && !MapConfigC::Instance()->GetLayerVisibility(layer))
            selections[size_t(layer)]->RemoveAllSelObjects();
    // After hiding lines or areas, a point can take over as the selected object. If points are
    // hidden, keepPointSelected() finds that out and adds none.
    if (selections[MapConfigC::LAYER_Points] &&
        selections[MapConfigC::LAYER_Points]->GetSelObjectCount() == 0)
        keepPointSelected(GetMapModel()->GetSurveyPointLayer()->GetFilterSetting());
    OnDatumViewChanged();
    // Centres only when the setting differs from the value kept in OnMapSHF2Pressed(); otherwise
    // closing the settings would move a map that the user has placed. It follows the change of the
    // datum view, which may move the map too.
    if (MapConfigC::Instance()->GetCenterTo() != m_eCentreTo)
        OnMapSHF4Pressed();
    DrawSelected();
}

void MapControllerC::OnActiveControllerClosed(long id, long code)
{
    // Leaving the chooser by another key drops the choice but still cleans up below.
    if (id == eMultiSelectController && code == EC_KEY_CONT)
        takeChoice();
    else if (id == eMapViewConfigController)
        takeSettings();
    else if ((id == eEditController || id == eFilterController) && keepPointSelected(nullptr))
        m_poMapDialog->GetSubject()->Notify(NC_POINT_SELECTED, 0);
    // Relies on the ids from eMapViewConfigController to eFilterController standing in one
    // unbroken range. The chooser is destroyed only after takeChoice() has read its lists, and a
    // given one is kept for the next use.
    if (id >= eMapViewConfigController && id <= eFilterController &&
        (id != eMultiSelectController || m_bOwnMultiSelect))
        DestroyController(id);
}

// Lines and areas

void MapControllerC::openClose(const ODM::DbFeatureRefC& feature, bool area) const
{
    LinesAreasManagerC& manager = *LinesAreasManagerC::Instance();
    if (!feature.IsInDB())
        return;
    // Read before the switch, because the message depends on the earlier state: an open line is
    // closed and reported as closed, a closed one is opened and reported as opened.
    const bool open = area ? manager.IsAreaOpen(feature) : manager.IsLineOpen(feature);
    if (area)
        open ? manager.CloseArea(feature) : manager.OpenArea(feature);
    else
        open ? manager.CloseLine(feature) : manager.OpenLine(feature);
    const unsigned short text = area ? (open ? AREA_CLOSED_TOK : MAP_AREA_OPENED_TOK)
                                     : (open ? LINE_CLOSED_TOK : MAP_LINE_OPENED_TOK);
    Tell(StringC().Format(StringC(0, text), feature->GetFeatureId()));
}

void MapControllerC::OpenCloseAllSelectedLinesAreas()
{
    // The second of two quick taps must not take back what the first has done.
    const long long now = UTL::ClockC::Ticks();
    // Each tap stores its own time, even an ignored one, so a run of quick taps acts only once, at
    // its start.
    const bool isSecond = now - std::exchange(m_llTapped, now) < GUI::TIME_TO_READ;
    for (const bool area : {false, true}) {
        SelectionC* const selection =
            GetSelections()[area ? MapConfigC::LAYER_Areas : MapConfigC::LAYER_Lines];
        for (unsigned long i = 0; !isSecond && selection && i < selection->GetSelObjectCount(); ++i)
            openClose(selection->GetSelObject(i), area);
        // Also done for the ignored tap, so both kinds end up unselected either way.
        if (selection)
            selection->RemoveAllSelObjects();
    }
    DrawSelected();
}

}  // namespace FWK
