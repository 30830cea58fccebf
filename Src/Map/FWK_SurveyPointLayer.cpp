/*
 * Reads the points of a job into a compact list and draws them with symbols, texts, selection
 * frames and the station. Read turns database points into map coordinates, and Forget drops them
 * again, for one key or for all. While drawing, look reduces the list to at most one point per
 * pixel and leaves the result in m_vSeen. DrawTexts works on that result without computing it
 * again, so Draw has to run before it on the same list. Texts are fetched from the database when
 * first needed and kept by point id until the point, the chosen text items or the activation of
 * the map makes them stale.
 */
#include "Map/FWK_SurveyPointLayer.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_LengthUnit.h"

#include "CVT_Converter.h"
#include "GUI_Config.h"
#include "GUI_Edit.h"
#include "MAT.h"
#include "RSC_BitmapManager.h"

namespace FWK {

namespace {

using BitmapT = RSC::BitmapManagerC;
using PositionT = SDI::PositionC;
using TrafoT = GUI::DisplayTransformationC;

// Pairs a coordinate class with its normal and its grey symbol. Control points without height are
// not in the table, and bitmapOf deals with them beforehand.
struct ClassT {
    PositionT::CoordinateClassEnumT coordinateClass;
    int bitmap;
    int grey;
};
constexpr ClassT CLASSES[] = {{PositionT::CLASS_CONTROL, BitmapT::P_CTRL_3D, BitmapT::P_CTRL_3D_GRAY},
                              {PositionT::CLASS_ADJUSTED, BitmapT::P_ADJ, BitmapT::P_ADJ_GRAY},
                              {PositionT::CLASS_REFERENCE, BitmapT::P_REF, BitmapT::P_REF_GREY},
                              {PositionT::CLASS_AVERAGED, BitmapT::P_AVG, BitmapT::P_AVG_GRAY},
                              {PositionT::CLASS_MEASURED, BitmapT::P_MEAS, BitmapT::P_MEAS_GREY},
                              {PositionT::CLASS_NAVIGATED, BitmapT::P_NAV, BitmapT::P_NAV_GREY}};

/** Points with a text, unless the settings ask for all. */
constexpr int MOST_TEXTS = 200;

/** Spreads ids that follow each other. */
unsigned scattered(unsigned long id) { return static_cast<unsigned>(id) * 2654435761u; }

/** A length in the unit of the user, without the unit. */
StringC LengthText(double metres)
{
    const GUI::ConfigC& config = *GUI::ConfigC::Instance();
    const auto chosen = config.GetUnitDistance();
    if (chosen == GUI::ConfigC::UD_IntFootInch || chosen == GUI::ConfigC::UD_USFootInch) {
        // Feet and inches have no decimals: in whole feet every quality would be 0.
        constexpr double LARGEST = 1e6;
        constexpr int CHARACTERS = 16;
        return GUI::EditDistanceCtrlC::Value2String(metres, LARGEST, CHARACTERS);
    }
    // Shows at most four decimals, even if the user's setting asks for more. The explicit int is
    // needed because "%.*f" takes its precision as an int.
    return StringC().Format("%.*f", std::min<int>(config.GetDecimalPlacesDistance(), 4),
                            MAT::ConvertDist(metres, LengthUnit(), MAT::DIST_METRE));
}

// Takes the position by value, since the conversions overwrite it. An ellipsoidal height is
// converted to one above the sea; if that fails, the height is shown as it stands then, with an
// "e" after it.
StringC HeightText(PositionT position)
{
    bool estimated = false;
    if (position.GetCRS().GetHeightKind() == SDI::CoordinateReferenceSystemC::HEIGHT_ELLIPSOIDAL) {
        try {
            using CrsT = SDI::CoordinateReferenceSystemC;
            const CVT::ActiveCoordSysC active;
            // Without a projection there is no grid, but there may be a height above the sea.
            if (active.Connects(position.GetCRS(), {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE}))
                active.Convert2LocalGridPosition(position, position);
            else
                active.Convert2LocalEllipsoidalPosition(position, position);
            estimated = !active.Transform2OrthoHgt(position);
        } catch (const CVT::ErrorC&) {
            estimated = true;
        }
    }
    // The dimensions are checked after converting. A point without height gets dashes in the shape
    // of a number: three decimals give "-.---", none gives "-", and more than four are cut to
    // four.
    if (position.GetNumOfDimensions() < 3) {
        const int decimals = GUI::ConfigC::Instance()->GetDecimalPlacesDistance();
        return decimals ? L"-." + std::wstring(size_t(std::min(decimals, 4)), L'-') : std::wstring(L"-");
    }
    return LengthText(position.GetOrd3()) + (estimated ? L"e" : L"");
}

// Puts a line break only between two lines, so an empty item leaves no gap.
void AddLine(StringC& text, const StringC& line)
{
    if (!line.IsEmpty())
        text += text.IsEmpty() ? line : L"\n" + line;
}

}  // namespace

// The caller owns the returned command, and station merely points into it, so the command must be
// kept as long as station is used. Station is null if there is no factory or the command is of
// another type.
std::unique_ptr<UTL::CommandI> MapCommandC::Ask(MapCommandC*& station)
{
    const CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
    auto command =
        commands.GetFactory(CMD_ASK_STATION) ? commands.CreateCommandObject(CMD_ASK_STATION) : nullptr;
    station = dynamic_cast<MapCommandC*>(command.get());
    return command;
}

SurveyLayerC::SurveyLayerC(ODM::DbDatabaseC* database, const DMPointFilterSettingC* filter)
    : JobLayerC(ODM::DCI_TechnicalPoint), m_poFilter(filter)
{
    JobLayerC::SetDatabase(database);
}

// Only the pointer is kept, so the setting has to outlive its use by the layer. This reloads but
// does not draw.
void SurveyLayerC::SetFilterSetting(const DMPointFilterSettingC* setting)
{
    m_poFilter = setting;
    Reload();
}

// For a setting whose contents changed while the pointer stayed the same. Unlike SetFilterSetting,
// it also draws the map, provided the layer is in one.
void SurveyLayerC::ReloadFilterSetting()
{
    Reload();
    if (GetMapView())
        GetMapView()->Draw();
}

SurveyPointLayerC::SurveyPointLayerC(ODM::DbDatabaseC* database, const DMPointFilterSettingC* filter)
    : SurveyLayerC(database, filter)
{
    UpdateStation();
}

void SurveyPointLayerC::OnMapActivated()
{
    SurveyLayerC::OnMapActivated();
    // A point can get another code without being changed itself.
    m_mTexts.clear();
    UpdateStation();
}

// If no station command can be had, the id and position known so far are kept. The local command
// looks unused but keeps station alive.
void SurveyPointLayerC::UpdateStation()
{
    MapCommandC* station = nullptr;
    const auto command = MapCommandC::Ask(station);
    if (station) {
        m_sStationId = station->GetStationID();
        m_oStation = station->GetStationPosition();
    }
}

// What is read

unsigned long SurveyPointLayerC::KeyOf(const ODM::DbObjectC& object) const
{
    // The key is the id of the abstract point, which several technical points can share; one key
    // may therefore stand for several entries of m_vPoints. A point without an abstract point gets
    // 0. The cast requires that only technical points are passed.
    const auto point = static_cast<const ODM::DbTechnicalPointC&>(object).GetAbstractPoint();
    return point.Ptr() ? point->GetUniqueId() : 0;
}

void SurveyPointLayerC::Forget(const unsigned long* key)
{
    if (!key) {
        m_vPoints = {};
        m_mTexts.clear();
        return;
    }
    // Entries are found by key, but texts are stored by the id of the technical point, so each
    // text is dropped along with its entry. Otherwise a point that is read again would show its
    // old text.
    std::erase_if(m_vPoints, [&](const PointT& point) {
        if (point.key == *key)
            m_mTexts.erase(point.id);
        return point.key == *key;
    });
}

std::string SurveyPointLayerC::GetSelectionName() const
{
    // The name cannot tell when a point gets another code: with a filter by codes it is empty.
    const auto isByCode = [](const auto& filter) {
        return filter.GetPointFilter() == FilterChoicesC::PF_Code;
    };
    if (isByCode(*GetFilterSetting()) || isByCode(DMPointFilterAccessorC(GetDatabase())))
        return {};
    // The suffix keeps the names of map and section apart, because makePoint treats heights
    // differently in the two and their coordinates cannot be exchanged.
    const auto selection = PointListIteratorC::CreateFilterList(GetDatabase(), nullptr, GetFilterSetting());
    return ODM::DbPointPlacesC(GetDatabase()).Describe(selection.filters) + (isSection() ? "z" : "");
}

void SurveyPointLayerC::Read(const unsigned long* key)
{
    // Without a key everything is read; with one, only the technical points of that abstract
    // point. Both start from the same filter list. If the key no longer exists, nothing is added.
    auto selection = PointListIteratorC::CreateFilterList(GetDatabase(), nullptr, GetFilterSetting());
    if (key) {
        const auto point = ODM::DbAbstractPointExtentC(GetDatabase()).CreateRefForUniqueId(*key);
        if (!point.Ptr())
            return;
        selection.filters.AppendFilter(ODM::DbTechPointIdFilterC(point->GetPointId(), false));
    } else {
        // Reserved at once, because growing would take as long as reading. There is also room for the points
        // that are stored while the map is open.
        constexpr size_t POINTS_OF_A_DAY = 10000;
        m_vPoints.reserve(ODM::DbTechnicalPointExtentC(GetDatabase()).Cardinality() + POINTS_OF_A_DAY);
    }
    ODM::DbPointPlacesC(GetDatabase()).ForEach(&selection.filters, [this](const ODM::PointPlaceC& point) {
        // Points that have no place on this map are left out here, so the list may be shorter than
        // the selection.
        if (const auto made = makePoint(point))
            m_vPoints.push_back(*made);
    });
    // The later a point stands in the list, the higher it lies and the sooner it gets a text.
    // Spreading the ids keeps points stored one after another from taking all the limited texts.
    // The multiplier is odd, so different 32-bit ids keep different sort values. A point read by
    // key is appended unsorted and thus lies on top.
    if (!key)
        std::ranges::sort(m_vPoints, {}, [](const PointT& point) { return scattered(point.key); });
}

// False as long as the layer is in no map view.
bool SurveyPointLayerC::isSection() const
{
    return GetMapView() && GetMapView()->GetScreenDisplay()->GetDisplayTransformation()->IsTrafoUsed();
}

std::optional<SurveyPointLayerC::PointT> SurveyPointLayerC::makePoint(const ODM::PointPlaceC& point) const
{
    SDI::PositionC position = point.position;
    // Taken before the height kind is removed below, because the symbol of a control point depends
    // on it.
    const bool hasHeight = position.GetNumOfDimensions() == 3;
    if (hasHeight && !isSection()) {
        // Seen from above, the kind of the height does not matter, and converting it would take time.
        SDI::CoordinateReferenceSystemC system = position.GetCRS();
        system.SetHeightKind(SDI::CoordinateReferenceSystemC::HEIGHT_NONE);
        position.SetCRS(system);
    }
    GMP::Point3DC shape;
    // Each test relies on the one before: the position must convert to a shape, the shape must
    // come into the map's system, and it must not be empty.
    if (!DBCommonFunctionsC::MapPosition2GeoPoint(position, shape) || !ToMap(shape) || shape.IsEmpty())
        return std::nullopt;
    // A missing height becomes 0, so later transformations do not have to handle NaN; hasHeight
    // still tells the two cases apart. The class comes from the unchanged input position.
    return PointT{shape.GetX(),
                  shape.GetY(),
                  GMP::IsNAN(shape.GetZ()) ? 0 : float(shape.GetZ()),
                  unsigned(point.id),
                  unsigned(point.abstractPoint),
                  static_cast<unsigned char>(point.position.GetCoordinateClass()),
                  hasHeight};
}

// Gives 0 if the station icon is off, the id is empty or the point is not in the database. Callers
// have to treat 0 as "no station".
unsigned long SurveyPointLayerC::stationKey() const
{
    unsigned long key = 0;
    if (m_bStationIcon && !m_sStationId.IsEmpty()) {
        TransactionManagerC::Read(
            [&] {
                const auto point = DBCommonFunctionsC::GetAbstractPoint(m_sStationId, GetDatabase());
                key = point.Ptr() ? point->GetUniqueId() : 0;
            },
            false);
    }
    return key;
}

int SurveyPointLayerC::bitmapOf(int coordinateClass, bool hasHeight) const
{
    const bool grey = GetIconType() == 1;
    // Must come before the search, since the table would give a control point without height the
    // 3D symbol.
    if (coordinateClass == PositionT::CLASS_CONTROL && !hasHeight)
        return grey ? BitmapT::P_CTRL_2D_GRAY : BitmapT::P_CTRL_2D;
    const auto found = std::ranges::find(CLASSES, coordinateClass, &ClassT::coordinateClass);
    // A class that is not in the table gets the symbol for estimated points.
    return found == std::end(CLASSES) ? (grey ? BitmapT::P_ESTIMATED_GREY : BitmapT::P_ESTIMATED)
           : grey                     ? found->grey
                                      : found->bitmap;
}

bool SurveyPointLayerC::GetPointSymbolIcon(const ODM::DbTechnicalPointC* point,
                                           GUI::PointSymbolIconC& icon) const
{
    // The icon is set in any case. The result is false for the estimated symbol, which also stands
    // for a null point and for a class without a symbol of its own.
    const int bitmap =
        point ? bitmapOf(point->GetCoordinateClass(), point->GetPosition().GetNumOfDimensions() != 2)
              : int(BitmapT::P_ESTIMATED);
    icon.SetBitmap(bitmap);
    return bitmap != BitmapT::P_ESTIMATED && bitmap != BitmapT::P_ESTIMATED_GREY;
}

// Texts

StringC SurveyPointLayerC::GetText(const ODM::DbTechnicalPointC* point) const
{
    // Builds the lines in the fixed order id, code, height, quality, each only if the settings ask
    // for it. A null point gives an empty text.
    StringC text;
    if (!point)
        return text;
    const MVSurveyPointConfigC& items = MapConfigC::Instance()->GetSurveyPointConfig();
    if (items.GetTextItemVisibility(MVSurveyPointConfigC::ShowId) && point->GetAbstractPoint().Ptr())
        AddLine(text, point->GetAbstractPoint()->GetPointId());
    if (items.GetTextItemVisibility(MVSurveyPointConfigC::ShowCode)) {
        if (const auto code = DBCommonFunctionsC::GetCodeDescriptor(ODM::DbTechnicalPointRefC(point));
            code.Ptr())
            AddLine(text, code->GetCodeId());
    }
    if (items.GetTextItemVisibility(MVSurveyPointConfigC::ShowHeight))
        AddLine(text, HeightText(point->GetPosition()));
    // The quality is computed over as many dimensions as the point has. If it cannot be computed,
    // its line is left out.
    float quality = 0;
    if (items.GetTextItemVisibility(MVSurveyPointConfigC::ShowCQ) &&
        point->GetPosition().CalculateCQ(point->GetPosition().GetNumOfDimensions(), quality))
        AddLine(text, LengthText(quality));
    return text;
}

const StringC& SurveyPointLayerC::textOf(const PointT& point)
{
    // A single lookup either finds the text or makes room for it, so the database is asked once
    // per point. A point that is gone gets an empty text, which is kept as well. The returned
    // reference points into the cache and ends when the entry is dropped.
    const auto [text, isNew] = m_mTexts.try_emplace(point.id);
    if (isNew) {
        const auto stored = ODM::DbTechnicalPointExtentC(GetDatabase()).CreateRefForUniqueId(point.id);
        text->second = GetText(stored.Ptr());
    }
    return text->second;
}

// Kept texts were built for one choice of items. After another choice they are all dropped, and
// the new choice is noted for the next comparison.
void SurveyPointLayerC::forgetOldTexts()
{
    const MVSurveyPointConfigC& items = MapConfigC::Instance()->GetSurveyPointConfig();
    if (!(m_oTextsFor == items)) {
        m_oTextsFor = items;
        m_mTexts.clear();
    }
}

// Drawing

std::vector<unsigned long> SurveyPointLayerC::FindNear(const GMP::Point3DC& place, double pixels)
{
    std::vector<unsigned long> ids;
    if (!GetMapView() || !MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points))
        return ids;
    Update();
    // The place is given in pixels of the frame, and the search area is a square. With pixels =
    // 10, a point 8 to the right and 9 below is found although it is about 12 away.
    const TrafoT::ToFrameC toFrame(*GetMapView()->GetScreenDisplay()->GetDisplayTransformation());
    for (const PointT& point : m_vPoints) {
        double x = 0, y = 0;
        if (toFrame(point.x, point.y, point.z, x, y) && std::abs(x - place.GetX()) <= pixels &&
            std::abs(y - place.GetY()) <= pixels)
            ids.push_back(point.id);
    }
    return ids;
}

// A hidden layer has no places to visit. Update comes first, so the visitor sees the current list.
void SurveyPointLayerC::ForEachPlace(const PlaceVisitorT& visit)
{
    if (!MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points))
        return;
    Update();
    for (const PointT& point : m_vPoints)
        visit({point.x, point.y, point.z});
}

// To be called only while the layer is in a map view, whose transformation it uses.
GMP::EnvelopeC SurveyPointLayerC::GetSurveyedExtent(double around)
{
    Update();
    GMP::EnvelopeC extent(GetSpatialReference());
    const TrafoT& view = *GetMapView()->GetScreenDisplay()->GetDisplayTransformation();
    // The first point enters with its own x. Each later x goes through Beside with the left edge
    // of the extent so far, so the points are compared on the same side.
    const auto beside = [&](const PointT& point) {
        return extent.IsEmpty() ? point.x : view.Beside(point.x, extent.GetMinX());
    };
    // The range test relies on the order of the class values from averaged to navigated. Without
    // such a point the extent stays empty and is returned so.
    for (const PointT& point : m_vPoints)
        if (point.coordinateClass >= PositionT::CLASS_AVERAGED &&
            point.coordinateClass <= PositionT::CLASS_NAVIGATED)
            extent.Add(beside(point), point.y);
    if (extent.IsEmpty())
        return extent;
    // The widened box is fixed before the second pass, so points cannot draw in others in a chain.
    // With x from 0 to 50 and around = 100, a point at 140 is added, but one at 230 is not.
    const GMP::EnvelopeC near(extent.GetMinX() - around, extent.GetMinY() - around, extent.GetMaxX() + around,
                              extent.GetMaxY() + around);
    for (const PointT& point : m_vPoints)
        if (near.Contains(beside(point), point.y))
            extent.Add(beside(point), point.y);
    return extent;
}

// Reads the selected points directly, not from m_vPoints, so they are marked even when the filter
// leaves them out. Each vertex carries the point id, which DrawTexts uses to avoid a second text.
std::vector<std::pair<GMP::VertexC, StringC>> SurveyPointLayerC::selected() const
{
    std::vector<std::pair<GMP::VertexC, StringC>> points;
    TransactionManagerC::Read(
        [&] {
            for (unsigned long i = 0; GetSelectable() && i < m_spSelection->GetSelObjectCount(); ++i) {
                const ODM::DbTechnicalPointRefC point = m_spSelection->GetSelObject(i);
                // A selected point may have been deleted since and is then skipped. The 0 stands
                // for the key, which is not needed here.
                if (const auto drawn = point.IsInDB()
                                           ? makePoint({point->GetUniqueId(), 0, point->GetPosition()})
                                           : std::nullopt)
                    points.emplace_back(GMP::VertexC(drawn->x, drawn->y, drawn->z, drawn->id),
                                        GetText(point.Ptr()));
            }
        },
        false);
    return points;
}

/** Finds the points that are seen, at most one for each pixel: so a drawing shows no more symbols than the
 * frame has room for, however many points there are. */
void SurveyPointLayerC::look(const TrafoT& view)
{
    // More symbols than that would only cover each other.
    constexpr unsigned CROWD = 1500;
    constexpr int MARGIN = 8;
    // The margin lets a symbol appear whose centre lies just outside the frame. A width of 240
    // becomes 256, and a point at x = -3 falls into column 5.
    const int width = view.GetFrame().width + 2 * MARGIN, height = view.GetFrame().height + 2 * MARGIN;
    // For each pixel the topmost point, as its place in the list from 1 on; 0 for none
    std::vector<unsigned> topmost(size_t(width * height));
    const TrafoT::ToFrameC toFrame(view);
    unsigned index = 0, count = 0;
    Update();
    for (const PointT& point : m_vPoints) {
        double x = 0, y = 0;
        // Counts before the test, so that skipped points keep their number and index - 1 remains
        // the place in m_vPoints.
        ++index;
        if (!toFrame(point.x, point.y, point.z, x, y))
            continue;
        x += MARGIN;
        y += MARGIN;
        if (x >= 0 && y >= 0 && x < width && y < height) {
            // A later point replaces an earlier one on the same pixel. The count still includes
            // both, so it measures the points in the frame and not the pixels used.
            topmost[size_t(int(y) * width + int(x))] = index;
            ++count;
        }
    }
    m_bCrowd = count > CROWD;
    m_vSeen.clear();
    // In a crowd, blocks of two by two pixels share one symbol, that of the highest point in the
    // block. This reduces the symbols to a quarter of the pixels at most.
    const int step = m_bCrowd ? 2 : 1;
    for (int y = 0; y < height; y += step) {
        for (int x = 0; x < width; x += step) {
            unsigned top = 0;
            for (int dy = 0; dy < step && y + dy < height; ++dy)
                for (int dx = 0; dx < step && x + dx < width; ++dx)
                    top = std::max(top, topmost[size_t((y + dy) * width + x + dx)]);
            if (top)
                m_vSeen.push_back({short(x - MARGIN), short(y - MARGIN), top - 1});
        }
    }
    // The scan went by pixel rows. Sorting by index restores the list order, on which both the
    // overlapping of the symbols and the order of the texts depend.
    std::ranges::sort(m_vSeen, {}, &SeenT::index);
}

void SurveyPointLayerC::drawPoints(GUI::ScreenDisplayC& display)
{
    look(*display.GetDisplayTransformation());
    const unsigned long station = stationKey();
    // The reference point under the station gives way to the station icon, and being gone from
    // m_vSeen it gets no text either. Other points with the same key stay. The test for 0 keeps
    // reference points without an abstract point from being removed when there is no station.
    std::erase_if(m_vSeen, [&](const SeenT& seen) {
        const PointT& point = m_vPoints[seen.index];
        return station && point.key == station && point.coordinateClass == PositionT::CLASS_REFERENCE;
    });
    for (const auto& [x, y, index] : m_vSeen) {
        const PointT& point = m_vPoints[index];
        display.Picture(x, y,
                        m_bCrowd ? int(BitmapT::P_CROWD) : bitmapOf(point.coordinateClass, point.hasHeight));
    }
}

// Empty if the icon is off or the position cannot be brought into the map's system, so callers
// need only test IsEmpty. A fresh point is returned on failure, because place may already hold
// unprojected coordinates.
GMP::Point3DC SurveyPointLayerC::GetStationPlace() const
{
    GMP::Point3DC place;
    const bool isShown = m_bStationIcon && DBCommonFunctionsC::MapPosition2GeoPoint(m_oStation, place) &&
                         GMP::SUCCEEDED(place.Project(GetSpatialReference()));
    return isShown ? place : GMP::Point3DC();
}

void SurveyPointLayerC::Draw(GUI::ScreenDisplayC& display)
{
    const TrafoT& view = *display.GetDisplayTransformation();
    const auto toFrame = [&view](const GMP::VertexC& place) {
        return view.Transform(place, TrafoT::COORD_Map, TrafoT::COORD_Device);
    };
    if (MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points)) {
        // Also fills m_vSeen and m_bCrowd for DrawTexts. Frames follow the symbols, and the
        // station comes last so that it lies on top; it is drawn even if the layer of points is
        // hidden.
        drawPoints(display);
        for (const auto& [place, text] : selected()) {
            constexpr short HALF_SIDE = 7;
            const GMP::VertexC at = toFrame(place);
            display.Frame(at.GetX(), at.GetY(), HALF_SIDE, {GetSymbolColor().second, 2});
        }
    }
    if (const GMP::Point3DC station = GetStationPlace(); !station.IsEmpty()) {
        GUI::PointSymbolIconC icon;
        icon.SetBitmap(BitmapT::P_STATION1);
        display.DrawGeometry(station, icon);
    }
}

void SurveyPointLayerC::DrawTexts(GUI::ScreenDisplayC& display)
{
    const TrafoT& view = *display.GetDisplayTransformation();
    const auto label = [&](const GMP::VertexC& place, const StringC& text, GUI::ColorT colour,
                           bool mustBeSeen) {
        const GMP::VertexC at = view.Transform(place, TrafoT::COORD_Map, TrafoT::COORD_Device);
        return display.Label(at.GetX(), at.GetY(), {text, colour.first, colour.second}, mustBeSeen);
    };
    MapConfigC& config = *MapConfigC::Instance();
    // The texts are placed by importance: the station, then the selection, then the other points,
    // which have to manage with the room that is left.
    const GMP::Point3DC station = GetStationPlace();
    if (!station.IsEmpty() &&
        config.GetSurveyPointConfig().GetTextItemVisibility(MVSurveyPointConfigC::ShowId))
        label(station.GetVertex(), m_sStationId, GetTextColor(), true);
    if (!config.GetLayerVisibility(MapConfigC::LAYER_Points))
        return;
    // Ids that already have their text from the selection, so the loop below does not label them
    // twice.
    std::set<unsigned long> marked;
    for (const auto& [place, text] : selected()) {
        label(place, text, GetTextInversColor(), true);
        marked.insert(place.GetID());
    }
    forgetOldTexts();
    const bool limited = config.GetShowPtInfo() == MapConfigC::SPI_Limited;
    // Not all texts among thinned-out symbols: nobody could tell to which points they belong.
    const bool all = !limited && !m_bCrowd;
    // With limited texts at most 200 are spent. Otherwise the start value is the number of seen
    // points, so the count does not end the loop early; in a crowd, HasRoom then decides which
    // points get a text.
    size_t left = limited ? MOST_TEXTS : m_vSeen.size();
    TransactionManagerC::Read(
        [&] {
            // Goes backwards to begin with the topmost points. The room is tested before the text
            // is asked for, which spares reading texts that would not fit. One read transaction
            // encloses the loop, since textOf may go to the database.
            for (auto seen = m_vSeen.rbegin(); seen != m_vSeen.rend() && left > 0; ++seen) {
                const PointT& point = m_vPoints[seen->index];
                // The id of the station stands beside its icon already.
                if ((all || display.HasRoom(seen->x, seen->y)) && !marked.contains(point.id) &&
                    (station.IsEmpty() || textOf(point) != m_sStationId))
                    left -= label({point.x, point.y, point.z}, textOf(point), GetTextColor(), all);
            }
        },
        false);
}

}  // namespace FWK
