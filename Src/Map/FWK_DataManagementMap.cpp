/*
 * Ties the object lists of data management to the map, in both directions. When the tab comes up,
 * the current object of one list becomes the selection, and the map moves to its place or tells
 * why it cannot; MoveLists carries the selection back into the lists. The code works with one
 * selected object across the three selections for points, lines and areas, and keepLastOf enforces
 * this on activation and on selection events. Editing and filtering run in child controllers, and
 * the feature layer is reloaded once one of these closes.
 */
#include "Map/FWK_DataManagementMap.h"

#include "DataManagement/FWK_FilterDialog.h"
#include "DataManagement/FWK_PointPages.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

#include "Tokens/Gui.h"
#include "Tokens/Map.h"

namespace FWK {

namespace {

constexpr long MAP_DIALOG = 10;

const PageOfModelFactoryC<DataManagementMapViewControllerC, DataManagementModelC, CTL_MAP_OF_DATA> s_page;

/** Where an object is drawn; empty for one without a place. */
GMP::Point3DC PlaceOf(const ODM::DbRefAnyC& object)
{
    GMP::Point3DC place;
    // The object is tried as a point first, then as a line or area; an empty typed reference leads
    // on to the next attempt.
    if (const ODM::DbTechnicalPointRefC point = object; point.Ptr()) {
        DBCommonFunctionsC::MapTechPoint2GeoPoint(point, place);
    } else if (const ODM::DbFeatureRefC feature = object; feature.Ptr()) {
        const auto shape = feature->GetGeometry();
        const auto vertices = shape ? shape->vertices() : std::vector<GMP::VertexC>();
        if (!vertices.empty()) {
            // The first vertex stands for the whole line or area. It takes over the shape's
            // reference system, which showSelection needs to project the place into the system of
            // the map.
            place = GMP::Point3DC(vertices.front());
            place.SetSpatialReference(shape->GetSpatialReference());
        }
    }
    return place;
}

}  // namespace

DataManagementMapViewControllerC::DataManagementMapViewControllerC(DataManagementModelC* model)
    : MapControllerC(MAP_DIALOG, model->GetDatabase())
{
    SetModel(model);
    // Lines and areas that have no list beside the map can be seen, but not selected.
    const int pages = model->GetSettings()->GetPageView();
    GetMapDialog()->GetFeatureLayer()->SetSelectableLines(pages & DMSettingsC::PV_Lines);
    GetMapDialog()->GetFeatureLayer()->SetSelectableAreas(pages & DMSettingsC::PV_Areas);
    SetMapFunctionKey(KEY_SHIFT_F5, FILTER_KEY_TOK);
    refreshKeys();
}

// F3 edits points, so a selected line or area does not enable it. Nothing updates the key by
// itself: call this again whenever the point selection may have changed.
void DataManagementMapViewControllerC::refreshKeys()
{
    SetMapFunctionKey(KEY_F3, EDIT_KEY_TOK, GetSelection()->GetSelObjectCount() > 0);
}

// Leaves at most one object in kept and none in the other selections; nullptr empties all of them.
// Objects are taken from the front, so with three in kept the first two go and the last one stays.
void DataManagementMapViewControllerC::keepLastOf(SelectionC* kept)
{
    for (SelectionC* const selection : GetSelections()) {
        while (selection->GetSelObjectCount() > (selection == kept ? 1u : 0u))
            selection->RemoveSelObject(0ul);
        selection->RemoveAllDeSelObject();
    }
}

void DataManagementMapViewControllerC::OnTabActivated()
{
    // Selecting has to come before showing, since showSelection takes the place, the key state and
    // the message from the selection.
    MapControllerC::OnTabActivated();
    selectFromLists();
    showSelection();
}

// Chooses one of the lists' current objects. A kind takes part if it has a list, its layer is
// visible and its current object is in the database. If a line was selected before and both the
// point and the line list have a current object, the line wins; with nothing selected before,
// points come before lines and lines before areas.
void DataManagementMapViewControllerC::selectFromLists()
{
    struct KindT {
        SelectionC* selection;
        ODM::DbRefAnyC object;
    };
    const DataManagementModelC& data = *GetModel();
    const auto [points, lines, areas] = GetSelections();
    const auto isShown = [](int layer) { return MapConfigC::Instance()->GetLayerVisibility(layer); };
    std::vector<KindT> kinds;
    if (data.GetPointListIterator() && isShown(MapConfigC::LAYER_Points))
        kinds.push_back({points, data.GetPointListIterator()->GetCurrentPointRef()});
    if (data.GetLineListIterator() && isShown(MapConfigC::LAYER_Lines))
        kinds.push_back({lines, data.GetLineListIterator()->GetCurrentFeatureRef()});
    if (data.GetAreaListIterator() && isShown(MapConfigC::LAYER_Areas))
        kinds.push_back({areas, data.GetAreaListIterator()->GetCurrentFeatureRef()});
    // A line without points has no place on the map. Selecting it would only keep a point from being
    // selected.
    std::erase_if(kinds, [points = points](const KindT& kind) {
        // Points stay in even without a place: showSelection then reports that the point is not on
        // the map.
        return !kind.object.IsInDB() || (kind.selection != points && PlaceOf(kind.object).IsEmpty());
    });
    // The old selections go too, so that showSelection finds no object and picks one of the
    // messages for that case.
    if (kinds.empty()) {
        keepLastOf(nullptr);
        return;
    }
    // Searched after the removal above, so a kind whose current object dropped out cannot win
    // through its old selection.
    const auto before = std::ranges::find_if(
        kinds, [](const KindT& kind) { return kind.selection->GetSelObjectCount() > 0; });
    const KindT& chosen = before == kinds.end() ? kinds.front() : *before;
    chosen.selection->RemoveAllSelObjects();
    chosen.selection->AddSelObject(chosen.object);
    keepLastOf(chosen.selection);
}

// The counterpart of selectFromLists. Each list is searched by the unique id of its selection's
// first object, written as decimal text; without a stored object the list keeps its position.
void DataManagementMapViewControllerC::MoveLists()
{
    const DataManagementModelC& data = *GetModel();
    const auto move = [](GUI::ListIteratorC* list, const SelectionC& selection) {
        const ODM::DbRefAnyC object = selection.GetSelObject(0);
        if (list && object.IsInDB())
            list->SearchUnique(StringC().Format("%lu", object->GetUniqueId()), false);
    };
    move(data.GetPointListIterator(), *GetSelection());
    move(data.GetLineListIterator(), *GetLineSelection());
    move(data.GetAreaListIterator(), *GetAreaSelection());
}

ODM::DbRefAnyC DataManagementMapViewControllerC::selected() const
{
    for (const SelectionC* const selection : GetSelections())
        if (selection->GetSelObjectCount() > 0)
            return selection->GetSelObject(0);
    return {};
}

void DataManagementMapViewControllerC::showSelection()
{
    refreshKeys();
    GetMapDialog()->BeginWithInitialRect();
    GUI::MapViewC& map = *GetMapDialog()->GetMapView();
    const ODM::DbRefAnyC object = selected();
    GMP::Point3DC place = PlaceOf(object);
    // An empty place is not projected. Project changes the place itself, so BringIntoSight gets
    // coordinates in the system of the map; a failed projection counts as not being on the map.
    const bool isOnMap = !place.IsEmpty() && GMP::SUCCEEDED(place.Project(map.GetSpatialReference()));
    if (isOnMap) {
        map.BringIntoSight(place);
    } else {
        // The selected object has no place on the map, such as a point in a grid while the job has no
        // projection, or a line without points.
        const bool pointsShown = MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points);
        GetMapDialog()->ShowMsgTok(object.IsInDB() ? NOT_ON_MAP_TOK
                                   : pointsShown   ? EMPTY_LIST_TOK
                                                   : POINTS_HIDDEN_TOK);
    }
    ReloadFilterSetting();
}

void DataManagementMapViewControllerC::OnEventArrived(unsigned short code, unsigned long data)
{
    // The selection that has just reported wins and the others are emptied, so choosing a line
    // drops a selected point. These codes end here and do not reach the base class.
    if (code == NC_POINT_SELECTED || code == NC_LINE_SELECTED || code == NC_AREA_SELECTED) {
        const auto [points, lines, areas] = GetSelections();
        keepLastOf(code == NC_POINT_SELECTED ? points : code == NC_LINE_SELECTED ? lines : areas);
        refreshKeys();
        DrawSelected();
    } else {
        MapControllerC::OnEventArrived(code, data);
    }
}

void DataManagementMapViewControllerC::OnMapF3Pressed()
{
    const ODM::DbTechnicalPointRefC point = GetSelection()->GetSelObject(0);
    // Without a stored point nothing opens, whatever state the key is in.
    if (point.IsInDB()) {
        auto* const model = new DMPointEditModelC(*GetModel());
        model->SetTechnicalPointRef(point);
        AddController(eEditController, new DMPointEditControllerC(model), true);
    }
}

void DataManagementMapViewControllerC::OnMapSHF4Pressed() { Center(PlaceOf(selected())); }

void DataManagementMapViewControllerC::OnMapSHF5Pressed()
{
    auto* const filter =
        new DMFilterControllerC(GetModel()->GetDatabase(), GetModel()->GetSettings()->GetPageView());
    filter->ShowFirst(DMSettingsC::PV_Points);
    AddController(eFilterController, filter, true);
}

void DataManagementMapViewControllerC::OnActiveControllerClosed(long id, long code)
{
    MapControllerC::OnActiveControllerClosed(id, code);
    refreshKeys();
    if (id != eEditController && id != eFilterController)
        return;
    // Closing the editor or the filter reloads the features whatever the code is, but observers
    // are told of changed filter settings just for EC_KEY_CONT, and then after editing a point as
    // well.
    if (code == EC_KEY_CONT)
        m_oSubject.Notify(DataManagementPageC::NC_ON_FILTERSETTINGS_CHANGED, DMSettingsC::PV_All);
    GetMapDialog()->GetFeatureLayer()->Reload();
    ReloadFilterSetting();
}

}  // namespace FWK
