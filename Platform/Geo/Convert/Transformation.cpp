/*
 * Turns transformation parameters into steps. Datum shifts take latitude and longitude to X, Y, Z,
 * change them there and return to angles on the local ellipsoid; grid transformations work
 * directly on north, east and height. addDatumShift and addGridTransformation choose the step by
 * the kind of the parameters and append it, so the order of the calls is the order of the steps.
 * The steps keep what they need from the parameters in members of their own.
 */
#include "Transformation.h"

#include <cmath>

#include "Operation.h"

namespace CVT {

namespace {

/**
 * A Helmert transformation: shift, scale and a small turn. Its matrix holds the angles themselves,
 * not their sines, as in the formula for which survey offices publish them. The way back is the
 * true inverse of this matrix.
 */
class HelmertC : public StepI {
public:
    HelmertC(const Helmert3dTrfParamC& p, const EllipsoidC& ellipsoid)
        : m_oAngles{p.GetRotationX(), p.GetRotationY(), p.GetRotationZ()}, m_dScale(factor(p.GetScale())),
          m_oLocal(ellipsoid)
    {
        // In every other model the turn is about the centre of the ellipsoid, and the origin stays
        // 0.
        if (p.GetModelKind() == MODEL_MOLODENSKY_BADEKAS)
            m_oOrigin = {p.GetRotationOriginalX(), p.GetRotationOriginalY(), p.GetRotationOriginalZ()};
        // Where the origin lands after the shift. Scale and turn apply only to the distance from
        // it.
        m_oOriginAfter = m_oOrigin + PlaceC{p.GetShiftdX(), p.GetShiftdY(), p.GetShiftdZ()};
    }

    void forward(PlaceC& place) const override
    {
        const PlaceC from = m_oWgs84.toCartesian(place) - m_oOrigin;
        // A positive angle turns the axes, not the point: with 1e-6 about Z, the point (1000, 0,
        // 0) moves to Y = -0.001.
        place = m_oLocal.toEllipsoidal(m_oOriginAfter + m_dScale * (from - cross(m_oAngles, from)));
    }

    void backward(PlaceC& place) const override
    {
        // Shift and scale are undone first, in the reverse order of forward.
        const PlaceC to = 1 / m_dScale * (m_oLocal.toCartesian(place) - m_oOriginAfter);
        // Together with the division by 1 + the square of the angles, this inverts the matrix
        // exactly, without iteration. With an angle of 0.1 about Z, forward turns (1, 0, 0) into
        // (1, -0.1, 0); here that becomes (1.01, 0, 0), and divided by 1.01 it is (1, 0, 0) again.
        const PlaceC turned = to + cross(m_oAngles, to) + dot(m_oAngles, to) * m_oAngles;
        place = m_oWgs84.toEllipsoidal(m_oOrigin + 1 / (1 + dot(m_oAngles, m_oAngles)) * turned);
    }

private:
    static PlaceC cross(const PlaceC& a, const PlaceC& b)
    {
        return {a.second * b.height - a.height * b.second, a.height * b.first - a.first * b.height,
                a.first * b.second - a.second * b.first};
    }
    static double dot(const PlaceC& a, const PlaceC& b)
    {
        return a.first * b.first + a.second * b.second + a.height * b.height;
    }

    PlaceC m_oAngles;
    double m_dScale;
    PlaceC m_oOrigin;
    PlaceC m_oOriginAfter;
    CartesianC m_oWgs84{EllipsoidC()};
    CartesianC m_oLocal;
};

/** A shift of the cartesian coordinates that grows with the WGS84 latitude and longitude. */
class GrowingShiftC : public StepI {
public:
    GrowingShiftC(const AffineCol3dTrfParamC& parameters, const EllipsoidC& ellipsoid)
        : m_oParameters(parameters), m_oLocal(ellipsoid)
    {
    }

    void forward(PlaceC& place) const override
    {
        // The shift is taken at the WGS84 angles, before the assignment replaces them with local
        // ones.
        place = m_oLocal.toEllipsoidal(m_oWgs84.toCartesian(place) + shiftAt(place));
    }

    // The shift depends on the WGS84 angles, which are the unknowns here. The local angles serve
    // as the first guess, and each round subtracts a better shift from the same cartesian point,
    // so errors do not add up. If the rounds run out, the last guess stands.
    void backward(PlaceC& place) const override
    {
        constexpr int MOST_STEPS = 20;
        // In radians, less than a micrometre on the ground.
        constexpr double SAME = 1e-13;
        const PlaceC from = m_oLocal.toCartesian(place);
        for (int step = 0; step < MOST_STEPS; ++step) {
            const PlaceC before = place;
            place = m_oWgs84.toEllipsoidal(from - shiftAt(place));
            if (std::hypot(place.first - before.first, place.second - before.second) < SAME)
                break;
        }
    }

private:
    // The angles count from a reference place, in radians, and the factors are metres per radian:
    // with X0 = 100, A11 = 50 and a latitude 0.01 above Phi0, X shifts by 100.5 as long as the
    // longitude is that of Lambda0.
    PlaceC shiftAt(const PlaceC& place) const
    {
        const AffineCol3dTrfParamC& p = m_oParameters;
        const double latitude = place.first - p.GetPhi0();
        const double longitude = place.second - p.GetLambda0();
        return {p.GetX0() + p.GetA11() * latitude + p.GetA12() * longitude,
                p.GetY0() + p.GetA21() * latitude + p.GetA22() * longitude,
                p.GetZ0() + p.GetA31() * latitude + p.GetA32() * longitude};
    }

    AffineCol3dTrfParamC m_oParameters;
    CartesianC m_oWgs84{EllipsoidC()};
    CartesianC m_oLocal;
};

/** Lifts heights onto an inclined plane. */
class InclineC : public StepI {
public:
    explicit InclineC(const Approx1dTrfParamC& parameters) : m_oParameters(parameters) {}
    void forward(PlaceC& place) const override { place.height += changeAt(place); }
    // Exact without iteration, because the change depends only on north and east, which this step
    // leaves alone.
    void backward(PlaceC& place) const override { place.height -= changeAt(place); }

private:
    // X belongs to east, the second ordinate, and Y to north, the first. With A = 0.001, B = 0 and
    // C = 0.5, a place 200 m east of X0 changes by 0.7.
    double changeAt(const PlaceC& place) const
    {
        const Approx1dTrfParamC& p = m_oParameters;
        return p.GetParA() * (place.second - p.GetX0()) + p.GetParB() * (place.first - p.GetY0()) +
               p.GetParC();
    }

    Approx1dTrfParamC m_oParameters;
};

}  // namespace

// The A coefficients give east and the B coefficients north, both from x = east and y = north. A
// rotation of a quarter turn takes a point 10 m east of the origin to 10 m south of it. The
// determinant is the square of the scale, and since factor replaces a scale of 0 by 1, there is no
// test for 0 as in the affine case.
PlaneC::PlaneC(const Helmert2dTrfParamC& p)
{
    const bool aboutOrigin = p.GetModelKind() == MODEL_MOLODENSKY_BADEKAS;
    m_dX0 = aboutOrigin ? p.GetRotationOriginalX() : 0;
    m_dY0 = aboutOrigin ? p.GetRotationOriginalY() : 0;
    m_dA0 = m_dX0 + p.GetShiftdX();
    m_dB0 = m_dY0 + p.GetShiftdY();
    m_dA1 = m_dB2 = factor(p.GetScale()) * std::cos(p.GetRotation());
    m_dA2 = factor(p.GetScale()) * std::sin(p.GetRotation());
    m_dB1 = -m_dA2;
    m_dDeterminant = m_dA1 * m_dB2 - m_dA2 * m_dB1;
}

// The determinant is computed from other members, so it must be declared after them: members are
// initialised in the order of declaration.
PlaneC::PlaneC(const Affine2dTrfParamC& p)
    : m_dX0(p.GetX0()), m_dY0(p.GetY0()), m_dA0(p.GetA0()), m_dA1(p.GetA1()), m_dA2(p.GetA2()),
      m_dB0(p.GetB0()), m_dB1(p.GetB1()), m_dB2(p.GetB2()), m_dDeterminant(m_dA1 * m_dB2 - m_dA2 * m_dB1)
{
    // Such coefficients press the plane onto a line, and backward would divide by 0. An example is
    // A1 = 1, A2 = 2, B1 = 2, B2 = 4, where 4 - 4 = 0.
    if (m_dDeterminant == 0)
        throw ErrorC(ErrorC::NO_RESULT, "The transformation of the coordinate system cannot be reversed.");
}

void PlaneC::forward(PlaceC& place) const
{
    const double x = place.second - m_dX0;
    const double y = place.first - m_dY0;
    place = {m_dB0 + m_dB1 * x + m_dB2 * y, m_dA0 + m_dA1 * x + m_dA2 * y, place.height};
}

// Takes off the target origin, applies the inverse of the two by two matrix, then adds the source
// origin: the reverse order of forward.
void PlaneC::backward(PlaceC& place) const
{
    const double x = place.second - m_dA0;
    const double y = place.first - m_dB0;
    place = {m_dY0 + (m_dA1 * y - m_dB1 * x) / m_dDeterminant,
             m_dX0 + (m_dB2 * x - m_dA2 * y) / m_dDeterminant, place.height};
}

// The kind must match the real class of the parameters, since the casts are not checked. An
// undefined kind adds no step, which leaves latitude and longitude as they are; plane and height
// kinds are refused.
void addDatumShift(StepsT& steps, const TrfParamC& parameters, const EllipsoidC& ellipsoid)
{
    switch (parameters.GetKind()) {
    case TRF_UNDEFINED:
        break;
    case TRF_HELMERT_3D:
        add<HelmertC>(steps, static_cast<const Helmert3dTrfParamC&>(parameters), ellipsoid);
        break;
    case TRF_AFFINE_3D:
        add<GrowingShiftC>(steps, static_cast<const AffineCol3dTrfParamC&>(parameters), ellipsoid);
        break;
    default:
        throw ErrorC(ErrorC::NO_RESULT,
                     "The datum transformation of the coordinate system is of a wrong kind.");
    }
}

void addGridTransformation(StepsT& steps, const TrfParamC& parameters)
{
    switch (parameters.GetKind()) {
    case TRF_UNDEFINED:
        break;
    case TRF_HELMERT_2D:
        add<PlaneC>(steps, static_cast<const Helmert2dTrfParamC&>(parameters));
        break;
    case TRF_AFFINE_2D:
        add<PlaneC>(steps, static_cast<const Affine2dTrfParamC&>(parameters));
        break;
    case TRF_HEIGHT_APPROXIMATION:
        add<InclineC>(steps, static_cast<const Approx1dTrfParamC&>(parameters));
        break;
    case TRF_HYBRID_3D: {
        const auto& hybrid = static_cast<const Hybrid3dTrfParamC&>(parameters);
        // Location comes before height, so the inclined plane is evaluated at the north and east
        // that the location part has produced. Either part may be null, but one that is present
        // must have parameters. The recursion refuses wrong kinds inside a hybrid too.
        for (const auto* part : {hybrid.GetLocationTransformation(), hybrid.GetHeightTransformation()})
            if (part)
                addGridTransformation(steps, *part->GetTransformationParameters());
        break;
    }
    default:
        throw ErrorC(ErrorC::NO_RESULT,
                     "The grid transformation of the coordinate system is of a wrong kind.");
    }
}

// Empty for kinds that are not asked for a height kind, such as the plane ones. A hybrid answers
// with its own height kind, not with that of its height part.
std::optional<HeightKindT> deliveredHeight(const TrfParamC& parameters)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    // Whatever is not orthometric, an unset kind included, counts as ellipsoidal.
    const auto known = [](HeightKindT kind) {
        return kind == CrsT::HEIGHT_ORTHOMETRIC ? kind : CrsT::HEIGHT_ELLIPSOIDAL;
    };
    switch (parameters.GetKind()) {
    case TRF_HELMERT_3D:
        return known(static_cast<const Helmert3dTrfParamC&>(parameters).GetHeightKind());
    case TRF_HEIGHT_APPROXIMATION:
        return known(static_cast<const Approx1dTrfParamC&>(parameters).GetHeightKind());
    case TRF_HYBRID_3D:
        return known(static_cast<const Hybrid3dTrfParamC&>(parameters).GetHeightKind());
    case TRF_AFFINE_3D:
        return known(static_cast<const AffineCol3dTrfParamC&>(parameters).GetHeightKind());
    default:
        return {};
    }
}

}  // namespace CVT
