#pragma once

#include <memory>
#include <string>

#include "CVT_Converter.h"

struct PJconsts;

namespace CVT {

/** One operation of PROJ, made from a complete parameter string. */
class OperationC {
public:
    OperationC() = default;
    /** Throws kind 30 when the parameters make none. */
    explicit OperationC(const std::string& definition);

    explicit operator bool() const { return m_upOperation != nullptr; }

    /** Throws kind 30 when there is no result at this place. */
    void forward(double (&ordinates)[3]) const { run(ordinates, true); }
    void backward(double (&ordinates)[3]) const { run(ordinates, false); }

private:
    struct DeleteC {
        void operator()(PJconsts* operation) const;
    };
    void run(double (&ordinates)[3], bool forward) const;

    std::unique_ptr<PJconsts, DeleteC> m_upOperation;
};

/** A number for a parameter string, without loss. */
std::string text(double value);
std::string degrees(double radians);
/** "+a=… +rf=…" */
std::string text(const EllipsoidC& ellipsoid);

/** Longitude, latitude in radians → east, north. */
OperationC makeProjection(const PrjParamC& parameters, const EllipsoidC* ellipsoid);

/** Longitude, latitude, height on WGS84 → the same on the ellipsoid. */
OperationC makeDatumShift(const TrfParamC* parameters, const EllipsoidC& ellipsoid);

}  // namespace CVT
