/*
 * Opens the status pages of devices on a port and compares their lines with what the simulated
 * instrument is set to. Most tests go through openPageOf, which makes a device active on one fixed
 * port before it asks for the page of that port. The tests of the network port and of Bluetooth
 * open their pages directly. Waiting lets time pass in between, so that a page can follow a
 * connection while it is open.
 */
#include "StatusTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Status/FWK_IconStatus.h"
#include "Status/FWK_StatusDevices.h"
#include "Status/FWK_StatusNetwork.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "SIM_Devices.h"
#include "SIM_Network.h"

namespace FWK {

namespace {

class DevicePageTest : public StatusTest {
protected:
    // These three are reached through static functions and are no members of the fixture, so it
    // has to clear them itself. The body runs before the destructor of StatusTest, so the members
    // of the base still exist meanwhile.
    ~DevicePageTest() override
    {
        CommonIconStatusC::Cleanup();
        BluetoothConnectionStateC::Cleanup();
        LinesAreasManagerC::Cleanup();
    }

    static constexpr unsigned int PORT = 1;

    // The device has to be active before the page is created, since NewDeviceStatusPage gets
    // nothing but the port. A failed ASSERT leaves only this function: the calling test goes on
    // without the new page.
    void openPageOf(const StringC& device)
    {
        CCF::PortDeviceConfigC devices;
        devices.get();
        const auto found =
            CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->findByName(device);
        ASSERT_TRUE(found) << device.ToNarrow();
        devices.setDeviceActiveOnPort(found, PORT);
        devices.activate(true);
        GUI::DialogC* const page = NewDeviceStatusPage(PORT);
        ASSERT_TRUE(page);
        // Phones are asked for their network, which takes a moment.
        if (dynamic_cast<StatusDeviceGsmDlgC*>(page) && instrument.devices().isPlugged(device))
            driver.AtModal([this] { driver.Wait(1000); });
        open(new StatusPageControllerC(page));
    }
};

}  // namespace

TEST_F(DevicePageTest, EachKindOfDeviceTellsWhatItKnows)
{
    // The last column is what the line shows once the device is unplugged: "n.a." for the AW 400,
    // empty for the other four.
    struct {
        const wchar_t *device, *label, *value, *withoutDevice;
    } const cases[] = {{L"Satelline 3AS", L"Channel spacing", L"25.0", L""},
                       {L"AW 400", L"Signal", L"57%", L"n.a."},
                       {L"Loon", L"Channel", L"1", L""},
                       {L"Linkhub", L"Profile", L"Default", L""},
                       {L"GSM phone", L"Phone", L"SIEMENS MC75", L""}};
    for (const auto& [device, label, expected, withoutDevice] : cases) {
        openPageOf(device);
        EXPECT_EQ(value(L"Device"), device);
        EXPECT_EQ(value(L"Port"), L"Port 1");
        EXPECT_EQ(value(label), expected) << StringC(device).ToNarrow();
        driver.F(1);

        // Unplugging leaves the device in the collection, so openPageOf still finds it by name and
        // the page has to open without an answer from it.
        instrument.devices().unplug(device);
        openPageOf(device);
        EXPECT_EQ(value(label), withoutDevice) << StringC(device).ToNarrow();
        driver.F(1);
    }
}

TEST_F(DevicePageTest, PhoneIsFollowedWhileItConnects)
{
    openPageOf(L"GSM phone");
    EXPECT_EQ(value(L"Network"), L"Field Mobile");
    EXPECT_EQ(value(L"Connection"), L"Ready");
    EXPECT_NE(value(L"Signal"), L"");
    instrument.devices().connect(L"GSM phone", [](auto) {});
    // Two seconds after the call the phone is still connecting, six seconds after it the
    // connection stands. The signal is empty then, although it had a value while the phone was
    // ready.
    driver.Wait(2000);
    EXPECT_EQ(value(L"Connection"), L"Connecting");
    driver.Wait(4000);
    EXPECT_EQ(value(L"Connection"), L"Connected");
    EXPECT_EQ(value(L"Signal"), L"");
}

TEST_F(DevicePageTest, AccountAndVersionOfTheGateway)
{
    openPageOf(L"Linkhub");
    driver.F(3);
    EXPECT_EQ(value(L"Provider"), L"Field Mobile");
    driver.F(1);
    driver.F(4);
    EXPECT_EQ(value(L"Software"), L"2.10");
    driver.F(1);
    // F3 and F4 each led to a page of their own and F1 back from it; the title shows that the page
    // of the gateway itself is still open.
    EXPECT_EQ(driver.Screen().title, L"Gateway");
}

TEST_F(DevicePageTest, NetworkPortTellsHowLongItIsConnected)
{
    instrument.network().setOnline(true);
    open(new StatusDeviceEthControllerC(StatusDeviceEthModelC::NET_2));
    EXPECT_EQ(driver.Screen().title, L"Network port, online");
    EXPECT_EQ(value(L"Name"), L"NET 2");
    EXPECT_EQ(value(L"Connected to"), L"No connection");
    EXPECT_EQ(value(L"Duration"), L"");
    instrument.devices().connect(L"NET 2", [](auto) {});
    driver.Wait(6000);
    EXPECT_NE(value(L"Connected to"), L"No connection");
    // Connecting takes part of the six seconds, so the last digit is left open: "00:00:0" are the
    // first seven characters now, and one minute later they are "00:01:0".
    const StringC before = value(L"Duration");
    driver.Wait(60'000);
    EXPECT_EQ(before.Left(7), L"00:00:0");
    EXPECT_EQ(value(L"Duration").Left(7), L"00:01:0");
}

TEST_F(DevicePageTest, BluetoothPortsAreGreyWithoutALink)
{
    // Has to exist before the notification below, as the last check reads the icon of Bluetooth.
    CommonIconStatusC::Instance();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_STATUS_BLUETOOTH);
    OBS::Settle();
    EXPECT_EQ(line(L"Port").state, GUI::BaseCtrlC::CS_Disabled);
    constexpr unsigned short LINK = 0x100;
    constexpr unsigned short BLUETOOTH_PORT = 3;
    constexpr unsigned long UP = 9;
    auto* const ports = CMN::CommonSystemAccessorC::getCommonConfigurator()->getInterfController();
    // The first argument carries kind and port in one number, 0x100 + 3 = 0x103; the second one is
    // the state.
    ports->getPhoneStatusSubject()->notify(LINK + BLUETOOTH_PORT, UP);
    driver.Wait(0);
    EXPECT_EQ(line(L"Port").state, GUI::BaseCtrlC::CS_FocusUnable);
    EXPECT_EQ(driver.Screen().icons[ICON_BLUETOOTH], 0xC0u);
}

}  // namespace FWK
