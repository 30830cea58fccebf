/*
 * Makes the command registered as CMD_CHILDREN, runs it once and hands it over with its results,
 * or null if it is absent, of another type or answers other than 0.
 */
#include "Framework/FWK_ChildrenCommand.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"

namespace FWK {

std::unique_ptr<ChildrenCommandC> ChildrenCommandC::OfTotalStation()
{
    const auto& commands = *CommandFactoryContainerC::Instance();
    auto command = commands.GetFactory(CMD_CHILDREN) ? commands.CreateCommandObject(CMD_CHILDREN) : nullptr;
    auto* children = dynamic_cast<ChildrenCommandC*>(command.get());
    if (!children || children->Execute() != 0)
        return nullptr;
    (void)command.release();
    // The release before this leaves one owner, so the object is deleted once.
    return std::unique_ptr<ChildrenCommandC>(children);
}

}  // namespace FWK
