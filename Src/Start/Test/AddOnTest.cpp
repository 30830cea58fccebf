/*
 * Tests the life of add-on applications in the framework: they are collected after the start, run
 * through their command number and gone again after Clear. The example application is operated by
 * key presses as a user would do it and judged by the screen and its log file. Further tests
 * register bare descriptions without a library, to check that entries disappear with their
 * application and that each kind of failed start shows its own message.
 */
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_System.h"
#include "Start/FWK_AddOnApplications.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "BSS_Files.h"
#include "UTL_Files.h"

#include <fstream>
#include <sstream>

namespace FWK {

namespace {

// Serves both as the command number and as the application number of the example.
constexpr unsigned long PLUMB_LINE = 12500;

class AddOnTest : public InstrumentTest {
protected:
    // The add-ons are cleared while the component is still up, and the component is cleaned up
    // last.
    void stop()
    {
        addOns.Clear();
        AppSystemInfoC::Cleanup();
        component.cleanup(BSS::TSK::STOP_NORMAL);
    }

    ComponentC component;
    LoadedAppMgntC addOns;
    CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
};

/** Beside the example lie a library that is none and one with an excluded name. */
TEST_F(AddOnTest, ComesWithEveryStartAndGoesWithEveryEnd)
{
    // Three rounds, because something left behind by one end would show only at the next start.
    for (int start = 0; start < 3; ++start) {
        component.init(BSS::TSK::START_NORMAL);
        addOns.Collect();
        EXPECT_TRUE(IsSystemRunning());
        ASSERT_TRUE(commands.GetFactory(PLUMB_LINE));
        EXPECT_EQ(StringC(commands.GetApplicationId(PLUMB_LINE), commands.GetMenuTok(PLUMB_LINE)),
                  L"Plumb line");

        EXPECT_TRUE(commands.ExecuteCommand(PLUMB_LINE));
        // Lets the queued work finish, so that the screen is looked at only after the application
        // has opened.
        OBS::Settle();
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(PLUMB_LINE));
        EXPECT_EQ(driver.Screen().title, L"Plumb line");
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage, L"Hold the line still.");
        driver.F(1);
        EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(PLUMB_LINE));

        stop();
        EXPECT_FALSE(commands.GetFactory(PLUMB_LINE));
        EXPECT_FALSE(IsSystemRunning());
    }
}

/** As its user works with it: settings, begin panel, measurement, log file. */
TEST_F(AddOnTest, ExampleUsesWhatTheInstrumentOffers)
{
    std::string formats, data;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM, CDT::FIL::PATH_FORMAT, formats);
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_DATA, data);
    // Each call replaces the whole file. The stream is a temporary that closes at the end of the
    // statement, so the text is on disk before the application reads it.
    const auto setFormat = [&](const char* text) {
        std::ofstream(UTL::HostPath(formats + "LINE.frt")) << text;
    };
    // Returns an empty text when the file is missing, so the comparison fails and the test does
    // not break off.
    const auto log = [&] {
        std::stringstream text;
        text << std::ifstream(UTL::HostPath(data + "PLUMB.txt")).rdbuf();
        return text.str();
    };
    component.init(BSS::TSK::START_NORMAL);
    addOns.Collect();

    setFormat("[head]\n{job}\n[point]\n{id} {class} {height}\n");
    commands.ExecuteCommand(PLUMB_LINE);
    OBS::Settle();
    driver.F(2);
    type(L"2.25");
    for (int key = 0; key < 2; ++key) {
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
    }
    driver.F(6);
    driver.Enter();
    driver.Key(GUI::KEYCODE_UP);
    driver.Enter();
    driver.F(1);
    driver.F(1);
    type(L"Nail");
    driver.F(1);
    EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(PLUMB_LINE));
    // The head section gives the job name and the point section one line for the measured point.
    // The 2.25 typed above appears as a height of -2.250, with the sign turned and three decimals.
    EXPECT_EQ(log(), "Default\nNail MEAS -2.250\n");

    // The format now names a field that the application does not know. It must report the file and
    // leave the log as it was.
    setFormat("[point]\n{colour}\n");
    commands.ExecuteCommand(PLUMB_LINE);
    OBS::Settle();
    driver.F(1);
    unsigned long shown = 0;
    // The answer has to be set up before the key press that brings up the message. It also stores
    // the message number in shown.
    answer(1, &shown);
    driver.F(1);
    EXPECT_EQ(shown, MSG_FORMAT_FILE_WRONG);
    EXPECT_EQ(log(), "Default\nNail MEAS -2.250\n");

    stop();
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
    // Each row holds an application number, its type and one of its entries. In the last row the
    // entry is the application itself.
    for (const auto& [id, type, entry] :
         {std::tuple(10020ul, 0ul, 10023ul), std::tuple(16012ul, 2ul, 16013ul),
          std::tuple(12600ul, 0ul, 12600ul)}) {
        {
            // Lives only to the end of the inner block, so the checks after it see the state
            // without the application.
            const LOD::APP::RegistrationC application(describe(id, type));
            EXPECT_TRUE(commands.GetFactory(id)) << id;
            EXPECT_TRUE(commands.GetFactory(entry)) << entry;
        }
        EXPECT_FALSE(commands.GetFactory(id)) << id;
        EXPECT_FALSE(commands.GetFactory(entry)) << entry;
    }
}

// The cases differ in one property each. A missing 10005 gives the message about the survey
// program and a missing 12605 the general one. API version 10.0 is refused, and the last
// description is complete but has no library.
TEST_F(AddOnTest, FailedStartIsToldToTheUser)
{
    auto needy = describe(12601);
    needy.needs = {10005};
    auto alone = describe(12604);
    alone.needs = {12605};
    auto tooNew = describe(12602);
    tooNew.apiVersion = LOD::APP::VersionC(10, 0);
    const std::pair<LOD::APP::DescriptionT, unsigned long> cases[] = {
        {needy, MSG_SURVEY_PROGRAM_MISSING},
        {alone, MSG_APPLICATION_NOT_STARTED},
        {tooNew, MSG_APPLICATION_VERSION},
        {describe(12603), MSG_APPLICATION_DAMAGED}};
    addOns.Collect();
    for (const auto& [description, message] : cases) {
        const LOD::APP::RegistrationC application(description);
        // Starts at 0 in each round, so a message that never appears cannot pass on the number
        // from the case before.
        unsigned long shown = 0;
        answer(1, &shown);
        EXPECT_NE(commands.CreateCommandObject(description.id)->Execute(), 0);
        EXPECT_EQ(shown, message);
    }
    LibraryLoaderC library(12603);
    EXPECT_FALSE(library.LoadLibraryA());
}

}  // namespace

}  // namespace FWK
