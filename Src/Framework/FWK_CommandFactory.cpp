/*
 * Maps command ids to factories and runs or creates commands through them. Factories enter the
 * registry from their constructor and leave it in their destructor, and each lookup goes through
 * GetFactory, which gives null for an unknown id. ExecuteCommand and NumberedCommandC::CanExecute
 * ask MayExecute first; the paths that create a command object do not, so their callers have to
 * test for themselves.
 */
#include "Framework/FWK_CommandFactory.h"

#include "Framework/FWK_SystemState.h"

#include "Registry.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

// A null factory, as GetFactory returns it for an unknown id, counts as a refusal.
bool MayExecute(const CommandFactoryI* factory)
{
    // CanExecute may have asked the user something. When the memory card was pulled meanwhile, all
    // applications close, and none may begin.
    return factory && factory->CanExecute() && !SystemStateC::Instance()->ShutDownApplIsActive();
}

}  // namespace

CommandFactoryI::CommandFactoryI(unsigned long commandId, unsigned short listTok, unsigned short menuTok,
                                 unsigned long applId, unsigned long commandType)
    : m_ulCommandId(commandId), m_unListTok(listTok), m_unMenuTok(menuTok), m_ulApplId(applId),
      m_ulCommandType(commandType)
{
}

// The command lives until its Execute returns and is then deleted; its result is dropped. A
// factory that creates nothing makes this a quiet no-op.
void CommandFactoryI::Execute() const
{
    if (const auto command = Create())
        command->Execute();
}

// The pointer goes into the registry while the derived part of the factory is not yet constructed,
// so registering may store it but must not call its virtual methods.
RegisteredCommandFactoryC::RegisteredCommandFactoryC(unsigned long commandId, unsigned short listTok,
                                                     unsigned short menuTok, unsigned long applId,
                                                     unsigned long commandType, RankT rank)
    : CommandFactoryI(commandId, listTok, menuTok, applId, commandType), m_eRank(rank),
      m_bRegistered(CommandFactoryContainerC::Instance()->RegisterFactory(commandId, this, rank))
{
}

RegisteredCommandFactoryC::~RegisteredCommandFactoryC()
{
    // The registry removes by id and rank and cannot tell two factories apart. A factory that was
    // refused at registration would otherwise take out the one that holds its place.
    if (m_bRegistered)
        CommandFactoryContainerC::UnRegisterFactory(GetCommandId(), m_eRank);
}

CommandFactoryContainerC* CommandFactoryContainerC::Instance()
{
    return MakeRegistry<CommandFactoryContainerC>();
}

void CommandFactoryContainerC::Cleanup() { TheRegistry<CommandFactoryContainerC>().reset(); }

bool CommandFactoryContainerC::RegisterFactory(unsigned long commandId, CommandFactoryI* factory, RankT rank)
{
    // A refused insert leaves the caller with false and a trace entry, and
    // RegisteredCommandFactoryC remembers that in m_bRegistered.
    if (m_oFactories.Insert(commandId, factory, rank))
        return true;
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE,
                             "\n\nSimulator crash? You may have registered the same id twice (id: %d)!\n\n",
                             commandId);
    return false;
}

bool CommandFactoryContainerC::UnRegisterFactory(unsigned long commandId, RankT rank)
{
    // The registry may be gone by the time the last factories are destroyed; then there is nothing
    // to remove, and that counts as success.
    const auto& registry = TheRegistry<CommandFactoryContainerC>();
    return !registry || registry->m_oFactories.Remove(commandId, rank);
}

CommandFactoryI* CommandFactoryContainerC::GetFactory(unsigned long commandId) const
{
    return m_oFactories.Find(commandId);
}

// An unknown id gives NO_TEXT and a trace entry, so callers can use the result without looking up
// the factory first.
unsigned short CommandFactoryContainerC::GetListTok(unsigned long commandId) const
{
    if (const auto* factory = GetFactory(commandId))
        return factory->GetListTok();
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Couldn't get list token with id %d\n",
                             commandId);
    return CommandFactoryI::NO_TEXT;
}

unsigned short CommandFactoryContainerC::GetMenuTok(unsigned long commandId) const
{
    if (const auto* factory = GetFactory(commandId))
        return factory->GetMenuTok();
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Couldn't get Menu Token with id %d\n",
                             commandId);
    return CommandFactoryI::NO_TEXT;
}

unsigned long CommandFactoryContainerC::GetApplicationId(unsigned long commandId) const
{
    if (const auto* factory = GetFactory(commandId))
        return factory->GetApplId();
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Couldn't get application id with id %d\n",
                             commandId);
    return 0;
}

bool CommandFactoryContainerC::ExecuteCommand(unsigned long commandId) const
{
    const auto* factory = GetFactory(commandId);
    if (!MayExecute(factory))
        return false;
    factory->Execute();
    // True says that the command was allowed and set off, not that it succeeded.
    return true;
}

std::unique_ptr<UTL::CommandI> CommandFactoryContainerC::CreateCommandObject(unsigned long commandId) const
{
    const auto* factory = GetFactory(commandId);
    auto command = factory ? factory->Create() : nullptr;
    if (!command) {
        // The last word of the trace tells the two causes apart: "available" when a factory exists
        // but created nothing, "registered" when the id has no factory.
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE,
                                 "Could not create command object with id %d. Not %s.\n", commandId,
                                 factory ? "available" : "registered");
    }
    return command;
}

std::optional<long> AskCommand(unsigned long commandId)
{
    const auto& commands = *CommandFactoryContainerC::Instance();
    // Looking up the factory first keeps an unregistered command out of the trace, since
    // CreateCommandObject would log it. The caller gets nullopt then, which differs from any
    // number that Execute can answer.
    const auto question = commands.GetFactory(commandId) ? commands.CreateCommandObject(commandId) : nullptr;
    return question ? std::optional(question->Execute()) : std::nullopt;
}

long NumberedCommandC::Execute()
{
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(GetCommandId());
    // The answer is -1 when no command could be created, which cannot be told from a command that
    // itself answers -1.
    return command ? command->Execute() : -1;
}

bool NumberedCommandC::CanExecute() const
{
    const auto* factory = CommandFactoryContainerC::Instance()->GetFactory(GetCommandId());
    return MayExecute(factory);
}

}  // namespace FWK
