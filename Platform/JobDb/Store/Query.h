#pragma once

#include <string>
#include <variant>
#include <vector>

#include "Store/Class.h"

namespace ODM {

/** A selection as it grows from filters and sort criterion. Values are bound, never part of the statement. */
class QueryC {
public:
    using ValueT = std::variant<std::int64_t, double, std::string>;

    explicit QueryC(const ClassC& objects) : m_oClass(objects) {}

    /** Every condition must hold. Columns stand alone or behind "t."; "?" stands for a value. */
    void where(const std::string& condition, std::vector<ValueT> values = {});
    /** A condition on status or class: it also decides which points can be the main one of their id. */
    void whereState(const std::string& condition, std::vector<ValueT> values = {});
    /** The column names the object. Nothing belongs to a missing one. */
    void whereOwner(const std::string& column, unsigned long id);
    /** What stands behind IN. */
    static std::string ListOf(const std::vector<unsigned long>& numbers);
    /** The selection says itself which objects marked deleted it wants. */
    void showMarked() { m_bShowsMarked = true; }
    bool showsMarked() const { return m_bShowsMarked; }
    /** One object a point: the lowest class, then the one stored last. Clocks may have gone back. */
    void mainPointsOnly() { m_bMainPointsOnly = true; }
    /** What sorting by place compares instead of north and east. */
    void setDistance(const std::string& expression, std::vector<ValueT> values)
    {
        m_oDistance = {expression, std::move(values)};
    }

    void add(const DbAnyFilterC* filter);
    void order(const DbAnySortCriterionC* criterion);
    bool isSorted() const { return !m_asOrder.empty(); }
    /** Sorted by columns, not by a distance: it can begin at any entry. */
    bool isByKey() const { return !m_bByDistance; }
    /** The same the other way round. */
    void reverse() { m_bFalling = !m_bFalling; }
    /**
     * What comes after an object in the order, in several selections of which the last one is the nearest.
     * Each finds its beginning in the index. None when the object is gone.
     */
    std::vector<QueryC> after(SqliteC& database, unsigned id) const;

    /** Stands before all other conditions. Its places have numbers, and the caller binds them. */
    void whereProbe(const std::string& condition, int places) { m_oProbe = {condition, places}; }

    /** As SQLite takes it. */
    struct WrittenT {
        std::string sql;
        /** They follow those of the probe. */
        std::vector<ValueT> values;
        int places = 0;

        /** Prepared and bound. */
        StatementC prepare(SqliteC& database) const;
        /** Identifies the statement with its values. */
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
