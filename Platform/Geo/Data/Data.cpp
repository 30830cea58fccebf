/*
 * Holds the calculations behind measured data: the quality of coordinates, mean errors of averaged
 * values, GPS time, antenna heights and the comparison of corrections. A position derives its
 * quality from a cofactor matrix scaled by a mean error, and status bits tell which parts of the
 * matrix count. Unknown quality shows up as infinity or as a result of false, not as zero.
 */
#include <algorithm>
#include <cmath>
#include <limits>

#include "SDI_Measurement.h"

namespace SDI {

namespace {

constexpr long long MILLISECONDS_PER_WEEK = 7LL * 86400 * 1000;

}  // namespace

// The error in the plane is split evenly between north and east so that CalculateCQ gives it back:
// 0.02 becomes 0.0002 for each, and the root of their sum is 0.02 again. A value that is not
// finite leaves its status bits unset, which marks that part as unknown.
CoordinateQualityC::CoordinateQualityC(double place, double height) : m_MeanError(1)
{
    if (std::isfinite(place)) {
        m_QMatrix.SetNN(place * place / 2);
        m_QMatrix.SetEE(place * place / 2);
        m_Status |= QUALITY_NORTH | QUALITY_EAST;
    }
    if (std::isfinite(height)) {
        m_QMatrix.SetUU(height * height);
        m_Status |= QUALITY_HEIGHT;
    }
}

// Collects the weighted sums that Get needs, so single measurements need not be kept. The argument
// square enters as it is, while error is squared here.
void MeanErrorC::Add(double error, double weight, double square)
{
    const double variance = error * error;
    m_dWeights += weight;
    m_dSquares += weight * square;
    m_dVarianceOfOne += weight * variance;
    m_dVarianceOfMean += weight * weight * variance;
}

// Takes the largest of three variances: that of the weighted mean, a quarter of the average single
// variance, and the scatter beyond what the single errors explain. With 16 measurements of error
// 2, weight 1 and square 0, the mean alone would give 0.25, but the quarter gives 1, so the result
// is 1. Without weights it is infinite.
double MeanErrorC::Get() const
{
    if (m_dWeights == 0 || !std::isfinite(m_dVarianceOfOne))
        return std::numeric_limits<double>::infinity();
    const double one = m_dVarianceOfOne / m_dWeights;
    return std::sqrt(
        std::max({m_dVarianceOfMean / (m_dWeights * m_dWeights), one / 4, m_dSquares / m_dWeights - one}));
}

int PositionC::GetNumOfDimensions() const
{
    switch (m_CRS.GetSystemKind()) {
    case CoordinateReferenceSystemC::SYSTEM_NONE:
        return 0;
    case CoordinateReferenceSystemC::SYSTEM_HEIGHT_ONLY:
        return 1;
    default:
        return m_CRS.GetHeightKind() == CoordinateReferenceSystemC::HEIGHT_NONE ? 2 : 3;
    }
}

// Each requested part must have its status bits, or the result is false and quality stays
// untouched.
bool PositionC::CalculateCQ(int kind, float& quality) const
{
    using QualityT = CoordinateQualityC;
    const unsigned needed = (kind & CQ_HEIGHT ? QualityT::QUALITY_HEIGHT : 0U) |
                            (kind & CQ_POSITION ? QualityT::QUALITY_NORTH | QualityT::QUALITY_EAST : 0U);
    const double meanError = m_Quality.GetMeanError();
    if (!needed || (m_Quality.GetStatus() & needed) != needed || meanError == 0)
        return false;
    const QMatrixC& matrix = m_Quality.GetQMatrix();
    const double sum =
        (kind & CQ_HEIGHT ? matrix.GetUU() : 0) + (kind & CQ_POSITION ? matrix.GetNN() + matrix.GetEE() : 0);
    quality = static_cast<float>(meanError * std::sqrt(sum));
    return true;
}

float PositionC::GetCQ(int kind) const
{
    float quality = 0;
    return CalculateCQ(kind, quality) ? quality : std::numeric_limits<float>::infinity();
}

long long GPSTimeC::GetTotal() const
{
    return m_uWeek * MILLISECONDS_PER_WEEK + static_cast<long long>(m_ulMilliseconds);
}

GPSTimeC GPSTimeC::FromTotal(long long milliseconds)
{
    // Times before the start of week 0 become its first millisecond. A total of 604800500 gives
    // week 1 and 500 milliseconds, which GetTotal turns back.
    milliseconds = std::max(milliseconds, 0LL);
    return {static_cast<unsigned short>(milliseconds / MILLISECONDS_PER_WEEK),
            static_cast<unsigned long>(milliseconds % MILLISECONDS_PER_WEEK)};
}

float GPSAntHeightC::GetVertAntHeight() const
{
    if (!m_bSlope)
        return m_fHeight;
    // A slope height is the long side of a right triangle: 1.3 with an offset of 0.5 gives 1.2. A
    // slope shorter than the offset gives 0 instead of the root of a negative number.
    return std::sqrt(std::max(m_fHeight * m_fHeight - m_HorizontalOffset * m_HorizontalOffset, 0.0F));
}

bool GPSMeasDataC::GetSatInfo(unsigned& tracked, unsigned& used) const
{
    if (!m_oSatInfo)
        return false;
    tracked = m_oSatInfo->tracked;
    used = m_oSatInfo->used;
    return true;
}

bool OptoCorrectionDataC::IsEqual(const OptoCorrectionDataC& other) const
{
    // The limit is absolute and the same for all values, whatever their unit. A value that is not
    // a number makes two records unequal, even a record and itself.
    constexpr double SAME = 1e-7;
    const auto values = [](const OptoCorrectionDataC& data) {
        return std::array<double, 11>{data.m_AtmoshericPPM,
                                      data.m_HeightReductionPPM,
                                      data.m_ProjectionPPM,
                                      data.m_IndividualPPM,
                                      data.m_DryTemp,
                                      data.m_WetTemp,
                                      data.m_Pressure,
                                      data.m_RefractionCoefficient,
                                      data.m_OffsetCentralMeridian,
                                      data.m_ScaleFactorCentralMeridian,
                                      data.m_ReferenceRadius};
    };
    return std::ranges::equal(values(*this), values(other),
                              [](double a, double b) { return std::fabs(a - b) <= SAME; });
}

void VersionInfoC::buildVersionInfo(unsigned version, unsigned release, unsigned build, unsigned special,
                                    unsigned further)
{
    m_uVersion = version;
    m_uRelease = release;
    m_uBuild = build;
    m_uSpecial = special;
    m_uFurther = further;
}

}  // namespace SDI
