#pragma once

#include "Store/Query.h"

namespace ODM {

/** The objects whose column names the owner: they make up a set such as the codes of a point. */
template <class T>
class BelongingFilterC : public FilterC<T> {
public:
    BelongingFilterC(const char* column, unsigned long owner) : m_poColumn(column), m_uOwner(owner) {}

    std::unique_ptr<DbAnyFilterC> Clone() const override { return std::make_unique<BelongingFilterC>(*this); }
    void AppendTo(QueryC& query) const override { query.whereOwner(m_poColumn, m_uOwner); }

private:
    const char* m_poColumn;
    unsigned long m_uOwner;
};

/** The set that a getter answers; null for an object that has never been in a database. */
template <class T>
SetC<T>* SetOf(PartC<SetC<T>>& part, const DbObjectC& owner, std::unique_ptr<FilterC<T>> belonging)
{
    if (!owner.GetUniqueId())
        return nullptr;
    return part.get() ? part.get() : part.set(std::make_unique<SetC<T>>(owner, std::move(belonging)));
}
template <class T>
SetC<T>* SetOf(PartC<SetC<T>>& part, const DbObjectC& owner, const char* column)
{
    return SetOf<T>(part, owner, std::make_unique<BelongingFilterC<T>>(column, owner.GetUniqueId()));
}

}  // namespace ODM
