#include "Store/Place.h"

#include "CVT_Converter.h"

namespace ODM {

using SystemC = SDI::CoordinateReferenceSystemC;

FrameT FrameOf(const SystemC& system)
{
    switch (system.GetSystemKind()) {
    case SystemC::SYSTEM_GRID:
        return FRAME_GRID;
    case SystemC::SYSTEM_CARTESIAN:
    case SystemC::SYSTEM_ELLIPSOIDAL:
        return FRAME_GEOGRAPHIC;
    default:
        return FRAME_NONE;
    }
}

PlaceC PlaceOf(SDI::PositionC position)
{
    if (position.GetCRS().GetSystemKind() == SystemC::SYSTEM_CARTESIAN) {
        // The datum matters little for a place on the map, and nothing may connect a local one with WGS84.
        position.SetCRS({SystemC::SYSTEM_CARTESIAN, SystemC::DATUM_WGS84, SystemC::HEIGHT_ELLIPSOIDAL});
        try {
            CVT::ConverterC().Convert2WGS84EllipsoidalPosition(position, position);
        } catch (const CVT::ErrorC&) {
            return {};
        }
    }
    const FrameT frame = FrameOf(position.GetCRS());
    return frame ? PlaceC{frame, position.GetOrd1(), position.GetOrd2()} : PlaceC{};
}

}  // namespace ODM
