/*
 * Works the pages for interfaces, internet, network ports, hosts, notes and exported points the
 * way a user does, and compares the result with the stored configuration. Keys go through the
 * driver, while choose, enter and type fill the lines of the open page. An answer to a question is
 * prepared before the key that raises it: 4 agrees and 6 declines. The two helper functions read
 * the configuration anew at each call, so they tell what has been stored and not what a page still
 * holds.
 */
#include "InterfacesTest.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/FWK_ConfigIPPort.h"

#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CCF_Stations.h"
#include "GUI_EditIp.h"
#include "Tokens/Interfaces.h"

namespace FWK {

namespace {

// The number counts from 0, so 0 is NET 1. The result is a copy and does not follow later changes.
CCF::NetPortConfigT netPort(int number)
{
    CCF::NetConfigC network;
    network.get();
    return network.ports[number];
}

// Copies the first item, so the stored list must not be empty.
CCF::PPPConfigItemC internet()
{
    CCF::SerialNetConfigC item;
    item.get();
    return item.items.front();
}

TEST_F(InterfacesTest, PageOfInterfacesTellsPortAndDeviceAndKeepsItsPlace)
{
    start(CMD_CONFIG_INTERFACES);
    ASSERT_TRUE(select(L"ASCII input"));
    driver.F(3);
    choose(L"Use a device", L"Yes");
    choose(L"Port", L"Port 1");
    driver.F(1);
    // This is a copy of the list on the screen. It does not change with the page and has to be
    // fetched again further down.
    auto list = *driver.Screen().list;
    EXPECT_EQ(list.rows[1].cells[1].text, L"Port 1");
    EXPECT_EQ(list.rows[1].cells[2].text, L"RS232");

    driver.F(4);
    // F6 moves on through the list until the device can be selected. The loop ends only if the
    // device is in the list.
    while (!select(L"Modem"))
        driver.F(6);
    driver.F(1);
    EXPECT_EQ(deviceOn(1), L"Modem");
    driver.F(1);
    // The page is opened anew by another command, yet row 1 is still selected.
    start(CMD_CONFIG_COMMUNICATION);
    list = *driver.Screen().list;
    EXPECT_EQ(list.selected, 1);
    EXPECT_EQ(list.rows[1].cells[2].text, L"Modem");
    // Keys are counted from 0 here, so this is F4, which opened the list of devices above.
    EXPECT_TRUE(driver.Screen().keys[3].enabled);
}

TEST_F(InterfacesTest, InterfacesThatShareAPortShareItsDevice)
{
    put(L"RS232", 1);
    start(CMD_CONFIG_INTERFACES);
    for (const wchar_t* interface : {L"ASCII input", L"Export job"}) {
        ASSERT_TRUE(select(interface));
        driver.F(3);
        choose(L"Use a device", L"Yes");
        choose(L"Port", L"Port 1");
        driver.F(1);
    }
    // In the first round the user declines and the port keeps its RS232. In the second he agrees,
    // and the modem replaces it for both interfaces.
    for (const bool both : {false, true}) {
        driver.F(4);
        while (!select(L"Modem"))
            driver.F(6);
        answer(both ? 4 : 6);
        driver.F(1);
        EXPECT_EQ(deviceOn(1), both ? L"Modem" : L"RS232");
    }
    // Row 1 is the ASCII input, while the device was chosen from the row of the export job.
    EXPECT_EQ(driver.Screen().list->rows[1].cells[2].text, L"Modem") << "the other one tells it, too";
}

class SmallInterfacesTest : public InterfacesTest {
protected:
    SmallInterfacesTest() : InterfacesTest(SIM::EDITION_SMALL_GNSS) {}
};

TEST_F(SmallInterfacesTest, OnlyInterfacesWithAPortAreOffered)
{
    start(CMD_CONFIG_INTERFACES);
    EXPECT_FALSE(select(L"ASCII input"));
    EXPECT_TRUE(select(L"Real time"));
    // Leaving the rows out of the list is not enough, since other code can ask for a page by its
    // id. The factory has to return null as well.
    for (const unsigned long page : {CTL_CONFIG_ASCII_INPUT, CTL_CONFIG_EXPORT_JOB, CTL_CONFIG_HALO})
        EXPECT_FALSE(ControllerFactoryContainerC::Instance()->CreateController(page)) << page;
}

TEST_F(InterfacesTest, ExportedPointsGoToAJobOfTheDevice)
{
    put(L"Osprey", 1);
    openPage(CTL_CONFIG_EXPORT_JOB);
    EXPECT_FALSE(isShown(L"Job on the device"));
    choose(L"Use a device", L"Yes");
    choose(L"Port", L"Port 1");
    EXPECT_EQ(value(L"Job on the device"), L"Unchanged");
    choose(L"Job on the device", L"2");
    EXPECT_EQ(value(L"Name"), L"Road");
    // The device goes away after its jobs were read but before the page is stored. The page then
    // stays open with a message, although the port and the use of the device have been saved.
    instrument.devices().unplug(L"Osprey");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"The device does not answer.") << "it has not heard of the job";
    EXPECT_TRUE(isShown(L"Use a device"));
    CCF::ExportJobConfigC stored;
    stored.get();
    EXPECT_EQ(stored.items.front().useDevice, 1);
    EXPECT_EQ(stored.items.front().port, 1);
}

TEST_F(InterfacesTest, InternetKeepsItsAccountAndNeedsAPhone)
{
    openPage(CTL_CONFIG_INTERNET);
    choose(L"Use internet", L"Yes");
    EXPECT_EQ(value(L"Port"), L"Port 4") << "the phone is there";
    // Port 1 has no phone or modem. The page refuses it and the internet remains off, so nothing
    // is half stored.
    choose(L"Port", L"Port 1");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Choose a phone or a modem for the internet first.");
    EXPECT_FALSE(internet().m_bActive);
    choose(L"Port", L"Port 4");
    // The account is spread over two lines: 16 characters in the first and the rest in the second.
    // They are stored as one text without a break.
    enter(L"User", L"surveyor@provide");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"r.example");
    enter(L"Password", L"secret");
    // Find gives -1 when the text does not occur, so the password is not readable on the page.
    EXPECT_EQ(value(L"Password").Find(L"secret"), -1);
    driver.F(1);
    EXPECT_TRUE(internet().m_bActive);
    EXPECT_EQ(internet().port, 4);
    EXPECT_STREQ(internet().userId, "surveyor@provider.example");
    EXPECT_STREQ(internet().password, "secret");

    openPage(CTL_CONFIG_INTERNET);
    driver.F(5);
    driver.F(2);
    type(L"Old phone");
    choose(L"Internet (GPRS)", L"No");
    // The first F1 stores the new phone and returns to the list, the second takes the marked phone
    // into the line.
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(value(L"Device"), L"Old phone") << "it is marked in the list";
}

/** A phone cannot do both. */
TEST_F(InterfacesTest, InternetTakesThePhoneOfTheCorrectionsOnlyWhenAsked)
{
    CCF::RtmeInConfigC rover;
    rover.items[0].useDevice = 1;
    rover.items[0].port = 4;
    rover.activate(true);
    // The page is opened anew for each round. Declining leaves the internet off without an error
    // message, and agreeing switches it on.
    for (const bool take : {false, true}) {
        openPage(CTL_CONFIG_INTERNET);
        choose(L"Use internet", L"Yes");
        choose(L"Port", L"Port 4");
        answer(take ? 4 : 6);
        driver.F(1);
        EXPECT_EQ(internet().m_bActive, take);
        EXPECT_EQ(driver.Screen().pageMessage, L"");
    }
    openPage(CTL_CONFIG_INTERNET);
    // No answer is prepared, because a page without changes must not ask again.
    EXPECT_EQ(told(0, [this] { driver.F(1); }), MessagesT{}) << "nothing is new";
}

TEST_F(InterfacesTest, PhoneOfTheInternetGetsItsAccessPoint)
{
    // Uses a port other than 4, so the way from the interface to the phone must follow the
    // configured port.
    put(L"GSM phone", 1);
    openPage(CTL_CONFIG_INTERNET);
    choose(L"Use internet", L"Yes");
    choose(L"Port", L"Port 1");
    driver.F(1);
    start(CMD_CONFIG_INTERFACES);
    ASSERT_TRUE(select(L"Internet"));
    driver.F(5);
    enter(StringC(0, P_APN_TOK), L"internet.example");
    driver.F(1);
    EXPECT_EQ(device<CCF::ITF::PhoneProxyC>(L"GSM phone")->getApn(), L"internet.example");
}

TEST_F(InterfacesTest, ServersHavePortsOfTheirOwnAndRangesThatEndAfterTheyBegin)
{
    openPage(CTL_CONFIG_IP_PORT);
    choose(L"Works as", L"Server");
    driver.F(6);
    driver.F(5);
    // The end lies before the beginning of the range, which brings a message.
    enter(L"1. to", L"0.0.0.1");
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{972});
    // Each part of an address goes up to 255, so 1000 makes this no address and the page stays.
    enter(L"1. to", L"9.9.9.1000");
    driver.F(1);
    EXPECT_TRUE(isShown(L"1. to")) << "no address";
    // F5 replaces the refused entry by values that the page accepts, so F1 succeeds without more
    // typing.
    driver.F(5);
    driver.F(1);
    EXPECT_EQ(netPort(0).mode, CCF::NetPortConfigT::MODE_SERVER);
    EXPECT_EQ(netPort(0).serverPort, 50'000);

    // Whoever is to connect has to be told the address.
    CCF::SerialNetConfigC own;
    own.items[0].dynamicAddress = false;
    // The first part of the address is in the lowest byte: 0x0A is 10, then come 0x01, 0x02 and
    // 0x03, which gives 10.1.2.3.
    own.items[0].ipAddress = 0x0302010A;
    own.activate(true);
    // Casting to a reference throws if the device has another type, so the test fails here and
    // does not go on with a null pointer.
    dynamic_cast<CCF::ITF::CnnctDevProxyC&>(*configurator().getDeviceCollection()->getNetPortDevice(1))
        .connect();
    driver.Wait(5000);
    openPage(CTL_CONFIG_IP_PORT);
    EXPECT_EQ(value(L"IP address"), L"10.1.2.3");

    auto* const page = openPage(CTL_CONFIG_IP_PORT);
    static_cast<ConfigIPPortModelC*>(page->GetModel())->SetNETPort(ConfigIPPortModelC::NET_2);
    // The port was changed in the model directly, past the dialog, so the controls have to be
    // filled again before they are read.
    page->GetActiveDialog()->RefreshControls();
    EXPECT_EQ(value(L"Name"), L"NET 2");
    choose(L"Works as", L"Server");
    // NET 1 was stored above as a server on 50'000, so a second server may not take that number.
    enter(L"TCP/IP port", L"50000");
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{1730});
}

/** Hosts with long names have to be found again. */
TEST_F(InterfacesTest, ClientKeepsTheHostThatWasMadeForIt)
{
    // With 31 characters this checks that the name comes back whole and that the host is found by
    // it.
    const StringC name = L"Reference network of the county";
    openPage(CTL_CONFIG_IP_PORT);
    openLine(L"Host");
    driver.F(2);
    enter(L"Name", name);
    enter(L"Internet name", L"rtk.example.org");
    enter(L"TCP/IP port", L"2101");
    // The first F1 stores the host, the second takes it over into the page of the port.
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(value(L"Host"), name);
    EXPECT_EQ(value(L"Internet name"), L"rtk.example.org");
    driver.F(1);
    EXPECT_EQ(netPort(0).hostName, name);
    EXPECT_STREQ(netPort(0).dnsName, "rtk.example.org");
    EXPECT_EQ(netPort(0).port, 2101);

    openPage(CTL_CONFIG_IP_PORT);
    EXPECT_EQ(value(L"Host"), name);
    openLine(L"Host");
    driver.F(3);
    enter(L"Name", L"County");
    enter(L"TCP/IP port", L"2102");
    // One F1 is enough: changing the host updates the port that uses it, although the page of the
    // port has not been stored.
    driver.F(1);
    EXPECT_EQ(netPort(0).hostName, L"County");
    EXPECT_EQ(netPort(0).port, 2102);
    driver.F(4);
    EXPECT_EQ(driver.Screen().pageMessage, L"NET 1 uses it. Choose another one there first.");
    EXPECT_TRUE(configurator().getHostCollection()->findByName(L"County"));
    driver.Key(GUI::KEYCODE_UP);
    EXPECT_FALSE(driver.Screen().keys[3].enabled) << "<None> is no host";

    CCF::NetConfigC network;
    network.get();
    // As a server the port no longer refers to the host, so the same deletion that was refused
    // above now succeeds once the user agrees.
    network.ports[0].mode = CCF::NetPortConfigT::MODE_SERVER;
    network.activate(true);
    ASSERT_TRUE(select(L"County"));
    answer(4);
    driver.F(4);
    EXPECT_FALSE(configurator().getHostCollection()->findByName(L"County")) << "a server needs no host";
}

TEST_F(InterfacesTest, HostDoesNotTakeTheNameOfAnother)
{
    auto* const hosts = configurator().getHostCollection();
    for (const wchar_t* name : {L"North", L"South"}) {
        // The new host joins the collection only with insert, so its name is filled in before.
        const auto host = hosts->generateNew();
        std::wcscpy(host->getData()->header.wszHostName, name);
        hosts->insert(host);
    }
    openPage(CTL_CONFIG_IP_PORT);
    openLine(L"Host");
    ASSERT_TRUE(select(L"South"));
    driver.F(3);
    enter(L"Name", L"North");
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{65});
    driver.F(6, true);
    // South can still be selected after the refused name, so the entry was dropped. Deleting it
    // must then leave North alone.
    ASSERT_TRUE(select(L"South"));
    answer(4);
    driver.F(4);
    EXPECT_FALSE(hosts->findByName(L"South"));
    EXPECT_TRUE(hosts->findByName(L"North"));
}

TEST_F(InterfacesTest, NotesTakeTheMessagesOfADevice)
{
    openPage(CTL_CONFIG_ASCII_INPUT);
    choose(L"Use a device", L"Yes");
    driver.F(2);
    choose(L"Note", L"Note 2");
    choose(L"Takes a message", L"Yes");
    // A note that takes messages needs a description, so the page is refused until one is entered.
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{66});
    enter(L"Description", L"Depth");
    choose(L"Note", L"Note 1");
    // Each note has its own description. Going to Note 1 shows an empty one, and that of Note 2 is
    // kept for the page before.
    EXPECT_EQ(value(L"Description"), L"");
    driver.F(1);
    EXPECT_EQ(value(L"Note 2"), L"Depth");

    driver.F(5, true);
    enter(L"Command", L"$START");
    driver.F(3);
    // The page adds a carriage return to the typed command before it goes to the device.
    EXPECT_EQ(instrument.devices().received(L"RS232"), "$START\r");
    driver.F(1);
    driver.F(1);
    CCF::AsciiInputConfigC stored;
    stored.get();
    EXPECT_TRUE(stored.useDevice);
    // The notes are counted from 0 in the configuration, so index 1 is Note 2.
    EXPECT_TRUE(stored.m_aAnnotations[1].accept);
    EXPECT_STREQ(stored.m_aAnnotations[1].szMsgDesc, "Depth");
}

TEST_F(InterfacesTest, OwnAddressBeginsWithTheUsualOne)
{
    start(CMD_CONFIG_IP_PARAMETERS);
    // Nothing is typed: F5 fills in the values and F1 stores them.
    driver.F(5);
    driver.F(1);
    CCF::EthernetConfigC own;
    own.get();
    EXPECT_EQ(GUI::EditIpCtrlC::IpNumInNetWorkByteOrderToString(own.ipAddress), L"192.168.0.3");
    EXPECT_EQ(GUI::EditIpCtrlC::IpNumInNetWorkByteOrderToString(own.networkMask), L"255.255.255.0");
}

}  // namespace

}  // namespace FWK
