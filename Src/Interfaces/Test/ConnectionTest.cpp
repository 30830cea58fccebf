/*
 * Checks when connections for corrections are made, kept, repeated and ended, on a simulated
 * instrument. The fixture sets the rover's corrections to the port of the phone, and
 * UseRealTimeConfigForPort lets a connection find that port. The tests then switch the receiver
 * between static and moving, start commands or report states, and let simulated time pass with the
 * driver. What follows is read from the device proxies, the key labels and the messages on the
 * screen. Several tests put the connection into a block of its own, because its end is part of
 * what they check.
 */
#include "InterfacesTest.h"

#include "Framework/FWK_CommandIds.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_ConnectGsm.h"
#include "Interfaces/FWK_ConnectionStates.h"
#include "Interfaces/FWK_DeviceCommandCtrl.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "SIM_Receiver.h"

namespace FWK {

namespace {

// The fixture does not put the phone on this port itself. The tests rely on the simulated
// instrument having it there from the start.
constexpr unsigned int PHONE_PORT = 4;
// Long enough for the simulated phone to get its connection. Tests that want to catch it while it
// still dials wait 1000 instead.
constexpr long DIALLING_TIME = 5000;

class ConnectionTest : public InterfacesTest {
protected:
    ConnectionTest()
    {
        CCF::RtmeInConfigC rover;
        rover.get();
        rover.items[0].useDevice = 1;
        rover.items[0].port = PHONE_PORT;
        rover.activate(true);
        phone = device<CCF::ITF::PhoneProxyC>(L"GSM phone");
        phone->setStationName(L"Base");
        phone->activateChanges();
    }

    // Call it before the receiver becomes static. A failed ASSERT_EQ leaves only this helper, and
    // the test itself goes on.
    void setAutoConnect(bool automatic)
    {
        phone->setAutoConnect(automatic);
        ASSERT_EQ(phone->activateChanges(), RC_OK);
    }

    BSS::UTI::SmartPtrC<CCF::ITF::PhoneProxyC> phone;
};

TEST_F(ConnectionTest, KeyTellsWhatItWouldDo)
{
    auto* const page = new GUI::DialogC;
    auto* const application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    ConnectGsmC connection;
    connection.SetControledFk(KEY_SHIFT_F3, page);
    // Without a port the connection has nothing to offer, so the key stays empty until the
    // configuration has been read.
    EXPECT_TRUE(page->GetFunctionKey(KEY_SHIFT_F3).IsEmpty());
    connection.UseRealTimeConfigForPort();
    EXPECT_EQ(page->GetFunctionKey(KEY_SHIFT_F3).GetLabel(), L"CONNCT");
    // The first round expects the hint, the second an empty message line: becoming static again
    // does not repeat it.
    for (const StringC told : {L"No corrections: press SHIFT, then CONNCT.", L""}) {
        instrument.receiver().setStatic(true);
        driver.Wait(0);
        EXPECT_EQ(driver.Screen().message, told) << "once is enough";
        instrument.receiver().setStatic(false);
        driver.Wait(5000);
    }
    EXPECT_EQ(connection.Connect(), RC_OK);
    driver.Wait(DIALLING_TIME);
    EXPECT_TRUE(connection.IsConnected());
    EXPECT_EQ(page->GetFunctionKey(KEY_SHIFT_F3).GetLabel(), L"HANGUP");
    // The null page releases the key before the connection goes out of scope.
    connection.SetControledFk(KEY_SHIFT_F3, nullptr);
}

TEST_F(ConnectionTest, PhoneThatConnectsByItselfFollowsTheReceiver)
{
    setAutoConnect(true);
    {
        // The connection lives only in this block. The check after the closing brace sees what its
        // destructor did to the phone.
        ConnectGsmC connection;
        connection.UseRealTimeConfigForPort();
        instrument.receiver().setStatic(true);
        driver.Wait(DIALLING_TIME);
        EXPECT_TRUE(phone->isConnected());
        instrument.receiver().setStatic(false);
        driver.Wait(0);
        EXPECT_FALSE(phone->isConnected());
        instrument.receiver().setStatic(true);
        driver.Wait(DIALLING_TIME);
        EXPECT_TRUE(phone->isConnected());
    }
    EXPECT_FALSE(phone->isConnected()) << "who connects by himself hangs up by himself";
    {
        ConnectGsmC connection;
        connection.UseRealTimeConfigForPort();
        instrument.receiver().setStatic(false);
        driver.Wait(0);
        instrument.receiver().setStatic(true);
        // 1000 is less than the time for dialling, so the phone is busy but not yet connected when
        // the receiver moves again.
        driver.Wait(1000);
        EXPECT_TRUE(phone->isBusy());
        instrument.receiver().setStatic(false);
        driver.Wait(0);
        EXPECT_FALSE(phone->isBusy()) << "it still dialled";
        instrument.receiver().setStatic(true);
        // This time the block ends while the phone dials, so the destructor has to break off the
        // attempt.
        driver.Wait(1000);
    }
    EXPECT_FALSE(phone->isBusy());
}

TEST_F(ConnectionTest, ServerListensFromTheBeginningOfTheSurveyToItsEnd)
{
    CCF::NetConfigC network;
    // Index 0 is the port that the device list calls NET 1.
    network.ports[0].mode = CCF::NetPortConfigT::MODE_SERVER;
    network.activate(true);
    const auto server = device(L"NET 1");
    {
        ConnectGsmC connection;
        connection.SetPort(CCF::ITF::NET_PORT_1);
        // The receiver has not been static yet, but the server listens already. Becoming static
        // and moving again leave it connected, and only the end of the block closes it.
        driver.Wait(DIALLING_TIME);
        EXPECT_TRUE(server->isConnected());
        instrument.receiver().setStatic(true);
        driver.Wait(0);
        instrument.receiver().setStatic(false);
        driver.Wait(0);
        EXPECT_TRUE(server->isConnected());
    }
    EXPECT_FALSE(server->isBusy());
}

TEST_F(ConnectionTest, PhoneOfTheInternetStaysConnected)
{
    CCF::SerialNetConfigC internet;
    internet.items = {{}};
    internet.items[0].m_bActive = true;
    internet.items[0].port = PHONE_PORT;
    internet.activate(true);
    // The phone is connected before the connection object exists. Neither the moving receiver nor
    // the end of the object may then hang up, since the internet uses the same port.
    phone->connect();
    driver.Wait(DIALLING_TIME);
    {
        ConnectGsmC connection;
        connection.UseRealTimeConfigForPort();
        instrument.receiver().setStatic(true);
        driver.Wait(0);
        instrument.receiver().setStatic(false);
        driver.Wait(0);
    }
    EXPECT_TRUE(phone->isConnected());
}

TEST_F(ConnectionTest, ConnectionMadeByItselfIsMadeAgainWhenItBreaks)
{
    constexpr long PAUSE = 31'000;
    // The simulation drops the link, and the subject reports it to those who listen. Waiting for 0
    // lets the reaction run before the test goes on.
    const auto breakOff = [this](long state) {
        instrument.devices().disconnect(phone->getName());
        configurator().getInterfController()->getPhoneStatusSubject()->notify(PHONE_PORT, state);
        driver.Wait(0);
    };
    setAutoConnect(true);
    ConnectGsmC connection;
    connection.UseRealTimeConfigForPort();
    // The network has to be away before the receiver becomes static, so that the very first
    // attempt fails.
    instrument.devices().network = false;
    instrument.receiver().setStatic(true);
    driver.Wait(DIALLING_TIME);
    EXPECT_FALSE(phone->isBusy());
    instrument.devices().network = true;
    // 31'000 for the pause and 5000 for dialling, 36'000 together, leave room for one more attempt
    // and its connection.
    driver.Wait(PAUSE + DIALLING_TIME);
    EXPECT_TRUE(phone->isConnected()) << "the network was away";
    breakOff(SIM::DevicesC::LINK_DOWN);
    driver.Wait(PAUSE + DIALLING_TIME);
    EXPECT_TRUE(phone->isConnected()) << "the line broke";
    // A phone that is unplugged cannot answer the next attempt. The message comes after the first
    // pause and is not repeated after the second, though the attempts go on: once plugged in, the
    // phone connects again.
    instrument.devices().unplug(phone->getName());
    breakOff(SIM::DevicesC::LINK_DOWN);
    driver.Wait(PAUSE);
    EXPECT_EQ(driver.Screen().message, L"Port 4: The device does not answer.");
    driver.Wait(PAUSE);
    EXPECT_EQ(driver.Screen().message, L"") << "the user has heard it";
    instrument.devices().plug(phone->getName());
    driver.Wait(PAUSE + DIALLING_TIME);
    EXPECT_TRUE(phone->isConnected()) << "the phone was off";
    // The phone is connected here, so the command hangs up. That holds for the current point, even
    // after another full pause.
    start(CMD_TOGGLE_GSM_CONNECT);
    driver.Wait(PAUSE + DIALLING_TIME);
    EXPECT_FALSE(phone->isBusy()) << "the user hung up";
    // Moving and becoming static again begins a new point, which lifts what the user decided for
    // the last one.
    instrument.receiver().setStatic(false);
    driver.Wait(0);
    instrument.receiver().setStatic(true);
    driver.Wait(DIALLING_TIME);
    EXPECT_TRUE(phone->isConnected()) << "the next point";
    instrument.receiver().setStatic(false);
    driver.Wait(PAUSE + DIALLING_TIME);
    EXPECT_FALSE(phone->isBusy()) << "between the points";
}

TEST_F(ConnectionTest, CommandConnectsAndItsMenuTextLeavesTheConnectionAlone)
{
    setAutoConnect(true);
    const auto menuText = [] {
        return StringC(0, CommandFactoryContainerC::Instance()->GetMenuTok(CMD_TOGGLE_GSM_CONNECT));
    };
    EXPECT_EQ(menuText(), L"Connect");
    start(CMD_TOGGLE_GSM_CONNECT);
    driver.Wait(DIALLING_TIME);
    // The text is asked for before the connection is checked. A connection that dials by itself
    // hangs up when its object ends, and finding out the text must not cause that.
    EXPECT_EQ(menuText(), L"Hang up");
    EXPECT_TRUE(phone->isConnected());
    start(CMD_TOGGLE_GSM_CONNECT);
    EXPECT_FALSE(phone->isConnected());
    instrument.devices().unplug(L"GSM phone");
    start(CMD_TOGGLE_GSM_CONNECT);
    EXPECT_EQ(driver.Screen().message, L"Port 4: The device does not answer.");
}

TEST_F(ConnectionTest, UserHearsOfThePhoneOfItsPort)
{
    // Nothing calls this object, but it has to live as long as the test, because it turns the
    // reported states into messages.
    const GsmConnectionStateC states;
    phone->connect();
    driver.Wait(1);
    driver.Wait(DIALLING_TIME);
    EXPECT_EQ(driver.Screen().message, L"Port 4: Connected");
    instrument.devices().phonePin = L"1234";
    // The phone is connected, so the first command hangs up and the second dials again, now with a
    // PIN set in the phone.
    EXPECT_EQ(told(1, [this] { start(CMD_TOGGLE_GSM_CONNECT), start(CMD_TOGGLE_GSM_CONNECT); }),
              MessagesT{1856});

    // Returns a function that told can run later. To report at once, call the result too, hence
    // the second pair of parentheses below.
    const auto report = [](unsigned short port, unsigned long state) {
        return [=] { configurator().getInterfController()->getPhoneStatusSubject()->notify(port, state); };
    };
    EXPECT_EQ(told(1, report(PHONE_PORT, 0x3700017)), MessagesT{1857});
    report(PHONE_PORT, 0x370001B)();
    EXPECT_EQ(told(1, report(PHONE_PORT, 0x370001B)), MessagesT{1863}) << "the same problem is told once";
    EXPECT_EQ(told(0, report(1, 0x3700018)), MessagesT{}) << "no phone is there";
}

TEST_F(ConnectionTest, GatewayTellsWhatItRefused)
{
    const LinkhubConnectionStateC states;
    const auto refuse = [](unsigned long refusal) {
        return [=] { configurator().getInterfController()->getGatewayStatusSubject()->notify(23, refusal); };
    };
    // Packs three letters into the lower 24 bits. "PWD" gives 0x505744, and with 2 in the top byte
    // the refusal is 0x02505744.
    const auto code = [](const char* text) { return text[0] << 16 | text[1] << 8 | text[2]; };
    EXPECT_EQ(told(1, refuse(2 << 24 | code("PWD"))), MessagesT{964});
    EXPECT_EQ(told(0, refuse(4 << 24 | code("ACC"))), MessagesT{});
}

TEST_F(ConnectionTest, CommandOfADeviceEndsWithItOrWithTheUser)
{
    DeviceCommandCtrlC command;
    // What happens in the modal dialog has to be set up first, because ASyncExecute returns only
    // when the dialog has ended.
    driver.AtModal([this] { driver.Wait(1000); });
    EXPECT_EQ(command.ASyncExecute(phone.ptr(), 7), RC_OK);
    driver.AtModal([this] { driver.Esc(); });
    EXPECT_EQ(command.ASyncExecute(phone.ptr(), 7), CPI::RCE::RC_NOTOK);
    instrument.devices().unplug(L"GSM phone");
    // Without an answer no action for a dialog is needed. The code differs from that of a user who
    // cancels, and from that of a device that is no phone.
    EXPECT_EQ(command.ASyncExecute(phone.ptr(), 7), CPI::RCE::RC_NO_ANSWER);
    EXPECT_EQ(command.ASyncExecute(device(L"NET 1").ptr(), 7), CPI::RCE::RC_NOTOK);
}

/** Links that stay away are missed on instruments that bind their devices themselves. */
TEST_F(ConnectionTest, BluetoothLinkThatDoesNotComeBackIsMissed)
{
    instrument.setProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS, true);
    const auto serial = device<CCF::ITF::RS232ProxyC>(L"RS232");
    serial->setRemoteBridgeAddr(L"1f1f");
    serial->activateChanges();
    auto& links = *BluetoothConnectionStateC::Instance();
    links.AddBluetoothPort(1);
    EXPECT_EQ(driver.Screen().message, L"Port 1 is connected.");
    links.SetBluetoothPortPending(1);
    EXPECT_FALSE(links.GetBluetoothState(1));
    // The message is expected between 75'000 and 90'000 after the link became pending. The first
    // wait stays outside told, so that only the last 15'000 count.
    driver.Wait(75'000);
    EXPECT_EQ(told(1, [this] { driver.Wait(15'000); }), MessagesT{1869});
    links.AddBluetoothPort(1);
    // More than twice the time after which a pending link was missed, so a watch left running
    // would show here.
    driver.Wait(200'000);
    EXPECT_TRUE(links.GetBluetoothState(1));
    // The states belong to a single shared instance. Without this they would reach into the tests
    // that follow.
    BluetoothConnectionStateC::Cleanup();
}

}  // namespace

}  // namespace FWK
