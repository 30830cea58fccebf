#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <unordered_map>

#include "ODM/Object.h"

namespace ODM {

/**
 * One database for the life of the process: its file and the random number that the file carries. References
 * hold it, so they work again after closing and reopening, and never reach another database put in the file's
 * place.
 */
class FileEntryC {
public:
    static FileEntryC& Of(const std::string& hostPath, std::int64_t number);

    /** Null while the file is closed. */
    StoreC* store() const { return m_poStore; }
    void open(StoreC& store) { m_poStore = &store; }
    /** The file closes: objects that somebody holds stay as shells, to be filled again after the next
     * opening. */
    void close();

    /** The object, in memory; null when it is not in the database now. */
    DbObjectC* find(const ClassC& objects, unsigned id);
    DbRefAnyC link(const ClassC* objects, unsigned id);
    /** The unique id when the reference names an object of this file, else 0. */
    static unsigned IdIn(const FileEntryC* file, const DbRefAnyC& reference)
    {
        return reference.m_poFile == file ? reference.m_uId : 0;
    }

    /** The unique id as a row has it. Throws for one that the file never gave. */
    unsigned given(std::int64_t id) const;

    /** Takes a new object in, under its own id. */
    void add(std::unique_ptr<DbObjectC> object, unsigned id);
    /** The last holder of an object has gone. */
    void released(DbObjectC& object);
    /** The transaction has ended: frees what nobody holds any more. */
    void sweep();

    /** Counts what is written, so that a selection knows whether its objects may have gone. */
    std::uint64_t writes() const { return m_uWrites; }
    void noteWrite() { ++m_uWrites; }

    /** Unique ids are never used again, not even those of work that was taken back. */
    unsigned nextId = 1;
    /** Texts that last as long as the process. */
    std::map<std::string, StringC> parameters;

private:
    void free(DbObjectC& object);
    void freeUnheld(unsigned id);

    StoreC* m_poStore = nullptr;
    std::uint64_t m_uWrites = 0;
    std::unordered_map<unsigned, std::unique_ptr<DbObjectC>> m_apoObjects;
    // Objects without a holder. Of those that were only read the oldest go, so that a walk through a large
    // job takes no memory; what the transaction has changed it may have to take back.
    std::deque<unsigned> m_auRead;
    std::vector<unsigned> m_auChanged;
};

}  // namespace ODM
