/*
 * Checks the pages for batteries, memory, internet and texts from a device, together with the
 * service functions that open when a code is typed. The tests start a page by its command and find
 * the lines by their labels. Changes of the instrument come either while a page is open, to see it
 * follow, or between two openings, to see how it starts. For the batteries of a reference station
 * the format of the corrections decides what can be known at all.
 */
#include "StatusTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Status/FWK_ReferenceStatus.h"
#include "Status/FWK_StatusASCIIInput.h"
#include "Status/FWK_StatusNetwork.h"

#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "SIM_Memory.h"
#include "SIM_Network.h"
#include "SIM_Power.h"

namespace FWK {

namespace {

// The result of the command is dropped on purpose of the callers: a command may open nothing, as
// the one for the memory does while the battery page is open. A test that needs the page notices
// its absence by the missing lines.
void start(unsigned long command)
{
    CommandFactoryContainerC::Instance()->ExecuteCommand(command);
    OBS::Settle();
}

}  // namespace

TEST_F(StatusTest, BatteriesFollowTheirCharge)
{
    start(CMD_STATUS_BATTERY);
    instrument.power().setCharge(1, 40);
    // Charge 0 belongs to the external supply and charge 1 to battery A. With 7 against 40 percent
    // battery A counts as the one in use, and the external line turns grey.
    instrument.power().setCharge(0, 7);
    driver.Wait(0);
    EXPECT_EQ(value(L"Battery A"), L"40");
    EXPECT_EQ(line(L"Battery A").state, GUI::BaseCtrlC::CS_FocusUnable) << "the fuller one is in use";
    EXPECT_EQ(value(L"External"), L"7");
    EXPECT_EQ(line(L"External").state, GUI::BaseCtrlC::CS_Disabled);

    // The icon of the memory opens no second screen.
    start(CMD_STATUS_MEMORY);
    EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(CMD_STATUS_MEMORY));
}

TEST_F(StatusTest, MemoryOfADeviceThatIsGone)
{
    start(CMD_STATUS_MEMORY);
    EXPECT_EQ(driver.Screen().tab, 1);
    // Only the part up to the slash is fixed, seven characters; what follows it is left open.
    EXPECT_EQ(value(L"Card").Left(7), L"524288/");
    driver.F(1);
    // Pulled while the page is closed, so this tests a page that starts without a card, not one
    // that loses it.
    instrument.memory().pullCard();
    start(CMD_STATUS_MEMORY);
    EXPECT_EQ(value(L"Card"), L"-----");
    EXPECT_EQ(value(L"In use"), L"Internal memory");
}

TEST_F(StatusTest, BatteriesOfTheReferenceStationByFormat)
{
    struct {
        RealTimeDataT format;
        const wchar_t *battery, *device, *timeLeft;
    } const cases[] = {{RTD_Talvex, L"90%", L"Card", L"More than 5 h"},
                       {RTD_CmrCmrPlus, L"OK", L"Not in this format", L"Enough"},
                       {RTD_Rtcm3, L"Not in this format", L"Not in this format", L"Not in this format"}};
    switchOnCorrections();
    for (const auto& [format, battery, device, timeLeft] : cases) {
        ConfigRealTimeModeModelC model;
        model.LoadConfigData();
        model.SetRealTimeData(format);
        model.StoreConfigData();
        CDV::REL::eRtmeMsg message{};
        // The simulated station has to send in the format the rover is set to, so the model
        // translates its setting into the kind of message.
        ConfigRealTimeModeModelC::GetCDVRELRtmeMsgType(format, message);
        instrument.receiver().corrections().stations[0].format = message;
        driver.Wait(20'000);
        start(CMD_STATUS_BATTERY);
        driver.F(5);
        // The label depends on the format too: only in the case of RTD_Talvex is the battery
        // called "Battery A".
        EXPECT_EQ(value(format == RTD_Talvex ? L"Battery A" : L"Battery"), battery) << format;
        driver.F(6);
        EXPECT_EQ(value(L"In use"), device) << format;
        EXPECT_EQ(value(L"Time left"), timeLeft) << format;
        // The first key leads back to the own batteries, the second one closes them.
        driver.F(1);
        EXPECT_EQ(tabs().size(), 2u);
        EXPECT_EQ(driver.Screen().keys[KEY_F5].text, L"REF");
        driver.F(1);
        EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(CMD_STATUS_BATTERY));
    }
}

TEST_F(StatusTest, ServiceFunctionsStartWithTheirCode)
{
    const auto typed = [this](const char* code) {
        start(CMD_STATUS_BATTERY);
        driver.Type(code);
        const std::wstring first = driver.Screen().lines.at(0).label.Str();
        // Leaves everything that is open, whether the code started a page or not, so that the next
        // code begins from the same state. The label was read before, while the page still stood.
        while (GUI::AppMgntC::GetActiveApp())
            driver.Esc();
        return first;
    };
    EXPECT_EQ(typed("2063"), L"Input");
    EXPECT_EQ(typed("99021"), L"PortNo") << "a wrong digit before it does no harm";
    EXPECT_EQ(typed("7308"), L"Battery A");

    // Stored codes take the place of the usual ones: the code that opened a page above now leaves
    // the battery page in front, and the stored one opens that page instead.
    CPI::SystemArchiveC codes(0, SYS_SERVICE_CODES);
    codes << "8888";
    EXPECT_TRUE(codes.Store());
    EXPECT_EQ(typed("2063"), L"Battery A");
    EXPECT_EQ(typed("8888"), L"Input");
}

TEST_F(StatusTest, InternetCountsFromTheBeginningOfTheConnection)
{
    start(CMD_STATUS_INTERNET);
    EXPECT_EQ(value(L"Online"), L"No");
    EXPECT_EQ(value(L"Duration"), L"");
    instrument.network().setOnline(true);
    driver.Wait(65'000);
    EXPECT_EQ(value(L"Online"), L"Yes");
    // 65,000 milliseconds are one minute and five seconds, and the line has to be right to the
    // second.
    EXPECT_EQ(value(L"Duration"), L"00:01:05");
}

TEST_F(StatusTest, TextsFromADeviceStayUntilTheNextOfTheirAnnotation)
{
    CCF::AsciiInputConfigC input;
    input.get();
    input.useDevice = true;
    input.port = 1;
    for (const int annotation : {0, 1})
        input.m_aAnnotations[annotation].accept = true;
    // Index 1 is the second annotation, so this description shows up under "Note 2". Only indexes
    // 0 and 1 accept texts, which is why the third reads "Not used".
    std::strcpy(input.m_aAnnotations[1].szMsgDesc, "Depth");
    input.activate(true);
    CCF::PortDeviceConfigC devices;
    devices.get();
    const auto collection = CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection();
    devices.setDeviceActiveOnPort(collection->findByName(L"RS232"), input.port);
    devices.activate(true);
    // It stands behind the port over which the texts come.
    start(CMD_STATUS_INTERFACES);
    driver.F(4);
    instrument.receiver().sendText(1, "one");
    driver.Wait(0);
    instrument.receiver().sendText(2, std::string(300, 'x'));
    driver.Wait(0);
    EXPECT_EQ(value(L"Note 1"), L"one");
    // A text of 300 characters may be shortened, but not below 255.
    EXPECT_GE(value(L"Note 2").GetLength(), 255);
    EXPECT_EQ(value(L"Note 3"), L"Not used");
    driver.F(3);
    EXPECT_EQ(value(L"Note 2"), L"Depth");
    driver.F(3);
    // The second press of F3 returns from the descriptions to the texts, which must still be
    // there.
    EXPECT_EQ(value(L"Note 1"), L"one");
}

}  // namespace FWK
