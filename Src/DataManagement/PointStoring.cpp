/*
 * Brings typed positions into a form that a job can keep, and tells the user about consequences he
 * may not expect, such as a control point that hides measurements or a grid point without a
 * projection. Convert runs a conversion given by the caller and takes over its result together
 * with matching quality and subclass; conversion errors end there as a message, while Storable
 * passes them on. The questions about the present setup and the first point of the job open read
 * transactions of their own.
 */
#include "PointStoring.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/WayBetween.h"
#include "Settings/FWK_LengthUnit.h"

#include "GUI_Desktop.h"
#include "ODM/Setups.h"
#include "Tokens/DataManagement.h"

#include <cmath>

namespace FWK {

using SDI::PositionC;

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

// The height-only kind is asked first, so its height kind does not matter. Of the rest, a system
// without heights gives a position only.
PositionC::CoordinateSubClassEnumT SubClassOf(const CrsT& system)
{
    return system.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY ? PositionC::SUBCLASS_HEIGHT_ONLY
           : system.GetHeightKind() == CrsT::HEIGHT_NONE      ? PositionC::SUBCLASS_POSITION_ONLY
                                                              : PositionC::SUBCLASS_FULL;
}

/** Says which ordinates were typed. How accurate they are is not known. */
SDI::CoordinateQualityC QualityOf(const PositionC& position)
{
    using QualityC = SDI::CoordinateQualityC;
    // Indexed by the number of dimensions, which must be 0 to 3. One dimension means a height
    // alone, two mean north and east.
    constexpr unsigned KNOWN[] = {0, QualityC::QUALITY_HEIGHT,
                                  QualityC::QUALITY_NORTH | QualityC::QUALITY_EAST, QualityC::QUALITY_FULL};
    return {{}, 0, KNOWN[position.GetNumOfDimensions()]};
}

}  // namespace

// Averages go before measurements and these before navigated points; of the first class that has
// points, the last point counts. The id must have a control point, as its position is read without
// asking. TellIfHidden makes sure of that first.
StringC WayToMeasured(const StringC& id, const ODM::DbDatabaseC* job)
{
    const PointsOfIdC points(id, job);
    const auto control = points.Get(PositionC::CLASS_CONTROL);
    for (const auto own : {PositionC::CLASS_AVERAGED, PositionC::CLASS_MEASURED, PositionC::CLASS_NAVIGATED})
        if (const auto measured = points.GetAll(own); !measured.empty())
            return WayBetween(control->GetPosition(), measured.back()->GetPosition());
    return {};
}

unsigned long Bit(PositionC::CoordinateClassEnumT coordinateClass)
{
    return DBCommonFunctionsC::MapCC2CCF(coordinateClass);
}

// A point without a class counts as measured, an averaged one does not.
bool IsMeasured(PositionC::CoordinateClassEnumT coordinateClass)
{
    return coordinateClass == PositionC::CLASS_MEASURED || coordinateClass == PositionC::CLASS_NAVIGATED ||
           coordinateClass == PositionC::CLASS_NONE;
}

// The typed height is first completed from the present point. It is refused if the result would
// hide the place of that point, and the alert is shown before returning.
bool RefusesHeight(const PositionC& position, const PositionC& present)
{
    using BoxT = GUI::MessageDialogC;
    if (!HidesPlace(CompletedPosition(position, present), present))
        return false;
    ShowMessage(MsgDefC(BoxT::MT_ALERT, 0, 0, HEIGHT_NEEDS_PROJECTION_TOK, BoxT::MR_OK));
    return true;
}

bool MayBeDegrees(const PositionC& entered)
{
    constexpr double HALF_A_CIRCLE = 180;
    const MAT::DistanceUnitT unit = LengthUnit();
    // The number of decimals that a measurement may have, in the unit of the user: four in metres
    // are a tenth of a millimetre, and in kilometres it takes seven to say the same.
    const double measured = unit == MAT::DIST_KILOMETRE || unit == MAT::DIST_US_MILE ? 1e7 : 1e4;
    // A result of the calculator has more decimals than anybody types.
    constexpr double TYPED = 1e10;
    bool isFine = false;
    for (const double metres : {entered.GetOrd1(), entered.GetOrd2()}) {
        const double number = MAT::ConvertDist(metres, unit, MAT::DIST_METRE);
        // The tolerance absorbs rounding from the unit conversion; doubles near 180 lie about
        // 3e-14 apart.
        const auto isWholeIn = [number](double parts) {
            return std::abs(number - std::round(number * parts) / parts) < 1e-12;
        };
        if (std::abs(number) > HALF_A_CIRCLE || !isWholeIn(TYPED))
            return false;
        // One ordinate with many decimals is enough. In metres, 8.5417321 and 47.25 pass because
        // of the first, while 8.5 and 47.25 look like ordinary grid coordinates.
        isFine |= !isWholeIn(measured);
    }
    return isFine && entered.GetCRS().GetSystemKind() == CrsT::SYSTEM_GRID;
}

PositionC Storable(const PositionC& entered)
{
    const CrsT& system = entered.GetCRS();
    PositionC position = entered;
    const CVT::ActiveCoordSysC active;
    // Latitude and longitude go into the grid only on the local datum. Other positions, unless
    // cartesian, are returned as entered.
    if (system.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL && system.GetDatumKind() == CrsT::DATUM_LOCAL) {
        try {
            active.Convert2LocalGridPosition(entered, position);
        } catch (const CVT::ErrorC& error) {
            // Without a projection the position stays in latitude and longitude.
            if (error.GetKind() != CVT::ErrorC::NO_PROJECTION)
                throw;
        }
    } else if (system.GetSystemKind() == CrsT::SYSTEM_CARTESIAN) {
        active.Convert2WGS84EllipsoidalPosition(entered, position);
    }
    return position;
}

void TellIfHidden(const StringC& id, const ODM::DbDatabaseC* job)
{
    constexpr unsigned long SECONDS = 10;
    const auto has = [&](unsigned long classes) {
        return DBCommonFunctionsC::CheckIfTechPointExists(id, classes, job, false);
    };
    // Both kinds must exist under the id. This also guarantees the control point that
    // WayToMeasured relies on.
    if (!has(Bit(PositionC::CLASS_CONTROL)) ||
        !has(Bit(PositionC::CLASS_MEASURED) | Bit(PositionC::CLASS_NAVIGATED)))
        return;
    // Whoever numbers his control points may have measured something else under such an id.
    const StringC way = WayToMeasured(id, job);
    // An empty way means that control point and measurement lie in one place, so the user reads
    // that they are joined instead of how far they are apart.
    GUI::DesktopC::Instance()->MessageShow(way.IsEmpty()
                                               ? StringC().Format(StringC(0, POINTS_JOINED_TOK), id)
                                               : StringC().Format(StringC(0, HIDES_MEASURED_TOK), id, way),
                                           SECONDS);
}

void TellIfNowhere(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    if (!IsGnss() || CVT::ActiveCoordSysC().GetProjection())
        return;
    bool isNews = false;
    TransactionManagerC::Read([&] {
        const auto systemOf = [](const auto& one) { return one->GetPosition().GetCRS(); };
        // The point must be in the job already, so that the extent has a first element to compare
        // with.
        const auto first = ODM::DbTechnicalPointExtentC(job).SelectElement(nullptr);
        isNews = systemOf(point).GetSystemKind() == CrsT::SYSTEM_GRID &&
                 (first == point || systemOf(first).GetDatumKind() == CrsT::DATUM_WGS84);
    });
    if (isNews)
        Tell(NOWHERE_YET_TOK);
}

bool IsSetUpWith(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    bool isUsed = false;
    TransactionManagerC::Read([&] {
        const auto setup = SetupInForce(job);
        const auto is = [&](const ODM::DbTechnicalPointRefC& other) {
            // Compares the abstract points, so another coordinate class of the same point counts
            // as this point, too.
            return other.IsInDB() && other->GetAbstractPoint() == point->GetAbstractPoint();
        };
        // Leaves just the lambda; without a setup the answer stays false.
        if (setup.IsNull())
            return;
        // A backsight whose coordinates came later orients the setup by itself, once the user agrees.
        const auto backsight = setup->GetBackSideTechPoint();
        isUsed = is(setup->GetStationTechPoint()) || (is(backsight) && !ODM::IsUnknownBacksight(backsight));
    });
    return isUsed;
}

void TellConversionError(const CVT::ErrorC& error)
{
    TellWhyNotConverted(error.GetKind() == CVT::ErrorC::NO_PROJECTION ? 0 : error.GetKind());
}

bool Convert(PositionC& position, const std::function<PositionC()>& conversion)
{
    try {
        // The result is complete before the position is touched, so a failed conversion leaves it
        // as it was. Only these four parts are taken over; whatever else the position carries
        // stays.
        const PositionC converted = conversion();
        position.SetCRS(converted.GetCRS());
        position.SetCoords(converted.GetCoords());
        position.SetQuality(QualityOf(converted));
        position.SetCoordinateSubClass(SubClassOf(converted.GetCRS()));
        return true;
    } catch (const CVT::ErrorC& error) {
        TellConversionError(error);
        return false;
    }
}

}  // namespace FWK
