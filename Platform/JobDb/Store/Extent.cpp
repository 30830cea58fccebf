/*
 * Runs the queries behind sets and extents and moves iterators over the lists they give. select
 * joins the set's own filter, the caller's filter and the order into one query, and take puts the
 * iterator on the resulting selection, where moveTo passes over entries that are no longer there.
 * find works on the iterator's list: it asks SQL for the ids that fit a probe and then looks for
 * their places in that list. Database access goes through store(), which throws when no database
 * is open.
 */
#include "ODM/Database.h"
#include "Store/Query.h"
#include "Store/Store.h"

namespace ODM {

namespace {

/** As long as this object lives, the tester can end what SQLite is doing. */
class TestedC {
public:
    TestedC(sqlite3* database, DbAbortTesterI* tester) : m_poDatabase(database), m_poTester(tester)
    {
        constexpr int OPERATIONS = 100000;
        const auto test = [](void* self) { return static_cast<int>(static_cast<TestedC*>(self)->test()); };
        // SQLite calls the handler after about this many steps of its virtual machine and
        // interrupts the statement when the answer is not 0. Without a tester no handler is set,
        // so test never meets a null one.
        if (tester)
            sqlite3_progress_handler(database, OPERATIONS, test, this);
    }
    // SQLite holds the address of this object, and the destructor of a copy would remove the
    // handler too early.
    TestedC(const TestedC&) = delete;
    TestedC& operator=(const TestedC&) = delete;
    ~TestedC() { sqlite3_progress_handler(m_poDatabase, 0, nullptr, nullptr); }

    bool isEnded() const { return m_bEnded; }

private:
    // Once the tester has said yes, it is not asked again. isEnded then lets take tell this
    // interruption from a real error.
    bool test() { return m_bEnded = m_bEnded || m_poTester->TestForAbort(); }

    sqlite3* m_poDatabase;
    DbAbortTesterI* m_poTester;
    bool m_bEnded = false;
};

}  // namespace

void DbIterator_Ref_BaseC::setSelection(std::shared_ptr<const SelectionC> selection)
{
    m_poSelection = std::move(selection);
    Reset();
}

// From the end the search runs backwards, so missing entries are skipped towards the inside of the
// list in both cases.
void DbIterator_Ref_BaseC::Reset(bool toEnd)
{
    m_bBeforeFirst = false;
    if (m_poSelection)
        moveTo(toEnd ? m_poSelection->last() : m_poSelection->first(), toEnd ? -1 : 1);
}

// find can leave the iterator before the first entry. That counts as a valid position here, and
// the step leads to the first entry instead of an error.
void DbIterator_Ref_BaseC::Advance()
{
    if (!Not_done() && !m_bBeforeFirst)
        throw DbErrorC(DbErrorC::EK_NoEntry, "the list has no current entry");
    if (m_bBeforeFirst)
        Reset();
    else
        moveTo(m_iPlace + 1, 1);
}

void DbIterator_Ref_BaseC::StepBack()
{
    if (!Not_done())
        throw DbErrorC(DbErrorC::EK_NoEntry, "the list has no current entry");
    moveTo(m_iPlace - 1, -1);
}

// With four entries, the last one gives 3/4; 1 is answered only when there is no current entry.
double DbIterator_Ref_BaseC::GetPart() const
{
    return Not_done() ? static_cast<double>(m_iPlace) / static_cast<double>(m_poSelection->last() + 1) : 1;
}

// Goes on in the given direction until an entry is there or the list ends. At the end the place
// becomes -1 and the element an empty reference.
void DbIterator_Ref_BaseC::moveTo(long place, long direction)
{
    while (m_poSelection->has(place) && !m_poSelection->isThere(place))
        place += direction;
    m_iPlace = m_poSelection->has(place) ? place : -1;
    m_oElement = Not_done() ? m_poSelection->reference(place) : DbRefAnyC();
}

DbRefAnyC DbIterator_Ref_BaseC::GetElement() const
{
    // Ptr reads the object, which then stays in memory while the iterator stands on it.
    m_oElement.Ptr();
    return m_oElement;
}

// A null database is accepted here; the error comes with the first call that needs store().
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
    // A new member may not have its row yet, and the set would look empty without this. One step
    // is enough, since any row settles the answer.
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
    // Only lists on the screen have a tester, and a list on the screen needs but the
    // entries around the current one.
    if (tester && query.isByKey())
        take(store().view(query, *m_poClass), iterator, tester);
    else
        take(store().select(query, *m_poClass), iterator, tester);
}

void DbExtentBaseC::take(const std::shared_ptr<const SelectionC>& selection, DbIterator_Ref_BaseC& iterator,
                         DbAbortTesterI* tester) const
{
    // Must live while setSelection runs, because finding the first entry can make SQLite work.
    const TestedC tested(store().sqlite().get(), tester);
    try {
        iterator.setSelection(selection);
    } catch (const DbErrorC&) {
        // An error that the tester did not cause goes on to the caller. After an abort the
        // selection is stopped, the store drops it, and the iterator starts again on the same
        // selection.
        if (!tested.isEnded())
            throw;
        selection->stop();
        store().forget(*selection);
        iterator.setSelection(selection);
    }
}

DbRefAnyC DbExtentBaseC::refForId(unsigned long id) const
{
    const DbRefAnyC reference = store().file().link(m_poClass, static_cast<unsigned>(id));
    // Ptr tries to get the object, so an id without one gives an empty reference instead of one
    // that fails later.
    return reference.Ptr() ? reference : DbRefAnyC();
}

bool DbExtentBaseC::find(DbIterator_Ref_BaseC& iterator, const DbObjectC& probe,
                         const DbAnySortCriterionC* criterion, int compareType,
                         const DbAnySortCriterionC* listCriterion) const
{
    // A list that the iterator already has from this file is searched as it stands, with its own
    // filter and order. Otherwise a new one is made of the whole set.
    if (!iterator.m_poSelection || &iterator.m_poSelection->file() != m_poFile)
        select(nullptr, listCriterion ? listCriterion : criterion, iterator, nullptr);
    const SelectionC& list = *iterator.m_poSelection;
    // Ids mean something only within one file, so a probe from elsewhere is looked up as 0, the id
    // of an object that has never been stored.
    const long place = compareType == CT_Same ? list.placeOf(probe.m_poFile == m_poFile ? probe.m_uId : 0)
                                              : placeOfKey(list, probe, criterion, compareType);
    if (place < 0 || !list.isThere(place))
        return false;
    // The comparison subtracts 1 for CT_StepBefore and 0 otherwise. A match at place 5 then leads
    // to 4, or further back if 4 is not there. A match at place 0 leaves no entry, and the flag
    // lets the next Advance begin at the first.
    iterator.moveTo(place - (compareType == CT_StepBefore), -1);
    iterator.m_bBeforeFirst = !iterator.Not_done();
    return true;
}

long DbExtentBaseC::placeOfKey(const SelectionC& list, const DbObjectC& probe,
                               const DbAnySortCriterionC* criterion, int compareType) const
{
    // The order decides which neighbour is found when the key itself is missing. For the probe 7,
    // an ascending list 2, 6, 9 gives 9, and the descending 9, 6, 2 gives 6.
    const bool isDescending = criterion && criterion->GetSortOrder() == SO_Descending;
    const std::vector<std::string>& key =
        m_poClass->sortColumns(criterion ? criterion->GetSortCriterion() : 0);
    const DbObjectC::ProbeC special = probe.GetProbe();
    // Cuts off what follows the column name, such as COLLATE NAME_ORDER, because placeOf knows
    // bare names.
    const auto columnOf = [](const std::string& part) { return part.substr(0, part.find(' ')); };
    const auto value = [&](const std::string& part) {
        return "?" + std::to_string(m_poClass->placeOf(columnOf(part)));
    };
    const int idPlace = m_poClass->placeOf("id");

    // The id is the last value of the probe: once the statement names it, all
    // values before it can be bound, too.
    std::string condition = value("id") + " IS " + value("id");
    for (size_t i = 0; i + 1 < key.size(); ++i)
        condition += " AND " + key[i] + "=" + value(key[i]);
    // CT_Equal compares the bare column, without the collation of the key. For other types the
    // probe's own match, if it has one, replaces the comparison of the last column; its additional
    // condition is appended in either case.
    if (compareType == CT_Equal)
        condition += " AND " + columnOf(key.back()) + "=" + value(key.back());
    else if (!special.match.empty())
        condition += " AND " + special.match;
    else
        condition += " AND " + key.back() + (isDescending ? "<=" : ">=") + value(key.back());

    // Starting from the query of the list keeps its filters, so the search looks among the same
    // objects.
    QueryC query = list.query();
    query.whereProbe(condition + special.condition, idPlace);
    // CT_Equal wants the first entry of the list that has the key: the loop below looks at all that have it.
    if (compareType != CT_Equal)
        query.order(criterion);
    store().changes().flush();
    StatementC rows = query.prepare(store().sqlite(), "t.id");
    m_poClass->write(probe, rows, m_poFile);
    rows.bind(idPlace, std::int64_t(probe.GetUniqueId()));
    long found = -1;
    while (rows.step()) {
        const long place = list.placeOf(m_poFile->given(rows.integer(0)));
        if (place < 0 || !list.isThere(place))
            continue;
        found = found < 0 ? place : std::min(found, place);
        // In a sorted query the first row that is also in the list is the nearest to the probe.
        // Unsorted rows must all be seen: places 7 and 3 give 3.
        if (query.isSorted())
            break;
    }
    return found;
}

}  // namespace ODM
