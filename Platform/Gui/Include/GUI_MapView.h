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

    /** Where it has something to show, in coordinates of the map. */
    virtual void ForEachPlace(const PlaceVisitorT& visit) { (void)visit; }
    virtual void Draw(ScreenDisplayC& display) { (void)display; }
    /** Comes when all layers have drawn the rest. */
    virtual void DrawTexts(ScreenDisplayC& display) { (void)display; }

    /** It changes often and is quickly drawn: RedrawChanges draws it anew. */
    virtual bool IsLive() const { return false; }
    /** What the view has to keep in sight, if anything. */
    virtual std::optional<GMP::Point3DC> GetPanPoint() const { return std::nullopt; }

    // Always in pairs: the map appears with the layer in it; it disappears, or the layer leaves it.
    virtual void OnMapActivated() {}
    virtual void OnMapDeactivated() {}

    /** Of all it has to show; empty when there is nothing. */
    GMP::EnvelopeC GetExtent();

    /** Null while it is in no map. */
    MapViewC* GetMapView() const { return m_poMapView; }
    /** That of the map; null without one. */
    GMP::SpatialReferencePtrT GetSpatialReference() const;

    /** For taps, like the other two. */
    void SetSelectable(bool selectable) { m_bSelectable = selectable; }
    bool GetSelectable() const { return m_bSelectable; }
    UTL_FIELD(bool, SelectableLines, true)
    UTL_FIELD(bool, SelectableAreas, true)

    void SetVisible(bool visible) { m_bVisible = visible; }
    bool IsVisible() const { return m_bVisible; }
    /** Fitting the map passes it over. */
    void IgnoreExtent(bool ignore) { m_bExtentIgnored = ignore; }
    bool IsExtentIgnored() const { return m_bExtentIgnored; }

    // Entries of the palette: first for what is plain, second for what is selected or, with texts, lies
    // below.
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

    /** Above the others. Fails without a layer and for one that a map has already. */
    GMP::ResultT AddLayer(const LayerPtrT& layer);
    unsigned long GetLayerCount() const { return m_vLayers.size(); }
    LayerPtrT GetLayer(unsigned long index) const;

    ScreenDisplayC* GetScreenDisplay() { return &m_oDisplay; }
    const GMP::SpatialReferencePtrT& GetSpatialReference() const { return view().GetSpatialReference(); }
    void SetSpatialReference(const GMP::SpatialReferencePtrT& reference)
    {
        view().SetSpatialReference(reference);
    }
    /** The same part of the earth stays in sight, at the same scale; fails when nothing connects the two. */
    GMP::ResultT ChangeVisibleExtentSpatialReference(const GMP::SpatialReferencePtrT& reference);

    GMP::EnvelopeC GetFilterExtent() const { return view().GetFilterExtent(); }
    /** Shows all of it; fails for an extent that is empty or cannot be projected. */
    GMP::ResultT SetFilterExtent(const GMP::EnvelopeC& extent, bool redraw = true);
    GMP::ResultT Center(const GMP::Point3DC& point);
    /** Centres on it, unless it is in sight. */
    void BringIntoSight(GMP::Point3DC point);
    /** All that the layers have; nothing happens when that is nothing. */
    void Fit();
    /** An extent in coordinates of the map, with room around it for symbols and texts. */
    void Fit(const GMP::EnvelopeC& extent) { fitOwn(toOwn(extent)); }
    /** By pixels. */
    void Move(double x, double y);
    void Zoom(double factor);

    /** Draws everything when the running handler has returned, once however often it was asked for. */
    void Draw();
    void DrawNow();
    /** Draws what lives and follows it when it leaves the frame. */
    void RedrawChanges();

    /** Metres, in every reference. */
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
    /** Of an extent that is about to be shown. */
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
