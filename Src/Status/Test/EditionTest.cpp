/*
 * Runs the same walk through the status pages once for each of five editions. Each command in the
 * list has to open its page, every tab has to show a title, and one key has to close the page
 * again. The edition goes to StatusTest in the constructor, so it is settled before the test body
 * switches on the corrections.
 */
#include "StatusTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Status/FWK_IconStatus.h"

namespace FWK {

namespace {

class EditionTest : public StatusTest, public testing::WithParamInterface<SIM::EditionT> {
protected:
    EditionTest() : StatusTest(GetParam()) { CommonIconStatusC::Instance(); }
    ~EditionTest() override
    {
        CommonIconStatusC::Cleanup();
        BluetoothConnectionStateC::Cleanup();
        LinesAreasManagerC::Cleanup();
    }
};

}  // namespace

TEST_P(EditionTest, EveryStatusPageOpensAndCloses)
{
    switchOnCorrections();
    driver.Wait(3000);
    for (const unsigned long command :
         {CMD_STATUS_ASCII_INPUT, CMD_STATUS_BATTERY, CMD_STATUS_INTERFACES, CMD_STATUS_SYSTEM_INFO,
          CMD_STATUS_LOGGING, CMD_STATUS_INTERNET, CMD_STATUS_POSITION, CMD_STATUS_REAL_TIME,
          CMD_STATUS_SATELLITES, CMD_STATUS_MEMORY, CMD_STATUS_BLUETOOTH}) {
        EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(command)) << command;
        OBS::Settle();
        // F6 moves on by one tab, so as many presses as there are tabs visit each of them. A page
        // without tabs skips the loop and is checked only for opening and closing.
        for (std::size_t tab = 0; tab < tabs().size(); ++tab) {
            driver.Wait(1000);
            EXPECT_NE(driver.Screen().title, L"") << command;
            driver.F(6);
        }
        driver.F(1);
        EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(command)) << command;
    }
}

INSTANTIATE_TEST_SUITE_P(All, EditionTest,
                         testing::Values(SIM::EDITION_GNSS, SIM::EDITION_TOTAL_STATION,
                                         SIM::EDITION_SMALL_GNSS, SIM::EDITION_SECOND_BRAND,
                                         SIM::EDITION_REDUCED_TOTAL_STATION));

}  // namespace FWK
