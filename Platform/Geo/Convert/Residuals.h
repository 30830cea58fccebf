#pragma once

#include "CVT_Converter.h"
#include "Step.h"

namespace CVT {

/** Spreads the residuals that a transformation leaves at its control points over the places between them. */
class ResidualsC : public StepI {
public:
    struct PointC {
        PlaceC place;
        PlaceC residual;
    };

    ResidualsC(const std::vector<PointC>& points, TransformationSetC::ResidualDistributionT distribution);
    void forward(PlaceC& place) const override;
    void backward(PlaceC& place) const override;

private:
    PlaceC at(const PlaceC& place) const;
    void solveMultiquadric();

    std::vector<PointC> m_vPoints;
    /** Multiquadric distribution: the constant to which the weighted distances are added. */
    PlaceC m_oLevel;
    TransformationSetC::ResidualDistributionT m_eDistribution;
};

}  // namespace CVT
