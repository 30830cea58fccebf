/*
 * Keeps two lists, the selected objects and those taken out of the selection. Selecting an object
 * removes it from the second list, and deselecting moves it there, so it does not stand in both.
 * Only RemoveDeSelObject drops an entry without a trace.
 */
#include "Jobs/FWK_Selection.h"

#include "ODM/Points.h"

namespace FWK {

namespace {

/** Whether both are measurements of one point. */
bool IsSamePoint(const ODM::DbTechnicalPointRefC& one, const ODM::DbTechnicalPointRefC& other)
{
    return one.IsInDB() && other.IsInDB() && one->GetAbstractPoint() == other->GetAbstractPoint();
}

}  // namespace

GMP::ResultT SelectionC::AddSelObject(const ODM::DbRefAnyC& object)
{
    if (!object.IsInDB())
        return GMP::E_FAIL;
    std::erase(m_voDeselected, object);
    if (!std::ranges::count(m_voSelected, object))
        m_voSelected.push_back(object);
    return GMP::S_OK;
}

GMP::ResultT SelectionC::RemoveSelObject(const ODM::DbRefAnyC& object)
{
    if (!object.IsInDB())
        return GMP::E_FAIL;
    // The object itself has precedence; only without it does another measurement of the same point
    // go. If neither is found, the index equals the size of the list, and the overload below does
    // nothing and still returns S_OK.
    auto place = std::ranges::find(m_voSelected, object);
    if (place == m_voSelected.end()) {
        place = std::ranges::find_if(
            m_voSelected, [&object](const auto& selected) { return IsSamePoint(selected, object); });
    }
    return RemoveSelObject(static_cast<unsigned long>(place - m_voSelected.begin()));
}

GMP::ResultT SelectionC::RemoveSelObject(unsigned long index)
{
    if (index < m_voSelected.size()) {
        const auto place = m_voSelected.begin() + static_cast<long>(index);
        // An object that has meanwhile left the database is dropped without being noted as
        // deselected.
        if (place->IsInDB())
            m_voDeselected.push_back(*place);
        m_voSelected.erase(place);
    }
    return GMP::S_OK;
}

GMP::ResultT SelectionC::RemoveAllSelObjects()
{
    // One by one, because clearing the list would not note the objects as deselected.
    while (!m_voSelected.empty())
        RemoveSelObject(0ul);
    return GMP::S_OK;
}

void SelectionC::RemoveDeSelObject(unsigned long index)
{
    if (index < m_voDeselected.size())
        m_voDeselected.erase(m_voDeselected.begin() + static_cast<long>(index));
}

}  // namespace FWK
