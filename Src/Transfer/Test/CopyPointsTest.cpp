#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointWords.h"
#include "Transfer/FWK_CpyPntsBtwnJobs.h"

namespace FWK {

namespace {

using SDI::PositionC;

class CopyPointsTest : public InstrumentTest {
protected:
    CopyPointsTest()
    {
        for (const auto device : {AppSystemInfoC::MEM_Card, AppSystemInfoC::MEM_Internal}) {
            ODM::DbDatabaseInfoC info;
            JobManagementControllerC::CreateDefaultJob(&info, device);
            jobs.push_back(std::make_unique<JobHelperC>());
            jobs.back()->Open(info, device, ODM::DbJobC::JK_Job);
        }
    }

    void add(int job, const StringC& id, PositionC::CoordinateClassEnumT pointClass, double east)
    {
        ODM::DbDatabaseC* const database = jobs[job]->GetDatabase();
        TransactionManagerC::Write([&] {
            auto name = DBCommonFunctionsC::GetAbstractPoint(id, database);
            if (name.IsNull()) {
                name = ODM::DbAbstractPointC::CreateAbstractPoint(database);
                name->SetPointId(id);
            }
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(database);
            PositionC position({3, 1, 1}, {100, east, 5});
            position.SetCoordinateClass(pointClass);
            point->SetPosition(position);
            point->SetAbstractPoint(name);
        });
    }

    /** East ordinates of the points in the second job that are not deleted. */
    std::vector<double> eastings()
    {
        std::vector<double> all;
        TransactionManagerC::Read([&] {
            ODM::DbTechnicalPointIteratorC place;
            for (ODM::DbTechnicalPointExtentC(jobs[1]->GetDatabase()).SetupIterator(place); place.Not_done();
                 place.Advance())
                all.push_back(place.GetElement()->GetPosition().GetOrd2());
        });
        std::ranges::sort(all);
        return all;
    }

    std::vector<std::unique_ptr<JobHelperC>> jobs;
};

}  // namespace

TEST_F(CopyPointsTest, AnswerForAllHoldsForOneClass)
{
    for (const double place : {1.0, 2.0, 3.0})
        add(0, StringC().Format("C%g", place), PositionC::CLASS_CONTROL, place);
    for (const double place : {1.0, 2.0})
        add(1, StringC().Format("C%g", place), PositionC::CLASS_CONTROL, 10 * place);

    auto* const page = open(new CpyPntsBtwnJobsControllerC);
    // The target is the job of the internal memory.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.F(6);
    driver.F(1);
    const auto copy = [&](int key) {
        unsigned long question = 0;
        unsigned long result = 0;
        driver.AtModal([&] {
            question = driver.Screen().box->number;
            answer(4, &result);
            driver.F(key);
        });
        driver.F(1);
        EXPECT_EQ(question, MSG_OVERWRITE_POINT);
        EXPECT_EQ(result, MSG_POINTS_COPIED);
        return eastings();
    };
    constexpr int NO_ALL = 5, YES_ALL = 3;
    EXPECT_EQ(copy(NO_ALL), (std::vector<double>{3, 10, 20}));
    EXPECT_EQ(copy(YES_ALL), (std::vector<double>{1, 2, 3}));
    page->Close(EC_KEY_QUIT);
}

TEST_F(CopyPointsTest, MeasurementsOfAMeanComeOnceAndSayThatTheyAreCopies)
{
    for (const double place : {1.0, 1.002})
        add(0, L"M", PositionC::CLASS_MEASURED, place);
    add(0, L"M", PositionC::CLASS_AVERAGED, 1.001);
    open(new CpyPntsBtwnJobsControllerC);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.F(6);
    driver.F(1);
    answer(4);
    driver.F(1);
    EXPECT_EQ(eastings().size(), 3u) << "two measurements and their mean";
    const auto copy = DBCommonFunctionsC::CheckIfTechPointExistsRef(
        L"M", DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_MEASURED), jobs[1]->GetDatabase(), false);
    EXPECT_EQ(SourceText(copy->GetPosition().GetCoordinateSourcePos()), L"Copied");
}

}  // namespace FWK
