#pragma once

#include "ODM/Database.h"
#include "ODM/Filters.h"

#include <vector>

namespace FWK {

/** Look-ups among records that have a name: coordinate systems and their parts. Null when there is none. */
template <class Record>
ODM::RefC<Record> FindRecordByName(const ODM::DbDatabaseC* database, const StringC& name)
{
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
    std::vector<ODM::RefC<Record>> records;
    for (; place.Not_done(); place.Advance()) {
        records.push_back(place.GetElement());
    }
    return records;
}

}  // namespace FWK
