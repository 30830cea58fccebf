/*
 * Offers one place to get combo lines, controllers and commands, passing each request on to the
 * registry that holds the matching factories. It keeps no state of its own.
 */
#include "Framework/FWK_FactoryContainer.h"

namespace FWK {

GUI::ComboLineCtrlC* FactoryContainerC::CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model,
                                                            unsigned long applId)
{
    return ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(lineId, model, applId);
}

GUI::ControllerC* FactoryContainerC::CreateController(unsigned long controllerId, unsigned long applId,
                                                      GUI::ControllerC* parent)
{
    return ControllerFactoryContainerC::Instance()->CreateController(controllerId, applId, parent);
}

// The command's factory is asked whether it may execute; false means unknown or refused.
bool FactoryContainerC::ExecuteCommand(unsigned long commandId)
{
    return CommandFactoryContainerC::Instance()->ExecuteCommand(commandId);
}

// Nothing is asked here, so the caller has to check whether the command may run, and a null result
// is possible.
std::unique_ptr<UTL::CommandI> FactoryContainerC::CreateCommand(unsigned long commandId)
{
    return CommandFactoryContainerC::Instance()->CreateCommandObject(commandId);
}

}  // namespace FWK
