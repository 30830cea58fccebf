#pragma once

#include <memory>

namespace FWK {

/**
 * Holds the one registry of its class. Factories are global objects that register themselves from their
 * constructors: so the registry is complete before the first factory, and is destroyed after the last one.
 */
template <class Registry>
std::unique_ptr<Registry>& TheRegistry()
{
    static std::unique_ptr<Registry> registry;
    return registry;
}

template <class Registry>
Registry* MakeRegistry()
{
    auto& registry = TheRegistry<Registry>();
    if (!registry)
        registry = std::make_unique<Registry>();
    return registry.get();
}

}  // namespace FWK
