#pragma once

#include <map>
#include <mutex>
#include <utility>
#include <vector>

namespace FWK {

/** A stand-in serves a number while no other library does. */
enum RankT { RANK_OWN, RANK_STAND_IN };

/**
 * The factories of a registry by number, for any thread. The lock is held for the look-up only: what a
 * factory makes or starts may run for long and come back to the registry.
 */
template <class Factory>
class FactoryTableC {
public:
    using EntryT = std::pair<unsigned long, Factory*>;

    /** False when the number is taken; its factory stays. */
    bool Insert(unsigned long number, Factory* factory, RankT rank)
    {
        const std::lock_guard lock(m_oMutex);
        return m_mFactories.try_emplace({number, rank}, factory).second;
    }

    bool Remove(unsigned long number, RankT rank)
    {
        const std::lock_guard lock(m_oMutex);
        return m_mFactories.erase({number, rank}) > 0;
    }

    Factory* Find(unsigned long number) const
    {
        const std::lock_guard lock(m_oMutex);
        const auto first = m_mFactories.lower_bound({number, RANK_OWN});
        return first != m_mFactories.end() && first->first.first == number ? first->second : nullptr;
    }

    /** By rising number, each once. */
    std::vector<EntryT> GetAll() const
    {
        const std::lock_guard lock(m_oMutex);
        std::vector<EntryT> all;
        for (const auto& [key, factory] : m_mFactories)
            if (all.empty() || all.back().first != key.first)
                all.emplace_back(key.first, factory);
        return all;
    }

private:
    mutable std::mutex m_oMutex;
    std::map<std::pair<unsigned long, RankT>, Factory*> m_mFactories;
};

/** Number of a factory in the registries where each application counts on its own. */
constexpr unsigned long FactoryKey(unsigned long number, unsigned long applId)
{
    return applId << 16 | number;
}

}  // namespace FWK
