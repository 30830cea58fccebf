/*
 * Holds the opened database files, one store for each path, and moves objects between memory and
 * their tables. A new object is only noted in the changes and gets its id; write() later turns its
 * state into an insert, an update or a delete, and commit() stores the next free id along with it.
 * Counts and lists are remembered by the text of their query until settle() drops them. Requests
 * for counts and lists flush pending changes first, so that the answers include them.
 */
#include "Store/Store.h"

#include <algorithm>
#include <set>
#include <utility>

#include "Store/Query.h"
#include "Store/Schema.h"
#include "Store/Transactions.h"
#include "UTL_Log.h"

namespace ODM {

namespace {

constexpr size_t KEPT_SELECTIONS = 8;
/** The highest unique id, far more than a job ever needs. Lists have an array by unique id: a damaged file
 * must not make it take all memory. */
constexpr std::int64_t MOST_IDS = 100'000'000;

// Stores are held by pointer so that their addresses stay the same when the vector grows: each
// file entry is given a reference to its store.
std::vector<std::unique_ptr<StoreC>> s_apoStores;

}  // namespace

StoreC& StoreC::Open(const std::string& hostPath)
{
    if (StoreC* store = Find(hostPath))
        return *store;
    // If the constructor throws, nothing is added, and the next call tries to open the file again.
    s_apoStores.push_back(std::make_unique<StoreC>(hostPath));
    return *s_apoStores.back();
}

StoreC* StoreC::Find(const std::string& hostPath)
{
    // Paths are compared as plain text, so callers must spell the path of a file in one way.
    for (const auto& store : s_apoStores)
        if (store->path() == hostPath)
            return store.get();
    return nullptr;
}

const std::vector<std::unique_ptr<StoreC>>& StoreC::Opened() { return s_apoStores; }

void StoreC::CloseUnused(bool all)
{
    // Inside a transaction nothing is closed, not even with `all`. Outside, `all` also closes
    // stores that still have users.
    if (TransactionsC::Depth() == 0)
        std::erase_if(s_apoStores, [all](const auto& store) { return all || store->m_uUsers == 0; });
}

StoreC::StoreC(const std::string& hostPath) : m_sPath(hostPath), m_oSqlite(hostPath, SqliteC::READ_WRITE)
{
    // The check must come first: it refuses files that are not ours before anything is written to
    // them, and its answer tells where the upgrade starts.
    UpgradeSchema(m_oSqlite, CheckSchema(m_oSqlite));
    // After each commit the file alone is complete, and safe against a loss of power.
    m_oSqlite.run("PRAGMA journal_mode=DELETE; PRAGMA synchronous=EXTRA; PRAGMA temp_store=MEMORY");
    m_oReading = StatementC(m_oSqlite.get(), "SELECT 1 FROM meta");
    StatementC meta(m_oSqlite.get(), "SELECT number, next_id FROM meta");
    // With a wrong next id, unique ids in use would be given again.
    if (!meta.step() || meta.integer(1) <= JOB_ID || meta.integer(1) > MOST_IDS)
        throw DbErrorC(DbErrorC::EK_Damaged, "damaged database");
    m_poFile = &FileEntryC::Of(hostPath, meta.integer(0));
    m_uStoredNextId = static_cast<unsigned>(meta.integer(1));
    // The file entry may have given ids beyond the stored one. If it stands at 60 and the file at
    // 57, numbering goes on at 60, and the next commit sees the difference to m_uStoredNextId and
    // stores it.
    m_poFile->nextId = std::max(m_poFile->nextId, m_uStoredNextId);
    // The entry learns of the store last, when nothing above can fail any more.
    m_poFile->open(*this);
}

StoreC::~StoreC()
{
    if (!m_poFile)
        return;
    // Open snapshots read through this connection, so they take their remaining rows before it
    // closes.
    settle();
    m_poFile->close();
}

void StoreC::beginReading()
{
    try {
        // The statement stays on its row without a reset, which keeps SQLite's read transaction
        // open: until the reset, no other program can commit a change to the file. As `meta` has
        // one row, a second step without a reset would end the read.
        m_oReading.step();
    } catch (const DbErrorC&) {
        // The first object that is read brings the same error, there where somebody can handle it.
    }
}

DbObjectC* StoreC::create(const ClassC& objects, const DbObjectC* source)
{
    std::unique_ptr<DbObjectC> made = objects.make();
    DbObjectC* object = made.get();
    if (source)
        objects.assign(*object, *source);
    made->m_eState = DbObjectC::OS_New;
    // Nothing reaches the file yet. The raw pointer is used from here on because `made` is empty
    // after the move.
    m_oChanges.note(*object);
    m_poFile->add(std::move(made), m_poFile->nextId++);
    return object;
}

StoreC::StatementsC& StoreC::statementsOf(const ClassC& objects)
{
    StatementsC& statements = m_aoByClass[&objects];
    // The four statements of a class are compiled at its first use and serve all its later
    // objects.
    if (statements.read)
        return statements;
    statements.read = StatementC(m_oSqlite.get(), objects.readSql());
    statements.insert = StatementC(m_oSqlite.get(), objects.insertSql());
    statements.update = StatementC(m_oSqlite.get(), objects.updateSql());
    statements.remove = StatementC(m_oSqlite.get(), objects.removeSql());
    return statements;
}

bool StoreC::read(DbObjectC& object)
{
    StatementC& row = statementsOf(object.GetClass()).read;
    RunC run(row);
    row.bind(1, std::int64_t(object.m_uId));
    const bool isThere = row.step();
    if (isThere)
        object.GetClass().read(object, row, *m_poFile);
    // A missing row is no error: the object keeps its values in memory and is marked as deleted.
    object.m_eState = isThere ? DbObjectC::OS_Stored : DbObjectC::OS_Deleted;
    return isThere;
}

void StoreC::write(DbObjectC& object)
{
    // Counted before the attempt, so SelectionC::isThere looks into the table again even if the
    // write fails halfway.
    m_poFile->noteWrite();
    StatementsC& statements = statementsOf(object.GetClass());
    if (object.m_eState == DbObjectC::OS_Deleted) {
        statements.remove.bind(1, std::int64_t(object.m_uId));
        statements.remove.run();
        return;
    }
    StatementC& row = object.m_eState == DbObjectC::OS_New ? statements.insert : statements.update;
    object.GetClass().write(object, row, m_poFile);
    row.bind(object.GetClass().placeOf("id"), std::int64_t(object.m_uId));
    row.run();
    // Set only after the run has succeeded: an object whose insert failed is still new and will be
    // inserted, not updated, at the next try.
    object.m_eState = DbObjectC::OS_Stored;
}

bool StoreC::readAgain(DbObjectC& object)
{
    try {
        // The result of read() is left aside: true also covers an object that no longer exists,
        // and false means that reading failed.
        read(object);
        return true;
    } catch (const DbErrorC&) {
        return false;
    }
}

void StoreC::commit()
{
    // The next unique id is committed together with the objects that have used the ids before it.
    const unsigned next = m_poFile->nextId;
    if (next != m_uStoredNextId) {
        StatementC& write = statement("UPDATE meta SET next_id=?1");
        write.bind(1, std::int64_t(next));
        write.run();
    }
    statement("COMMIT").run();
    // Remembered only once COMMIT has succeeded; after a failure the next attempt writes the id
    // again.
    m_uStoredNextId = next;
}

StatementC& StoreC::statement(const std::string& sql)
{
    // Statements are kept as long as the store, so values belong in parameters: a text with values
    // in it would add an entry for each of them. If compiling throws, the entry stays empty and
    // the next call tries again.
    StatementC& statement = m_aoStatements[sql];
    if (!statement)
        statement = StatementC(m_oSqlite.get(), sql);
    return statement;
}

std::vector<unsigned> StoreC::idsOf(const std::string& sql, unsigned number)
{
    std::vector<unsigned> ids;
    StatementC& rows = statement(sql);
    RunC run(rows);
    rows.bind(1, std::int64_t(number));
    // The ids are collected before returning, which leaves the shared statement free for the next
    // caller.
    while (rows.step())
        ids.push_back(m_poFile->given(rows.integer(0)));
    return ids;
}

unsigned long StoreC::count(const QueryC& query)
{
    m_oChanges.flush();
    const QueryC::WrittenT written = query.write("count(*)");
    const std::string text = written.text();
    // A count stays valid until settle() clears the map.
    if (const auto known = m_auCounts.find(text); known != m_auCounts.end())
        return known->second;
    StatementC row = written.prepare(m_oSqlite);
    row.step();
    return m_auCounts[text] = static_cast<unsigned long>(row.integer(0));
}

std::shared_ptr<const SelectionC> StoreC::select(const QueryC& query, const ClassC& objects)
{
    const QueryC::WrittenT written = query.write("t.id");
    return select(
        written.text(), {&objects}, [&] { return written.prepare(m_oSqlite); }, query.showsMarked());
}

std::shared_ptr<const SelectionC> StoreC::select(const std::string& text, std::vector<const ClassC*> classes,
                                                 const std::function<StatementC()>& prepare, bool showsMarked)
{
    return recall<SnapshotC>(text, [&] {
        const auto snapshot =
            std::make_shared<const SnapshotC>(*m_poFile, std::move(classes), prepare(), showsMarked);
        // The store only watches its snapshots and does not keep them alive here. Those that
        // nobody holds any more are swept out whenever a new one is made.
        std::erase_if(m_apoOpenSnapshots, [](const auto& open) { return open.expired(); });
        m_apoOpenSnapshots.push_back(snapshot);
        return snapshot;
    });
}

std::shared_ptr<const ViewC> StoreC::view(const QueryC& query, const ClassC& objects)
{
    // The prefix keeps views apart from snapshots of the same query: recall() casts to the wanted
    // type without checking it.
    return recall<ViewC>("view of " + query.write("t.id").text(),
                         [&] { return std::make_shared<const ViewC>(*m_poFile, objects, query); });
}

template <class Selection, class Make>
std::shared_ptr<const Selection> StoreC::recall(const std::string& text, const Make& make)
{
    m_oChanges.flush();
    for (const auto& [known, selection] : m_apoSelections)
        if (known == text)
            return std::static_pointer_cast<const Selection>(selection);
    const std::shared_ptr<const Selection> selection = make();
    // The list made first goes first, however often it was used. Iterators that hold it keep it
    // alive, and a dropped snapshot is still settled through m_apoOpenSnapshots.
    if (m_apoSelections.size() == KEPT_SELECTIONS)
        m_apoSelections.erase(m_apoSelections.begin());
    m_apoSelections.emplace_back(text, selection);
    return selection;
}

void StoreC::forget(const SelectionC& selection)
{
    // Holders can go on using the list; the next request for the same text makes a new one.
    std::erase_if(m_apoSelections, [&](const auto& known) { return known.second.get() == &selection; });
}

void StoreC::settle()
{
    m_auCounts.clear();
    m_apoSelections.clear();
    // Remembered or not, each snapshot still held is read to its end here, before a write can
    // change its rows. SnapshotC::settle keeps a DbErrorC to itself, so a list that cannot be read
    // does not stop the others.
    for (const auto& open : std::exchange(m_apoOpenSnapshots, {}))
        if (const auto snapshot = open.lock())
            snapshot->settle();
}

void StoreC::tell(const EventC& event)
{
    DbObjectC* now = event.object.Ptr();
    const DbDatabaseEventC told(event.kind, event.eventId, now, event.former.get());
    // The list has an observer once for each database on this file at which it is registered, and an observer
    // may take others out of the list while it is told.
    for (DatabaseObserverI* observer : std::set(observers.begin(), observers.end()))
        if (std::find(observers.begin(), observers.end(), observer) != observers.end())
            try {
                observer->OnDatabaseEvent(told);
            } catch (const DbErrorC& error) {
                // The changes are stored already: an observer's error must not look like a failed commit.
                UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_FAILED_CHECK, "observer: %s",
                                         error.GetErrorString());
            }
}

}  // namespace ODM
