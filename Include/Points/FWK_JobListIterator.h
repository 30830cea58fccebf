#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"
#include "Jobs/FWK_JobHelper.h"

#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * What the lists of points, lines and areas of a job have in common. The text of an entry is its id, which
 * several points may share; the unique string is the decimal unique id.
 */
template <class Record>
class JobListIteratorC : public CommonDbListIteratorC {
public:
    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oIterator); }

    /** Selects anew, and stands on the same entry. When that is no longer listed, the list stands on the
     * entry before it, or else on the first one. */
    void Refresh();
    bool SetupIterator() override;
    /** Filter and order come from the settings. */
    void SetFilter(ODM::DbAnyFilterC*) override {}
    void SetSorting(ODM::DbAnySortCriterionC*) override {}

    /** By id. */
    bool Search(const StringC& text, bool nearest = false) override;
    bool SearchUnique(const StringC& unique, bool nearest = false) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    unsigned short GetItemCount() override;
    /** How many there are in the job, whatever the filter lists. */
    virtual unsigned long SizeOfExtent() const = 0;
    bool IsDeletable() override { return true; }

    /** The job has a filter that hides entries. */
    bool IsFilterSet() const { return m_bFilterSet; }
    /** A fast list becomes one that can be walked both ways. */
    void ConvertSpatialIteratorIntoReferencesToShowIterator();

    static StringC CreateUniqueString(const ODM::RefC<Record>& record);
    /** Null when nothing in the job has this unique id. */
    static ODM::RefC<Record> CreateRefFromUniqueString(const StringC& unique,
                                                       const ODM::DbDatabaseC* database);

protected:
    explicit JobListIteratorC(bool fast) : CommonDbListIteratorC(fast) {}
    /** Stands on the same entry. */
    JobListIteratorC(const JobListIteratorC& other);

    /** Lists this job, or without one the measurement job. */
    void Begin(ODM::DbDatabaseC* database);
    /** Fills the iterator. */
    virtual void Select(ODM::IteratorC<Record>& iterator) = 0;

    ODM::RefC<Record> GetCurrentRef() const { return m_oIterator.GetElement(); }
    /** How many entries are listed: 0, 1, or 2 for more. */
    short CountUpToTwo() const;

    bool m_bFilterSet = false;

private:
    ODM::IteratorC<Record> m_oIterator;
    JobHelperC m_oJob;
    StringC m_sElement;
    StringC m_sUnique;
};

extern template class JobListIteratorC<ODM::DbTechnicalPointC>;
extern template class JobListIteratorC<ODM::DbFeatureC>;

}  // namespace FWK
