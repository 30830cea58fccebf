#pragma once

#include <memory>

namespace FWK {

/**
 * Place of the one registry of its class. The first factory creates it while it is being built itself, so the
 * registry outlives every factory.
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
