#pragma once

#include "Points/FWK_DMSettings.h"
#include "Points/FWK_FeatureListIterator.h"
#include "Points/FWK_PointListIterator.h"

#include "GUI_ListDyn.h"

namespace FWK {

/** Points as a table. */
class PointTableC : public GUI::ListDynCtrlC {
public:
    enum ColumnT { colName = 0, colCode, colQuality, colClass, colTime, colDate, colLinework };

    void InitTable() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;

protected:
    using ListDynCtrlC::ListDynCtrlC;

    virtual const ODM::DbDatabaseC* job() = 0;
    virtual ODM::DbTechnicalPointRefC pointOf(GUI::ListIteratorC* iterator) = 0;
};

/** The points of a job. */
class PointListCtrlC : public PointTableC {
public:
    /** When `points` is null, the control makes the list by the settings. The list begins on the point that
     * these name. */
    PointListCtrlC(ODM::DbDatabaseC* database, PointListIteratorC* points, const DMSettingsC& settings);

    PointListIteratorC* GetPoints() { return static_cast<PointListIteratorC*>(GetIterator()); }
    /** Null when nothing is selected. */
    ODM::DbTechnicalPointC* GetSelectedPoint() { return GetPoints()->GetCurrentPoint(); }

    /** Reads the job again; letters typed from now on begin a new search. */
    void Refresh(bool = true) override
    {
        clearSearch();
        GetPoints()->Refresh();
    }

private:
    const ODM::DbDatabaseC* job() override { return GetPoints()->GetDatabase(); }
    ODM::DbTechnicalPointRefC pointOf(GUI::ListIteratorC* iterator) override
    {
        return static_cast<PointListIteratorC*>(iterator)->GetCurrentPointRef();
    }
};

/** Length of a line, perimeter of an area. */
StringC FeatureLengthText(const GMP::SegmentCollectionC* shape);
StringC FeatureAreaText(const GMP::SegmentCollectionC* shape);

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
        colArea = 6,
        colOpen = 7
    };

    explicit FeatureListCtrlC(FeatureListIteratorC* features) : ListDynCtrlC(features) {}

    FeatureListIteratorC* GetFeatures() { return static_cast<FeatureListIteratorC*>(GetIterator()); }
    /** Null when nothing is selected. */
    ODM::DbFeatureC* GetSelectedFeature() { return GetFeatures()->GetCurrentFeature(); }

    void InitTable() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;
    /** Reads the job again; letters typed from now on begin a new search. */
    void Refresh(bool = true) override
    {
        clearSearch();
        GetFeatures()->Refresh();
    }
};

}  // namespace FWK
