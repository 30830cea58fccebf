/*
 * Checks the lookups that find points, lines, codes and measurements in a job, and the conversion
 * between stored positions and geometry points. Each test writes a few records through the fixture
 * and then asks the common functions for them. Most lookups are also asked for something that must
 * not be found, and then have to return a null reference or false. Records come into being inside
 * write(), while the lookups run after it.
 */
#include "JobTest.h"

#include "Coding/FWK_CodesIterator.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Settings/FWK_ConfigCoding.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using DB = DBCommonFunctionsC;
using CodeT = ODM::DbCodeDescriptorC;
using PositionT = SDI::PositionC;

class LookUpTest : public JobTest {};

TEST_F(LookUpTest, AveragedPointIsTheMainOneOnlyWhileTheJobAverages)
{
    ODM::DbTechnicalPointRefC averaged;
    ODM::DbTechnicalPointRefC measured;
    write([&] {
        averaged = addPoint(L"P1", PositionT::CLASS_AVERAGED);
        measured = addPoint(L"P1", PositionT::CLASS_MEASURED);
    });
    // Both records share the id P1, so the job's averaging mode alone decides which of them is the
    // main one.
    EXPECT_EQ(DB::GetMain(L"P1", &job), averaged);
    write([&] { job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    EXPECT_EQ(DB::GetMain(L"P1", &job), measured);
    EXPECT_TRUE(DB::GetMain(L"P1", nullptr).IsNull());
}

TEST_F(LookUpTest, PointIsFoundByIdAndClass)
{
    // Sixteen characters are the longest id that can be looked up; with the Q appended it has
    // seventeen and is not found, although a point was added under it.
    const StringC longest = L"ABCDEFGHIJKLMNOP";
    write([&] {
        addPoint(longest, PositionT::CLASS_MEASURED);
        addPoint(longest + L"Q", PositionT::CLASS_MEASURED);
    });
    EXPECT_TRUE(DB::CheckIfTechPointExists(longest, DB::ALL_CLASSES, &job, false));
    EXPECT_FALSE(DB::CheckIfTechPointExists(longest + L"Q", DB::ALL_CLASSES, &job, false));
    // The lookup filters by class flags, so the coordinate class is converted first.
    const unsigned long reference = DB::MapCC2CCF(PositionT::CLASS_REFERENCE);
    EXPECT_FALSE(DB::CheckIfTechPointExists(longest, reference, &job, true)) << "and no message comes";

    unsigned long message = 0;
    // The answer has to be ready before the lookup, which this time finds the point and reports
    // it.
    answer(1, &message);
    EXPECT_TRUE(DB::CheckIfTechPointExists(longest, DB::ALL_CLASSES, &job, true));
    EXPECT_EQ(message, MSG_NR_ALREADY_EXISTS);
}

TEST_F(LookUpTest, LineIsFoundByItsWholeId)
{
    ODM::DbFeatureRefC line;
    write([&] {
        // Added first, so a search that compared just the beginning would come upon this line
        // before the right one.
        addLine(L"Kerb 1");
        line = addLine(L"Kerb");
    });
    EXPECT_EQ(DB::CheckIfFeatureExistsRef(L"Kerb", &job, false), line);
    EXPECT_TRUE(DB::CheckIfFeatureExistsRef(L"Ker", &job, false).IsNull());
    EXPECT_TRUE(DB::CheckIfFeatureExistsRef(L"", &job, false).IsNull());
}

TEST_F(LookUpTest, CodeIsFoundByItsUse)
{
    ODM::DbCodeDescriptorRefC tree;
    ODM::DbCodeDescriptorRefC kerb;
    write([&] {
        tree = addCode(L"TREE", CodeT::IUK_PointCode);
        kerb = addCode(L"KERB", CodeT::IUK_LineCode);
    });
    unsigned long id = 0;
    EXPECT_EQ(DB::GetCode(L"TREE", CodeT::IUK_PointCode, false, &job, true, &id), tree);
    // The last argument hands back the unique id of the code found.
    EXPECT_EQ(id, tree->GetUniqueId());
    // With the third argument true, the text is taken as the unique string of a code instead of
    // its plain id.
    EXPECT_EQ(DB::GetCode(CodesIteratorC::CreateUniqueString(tree), CodeT::IUK_PointCode, true, &job, false),
              tree);
    EXPECT_TRUE(DB::GetCode(L"TREE", CodeT::IUK_FreeCode, false, &job, false, &id).IsNull());
    // A search without result sets the id back to 0, so the one from the earlier hit does not
    // linger.
    EXPECT_EQ(id, 0u);
    EXPECT_TRUE(DB::GetCode(StringC(0, NONE_TOK), CodeT::IUK_PointCode, false, &job, false).IsNull());

    ConfigCodingModelC coding;
    coding.SetLinework(CL_Off);
    // The lookup works with the stored settings, so the change takes effect after saving.
    ASSERT_TRUE(coding.SaveData());
    // With the fifth argument true, line codes are hidden while linework is off; with false, the
    // next call finds the same code regardless.
    EXPECT_TRUE(DB::GetCode(L"KERB", CodeT::IUK_LineCode, false, &job, true).IsNull());
    EXPECT_EQ(DB::GetCode(L"KERB", CodeT::IUK_LineCode, false, &job, false), kerb);
    coding.SetLinework(CL_On);
    ASSERT_TRUE(coding.SaveData());
    EXPECT_EQ(DB::GetCode(L"KERB", CodeT::IUK_LineCode, false, &job, true), kerb);
}

TEST_F(LookUpTest, CodeOfAPointAndWhetherThereAreAny)
{
    ODM::DbTechnicalPointRefC point;
    EXPECT_FALSE(DB::CheckCodeExists(&job, ODM::DbCodeInstanceC::COT_AbstractPoint));
    write([&] {
        point = addPoint(L"P1", PositionT::CLASS_MEASURED);
        auto* instance = addCode(L"TREE", CodeT::IUK_PointCode)->CreateCodeInstance();
        // The code belongs to the abstract point, which addPoint() has just put into the map. The
        // technical point reaches it from there, as the check on TREE shows.
        instance->SetOwner(points[L"P1"], ODM::DbCodeInstanceC::COT_AbstractPoint);
    });
    EXPECT_TRUE(DB::CheckCodeExists(&job, ODM::DbCodeInstanceC::COT_AbstractPoint));
    EXPECT_FALSE(DB::CheckCodeExists(&job, ODM::DbCodeInstanceC::COT_Feature));
    EXPECT_EQ(DB::GetCodeDescriptor(point)->GetCodeId(), L"TREE");
    EXPECT_TRUE(DB::GetCodeDescriptor(ODM::DbFeatureRefC()).IsNull());
}

TEST_F(LookUpTest, MeasurementsOfAPointAreToldApart)
{
    ODM::DbTechnicalPointRefC point;
    EXPECT_FALSE(DB::HasOptoInstrumentSetup(&job));
    write([&] {
        point = addPoint(L"P1", PositionT::CLASS_MEASURED);
        ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(&job);
        ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job)->SetResultTechPoint(point);
    });
    EXPECT_TRUE(DB::HasOptoInstrumentSetup(&job));
    ODM::DbOptoMeasurementRefC measurement;
    SDI::OptoMeasDataC data;
    // Starts as true, so that the false expected below must come from the call.
    bool more = true;
    EXPECT_TRUE(DB::GetOptoMeasurmentForTechPnt(&job, point, measurement, data, more));
    EXPECT_FALSE(more);
    write([&] { ODM::DbOptoMeasurementC::CreateOptoMeasurement(&job)->SetResultTechPoint(point); });
    EXPECT_TRUE(DB::GetOptoMeasurmentForTechPnt(&job, point, measurement, data, more));
    // A second measurement now leads to the same point, and the flag says that the one returned is
    // not alone.
    EXPECT_TRUE(more);
    EXPECT_FALSE(DB::GetOptoMeasurmentForTechPnt(&job, {}, measurement, data, more));
}

TEST_F(LookUpTest, GeometryPointLeadsBackToItsPoint)
{
    ODM::DbTechnicalPointRefC point;
    write([&] { point = addPoint(L"P1", PositionT::CLASS_MEASURED, grid(10, 20, 30)); });
    CVT::TransformationSetC none;
    none.SetKind(1);
    CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);

    GMP::Point3DC shown;
    ASSERT_TRUE(DB::MapTechPoint2GeoPoint(point, shown));
    // X takes the east value, 20, and Y the north value, 10, so the first two ordinates change
    // places.
    EXPECT_EQ(shown.GetX(), 20);
    EXPECT_EQ(shown.GetY(), 10);
    EXPECT_EQ(shown.GetZ(), 30);
    EXPECT_EQ(DB::GetTechPointRefFromPoint3DC(&shown, &job), point);
    EXPECT_TRUE(DB::GetTechPointRefFromPoint3DC(nullptr, &job).IsNull());
}

TEST_F(LookUpTest, GeometryPointOfAPositionWithFewerOrdinates)
{
    SDI::PositionC position({2, 0, 0}, {0.8, 0.2, 99});
    GMP::Point3DC shown;
    ASSERT_TRUE(DB::MapPosition2GeoPoint(position, shown));
    EXPECT_EQ(shown.GetX(), 0.2);
    // The third ordinate is 99, but this coordinate system does not use it, so the height becomes
    // NaN and not 99.
    EXPECT_TRUE(GMP::IsNAN(shown.GetZ()));

    position.SetCRS({4, 0, 1});
    ASSERT_TRUE(DB::MapPosition2GeoPoint(position, shown));
    // The same numbers now count as a height alone. The 0.2 from the call before is overwritten
    // with NaN.
    EXPECT_TRUE(GMP::IsNAN(shown.GetX()));
    EXPECT_EQ(shown.GetZ(), 99);

    position.SetCRS({0, 0, 0});
    // A position whose system is not set cannot be converted at all, and the call says so.
    EXPECT_FALSE(DB::MapPosition2GeoPoint(position, shown));
}

}  // namespace

}  // namespace FWK
