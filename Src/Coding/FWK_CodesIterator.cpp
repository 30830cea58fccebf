/*
 * Walks the codes of a database in the order and with the filters of a configuration that it holds
 * by pointer. SetupIterator selects the codes, and SizeOfExtent counts them with the same filters,
 * so that list and count agree. Both searches end in find, which moves the one iterator of the
 * list and then updates the state. Selecting, searching and counting run inside ReadForList,
 * deletions inside a write transaction. Codes are passed around as unique strings, because an id
 * may occur more than once.
 */
#include "Coding/FWK_CodesIterator.h"

#include "Jobs/FWK_ListReading.h"
#include "Jobs/FWK_NamedRecords.h"
#include "PointEntry/FWK_CodeValues.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;
using ODM::DbCodeDescriptorRefC;

/** A filter against the codes of groups that are switched off; nothing while every group is on. */
std::optional<ODM::DbCodeDescrGroupFilterC> LeaveOutHiddenGroups(const ODM::DbDatabaseC* database)
{
    std::optional<ODM::DbCodeDescrGroupFilterC> filter;
    for (const auto& group : AllRecordsByName<ODM::DbCodeGroupC>(database)) {
        // The first group that is off creates the excluding filter and later ones are added to it.
        // With A on and B and C off, the codes of B and C are left out.
        if (group->GetStatus() != ODM::DbCodeGroupC::ST_Deactivated)
            continue;
        if (filter)
            filter->AppendCodeGroup(group);
        else
            filter.emplace(group).SetExclude(true);
    }
    return filter;
}

void DeleteWithAttributes(DbCodeDescriptorC& code)
{
    // The attributes go first, as they are reached through the code and could not be found after
    // it is deleted.
    for (auto& attribute : AttributesOf(code))
        attribute.DeleteObject();
    code.DeleteObject();
}

}  // namespace

CodesIteratorC::CodesIteratorC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC* config)
    : m_poConfig(config)
{
    SetDatabase(database);
}

CodesIteratorC::CodesIteratorC(const CodesIteratorC& other)
    : CommonDbListIteratorC(other), m_poConfig(other.m_poConfig)
{
    // The copy shares the configuration with the other iterator and takes over its place in the
    // list; UpdateState then brings the state in line with that place.
    SetDatabase(other.GetDatabase());
    m_oIterator = other.m_oIterator;
    UpdateState();
}

ODM::DbCodeDescriptorFilterListC CodesIteratorC::createFilter() const
{
    ODM::DbCodeDescriptorFilterListC filters;
    // With IUF_All no filter is added for the use, and codes of every kind pass.
    if (m_poConfig->GetIntendedUseFilter() != CodesIteratorConfigSetC::IUF_All)
        filters.AppendFilter(ODM::DbCodeDescrIntendedUseFilterC(m_poConfig->GetIntendedUseFilter()));
    if (m_poConfig->GetActiveGroupsOnly()) {
        if (const auto groups = LeaveOutHiddenGroups(GetDatabase()))
            filters.AppendFilter(*groups);
    }
    return filters;
}

bool CodesIteratorC::SetupIterator()
{
    // Without initialization this is false before the database is touched.
    return IsInitialized() && ReadForList([this] {
               const auto filters = createFilter();
               const ODM::DbCodeDescriptorSortCriterionC order(m_poConfig->GetSortOrder(),
                                                               m_poConfig->GetSortCriterion());
               ODM::DbCodeDescriptorExtentC(GetDatabase()).Select(&filters, &order, m_oIterator);
               return Reset();
           });
}

bool CodesIteratorC::find(const DbCodeDescriptorC& probe, int criterion, bool nearest)
{
    // By this criterion, whatever the order of the list is: typed letters lead to the code that begins with
    // them.
    const ODM::DbCodeDescriptorSortCriterionC key(ODM::SO_Ascending, criterion);
    // With the codes TA and TREE, typing TR leads to TREE if the nearest is wanted, and to nothing
    // if it must be equal.
    const auto compare = nearest ? ODM::CT_AtOrAfter : ODM::CT_Equal;
    const bool found = ODM::DbCodeDescriptorExtentC(GetDatabase()).Find(m_oIterator, probe, &key, compare);
    // Also needed after a failed search, since the iterator may have been moved.
    UpdateState();
    return found;
}

bool CodesIteratorC::Search(const StringC& text, bool nearest)
{
    if (text.IsEmpty() || !IsInitialized())
        return false;
    // Another code may have the same id: the list stays on the one that it shows.
    return (!nearest && GetElementStr() == text) || ReadForList([&] {
               // Serves only as a search key and is not stored. The found code may have a longer
               // id than the typed text, so the comparison below uses the found id.
               DbCodeDescriptorC probe;
               probe.SetCodeId(text);
               if (!find(probe, DbCodeDescriptorC::SC_CodeId, nearest))
                   return false;
               // One that only came with a point draws nothing: the codelist may have another of its name.
               if (const auto came = GetCurrentCodeRef(); OriginOf(came) == CO_WithPoint)
                   for (const auto& code : GetAll())
                       if (code->GetCodeId() == came->GetCodeId() && OriginOf(code) == CO_Codelist)
                           return find(*code, DbCodeDescriptorC::SC_UniqueId, false);
               // The first match stays when it did not come with a point, or when the list holds
               // no codelist code of the same id. GetAll sees only what the filters let through,
               // so a hidden code is not chosen.
               return true;
           });
}

bool CodesIteratorC::SearchUnique(const StringC& unique, bool nearest)
{
    return IsInitialized() && ReadForList([&] {
               // A string that is no number, or the id of a deleted code, gives a reference that
               // is not in the database, and the result is false.
               const DbCodeDescriptorRefC code = CreateRefFromUniqueString(unique, GetDatabase());
               return code.IsInDB() && find(*code, DbCodeDescriptorC::SC_UniqueId, nearest);
           });
}

const StringC& CodesIteratorC::GetElementStr()
{
    const DbCodeDescriptorC* const code = GetCurrentCode();
    // Kept in a member because a reference is returned; the next call overwrites the text.
    m_sElement = code ? code->GetCodeId() : StringC();
    return m_sElement;
}

const StringC& CodesIteratorC::GetUniqueStr()
{
    m_sUnique = CreateUniqueString(GetCurrentCodeRef());
    return m_sUnique;
}

unsigned long CodesIteratorC::SizeOfExtent() const
{
    return IsInitialized() ? ReadForList([this] {
        // Built anew for each count, so a group that was switched off since the last one is
        // respected.
        const auto filters = createFilter();
        return ODM::DbCodeDescriptorExtentC(GetDatabase()).Cardinality(&filters);
    })
                           : 0;
}

bool CodesIteratorC::Delete()
{
    // Held beyond the deletion, because EnsureValidEntry needs to know which entry to move away
    // from.
    const DbCodeDescriptorRefC code = GetCurrentCodeRef();
    const bool deleted = code.IsInDB() && TransactionManagerC::Write([&] { DeleteWithAttributes(*code); });
    // Runs whether or not the deletion succeeded, so the list ends on a valid entry either way.
    EnsureValidEntry(code);
    UpdateState();
    return deleted;
}

bool CodesIteratorC::DeleteByCodeGroup(const ODM::DbCodeGroupRefC& group)
{
    return GetDatabase() && TransactionManagerC::Write([&] {
               // Without SetExclude the filter lets through just the codes of this group, whatever
               // the list itself shows.
               const ODM::DbCodeDescrGroupFilterC ofGroup(group);
               // A separate iterator: the place of the list is neither used nor updated here.
               ODM::DbCodeDescriptorIteratorC code;
               const ODM::DbCodeDescriptorExtentC codes(GetDatabase());
               for (codes.Select(&ofGroup, nullptr, code); code.Not_done(); code.Advance())
                   DeleteWithAttributes(*code.GetElement());
           });
}

std::vector<DbCodeDescriptorRefC> CodesIteratorC::GetAll() const
{
    std::vector<DbCodeDescriptorRefC> codes;
    // Walking a copy leaves the list on its current code, which Search depends on.
    ODM::DbCodeDescriptorIteratorC place = m_oIterator;
    for (place.Reset(); place.Not_done(); place.Advance())
        codes.push_back(place.GetElement());
    return codes;
}

StringC CodesIteratorC::CreateUniqueString(const DbCodeDescriptorRefC& code)
{
    // No code gives an empty string, which CreateRefFromUniqueString turns back into an empty
    // reference.
    return code.Ptr() ? StringC().Format(L"%d", code->GetUniqueId()) : StringC();
}

DbCodeDescriptorRefC CodesIteratorC::CreateRefFromUniqueString(const StringC& unique,
                                                               const ODM::DbDatabaseC* database)
{
    unsigned long id = 0;
    // Scan returns how many values it read: "17" gives 1 and the id 17, while "abc" gives 0 and so
    // an empty reference.
    if (!database || unique.Scan(L"%lu", id) != 1)
        return {};
    return ReadForList([&] { return ODM::DbCodeDescriptorExtentC(database).CreateRefForUniqueId(id); });
}

StringC CodesIteratorC::CreateCodeIdFromUniqueString(const StringC& unique, const ODM::DbDatabaseC* database)
{
    // Without a database the string comes back unchanged; with one, an unknown code gives an empty
    // text.
    if (!database)
        return unique;
    const DbCodeDescriptorRefC code = CreateRefFromUniqueString(unique, database);
    return code.Ptr() ? code->GetCodeId() : StringC();
}

}  // namespace FWK
