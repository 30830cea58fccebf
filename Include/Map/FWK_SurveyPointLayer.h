#pragma once

#include "Map/FWK_JobLayer.h"
#include "Map/FWK_MapViewConfig.h"
#include "Points/FWK_PointListIterator.h"

#include "UTL_Command.h"

namespace FWK {

/** Tells the maps where the instrument stands: what command 966 makes. */
class MapCommandC : public UTL::CommandI {
public:
    long Execute() override { return 0; }
    virtual StringC GetStationID() const { return {}; }
    /** Empty when there is none. */
    virtual SDI::PositionC GetStationPosition() const { return {}; }

    /** Null while nobody knows it. */
    static std::unique_ptr<UTL::CommandI> Ask(MapCommandC*& station);
};

/** Points of a job by a filter on top of the job's own. */
class SurveyLayerC : public JobLayerC {
public:
    const DMPointFilterSettingC* GetFilterSetting() const { return m_poFilter ? m_poFilter : &m_oOwnFilter; }
    /** It stays the caller's; null: a setting of the layer that passes all points. */
    void SetFilterSetting(const DMPointFilterSettingC* setting);
    /** The job's filter may have changed. */
    void ReloadFilterSetting();

protected:
    SurveyLayerC(ODM::DbDatabaseC* database, const DMPointFilterSettingC* filter);

private:
    const DMPointFilterSettingC* m_poFilter;
    DMPointFilterSettingC m_oOwnFilter;
};

/** The points with their symbols and texts, the selected ones marked, and the station. */
class SurveyPointLayerC : public SurveyLayerC {
public:
    explicit SurveyPointLayerC(ODM::DbDatabaseC* database = nullptr,
                               const DMPointFilterSettingC* filter = nullptr);

    /** Never null. */
    SelectionPTR GetSelection() const { return m_spSelection; }

    /** Where the instrument stands, instead of the point below it. */
    void ShowStationIcon(bool show) { m_bStationIcon = show, Reload(); }
    void UpdateStation();

    /** By coordinate class; false for a class without a picture of its own. */
    bool GetPointSymbolIcon(const ODM::DbTechnicalPointC* point, GUI::PointSymbolIconC& icon) const;
    /** Id, code, height and quality as the settings of the map ask for them. */
    StringC GetText(const ODM::DbTechnicalPointC* point) const;

    /** Unique ids of the points that are drawn within so many pixels of a place of the frame. */
    std::vector<unsigned long> FindNear(const GMP::Point3DC& place, double pixels);

    void ForEachPlace(const PlaceVisitorT& visit) override;
    void Draw(GUI::ScreenDisplayC& display) override;
    void DrawTexts(GUI::ScreenDisplayC& display) override;
    void OnMapActivated() override;

private:
    struct PointT {
        GMP::VertexC place;
        int bitmap;
        /** The abstract point: all points of an id change together. */
        unsigned long key;
        /** Made when it is first needed. */
        std::optional<StringC> text;
    };

    void Read(const unsigned long* key) override;
    void Forget(const unsigned long* key) override;
    unsigned long KeyOf(const ODM::DbObjectC& object) const override;
    void add(const ODM::DbTechnicalPointC& point);

    std::optional<PointT> makePoint(const ODM::DbTechnicalPointC& point) const;
    void drawPoints(GUI::ScreenDisplayC& display);
    int bitmapOf(const ODM::DbTechnicalPointC& point) const;
    bool isStation(const ODM::DbTechnicalPointC& point) const;
    /** On the map; empty while the station is not shown. */
    GMP::Point3DC stationPlace() const;
    StringC textOf(const PointT& point) const;
    std::vector<std::pair<GMP::VertexC, StringC>> selected() const;
    void forgetOldTexts();

    SelectionPTR m_spSelection{new SelectionC};
    /** In an order that has nothing to do with their places: the first ones get their texts, which so spread
     * over the map, and what is stored while it is shown comes before the others. */
    std::vector<PointT> m_vPoints;
    MVSurveyPointConfigC m_oTextsFor;

    bool m_bStationIcon = false;
    StringC m_sStationId;
    SDI::PositionC m_oStation;
};

}  // namespace FWK
