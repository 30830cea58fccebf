/*
 * Checks how several sensor managers share one survey and one sensor mode. A manager makes its
 * claim with Activate or ActivateStatusMode and gives it up with Deactivate or when destroyed; the
 * survey ends with the last claim, though background logging also keeps it on. isSurveyOn() finds
 * out by offering an occupation, and the mode is followed through commands that the test registers
 * itself.
 */
#include "InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SensorManager.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CSC_Survey.h"

namespace FWK {

namespace {

bool s_isGnssMode = false;

// The factory creates the command from its type alone, so the new mode comes as a template
// argument and the result goes to a static.
template <long answer>
class SwitchC : public UTL::CommandI {
    long Execute() override
    {
        s_isGnssMode = answer;
        return 0;
    }
};

class AskC : public UTL::CommandI {
    long Execute() override { return s_isGnssMode; }
};

/** Whether the receiver takes an occupation. */
bool isSurveyOn()
{
    auto* survey = CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController();
    CSC::SVY::OccupationC occupation;
    return survey->attachOccupation(&occupation) == 0;
}

}  // namespace

class SensorManagerTest : public InstrumentTest {};

TEST_F(SensorManagerTest, SurveyIsOnWhileAnybodyNeedsIt)
{
    {
        SensorManagerC first(GUI::SP_GPS);
        SensorManagerC second(GUI::SP_GPS);
        first.Activate();
        first.Activate();
        EXPECT_TRUE(first.IsActivatedLast());
        second.Activate();
        EXPECT_FALSE(first.IsActivatedLast());
        // One Deactivate follows two calls of Activate, and the second manager still keeps the
        // survey on. That one is not deactivated, so its destructor has to end the survey.
        first.Deactivate();
        EXPECT_TRUE(isSurveyOn());
    }
    EXPECT_FALSE(isSurveyOn());

    {
        SensorManagerC measurement(GUI::SP_GPS);
        measurement.Activate();
        // Logging outlives the manager: the survey goes on after this scope, until
        // StopBackgroundLogging.
        SensorManagerC::SetBackGroundLoggingStatus(true);
    }
    EXPECT_TRUE(isSurveyOn());
    EXPECT_TRUE(SensorManagerC::IsActivated(GUI::SP_GPS));
    SensorManagerC::StopBackgroundLogging();
    EXPECT_FALSE(isSurveyOn());
    EXPECT_FALSE(SensorManagerC::IsActivated());
}

TEST_F(SensorManagerTest, MeasurementInTheBackgroundHoldsUpNobody)
{
    SensorManagerC::SetBackGroundLoggingStatus(true);
    EXPECT_FALSE(SensorManagerC::IsMeasurementRunning());
    {
        // With logging on, the measurement of the first manager does not count as running, while
        // that of a second one does.
        SensorManagerC inBackground(GUI::SP_GPS);
        inBackground.SetMeasurementState(true);
        EXPECT_FALSE(SensorManagerC::IsMeasurementRunning());
        SensorManagerC inFront(GUI::SP_GPS);
        inFront.SetMeasurementState(true);
        EXPECT_TRUE(SensorManagerC::IsMeasurementRunning(GUI::SP_GPS));
        EXPECT_FALSE(SensorManagerC::IsMeasurementRunning(GUI::SP_TPS));
    }
    SensorManagerC::StopBackgroundLogging();
    EXPECT_FALSE(SensorManagerC::IsMeasurementRunning());
}

TEST(SensorModeTest, TotalStationReturnsToTheModeFromBefore)
{
    const CommandFactoryC<SwitchC<1>, CMD_GNSS_MODE_ON, 0, 65535, 65535> on;
    const CommandFactoryC<SwitchC<0>, CMD_GNSS_MODE_OFF, 0, 65535, 65535> off;
    const CommandFactoryC<AskC, CMD_ASK_GNSS_MODE, 0, 65535, 65535> ask;
    // A fixture made by hand gives a fresh instrument in each pass of the loop. TestBody is pure
    // virtual in gtest and must be defined.
    struct TotalStationC : InstrumentTest {
        TotalStationC() : InstrumentTest(SIM::EDITION_TOTAL_STATION) {}
        void TestBody() override {}
        using InstrumentTest::instrument;
    };
    for (const bool hasTwoModes : {false, true}) {
        TotalStationC station;
        station.instrument.setProperty(CPI::PROP_TWO_SENSOR_MODES, hasTwoModes);
        s_isGnssMode = false;
        SensorManagerC page(GUI::SP_GPS);
        page.ActivateStatusMode();
        EXPECT_TRUE(s_isGnssMode);
        {
            SensorManagerC second(GUI::SP_GPS);
            // The end of this manager must leave the mode on, because page still needs it.
            second.ActivateStatusMode();
        }
        EXPECT_TRUE(s_isGnssMode);
        page.Deactivate();
        EXPECT_FALSE(s_isGnssMode);
    }
}

}  // namespace FWK
