#pragma once

#include "Framework/FWK_CommandFactory.h"

namespace FWK {

/** Numbers of the add-on applications that transfer data the same way. */
struct AddOnRangeT {
    unsigned long first;
    unsigned long last;
};

/** Those that are loaded. */
inline std::vector<unsigned long> CommandsOf(const AddOnRangeT& range)
{
    std::vector<unsigned long> commands;
    for (const auto& [command, factory] : CommandFactoryContainerC::Instance()->GetFactoryVector())
        if (command >= range.first && command <= range.last)
            commands.push_back(command);
    return commands;
}

}  // namespace FWK
