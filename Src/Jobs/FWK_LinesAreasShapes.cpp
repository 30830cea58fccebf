/*
 * Adds measured points, and arcs through three points, to the geometry of lines and areas. The
 * calls that take a line or an area lead to addToFeature, which works in a transaction, has the
 * point laid into the shape and stores the shape in the feature when that worked. On the way the
 * point is converted, projected into the shape and joined to its neighbour by a straight segment.
 * Arcs take a shape directly and leave storing it to the caller. AR_Failure stands for unusable
 * arguments or a failed transaction, AR_NotAdded for a point that found no place.
 */
#include "Jobs/FWK_LinesAreasManager.h"

#include "Jobs/FWK_LineworkMarks.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

namespace {

using SegmentPtrT = GMP::RefCountPtrC<GMP::SegmentC>;

/** A position behind the last point of any shape. */
constexpr unsigned long AT_END = ~0UL;

DMFeatureTypeT TypeOf(const GMP::SegmentCollectionC& shape)
{
    return shape.GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines;
}

/** For an auto point the message says what the user can do: check the coordinate system of the job. */
void TellNotProjected(const ODM::DbTechnicalPointC& point)
{
    const auto source = point.GetPosition().GetCoordinateSourcePos();
    ShowMessage(MsgDefC(IsAutoPoint(source) || IsOffsetPoint(source) ? MSG_GNSS_POINT_NOT_PROJECTED
                                                                     : MSG_POINT_NOT_PROJECTED));
}

/** The index of the new segment; an area is closed by its last one. */
int IndexAt(unsigned long position, const GMP::SegmentCollectionC& shape, DMFeatureTypeT type)
{
    const int count = shape.GetSegmentCount();
    if (position < static_cast<unsigned long>(count))
        return static_cast<int>(position);
    // AT_END gives 3 for a line of three segments, which appends, but 2 for an area of three, so
    // that its closing segment remains last.
    return type == DMF_Areas ? count - 1 : count;
}

GMP::Point3DC StartAt(int index, const GMP::SegmentCollectionC& shape)
{
    // A new segment starts where the one before it ends. At index 0 there is none before, so the
    // first point of the shape is taken; the shape must not be empty.
    GMP::Point3DC start;
    if (index > 0)
        shape.GetSegment(index - 1)->GetToPoint(start);
    else
        shape.GetSegment(0)->GetFromPoint(start);
    return start;
}

/** Lays a segment, given its start by create, into the shape; false when there is none. */
template <class Create>
bool Lay(GMP::SegmentCollectionC& shape, unsigned long position, DMFeatureTypeT type,
         const GMP::Point3DC& first, const Create& create)
{
    // For a straight segment, first is also its end: a single point is kept as a segment of no
    // length, which OnePoint recognises later.
    if (shape.IsEmpty())
        return GMP::SUCCEEDED(shape.AddSegment(create(first)));
    // The segment of no length gives way to the real one from the same point; inserting beside it
    // would keep the point twice. The position does not matter here.
    if (LinesAreasManagerC::OnePoint(type, &shape))
        return GMP::SUCCEEDED(shape.ReplaceSegment(0, create(StartAt(0, shape))));
    const int index = IndexAt(position, shape, type);
    return GMP::SUCCEEDED(shape.InsertSegment(index, create(StartAt(index, shape))));
}

}  // namespace

bool LinesAreasManagerC::OnePoint(DMFeatureTypeT type, const GMP::SegmentCollectionC* shape)
{
    // An area with one point has two segments, a line one, and their vertices coincide. A line
    // from A to A is one point, a line from A to B is not.
    if (!shape || shape->GetSegmentCount() != (type == DMF_Areas ? 2 : 1))
        return false;
    const auto vertices = shape->vertices();
    return std::ranges::all_of(vertices, [&](const GMP::VertexC& vertex) { return vertex == vertices[0]; });
}

unsigned long LinesAreasManagerC::GetNumberOfPointsInFeature(DMFeatureTypeT type,
                                                             const GMP::SegmentCollectionC* shape)
{
    // A single point counts as 1 although its vertices repeat it; without a shape the count is 0.
    return OnePoint(type, shape) ? 1 : shape ? shape->vertices().size() : 0;
}

bool LinesAreasManagerC::HasNonLinkedPoints(const ODM::DbFeatureRefC& feature)
{
    const auto geometry = feature.Ptr() ? feature->GetGeometry() : GMP::RefCountPtrC<GMP::GeometryC>();
    const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    return !shape ||
           std::ranges::any_of(shape->vertices(), [](const GMP::VertexC& vertex) { return !vertex.GetID(); });
}

LinesAreasManagerC::AddResultT
LinesAreasManagerC::AddPointToSegmentCollection(const ODM::DbTechnicalPointRefC& point,
                                                const ODM::DbDatabaseC* job, GMP::SegmentCollectionC* shape,
                                                DMFeatureTypeT type, bool messages, bool setBeginFlag)
{
    return InsertPointInSegmentCollection(point, job, shape, AT_END, type, messages, setBeginFlag);
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::InsertPointInSegmentCollection(
    const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job, GMP::SegmentCollectionC* shape,
    unsigned long position, DMFeatureTypeT type, bool messages, bool setBeginFlag)
{
    if (!point.Ptr() || !job || !shape)
        return AR_Failure;
    GMP::Point3DC vertex;
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex)) {
        // Coordinates that cannot be converted have no place in the shape: the user is told. A point that was
        // only aimed at has no coordinates, and needs no message.
        if (messages && point->GetPosition().GetNumOfDimensions() > 1)
            TellNotProjected(*point);
        return AR_NotAdded;
    }
    // Has to be read before Lay, after which the shape is no longer empty and the begin mark would
    // not be set.
    const bool isFirst = shape->IsEmpty();
    if (!DBCommonFunctionsC::ProjectIntoShape(vertex, *shape)) {
        if (messages)
            TellNotProjected(*point);
        return AR_NotAdded;
    }
    const auto straight = [&vertex](const GMP::Point3DC& start) -> SegmentPtrT {
        const GMP::RefCountPtrC<GMP::LineC> line(new GMP::LineC);
        return GMP::SUCCEEDED(line->Create(start, vertex)) ? SegmentPtrT(line.get()) : SegmentPtrT();
    };
    if (!Lay(*shape, position, type, vertex, straight)) {
        if (messages)
            ShowMessage(MsgDefC(MSG_POINT_NOT_ADDED));
        return AR_NotAdded;
    }
    if (isFirst && setBeginFlag)
        TransactionManagerC::Write(
            [&] { MarkPoint(point, type == DMF_Areas ? LWF_BeginArea : LWF_BeginLine); });
    Instance()->m_oPointsAdded.Notify(0);
    return AR_Added;
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::Add3PtCurveToSegmentCollection(
    const ODM::DbTechnicalPointRefC& start, const ODM::DbTechnicalPointRefC& mid,
    const ODM::DbTechnicalPointRefC& end, const ODM::DbDatabaseC* job, GMP::SegmentCollectionC* shape,
    DMFeatureTypeT type, bool messages, bool)
{
    if (!start.Ptr() || !mid.Ptr() || !end.Ptr() || !job || !shape)
        return AR_Failure;
    GMP::Point3DC vertices[3];
    const ODM::DbTechnicalPointRefC* points[] = {&start, &mid, &end};
    // The three points are converted before the shape is touched, so one that fails leaves no
    // half-made curve. This ends without a message, whatever messages says.
    for (int i = 0; i < 3; ++i)
        if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(*points[i], vertices[i]) ||
            !DBCommonFunctionsC::ProjectIntoShape(vertices[i], *shape))
            return AR_NotAdded;
    // The arc starts where the shape ends, and at the start point just for an empty shape: after a
    // line from A to B, the points B, C and D give an arc from B through C to D.
    const auto bent = [&vertices](const GMP::Point3DC& from) -> SegmentPtrT {
        const GMP::RefCountPtrC<GMP::CircularArcC> arc(new GMP::CircularArcC);
        return arc->Create(from, vertices[1], vertices[2]) ? SegmentPtrT(arc.get()) : SegmentPtrT();
    };
    if (!Lay(*shape, AT_END, type, vertices[0], bent)) {
        if (messages)
            ShowMessage(MsgDefC(MSG_POINT_NOT_ADDED));
        return AR_NotAdded;
    }
    Instance()->m_oPointsAdded.Notify(0);
    return AR_Added;
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::addToFeature(DMFeatureTypeT type,
                                                                const ODM::DbTechnicalPointRefC& point,
                                                                const ODM::DbFeatureRefC& feature,
                                                                const ODM::DbDatabaseC* job,
                                                                unsigned long position, bool messages)
{
    // While the lock holds, the feature stays as it is, yet the result is that of success, not of
    // failure.
    if (PointAddingLockC::IsLocked())
        return AR_Added;
    if (!point.Ptr() || !feature.Ptr() || !job)
        return AR_Failure;
    // Stays a failure if the work below returns early, as for a line handed in as an area.
    AddResultT result = AR_Failure;
    const bool done = TransactionManagerC::Write([&] {
        const auto geometry = feature->GetGeometry();
        auto* shape = dynamic_cast<GMP::SegmentCollectionC*>(geometry.get());
        if (!shape || TypeOf(*shape) != type)
            return;
        result = InsertPointInSegmentCollection(point, job, shape, position, type, messages);
        if (result == AR_Added) {
            // Reached just for an added point: a refused one changes neither geometry nor
            // modification time. The time is that of the point, not of this call.
            feature->SetGeometry(geometry);
            feature->SetModificationTime(point->GetTimeStamp());
        }
    });
    return done ? result : AR_Failure;
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::AddPointToLine(const ODM::DbTechnicalPointRefC& point,
                                                                  const ODM::DbFeatureRefC& line,
                                                                  const ODM::DbDatabaseC* job, bool messages)
{
    return addToFeature(DMF_Lines, point, line, job, AT_END, messages);
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::AddPointToArea(const ODM::DbTechnicalPointRefC& point,
                                                                  const ODM::DbFeatureRefC& area,
                                                                  const ODM::DbDatabaseC* job, bool messages)
{
    return addToFeature(DMF_Areas, point, area, job, AT_END, messages);
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::InsertPointInLine(const ODM::DbTechnicalPointRefC& point,
                                                                     const ODM::DbFeatureRefC& line,
                                                                     const ODM::DbDatabaseC* job,
                                                                     unsigned long position, bool messages)
{
    // With points A, B and C, position 1 starts the new segment at B, so the new point follows B;
    // from position 2 on it follows C.
    return addToFeature(DMF_Lines, point, line, job, position, messages);
}

LinesAreasManagerC::AddResultT LinesAreasManagerC::InsertPointInArea(const ODM::DbTechnicalPointRefC& point,
                                                                     const ODM::DbFeatureRefC& area,
                                                                     const ODM::DbDatabaseC* job,
                                                                     unsigned long position, bool messages)
{
    // In an area A, B, C the closing segment has index 2: position 2 and those beyond it place the
    // point after C, before the way back to A.
    return addToFeature(DMF_Areas, point, area, job, position, messages);
}

}  // namespace FWK
