#pragma once

#include "Map/FWK_JobLayer.h"
#include "Map/FWK_MapViewConfig.h"
#include "Points/FWK_FeatureListIterator.h"

#include <unordered_map>

namespace FWK {

/** The lines and areas of a job with their texts; the selected ones are wider. */
class FeatureLayerC : public JobLayerC {
public:
    FeatureLayerC() : JobLayerC(ODM::DCI_Feature) {}

    const DMLineFilterSettingC* GetLineFilterSetting() const
    {
        return m_poLineFilter ? m_poLineFilter : &m_oLineFilter;
    }
    const DMAreaFilterSettingC* GetAreaFilterSetting() const
    {
        return m_poAreaFilter ? m_poAreaFilter : &m_oAreaFilter;
    }
    // The settings still belong to the caller. Null stands for a setting that passes all.
    void SetLineFilterSetting(const DMLineFilterSettingC* setting) { m_poLineFilter = setting, Reload(); }
    void SetAreaFilterSetting(const DMAreaFilterSettingC* setting) { m_poAreaFilter = setting, Reload(); }
    // To call when the job's filter may have changed.
    void ReloadLineFilterSetting() { Reload(); }
    void ReloadAreaFilterSetting() { Reload(); }

    /** Never null. */
    SelectionLinePTR GetLineSelection() const { return m_spLines; }
    SelectionAreaPTR GetAreaSelection() const { return m_spAreas; }

    /** Unique ids of the lines, or areas, with a side within so many pixels of a place of the frame. */
    std::vector<unsigned long> FindNear(const GMP::Point3DC& place, double pixels, bool areas);

    void ForEachPlace(const PlaceVisitorT& visit) override;
    void Draw(GUI::ScreenDisplayC& display) override;
    void DrawTexts(GUI::ScreenDisplayC& display) override;
    void OnMapActivated() override;

private:
    struct FeatureT {
        unsigned long id;
        bool area;
        GMP::PathT path;
        /** Heights of the places of the path. */
        std::vector<std::vector<double>> heights;
        GUI::LineSymbolC symbol;
        /** In the middle of the first side. */
        GMP::VertexC textPlace;
        StringC name;
    };

    void Read(const unsigned long* key) override;
    void Forget(const unsigned long* key) override;
    std::string GetSelectionName() const override;
    template <class List, class Setting>
    void readList(const Setting& setting, const unsigned long* key);
    void add(const ODM::DbFeatureC& feature, bool area);

    /** In the pixels of the frame. */
    GMP::PathT pathInFrame(const FeatureT& feature, const GUI::DisplayTransformationC& view) const;
    bool isShown(const FeatureT& feature) const;
    bool isSelected(const FeatureT& feature) const;
    const StringC& codeOf(const FeatureT& feature);
    StringC textOf(const FeatureT& feature);

    const DMLineFilterSettingC* m_poLineFilter = nullptr;
    const DMAreaFilterSettingC* m_poAreaFilter = nullptr;
    DMLineFilterSettingC m_oLineFilter;
    DMAreaFilterSettingC m_oAreaFilter;
    SelectionLinePTR m_spLines{new SelectionLineC};
    SelectionAreaPTR m_spAreas{new SelectionAreaC};
    std::vector<FeatureT> m_vFeatures;
    /** Codes of the lines and areas, by their unique ids; read when first needed. */
    std::unordered_map<unsigned long, StringC> m_mCodes;
};

}  // namespace FWK
