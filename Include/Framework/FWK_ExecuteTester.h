#pragma once

#include "UTL_Command.h"

namespace FWK {

/** The rules that every command obeys before it starts. Special testers ask it first and add their own. */
class DefaultExecuteTesterC : public UTL::ExecuteTesterI {
public:
    bool CanExecute() const override;
};

/** For commands that store data: a memory device must be there. */
class MemoryCardExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;

    /** Asks the user for a device until there is one or the user gives up. */
    bool IsMemoryCardAvailable() const;
};

}  // namespace FWK
