/*
 * Checks that add-on applications appear as commands while they are loaded, and vanish with their
 * library or registration. The fixture holds the component that loads the libraries, the manager
 * that collects their applications and the shared command container in which the results are
 * looked up. One test goes through whole starts with the example library; the others register bare
 * descriptions that have no library behind them.
 */
#include "Framework/FWK_AddOnApplications.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_System.h"

#include "InstrumentTest.h"

namespace FWK {

namespace {

constexpr unsigned long PLUMB_LINE = 12500;

class AddOnTest : public InstrumentTest {
protected:
    ComponentC component;
    LoadedAppMgntC addOns;
    CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
};

/** Beside the example lie a library that is none and one with an excluded name. */
TEST_F(AddOnTest, ComesWithEveryStartAndGoesWithEveryEnd)
{
    // Several rounds show that nothing left over from one run spoils the next.
    for (int start = 0; start < 3; ++start) {
        component.init(BSS::TSK::START_NORMAL);
        addOns.Collect();
        EXPECT_TRUE(IsSystemRunning());
        ASSERT_TRUE(commands.GetFactory(PLUMB_LINE));
        EXPECT_EQ(StringC(commands.GetApplicationId(PLUMB_LINE), commands.GetMenuTok(PLUMB_LINE)),
                  L"Plumb line");

        EXPECT_TRUE(commands.ExecuteCommand(PLUMB_LINE));
        OBS::Settle();
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(PLUMB_LINE));
        EXPECT_EQ(driver.Screen().title, L"Plumb line");
        EXPECT_EQ(driver.Screen().pageMessage, L"Hold the line still.");
        driver.F(1);
        EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(PLUMB_LINE));

        // The collected applications are dropped before cleanup lets go of the libraries they came
        // from.
        addOns.Clear();
        component.cleanup(BSS::TSK::STOP_NORMAL);
        EXPECT_FALSE(commands.GetFactory(PLUMB_LINE));
        EXPECT_FALSE(IsSystemRunning());
    }
}

/** An application that only stands in the loader: no library, so nothing can start. */
LOD::APP::DescriptionT describe(unsigned long id, unsigned long type = 0)
{
    LOD::APP::DescriptionT description;
    description.id = id;
    description.type = type;
    return description;
}

TEST_F(AddOnTest, EntriesOfAnApplicationGoWithIt)
{
    addOns.Collect();
    // Each row gives an id, its type and a command that must come and go with it: 10020 brings
    // 10023, 16012 of type 2 brings 16013, and 12600 stands for itself.
    for (const auto& [id, type, entry] :
         {std::tuple(10020ul, 0ul, 10023ul), std::tuple(16012ul, 2ul, 16013ul),
          std::tuple(12600ul, 0ul, 12600ul)}) {
        {
            // Lives to the end of this block, and its destructor takes the application out again
            // before the checks below.
            const LOD::APP::RegistrationC application(describe(id, type));
            EXPECT_TRUE(commands.GetFactory(id)) << id;
            EXPECT_TRUE(commands.GetFactory(entry)) << entry;
        }
        EXPECT_FALSE(commands.GetFactory(id)) << id;
        EXPECT_FALSE(commands.GetFactory(entry)) << entry;
    }
}

TEST_F(AddOnTest, FailedStartIsToldToTheUser)
{
    auto needy = describe(12601);
    needy.needs = {10005};
    auto tooNew = describe(12602);
    tooNew.apiVersion = LOD::APP::VersionC(10, 0);
    // None of the three has a library, so the first two also show that a missing program and an
    // API version of 10.0 are reported ahead of that.
    const std::pair<LOD::APP::DescriptionT, unsigned long> cases[] = {
        {needy, MSG_SURVEY_PROGRAM_MISSING},
        {tooNew, MSG_APPLICATION_VERSION},
        {describe(12603), MSG_APPLICATION_DAMAGED}};
    addOns.Collect();
    for (const auto& [description, message] : cases) {
        const LOD::APP::RegistrationC application(description);
        unsigned long shown = 0;
        answer(1, &shown);
        // The start has to fail as well as show its message, so the result must not be 0.
        EXPECT_NE(commands.CreateCommandObject(description.id)->Execute(), 0);
        EXPECT_EQ(shown, message);
    }
    LibraryLoaderC library(12603);
    EXPECT_FALSE(library.LoadLibraryA());
}

}  // namespace

}  // namespace FWK
