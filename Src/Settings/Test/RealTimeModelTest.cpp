/*
 * Checks which real-time settings the model accepts together and what storing them changes. Tests
 * that need stored settings load a model, change it and store it, then read back through another
 * model or a configuration item. What one step stores is the starting point for the next load in
 * the same test.
 */
#include "ConfigTest.h"

#include "Framework/FWK_CommandIds.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_RealTimeModel.h"

namespace FWK {

namespace {

using RealTimeModelTest = ConfigTest;

ConfigRealTimeModeModelC loaded()
{
    ConfigRealTimeModeModelC model;
    EXPECT_TRUE(model.LoadConfigData());
    return model;
}

TEST_F(RealTimeModelTest, FormatsAreChosenWithTheirStationIds)
{
    // One model serves all rows, and the format is set before the ID, because the result depends
    // on both. With RTD_Talvex 300 reads back as 44, that is 300 - 256, while RTD_Talvex_4G keeps
    // 300.
    struct {
        RealTimeDataT chosen, read;
        std::uint16_t id, readId;
    } const cases[] = {{RTD_Talvex, RTD_Talvex, 300, 44},
                       {RTD_Talvex_4G, RTD_Talvex_4G, 300, 300},
                       {RTD_Cmr, RTD_Talvex_4G, 301, 301},
                       {RTD_CmrCmrPlus, RTD_CmrCmrPlus, 7, 7},
                       {RTD_Rtcm3, RTD_Rtcm3, 4000, 4000},
                       {RTD_Rtcm1_2, RTD_Rtcm1_2, 1000, 1000},
                       {RTD_Rtcm1_2_20_21, RTD_Rtcm1_2, 1001, 1001},
                       {RTD_Rtcm20_21, RTD_Rtcm20_21, 12, 12},
                       {RTD_WaasEgnosMsat, RTD_WaasEgnosMsat, 5, 0}};
    ConfigRealTimeModeModelC model;
    model.SetRealTimeMode(RTM_Rover);
    for (const auto& [chosen, read, id, readId] : cases) {
        model.SetRealTimeData(chosen);
        model.SetRefStnId(id);
        EXPECT_EQ(model.GetRealTimeData(), read) << chosen;
        EXPECT_EQ(model.GetRefStnId(), readId) << chosen;
    }
}

TEST_F(RealTimeModelTest, CorrectionsThatGoOnOrOffEndTheAutomaticStop)
{
    // Switches the automatic stop on, stores the mode and tells whether the stop is still on. The
    // item is read again, because the model changes the stored copy and not this object.
    const auto stopsAfter = [](RealTimeModeT mode) {
        CCF::OccupationConfigC occupation;
        occupation.autoStop = 1;
        occupation.activate(true);
        ConfigRealTimeModeModelC model = loaded();
        model.SetRealTimeMode(mode);
        EXPECT_TRUE(model.StoreConfigData());
        occupation.get();
        return occupation.autoStop == 1;
    };
    // Switching to rover clears the stop, storing rover again keeps it, and going back to none
    // clears it once more.
    EXPECT_FALSE(stopsAfter(RTM_Rover));
    EXPECT_TRUE(stopsAfter(RTM_Rover));
    EXPECT_FALSE(stopsAfter(RTM_None));
}

TEST_F(RealTimeModelTest, WithoutCorrectionsNothingOfThemIsShownOrSet)
{
    ConfigRealTimeModeModelC model;
    model.SetRealTimeMode(RTM_Rover);
    model.SetPort(2);
    model.SetRealTimeMode(RTM_None);
    model.SetRealTimeMode(RTM_Reference);
    // Reference mode is not taken over from none, and the getters answer none and 0 although port
    // 2 was set before.
    EXPECT_EQ(model.GetRealTimeMode(), RTM_None);
    EXPECT_EQ(model.GetRealTimeData(), RTD_None);
    EXPECT_EQ(model.GetPort(), 0);
    model.SetPort(3);
    model.SetRealTimeData(RTD_Talvex);
    model.SetRealTimeMode(RTM_Rover);
    // Port 3 and RTD_Talvex were set while the mode was none, so neither took effect; the port of
    // the earlier rover mode returns.
    EXPECT_EQ(model.GetPort(), 2);
    EXPECT_EQ(model.GetRealTimeData(), RTD_Rtcm3);
}

TEST_F(RealTimeModelTest, NtripAccessMovesWithThePortAndStaysSecret)
{
    ConfigAddRoverOptionsModelC options;
    options.SetNtripPassword(L"geheim");
    options.SetNtripMountPnt(StringC(std::wstring(50, L'M')));
    ConfigRealTimeModeModelC model = loaded();
    model.SetRealTimeMode(RTM_Rover);
    model.SetPort(1);
    model.SetNtripConfigData(options.GetNtripConfigData());
    ASSERT_TRUE(model.StoreConfigData());
    // Port 2 is passed without a store, so the password moves from entry 1 straight to entry 3,
    // and entry 1 is emptied.
    model.SetPort(2);
    model.SetPort(3);
    ASSERT_TRUE(model.StoreConfigData());

    CCF::NtripConfigC stored;
    ASSERT_EQ(stored.get(), RC_OK);
    EXPECT_STREQ(stored[1].password, "");
    EXPECT_STREQ(stored[3].password, "geheim");
    EXPECT_EQ(StringC(stored[3].mountpoint).GetLength(), 36);
}

TEST_F(RealTimeModelTest, ReferenceAntennaSurvivesAModelThatDoesNotTouchIt)
{
    ConfigRealTimeModeModelC model = loaded();
    model.SetRefAntenna(L"Halo Pole");
    ASSERT_TRUE(model.StoreConfigData());
    // This model does not set the antenna, but storing it must keep the name.
    ASSERT_TRUE(loaded().StoreConfigData());
    EXPECT_EQ(loaded().GetRefAntenna(), L"Halo Pole");
}

TEST_F(RealTimeModelTest, SetsAnswerTheirOwnMode)
{
    CCF::ConfigSetProxyPtrT set;
    ASSERT_EQ(configurator().createConfigSetProxy(set), RC_OK);
    ConfigRealTimeModeModelC model;
    model.SetConfigSetProxy(set);
    ASSERT_TRUE(model.LoadConfigData());
    // Picks a mode that differs from the set's own, so the test works whatever the set starts
    // with.
    const RealTimeModeT other = model.GetRealTimeMode() == RTM_None ? RTM_Rover : RTM_None;
    model.SetRealTimeMode(other);
    ASSERT_TRUE(model.StoreConfigData());
    EXPECT_EQ(AskConfigSet(CMD_ASK_REAL_TIME_MODE, set, -1), other);
    EXPECT_NE(AskConfigSet(CMD_ASK_REAL_TIME_MODE, {}, -1), other);
}

TEST_F(RealTimeModelTest, RoverOptionsFollowTheModeUntilTheyChooseAFormat)
{
    UTL::RefPtrC<ConfigRealTimeModeModelC> mode = new ConfigRealTimeModeModelC;
    mode->SetRealTimeMode(RTM_Rover);
    mode->SetRealTimeData(RTD_Rtcm1_2);
    ConfigAddRoverOptionsModelC options;
    options.SetRealTimeModeModel(mode.get());
    EXPECT_EQ(options.GetRealTimeData(), RTD_Rtcm1_2);
    options.SetRealTimeData(RTD_Cmr, false);
    EXPECT_EQ(options.GetRealTimeData(), RTD_CmrCmrPlus);
    // Handing over the model again replaces the format chosen here with that of the model.
    options.SetRealTimeModeModel(mode.get());
    EXPECT_EQ(options.GetRealTimeData(), RTD_Rtcm1_2);

    options.SetUserId(L"", true);
    EXPECT_EQ(options.GetUserId(true).GetLength(), 6);
    options.SetUserId(L"a name that is much too long", true);
    // Cut to 16 characters; the empty ID above was replaced by one of 6.
    EXPECT_EQ(options.GetUserId(true), L"a name that is m");
}

}  // namespace

}  // namespace FWK
