/*
 * Offers static calls that make combo lines, controllers and commands by number, or run a command,
 * so that an add-on needs only this one header for all three registries.
 */
#pragma once

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_ControllerFactory.h"

#include <memory>

namespace FWK {

/** The three registries for add-on applications. */
class FactoryContainerC {
public:
    static GUI::ComboLineCtrlC* CreateComboLineCtrl(unsigned short lineId, GUI::ModelC* model,
                                                    unsigned long applId);
    // Comes as a raw pointer that the caller owns until a host takes it.
    static GUI::ControllerC* CreateController(unsigned long controllerId, unsigned long applId,
                                              GUI::ControllerC* parent);
    static bool ExecuteCommand(unsigned long commandId);
    static std::unique_ptr<UTL::CommandI> CreateCommand(unsigned long commandId);

protected:
    // Protected, so the class serves only through its static functions or as a base.
    FactoryContainerC() = default;
    ~FactoryContainerC() = default;
};

}  // namespace FWK
