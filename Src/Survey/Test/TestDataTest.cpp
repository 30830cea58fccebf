/*
 * Replays the points of a job named TestData through two engines and checks that both see the same
 * point at the same time. The fixture fills that job with three points, and the test moves the
 * clock on by a second at a time.
 */
#include "../../Jobs/Test/JobTest.h"

#include "Survey/FWK_TestDataEngine.h"

namespace FWK {

namespace {

using SDI::PositionC;

class TestDataTest : public JobTest {
protected:
    void createTestData()
    {
        createJob("TestData");
        ODM::DbDatabaseC data;
        data.UseConnection(&connection);
        data.Open("TestData", ODM::DbDatabaseC::AS_Write);
        write([&] {
            // B is created before A, yet the test expects A first: the order of creation does not
            // count. The ordinate tells the points apart.
            for (const auto& [id, place, coordinateClass, status] :
                 {std::tuple(L"B", 2, PositionC::CLASS_NAVIGATED, 0),
                  {L"A", 1, PositionC::CLASS_REFERENCE, 0},
                  {L"C", 3, PositionC::CLASS_MEASURED, int(ODM::DbTechnicalPointC::ST_Deleted)}}) {
                auto* const named = ODM::DbAbstractPointC::CreateAbstractPoint(&data);
                named->SetPointId(id);
                auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&data);
                point->SetAbstractPoint(named);
                point->SetPosition(grid(place, 0));
                point->SetCoordinateClass(coordinateClass);
                point->ModifyStatus(status, 0);
            }
        });
    }

    /** Ordinate and class of what an engine sees now. */
    static std::pair<double, int> seen(const TestDataEngineC& engine)
    {
        PositionC position;
        SDI::GPSMeasDataC data;
        EXPECT_TRUE(engine.GetPosition(position, data));
        return {position.GetOrd1(), position.GetCoordinateClass()};
    }
};

TEST_F(TestDataTest, PointsAreReplayedOverAndOverForEverybody)
{
    TestDataEngineC first, second;
    EXPECT_FALSE(first.Start()) << "there is no such job";
    createTestData();
    ASSERT_TRUE(first.Start());
    // An engine that runs already refuses another start.
    EXPECT_FALSE(first.Start());
    // A was stored as a reference point and is replayed as a measured one.
    const std::pair measured(1., int(PositionC::CLASS_MEASURED));
    const std::pair navigated(2., int(PositionC::CLASS_NAVIGATED));
    EXPECT_EQ(seen(first), measured);
    // After one second B is on. The second engine starts now and sees B too, not the beginning.
    // After another second A is back, since C is deleted.
    driver.Wait(1000);
    ASSERT_TRUE(second.Start());
    EXPECT_EQ(seen(second), navigated);
    driver.Wait(1000);
    EXPECT_EQ(seen(first), measured) << "the deleted point is left out";
    // Stopping one engine must not stop the replay for the other.
    first.Stop();
    EXPECT_EQ(seen(second), measured);
    second.Stop();
    PositionC position;
    SDI::GPSMeasDataC data;
    EXPECT_FALSE(second.GetPosition(position, data));
}

}  // namespace

}  // namespace FWK
