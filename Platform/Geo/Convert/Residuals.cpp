#include "Residuals.h"

#include <algorithm>
#include <cmath>

#include "CVT_Converter.h"

namespace CVT {

namespace {

/** Nearer than this is the control point itself. */
constexpr double SAME_PLACE = 1e-6;
constexpr double ENOUGH = 1e-5;
constexpr int MOST_STEPS = 20;

}  // namespace

ResidualsC::ResidualsC(const ControlPointPairSetC& pairs, int distribution) : m_iDistribution(distribution)
{
    if (distribution == TransformationSetC::RESIDUALS_NONE)
        return;
    for (const ControlPointPairC& pair : pairs.pairs()) {
        const SDI::CoordinatePointC& place = pair.GetDestinationPoint().GetCoordinates();
        const SDI::CoordinatePointC& residual = pair.GetDestinationResidual();
        const bool known = std::any_of(m_vPoints.begin(), m_vPoints.end(), [&place](const PointC& point) {
            return std::hypot(point.north - place.GetOrd1(), point.east - place.GetOrd2()) < SAME_PLACE;
        });
        if (!known)
            m_vPoints.push_back({place.GetOrd1(),
                                 place.GetOrd2(),
                                 {residual.GetOrd1(), residual.GetOrd2(), residual.GetOrd3()}});
    }
    if (distribution == TransformationSetC::RESIDUALS_MULTIQUADRIC)
        solveMultiquadric();
}

/** Finds the kernel weights that give every control point its residual (elimination with the largest pivot).
 */
void ResidualsC::solveMultiquadric()
{
    const size_t count = m_vPoints.size();
    std::vector<std::vector<double>> matrix(count, std::vector<double>(count));
    for (size_t i = 0; i < count; ++i)
        for (size_t k = 0; k < count; ++k)
            matrix[i][k] =
                std::hypot(m_vPoints[i].north - m_vPoints[k].north, m_vPoints[i].east - m_vPoints[k].east);
    std::vector<ValuesT> right(count);
    std::transform(m_vPoints.begin(), m_vPoints.end(), right.begin(),
                   [](const PointC& p) { return p.residual; });
    for (size_t column = 0; column < count; ++column) {
        size_t pivot = column;
        for (size_t row = column + 1; row < count; ++row)
            if (std::fabs(matrix[row][column]) > std::fabs(matrix[pivot][column]))
                pivot = row;
        // A single control point has no distances: its residual holds everywhere.
        if (matrix[pivot][column] == 0)
            return;
        std::swap(matrix[pivot], matrix[column]);
        std::swap(right[pivot], right[column]);
        for (size_t row = 0; row < count; ++row) {
            const double part = row == column ? 0 : matrix[row][column] / matrix[column][column];
            if (part == 0)
                continue;
            for (size_t k = column; k < count; ++k)
                matrix[row][k] -= part * matrix[column][k];
            for (size_t k = 0; k < 3; ++k)
                right[row][k] -= part * right[column][k];
        }
    }
    for (size_t i = 0; i < count; ++i)
        for (double& value : right[i])
            value /= matrix[i][i];
    m_vKernels = std::move(right);
}

ResidualsC::ValuesT ResidualsC::at(double north, double east) const
{
    ValuesT sum{};
    double weights = 0;
    for (size_t i = 0; i < m_vPoints.size(); ++i) {
        const PointC& point = m_vPoints[i];
        const double distance = std::hypot(point.north - north, point.east - east);
        if (distance < SAME_PLACE)
            return point.residual;
        double weight = distance;
        if (m_vKernels.empty())
            weight = 1 / (m_iDistribution == 2   ? distance * distance
                          : m_iDistribution == 3 ? distance * std::sqrt(distance)
                                                 : distance);
        const ValuesT& value = m_vKernels.empty() ? point.residual : m_vKernels[i];
        for (size_t k = 0; k < 3; ++k)
            sum[k] += weight * value[k];
        weights += weight;
    }
    if (m_vKernels.empty() && weights > 0)
        for (double& value : sum)
            value /= weights;
    return sum;
}

void ResidualsC::forward(double (&grid)[3]) const
{
    if (m_vPoints.empty())
        return;
    const ValuesT shift = at(grid[0], grid[1]);
    for (size_t i = 0; i < 3; ++i)
        grid[i] += shift[i];
}

void ResidualsC::backward(double (&grid)[3]) const
{
    if (m_vPoints.empty())
        return;
    double north = grid[0];
    double east = grid[1];
    ValuesT shift{};
    for (int step = 0; step < MOST_STEPS; ++step) {
        shift = at(north, east);
        const double moved = std::hypot(grid[0] - shift[0] - north, grid[1] - shift[1] - east);
        north = grid[0] - shift[0];
        east = grid[1] - shift[1];
        if (moved < ENOUGH)
            break;
    }
    for (size_t i = 0; i < 3; ++i)
        grid[i] -= shift[i];
}

}  // namespace CVT
