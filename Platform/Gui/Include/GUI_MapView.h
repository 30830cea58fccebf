#pragma once

#include <optional>

#include "GUI_MapSymbols.h"
#include "OBS_Later.h"

namespace GUI {

class MapViewC;

/** Something that a map shows. */
class LayerC : public GMP::RefCountC {
public:
    using PlaceVisitorT = std::function<void(const GMP::VertexC& place)>;

    /** Calls `visit` for each place where the layer has something to show, in coordinates of the map. */
    virtual void ForEachPlace(const PlaceVisitorT& visit) { (void)visit; }
    virtual void Draw(ScreenDisplayC& display) { (void)display; }
    /** Called when all layers have drawn everything but their texts. */
    virtual void DrawTexts(ScreenDisplayC& display) { (void)display; }

    /** Whether the layer changes often and is quickly drawn: RedrawChanges draws only such layers anew. */
    virtual bool IsLive() const { return false; }
    /** The place that the map has to keep in sight, if the layer has one. */
    virtual std::optional<GMP::Point3DC> GetPanPoint() const { return std::nullopt; }

    // Always called in pairs: when the map with this layer appears, and when the map disappears.
    virtual void OnMapActivated() {}
    virtual void OnMapDeactivated() {}

    /** Extent of all that the layer has to show; empty when there is nothing. */
    GMP::EnvelopeC GetExtent();

    /** The map that has the layer; null while there is none. */
    MapViewC* GetMapView() const { return m_poMapView; }
    /** The spatial reference of the map; null while the layer is in no map. */
    GMP::SpatialReferencePtrT GetSpatialReference() const;

    /** Whether the user can select objects of this layer. The next two say the same of its lines and areas.
     */
    void SetSelectable(bool selectable) { m_bSelectable = selectable; }
    bool GetSelectable() const { return m_bSelectable; }
    UTL_FIELD(bool, SelectableLines, true)
    UTL_FIELD(bool, SelectableAreas, true)

    void SetVisible(bool visible) { m_bVisible = visible; }
    bool IsVisible() const { return m_bVisible; }
    /** Whether Fit leaves out this layer. */
    void IgnoreExtent(bool ignore) { m_bExtentIgnored = ignore; }
    bool IsExtentIgnored() const { return m_bExtentIgnored; }

    // Entries of the palette: the first for plain objects, the second for selected ones; of texts the second
    // is the background.
    UTL_FIELD(ColorT, SymbolColor, {0, 6, 0})
    UTL_FIELD(ColorT, TextColor, {0, 15, 0})
    UTL_FIELD(ColorT, TextInversColor, {15, 6, 0})
    /** 1: grey pictures. */
    UTL_FIELD(int, IconType, 0)

private:
    friend class MapViewC;

    MapViewC* m_poMapView = nullptr;
    bool m_bSelectable = true;
    bool m_bVisible = true;
    bool m_bExtentIgnored = false;
};
using LayerPtrT = GMP::RefCountPtrC<LayerC>;

/** The layers of a map and the part of them that is seen. */
class MapViewC {
public:
    MapViewC() = default;
    MapViewC(const MapViewC&) = delete;
    MapViewC& operator=(const MapViewC&) = delete;
    ~MapViewC();

    /** Adds a layer above the others. Fails for null and for a layer that is in a map already. */
    GMP::ResultT AddLayer(const LayerPtrT& layer);
    unsigned long GetLayerCount() const { return m_vLayers.size(); }
    LayerPtrT GetLayer(unsigned long index) const;

    ScreenDisplayC* GetScreenDisplay() { return &m_oDisplay; }
    const GMP::SpatialReferencePtrT& GetSpatialReference() const { return view().GetSpatialReference(); }
    void SetSpatialReference(const GMP::SpatialReferencePtrT& reference)
    {
        view().SetSpatialReference(reference);
    }
    /** Changes the spatial reference, while the same part of the earth stays in sight at the same scale.
     * Fails when no transformation connects the old reference with the new one. */
    GMP::ResultT ChangeVisibleExtentSpatialReference(const GMP::SpatialReferencePtrT& reference);

    GMP::EnvelopeC GetFilterExtent() const { return view().GetFilterExtent(); }
    /** Shows all of the extent; fails when it is empty or cannot be projected. */
    GMP::ResultT SetFilterExtent(const GMP::EnvelopeC& extent, bool redraw = true);
    GMP::ResultT Center(const GMP::Point3DC& point);
    /** Centres the map on the point, unless the point is in sight. */
    void BringIntoSight(GMP::Point3DC point);
    /** Shows all that the layers have; without anything to show the view stays. */
    void Fit();
    /** Shows an extent in coordinates of the map, with room around it for symbols and texts. */
    void Fit(const GMP::EnvelopeC& extent) { fitOwn(toOwn(extent)); }
    /** Moves the view by pixels to the right and down. */
    void Move(double x, double y);
    void Zoom(double factor);

    /** Draws everything when the running handler has returned, once however often it was asked for. */
    void Draw();
    void DrawNow();
    /** Draws the live layers anew, and moves the map when the place to be kept in sight has left the frame.
     */
    void RedrawChanges();

    /** Length for which the scale bar stands: in metres, whatever the reference. */
    double GetScaleBarValue() const { return view().GetMetres(DisplayTransformationC::SCALE_BAR); }

    /** The user has moved the map: it follows nothing until it is centred or fitted. */
    void SetArrowKeyPressed(bool pressed) { m_bMoved = pressed; }

    enum WindowingStateT { WS_None = 0, WS_Armed = 1, WS_FirstCorner = 2 };
    UTL_FIELD(WindowingStateT, WindowingState, WS_None)
    UTL_FIELD(PointT, WindowingStartPoint, {})
    /** The next tap picks a position. */
    UTL_FIELD(bool, PositioningState, false)

    /** The page with the map appears or disappears. */
    void Activate(bool active);
    void SetSuppressRedraw(bool suppress) { m_bSuppressed = suppress; }
    /** Parts of the screen that controls cover. */
    void SetCovered(const std::vector<RectT>& covered) { m_vCovered = covered; }

private:
    DisplayTransformationC& view() { return *m_oDisplay.GetDisplayTransformation(); }
    const DisplayTransformationC& view() const { return *m_oDisplay.GetDisplayTransformation(); }
    void follow();
    /** Converts an extent that is about to be shown into coordinates of the own view. Centres the view on it
     * first: longitudes are placed next to the centre. */
    GMP::EnvelopeC toOwn(const GMP::EnvelopeC& extent);
    void fitOwn(const GMP::EnvelopeC& own);

    std::vector<LayerPtrT> m_vLayers;
    ScreenDisplayC m_oDisplay;
    std::vector<RectT> m_vCovered;
    bool m_bActive = false;
    bool m_bSuppressed = false;
    bool m_bAsked = false;
    bool m_bMoved = false;
    std::shared_ptr<void> m_spLife = std::make_shared<char>();
};

}  // namespace GUI
