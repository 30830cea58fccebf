#pragma once

#include <array>
#include <vector>

#include "CVT_Parameters.h"

namespace CVT {

/** Spreads what a transformation leaves at its control points over the places between them. */
class ResidualsC {
public:
    ResidualsC() = default;
    ResidualsC(const ControlPointPairSetC& pairs, int distribution);

    /** Grid coordinates: north, east, height. */
    void forward(double (&grid)[3]) const;
    void backward(double (&grid)[3]) const;

private:
    using ValuesT = std::array<double, 3>;
    struct PointC {
        double north;
        double east;
        ValuesT residual;
    };

    ValuesT at(double north, double east) const;
    void solveMultiquadric();

    std::vector<PointC> m_vPoints;
    /** Weights of the kernels, in place of the residuals, for the multiquadric distribution. */
    std::vector<ValuesT> m_vKernels;
    int m_iDistribution = 0;
};

}  // namespace CVT
