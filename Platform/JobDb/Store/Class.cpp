/*
 * Builds the SQL text for a class from its column list and traits. placeOf numbers the parameters
 * for insert and update alike, so values bound once by these numbers fit either statement. For
 * three columns named data, station and backsight, the insert ends in VALUES(?1,?2,?3,?4), with
 * the id as ?4.
 */
#include "Store/Class.h"

#include <algorithm>

namespace ODM {

int ClassC::placeOf(const std::string& column) const
{
    const auto found = std::find_if(m_aoColumns.begin(), m_aoColumns.end(),
                                    [&](const ColumnC& known) { return known.name == column; });
    // The id stands behind all others.
    return static_cast<int>(found - m_aoColumns.begin()) + 1;
}

const std::vector<std::string>& ClassC::sortColumns(int criterion) const
{
    // Static because the function returns a reference, which must outlive the call.
    static const std::vector<std::string> s_byId = {"id"};
    for (const SortKeyC& key : m_oTraits.keys)
        if (key.criterion == criterion)
            return key.columns;
    return s_byId;
}

// The text holds several statements when there are indexes. For a table x, the index "unique
// (a,b)" becomes CREATE UNIQUE INDEX x_1 ON x(a,b), with the leading word cut off.
std::string ClassC::createSql() const
{
    std::string sql = "CREATE TABLE " + table() + "(id INTEGER PRIMARY KEY";
    for (const ColumnC& column : m_aoColumns)
        sql += ", " + column.name + " " + column.type;
    sql += ")";
    int number = 0;
    for (const std::string& index : m_oTraits.indexes) {
        const bool isUnique = index.starts_with("unique ");
        sql += (isUnique ? "; CREATE UNIQUE INDEX " : "; CREATE INDEX ") + table() + "_" +
               std::to_string(++number) + " ON " + table() +
               index.substr(isUnique ? std::string("unique ").size() : 0);
    }
    return sql;
}

std::string ClassC::insertSql() const
{
    std::string names;
    std::string places;
    for (const ColumnC& column : m_aoColumns) {
        names += column.name + ",";
        places += "?" + std::to_string(placeOf(column.name)) + ",";
    }
    return "INSERT INTO " + table() + "(" + names + "id) VALUES(" + places + "?" +
           std::to_string(placeOf("id")) + ")";
}

std::string ClassC::updateSql() const
{
    std::string settings;
    for (const ColumnC& column : m_aoColumns)
        settings += (settings.empty() ? "" : ",") + column.name + "=?" + std::to_string(placeOf(column.name));
    return "UPDATE " + table() + " SET " + settings + " WHERE id=?" + std::to_string(placeOf("id"));
}

// Derived columns are left out, so the positions in the result can differ from those of placeOf;
// the id is still last.
std::string ClassC::readSql() const
{
    std::string names;
    for (const ColumnC& column : m_aoColumns)
        if (!column.isDerived)
            names += column.name + ",";
    return "SELECT " + names + "id FROM " + table() + " WHERE id=?1";
}

}  // namespace ODM
