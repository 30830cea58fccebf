#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"
#include "Jobs/FWK_ListReading.h"

#include "GUI_Model.h"
#include "ODM/CoordinateSystem.h"

#include <functional>
#include <memory>

namespace FWK {

/**
 * The records of one kind in a database, by name: coordinate systems or what they consist of. Without a
 * database it is empty.
 */
template <class Record>
class RecordListIteratorC : public CommonDbListIteratorC {
public:
    /** Owns the filter from then on. */
    explicit RecordListIteratorC(ODM::DbDatabaseC* database, ODM::FilterC<Record>* filter = nullptr);

    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oPlace); }
    /** The stored record; null when there is none, or it cannot be read. */
    Record* GetCurrent() const
    {
        return ReadForList([this] { return m_oPlace.GetElement().Ptr(); });
    }

    bool Search(const StringC& text, bool nearest = false) override;
    /** The name as the user sees it. */
    const StringC& GetElementStr() override;
    unsigned short GetItemCount() override;
    bool IsEmpty() override { return !IsInitialized() || CommonDbListIteratorC::IsEmpty(); }
    /** A copy that stands on the same entry. */
    GUI::ListIteratorC* Clone() override;
    bool IsDeletable() override { return true; }
    /** Deletes the record, and what belongs to it alone. The user is told when it has to stay. */
    bool Delete() override;

    /** Null when all records are shown. */
    const ODM::FilterC<Record>* GetFilter() const { return m_upFilter.get(); }

    bool SetupIterator() override;
    void SetFilter(ODM::DbAnyFilterC* filter) override;
    void SetSorting(ODM::DbAnySortCriterionC* criterion) override;

private:
    /** False without a database, and after an error. */
    bool read(const std::function<void(const ODM::ExtentC<Record>&)>& work) const;

    ODM::IteratorC<Record> m_oPlace;
    std::unique_ptr<ODM::FilterC<Record>> m_upFilter;
    std::unique_ptr<ODM::SortCriterionC<Record>> m_upSorting;
    StringC m_sName;
};

/** The record that a page shows and changes. */
template <class Record>
class RecordModelC : public GUI::ModelC {
public:
    UTL_FIELD(Record, Record, {})
};

extern template class RecordListIteratorC<ODM::DbTransformationSetC>;
extern template class RecordListIteratorC<ODM::DbEllipsoidC>;
extern template class RecordListIteratorC<ODM::DbProjectionC>;
extern template class RecordListIteratorC<ODM::DbTransformationC>;
extern template class RecordListIteratorC<ODM::DbGeoidModelC>;
extern template class RecordListIteratorC<ODM::DbCSCSModelC>;

using CrdSysListIteratorC = RecordListIteratorC<ODM::DbTransformationSetC>;
using EllipsListIteratorC = RecordListIteratorC<ODM::DbEllipsoidC>;
using ProjectionListIteratorC = RecordListIteratorC<ODM::DbProjectionC>;
using TransformationListIteratorC = RecordListIteratorC<ODM::DbTransformationC>;
using GeoidListIteratorC = RecordListIteratorC<ODM::DbGeoidModelC>;
using CscsListIteratorC = RecordListIteratorC<ODM::DbCSCSModelC>;

using EllipsModelC = RecordModelC<ODM::DbEllipsoidC>;
using ProjectionModelC = RecordModelC<ODM::DbProjectionC>;
using TransformationModelC = RecordModelC<ODM::DbTransformationC>;

}  // namespace FWK
