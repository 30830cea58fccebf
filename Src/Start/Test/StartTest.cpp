/*
 * Starts and stops the whole system with RunningSystemC and follows programs that live in
 * libraries of their own: an add-on that is there after each start, and a guest that is loaded
 * from the card, replaced and deleted while the instrument runs. The rule behind these tests is
 * that applications, keys, icons and registered commands let go of a library's code before the
 * library is unloaded. The last tests end the system with StopSystem, once with a host that
 * listens for the end and once with a call of StartSystem that lasts as long as the user
 * interface.
 */
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "BSS_Files.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "LOD_Apps.h"
#include "RunningSystem.h"
#include "Start/FWK_AddOnApplications.h"
#include "Start/FWK_KeyMenus.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

constexpr unsigned long PLUMB_LINE = 12500;
// Written into the guest's files on the card and used as its command id, so both have to agree.
constexpr unsigned long GUEST = 12700;

class StartTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    /** PROG, then the entry of the example add-on. */
    void openAddOn()
    {
        driver.FixKey(KEY_PROG);
        const GUI::ScreenT menu = driver.Screen();
        // Found by its text and not by its place, which depends on the other programs in the menu.
        const auto entry = std::ranges::find(menu.items, StringC(L"Plumb line"), &GUI::ScreenT::ItemT::text);
        ASSERT_NE(entry, menu.items.end()) << menu.title.ToNarrow();
        EXPECT_TRUE(entry->enabled);
        driver.Tap(entry->id);
    }

    // A program needs three files here: the library, its texts and the description that names both
    // id and library. The path is a prefix to which the endings are added, so Guest and Q7_VC8.dll
    // give the very name that the description states.
    static void putGuestOnCard()
    {
        std::string card;
        CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_APPLICATION, card);
        const std::string host = UTL::HostPath(card) + "/Guest";
        std::filesystem::copy_file(ADD_ONS "GuestQ7_VC8.dll", host + "Q7_VC8.dll");
        std::ofstream(host + ".txt") << GUEST << "\t0\tLIST\tGuest\n"
                                     << GUEST << "\t1\tNAME\tWelcome guest\n";
        std::ofstream(host + ".app") << "id " << GUEST << "\nname Guest\nlibrary GuestQ7_VC8.dll\n";
    }
};

TEST_F(StartTest, AddOnStartsFromTheProgramsMenuAfterEachStart)
{
    for (int start = 0; start < 3; ++start) {
        // Local to the loop, so the instrument is switched off at the end of each pass and the
        // add-on must be there again in the next.
        const RunningSystemC system;
        EXPECT_EQ(driver.Screen().title, L"Main menu");
        openAddOn();
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(PLUMB_LINE));
    }
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

/** Loaded, used, replaced and deleted while the instrument runs, as often as wanted. */
TEST_F(StartTest, ProgramFromTheCardLeavesNothingBehind)
{
    putGuestOnCard();
    const RunningSystemC system;
    const CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
    // Asked before the guest is loaded, for comparison once it is deleted: a program may take over
    // a question of the instrument, but must give it back.
    const std::optional<long> ownAnswer = AskCommand(CMD_ASK_REAL_TIME_MODE);
    // The answer is arranged before F1, since the message comes up within that key press. Returns
    // the number of the message that was shown.
    const auto load = [&] {
        unsigned long message = 0;
        commands.ExecuteCommand(CMD_UPLOAD_APPLICATIONS);
        OBS::Settle();
        answer(6, &message);
        driver.F(1);
        return message;
    };
    // Each pass begins with what the one before left, so a command or key that was not released
    // shows up in the second or third.
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(load(), MSG_APPLICATION_LOADED);
        // The guest's answer, in place of the one that the instrument gave before.
        EXPECT_EQ(AskCommand(CMD_ASK_REAL_TIME_MODE), 77);
        EXPECT_TRUE(commands.ExecuteCommand(GUEST));
        OBS::Settle();
        EXPECT_EQ(driver.Screen().title, L"Welcome guest");

        // It is open: nobody takes its library away.
        commands.ExecuteCommand(CMD_UPLOAD_APPLICATIONS);
        OBS::Settle();
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage, L"The program is running. End it first.");
        // The first Esc leaves the page for loading, the second the guest itself.
        driver.Esc();
        driver.Esc();
        EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(GUEST));

        // The guest is still loaded but no longer running, and then loading it again replaces it.
        EXPECT_EQ(load(), MSG_APPLICATION_LOADED) << "a newer one";
        commands.ExecuteCommand(CMD_UPLOAD_APPLICATIONS);
        OBS::Settle();
        driver.F(4);
        driver.Key(GUI::KEYCODE_DOWN);
        EXPECT_EQ(driver.Screen().list->rows[1].cells[0].text, L"Welcome guest") << "as in the menus";
        // The deletion is confirmed with key 4, arranged before the F4 that asks for it.
        answer(4);
        driver.F(4);
        EXPECT_FALSE(commands.GetFactory(GUEST));
        EXPECT_EQ(AskCommand(CMD_ASK_REAL_TIME_MODE), ownAnswer);
        driver.Esc();
        driver.Esc();
        // The instrument's own keys are back.
        driver.FixKey(KEY_USER);
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(APP_USER_MENU));
        GUI::DesktopC::Instance()->pressCalculator();
        OBS::Settle();
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(CMD_CALCULATOR));
        driver.Esc();
        driver.Icon(ICON_MEMORY);
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(CMD_STATUS_MEMORY));
        driver.Esc();
        driver.Esc();
        // A change of settings and ten seconds of waiting give observers and timers the occasion
        // to run. One that still pointed into the unloaded library would fail here.
        GetConfigSubject()->NotifySync(0);
        driver.Wait(10'000);
    }
    // Left loaded on purpose: the system now has to stop with a guest in place.
    EXPECT_EQ(load(), MSG_APPLICATION_LOADED);
}

TEST_F(StartTest, LibraryOfAProgramStaysWhileAnotherHoldsIt)
{
    putGuestOnCard();
    const RunningSystemC system;
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_UPLOAD_APPLICATIONS);
    OBS::Settle();
    answer(6);
    driver.F(1);
    auto& manager = *LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager();
    // The pointer to the program lives only in this call, so it cannot itself keep the library in
    // use between two attempts.
    const auto unload = [&] {
        LOD::APP::ApplicationPtrT guest;
        EXPECT_EQ(manager.getApp(GUEST, guest), CPI::RC_OK);
        return manager.unloadApp(guest);
    };
    {
        // The first call reports that the library is not ready, the second gets it. From then on
        // the loader holds the library until the end of this block, and unloading is refused for
        // that long.
        LibraryLoaderC library(GUEST);
        EXPECT_FALSE(library.LoadLibraryA()) << "it is not ready";
        EXPECT_TRUE(library.LoadLibraryA());
        EXPECT_EQ(unload(), CPI::RCE::RC_LOADER_IN_USE);
    }
    EXPECT_EQ(unload(), CPI::RC_OK);
}

/** The add-on's code is gone after the stop: no key or icon may still hold a command of it. */
TEST_F(StartTest, KeysLetGoOfAddOnCommandsBeforeTheirLibraryGoes)
{
    // The real check comes after the last line: this object stops the system while a key and a
    // hotkey still hold commands of the add-on.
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
    // The stop is carried out by events, so the state and the reported end are looked at only
    // after these are handled.
    OBS::Settle();
    EXPECT_FALSE(IsSystemRunning());
    EXPECT_EQ(ends, std::vector<unsigned short>{SIM::END_STOP});
}

/** The library drives this platform alone: the call returns when the user interface has stopped. */
TEST_F(StartTest, LibraryDrivenStartEndsWithTheUserInterface)
{
    GUI::SubSystemC::SetPlatform(GUI::SP_LIBRARY);
    // Posted before the start, because StartSystem does not return until the user interface has
    // stopped. A stop written after it would not be reached.
    UTL::CallQueueC::Post([] { StopSystem(); });
    EXPECT_EQ(StartSystem(nullptr), 0u);
    EXPECT_FALSE(IsSystemRunning());
}

}  // namespace

}  // namespace FWK
