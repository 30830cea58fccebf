/*
 * Corrects places by a value interpolated from the residuals of control points. The constructor
 * drops repeated points and, for the multiquadric distribution, solves a linear system that
 * overwrites the residuals with factors, so what a stored residual means depends on
 * m_eDistribution. Both directions take their correction from at: forward adds it once, backward
 * searches for the place that forward would bring here.
 */
#include "Residuals.h"

#include <algorithm>
#include <cmath>

namespace CVT {

namespace {

/** A place nearer than this, in metres, counts as the control point itself. */
constexpr double SAME_PLACE = 1e-6;

// Measured in plan only; heights have no influence on the weights.
double distance(const PlaceC& a, const PlaceC& b)
{
    return std::hypot(a.first - b.first, a.second - b.second);
}

// At distance 4 the weights are 1/16, 1/8 and, by default, 1/4. The distance must not be 0, which
// at rules out beforehand.
double weightOf(double distance, TransformationSetC::ResidualDistributionT distribution)
{
    switch (distribution) {
    case TransformationSetC::RESIDUALS_INVERSE_DISTANCE_2:
        return 1 / (distance * distance);
    case TransformationSetC::RESIDUALS_INVERSE_DISTANCE_32:
        return 1 / (distance * std::sqrt(distance));
    default:
        return 1 / distance;
    }
}

}  // namespace

ResidualsC::ResidualsC(const std::vector<PointC>& points,
                       TransformationSetC::ResidualDistributionT distribution)
    : m_eDistribution(distribution)
{
    // Of several points at one place the first wins. Two of them would give the multiquadric
    // system two nearly equal rows, and no usable solution.
    for (const PointC& point : points)
        if (std::none_of(m_vPoints.begin(), m_vPoints.end(), [&point](const PointC& known) {
                return distance(known.place, point.place) < SAME_PLACE;
            }))
            m_vPoints.push_back(point);
    // A single control point has no distances: its residual holds everywhere.
    if (m_vPoints.size() < 2)
        m_eDistribution = TransformationSetC::RESIDUALS_INVERSE_DISTANCE;
    if (m_eDistribution == TransformationSetC::RESIDUALS_MULTIQUADRIC)
        solveMultiquadric();
}

/**
 * Replaces the residuals by the factors of the distances that, with a constant, give every control point its
 * residual. The factors sum to 0: far away the distances cancel out.
 */
void ResidualsC::solveMultiquadric()
{
    // One unknown for each point and one for the constant. For two points 10 apart with residuals
    // 0 and 2, the factors become 0.1 and -0.1 and the constant 1; halfway between them the
    // distances cancel and 1 is left.
    const size_t points = m_vPoints.size(), count = points + 1;
    std::vector<std::vector<double>> rows(count, std::vector<double>(count, 1));
    std::vector<PlaceC> values(count);
    for (size_t i = 0; i < points; ++i) {
        for (size_t k = 0; k < points; ++k)
            rows[i][k] = distance(m_vPoints[i].place, m_vPoints[k].place);
        values[i] = m_vPoints[i].residual;
    }
    // The last row keeps its ones and has the value 0: this is the equation that makes the factors
    // sum to 0.
    rows[points][points] = 0;
    // Gauss-Jordan elimination. The row exchange is indispensable, since the diagonal starts with
    // zeros, the distance of each point from itself.
    for (size_t i = 0; i < count; ++i) {
        size_t pivot = i;
        for (size_t row = i + 1; row < count; ++row)
            if (std::fabs(rows[row][i]) > std::fabs(rows[pivot][i]))
                pivot = row;
        std::swap(rows[pivot], rows[i]);
        std::swap(values[pivot], values[i]);
        for (size_t row = 0; row < count; ++row) {
            if (row == i)
                continue;
            const double part = rows[row][i] / rows[i][i];
            for (size_t k = i; k < count; ++k)
                rows[row][k] -= part * rows[i][k];
            values[row] = values[row] - part * values[i];
        }
    }
    // Only the diagonal is left, so each unknown follows from its own row.
    for (size_t i = 0; i < points; ++i)
        m_vPoints[i].residual = 1 / rows[i][i] * values[i];
    m_oLevel = 1 / rows[points][points] * values[points];
}

PlaceC ResidualsC::at(const PlaceC& place) const
{
    // Zero unless solveMultiquadric has set it, so the weighted sum below starts from nothing.
    PlaceC sum = m_oLevel;
    if (m_eDistribution == TransformationSetC::RESIDUALS_MULTIQUADRIC) {
        for (const PointC& point : m_vPoints)
            sum = sum + distance(point.place, place) * point.residual;
        return sum;
    }
    double weights = 0;
    for (const PointC& point : m_vPoints) {
        const double apart = distance(point.place, place);
        // On a control point the weight would be infinite; its own residual is the limit.
        if (apart < SAME_PLACE)
            return point.residual;
        const double weight = weightOf(apart, m_eDistribution);
        sum = sum + weight * point.residual;
        weights += weight;
    }
    // Weighted mean: residuals 0 and 3 at distances 1 and 2, with inverse distance, give 1.5 / 1.5
    // = 1.
    return 1 / weights * sum;
}

void ResidualsC::forward(PlaceC& place) const { place = place + at(place); }

// The correction depends on the place being sought, so it is taken at the latest guess, beginning
// with the given place, and subtracted from the unchanged target. The height needs no test of its
// own, as its correction depends on the plan position alone. After the last round the latest guess
// stands.
void ResidualsC::backward(PlaceC& place) const
{
    constexpr int MOST_STEPS = 50;
    constexpr double ENOUGH = 1e-6;
    const PlaceC to = place;
    for (int step = 0; step < MOST_STEPS; ++step) {
        const PlaceC before = place;
        place = to - at(place);
        if (distance(place, before) < ENOUGH)
            break;
    }
}

}  // namespace CVT
