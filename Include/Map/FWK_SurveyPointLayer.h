#pragma once

#include "Map/FWK_JobLayer.h"
#include "Map/FWK_MapViewConfig.h"
#include "Points/FWK_PointListIterator.h"

#include "ODM/PointPlaces.h"
#include "UTL_Command.h"

#include <unordered_map>

namespace FWK {

/** Tells the maps where the instrument stands. Programs that know it register such a command as
 * CMD_ASK_STATION. */
class MapCommandC : public UTL::CommandI {
public:
    long Execute() override { return 0; }
    virtual StringC GetStationID() const { return {}; }
    /** Empty when there is none. */
    virtual SDI::PositionC GetStationPosition() const { return {}; }

    /** The command that knows the station, to which station then points. Null while no program knows where
     * the instrument stands. */
    static std::unique_ptr<UTL::CommandI> Ask(MapCommandC*& station);
};

/** Points of a job by a filter on top of the job's own. */
class SurveyLayerC : public JobLayerC {
public:
    const DMPointFilterSettingC* GetFilterSetting() const { return m_poFilter ? m_poFilter : &m_oOwnFilter; }
    /** The setting still belongs to the caller. Null stands for one that passes all points. */
    void SetFilterSetting(const DMPointFilterSettingC* setting);
    /** To call when the job's filter may have changed. */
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

    /** Shows an icon where the instrument stands. The symbol of a reference station there is left out. */
    void ShowStationIcon(bool show) { m_bStationIcon = show, Reload(); }
    void UpdateStation();
    /** The place of the station on the map; empty while the station is not shown. */
    GMP::Point3DC GetStationPlace() const;

    /** Gives the icon the picture for the point's coordinate class; false for a class without one of its
     * own. */
    bool GetPointSymbolIcon(const ODM::DbTechnicalPointC* point, GUI::PointSymbolIconC& icon) const;
    /** Id, code, height and quality as the settings of the map ask for them. */
    StringC GetText(const ODM::DbTechnicalPointC* point) const;

    /** The part of the map with all measured points, and with the other points that lie no farther than this
     * around them. Empty without a measured point. */
    GMP::EnvelopeC GetSurveyedExtent(double around);

    /** Unique ids of the points that are drawn within so many pixels of a place of the frame. */
    std::vector<unsigned long> FindNear(const GMP::Point3DC& place, double pixels);

    void ForEachPlace(const PlaceVisitorT& visit) override;
    void Draw(GUI::ScreenDisplayC& display) override;
    void DrawTexts(GUI::ScreenDisplayC& display) override;
    void OnMapActivated() override;

private:
    /** Small: there may be a million of them. */
    struct PointT {
        double x, y;
        /** Height, or 0 for none; only needed in a section. */
        float z;
        unsigned id;
        /** The abstract point: all points of an id change together. */
        unsigned key;
        unsigned char coordinateClass;
        bool hasHeight;
    };
    /** The topmost point of a few pixels. */
    struct SeenT {
        short x, y;
        unsigned index;
    };

    void Read(const unsigned long* key) override;
    void Forget(const unsigned long* key) override;
    std::string GetSelectionName() const override;
    unsigned long KeyOf(const ODM::DbObjectC& object) const override;

    std::optional<PointT> makePoint(const ODM::PointPlaceC& point) const;
    bool isSection() const;
    void look(const GUI::DisplayTransformationC& view);
    void drawPoints(GUI::ScreenDisplayC& display);
    int bitmapOf(int coordinateClass, bool hasHeight) const;
    /** The abstract point below the station's icon; 0 for none. */
    unsigned long stationKey() const;
    const StringC& textOf(const PointT& point);
    std::vector<std::pair<GMP::VertexC, StringC>> selected() const;
    void forgetOldTexts();

    SelectionPTR m_spSelection{new SelectionC};
    /**
     * In an order that has nothing to do with where the points lie. The last points get their texts first,
     * which so are spread over the map. Points stored while the map is shown come last, and get theirs before
     * all others.
     */
    std::vector<PointT> m_vPoints;
    /** What the last drawing shows, in the order of the points. */
    std::vector<SeenT> m_vSeen;
    /** So many points are in sight that each is only drawn as a dot. */
    bool m_bCrowd = false;
    /** Texts by the unique ids of their points; made when first needed. */
    std::unordered_map<unsigned, StringC> m_mTexts;
    MVSurveyPointConfigC m_oTextsFor;

    bool m_bStationIcon = false;
    StringC m_sStationId;
    SDI::PositionC m_oStation;
};

}  // namespace FWK
