/*
 * Keeps the factories for combo lines in one registry, keyed by line id and application id
 * together, and builds lines from them. A line is handed out complete: when a model is given, it
 * has been accepted by the line before the caller sees it.
 */
#include "Framework/FWK_ComboLineFactory.h"

#include "Registry.h"

#include "GUI_ComboLine.h"
#include "GUI_Model.h"

#include <memory>

namespace FWK {

ComboLineFactoryContainerC* ComboLineFactoryContainerC::Instance()
{
    return MakeRegistry<ComboLineFactoryContainerC>();
}

void ComboLineFactoryContainerC::Cleanup() { TheRegistry<ComboLineFactoryContainerC>().reset(); }

bool ComboLineFactoryContainerC::RegisterFactory(unsigned short lineId, ComboLineFactoryI* factory,
                                                 unsigned long applId)
{
    return m_oFactories.Insert(FactoryKey(lineId, applId), factory, RANK_OWN);
}

bool ComboLineFactoryContainerC::UnRegisterFactory(unsigned short lineId, unsigned long applId)
{
    const auto& registry = TheRegistry<ComboLineFactoryContainerC>();
    // TheRegistry is asked instead of Instance, and an empty one counts as success, so a factory
    // can still unregister after Cleanup.
    return !registry || registry->m_oFactories.Remove(FactoryKey(lineId, applId), RANK_OWN);
}

ComboLineFactoryI* ComboLineFactoryContainerC::GetFactory(unsigned short lineId, unsigned long applId) const
{
    return m_oFactories.Find(FactoryKey(lineId, applId));
}

GUI::ComboLineCtrlC* ComboLineFactoryContainerC::CreateComboLineCtrl(unsigned short lineId,
                                                                     GUI::ModelC* model,
                                                                     unsigned long applId) const
{
    const auto* factory = GetFactory(lineId, applId);
    // The unique_ptr deletes the line on the early return below, when it is no model handler or
    // refuses the model. Without a model that check is skipped.
    std::unique_ptr<GUI::ComboLineCtrlC> line(factory ? factory->Create() : nullptr);
    if (line && model) {
        auto* handler = dynamic_cast<GUI::ModelHandlerC*>(line.get());
        if (!handler || !handler->SetModel(model))
            return nullptr;
    }
    // From here on the caller owns the line.
    return line.release();
}

}  // namespace FWK
