#include "../../Jobs/Test/JobTest.h"

#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_CopyPointHelper.h"

namespace FWK {

namespace {

using PositionT = SDI::PositionC;

class CopyPointTest : public JobTest {
protected:
    CopyPointTest()
    {
        createJob("Office");
        office.UseConnection(&connection);
        office.Open("Office", ODM::DbDatabaseC::AS_Write);
    }

    ODM::DbTechnicalPointRefC add(const StringC& id, PositionT::CoordinateClassEnumT coordinateClass,
                                  double north = 10)
    {
        ODM::DbTechnicalPointRefC point;
        write([&] { point = addPoint(id, coordinateClass, grid(north, 0)); });
        return point;
    }

    bool copy(const ODM::DbTechnicalPointRefC& point, bool asControlPoint = false)
    {
        return helper.CopyPointToDestinationDb(point, copied, count, asControlPoint);
    }

    double northOf(const StringC& id) const
    {
        return DBCommonFunctionsC::GetMain(id, &office)->GetPosition().GetOrd1();
    }

    ODM::DbDatabaseC office;
    CopyPointHelperC helper{&job, &office};
    ODM::DbTechnicalPointRefC copied;
    unsigned short count = 0;
};

TEST_F(CopyPointTest, OneAnswerHoldsForAllPointsThatAreThere)
{
    for (const wchar_t* id : {L"A", L"B"})
        EXPECT_TRUE(copy(add(id, PositionT::CLASS_CONTROL, 1)));
    unsigned long question = 0;
    answer(6, &question);
    for (const auto* id : {L"A", L"B"}) {
        const auto point = DBCommonFunctionsC::GetMain(id, &job);
        write([&] { point->SetPosition(grid(2, 0)), point->SetCoordinateClass(PositionT::CLASS_CONTROL); });
        EXPECT_FALSE(copy(point));
        EXPECT_EQ(northOf(id), 1);
        EXPECT_TRUE(copied.IsNull());
    }
    EXPECT_EQ(question, MSG_OVERWRITE_POINT);
    EXPECT_EQ(count, 2);
    helper.SetOverwrittingState(CopyPointHelperC::OB_Overwrite);
    EXPECT_TRUE(copy(DBCommonFunctionsC::GetMain(L"A", &job)));
    EXPECT_EQ(northOf(L"A"), 2);
}

TEST_F(CopyPointTest, MeasurementsOfAnAverageComeTogether)
{
    const auto measured = add(L"A", PositionT::CLASS_MEASURED, 10);
    add(L"A", PositionT::CLASS_MEASURED, 10.02);
    add(L"A", PositionT::CLASS_AVERAGED, 77);
    write([this] {
        office.GetJobObject()->SetAvgLimitPos(1);
        office.GetJobObject()->SetAvgLimitHgt(1);
    });
    EXPECT_TRUE(copy(measured));
    EXPECT_EQ(count, 4);
    EXPECT_NEAR(northOf(L"A"), 10.01, 1e-6) << "the job forms its own mean";

    EXPECT_TRUE(copy(measured, true));
    EXPECT_EQ(copied->GetCoordinateClass(), PositionT::CLASS_CONTROL);
    EXPECT_EQ(northOf(L"A"), 77);
}

TEST_F(CopyPointTest, CodeComesWithItsValues)
{
    using AttributeT = ODM::DbCodeAttributeDescriptorC;
    const auto point = add(L"A", PositionT::CLASS_MEASURED);
    write([&] {
        const auto code = addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_PointCode);
        auto* height = AttributeT::CreateCodeAttributeDescriptor(&job);
        height->SetCodeDescriptor(code);
        height->SetValueType(ODM::DbVariantC::VT_Long);
        auto* instance = code->CreateCodeInstance();
        instance->SetOwner(point->GetAbstractPoint(), ODM::DbCodeInstanceC::COT_AbstractPoint);
        auto* value = height->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        value->SetAttributeValue({ODM::DbVariantC::VT_Long, 12});
    });
    EXPECT_TRUE(copy(point));
    const auto code = DBCommonFunctionsC::GetCodeDescriptor(copied);
    ASSERT_TRUE(code.IsInDB());
    EXPECT_EQ(code->GetCodeId(), L"TREE");
    const auto value = ODM::DbCodeAttributeInstanceExtentC(&office).SelectElement(nullptr);
    EXPECT_EQ(value->GetAttributeValue().GetLongVal(), 12);
    EXPECT_EQ(ODM::DbCodeAttributeDescriptorExtentC(&office).Cardinality(), 1u);
}

}  // namespace

}  // namespace FWK
