#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_ListDyn.h"
#include "ODM/Features.h"

#include <map>

namespace FWK {

/**
 * The features of one type in a job, by id. Type FT_None stands for the layers of a terrain model: all
 * features with its geometry. Without a job it lists the measurement job.
 */
class GenericFeatureListIteratorC : public CommonDbListIteratorC {
public:
    explicit GenericFeatureListIteratorC(ODM::DbFeatureC::_FeatureTypeT type,
                                         ODM::DbDatabaseC* database = nullptr);

    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oIterator); }

    /** Selects anew, and stands on the first feature. */
    virtual void Refresh() { SetupIterator(); }

    bool SetupIterator() override;
    /** Type and order are fixed. */
    void SetFilter(ODM::DbAnyFilterC*) override {}
    void SetSorting(ODM::DbAnySortCriterionC*) override {}

    /** By id. */
    bool Search(const StringC& text, bool nearest = false) override;
    const StringC& GetElementStr() override;
    unsigned short GetItemCount() override;
    bool IsDeletable() override { return true; }
    bool Delete() override;

    /** Number of features listed. */
    unsigned long SizeOfExtent() const;

    /** Null when the list stands on none. */
    ODM::DbFeatureRefC GetCurrentFeatureRef() const { return m_oIterator.GetElement(); }
    ODM::DbFeatureC* GetCurrentFeature() const { return GetCurrentFeatureRef().Ptr(); }

    /** Number of features that are parts of the current one. */
    unsigned long GetFeatureRelationCount() const;

private:
    std::unique_ptr<ODM::DbFeatureFilterC> createFilter() const;

    ODM::DbFeatureC::_FeatureTypeT m_eType;
    ODM::DbFeatureIteratorC m_oIterator;
    JobHelperC m_oJob;
    StringC m_sElement;
};

/** Shows them with their number of triangles. */
class GenericFeatureListCtrlC : public GUI::ListDynCtrlC {
public:
    enum ColumnT { colName = 0, colNrTriangles = 1 };

    explicit GenericFeatureListCtrlC(ODM::DbFeatureC::_FeatureTypeT type,
                                     GenericFeatureListIteratorC* iterator = nullptr);

    void SetDatabase(ODM::DbDatabaseC* database);
    void Refresh(bool = true) override;

    /** Null when nothing is selected. */
    ODM::DbFeatureRefC GetSelectedFeatureRef();
    ODM::DbFeatureC* GetSelectedFeature() { return GetSelectedFeatureRef().Ptr(); }

    void InitTable() override;
    GUI::ListIteratorC* CreateIterator() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;

private:
    GenericFeatureListIteratorC* features();

    ODM::DbFeatureC::_FeatureTypeT m_eType;
    ODM::DbDatabaseC* m_poDatabase = nullptr;
    /** Number of triangles by unique id: a terrain is too large to be read for each picture. */
    std::map<unsigned long, StringC> m_msTriangles;
};

}  // namespace FWK
