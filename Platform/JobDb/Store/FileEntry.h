#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <string>
#include <unordered_map>

#include "ODM/Object.h"

namespace ODM {

/**
 * What the process knows of one database as long as the process runs, even while the file is closed:
 * above all its objects in memory. The path and a random number in the file identify the database.
 * References point to this entry, so they work again after closing and reopening, and never reach another
 * database put in the file's place.
 */
class FileEntryC {
public:
    static FileEntryC& Of(const std::string& hostPath, std::int64_t number);

    /** Null while the file is closed. */
    StoreC* store() const { return m_poStore; }
    void open(StoreC& store) { m_poStore = &store; }
    /** Called when the file closes. Objects that somebody holds stay as shells, to be filled
     * again after the next opening. */
    void close();

    /** The object with this unique id, read into memory if necessary. Null when the database does not have it
     * now, and while the file is closed. */
    DbObjectC* find(const ClassC& objects, unsigned id);
    /** A reference to the object, made without reading it; null for id 0. */
    DbRefAnyC link(const ClassC* objects, unsigned id);
    /** The unique id when the reference names an object of this file, else 0. */
    static unsigned IdIn(const FileEntryC* file, const DbRefAnyC& reference)
    {
        return reference.m_poFile == file ? reference.m_uId : 0;
    }

    /** The unique id that stands in a row. Throws for an id that the file has never given to an object. */
    unsigned given(std::int64_t id) const;

    /** Takes over a new object, which gets the unique id. */
    void add(std::unique_ptr<DbObjectC> object, unsigned id);
    /** Called when the last reference that held the object is gone. */
    void released(DbObjectC& object);
    /** Called when the outermost transaction has ended: frees the objects that nobody holds any more. */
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
    // Unique ids of objects that nobody holds any more. Of the objects that were only read the oldest are
    // freed, so that a walk through a large job takes little memory. Those that the transaction has changed
    // must stay, since it may take its changes back.
    std::deque<unsigned> m_auRead;
    std::vector<unsigned> m_auChanged;
};

}  // namespace ODM
