/*
 * Gives iterators two kinds of lists of unique ids, both addressed by place. A snapshot steps
 * through one running statement and collects ids as far as somebody asks. A view starts a short
 * query whenever an entry beside the known ones is wanted, so it sees the rows as they are then.
 * In both, `has` does the reading and idAt indexes without a check, so a place must have passed
 * `has` before its reference is taken.
 */
#include "Store/Selection.h"

#include <algorithm>

#include "Store/Store.h"

namespace ODM {

namespace {

/** How many places each part of a view has: more than a job can have entries. */
constexpr long PLACES = 1L << 33;

}  // namespace

SelectionC::SelectionC(FileEntryC& file, bool showsMarked)
    : m_oFile(file), m_bShowsMarked(showsMarked), m_uWrites(file.writes())
{
}

DbRefAnyC SelectionC::reference(long place) const { return m_oFile.link(&classAt(place), idAt(place)); }

bool SelectionC::isThere(long place) const
{
    StoreC* store = m_oFile.store();
    if (!store)
        return true;
    // Pending changes go out before the counts are compared, because StoreC::write is what raises
    // the count. An unchanged count spares the query below.
    store->changes().flush();
    if (m_oFile.writes() == m_uWrites)
        return true;
    const TraitsC& traits = classAt(place).traits();
    const bool hidesMarked = !m_bShowsMarked && !traits.visible.empty();
    StatementC& row = store->statement("SELECT 1 FROM " + traits.table + " WHERE id=?1" +
                                       (hidesMarked ? " AND " + traits.visible : ""));
    // The statement is shared by its text and stops on a row here. Without the reset, the next
    // bind would fail and the read would stay open.
    RunC run(row);
    row.bind(1, std::int64_t(idAt(place)));
    return row.step();
}

SnapshotC::SnapshotC(FileEntryC& file, std::vector<const ClassC*> classes, StatementC rows, bool showsMarked)
    : SelectionC(file, showsMarked), m_apoClasses(std::move(classes)), m_oRows(std::move(rows))
{
}

void SnapshotC::readTo(size_t count) const
{
    while (m_oRows && m_auIds.size() < count) {
        if (!m_oRows.step()) {
            stop();
            break;
        }
        m_auIds.push_back(file().given(m_oRows.integer(0)));
        // With a single class the rows have no second column; m_auClasses then stays empty and
        // classAt takes index 0.
        if (m_apoClasses.size() > 1)
            m_auClasses.push_back(static_cast<unsigned char>(m_oRows.integer(1)));
    }
    // An error kept by settle() waits for those who go beyond the ids read before it: after 40
    // ids, has(39) is still true and has(40) throws.
    if (m_oError && m_auIds.size() < count)
        throw DbErrorC(*m_oError);
}

void SnapshotC::settle() const
{
    try {
        readTo(SIZE_MAX);
    } catch (const DbErrorC& error) {
        m_oError = error;
        stop();
    }
}

bool SnapshotC::has(long place) const
{
    readTo(static_cast<size_t>(place + 1));
    return place >= 0 && static_cast<size_t>(place) < m_auIds.size();
}

long SnapshotC::last() const
{
    readTo(SIZE_MAX);
    return static_cast<long>(m_auIds.size()) - 1;
}

long SnapshotC::placeOf(unsigned id) const
{
    readTo(SIZE_MAX);
    // Ids 7 and 3 give an array of 8 with 1 at index 7 and 2 at index 3. So id 3 is at place 1,
    // while id 5 finds 0 and gives -1. The array can be kept because the list is complete by now.
    if (m_auPlaces.empty() && !m_auIds.empty()) {
        m_auPlaces.resize(*std::max_element(m_auIds.begin(), m_auIds.end()) + 1);
        unsigned place = 0;
        for (const unsigned known : m_auIds)
            m_auPlaces[known] = ++place;
    }
    return id < m_auPlaces.size() ? static_cast<long>(m_auPlaces[id]) - 1 : -1;
}

QueryC SnapshotC::query() const
{
    // Objects may have changed since they were selected and no longer pass the
    // filters: a search looks at all.
    QueryC all(*m_apoClasses.front());
    all.showMarked();
    return all;
}

const ClassC& SnapshotC::classAt(long place) const
{
    return *m_apoClasses[m_auClasses.empty() ? 0 : m_auClasses[static_cast<size_t>(place)]];
}

ViewC::ViewC(FileEntryC& file, const ClassC& objects, const QueryC& query)
    : SelectionC(file, query.showsMarked()), m_oClass(objects), m_oQuery(query)
{
}

// Part 0 has its middle at 2^32 and part 1 at 2^33 + 2^32. Dividing a place by PLACES gives its
// part back.
long ViewC::middleOf(size_t part) { return static_cast<long>(part) * PLACES + PLACES / 2; }

unsigned ViewC::idAt(long place) const
{
    const auto part = static_cast<size_t>(place / PLACES);
    // The middle itself is after.ids[0]. Two steps on is after.ids[2], and one step back is
    // before.ids[0].
    const long steps = place - middleOf(part);
    return steps < 0 ? m_aoParts[part].before.ids[static_cast<size_t>(-steps - 1)]
                     : m_aoParts[part].after.ids[static_cast<size_t>(steps)];
}

bool ViewC::has(long place) const
{
    if (place < 0)
        return false;
    const auto number = static_cast<size_t>(place / PLACES);
    const long steps = place - middleOf(number);
    PartC& part = m_aoParts[number];
    SideC& side = steps < 0 ? part.before : part.after;
    const auto count = static_cast<size_t>(steps < 0 ? -steps : steps + 1);
    // Each read adds 16 entries or marks the side as whole, so the loop ends. Once the store is
    // closed, only what has been read counts.
    while (side.ids.size() < count && !side.isWhole && file().store())
        read(part, side);
    return side.ids.size() >= count;
}

void ViewC::read(const PartC& part, SideC& side) const
{
    constexpr size_t AT_ONCE = 16;
    StoreC& store = *file().store();
    store.changes().flush();
    QueryC all = m_oQuery;
    if (&side == &part.before)
        all.reverse();
    std::vector<QueryC> rest;
    // A part without entries was made by endOf: reading starts at the very beginning of the query,
    // or at its very end when reversed.
    if (part.before.ids.empty() && part.after.ids.empty())
        rest.push_back(all);
    // The entries beside a deleted object cannot be found from it, but from the
    // nearest entry that still exists.
    for (auto id = side.ids.rbegin(); rest.empty() && id != side.ids.rend(); ++id)
        rest = all.after(store.sqlite(), *id);
    // When the whole side has been deleted, the search goes on across the middle, from the nearest
    // entry to the farthest. If nothing is left there either, `rest` stays empty and the side
    // becomes whole.
    const SideC& other = &side == &part.before ? part.after : part.before;
    for (auto id = other.ids.begin(); rest.empty() && id != other.ids.end(); ++id)
        rest = all.after(store.sqlite(), *id);
    const size_t enough = side.ids.size() + AT_ONCE;
    // The queries are used from the back, so the last one has to give the nearest entries.
    for (; !rest.empty() && side.ids.size() < enough; rest.pop_back()) {
        StatementC rows = rest.back().prepare(store.sqlite(), "t.id");
        while (side.ids.size() < enough && rows.step())
            side.ids.push_back(file().given(rows.integer(0)));
    }
    side.isWhole = side.ids.size() < enough;
}

long ViewC::endOf(SideC PartC::*end, long inwards) const
{
    size_t part = 0;
    while (part < m_aoParts.size() && !(m_aoParts[part].*end).isWhole)
        ++part;
    // No part has reached this end yet. The new one starts with nothing beyond its middle, and
    // `has` fills its other side when asked.
    if (part == m_aoParts.size())
        (m_aoParts.emplace_back().*end).isWhole = true;
    const auto steps = static_cast<long>((m_aoParts[part].*end).ids.size());
    // With 3 entries before the middle the first is at middle - 3; with 5 from the middle on the
    // last is at middle + 4. The extra 1 is there because the middle belongs to `after`.
    return middleOf(part) - inwards * steps - (inwards < 0);
}

long ViewC::placeOf(unsigned id) const
{
    for (size_t part = 0; part < m_aoParts.size(); ++part)
        for (const SideC* side : {&m_aoParts[part].before, &m_aoParts[part].after}) {
            const auto known = std::find(side->ids.begin(), side->ids.end(), id);
            const long steps = known - side->ids.begin();
            if (known != side->ids.end())
                return middleOf(part) + (side == &m_aoParts[part].before ? -1 - steps : steps);
        }
    StoreC* store = file().store();
    if (!store)
        return -1;
    store->changes().flush();
    // The list's own query with the id added tells whether the object passes the filters; an id
    // that does not pass must not start a part.
    QueryC own = m_oQuery;
    own.where("t.id=?", {std::int64_t(id)});
    if (!own.prepare(store->sqlite(), "1").step())
        return -1;
    m_aoParts.emplace_back().after.ids.push_back(id);
    const long place = middleOf(m_aoParts.size() - 1);
    // The neighbours are read now: from a deleted object they could no longer be found.
    has(place - 1);
    has(place + 1);
    return place;
}

void ViewC::stop() const
{
    for (PartC& part : m_aoParts)
        part.before.isWhole = part.after.isWhole = true;
}

}  // namespace ODM
