#pragma once

#include "DataManagement/FWK_DataManagement.h"
#include "Map/FWK_FeatureLayer.h"
#include "Map/FWK_GraphicsLayer.h"
#include "Map/FWK_StaticGraphicsLayer.h"
#include "Map/FWK_SurveyPointLayer.h"
#include "Map/FWK_TrackLayer.h"

#include "GUI_Icon.h"
#include "GUI_MapDialog.h"
#include "GUI_Reading.h"

/**
 * How a map works: MapDialogC is the page. It turns keys and taps into moving, zooming and selecting, and its
 * view draws the layers: points (SurveyPointLayerC), lines and areas (FeatureLayerC), what applications draw
 * (GraphicsLayerC), what moves (TrackLayerC), and what stays in its place, such as the scale bar
 * (StaticGraphicsLayerC).
 *
 * MapControllerC makes the layers, serves the function keys, and finds the objects that a tap selects. Both
 * work on a MapModelC. The settings of all maps are in MapConfigC.
 */
namespace FWK {

class MapControllerC;

/** What the controller and the page of a map share. */
class MapModelC : public GUI::MapModelC {
public:
    /** The job whose objects can be selected; null without one. */
    ODM::DbDatabaseC* GetDatabase() const { return m_oJob.GetDatabase(); }
    bool SetDatabase(ODM::DbDatabaseC* database) { return m_oJob.AttachDatabase(database); }

    // Null until the map has such a layer.
    template <class Layer>
    using LayerRefT = GMP::RefCountPtrC<Layer>;
    UTL_FIELD(LayerRefT<SurveyPointLayerC>, SurveyPointLayer, {})
    UTL_FIELD(LayerRefT<FeatureLayerC>, FeatureLayer, {})
    UTL_FIELD(LayerRefT<GraphicsLayerC>, GraphicsLayer, {})
    UTL_FIELD(LayerRefT<StaticGraphicsLayerC>, StaticGraphicsLayer, {})
    UTL_FIELD(LayerRefT<TrackLayerC>, TrackLayer, {})

    /** Whether the page offers the icon with which the user picks a position. */
    UTL_FIELD(bool, ShowStationIcon, false)
    /** The position that was picked last. */
    SDI::PositionC& GetPosition() { return m_oPosition; }

private:
    JobHelperC m_oJob;
    SDI::PositionC m_oPosition;
};

/** The page of a map: the user moves it with a finger, selects with a tap, and zooms to a window with two
 * taps after one on the window icon. The part of the map that was seen last is kept in the job. */
class MapDialogC : public GUI::MapDialogC {
public:
    explicit MapDialogC(MapModelC* model);

    MapModelC* GetModel() const { return static_cast<MapModelC*>(ModelHandlerC::GetModel()); }
    SurveyPointLayerC* GetSurveyPointLayer() const { return GetModel()->GetSurveyPointLayer().get(); }
    FeatureLayerC* GetFeatureLayer() const { return GetModel()->GetFeatureLayer().get(); }
    GraphicsLayerC* GetGraphicsLayer() const { return GetModel()->GetGraphicsLayer().get(); }
    StaticGraphicsLayerC* GetStaticGraphicsLayer() const
    {
        return GetModel()->GetStaticGraphicsLayer().get();
    }
    TrackLayerC* GetTrackLayer() const { return GetModel()->GetTrackLayer().get(); }
    /** Shows another job, in the layers too. */
    void SetDatabase(ODM::DbDatabaseC* database);

    enum IconNumber { eArrow = 0, eWindow = 1, eStation = 2 };
    enum IconState { IS_Normal = 0, IS_Active = 1, IS_Off = 2 };
    // What a tap on the icon does, in place of its own command. The dialog owns the command.
    void ConfigTouchIcon1(std::unique_ptr<UTL::CommandI> command)
    {
        m_aupCommands[eArrow] = std::move(command);
    }
    void ConfigTouchIcon2(std::unique_ptr<UTL::CommandI> command)
    {
        m_aupCommands[eWindow] = std::move(command);
    }
    void ConfigTouchIcon3(std::unique_ptr<UTL::CommandI> command)
    {
        m_aupCommands[eStation] = std::move(command);
    }
    void ShowTouchIconStation(bool show) { GetModel()->SetShowStationIcon(show); }
    void SetIconState(IconNumber icon, IconState state);
    bool CheckTouchIconClicked(GUI::PointT point);

    /**
     * Store the part of the map that is seen in the job, and show the part that is stored there. For a job
     * without one, the map begins with the surveyed points; without these, with the place of the user, or
     * with all there is.
     */
    void SetInitialRect();
    void GetInitialRect();
    /** Shows the part that is stored in the job, once each time the page opens or gets another job. */
    void BeginWithInitialRect();
    /** Changes to another coordinate system. The part that is seen stays in sight when there is a way from
     * one system to the other. */
    void ChangeReference(const GMP::SpatialReferencePtrT& reference);

    /** A mark behind a title while the job hides objects; else empty. */
    StringC GetAddFilterText() const;

    /** Notified on the subject of the page: the user selects what lies at the focus position. Data: 1 for a
     * tap, 0 for the cross. */
    static constexpr unsigned short NC_SELECT = 0;

    void OnDialogActivated() override;
    void OnPreShow() override;
    void OnHide() override;
    void OnMouseClick(bool left, bool pressed, GUI::PointT point) override;
    void OnEnterKeyPressed() override;

private:
    void showIcons();
    void addIcon(IconNumber number, short y);
    void drag(GUI::PointT from, GUI::PointT to);
    void tap(GUI::PointT point);
    bool isWGS84();
    bool showsPoints();
    void showFirst();

    std::array<GUI::IconC*, 3> m_apoIcons{};
    std::array<std::unique_ptr<UTL::CommandI>, 3> m_aupCommands;
    std::optional<GUI::PointT> m_oPressed;
    bool m_bExtentWanted = false;
    /** The map has already shown a part of this job. */
    bool m_bHasExtent = false;
};

/** What the function keys of a map call. */
class MapFunctionKeyC : public GUI::FunctionKeyI {
public:
    void SetOwner(MapControllerC* owner) { m_poOwner = owner; }

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnF5Pressed() override;
    void OnF6Pressed() override;
    void OnSHF1Pressed() override;
    void OnSHF2Pressed() override;
    void OnSHF3Pressed() override;
    void OnSHF4Pressed() override;
    void OnSHF5Pressed() override;
    void OnSHF6Pressed() override;

private:
    MapControllerC* m_poOwner = nullptr;
};

/**
 * Leads a map: its layers, keys and settings, and what a tap selects. Base of the pages that show a map.
 *
 * With a dialog id, the controller makes the page itself. Otherwise a screen, such as that of a survey, makes
 * a MapDialogC on GetMapModel and hands it over with SetMapDialog.
 */
class MapControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    /** Bits. */
    enum LayersT : unsigned short {
        ML_Points = 1,
        ML_Features = 2,
        ML_Graphics = 4,
        ML_Tracks = 8,
        ML_Static = 16,
        ML_All = 65535
    };
    enum ControllerIdT : long {
        eMapViewConfigController = 100,
        eEditController = 101,
        eMultiSelectController = 102,
        eFilterController = 103
    };
    /** Sent on the subject of the map page beside its own. Data of the selections: 2 when the object was
     * chosen in a list, else 0; of the position: the SDI::PositionC. */
    enum NotificationT : unsigned short {
        NC_POINT_SELECTED = 1,
        NC_PERFORMANCE_TEST = 2,
        NC_POSITION_PICKED = 3,
        NC_LINE_SELECTED = 4,
        NC_AREA_SELECTED = 5
    };

    /** Without a job, the map shows the measurement job. */
    explicit MapControllerC(long dialogId = -1, ODM::DbDatabaseC* database = nullptr,
                            GUI::ControllerC* multiSelect = nullptr, unsigned short layers = ML_All);
    ~MapControllerC() override;

    MapModelC* GetMapModel() const { return static_cast<MapModelC*>(m_oMapModel.GetModel()); }
    /** Null while there is no page. */
    MapDialogC* GetMapDialog() const { return m_poMapDialog; }
    void SetMapDialog(MapDialogC* dialog);
    /** Makes the layers of the map; SetMapDialog calls it. */
    virtual void InitController();

    /** A selectable layer of points becomes the one that taps work on. */
    GMP::ResultT AddLayer(GUI::LayerC* layer);

    // These need a page
    void SetMapFunctionKey(FncKeys key, FKDef definition);
    void SetMapFunctionKey(FncKeys key, unsigned short token, bool active = true)
    {
        SetMapFunctionKey(key, FKDef(token, nullptr, active));
    }
    void ActivateMapFunctionKeys() { m_poMapDialog->ActivateFunctionKeys(); }
    void DeactivateMapFunctionKeys() { m_poMapDialog->DeactivateFunctionKeys(); }
    void HideMapFunctionKeys(FncKeys key) { m_poMapDialog->HideFunctionKey(key); }
    OBS::SubjectC* GetDlgSubject() const { return m_poMapDialog ? m_poMapDialog->GetSubject() : nullptr; }

    // Null when the map has no such layer
    SelectionPTR GetSelection() const;
    SelectionLinePTR GetLineSelection() const;
    SelectionAreaPTR GetAreaSelection() const;

    /** Whether the point has a place on a map. A point without one is replaced by the first point of the list
     * that has a place; false when there is none. */
    static bool CheckNumOfDim(ODM::DbTechnicalPointRefC& point, PointListIteratorC* list);

    void ReloadFilterSetting();
    void Center(const GMP::Point3DC& point);
    /** An empty extent changes nothing. */
    void Fit(const GMP::EnvelopeC& extent, bool redraw);
    void DrawSelected();
    void SetFocusMode(bool focus) { GetMapModel()->SetFocusMode(focus); }
    /** Shows or removes the cross. */
    void HandleFocusTool();

    // The map as a section, seen from the side. Without a page these do nothing.
    bool SetTrafo(const GMP::TransformationC& view);
    bool GetTrafo(GMP::TransformationC& view) const;
    void UseTrafo(bool use);
    bool IsTrafoUsed() const;
    void SetSliceWidth(double width);
    double GetSliceWidth() const;

    // Change the settings in force without storing them.
    static bool SetConfigManuallyToLocalGrid();
    static bool SetConfigManuallyToWGS84();

    virtual void OnMapF1Pressed() {}
    virtual void OnMapF2Pressed() { HandleFocusTool(); }
    virtual void OnMapF3Pressed() {}
    virtual void OnMapF4Pressed() {}
    virtual void OnMapF5Pressed() {}
    virtual void OnMapF6Pressed() {}
    virtual void OnMapSHF1Pressed() {}
    /** The settings of the map. */
    virtual void OnMapSHF2Pressed();
    virtual void OnMapSHF3Pressed() {}
    /** Centres on the selected point. */
    virtual void OnMapSHF4Pressed();
    /** Lets the paths of moving objects begin anew. */
    virtual void OnMapSHF5Pressed();
    virtual void OnMapSHF6Pressed() {}

    /** Called with what the subject of the map page notifies. */
    virtual void OnEventArrived(unsigned short code, unsigned long data);
    /** Opens the selected lines and areas that are closed, and closes those that are open. None is selected
     * afterwards. */
    virtual void OpenCloseAllSelectedLinesAreas();

    void OnActiveControllerClosed(long id, long code) override;
    /** While there is a cross or an unfinished window, that goes and the page stays. */
    bool ConfirmClose(bool ask) override;
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }

protected:
    /** By MapConfigC::Layers; null when the map has no such layer. */
    std::array<SelectionC*, 3> GetSelections() const;
    void OnDatumViewChanged();

private:
    GUI::DisplayTransformationC* view() const;
    void takeDatumView();
    void OnSystemInfo(unsigned short code, unsigned long data);
    void OnConfigChanged(unsigned short record, unsigned long);
    void selectObject(bool byTap);
    void choose(const std::vector<unsigned long>& points, const std::vector<unsigned long>& lines,
                const std::vector<unsigned long>& areas);
    void takeChoice();
    void takeSettings();
    bool keepPointSelected(const DMPointFilterSettingC* filter);
    void selectOnly(int layer, const ODM::DbRefAnyC& object);
    void select(SelectionC* selection, const ODM::DbRefAnyC& object, unsigned short code, unsigned long data);
    void pick(const SDI::PositionC* position);
    void openClose(const ODM::DbFeatureRefC& feature, bool area) const;

    GUI::ModelHandlerC m_oMapModel;
    MapDialogC* m_poMapDialog = nullptr;
    unsigned short m_unLayers;
    bool m_bOwnMultiSelect;
    long long m_llTapped = -GUI::TIME_TO_READ;
    MapConfigC::CenterToT m_eCentreTo = MapConfigC::CT_Rover;
    MapFunctionKeyC m_oKeys;
    OBS::ObserverC m_oDialogObserver{this, &MapControllerC::OnEventArrived};
    OBS::ObserverC m_oSystemObserver{this, &MapControllerC::OnSystemInfo};
    OBS::ObserverC m_oConfigObserver{this, &MapControllerC::OnConfigChanged};
};

}  // namespace FWK
