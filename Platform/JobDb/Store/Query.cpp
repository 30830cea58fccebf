#include "Store/Query.h"

#include "ODM/Filters.h"

namespace ODM {

void QueryC::where(const std::string& condition, std::vector<ValueT> values)
{
    m_aoOthers.push_back({condition, std::move(values)});
}

void QueryC::whereState(const std::string& condition, std::vector<ValueT> values)
{
    m_aoState.push_back({condition, std::move(values)});
}

void QueryC::whereOwner(const std::string& column, unsigned long id)
{
    where(column + "=?", {std::int64_t(id)});
    if (!id)
        where("0");
}

std::string QueryC::ListOf(const std::vector<unsigned long>& numbers)
{
    std::string list;
    for (const unsigned long number : numbers)
        list += (list.empty() ? "(" : ",") + std::to_string(number);
    return list.empty() ? "()" : list + ")";
}

void QueryC::add(const DbAnyFilterC* filter)
{
    if (filter)
        filter->AppendTo(*this);
}

void QueryC::order(const DbAnySortCriterionC* criterion)
{
    const std::string direction = criterion && criterion->GetSortOrder() == SO_Descending ? " DESC" : "";
    const std::vector<std::string>& columns =
        m_oClass.sortColumns(criterion ? criterion->GetSortCriterion() : 0);
    m_sOrder = "id" + direction;
    m_bByDistance = !m_oDistance.condition.empty() && columns.front() == "frame";
    if (m_bByDistance)
        m_sOrder = m_oDistance.condition + direction + "," + m_sOrder;
    else if (columns.front() != "id")
        for (auto column = columns.rbegin(); column != columns.rend(); ++column)
            m_sOrder = *column + direction + "," + m_sOrder;
}

std::string QueryC::compose(const std::string& what, std::vector<ValueT>& values) const
{
    std::string sql = "SELECT " + what + " FROM " + m_oClass.table() + " t WHERE 1";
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
        sql += " AND (t.abstract_point=0 OR NOT EXISTS(SELECT 1 FROM technical_point b WHERE"
               " b.abstract_point=t.abstract_point AND b.class<=t.class AND b.id<>t.id AND"
               " (b.class<t.class OR b.time_stamp>t.time_stamp OR b.time_stamp=t.time_stamp AND b.id>t.id)";
        appendState();
        sql += "))";
    }
    if (!m_sOrder.empty()) {
        sql += " ORDER BY " + m_sOrder;
        if (m_bByDistance)
            values.insert(values.end(), m_oDistance.values.begin(), m_oDistance.values.end());
    }
    return sql;
}

StatementC QueryC::prepare(SqliteC& database, const std::string& what) const
{
    std::vector<ValueT> values;
    StatementC statement(database, compose(what, values));
    int place = 0;
    for (const ValueT& value : values)
        std::visit([&](const auto& known) { statement.bind(++place, known); }, value);
    return statement;
}

std::string QueryC::text(const std::string& what) const
{
    std::vector<ValueT> values;
    std::string text = compose(what, values);
    for (const ValueT& value : values)
        std::visit(
            [&](const auto& known) {
                if constexpr (std::is_same_v<decltype(known), const std::string&>)
                    text += '\0' + known;
                else
                    text.append(reinterpret_cast<const char*>(&known), sizeof known);
            },
            value);
    return text;
}

void AppendReferences(QueryC& query, const std::vector<unsigned long>& ids)
{
    std::string list;
    for (const unsigned long id : ids)
        list += (list.empty() ? "[" : ",") + std::to_string(id);
    list = list.empty() ? "[]" : list + "]";
    query.where("id IN (SELECT value FROM json_each(?))", {list});
    query.setDistance("(SELECT min(key) FROM json_each(?) WHERE value=t.id)", {list});
}

}  // namespace ODM
