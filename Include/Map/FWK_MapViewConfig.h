#pragma once

#include "Settings/FWK_ConfigController.h"

#include "OBS_Observer.h"

#include <array>
#include <memory>

namespace FWK {

/** Which texts stand beside the things of a map. */
class MapTextsC {
public:
    /** True also for numbers that no text has. */
    bool GetTextItemVisibility(int item) const { return !has(item) || m_abVisible[size_t(item)]; }
    /** True when that changed something. */
    bool SetTextItemVisibility(int item, bool visible)
    {
        return has(item) && std::exchange(m_abVisible[size_t(item)], visible) != visible;
    }
    bool operator==(const MapTextsC&) const = default;

protected:
    using VisibleT = std::array<bool, 4>;
    explicit MapTextsC(const VisibleT& visible) : m_abVisible(visible) {}

private:
    static bool has(int item) { return item >= 0 && item < int(VisibleT().size()); }

    VisibleT m_abVisible;
};

class MVSurveyPointConfigC : public MapTextsC {
public:
    enum TextItems { ShowId = 0, ShowCode = 1, ShowHeight = 2, ShowCQ = 3 };
    MVSurveyPointConfigC() : MapTextsC({true, false, false, false}) {}
};

class MVLinesAreasConfigC : public MapTextsC {
public:
    enum TextItems { ShowLineId = 0, ShowLineCode = 1, ShowAreaId = 2, ShowAreaCode = 3 };
    MVLinesAreasConfigC() : MapTextsC({true, false, true, false}) {}
};

/**
 * What every map shows and how, as the active configuration set keeps it. A change counts from the next
 * drawing on; only Store writes it. Setters answer whether something changed.
 */
class MapConfigC : public OBS::CommandC {
public:
    enum Layers { LAYER_Points = 0, LAYER_Lines = 1, LAYER_Areas = 2 };
    enum ConfigItems { CI_Path = 0, CI_StatusIcons = 2, CI_TouchIcons = 3 };
    enum DatumView { DV_LocalGrid = 0, DV_WGS84 = 1 };
    enum ShowPtInfo { SPI_Limited = 0, SPI_All = 1 };
    /** What the box with the current position tells; the attributes lie between code and quality. */
    enum CurrPosInfoT { CPI_None = 0, CPI_PointId = 1, CPI_Code = 2, CPI_Attribute1 = 3, CPI_Quality = 8 };
    enum CenterToT { CT_Rover = 0, CT_Station = 1 };

    /** Follows the active configuration set. */
    static MapConfigC* Instance();
    static void Cleanup();

    void SetDefault() { m_oValues = {}; }
    /** The defaults when the set has no record. */
    bool Load();
    bool Store() const;

    bool GetLayerVisibility(int layer) const;
    bool SetLayerVisibility(int layer, bool visible);
    bool GetConfigItemVisibility(int item) const;
    bool SetConfigItemVisibility(int item, bool visible);
    MVSurveyPointConfigC& GetSurveyPointConfig() { return m_oValues.pointTexts; }
    MVLinesAreasConfigC& GetLinesAreasConfig() { return m_oValues.featureTexts; }

    DatumView GetDatumView() const { return m_oValues.datumView; }
    bool SetDatumView(DatumView view) { return Set(m_oValues.datumView, view); }
    ShowPtInfo GetShowPtInfo() const { return m_oValues.pointInfo; }
    bool SetShowPtInfo(ShowPtInfo info) { return Set(m_oValues.pointInfo, info); }
    bool IsMapRotated180Deg() const { return m_oValues.rotated; }
    bool SetRotateMap180Deg(bool rotate) { return Set(m_oValues.rotated, rotate); }
    CurrPosInfoT GetCurrPosInfo() const { return m_oValues.positionInfo; }
    bool SetCurrPosInfo(CurrPosInfoT info) { return Set(m_oValues.positionInfo, info); }
    CenterToT GetCenterTo() const { return m_oValues.centreTo; }
    bool SetCenterTo(CenterToT centreTo) { return Set(m_oValues.centreTo, centreTo); }

private:
    struct ValuesT {
        MVSurveyPointConfigC pointTexts;
        MVLinesAreasConfigC featureTexts;
        std::array<bool, 3> layers{true, true, true};
        bool path = false;
        bool touchIcons = false;
        DatumView datumView = DV_LocalGrid;
        ShowPtInfo pointInfo = SPI_Limited;
        bool rotated = false;
        CurrPosInfoT positionInfo = CPI_None;
        CenterToT centreTo = CT_Rover;
    };

    template <class Value>
    static bool Set(Value& field, Value value)
    {
        return std::exchange(field, value) != value;
    }
    void OnConfigSetChanged(unsigned short record, unsigned long item);

    ValuesT m_oValues;
    OBS::ObserverC m_oObserver{this, &MapConfigC::OnConfigSetChanged};
};

/** The settings of maps as the pages edit them. */
class MVConfigModelC : public ConfigModelC {
public:
    bool LoadConfigData() { return MapConfigC::Instance()->Load(); }
    /** False when the settings could not be stored: maps then go on with those of the configuration set. */
    bool StoreConfigData();
};

/** The pages behind the key of a map for its settings. */
class MVConfigControllerC : public ConfigModelPageC<MVConfigModelC> {
public:
    MVConfigControllerC();
    /** Shows what the symbols of the points mean. */
    void OnF3Pressed() override;
};

}  // namespace FWK
