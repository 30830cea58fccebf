/*
 * Collects the conditions and the order of a selection and writes them as one SQL statement with
 * its values. setDistance() must come before order(), which decides whether the distance is used,
 * and order() before after(), which builds on the sort columns. write() lists the values in the
 * order of their question marks, and WrittenT::prepare() binds them in that order.
 */
#include "Store/Query.h"

#include "ODM/Filters.h"

namespace ODM {

void QueryC::where(const std::string& condition, std::vector<ValueT> values)
{
    m_aoOthers.push_back({condition, std::move(values)});
}

void QueryC::whereState(const std::string& condition, std::vector<ValueT> values)
{
    // Kept apart from the other conditions because write() repeats these for the main points.
    m_aoState.push_back({condition, std::move(values)});
}

void QueryC::whereOwner(const std::string& column, unsigned long id)
{
    where(column + "=?", {std::int64_t(id)});
    // The constant 0 is false, so nothing passes, not even rows that have 0 in the column.
    if (!id)
        where("0");
}

std::string QueryC::ListOf(const std::vector<unsigned long>& numbers)
{
    std::string list;
    for (const unsigned long number : numbers)
        list += (list.empty() ? "(" : ",") + std::to_string(number);
    // SQLite accepts the empty list "()", and no value is in it.
    return list.empty() ? "()" : list + ")";
}

void QueryC::add(const DbAnyFilterC* filter)
{
    if (filter)
        filter->AppendTo(*this);
}

void QueryC::order(const DbAnySortCriterionC* criterion)
{
    m_bFalling = criterion && criterion->GetSortOrder() == SO_Descending;
    m_asOrder = m_oClass.sortColumns(criterion ? criterion->GetSortCriterion() : 0);
    // The distance replaces only an order that begins with the frame, that is, by place. Other
    // criteria ignore it.
    m_bByDistance = !m_oDistance.condition.empty() && m_asOrder.front() == "frame";
    if (m_bByDistance)
        m_asOrder = {m_oDistance.condition};
    // The id makes the order unique, so that after() can continue exactly between entries that are
    // otherwise equal.
    if (m_asOrder.front() != "id")
        m_asOrder.push_back("id");
}

// Needs an order by columns, see isByKey(), since the values of a distance are not bound here. For
// a rising order by a, b and id, an object with a=3, b=5 and id 9 gives three parts: a>3; a=3 and
// b>5; a=3, b=5 and id>9.
std::vector<QueryC> QueryC::after(SqliteC& database, unsigned id) const
{
    std::string columns;
    for (const std::string& column : m_asOrder)
        columns += (columns.empty() ? "" : ",") + column;
    StatementC object(database, "SELECT " + columns + " FROM " + m_oClass.table() + " t WHERE id=?");
    object.bind(1, std::int64_t(id));
    std::vector<QueryC> parts;
    if (!object.step())
        return parts;
    const auto append = [&](const QueryC& equal, const std::string& condition, std::vector<ValueT> values) {
        parts.push_back(equal);
        parts.back().where(condition, std::move(values));
    };
    QueryC equal = *this;
    int place = 0;
    for (const std::string& column : m_asOrder) {
        const std::string own = "(SELECT " + column + " FROM " + m_oClass.table() + " t WHERE id=?)";
        // SQLite sorts null before all values.
        const bool isNull = object.isNull(place++);
        // In a falling order the nulls come last, so they also follow a value. They are farther
        // away than the smaller values and therefore go in first.
        if (m_bFalling && !isNull && column != "id")
            append(equal, column + " IS NULL", {});
        if (!isNull)
            append(equal, column + (m_bFalling ? "<" : ">") + own, {std::int64_t(id)});
        else if (!m_bFalling)
            append(equal, column + " IS NOT NULL", {});
        // IS also matches null with null, which "=" would not.
        equal.where(column + " IS " + own, {std::int64_t(id)});
    }
    return parts;
}

QueryC::WrittenT QueryC::write(const std::string& what) const
{
    // Without a search the probe is "1", so that each further condition can begin with AND.
    WrittenT written{
        "SELECT " + what + " FROM " + m_oClass.table() + " t WHERE " + m_oProbe.first, {}, m_oProbe.second};
    std::string& sql = written.sql;
    std::vector<ValueT>& values = written.values;
    const auto append = [&](const std::vector<PartC>& parts) {
        for (const PartC& part : parts) {
            sql += " AND (" + part.condition + ")";
            values.insert(values.end(), part.values.begin(), part.values.end());
        }
    };
    const auto appendState = [&] {
        append(m_aoState);
        if (!m_bShowsMarked && !m_oClass.traits().visible.empty())
            sql += " AND " + m_oClass.traits().visible;
    };
    appendState();
    append(m_aoOthers);
    if (m_bMainPointsOnly) {
        // A measurement without a point passes. Otherwise no other one of the point may have a
        // lower class, or the same class and a higher id: of class 2 with id 5, class 1 with id 7
        // and class 1 with id 9, only id 9 passes.
        sql += " AND (t.abstract_point=0 OR NOT EXISTS(SELECT 1 FROM technical_point b WHERE"
               " b.abstract_point=t.abstract_point AND b.class<=t.class AND b.id<>t.id AND"
               " (b.class<t.class OR b.id>t.id)";
        // In the subquery a column named alone means that of b. The values of these conditions are
        // needed a second time.
        appendState();
        sql += "))";
    }
    for (const std::string& column : m_asOrder)
        sql += (&column == &m_asOrder.front() ? " ORDER BY " : ",") + column + (m_bFalling ? " DESC" : "");
    // The distance stands in ORDER BY, behind all conditions, so its values come last.
    if (m_bByDistance)
        values.insert(values.end(), m_oDistance.values.begin(), m_oDistance.values.end());
    return written;
}

StatementC QueryC::WrittenT::prepare(SqliteC& database) const
{
    StatementC statement(database, sql);
    // SQLite numbers a plain "?" one above the highest number so far. After a search with 2 values
    // the first of these is number 3.
    int place = places;
    for (const ValueT& value : values)
        std::visit([&](const auto& known) { statement.bind(++place, known); }, value);
    return statement;
}

std::string QueryC::WrittenT::text() const
{
    std::string text = sql;
    for (const ValueT& value : values)
        std::visit(
            [&](const auto& known) {
                // Text is set off by a zero byte, while numbers go in as their raw bytes. The
                // result serves only for comparing.
                if constexpr (std::is_same_v<decltype(known), const std::string&>)
                    text += '\0' + known;
                else
                    text.append(reinterpret_cast<const char*>(&known), sizeof known);
            },
            value);
    return text;
}

// The ids travel as one bound text, such as "[7,3]", so the statement is the same for any number
// of them. The distance is the position in the list, here 0 for id 7 and 1 for id 3, so sorting by
// place keeps the order of the list. An id that occurs twice counts at its first position.
void AppendReferences(QueryC& query, const std::vector<unsigned long>& ids)
{
    std::string list;
    for (const unsigned long id : ids)
        list += (list.empty() ? "[" : ",") + std::to_string(id);
    list = list.empty() ? "[]" : list + "]";
    query.where("id IN (SELECT value FROM json_each(?))", {list});
    // SQLite makes an index for the ids because they are whole numbers. Without it, searching the list for
    // each object takes long with ten thousands of them.
    query.setDistance("(WITH r AS MATERIALIZED (SELECT CAST(value AS INTEGER) v,key k FROM json_each(?))"
                      " SELECT min(k) FROM r WHERE v=t.id)",
                      {list});
}

}  // namespace ODM
