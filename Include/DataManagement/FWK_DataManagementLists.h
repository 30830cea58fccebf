#pragma once

#include "DataManagement/FWK_DMSettings.h"
#include "DataManagement/FWK_FeatureListIterator.h"
#include "DataManagement/FWK_PointListIterator.h"

#include "GUI_ListDyn.h"

namespace FWK {

/** The points of a job as a table. */
class PointListCtrlC : public GUI::ListDynCtrlC {
public:
    enum ColumnT { colName = 0, colCode, colQuality, colClass, colTime, colDate, colLinework };

    /** Without a list it makes one, by the settings. It begins on their point. */
    PointListCtrlC(ODM::DbDatabaseC* database, PointListIteratorC* points, const DMSettingsC& settings);

    PointListIteratorC* GetPoints() { return static_cast<PointListIteratorC*>(GetIterator()); }
    /** Null when nothing is selected. */
    ODM::DbTechnicalPointC* GetSelectedPoint() { return GetPoints()->GetCurrentPoint(); }

    void InitTable() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;
    /** Reads the job again. */
    void Refresh(bool = true) override { GetPoints()->Refresh(); }
};

/** The lines, or the areas, of a job as a table. */
class FeatureListCtrlC : public GUI::ListDynCtrlC {
public:
    enum ColumnT {
        colName = 0,
        colCode = 1,
        colStartTime = 2,
        colEndTime = 3,
        colLength = 4,
        colPerimeter = 5,
        colArea = 6
    };

    explicit FeatureListCtrlC(FeatureListIteratorC* features) : ListDynCtrlC(features) {}

    FeatureListIteratorC* GetFeatures() { return static_cast<FeatureListIteratorC*>(GetIterator()); }
    /** Null when nothing is selected. */
    ODM::DbFeatureC* GetSelectedFeature() { return GetFeatures()->GetCurrentFeature(); }

    void InitTable() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;
    /** Reads the job again. */
    void Refresh(bool = true) override { GetFeatures()->Refresh(); }
};

}  // namespace FWK
