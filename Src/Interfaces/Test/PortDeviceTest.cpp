/*
 * Drives the simulated instrument through the pages that put devices on ports and checks both what
 * the screen shows and what the configuration holds afterwards. A test opens a page around the
 * control or model it examines, presses keys through the driver, and then compares the lines of
 * the page with the device found on the port. Choosing and activating are separate steps, so many
 * tests look at the port before and after ActivateSelectedPort(). The fixtures differ in the
 * edition they simulate, which decides what is on a port at the start. The later tests work on the
 * list of devices, where the shared model tells which device was taken.
 */
#include "InterfacesTest.h"

#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SensorManager.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_ConfigRS232.h"
#include "Interfaces/FWK_ConfigRTDevices.h"
#include "Interfaces/FWK_EditPortDeviceCtrl.h"

#include "CCF_Items.h"
#include "CCF_Phones.h"

namespace FWK {

namespace {

/** A page that does nothing but choose a port. */
class PortPageC : public GUI::StandardDialogC {
public:
    // F4 and F5 are enabled and the interface is set before the control joins the dialog, so the
    // page is complete when openDialog() shows it.
    explicit PortPageC(EditPortDeviceCtrlC::InterfaceT interface)
    {
        m_oPort.EnableF4OnParent(DevicesModelC::DMC_AsciiInput, true);
        m_oPort.EnableF5OnParent(DevicesModelC::DMC_AsciiInput, true);
        m_oPort.SetInterfaceConfigID(interface);
        m_oPort.AddToDialog(this);
    }

    // Public because the tests call the control directly, for example to activate the port without
    // a key of the page.
    EditPortDeviceCtrlC m_oPort;
};

class PortDeviceTest : public InterfacesTest {
protected:
    using InterfacesTest::InterfacesTest;

    // Returns the page under its own type, so that the caller can reach members such as m_oPort.
    // The page must come from new, since a bare pointer is handed to the application. Settle()
    // runs before the return, so the first check of a test already meets the finished screen.
    template <class Page>
    static Page* openDialog(Page* page)
    {
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        return page;
    }

    static PortPageC& openPorts(EditPortDeviceCtrlC::InterfaceT interface)
    {
        return *openDialog(new PortPageC(interface));
    }

    // Reads the choices from the opened line and leaves it with Esc, so that looking at the list
    // does not change the port that is chosen.
    std::vector<StringC> offered()
    {
        openLine(L"Port");
        const std::vector<StringC> choices = line(L"Port").choices;
        driver.Esc();
        return choices;
    }
};

class TotalStationPortTest : public PortDeviceTest {
protected:
    TotalStationPortTest() : PortDeviceTest(SIM::EDITION_TOTAL_STATION) {}
};

class SecondBrandPortTest : public PortDeviceTest {
protected:
    SecondBrandPortTest() : PortDeviceTest(SIM::EDITION_SECOND_BRAND) {}
};

TEST_F(PortDeviceTest, ChosenDeviceComesOntoThePortWithTheActivation)
{
    // The reference points into the page that is now active. It is good for as long as this page
    // is shown.
    EditPortDeviceCtrlC& ports = openPorts(EditPortDeviceCtrlC::IFC_ASCII_INPUT).m_oPort;
    EXPECT_EQ(offered(), (std::vector<StringC>{L"Port 1", L"Port 2", L"Port 3 (Bluetooth)", L"Port 4",
                                               L"NET 1", L"NET 2", L"NET 3"}));
    EXPECT_EQ(value(L"Device"), L"RS232");
    choose(L"Port", L"NET 1");
    EXPECT_EQ(value(L"Device"), L"Network");
    choose(L"Port", L"Port 2");
    // A port without a device shows this sentence in place of a device name, and the same sentence
    // comes as a message on activation.
    EXPECT_EQ(value(L"Device"), L"No device on Port 2");
    // An empty port is no failure: the activation returns true and the user is merely told.
    EXPECT_TRUE(ports.ActivateSelectedPort());
    EXPECT_EQ(driver.Screen().message, L"No device on Port 2") << "nothing comes in";

    driver.F(5);
    driver.F(6);
    // The row may lie further down the list. The comma operator presses F6 before the next
    // attempt, and || stops at the first success, so at most two more F6 follow the one above.
    ASSERT_TRUE(select(L"Modem") || (driver.F(6), select(L"Modem")) || (driver.F(6), select(L"Modem")));
    driver.F(1);
    EXPECT_EQ(value(L"Device"), L"Modem");
    // The page shows the modem already, but the configuration still has nothing on port 2, because
    // the activation has not come yet.
    EXPECT_EQ(deviceOn(2), L"");
    // Going to another port and back must not lose the device that was chosen but not yet
    // activated.
    choose(L"Port", L"Port 1");
    choose(L"Port", L"Port 2");
    EXPECT_EQ(value(L"Device"), L"Modem");

    EXPECT_TRUE(ports.ActivateSelectedPort());
    EXPECT_EQ(deviceOn(2), L"Modem");
    // Removal follows the same rule as choosing: the port is checked as empty after the next
    // activation.
    ports.RemoveDevice();
    EXPECT_TRUE(ports.ActivateSelectedPort());
    EXPECT_EQ(deviceOn(2), L"");
}

TEST_F(PortDeviceTest, DeletedDeviceIsNotChosenAnyMore)
{
    EditPortDeviceCtrlC& ports = openPorts(EditPortDeviceCtrlC::IFC_ASCII_INPUT).m_oPort;
    // Chosen on the page but not activated, so the modem is on no port and the list lets it be
    // deleted.
    ports.SetDevice(device(L"Modem"));
    EXPECT_EQ(value(L"Device"), L"Modem");
    driver.F(5);
    // Ends when the row is found; a list without a modem would keep this loop running.
    while (!select(L"Modem"))
        driver.F(6);
    // The answer is prepared first, because the question comes up while F4 is still being handled.
    answer(4);
    driver.F(4);
    driver.Esc();
    // The choice pointed at a device that is gone, so the page falls back to the one that is on
    // port 1.
    EXPECT_EQ(value(L"Device"), L"RS232");
    EXPECT_TRUE(ports.ActivateSelectedPort());
    EXPECT_EQ(deviceOn(1), L"RS232");
}

TEST_F(PortDeviceTest, RemovedDeviceStaysWhileAnotherInterfaceUsesIt)
{
    CCF::RtmeInConfigC rover;
    rover.get();
    // The rover interface takes port 4 and is stored as active before the page opens, so the
    // internet page meets a port that already has a user.
    rover.items[0].useDevice = 1;
    rover.items[0].port = 4;
    rover.activate(true);
    EditPortDeviceCtrlC& ports = openPorts(EditPortDeviceCtrlC::IFC_INTERNET).m_oPort;
    ports.SetPort(4);
    ports.RemoveDevice();
    // The activation succeeds although the phone stays: the internet interface gives it up, the
    // rover still holds it.
    EXPECT_TRUE(ports.ActivateSelectedPort());
    EXPECT_EQ(deviceOn(4), L"GSM phone");
}

TEST_F(PortDeviceTest, NetworkPortServesTwoInterfacesWithoutAQuestion)
{
    CCF::RtmeInConfigC rover;
    rover.get();
    rover.items[0].useDevice = 1;
    // Both interfaces are put on the same network port, here by the rover and below by the export
    // of jobs. No answer is prepared, as none should be needed.
    rover.items[0].port = CCF::ITF::NET_PORT_1;
    rover.activate(true);
    EditPortDeviceCtrlC& ports = openPorts(EditPortDeviceCtrlC::IFC_EXPORT_JOB).m_oPort;
    choose(L"Port", L"NET 1");
    EXPECT_TRUE(ports.ActivateSelectedPort());
}

TEST_F(PortDeviceTest, WhatBringsTheCorrectionsOfASurveyStaysOnItsPort)
{
    CCF::RtmeInConfigC rover;
    rover.get();
    rover.items[0].useDevice = 1;
    rover.items[0].port = 4;
    rover.activate(true);
    SensorManagerC survey;
    // The survey must run before the port is activated; its corrections come in over port 4, where
    // the rover was put above.
    survey.Activate();
    EditPortDeviceCtrlC& ports = openPorts(EditPortDeviceCtrlC::IFC_ASCII_INPUT).m_oPort;
    ports.SetPort(4);
    ports.SetDevice(device(L"Modem"));
    // The lambda keeps the refused result and the message together: exactly one message is
    // expected, and the phone must still be on the port afterwards.
    EXPECT_EQ(told(1, [&] { EXPECT_FALSE(ports.ActivateSelectedPort()); }), MessagesT{MSG_NOT_NOW});
    EXPECT_EQ(deviceOn(4), L"GSM phone");
}

TEST_F(TotalStationPortTest, BluetoothAddressIsFoundAndKept)
{
    EditPortDeviceCtrlC& ports = openPorts(EditPortDeviceCtrlC::IFC_ROVER).m_oPort;
    choose(L"Port", L"Port 2");
    // In this edition port 2 carries Bluetooth from the start, whereas the default edition has no
    // device there.
    EXPECT_EQ(value(L"Device"), L"Bluetooth");
    driver.F(4);
    ASSERT_TRUE(select(L"123456 Falcon"));
    driver.F(1);
    // The list of devices is opened twice, once left with Esc and once with F1. Neither way may
    // lose the address found by the search.
    driver.F(5);
    driver.Esc();
    driver.F(5);
    driver.F(1);
    EXPECT_EQ(value(L"Bluetooth address"), L"1f1f1f1f1f");
    EXPECT_TRUE(ports.ActivateSelectedPort());
    // The address is looked up in the stored device as well, since the line on the page alone
    // would not prove that the activation wrote it.
    EXPECT_EQ(device<CCF::ITF::RS232ProxyC>(L"Bluetooth")->getRemoteBridgeAddr(), L"1f1f1f1f1f");

    // With the simulated surroundings emptied, the same key must lead to a message instead of a
    // list.
    instrument.devices().bluetooth.clear();
    driver.F(4);
    EXPECT_EQ(driver.Screen().message, L"No Bluetooth Device Found");
}

TEST_F(TotalStationPortTest, HaloAntennaKeepsItsDeviceAfterALookAtTheList)
{
    openPage(CTL_CONFIG_HALO);
    choose(L"Use antenna", L"Yes");
    // F5 opens the list and F1 takes the row that is selected there. Without any other choice this
    // has to be the device the antenna had before.
    driver.F(5);
    driver.F(1);
    EXPECT_EQ(value(L"Device"), L"Bluetooth");
}

/** It has a port of its own; corrections come over the cable until it is chosen. */
TEST_F(SecondBrandPortTest, ClippedOnPhoneCanBeChosen)
{
    // Read from a config on which get() was not called, so this is the port it is constructed
    // with.
    EXPECT_EQ(CCF::RtmeInConfigC().items.front().port, 1);
    openPorts(EditPortDeviceCtrlC::IFC_ROVER);
    choose(L"Port", L"Port 4");
    EXPECT_EQ(value(L"Device"), L"GSM phone");
}

// Pages of programs

class SearchPageC : public GUI::StandardDialogC {
public:
    // The control is told the device that is to receive the address and the port on which that
    // device is to be put. Its two lines are added before the control itself joins the dialog.
    explicit SearchPageC(unsigned char port) : m_oSearch(L"RS232", port)
    {
        AddCtrl(m_oSearch.GetCtrl(BluetoothSearchCtrlC::BT_ADDRESS));
        AddCtrl(m_oSearch.GetCtrl(BluetoothSearchCtrlC::BT_DEVICE));
        m_oSearch.AddToDialog(this);
    }

    BluetoothSearchCtrlC m_oSearch;
};

TEST_F(PortDeviceTest, ProgramBindsTheBluetoothDeviceThatTheUserTakes)
{
    constexpr unsigned char BLUETOOTH_PORT = 3;
    BluetoothSearchCtrlC& search = openDialog(new SearchPageC(BLUETOOTH_PORT))->m_oSearch;
    // Before a search there is no address to bind, and the result says so instead of putting a
    // device on the port.
    EXPECT_EQ(search.Activate(), CPI::RCE::RC_NO_ADDRESS);
    // The filter must be set before the search; it leaves two rows, both checked below by names
    // that begin with 123456.
    search.AddDeviceFilter(L"123456");
    driver.F(4);
    EXPECT_EQ(driver.Screen().list->rows.size(), 2U);
    ASSERT_TRUE(select(L"123456 Buzzard"));
    driver.F(1);
    EXPECT_EQ(value(L"Device"), L"123456 Buzzard");
    EXPECT_EQ(search.Activate(), RC_OK);
    // The port gets the device named in the constructor of the page, RS232, and the address found
    // is written into that device.
    EXPECT_EQ(deviceOn(BLUETOOTH_PORT), L"RS232");
    EXPECT_EQ(device<CCF::ITF::RS232ProxyC>(L"RS232")->getRemoteBridgeAddr(), L"1f1f1998554");

    // With a single match no list has to be answered: the address changes directly after F4.
    instrument.devices().bluetooth = {{"123456 Falcon", "1f1f1f1f1f"}};
    driver.F(4);
    EXPECT_EQ(value(L"Address"), L"1f1f1f1f1f") << "there is no other";
    instrument.devices().bluetooth.clear();
    // Both answers are prepared before the search that finds nothing. The address taken last must
    // outlast it.
    answer(1);
    answer(6);
    driver.F(4);
    EXPECT_EQ(value(L"Address"), L"1f1f1f1f1f");
}

/** It makes the instrument a reference station that sends over two ports. */
class ReferenceModeC : public ConfigRealTimeModeModelC {
public:
    // Reports success without reading anything, so that the test does not depend on a stored mode.
    bool LoadConfigData() override { return true; }
    RealTimeModeT GetRealTimeMode() const override { return RTM_Reference; }
    // The number set by SetRefNo() decides: REFERENCE_1 gives port 1, another number gives port 4.
    // The test recognises the two ports by the titles RS232 Connection and GSM phone.
    unsigned int GetPort() const override { return m_eNumber == REFERENCE_1 ? 1 : 4; }
    void SetRefNo(ReferenceNumberT number) override { m_eNumber = number; }

private:
    ReferenceNumberT m_eNumber = REFERENCE_1;
};

class ReferencePageC : public ConfigControllerC {
public:
    ReferencePageC() { SetModel(new ReferenceModeC); }
};

TEST_F(PortDeviceTest, ProgramForReferenceStationsLeadsToTheirDevices)
{
    const ConfigRef1ExecuteTesterC tester;
    EXPECT_EQ(told(1, [&] { EXPECT_FALSE(tester.CanExecute()); }), MessagesT{MSG_NOT_NOW});
    // This object is all that changes between the two calls of CanExecute(), so the page of the
    // real-time mode must be known before the program can run. It has to live until both pages
    // have been opened.
    const ControllerFactoryC<ReferencePageC, CTL_CONFIG_REAL_TIME> program;
    EXPECT_TRUE(tester.CanExecute());
    open(new ConfigRef1CtrlC);
    EXPECT_EQ(driver.Screen().title, L"RS232 Connection");
    open(new ConfigRef2CtrlC);
    EXPECT_EQ(driver.Screen().title, L"GSM phone");
}

// Device management

class DevicesTest : public InterfacesTest {
protected:
    DevicesTest()
    {
        // Port and device are put into the model before the page opens, because the page receives
        // the model as its starting point.
        model->SetPort(1);
        model->SetDevice(device(L"RS232"));
        openPage(CTL_DEVICES, model.get());
    }

    // Initialised before the constructor body uses it. The tests keep this reference to read the
    // device that was taken after the page has closed.
    UTL::RefPtrC<DevicesModelC> model = new DevicesModelC;
};

TEST_F(DevicesTest, NewDeviceBeginsAsACopyAndNeedsANameOfItsOwn)
{
    ASSERT_TRUE(select(L"RS232"));
    driver.F(2);
    // The copy may not keep the name of its pattern; the message number is caught through the
    // pointer while the box is answered.
    type(L"RS232");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, 65UL);

    enter(L"Name", L"Echo sounder");
    choose(L"Baud rate", L"1200");
    choose(L"Parity", L"Even");
    driver.F(1);
    ASSERT_TRUE(select(L"Echo sounder"));
    const auto made = device<CCF::ITF::RS232ProxyC>(L"Echo sounder");
    ASSERT_TRUE(made);
    EXPECT_EQ(made->getPortSettings().baudRate, 1200U);
    // Even parity is held in two flags: parity is enabled and it is not odd.
    EXPECT_TRUE(made->getPortSettings().parityEnabled);
    EXPECT_FALSE(made->getPortSettings().parityOdd);

    // The second F1 belongs to the list again and takes the new device into the model.
    driver.F(1);
    EXPECT_EQ(model->GetDevice()->getName(), L"Echo sounder");
}

TEST_F(DevicesTest, DeviceOfAPortIsNeitherDeletedNorTakenToAnother)
{
    driver.F(6);
    while (!select(L"GSM phone"))
        driver.F(6);
    EXPECT_EQ(told(1, [this] { driver.F(4); }), MessagesT{965});
    StringC refusal;
    // The function runs while the box is open. It copies the text out, as the box is gone when the
    // checks below run.
    driver.AtModal([&] {
        refusal = driver.Screen().box->text;
        driver.F(1);
    });
    driver.F(1);
    // Position 0 means that the text begins with this sentence; more may follow it.
    EXPECT_EQ(refusal.Find(L"The device is on Port 4. Go back and choose that port."), 0);
    EXPECT_EQ(model->GetDevice()->getName(), L"RS232");

    ASSERT_TRUE(select(L"Modem"));
    answer(4);
    driver.F(4);
    EXPECT_FALSE(device(L"Modem"));
    const auto list = driver.Screen().list;
    // After the deletion the selection moves to a row that exists, here the phone.
    EXPECT_EQ(list->rows.at(std::size_t(list->selected)).cells[0].text, L"GSM phone");
    driver.F(5, true);
    EXPECT_TRUE(device(L"Modem"));

    ASSERT_TRUE(select(L"Modem"));
    // The modem is not selected again after this edit, so the last F1 shows whether the selection
    // survived it.
    driver.F(6);
    driver.F(3);
    driver.F(1);
    driver.F(6);
    driver.F(6);
    driver.F(1);
    EXPECT_EQ(model->GetDevice()->getName(), L"Modem") << "one of another kind was edited";
}

/** Another set would lose its corrections. */
TEST_F(DevicesTest, DeviceOfAnotherSetIsDeletedOnlyByWhoKnowsIt)
{
    CCF::ConfigSetProxyPtrT copy;
    ASSERT_EQ(configurator().createConfigSetProxy(copy), RC_OK);
    ASSERT_EQ(copy->load(), RC_OK);
    CCF::PortDeviceConfigC ports;
    // The ports are read from the copy, changed, and stored into the copy. The set that is active
    // keeps its phone.
    ports.get(copy);
    ports.setDeviceInactive(device(L"GSM phone"));
    ASSERT_EQ(ports.activate(copy, true), RC_OK);
    model->SetConfigSetProxy(copy);
    while (!select(L"GSM phone"))
        driver.F(6);
    StringC question;
    driver.AtModal([&] {
        question = driver.Screen().box->text;
        driver.F(6);
    });
    driver.F(4);
    // Unlike the check for 0 elsewhere, any position will do: the question must name the other set
    // somewhere.
    EXPECT_GE(question.Find(L"Default"), 0) << question.ToNarrow();
    EXPECT_TRUE(device(L"GSM phone"));
}

TEST_F(DevicesTest, DefaultsOfTheSerialLineLeaveThePhoneItsStation)
{
    const auto phone = device<CCF::ITF::PhoneUMTSProxyC>(L"UMTS phone");
    phone->setStationName(L"Base");
    phone->setSpeedValue(28'800);
    phone->activateChanges();
    while (!select(L"UMTS phone"))
        driver.F(6);
    driver.F(3);
    choose(L"Data bits", L"7");
    driver.F(1);
    // The values are first stored with 7 data bits, then the page is opened again and F5 sets the
    // defaults on the screen.
    driver.F(3);
    driver.F(5);
    EXPECT_EQ(value(L"Data bits"), L"8");
    driver.F(6, true);
    // Reads the device anew, so that the checks see what the page stored and not what this proxy
    // was given above.
    phone->refresh();
    EXPECT_EQ(phone->getStationName(), L"Base");
    EXPECT_EQ(phone->getSpeedValue(), 28'800U);
    EXPECT_EQ(phone->getPortSettings().dataBits, 7) << "the page was left";
}

TEST_F(DevicesTest, RateThatThePageDoesNotOfferStays)
{
    const auto serial = device<CCF::ITF::RS232ProxyC>(L"RS232");
    auto settings = serial->getPortSettings();
    // 300 is missing from the choices of the page, so the line shows nothing. Storing another
    // value must not turn that empty line into a new rate.
    settings.baudRate = 300;
    serial->setPortSettings(settings);
    serial->activateChanges();

    driver.F(3);
    EXPECT_EQ(value(L"Baud rate"), L"");
    choose(L"Data bits", L"7");
    driver.F(1);
    serial->refresh();
    EXPECT_EQ(serial->getPortSettings().baudRate, 300U);
    EXPECT_EQ(serial->getPortSettings().dataBits, 7);
}

TEST_F(DevicesTest, CommandsOfAPhoneStayAsTheyWereTyped)
{
    // Quotation marks, empty fields and semicolons are in it on purpose: the command has to come
    // back character by character.
    const StringC command =
        L"at+cgdcont=1,\"IP\",\"Internet.Provider.example\",,0,0;&C1&D2;+cbst=71,0,1;+ifc=2,2";
    auto phone = device<CCF::ITF::PhoneProxyC>(L"GSM phone");
    phone->setCommandInit1(command);
    phone->activateChanges();
    auto* const settings = new ConfigRS232ModelC;
    settings->SetDevice(phone, false);
    open(new ConfigRS232ControllerC(settings));
    driver.F(4);
    // The first line holds 22 characters, here at+cgdcont=1,"IP","Int, so the cut falls inside a
    // quoted name. Joining the pieces must restore it exactly.
    EXPECT_EQ(value(L"Start 1"), command.Left(22));
    driver.Key(GUI::KEYCODE_PAGE_DOWN);
    driver.Key(GUI::KEYCODE_PAGE_DOWN);
    ASSERT_TRUE(isShown(L"Hang up"));
    enter(L"Hang up", L"ATH0");
    driver.F(1);
    phone->refresh();
    EXPECT_EQ(phone->getCommandInit1(), command);
    EXPECT_EQ(phone->getCommandHangup(), L"ATH0");

    choose(L"Internet (GPRS)", L"No");
    driver.F(4);
    EXPECT_TRUE(driver.Screen().tabs.empty()) << "the commands for the internet go with it";
}

}  // namespace

}  // namespace FWK
