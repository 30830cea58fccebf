#pragma once

#include "GUI_Dialog.h"
#include "GUI_MapView.h"
#include "GUI_Model.h"
#include "OBS_Observer.h"

namespace GUI {

/** What a map page works on. */
class MapModelC : public ModelC {
public:
    /** A cross on the map shows what ENTER selects; the arrow keys move it instead of the map. */
    UTL_FIELD(bool, FocusMode, false)
    /** Where the user points, in coordinates of the frame. */
    UTL_FIELD(GMP::Point3DC, FocusPos, {})
};

/** A page with a map. Arrow keys move it, the page keys zoom, and signs on it zoom and show all. */
class MapDialogC : public GeneralDialogC, public ModelHandlerC {
public:
    explicit MapDialogC(MapModelC* model = nullptr);

    MapViewC* GetMapView() { return &m_oView; }
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    /** Shows all that the layers have. */
    virtual void Fit();
    void Center(const GMP::Point3DC& point, bool redraw = true);
    /** Moves the view by so many thirds of the frame to the right and down. */
    void Move(int right, int down);
    /** Shows what lies between two corners in coordinates of the frame. */
    void Windowing(const PointT& from, const PointT& to);

    /** Draws the map at once, without waiting for the end of the running handler. */
    void Draw() { m_oView.DrawNow(); }
    void RedrawChanges() { m_oView.RedrawChanges(); }
    void SetSuppressRedraw(bool suppress) { m_oView.SetSuppressRedraw(suppress); }

    virtual void OnEnterKeyPressed() {}

    void OnPreShow() override;
    void OnShow() override;
    void OnHide() override;

    void arrange(const RectT& room) override;
    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;

protected:
    MapModelC* GetMapModel() const { return dynamic_cast<MapModelC*>(GetModel()); }
    /** Where the map lies: between title or tabs and keys. */
    RectT frame() const;

private:
    void moveFocusPos(int right, int down);

    MapViewC m_oView;
    OBS::SubjectC m_oSubject;
};

using MapDialogBaseC = MapDialogC;

}  // namespace GUI
