#include "GUI_MapView.h"

namespace GUI {

using TrafoT = DisplayTransformationC;

GMP::SpatialReferencePtrT LayerC::GetSpatialReference() const
{
    return m_poMapView ? m_poMapView->GetSpatialReference() : nullptr;
}

GMP::EnvelopeC LayerC::GetExtent()
{
    GMP::EnvelopeC extent(GetSpatialReference());
    ForEachPlace([&extent](const GMP::VertexC& place) { extent.Add(place.GetX(), place.GetY()); });
    return extent;
}

MapViewC::~MapViewC()
{
    Activate(false);
    for (const LayerPtrT& layer : m_vLayers)
        layer->m_poMapView = nullptr;
}

GMP::ResultT MapViewC::AddLayer(const LayerPtrT& layer)
{
    if (!layer || layer->m_poMapView)
        return GMP::E_FAIL;
    layer->m_poMapView = this;
    m_vLayers.push_back(layer);
    if (m_bActive) {
        layer->OnMapActivated();
        Draw();
    }
    return GMP::S_OK;
}

LayerPtrT MapViewC::GetLayer(unsigned long index) const
{
    return index < m_vLayers.size() ? m_vLayers[index] : nullptr;
}

void MapViewC::Activate(bool active)
{
    if (std::exchange(m_bActive, active) == active)
        return;
    for (const LayerPtrT& layer : std::vector(m_vLayers))
        active ? layer->OnMapActivated() : layer->OnMapDeactivated();
    if (active) {
        // The place that the map keeps in sight may have moved while the map was hidden.
        follow();
        Draw();
    }
}

GMP::ResultT MapViewC::ChangeVisibleExtentSpatialReference(const GMP::SpatialReferencePtrT& reference)
{
    const GMP::EnvelopeC frame = view().GetDeviceFrame();
    const GMP::VertexC middle = view().Transform({frame.GetWidth() / 2, frame.GetHeight() / 2},
                                                 TrafoT::COORD_Device, TrafoT::COORD_Map);
    GMP::Point3DC centre(middle.GetX(), middle.GetY());
    centre.SetSpatialReference(GetSpatialReference());
    if (GMP::FAILED(centre.Project(reference)))
        return GMP::E_FAIL;
    SetSpatialReference(reference);
    // Transform places a longitude next to the middle of the view, which may still be an easting of the old
    // reference: so the middle is set to 0 first.
    view().Centre({0, 0});
    view().Centre(view().Transform(centre.GetVertex(), TrafoT::COORD_Map, TrafoT::COORD_Own));
    Draw();
    return GMP::S_OK;
}

GMP::EnvelopeC MapViewC::toOwn(const GMP::EnvelopeC& extent)
{
    const GMP::VertexC middle((extent.GetMinX() + extent.GetMaxX()) / 2,
                              (extent.GetMinY() + extent.GetMaxY()) / 2);
    view().Centre(view().Transform(middle, TrafoT::COORD_Map, TrafoT::COORD_Own));
    GMP::EnvelopeC own;
    for (const double x : {extent.GetMinX(), extent.GetMaxX()})
        for (const double y : {extent.GetMinY(), extent.GetMaxY()}) {
            const GMP::VertexC corner = view().Transform({x, y}, TrafoT::COORD_Map, TrafoT::COORD_Own);
            own.Add(corner.GetX(), corner.GetY());
        }
    return own;
}

GMP::ResultT MapViewC::SetFilterExtent(const GMP::EnvelopeC& given, bool redraw)
{
    GMP::EnvelopeC extent = given;
    const GMP::SpatialReferencePtrT& own = extent.GetSpatialReference();
    if (extent.IsEmpty() || (own && GetSpatialReference() && !own->IsEqual(*GetSpatialReference()) &&
                             GMP::FAILED(extent.Project(GetSpatialReference()))))
        return GMP::E_FAIL;
    view().Show(toOwn(extent));
    if (redraw)
        Draw();
    return GMP::S_OK;
}

GMP::ResultT MapViewC::Center(const GMP::Point3DC& point)
{
    GMP::Point3DC place = point;
    const GMP::SpatialReferencePtrT& own = place.GetSpatialReference();
    if (place.IsEmpty() || (own && GetSpatialReference() && !own->IsEqual(*GetSpatialReference()) &&
                            GMP::FAILED(place.Project(GetSpatialReference()))))
        return GMP::E_FAIL;
    view().Centre(view().Transform(place.GetVertex(), TrafoT::COORD_Map, TrafoT::COORD_Own));
    m_bMoved = false;
    return GMP::S_OK;
}

void MapViewC::Fit()
{
    GMP::EnvelopeC extent;
    for (const LayerPtrT& layer : m_vLayers) {
        if (!layer->IsVisible() || layer->IsExtentIgnored())
            continue;
        layer->ForEachPlace([&](const GMP::VertexC& place) {
            const GMP::VertexC own = view().Transform(place, TrafoT::COORD_Map, TrafoT::COORD_Own);
            if (!view().IsWithinSlice(own))
                return;
            // The view is centred on the first place, so that the longitudes of all others are placed beside
            // it.
            if (extent.IsEmpty())
                view().Centre(own);
            extent.Add(own.GetX(), own.GetY());
        });
    }
    fitOwn(extent);
}

void MapViewC::fitOwn(const GMP::EnvelopeC& extent)
{
    if (extent.IsEmpty())
        return;
    // The margin leaves room for symbols and texts at the edges. A single point is shown at the scale of
    // before.
    constexpr double MARGIN = 0.15;
    if (extent.GetWidth() > 0 || extent.GetHeight() > 0) {
        const double x = extent.GetWidth() * MARGIN, y = extent.GetHeight() * MARGIN;
        view().Show({extent.GetMinX() - x, extent.GetMinY() - y, extent.GetMaxX() + x, extent.GetMaxY() + y});
    } else {
        view().Centre({extent.GetMinX(), extent.GetMinY()});
    }
    // Metres. At this scale two measurements of one point are seen apart: the map is not enlarged any
    // further.
    constexpr double SHORTEST_BAR = 2;
    if (GetScaleBarValue() < SHORTEST_BAR)
        view().Zoom(GetScaleBarValue() / SHORTEST_BAR);
    m_bMoved = false;
    Draw();
}

void MapViewC::Move(double x, double y)
{
    const GMP::EnvelopeC frame = view().GetDeviceFrame();
    view().Centre(view().Transform({frame.GetMaxX() / 2 + x, frame.GetMaxY() / 2 + y}, TrafoT::COORD_Device,
                                   TrafoT::COORD_Own));
    m_bMoved = true;
    Draw();
}

void MapViewC::Zoom(double factor)
{
    view().Zoom(factor);
    follow();
    Draw();
}

void MapViewC::Draw()
{
    if (std::exchange(m_bAsked, true))
        return;
    OBS::Later([this, life = std::weak_ptr(m_spLife)] {
        if (!life.expired() && m_bAsked)
            DrawNow();
    });
}

void MapViewC::DrawNow()
{
    m_bAsked = false;
    if (!m_bActive || m_bSuppressed)
        return;
    m_oDisplay.Clear();
    const RectT& frame = view().GetFrame();
    for (const RectT& rect : m_vCovered)
        m_oDisplay.Reserve({static_cast<short>(rect.x - frame.x), static_cast<short>(rect.y - frame.y),
                            rect.width, rect.height});
    const std::vector<LayerPtrT> layers = m_vLayers;
    const auto eachVisible = [&](void (LayerC::*draw)(ScreenDisplayC&)) {
        // The upper layers draw first, and so find room for their texts before the lower ones.
        for (size_t i = layers.size(); i-- > 0;)
            if (layers[i]->IsVisible()) {
                m_oDisplay.OpenSheet(static_cast<int>(i), layers[i]->IsLive());
                ((*layers[i]).*draw)(m_oDisplay);
            }
    };
    eachVisible(&LayerC::Draw);
    eachVisible(&LayerC::DrawTexts);
}

void MapViewC::RedrawChanges()
{
    if (!m_bActive || m_bSuppressed)
        return;
    follow();
    if (m_bAsked)
        return;
    for (size_t i = 0; i < m_vLayers.size(); ++i)
        if (m_vLayers[i]->IsVisible() && m_vLayers[i]->IsLive()) {
            m_oDisplay.ClearSheet(static_cast<int>(i));
            m_oDisplay.OpenSheet(static_cast<int>(i), true);
            m_vLayers[i]->Draw(m_oDisplay);
            m_vLayers[i]->DrawTexts(m_oDisplay);
        }
}

void MapViewC::follow()
{
    for (const LayerPtrT& layer : m_vLayers) {
        if (const auto point = m_bMoved ? std::nullopt : layer->GetPanPoint()) {
            BringIntoSight(*point);
            return;
        }
    }
}

void MapViewC::BringIntoSight(GMP::Point3DC point)
{
    // Pixels. MARGIN is less than Fit leaves, so that a map that shows everything does not move. MARKER is
    // the height of a marker, which stands above its place. SIGNS is the strip with the signs on the right.
    constexpr double MARGIN = 10, MARKER = 17, SIGNS = 28;
    if (point.IsEmpty() || GMP::FAILED(point.Project(GetSpatialReference())))
        return;
    const GMP::VertexC place = view().Transform(point.GetVertex(), TrafoT::COORD_Map, TrafoT::COORD_Device);
    const GMP::EnvelopeC frame = view().GetDeviceFrame();
    if (!GMP::EnvelopeC(MARGIN, MARKER, frame.GetMaxX() - SIGNS, frame.GetMaxY() - MARGIN)
             .Contains(place.GetX(), place.GetY())) {
        Center(point);
        Draw();
    }
}

}  // namespace GUI
