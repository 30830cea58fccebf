#pragma once

#include "CVT_Converter.h"
#include "Step.h"

namespace CVT {

// Both functions add the steps that the parameters describe. They throw ErrorC when the parameters are of a
// wrong kind or cannot be reversed.

/** From latitude, longitude and height on WGS84 to those on the ellipsoid. */
void addDatumShift(StepsT& steps, const TrfParamC& parameters, const EllipsoidC& ellipsoid);

/** From grid coordinates to grid coordinates. */
void addGridTransformation(StepsT& steps, const TrfParamC& parameters);

/** Kind of the heights that the transformation delivers; nothing when it leaves heights alone. */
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
