#pragma once

#include "UTL_Command.h"

namespace FWK {

/** Classes of commands, single bits. */
inline constexpr unsigned long COMMANDS_FUNCTIONS = 1;
inline constexpr unsigned long COMMANDS_CONFIGURATION = 2;
inline constexpr unsigned long COMMANDS_STATUS = 4;
inline constexpr unsigned long COMMANDS_MANAGEMENT = 8;
inline constexpr unsigned long COMMANDS_EXPORT = 16;
inline constexpr unsigned long COMMANDS_IMPORT = 32;
inline constexpr unsigned long COMMANDS_PROGRAMS = 64;
inline constexpr unsigned long COMMANDS_TOOLS = 128;

/** Sorts commands into classes by their number. */
class CommandListingC : public UTL::CommandListingI {
public:
    static CommandListingC* Instance();

    CommandTypeT GetCommandType(unsigned long commandId) override;
};

}  // namespace FWK
