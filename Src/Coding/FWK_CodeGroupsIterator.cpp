/*
 * Walks through the code groups of a database in ascending order of name, and finds, counts and
 * deletes them. SetupIterator and Search place one cursor, and both rely on the same sort
 * criterion.
 */
#include "Coding/FWK_CodeGroupsIterator.h"

#include "Coding/FWK_CodesIterator.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_ListReading.h"

namespace FWK {

namespace {

const ODM::DbCodeGroupSortCriterionC BY_NAME(ODM::SO_Ascending, ODM::DbCodeGroupC::SC_Name);

}  // namespace

CodeGroupsIteratorC::CodeGroupsIteratorC(ODM::DbDatabaseC* database)
{
    // Without a database the iterator takes the measurement job.
    SetDatabase(database ? database : MeasJob());
}

CodeGroupsIteratorC::CodeGroupsIteratorC(const CodeGroupsIteratorC& other) : CommonDbListIteratorC(other)
{
    SetDatabase(other.GetDatabase());
    m_oIterator = other.m_oIterator;
    UpdateState();
}

bool CodeGroupsIteratorC::SetupIterator()
{
    return IsInitialized() && ReadForList([this] {
               ODM::DbCodeGroupExtentC(GetDatabase()).SetupIterator(m_oIterator, &BY_NAME);
               return Reset();
           });
}

bool CodeGroupsIteratorC::Search(const StringC& name, bool nearest)
{
    return IsInitialized() && ReadForList([&] {
               ODM::DbCodeGroupC probe;
               probe.SetName(name);
               // With Kerb and Tree in the job, a nearest search for L stops at Tree, while an
               // exact one finds nothing.
               const auto compare = nearest ? ODM::CT_AtOrAfter : ODM::CT_Equal;
               const bool found =
                   ODM::DbCodeGroupExtentC(GetDatabase()).Find(m_oIterator, probe, &BY_NAME, compare);
               UpdateState();
               return found;
           });
}

const StringC& CodeGroupsIteratorC::GetElementStr()
{
    const ODM::DbCodeGroupC* const group = GetCurrentCodeGroup();
    // The reference returned points to this member, so the next call overwrites the text.
    m_sName = group ? group->GetName() : StringC();
    return m_sName;
}

unsigned long CodeGroupsIteratorC::GetTotalCount() const
{
    return IsInitialized()
               ? ReadForList([this] { return ODM::DbCodeGroupExtentC(GetDatabase()).Cardinality(); })
               : 0;
}

bool CodeGroupsIteratorC::Delete()
{
    ODM::DbCodeGroupRefC group = GetCurrentCodeGroupRef();
    const bool deleted = group.IsInDB() && TransactionManagerC::Write([&] {
                             const CodesIteratorConfigSetC allCodes;
                             // The codes of the group go first, in the same transaction as the
                             // group itself.
                             CodesIteratorC(GetDatabase(), &allCodes).DeleteByCodeGroup(group);
                             group.DeleteObject();
                         });
    // This runs after a failed deletion, too.
    EnsureValidEntry(group);
    UpdateState();
    return deleted;
}

}  // namespace FWK
