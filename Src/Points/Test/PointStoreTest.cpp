/*
 * Checks what storing a measured point does to the job: the data kept with the point, averaging,
 * the corners of open lines and areas, and the undoing of a store that fails. A test usually
 * stores through the fixture and takes the new measurement from results, because one id can have
 * several measurements. Corrections then run inside a write: the former id is read, the point gets
 * its new id, and TakeCornersAlong moves the corners. The outcome is compared as a string of ids
 * such as A-B-C. The fixture's model, results, job and time are shared by the steps of a test, so
 * their order matters.
 */
#include "StoreTest.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_FeatureVertices.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeaturesOnPoints.h"

namespace FWK {

namespace {

using PointStoreTest = StoreTest;

TEST_F(PointStoreTest, PointIsStoredWithWhatBelongsToIt)
{
    // What is set on the model and on results before the store has to end up on the stored point.
    model->SetAnnotationControl(1, 1);
    model->SetAnnotation(1, L"at the fence");
    model->SetPointResult(ODM::DbPointResultC());
    results.SetApplicationSource(PositionC::CoordinateSourceEnumT(51));
    ASSERT_TRUE(store(L"A", 1, 2));

    const auto point = results.GetTechPointRef();
    EXPECT_EQ(point->GetAbstractPoint()->GetPointId(), L"A");
    EXPECT_EQ(point->GetPosition().GetOrd1(), 1);
    EXPECT_EQ(point->GetPosition().GetCoordinateSourceHgt(), 51);
    EXPECT_EQ(point->GetPosition().GetInstrumentGroup(), PositionC::GROUP_GNSS);
    EXPECT_EQ(point->GetTimeStamp(), time);
    EXPECT_EQ(results.GetPointResultRef()->GetTechnicalPoint(), point);
    EXPECT_EQ(model->GetPointRef(), point);
    // The note is read back through the stored point, which shows that it was attached there and
    // not merely left in the model.
    ODM::DbTechnicalPointGenResultAccessorC notes;
    notes.AttachTechPointGenResult(point);
    StringC note;
    ODM::DbTechnicalPointGenResultAccessorC::AnnotationKindT kind{};
    notes.GetPointAnnotation(1, note, kind);
    EXPECT_EQ(note, L"at the fence");
    // The store uses the note up, so the next point does not inherit it, while the last note stays
    // available.
    EXPECT_EQ(model->GetAnnotation(1), L"");
    EXPECT_EQ(model->GetLastAnnotation(1), L"at the fence");
}

TEST_F(PointStoreTest, FurtherMeasurementsAreAveraged)
{
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    // The first measurement of an id has nothing to be averaged with, so the state is AM_None even
    // though the job averages, and the plain message appears.
    ASSERT_TRUE(store(L"A", 10, 0));
    EXPECT_EQ(results.GetPointAveragingState(), ODM::DbJobC::AM_None);
    EXPECT_TRUE(results.ShowPointStoreMessage());
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: A");

    // The main position becomes the mean, (10 + 10.02) / 2 = 10.01.
    ASSERT_TRUE(store(L"A", 10.02, 0));
    EXPECT_EQ(results.GetPointAveragingState(), ODM::DbJobC::AM_Limits);
    EXPECT_FALSE(results.IsPointAveragingOutOfLimit());
    EXPECT_FALSE(results.ShowPointStoreMessage());
    EXPECT_NEAR(DBCommonFunctionsC::GetMain(L"A", job)->GetPosition().GetOrd1(), 10.01, 1e-6);

    // A measurement beyond the limits is still stored, but it stays out of the mean. With it the
    // mean would be (10 + 10.02 + 99) / 3, about 39.67, instead of 10.01.
    ASSERT_TRUE(store(L"A", 99, 0));
    EXPECT_TRUE(results.IsPointAveragingOutOfLimit());
    EXPECT_NEAR(DBCommonFunctionsC::GetMain(L"A", job)->GetPosition().GetOrd1(), 10.01, 1e-6);
}

TEST_F(PointStoreTest, TheFirstMeasuredPointTellsOfAProjectionForAnotherPlace)
{
    const CVT::EllipsoidC ellipsoid;
    CVT::UtmPrjParamC utm;
    utm.SetZoneNumber(1);
    const CVT::ProjectionC zone(L"Zone1", utm);
    CVT::TransformationSetC system;
    system.SetReferenceEllipsoid(&ellipsoid);
    system.SetProjection(&zone);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(system);
    // The latitude 0.8 and longitude 0.2 are radians, about 45.8 and 11.5 degrees, which belongs
    // to UTM zone 32 and is far from the active zone 1. The position is set after measure, which
    // fills the model with a place of its own.
    const auto storeInEurope = [this](const StringC& id) {
        measure(id, 0, 0);
        PositionC position({2, 0, 1}, {0.8, 0.2, 300});
        position.SetCoordinateClass(PositionC::CLASS_MEASURED);
        model->SetPosition(position);
        EXPECT_TRUE(results.Store());
    };
    // A point with grid coordinates brings no message and does not use up the one that is due: A
    // still brings it, and B, at the same place, is silent.
    told(0, [&] { store(L"Typed", 10, 10); });
    EXPECT_EQ(told(1, [&] { storeInEurope(L"A"); }).size(), 1U);
    told(0, [&] { storeInEurope(L"B"); });
}

TEST_F(PointStoreTest, WhatAveragingToldStaysWhenAProgramRefusesThePoint)
{
    // The refusal comes from a validation, as a program could supply it. The object works on the
    // fixture's model but keeps its own averaging state.
    struct RefusingC : MeasResultsC {
        bool RunValidations() override { return false; }
    } refusing;
    refusing.SetModel(model.get());
    refusing.SetLockCheck(true);
    refusing.SetPointAveragingState(ODM::DbJobC::AM_Limits);
    EXPECT_FALSE(refusing.Store());
    // A refused store must not reset this flag, or the change in averaging would go unnoticed.
    EXPECT_TRUE(refusing.HasPointAveragingStateChanged());
}

TEST_F(PointStoreTest, ACornerUnderTheIdOfTheLastOneComesWithItsOwn)
{
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    open().OpenLine(addLine(L"L"));
    // Returns the measurement itself, because the id B alone would not tell the first one, the
    // check and the slip apart.
    const auto storedAs = [this](const StringC& id, double north) {
        EXPECT_TRUE(store(id, north, 0));
        return results.GetTechPointRef();
    };
    const auto correct = [this](const ODM::DbTechnicalPointRefC& point, const StringC& id) {
        // The former id has to be read before the point gets its new one; afterwards nothing here
        // would tell which corner to look for.
        const StringC former = point->GetAbstractPoint()->GetPointId();
        write([&] {
            point->SetAbstractPoint(NamedPoint(job, id));
            TakeCornersAlong(point, former, job);
        });
        return shapeOf(L"L");
    };
    storedAs(L"A", 0);
    storedAs(L"B", 10);
    // With the line open, B at 10.01 agrees with the corner at 10, and B at 20 is a slip. Neither
    // adds a corner, since B was already the last one, so the line reads A-B-D.
    const auto check = storedAs(L"B", 10.01);
    const auto slip = storedAs(L"B", 20);
    storedAs(L"D", 30);
    EXPECT_EQ(shapeOf(L"L"), "A-B-D");
    // The slip gets a corner of its own where it was measured, between B and D. Correcting it
    // again from X to C renames that corner and adds no second one.
    EXPECT_EQ(correct(slip, L"X"), "A-B-X-D");
    EXPECT_EQ(correct(slip, L"C"), "A-B-C-D") << "once";
    EXPECT_EQ(correct(check, L"E"), "A-B-C-D") << "it was measured at the corner";
    // Here the first F brought the corner and the second was measured elsewhere. When the first
    // becomes G, the corner goes with it, and the F that remains gets its own behind it.
    const auto corner = storedAs(L"F", 40);
    storedAs(L"F", 50);
    EXPECT_EQ(correct(corner, L"G"), "A-B-C-D-G-F") << "the corner had the wrong id";
}

TEST_F(PointStoreTest, CornersWhoseIdsWereOneBehindGetTheirOwn)
{
    // Both averaging modes are run with a line and with an area. The name is appended to the point
    // ids, so the rounds do not share points in the common job.
    for (const auto& [mode, name, isArea] : {std::tuple(ODM::DbJobC::AM_Limits, L"1", false),
                                             {ODM::DbJobC::AM_None, L"2", false},
                                             {ODM::DbJobC::AM_Limits, L"3", true},
                                             {ODM::DbJobC::AM_None, L"4", true}}) {
        write([&] {
            job->GetJobObject()->SetAveragingMode(mode);
            // What the round before left open is closed, or the new points would become corners
            // there too.
            open().CloseAllLines();
            open().CloseAllAreas();
            if (isArea)
                open().OpenArea(addArea(name));
            else
                open().OpenLine(addLine(name));
        });
        std::vector<ODM::DbTechnicalPointRefC> corners;
        // The ids should have been A, B, C, D. The places are 0, 10, 20 and 30, so the second A is
        // a different place and not a repeated measurement.
        for (const wchar_t* id : {L"A", L"A", L"B", L"C"}) {
            ASSERT_TRUE(store(id + StringC(name), 10.0 * static_cast<double>(corners.size()), 0));
            corners.push_back(results.GetTechPointRef());
        }
        // Corrected from front to back, an id is shared for a while: once the second point is B,
        // the third is still B as well until it becomes C. The corners must not be mixed up in
        // between.
        for (const auto& [corner, id] : {std::pair(1, L"B"), {2, L"C"}, {3, L"D"}}) {
            const auto& point = corners[static_cast<size_t>(corner)];
            const StringC former = point->GetAbstractPoint()->GetPointId();
            write([&] {
                point->SetAbstractPoint(NamedPoint(job, id + StringC(name)));
                TakeCornersAlong(point, former, job);
                // Both ids need a new average: the former one has lost a measurement and the new
                // one has gained it.
                AverageHelperC::UpdateAverageOf(former, job);
                AverageHelperC::UpdateAverageOf(id + StringC(name), job);
            });
        }
        std::string shape = shapeOf(name);
        // Takes the name out again, so that A1-B1-C1-D1 compares as A-B-C-D. An area returns to
        // its first corner, hence the A at its end.
        std::erase(shape, static_cast<char>(*name));
        EXPECT_EQ(shape, isArea ? "A-B-C-D-A" : "A-B-C-D");
    }
}

TEST_F(PointStoreTest, ACornerStaysWhenTheOneBesideItHadItsIdForAWhile)
{
    // Measurements are known by their time, and the other tests began with the same.
    time += 3000;
    int count = 0;
    for (const bool isRestarted : {false, true}) {
        // Which corner gets which id, and the line once it has its own again, or is deleted.
        for (const auto& [corner, id, own, wanted] :
             {std::tuple(2, L"B", L"C", "A-B-C"), {1, L"C", L"B", "A-B-C"}, {2, L"B", L"", "A-B"}}) {
            const StringC name = StringC().Format(L"%d", ++count);
            const auto line = addLine(name);
            open().CloseAllLines();
            // In the restarted case the line stays closed, so storing adds no corner. Each point
            // is added by AddPointToLine instead, and the corners have to be told apart without an
            // open line.
            if (!isRestarted)
                open().OpenLine(line);
            std::vector<ODM::DbTechnicalPointRefC> corners;
            for (const wchar_t* each : {L"A", L"B", L"C"}) {
                // The place comes from the character code: A, B and C lie at 650, 660 and 670,
                // well apart from each other.
                ASSERT_TRUE(store(each + name, 10.0 * *each, 0));
                corners.push_back(results.GetTechPointRef());
                if (isRestarted)
                    write([&] { LinesAreasManagerC::AddPointToLine(corners.back(), line, job, false); });
            }
            const auto& point = corners[static_cast<size_t>(corner)];
            // The point takes the wrong id first and then its own. In the third case C becomes B
            // and is deleted under that id: its corner goes, while the real B keeps its own,
            // leaving A-B.
            for (const wchar_t* next : {id, own}) {
                const StringC former = point->GetAbstractPoint()->GetPointId();
                if (!*next) {
                    DBCommonFunctionsC::DeleteTechPoint(job, point, false);
                    break;
                }
                write([&] {
                    point->SetAbstractPoint(NamedPoint(job, next + name));
                    TakeCornersAlong(point, former, job);
                    AverageHelperC::UpdateAverageOf(former, job);
                    AverageHelperC::UpdateAverageOf(next + name, job);
                });
            }
            std::string shape = shapeOf(name);
            std::erase(shape, static_cast<char>(name.Str()[0]));
            EXPECT_EQ(shape, wanted) << (isRestarted ? "after a restart" : "");
        }
    }
}

TEST_F(PointStoreTest, AnIdThatWasTakenOutOrMovedByHandStaysThereWhenASlipBringsItAgain)
{
    int count = 0;
    for (const auto mode : {ODM::DbJobC::AM_Limits, ODM::DbJobC::AM_None}) {
        for (const auto& [isPutIn, wanted] : {std::pair(false, "A-C-D"), {true, "A-C-B-D"}}) {
            const StringC name = StringC().Format(L"%d", ++count);
            const auto line = addLine(name);
            write([&] {
                job->GetJobObject()->SetAveragingMode(mode);
                open().CloseAllLines();
                open().OpenLine(line);
            });
            for (const wchar_t* id : {L"A", L"B", L"C"})
                ASSERT_TRUE(store(id + name, 10.0 * *id, 0));
            // The line is edited by hand: B is taken out, and with isPutIn it is put back behind
            // C. This order is the user's choice and has to survive the slip that follows.
            write([&] {
                FeatureVerticesC vertices(DMF_Lines, job);
                vertices.Follow(*line);
                vertices.Reset();
                // The body is empty because Advance moves on in the condition; the loop stops at B
                // or at the end of the line.
                while (vertices.GetElementStr() != L"B" + name && vertices.Advance()) {
                }
                vertices.Delete();
                vertices.Reset();
                if (isPutIn)
                    vertices.InsertPoint(DBCommonFunctionsC::GetMain(L"B" + name, job));
                vertices.StoreIn(*ODM::DbFeatureRefC(line));
            });
            // Without averaging, storing a used id opens a page that waits for a key. The answer
            // has to be prepared before the store.
            if (mode == ODM::DbJobC::AM_None)
                driver.AtModal([this] { driver.F(4); });
            // B was at 660 and is now measured at 900. Once this slip becomes D, it gets a corner
            // at the end, and B neither returns to its old place nor moves.
            ASSERT_TRUE(store(L"B" + name, 900, 0));
            const auto slip = results.GetTechPointRef();
            write([&] {
                slip->SetAbstractPoint(NamedPoint(job, L"D" + name));
                TakeCornersAlong(slip, L"B" + name, job);
                AverageHelperC::UpdateAverageOf(L"B" + name, job);
            });
            std::string shape = shapeOf(name);
            std::erase(shape, static_cast<char>(name.Str()[0]));
            EXPECT_EQ(shape, wanted);
        }
    }
}

TEST_F(PointStoreTest, ACornerGoesWithTheWrongMeasurementThatBroughtItUnderAUsedId)
{
    int count = 0;
    for (const auto mode : {ODM::DbJobC::AM_Limits, ODM::DbJobC::AM_None}) {
        // Where B is measured again, whether that or the first one is deleted, and the line then.
        const char* const corrected = mode == ODM::DbJobC::AM_None ? "A-B-C-B-D" : "A-B-C-D";
        // At 900 the second B is a slip, and its corner goes when it is deleted. At 20.4 or 20.0
        // the line really came back to B, so that corner stays even without the measurement. If
        // the first B is deleted instead, the result depends on the averaging mode.
        for (const auto& [north, isLatest, wanted] : {std::tuple(900.0, true, "A-B-C-D"),
                                                      {900.0, false, corrected},
                                                      {20.4, true, "A-B-C-B-D"},
                                                      {20.0, true, "A-B-C-B-D"}}) {
            const StringC name = StringC().Format(L"%d", ++count);
            write([&] {
                job->GetJobObject()->SetAveragingMode(mode);
                open().CloseAllLines();
                open().OpenLine(addLine(name));
            });
            std::vector<ODM::DbTechnicalPointRefC> corners;
            // Only the page of the mean tells of a slip by itself.
            if (mode == ODM::DbJobC::AM_None || north < 900)
                driver.AtModal([this] { driver.F(4); });
            for (const auto& [id, place] : {std::pair(L"A", 10), {L"B", 20}, {L"C", 30}, {L"B", north}}) {
                ASSERT_TRUE(store(id + name, place, 0));
                corners.push_back(results.GetTechPointRef());
            }
            // Index 3 is the second B and index 1 the first.
            EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(job, corners[isLatest ? 3 : 1], false),
                      DBCommonFunctionsC::OD_Deleted);
            // D is stored after the deletion to show that the line is still open and continues
            // behind the corners that are left.
            ASSERT_TRUE(store(L"D" + name, 40, 0));
            std::string shape = shapeOf(name);
            std::erase(shape, static_cast<char>(name.Str()[0]));
            EXPECT_EQ(shape, wanted) << north << (isLatest ? " latest" : " first");
        }
    }
}

TEST_F(PointStoreTest, ACornerGoesWithItsWrongMeasurementAlsoAfterARestart)
{
    // Measurements are known by their time, and the other tests began with the same.
    time += 2000;
    const auto line = addLine(L"L");
    for (const auto& [id, north] : {std::pair(L"A", 100), {L"B", 200}, {L"C", 300}, {L"B", 900}}) {
        ASSERT_TRUE(store(id, north, 0));
        // The line is never opened in this test, so the store adds no corner and it has to be
        // added here.
        write([&] {
            LinesAreasManagerC::AddPointToLine(results.GetTechPointRef(), line, job, false);
            RunThroughShown(id, job);
        });
    }
    EXPECT_EQ(shapeOf(L"L"), "A-B-C-B");
    // The results still refer to the last point stored, B at 900. Its corner goes, and the one of
    // B at 200 stays.
    EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(job, results.GetTechPointRef(), false),
              DBCommonFunctionsC::OD_Deleted);
    EXPECT_EQ(shapeOf(L"L"), "A-B-C");
}

TEST_F(PointStoreTest, ACornerUnderTheIdOfAPoleBesideItComesWithItsOwn)
{
    // Measurements are known by their time, and the other tests began with the same.
    time += 1000;
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    const auto fence = addLine(L"L");
    open().OpenLine(fence);
    ASSERT_TRUE(store(L"A", 0, 0));
    // The line is closed while the pole is measured, so the pole shares the id P without being a
    // corner. Opening the line again continues it behind A.
    open().CloseAllLines();
    ASSERT_TRUE(store(L"P", 0, 10));
    const auto pole = results.GetTechPointRef();
    open().OpenLine(fence);
    ASSERT_TRUE(store(L"P", 20, 0));
    const auto corner = results.GetTechPointRef();
    ASSERT_TRUE(store(L"C", 30, 0));
    const auto correct = [this](const ODM::DbTechnicalPointRefC& point, const StringC& former,
                                const StringC& id) {
        write([&] {
            point->SetAbstractPoint(NamedPoint(job, id));
            TakeCornersAlong(point, former, job);
        });
        return shapeOf(L"L");
    };
    // The corner was brought by the other P, so it must not follow the pole to Q, nor change when
    // the pole comes back. It follows its own measurement to B.
    EXPECT_EQ(correct(pole, L"P", L"Q"), "A-P-C");
    EXPECT_EQ(correct(pole, L"Q", L"P"), "A-P-C");
    EXPECT_EQ(correct(corner, L"P", L"B"), "A-B-C");
}

TEST_F(PointStoreTest, AHeightThatWasThereFirstLiesWhereItsPointIsMeasured)
{
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    // A has a height but no place, whereas B has a place. Measuring may lend A a place but must
    // not move B.
    addPoint(L"A", PositionC({4, 1, 2}, {0, 0, 312}), PositionC::CLASS_CONTROL);
    addPoint(L"B", grid(5, 5), PositionC::CLASS_CONTROL);
    const auto shown = [this](const StringC& id) {
        return DBCommonFunctionsC::GetMain(id, job)->GetPosition();
    };
    // The place of A follows the mean of what was measured: 10 at first, then (10 + 10.02) / 2 =
    // 10.01. Class and height remain those of the control point.
    for (const auto& [measured, place] : {std::pair(10.0, 10.0), std::pair(10.02, 10.01)}) {
        ASSERT_TRUE(store(L"A", measured, 7));
        EXPECT_EQ(shown(L"A").GetCoordinateClass(), PositionC::CLASS_CONTROL);
        EXPECT_NEAR(shown(L"A").GetOrd1(), place, 1e-6);
        EXPECT_EQ(shown(L"A").GetOrd3(), 312);
    }
    ASSERT_TRUE(store(L"B", 5.01, 5));
    EXPECT_TRUE(shown(L"B").GetCoords() == grid(5, 5).GetCoords()) << "it had a place of its own";

    // With the measurements gone, A has to fall back to its height alone, since its place came
    // from them.
    for (const wchar_t* id : {L"A", L"B"})
        for (const auto& wrong : PointsOfIdC(id, job).GetAll(PositionC::CLASS_MEASURED))
            EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(job, wrong, false), DBCommonFunctionsC::OD_Deleted);
    EXPECT_EQ(shown(L"A").GetNumOfDimensions(), 1) << "where something else was measured";
    EXPECT_EQ(shown(L"A").GetOrd3(), 312);
    EXPECT_TRUE(shown(L"B").GetCoords() == grid(5, 5).GetCoords());
}

TEST_F(PointStoreTest, FurtherMeasurementComesWithItsMeanOrNotAtAll)
{
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    ASSERT_TRUE(store(L"A", 10, 0));
    bool isStored = false;
    // A round in which the store fails must leave the job as it was, because the next round starts
    // from the same single point. The first success has to be the last round.
    refuseEachWrite([&] {
        ASSERT_FALSE(isStored);
        answer(1);
        isStored = store(L"A", 10.02, 0);
        // Three points are the two measurements and their mean, one is the first measurement
        // alone. Two would mean a measurement without its mean.
        ASSERT_EQ(countPoints(), isStored ? 3u : 1u);
    });
    // Without this the test would also pass if no store ever succeeded.
    EXPECT_TRUE(isStored);
}

TEST_F(PointStoreTest, FailedStoreLeavesAllAsItWas)
{
    // It throws from OnStoreFinished, when the point and its linework have been dealt with, so
    // there is something to undo.
    struct FailingC : MeasResultsC {
        bool isOfProgram = false;
        void OnStoreFinished() override
        {
            if (isOfProgram)
                throw std::runtime_error("of a program");
            throw ODM::DbErrorC(ODM::DbErrorC::EK_DeviceFull, "full");
        }
    } failing;
    const auto line = addLine(L"Open");
    open().OpenLine(line);
    failing.SetModel(model.get());
    for (const bool isOfProgram : {false, true}) {
        failing.isOfProgram = isOfProgram;
        measure(L"A", 1, 2, LWF_BeginLine);
        // An error of the database ends in a message and a false result, while any other exception
        // reaches the caller. Both have to undo the same things.
        if (isOfProgram)
            EXPECT_THROW(failing.Store(), std::runtime_error);
        else
            EXPECT_EQ(told(1, [&] { EXPECT_FALSE(failing.Store()); }), MessagesT{7781});
        EXPECT_EQ(countPoints(), 0u);
        EXPECT_TRUE(failing.GetTechPointRef().IsNull());
        // Beginning a line affects the open lines and creates a new one. After the failure the
        // former line is the one still open, and Line0001 does not exist.
        EXPECT_TRUE(open().IsLineOpen(line));
        EXPECT_EQ(open().GetOpenLinesCount(), 1);
        EXPECT_EQ(shapeOf(L"Line0001"), "none");
        EXPECT_EQ(model->GetLineworkValue(), LWF_BeginLine) << "for the next try";
    }
}

}  // namespace

}  // namespace FWK
