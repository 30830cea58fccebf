#pragma once

#include <string>

#include "CVT_Converter.h"
#include "Step.h"

struct PJconsts;

namespace CVT {

/** One operation of PROJ, made from a complete parameter string. */
class OperationC {
public:
    /** Throws NO_RESULT when the parameters make no operation. */
    explicit OperationC(const std::string& definition);

    /** Changes three ordinates in PROJ's order; throws NO_RESULT when there is no result at this place. */
    void forward(double (&ordinates)[3]) const { run(ordinates, true); }
    void backward(double (&ordinates)[3]) const { run(ordinates, false); }

private:
    struct DeleteC {
        void operator()(PJconsts* operation) const;
    };
    void run(double (&ordinates)[3], bool forward) const;

    std::unique_ptr<PJconsts, DeleteC> m_upOperation;
};

/** An operation between angles or grid coordinates as a step. PROJ wants the second ordinate first. */
class OperationStepC : public StepI {
public:
    explicit OperationStepC(const std::string& definition) : m_oOperation(definition) {}
    void forward(PlaceC& place) const override;
    void backward(PlaceC& place) const override;

private:
    OperationC m_oOperation;
};

/** Converts between latitude, longitude, height and X, Y, Z on one ellipsoid. */
class CartesianC {
public:
    explicit CartesianC(const EllipsoidC& ellipsoid);
    PlaceC toCartesian(const PlaceC& place) const;
    PlaceC toEllipsoidal(const PlaceC& place) const;

private:
    OperationC m_oOperation;
};

/** A number for a parameter string, without loss. */
std::string text(double value);
std::string degrees(double radians);
/** "+a=… +rf=…" */
std::string text(const EllipsoidC& ellipsoid);

/** Scales that were never set are 0 and count as 1. */
inline double factor(double scale) { return scale == 0 ? 1 : scale; }

}  // namespace CVT
