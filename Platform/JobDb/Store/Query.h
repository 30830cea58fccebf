#pragma once

#include <string>
#include <variant>
#include <vector>

#include "Store/Class.h"

namespace ODM {

/** The SQL statement of a selection, to which filters and a sort criterion add their parts. Values are bound,
 * never part of the statement. */
class QueryC {
public:
    using ValueT = std::variant<std::int64_t, double, std::string>;

    explicit QueryC(const ClassC& objects) : m_oClass(objects) {}

    /** Adds a condition that every object found must fulfil. It names columns alone or behind
     * "t.", and has "?" for each value. */
    void where(const std::string& condition, std::vector<ValueT> values = {});
    /** Adds a condition on status or coordinate class. With mainPointsOnly, measurements that do not fulfil
     * it cannot be the main one of their point. */
    void whereState(const std::string& condition, std::vector<ValueT> values = {});
    /** Adds the condition that the column names the object with this unique id; for id 0 nothing passes. */
    void whereOwner(const std::string& column, unsigned long id);
    /** The numbers as SQL wants them behind IN. */
    static std::string ListOf(const std::vector<unsigned long>& numbers);
    /** Objects marked deleted are no longer left out: the conditions of the selection decide about them. */
    void showMarked() { m_bShowsMarked = true; }
    bool showsMarked() const { return m_bShowsMarked; }
    /** Of each point only one measurement passes: the one of the lowest class, and of several the one stored
     * last. The time does not count, since a clock may have been set back. */
    void mainPointsOnly() { m_bMainPointsOnly = true; }
    /** The SQL expression that sorting by place compares instead of north and east. */
    void setDistance(const std::string& expression, std::vector<ValueT> values)
    {
        m_oDistance = {expression, std::move(values)};
    }

    void add(const DbAnyFilterC* filter);
    void order(const DbAnySortCriterionC* criterion);
    bool isSorted() const { return !m_asOrder.empty(); }
    /** True when objects are sorted by columns, not by a distance: the selection
     * can then begin at any entry. */
    bool isByKey() const { return !m_bByDistance; }
    /** Turns the order round. */
    void reverse() { m_bFalling = !m_bFalling; }
    /**
     * Selections of the entries that follow an object in the order; the last selection has the
     * nearest entries. There are several because each of them finds its beginning in the index.
     * Empty when the object is gone.
     */
    std::vector<QueryC> after(SqliteC& database, unsigned id) const;

    /** Sets the condition of a search, which stands before all others. Its values are "?1" to
     * "?places", and the caller binds them. */
    void whereProbe(const std::string& condition, int places) { m_oProbe = {condition, places}; }

    /** The finished statement. */
    struct WrittenT {
        std::string sql;
        /** Bound behind the values of the search, of which there are `places`. */
        std::vector<ValueT> values;
        int places = 0;

        /** The statement, ready to run. */
        StatementC prepare(SqliteC& database) const;
        /** The statement and its values as one text, by which equal selections are found. */
        std::string text() const;
    };
    WrittenT write(const std::string& what) const;
    StatementC prepare(SqliteC& database, const std::string& what) const
    {
        return write(what).prepare(database);
    }

private:
    struct PartC {
        std::string condition;
        std::vector<ValueT> values;
    };

    const ClassC& m_oClass;
    std::pair<std::string, int> m_oProbe{"1", 0};
    std::vector<PartC> m_aoState;
    std::vector<PartC> m_aoOthers;
    PartC m_oDistance;
    std::vector<std::string> m_asOrder;
    bool m_bFalling = false;
    bool m_bByDistance = false;
    bool m_bShowsMarked = false;
    bool m_bMainPointsOnly = false;
};

}  // namespace ODM
