/*
 * Drives device proxies and configuration objects against a simulated instrument and checks what
 * the simulated receiver, network and devices make of it. A test takes a proxy by its name,
 * changes settings, activates them and moves the simulated clock on before it looks at the result.
 * Connections and link states are followed by that clock, so leaving out an Advance would mean
 * looking at the state before the change. Status codes reach the tests through lambdas subscribed
 * to the phone and NTRIP status subjects.
 */
#include "BSS_Net.h"
#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CMN_Accessor.h"
#include "CSC_Status.h"
#include "SIM_Devices.h"
#include "SIM_Network.h"
#include "SIM_Receiver.h"
#include "SIM_Test.h"
#include "Store/Store.h"

#include <functional>

using namespace CCF::ITF;

namespace {

// Clock steps are given in thousandths of a second, so 6 * SECOND is 6000.
constexpr int SECOND = 1000;

class DeviceTest : public SIM::TestC {
protected:
    // Looks the proxy up by its name and casts it to the wanted type. A name that belongs to
    // another type gives a null pointer, and the tests use the result unchecked, so name and type
    // have to match.
    template <class Device>
    BSS::UTI::SmartPtrC<Device> device(const wchar_t* name)
    {
        // Holds the proxy until the returned pointer has been made from the raw one.
        const DeviceProxyPtrT found =
            CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->findByName(name);
        return dynamic_cast<Device*>(found.ptr());
    }

    // Puts a device on one port by loading the configuration, changing that entry and activating
    // the whole. A failed ASSERT leaves this helper but not the test that called it.
    void put(const DeviceProxyPtrT& device, unsigned int port)
    {
        CCF::PortDeviceConfigC ports;
        ports.get();
        ASSERT_EQ(ports.setDeviceActiveOnPort(device, port), RC_OK);
        ASSERT_EQ(ports.activate(true), RC_OK);
    }
};

}  // namespace

TEST_F(DeviceTest, ChangesShowElsewhereOnceTheyAreActivated)
{
    // Two lookups of one name give two proxies with pending changes of their own. The second
    // stands for another part of the program that looks at the same device.
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    const auto same = device<PhoneProxyC>(L"GSM phone");
    phone->setStationName(L"North");
    // Four digits can stand in the encrypted text by chance.
    phone->setPin(L"47110815");
    // Refreshing reads what is activated, and the new name is still pending in the first proxy, so
    // the text stays empty.
    same->refresh();
    EXPECT_EQ(same->getStationName(), L"");

    ASSERT_EQ(phone->activateChanges(), RC_OK);
    same->refresh();
    EXPECT_EQ(same->getStationName(), L"North");
    EXPECT_EQ(same->getPin(), L"47110815");
    // Goes through the stored rows of the devices directly, because the proxies hand out the PIN
    // in readable form.
    for (const auto& [key, text] : SIM::Store().select(SIM::TableT::Devices))
        EXPECT_EQ(text.find("47110815"), std::string::npos) << "a PIN is not stored in the clear";

    // Factory settings need no activateChanges(): the other proxy sees the empty name after a mere
    // refresh.
    ASSERT_EQ(phone->getFactorySettings(), RC_OK);
    same->refresh();
    EXPECT_EQ(same->getStationName(), L"");
}

// The channel lives in the radio and not in the settings. It is therefore seen through the second
// proxy without activation or refresh, and it can't be set while the radio is unplugged.
TEST_F(DeviceTest, RadioKeepsItsChannelItself)
{
    const auto radio = device<Sat3ASRadioProxyC>(L"Satelline 3AS");
    const auto same = device<Sat3ASRadioProxyC>(L"Satelline 3AS");
    ASSERT_EQ(radio->setChannel(7), RC_OK);
    // A refused channel must leave the former one in place, so 7 is read back below and not 11.
    EXPECT_EQ(radio->setChannel(11), CPI::RCE::RC_NOTOK);
    short channel = 0;
    EXPECT_EQ(same->getChannel(channel), RC_OK);
    EXPECT_EQ(channel, 7);

    // This proxy never set a channel. Activating its other settings must not write one to the
    // radio, which the last check for 7 shows too.
    ASSERT_EQ(same->activateChanges(), RC_OK);
    instrument().devices().unplug(L"Satelline 3AS");
    // The 3 is lost, not kept for later: after plugging in again the radio still has 7.
    EXPECT_EQ(radio->setChannel(3), CPI::RCE::RC_NO_ANSWER);
    instrument().devices().plug(L"Satelline 3AS");
    EXPECT_EQ(radio->getChannel(channel), RC_OK);
    EXPECT_EQ(channel, 7);
}

TEST_F(DeviceTest, CorrectionsComeOverAConnectedPhoneOnly)
{
    CCF::RtmeInConfigC input;
    input.get();
    // Takes the corrections from the device on port 4, the port under which the phone reports its
    // states below.
    input.items[0].useDevice = 1;
    input.items[0].port = 4;
    ASSERT_EQ(input.activate(true), RC_OK);
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    // A reference, so that each later call of station() asks the receiver anew.
    const auto& corrections = instrument().receiver().corrections();
    UTL::ClockC::Advance(6 * SECOND);
    EXPECT_FALSE(corrections.station());

    // Declared before the connection and so destroyed after it, which keeps the lambda's reference
    // valid for as long as the connection exists.
    std::vector<unsigned long> reported;
    const auto connection = CMN::CommonSystemAccessorC::getCommonConfigurator()
                                ->getInterfController()
                                ->getPhoneStatusSubject()
                                ->connect([&](unsigned short port, unsigned long state) {
                                    EXPECT_EQ(port, 4);
                                    reported.push_back(state);
                                });
    // Without a station name the call fails at once and must not leave the phone busy.
    EXPECT_NE(phone->connect(), RC_OK) << "nobody to dial";
    EXPECT_FALSE(phone->isBusy());
    phone->setStationName(L"Base");
    ASSERT_EQ(phone->connect(), RC_OK);
    // The phone is busy as soon as connect() returns, while corrections are looked for only after
    // the clock has moved.
    EXPECT_TRUE(phone->isBusy());
    UTL::ClockC::Advance(6 * SECOND);
    EXPECT_TRUE(corrections.station());
    ASSERT_EQ(phone->disconnect(), RC_OK);
    UTL::ClockC::Advance(12 * SECOND);
    EXPECT_FALSE(corrections.station());

    // The result of this call is not looked at. How it fails is judged by the codes it adds to the
    // list.
    instrument().devices().network = false;
    phone->connect();
    UTL::ClockC::Advance(6 * SECOND);
    // Compares the whole list, so the order counts and a repeated or additional report fails as
    // well.
    EXPECT_EQ(reported, (std::vector<unsigned long>{0x0370001C, 0x03700014, 7, 9, 0x03700023, 0x03700014, 7,
                                                    0x0370001D}));
}

TEST_F(DeviceTest, BluetoothLinkIsReportedWhileSomethingUsesItsPort)
{
    constexpr int BLUETOOTH_PORT = 3;
    constexpr unsigned long UP = 9, LOST = 6;
    unsigned long state = 0;
    const auto connection = CMN::CommonSystemAccessorC::getCommonConfigurator()
                                ->getInterfController()
                                ->getPhoneStatusSubject()
                                ->connect([&](unsigned short port, unsigned long now) {
                                    // Bluetooth states come under 256 plus the port, here 259,
                                    // which keeps them apart from those of a device on plain port
                                    // 3.
                                    EXPECT_EQ(port, 256 + BLUETOOTH_PORT);
                                    state = now;
                                });
    // Switches the use of the port on or off, leaves the port number as it is, and gives the link
    // two seconds to follow.
    const auto use = [](bool isUsed) {
        CCF::RtmeInConfigC input;
        input.get();
        input.items[0].useDevice = isUsed;
        input.items[0].port = BLUETOOTH_PORT;
        ASSERT_EQ(input.activate(true), RC_OK);
        UTL::ClockC::Advance(2 * SECOND);
    };
    // The port is in use but has no device, so the state keeps its initial 0.
    use(true);
    EXPECT_EQ(state, 0U) << "no device";
    put(device<RS232ProxyC>(L"RS232"), BLUETOOTH_PORT);
    UTL::ClockC::Advance(2 * SECOND);
    EXPECT_EQ(state, UP);
    // The link has to follow the plug by itself: neither unplugging nor plugging in is accompanied
    // by a new configuration.
    instrument().devices().unplug(L"RS232");
    UTL::ClockC::Advance(2 * SECOND);
    EXPECT_EQ(state, LOST);
    instrument().devices().plug(L"RS232");
    UTL::ClockC::Advance(2 * SECOND);
    EXPECT_EQ(state, UP);
    // The device is still plugged in here. The link is given up because nothing uses its port any
    // more.
    use(false);
    EXPECT_EQ(state, LOST);
}

TEST_F(DeviceTest, CorrectionsOverTheNetworkNeedAConnection)
{
    // This pointer holds the device, and the raw pointer cast from it below is valid only while it
    // does.
    const CCF::ITF::DeviceProxyPtrT port =
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection()->getNetPortDevice(1);
    auto* const net = dynamic_cast<CCF::ITF::NetPortDeviceProxyC*>(port.ptr());
    ASSERT_TRUE(net);
    const SIM::ReferenceStationT& station = instrument().receiver().corrections().stations.front();
    EXPECT_NE(net->connect(), RC_OK) << "no host";
    EXPECT_FALSE(instrument().devices().carries(port->getPortNum(), station));
    CCF::NetConfigC network;
    network.get();
    // The entries count from 0 and the devices from 1, so ports[0] belongs to getNetPortDevice(1).
    network.ports[0].hostName = L"Host";
    network.activate(true);
    ASSERT_EQ(net->connect(), RC_OK);
    UTL::ClockC::Advance(6 * SECOND);
    EXPECT_TRUE(instrument().devices().carries(port->getPortNum(), station));

    std::vector<int> answers;
    const auto connection =
        CMN::CommonSystemAccessorC::getCommonConfigurator()
            ->getInterfController()
            ->getNtripStatusSubject()
            ->connect([&](unsigned short answer, unsigned long) { answers.push_back(answer); });
    // Three logins, each with one thing changed: a wrong password, an unknown mountpoint, then
    // both right.
    for (const auto& [password, mountpoint] :
         {std::pair("wrong", "BASE"), std::pair("rover", "ELSEWHERE"), std::pair("rover", "BASE")}) {
        CCF::NtripConfigC casters;
        casters.get();
        // The casters are indexed by the port number of the device, not by the position used for
        // ports[0].
        CCF::NtripConfigItemC& access = casters[std::uint8_t(port->getPortNum())];
        access.casterType = CCF::NtripConfigItemC::CASTER_CLIENT;
        std::strcpy(access.userId, "rover");
        std::strcpy(access.password, password);
        std::strcpy(access.mountpoint, mountpoint);
        ASSERT_EQ(casters.activate(true), RC_OK);
        net->connect();
        UTL::ClockC::Advance(6 * SECOND);
    }
    // One answer for each login in turn: 5 for the password, 1 for the mountpoint and 0 for
    // success.
    EXPECT_EQ(answers, (std::vector{5, 1, 0}));
}

TEST_F(DeviceTest, ConnectionEndsWhenTheSettingsNameAnotherPartner)
{
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    const auto net = device<NetPortDeviceProxyC>(L"NET 1");
    // NO_PORT switches the corrections off; other numbers choose the port they come from.
    const auto bringCorrections = [](unsigned int port) {
        CCF::RtmeInConfigC input;
        input.get();
        input.items[0].useDevice = port != NO_PORT;
        input.items[0].port = std::uint8_t(port);
        input.activate(true);
    };
    // Only stores the settings of the phone. The call itself is made by connect() in the loop.
    const auto dial = [&](const wchar_t* station, bool automatic) {
        phone->setStationName(station);
        phone->setAutoConnect(automatic);
        phone->activateChanges();
    };
    // The port is the index of the entry, so 0 is NET 1 and 1 is NET 2.
    const auto useHost = [](int port, const wchar_t* name, std::uint32_t address) {
        CCF::NetConfigC network;
        network.get();
        network.ports[port].hostName = name;
        network.ports[port].ipAddress = address;
        network.activate(true);
    };
    const auto logIn = [](const char* password) {
        CCF::NtripConfigC casters;
        casters.get();
        casters[NET_PORT_1].casterType = CCF::NtripConfigItemC::CASTER_CLIENT;
        std::strcpy(casters[NET_PORT_1].password, password);
        casters.activate(true);
    };
    // Each case makes one change during a connection on its port and tells whether the connection
    // outlives it. The partner of a network port is its address: going from address 1 to 2 ends
    // the connection, while a new name with address 1 keeps it. For the phone it is the station,
    // so switching automatic dialling while "North" stays does no harm.
    const struct {
        const char* change;
        unsigned int port;
        std::function<void()> make;
        bool stays;
    } cases[] = {
        {"another station", 4, [&] { dial(L"South", false); }, false},
        {"no corrections", 4, [&] { bringCorrections(NO_PORT); }, false},
        {"another device", 4, [&] { put(device<LoonProxyC>(L"Loon"), 4); }, false},
        {"another setting of the phone", 4, [&] { dial(L"North", true); }, true},
        {"another address", NET_PORT_1, [&] { useHost(0, L"Host", 2); }, false},
        {"another password", NET_PORT_1, [&] { logIn("new"); }, false},
        {"another name for the host", NET_PORT_1, [&] { useHost(0, L"Caster", 1); }, true},
        {"another host for NET 2", NET_PORT_1, [&] { useHost(1, L"Office", 3); }, true},
    };
    for (const auto& [change, port, make, stays] : cases) {
        // Every case starts from the same settings, because the one before may have left the Loon
        // on port 4, another station or another password.
        put(phone, 4);
        dial(L"North", false);
        useHost(0, L"Host", 1);
        logIn("old");
        bringCorrections(port);
        // The two proxies have different types, so both branches are cast to a common base.
        // Connecting and the connected state are reached through different bases, hence two
        // references.
        CnnctDevProxyC& connection = port == 4 ? static_cast<CnnctDevProxyC&>(*phone) : *net;
        const DeviceProxyC& used = port == 4 ? static_cast<const DeviceProxyC&>(*phone) : *net;
        ASSERT_EQ(connection.connect(), RC_OK);
        UTL::ClockC::Advance(6 * SECOND);
        ASSERT_TRUE(used.isConnected()) << change;
        // A phone that brings corrections does not put the instrument online, a network port does.
        EXPECT_EQ(instrument().network().isOnline(), port != 4);
        make();
        UTL::ClockC::Advance(2 * SECOND);
        EXPECT_EQ(used.isConnected(), stays) << change;
        // Also called when the change has already ended the connection, so that the next case
        // begins without one.
        connection.disconnect();
        EXPECT_FALSE(instrument().network().isOnline());
    }
}

TEST_F(DeviceTest, EachNetworkPortTellsOfItsOwnConnection)
{
    const CSC::CommonStatusControllerC* const status =
        CMN::CommonSystemAccessorC::getCommonSystemController()->getCommonStatusController();
    CCF::NetConfigC network;
    network.ports[0].hostName = network.ports[1].hostName = L"Host";
    std::strcpy(network.ports[1].dnsName, "10.0.0.7");
    ASSERT_EQ(network.activate(true), RC_OK);
    // Connects one port and lets 64 seconds pass before the next step.
    const auto connect = [this](const wchar_t* port) {
        ASSERT_EQ(device<NetPortDeviceProxyC>(port)->connect(), RC_OK);
        UTL::ClockC::Advance(64 * SECOND);
    };
    connect(L"NET 1");
    BSS::NET::PortStatus port;
    // NET 1 is connected by now, and its state must not be given out for NET 2.
    EXPECT_NE(status->getNetPortStatus(2, port), RC_OK) << "not connected";
    connect(L"NET 2");
    ASSERT_EQ(status->getNetPortStatus(2, port), RC_OK);
    EXPECT_STREQ(port.aszRemoteIPAdresses[0], "10.0.0.7");
    // The time is a fraction of a day, and 86400 turns it into seconds. Of the 64 seconds since
    // the call 60 are expected, so the first 4 don't count. NET 1 was called 64 seconds earlier
    // and would give about 124.
    EXPECT_NEAR(BSS::TIM::ModJulC(port.connectionTime).getDays() * 86400, 60, 0.1);
}

TEST_F(DeviceTest, PhoneInTheInternetBringsTheInstrumentOnline)
{
    CCF::SerialNetConfigC internet;
    // Makes the list exactly one default item, which the next lines fill.
    internet.items = {{}};
    internet.items[0].m_bActive = true;
    internet.items[0].port = 4;
    ASSERT_EQ(internet.activate(true), RC_OK);
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    ASSERT_EQ(phone->connect(), RC_OK);
    UTL::ClockC::Advance(6 * SECOND);
    EXPECT_TRUE(instrument().network().isOnline());
    // Only the configuration changes here. The phone has to hang up by itself, and the instrument
    // goes offline with it.
    internet.items[0].m_bActive = false;
    ASSERT_EQ(internet.activate(true), RC_OK);
    UTL::ClockC::Advance(2 * SECOND);
    EXPECT_FALSE(phone->isConnected());
    EXPECT_FALSE(instrument().network().isOnline());
}

TEST_F(DeviceTest, CorrectionsOfARadioNeedTheStationsChannel)
{
    const auto radio = device<LoonProxyC>(L"Loon");
    put(radio, 1);
    const SIM::ReferenceStationT& station = instrument().receiver().corrections().stations.front();
    EXPECT_TRUE(instrument().devices().carries(1, station));
    // One above the station's channel is surely a different one. The sum is an int, hence the
    // cast. No clock step is needed before the next check.
    radio->setChannel(short(station.channel + 1));
    EXPECT_FALSE(instrument().devices().carries(1, station));
    EXPECT_FALSE(instrument().devices().carries(2, station)) << "nothing is plugged in there";
}
