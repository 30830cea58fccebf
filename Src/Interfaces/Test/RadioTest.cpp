/*
 * Checks the pages that set up radios, the scan for reference stations, the gateway and the PIN
 * against simulated devices. A test fetches the proxy of a device, opens its page by a command or
 * with show(), works the keys, and then asks the proxy what arrived. Unplugging a device makes it
 * silent, which shows whether a page keeps old values, reports the silence or writes something it
 * never read. Scans need simulated time, so the driver waits before their lists are read.
 */
#include "InterfacesTest.h"

#include "Configure/FWK_ConfigPin.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SensorManager.h"
#include "Interfaces/FWK_ConfigLinkhubConnection.h"
#include "Interfaces/FWK_ConfigRadios.h"
#include "Interfaces/FWK_ConfigScanRefStation.h"
#include "Settings/FWK_RealTimeModel.h"

#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "SIM_Receiver.h"
#include "Tokens/common.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

class RadioTest : public InterfacesTest {
protected:
    using InterfacesTest::InterfacesTest;

    // For pages that no command opens in the tests. The page becomes the sole dialog of a new
    // active application, and the screen is ready to be read on return.
    void show(GUI::DialogC* dialog)
    {
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(dialog);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }

    // Starts from -1, so that a failed reading cannot pass for a channel. 0 would not do, because
    // it stands for the automatic choice.
    template <class Radio>
    static short channelOf(const Radio& radio)
    {
        short channel = -1;
        radio->getChannel(channel);
        return channel;
    }
};

class SmallRadioTest : public RadioTest {
protected:
    SmallRadioTest() : RadioTest(SIM::EDITION_SMALL_GNSS) {}
};

TEST_F(RadioTest, RadioThatDoesNotAnswerKeepsThePageOpen)
{
    put(L"Loon", 4);
    const auto radio = device<CCF::ITF::LoonProxyC>(L"Loon");
    start(CMD_CONFIG_RADIO_LOON);
    enter(L"Channel", L"5");
    // The channel goes to the radio as soon as it is entered; F1 is not needed for it.
    EXPECT_EQ(driver.Screen().pageMessage, L"Port 4: Channel 5 is set.");
    EXPECT_EQ(channelOf(radio), 5);
    // 99 is refused, and the radio must still be on 5.
    enter(L"Channel", L"99");
    EXPECT_EQ(channelOf(radio), 5);

    instrument.devices().unplug(L"Loon");
    enter(L"Channel", L"6");
    // When the radio does not take the 6, the line returns to the last channel it confirmed.
    EXPECT_EQ(value(L"Channel"), L"5");
    EXPECT_EQ(driver.Screen().pageMessage, L"Port 4: The radio does not answer.");
    // F1 must not close the page while the radio is silent.
    driver.F(1);
    EXPECT_TRUE(isShown(L"Channel"));
    instrument.devices().plug(L"Loon");
}

TEST_F(RadioTest, LockedPageNamesTheSurveyUnlessTheRadioIsSilent)
{
    put(L"Loon", 4);
    SensorManagerC survey(GUI::SP_GPS);
    // The survey locks the page, so it has to be running before the page opens.
    survey.Activate();
    start(CMD_CONFIG_RADIO_LOON);
    EXPECT_EQ(driver.Screen().pageMessage, StringC(0, LOCKED_BY_SURVEY_TOK));
    driver.F(1);
    // Both reasons now apply at once, and the silence of the radio is the one that is told.
    instrument.devices().unplug(L"Loon");
    start(CMD_CONFIG_RADIO_LOON);
    EXPECT_EQ(driver.Screen().pageMessage, L"Port 4: The radio does not answer.");
    instrument.devices().plug(L"Loon");
}

TEST_F(RadioTest, WhatASilentRadioHasNotToldIsNotWritten)
{
    const auto radio = device<CCF::ITF::ArWestRadioProxyC>(L"AW 400");
    radio->setChannel(5);
    radio->setOperationMode(CDV::COM::ArWestControllerC::OM_BASE);
    radio->setTxRepeater(true);
    // Unplugged before the page opens, so the page has no values of this radio and hides their
    // lines.
    instrument.devices().unplug(L"AW 400");
    show(new ArWestConfigRadioDlgC(radio.ptr()));
    EXPECT_FALSE(isShown(L"Channel"));
    instrument.devices().plug(L"AW 400");
    // The first F1 after plugging in reads the radio and shows its values; the second one stores
    // them. Had the first one stored, the lines not yet read would have overwritten channel and
    // repeater.
    driver.F(1);
    EXPECT_EQ(value(L"Channel"), L"5");
    EXPECT_EQ(value(L"Repeater"), L"Yes");
    driver.F(1);
    bool repeats = false;
    radio->getTxRepeater(repeats);
    EXPECT_TRUE(repeats);
    EXPECT_EQ(channelOf(radio), 5);

    const auto satelline = device<CCF::ITF::Sat3ASRadioProxyC>(L"Satelline 3AS");
    auto protocol = CCF::ITF::Sat3ASRxoTxoDevDataC::PC_OPTION2;
    satelline->setCompatibilityMode(protocol);
    instrument.devices().unplug(L"Satelline 3AS");
    show(new Sat3ASRxoTxoConfigRadioDlgC(satelline.ptr()));
    instrument.devices().plug(L"Satelline 3AS");
    driver.F(1);
    EXPECT_EQ(value(L"Protocol"), L"Option 2");
    driver.F(1);
    satelline->getCompatibilityMode(protocol);
    EXPECT_EQ(protocol, CCF::ITF::Sat3ASRxoTxoDevDataC::PC_OPTION2);
}

TEST_F(RadioTest, ScanTellsWhichStationsAreOnTheChannel)
{
    // The only station is moved to channel 3, so that the scan on channel 2 has to stay empty.
    instrument.receiver().corrections().stations.front().channel = 3;
    put(L"Loon", 4);
    start(CMD_CONFIG_RADIO_LOON);
    enter(L"Channel", L"2");
    driver.F(5);
    driver.Wait(2000);
    EXPECT_TRUE(driver.Screen().list->rows.empty());
    // F3 goes on to the next channel, from 2 to 3, where the station is heard.
    driver.F(3);
    driver.Wait(2000);
    ASSERT_EQ(driver.Screen().list->rows.size(), 1U);
    EXPECT_EQ(driver.Screen().list->rows[0].cells[2].text, L"RTCM v3.1");
    // Taking the station also takes the channel on which it was found.
    driver.F(1);
    EXPECT_EQ(value(L"Channel"), L"3");
    EXPECT_EQ(driver.Screen().pageMessage, L"");
}

TEST_F(RadioTest, StationOfTheScanGoesToTheOptionsOfTheRover)
{
    UTL::RefPtrC<ConfigAddRoverOptionsModelC> options = new ConfigAddRoverOptionsModelC;
    const auto phone = device<CCF::ITF::PhoneProxyC>(L"GSM phone");
    phone->setStationName(L"Base");
    auto* const scan =
        new ConfigScanRefStationControllerC(ConfigScanRefStationControllerC::FROM_ROVER_OPTIONS, phone.ptr());
    scan->SetPort(4);
    const UTL::RefPtrC<ConfigModelC> other(new ConfigModelC);
    // The scan accepts only a model into which it can put its result. The refusal is checked
    // first, and the right model must be set before the page opens.
    EXPECT_FALSE(scan->SetModel(other.get()));
    ASSERT_TRUE(scan->SetModel(options.get()));
    open(scan);
    driver.Wait(7000);
    // The phone was not connected by the test, so the scan did it and has to end the connection
    // when a station is taken.
    EXPECT_TRUE(phone->isConnected());
    ASSERT_TRUE(select(L"12"));
    driver.F(1);
    EXPECT_EQ(options->GetRefStnId(), 12);
    EXPECT_EQ(options->GetRealTimeData(), RTD_Rtcm3);
    EXPECT_FALSE(phone->isConnected()) << "the scan has connected it";
}

TEST_F(RadioTest, RadioThatLooksForItsChannelTellsWhichItFound)
{
    instrument.receiver().corrections().stations.front().channel = 3;
    put(L"AW 400", 4);
    const auto radio = device<CCF::ITF::ArWestRadioProxyC>(L"AW 400");
    // Channel 0 makes the radio look for a channel itself; the station on 3 is what it can find.
    radio->setChannel(0);
    show(new ArWestConfigRadioDlgC(radio.ptr()));
    driver.F(5);
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().pageMessage, L"Port 4: Channel 3 is set.");
    EXPECT_EQ(driver.Screen().list->rows.size(), 1U);
    driver.F(4);
    // Checked without waiting: the old row must vanish at once and may come back only with the new
    // search.
    EXPECT_TRUE(driver.Screen().list->rows.empty()) << "it begins anew";
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().list->rows.size(), 1U);
    instrument.devices().unplug(L"AW 400");
    driver.F(4);
    EXPECT_EQ(driver.Screen().pageMessage, L"Port 4: The radio does not answer.");
}

TEST_F(RadioTest, RefusedChannelDoesNotMakeTheRadioLookForOne)
{
    const auto radio = device<CCF::ITF::ArWestRadioProxyC>(L"AW 400");
    radio->setChannel(0);
    show(new ArWestConfigRadioDlgC(radio.ptr()));
    choose(L"Channel choice", L"By hand");
    enter(L"Channel", L"99");
    // By hand the channel begins at 1, and the refused 99 leaves it there. A fallback to 0 would
    // put the radio back on the automatic choice.
    EXPECT_EQ(value(L"Channel"), L"1");
    driver.F(1);
    EXPECT_EQ(channelOf(radio), 1);
}

/** It is built in, and nothing but the corrections comes over it. */
TEST_F(SmallRadioTest, RadioPageAndItsScanSetUpTheRover)
{
    CCF::PortDeviceConfigC ports;
    ports.get();
    // The phone is taken from its port first, because the page is to bring the built-in radio onto
    // port 4 by itself.
    ports.setDeviceInactive(device(L"GSM phone"));
    ports.activate(true);
    start(CMD_CONFIG_RADIO_ARWEST);
    EXPECT_EQ(deviceOn(4), L"AW 400");
    // A failed ASSERT_TRUE in here leaves the lambda but not the test, so later checks still run.
    const auto takeStation = [this] {
        driver.F(5);
        driver.Wait(2000);
        ASSERT_TRUE(select(L"12"));
        driver.F(1);
        EXPECT_EQ(value(L"Format"), L"RTCM v3.1");
        EXPECT_EQ(value(L"Device"), L"AW 400");
    };
    takeStation();
    // Left without storing: the format read below is still the earlier one, although the page had
    // shown the format of the station.
    driver.F(6, true);
    ConfigRealTimeModeModelC mode;
    mode.LoadConfigData();
    EXPECT_EQ(mode.GetRealTimeData(), RTD_Talvex) << "the page was left";
    takeStation();
    driver.F(2);
    driver.F(1);
    driver.F(1);
    // Loaded again, as the object still holds what it read before the second round.
    mode.LoadConfigData();
    EXPECT_EQ(mode.GetRealTimeMode(), RTM_Rover);
    EXPECT_EQ(mode.GetPort(), 4U);
    EXPECT_EQ(mode.GetRefStnId(), 12);
}

TEST_F(SmallRadioTest, PageNeedsItsOwnRadioOnThePort)
{
    start(CMD_CONFIG_RADIO_SAT3AS);
    EXPECT_EQ(driver.Screen().pageMessage, L"Port 4: another radio is there.");
    driver.F(1);
    // Once the radio of this command is on port 4, the same command shows its settings instead of
    // the message.
    put(L"Satelline 3AS", 4);
    start(CMD_CONFIG_RADIO_SAT3AS);
    EXPECT_EQ(value(L"Radio"), L"Satelline 3AS");
}

TEST_F(RadioTest, ParametersOfASpreadSpectrumRadioAreWrittenToTheCard)
{
    // Opens the file anew at each call, so the two results can be compared to see whether the card
    // was written in between.
    const auto log = [] {
        std::ifstream file(UTL::HostPath("\\Card\\DATA\\radioconf.log"));
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const auto radio = device<CCF::ITF::WIT2410ProxyC>(L"WIT 2410");
    show(new WIT2410ConfigRadioDlgC(radio.ptr()));
    enter(L"Link number", L"7");
    choose(L"Works as", L"Base");
    driver.F(1);
    show(new WIT2410ConfigRadioDlgC(radio.ptr()));
    driver.F(3, true);
    const std::string written = log();
    // The line breaks on both sides make the match a whole line: link number 7 must appear as wn
    // 7, and Base as dm 1.
    EXPECT_NE(written.find("\nwn 7(Hopping Pattern)\n"), std::string::npos) << written;
    EXPECT_NE(written.find("\ndm 1(Radio Role - Base/Remote)\n"), std::string::npos) << written;
    EXPECT_EQ(written.find("\nwl"), std::string::npos) << "the key stays secret";

    driver.F(5);
    EXPECT_EQ(value(L"Link number"), L"1");
    instrument.devices().unplug(L"WIT 2410");
    // A silent radio yields a message, and the file keeps its earlier content instead of being
    // replaced by an incomplete one.
    driver.F(3, true);
    EXPECT_EQ(driver.Screen().pageMessage, L"The radio does not answer.");
    EXPECT_EQ(log(), written);
}

TEST_F(RadioTest, ChosenModesReachTheRadio)
{
    const auto arWest = device<CCF::ITF::ArWestRadioProxyC>(L"AW 400");
    arWest->setChannel(5);
    show(new ArWestConfigRadioDlgC(arWest.ptr()));
    // The repeater line depends on the role: it is hidden here and can be chosen once the radio
    // works as a base.
    EXPECT_FALSE(isShown(L"Repeater"));
    choose(L"Works as", L"Base");
    choose(L"Repeater", L"Yes");
    // Going to Automatic and back must bring the 5 again, so the page remembers the channel while
    // its line is not in use.
    choose(L"Channel choice", L"Automatic");
    choose(L"Channel choice", L"By hand");
    EXPECT_EQ(value(L"Channel"), L"5");
    choose(L"Channel choice", L"Automatic");
    driver.F(1);
    bool repeats = false;
    arWest->getTxRepeater(repeats);
    EXPECT_TRUE(repeats);
    // Automatic is stored as channel 0.
    EXPECT_EQ(channelOf(arWest), 0);

    const auto satelline = device<CCF::ITF::Sat3ASRadioProxyC>(L"Satelline 3AS");
    show(new Sat3ASRxoTxoConfigRadioDlgC(satelline.ptr()));
    choose(L"With Pacific Crest", L"Yes");
    choose(L"Protocol", L"Option 2");
    driver.F(1);
    auto protocol = CCF::ITF::Sat3ASRxoTxoDevDataC::OWN;
    satelline->getCompatibilityMode(protocol);
    EXPECT_EQ(protocol, CCF::ITF::Sat3ASRxoTxoDevDataC::PC_OPTION2);
}

TEST_F(RadioTest, GatewayNeedsTheNumberThatItIsToDial)
{
    const auto gateway = device<CCF::ITF::LinkhubProxyC>(L"Linkhub");
    show(new LinkhubConnConfigDlgC(gateway.ptr(), true));
    choose(L"Find station by", L"Phone number");
    // The way by phone number needs a number; without one F1 gives message 66 and stores nothing.
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{66});
    choose(L"Find station by", L"Station number");
    enter(L"Station", L"70000");
    driver.F(1);
    EXPECT_TRUE(isShown(L"Station")) << "no station has such a number";
    choose(L"Find station by", L"Phone number");
    enter(L"Number", L"0800123");
    choose(L"Profile", L"Reference network");
    driver.F(1);
    gateway->refresh();
    EXPECT_EQ(gateway->getPhoneNumber(), L"0800123");
    EXPECT_EQ(gateway->getSelection(), CCF::ITF::LinkhubDevDataC::LS_PHONE_NUMBER);
    // Profiles are stored by number, and the one chosen by name here is number 2.
    EXPECT_EQ(gateway->getCurrentProfileNumber(), 2);
    instrument.devices().unplug(L"Linkhub");
    show(new LinkhubConnConfigDlgC(gateway.ptr(), true));
    EXPECT_EQ(value(L"Profile number"), L"");
}

/** Whoever finds the instrument cannot lock out its owner. */
TEST_F(RadioTest, PinIsChangedOnlyByWhoKnowsIt)
{
    auto& pin = *CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
    // Returns model and page together, because store() needs both. The counted reference keeps the
    // model while the page works with it.
    const auto openPin = [this] {
        UTL::RefPtrC<ConfigPinModelC> model = new ConfigPinModelC;
        model->LoadConfigData();
        auto* const page = new ConfigPinDlgC(model.get());
        show(page);
        return std::pair(model, page);
    };
    // Follows the order of a page that is closed: validate, move the input into the model, then
    // store. With invalid input it stops before the model is touched.
    const auto store = [](const auto& opened) {
        GUI::BaseCtrlC* bad = nullptr;
        if (opened.second->ValidateInput(bad) != GUI::InputValidationC::RES_Valid) {
            return false;
        }
        opened.second->UpdateData();
        return opened.first->StoreConfigData();
    };

    auto opened = openPin();
    choose(L"Ask for a PIN", L"Yes");
    enter(L"New PIN", L"0123");
    // 0123 is refused with message 476, and nothing is stored.
    EXPECT_EQ(told(1, [&] { EXPECT_FALSE(store(opened)); }), MessagesT{476});
    enter(L"New PIN", L"4711");
    EXPECT_TRUE(store(opened));
    std::uint8_t wrong = 0;
    EXPECT_EQ(pin.check(4711, wrong), RC_OK);

    // A new page starts locked: the line that switches the PIN off stays disabled until the
    // present PIN has been typed.
    opened = openPin();
    EXPECT_EQ(line(L"Ask for a PIN").state, GUI::BaseCtrlC::CS_Disabled);
    openLine(L"PIN");
    // A wrong PIN brings message 479 and opens nothing.
    EXPECT_EQ(told(1, [this] { type(L"1234"); }), MessagesT{479});
    EXPECT_EQ(line(L"Ask for a PIN").state, GUI::BaseCtrlC::CS_Disabled);
    enter(L"PIN", L"4711");
    choose(L"Ask for a PIN", L"No");
    EXPECT_TRUE(store(opened));
    CMN::PIN_DATA_T status;
    pin.getStatus(status);
    EXPECT_EQ(status.status, CMN::PIN_DATA_T::NO_PIN);
}

}  // namespace

}  // namespace FWK
