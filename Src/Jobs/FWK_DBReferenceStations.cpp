/*
 * Stores a received GNSS reference station in a job as two linked records, the station record and
 * its technical point. ManageGpsReferenceStation passes one callback to the transaction, and the
 * callback runs three steps in a fixed order: find what the job already has, settle the point,
 * write the record. KnownStationT carries the findings from step to step. The order matters
 * because the record is linked last to a point that may only just have been created or renamed.
 */
#include "Jobs/FWK_DBCommonFunctions.h"

#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "Jobs/FWK_FreePointId.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CVT_Converter.h"
#include "GUI_Edit.h"

#include <algorithm>
#include <optional>

namespace FWK {

namespace {

using SDI::PositionC;
using StationC = ODM::DbGpsReferenceStationC;

/** Metres between two ordinates of the same station, at most. */
constexpr double TOLERANCE = 0.015;
/** The same when the station itself was measured without corrections. */
constexpr double MEASURED_TOLERANCE = 20;

// A bit mask for status values, not a count: the other bits of a status play no part where it is
// applied.
constexpr unsigned short STATUS_POSITION_KNOWN = 4;

/** What the job knows of a received station. */
struct KnownStationT {
    // Null when the job has no record of this station. The point can be set all the same, and then
    // a new record is linked to an existing point.
    ODM::DbGpsReferenceStationRefC record;
    ODM::DbTechnicalPointRefC point;
    /** The stored place is better than the received one. */
    bool keepsPosition = false;
};

// Compares axis by axis, so the limit is a box and not a distance: with 0.015, a shift of 0.014 on
// all three axes still passes although the points are about 0.024 apart. The place must already be
// WGS84 cartesian, as only the position is converted.
bool IsAt(const PositionC& position, const SDI::CoordinatePointC& place, double tolerance = TOLERANCE)
{
    PositionC cartesian;
    try {
        CVT::ActiveCoordSysC().Convert2WGS84CartesianPosition(position, cartesian);
    } catch (const CVT::ErrorC&) {
        // A position that the active coordinate system cannot convert counts as being elsewhere,
        // so the caller goes on as with any other mismatch.
        return false;
    }
    return std::abs(cartesian.GetOrd1() - place.GetOrd1()) < tolerance &&
           std::abs(cartesian.GetOrd2() - place.GetOrd2()) < tolerance &&
           std::abs(cartesian.GetOrd3() - place.GetOrd3()) < tolerance;
}

/** The first record that passes, or null. */
template <class Test>
ODM::DbGpsReferenceStationRefC FindRecord(const ODM::DbDatabaseC* job, Test test)
{
    ODM::DbGpsReferenceStationIteratorC iterator;
    ODM::DbGpsReferenceStationExtentC(job).SetupIterator(iterator);
    for (; iterator.Not_done(); iterator.Advance())
        if (test(*iterator.GetElement()))
            return iterator.GetElement();
    return {};
}

// Tries three matches, the strictest first: a record with the same reference id, type and
// coordinates, then an uncorrected station at the same place, then a reference point with the
// wanted id that no record uses. Only the first one yields a record; the other two yield just the
// point. With no match both stay null and the station is stored as new.
KnownStationT FindStation(const PositionC& position, const StationC& station, const StringC& wantedId,
                          const ODM::DbDatabaseC* job)
{
    KnownStationT known;
    known.record = FindRecord(job, [&](const StationC& stored) {
        return stored.GetReferenceId() == station.GetReferenceId() &&
               stored.GetReferencePositionType() == station.GetReferencePositionType() &&
               IsAt({stored.GetCoordinateReferenceSystem(), stored.GetCoordinates()},
                    station.GetCoordinates());
    });
    if (!known.record.IsNull()) {
        const StationC& stored = *known.record;
        known.point = stored.GetStationPoint();
        // Two cases keep the stored place: only the received station has a measuring point, or
        // only the received status has the bit. With a received status of 6 and a stored one of 2,
        // 6 & ~2 & 4 gives 4 and the place is kept; with a stored 4 it gives 0.
        known.keepsPosition = (stored.GetMeasuringPoint() == StationC::RPT_None &&
                               station.GetMeasuringPoint() != StationC::RPT_None) ||
                              (station.GetStatus() & ~stored.GetStatus() & STATUS_POSITION_KNOWN) != 0;
    } else {
        PositionC received;
        try {
            CVT::ActiveCoordSysC().Convert2WGS84CartesianPosition(position, received);
        } catch (const CVT::ErrorC&) {
            // Without cartesian coordinates no places can be compared, so the result is still
            // empty here and leads to a new point and a new record.
            return known;
        }
        const auto isHere = [&](const ODM::DbTechnicalPointRefC& point) {
            return !point.IsNull() && IsAt(point->GetPosition(), received.GetCoords());
        };
        // Both stations must be without a measuring point. For a received station that has one,
        // the test fails on each record and the search goes on to the copied point.
        const auto samePlace = FindRecord(job, [&](const StationC& stored) {
            return station.GetMeasuringPoint() == StationC::RPT_None &&
                   stored.GetMeasuringPoint() == StationC::RPT_None && isHere(stored.GetStationPoint());
        });
        if (!samePlace.IsNull()) {
            known.point = samePlace->GetStationPoint();
            return known;
        }
        // The point of a station that was copied from another job has no record here.
        const auto copied = DBCommonFunctionsC::CheckIfTechPointExistsRef(
            wantedId.Right(DBCommonFunctionsC::POINT_ID_LENGTH),
            DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_REFERENCE), job, false);
        const auto isOfCopied = [&](const StationC& stored) {
            const auto point = stored.GetStationPoint();
            return !point.IsNull() && point->GetUniqueId() == copied->GetUniqueId();
        };
        // The order of the two tests matters: isHere rejects a null point, and isOfCopied
        // dereferences it for each record that has a point.
        if (isHere(copied) && FindRecord(job, isOfCopied).IsNull())
            known.point = copied;
    }
    return known;
}

/** Whether lists and lines would show the station in the place of a point that the user measured elsewhere.
 */
bool HidesPoint(const StringC& id, const SDI::CoordinatePointC& place, const ODM::DbDatabaseC* job)
{
    const auto mask = &DBCommonFunctionsC::MapCC2CCF;
    const unsigned long better = mask(PositionC::CLASS_CONTROL) | mask(PositionC::CLASS_ADJUSTED);
    // Each class is one bit here, so this leaves all classes but control, adjusted and reference.
    const unsigned long others =
        DBCommonFunctionsC::ALL_CLASSES & ~better & ~mask(PositionC::CLASS_REFERENCE);
    const auto point = DBCommonFunctionsC::CheckIfTechPointExistsRef(id, others, job, false);
    const auto known = DBCommonFunctionsC::CheckIfTechPointExistsRef(id, better, job, false);
    if (point.IsNull())
        return false;
    // The tolerance is five times the point's own quality, held between 0.1 and 20: a quality of
    // 0.01 gives 0.05 and is raised to 0.1, 0.5 gives 2.5, and 10 gives 50 and is cut to 20.
    const double quality = point->GetPosition().GetCQ(PositionC::CQ_POSITION);
    return !IsAt(point->GetPosition(), place, std::clamp(5 * quality, 0.1, MEASURED_TOLERANCE)) &&
           (known.IsNull() || FollowsItsPoint(known->GetPosition()));
}

/** The wanted id, or one with a number behind it: it must neither belong to another reference station nor
 * hide another point. */
StringC FreeStationId(const StringC& wanted, const StringC& own, const SDI::CoordinatePointC& place,
                      const ODM::DbDatabaseC* job)
{
    const unsigned long reference = DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_REFERENCE);
    // The station's own id is exempt from the first test, or it would collide with itself at each
    // update. The second test has no such exemption, so even the own id can get a number.
    return FreePointId(wanted, [&](const StringC& id) {
        return (id != own && DBCommonFunctionsC::CheckIfTechPointExists(id, reference, job, false)) ||
               HidesPoint(id, place, job);
    });
}

unsigned long CountPoints(const StringC& pointId, const ODM::DbDatabaseC* job)
{
    const ODM::DbTechPointIdFilterC filter(pointId, false);
    return ODM::DbTechnicalPointExtentC(job).Cardinality(&filter);
}

/** Gives the station's point this id, where it joins the points that have the id already. A point that keeps
 * its position must not join others: it keeps its own id. */
void SetPointId(const ODM::DbTechnicalPointRefC& point, const StringC& id, bool keepsPosition,
                ODM::DbDatabaseC* job)
{
    const auto own = point->GetAbstractPoint();
    const StringC ownId = DBCommonFunctionsC::GetPointId(point);
    if (!own.IsNull() && id == ownId)
        return;
    auto joined = DBCommonFunctionsC::GetAbstractPoint(id, job);
    // Renaming the abstract point renames everything that hangs on it, so this is done only when
    // the station's point is the only one with the old id. If two points share the old id, the
    // station's point moves to another abstract point below and the other one keeps its name.
    if (joined.IsNull() && !own.IsNull() && CountPoints(ownId, job) == 1) {
        own->SetPointId(id);
        return;
    }
    // A point that keeps its position may still move to a newly created id; it is only kept from
    // joining an id that exists. If it has no abstract point yet it joins even so, as it would
    // otherwise have no id.
    if (joined.IsNull()) {
        joined = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        joined->SetPointId(id);
    } else if (!own.IsNull() && keepsPosition) {
        return;
    }
    point->SetAbstractPoint(joined);
    EndCodeWithoutPoints(own, job);
    if (!own.IsNull() && DBCommonFunctionsC::GetAbstractPoint(ownId, job).IsNull())
        own->DeleteObject();
}

// The position is taken by value, so the class and sources set here do not reach the caller's
// copy.
void SetStationPosition(const ODM::DbTechnicalPointRefC& point, PositionC position)
{
    position.SetCoordinateClass(PositionC::CLASS_REFERENCE);
    position.SetCoordinateSubClass(PositionC::SUBCLASS_FULL);
    position.SetInstrumentGroup(PositionC::GROUP_GNSS);
    position.SetCoordinateSourcePos(SOURCE_GNSS_SURVEY);
    position.SetCoordinateSourceHgt(SOURCE_GNSS_SURVEY);
    point->SetPosition(position);
}

/** The station's point, with the wanted id unless it keeps its own. */
void StorePoint(KnownStationT& known, const PositionC& position, const SDI::CoordinatePointC& place,
                const StringC& wantedId, bool keepsId, ODM::DbDatabaseC* job)
{
    // Must be noted before the point is created, because afterwards the reference is no longer
    // null.
    const bool isNew = known.point.IsNull();
    if (isNew)
        known.point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
    const StringC formerId = DBCommonFunctionsC::GetPointId(known.point);
    // The former id wins only if there is one: a new point has to take the wanted id even when the
    // caller asks to keep ids.
    const StringC& id = keepsId && !formerId.IsEmpty() ? formerId : wantedId;
    SetPointId(known.point, FreeStationId(id, formerId, place, job), known.keepsPosition, job);
    // A point that keeps its position keeps its time as well. Otherwise the time changes only for
    // a new or renamed point, so receiving the same station again updates the coordinates and
    // leaves the time alone.
    if (!known.keepsPosition) {
        SetStationPosition(known.point, position);
        if (isNew || DBCommonFunctionsC::GetPointId(known.point) != formerId)
            known.point->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    }
}

void StoreRecord(KnownStationT& known, const StationC& station, ODM::DbDatabaseC* job)
{
    if (known.record.IsNull()) {
        known.record = StationC::CreateGpsReferenceStation(job, station);
    } else {
        StationC& record = *known.record;
        // Both values are saved first because the assignment below overwrites the whole record
        // with the received station.
        const auto measuringPoint = record.GetMeasuringPoint();
        const unsigned short status = record.GetStatus();
        record = station;
        if (known.keepsPosition) {
            record.SetMeasuringPoint(measuringPoint);
            record.ModifyStatus(status & STATUS_POSITION_KNOWN, 0);
        }
    }
    // Done after both branches, so the record ends up with the point chosen by StorePoint,
    // whatever the received station brought along.
    known.record->SetStationPoint(known.point);
}

}  // namespace

// Both ids go in and out. On entry pointId is the wanted id, and a uniqueId other than 0 asks to
// keep the id that the point already has. On success they return what was really stored, where
// pointId may have gained a number; on false they are left as they were.
bool DBCommonFunctionsC::ManageGpsReferenceStation(const PositionC& position, const StationC& station,
                                                   ODM::DbDatabaseC* job, StringC& pointId,
                                                   unsigned long& uniqueId)
{
    KnownStationT known;
    const auto store = [&] {
        known = FindStation(position, station, pointId, job);
        StorePoint(known, position, station.GetCoordinates(), pointId, uniqueId != 0, job);
        StoreRecord(known, station, job);
    };
    // A station that does not know its place yet sends zeros.
    if (!job || !IsOnEarth(position) || !TransactionManagerC::Write(store, false))
        return false;
    pointId = DBCommonFunctionsC::GetPointId(known.point);
    uniqueId = known.record->GetUniqueId();
    return true;
}

}  // namespace FWK
