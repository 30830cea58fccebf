#include "Jobs/FWK_CompletedPosition.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"
#include "ODM/Database.h"
#include "ODM/Setups.h"
#include "ODM/TotalStation.h"

namespace FWK {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;

namespace {

enum { HEIGHT_ALONE = 1, WITHOUT_HEIGHT = 2, WHOLE = 3 };

/** The second point was measured from the first one, or after the total station had stood there: its position
 * depends on that of the first one. */
bool HangsOn(const ODM::DbTechnicalPointRefC& station, const ODM::DbTechnicalPointRefC& measured,
             const ODM::DbDatabaseC* job)
{
    ODM::DbOptoInstrumentSetupIteratorC setup;
    const ODM::DbOptoInstrumentSetupExtentC all(job);
    for (all.SetupIterator(setup); setup.Not_done(); setup.Advance())
        if (setup.GetElement()->GetStationTechPoint() == station &&
            IsMeasuredSince(*setup.GetElement(), measured))
            return true;
    return false;
}

/** The position with the lowest rank tells best where the point lies. A received reference station comes
 * last, as it may only have the same id. */
int RankOf(const PositionC& position)
{
    const bool isReceived = position.GetCoordinateClass() == PositionC::CLASS_REFERENCE &&
                            position.GetInstrumentGroup() == PositionC::GROUP_GNSS;
    return isReceived ? PositionC::CLASS_NONE : position.GetCoordinateClass();
}

bool IsWgs84(const PositionC& position) { return position.GetCRS().GetDatumKind() == CrsT::DATUM_WGS84; }

/** The height in the system of the place: the ellipsoid there may lie tens of metres above or below WGS84. */
PositionC HeightAt(const PositionC& place, const PositionC& height)
{
    if (IsWgs84(place) || !IsWgs84(height))
        return height;
    try {
        const CVT::ActiveCoordSysC active;
        PositionC there;
        active.Convert2WGS84EllipsoidalPosition(place, there);
        there.SetCRS({CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL});
        there.SetCoords({there.GetOrd1(), there.GetOrd2(), height.GetOrd3()});
        active.Convert2LocalGridPosition(there, there);
        return there;
    } catch (const CVT::ErrorC&) {
        return height;
    }
}

}  // namespace

SDI::PositionC CompletedPosition(const PositionC& position, const PositionC& present)
{
    const int known = position.GetNumOfDimensions();
    if (known == WHOLE)
        return position;
    PositionC other = present;
    if (other.GetNumOfDimensions() != HEIGHT_ALONE) {
        try {
            const CVT::ActiveCoordSysC active;
            // Two positions in WGS84 are joined there: that needs no coordinate system of the job.
            if (known == HEIGHT_ALONE && IsWgs84(position) && IsWgs84(present))
                active.Convert2WGS84EllipsoidalPosition(other, other);
            else
                active.Convert2LocalGridPosition(other, other);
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
    const PositionC height = HeightAt(place, lacksPlace ? position : other);
    PositionC whole = position;
    whole.SetCRS(
        CrsT(place.GetCRS().GetSystemKind(), place.GetCRS().GetDatumKind(), height.GetCRS().GetHeightKind()));
    whole.SetCoords({place.GetOrd1(), place.GetOrd2(), height.GetOrd3()});
    // A place that was only measured goes on following the measurements.
    const bool isFollowing =
        lacksPlace && (present.GetCoordinateClass() != PositionC::CLASS_CONTROL ||
                       present.GetCoordinateSubClass() == PositionC::SUBCLASS_HEIGHT_ONLY);
    whole.SetCoordinateSubClass(isFollowing ? PositionC::SUBCLASS_HEIGHT_ONLY : PositionC::SUBCLASS_FULL);
    return whole;
}

bool HidesPlace(const PositionC& completed, const PositionC& present)
{
    return completed.GetNumOfDimensions() == HEIGHT_ALONE && present.GetNumOfDimensions() >= WITHOUT_HEIGHT;
}

bool FollowsItsPoint(const PositionC& position)
{
    return position.GetCoordinateClass() == PositionC::CLASS_CONTROL &&
           (position.GetNumOfDimensions() == HEIGHT_ALONE ||
            position.GetCoordinateSubClass() == PositionC::SUBCLASS_HEIGHT_ONLY);
}

void LetHeightFollow(const ODM::DbTechnicalPointRefC& control, const ODM::DbDatabaseC* job)
{
    const PositionC stored = control->GetPosition();
    if (!FollowsItsPoint(stored))
        return;
    const bool averages = job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None;
    PositionC best;
    const ODM::DbTechPointIdFilterC ofId(control->GetAbstractPoint()->GetPointId(), false);
    ODM::DbTechnicalPointIteratorC other;
    const ODM::DbTechnicalPointExtentC all(job);
    for (all.Select(&ofId, nullptr, other); other.Not_done(); other.Advance()) {
        // A backsight that a setup only aimed at has no place.
        if (ODM::IsUnknownBacksight(other.GetElement()) || HangsOn(control, other.GetElement(), job))
            continue;
        const PositionC position = other.GetElement()->GetPosition();
        const auto own = position.GetCoordinateClass();
        if (own > PositionC::CLASS_CONTROL && (averages || own != PositionC::CLASS_AVERAGED) &&
            position.GetNumOfDimensions() >= WITHOUT_HEIGHT &&
            (!best.GetNumOfDimensions() || RankOf(position) <= RankOf(best)))
            best = position;
    }
    // A point on which a total station stood, or at which it aimed, keeps its place: measurements depend on
    // it.
    if (!best.GetNumOfDimensions() && stored.GetNumOfDimensions() == WHOLE && IsOfSetup(control, job))
        return;
    PositionC height = stored;
    height.SetCRS(
        CrsT(CrsT::SYSTEM_HEIGHT_ONLY, stored.GetCRS().GetDatumKind(), stored.GetCRS().GetHeightKind()));
    height.SetCoords({0, 0, stored.GetOrd3()});
    const PositionC whole = CompletedPosition(height, best);
    // When no measurement is left, only the height remains. When there is no projection, the point stays
    // where it was.
    if ((whole.GetNumOfDimensions() == WHOLE || !best.GetNumOfDimensions()) && !(whole == stored))
        control->SetPosition(whole);
}

void LetHeightsFollow(const ODM::DbDatabaseC* job)
{
    TransactionManagerC::Write([job] {
        const ODM::DbTechPointCoordinateClassFilterC ofControl(
            DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_CONTROL));
        ODM::DbTechnicalPointIteratorC point;
        const ODM::DbTechnicalPointExtentC all(job);
        for (all.Select(&ofControl, nullptr, point); point.Not_done(); point.Advance())
            LetHeightFollow(point.GetElement(), job);
    });
}

}  // namespace FWK
