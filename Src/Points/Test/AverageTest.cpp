/*
 * Feeds AverageHelperC with measurements that share the id "P" and checks which of them enter the
 * mean, how much each one weighs, and where codes, corners and the point filter go when the mean
 * appears or disappears. Measurements are stored by measure(), each in its own transaction with a
 * rising time stamp; isOutside() then makes the new one the reference and asks for the verdict.
 * Job, helper and clock are shared within a test, so loops over several cases mark the
 * measurements as deleted before the next case, which would otherwise be averaged with them.
 */
#include "../../Jobs/Test/JobTest.h"

#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"

#include "ODM/TotalStation.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

/** Measurements of point "P" in a job with limits of 5 cm. */
class AverageTest : public JobTest {
protected:
    // Both limits are written to the job before the helper gets it. After this a test needs
    // nothing but measurements: the helper already knows the job and the point id.
    AverageTest()
    {
        write([this] {
            auto* settings = job.GetJobObject();
            settings->SetAvgLimitPos(0.05F);
            settings->SetAvgLimitHgt(0.05F);
        });
        average.SetDatabase(&job);
        average.SetPointId(L"P");
    }

    // The clock is raised before it is used, so the first measurement has the time 45001. The
    // rising stamps give the measurements a definite order, which the tests rely on when they
    // speak of the first or the last one.
    ODM::DbTechnicalPointRefC measure(const SDI::PositionC& position)
    {
        ODM::DbTechnicalPointRefC point;
        write([&] {
            point = addPoint(L"P", SDI::PositionC::CLASS_MEASURED, position);
            point->SetTimeStamp(++time);
        });
        return point;
    }

    /** Stores a further one; answers whether it lies outside the limits. */
    bool isOutside(const SDI::PositionC& position)
    {
        // The new point has to become the reference before the calculation. There must be an
        // earlier measurement already: with a single one CalculateAverage() answers false, and the
        // expectation here would fail.
        average.SetRefTP(measure(position));
        bool outside = false;
        EXPECT_TRUE(average.CalculateAverage(outside));
        return outside;
    }

    // Ord1 is the northing. The average point is null as long as there is no mean, so this may be
    // called only after a calculation that has made one.
    double meanNorth() { return average.GetAveragePoint()->GetPosition().GetOrd1(); }

    double time = 45000;
    AverageHelperC average;
};

TEST_F(AverageTest, MeasurementOutsideTheLimitsIsToldAndStaysOut)
{
    bool outside = false;
    // One measurement has nothing to be compared with: the calculation answers false and no
    // average point comes into being.
    average.SetRefTP(measure(grid(100, 0)));
    EXPECT_FALSE(average.CalculateAverage(outside));
    EXPECT_TRUE(average.GetAveragePoint().IsNull());

    // The mean of 100 and 100.02 is 100.01, and each lies 0.01 from it, within 0.05. The mean
    // carries the time of the first measurement, 45001, not that of the second.
    EXPECT_FALSE(isOutside(grid(100.02, 0)));
    EXPECT_NEAR(meanNorth(), 100.01, 1e-6);
    EXPECT_EQ(average.GetAveragePoint()->GetTimeStamp(), 45001);
    // Three are wrong in position by 3 m. The last two have the right position and are 0.2 too
    // high or too low, so the height limit alone must catch them. The wrong ones stay in the job,
    // so each further one is judged beside a growing number of them.
    for (const auto& wrong :
         {grid(103, 0), grid(97, 0), grid(100, -3), grid(100, 0, 0.2), grid(100, 0, -0.2)}) {
        EXPECT_TRUE(isOutside(wrong));
        EXPECT_NEAR(meanNorth(), 100.01, 1e-6);
        EXPECT_NEAR(average.GetAveragePoint()->GetPosition().GetOrd3(), 0, 1e-6);
    }
    // Two good and five wrong ones: those outside the limits stay in the list although they do not
    // count in the mean.
    EXPECT_EQ(average.GetNumOfPoints(false), 7U);
    EXPECT_TRUE(average.IsAnyPointOutisdeLimit());
}

TEST_F(AverageTest, MeanIsWorthWhatItsMeasurementsAre)
{
    // Gives position and height the same standard error. A position from plain grid() has no
    // quality at all, which the end of this test makes use of.
    const auto measured = [](double north, double error) {
        SDI::PositionC position = grid(north, 0);
        position.SetQuality({error, error});
        return position;
    };
    const auto quality = [this] {
        return average.GetAveragePoint()->GetPosition().GetCQ(SDI::PositionC::CQ_POSITION);
    };
    measure(measured(100, 0.01));
    // Two equal errors of 0.01 give a mean with 0.01 / sqrt(2) = 0.00707. The measurement at 114
    // is rejected and must not change that figure.
    EXPECT_FALSE(isOutside(measured(100.002, 0.01)));
    EXPECT_NEAR(quality(), 0.007, 0.001);
    EXPECT_TRUE(isOutside(measured(114, 0.01)));
    EXPECT_NEAR(quality(), 0.007, 0.001) << "what does not take part";
    // An error of 0.001 weighs 100 times as much as one of 0.01, which pulls the mean to about
    // 100.0392. The first measurement is then 0.039 away and still fits.
    EXPECT_FALSE(isOutside(measured(100.04, 0.001)));
    EXPECT_LT(quality(), 0.01);
    // Without a quality nothing can be weighted: the plain mean of 100, 100.002, 100.04 and 100.04
    // is 100.0205, and its own quality is infinite.
    isOutside(grid(100.04, 0));
    EXPECT_TRUE(std::isinf(quality())) << "one of them may be worth anything";
    EXPECT_NEAR(meanNorth(), 100.0205, 1e-6) << "then they all count alike";
}

TEST_F(AverageTest, HeightsCountByTheirOwnQuality)
{
    // Weights go with the inverse square of the error: 0.005 against 0.01 is 4 to 1, so the height
    // is (4 * 7.00 + 7.04) / 5 = 7.008.
    for (const auto& [height, error] : {std::pair(7.0, 0.005), {7.04, 0.01}}) {
        SDI::PositionC position = grid(100, 0, height);
        position.SetQuality({0.01, error});
        measure(position);
    }
    average.UpdateAverage();
    const SDI::PositionC mean = average.GetAveragePoint()->GetPosition();
    EXPECT_NEAR(mean.GetOrd3(), 7.008, 1e-6);
    // The heights differ by 0.04, far more than their errors explain, and that makes the height of
    // the mean worse than either. The positions are identical, so their quality improves as usual.
    EXPECT_GT(mean.GetCQ(SDI::PositionC::CQ_HEIGHT), 0.01) << "they do not agree";
    EXPECT_LT(mean.GetCQ(SDI::PositionC::CQ_POSITION), 0.01);
}

TEST_F(AverageTest, TwoThatAgreeOutvoteABetterOneButNoPoorOnes)
{
    struct MeasuredT {
        double north, error;
    };
    // In the first set two measurements agree within 2 mm and outvote the one at 101.4, though its
    // error is half of theirs. In the second the two poor ones lie 0.2 apart, beyond the limit,
    // and the precise one at 100.5 becomes the mean.
    for (const auto& [all, mean] : {std::pair<std::vector<MeasuredT>, double>(
                                        {{100, 0.02}, {100.002, 0.02}, {101.4, 0.01}}, 100.001),
                                    {{{100, 0.5}, {100.2, 0.5}, {100.5, 0.01}}, 100.5}}) {
        for (const auto& [north, error] : all) {
            SDI::PositionC position = grid(north, 0);
            position.SetQuality({error, error});
            measure(position);
        }
        average.UpdateAverage();
        EXPECT_NEAR(meanNorth(), mean, 1e-6);
        // The next set uses the same id, so what is left of this one has to go first.
        write([&] {
            for (const auto& entry : average.GetListOfPoints())
                entry->GetTechnicalPoint()->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }
}

TEST_F(AverageTest, StationThatDoesNotFitMovesAPointOnlyWhenTheUserSaysSo)
{
    constexpr unsigned short YES = ODM::DbTechnicalPointC::AS_Always, NO = ODM::DbTechnicalPointC::AS_Never;
    // RECEIVER gets no entry in the map below. Looking it up later with operator[] yields a null
    // reference, so such a point has no creating application and therefore no station.
    enum FromT { RECEIVER, STN1, MOVED_ON, OF_PROGRAM };
    std::map<FromT, ODM::DbApplicationRefC> runs;
    write([&] {
        for (const FromT from : {STN1, MOVED_ON, OF_PROGRAM}) {
            SDI::OptoSetupDataC data;
            // The comparison gives 1 for OF_PROGRAM and 0 for the other two, so only the former
            // has another setup method. Each setup also stands on a station point of its own, STN1
            // to STN3.
            data.SetSetupMethod(SDI::OptoSetupDataC::SetupMethodT{from == OF_PROGRAM});
            auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
            setup->SetOptoSetupData(data);
            setup->SetStationTechPoint(
                addPoint(StringC().Format(L"STN%d", from), SDI::PositionC::CLASS_REFERENCE));
            runs[from] = ODM::DbApplicationC::CreateApplication(&job, L"", 0, 0);
            runs[from]->SetInstrumentSetup(setup);
        }
    });
    struct MeasuredT {
        FromT from;
        double north;
        unsigned short use = 0;
        double error = 0.01;
    };
    struct CaseT {
        const char* what;
        std::vector<MeasuredT> all;
        double mean;
        bool isLastOutside;
    };
    // Positions 800 m apart stand for a station that does not fit. What comes from MOVED_ON cannot
    // move a point first measured from STN1, neither by number nor by a smaller error, until the
    // user switches it on or switches the first one off. Measurements of OF_PROGRAM or RECEIVER
    // can, and so can a majority when all of them come from the same station.
    for (const auto& [what, all, mean, isLastOutside] : std::vector<CaseT>{
             {"two against one", {{STN1, 100}, {MOVED_ON, 900}, {MOVED_ON, 900}}, 100, true},
             {"a better one", {{STN1, 100}, {MOVED_ON, 900, 0, 0.001}}, 100, true},
             {"three, one of them wrong",
              {{STN1, 100}, {MOVED_ON, 900}, {MOVED_ON, 900}, {MOVED_ON, 950}},
              100,
              true},
             {"the first place once more",
              {{STN1, 100}, {MOVED_ON, 900}, {MOVED_ON, 900}, {OF_PROGRAM, 100}},
              100,
              false},
             {"switched on", {{STN1, 100}, {MOVED_ON, 900, YES}, {MOVED_ON, 900}}, 900, false},
             {"switched off", {{STN1, 100, NO}, {MOVED_ON, 900}, {MOVED_ON, 900}}, 900, false},
             {"of a program", {{STN1, 100}, {OF_PROGRAM, 900}, {OF_PROGRAM, 900}}, 900, false},
             {"of a receiver", {{STN1, 100}, {RECEIVER, 900}, {RECEIVER, 900}}, 900, false},
             {"it fits after all", {{STN1, 100}, {STN1, 104}, {MOVED_ON, 104}}, 104, false},
             {"only from there", {{MOVED_ON, 100}, {MOVED_ON, 900}, {MOVED_ON, 900}}, 900, false}}) {
        SCOPED_TRACE(what);
        bool isOutside = false;
        for (const MeasuredT& each : all) {
            SDI::PositionC position = grid(each.north, 0);
            position.SetQuality({each.error, each.error});
            const auto point = measure(position);
            // Application and use state are written after measure() has stored the point, and
            // before the helper looks at it, since the verdict depends on both.
            write([&] {
                point->SetCreatorApplication(runs[each.from]);
                point->ModifyAveragingStatus(each.use, 0);
            });
            average.SetRefTP(point);
            // The answer is ignored because the first measurement of a case gives no mean. The
            // flag keeps the verdict on the last one, which is compared below.
            average.CalculateAverage(isOutside);
        }
        EXPECT_NEAR(meanNorth(), mean, 1e-6);
        EXPECT_EQ(isOutside, isLastOutside);
        // The helper may leave a measurement out of the mean, but must not write that into its use
        // state, which belongs to the user. The list has the order of storing, so index i fits
        // both.
        for (std::size_t i = 0; i < all.size(); ++i)
            EXPECT_EQ(average.GetListOfPoints()[i]->GetTechnicalPoint()->GetAveragingStatus(), all[i].use);
        write([&] {
            for (const auto& entry : average.GetListOfPoints())
                entry->GetTechnicalPoint()->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }
}

TEST_F(AverageTest, MeanHasTheHeightOfTheMeasurementsInIt)
{
    // It knows no way between the two kinds of heights.
    useProjection();
    using CrsT = SDI::CoordinateReferenceSystemC;
    struct MeasuredT {
        double north;
        CrsT::HeightKindT height;
    };
    // The flat one has no height, and its 0 must not pull the 300 down, whether it comes first or
    // second. The wrong one is 50 m off with another kind of height; it comes first, yet the two
    // good ones decide both position and kind of height.
    const MeasuredT flat{0, CrsT::HEIGHT_NONE}, good{0, CrsT::HEIGHT_ORTHOMETRIC};
    const MeasuredT wrong{50, CrsT::HEIGHT_ELLIPSOIDAL};
    for (const std::vector<MeasuredT>& all :
         {std::vector{flat, good}, std::vector{good, flat}, std::vector{wrong, good, good}}) {
        for (const MeasuredT& one : all) {
            const bool hasHeight = one.height != CrsT::HEIGHT_NONE;
            SDI::PositionC position = grid(5'540'000 + one.north, 458'000, hasHeight ? 300 : 0);
            position.SetCRS({CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, one.height});
            measure(position);
        }
        average.UpdateAverage();
        const SDI::PositionC mean = average.GetAveragePoint()->GetPosition();
        EXPECT_EQ(mean.GetCRS().GetHeightKind(), CrsT::HEIGHT_ORTHOMETRIC);
        EXPECT_NEAR(mean.GetOrd1(), 5'540'000, 1e-6);
        EXPECT_NEAR(mean.GetOrd3(), 300, 1e-6);
        write([&] {
            for (const auto& entry : average.GetListOfPoints())
                entry->GetTechnicalPoint()->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }
}

TEST_F(AverageTest, MeasurementSwitchedOffNoLongerWarns)
{
    // The wrong one is stored first and outvoted by two that agree. UpdateAverageOf() answers true
    // as long as it is in play, and false once the user has switched it off.
    const auto wrong = measure(grid(103, 0));
    measure(grid(100, 0));
    measure(grid(100.02, 0));
    EXPECT_TRUE(AverageHelperC::UpdateAverageOf(L"P", &job));
    write([&] { wrong->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0); });
    EXPECT_FALSE(AverageHelperC::UpdateAverageOf(L"P", &job));
}

TEST_F(AverageTest, TheBestOfThoseSwitchedOffTakesThePlaceOfTheLastOne)
{
    std::vector<ODM::DbTechnicalPointRefC> measured;
    for (const auto& [north, error] : {std::pair(100.0, 0.03), {100.01, 0.01}, {100.02, 0.02}}) {
        SDI::PositionC position = grid(north, 0);
        position.SetQuality({error, error});
        measured.push_back(measure(position));
    }
    // With the first two switched off the third is the mean by itself. When it is deleted, those
    // switched off have to serve after all, and of the errors 0.03 and 0.01 the smaller wins:
    // 100.01.
    write([&] {
        for (const int off : {0, 1})
            measured[off]->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Never, 0);
    });
    EXPECT_TRUE(average.UpdateAverage());
    EXPECT_NEAR(meanNorth(), 100.02, 1e-6);
    write([&] { measured[2]->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    EXPECT_TRUE(average.UpdateAverage());
    EXPECT_NEAR(meanNorth(), 100.01, 1e-6);
}

TEST_F(AverageTest, OfTwoOutsideTheLimitsTheFirstStays)
{
    // Neither of the two has a quality, so nothing favours either and the earlier one must stay.
    // Sevenths and thirds give uneven coordinates, so the choice must not hang on how a sum is
    // rounded.
    for (int i = 0; i < 20; ++i) {
        const double north = 5'540'000 + i / 7.0;
        measure(grid(north, 458'000));
        EXPECT_TRUE(isOutside(grid(north + 1.1, 458'000 + i / 3.0)));
        EXPECT_NEAR(meanNorth(), north, 1e-6);
        EXPECT_EQ(average.GetNumInMean(), 1U);
        write([&] {
            for (const auto& entry : average.GetListOfPoints())
                entry->GetTechnicalPoint()->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }
}

TEST_F(AverageTest, MeanGoesWithTheLastButOneMeasurementAndTheCodeStays)
{
    const auto first = measure(grid(100, 0));
    measure(grid(100.02, 0));
    // The code is attached to the abstract point, that is to the id, and not to a measurement or
    // the mean. It therefore survives when the mean goes together with the first measurement.
    write([&] {
        auto* code = ODM::DbCodeInstanceC::CreateCodeInstance(&job);
        code->SetOwner(first->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
    });
    EXPECT_TRUE(average.UpdateAverage());
    EXPECT_FALSE(average.GetAveragePoint().IsNull());
    write([&] { first->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    EXPECT_TRUE(average.UpdateAverage());
    EXPECT_TRUE(average.GetAveragePoint().IsNull());
    EXPECT_EQ(first->GetAbstractPoint()->GetCodeInstanceSet()->Count(), 1U);
}

TEST_F(AverageTest, LinesAndTheFilterRunThroughWhatListsShow)
{
    const auto first = measure(grid(100, 0));
    ODM::DbFeatureRefC line;
    write([&] {
        line = addLine(L"L");
        const auto end = addPoint(L"Q", SDI::PositionC::CLASS_CONTROL, grid(200, 0));
        // The line begins and ends at the same measurement with another point in between, so two
        // corners have to be moved together whenever the main point of "P" changes.
        for (const auto& point : {first, end, first})
            LinesAreasManagerC::Instance()->AddPointToLine(point, line, &job, false);
        DMPointFilterAccessorC filter(FilterAccessorC::CreateFilterSettings(&job));
        filter.SetPointFilter(FilterChoicesC::PF_Radius);
        filter.SetPointIdRadius(first);
    });
    const auto expectBothEndsAt = [&](const ODM::DbTechnicalPointRefC& point) {
        const auto shape = line->GetGeometry();
        const auto vertices = shape->vertices();
        ASSERT_EQ(vertices.size(), 3U);
        for (const auto& vertex : {vertices.front(), vertices.back()}) {
            EXPECT_EQ(vertex.GetID(), point.GetUniqueId());
            EXPECT_EQ(vertex.GetY(), point->GetPosition().GetOrd1());
        }
        // The cast to a const database makes the accessor one that reads. The filter has to point
        // at the same main point as the corners.
        const DMPointFilterAccessorC filter(static_cast<const ODM::DbDatabaseC*>(&job));
        EXPECT_EQ(filter.GetPointIdRadius(), point);
    };
    const auto second = measure(grid(100.02, 0));
    average.UpdateAverage();
    expectBothEndsAt(average.GetAveragePoint());
    // Without averaging the last measurement stands for the point, with limits the mean does.
    // FollowMode() has to take corners and filter along in both directions.
    for (const auto mode : {ODM::DbJobC::AM_None, ODM::DbJobC::AM_Limits}) {
        write([&] {
            job.GetJobObject()->SetAveragingMode(mode);
            AverageHelperC::FollowMode(&job);
        });
        expectBothEndsAt(mode == ODM::DbJobC::AM_None ? second : average.GetAveragePoint());
    }
    // One measurement is left, so the mean disappears and line and filter must fall back to the
    // second one.
    write([&] { first->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    average.UpdateAverage();
    expectBothEndsAt(second);
}

TEST_F(AverageTest, ACornerGoesWithTheMeasurementThatBroughtIt)
{
    for (const auto mode : {ODM::DbJobC::AM_Limits, ODM::DbJobC::AM_None}) {
        // Both modes use the same job, so the mode becomes part of the ids of the other points and
        // of the line.
        const StringC old = StringC().Format(L"Q%d", mode);
        write([&] {
            job.GetJobObject()->SetAveragingMode(mode);
            addPoint(old, SDI::PositionC::CLASS_MEASURED, grid(200, 0));
        });
        const auto first = measure(grid(100, 0));
        ODM::DbFeatureRefC line;
        ODM::DbTechnicalPointRefC between;
        write([&] {
            line = addLine(StringC().Format(L"L%d", mode));
            // The line is created between the two measurements of the old point, so the time
            // stamps tell that its corner belongs to the later one.
            line->SetCreationTime(time);
            between = addPoint(old, SDI::PositionC::CLASS_MEASURED, grid(200, 0));
            between->SetTimeStamp(++time);
        });
        // By a slip it gets the id of the first one.
        const auto slip = measure(grid(300, 0));
        write([&] {
            for (const auto& point : {first, between, slip})
                LinesAreasManagerC::Instance()->AddPointToLine(point, line, &job, false);
        });
        average.UpdateAverage();
        // While the slip is called "P", its corner runs to the main point of "P", as the first one
        // does. Once it is renamed, TakeCornersAlong() must give it back the third corner and
        // leave the first one alone.
        write([&] {
            slip->SetAbstractPoint(NamedPoint(&job, StringC().Format(L"R%d", mode)));
            TakeCornersAlong(slip, L"P", &job);
        });
        average.UpdateAverage();
        const auto shape = line->GetGeometry();
        std::vector<unsigned long> corners;
        for (const auto& vertex : shape->vertices())
            corners.push_back(vertex.GetID());
        EXPECT_EQ(corners, (std::vector{first.GetUniqueId(), between.GetUniqueId(), slip.GetUniqueId()}));
        write([&] { first->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    }
}

TEST_F(AverageTest, OtherLimitsLeaveTheMeanAsItIs)
{
    const auto first = measure(grid(100, 0));
    measure(grid(100.02, 0));
    EXPECT_TRUE(isOutside(grid(103, 0)));
    // With 20 m the measurement at 103 would fit, but a new limit by itself does not reopen the
    // verdict: the first one is still 0.01 from 100.01. Choosing a use state does, and then (100 +
    // 100.02 + 103) / 3 = 101.006667 is 1.006667 away.
    write([this] { job.GetJobObject()->SetAvgLimitPos(20); });
    EXPECT_TRUE(average.Recalculate());
    EXPECT_NEAR(average.GetListOfPoints().front()->GetDiffPos(), 0.01, 1e-6);
    AverageHelperC::SetUseState(*average.GetListOfPoints().front(), AverageHelperC::US_Yes);
    EXPECT_TRUE(average.Recalculate());
    EXPECT_NEAR(average.GetListOfPoints().front()->GetDiffPos(), 1.006667, 1e-6) << "a new choice";
}

TEST_F(AverageTest, TriedUseStatesReachTheJobOnlyWhenTheyAreStored)
{
    const auto first = measure(grid(100, 0));
    const auto second = measure(grid(100.02, 0));
    average.UpdateAverage();
    // The choice is tried in the list of the helper. The difference becomes 100.02 - 100 = 0.02,
    // while the stored mean and the status in the job stay as they were.
    AverageHelperC::SetUseState(*average.GetListOfPoints().front(), AverageHelperC::US_No);
    EXPECT_TRUE(average.Recalculate());
    EXPECT_NEAR(average.GetListOfPoints().front()->GetDiffPos(), 0.02, 1e-6);
    EXPECT_NEAR(meanNorth(), 100.01, 1e-6);
    EXPECT_EQ(first->GetAveragingStatus(), 0);

    // This status is changed in the job behind the back of the helper. Storing the flags must
    // write the tried choice for the first one without overwriting it.
    write([&] { second->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Always, 0); });
    EXPECT_TRUE(average.Recalculate());
    EXPECT_TRUE(average.StoreUseFlags());
    EXPECT_NEAR(meanNorth(), 100.02, 1e-6);
    EXPECT_EQ(first->GetAveragingStatus(), ODM::DbTechnicalPointC::AS_Never);
    EXPECT_EQ(second->GetAveragingStatus(), ODM::DbTechnicalPointC::AS_Always) << "chosen elsewhere";
}

TEST_F(AverageTest, TwoMeasurementsAreComparedOrdinateByOrdinate)
{
    write([this] {
        auto* settings = job.GetJobObject();
        settings->SetAveragingMode(ODM::DbJobC::AM_AbsoluteDifferences);
        settings->SetAbsDiffLimitNorthing(0.03F);
        settings->SetAbsDiffLimitEasting(0.04F);
        settings->SetAbsDiffLimitHeight(0.05F);
    });
    struct CaseT {
        SDI::PositionC second;
        bool outside;
    };
    const auto withoutHeight = [](SDI::PositionC position) {
        auto system = position.GetCRS();
        system.SetHeightKind(SDI::CoordinateReferenceSystemC::HEIGHT_NONE);
        position.SetCRS(system);
        return position;
    };
    // A difference of exactly 0.03, 0.04 and 0.05 still passes; one millimetre more in a single
    // ordinate does not. A measurement without a height cannot be compared with one that has it
    // and counts as outside.
    for (const auto& [second, outside] : {CaseT{grid(5000000.03, 600000.04, 7.05), false},
                                          {grid(5000000.031, 600000, 7), true},
                                          {grid(5000000, 600000.041, 7), true},
                                          {grid(5000000, 600000, 7.051), true},
                                          {withoutHeight(grid(5000000, 600000)), true}}) {
        const auto first = measure(grid(5000000, 600000, 7));
        EXPECT_EQ(isOutside(second), outside) << second.GetOrd1() << " " << second.GetOrd2();
        write([&] {
            for (const auto& entry : average.GetListOfPoints())
                entry->GetTechnicalPoint()->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        });
    }
}

TEST_F(AverageTest, LimitsInTheGridCountForTheReceiverToo)
{
    useProjection();
    write([this] { job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_AbsoluteDifferences); });
    using CrsT = SDI::CoordinateReferenceSystemC;
    // The angles are in radians, about 49.8 degrees north and 14.3 degrees east.
    const auto received = [](double height) {
        return SDI::PositionC({CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL},
                              {0.87, 0.25, height});
    };
    const auto first = measure(received(300));
    // X, Y and Z differ by less than the limit of 7 cm.
    EXPECT_TRUE(isOutside(received(300.08)));
    write([&] { first->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); });
    SDI::PositionC sighted = received(300.08);
    CVT::ActiveCoordSysC().Convert2LocalGridPosition(sighted, sighted);
    EXPECT_FALSE(isOutside(sighted)) << "the same place, by the total station";
}

TEST_F(AverageTest, TheGeoidConnectsTheHeightsOfBothSensors)
{
    constexpr float UNDULATIONS[] = {45, 45, 45, 45};
    const std::string file = "\\Card\\FLAT.gem";
    // Binary mode matters: raw floats follow the text header and must not be changed on the way to
    // the file. Four values fill the grid of 2 by 2.
    std::ofstream(UTL::HostPath(file), std::ios::binary)
        << "MODEL 1\ntype geoid\ncoordinates 1\narea 0.7 0.1 0.9 0.3\nsize 2 2\n\n"
        << std::string(reinterpret_cast<const char*>(UNDULATIONS), sizeof UNDULATIONS);
    const CVT::GeoidModelC geoid("Flat", file, 2, 0);
    CVT::UtmPrjParamC zone;
    zone.SetZoneNumber(33);
    const CVT::ProjectionC projection("UTM", zone);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(
        {2, nullptr, &geoid, nullptr, &projection, nullptr, nullptr, nullptr, "UTM", 1, 0});
    const SDI::PositionC received({2, 0, 1}, {0.87, 0.25, 300});
    SDI::PositionC place;
    CVT::ActiveCoordSysC().Convert2LocalGridPosition(received, place);
    // The undulation is 45 everywhere, so the ellipsoidal 300 is 300 - 45 = 255 above the geoid.
    // At 255.2 the difference exceeds the limit of 5 cm.
    for (const double height : {255.0, 255.2}) {
        const SDI::PositionC sighted = grid(place.GetOrd1(), place.GetOrd2(), height);
        EXPECT_EQ(AverageHelperC::IsOnePlace(received, sighted, &job), height == 255) << height;
    }
}

}  // namespace FWK
