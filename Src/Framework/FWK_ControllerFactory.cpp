/*
 * Keeps the factories for controllers in one registry, keyed by controller id and application id
 * together, and creates controllers from them. Registration also carries a rank, which goes to the
 * registry along with the key.
 */
#include "Framework/FWK_ControllerFactory.h"

#include "Registry.h"

namespace FWK {

ControllerFactoryContainerC* ControllerFactoryContainerC::Instance()
{
    return MakeRegistry<ControllerFactoryContainerC>();
}

void ControllerFactoryContainerC::Cleanup() { TheRegistry<ControllerFactoryContainerC>().reset(); }

bool ControllerFactoryContainerC::RegisterFactory(unsigned long controllerId, ControllerFactoryI* factory,
                                                  unsigned long applId, RankT rank)
{
    return m_oFactories.Insert(FactoryKey(controllerId, applId), factory, rank);
}

// Pass the same rank as at registration, since the entry is removed by key and rank.
bool ControllerFactoryContainerC::UnRegisterFactory(unsigned long controllerId, unsigned long applId,
                                                    RankT rank)
{
    const auto& registry = TheRegistry<ControllerFactoryContainerC>();
    // After Cleanup there is no registry left to remove from, and that is reported as success
    // rather than making a new one.
    return !registry || registry->m_oFactories.Remove(FactoryKey(controllerId, applId), rank);
}

ControllerFactoryI* ControllerFactoryContainerC::GetFactory(unsigned long controllerId,
                                                            unsigned long applId) const
{
    return m_oFactories.Find(FactoryKey(controllerId, applId));
}

GUI::ControllerC* ControllerFactoryContainerC::CreateController(unsigned long controllerId,
                                                                unsigned long applId,
                                                                GUI::ControllerC* parent) const
{
    const auto* factory = GetFactory(controllerId, applId);
    auto* controller = factory ? factory->Create(parent) : nullptr;
    // The factory is not relied on to set the type. The controller carries its own id, without the
    // application id that was part of the key. No factory, or one that creates nothing, gives
    // null.
    if (controller)
        controller->SetType(controllerId);
    return controller;
}

}  // namespace FWK
