/*
 * Checks the pages of GSM, CDMA and TDMA phones against simulated devices. Each test opens a
 * controller on a phone's proxy, fills the page by keys and then looks at what the phone has got.
 * The proxy in the test holds its own values, so it is refreshed or fetched again after a page has
 * stored something. Stations come from the shared collection, which the phones refer to by name,
 * and this is why renaming and deleting get much attention here.
 */
#include "InterfacesTest.h"

#include "Framework/FWK_SensorManager.h"
#include "Interfaces/FWK_ConfigPhones.h"

#include "CCF_Items.h"
#include "CCF_Stations.h"
#include "SIM_Receiver.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

using CCF::ITF::PhoneCdmaProxyC;
using CCF::ITF::PhoneProxyC;
using CCF::ITF::PhoneUSProxyC;

class PhoneTest : public InterfacesTest {
protected:
    /** North of the instrument by so many kilometres, about. */
    static void addStation(const wchar_t* name, const char* number, double away)
    {
        auto* const stations = configurator().getStationCollection();
        const auto station = stations->generateNew();
        auto& data = *station->getData();
        std::wcscpy(data.header.wszName, name);
        std::strcpy(data.header.szTelephoneNumber, number);
        data.coordinatesAvailable = 1;
        // Only this coordinate depends on the distance: 2 gives 3'987'000 and 40 gives 4'025'000.
        data.coordinateB = 3'985'000 + away * 1000;
        data.coordinateA = 993'600;
        data.coordinateC = 4'862'900;
        ASSERT_EQ(stations->insert(station), RC_OK);
    }

    static std::string cardFile(const std::string& name)
    {
        // The path is the one on the instrument, and HostPath finds the file for it on the
        // computer. A file that cannot be opened gives an empty text.
        std::ifstream file(UTL::HostPath("\\Card\\DATA\\" + name));
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(PhoneTest, PhoneDialsTheStationNextToTheInstrument)
{
    // The far station is added first, so taking simply the first one would fail the test.
    addStation(L"Far", "0111", 40);
    addStation(L"Near", "0222", 2);
    UTL::ClockC::Advance(2000);
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    EXPECT_EQ(value(L"Station"), L"<None>");
    driver.F(2);
    EXPECT_EQ(value(L"Station"), L"Near");
    EXPECT_EQ(value(L"Number"), L"0222");
    choose(L"Connect point by point", L"Yes");
    choose(L"Data rate", L"9600");
    driver.F(1);
    // Without this the proxy would still show the values from before the page was stored.
    phone->refresh();
    EXPECT_EQ(phone->getStationName(), L"Near");
    EXPECT_TRUE(phone->getAutoConnect());
    EXPECT_EQ(phone->getSpeedValue(), 9600U);
}

TEST_F(PhoneTest, PhoneKeepsItsStationWhateverItsName)
{
    addStation(L"Base", "0111", 40);
    addStation(L"Old", "0222", 40);
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    phone->setStationName(L"Base");
    phone->activateChanges();
    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    openLine(L"Station");
    // F2 begins a new station. It cannot be stored without a name, and leaving the page drops it.
    driver.F(2);
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{66}) << "a station without a name";
    driver.F(6, true);
    ASSERT_TRUE(select(L"Base"));
    driver.F(3);
    // The phone knows its station only by name, so a new name has to be carried over to the phone
    // as well.
    enter(L"Name", L"Roof");
    driver.F(1);
    driver.F(6, true);
    EXPECT_EQ(value(L"Station"), L"Roof");
    // Fetched anew, because the page was left without F1 and the change must be stored all the
    // same.
    EXPECT_EQ(device<PhoneProxyC>(L"GSM phone")->getStationName(), L"Roof") << "also when the page is left";
    openLine(L"Station");
    ASSERT_TRUE(select(L"Old"));
    answer(4);
    driver.F(4);
    driver.F(1);
    EXPECT_EQ(value(L"Station"), L"Roof") << "another one was deleted";

    const auto modem = device<PhoneProxyC>(L"Modem");
    // Now two phones refer to the station. The refusal names the modem, not the phone whose page
    // is open.
    modem->setStationName(L"Roof");
    modem->activateChanges();
    openLine(L"Station");
    driver.F(4);
    EXPECT_EQ(driver.Screen().pageMessage, L"Modem uses it. Choose another one there first.");
    modem->setStationName({});
    modem->activateChanges();
    // With the modem released, only the phone of the open page uses the station. The user may then
    // delete it, and the phone loses the name in its stored settings too.
    answer(4);
    driver.F(4);
    driver.F(6, true);
    EXPECT_EQ(value(L"Station"), L"<None>");
    EXPECT_EQ(device<PhoneProxyC>(L"GSM phone")->getStationName(), L"") << "nor does it dial the old one";
}

TEST_F(PhoneTest, PhoneOfTheInternetHasAnAccessPointInPlaceOfAStation)
{
    CCF::SerialNetConfigC internet;
    internet.get();
    internet.items[0].m_bActive = true;
    internet.items[0].port = 4;
    internet.activate(true);
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    phone->setApn(L"internet.of.a.provider.example");
    phone->activateChanges();
    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    // The line shows only the first 17 characters. Storing the page without touching the line must
    // keep the whole text and not the part shown.
    EXPECT_EQ(value(L"APN"), L"internet.of.a.pro");
    EXPECT_FALSE(isShown(L"Station"));
    driver.F(1);
    phone->refresh();
    EXPECT_EQ(phone->getApn(), L"internet.of.a.provider.example");
}

TEST_F(PhoneTest, PhoneOnABluetoothPortGetsTheAddressOfItsBridge)
{
    put(L"GSM phone", 3);
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    // Port 3 is a Bluetooth port on the simulated instrument, and the page finds that out from the
    // port.
    EXPECT_EQ(value(L"Bluetooth"), L"Yes");
    enter(L"Address", L"Falcon");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"This is no Bluetooth address.");
    // The colons are accepted on the page but not stored: the phone gets the twelve digits alone.
    type(L"00:12:F3:0A:BB:CC");
    driver.F(1);
    phone->refresh();
    EXPECT_EQ(phone->getRemoteBridgeAddr(), L"0012F30ABBCC");

    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    driver.F(4);
    // The list shows the device with its name, and choosing it fills in its address.
    ASSERT_TRUE(select(L"123456 Falcon"));
    driver.F(1);
    EXPECT_EQ(value(L"Address"), L"1f1f1f1f1f");
    driver.F(1);
    phone->refresh();
    EXPECT_EQ(phone->getRemoteBridgeAddr(), L"1f1f1f1f1f");
}

TEST_F(PhoneTest, RefusedPinIsNotKeptAndNotSentAgain)
{
    instrument.devices().phonePin = L"4711";
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    choose(L"Connect point by point", L"Yes");
    driver.F(3);
    // Goes back without storing the codes. The choice made before, which has not been stored
    // either, must still be there.
    driver.F(6, true);
    EXPECT_EQ(value(L"Connect point by point"), L"Yes") << "only the codes are left";
    driver.F(3);
    enter(L"PIN", L"1111");
    EXPECT_EQ(value(L"PIN").Find(L"1"), -1);
    driver.F(1);
    // The code is tried on the phone at once, and the page stays open so that it can be corrected.
    EXPECT_EQ(driver.Screen().pageMessage, L"The phone does not accept the code.");
    driver.F(5);
    type(L"4711");
    driver.F(1);
    // Seeing the station again means that the page of the codes has closed, so the phone accepted
    // the code.
    EXPECT_TRUE(isShown(L"Station"));
    phone->refresh();
    EXPECT_EQ(phone->getPin(), L"4711");
}

TEST_F(PhoneTest, TypedCommandReachesThePhoneAndItsAnswerTheUser)
{
    const auto phone = device<PhoneProxyC>(L"GSM phone");
    open(new ConfInterfDeviceGsmControllerC(phone.ptr()));
    driver.F(4, true);
    enter(L"Command", L"AT+COPS=?");
    // The answer is awaited in a modal dialog, so what happens there is set up before the key that
    // sends the command.
    driver.AtModal([this] { driver.Wait(1000); });
    driver.F(3);
    EXPECT_EQ(instrument.devices().received(L"GSM phone"), "AT+COPS=?");
    const auto texts = driver.Screen().texts;
    // Searches all texts on the screen, so the answer may stand in any line.
    EXPECT_TRUE(std::ranges::any_of(texts, [](const auto& text) { return text.text == L"OK"; }));
}

TEST_F(PhoneTest, NetworkGetsAllNumbersOfACdmaPhoneOrNone)
{
    const auto phone = device<PhoneCdmaProxyC>(L"CDMA phone");
    open(new ConfInterfDeviceCdmaControllerC(phone.ptr()));
    driver.F(3, true);
    enter(L"Programming code", L"000000");
    // With the programming code alone the page is refused, and the phone is not registered. Only
    // with both numbers does the second attempt go through.
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{66});
    EXPECT_FALSE(phone->isRegistered());
    enter(L"Own number", L"5550123");
    enter(L"Mobile id number", L"5550999");
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{1867});
    EXPECT_TRUE(phone->isRegistered());

    driver.F(2, true);
    driver.F(2);
    // Compared character by character, so the spaces after the labels and the line ends count.
    EXPECT_EQ(cardFile("CDMA Info.log"),
              "Manufactor:   Sierra\r\nModel:        CDMA-1\r\nESN No.:      24607390\r\n");
}

TEST_F(PhoneTest, NumbersOfATdmaPhoneStayWhenTheUserLooksAtTheOthers)
{
    const auto phone = device<PhoneUSProxyC>(L"TDMA phone");
    open(new ConfInterfDeviceTdmaControllerC(phone.ptr()));
    driver.F(3, true);
    enter(L"Mobile id number (MIN)", L"5550123");
    // Switching to the other numbers sends the one just typed, which brings the message, and the
    // line still shows it afterwards.
    EXPECT_EQ(told(1, [this] { choose(L"Numbers", L"All"); }), MessagesT{1860});
    EXPECT_EQ(value(L"Mobile id number (MIN)"), L"5550123");
    // The number has been sent already, so storing the page has nothing new to tell.
    EXPECT_EQ(told(0, [this] { driver.F(1); }), MessagesT{}) << "he knows it from 1860";
    StringC number;
    EXPECT_EQ(phone->getTAMIN(number), RC_OK);
    EXPECT_EQ(number, L"5550123");
}

}  // namespace

}  // namespace FWK
