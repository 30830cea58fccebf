/*
 * Keeps the lines and areas of a job as ready paths in map coordinates, draws and labels them, and
 * finds those near a place on the screen. Update of the base class decides what is stale and calls
 * Forget and then Read, which fills m_vFeatures through readList and add. Draw, FindNear and
 * ForEachPlace call Update first, while DrawTexts works with what is already there. Visibility,
 * selection and view are applied at the time of use, so a change to them needs no new reading.
 * Codes are fetched when a text first needs them and then kept in m_mCodes.
 */
#include "Map/FWK_FeatureLayer.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/WayBetween.h"

#include "CPI_Properties.h"
#include "GUI_ComboBox.h"
#include "ODM/PointPlaces.h"

namespace FWK {

namespace {

using TrafoT = GUI::DisplayTransformationC;

/** Curves are drawn as straight pieces, which lie no farther than this from the curve, in metres. */
constexpr double TOLERANCE = 0.05;
constexpr double EARTH_RADIUS = 6378137;

// An ellipsoidal system measures in angles. An angle in radians is arc over radius, so 0.05 m
// becomes about 7.8e-9. A missing reference is treated as metres.
double ToleranceIn(const GMP::SpatialReferencePtrT& reference)
{
    const bool angles =
        reference && reference->GetSystemKind() == SDI::CoordinateReferenceSystemC::SYSTEM_ELLIPSOIDAL;
    return angles ? TOLERANCE / EARTH_RADIUS : TOLERANCE;
}

/** The colour as an entry of the palette. In drawings the entry of light grey stands for warnings: the grey
 * most like it takes its place. */
unsigned char InkOf(unsigned long colour)
{
    constexpr short WARNING = 7, GREY = 250;
    const short entry = GUI::GetColorVal(colour);
    return static_cast<unsigned char>(entry == WARNING ? GREY : entry);
}

using ChainT = GUI::ScreenDisplayC::ChainT;

/** Heights along a path: those of the vertices, and between them evenly spread. 0 where there is none. */
std::vector<double> HeightsAlong(const ChainT& chain, const std::vector<GMP::VertexC>& vertices)
{
    // Points after the last vertex found keep this initial 0.
    std::vector<double> heights(chain.size());
    size_t before = 0;
    // Moves only forward, so that a path passing the same spot twice gets the height of the later
    // vertex the second time.
    auto next = vertices.begin();
    for (size_t i = 0; i < chain.size(); ++i) {
        // The comparison is exact: the path must hold the vertices unchanged and in the same
        // reference system.
        const auto isHere = [&](const GMP::VertexC& vertex) {
            return vertex.GetX() == chain[i].first && vertex.GetY() == chain[i].second;
        };
        auto found = std::find_if(next, vertices.end(), isHere);
        if (found == vertices.end())
            // An area ends where it began.
            found = std::find_if(vertices.begin(), next, isHere);
        else
            next = found;
        // When the second search finds nothing it returns next, which may be a real vertex at
        // another spot. Hence the repeated test.
        if (found == vertices.end() || !isHere(*found))
            continue;
        heights[i] = GMP::IsNAN(found->GetZ()) ? 0 : found->GetZ();
        // With height 10 at index 2 and 14 at index 6, index 3 lies a quarter of the way and gets
        // 11. The casts keep the division from being done in whole numbers, which would give 0
        // throughout.
        for (size_t between = before + 1; between < i; ++between)
            heights[between] =
                std::lerp(heights[before], heights[i], double(between - before) / double(i - before));
        before = i;
    }
    return heights;
}

}  // namespace

void FeatureLayerC::OnMapActivated()
{
    JobLayerC::OnMapActivated();
    // A line or area can get another code without being changed itself.
    m_mCodes.clear();
}

// A null key drops everything, otherwise one object goes. Update calls this before Read, so an
// object read again does not appear twice, and its code is looked up anew.
void FeatureLayerC::Forget(const unsigned long* key)
{
    if (key) {
        std::erase_if(m_vFeatures, [key](const FeatureT& feature) { return feature.id == *key; });
        m_mCodes.erase(*key);
    } else {
        m_vFeatures.clear();
        m_mCodes.clear();
    }
}

// Update compares the result with the name from its previous look and reads everything again if it
// differs or is empty.
std::string FeatureLayerC::GetSelectionName() const
{
    // The name cannot tell when a line gets another code, or when a caller lists or marks other objects: with
    // such filters it is empty.
    const auto passesAll = [](const auto& filter) { return filter.GetFilter() == FilterChoicesC::FF_None; };
    const bool all = passesAll(DMLineFilterAccessorC(GetDatabase())) &&
                     passesAll(DMAreaFilterAccessorC(GetDatabase())) && passesAll(*GetLineFilterSetting()) &&
                     passesAll(*GetAreaFilterSetting()) &&
                     GetLineFilterSetting()->GetFunctionalityMode() == FilterChoicesC::FM_None &&
                     GetAreaFilterSetting()->GetFunctionalityMode() == FilterChoicesC::FM_None;
    // The name also changes when another file has taken the place of the job's own.
    return all ? ODM::DbPointPlacesC(GetDatabase()).Describe(ODM::DbTechnicalPointFilterListC()) : "";
}

// A key does not tell whether it belongs to a line or an area, so both lists are asked for it.
void FeatureLayerC::Read(const unsigned long* key)
{
    readList<LineListIteratorC>(*GetLineFilterSetting(), key);
    readList<AreaListIteratorC>(*GetAreaFilterSetting(), key);
}

template <class List, class Setting>
void FeatureLayerC::readList(const Setting& given, const unsigned long* key)
{
    // The change for a single key is made on a copy; the caller's setting keeps its own mode and
    // references.
    Setting setting = given;
    if (key) {
        setting.SetFunctionalityMode(FilterChoicesC::FM_References);
        setting.SetReferencesToShow({*key});
    }
    List list(GetDatabase(), &setting, true);
    // An empty list ends the loop at the missing current feature, a filled one when Advance fails
    // after the last.
    while (const ODM::DbFeatureC* const feature = list.GetCurrentFeature()) {
        add(*feature, list.GetFeatureType() == DMF_Areas);
        if (!list.Advance())
            return;
    }
}

void FeatureLayerC::add(const ODM::DbFeatureC& feature, bool area)
{
    const auto shape = feature.GetGeometry();
    // Features without a shape or with one that cannot be projected are left out, so they are
    // neither drawn nor found. ToMap changes the shape in place and must come before GetPath: the
    // tolerance is in map units, and HeightsAlong needs path and vertices in the same coordinates.
    if (!shape || shape->IsEmpty() || !ToMap(*shape))
        return;
    FeatureT drawn{
        feature.GetUniqueId(), area, shape->GetPath(ToleranceIn(GetSpatialReference())), {}, {}, {},
        feature.GetFeatureId()};
    // The text place below is taken from the first chain, which therefore must have a point.
    if (drawn.path.empty() || drawn.path.front().empty())
        return;
    // Runs parallel to the path: heights[chain][i] belongs to path[chain][i], and pathInFrame
    // relies on that.
    for (const auto& chain : drawn.path)
        drawn.heights.push_back(HeightsAlong(chain, shape->vertices()));
    const auto& side = drawn.path.front();
    // The text sits in the middle of the first piece: from (0, 0) to (10, 4) that is (5, 2). A
    // chain of one point gives index 0 here, so the middle is that point itself.
    const size_t second = std::min<size_t>(1, side.size() - 1);
    const auto& [x1, y1] = side.front();
    const auto& [x2, y2] = side[second];
    drawn.textPlace = {(x1 + x2) / 2, (y1 + y2) / 2, (drawn.heights[0][0] + drawn.heights[0][second]) / 2};
    const SDI::DisplayAttributesC& look = feature.GetDisplayAttributes();
    drawn.symbol.SetStyle(int(look.GetLineStyle()));
    drawn.symbol.SetColor({InkOf(look.GetColour()), 0, 0});
    m_vFeatures.push_back(std::move(drawn));
}

bool FeatureLayerC::isShown(const FeatureT& feature) const
{
    return MapConfigC::Instance()->GetLayerVisibility(feature.area ? MapConfigC::LAYER_Areas
                                                                   : MapConfigC::LAYER_Lines);
}

// When the layer is not selectable the loop does not start, and everything counts as unselected.
bool FeatureLayerC::isSelected(const FeatureT& feature) const
{
    const SelectionC& selection = feature.area ? static_cast<const SelectionC&>(*m_spAreas) : *m_spLines;
    for (unsigned long i = 0; GetSelectable() && i < selection.GetSelObjectCount(); ++i) {
        const ODM::DbRefAnyC object = selection.GetSelObject(i);
        if (object.Ptr() && object->GetUniqueId() == feature.id)
            return true;
    }
    return false;
}

// Visits the points of the drawn paths, including those added along curves, in map coordinates and
// without heights. Hidden features do not count.
void FeatureLayerC::ForEachPlace(const PlaceVisitorT& visit)
{
    Update();
    for (const FeatureT& feature : m_vFeatures) {
        if (!isShown(feature))
            continue;
        for (const auto& chain : feature.path)
            for (const auto& [x, y] : chain)
                visit({x, y});
    }
}

// Works on a copy, as the stored path must stay in map coordinates for the next view. The heights
// go into the transformation along with x and y.
GMP::PathT FeatureLayerC::pathInFrame(const FeatureT& feature, const TrafoT& view) const
{
    GMP::PathT path = feature.path;
    for (size_t chain = 0; chain < path.size(); ++chain) {
        for (size_t i = 0; i < path[chain].size(); ++i) {
            auto& [x, y] = path[chain][i];
            const GMP::VertexC at =
                view.Transform({x, y, feature.heights[chain][i]}, TrafoT::COORD_Map, TrafoT::COORD_Device);
            x = at.GetX();
            y = at.GetY();
        }
    }
    return path;
}

// The place is in device coordinates, like the paths it is compared with. A feature at exactly the
// given distance still counts, and the ids come in the order of reading, not sorted by distance.
// Without a map view the result is empty.
std::vector<unsigned long> FeatureLayerC::FindNear(const GMP::Point3DC& place, double pixels, bool areas)
{
    std::vector<unsigned long> ids;
    if (!GetMapView())
        return ids;
    Update();
    const TrafoT& view = *GetMapView()->GetScreenDisplay()->GetDisplayTransformation();
    for (const FeatureT& feature : m_vFeatures) {
        if (feature.area != areas || !isShown(feature))
            continue;
        if (WayTo(pathInFrame(feature, view), place.GetX(), place.GetY()) <= pixels)
            ids.push_back(feature.id);
    }
    return ids;
}

void FeatureLayerC::Draw(GUI::ScreenDisplayC& display)
{
    constexpr int GREY = 8;
    constexpr short SELECTED_WIDTH = 3;
    Update();
    // Features show their own colours only if the device has the property and the layer's colour
    // is not this grey; otherwise the layer's colour replaces them.
    const bool ownColours = CPI::HasProperty(CPI::PROP_COLOUR_SCREEN) && GetSymbolColor().first != GREY;
    for (const FeatureT& feature : m_vFeatures) {
        if (!isShown(feature))
            continue;
        // A copy, so that the width and colour of a selection do not stick to the stored feature.
        GUI::LineSymbolC symbol = feature.symbol;
        if (isSelected(feature)) {
            symbol.SetWidth(SELECTED_WIDTH);
            symbol.SetColor({GetSymbolColor().second, 0, 0});
        } else if (!ownColours) {
            symbol.SetColor(GetSymbolColor());
        }
        symbol.Draw(display, pathInFrame(feature, *display.GetDisplayTransformation()));
    }
}

const StringC& FeatureLayerC::codeOf(const FeatureT& feature)
{
    // The entry is made before the lookup, so a feature without a code keeps an empty text and is
    // not looked up again. The returned reference holds until Forget or OnMapActivated removes the
    // entry.
    const auto [code, isNew] = m_mCodes.try_emplace(feature.id);
    if (isNew) {
        const ODM::DbFeatureRefC stored =
            ODM::DbFeatureExtentC(GetDatabase()).CreateRefForUniqueId(feature.id);
        if (const auto descriptor = DBCommonFunctionsC::GetCodeDescriptor(stored); descriptor.Ptr())
            code->second = descriptor->GetCodeId();
    }
    return code->second;
}

StringC FeatureLayerC::textOf(const FeatureT& feature)
{
    const MVLinesAreasConfigC& items = MapConfigC::Instance()->GetLinesAreasConfig();
    const bool name = items.GetTextItemVisibility(feature.area ? MVLinesAreasConfigC::ShowAreaId
                                                               : MVLinesAreasConfigC::ShowLineId);
    const bool code = items.GetTextItemVisibility(feature.area ? MVLinesAreasConfigC::ShowAreaCode
                                                               : MVLinesAreasConfigC::ShowLineCode);
    StringC text = name ? feature.name : StringC();
    // The code goes on a second line below a name, or stands alone if there is no name to show.
    // codeOf is not called while codes are switched off, which saves the reading.
    if (code && !codeOf(feature).IsEmpty())
        text += text.IsEmpty() ? codeOf(feature) : L"\n" + codeOf(feature);
    return text;
}

void FeatureLayerC::DrawTexts(GUI::ScreenDisplayC& display)
{
    const TrafoT& view = *display.GetDisplayTransformation();
    const auto label = [&](const FeatureT& feature, bool selected) {
        const GMP::VertexC at = view.Transform(feature.textPlace, TrafoT::COORD_Map, TrafoT::COORD_Device);
        const GUI::ColorT colour = selected ? GetTextInversColor() : GetTextColor();
        // A selected feature gets its text even where there is no room.
        if (selected || display.HasRoom(at.GetX(), at.GetY()))
            display.Label(at.GetX(), at.GetY(), {textOf(feature), colour.first, colour.second}, selected);
    };
    // One read transaction spans all texts, because codeOf may have to go to the database for any
    // of them.
    TransactionManagerC::Read(
        [&] {
            // Selected features come first, so the others are tested for room when those texts are
            // already placed.
            for (const bool selected : {true, false})
                for (const FeatureT& feature : m_vFeatures)
                    if (isShown(feature) && isSelected(feature) == selected)
                        label(feature, selected);
        },
        false);
}

}  // namespace FWK
