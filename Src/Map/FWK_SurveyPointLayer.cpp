#include "Map/FWK_SurveyPointLayer.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"
#include "GUI_Config.h"
#include "MAT.h"
#include "RSC_BitmapManager.h"

namespace FWK {

namespace {

using BitmapT = RSC::BitmapManagerC;
using PositionT = SDI::PositionC;
using TrafoT = GUI::DisplayTransformationC;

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
    constexpr int UNITS[] = {0, 4, 4, 3, 3, 1, 2};
    const int unit = UNITS[config.GetUnitDistance()];
    return StringC().Format("%.*f", std::min<int>(config.GetDecimalPlacesDistance(), 4),
                            MAT::ConvertDist(metres, MAT::DistanceUnitT(unit), MAT::DistanceUnitT(0)));
}

StringC HeightText(PositionT position)
{
    bool estimated = false;
    if (position.GetCRS().GetHeightKind() == SDI::CoordinateReferenceSystemC::HEIGHT_ELLIPSOIDAL) {
        try {
            const CVT::ActiveCoordSysC active;
            active.Convert2LocalGridPosition(position, position);
            estimated = !active.Transform2OrthoHgt(position);
        } catch (const CVT::ErrorC&) {
            estimated = true;
        }
    }
    if (position.GetNumOfDimensions() < 3) {
        const int decimals = GUI::ConfigC::Instance()->GetDecimalPlacesDistance();
        return decimals ? L"-." + std::wstring(size_t(std::min(decimals, 4)), L'-') : std::wstring(L"-");
    }
    return LengthText(position.GetOrd3()) + (estimated ? L"e" : L"");
}

void AddLine(StringC& text, const StringC& line)
{
    if (!line.IsEmpty())
        text += text.IsEmpty() ? line : L"\n" + line;
}

}  // namespace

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

void SurveyLayerC::SetFilterSetting(const DMPointFilterSettingC* setting)
{
    m_poFilter = setting;
    Reload();
}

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
    UpdateStation();
}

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
    const auto point = static_cast<const ODM::DbTechnicalPointC&>(object).GetAbstractPoint();
    return point.Ptr() ? point->GetUniqueId() : 0;
}

void SurveyPointLayerC::Forget(const unsigned long* key)
{
    if (key)
        std::erase_if(m_vPoints, [key](const PointT& point) { return point.key == *key; });
    else
        m_vPoints.clear();
}

void SurveyPointLayerC::Read(const unsigned long* key)
{
    auto selection = PointListIteratorC::CreateFilterList(GetDatabase(), nullptr, GetFilterSetting());
    if (key) {
        const auto point = ODM::DbAbstractPointExtentC(GetDatabase()).CreateRefForUniqueId(*key);
        if (!point.Ptr())
            return;
        selection.filters.AppendFilter(ODM::DbTechPointIdFilterC(point->GetPointId(), false));
    }
    ODM::DbTechnicalPointIteratorC place;
    const ODM::DbTechnicalPointExtentC points(GetDatabase());
    for (points.Select(&selection.filters, nullptr, place); place.Not_done(); place.Advance())
        if (auto point = makePoint(*place.GetElement()))
            m_vPoints.push_back(std::move(*point));
    if (!key)
        std::ranges::sort(m_vPoints, {}, [](const PointT& point) { return scattered(point.key); });
}

std::optional<SurveyPointLayerC::PointT>
SurveyPointLayerC::makePoint(const ODM::DbTechnicalPointC& point) const
{
    GMP::Point3DC shape;
    if (!DBCommonFunctionsC::MapPosition2GeoPoint(point.GetPosition(), shape) || !ToMap(shape) ||
        shape.IsEmpty())
        return std::nullopt;
    shape.SetID(point.GetUniqueId());
    return PointT{shape.GetVertex(), bitmapOf(point), KeyOf(point), std::nullopt};
}

bool SurveyPointLayerC::isStation(const ODM::DbTechnicalPointC& point) const
{
    return m_bStationIcon && !m_sStationId.IsEmpty() &&
           point.GetCoordinateClass() == PositionT::CLASS_REFERENCE && point.GetAbstractPoint().Ptr() &&
           point.GetAbstractPoint()->GetPointId() == m_sStationId;
}

int SurveyPointLayerC::bitmapOf(const ODM::DbTechnicalPointC& point) const
{
    if (isStation(point))
        return BitmapT::NO_BITMAP;
    const bool grey = GetIconType() == 1;
    if (point.GetCoordinateClass() == PositionT::CLASS_CONTROL &&
        point.GetPosition().GetNumOfDimensions() == 2)
        return grey ? BitmapT::P_CTRL_2D_GRAY : BitmapT::P_CTRL_2D;
    const auto found = std::ranges::find(CLASSES, point.GetCoordinateClass(), &ClassT::coordinateClass);
    return found == std::end(CLASSES) ? (grey ? BitmapT::P_ESTIMATED_GREY : BitmapT::P_ESTIMATED)
           : grey                     ? found->grey
                                      : found->bitmap;
}

bool SurveyPointLayerC::GetPointSymbolIcon(const ODM::DbTechnicalPointC* point,
                                           GUI::PointSymbolIconC& icon) const
{
    const int bitmap = point ? bitmapOf(*point) : BitmapT::P_ESTIMATED;
    icon.SetBitmap(bitmap);
    return bitmap != BitmapT::P_ESTIMATED && bitmap != BitmapT::P_ESTIMATED_GREY;
}

// Texts

StringC SurveyPointLayerC::GetText(const ODM::DbTechnicalPointC* point) const
{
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
    float quality = 0;
    if (items.GetTextItemVisibility(MVSurveyPointConfigC::ShowCQ) &&
        point->GetPosition().CalculateCQ(point->GetPosition().GetNumOfDimensions(), quality))
        AddLine(text, LengthText(quality));
    return text;
}

StringC SurveyPointLayerC::textOf(const PointT& point) const
{
    const auto stored = ODM::DbTechnicalPointExtentC(GetDatabase()).CreateRefForUniqueId(point.place.GetID());
    return GetText(stored.Ptr());
}

void SurveyPointLayerC::forgetOldTexts()
{
    const MVSurveyPointConfigC& items = MapConfigC::Instance()->GetSurveyPointConfig();
    if (!(m_oTextsFor == items)) {
        m_oTextsFor = items;
        for (PointT& point : m_vPoints)
            point.text.reset();
    }
}

// Drawing

std::vector<unsigned long> SurveyPointLayerC::FindNear(const GMP::Point3DC& place, double pixels)
{
    std::vector<unsigned long> ids;
    if (!GetMapView() || !MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points))
        return ids;
    Update();
    const TrafoT& view = *GetMapView()->GetScreenDisplay()->GetDisplayTransformation();
    for (const PointT& point : m_vPoints) {
        const GMP::VertexC own = view.Transform(point.place, TrafoT::COORD_Map, TrafoT::COORD_Own);
        const GMP::VertexC at = view.Transform(own, TrafoT::COORD_Own, TrafoT::COORD_Device);
        if (std::abs(at.GetX() - place.GetX()) <= pixels && std::abs(at.GetY() - place.GetY()) <= pixels &&
            view.IsWithinSlice(own))
            ids.push_back(point.place.GetID());
    }
    return ids;
}

void SurveyPointLayerC::ForEachPlace(const PlaceVisitorT& visit)
{
    if (!MapConfigC::Instance()->GetLayerVisibility(MapConfigC::LAYER_Points))
        return;
    Update();
    for (const PointT& point : m_vPoints)
        visit(point.place);
}

std::vector<std::pair<GMP::VertexC, StringC>> SurveyPointLayerC::selected() const
{
    std::vector<std::pair<GMP::VertexC, StringC>> points;
    TransactionManagerC::Read(
        [&] {
            for (unsigned long i = 0; GetSelectable() && i < m_spSelection->GetSelObjectCount(); ++i) {
                const ODM::DbTechnicalPointRefC point = m_spSelection->GetSelObject(i);
                const auto drawn = point.IsInDB() ? makePoint(*point) : std::nullopt;
                if (drawn)
                    points.emplace_back(drawn->place, GetText(point.Ptr()));
            }
        },
        false);
    return points;
}

void SurveyPointLayerC::drawPoints(GUI::ScreenDisplayC& display)
{
    // More symbols than that would only cover each other.
    constexpr size_t CROWD = 1500;
    const TrafoT& view = *display.GetDisplayTransformation();
    const GMP::EnvelopeC frame = view.GetDeviceFrame();
    std::vector<std::pair<GMP::VertexC, int>> seen;
    Update();
    for (const PointT& point : m_vPoints) {
        const GMP::VertexC own = view.Transform(point.place, TrafoT::COORD_Map, TrafoT::COORD_Own);
        const GMP::VertexC at = view.Transform(own, TrafoT::COORD_Own, TrafoT::COORD_Device);
        constexpr double MARGIN = 8;
        if (view.IsWithinSlice(own) && at.GetX() > -MARGIN && at.GetY() > -MARGIN &&
            at.GetX() < frame.GetMaxX() + MARGIN && at.GetY() < frame.GetMaxY() + MARGIN)
            seen.emplace_back(at, point.bitmap);
    }
    for (const auto& [at, bitmap] : seen) {
        if (bitmap == BitmapT::NO_BITMAP)
            continue;
        display.Picture(at.GetX(), at.GetY(), seen.size() > CROWD ? int(BitmapT::P_CROWD) : bitmap);
    }
}

GMP::Point3DC SurveyPointLayerC::stationPlace() const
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
        drawPoints(display);
        for (const auto& [place, text] : selected()) {
            constexpr short HALF_SIDE = 7;
            const GMP::VertexC at = toFrame(place);
            display.Frame(at.GetX(), at.GetY(), HALF_SIDE, {GetSymbolColor().second, 2});
        }
    }
    if (const GMP::Point3DC station = stationPlace(); !station.IsEmpty()) {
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
    const GMP::Point3DC station = stationPlace();
    if (!station.IsEmpty() &&
        config.GetSurveyPointConfig().GetTextItemVisibility(MVSurveyPointConfigC::ShowId))
        label(station.GetVertex(), m_sStationId, GetTextColor(), true);
    if (!config.GetLayerVisibility(MapConfigC::LAYER_Points))
        return;
    std::set<unsigned long> marked;
    for (const auto& [place, text] : selected()) {
        label(place, text, GetTextInversColor(), true);
        marked.insert(place.GetID());
    }
    forgetOldTexts();
    int left = config.GetShowPtInfo() == MapConfigC::SPI_Limited ? MOST_TEXTS : int(m_vPoints.size());
    TransactionManagerC::Read(
        [&] {
            for (auto point = m_vPoints.rbegin(); point != m_vPoints.rend() && left > 0; ++point) {
                const GMP::VertexC at = view.Transform(point->place, TrafoT::COORD_Map, TrafoT::COORD_Device);
                if (!display.HasRoom(at.GetX(), at.GetY()) || point->bitmap == BitmapT::NO_BITMAP ||
                    marked.contains(point->place.GetID()))
                    continue;
                if (!point->text)
                    point->text = textOf(*point);
                left -= label(point->place, *point->text, GetTextColor(), false);
            }
        },
        false);
}

}  // namespace FWK
