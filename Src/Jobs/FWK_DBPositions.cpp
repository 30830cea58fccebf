/*
 * Moves positions between the database and map geometry, and rebuilds the geometry of features
 * from their points. A stored position is read, taken out of cartesian form if necessary, paired
 * with the spatial reference its coordinates belong to, and written into a geometry point. That
 * point carries the unique id of its database point, which is how the way back is found later.
 * Conversions depend on the active coordinate system, so they can fail, and the functions report
 * this by their result or a validity flag.
 */
#include "Jobs/FWK_DBCommonFunctions.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

GMP::SpatialReferencePtrT WGS84Reference()
{
    static const GMP::SpatialReferencePtrT s_spShared(new GMP::GeographicCoordinateSystemC);
    return s_spShared;
}

/** Null before a coordinate system is active. */
GMP::SpatialReferencePtrT ActiveReference()
{
    const auto* definition = GMP::GetActiveCoordSysDef();
    return definition ? definition->GetSpatialReference() : GMP::SpatialReferencePtrT();
}

/**
 * The coordinate system in which a position has its coordinates. Local ones are in the active system, with
 * their own kind of height. While that has no grid, grid coordinates can be converted into no other system.
 */
GMP::SpatialReferencePtrT ReferenceOf(const CrsT& position)
{
    using ReferenceT = GMP::SpatialReferenceC;
    if (position.GetDatumKind() == CrsT::DATUM_WGS84)
        return WGS84Reference();
    const GMP::SpatialReferencePtrT active = ActiveReference();
    const bool isGrid = position.GetSystemKind() == CrsT::SYSTEM_GRID;
    const bool isActiveGrid = active && active->GetSystemKind() == CrsT::SYSTEM_GRID;
    // This reference still tells which kind of coordinates these are, but has no converter to take
    // them elsewhere.
    if (isGrid && !isActiveGrid)
        return new ReferenceT(ReferenceT::SR_UNKNOWN, position, {});
    if (active && isActiveGrid && position.GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL)
        return new ReferenceT(ReferenceT::SR_GEOGRAPHIC, position, active->converter());
    if (!active || position.GetHeightKind() == CrsT::HEIGHT_NONE)
        return active;
    // Everything comes from the active system except the kind of height, which stays that of the
    // position.
    return new ReferenceT(active->GetType(),
                          {active->GetSystemKind(), active->GetDatumKind(), position.GetHeightKind()},
                          active->converter());
}

/** Turns cartesian coordinates into latitude and longitude, as geometry points cannot hold them. False when
 * that is not possible. */
bool LeaveCartesian(SDI::PositionC& position)
{
    if (position.GetCRS().GetSystemKind() != CrsT::SYSTEM_CARTESIAN)
        return true;
    try {
        const CVT::ActiveCoordSysC active;
        if (position.GetCRS().GetDatumKind() == CrsT::DATUM_WGS84)
            active.Convert2WGS84EllipsoidalPosition(position, position);
        else
            active.Convert2LocalEllipsoidalPosition(position, position);
        return true;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

/** The height after this change of its kind; 0 when it cannot be had. */
double HeightAfter(bool (CVT::ConverterC::*transform)(SDI::PositionC&) const, SDI::PositionC position,
                   bool& valid)
{
    try {
        valid = (CVT::ActiveCoordSysC().*transform)(position);
    } catch (const CVT::ErrorC&) {
        valid = false;
    }
    return valid ? position.GetOrd3() : 0;
}

}  // namespace

void TellWhyNotConverted(int errorKind)
{
    switch (errorKind) {
    case CVT::ErrorC::NO_PROJECTION:
        ShowMessage(MsgDefC(MSG_NO_PROJECTION));
        break;
    case CVT::ErrorC::GEOID_AREA:
        ShowMessage(MsgDefC(MSG_OUTSIDE_GEOID));
        break;
    case CVT::ErrorC::CSCS_AREA:
        ShowMessage(MsgDefC(MSG_OUTSIDE_CSCS));
        break;
    default:
        ShowMessage(MsgDefC(MSG_NOT_CONVERTED));
    }
}

bool DBCommonFunctionsC::GetPosition(SDI::PositionC& position, const ODM::DbTechnicalPointRefC& point)
{
    const auto* object = point.Ptr();
    return object && TransactionManagerC::Read([&] { position = object->GetPosition(); }, false);
}

void DBCommonFunctionsC::GetHeightsOfPos(const SDI::PositionC& position, double& orthometric,
                                         bool& orthometricValid, double& ellipsoidal, bool& ellipsoidalValid)
{
    // HeightAfter() takes the position by value, so the first change of height does not affect the
    // second.
    orthometric = HeightAfter(&CVT::ConverterC::Transform2OrthoHgt, position, orthometricValid);
    ellipsoidal = HeightAfter(&CVT::ConverterC::Transform2EllipsHgt, position, ellipsoidalValid);
}

void DBCommonFunctionsC::GetHeightsOfGeoPoint(const GMP::Point3DC* point, double& orthometric,
                                              bool& orthometricValid, double& ellipsoidal,
                                              bool& ellipsoidalValid)
{
    SDI::PositionC position;
    // Without a point or its reference, the position stays as constructed, and the validity flags
    // tell what could be made of it.
    if (point && point->GetSpatialReference()) {
        position.SetCRS(point->GetSpatialReference()->GetCoordinateReferenceSystem());
        // Geometry points have x first, positions have y first: x = 500, y = 200, z = 30 becomes
        // the ordinates 200, 500, 30. MapPosition2GeoPoint() swaps them back the same way.
        position.SetCoords({point->GetY(), point->GetX(), point->GetZ()});
    }
    GetHeightsOfPos(position, orthometric, orthometricValid, ellipsoidal, ellipsoidalValid);
}

ODM::DbTechnicalPointRefC DBCommonFunctionsC::GetTechPointRefFromPoint3DC(const GMP::Point3DC* point,
                                                                          const ODM::DbDatabaseC* job)
{
    ODM::DbTechnicalPointRefC found;
    if (point && job) {
        TransactionManagerC::Read(
            [&] { found = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(point->GetID()); }, false);
    }
    return found;
}

bool DBCommonFunctionsC::MapPosition2GeoPoint(const SDI::PositionC& position, GMP::Point3DC& point)
{
    SDI::PositionC shown = position;
    // 1 means a height alone, 2 a place without height, 3 both. With 1 the point gets only its z,
    // yet the result is true, so callers that need a place must also test IsEmpty().
    const int dimensions = position.GetNumOfDimensions();
    if (dimensions == 0 || !LeaveCartesian(shown))
        return false;
    const auto reference = ReferenceOf(shown.GetCRS());
    if (!reference)
        return false;
    point.SetEmpty();
    point.SetSpatialReference(reference);
    if (dimensions > 1)
        point.SetCoords(shown.GetOrd2(), shown.GetOrd1());
    if (dimensions != 2)
        point.SetZ(shown.GetOrd3());
    return true;
}

bool DBCommonFunctionsC::MapTechPoint2GeoPoint(const ODM::DbTechnicalPointRefC& techPoint,
                                               GMP::Point3DC& point)
{
    SDI::PositionC position;
    if (!GetPosition(position, techPoint)) {
        // Only an unreadable point is cleared here. When the mapping below refuses a position, the
        // geometry point keeps its earlier content.
        point.SetEmpty();
        return false;
    }
    if (!MapPosition2GeoPoint(position, point))
        return false;
    // RebuildFeature() and GetTechPointRefFromPoint3DC() find the database point again by this id.
    point.SetID(techPoint->GetUniqueId());
    return true;
}

bool DBCommonFunctionsC::ProjectIntoShape(GMP::Point3DC& point, GMP::GeometryC& shape)
{
    // A shape that already has content sets the system, and the point must fit into it. An empty
    // shape takes the system of its first point instead.
    if (!shape.IsEmpty())
        return GMP::SUCCEEDED(point.Project(shape.GetSpatialReference()));
    // A point that can be converted into neither system gives the shape its own grid.
    if (GMP::FAILED(point.Project(ActiveReference())))
        point.Project(WGS84Reference());
    shape.SetSpatialReference(point.GetSpatialReference());
    return true;
}

void DBCommonFunctionsC::RebuildFeature(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job)
{
    // Tries up to three systems in turn and takes the first in which every corner gets a place. If
    // none fits, the feature keeps its old geometry.
    const auto geometry = feature->GetGeometry();
    if (!geometry)
        return;
    const ODM::DbTechnicalPointExtentC points(job);
    const auto own = geometry->GetSpatialReference();
    // The grid of the job comes first: there a line is as long as its coordinates say, elsewhere it is longer
    // or shorter.
    for (const auto& reference : {ActiveReference(), own, WGS84Reference()}) {
        // Each attempt starts from a fresh list of the old corners, so places projected in a
        // failed attempt do not mix with those of the next one.
        auto vertices = geometry->vertices();
        const bool haveAllPlaces = std::ranges::all_of(vertices, [&](GMP::VertexC& vertex) {
            const auto techPoint = points.CreateRefForUniqueId(vertex.GetID());
            GMP::Point3DC place;
            const bool isKnown = techPoint.IsInDB() && MapTechPoint2GeoPoint(techPoint, place);
            // A corner without a point, or on one that has only a height, has nothing but its old
            // coordinates: they are right only in the system that the line had.
            if (!techPoint.IsInDB() || (isKnown && place.IsEmpty()))
                return reference == own;
            // A stored point whose position cannot be mapped rules out every system, as its old
            // coordinates may be out of date.
            if (!isKnown || GMP::FAILED(place.Project(reference)))
                return false;
            vertex = place.GetVertex();
            return true;
        });
        if (haveAllPlaces) {
            auto next = vertices.begin();
            // Writing back relies on ForEachVertex() visiting the corners in the same order as
            // vertices() lists them.
            geometry->ForEachVertex([&next](GMP::VertexC& vertex) { vertex = *next++; });
            geometry->SetSpatialReference(reference);
            feature->SetGeometry(geometry);
            return;
        }
    }
}

bool DBCommonFunctionsC::GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC& techPoint,
                                                    GMP::Point3DC& point, CrsT::GeodeticDatumKindT datum,
                                                    bool showMessages)
{
    SDI::PositionC position;
    if (!GetPosition(position, techPoint)) {
        // The caller gets an empty point in the active system. Before a system is active, the
        // point is left untouched.
        if (const auto reference = ActiveReference()) {
            point.SetEmpty();
            point.SetSpatialReference(reference);
        }
        return false;
    }
    bool converted = false;
    try {
        const CVT::ActiveCoordSysC active;
        if (datum == CrsT::DATUM_WGS84)
            active.Convert2WGS84EllipsoidalPosition(position, position);
        else
            active.Convert2LocalGridPosition(position, position);
        converted = true;
    } catch (const CVT::ErrorC& error) {
        if (showMessages)
            TellWhyNotConverted(error.GetKind());
    }
    // The id is set only after the mapping has succeeded, and the comma then makes the conversion
    // decide the result. The point may thus be filled although the function returns false, namely
    // when its position could be mapped but not converted to the wanted datum.
    return MapPosition2GeoPoint(position, point) && (point.SetID(techPoint->GetUniqueId()), converted);
}

}  // namespace FWK
