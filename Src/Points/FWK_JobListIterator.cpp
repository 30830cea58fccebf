#include "Points/FWK_JobListIterator.h"

#include "Jobs/FWK_ListReading.h"
#include "Points/FWK_PointsOfId.h"

#include "GUI_Desktop.h"

namespace FWK {

namespace {

StringC IdOf(const ODM::DbTechnicalPointC& point)
{
    const auto named = point.GetAbstractPoint();
    return named.IsNull() ? StringC() : named->GetPointId();
}

StringC IdOf(const ODM::DbFeatureC& feature) { return feature.GetFeatureId(); }

bool IsStored(const ODM::DbFeatureRefC& feature) { return feature.IsInDB(); }

/** Looks the id up; the criterion is the one by which the records are sorted by id. */
bool Find(const ODM::DbDatabaseC* job, ODM::DbTechnicalPointIteratorC& place, const StringC& id, int compare)
{
    ODM::DbAbstractPointC named;
    named.SetPointId(id);
    ODM::DbTechnicalPointC probe;
    probe.SetAbstractPoint(&named);
    const ODM::DbTechnicalPointSortCriterionC byId(ODM::SO_Ascending, ODM::DbTechnicalPointC::SC_PointId);
    return ODM::DbTechnicalPointExtentC(job).Find(place, probe, &byId, compare);
}

bool Find(const ODM::DbDatabaseC* job, ODM::DbFeatureIteratorC& place, const StringC& id, int compare)
{
    ODM::DbFeatureC probe;
    probe.SetFeatureId(id);
    const ODM::DbFeatureSortCriterionC byId(ODM::SO_Ascending, ODM::DbFeatureC::SC_FeatureId);
    return ODM::DbFeatureExtentC(job).Find(place, probe, &byId, compare);
}

}  // namespace

template <class Record>
JobListIteratorC<Record>::JobListIteratorC(const JobListIteratorC& other)
    : CommonDbListIteratorC(other), m_bFilterSet(other.m_bFilterSet), m_oJob(other.m_oJob)
{
}

template <class Record>
void JobListIteratorC<Record>::Begin(ODM::DbDatabaseC* database)
{
    SetDatabase(database ? database : m_oJob.Open(JobHelperC::JUT_MeasJob));
}

template <class Record>
bool JobListIteratorC<Record>::SetupIterator()
{
    const GUI::HourGlasC hourGlass(!GetFastMode());
    return IsInitialized() && ReadForList([this] {
               Select(m_oIterator);
               return Reset(false);
           });
}

template <class Record>
void JobListIteratorC<Record>::Refresh()
{
    const StringC place = GetUniqueStr();
    StringC before;
    // Whoever deletes a mean deletes its measurements, too: the entries before may be gone as well.
    while (before.IsEmpty() && StepBack())
        if (IsStored(GetCurrentRef()))
            before = GetUniqueStr();
    SetupIterator();
    if (!SearchUnique(place))
        SearchUnique(before);
}

template <class Record>
bool JobListIteratorC<Record>::Search(const StringC& text, bool nearest)
{
    return IsInitialized() && !text.IsEmpty() && ReadForList([&] {
               const bool found =
                   Find(GetDatabase(), m_oIterator, text, nearest ? ODM::CT_AtOrAfter : ODM::CT_Equal);
               UpdateState();
               return found;
           });
}

template <class Record>
bool JobListIteratorC<Record>::SearchUnique(const StringC& unique, bool)
{
    return IsInitialized() && ReadForList([&] {
               const auto record = CreateRefFromUniqueString(unique, GetDatabase());
               const bool found =
                   !record.IsNull() &&
                   ODM::ExtentC<Record>(GetDatabase()).Find(m_oIterator, *record, nullptr, ODM::CT_Same);
               UpdateState();
               return found;
           });
}

template <class Record>
const StringC& JobListIteratorC<Record>::GetElementStr()
{
    const auto* record = GetCurrentRef().Ptr();
    m_sElement = record ? IdOf(*record) : StringC();
    return m_sElement;
}

template <class Record>
const StringC& JobListIteratorC<Record>::GetUniqueStr()
{
    m_sUnique = CreateUniqueString(GetCurrentRef());
    return m_sUnique;
}

template <class Record>
unsigned short JobListIteratorC<Record>::GetItemCount()
{
    return static_cast<unsigned short>(std::min(SizeOfExtent(), 65535ul));
}

template <class Record>
void JobListIteratorC<Record>::ConvertSpatialIteratorIntoReferencesToShowIterator()
{
    SetFastMode(false);
    UpdateState();
}

template <class Record>
StringC JobListIteratorC<Record>::CreateUniqueString(const ODM::RefC<Record>& record)
{
    return record.Ptr() ? StringC().Format(L"%d", record->GetUniqueId()) : StringC();
}

template <class Record>
ODM::RefC<Record> JobListIteratorC<Record>::CreateRefFromUniqueString(const StringC& unique,
                                                                      const ODM::DbDatabaseC* database)
{
    const unsigned long id = std::strtoul(unique.ToNarrow().c_str(), nullptr, 10);
    return database && id ? ODM::ExtentC<Record>(database).CreateRefForUniqueId(id) : ODM::RefC<Record>();
}

template <class Record>
short JobListIteratorC<Record>::CountUpToTwo() const
{
    ODM::IteratorC<Record> place = m_oIterator;
    short count = 0;
    for (place.Reset(); place.Not_done() && count < 2; place.Advance())
        ++count;
    return count;
}

template class JobListIteratorC<ODM::DbTechnicalPointC>;
template class JobListIteratorC<ODM::DbFeatureC>;

}  // namespace FWK
