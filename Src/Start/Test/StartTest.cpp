#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "RunningSystem.h"

namespace FWK {

namespace {

constexpr unsigned long PLUMB_LINE = 12500;

class StartTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    /** PROG, then the entry of the example add-on. */
    void openAddOn()
    {
        driver.FixKey(KEY_PROG);
        const GUI::ScreenT menu = driver.Screen();
        const auto entry = std::ranges::find(menu.items, StringC(L"Plumb line"), &GUI::ScreenT::ItemT::text);
        ASSERT_NE(entry, menu.items.end()) << menu.title.ToNarrow();
        EXPECT_TRUE(entry->enabled);
        driver.Tap(entry->id);
    }
};

TEST_F(StartTest, AddOnStartsFromTheProgramsMenuAfterEachStart)
{
    for (int start = 0; start < 3; ++start) {
        const RunningSystemC system;
        EXPECT_EQ(driver.Screen().title, L"Main menu");
        openAddOn();
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(PLUMB_LINE));
    }
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

/** The add-on's code is gone after the stop: no key or icon may still hold a command of it. */
TEST_F(StartTest, KeysLetGoOfAddOnCommandsBeforeTheirLibraryGoes)
{
    const RunningSystemC system;
    auto& desktop = *GUI::DesktopC::Instance();
    desktop.SetFixKeyCommand(KEY_USER, CommandFactoryContainerC::Instance()->CreateCommandObject(PLUMB_LINE));
    desktop.SetHotkeyCommand(0, PLUMB_LINE);
    driver.Hotkey(0);
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(PLUMB_LINE));
}

TEST_F(StartTest, HostIsAskedToEnd)
{
    RunningSystemC system;
    std::vector<unsigned short> ends;
    const auto listener = instrument.getEndSubject()->connect(
        [&](unsigned short reason, unsigned long) { ends.push_back(reason); });
    EXPECT_TRUE(IsSystemRunning());
    StopSystem();
    OBS::Settle();
    EXPECT_FALSE(IsSystemRunning());
    EXPECT_EQ(ends, std::vector<unsigned short>{SIM::END_STOP});
}

/** The library drives this platform alone: the call returns when the user interface has stopped. */
TEST_F(StartTest, LibraryDrivenStartEndsWithTheUserInterface)
{
    GUI::SubSystemC::SetPlatform(GUI::SP_LIBRARY);
    UTL::CallQueueC::Post([] { StopSystem(); });
    EXPECT_EQ(StartSystem(nullptr), 0u);
    EXPECT_FALSE(IsSystemRunning());
}

}  // namespace

}  // namespace FWK
