#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"

#include "ODM/CoordinateSystem.h"

#include <memory>

namespace FWK {

/**
 * The records of one kind in a database, by name: coordinate systems or what they consist of. Without a
 * database it is empty.
 */
template <class Record>
class RecordListIteratorC : public CommonDbListIteratorC {
public:
    /** Takes the filter over. */
    explicit RecordListIteratorC(ODM::DbDatabaseC* database, ODM::FilterC<Record>* filter = nullptr);

    void SetDatabase(ODM::DbDatabaseC* database) { SetIterator(database, &m_oPlace); }
    /** The stored record; null when there is none. */
    Record* GetCurrent() const { return m_oPlace.GetElement().Ptr(); }

    bool Search(const StringC& text, bool nearest = false) override;
    /** The name as the user sees it. */
    const StringC& GetElementStr() override;
    unsigned short GetItemCount() override;
    /** On the same entry. */
    GUI::ListIteratorC* Clone() override;
    bool IsDeletable() override { return true; }
    /** With what belongs to the record alone. The user is told when it has to stay. */
    bool Delete() override;

    bool SetupIterator() override;
    void SetFilter(ODM::DbAnyFilterC* filter) override;
    void SetSorting(ODM::DbAnySortCriterionC* criterion) override;

private:
    bool select(ODM::IteratorC<Record>& place) const;

    ODM::IteratorC<Record> m_oPlace;
    std::unique_ptr<ODM::FilterC<Record>> m_upFilter;
    std::unique_ptr<ODM::SortCriterionC<Record>> m_upSorting;
    StringC m_sName;
};

extern template class RecordListIteratorC<ODM::DbTransformationSetC>;
extern template class RecordListIteratorC<ODM::DbEllipsoidC>;
extern template class RecordListIteratorC<ODM::DbProjectionC>;
extern template class RecordListIteratorC<ODM::DbTransformationC>;
extern template class RecordListIteratorC<ODM::DbGeoidModelC>;
extern template class RecordListIteratorC<ODM::DbCSCSModelC>;

class CrdSysListIteratorC : public RecordListIteratorC<ODM::DbTransformationSetC> {
public:
    using RecordListIteratorC::RecordListIteratorC;
    ODM::DbTransformationSetC* GetCurrentCrdSys() const { return GetCurrent(); }
};

class EllipsListIteratorC : public RecordListIteratorC<ODM::DbEllipsoidC> {
public:
    using RecordListIteratorC::RecordListIteratorC;
    ODM::DbEllipsoidC* GetCurrentEllips() const { return GetCurrent(); }
};

class ProjectionListIteratorC : public RecordListIteratorC<ODM::DbProjectionC> {
public:
    using RecordListIteratorC::RecordListIteratorC;
    ODM::DbProjectionC* GetCurrentProjection() const { return GetCurrent(); }
};

class TransformationListIteratorC : public RecordListIteratorC<ODM::DbTransformationC> {
public:
    using RecordListIteratorC::RecordListIteratorC;
    ODM::DbTransformationC* GetCurrentTransformation() const { return GetCurrent(); }
};

class GeoidListIteratorC : public RecordListIteratorC<ODM::DbGeoidModelC> {
public:
    using RecordListIteratorC::RecordListIteratorC;
    ODM::DbGeoidModelC* GetCurrentGeoid() const { return GetCurrent(); }
};

class CscsListIteratorC : public RecordListIteratorC<ODM::DbCSCSModelC> {
public:
    using RecordListIteratorC::RecordListIteratorC;
    ODM::DbCSCSModelC* GetCurrentCscs() const { return GetCurrent(); }
};

}  // namespace FWK
