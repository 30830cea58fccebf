#pragma once

#include "Framework/FWK_FactoryTable.h"

#include "UTL_Command.h"

#include <memory>
#include <optional>
#include <vector>

namespace FWK {

/** Makes one kind of command, and knows its names in lists and menus: two texts, and the application whose
 * texts they are. */
class CommandFactoryI {
public:
    CommandFactoryI(const CommandFactoryI&) = delete;
    CommandFactoryI& operator=(const CommandFactoryI&) = delete;
    virtual ~CommandFactoryI() = default;

    static constexpr unsigned short NO_TEXT = 65535;

    /** Text of the command in lists; NO_TEXT keeps it out of them. */
    virtual unsigned short GetListTok() const { return m_unListTok; }

    /** Text of the command in menus; NO_TEXT for none. */
    virtual unsigned short GetMenuTok() const { return m_unMenuTok; }

    virtual unsigned long GetApplId() const { return m_ulApplId; }
    virtual unsigned long GetCommandType() const { return m_ulCommandType; }

    unsigned long GetCommandId() const { return m_ulCommandId; }

    /** Null while the command is not available. */
    virtual std::unique_ptr<UTL::CommandI> Create() const = 0;

    virtual void Execute() const;

    /** Whether this instrument offers the command at all. */
    virtual bool IsAvailable() const { return true; }

    /** Whether the command may start now; tells the user why not. */
    virtual bool CanExecute() const { return true; }

    /** The same without a word to the user. */
    virtual bool SilentQueryCanExecute() const { return true; }

protected:
    CommandFactoryI(unsigned long commandId, unsigned short listTok, unsigned short menuTok,
                    unsigned long applId, unsigned long commandType);

private:
    unsigned long m_ulCommandId;
    unsigned short m_unListTok;
    unsigned short m_unMenuTok;
    unsigned long m_ulApplId;
    unsigned long m_ulCommandType;
};

/** The factories of all commands, those of add-on libraries too, by number. When a number is registered
 * twice, the first factory stays. A stand-in (RANK_STAND_IN) may be registered beside it, and serves while
 * there is no other. */
class CommandFactoryContainerC {
public:
    static CommandFactoryContainerC* Instance();

    /** Destroys the registry, not the factories. */
    static void Cleanup();

    /** False when the number is taken. */
    bool RegisterFactory(unsigned long commandId, CommandFactoryI* factory, RankT rank = RANK_OWN);

    /** False when the number is not registered; true also without a registry. */
    static bool UnRegisterFactory(unsigned long commandId, RankT rank = RANK_OWN);

    /** Null when nobody registered the number. */
    CommandFactoryI* GetFactory(unsigned long commandId) const;

    unsigned short GetListTok(unsigned long commandId) const;
    unsigned short GetMenuTok(unsigned long commandId) const;
    unsigned long GetApplicationId(unsigned long commandId) const;

    /** True when the command exists, was allowed to start and ran. */
    bool ExecuteCommand(unsigned long commandId) const;

    /** Null when the command does not exist or is not available. */
    std::unique_ptr<UTL::CommandI> CreateCommandObject(unsigned long commandId) const;

    /** Every command with its factory, by rising number. */
    std::vector<FactoryTableC<CommandFactoryI>::EntryT> GetFactoryVector() const
    {
        return m_oFactories.GetAll();
    }

private:
    FactoryTableC<CommandFactoryI> m_oFactories;
};

/** Runs a command whose result is an answer, such as CMD_ASK_GNSS_MODE. Without a value when no library
 * offers the command. */
std::optional<long> AskCommand(unsigned long command);

/** A factory that stands in the registry for as long as it lives, unless its number was taken. */
class RegisteredCommandFactoryC : public CommandFactoryI {
public:
    ~RegisteredCommandFactoryC() override;

protected:
    RegisteredCommandFactoryC(unsigned long commandId, unsigned short listTok, unsigned short menuTok,
                              unsigned long applId, unsigned long commandType, RankT rank = RANK_OWN);

private:
    RankT m_eRank;
    bool m_bRegistered;
};

/** Registers a command class that needs no tester. Without texts the command stands in no list or menu: other
 * rooms or libraries run it. */
template <class Command, unsigned long commandId, unsigned long commandType = 0,
          unsigned short listTok = CommandFactoryI::NO_TEXT,
          unsigned short menuTok = CommandFactoryI::NO_TEXT, unsigned long applId = 0, RankT rank = RANK_OWN>
class CommandFactoryC : public RegisteredCommandFactoryC {
public:
    CommandFactoryC() : RegisteredCommandFactoryC(commandId, listTok, menuTok, applId, commandType, rank) {}

    std::unique_ptr<UTL::CommandI> Create() const override
    {
        auto command = std::make_unique<Command>();
        command->SetCommandType(0);
        command->SetCommandId(commandId);
        return command;
    }
};

/** A question that the instrument answers itself while no add-on does. */
template <class Command, unsigned long commandId>
using StandInCommandFactoryC = CommandFactoryC<Command, commandId, 0, CommandFactoryI::NO_TEXT,
                                               CommandFactoryI::NO_TEXT, 0, RANK_STAND_IN>;

/** Looks for the command of its number only when it runs. Keys, icons and menus hold this one, because the
 * add-on that brings the command may come and go meanwhile. */
class NumberedCommandC : public UTL::CommandI {
public:
    explicit NumberedCommandC(unsigned long commandId) : CommandI(commandId) {}

    long Execute() override;
    bool CanExecute() const override;
};

}  // namespace FWK
