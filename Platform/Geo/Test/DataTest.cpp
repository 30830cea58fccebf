/*
 * Checks that qualities, byte forms and parameter objects give back what was put into them, and
 * that bytes cut short or too long are refused. The position from measured() has a known
 * covariance, from which the expected qualities can be worked out by hand.
 */
#include <gtest/gtest.h>

#include "CVT_Parameters.h"
#include "SDI_Measurement.h"

namespace {

SDI::PositionC measured()
{
    SDI::PositionC position({3, 1, 2}, {5500000.123, 4500000.456, 301.5});
    position.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
    position.SetQuality({{0.04, 0, 0, 0.09, 0, 0.16}, 0.1, 7});
    return position;
}

TEST(PositionTest, QualityIsKnownOnlyForMeasuredOrdinates)
{
    float quality = 0;
    // The six numbers are the upper triangle of a symmetric matrix with 0.04, 0.09 and 0.16 on its
    // diagonal. Kind 1 gives 0.1 * sqrt(0.16) = 0.04, kind 3 takes the sum 0.29.
    EXPECT_TRUE(measured().CalculateCQ(1, quality));
    EXPECT_FLOAT_EQ(quality, 0.04F);
    EXPECT_TRUE(measured().CalculateCQ(3, quality));
    EXPECT_FLOAT_EQ(quality, 0.1F * std::sqrt(0.29F));
    EXPECT_FALSE(SDI::PositionC({3, 1, 2}, {1, 2, 3}).CalculateCQ(2, quality));
}

TEST(PositionTest, MeanIsAsGoodAsItsMeasurementsAgree)
{
    const auto errorOf = [](double error, int count, double distance) {
        SDI::MeanErrorC mean;
        for (int i = 0; i < count; ++i)
            mean.Add(error, 1 / (error * error), distance * distance);
        return mean.Get();
    };
    EXPECT_NEAR(errorOf(0.02, 2, 0.01), 0.02 / std::sqrt(2), 1e-6);
    // Division by the root of the count alone would give 0.02 / 60 = 0.0003; the result must stop
    // at 0.01.
    EXPECT_NEAR(errorOf(0.02, 3600, 0.02), 0.01, 1e-6) << "errors that all have in common stay";
    EXPECT_NEAR(errorOf(0.02, 20, 8), 8, 0.001) << "measured on the way";
    SDI::MeanErrorC mean;
    mean.Add(0.02, 1, 0);
    mean.Add(SDI::PositionC().GetCQ(SDI::PositionC::CQ_BOTH), 1, 0);
    EXPECT_TRUE(std::isinf(mean.Get()));
}

TEST(BytesTest, ReturnTheValueAndRefuseBrokenOnes)
{
    SDI::GPSMeasDataC data;
    data.SetTime({2400, 1234});
    data.SetSatInfo(14, 12);
    SDI::GPSMeasDataC back;
    const std::string bytes = API::ToBytes(data);
    ASSERT_TRUE(API::FromBytes(bytes, back));
    EXPECT_EQ(back, data);
    for (size_t size = 0; size < bytes.size(); ++size)
        EXPECT_FALSE(API::FromBytes(bytes.substr(0, size), back));
    EXPECT_FALSE(API::FromBytes(bytes + "x", back));

    const SDI::PositionC position = measured();
    SDI::PositionC same;
    ASSERT_TRUE(API::FromBytes(API::ToBytes(position), same));
    EXPECT_EQ(same, position);
}

TEST(ParameterTest, ComeBackFromTheirKindAndBytes)
{
    CVT::LambertPrjParamC lambert;
    lambert.SetPhi0(0.31);
    lambert.SetFalseE(250000);
    const auto back = CVT::PrjParamC::FromBytes(lambert.GetKind(), lambert.ToBytes());
    ASSERT_TRUE(back);
    EXPECT_EQ(*back, lambert);
    EXPECT_NE(CVT::MercatorPrjParamC(), static_cast<const CVT::PrjParamC&>(lambert));
    // The kind travels beside the bytes, so bytes read under another kind must yield no object.
    EXPECT_FALSE(CVT::PrjParamC::FromBytes(CVT::PRJ_UTM, lambert.ToBytes()));
    EXPECT_FALSE(CVT::TrfParamC::FromBytes(CVT::TRF_UNDEFINED, ""));
}

}  // namespace
