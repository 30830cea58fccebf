/*
 * Exercises the survey from the outside: the command that starts it, programs that measure without
 * its pages, the search for the nearest point and the notices of new positions. Most tests first
 * set up a job or a configuration, let the receiver work during driver.Wait(), and then look at
 * the state, the messages or the stored points. The order matters, as answers to messages are
 * registered before the call that raises them.
 */
#include "../../Jobs/Test/JobTest.h"
#include "NearestPoint.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobManagement.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"
#include "Survey/GPM_GpsPositionHelper.h"
#include "Survey/GPM_Measurement.h"
#include "Survey/GPM_ReferenceStation.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "MAT.h"
#include "SIM_Corrections.h"
#include "SIM_Receiver.h"

#include <filesystem>
#include <fstream>

namespace FWK {

namespace {

/** A program that measures points without the pages of the survey. */
struct ProgramC : GPM::MeasurementGpsC {
    // Nothing is drawn; the tests ask GetSurveyState() instead.
    void UpdateDisplay(GPM::SurveyStateT) override {}
};

}  // namespace

TEST_F(InstrumentTest, SurveyBeginsOnlyWhereAJobCanTakeItsPoints)
{
    // No folder can be made there, as on a write-protected card.
    const std::filesystem::path jobs = folder.path() + "/Card/JDF";
    std::filesystem::remove_all(jobs);
    // A file now has the name of the folder, so creating the folder fails. The temporary stream
    // closes at the end of this statement, before the command runs.
    std::ofstream(jobs) << "no folder";
    unsigned long number = 0;
    answer(1, &number);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SURVEY);
    OBS::Settle();
    EXPECT_EQ(number, MSG_DEVICE_NOT_USABLE);
    EXPECT_FALSE(GUI::AppMgntC::IsAppActive(CMD_SURVEY));
}

TEST_F(InstrumentTest, AReferenceStationGetsAnIdThatCanBeTyped)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    CCF::RtmeInConfigC input;
    // Reads the present configuration first, so that only the device and port of the first item
    // change.
    input.get();
    input.items.front().useDevice = true;
    input.items.front().port = 1;
    ASSERT_EQ(input.activate(true), CPI::RC_OK);
    // A reference, so that the loop changes the station that the receiver itself uses.
    auto& stations = instrument.receiver().corrections().stations;
    const GPM::ReferenceStationC listener;
    // Blanks at the ends and control characters are dropped, and a tab inside becomes a blank. A
    // name with nothing left is replaced by one made from the station's number: 7 gives "GPS-Ref
    // 07".
    for (const auto& [name, id] :
         {std::pair("Base 1 ", "Base 1"), {" B\tE\x01", "B E"}, {"  ", "GPS-Ref 07"}}) {
        stations.front().name = name;
        stations.front().id = 7;
        // Each pass also moves the station, so that no two passes share a place.
        stations.front().place.latitude += 0.001;
        driver.Wait(3000);
        const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
        EXPECT_TRUE(
            DBCommonFunctionsC::CheckIfTechPointExists(id, DBCommonFunctionsC::ALL_CLASSES, job, false))
            << id;
    }
}

TEST_F(InstrumentTest, TheQualityThatTheUserHasChosenIsChecked)
{
    using ControlC = ConfigGpsQualityControlC;
    ProgramC program;
    SDI::PositionC position;
    // Good in position but poor in height, so the outcome depends on which of the two is checked.
    position.SetQuality({0.01, 0.3});
    for (const auto kind : {ControlC::CQ_Position, ControlC::CQ_Height, ControlC::CQ_PositionAndHeight}) {
        ControlC::Instance()->SetCQControl(kind);
        unsigned long question = 0;
        constexpr int YES = 4;
        // A question is expected only where height counts. It is answered with yes, which is why
        // CheckCQLimit() returns true in all three passes.
        if (kind != ControlC::CQ_Position)
            answer(YES, &question);
        EXPECT_TRUE(program.CheckCQLimit(position));
        EXPECT_EQ(question, kind == ControlC::CQ_Position ? 0 : MSG_QUALITY_EXCEEDED);
    }
    // The instance is shared and still holds the last kind set by the loop.
    ControlC::Cleanup();
}

TEST_F(JobTest, TheNearestPointIsFoundInAllDirectionsAndSystems)
{
    useProjection();
    struct PlaceT {
        double azimuth, distance;
        bool isGrid = false;
    };
    // Azimuths in radians, clockwise from north: 0.785 is an eighth of a circle, 1.571 a quarter.
    constexpr double NORTH = 0, NORTHEAST = 0.785, EAST = 1.571;
    // The first of two is the nearer one.
    constexpr PlaceT PAIRS[][2] = {{{NORTH, 11}, {NORTHEAST, 13}},
                                   {{EAST, 8}, {NORTH, 9}},
                                   {{EAST, 3}, {NORTH, 5, true}},
                                   {{EAST, 3, true}, {NORTH, 5}}};
    for (int i = 0; i < std::ssize(PAIRS); ++i) {
        // Where a degree of longitude is less than half as long as one of latitude
        const SDI::PositionC here({2, 0, 1}, {1.1 + 0.001 * i, 0.26, 100});
        write([&] {
            for (const auto& [azimuth, distance, isGrid] : PAIRS[i]) {
                SDI::PositionC place;
                MAT::Traverse(place, here, distance, azimuth, true, 0);
                if (isGrid)
                    CVT::ActiveCoordSysC().Convert2LocalGridPosition(place, place);
                addPoint(StringC().Format(L"P%d at %.0f m", i, distance), SDI::PositionC::CLASS_MEASURED,
                         place);
            }
        });
        TransactionManagerC::Read([&] {
            const GPM::NearestPointT nearest = GPM::FindNearestPoint(&job, here);
            EXPECT_EQ(nearest.id, StringC().Format(L"P%d at %.0f m", i, PAIRS[i][0].distance));
            EXPECT_NEAR(nearest.distance, PAIRS[i][0].distance, 0.01);
        });
        write([&] {
            SDI::PositionC track = here;
            // Lies exactly at the place searched from, so by distance alone it would win in each
            // pass.
            track.SetCoordinateSourcePos(SDI::PositionC::SOURCE_GNSS_AUTO_POINT);
            addPoint(StringC().Format(L"Auto%d", i), SDI::PositionC::CLASS_MEASURED, track);
        });
        TransactionManagerC::Read([&] {
            // True for the last two pairs, whose nearer point is 3 away: that point is preferred
            // to the auto point at distance 0. With 11 and 8 the auto point is found.
            const bool isMarkBeside = PAIRS[i][0].distance < 5;
            EXPECT_EQ(GPM::FindNearestPoint(&job, here).id.Find(L"Auto") == 0, !isMarkBeside) << i;
        });
    }
}

TEST_F(InstrumentTest, ProgramsHearOfEachPositionOfTheReceiver)
{
    struct ListenerC : OBS::CommandC {
        void OnPosition(unsigned short code, unsigned long data)
        {
            SDI::PositionC position;
            SDI::GPSMeasDataC measured;
            // Adds 1 only if the notice yields a position and that position has three dimensions.
            heard += GPM::GpsPositionHelperC::GetUserPosition(code, data, position, measured) &&
                     position.GetNumOfDimensions() == 3;
        }
        int heard = 0;
    } listener;
    GPM::GpsPositionHelperC positions;
    OBS::ObserverC observer(&listener, &ListenerC::OnPosition);
    // Attaching alone brings no positions; they come between Start() and Stop().
    observer.Attach(positions.GetUserPositionSubject());
    driver.Wait(2000);
    EXPECT_EQ(listener.heard, 0) << "not yet";
    positions.Start();
    driver.Wait(2000);
    // Taken right before Stop(), with no wait between, so that any later notice shows up as a
    // difference.
    const int heard = listener.heard;
    EXPECT_GT(heard, 1);
    positions.Stop();
    driver.Wait(2000);
    EXPECT_EQ(listener.heard, heard);
}

TEST_F(InstrumentTest, ProgramsMeasureForATimeOrOneEpochOrAsAReferenceStation)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    const UTL::RefPtrC<SurveyModelC> values(new SurveyModelC);
    const UTL::RefPtrC<GPM::SurveyModelC> survey(new GPM::SurveyModelC(values.get()));
    ProgramC program;
    // The program needs its model before the measurement is activated, as the point's id, antenna
    // height and modifier are all exchanged through it.
    program.SetSurveyModel(survey.get());
    program.ActivateMeasurement();
    driver.Wait(3000);
    CCF::AntennaConfigC antenna;
    antenna.movingAntennaHeight = 2.5F;
    EXPECT_EQ(antenna.activate(true), CPI::RC_OK);
    // The measurement is already running, so the new height reaches the model through this notice.
    GetConfigSubject()->NotifySync(0, CCF::AntennaConfigC::EVENT);
    EXPECT_EQ(survey->GetMovingAntHeight().GetVertAntHeight(), 2.5F);

    survey->SetPointId(L"Timed");
    // Ten seconds in milliseconds: still occupying after 8 s, occupied after 12 s, without a call
    // to end it.
    ASSERT_TRUE(program.StartOccupation(10'000, true));
    driver.Wait(8000);
    EXPECT_EQ(program.GetSurveyState(), GPM::SS_Occupying);
    driver.Wait(4000);
    EXPECT_EQ(program.GetSurveyState(), GPM::SS_Occupied);
    EXPECT_TRUE(program.Store());

    survey->SetPointId(L"Epoch");
    // With this modifier an occupation started without a time ends by itself, here within 2 s.
    survey->SetSurveyModifier(GPM::SurveyModelC::SM_NextEpoch);
    ASSERT_TRUE(program.StartOccupation());
    driver.Wait(2000);
    EXPECT_EQ(program.GetSurveyState(), GPM::SS_Occupied);
    EXPECT_TRUE(program.Store());
    const auto* job = JobManagementControllerC::GetDatabase(JM_Measurement, false);
    for (const wchar_t* id : {L"Timed", L"Epoch"})
        EXPECT_TRUE(
            DBCommonFunctionsC::CheckIfTechPointExists(id, DBCommonFunctionsC::ALL_CLASSES, job, false));

    // It stands on the point that was stored last, and goes on until the program ends it.
    program.DeactivateMeasurement();
    // The mode is switched while the measurement is inactive, and takes effect with the next
    // activation, which starts occupying without StartOccupation().
    program.EnableReferenceMode(true);
    program.ActivateMeasurement();
    // Twice the time of the timed point, to show that no time limit applies here.
    driver.Wait(20'000);
    EXPECT_EQ(program.GetSurveyState(), GPM::SS_Occupying);
    program.DeactivateMeasurement();
    // Without a point to stand on, activation raises a message, answered by the next line, and the
    // state stays at ready instead of going on to occupying.
    survey->SetPointRef({});
    answer(1);
    program.ActivateMeasurement();
    EXPECT_EQ(program.GetSurveyState(), GPM::SS_Ready) << "it has no place";
}

}  // namespace FWK
