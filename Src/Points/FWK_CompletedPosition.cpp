/*
 * Puts a height that has no place, or a place that has no height, together with the missing half
 * from another position of the same point. CompletedPosition merges the two in local grid
 * coordinates and gives the position back unchanged when nothing fits. LetHeightFollow uses it to
 * lay a height-only control point where the best of the other positions lies.
 */
#include "Points/FWK_CompletedPosition.h"

#include "CVT_Converter.h"
#include "ODM/Setups.h"

#include <algorithm>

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
    // A height alone needs no conversion. Where the conversion fails, the position stays
    // incomplete, and HidesPlace can tell that from its dimensions.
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
    // A height of 12.5 with a present grid position of 100, 200, 7 gives 100, 200, 12.5.
    whole.SetCoords({place.GetOrd1(), place.GetOrd2(), height.GetOrd3()});
    whole.SetCoordinateSubClass(PositionC::SUBCLASS_FULL);
    return whole;
}

bool HidesPlace(const PositionC& completed, const PositionC& present)
{
    return completed.GetNumOfDimensions() == HEIGHT_ALONE && present.GetNumOfDimensions() >= WITHOUT_HEIGHT;
}

void LetHeightFollow(const ODM::DbTechnicalPointRefC& control,
                     const std::vector<ODM::DbTechnicalPointRefC>& others, const ODM::DbDatabaseC* job)
{
    const PositionC stored = control->GetPosition();
    // What a setup aimed at for its direction has no place.
    if (stored.GetCoordinateClass() != PositionC::CLASS_CONTROL ||
        (stored.GetNumOfDimensions() != HEIGHT_ALONE &&
         stored.GetCoordinateSubClass() != PositionC::SUBCLASS_HEIGHT_ONLY) ||
        std::ranges::any_of(others, ODM::IsUnknownBacksight))
        return;
    const bool averages = job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
    PositionC best;
    // A mean counts only while the job averages. The lowest class above control wins, and within
    // one class the last in the list.
    for (const auto& other : others) {
        const PositionC position = other->GetPosition();
        const auto own = position.GetCoordinateClass();
        if (own > PositionC::CLASS_CONTROL && (averages || own != PositionC::CLASS_AVERAGED) &&
            position.GetNumOfDimensions() >= WITHOUT_HEIGHT &&
            (!best.GetNumOfDimensions() || own <= best.GetCoordinateClass()))
            best = position;
    }
    // A place taken over earlier is dropped first, because CompletedPosition leaves a position
    // with three dimensions as it is.
    PositionC height = stored;
    height.SetCRS(CrsT(CrsT::SYSTEM_HEIGHT_ONLY, CrsT::DATUM_LOCAL, stored.GetCRS().GetHeightKind()));
    height.SetCoords({0, 0, stored.GetOrd3()});
    PositionC whole = CompletedPosition(height, best);
    // What it says itself is the height.
    whole.SetCoordinateSubClass(PositionC::SUBCLASS_HEIGHT_ONLY);
    // Without a usable place the height stays alone, and nothing is written.
    if (whole.GetNumOfDimensions() == WHOLE && !(whole == stored))
        control->SetPosition(whole);
}

}  // namespace FWK
