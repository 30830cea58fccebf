#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "Store/Changes.h"
#include "Store/Class.h"
#include "Store/FileEntry.h"
#include "Store/Selection.h"

namespace ODM {

/** One open file, shared by every DbDatabaseC on it. */
class StoreC {
public:
    /** Opens the file, or takes the store it is open in. Throws when it cannot be opened. */
    static StoreC& Open(const std::string& hostPath);
    /** Null while the file is closed. */
    static StoreC* Find(const std::string& hostPath);
    static const std::vector<std::unique_ptr<StoreC>>& Opened();
    /** Closes what nobody uses any more; at the end of the process everything. */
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
    /** After a return to an earlier state. False when that is not possible now. */
    bool readAgain(DbObjectC& object);
    /** Writes the object's row, or removes it. */
    void write(DbObjectC& object);
    void commit();

    /** Between them the file is locked once: to lock it for each row takes longer than reading the row. */
    void beginReading();
    void endReading() { m_oReading.reset(); }

    /** A prepared statement that is kept. */
    StatementC& statement(const std::string& sql);
    /** The ids that a statement finds for a number. */
    std::vector<unsigned> idsOf(const std::string& sql, unsigned number);
    unsigned long count(const QueryC& query);
    std::shared_ptr<const SelectionC> select(const QueryC& query, const ClassC& objects);
    std::shared_ptr<const SelectionC> select(const std::string& text, std::vector<const ClassC*> classes,
                                             const std::function<StatementC()>& prepare, bool showsMarked);
    std::shared_ptr<const ViewC> view(const QueryC& query, const ClassC& objects);
    /** The selection is not that of its text. */
    void forget(const SelectionC& selection);
    /** Reads open selections to their end, since their tables are about to change. */
    void settle();

    void tell(const EventC& event);
    std::vector<DatabaseObserverI*> observers;

private:
    /** The selection of this text since the last write, else the one that is made. */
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
    /** The file is locked while it stands on its row. */
    StatementC m_oReading;
    std::unordered_map<const ClassC*, StatementsC> m_aoByClass;
    std::unordered_map<std::string, StatementC> m_aoStatements;
    /** The last counts and selections, by their text. Forgotten as soon as something is written. */
    std::unordered_map<std::string, unsigned long> m_auCounts;
    std::vector<std::pair<std::string, std::shared_ptr<const SelectionC>>> m_apoSelections;
    std::vector<std::weak_ptr<const SnapshotC>> m_apoOpenSnapshots;
};

}  // namespace ODM
