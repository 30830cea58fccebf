#pragma once

#include "Jobs/FWK_FilterSettings.h"
#include "Points/FWK_JobListIterator.h"

#include <optional>

namespace FWK {

/** The points of a job, by the filter that the job keeps and that of the caller. Deleted points are not
 * listed. */
class PointListIteratorC : public JobListIteratorC<ODM::DbTechnicalPointC> {
public:
    /** Without a database the list shows the measurement job. A fast list does not know whether it stands on
     * its first or last entry. */
    explicit PointListIteratorC(ODM::DbDatabaseC* database = nullptr,
                                const DMPointFilterSettingC* setting = nullptr, bool fast = false);
    PointListIteratorC(const PointListIteratorC& other);
    GUI::ListIteratorC* Clone() override { return new PointListIteratorC(*this); }

    /** Selects anew; null changes nothing. */
    void SetFilterSettingsOfCallingAppl(const DMPointFilterSettingC* setting);
    /** Null when there is none. */
    const DMPointFilterSettingC* GetFilterSettingsOfCallingAppl() const
    {
        return m_oCaller ? &*m_oCaller : nullptr;
    }
    /** Of each point id only the point that stands for it is listed. */
    bool IsMainFilterSet() const { return m_bMainPoints; }

    /** Null when the list stands on none. */
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const { return GetCurrentRef(); }
    ODM::DbTechnicalPointC* GetCurrentPoint() const { return GetCurrentRef().Ptr(); }
    /** How many points are listed: 0, 1, or 2 for more. */
    short GetRectFilterSize() const { return CountUpToTwo(); }

    unsigned long SizeOfExtent() const override;
    /** Deletes the current point with all that belongs to it, and without a question. */
    bool Delete() override;

    /** What a selection of points is made with. */
    struct SelectionT {
        ODM::DbTechnicalPointFilterListC filters;
        ODM::DbTechnicalPointSortCriterionC order;
        bool mainPoints = false;
    };
    /** Whether the filter that a job keeps may leave points out. */
    static bool HidesPoints(const DMPointFilterAccessorC& stored);
    /** `stored` is the filter that the job keeps; null reads it from the job. `caller` may be null. */
    static SelectionT CreateFilterList(const ODM::DbDatabaseC* job, const DMPointFilterSettingC* stored,
                                       const DMPointFilterSettingC* caller);

private:
    void Select(ODM::DbTechnicalPointIteratorC& iterator) override;

    std::optional<DMPointFilterSettingC> m_oCaller;
    bool m_bMainPoints = false;
};

}  // namespace FWK
