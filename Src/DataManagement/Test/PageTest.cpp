#include "DataTest.h"

#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

namespace {

constexpr int YES = 4;

class DataPageTest : public DataTest {
protected:
    using DataTest::DataTest;
    ODM::DbTechnicalPointRefC point(const StringC& id) const { return DBCommonFunctionsC::GetMain(id, &job); }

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
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_NR_ALREADY_EXISTS);

    enter(L"Point id", L"NEW");
    driver.F(1);
    EXPECT_EQ(rows(), "[NEW] OLD");
    const auto position = point(L"NEW")->GetPosition();
    EXPECT_EQ(position.GetOrd1(), 200);
    EXPECT_EQ(position.GetOrd2(), 100);
    EXPECT_EQ(position.GetNumOfDimensions(), 3);
    EXPECT_EQ(position.GetCoordinateClass(), PointT::CLASS_CONTROL);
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
    EXPECT_EQ(rows(), "[Point0002] Point0001");
}

TEST_F(DataPageTest, EditedPointKeepsWhatWasNotTouched)
{
    write([&] { addPoint(L"A", PointT::CLASS_CONTROL, grid(1.23456789, 2, 3)); });
    openData();
    driver.F(3);
    enter(L"Point id", L"B");
    driver.F(1);
    EXPECT_EQ(rows(), "[B]");
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd1(), 1.23456789);

    driver.F(3);
    enter(L"Northing", L"7");
    driver.F(1);
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd1(), 7);
    EXPECT_EQ(point(L"B")->GetPosition().GetOrd3(), 3);
}

TEST_F(DataPageTest, MeasurementJoinsTheAverageOfItsNewId)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_MEASURED, grid(10, 0));
        addPoint(L"B", PointT::CLASS_MEASURED, grid(10.01, 0));
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits);
    });
    openData();
    driver.Type(L"A");
    driver.F(3);
    enter(L"Point id", L"B");
    unsigned long question = 0;
    answer(YES, &question);
    driver.F(1);
    EXPECT_EQ(question, MSG_AVERAGE_WITH_POINT);
    EXPECT_EQ(rows(), "[B]");
    EXPECT_EQ(point(L"B")->GetCoordinateClass(), PointT::CLASS_AVERAGED);
}

TEST_F(TotalStationPageTest, CorrectedReflectorHeightLowersThePoint)
{
    ODM::DbOptoMeasurementRefC measurement;
    write([&] {
        measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job);
        SDI::OptoMeasDataC data;
        data.SetReflectorHeight(1.5F);
        data.SetHeightDiff(2);
        measurement->SetOptoMeasData(data);
        measurement->SetResultTechPoint(addPoint(L"A", PointT::CLASS_MEASURED, grid(1, 2, 3)));
    });
    openData();
    driver.F(3);
    driver.F(6);
    enter(L"Reflector height", L"1.6");
    driver.F(6);
    driver.F(6);
    enter(L"Note 1", L"at the fence");
    driver.F(1);
    EXPECT_NEAR(point(L"A")->GetPosition().GetOrd3(), 2.9, 1e-6);
    EXPECT_NEAR(measurement->GetOptoMeasData().GetHeightDiff(), 1.9, 1e-6);
    StringC note;
    ODM::DbTechnicalPointGenResultAccessorC::AnnotationKindT kind{};
    ODM::DbTechnicalPointGenResultAccessorC annotations;
    const auto stored = point(L"A");
    annotations.AttachTechPointGenResult(stored);
    annotations.GetPointAnnotation(0, note, kind);
    EXPECT_EQ(note, L"at the fence");
}

TEST_F(DataPageTest, ControlPointsCannotShareAnId)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL);
        addPoint(L"B", PointT::CLASS_CONTROL);
    });
    openData();
    driver.Type(L"A");
    driver.F(3);
    enter(L"Point id", L"B");
    unsigned long refused = 0;
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_POINT_CLASS_EXISTS);
    EXPECT_TRUE(point(L"A").IsInDB());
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
        stored.SetPointIdRadius(centre);
        stored.SetRadius(10);
    });
    openData();
    EXPECT_EQ(rows(), "[A]");
    answer(YES);
    driver.F(4);
    EXPECT_EQ(rows(), "[FAR]");
}

}  // namespace FWK
