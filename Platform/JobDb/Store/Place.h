#pragma once

#include "SDI_Position.h"

namespace ODM {

/** How places are compared: in a local grid, or by latitude and longitude. */
enum FrameT { FRAME_NONE, FRAME_GRID, FRAME_GEOGRAPHIC };

/** Where a point stands, for selections: metres in a local grid, else latitude and longitude in radians. */
struct PlaceC {
    FrameT frame = FRAME_NONE;
    double north = 0;
    double east = 0;
};

PlaceC PlaceOf(SDI::PositionC position);
FrameT FrameOf(const SDI::CoordinateReferenceSystemC& system);

}  // namespace ODM
