#pragma once

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

namespace FWK {

/**
 * The factories of a registry by number, for any thread. The lock is held for the look-up only: what a
 * factory makes or starts may run for long and come back to the registry.
 */
template <class Factory>
class FactoryTableC {
public:
    using EntryT = std::pair<unsigned long, Factory*>;

    /** False when the number is taken; its factory stays. */
    bool Insert(unsigned long number, Factory* factory)
    {
        const std::lock_guard lock(m_oMutex);
        const auto place = Place(number);
        if (place != m_vecEntries.end() && place->first == number)
            return false;
        m_vecEntries.insert(place, {number, factory});
        return true;
    }

    bool Remove(unsigned long number)
    {
        const std::lock_guard lock(m_oMutex);
        const auto place = Place(number);
        if (place == m_vecEntries.end() || place->first != number)
            return false;
        m_vecEntries.erase(place);
        return true;
    }

    Factory* Find(unsigned long number) const
    {
        const std::lock_guard lock(m_oMutex);
        const auto place = Place(number);
        return place != m_vecEntries.end() && place->first == number ? place->second : nullptr;
    }

    /** By rising number. */
    std::vector<EntryT> GetAll() const
    {
        const std::lock_guard lock(m_oMutex);
        return m_vecEntries;
    }

private:
    auto Place(unsigned long number) const
    {
        return std::lower_bound(
            m_vecEntries.begin(), m_vecEntries.end(), number,
            [](const EntryT& entry, unsigned long wanted) { return entry.first < wanted; });
    }

    mutable std::mutex m_oMutex;
    std::vector<EntryT> m_vecEntries;
};

/** Number of a factory in the registries where each application counts on its own. */
constexpr unsigned long FactoryKey(unsigned long number, unsigned long applId)
{
    return applId << 16 | number;
}

}  // namespace FWK
