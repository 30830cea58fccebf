#include "ODM/Database.h"
#include "Store/Query.h"
#include "Store/Store.h"

namespace ODM {

namespace {

constexpr size_t ENTRIES_BETWEEN_TESTS = 1000;

}  // namespace

void DbIterator_Ref_BaseC::setSelection(std::shared_ptr<const SelectionC> selection)
{
    m_poSelection = std::move(selection);
    Reset();
}

void DbIterator_Ref_BaseC::Reset(bool toEnd)
{
    m_bBeforeFirst = false;
    if (m_poSelection)
        moveTo(toEnd ? m_poSelection->last() : 0, toEnd ? -1 : 1);
}

void DbIterator_Ref_BaseC::Advance()
{
    if (!Not_done() && !m_bBeforeFirst)
        throw DbErrorC(DbErrorC::EK_NoEntry, "the list has no current entry");
    m_bBeforeFirst = false;
    moveTo(m_iPlace + 1, 1);
}

void DbIterator_Ref_BaseC::StepBack()
{
    if (!Not_done())
        throw DbErrorC(DbErrorC::EK_NoEntry, "the list has no current entry");
    moveTo(m_iPlace - 1, -1);
}

double DbIterator_Ref_BaseC::GetPart() const
{
    return Not_done() ? static_cast<double>(m_iPlace) / static_cast<double>(m_poSelection->last() + 1) : 1;
}

void DbIterator_Ref_BaseC::moveTo(long place, long direction)
{
    while (m_poSelection->has(place) && !m_poSelection->isThere(place))
        place += direction;
    m_iPlace = m_poSelection->has(place) ? place : -1;
    m_oElement = Not_done() ? m_poSelection->reference(place) : DbRefAnyC();
}

DbRefAnyC DbIterator_Ref_BaseC::GetElement() const
{
    // Read here, the object stays in memory while the iterator stands on it.
    m_oElement.Ptr();
    return m_oElement;
}

DbExtentBaseC::DbExtentBaseC(const ClassC& objects, const DbDatabaseC* database)
    : m_poClass(&objects), m_poFile(database ? database->m_poFile : nullptr)
{
}

DbExtentBaseC::DbExtentBaseC(const ClassC& objects, const DbObjectC& owner,
                             std::unique_ptr<DbAnyFilterC> belonging)
    : m_poClass(&objects), m_poFile(owner.m_poFile), m_poBelonging(std::move(belonging))
{
}

StoreC& DbExtentBaseC::store() const
{
    if (!m_poFile || !m_poFile->store())
        throw DbErrorC(DbErrorC::EK_NoObject, "no open database");
    return *m_poFile->store();
}

unsigned long DbExtentBaseC::Cardinality(const DbAnyFilterC* filter) const
{
    QueryC query(*m_poClass);
    query.add(m_poBelonging.get());
    query.add(filter);
    return store().count(query);
}

bool DbExtentBaseC::IsEmpty() const
{
    QueryC query(*m_poClass);
    query.add(m_poBelonging.get());
    StoreC& open = store();
    open.changes().flush();
    return !query.prepare(open.sqlite(), "1").step();
}

void DbExtentBaseC::select(const DbAnyFilterC* filter, const DbAnySortCriterionC* criterion,
                           DbIterator_Ref_BaseC& iterator, DbAbortTesterI* tester) const
{
    QueryC query(*m_poClass);
    query.add(m_poBelonging.get());
    query.add(filter);
    query.order(criterion);
    take(store().select(query, *m_poClass), iterator, tester);
}

void DbExtentBaseC::take(const std::shared_ptr<const SelectionC>& selection, DbIterator_Ref_BaseC& iterator,
                         DbAbortTesterI* tester) const
{
    while (tester && selection->readMore(ENTRIES_BETWEEN_TESTS))
        if (tester->TestForAbort()) {
            selection->stop();
            store().forget(*selection);
        }
    iterator.setSelection(selection);
}

DbRefAnyC DbExtentBaseC::refForId(unsigned long id) const
{
    const DbRefAnyC reference = store().file().link(m_poClass, static_cast<unsigned>(id));
    return reference.Ptr() ? reference : DbRefAnyC();
}

bool DbExtentBaseC::find(DbIterator_Ref_BaseC& iterator, const DbObjectC& probe,
                         const DbAnySortCriterionC* criterion, int compareType,
                         const DbAnySortCriterionC* listCriterion) const
{
    if (!iterator.m_poSelection || &iterator.m_poSelection->file() != m_poFile)
        select(nullptr, listCriterion ? listCriterion : criterion, iterator, nullptr);
    const SelectionC& list = *iterator.m_poSelection;
    const long place = compareType == CT_Same ? list.placeOf(probe.m_poFile == m_poFile ? probe.m_uId : 0)
                                              : placeOfKey(list, probe, criterion, compareType);
    if (place < 0 || !list.isThere(place))
        return false;
    iterator.moveTo(place - (compareType == CT_StepBefore), -1);
    iterator.m_bBeforeFirst = !iterator.Not_done();
    return true;
}

long DbExtentBaseC::placeOfKey(const SelectionC& list, const DbObjectC& probe,
                               const DbAnySortCriterionC* criterion, int compareType) const
{
    const bool isDescending = criterion && criterion->GetSortOrder() == SO_Descending;
    const std::vector<std::string>& key =
        m_poClass->sortColumns(criterion ? criterion->GetSortCriterion() : 0);
    const DbObjectC::ProbeC special = probe.GetProbe();
    const auto value = [this](const std::string& column) {
        return "?" + std::to_string(m_poClass->placeOf(column));
    };
    const int idPlace = m_poClass->placeOf("id");

    // Naming the last value makes room for all of them.
    std::string sql = "SELECT id FROM " + m_poClass->table() + " WHERE " + value("id") + " IS " + value("id");
    for (size_t i = 0; i + 1 < key.size(); ++i)
        sql += " AND " + key[i] + "=" + value(key[i]);
    if (compareType == CT_Equal)
        sql += " AND " + key.back() + "=" + value(key.back());
    else if (!special.match.empty())
        sql += " AND " + special.match;
    else
        sql += " AND " + key.back() + (isDescending ? "<=" : ">=") + value(key.back());
    sql += special.condition + " ORDER BY " + key.back() + (isDescending ? " DESC, id DESC" : ", id");

    store().changes().flush();
    StatementC& rows = store().statement(sql);
    RunC run(rows);
    m_poClass->write(probe, rows, m_poFile);
    rows.bind(idPlace, std::int64_t(probe.GetUniqueId()));
    long found = -1;
    while (rows.step()) {
        const long place = list.placeOf(static_cast<unsigned>(rows.integer(0)));
        if (place < 0 || !list.isThere(place))
            continue;
        found = found < 0 ? place : std::min(found, place);
        if (compareType != CT_Equal)
            break;
    }
    return found;
}

}  // namespace ODM
