#include "Points/FWK_CompletedPosition.h"

#include "CVT_Converter.h"

namespace FWK {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;

namespace {

enum { HEIGHT_ALONE = 1, WITHOUT_HEIGHT = 2, WHOLE = 3 };

}  // namespace

SDI::PositionC CompletedPosition(const PositionC& position, const PositionC& present)
{
    const int known = position.GetNumOfDimensions();
    if (known == WHOLE)
        return position;
    PositionC other = present;
    if (other.GetNumOfDimensions() != HEIGHT_ALONE) {
        try {
            CVT::ActiveCoordSysC().Convert2LocalGridPosition(other, other);
        } catch (const CVT::ErrorC&) {
            return position;
        }
    }
    const bool lacksPlace = known == HEIGHT_ALONE && other.GetNumOfDimensions() >= WITHOUT_HEIGHT;
    const bool lacksHeight = known == WITHOUT_HEIGHT &&
                             position.GetCRS().GetSystemKind() == CrsT::SYSTEM_GRID &&
                             present.GetCoordinateClass() == PositionC::CLASS_CONTROL &&
                             other.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE;
    if (!lacksPlace && !lacksHeight)
        return position;
    const PositionC& place = lacksPlace ? other : position;
    const PositionC& height = lacksPlace ? position : other;
    PositionC whole = position;
    whole.SetCRS(CrsT(CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, height.GetCRS().GetHeightKind()));
    whole.SetCoords({place.GetOrd1(), place.GetOrd2(), height.GetOrd3()});
    whole.SetCoordinateSubClass(PositionC::SUBCLASS_FULL);
    return whole;
}

bool HidesPlace(const PositionC& completed, const PositionC& present)
{
    return completed.GetNumOfDimensions() == HEIGHT_ALONE && present.GetNumOfDimensions() >= WITHOUT_HEIGHT;
}

}  // namespace FWK
