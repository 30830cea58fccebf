/*
 * Works the pages for points, lines, jobs and the log the way a user does, by function keys and
 * typed text, and checks both the screen and what is stored. A test fills the job inside write(),
 * opens a page, and calls answer() before the key that brings up a message box, since the key
 * press does not return until the box is closed. OBS::Settle() lets open pages catch up with
 * changes made behind them. Units, the active coordinate system and the job in use belong to the
 * process, so tests that change them put them back or call AppSystemInfoC::Cleanup() at their end.
 */
#include "DataTest.h"

#include "DataManagement/FWK_FeaturePages.h"

#include "DataManagement/FWK_DataLog.h"
#include "DataManagement/FWK_JobEditing.h"
#include "DataManagement/FWK_PointPages.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_TwoFaceMeasResults.h"

#include "CPI_Archive.h"
#include "CVT_Converter.h"
#include "SIM_Memory.h"
#include "Tokens/DataManagement.h"

#include <fstream>
#include <numbers>

namespace FWK {

namespace {

// The function keys for yes and no in a message box. A box that merely informs is answered with 1.
constexpr int YES = 4, NO = 6;

class DataPageTest : public DataTest {
protected:
    using DataTest::DataTest;
    // Gives the point that counts when several share the id, and a null reference when there is
    // none.
    ODM::DbTechnicalPointRefC point(const StringC& id) const { return DBCommonFunctionsC::GetMain(id, &job); }

    /** On the page of a job, which EDIT or NEW opens in the list of jobs. */
    void openSystemOfJob(int key)
    {
        auto* application = new GUI::SingleControllerAppC;
        application->SetController(new JobManagementControllerC(nullptr, false, JM_Measurement));
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        // The tab is read once after this key: from tab 0, F6 is pressed twice, from tab 2 not at
        // all.
        driver.F(key);
        // EDIT opens the tab that was shown last.
        for (int tab = driver.Screen().tab; tab < 2; ++tab)
            driver.F(6);
    }

    /** Not yet stored. */
    void renameInList(const wchar_t* from, const wchar_t* to)
    {
        // The typed letters mark the point, F3 opens it and the new id is entered. The caller
        // presses F1 to store, after queueing answers for the questions that may come.
        openData();
        driver.Type(from);
        driver.F(3);
        enter(L"Point id", to);
    }

    // Expects the page of a new point to be open. Northing 200 and height 5 are the same for each
    // call, so tests compare against these; F1 is left to the caller.
    void typePoint(const StringC& id, const StringC& east)
    {
        enter(L"Point id", id);
        enter(L"Easting", east);
        enter(L"Northing", L"200");
        enter(L"Ortho height", L"5");
    }
};

class TotalStationPageTest : public DataPageTest {
protected:
    // The same helpers on an instrument that can measure with a total station, which the pages
    // with reflector height and faces need.
    TotalStationPageTest() : DataPageTest(SIM::EDITION_TOTAL_STATION) {}
};

}  // namespace

TEST_F(DataPageTest, TypedPointIsStoredAndSelected)
{
    write([&] { addPoint(L"OLD", PointT::CLASS_CONTROL); });
    openData();
    driver.F(2);
    unsigned long refused = 0;
    typePoint(L"OLD", L"100");
    // The box is answered in advance, and its number goes into refused while F1 runs.
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_NR_ALREADY_EXISTS);

    // The id is marked.
    driver.Type(L"NEW");
    driver.F(1);
    // Brackets stand around the marked row, here the point just stored.
    EXPECT_EQ(rows(), "[NEW] OLD");
    const auto position = point(L"NEW")->GetPosition();
    // The northing is the first ordinate and the easting the second, although the page asks for
    // the easting first.
    EXPECT_EQ(position.GetOrd1(), 200);
    EXPECT_EQ(position.GetOrd2(), 100);
    EXPECT_EQ(position.GetNumOfDimensions(), 3);
    EXPECT_EQ(position.GetCoordinateClass(), PointT::CLASS_CONTROL);
}

TEST_F(DataPageTest, APointTypedWithXYZIsStoredWhereItLies)
{
    openData();
    // The first F2 opened the page; this one and the next change the kind of coordinates until X,
    // Y and Z are asked for.
    driver.F(2);
    driver.F(2);
    driver.F(2);
    enter(L"Point id", L"A");
    enter(L"WGS84 X", L"4000000");
    enter(L"WGS84 Y", L"900000");
    enter(L"WGS84 Z", L"4870000");
    driver.F(1);
    ASSERT_TRUE(point(L"A").Ptr());
    const SDI::PositionC place = point(L"A")->GetPosition();
    constexpr double DEGREE = std::numbers::pi / 180;
    // Cartesian input is kept as latitude and longitude in radians. The tolerance of 1e-10 rad is
    // below a millimetre on the ground.
    EXPECT_NEAR(place.GetOrd1(), (50 + 5 / 60. + 44.96847 / 3600) * DEGREE, 1e-10);
    EXPECT_NEAR(place.GetOrd2(), (12 + 40 / 60. + 49.38057 / 3600) * DEGREE, 1e-10);
    EXPECT_NEAR(place.GetOrd3(), 477.891, 1e-3);
}

TEST_F(DataPageTest, ATypedPointWithoutAPlaceIsToldOnceOrWhereTheReceiverMeasured)
{
    const auto isTold = [this](const wchar_t* id) {
        // Clears the message first, so that one left from the point before is not taken for a new
        // one. The point must be stored whether or not the notice comes.
        GUI::DesktopC::Instance()->MessageShow(StringC(), 0);
        driver.F(2);
        typePoint(id, L"100");
        driver.F(1);
        EXPECT_TRUE(point(id).Ptr());
        return GUI::DesktopC::Instance()->GetMessageText() == StringC(0, NOWHERE_YET_TOK);
    };
    openData();
    EXPECT_TRUE(isTold(L"A"));
    EXPECT_FALSE(isTold(L"B")) << "a list of control points is typed on purpose";
    // Now the job holds a point known by latitude and longitude alone. Without a projection, typed
    // grid coordinates cannot be related to it, so the notice comes for C and again for D.
    write([&] {
        for (const wchar_t* id : {L"A", L"B"})
            point(id).DeleteObject();
        addPoint(L"M", PointT::CLASS_MEASURED, PointT({2, 0, 1}, {0.8, 0.2, 300}));
    });
    EXPECT_TRUE(isTold(L"C"));
    EXPECT_TRUE(isTold(L"D"));
    // With a projection the typed grid coordinates have a place on the earth, and the notice is no
    // longer due.
    useProjection();
    EXPECT_FALSE(isTold(L"E"));
}

TEST_F(DataPageTest, DegreesTypedAsEastingAndNorthingAreStoredOnlyWhenTheUserAgrees)
{
    // Either ordinate can raise the question: 50.000755187 and -50.00075 do, with nine and five
    // decimals. Four decimals do not, nor do the thirteen of 33.3333333333333, nor does an easting
    // of 181, which is more than a longitude can be.
    constexpr struct {
        const wchar_t* east;
        const wchar_t* north;
        GUI::ConfigC::UnitDistanceT unit;
        bool asks;
    } CASES[] = {
        {L"50.000755187", L"14.000000024", GUI::ConfigC::UD_Metre, true},
        {L"14", L"-50.00075", GUI::ConfigC::UD_USFoot, true},
        {L"50.0007", L"14.0001", GUI::ConfigC::UD_Metre, false},
        {L"50.0008", L"14.0001", GUI::ConfigC::UD_USFoot, false},
        {L"33.3333333333333", L"14.0001", GUI::ConfigC::UD_Metre, false},
        {L"181.00075", L"14.00075", GUI::ConfigC::UD_Metre, false},
    };
    openData();
    for (const auto& [east, north, unit, asks] : CASES) {
        // Set before the page opens, so that the numbers typed there are read in this unit.
        GUI::ConfigC::Instance()->SetUnitDistance(unit);
        driver.F(2);
        enter(L"Point id", east);
        enter(L"Easting", east);
        enter(L"Northing", north);
        if (asks) {
            // After NO the page stays open with its entries and nothing is stored, so the same F1
            // pressed again, this time with YES, stores the point.
            answer(NO);
            driver.F(1);
            EXPECT_FALSE(point(east).Ptr());
            answer(YES);
        }
        driver.F(1);
        EXPECT_TRUE(point(east).Ptr()) << StringC(east).ToNarrow();
    }
    // The unit belongs to the whole process and would change the numbers in later tests.
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Metre);
}

TEST_F(DataPageTest, ATypedHeightLeavesTheMeasuredPointItsPlace)
{
    write([&] {
        for (const wchar_t* id : {L"M", L"N"})
            addPoint(id, PointT::CLASS_MEASURED, grid(200, 100, 30));
        // Known by latitude and longitude only. The job has no projection, so there is no grid
        // place to borrow from it.
        addPoint(L"W", PointT::CLASS_MEASURED, PointT({2, 0, 1}, {0.8, 0.2, 300}));
    });
    openData();
    driver.F(2);
    enter(L"Point id", L"M");
    // With just a height typed, the new control point borrows its place from the measured one: 200
    // and 100 from there, 312 from the page.
    enter(L"Ortho height", L"312");
    driver.F(1);
    const auto position = DBCommonFunctionsC::GetMain(L"M", &job)->GetPosition();
    EXPECT_EQ(position.GetCoordinateClass(), PointT::CLASS_CONTROL);
    EXPECT_TRUE(position.GetCoords() == SDI::CoordinatePointC(200, 100, 312));

    // Whoever corrects it says nothing about the place, which follows the next measurement.
    driver.F(3);
    enter(L"Ortho height", L"311");
    driver.F(1);
    write([&] {
        addPoint(L"M", PointT::CLASS_AVERAGED, grid(201, 100, 30));
        // The next average lies 1 m further north. LetHeightFollow() moves the control point to
        // 201 and leaves the corrected height of 311 alone.
        LetHeightFollow(DBCommonFunctionsC::GetMain(L"M", &job), &job);
    });
    EXPECT_TRUE(DBCommonFunctionsC::GetMain(L"M", &job)->GetPosition().GetCoords() ==
                SDI::CoordinatePointC(201, 100, 311));

    driver.F(2);
    enter(L"Point id", L"N");
    // Here the place is typed and the height left out. The height of 30 must not be borrowed, as
    // it was measured at another place.
    enter(L"Easting", L"7");
    enter(L"Northing", L"8");
    driver.F(1);
    constexpr int WITHOUT_HEIGHT = 2;
    EXPECT_EQ(DBCommonFunctionsC::GetMain(L"N", &job)->GetPosition().GetNumOfDimensions(), WITHOUT_HEIGHT)
        << "measured elsewhere";

    driver.F(2);
    enter(L"Point id", L"W");
    enter(L"Ortho height", L"312");
    // The box is a refusal: W gets no control point, so the measured one remains the point that
    // counts.
    answer(1);
    driver.F(1);
    EXPECT_EQ(point(L"W")->GetCoordinateClass(), PointT::CLASS_MEASURED) << "its place has no grid";
    typePoint(L"W", L"7");
    driver.F(1);
    driver.F(3);
    // Seven backspaces are enough for the longer of the two values, 200.000. Clearing both would
    // leave a height without a place, which is refused, and the easting of 7 stays stored.
    enter(L"Easting", L"\b\b\b\b\b\b\b");
    enter(L"Northing", L"\b\b\b\b\b\b\b");
    answer(1);
    driver.F(1);
    EXPECT_EQ(point(L"W")->GetPosition().GetOrd2(), 7) << "nor may the height be all that is left";
}

TEST_F(DataPageTest, AHeightTypedAboveWGS84IsNotThatOfTheLocalSystem)
{
    useProjection();
    auto* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    const auto system = FindRecordByName<ODM::DbTransformationSetC>(systems, L"UTM 33");
    write([&] {
        // A shift of 100 m along X makes ellipsoidal heights in the local system differ from those
        // above WGS84. Without it the test could not tell the two apart.
        CVT::Helmert3dTrfParamC shift;
        shift.SetShiftdX(100);
        system->SetDatumTransformation(
            ODM::DbTransformationC::CreateTransformation(systems, {L"Shift", 0, 0, shift}));
        addPoint(L"TPS", PointT::CLASS_MEASURED, grid(5'000'000, 500'000));
        addPoint(L"GNSS", PointT::CLASS_MEASURED, PointT({2, 0, 1}, {0.8, 0.2618, 300}));
    });
    // Put in force again after the shift was added to the stored record.
    AppSystemInfoC::Instance()->SetCurrentTransformationSet(system.Ptr(), true);
    openData();
    // The page remembers the coordinates chosen there.
    for (const auto& [id, presses] : {std::pair(L"TPS", 3), {L"GNSS", 1}}) {
        // Three presses for TPS, one to open the page and two to reach the WGS84 height. GNSS
        // needs just the one that opens it.
        for (int i = 0; i < presses; ++i)
            driver.F(2);
        enter(L"Point id", id);
        enter(L"WGS84 height", L"347");
        driver.F(1);
        PointT position;
        // Whatever the system in which the point is kept, converting it back must give the height
        // that was typed.
        CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(point(id)->GetPosition(), position);
        EXPECT_NEAR(position.GetOrd3(), 347, 1e-3) << StringC(id).ToNarrow();
    }
    EXPECT_EQ(point(L"GNSS")->GetPosition().GetCoords(), SDI::CoordinatePointC(0.8, 0.2618, 347))
        << "whatever system comes next";

    driver.F(3);
    // One ordinate of the grid is changed in a point that was kept by latitude and longitude.
    // Place and height must still make a full position afterwards.
    enter(L"Easting", L"500000");
    driver.F(1);
    EXPECT_EQ(point(L"GNSS")->GetPosition().GetCoordinateSubClass(), PointT::SUBCLASS_FULL)
        << "a place corrected by metres";
}

TEST_F(DataPageTest, FullMemoryLetsTheUserLookAtHisPoints)
{
    // Leaves the card with next to no space. The command warns and may run all the same, since
    // looking at points needs no memory.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 1);
    DataManagementExecTesterC tester;
    tester.SetCommandId(CMD_DATA_MANAGEMENT);
    unsigned long warning = 0;
    answer(1, &warning);
    EXPECT_TRUE(tester.CanExecute());
    EXPECT_EQ(warning, MSG_MEMORY_FULL);
}

TEST_F(DataPageTest, IdsOfNewPointsGoOn)
{
    openData();
    for (int i = 0; i < 2; ++i) {
        driver.F(2);
        enter(L"Easting", L"1");
        enter(L"Northing", L"2");
        driver.F(1);
    }
    // The second point gets the number after the first, and the newest point stands on top.
    EXPECT_EQ(rows(), "[Point0002] Point0001");
    driver.F(2);
    // ENTER opens the id for editing, and the letters then replace the proposed id instead of
    // being added to it.
    driver.Type(L"\rGate\r");
    EXPECT_EQ(driver.Screen().lines[0].value, L"Gate") << "typed behind ENTER";
}

TEST_F(DataPageTest, IndividualIdIsUsedOnce)
{
    openData();
    // An empty string keeps the proposed id. Church takes no number from the series, so the third
    // point is Point0002 and not Point0003.
    for (const wchar_t* id : {L"", L"Church", L""}) {
        driver.F(2);
        if (*id) {
            driver.F(5, true);
            enter(L"Individual id", id);
        }
        enter(L"Easting", L"1");
        enter(L"Northing", L"2");
        driver.F(1);
    }
    EXPECT_EQ(rows(), "[Point0002] Church Point0001");

    // Typed before the key that says so, and corrected behind it.
    driver.F(2);
    enter(L"Point id", L"Gate");
    enter(L"Easting", L"1");
    enter(L"Northing", L"2");
    driver.F(5, true);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Gate");
    // The id taken over from before the key is replaced as a whole by the next letters, so the
    // point becomes Door and not GateDoor.
    driver.Type(L"Door");
    driver.F(1);
    EXPECT_EQ(rows(), "[Door] Point0002 Church Point0001");
}

TEST_F(DataPageTest, ProgramsGiveThePositionAndMayReplaceControlPoints)
{
    // Stands for a program that answers the question about replacing a point itself, so that no
    // box appears.
    class ReplacingC : public DMPointNewControllerC {
        ConfrimOverwriteT ConfirmOverwrite(const StringC&) override { return CO_Yes; }
    };
    write([&] { addPoint(L"A", PointT::CLASS_CONTROL, grid(1, 2, 3)); });
    // Opens the page as a program does: id and position come from the model, and F1 stores them
    // without further typing.
    const auto open = [&](DMPointNewControllerC* controller, PointT position) {
        auto* model = new DMPointNewModelC;
        model->SetDatabase(&job);
        model->SetPointId(L"A");
        model->SetAllowOverwritting(true);
        model->SetPosForNew(position);
        controller->SetModel(model);
        controller->Run();
        OBS::Settle();
        driver.F(1);
    };
    PointT position = grid(7, 8, 9);
    // A control point on a control point replaces it: still one record, now with a northing of 7
    // in place of 1.
    position.SetCoordinateClass(PointT::CLASS_CONTROL);
    open(new ReplacingC, position);
    EXPECT_EQ(ODM::DbTechnicalPointExtentC(&job).Cardinality(), 1);
    EXPECT_EQ(point(L"A")->GetPosition().GetOrd1(), 7);

    // A measured position does not replace the control point. It becomes a second record, and the
    // plain controller is enough since nothing has to be confirmed.
    position.SetCoordinateClass(PointT::CLASS_MEASURED);
    open(new DMPointNewControllerC, position);
    EXPECT_EQ(ODM::DbTechnicalPointExtentC(&job).Cardinality(), 2) << "beside the control point";
}

TEST_F(DataPageTest, ProgramsLetTheUserChooseAPointAndChangeALine)
{
    ODM::DbFeatureRefC line;
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL);
        addPoint(L"B", PointT::CLASS_CONTROL);
        line = addLine(L"Fence");
    });
    auto* const points = new DataManagementPointControllerC(new PointListIteratorC(&job));
    // Held here because the page is closed by F1, while the chosen point is read from the model
    // afterwards.
    const UTL::RefPtrC<DataManagementModelC> chosen(points->GetModel());
    points->Run();
    OBS::Settle();
    driver.Type(L"A");
    driver.F(1);
    EXPECT_EQ(chosen->GetPointListIterator()->GetCurrentPointRef(), point(L"A"));

    const UTL::RefPtrC<DataManagementModelC> lines(new DataManagementModelC);
    auto* const page = new DMFeatureEditControllerC;
    // A model without lines is refused, so the caller learns it before the page is run.
    EXPECT_FALSE(page->SetModel(lines.get())) << "there is nothing to change";
    lines->SetDatabase(&job);
    lines->SetLineListIterator(new LineListIteratorC(&job));
    // The page changes the line on which the iterator stands, so the iterator is placed before the
    // model is handed over.
    lines->GetLineListIterator()->Reset(false);
    ASSERT_TRUE(page->SetModel(lines.get()));
    page->Run();
    OBS::Settle();
    enter(L"Line id", L"Wall");
    driver.F(1);
    EXPECT_EQ(line->GetFeatureId(), L"Wall");
}

TEST_F(DataPageTest, ANewPointFollowsItsProgramBeforeAndWhileItIsShown)
{
    write([&] { addCode(L"OAK", ODM::DbCodeDescriptorC::IUK_PointCode); });
    CodeConfigSetC last;
    last.SetLastStoredPointCode(L"OAK");
    // Saved before LoadLastUsedCode(), which reads what was stored last. The new point then has to
    // carry OAK without anybody choosing it.
    last.SaveTempConfig();
    auto* const model = new DMPointNewModelC;
    model->SetDatabase(&job);
    model->LoadLastUsedCode();
    auto* const page = new DMPointNewControllerC;
    page->SetModel(model);
    // Id and coordinates are given before Run(), must be on the page when it opens, and are given
    // once more while it is shown.
    page->UpdatePointID(L"A");
    page->UpdateCoords(grid(7, 8, 9));
    page->Run();
    OBS::Settle();
    EXPECT_EQ(driver.Screen().lines[0].value, L"A");
    // The second line is the easting, which is the second ordinate of grid(7, 8, 9).
    EXPECT_EQ(driver.Screen().lines[1].value, L"8.000");
    // Blanks around the id are dropped: the point is found as B afterwards.
    page->UpdatePointID(L" B ");
    page->UpdateCoords(grid(17, 18, 19));
    driver.F(1);
    ASSERT_TRUE(point(L"B").Ptr());
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd1(), 17);
    EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(point(L"B"))->GetCodeId(), L"OAK");
}

TEST_F(DataPageTest, ANewPointThatItsProgramCannotFinishLeavesNothing)
{
    struct FailingC : DMPointNewControllerC {
        void OnWritten(const ODM::DbTechnicalPointRefC& point) override
        {
            DMPointNewControllerC::OnWritten(point);
            // Thrown after the base class has done its part, when the new point is already written
            // but the storing is not yet complete.
            throw std::runtime_error("of a program");
        }
    };
    SDI::PositionC measured = grid(7, 8, 9);
    measured.SetCoordinateClass(PointT::CLASS_MEASURED);
    write([&] {
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits);
        // Same id and place as the point to be stored, in a job that averages, so that storing
        // would also touch the average.
        addPoint(L"A", PointT::CLASS_MEASURED, measured);
    });
    auto* const page = new FailingC;
    auto* const model = new DMPointNewModelC;
    model->SetDatabase(&job);
    page->SetModel(model);
    page->UpdatePointID(L"A");
    page->UpdateCoords(measured);
    page->Run();
    OBS::Settle();
    EXPECT_THROW(driver.F(1), std::runtime_error);
    // The exception reaches the caller of the key, and the point written before it is taken back:
    // one record as at the start.
    EXPECT_EQ(ODM::DbTechnicalPointExtentC(&job).Cardinality(), 1u);
}

TEST_F(DataPageTest, ANewPointNeedsNoModelOfItsProgram)
{
    // No model is set, so the page has to supply one and take the job itself.
    auto* const page = new DMPointNewControllerC;
    page->UpdatePointID(L"A");
    page->UpdateCoords(grid(7, 8, 9));
    page->Run();
    OBS::Settle();
    driver.F(1);
    ASSERT_TRUE(point(L"A").Ptr());
    EXPECT_EQ(point(L"A")->GetPosition().GetOrd1(), 7);
}

TEST_F(DataPageTest, EditedPointKeepsWhatWasNotTouched)
{
    // Has more decimals than the three that the page shows. Writing the shown value back would
    // turn 1.23456789 into 1.235.
    write([&] { addPoint(L"A", PointT::CLASS_CONTROL, grid(1.23456789, 2, 3)); });
    openData();
    driver.F(3);
    enter(L"Point id", L"B");
    driver.F(1);
    EXPECT_EQ(rows(), "[B]");
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd1(), 1.23456789);

    driver.F(3);
    // Now the northing is typed and replaces the exact value, while the height, which was not
    // touched, stays 3.
    enter(L"Northing", L"7");
    driver.F(1);
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd1(), 7);
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd3(), 3);
}

TEST_F(DataPageTest, WhatAStoredPointLacksCanBeAdded)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    // A place without a height and a height without a place. In each round the missing part is
    // typed, and both must end as (1, 2, 5).
    const PointT place({CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE}, {1, 2, 0});
    const PointT height({CrsT::SYSTEM_HEIGHT_ONLY, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC}, {0, 0, 5});
    openData();
    // Run without and with a projection, because completing a position must not depend on one.
    for (const bool hasProjection : {false, true}) {
        if (hasProjection)
            useProjection();
        for (const PointT& stored : {place, height}) {
            write([&] { addPoint(L"A", PointT::CLASS_CONTROL, stored); });
            // The list has to take in the new point before F3 can open it.
            OBS::Settle();
            driver.F(3);
            if (stored == place) {
                enter(L"Ortho height", L"5");
            } else {
                enter(L"Northing", L"1");
                enter(L"Easting", L"2");
            }
            driver.F(1);
            const PointT position = point(L"A")->GetPosition();
            EXPECT_EQ(position.GetNumOfDimensions(), 3);
            EXPECT_EQ(position.GetCoords(), SDI::CoordinatePointC(1, 2, 5));
            // Frees the id for the next round, which stores the other kind of point under A again.
            write([&] { point(L"A").DeleteObject(); });
        }
    }
}

TEST_F(DataPageTest, EditedPointKeepsWhatOthersChangeMeanwhile)
{
    write([&] { addPoint(L"A", PointT::CLASS_CONTROL, grid(1, 2, 3)); });
    openData();
    driver.F(3);
    enter(L"Easting", L"7");
    // Another writer changes the height while the page has an easting typed but not stored. Only
    // the typed ordinate is written, so 7 and 77 both survive.
    write([&] { point(L"A")->SetPosition(grid(1, 2, 77)); });
    driver.F(1);
    EXPECT_EQ(point(L"A")->GetPosition().GetCoords(), SDI::CoordinatePointC(1, 7, 77));

    driver.F(3);
    enter(L"Ortho height", L"5");
    // The other way round: the place is changed behind the page and the height typed. The place
    // 111, 222 is kept, and the typed 5 wins over 33.
    write([&] { point(L"A")->SetPosition(grid(111, 222, 33)); });
    driver.F(1);
    EXPECT_EQ(point(L"A")->GetPosition().GetCoords(), SDI::CoordinatePointC(111, 222, 5));
}

TEST_F(DataPageTest, ListsFollowTheJob)
{
    openData();
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL);
        addPoint(L"B", PointT::CLASS_CONTROL);
    });
    // The list was opened on an empty job, so its notice must go when points arrive from
    // elsewhere.
    OBS::Settle();
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "there is something now";
    driver.Type(L"A");
    EXPECT_EQ(rows(), "B [A]");
    write([&] { point(L"A")->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    OBS::Settle();
    // The marked point is gone, and the mark passes to the one that is left.
    EXPECT_EQ(rows(), "[B]");
}

TEST_F(DataPageTest, WhatWasTypedToFindAPointEndsWithItsPage)
{
    write([&] {
        for (const wchar_t* id : {L"A1", L"A2", L"A3"})
            addPoint(id, PointT::CLASS_CONTROL);
    });
    openData();
    // Opens a new point just to read the proposed id, and leaves without storing.
    const auto newId = [&] {
        driver.F(2);
        const StringC id = driver.Screen().lines.front().value;
        driver.Esc();
        return id;
    };
    driver.Type(L"A1");
    driver.F(3);
    driver.Esc();
    // Begins a new search. If the letters from before the edit page were still kept, this would
    // look for A1A2.
    driver.Type(L"A2");
    EXPECT_EQ(rows(), "A3 [A2] A1");
    driver.F(3);
    driver.Esc();
    EXPECT_EQ(newId(), L"Point0001") << "a new point is not meant to hide the one just found";
    // No point has this id, so the letters were not used to find anything and become the proposal
    // for the new point.
    driver.Type(L"BM7");
    EXPECT_EQ(newId(), L"BM7");
}

TEST_F(DataPageTest, ACapitalFindsItsSmallLetterWithAnAccent)
{
    write([&] {
        for (const wchar_t* id : {L"bäh", L"äh", L"Z"})
            addPoint(id, PointT::CLASS_CONTROL);
    });
    openData();
    // Finds a small letter with the same accent at the start of an id; bäh contains it too, but
    // further on, and is passed over.
    driver.Type(L"Ä");
    EXPECT_EQ(rows(), "Z [äh] bäh");
    // Moving the mark ends the search, so BÄ is not added to the Ä typed before.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"BÄ");
    EXPECT_EQ(rows(), "Z äh [bäh]");
}

TEST_F(DataPageTest, EditedJobKeepsWhatOthersChangeMeanwhile)
{
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Field");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    useProjection(32);
    auto* application = new GUI::SingleControllerAppC;
    application->SetController(new EditJobControllerC);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    enter(L"Description", L"Road");
    // The system and the name change while the page shows older ones. Storing may write the typed
    // description but must not bring back UTM 32 or Field.
    useProjection(33);
    write([&] { job.GetJobObject()->SetName(L"Bridge"); });
    driver.F(1);
    EXPECT_EQ(job.GetJobObject()->GetName(), L"Bridge");
    EXPECT_EQ(job.GetJobObject()->GetComment(), L"Road\n");
    EXPECT_EQ(AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetName(), L"UTM 33");
    // The system in force and the one recorded in the job are checked apart, as either could be
    // left behind.
    EXPECT_EQ(FirstRecordByName<ODM::DbTransformationSetC>(&job)->GetName(), L"UTM 33");
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, WithoutAveragesTheLastMeasurementCountsAndTheUserIsTold)
{
    write([&] {
        // Two measurements 1 cm apart, averaged below. Switching averages off leaves the one
        // measured last in place of the mean, which is what the user is told.
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10.01, 0));
    });
    AverageHelperC::UpdateAverageOf(L"A", &job);
    ODM::DbDatabaseInfoC info;
    info.SetJobName(L"Field");
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    auto* application = new GUI::SingleControllerAppC;
    application->SetController(new EditJobControllerC);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    constexpr int TO_AVERAGING = 3;
    for (int page = 0; page < TO_AVERAGING; ++page)
        driver.F(6);
    // Opens the choice, in which the letters then pick the entry.
    driver.Enter();
    type(L"Off");
    // The next page opens on the tab of this one.
    driver.F(6);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message,
              L"Points measured several times now lie where they were measured last.");
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, EachJobIsShownInItsOwnCoordinateSystem)
{
    constexpr double DEGREE = std::numbers::pi / 180;
    // Makes the named job the one in use, which later useProjection() calls then change.
    const auto take = [](const char* name) {
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName(name);
        ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    };
    createJob("Other");
    take("Field");
    useProjection(33);
    write([&] {
        // Longitude 15° is the middle of zone 33, so the easting is exactly 500000. In zone 32,
        // the system of the job in use, it would be another number.
        addPoint(L"A", PointT::CLASS_MEASURED, PointT({2, 0, 1}, {50 * DEGREE, 15 * DEGREE, 300}));
    });
    take("Other");
    useProjection(32);

    const auto inForce = [&] { return AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetName(); };
    // Both pages are given the job Field, while Other is in use, and must work in the system of
    // the job they show.
    const std::function<GUI::ControllerC*()> pages[] = {
        [this] { return new DataManagementControllerC(&job); },
        [this] { return new DataLogControllerC(&job); },
    };
    for (const auto& page : pages) {
        auto* application = new GUI::SingleControllerAppC;
        application->SetController(page());
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        driver.F(3);
        EXPECT_EQ(value(L"Easting"), "500000.000");
        EXPECT_TRUE(GUI::LockCoordSysCmdExecuteC::IsLocked()) << "the user would choose it for the other job";
        // The network may send one all the same.
        useProjection(31);
        OBS::Settle();
        EXPECT_EQ(value(L"Easting"), "500000.000");
        // What is opened above works on the job in use.
        for (const auto& above : {+[]() -> GUI::ControllerC* { return new DataManagementControllerC; },
                                  +[]() -> GUI::ControllerC* { return new DataLogControllerC; }}) {
            // Pages opened without a job belong to the one in use, which has got UTM 31 meanwhile.
            // While such a page is on top that system is in force, and closing it must bring UTM
            // 33 back.
            auto* other = new GUI::SingleControllerAppC;
            other->SetController(above());
            GUI::AppMgntC::SetActiveApp(other);
            OBS::Settle();
            EXPECT_EQ(inForce(), L"UTM 31");
            driver.Esc();
            OBS::Settle();
            EXPECT_EQ(inForce(), L"UTM 33");
        }
        // Asked while the pages are still open: the list of jobs may not start on top of them.
        EXPECT_FALSE(CommandFactoryContainerC::Instance()->GetFactory(CMD_JOBS)->SilentQueryCanExecute());
        // The first closes the opened entry, the second the list.
        driver.Esc();
        driver.Esc();
        OBS::Settle();
        // What comes back is the system that the job in use has now, not UTM 32, which it had when
        // the page was opened in the first round.
        EXPECT_EQ(inForce(), L"UTM 31");
        EXPECT_FALSE(GUI::LockCoordSysCmdExecuteC::IsLocked());
        PointT shown;
        // Longitude 3° is the middle of zone 31. An easting of 500000 shows that the converter
        // itself has changed back, and not just the name in force.
        CVT::ActiveCoordSysC().Convert2LocalGridPosition(PointT({2, 0, 1}, {0, 3 * DEGREE, 0}), shown);
        EXPECT_NEAR(shown.GetOrd2(), 500000, 0.001);
    }
    // Takes the system out of Field, so that the page must neither keep the one before nor borrow
    // that of the job in use.
    write([this] { FirstRecordByName<ODM::DbTransformationSetC>(&job).DeleteObject(); });
    open(new DataManagementControllerC(&job));
    EXPECT_EQ(inForce(), L"WGS84") << "a job without a system has the default one";
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, TheJobsPageShowsTheSystemThatTheJobHasGotMeanwhile)
{
    // The page of a new job begins with that of the job selected.
    for (const int key : {3, 2}) {
        useProjection(32);
        openSystemOfJob(key);
        const auto shown = [this] { return driver.Screen().lines.at(0).value; };
        EXPECT_EQ(shown(), L"UTM 32") << key;
        // Changes the job while its page is open; the name on the page has to follow without a key
        // being pressed.
        useProjection(33);
        OBS::Settle();
        EXPECT_EQ(shown(), L"UTM 33") << key;
        // One for the page of the job and one for the list, so that the next round starts afresh.
        driver.Esc();
        driver.Esc();
        OBS::Settle();
    }
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, ASystemMadeInTheListOfTheJobsPageIsChosen)
{
    for (const int key : {3, 2}) {
        useProjection(32);
        openSystemOfJob(key);
        // Opens the list of systems, where F2 begins a new one.
        driver.Enter();
        driver.F(2);
        // The key in the name keeps the systems of the two rounds apart.
        const StringC name = StringC().Format(L"New %d", key);
        type(name);
        // The first F1 stores the system, the second takes it from the list back to the page of
        // the job.
        driver.F(1);
        driver.F(1);
        EXPECT_EQ(driver.Screen().lines.at(0).value, name);
        driver.Esc();
        driver.Esc();
        OBS::Settle();
    }
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, WhoGivesAJobTheNeighbouringZoneReadsIt)
{
    // 0.2618 rad is a longitude of 15°. The middle of zone 32 is at 9°, hence the 6.0° in the
    // message; zone 33 has its middle at 15° and gives no message.
    write([this] { addPoint(L"GNSS", PointT::CLASS_MEASURED, PointT({2, 0, 1}, {0.8, 0.2618, 300})); });
    // Both calls are needed so that both systems can be chosen from the list; the job starts with
    // UTM 33.
    useProjection(32);
    useProjection(33);
    for (const auto& [zone, told] : {std::pair(L"UTM 32", L"Field now uses UTM 32. Its middle is 6.0° away."),
                                     std::pair(L"UTM 33", L"")}) {
        // Removes the message of the round before, which would otherwise be read again where none
        // is expected.
        GUI::DesktopC::Instance()->MessageShow(StringC(), 1);
        openSystemOfJob(3);
        driver.Enter();
        driver.Type(zone);
        driver.F(1);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, told) << "chosen in the properties of the job";
        driver.Esc();
        OBS::Settle();
    }
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, WhoLeavesANewJobInTheListHearsWhereMeasurementsGo)
{
    // Ends on the tab with the system; two more steps lead to the one with the name.
    openSystemOfJob(2);
    for (int tab = 2; tab < 4; ++tab)
        driver.F(6);
    enter(L"Name", L"New");
    driver.F(1);
    // Leaves the list without choosing the job just made, so Field stays in use, and the user is
    // told so.
    driver.Esc();
    EXPECT_EQ(driver.Screen().message, L"Measurements still go into Field.");
    AppSystemInfoC::Cleanup();
}

TEST_F(DataPageTest, AJobIsMadeBesideOneWhoseSystemCannotBeRead)
{
    using SystemC = ODM::DbTransformationSetC;
    write([this] {
        // Two records with names that can be found again in the file: the system is Lost and its
        // projection is Gone.
        SystemC::CreateTransformationSet(&job, SystemC(SystemC::TSK_Classic3D, L"Lost", 0, {}, 0, {}));
        FirstRecordByName<SystemC>(&job)->SetProjection(ODM::DbProjectionC::CreateProjection(
            &job, ODM::DbProjectionC(L"Gone", 0, 0, CVT::UtmPrjParamC())));
    });
    // The instrument knows it from an earlier day.
    AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    // First a part of it is lost, of which more is told, then all.
    for (const auto& [word, messages] : {std::pair("Gone", 3U), std::pair("Lost", 2U)}) {
        SCOPED_TRACE(word);
        // Job and system information are closed before the file is changed, so that it is read
        // anew and not served from memory.
        job.Close();
        AppSystemInfoC::Cleanup();
        constexpr std::size_t PAGE = 4096;
        std::fstream file(folder.path() + "/Card/JDF/Field.xcf",
                          std::ios::binary | std::ios::in | std::ios::out);
        // Read through the buffer, which leaves the stream without an end-of-file mark. The seek
        // that follows is also what allows a change from reading to writing.
        const std::string bytes{std::istreambuf_iterator<char>(file), {}};
        // Rounds down to the start of the page that holds the word: found at 9000, it gives 9000 /
        // 4096 = 2 and so 8192.
        file.seekp(std::streamoff(bytes.find(word) / PAGE * PAGE));
        // Overwrites the whole page with zeros, and with it the record. Flushed at once, because
        // the stream stays open while the job is read below.
        file << std::string(PAGE, '\0') << std::flush;

        // When the job in use is opened, and when the new one should get its system.
        EXPECT_EQ(told(messages, [this] { openSystemOfJob(2); }).size(), messages);
        EXPECT_EQ(driver.Screen().title, L"New job");
        driver.Esc();
        // Opening the job itself gives one message and leads back to the list instead of to a
        // page.
        EXPECT_EQ(told(1, [this] { driver.F(3); }).size(), 1U);
        EXPECT_EQ(driver.Screen().title, L"Jobs (card)") << "nothing can be changed in it";
        driver.Esc();
        OBS::Settle();
    }
}

TEST_F(DataPageTest, OpenPagesFollowUnitsAndFormats)
{
    write([&] {
        for (const wchar_t* id : {L"A", L"B"})
            addPoint(id, PointT::CLASS_CONTROL, grid(0, *id == L'A' ? 0 : 30.48))->SetTimeStamp(60000);
        addLine(L"L");
    });
    // Looks for the value in the lines of the page, whatever the label beside it.
    const auto shows = [this](const StringC& value) {
        const auto lines = driver.Screen().lines;
        return std::ranges::find(lines, value, &GUI::ScreenT::LineT::value) != lines.end();
    };
    auto& units = *GUI::ConfigC::Instance();
    openData();
    driver.F(3);
    EXPECT_TRUE(shows(L"25.02.2023"));
    // Changed while the page is open, without any key, so the page has to write its lines anew by
    // itself.
    units.SetFormatDate(GUI::ConfigC::FD_YearMonthDay);
    EXPECT_TRUE(shows(L"2023/02/25"));
    units.SetFormatDate(GUI::ConfigC::FD_DayMonthYear);
    driver.Esc();

    // Goes on to the lines, opens L and turns to the tab where its points are chosen.
    driver.F(6);
    driver.F(3);
    driver.F(6);
    for (const wchar_t* id : {L"A", L"B"}) {
        driver.F(2);
        driver.Type(id);
        driver.F(1);
    }
    // Two tabs further the length of the line is shown, first in metres and then in feet.
    driver.F(6);
    driver.F(6);
    EXPECT_TRUE(shows(L"30.480 m"));
    units.SetUnitDistance(GUI::ConfigC::UD_IntFoot);
    EXPECT_TRUE(shows(L"100.000 ft"));
    units.SetUnitDistance(GUI::ConfigC::UD_Metre);
}

TEST_F(DataPageTest, PointWithoutGridCoordinatesCanBeRenamed)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    const CrsT wgs84(CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL);
    // The job has no projection, so the page has to show latitude and longitude, and renaming must
    // store the position just as it was.
    write([&] { addPoint(L"A", PointT::CLASS_MEASURED, PointT(wgs84, {0.8, 0.2, 300})); });
    openData();
    driver.F(3);
    EXPECT_TRUE(isShown(L"WGS84 latitude"));
    enter(L"Point id", L"B");
    driver.F(1);
    EXPECT_EQ(rows(), "[B]");
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd1(), 0.8);
}

TEST_F(DataPageTest, MeasurementJoinsTheAverageOfItsNewId)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(10.01, 0));
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits);
        // The measurements are 0.01 m apart, well within this limit, so averaging is what the
        // question offers. After YES the list has a single row for the mean.
        job.GetJobObject()->SetAvgLimitPos(1);
    });
    renameInList(L"A", L"B");
    unsigned long question = 0;
    answer(YES, &question);
    driver.F(1);
    EXPECT_EQ(question, MSG_AVERAGE_WITH_POINT);
    EXPECT_EQ(rows(), "[B]");
    EXPECT_EQ(point(L"B")->GetCoordinateClass(), PointT::CLASS_AVERAGED);
}

TEST_F(DataPageTest, WhoGivesAPointAnIdInUseReadsWhetherItWouldBeHidden)
{
    write([&] {
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits);
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"SAME", PointT::CLASS_MEASURED, grid(10.01, 0));
        addPoint(L"OTHER", PointT::CLASS_MEASURED, grid(30, 0));
    });
    // SAME is 0.01 m away and fits into an average. OTHER is 20 m away and does not, so the text
    // warns that one of the two would be hidden.
    for (const auto& [id, asked] :
         {std::pair(L"SAME", L"SAME exists already. Average the points?"),
          {L"OTHER", L"OTHER exists already. Of two points with one id only one is shown, and all lines run "
                     L"to it. Use the id all the same?"}}) {
        renameInList(L"A", id);
        StringC text;
        // Runs while the box is open, so its text can be read before NO closes it. A keeps its id
        // and serves for the second round.
        driver.AtModal([&] {
            text = driver.Screen().box->text;
            driver.F(NO);
        });
        driver.F(1);
        EXPECT_EQ(text, asked);
    }
}

TEST_F(DataPageTest, ATypedPointSaysWhatItHidesElsewhere)
{
    write([&] {
        for (const wchar_t* const id : {L"K1", L"K2"})
            addPoint(id, PointT::CLASS_MEASURED, grid(200, 100));
    });
    openData();
    // The typed northing is 200 as in the measurement, so the eastings alone make the distance:
    // 0.1 m for K1, which is harmless, and 40 m for K2.
    for (const auto& [id, east, told] :
         {std::tuple(L"K1", L"100.1", L"K1 is now a control point and a measurement."),
          {L"K2", L"140", L"The control point K2 hides the measured one, 40 m away."}}) {
        driver.F(2);
        typePoint(id, east);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, told);
    }
    // Opening the points later repeats the warning for K2, whereas K1 stays without one.
    for (const auto& [id, told] :
         {std::pair(L"K1", L""), {L"K2", L"K2 was also measured, 40 m away: see LOG."}}) {
        driver.Type(id);
        driver.F(3);
        EXPECT_EQ(driver.Screen().pageMessage, told);
        driver.Esc();
    }
}

TEST_F(DataPageTest, AMeanThatGetsAnotherIdTakesItsMeasurementsAlongAndNothingElse)
{
    write([&] {
        job.GetJobObject()->SetAvgLimitPos(1);
        for (const wchar_t* id : {L"A", L"B"})
            for (const double north : {10.0, 10.01})
                addPoint(id, PointT::CLASS_MEASURED, grid(north, 0));
        // A control point under the same id, which must stay behind when the mean of A moves.
        addPoint(L"A", PointT::CLASS_CONTROL, grid(10, 0));
    });
    AverageHelperC::UpdateAverageOf(L"A", &job);
    AverageHelperC::UpdateAverageOf(L"B", &job);
    const auto count = [&](const wchar_t* id) { return PointsOfIdC(id, &job).GetAll().size(); };
    // Mask that finds the mean alone; without it the search for A could return the control point.
    constexpr unsigned long MEANS = 1UL << 4;
    // First to a new id, then to one that has a mean.
    for (const auto& [from, to, all] : {std::tuple(L"A", L"C", 3U), {L"C", L"B", 5U}}) {
        // The page is opened directly on the mean, since the list would show the control point for
        // A. C ends with the mean and two measurements, 3 in all; B then has four measurements and
        // one mean, 5 and not 6.
        auto* const mean = new DMPointEditModelC;
        mean->SetDatabase(&job);
        mean->SetTechnicalPointRef(DBCommonFunctionsC::CheckIfTechPointExistsRef(from, MEANS, &job, false));
        (new DMPointEditControllerC(mean))->Run();
        OBS::Settle();
        enter(L"Point id", to);
        // The question comes for the id that is in use; C is new and needs no answer.
        if (to == StringC(L"B"))
            answer(YES);
        driver.F(1);
        EXPECT_EQ(count(to), all);
    }
    EXPECT_EQ(count(L"A"), 1U) << "the control point";
    EXPECT_EQ(count(L"C"), 0U);
}

TEST_F(DataPageTest, PointGetsTheIdOfAnotherOnlyWhenTheUserAgrees)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        // Navigated points are not averaged, so the question is about sharing the id. After NO, B
        // must still be there.
        addPoint(L"B", PointT::CLASS_NAVIGATED, grid(20, 0));
    });
    renameInList(L"B", L"A");
    unsigned long question = 0;
    answer(NO, &question);
    driver.F(1);
    EXPECT_EQ(question, MSG_RENAME_TO_EXISTING);
    EXPECT_TRUE(point(L"B").IsInDB());
}

TEST_F(DataPageTest, NobodyIsAskedToAverageInAJobWithoutAverages)
{
    write([&] {
        // Both points are measured, yet with averages off the question is about the id in use and
        // not about a mean.
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None);
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(20, 0));
    });
    renameInList(L"B", L"A");
    unsigned long question = 0;
    answer(NO, &question);
    driver.F(1);
    EXPECT_EQ(question, MSG_RENAME_TO_EXISTING);
}

TEST_F(DataPageTest, SlipInAnIdIsCorrectedWithoutTakingTheOtherPointAlong)
{
    struct CaseC {
        const wchar_t* id;
        const wchar_t* newId;
        PointT::CoordinateClassEnumT coordinateClass;
        // The answer to whether the other points of the old id come along. Only C says YES, and
        // nothing is left under its old id.
        int answered;
        bool staysOther;
        ODM::DbJobC::AveragingModeEnumT mode = ODM::DbJobC::AM_None;
    };
    for (const auto& [id, newId, coordinateClass, answered, staysOther, mode] :
         {CaseC{L"A", L"A1", PointT::CLASS_MEASURED, NO, true},
          {L"B", L"B1", PointT::CLASS_NAVIGATED, NO, true},
          {L"C", L"C1", PointT::CLASS_MEASURED, YES, false},
          {L"D", L"D1", PointT::CLASS_CONTROL, NO, true},
          {L"E", L"E1", PointT::CLASS_NAVIGATED, NO, true, ODM::DbJobC::AM_Limits}}) {
        // For a typed point the earlier one is measured, since two control points may not share an
        // id.
        const bool isTyped = coordinateClass == PointT::CLASS_CONTROL;
        write([&] {
            job.GetJobObject()->SetAveragingMode(mode);
            // The earlier point lies at 10, the later one at 50. The later one is opened and
            // renamed, so 50 is expected under the new id and 10 under the old one.
            addPoint(id, isTyped ? PointT::CLASS_MEASURED : coordinateClass, grid(10, 0))->SetTimeStamp(10);
            addPoint(id, coordinateClass, grid(50, 0))->SetTimeStamp(20);
        });
        renameInList(id, newId);
        answer(answered);
        driver.F(1);
        EXPECT_FALSE(driver.Screen().box) << "Limits count in averages only.";
        EXPECT_EQ(point(newId)->GetPosition().GetOrd1(), 50);
        ASSERT_EQ(!point(id).IsNull(), staysOther);
        if (staysOther)
            EXPECT_EQ(point(id)->GetPosition().GetOrd1(), 10);
        driver.Esc();
    }

    write([&] {
        auto firstTry = grid(10, 0);
        // A poor first position followed by a measurement. This pair raises no question, and after
        // the rename nothing is left under F.
        firstTry.SetQuality({20, 20});
        addPoint(L"F", PointT::CLASS_NAVIGATED, firstTry);
        addPoint(L"F", PointT::CLASS_MEASURED, grid(50, 0));
    });
    renameInList(L"F", L"F1");
    driver.F(1);
    EXPECT_TRUE(!driver.Screen().box && point(L"F").IsNull()) << "there was no other point";
}

TEST_F(DataPageTest, SurveyProposesTheNextIdWhenAPointGetsTheOneItShows)
{
    PointIdModelC next;
    // Writes its proposals into next, which is read again after each rename without the generator
    // being called.
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &next, &job);
    ids.GenerateFirstPointId();
    ASSERT_EQ(next.GetPointId(), L"Point0001");
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(20, 0));
    });
    // Point0001 is the id proposed at that moment, so taking it moves the proposal on to
    // Point0002. Gate is not, and leaves the proposal as it is.
    for (const auto& [from, to, proposed] :
         {std::tuple(L"A", L"Point0001", L"Point0002"), {L"B", L"Gate", L"Point0002"}}) {
        renameInList(from, to);
        driver.F(1);
        driver.Esc();
        EXPECT_EQ(next.GetPointId(), proposed);
    }
}

TEST_F(DataPageTest, TheMeasurementsOfAMeanFollowTheJob)
{
    ODM::DbTechnicalPointRefC first;
    write([&] {
        // The first measurement lies at 10 and is the one deleted below.
        first = addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        for (const double north : {10.02, 10.04, 10.06})
            addPoint(L"A", PointT::CLASS_MEASURED, grid(north, 0))->SetTimeStamp(north);
        job.GetJobObject()->SetAvgLimitPos(1);
    });
    AverageHelperC::UpdateAverageOf(L"A", &job);
    openData();
    driver.F(3);
    driver.F(6);
    driver.F(6);
    const auto list = [this] { return *driver.Screen().list; };
    ASSERT_EQ(list().rows.size(), 4U);
    EXPECT_EQ(list().selected, 3) << "whoever has used a wrong id corrects it here";
    // Moves to the third of the four, at 10.04, in the middle, where a deletion above it shifts
    // its index.
    driver.Key(GUI::KEYCODE_UP);
    ASSERT_EQ(list().selected, 2);

    DBCommonFunctionsC::DeleteTechPoint(&job, first, false);
    // The list loses its first row. The mark has to go from 2 to 1 to stay on the same
    // measurement, which its northing of 10.04 proves.
    OBS::Settle();
    EXPECT_EQ(list().rows.size(), 3U);
    EXPECT_EQ(list().selected, 1) << "the same measurement";
    driver.F(3);
    EXPECT_EQ(value(L"Northing"), L"10.040");
}

TEST_F(DataPageTest, TwoMeasurementsAreComparedOrdinateByOrdinate)
{
    write([&] {
        auto& record = *job.GetJobObject();
        record.SetAveragingMode(ODM::DbJobC::AM_AbsoluteDifferences);
        record.SetAbsDiffLimitEasting(0.05F);
        record.SetAbsDiffLimitNorthing(0.05F);
        record.SetAbsDiffLimitHeight(0.05F);
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 20, 30))->SetTimeStamp(1);
        // Differs by -0.02 in northing, 0.07 in easting and 0.01 in height. The page shows them
        // without a sign, easting first, even though 0.07 exceeds the limit of 0.05.
        addPoint(L"A", PointT::CLASS_MEASURED, grid(9.98, 20.07, 30.01))->SetTimeStamp(2);
    });
    AverageHelperC::UpdateAverageOf(L"A", &job);
    openData();
    driver.F(3);
    driver.F(6);
    driver.F(6);
    driver.F(5, true);
    const auto lines = driver.Screen().lines;
    ASSERT_GE(lines.size(), 3U);
    EXPECT_EQ(lines[0].label + lines[0].value, L"Easting0.070");
    EXPECT_EQ(lines[1].label + lines[1].value, L"Northing0.020");
    EXPECT_EQ(lines[2].label + lines[2].value, L"Height0.010");

    // Those of a receiver without a projection have no grid.
    using CrsT = SDI::CoordinateReferenceSystemC;
    const CrsT wgs84(CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL);
    write([&] {
        // The second measurement is 0.01, -0.02 and 0.03 away from the first in X, Y and Z.
        for (const double apart : {0, 1})
            addPoint(L"B", PointT::CLASS_MEASURED,
                     {wgs84, {4e6 + 0.01 * apart, 1e6 - 0.02 * apart, 4.8e6 + 0.03 * apart}});
    });
    AverageHelperC::UpdateAverageOf(L"B", &job);
    openData();
    driver.Type(L"B");
    driver.F(3);
    driver.F(6);
    driver.F(6);
    driver.F(5, true);
    std::string differences;
    for (const auto& line : driver.Screen().lines)
        differences += line.value.ToNarrow() + " ";
    // The three leading blanks come from the lines for easting, northing and height, which are
    // empty without a grid; the differences in X, Y and Z follow.
    EXPECT_EQ(differences, "   0.010 0.020 0.030 ");
}

TEST_F(DataPageTest, AverageIsMadeOfTheMeasurementsThatTheUserChooses)
{
    write([&] {
        // Height and time stamp equal the northing, so the measurements stand in this order and
        // their mean is 10.02 in both.
        for (const double north : {10.0, 10.02, 10.04})
            addPoint(L"A", PointT::CLASS_MEASURED, grid(north, 0, north))->SetTimeStamp(north);
        job.GetJobObject()->SetAvgLimitPos(1);
        job.GetJobObject()->SetAvgLimitHgt(1);
    });
    AverageHelperC average;
    average.SetDatabase(&job);
    average.SetPointId(L"A");
    average.UpdateAverage();

    openData();
    const auto north = [this] { return point(L"A")->GetPosition().GetOrd1(); };
    // Two presses of F2 take the marked measurement out of the average; a third brings it back, as
    // used further down.
    const auto never = [this] {
        driver.F(2);
        driver.F(2);
    };
    driver.F(3);
    driver.F(6);
    driver.F(6);
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_IntFoot);
    // The list is open and learns of the new unit through this notice. The first measurement is
    // 0.02 m away from the mean, which is 0.066 ft.
    GetConfigSubject()->NotifySync(SET_UNITS_FORMATS);
    EXPECT_EQ(driver.Screen().list->rows[0].cells[2].text, L"0.066 ft");
    EXPECT_EQ(driver.Screen().list->rows[0].cells[3].text, L"-0.066 ft");
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Metre);
    // The mark stands on the last measurement, 10.04. Without it the mean would be 10.01, but ESC
    // discards the choice and 10.02 stays.
    never();
    driver.Esc();
    EXPECT_NEAR(north(), 10.02, 1e-6) << "left without storing";

    driver.F(3);
    driver.F(6);
    driver.F(6);
    never();
    driver.F(6);
    EXPECT_EQ(value(L"Northing"), L"10.010") << "what STORE would keep";
    // Back to the list of measurements, from where F1 stores the choice.
    driver.F(6);
    driver.F(6);
    driver.F(1);
    EXPECT_NEAR(north(), 10.01, 1e-6);

    // None at all is refused, and can be taken back.
    driver.F(3);
    driver.F(6);
    driver.F(6);
    driver.Key(GUI::KEYCODE_UP);
    never();
    driver.Key(GUI::KEYCODE_UP);
    never();
    // The last one is out already, so with these two no measurement would be left. F1 is refused
    // and the page stays open.
    answer(1);
    driver.F(1);
    // Brings the first and then the second back into use; the third stays out, hence 10.01 again.
    driver.F(2);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(2);
    driver.F(1);
    EXPECT_NEAR(north(), 10.01, 1e-6);

    // With the second measurement gone, the first one is left beside the one that is not used.
    driver.F(3);
    driver.F(6);
    driver.F(6);
    driver.Key(GUI::KEYCODE_UP);
    answer(YES);
    driver.F(4);
    // The mean is made anew right after the deletion. Just 10.0 counts, since 10.04 is still
    // marked as not used.
    EXPECT_NEAR(north(), 10, 1e-6);
    // Newer than A and so above it in the list, which must still come back with its mark on A.
    write([&] { addPoint(L"B", PointT::CLASS_CONTROL)->SetTimeStamp(20); });
    answer(YES);
    driver.F(4);
    driver.F(1);
    EXPECT_EQ(rows(), "B [A]");
    // One measurement is left, and with that there is no mean any more.
    EXPECT_EQ(point(L"A")->GetCoordinateClass(), PointT::CLASS_MEASURED);
}

TEST_F(TotalStationPageTest, DifferencesBetweenTheFacesAreShown)
{
    write([&] {
        auto* measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job);
        SDI::OptoMeasDataC data;
        data.SetFaceKind(SDI::OptoMeasDataC::FACE_BOTH);
        data.SetMeasurementStatus(SDI::OptoMeasDataC::HAS_SLOPE_DISTANCE);
        measurement->SetOptoMeasData(data);
        measurement->SetResultTechPoint(addPoint(L"A", PointT::CLASS_MEASURED));
        TwoFaceMeasResultsAccessorC faces;
        // The accessor writes into the measurement to which it is attached, so this comes before
        // the defaults and the difference.
        faces.AttachOptoMeasResult(measurement);
        faces.InitDefaults();
        faces.SetDeltaSlopeDist(-0.003);
    });
    openData();
    driver.F(3);
    driver.F(6);
    // Moves the mark down to bring the lower lines of the page onto the screen.
    for (int i = 0; i < 8; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    const auto lines = driver.Screen().lines;
    // The difference must appear with its sign, and in one line only.
    EXPECT_EQ(std::ranges::count(lines, L"-0.003", &GUI::ScreenT::LineT::value), 1);
}

TEST_F(TotalStationPageTest, WhoCorrectsTheStationOrItsBacksightIsToldToSetUpAgain)
{
    write([&] {
        // S is the station and B the backsight of the setup. X is in the job without a part in it.
        auto* setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        setup->SetStationTechPoint(addPoint(L"S", PointT::CLASS_CONTROL, grid(100, 100, 5)));
        setup->SetBackSideTechPoint(addPoint(L"B", PointT::CLASS_CONTROL, grid(200, 100, 5)));
        addPoint(L"X", PointT::CLASS_CONTROL, grid(300, 100, 5));
    });
    openData();
    driver.Type(L"S");
    driver.F(3);
    // Storing without an entry must not raise the notice, even for the station itself.
    driver.F(1);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "nothing was changed";
    for (const wchar_t* id : {L"X", L"S", L"B"}) {
        driver.Type(id);
        driver.F(3);
        enter(L"Easting", L"150");
        driver.F(1);
        // The notice is expected for S and B, and not for X, whose new easting does not touch the
        // setup.
        EXPECT_EQ(driver.Screen().message.Find(L"Set up the total station again") >= 0, *id != L'X') << id;
    }
}

TEST_F(TotalStationPageTest, WhoTypesCoordinatesOfTheMeasuredStationIsToldToSetUpAgain)
{
    write([&] {
        // The station is a measured point. Typing coordinates for S makes a control point beside
        // it, which gives the station another position; X is new and gives no notice.
        ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job)->SetStationTechPoint(
            addPoint(L"S", PointT::CLASS_MEASURED, grid(100, 100, 5)));
    });
    openData();
    for (const wchar_t* id : {L"X", L"S"}) {
        driver.F(2);
        enter(L"Point id", id);
        enter(L"Easting", L"150");
        enter(L"Northing", L"100");
        driver.F(1);
        EXPECT_EQ(driver.Screen().message.Find(L"Set up the total station again") >= 0, *id == L'S') << id;
    }
}

TEST_F(TotalStationPageTest, SetupsCanBeCorrectedWhenTheirBacksightTurnsOutToBeAKnownPoint)
{
    write([&] {
        // The backsight is linked to the run that made it, and the run to its setup. This chain
        // and the status of an unknown backsight are what lead from the renamed point to the
        // setup.
        auto* const run = ODM::DbApplicationC::CreateApplication(&job, L"", 0, 0);
        run->SetInstrumentSetup(ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job));
        const auto backsight = addPoint(L"B", PointT::CLASS_MEASURED);
        backsight->SetCreatorApplication(run);
        backsight->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0);
        addPoint(L"X", PointT::CLASS_CONTROL);
    });
    renameInList(L"B", L"X");
    unsigned long question = 0;
    // Two boxes follow each other: YES lets B use the id of X, and the second, whose number is
    // checked, is declined.
    answer(YES);
    answer(NO, &question);
    driver.F(1);
    EXPECT_EQ(question, 1100U);
}

TEST_F(TotalStationPageTest, CorrectedReflectorHeightLowersThePoint)
{
    ODM::DbOptoMeasurementRefC measurement;
    write([&] {
        measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job);
        SDI::OptoMeasDataC data;
        data.SetReflectorHeight(1.5F);
        data.SetHeightDiff(2);
        data.SetFaceKind(SDI::OptoMeasDataC::FACE_2);
        data.SetMeasurementStatus(SDI::OptoMeasDataC::HAS_HEIGHT_DIFF);
        measurement->SetOptoMeasData(data);
        SDI::PositionC position = grid(1, 2, 3);
        // Quality in place and height: the root of 0.09 + 0.16 gives the 0.500 m shown below.
        position.SetQuality({0.3, 0.4});
        measurement->SetResultTechPoint(addPoint(L"A", PointT::CLASS_MEASURED, position));
    });
    openData();
    driver.F(3);
    driver.F(6);
    // 0.1 m more reflector lowers the point by as much: the height difference goes from 2 to 1.9
    // and the height from 3 to 2.9. The vertical distance stays 1.9 + 1.6 = 3.5, as that is what
    // was measured.
    enter(L"Reflector height", L"1.6");
    EXPECT_EQ(value(L"Azimuth"), "200.000") << "in the second face the telescope looks back";
    for (int i = 0; i < 8; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(value(L"Height difference"), "1.900");
    EXPECT_EQ(value(L"Vertical distance"), "3.500");
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    EXPECT_EQ(value(L"Height"), "2.900");
    driver.F(5);
    driver.F(5);
    EXPECT_EQ(value(L"Quality 3D"), "0.500 m");
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    enter(L"Note 1", L"at the fence");
    // The height with which the survey goes on measuring. It is not changed by the correction, and
    // the message says so.
    CPI::SystemArchiveC record(0, SYS_REFLECTOR_HEIGHT);
    record << 1.5;
    EXPECT_TRUE(record.Store());
    driver.F(1);
    EXPECT_EQ(driver.Screen().message,
              L"A: reflector height 1.600 m in place of 1.500 m. The survey still has 1.500 m.");
    // The point and its measurement must both be changed, by the same 0.1 m.
    EXPECT_NEAR(point(L"A")->GetPosition().GetOrd3(), 2.9, 1e-6);
    EXPECT_NEAR(measurement->GetOptoMeasData().GetHeightDiff(), 1.9, 1e-6);
    StringC note;
    ODM::DbTechnicalPointGenResultAccessorC::AnnotationKindT kind{};
    ODM::DbTechnicalPointGenResultAccessorC annotations;
    const auto stored = point(L"A");
    annotations.AttachTechPointGenResult(stored);
    annotations.GetPointAnnotation(0, note, kind);
    EXPECT_EQ(note, L"at the fence");

    // Of a mean it is corrected in the list of measurements, which marks what lies outside the limits.
    write([&] { addPoint(L"A", PointT::CLASS_MEASURED, grid(1, 2, 9)); });
    // The second measurement is 6 m higher, so the list has a row outside the limits beside the
    // one to be corrected.
    AverageHelperC::UpdateAverageOf(L"A", &job);
    driver.F(3);
    driver.F(6);
    driver.F(6);
    // Marks the earlier measurement, the one with the reflector height.
    driver.Key(GUI::KEYCODE_UP);
    driver.F(3);
    driver.F(6);
    enter(L"Reflector height", L"1.5");
    driver.F(1);
    EXPECT_EQ(driver.Screen().list->rows.size(), 2U);
    // Going back from 1.6 to 1.5 raises the height difference by 0.1 m to the 2 at the start. The
    // page returns to the list, which still has both rows.
    EXPECT_NEAR(measurement->GetOptoMeasData().GetHeightDiff(), 2, 1e-6);
}

TEST_F(DataPageTest, WhoTypesAnotherAntennaHeightReadsThatNothingChanges)
{
    // Measuring data of a receiver give the point a page with its antenna height. The page takes
    // the typed 1.8, and F1 answers with the message instead of storing.
    write([&] { addPoint(L"A", PointT::CLASS_MEASURED)->SetGPSMeasData({}); });
    openData();
    driver.F(3);
    driver.F(6);
    EXPECT_EQ(driver.Screen().message, L"");
    driver.Type(L"1.8\r");
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"This page only shows what was measured.");
}

TEST_F(TotalStationPageTest, PointIsNotStoredWithoutReflectorHeight)
{
    write([&] {
        auto* measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job);
        measurement->SetResultTechPoint(addPoint(L"A", PointT::CLASS_MEASURED, grid(1, 2, 3)));
    });
    openData();
    driver.F(3);
    driver.F(6);
    // Five backspaces empty the reflector height, 0.000 on the page, and ENTER leaves it without a
    // value.
    for (int i = 0; i < 5; ++i)
        driver.Key(GUI::KEYCODE_BACKSPACE);
    driver.Enter();
    driver.F(6);
    driver.F(6);
    // An entry on another tab shows that storing is refused from there too.
    enter(L"Note 1", L"at the fence");
    answer(1);
    driver.F(1);
    // Nothing is stored. The page has gone back to the tab with the empty line, where the next
    // entry is made.
    EXPECT_EQ(point(L"A")->GetPosition().GetOrd3(), 3);
    enter(L"Reflector height", L"1");
    driver.F(1);
    // A reflector height of 1 in place of 0 lowers the point from 3 to 2.
    EXPECT_NEAR(point(L"A")->GetPosition().GetOrd3(), 2, 1e-6);
}

TEST_F(DataPageTest, AHeightWhoseIdIsCorrectedLeavesTheMeasuredPointItsPlace)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(200, 100, 30));
        // A control point that is nothing but a height. Renamed to A it takes the place of the
        // measured A, 200 and 100, and keeps its 312.
        addPoint(L"B", PointT::CLASS_CONTROL, PointT({4, 1, 2}, {0, 0, 312}));
        addPoint(L"C", PointT::CLASS_CONTROL, PointT({4, 1, 2}, {0, 0, 312}));
        addPoint(L"W", PointT::CLASS_MEASURED, PointT({2, 0, 1}, {0.8, 0.2, 300}));
    });
    renameInList(L"B", L"A");
    answer(YES);
    driver.F(1);
    const auto position = DBCommonFunctionsC::GetMain(L"A", &job)->GetPosition();
    EXPECT_TRUE(position.GetCoords() == SDI::CoordinatePointC(200, 100, 312));

    // Tried in both directions: the height may not join W, which is known by latitude and
    // longitude alone, nor W the height.
    for (const auto& [from, to] : {std::pair(L"C", L"W"), {L"W", L"C"}}) {
        renameInList(from, to);
        // Starts with the number that must not come, so the 0 expected below can only have been
        // set by the box that appeared.
        unsigned long question = MSG_RENAME_TO_EXISTING;
        answer(1, &question);
        driver.F(1);
        EXPECT_EQ(question, 0) << "refused, as the place has no grid";
    }
}

TEST_F(DataPageTest, ControlPointsCannotShareAnIdAndReferenceStationsKeepTheirs)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL);
        addPoint(L"B", PointT::CLASS_CONTROL);
        addPoint(L"C", PointT::CLASS_REFERENCE);
    });
    for (const auto& [id, message] :
         {std::pair(L"A", MSG_POINT_CLASS_EXISTS), {L"C", MSG_POINT_NOT_RENAMED}}) {
        // Both try to become B: A fails because a control point has that id already, C because a
        // reference station is not renamed at all.
        renameInList(id, L"B");
        unsigned long refused = 0;
        answer(1, &refused);
        driver.F(1);
        EXPECT_EQ(refused, message);
        // After the refusal the point still has to be stored under its old id.
        EXPECT_TRUE(point(id).IsInDB());
    }
}

TEST_F(DataPageTest, WhatWasMeasuredUnderAWrongIdOfAListLeavesTheListAsItIs)
{
    for (const wchar_t* const right : {L"B", L"New"}) {
        write([&] {
            // The list of estimated points is filled up where one is missing. The measurement
            // under A is added in each round, as the one before has moved on to another id.
            for (const wchar_t* const id : {L"A", L"B"})
                if (!point(id).IsInDB())
                    addPoint(id, PointT::CLASS_ESTIMATED);
            addPoint(L"A", PointT::CLASS_MEASURED);
        });
        renameInList(L"A", right);
        answer(4);
        driver.F(1);
        // The measurement alone moves. A is left with its estimated point, whether the right id
        // was in the list or is new.
        EXPECT_EQ(DBCommonFunctionsC::GetMain(right, &job)->GetCoordinateClass(), PointT::CLASS_MEASURED);
        EXPECT_EQ(DBCommonFunctionsC::GetMain(L"A", &job)->GetCoordinateClass(), PointT::CLASS_ESTIMATED);
        driver.Esc();
    }
}

TEST_F(DataPageTest, EnterAndATapOnTheMarkedPointOpenIt)
{
    write([&] { addPoint(L"A", PointT::CLASS_CONTROL); });
    openData();
    const GUI::RectT row = driver.Screen().list->rows[0].rect;
    // ENTER and a tap just inside the corner of the row, whose place was read while the list was
    // shown.
    const std::function<void()> ways[] = {[&] { driver.Enter(); }, [&] { driver.Tap(row.x + 5, row.y + 5); }};
    for (const auto& open : ways) {
        open();
        EXPECT_EQ(driver.Screen().title, L"Edit point A");
        driver.Esc();
    }
}

TEST_F(DataPageTest, AfterADeletionLettersFindTheNextPoint)
{
    write([&] {
        for (const wchar_t* id : {L"A", L"B", L"C", L"D"})
            addPoint(id, PointT::CLASS_CONTROL);
    });
    openData();
    for (const wchar_t* id : {L"C", L"A"}) {
        // After the first deletion the letters must start afresh; added to the C from before, they
        // would not find A.
        driver.Type(id);
        answer(YES);
        driver.F(4);
    }
    // The points beside the deleted ones are still there, so the mark was on the right row each
    // time.
    EXPECT_TRUE(point(L"B").IsInDB());
    EXPECT_TRUE(point(L"D").IsInDB());
    EXPECT_TRUE(point(L"A").IsNull());
}

TEST_F(DataPageTest, WhoDeletesAListRowByRowKeepsWhatWasMeasured)
{
    write([&] {
        for (const auto& [id, time] : {std::pair(L"A", 10), {L"B", 20}, {L"C", 30}})
            addPoint(id, PointT::CLASS_CONTROL, grid(time, time))->SetTimeStamp(time);
        // Measured later than the control points and at the same place as the control point B.
        addPoint(L"B", PointT::CLASS_MEASURED, grid(20, 20))->SetTimeStamp(40);
    });
    openData();
    driver.Type(L"A");
    // Deletes A, the control point B and C. After the second, the mark has to pass on to C: if it
    // stayed on B, the third YES would delete the measurement.
    for (const wchar_t* const told : {L"", L"B keeps its other coordinates.", L""}) {
        answer(YES);
        driver.F(4);
        EXPECT_EQ(driver.Screen().message, told);
    }
    EXPECT_EQ(rows(), "[B]");
}

TEST_F(DataPageTest, WhoDeletesFromTheMiddleOfAListDoesNotComeToNewerPoints)
{
    // Newer than the points of the list, it stays through both rounds.
    write([&] { addPoint(L"New", PointT::CLASS_CONTROL, grid(40, 40))->SetTimeStamp(40); });
    for (const auto order : {FilterChoicesC::PSO_TimeFalling, FilterChoicesC::PSO_TimeRising}) {
        write([&] {
            // Stored in the job before the page opens. The second round adds A, B and C again,
            // since the first has deleted them.
            DMPointFilterAccessorC(FilterAccessorC::CreateFilterSettings(&job)).SetSortOrder(order);
            for (const auto& [id, time] : {std::pair(L"A", 10), {L"B", 20}, {L"C", 30}})
                addPoint(id, PointT::CLASS_CONTROL, grid(time, time))->SetTimeStamp(time);
        });
        openData();
        driver.Type(L"C");
        // From C the mark has to go on to B and A in both orders. In rising order New stands right
        // beside C and would be the next to go.
        for (int count = 0; count < 3; ++count) {
            answer(YES);
            driver.F(4);
        }
        EXPECT_EQ(rows(), "[New]");
    }
}

TEST_F(DataPageTest, DeletingTheCentreEndsTheFilterByRadius)
{
    ODM::DbTechnicalPointRefC centre;
    write([&] {
        centre = addPoint(L"A", PointT::CLASS_CONTROL);
        addPoint(L"FAR", PointT::CLASS_CONTROL, grid(9000, 9000));
    });
    filterPoints([&](DMPointFilterAccessorC& stored) {
        stored.SetPointFilter(FilterChoicesC::PF_Radius);
        // The filter refers to the point itself, which is about to be deleted. FAR is 9000 m off
        // and hidden until then.
        stored.SetPointIdRadius(centre);
        stored.SetRadius(10);
    });
    openData();
    EXPECT_EQ(rows(), "[A]");
    answer(YES);
    driver.F(4);
    // Without its centre the filter no longer applies; otherwise FAR would stay hidden and the
    // list would look empty.
    EXPECT_EQ(rows(), "[FAR]");
}

}  // namespace FWK
