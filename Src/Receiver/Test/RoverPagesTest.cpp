/*
 * Checks the pages for a rover's options: height filter, prediction, reference station, network,
 * NTRIP access and the position sent to the network. Pages opened through the fixture share one
 * mode model, which the tests also store by themselves, so neither may overwrite what the other
 * has stored. The position pages are opened without that model and work on the stored
 * configuration. Values are read back from the configuration, and the simulated receiver supplies
 * position, stations and caster.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "RoverOptions.h"

#include "Framework/FWK_MessageIds.h"
#include "Receiver/FWK_ConfigNmeaGgaSend.h"

#include "GUI_BaseCtrl.h"
#include "SIM_Receiver.h"

namespace FWK {

namespace {

/** The pages as the real-time mode page opens them for a rover. */
class RoverPagesTest : public ConfigTest {
protected:
    // Stores a rover with RTCM 3 first, because the pages edit the settings of a rover and the
    // checks read the stored input item.
    RoverPagesTest()
    {
        mode->LoadConfigData();
        mode->SetRealTimeMode(RTM_Rover);
        mode->SetRealTimeData(RTD_Rtcm3);
        EXPECT_TRUE(mode->StoreConfigData());
    }

    // Every page gets the same model and no parent, so choices made on one page are known to the
    // next.
    template <class Page>
    Page* openPage()
    {
        return open(new Page(nullptr, mode.get()));
    }

    static CCF::RtmeInConfigItemC stored()
    {
        CCF::RtmeInConfigC input;
        EXPECT_EQ(input.get(), RC_OK);
        return input.items.front();
    }

    // Access data are kept per port, so the entry is looked up by the port of the stored input. A
    // test that changes the port must store it before asking here.
    static CCF::NtripConfigItemC access()
    {
        CCF::NtripConfigC ntrip;
        EXPECT_EQ(ntrip.get(), RC_OK);
        return ntrip[stored().port];
    }

    // The counted reference keeps the model alive while pages come and go. It is created before
    // the constructor's body, which already uses it.
    UTL::RefPtrC<ConfigRealTimeModeModelC> mode = new ConfigRealTimeModeModelC;
};

TEST_F(RoverPagesTest, WhatAPageStoresSurvivesTheStoreOfTheModeAfterIt)
{
    openPage<ConfigHeightFilterControllerC>();
    choose(L"Smooth heights", L"Yes");
    driver.F(1);
    // Prediction is on from the start, so switching the filter on gives both bits. After the next
    // page only the filter's bit is left.
    EXPECT_EQ(stored().optionBits,
              CCF::RtmeInConfigItemC::OPTION_PREDICTION | CCF::RtmeInConfigItemC::OPTION_HEIGHT_FILTER);
    openPage<ConfigRTKPredictionControllerC>();
    choose(L"Use prediction", L"No");
    choose(L"GLONASS", L"Float");
    driver.F(1);

    openPage<ConfAddRoverOptTabbedControllerC>();
    choose(L"Take station", L"This one");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"4000");
    choose(L"Network", L"FKP");
    driver.F(1);
    EXPECT_EQ(stored().stationId16, 4000);

    // The model was loaded before the pages stored their values. Storing it now must not write its
    // older ones back, which would for instance switch prediction on again.
    ASSERT_TRUE(mode->StoreConfigData());
    EXPECT_EQ(stored().optionBits, CCF::RtmeInConfigItemC::OPTION_HEIGHT_FILTER);
    EXPECT_EQ(stored().glonassFixing, CCF::RtmeInConfigItemC::GLONASSFIXING_OFF);
    EXPECT_EQ(stored().stationId16, 4000);
    EXPECT_EQ(stored().referenceNetwork, CCF::SERVICE_FKP);
}

TEST_F(RoverPagesTest, CasterNeedsUserPasswordAndMountpoint)
{
    openPage<ConfAddRoverOptTabbedControllerC>();
    driver.F(6);
    choose(L"Use NTRIP", L"Yes");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"rover");
    unsigned long told = 0;
    answer(1, &told);
    driver.F(1);
    EXPECT_EQ(told, MSG_NTRIP_INCOMPLETE);
    // The refused page moves the focus to the first line that is still empty, so the password can
    // be typed without any key in between.
    EXPECT_TRUE(line(L"Password").focus);
    type(L"geheim");
    // Find gives -1 when the text does not occur: the line must not show the password in clear.
    EXPECT_EQ(value(L"Password").Find(L"geheim"), -1);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"BASE");
    driver.F(1);
    EXPECT_EQ(access().casterType, CCF::NtripConfigItemC::CASTER_CLIENT);
    EXPECT_STREQ(access().password, "geheim");
    EXPECT_STREQ(mode->GetNtripConfigData().mountpoint, "BASE");
}

TEST_F(RoverPagesTest, CasterIsKeptForARoverThatIsNotStoredYet)
{
    // The configuration says None while the model already says Rover, the state in which the user
    // edits a new rover that is not stored.
    mode->SetRealTimeMode(RTM_None);
    ASSERT_TRUE(mode->StoreConfigData());
    mode->SetRealTimeMode(RTM_Rover);
    openPage<ConfAddRoverOptTabbedControllerC>();
    driver.F(6);
    choose(L"Use NTRIP", L"Yes");
    for (const wchar_t* const text : {L"rover", L"rover", L"BASE"}) {
        driver.Key(GUI::KEYCODE_DOWN);
        type(text);
    }
    driver.F(1);
    // F1 on the page has put the caster into the model only. It must survive opening the page
    // again, and reaches the configuration when the mode is stored.
    EXPECT_EQ(access().casterType, CCF::NtripConfigItemC::CASTER_NONE);
    openPage<ConfAddRoverOptTabbedControllerC>();
    driver.F(1);
    ASSERT_TRUE(mode->StoreConfigData());
    EXPECT_EQ(access().casterType, CCF::NtripConfigItemC::CASTER_CLIENT);
}

TEST_F(RoverPagesTest, MountpointIsTakenFromTheCasterOfTheEditedSet)
{
    CCF::ConfigSetProxyPtrT set;
    ASSERT_EQ(configurator().createConfigSetProxy(set), RC_OK);
    // The model is bound to the other set before the page opens. The caster must then be asked
    // with the login typed for that set, not with that of the set in use.
    mode->SetConfigSetProxy(set);
    openPage<ConfAddRoverOptTabbedControllerC>();
    driver.F(6);
    choose(L"Use NTRIP", L"Yes");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"rover");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"wrong");
    unsigned long told = 0;
    answer(1, &told);
    driver.F(5);
    EXPECT_EQ(told, MSG_NTRIP_NO_SOURCE_TABLE);
    // The focus is still on the password, and typing replaces the wrong one.
    type(L"rover");
    driver.F(5);
    ASSERT_TRUE(driver.Screen().list);
    driver.F(3);
    EXPECT_EQ(value(L"Login"), L"Basic");
    // One F1 closes the details of the mountpoint, the other takes it from the list.
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(value(L"Mountpoint"), L"BASE");
}

TEST_F(RoverPagesTest, NetworksThatNeedThePositionGetIt)
{
    openPage<ConfAddRoverOptTabbedControllerC>();
    choose(L"Network", L"VRS");
    unsigned long told = 0;
    answer(1, &told);
    driver.F(1);
    EXPECT_EQ(told, MSG_NETWORK_NEEDS_POSITION);
    // F4 leads to the position page, which already proposes the own position. One F1 accepts it
    // there, the next stores the network.
    driver.F(4);
    EXPECT_EQ(value(L"Send position"), L"Own position");
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(stored().referenceNetwork, CCF::SERVICE_VRS);
    EXPECT_EQ(stored().positionSending, CCF::RtmeInConfigItemC::SEND_OWN_POSITION);
}

TEST_F(RoverPagesTest, SingleStationEndsSystemsOfTheNetworkInEveryFormat)
{
    // The rule must not depend on the format. Each round sets up a network with its coordinate
    // system again, since the round before has ended with neither.
    for (const RealTimeDataT data : {RTD_Rtcm3, RTD_CmrCmrPlus}) {
        mode->SetRealTimeData(data);
        mode->SetRefNetwork(CCF::SERVICE_FKP);
        mode->EnableAutoCoordSystem(true);
        ASSERT_TRUE(mode->StoreConfigData());
        openPage<ConfAddRoverOptTabbedControllerC>();
        // Storing without a change must leave the automatic system on; only the change to None
        // ends it.
        driver.F(1);
        EXPECT_TRUE(stored().automaticCoordinateSystem);
        openPage<ConfAddRoverOptTabbedControllerC>();
        choose(L"Network", L"None");
        driver.F(1);
        EXPECT_FALSE(stored().automaticCoordinateSystem);
        EXPECT_FALSE(mode->IsAutoCoordSystemEnabled());
    }
}

TEST_F(RoverPagesTest, FixedPositionIsThatOfTheReceiver)
{
    // The simulated receiver needs this time to find its position, which F4 takes over below.
    driver.Wait(3'000);
    open(new ConfigNmeaGgaSendControllerC);
    choose(L"Send position", L"Fixed position");
    unsigned long told = 0;
    answer(1, &told);
    driver.F(1);
    EXPECT_EQ(told, MSG_ENTER_POSITION);
    driver.F(4);
    driver.F(1);
    EXPECT_EQ(stored().positionSending, CCF::RtmeInConfigItemC::SEND_FIXED_POSITION);
    // Positions are stored in radians, so 50 degrees become about 0.87266. The tolerance of 1e-5
    // is some 64 m on the ground.
    EXPECT_NEAR(stored().fixedPosition[0], 50 * std::numbers::pi / 180, 1e-5);
    EXPECT_NEAR(stored().fixedPosition[1], 14 * std::numbers::pi / 180, 1e-5);
}

TEST_F(RoverPagesTest, PositionOfAPointOfTheJobIsSentToTheNetwork)
{
    open(new ConfigNmeaGgaSendControllerC);
    choose(L"Send position", L"Point of the job");
    unsigned long told = 0;
    answer(1, &told);
    driver.F(1);
    EXPECT_EQ(told, MSG_POINT_WITHOUT_POSITION);

    openLine(L"Point id");
    driver.F(2);
    // The second F2 leads to latitude and longitude, the third to the WGS84 X, Y and Z typed
    // below. The stored position must be converted back to angles and a height.
    driver.F(2);
    driver.F(2);
    for (const wchar_t* const text : {L"Gate", L"3986025.6", L"993829.7", L"4862789"}) {
        driver.Type(text);
        driver.Key(GUI::KEYCODE_DOWN);
    }
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(value(L"Point id"), L"Gate");
    driver.F(1);
    EXPECT_EQ(stored().positionSending, CCF::RtmeInConfigItemC::SEND_FIXED_POSITION);
    EXPECT_NEAR(stored().fixedPosition[0], 49.998700 * std::numbers::pi / 180, 1e-8);
    EXPECT_NEAR(stored().fixedPosition[1], 14.000026 * std::numbers::pi / 180, 1e-8);
    EXPECT_NEAR(stored().fixedPosition[2], 121.25, 0.01);

    open(new ConfigNmeaGgaSendControllerC);
    EXPECT_EQ(value(L"Send position"), L"Point of the job");
    EXPECT_EQ(value(L"Point id"), L"Gate");

    // Changes only the name of the point and leaves the position, as if the name came from another
    // job.
    ConfigNmeaGgaSendModelC ofAnotherJob;
    ofAnotherJob.LoadConfigData();
    ofAnotherJob.SetPointId(L"Roof");
    EXPECT_TRUE(ofAnotherJob.StoreConfigData());
    // The first round stores the page with its empty point id; the second shows that this does not
    // bring the name back.
    for (int times = 0; times < 2; ++times) {
        open(new ConfigNmeaGgaSendControllerC);
        EXPECT_EQ(value(L"Point id"), L"") << "it is not where the position is";
        driver.F(1);
    }
}

TEST_F(RoverPagesTest, PointWithoutHeightIsSentWithoutOneInEveryView)
{
    open(new ConfigNmeaGgaSendControllerC);
    choose(L"Send position", L"Point of the job");
    openLine(L"Point id");
    driver.F(2);
    driver.F(2);
    for (const wchar_t* const text : {L"Lake", L"50", L"14"}) {
        driver.Type(text);
        driver.Key(GUI::KEYCODE_DOWN);
    }
    driver.F(1);
    driver.F(1);
    // Switching to X, Y and Z needs some height for the conversion. It must not turn up as a real
    // one, so the stored height stays exactly 0.
    driver.F(2);
    ASSERT_TRUE(isShown(L"WGS84 Z"));
    driver.F(1);
    EXPECT_NEAR(stored().fixedPosition[0], 50 * std::numbers::pi / 180, 1e-8);
    EXPECT_EQ(stored().fixedPosition[2], 0);
}

TEST_F(RoverPagesTest, ScanTakesTheStationThatIsHeard)
{
    mode->SetPort(1);
    mode->SetRealTimeData(RTD_Rtcm18_19);
    openPage<ConfAddRoverOptTabbedControllerC>();
    choose(L"Take station", L"First heard");
    driver.F(5);
    driver.Wait(3'000);
    driver.F(1);
    EXPECT_EQ(value(L"Station id"), L"12");
    EXPECT_FALSE(isShown(L"RTCM version"));
    driver.F(6);
    driver.F(6);
    EXPECT_TRUE(isShown(L"Messages"));
}

TEST_F(RoverPagesTest, OneOfSeveralStationsIsTheOnlyOneThatCounts)
{
    // A reference is needed here: the second station has to be added to the simulator's own list,
    // not to a copy.
    auto& stations = instrument.receiver().corrections().stations;
    stations.push_back(stations.front());
    stations.back().id = 77;
    mode->SetPort(1);
    openPage<ConfAddRoverOptTabbedControllerC>();
    choose(L"Take station", L"First heard");
    driver.F(5);
    driver.Wait(3'000);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    driver.F(1);
    // The choice was the first station heard, but picking the second from the list changes it to a
    // fixed id.
    EXPECT_EQ(stored().referenceAcceptance, CCF::RtmeInConfigItemC::ACCEPT_USERDEF);
    EXPECT_EQ(stored().stationId16, 77);
}

}  // namespace

}  // namespace FWK
