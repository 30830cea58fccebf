#include "Store/Selection.h"

#include <algorithm>

#include "Store/Store.h"

namespace ODM {

SelectionC::SelectionC(FileEntryC& file, std::vector<const ClassC*> classes, StatementC rows,
                       bool showsMarked)
    : m_oFile(file), m_apoClasses(std::move(classes)), m_bShowsMarked(showsMarked), m_uWrites(file.writes()),
      m_oRows(std::move(rows))
{
}

void SelectionC::readTo(size_t count) const
{
    while (m_oRows && m_auIds.size() < count) {
        if (!m_oRows.step()) {
            stop();
            break;
        }
        m_auIds.push_back(static_cast<unsigned>(m_oRows.integer(0)));
        if (m_apoClasses.size() > 1)
            m_auClasses.push_back(static_cast<unsigned char>(m_oRows.integer(1)));
    }
    if (m_oError && m_auIds.size() < count)
        throw DbErrorC(*m_oError);
}

void SelectionC::settle() const
{
    try {
        readTo(SIZE_MAX);
    } catch (const DbErrorC& error) {
        m_oError = error;
        stop();
    }
}

bool SelectionC::readMore(size_t count) const
{
    readTo(m_auIds.size() + count);
    return bool(m_oRows);
}

bool SelectionC::has(long place) const
{
    readTo(static_cast<size_t>(place + 1));
    return place >= 0 && static_cast<size_t>(place) < m_auIds.size();
}

long SelectionC::last() const
{
    readTo(SIZE_MAX);
    return static_cast<long>(m_auIds.size()) - 1;
}

const ClassC& SelectionC::classOf(long place) const
{
    return *m_apoClasses[m_auClasses.empty() ? 0 : m_auClasses[static_cast<size_t>(place)]];
}

DbRefAnyC SelectionC::reference(long place) const
{
    return m_oFile.link(&classOf(place), m_auIds[static_cast<size_t>(place)]);
}

long SelectionC::placeOf(unsigned id) const
{
    readTo(SIZE_MAX);
    if (m_auPlaces.empty() && !m_auIds.empty()) {
        m_auPlaces.resize(*std::max_element(m_auIds.begin(), m_auIds.end()) + 1);
        unsigned place = 0;
        for (const unsigned known : m_auIds)
            m_auPlaces[known] = ++place;
    }
    return id < m_auPlaces.size() ? static_cast<long>(m_auPlaces[id]) - 1 : -1;
}

bool SelectionC::isThere(long place) const
{
    StoreC* store = m_oFile.store();
    if (!store)
        return true;
    store->changes().flush();
    if (m_oFile.writes() == m_uWrites)
        return true;
    const TraitsC& traits = classOf(place).traits();
    const bool hidesMarked = !m_bShowsMarked && !traits.visible.empty();
    StatementC& row = store->statement("SELECT 1 FROM " + traits.table + " WHERE id=?1" +
                                       (hidesMarked ? " AND " + traits.visible : ""));
    RunC run(row);
    row.bind(1, std::int64_t(m_auIds[static_cast<size_t>(place)]));
    return row.step();
}

}  // namespace ODM
