#pragma once

#include <memory>
#include <string>
#include <vector>

#include "ODM/Object.h"
#include "ODM/Transaction.h"
#include "Store/Sqlite.h"

namespace ODM {

/** Sorts a column as all lists of names are sorted. No index helps with that: it is for classes of
 * which a job has few objects. */
inline std::string InNameOrder(const std::string& column) { return column + " COLLATE NAME_ORDER"; }

/** The columns by which a sort criterion sorts. Find looks for the key in the last of them, among the objects
 * that are equal to the probe in all others. */
struct SortKeyC {
    int criterion;
    std::vector<std::string> columns;
};

/** How the objects of a class are stored and found, beside their columns. */
struct TraitsC {
    std::string table;
    std::vector<SortKeyC> keys = {};
    /** What CREATE INDEX takes after the table's name; "unique" may stand before it. */
    std::vector<std::string> indexes = {};
    /** SQL condition that is true unless an object is marked deleted. */
    std::string visible = {};
    /** Objects of the class stay in memory until the file closes. */
    bool isLasting = false;
    /** Number of the class in change events; with DCI_None observers do not hear of its changes. */
    DomainClassIDEnumT eventId = DCI_None;
};

/** A derived column is written for queries and never read. */
struct ColumnC {
    std::string name;
    const char* type;
    bool isDerived;
};

/** How the objects of one class are stored. */
class ClassC {
public:
    virtual ~ClassC() = default;

    const TraitsC& traits() const { return m_oTraits; }
    const std::string& table() const { return m_oTraits.table; }
    const std::vector<ColumnC>& columns() const { return m_aoColumns; }
    /** Number of the column among the values that `write` binds, from 1 on; "id" comes behind all others. */
    int placeOf(const std::string& column) const;
    /** The columns by which the criterion sorts; the unique id when it has none. */
    const std::vector<std::string>& sortColumns(int criterion) const;

    /** The SQL statements of the table. To insert and update, the caller binds the unique id behind the
     * values of `write`. */
    std::string createSql() const;
    std::string insertSql() const;
    std::string updateSql() const;
    std::string removeSql() const { return "DELETE FROM " + table() + " WHERE id=?1"; }
    std::string readSql() const;

    virtual std::unique_ptr<DbObjectC> make() const = 0;
    virtual std::unique_ptr<DbObjectC> copy(const DbObjectC& object) const = 0;
    /** Copies the fields, not the identity. */
    virtual void assign(DbObjectC& to, const DbObjectC& from) const = 0;
    /** Binds the columns. References to objects of another file become 0. */
    virtual void write(const DbObjectC& object, StatementC& statement, const FileEntryC* file) const = 0;
    /** Reads the columns that are not derived. */
    virtual void read(DbObjectC& object, const StatementC& row, FileEntryC& file) const = 0;

    /** The classes of a job database. */
    static const std::vector<const ClassC*>& All();

protected:
    ClassC(TraitsC traits, std::vector<ColumnC> columns)
        : m_oTraits(std::move(traits)), m_aoColumns(std::move(columns))
    {
    }

private:
    TraitsC m_oTraits;
    std::vector<ColumnC> m_aoColumns;
};

}  // namespace ODM
