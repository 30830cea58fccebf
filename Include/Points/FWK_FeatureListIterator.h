#pragma once

#include "Jobs/FWK_FilterSettings.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Points/FWK_JobListIterator.h"

#include <optional>

namespace FWK {

/** The lines, or the areas, of a job, by the filter that the job keeps and that of the caller. */
class FeatureListIteratorC : public JobListIteratorC<ODM::DbFeatureC> {
public:
    DMFeatureTypeT GetFeatureType() const { return m_eType; }

    /** Counts from the next Refresh on. */
    void SetFilterSetting(const DMFeatureFilterSettingC& setting) { m_oCaller = setting; }
    /** Null when there is none. */
    const DMFeatureFilterSettingC* GetFilterSetting() const { return m_oCaller ? &*m_oCaller : nullptr; }

    /** Null when the list stands on none. */
    ODM::DbFeatureRefC GetCurrentFeatureRef() const { return GetCurrentRef(); }
    ODM::DbFeatureC* GetCurrentFeature() const { return GetCurrentRef().Ptr(); }

    /** How many lines or areas are listed: 0, 1, or 2 for more. `single` is the only one, else null. */
    short GetRectFilterSize(ODM::DbFeatureRefC& single) const;

    /** Passes all lines, or all areas. */
    static ODM::DbFeatureFilterListC CreateFilterList(DMFeatureTypeT type);

    unsigned long SizeOfExtent() const override;
    /** Deletes the current line or area with its code, and without a question. */
    bool Delete() override;

protected:
    /** Without a database the list shows the measurement job. A fast list does not know whether it stands on
     * its first or last entry. */
    FeatureListIteratorC(DMFeatureTypeT type, ODM::DbDatabaseC* database,
                         const DMFeatureFilterSettingC* setting, bool fast);
    FeatureListIteratorC(const FeatureListIteratorC& other);

private:
    void Select(ODM::DbFeatureIteratorC& iterator) override;

    DMFeatureTypeT m_eType;
    std::optional<DMFeatureFilterSettingC> m_oCaller;
};

class LineListIteratorC : public FeatureListIteratorC {
public:
    explicit LineListIteratorC(ODM::DbDatabaseC* database = nullptr,
                               const DMLineFilterSettingC* setting = nullptr, bool fast = false)
        : FeatureListIteratorC(DMF_Lines, database, setting, fast)
    {
    }
    GUI::ListIteratorC* Clone() override { return new LineListIteratorC(*this); }
};

class AreaListIteratorC : public FeatureListIteratorC {
public:
    explicit AreaListIteratorC(ODM::DbDatabaseC* database = nullptr,
                               const DMAreaFilterSettingC* setting = nullptr, bool fast = false)
        : FeatureListIteratorC(DMF_Areas, database, setting, fast)
    {
    }
    GUI::ListIteratorC* Clone() override { return new AreaListIteratorC(*this); }
};

}  // namespace FWK
