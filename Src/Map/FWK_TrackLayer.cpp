/*
 * Keeps moving objects on a map, each with an id, a symbol and the places it has passed, oldest
 * first, and draws them. Callers first add an object under a new id and then append places to it;
 * the last place of a path is where the object stands, and GetRover, GetPanPoint and ForEachPlace
 * read it from there. Paths are shortened when places are added and again when they are drawn, so
 * Draw changes the stored objects too.
 */
#include "Map/FWK_TrackLayer.h"

#include "Framework/FWK_Sensor.h"
#include "Map/FWK_MapViewConfig.h"

#include "RSC_BitmapManager.h"

namespace FWK {

namespace {

// The most places a shown path holds. When it has 80, the next addition drops the oldest 30 and
// appends one, which leaves 51. DROPPED_AT_ONCE must not exceed this number, or the erasing would
// run past the end.
constexpr size_t LONGEST_PATH = 80;
constexpr long DROPPED_AT_ONCE = 30;

/** Null when the shape is no place in a known system. */
const GMP::Point3DC* PlaceOf(const GMP::GeometryC* shape)
{
    // The cast of a null pointer gives null, so a missing shape and a shape of another kind leave
    // the same way.
    const auto* const point = dynamic_cast<const GMP::Point3DC*>(shape);
    const bool known = point && !point->IsEmpty() && point->GetSpatialReference() &&
                       point->GetSpatialReference()->GetSystemKind();
    return known ? point : nullptr;
}

void Redraw(const GUI::LayerC& layer)
{
    if (layer.GetMapView())
        layer.GetMapView()->RedrawChanges();
}

}  // namespace

bool TrackLayerC::ObjectT::showsPath() const
{
    // An object's own setting can only hold its path back: SP_AsConfigured still needs the path
    // switched on in the map settings.
    return showPath == SP_AsConfigured &&
           MapConfigC::Instance()->GetConfigItemVisibility(MapConfigC::CI_Path);
}

TrackLayerC::ObjectT* TrackLayerC::find(unsigned long id)
{
    // The pointer leads into m_vObjects, so it must not be kept while objects are added or
    // removed.
    const auto found = std::ranges::find(m_vObjects, id, &ObjectT::id);
    return found == m_vObjects.end() ? nullptr : &*found;
}

GMP::ResultT TrackLayerC::AddTrackingObject(const ShapePtrT& shape, const GUI::SymbolPtrT& symbol,
                                            unsigned long id, T_ShowPath showPath, T_Follow follow)
{
    const GMP::Point3DC* const place = PlaceOf(shape.get());
    // Ids are unique. An id already in use is refused here and does not replace the object;
    // AddTrackingPoint is the one that needs an existing id.
    if (!place || !symbol || find(id))
        return GMP::E_FAIL;
    m_vObjects.push_back({id, follow, showPath, true, symbol, {*place}});
    return GMP::S_OK;
}

GMP::ResultT TrackLayerC::AddTrackingPoint(unsigned long id, const ShapePtrT& shape,
                                           const GUI::SymbolPtrT& symbol)
{
    const GMP::Point3DC* const place = PlaceOf(shape.get());
    ObjectT* const object = find(id);
    if (!place || !symbol || !object)
        return GMP::E_FAIL;
    object->symbol = symbol;
    // An object that shows no path keeps just its newest place, so a path switched on later begins
    // there.
    if (!object->showsPath())
        object->path.clear();
    else if (object->path.size() >= LONGEST_PATH)
        object->path.erase(object->path.begin(), object->path.begin() + DROPPED_AT_ONCE);
    object->path.push_back(*place);
    return GMP::S_OK;
}

void TrackLayerC::MoveRover(const GMP::Point3DC& place)
{
    auto* const icon = new GUI::PointSymbolIconC;
    const GUI::SymbolPtrT symbol(icon);
    icon->SetBitmap(RSC::BitmapManagerC::BE_ROVER, GUI::DeviceContextC::BMP_A_BottomCenter);
    const ShapePtrT shape(new GMP::Point3DC(place));
    // A place that is empty or has no known system is refused by both calls, and the rover then
    // stays where it was.
    find(ROVER) ? AddTrackingPoint(ROVER, shape, symbol) : AddTrackingObject(shape, symbol, ROVER);
    Redraw(*this);
}

GMP::Point3DC TrackLayerC::GetRover() const
{
    const auto rover = std::ranges::find(m_vObjects, ROVER, &ObjectT::id);
    // An empty point tells the caller that there is no rover or that it has no place at present.
    return rover == m_vObjects.end() || rover->path.empty() ? GMP::Point3DC() : rover->path.back();
}

GMP::ResultT TrackLayerC::RemoveTrackingObject(unsigned long id)
{
    if (std::erase_if(m_vObjects, [id](const ObjectT& object) { return object.id == id; }) == 0)
        return GMP::E_FAIL;
    Redraw(*this);
    return GMP::S_OK;
}

GMP::ResultT TrackLayerC::ResetTrackingObject(unsigned long id)
{
    ObjectT* const object = find(id);
    if (!object)
        return GMP::E_FAIL;
    // The object stays with its id, symbol and flags but has no place, so it is not drawn until a
    // point is added. ResetTrackingPath, by contrast, keeps the newest place of each object.
    object->path.clear();
    return GMP::S_OK;
}

GMP::ResultT TrackLayerC::ResetTrackingPath()
{
    for (ObjectT& object : m_vObjects)
        if (object.path.size() > 1)
            object.path.erase(object.path.begin(), object.path.end() - 1);
    return GMP::S_OK;
}

void TrackLayerC::SetFollowFlag(unsigned long id, T_Follow follow)
{
    if (ObjectT* const object = find(id))
        object->follow = follow;
}

void TrackLayerC::ShowPath(unsigned long id, T_ShowPath show)
{
    if (ObjectT* const object = find(id))
        object->showPath = show;
}

void TrackLayerC::ShowTrackingObject(unsigned long id, bool show)
{
    if (ObjectT* const object = find(id))
        object->visible = show;
    Redraw(*this);
}

std::optional<GMP::Point3DC> TrackLayerC::GetPanPoint() const
{
    // With a receiver, the map always follows the rover: the setting is one for total stations, and only they
    // have the line to change it.
    const bool toRover = IsGnss() || MapConfigC::Instance()->GetCenterTo() == MapConfigC::CT_Rover;
    // The first match in the order of adding decides alone. While that object has no place there
    // is nothing to pan to.
    const auto followed = std::ranges::find_if(m_vObjects, [toRover](const ObjectT& object) {
        return object.follow == F_Always || (object.follow == F_AsConfigured && toRover);
    });
    return followed == m_vObjects.end() || followed->path.empty() ? std::nullopt
                                                                  : std::optional(followed->path.back());
}

void TrackLayerC::ForEachPlace(const PlaceVisitorT& visit)
{
    for (const ObjectT& object : m_vObjects) {
        if (!object.path.empty()) {
            // A copy is projected, so the stored place keeps its own system; places that cannot be
            // projected are left out.
            GMP::Point3DC place = object.path.back();
            if (GMP::SUCCEEDED(place.Project(GetSpatialReference())))
                visit(place.GetVertex());
        }
    }
}

void TrackLayerC::Draw(GUI::ScreenDisplayC& display)
{
    GUI::TrackPointSymbolC dot;
    dot.SetColor({GetSymbolColor().second, 0, 0});
    for (ObjectT& object : m_vObjects) {
        // Hiding an object also forgets its places. Once it is visible again, it appears with the
        // next point added.
        if (!object.visible)
            object.path.clear();
        if (object.path.empty())
            continue;
        // The dots leave out the last place, which gets the symbol below, drawn after them so that
        // it lies on top.
        if (object.showsPath())
            for (size_t i = 0; i + 1 < object.path.size(); ++i)
                display.DrawGeometry(object.path[i], dot);
        else
            object.path.erase(object.path.begin(), object.path.end() - 1);
        display.DrawGeometry(object.path.back(), *object.symbol);
    }
}

}  // namespace FWK
