#pragma once

#include "CVT_Converter.h"
#include "Step.h"

namespace CVT {

// Both add what the parameters say, and throw ErrorC when they make no transformation of this sort.

/** From latitude, longitude and height on WGS84 to those on the ellipsoid. */
void addDatumShift(StepsT& steps, const TrfParamC& parameters, const EllipsoidC& ellipsoid);

/** Within the grid. */
void addGridTransformation(StepsT& steps, const TrfParamC& parameters);

/** The kind of the heights behind the transformation; none when it leaves them alone. */
std::optional<HeightKindT> deliveredHeight(const TrfParamC& parameters);

/** An affine transformation of the plane; x = east, y = north. */
class PlaneC : public StepI {
public:
    explicit PlaneC(const Helmert2dTrfParamC& parameters);
    explicit PlaneC(const Affine2dTrfParamC& parameters);
    void forward(PlaceC& place) const override;
    void backward(PlaceC& place) const override;

private:
    double m_dX0, m_dY0;
    double m_dA0, m_dA1, m_dA2;
    double m_dB0, m_dB1, m_dB2;
    double m_dDeterminant;
};

}  // namespace CVT
