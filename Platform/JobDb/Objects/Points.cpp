/*
 * Keeps point ids unique and defines the tables of points, their results and reference stations.
 * An abstract point owns the id, and its technical points hold a copy of it, which lets their
 * table be searched and sorted by id without a join. Whenever the id or the link between the two
 * changes, the copy has to follow. Setting an id first claims it, which may remove an unused
 * holder or fail. Positions are stored whole, with derived columns beside them for filters and
 * indexes.
 */
#include "ODM/Points.h"

#include "CVT_Converter.h"
#include "ODM/Codes.h"
#include "ODM/TotalStation.h"
#include "Store/Belonging.h"
#include "Store/Place.h"
#include "Store/Store.h"
#include "Store/Table.h"

namespace ODM {

// Makes the id available to this point. Another point that holds it is deleted if no technical
// point refers to it; otherwise EK_PointIdExists is thrown. Pending changes are written first,
// because the search reads the database.
void DbAbstractPointC::claim(const StringC& id)
{
    StoreC& store = *GetFile()->store();
    store.changes().flush(this);
    // The test for a non-empty id repeats the condition of the unique index. SQLite uses a partial
    // index just for queries that imply its condition, which a bound value alone does not show.
    StatementC& holder =
        store.statement("SELECT id FROM abstract_point WHERE point_id=?1 AND point_id<>'' AND id<>?2");
    RunC run(holder);
    holder.bind(1, id.ToNarrow());
    holder.bind(2, std::int64_t(GetUniqueId()));
    if (!holder.step())
        return;
    // The id must be read before the reset, after which the row is no longer available.
    const auto other = static_cast<unsigned>(holder.integer(0));
    holder.reset();
    // Technical points count here whatever their status, so a point whose measurements are all
    // hidden still holds its id.
    if (!store.idsOf("SELECT id FROM technical_point WHERE abstract_point=?1", other).empty())
        throw DbErrorC(DbErrorC::EK_PointIdExists, "the point id exists");
    store.file().find(ClassOf<DbAbstractPointC>(), other)->DeleteObject();
    // The deletion must reach the database before this point is written with the id, or the unique
    // index would refuse the second row.
    store.changes().flush(this);
}

// The claim comes before any id is changed, so when it throws, this point and its technical points
// still have the old one. An empty id needs no claim, as many points may have none. A free point
// takes the id without a check; OnCreated makes up for that.
void DbAbstractPointC::SetPointId(const StringC& id)
{
    mark_modified();
    if (!IsFree()) {
        if (!id.IsEmpty())
            claim(id);
        StoreC& store = *GetFile()->store();
        // Technical points linked to this one a moment ago may not be in the database yet, and the
        // following query would miss them.
        store.changes().flush(this);
        for (const unsigned point : store.idsOf("SELECT id FROM technical_point WHERE abstract_point=?1",
                                                static_cast<unsigned>(GetUniqueId()))) {
            const DbTechnicalPointRefC follower(GetFile()->link(&ClassOf<DbTechnicalPointC>(), point));
            follower->mark_modified();
            follower->m_PointId = id;
        }
    }
    m_PointId = id;
}

// Claims the id that was set while the point was still free.
void DbAbstractPointC::OnCreated()
{
    // The new point has no measurements yet that would have to get the id, too.
    if (!m_PointId.IsEmpty())
        claim(m_PointId);
}

DbCodeInstanceSetC* DbAbstractPointC::GetCodeInstanceSet() const
{
    return SetOf<DbCodeInstanceC>(
        m_oCodeInstances, *this,
        std::make_unique<DbCodeInstParentFilterC>(DbRefAnyC(this), DbCodeInstanceC::COT_AbstractPoint));
}

// The link must be set first, because pointId() reads the id through it.
void DbTechnicalPointC::SetAbstractPoint(const DbAbstractPointRefC& point)
{
    mark_modified();
    m_AbstractPoint = point.Loose();
    m_PointId = pointId();
}

StringC DbTechnicalPointC::pointId() const
{
    const DbAbstractPointRefC point = GetAbstractPoint();
    return point.Ptr() ? point->GetPointId() : StringC();
}

// The abstract point may have got another id between SetAbstractPoint and now, so the copy is
// taken again.
void DbTechnicalPointC::OnCreated() { m_PointId = pointId(); }

DbObjectC::ProbeC DbTechnicalPointC::GetProbe() const
{
    // A probe refers to a free abstract point, which may have got its id after SetAbstractPoint.
    m_PointId = pointId();
    return {};
}

void DbTechnicalPointC::SetPosition(const SDI::PositionC& position)
{
    mark_modified();
    m_Position = position;
}

// The class is part of the position, and the derived column "class" follows from it when the point
// is written.
void DbTechnicalPointC::SetCoordinateClass(SDI::PositionC::CoordinateClassEnumT coordinateClass)
{
    mark_modified();
    m_Position.SetCoordinateClass(coordinateClass);
}

// Without GPS data it returns false and leaves the argument unchanged.
bool DbTechnicalPointC::GetGPSMeasData(SDI::GPSMeasDataC& data) const
{
    if (m_GPSMeasData)
        data = *m_GPSMeasData;
    return HasGPSMeasData();
}

void DbTechnicalPointC::SetGPSMeasData(const SDI::GPSMeasDataC& data)
{
    mark_modified();
    m_GPSMeasData = data;
}

template <>
struct Columns<DbAbstractPointC> {
    static TraitsC traits()
    {
        // Unique among non-empty ids, so that any number of points can go without one. claim()
        // clears the way before an id is written.
        return {.table = "abstract_point", .indexes = {"unique (point_id) WHERE point_id<>''"}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& point)
    {
        column("point_id", point.m_PointId);
        column("status", point.m_Status);
    }
};
ODM_TABLE(DbAbstractPointC)

template <>
struct Columns<DbTechnicalPointC> {
    // Ties each sort criterion to its columns; a place is sorted by frame first, so coordinates of
    // different frames do not mix. The names must match those in visit().
    static TraitsC traits()
    {
        return {
            .table = "technical_point",
            .keys = {{DbTechnicalPointC::SC_PointId, {"point_id"}},
                     {DbTechnicalPointC::SC_TimeStamp, {"time_stamp"}},
                     {DbTechnicalPointC::SC_Place, {"frame", "north", "east"}}},
            // The id in an index gives the order of equal keys; with the status in it no row need be read.
            .indexes = {"(point_id, id, status, class, time_stamp, abstract_point)",
                        "(time_stamp, id, status, class, abstract_point)",
                        "(abstract_point, class, time_stamp, status)", "(frame, north, east, status)"},
            .visible = "status & 1 = 0",
            .eventId = DCI_TechnicalPoint};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& point)
    {
        column("abstract_point", point.m_AbstractPoint);
        // The copy of the abstract point's id, by which the id filters and the sorting work.
        column("point_id", point.m_PointId);
        column("time_stamp", point.m_TimeStamp);
        column("status", point.m_Status);
        column("averaging_status", point.m_AveragingStatus);
        column("creator_application", point.m_CreatorApplication);
        column("position", point.m_Position);
        column("gps_data", point.m_GPSMeasData);
        column("result", point.m_oResult);
        // The derived columns repeat parts of the position, which itself is stored as one value
        // that SQL cannot look into.
        column.derived("class", [&] { return point.m_Position.GetCoordinateClass(); });
        column.derived("instrument_group", [&] { return point.m_Position.GetInstrumentGroup(); });
        column.derived("system", [&] { return point.m_Position.GetCRS().GetSystemKind(); });
        column.derived("datum", [&] { return point.m_Position.GetCRS().GetDatumKind(); });
        column.derived("height", [&] { return point.m_Position.GetCRS().GetHeightKind(); });
        PlaceC place;
        // This column must come before north and east: it works out the place that the other two
        // read, and they would otherwise get that of an empty one.
        column.derived("frame", [&] { return (place = PlaceOf(point.m_Position)).frame; });
        column.derived("north", [&] { return place.north; });
        column.derived("east", [&] { return place.east; });
    }
};
ODM_TABLE(DbTechnicalPointC)

template <>
struct Columns<DbPointResultC> {
    // The indexes serve searches for the results of an application or of a technical point.
    static TraitsC traits()
    {
        return {.table = "point_result", .indexes = {"(application)", "(technical_point)"}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& result)
    {
        column("role_name", result.m_RoleName);
        column("time_stamp", result.m_TimeStamp);
        column("technical_point", result.m_TechnicalPoint);
        column("application", result.m_Application);
        column("status", result.m_Status);
        column("result", result.m_oResult);
    }
};
ODM_TABLE(DbPointResultC)

template <>
struct Columns<DbGpsReferenceStationC> {
    static TraitsC traits()
    {
        // Sorting by SC_ReferenceId uses this column, so its name must stay the same as in
        // visit().
        return {.table = "gps_reference_station",
                .keys = {{DbGpsReferenceStationC::SC_ReferenceId, {"reference_id"}}}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& station)
    {
        column("reference_id", station.m_ReferenceId);
        column("reference_position_type", station.m_ReferencePositionType);
        column("measuring_point", station.m_MeasuringPoint);
        column("reference_system", station.m_CoordinateReferenceSystem);
        column("coordinates", station.m_Coordinates);
        column("antenna_height", station.m_AntennaHeight);
        column("antenna_name", station.m_AntennaName);
        column("antenna_type", station.m_AntennaType);
        column("antenna_meas_type", station.m_AntennaMeasType);
        column("station_point", station.m_StationPoint);
        column("status", station.m_Status);
    }
};
ODM_TABLE(DbGpsReferenceStationC)

}  // namespace ODM
