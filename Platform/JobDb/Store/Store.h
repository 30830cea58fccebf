#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "Store/Changes.h"
#include "Store/Class.h"
#include "Store/FileEntry.h"
#include "Store/Selection.h"

/**
 * StoreC is one open file. These classes work together in it:
 *
 *   SqliteC      the SQLite database that the file is
 *   ClassC       how the objects of a class become rows; Table.h makes it of a list of columns
 *   FileEntryC   the objects of the file that are in memory; references find them there
 *   ChangesC     which objects the transactions have changed; writes their rows or takes the changes back
 *   SelectionC   the lists through which iterators walk; QueryC makes them of filters and a sort criterion
 *
 * Every setter of an object tells ChangesC before it changes a field. The row is written before the next
 * selection, or when TransactionsC makes a checkpoint or commits in all open files.
 */
namespace ODM {

/** One open file, shared by every DbDatabaseC on it. */
class StoreC {
public:
    /** The store of the file, which is opened unless it is open already. Throws when it cannot be opened. */
    static StoreC& Open(const std::string& hostPath);
    /** Null while the file is closed. */
    static StoreC* Find(const std::string& hostPath);
    static const std::vector<std::unique_ptr<StoreC>>& Opened();
    /** Closes the files that no DbDatabaseC uses any more; with `all`, at the end of the process, every file.
     * Does nothing inside a transaction. */
    static void CloseUnused(bool all = false);

    explicit StoreC(const std::string& hostPath);
    ~StoreC();

    void addUser() { ++m_uUsers; }
    void removeUser() { --m_uUsers; }

    const std::string& path() const { return m_sPath; }
    FileEntryC& file() { return *m_poFile; }
    ChangesC& changes() { return m_oChanges; }
    SqliteC& sqlite() { return m_oSqlite; }

    /** Stores a new object, with the fields of the source when there is one. */
    DbObjectC* create(const ClassC& objects, const DbObjectC* source);
    /** Fills the object from its row; false when there is none. */
    bool read(DbObjectC& object);
    /** Reads an object whose changes were taken back. False when the file cannot be read now. */
    bool readAgain(DbObjectC& object);
    /** Writes the object's row, or removes it. */
    void write(DbObjectC& object);
    void commit();

    /** From beginReading to endReading the file stays locked: to lock it for each row takes
     * longer than to read the row. */
    void beginReading();
    void endReading() { m_oReading.reset(); }

    /** The prepared statement with this text, kept until the file closes. */
    StatementC& statement(const std::string& sql);
    /** The unique ids that a statement finds when the number is bound as its value. */
    std::vector<unsigned> idsOf(const std::string& sql, unsigned number);
    unsigned long count(const QueryC& query);
    std::shared_ptr<const SelectionC> select(const QueryC& query, const ClassC& objects);
    std::shared_ptr<const SelectionC> select(const std::string& text, std::vector<const ClassC*> classes,
                                             const std::function<StatementC()>& prepare, bool showsMarked);
    std::shared_ptr<const ViewC> view(const QueryC& query, const ClassC& objects);
    /** Forgets a selection that was ended before it was complete, so that
     * nobody gets it for an equal query. */
    void forget(const SelectionC& selection);
    /** Must be called before the tables change: reads open selections to their end. */
    void settle();

    void tell(const EventC& event);
    std::vector<DatabaseObserverI*> observers;

private:
    /** The selection that was made for the same text since the last write, otherwise a new one. */
    template <class Selection, class Make>
    std::shared_ptr<const Selection> recall(const std::string& text, const Make& make);

    struct StatementsC {
        StatementC read;
        StatementC insert;
        StatementC update;
        StatementC remove;
    };

    StatementsC& statementsOf(const ClassC& objects);

    std::string m_sPath;
    SqliteC m_oSqlite;
    FileEntryC* m_poFile = nullptr;
    ChangesC m_oChanges{*this};
    size_t m_uUsers = 0;
    /** The next unique id as the file has it. */
    unsigned m_uStoredNextId = 1;
    /** The file is locked while this statement stands on its row. */
    StatementC m_oReading;
    std::unordered_map<const ClassC*, StatementsC> m_aoByClass;
    std::unordered_map<std::string, StatementC> m_aoStatements;
    /** The last counts and selections, by the text of their query. Forgotten as
     * soon as something is written. */
    std::unordered_map<std::string, unsigned long> m_auCounts;
    std::vector<std::pair<std::string, std::shared_ptr<const SelectionC>>> m_apoSelections;
    std::vector<std::weak_ptr<const SnapshotC>> m_apoOpenSnapshots;
};

}  // namespace ODM
