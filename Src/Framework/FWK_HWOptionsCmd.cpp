/*
 * Decides whether a command is offered on this instrument by running the registered
 * CMD_HARDWARE_OPTIONS command and reading the flag that belongs to the id.
 */
#include "Framework/FWK_HWOptionsCmd.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"

#include <algorithm>

namespace FWK {

namespace {

struct CommandT {
    unsigned long id;
    // Names the flag to read, not its value, so several commands can share one: 4 and 25 both
    // depend on m_bOption2.
    bool HWOptionsCmdC::*option;
};
constexpr CommandT COMMANDS[] = {{4, &HWOptionsCmdC::m_bOption2},
                                 {25, &HWOptionsCmdC::m_bOption2},
                                 {26, &HWOptionsCmdC::m_bOption1},
                                 {47, &HWOptionsCmdC::m_bOption1},
                                 {CMD_INSTRUMENT_OPTIONS, &HWOptionsCmdC::m_bOption3}};

}  // namespace

bool HWOptionsCmdC::IsOffered(unsigned long commandId)
{
    const auto* const command = std::ranges::find(COMMANDS, commandId, &CommandT::id);
    // Commands outside the table depend on no option.
    if (command == std::end(COMMANDS))
        return true;
    const auto& commands = *CommandFactoryContainerC::Instance();
    const auto made = commands.GetFactory(CMD_HARDWARE_OPTIONS)
                          ? commands.CreateCommandObject(CMD_HARDWARE_OPTIONS)
                          : nullptr;
    auto* const options = dynamic_cast<HWOptionsCmdC*>(made.get());
    // Execute has to come before the flag is read. If the options command is absent or answers
    // other than 0, the command is not offered.
    return options && options->Execute() == 0 && options->*(command->option);
}

}  // namespace FWK
