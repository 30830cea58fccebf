/*
 * Walks the records of one type in a database for a list on the screen, which also searches,
 * counts and deletes through it. The current position, m_oPlace, is shared by these operations:
 * SetupIterator fills it with the filter and sorting in force, Search moves it, and Delete selects
 * anew and looks for a neighbour. The overloads of DeleteWithParts decide what goes together with
 * a record, and a database error from them makes Delete abort its transaction.
 */
#include "CoordSystems/FWK_RecordList.h"

#include "RecordKinds.h"

#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "Tokens/CoordSystems.h"

namespace FWK {

namespace {

/** A model in the system memory was made for this instrument: its file goes with the record. */
template <class Model>
void DeleteModel(const ODM::RefC<Model>& record)
{
    // The file is looked up while the record still exists, but removed after it. If the removal
    // fails, the error reaches Delete, which aborts the transaction, so the record does not vanish
    // while its file stays.
    int index = 0;
    std::string path;
    const bool remove = FindModelFile(*record, index, path) && index == MODEL_FILES_SYSTEM;
    record->DeleteObject();
    if (remove && (BSS::HAL::PathMapC::setFileWriteable(path) != CPI::RC_OK ||
                   BSS::HAL::PathMapC::removeFile(path) != CPI::RC_OK))
        throw ODM::DbErrorC(ODM::DbErrorC::EK_Storage, path + " cannot be removed");
}

void DeleteWithParts(const ODM::DbGeoidModelRefC& model) { DeleteModel(model); }

void DeleteWithParts(const ODM::DbCSCSModelRefC& model) { DeleteModel(model); }

void DeleteWithParts(const ODM::DbEllipsoidRefC& ellipsoid) { ellipsoid->DeleteObject(); }

void DeleteWithParts(const ODM::DbProjectionRefC& projection) { projection->DeleteObject(); }

void DeleteWithParts(const ODM::DbTransformationRefC& transformation)
{
    DeletePairs(*transformation);
    transformation->DeleteObject();
}

/** Deletes the system and the parts that were computed for it, unless another system uses them. */
void DeleteWithParts(const ODM::DbTransformationSetRefC& system)
{
    // The parts are fetched first, while the system can still be asked for them. The system goes
    // before its parts, since its own reference would count as a use of them.
    const auto kind = system->GetKind();
    const auto projected = system->GetProjectedTransformation();
    auto projection = system->GetProjection();
    system->DeleteObject();
    if (kind == ODM::DbTransformationSetC::TSK_OneStep || kind == ODM::DbTransformationSetC::TSK_TwoStep)
        DeleteTransformation(projected);
    // A two-step system loses just its transformation, a one-step system its projection, too. If
    // the projection is in use elsewhere, it stays and the deletion goes on; another error ends
    // it.
    if (kind == ODM::DbTransformationSetC::TSK_OneStep) {
        try {
            projection.DeleteObject();
        } catch (const ODM::DbErrorC& error) {
            if (error.GetKind() != ODM::DbErrorC::EK_InUse)
                throw;
        }
    }
}

// The pointer only selects the overload by its type and is not read. Search needs the stored name,
// because the list hands it the shown one.
template <class Record>
StringC StoredName(const Record*, const StringC& shown)
{
    return shown;
}

StringC StoredName(const ODM::DbTransformationSetC*, const StringC& shown) { return StoredSystemName(shown); }

}  // namespace

template <class Record>
RecordListIteratorC<Record>::RecordListIteratorC(ODM::DbDatabaseC* database, ODM::FilterC<Record>* filter)
    : m_upFilter(filter), m_upSorting(new ODM::SortCriterionC<Record>(ODM::SO_Ascending, Record::SC_Name))
{
    SetDatabase(database);
}

template <class Record>
bool RecordListIteratorC<Record>::read(const std::function<void(const ODM::ExtentC<Record>&)>& work) const
{
    return IsInitialized() &&
           TransactionManagerC::Read([&] { work(ODM::ExtentC<Record>(GetDatabase())); }, false);
}

// With nearest, a missing name leads to the next one in order: B, sought among A and C, finds C.
// The search runs on a local iterator, so a miss leaves m_oPlace where it was.
template <class Record>
bool RecordListIteratorC<Record>::Search(const StringC& text, bool nearest)
{
    Record probe;
    probe.SetName(StoredName(&probe, text));
    ODM::IteratorC<Record> place;
    bool found = false;
    read([&](const auto& records) {
        records.Select(m_upFilter.get(), m_upSorting.get(), place);
        found = records.Find(place, probe, m_upSorting.get(), nearest ? ODM::CT_AtOrAfter : ODM::CT_Equal);
    });
    if (found) {
        m_oPlace = place;
        UpdateState();
    }
    return found;
}

template <class Record>
const StringC& RecordListIteratorC<Record>::GetElementStr()
{
    const auto* record = GetCurrent();
    return m_sName = record ? ShownName(*record) : StringC();
}

template <class Record>
unsigned short RecordListIteratorC<Record>::GetItemCount()
{
    unsigned long count = 0;
    read([&](const auto& records) { count = records.Cardinality(m_upFilter.get()); });
    return static_cast<unsigned short>(count);
}

// Each iterator owns its filter, so the clone gets a copy of it and not the same pointer. It
// begins at the place of the original.
template <class Record>
GUI::ListIteratorC* RecordListIteratorC<Record>::Clone()
{
    const auto* filter = m_upFilter.get();
    auto* clone = new RecordListIteratorC(
        GetDatabase(), filter ? static_cast<ODM::FilterC<Record>*>(filter->Clone().release()) : nullptr);
    clone->m_oPlace = m_oPlace;
    clone->UpdateState();
    return clone;
}

template <class Record>
bool RecordListIteratorC<Record>::Delete()
{
    const auto record = m_oPlace.GetElement();
    if (!record.IsInDB())
        return false;
    const StringC name = GetElementStr();
    TransactionManagerC transaction;
    try {
        transaction.Begin(true, false);
        DeleteWithParts(record);
        transaction.Commit();
    } catch (const ODM::DbErrorC& error) {
        transaction.Abort();
        if (error.GetKind() == ODM::DbErrorC::EK_InUse)
            ShowBox(MsgInfoC::eMsgTypeInfo, MSG_BELONGS_TO_SYSTEM, IN_USE_MSG_TOK,
                    StringC(0, TEXTS<Record>.kind));
        else
            transaction.HandleError(error, true);
        return false;
    }
    // The old selection still knows the deleted record. Among A, B and C, deleting B leads to C;
    // after deleting C nothing follows, and Reset chooses the place.
    SetupIterator();
    if (!Search(name, true))
        Reset(true);
    return true;
}

template <class Record>
bool RecordListIteratorC<Record>::SetupIterator()
{
    return read([this](const auto& records) {
               records.Select(m_upFilter.get(), m_upSorting.get(), m_oPlace);
           }) &&
           Reset();
}

// Takes over the filter. Search and GetItemCount use it at once, but m_oPlace keeps the old
// selection until SetupIterator is called.
template <class Record>
void RecordListIteratorC<Record>::SetFilter(ODM::DbAnyFilterC* filter)
{
    m_upFilter.reset(dynamic_cast<ODM::FilterC<Record>*>(filter));
}

template <class Record>
void RecordListIteratorC<Record>::SetSorting(ODM::DbAnySortCriterionC* criterion)
{
    m_upSorting.reset(dynamic_cast<ODM::SortCriterionC<Record>*>(criterion));
}

// The template bodies are in this file, so a further type of record needs a line here and its own
// overload of DeleteWithParts.
template class RecordListIteratorC<ODM::DbTransformationSetC>;
template class RecordListIteratorC<ODM::DbEllipsoidC>;
template class RecordListIteratorC<ODM::DbProjectionC>;
template class RecordListIteratorC<ODM::DbTransformationC>;
template class RecordListIteratorC<ODM::DbGeoidModelC>;
template class RecordListIteratorC<ODM::DbCSCSModelC>;

}  // namespace FWK
