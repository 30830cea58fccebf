#pragma once

#include "Framework/FWK_CommandFactory.h"

namespace FWK {

/** The command numbers of the add-on applications in one menu, such as that of the export. */
struct AddOnRangeT {
    unsigned long first;
    unsigned long last;
};

/** The commands of the range whose add-on applications are loaded. */
inline std::vector<unsigned long> CommandsOf(const AddOnRangeT& range)
{
    std::vector<unsigned long> commands;
    for (const auto& [command, factory] : CommandFactoryContainerC::Instance()->GetFactoryVector())
        if (command >= range.first && command <= range.last)
            commands.push_back(command);
    return commands;
}

}  // namespace FWK
