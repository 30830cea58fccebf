/*
 * Stores measured points in a job and checks what is left in the database, in the model and on the
 * screen. The fixture's store passes an id and coordinates through the results object, which
 * afterwards gives access to the stored point. Mean values and messages depend on the points
 * stored earlier in the same test.
 */
#include "StoreTest.h"

#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

namespace {

using PointStoreTest = StoreTest;

TEST_F(PointStoreTest, PointIsStoredWithWhatBelongsToIt)
{
    model->SetAnnotationControl(1, 1);
    model->SetAnnotation(1, L"at the fence");
    model->SetPointResult(ODM::DbPointResultC());
    // An arbitrary source that must be found again in the stored position.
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
    ODM::DbTechnicalPointGenResultAccessorC notes;
    notes.AttachTechPointGenResult(point);
    StringC note;
    ODM::DbTechnicalPointGenResultAccessorC::AnnotationKindT kind{};
    notes.GetPointAnnotation(1, note, kind);
    EXPECT_EQ(note, L"at the fence");
    // Storing empties the note for the next point, but keeps its text as the last one, from where
    // it can be fetched again.
    EXPECT_EQ(model->GetAnnotation(1), L"");
    EXPECT_EQ(model->GetLastAnnotation(1), L"at the fence");
}

TEST_F(PointStoreTest, FurtherMeasurementsAreAveraged)
{
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits); });
    ASSERT_TRUE(store(L"A", 10, 0));
    // A single measurement has no mean, whatever the mode of the job.
    EXPECT_EQ(results.GetPointAveragingState(), ODM::DbJobC::AM_None);
    EXPECT_TRUE(results.ShowPointStoreMessage());
    EXPECT_EQ(driver.Screen().pageMessage, L"Point A stored");

    ASSERT_TRUE(store(L"A", 10.02, 0));
    EXPECT_EQ(results.GetPointAveragingState(), ODM::DbJobC::AM_Limits);
    EXPECT_FALSE(results.IsPointAveragingOutOfLimit());
    EXPECT_FALSE(results.ShowPointStoreMessage());
    // The main point of the id is now the mean of 10 and 10.02.
    EXPECT_NEAR(DBCommonFunctionsC::GetMain(L"A", job)->GetPosition().GetOrd1(), 10.01, 1e-6);

    ASSERT_TRUE(store(L"A", 99, 0));
    EXPECT_TRUE(results.IsPointAveragingOutOfLimit());
    // 99 is stored but lies outside the limits, so the mean stays at 10.01.
    EXPECT_NEAR(DBCommonFunctionsC::GetMain(L"A", job)->GetPosition().GetOrd1(), 10.01, 1e-6);
}

TEST_F(PointStoreTest, FailedStoreLeavesNothing)
{
    // Fails in the middle of Store, at the measurement data, so whatever was written before has to
    // be undone.
    struct RefusingC : MeasResultsC {
        bool StoreMeasData(ODM::DbTechnicalPointC*, bool) override { return false; }
    } refusing;
    const auto line = addLine(L"Open");
    open().OpenLine(line);
    refusing.SetModel(model.get());
    model->SetPointId(L"A");
    model->SetPosition(grid(1, 2));
    EXPECT_FALSE(refusing.Store());
    EXPECT_EQ(countPoints(), 0u);
    EXPECT_TRUE(refusing.GetTechPointRef().IsNull());
    // The line opened beforehand must survive the failed store.
    EXPECT_TRUE(open().IsLineOpen(line));
}

}  // namespace

}  // namespace FWK
