/*
 * Checks the registries in which factories enter themselves when constructed and from which they
 * go when destroyed, so the scopes in these tests decide what is registered. Commands are looked
 * up and run by number, but a tester must first allow them. The classes of command numbers and the
 * creation of controllers are checked here too.
 */
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ControllerFactory.h"

#include "UTL_Test.h"

#include <thread>

namespace FWK {

namespace {

int s_iCalls = 0;

void count() { ++s_iCalls; }

/** Numbers that no command has. */
constexpr unsigned long FIRST = 60001;
constexpr unsigned long SECOND = 60002;

struct NoTesterC : UTL::ExecuteTesterI {
    // Static because the factory gets the tester only as a type, and the test holds no object of
    // it.
    static inline bool s_bAllows = true;
    static inline bool s_bSilent = false;

    bool CanExecute() const override
    {
        s_bSilent = MessagesDisabled();
        return s_bAllows;
    }
};

template <unsigned long id>
using CountingFactoryC = FunctionCommandFactoryC<count, id, 1, 2, 0, NoTesterC>;

class RegistryTest : public UTL::TestC {
protected:
    // The statics outlive a test, so calls and verdict are set back before the next one.
    RegistryTest() { s_iCalls = 0, NoTesterC::s_bAllows = true; }

    CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
};

TEST_F(RegistryTest, RefusedDuplicateLeavesTheFirstFactoryInPlace)
{
    const CountingFactoryC<FIRST> first;
    {
        // The number is taken, so this factory is not entered; its destructor must not remove the
        // entry of the first one either.
        const CountingFactoryC<FIRST> second;
        EXPECT_EQ(commands.GetFactory(FIRST), &first);
    }
    EXPECT_EQ(commands.GetFactory(FIRST), &first);
}

TEST_F(RegistryTest, CommandsGoWithTheirFactoryAndStandInOrder)
{
    {
        // Entered in falling order, so that a sorted result cannot come from the order of
        // registration.
        const CountingFactoryC<SECOND> second;
        const CountingFactoryC<FIRST> first;
        const auto all = commands.GetFactoryVector();
        EXPECT_TRUE(std::ranges::is_sorted(all));
        EXPECT_EQ(std::ranges::count(all, FIRST, [](const auto& entry) { return entry.first; }), 1);
    }
    EXPECT_EQ(commands.GetFactory(FIRST), nullptr);
    EXPECT_EQ(commands.CreateCommandObject(FIRST), nullptr);
    EXPECT_EQ(commands.GetMenuTok(FIRST), 65535);
    EXPECT_EQ(commands.GetApplicationId(FIRST), 0u);
    EXPECT_FALSE(CommandFactoryContainerC::UnRegisterFactory(FIRST));
}

TEST_F(RegistryTest, TesterDecidesWhetherACommandRuns)
{
    const CountingFactoryC<FIRST> factory;
    NoTesterC::s_bAllows = false;
    EXPECT_FALSE(commands.ExecuteCommand(FIRST));
    EXPECT_FALSE(NoTesterC::s_bSilent);
    // The silent query asks the same kind of tester with messages disabled, and runs nothing.
    EXPECT_FALSE(factory.SilentQueryCanExecute());
    EXPECT_TRUE(NoTesterC::s_bSilent);
    EXPECT_EQ(s_iCalls, 0);

    NoTesterC::s_bAllows = true;
    EXPECT_TRUE(commands.ExecuteCommand(FIRST));
    EXPECT_EQ(s_iCalls, 1);
}

void lookUpInAnotherThread()
{
    // join() makes the command wait for the look-up of the other thread. If ExecuteCommand held a
    // lock that GetFactory needs, neither would go on, and the test would hang instead of failing.
    std::thread([] { CommandFactoryContainerC::Instance()->GetFactory(SECOND); }).join();
    count();
}

/** A command may wait for the user while other threads look commands up. */
TEST_F(RegistryTest, RunningCommandLeavesTheRegistryFree)
{
    const FunctionCommandFactoryC<lookUpInAnotherThread, FIRST, 1, 2, 0, NoTesterC> factory;
    EXPECT_TRUE(commands.ExecuteCommand(FIRST));
    EXPECT_EQ(s_iCalls, 1);
}

TEST(CommandListingTest, SortsNumbersIntoClasses)
{
    // Many cases stand at the edges of ranges: 247 still gives 2 and 248 gives 0; 9999 gives 0,
    // while 10000 and the largest 32-bit number give 64.
    struct {
        unsigned long command;
        unsigned long expected;
    } const cases[] = {{0, 0},     {1, 1},     {3, 64},   {29, 2},     {48, 1},         {49, 0},
                       {200, 2},   {247, 2},   {248, 0},  {417, 4},    {600, 8},        {602, 2},
                       {608, 2},   {609, 0},   {700, 16}, {720, 32},   {740, 64},       {741, 128},
                       {742, 128}, {780, 1},   {818, 2},  {836, 4},    {851, 8},        {871, 16},
                       {891, 32},  {930, 128}, {9999, 0}, {10000, 64}, {4294967295, 64}};
    for (const auto& [command, expected] : cases)
        EXPECT_EQ(CommandListingC::Instance()->GetCommandType(command), expected) << command;
}

TEST(ControllerRegistryTest, ControllerKnowsItsNumberAndParent)
{
    const ControllerFactoryC<GUI::ControllerC, 999> factory;
    GUI::ControllerC parent;
    const std::unique_ptr<GUI::ControllerC> controller(
        ControllerFactoryContainerC::Instance()->CreateController(999, 0, &parent));
    ASSERT_TRUE(controller);
    EXPECT_EQ(controller->GetType(), 999u);
    EXPECT_EQ(controller->GetParent(), &parent);
    EXPECT_EQ(ControllerFactoryContainerC::Instance()->CreateController(999, 1), nullptr);
}

}  // namespace

}  // namespace FWK
