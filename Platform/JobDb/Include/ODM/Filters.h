#pragma once

#include <memory>
#include <vector>

#include "ODM/Fwd.h"
#include "ODM/Owned.h"

namespace ODM {

class QueryC;

enum SortorderEnumT { SO_Ascending = 0, SO_Descending = 1 };

/** The order of a selection. Objects with equal keys, and with criterion 0 all objects, stand in the order of
 * their unique ids, in which they were stored. */
class DbAnySortCriterionC {
public:
    virtual ~DbAnySortCriterionC() = default;

    SortorderEnumT GetSortOrder() const { return m_eOrder; }
    int GetSortCriterion() const { return m_iCriterion; }

protected:
    DbAnySortCriterionC(int order, int criterion)
        : m_eOrder(order == SO_Descending ? SO_Descending : SO_Ascending), m_iCriterion(criterion)
    {
    }

private:
    SortorderEnumT m_eOrder;
    int m_iCriterion;
};

/** The criteria are DbXC::SortCriterionEnumT of the object class. */
template <class T>
class SortCriterionC : public DbAnySortCriterionC {
public:
    explicit SortCriterionC(int order = SO_Ascending, int criterion = 0)
        : DbAnySortCriterionC(order, criterion)
    {
    }
};

/** What an object must be to pass into a selection. */
class DbAnyFilterC {
public:
    enum FilterTypeT {
        FT_Any = 0,
        FT_Status = 1,
        FT_CoordinateClass = 2,
        FT_MainPoint = 3,
        FT_DistanceSort = 11
    };

    virtual ~DbAnyFilterC() = default;

    virtual FilterTypeT GetFilterType() const { return FT_Any; }
    virtual std::unique_ptr<DbAnyFilterC> Clone() const = 0;
    /** Adds the condition of the filter to the query. */
    virtual void AppendTo(QueryC& query) const = 0;
};

/** A filter for objects of one class. */
template <class T>
class FilterC : public DbAnyFilterC {
};

/** Passes the objects that every filter in the list passes. Keeps copies of the filters. */
template <class T>
class FilterListC : public FilterC<T> {
public:
    explicit FilterListC(bool = true) {}

    void AppendFilter(const FilterC<T>& filter) { m_apoFilters.emplace_back(filter.Clone()); }
    unsigned long GetCount() const { return m_apoFilters.size(); }
    /** Null beyond the end. */
    const FilterC<T>* GetFilter(unsigned long index) const
    {
        return index < GetCount() ? static_cast<const FilterC<T>*>(m_apoFilters[index].get()) : nullptr;
    }

    std::unique_ptr<DbAnyFilterC> Clone() const override { return std::make_unique<FilterListC>(*this); }
    void AppendTo(QueryC& query) const override
    {
        for (const auto& filter : m_apoFilters)
            filter->AppendTo(query);
    }

private:
    std::vector<CopiedC<DbAnyFilterC>> m_apoFilters;
};

/** Adds the condition of ReferencesFilterC. */
void AppendReferences(QueryC& query, const std::vector<unsigned long>& ids);

/** The objects with these unique ids. With this filter, sorting by place gives them in the order in which the
 * ids were given, not by number. */
template <class T>
class ReferencesFilterC : public FilterC<T> {
public:
    explicit ReferencesFilterC(std::vector<unsigned long> ids) : m_auIds(std::move(ids)) {}

    std::unique_ptr<DbAnyFilterC> Clone() const override
    {
        return std::make_unique<ReferencesFilterC>(*this);
    }
    void AppendTo(QueryC& query) const override { AppendReferences(query, m_auIds); }

private:
    std::vector<unsigned long> m_auIds;
};

}  // namespace ODM

/** What every filter class begins with: how it is copied and adds its condition. */
#define ODM_FILTER(Name)                                                                                     \
public:                                                                                                      \
    std::unique_ptr<DbAnyFilterC> Clone() const override { return std::make_unique<Name>(*this); }           \
    void AppendTo(QueryC& query) const override;
