/*
 * Drives the menus with simulated keys and taps and compares the titles, entries and messages on
 * the screen. The fixtures differ in the edition of the instrument and in what is set up before
 * the main menu opens, because both decide which pages there are. The tests that start at the main
 * menu call start(), which opens it and waits until the events are handled; steps that run a
 * command directly have to settle by themselves before they look at the screen. A listener counts
 * how often the start of the system is announced, which tells a menu that is reached from one
 * still held back by a PIN or a choice of instrument.
 */
#include "../../Framework/Test/InstrumentTest.h"
#include "BSS_Files.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SensorManager.h"
#include "Framework/FWK_System.h"
#include "LOD_Apps.h"
#include "Start/FWK_ConfigMenus.h"
#include "Start/FWK_KeyMenus.h"
#include "Start/FWK_MainMenu.h"
#include "Tokens/Framework.h"
#include "Tokens/Start.h"
#include "UTL_Files.h"

#include <fstream>

namespace {

// Attached from its constructor on. As a member of the fixture's base it is there before a derived
// fixture calls start() in its own constructor, so no announcement is missed.
class StartListenerC : public OBS::CommandC {
public:
    StartListenerC() : m_oObserver(this, &StartListenerC::OnStart)
    {
        m_oObserver.Attach(FWK::GetSystemStartSubject());
    }
    int starts = 0;

private:
    void OnStart(unsigned short, unsigned long) { ++starts; }
    OBS::ObserverC m_oObserver;
};

class MenuTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    // Without Settle the screen could still show what was there before the menu.
    void start()
    {
        GUI::AppMgntC::SetActiveApp(new FWK::AppMainMenuC);
        OBS::Settle();
    }

    std::string title() const { return driver.Screen().title.ToNarrow(); }

    static CMN::PinControllerC& pin()
    {
        return *CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
    }

    StartListenerC listener;
};

class TotalStationMenuTest : public MenuTest {
protected:
    TotalStationMenuTest() : MenuTest(SIM::EDITION_TOTAL_STATION) {}
};

// Neither Esc nor the quit key may close the menu, and trying to must not announce the start a
// second time.
TEST_F(MenuTest, TheMainMenuStandsAnnouncesTheStartOnceAndCannotBeLeft)
{
    start();
    const GUI::ScreenT screen = driver.Screen();
    ASSERT_EQ(screen.items.size(), 6U);
    EXPECT_TRUE(screen.items[0].enabled);
    EXPECT_TRUE(screen.items[2].enabled);
    driver.Esc();
    driver.F(6, true);
    EXPECT_EQ(title(), "Main menu");
    EXPECT_EQ(listener.starts, 1);
}

// Takes the place of the part that switches the instrument off and counts the calls. It is the
// handler for just as long as it lives; the destructor sets null, so that no pointer to a dead
// object stays behind.
class SwitchC : public GUI::StopFirmwareI {
public:
    SwitchC() { GUI::SubSystemC::SetStopFirmwareHandler(this); }
    ~SwitchC() { GUI::SubSystemC::SetStopFirmwareHandler(nullptr); }
    unsigned char Stop(long) override { return ++stops; }
    void Restart() override {}
    void EnableDebugMode(bool) override {}

    unsigned char stops = 0;
};

TEST_F(MenuTest, ThePowerKeyAsksBeforeItSwitchesOff)
{
    constexpr int YES = 4;
    constexpr int NO = 6;
    start();
    SwitchC power;
    // NO comes first. The comparison is of a count with a truth value: after NO it must be 0,
    // after YES 1. Had NO switched off too, YES would give 2 and fail.
    for (const int key : {NO, YES}) {
        unsigned long number = 0;
        // Arranged before the key is pressed, because the question waits for its answer within the
        // key press.
        answer(key, &number);
        driver.Key(GUI::KEYCODE_POWER);
        EXPECT_EQ(number, FWK::MSG_SWITCH_OFF);
        EXPECT_EQ(power.stops, key == YES);
    }
}

/** Opens every entry that opens a further menu, from each menu, and comes back. */
void walk(GUI::DriverC& driver, int depth, std::set<std::string>& titles)
{
    // A copy, since the screen changes with each entry opened below while the loop still goes
    // through these items.
    const GUI::ScreenT here = driver.Screen();
    titles.insert(here.title.ToNarrow());
    for (const GUI::ScreenT::ItemT& item : here.items) {
        EXPECT_FALSE(item.text.IsEmpty()) << here.title.ToNarrow();
        // At depth 0 the title is noted and the texts are checked, but nothing more is opened. A
        // call with depth 1 thus sees the menu and the pages right beneath it.
        if (!item.enabled || depth == 0)
            continue;
        driver.Tap(item.id);
        // The entry led to no page with another title. An Esc here would leave this menu, and the
        // rest of the loop would tap on the wrong screen.
        if (driver.Screen().title == here.title)
            continue;
        // The call comes back with the opened page in front again, so one Esc must lead to this
        // menu.
        walk(driver, depth - 1, titles);
        driver.Esc();
        EXPECT_EQ(driver.Screen().title, here.title);
    }
}

TEST_F(MenuTest, EveryMenuOpensWithItsTextsAndEscComesBack)
{
    start();
    std::set<std::string> titles;
    walk(driver, 4, titles);
    // A set of titles: a page that can be reached in two ways counts once.
    EXPECT_GE(titles.size(), 10U);
    EXPECT_EQ(title(), "Main menu");
}

TEST_F(TotalStationMenuTest, EveryMenuOpensWithItsTextsAndEscComesBack)
{
    start();
    EXPECT_EQ(title(), "Choose the instrument");
    EXPECT_TRUE(driver.Screen().keys[KEY_F2].text.IsEmpty()) << "no library brings that page";
    // The choice of the instrument comes before the main menu, so the start is not announced until
    // this page is left.
    EXPECT_EQ(listener.starts, 0);
    driver.F(6, true);
    EXPECT_EQ(listener.starts, 1);
    std::set<std::string> titles;
    walk(driver, 4, titles);
    EXPECT_GE(titles.size(), 10U);
    EXPECT_EQ(title(), "Main menu");
}

TEST_F(TotalStationMenuTest, SettingsOfTheSensorOpenFromTheMainMenu)
{
    GUI::SubSystemC::SetPlatform(GUI::SP_GPS);
    start();
    driver.F(6, true);
    EXPECT_EQ(title(), "Main menu");
    // The command is run directly and not through a menu; F1 on its page has to lead back to the
    // main menu all the same.
    FWK::InstrModeConfCommand().Execute();
    OBS::Settle();
    EXPECT_EQ(title(), "Antenna with receiver");
    driver.F(1);
    EXPECT_EQ(title(), "Main menu");
}

/** With one sensor mode, and with a GNSS antenna on top. */
class TandemMenuTest : public MenuTest {
protected:
    TandemMenuTest() : MenuTest(SIM::EDITION_TOTAL_STATION)
    {
        // Set before start(), so that the main menu already opens with one sensor mode.
        instrument.setProperty(CPI::PROP_TWO_SENSOR_MODES, false);
        start();
    }

private:
    // Answers the question for the antenna with 1, in place of a real antenna.
    class HasAntennaC : public UTL::CommandI {
        long Execute() override { return 1; }
    };
    // Members are built before the body of the constructor, so the answer is registered before
    // start() opens the menu.
    const FWK::CommandFactoryC<HasAntennaC, FWK::CMD_ASK_TANDEM> m_oAntenna;
};

TEST_F(TandemMenuTest, ReceiverServesTheStatusMenuOfTheAntennaWhileItIsOpen)
{
    CCF::RtmeInConfigC corrections;
    corrections.get();
    corrections.items[0].useDevice = 1;
    corrections.items[0].port = 1;
    corrections.activate(true);
    FWK::UserKeyCommandC().Execute();
    OBS::Settle();
    driver.F(3);
    // Opening the status overview is not enough: the antenna is not in use until entry 5 opens its
    // own menu, and no longer once Esc has left that.
    EXPECT_FALSE(FWK::SensorManagerC::IsTandemActivated());
    driver.Type("5");
    std::set<std::string> titles;
    walk(driver, 1, titles);
    // With depth 1 this is the menu itself and the four pages beneath it; a page too many fails as
    // well as one missing.
    EXPECT_EQ(titles, (std::set<std::string>{"GNSS on the total station", "Satellites : Rover",
                                             "Real-time corrections", "Position", "Logging"}));
    EXPECT_TRUE(FWK::SensorManagerC::IsTandemActivated());
    driver.Esc();
    EXPECT_EQ(title(), "Overview");
    EXPECT_FALSE(FWK::SensorManagerC::IsTandemActivated());
}

TEST_F(TandemMenuTest, ProgramOpensTheSettingsOfTheAntenna)
{
    const auto open = [] {
        GUI::AppMgntC::SetActiveApp(new FWK::AppConfigTandemSubMenuC);
        OBS::Settle();
    };
    open();
    std::set<std::string> titles;
    walk(driver, 1, titles);
    EXPECT_EQ(titles, (std::set<std::string>{"GNSS on the total station", "Antenna on the total station",
                                             "Point occupation, total station", "Satellites", "Time zone",
                                             "Quality control", "Raw data logging, total station"}));
    driver.Esc();
    EXPECT_EQ(title(), "Main menu");
    // Whoever has chosen what he wanted is back in the program.
    open();
    // The walk above left the pages with Esc and came back to the menu. F1 accepts the page, and
    // then the menu closes with it.
    driver.Type("4");
    driver.F(1);
    EXPECT_EQ(title(), "Main menu");
}

class ReducedMenuTest : public MenuTest {
protected:
    ReducedMenuTest() : MenuTest(SIM::EDITION_REDUCED_TOTAL_STATION) {}
};

TEST_F(ReducedMenuTest, AnEmptyMenuCannotBeOpened)
{
    start();
    driver.Type("3");
    const GUI::ScreenT menu = driver.Screen();
    EXPECT_EQ(menu.items[0].text, StringC(0, MENU_CONFIG_INSTRUMENT_TOK));
    EXPECT_FALSE(menu.items[0].enabled);
    // The entry is shown but disabled, so its digit must leave the same menu on the screen.
    driver.Type("1");
    EXPECT_EQ(driver.Screen().title, menu.title);
}

// Goes 5, then 2, quits both menus and opens 5 again: entry 2 must now be the selected one.
TEST_F(MenuTest, QuitLeavesOneMenuAfterTheOtherAndTheChosenEntryIsRemembered)
{
    start();
    driver.Type("5");
    driver.Type("2");
    EXPECT_EQ(title(), "Instrument settings");
    driver.F(6, true);
    driver.F(6, true);
    EXPECT_EQ(title(), "Main menu");
    driver.Type("5");
    const GUI::ScreenT menu = driver.Screen();
    const auto selected =
        std::find_if(menu.items.begin(), menu.items.end(), [](const auto& i) { return i.selected; });
    // Without a selected entry the search gives end(), which must not be dereferenced below.
    ASSERT_NE(selected, menu.items.end());
    EXPECT_EQ(selected->text, StringC(0, MENU_CONFIG_INSTRUMENT_TOK));
}

TEST_F(MenuTest, PageOpenedFromTheUserMenuComesBackToIt)
{
    start();
    FWK::UserKeyCommandC().Execute();
    OBS::Settle();
    for (const char* entry : {"1", "5"}) {
        driver.Type(entry);
        EXPECT_NE(title(), "User menu: Default");
        driver.Esc();
        EXPECT_EQ(title(), "User menu: Default") << entry;
    }
}

TEST_F(MenuTest, WhatEndsBeneathTheUserMenuIsNoLongerInTheWay)
{
    start();
    run(FWK::CMD_JOBS);
    // Fetched before the user menu opens, because afterwards the active application is the user
    // menu.
    GUI::ApplicationC* const jobs = GUI::AppMgntC::GetActiveApp();
    FWK::UserKeyCommandC().Execute();
    OBS::Settle();
    // The first entry is disabled as long as the jobs page runs beneath the menu, and must become
    // available when that page ends, without the menu being opened again.
    EXPECT_FALSE(driver.Screen().items.at(0).enabled);
    jobs->Close(EC_KEY_QUIT);
    OBS::Settle();
    EXPECT_EQ(title(), "User menu: Default");
    EXPECT_TRUE(driver.Screen().items.at(0).enabled);
}

TEST_F(MenuTest, ServiceCodeOpensTheTestMenuInPlaceOfTheStatusPages)
{
    start();
    // The digits are typed on the battery page itself, which has no field for them; the test menu
    // then stands where the status page was.
    const auto open = [this] {
        FWK::UserKeyCommandC().Execute();
        OBS::Settle();
        driver.F(3);
        driver.Type("2");
        EXPECT_EQ(title(), "Battery and memory");
        driver.Type("6247");
        EXPECT_EQ(driver.Screen().items.at(3).text, L"Sample Applications");
    };
    open();
    std::set<std::string> titles;
    walk(driver, 1, titles);
    EXPECT_EQ(titles, (std::set<std::string>{"Main menu", "Overview", "Map", "", "Application Framework"}));
    driver.Esc();
    // One Esc must end both the test menu and the menus that led to it, so that nothing but the
    // main menu runs.
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 1U);
    open();
    driver.Type("2");
    driver.F(1);
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 1U) << "the test menu goes with its page";
}

TEST_F(MenuTest, ProgramThatWasDamagedIsMissedOnceWhereTheUserLooksForIt)
{
    std::string programs;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_APPLICATION, CDT::FIL::PATH_APPLICATION, programs);
    // The description names a library that is not put beside it, so the program is known but
    // cannot be loaded. It has to be there before loadInstalledApps looks for programs.
    std::ofstream(UTL::HostPath(programs + "77.app")) << "id 77\nname Tunnel\nlibrary 77a.dll\n";
    LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager()->loadInstalledApps();
    start();
    const auto open = [] { FWK::ProgKeyCommandC().Execute(); };
    EXPECT_EQ(told(1, open), MessagesT{FWK::MSG_APPLICATION_DAMAGED});
    driver.F(6, true);
    // The same call a second time stays silent: the loss is told once and not at each opening of
    // the menu.
    EXPECT_EQ(told(0, open), MessagesT());
}

TEST_F(MenuTest, OnlyTheRightCodeOpensALockedInstrument)
{
    ASSERT_EQ(pin().activateCode(1234), 0);
    // The code is set first and the instrument then started again on the same folder, as the lock
    // shows at the next start.
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path());
    start();
    EXPECT_EQ(title(), "Enter the PIN");
    // The user key would open a menu past the lock. The test gives it a command, so that an
    // unchanged title shows that the key is held back and not merely unassigned.
    GUI::DesktopC::Instance()->SetFixKeyCommand(KEY_USER, std::make_unique<FWK::UserKeyCommandC>());
    driver.Esc();
    driver.F(6, true);
    answer(1);
    driver.FixKey(KEY_USER);
    EXPECT_EQ(title(), "Enter the PIN");
    EXPECT_EQ(listener.starts, 0);

    driver.Type("1111");
    // The digits must not be readable on the screen: four times 1 was typed, and no 1 may be found
    // in the line.
    EXPECT_EQ(driver.Screen().lines[0].value.Find(L'1'), -1);
    unsigned long message = 0;
    answer(1, &message);
    driver.F(4);
    EXPECT_EQ(message, 479U);
    // The wrong code is not in the way of the right one, which can be typed straight after the
    // message.
    driver.Type("1234");
    driver.F(4);
    EXPECT_EQ(title(), "Main menu");
    EXPECT_EQ(listener.starts, 1);
}

TEST_F(MenuTest, ABlockedPinWantsThePuk)
{
    ASSERT_EQ(pin().activateCode(1234), 0);
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path());
    start();
    // Five wrong codes, each with its message answered, and the page asks for the PUK instead of
    // the PIN.
    for (int i = 0; i < 5; ++i) {
        driver.Type("9999");
        answer(1);
        driver.F(4);
    }
    EXPECT_EQ(title(), "Enter the PUK");
    // F4 without any input gives a message and leaves the page as it is.
    answer(1);
    driver.F(4);
    EXPECT_EQ(title(), "Enter the PUK");
    driver.Type(SIM::ownersPuk());
    driver.F(4);
    EXPECT_EQ(title(), "Main menu");
}

}  // namespace
