/*
 * Finds, lists, compares and stores the records that make up coordinate systems. The look-ups are
 * templates over the record type and go through the extent of that type in one database, in order
 * of name. Comparing and storing have one overload for each kind of record instead, so that a
 * template over the kinds can call them by a single name and the argument picks the right one. A
 * kind that is to pass through such a template needs its overload in both groups.
 */
#pragma once

#include "GUI_Edit.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"
#include "ODM/Filters.h"

#include <vector>

namespace FWK {

/** Look-ups among records that have a name: coordinate systems and their parts. Null when there is none. */
template <class Record>
ODM::RefC<Record> FindRecordByName(const ODM::DbDatabaseC* database, const StringC& name)
{
    // The search takes a record, not a string: this free one carries just the name, which is what
    // the criterion compares.
    Record probe;
    probe.SetName(name);
    const ODM::SortCriterionC<Record> byName(ODM::SO_Ascending, Record::SC_Name);
    ODM::IteratorC<Record> place;
    return ODM::ExtentC<Record>(database).Find(place, probe, &byName) ? place.GetElement()
                                                                      : ODM::RefC<Record>();
}

template <class Record>
ODM::RefC<Record> FirstRecordByName(const ODM::DbDatabaseC* database)
{
    const ODM::SortCriterionC<Record> byName(ODM::SO_Ascending, Record::SC_Name);
    return ODM::ExtentC<Record>(database).SelectElement(nullptr, &byName);
}

template <class Record>
std::vector<ODM::RefC<Record>> AllRecordsByName(const ODM::DbDatabaseC* database)
{
    const ODM::SortCriterionC<Record> byName(ODM::SO_Ascending, Record::SC_Name);
    ODM::IteratorC<Record> place;
    ODM::ExtentC<Record>(database).SetupIterator(place, &byName);
    // The references are gathered before anything is done with them, so the caller can rename or
    // delete records while going through the list, with no iterator open on the extent.
    std::vector<ODM::RefC<Record>> records;
    for (; place.Not_done(); place.Advance())
        records.push_back(place.GetElement());
    return records;
}

// Whether two records mean the same, whatever they and their parts are called.
bool HasSameValues(const ODM::DbTransformationSetC& a, const ODM::DbTransformationSetC& b);
// These take references, so a part that a system may lack has to be tested for null before the
// call.
bool HasSameValues(const ODM::DbEllipsoidC& a, const ODM::DbEllipsoidC& b);
bool HasSameValues(const ODM::DbProjectionC& a, const ODM::DbProjectionC& b);
bool HasSameValues(const ODM::DbTransformationC& a, const ODM::DbTransformationC& b);
bool HasSameValues(const ODM::DbGeoidModelC& a, const ODM::DbGeoidModelC& b);
bool HasSameValues(const ODM::DbCSCSModelC& a, const ODM::DbCSCSModelC& b);

/** Whether the record is the system itself or something it is made of. */
bool ConsistsOf(const ODM::DbTransformationSetC& system, const ODM::DbRefAnyC& record);

// Each stores a copy of a free record.
inline ODM::DbTransformationSetC* CreateRecord(ODM::DbDatabaseC* database,
                                               const ODM::DbTransformationSetC& record)
{
    return ODM::DbTransformationSetC::CreateTransformationSet(database, record);
}
inline ODM::DbEllipsoidC* CreateRecord(ODM::DbDatabaseC* database, const ODM::DbEllipsoidC& record)
{
    return ODM::DbEllipsoidC::CreateEllipsoid(database, record);
}
inline ODM::DbProjectionC* CreateRecord(ODM::DbDatabaseC* database, const ODM::DbProjectionC& record)
{
    return ODM::DbProjectionC::CreateProjection(database, record);
}
inline ODM::DbTransformationC* CreateRecord(ODM::DbDatabaseC* database, const ODM::DbTransformationC& record)
{
    return ODM::DbTransformationC::CreateTransformation(database, record);
}
inline ODM::DbGeoidModelC* CreateRecord(ODM::DbDatabaseC* database, const ODM::DbGeoidModelC& record)
{
    return ODM::DbGeoidModelC::CreateGeoidModel(database, record);
}
inline ODM::DbCSCSModelC* CreateRecord(ODM::DbDatabaseC* database, const ODM::DbCSCSModelC& record)
{
    return ODM::DbCSCSModelC::CreateCSCSModel(database, record);
}

template <class Record>
void SetChangedNow(Record& record)
{
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    // The record types name their time of change differently. The choice falls at compile time: a
    // type whose SetLastModified accepts a double uses that, and for others the second branch must
    // compile. The unused branch is not instantiated, so no type needs both setters.
    if constexpr (requires { record.SetLastModified(now); })
        record.SetLastModified(now);
    else
        record.SetModificationTime(now);
}

}  // namespace FWK
