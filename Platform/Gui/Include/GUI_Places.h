#pragma once

#include <algorithm>
#include <vector>

namespace GUI {

/** Finds the entries of a list by their ids, even when there are tens of thousands. */
class PlacesC {
public:
    /** -1 for an id that no entry has. */
    int Find(unsigned short id) const { return id < m_vPlaces.size() ? m_vPlaces[id] - 1 : -1; }

    /** The lowest id that no entry has. */
    unsigned short GetFree()
    {
        while (Find(m_unFree) >= 0)
            ++m_unFree;
        return m_unFree;
    }

    /** To be called after the entries from index `from` on have come or moved. Ids are below 65535. */
    void Renew(const auto& entries, size_t from = 0)
    {
        for (size_t i = from; i < entries.size(); ++i) {
            const auto id = static_cast<unsigned short>(entries[i].id);
            if (id >= m_vPlaces.size())
                m_vPlaces.resize(id + 1u);
            m_vPlaces[id] = static_cast<unsigned short>(i + 1);
        }
    }
    void Forget(unsigned short id)
    {
        m_vPlaces[id] = 0;
        m_unFree = std::min(m_unFree, id);
    }

private:
    /** Index of the entry plus one by id; 0 where there is none. */
    std::vector<unsigned short> m_vPlaces;
    /** No lower id is free. */
    unsigned short m_unFree = 0;
};

}  // namespace GUI
