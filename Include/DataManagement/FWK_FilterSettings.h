#pragma once

#include "DataManagement/FWK_DMSettings.h"

#include "GUI_SubSystem.h"
#include "ODM/Points.h"
#include "SDI_Position.h"

#include <vector>

namespace FWK {

class DMAreaFilterAccessorC;
class DMLineFilterAccessorC;
class DMPointFilterAccessorC;

/** Which objects of a job a list shows, and in which order. */
class FilterSettingC {
public:
    virtual ~FilterSettingC() = default;
};

class DMPointFilterSettingC : public FilterSettingC {
public:
    /** Bits of the coordinate classes, as DBCommonFunctionsC gives them. */
    static constexpr unsigned long ALL_CLASSES = 255;

    /** Back to the first values, except rectangle, mode and references. */
    void Init();
    /** Takes over what the job keeps; rectangle and mode begin anew, the references stay. */
    DMPointFilterSettingC& operator=(const DMPointFilterAccessorC& stored);

    UTL_FIELD(DMSettingsC::PointFilterT, PointFilter, DMSettingsC::PF_None)
    UTL_FIELD(DMSettingsC::PointSortOrderT, SortOrder, DMSettingsC::PSO_Any)
    UTL_FIELD(StringC, PointIdRangeStart, {})
    UTL_FIELD(StringC, PointIdRangeEnd, {})
    UTL_FIELD(StringC, PointIdWildcard, {})
    /** Days. */
    UTL_FIELD(double, StartDate, 0)
    UTL_FIELD(double, EndDate, 0)
    UTL_FIELD(unsigned long, CoordinateClass, ALL_CLASSES)
    /** With the filter for classes: main points only. */
    UTL_FIELD(bool, MainFilter, true)
    UTL_FIELD(DMSettingsC::InstrumentClassT, InstrClass, DMSettingsC::IC_All)
    UTL_FIELD(DMSettingsC::CoordinateT, CoordinateType,
              GUI::SubSystemC::GetPlatform() == GUI::SP_GPS ? DMSettingsC::CT_WGS84 : DMSettingsC::CT_Local)
    /** Centre of the radius. */
    UTL_FIELD(ODM::DbTechnicalPointRefC, PointIdRadius, {})
    UTL_FIELD(double, Radius, 0)
    UTL_FIELD(DMSettingsC::StakeOutFilterT, StakeOutFilter, DMSettingsC::SOF_All)
    UTL_FIELD(StringC, IndivLine, {})
    UTL_FIELD(StringC, IndivArea, {})
    /** Leaves out points without coordinates. */
    UTL_FIELD(bool, NoNonePoints, false)

    UTL_FIELD(SDI::RectangleC, FocusSelectRectangle, {})
    UTL_FIELD(DMSettingsC::FunctionalityModeT, FunctionalityMode, DMSettingsC::FM_None)

    /** Unique ids; empty: every object. */
    const std::vector<unsigned long>& GetReferencesToShow() const { return m_vReferences; }
    /** What follows the first id that occurs again is left out: the way round an area ends there. */
    void SetReferencesToShow(std::vector<unsigned long> ids);

private:
    std::vector<unsigned long> m_vReferences;
};

class DMFeatureFilterSettingC : public FilterSettingC {
public:
    enum KindT : unsigned long { KIND_LINES = 125, KIND_AREAS = 128 };

    KindT GetKind() const { return m_eKind; }
    void Init();

    UTL_FIELD(DMSettingsC::FeatureFilterT, Filter, DMSettingsC::FF_None)
    UTL_FIELD(DMSettingsC::FeatureSortOrderT, SortOrder, DMSettingsC::FSO_Any)
    UTL_FIELD(SDI::RectangleC, FocusSelectRectangle, {})
    UTL_FIELD(DMSettingsC::FunctionalityModeT, FunctionalityMode, DMSettingsC::FM_None)
    /** Unique ids; empty: every object. */
    UTL_FIELD(std::vector<unsigned long>, ReferencesToShow, {})

protected:
    explicit DMFeatureFilterSettingC(KindT kind) : m_eKind(kind) {}

    template <class Accessor>
    void take(const Accessor& stored)
    {
        SetFilter(stored.GetFilter());
        SetSortOrder(stored.GetSortOrder());
        SetFocusSelectRectangle({});
        SetFunctionalityMode(DMSettingsC::FM_None);
    }

private:
    KindT m_eKind;
};

class DMLineFilterSettingC : public DMFeatureFilterSettingC {
public:
    DMLineFilterSettingC() : DMFeatureFilterSettingC(KIND_LINES) {}
    DMLineFilterSettingC& operator=(const DMLineFilterAccessorC& stored);
};

class DMAreaFilterSettingC : public DMFeatureFilterSettingC {
public:
    DMAreaFilterSettingC() : DMFeatureFilterSettingC(KIND_AREAS) {}
    DMAreaFilterSettingC& operator=(const DMAreaFilterAccessorC& stored);
};

/** The settings with which new jobs begin, as the system archive keeps them. */
class DMFilterConfigSetC {
public:
    void Init();
    /** As Init when there is no record. */
    void LoadConfig();
    void SaveConfig() const;

    DMPointFilterSettingC& GetPointFilterSettings() { return m_oPoints; }
    DMLineFilterSettingC& GetLineFilterSettings() { return m_oLines; }
    DMAreaFilterSettingC& GetAreaFilterSettings() { return m_oAreas; }
    void SetPointFilterSettings(const DMPointFilterSettingC& setting) { m_oPoints = setting; }
    void SetLineFilterSettings(const DMLineFilterSettingC& setting) { m_oLines = setting; }
    void SetAreaFilterSettings(const DMAreaFilterSettingC& setting) { m_oAreas = setting; }

private:
    DMPointFilterSettingC m_oPoints;
    DMLineFilterSettingC m_oLines;
    DMAreaFilterSettingC m_oAreas;
};

}  // namespace FWK
