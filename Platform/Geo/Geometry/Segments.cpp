/*
 * Implements lines, arcs, smooth curves and the collections made of them, with their lengths,
 * areas and intersections. Bent shapes are measured through GetPath, which replaces them by short
 * straight parts within a tolerance. Geographic shapes are first copied into a grid around their
 * own middle, so that lengths and areas come out in metres. In a collection neighbouring segments
 * each store the vertex they share; join keeps the copies equal and has to run after each change
 * of segments or vertices.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "GMP_Geometry.h"

namespace GMP {

namespace {

using std::numbers::pi;
using PlaceT = std::pair<double, double>;

PlaceT placeOf(const VertexC& vertex) { return {vertex.GetX(), vertex.GetY()}; }

/** The circle through three places; a radius of 0 when they lie in line. */
struct CircleC {
    // Works relative to a, which keeps the numbers small. For a (-1, 0), b (0, 1) and c (1, 0),
    // twice is -4 and the centre (0, 0) with radius 1. The angle starts at pi; b lies 3/2 pi and c
    // pi to the left, so b would come after c. The arc therefore runs to the right: sweep is -pi
    // and middle 0.5.
    CircleC(const VertexC& a, const VertexC& b, const VertexC& c)
    {
        const double bx = b.GetX() - a.GetX(), by = b.GetY() - a.GetY();
        const double cx = c.GetX() - a.GetX(), cy = c.GetY() - a.GetY();
        const double twice = 2 * (bx * cy - by * cx);
        const double size = std::hypot(bx, by) * std::hypot(cx, cy);
        constexpr double IN_LINE = 1e-9;
        // The limit is relative to the distances, so it works alike for small and large shapes.
        // Written as a negation, it also catches coinciding points and values that are not a
        // number.
        if (!(std::fabs(twice) > IN_LINE * size))
            return;
        const double b2 = bx * bx + by * by, c2 = cx * cx + cy * cy;
        const double ux = (cy * b2 - by * c2) / twice, uy = (bx * c2 - cx * b2) / twice;
        x = a.GetX() + ux;
        y = a.GetY() + uy;
        radius = std::hypot(ux, uy);
        from = std::atan2(-uy, -ux);
        const double mid = std::atan2(b.GetY() - y, b.GetX() - x);
        const double to = std::atan2(c.GetY() - y, c.GetX() - x);
        // Brings the turn from the start into the range from 0 up to a full circle, so that b and
        // c can be compared.
        const auto turn = [this](double angle) {
            const double left = angle - from;
            return left < 0 ? left + 2 * pi : left;
        };
        // Of the two ways from a to c, the arc takes the one that passes b.
        const bool isLeft = turn(mid) < turn(to);
        sweep = isLeft ? turn(to) : turn(to) - 2 * pi;
        middle = (isLeft ? turn(mid) : turn(mid) - 2 * pi) / sweep;
    }

    double x = 0, y = 0, radius = 0, from = 0, sweep = 0;
    /** Where b lies between a and c, as a part of the sweep. */
    double middle = 0;
};

/**
 * The place at t, from 0 to 1, of a smooth curve that leads from b to c between its neighbours a and d. The
 * knots lie apart by the roots of the distances: this keeps the curve from running back and forth where
 * points lie close together.
 */
PlaceT between(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& d, double t, double width)
{
    // The width scales only x, so distances are those on the ground also for longitude and
    // latitude.
    const auto knots = [width](const PlaceT& p, const PlaceT& q) {
        return std::sqrt(std::hypot((q.first - p.first) * width, q.second - p.second));
    };
    const double before = knots(a, b), here = knots(b, c), after = knots(c, d);
    const auto mix = [=](double p0, double p1, double p2, double p3) {
        // The slopes at b and c follow from the neighbours. Where a neighbour coincides with its
        // point, as at the ends of a curve, its distance is 0 and half the way serves as slope,
        // which avoids a division by zero.
        const double way = p2 - p1;
        const double from =
            before > 0 ? way + here * ((p1 - p0) / before - (p2 - p0) / (before + here)) : way / 2;
        const double to = after > 0 ? way + here * ((p3 - p2) / after - (p3 - p1) / (here + after)) : way / 2;
        // A cubic that gives p1 at t = 0 and p2 at t = 1, so the curve passes exactly through the
        // points. Neighbouring pieces share the slope direction at their joint.
        return p1 + t * (from + t * (3 * way - 2 * from - to + t * (from + to - 2 * way)));
    };
    return {mix(a.first, b.first, c.first, d.first), mix(a.second, b.second, c.second, d.second)};
}

bool isGeographic(const GeometryC& geometry)
{
    const SpatialReferencePtrT& reference = geometry.GetSpatialReference();
    return reference && reference->GetType() == SpatialReferenceC::SR_GEOGRAPHIC;
}

/** The factor that turns differences of longitude into those on the ground, since meridians draw together
 * towards the poles: an arc is round on the ground, not in longitude and latitude. */
double widthAt(double y, const GeometryC& geometry) { return isGeographic(geometry) ? std::cos(y) : 1; }

/** A transverse Mercator grid at the middle of a geographic shape. */
CVT::ConverterC gridAtMiddle(const GeometryC& geometry)
{
    EnvelopeC envelope;
    // All longitudes are brought to within half a turn of the first one: after 179 degrees, -179
    // becomes 181, and the middle is 180 instead of 0. The geometry must have at least one vertex.
    const double first = geometry.vertices().front().GetX();
    for (const VertexC& vertex : geometry.vertices())
        // Shapes may lie across the 180th meridian.
        envelope.Add(first + std::remainder(vertex.GetX() - first, 2 * pi), vertex.GetY());
    CVT::TransverseMercatorPrjParamC param;
    param.SetLambda0((envelope.GetMinX() + envelope.GetMaxX()) / 2);
    param.SetPhi0((envelope.GetMinY() + envelope.GetMaxY()) / 2);
    const CVT::ProjectionC projection("Middle", param);
    CVT::TransformationSetC set;
    set.SetProjection(&projection);
    // The ellipsoid comes from the reference of the shape, so that the lengths fit its
    // coordinates.
    set.SetReferenceEllipsoid(geometry.GetSpatialReference()->converter().GetReferenceEllipsoid());
    return CVT::ConverterC(set);
}

/** The shape as chains in metres; none when a place has no result. */
std::optional<PathT> pathInMetres(const GeometryC& geometry)
{
    /** Lengths and areas of bent parts are right to a tenth of a millimetre a kilometre. */
    constexpr double TOLERANCE = 1e-5;
    // Coordinates that are not geographic are used as they are.
    if (geometry.IsEmpty() || !isGeographic(geometry))
        return geometry.GetPath(TOLERANCE);
    // The vertices are changed below, so this happens on a copy and the shape itself keeps its
    // coordinates.
    const RefCountPtrC<GeometryC> copy = geometry.Clone();
    try {
        const CVT::ConverterC grid = gridAtMiddle(geometry);
        copy->ForEachVertex([&grid](VertexC& vertex) {
            SDI::PositionC position({2, 1, 0}, {vertex.GetY(), vertex.GetX(), 0});
            grid.Convert2LocalGridPosition(position, position);
            vertex.SetX(position.GetOrd2());
            vertex.SetY(position.GetOrd1());
        });
    } catch (const CVT::ErrorC&) {
        return {};
    }
    // Without a reference the copy no longer counts as geographic. Otherwise GetPath would scale
    // the metres by the cosine of a northing, as if it were a latitude.
    copy->SetSpatialReference({});
    return copy->GetPath(TOLERANCE);
}

double lengthOf(const GeometryC& geometry)
{
    const std::optional<PathT> path = pathInMetres(geometry);
    // NaN marks a shape that could not be converted, while an empty shape has length 0. Gaps
    // between chains are not counted.
    double length = path ? 0 : GetQuietNAN4Double();
    for (const auto& chain : path.value_or(PathT()))
        for (size_t i = 1; i < chain.size(); ++i)
            length += std::hypot(chain[i].first - chain[i - 1].first, chain[i].second - chain[i - 1].second);
    return length;
}

// Solves for the shares t and u along both lines; they meet when both are from 0 to 1, ends
// included. For (0, 0) to (2, 2) and (0, 2) to (2, 0), cross is -8 and both shares 0.5, so they
// meet at (1, 1). Parallel lines give false, even when they lie on each other.
bool meet(const PlaceT& a, const PlaceT& b, const PlaceT& c, const PlaceT& d, PlaceT& at)
{
    const double abx = b.first - a.first, aby = b.second - a.second;
    const double cdx = d.first - c.first, cdy = d.second - c.second;
    const double cross = abx * cdy - aby * cdx;
    if (cross == 0)
        return false;
    const double t = ((c.first - a.first) * cdy - (c.second - a.second) * cdx) / cross;
    const double u = ((c.first - a.first) * aby - (c.second - a.second) * abx) / cross;
    at = {a.first + t * abx, a.second + t * aby};
    return t >= 0 && t <= 1 && u >= 0 && u <= 1;
}

}  // namespace

bool SegmentC::GetFromPoint(Point3DC& point) const
{
    // The point is set in either case; the result tells whether it holds a place.
    point = pointOf(m_vVertices.front());
    return !point.IsEmpty();
}

bool SegmentC::GetToPoint(Point3DC& point) const
{
    point = pointOf(m_vVertices.back());
    return !point.IsEmpty();
}

bool SegmentC::IsEmpty() const { return m_vVertices.front().IsEmpty() || m_vVertices.back().IsEmpty(); }

void SegmentC::ForEachVertex(const std::function<void(VertexC&)>& visit)
{
    for (VertexC& vertex : m_vVertices)
        visit(vertex);
}

void SegmentC::read(API::BytesReaderC& reader)
{
    reader(m_vVertices);
    // Other methods use the first and last vertex as two different ends, so fewer than two
    // vertices count as broken bytes.
    if (m_vVertices.size() < 2)
        reader.fail();
}

double SegmentC::GetLength() const { return lengthOf(*this); }

// Compares each straight part of one path with each of the other, so the time grows with the
// product of their numbers. The coordinates are not converted: both segments must use the same
// reference.
bool SegmentC::Intersect(const SegmentC& other, Point3DCollectionC& points) const
{
    constexpr double FINENESS = 1e6;
    const EnvelopeC envelope = GetEnvelope();
    // A millionth of the larger side, taken from this segment and used for both paths.
    const double tolerance = std::max(envelope.GetWidth(), envelope.GetHeight()) / FINENESS;
    const size_t before = points.size();
    for (const auto& mine : GetPath(tolerance))
        for (const auto& theirs : other.GetPath(tolerance))
            for (size_t i = 1; i < mine.size(); ++i)
                for (size_t k = 1; k < theirs.size(); ++k)
                    if (PlaceT at; meet(mine[i - 1], mine[i], theirs[k - 1], theirs[k], at)) {
                        const Point3DC point = pointOf({at.first, at.second});
                        // A crossing at a joint of two parts is found twice but added once. Points
                        // already in the list count as well, so the result is true only when a new
                        // one was added.
                        if (std::find(points.begin(), points.end(), point) == points.end())
                            points.push_back(point);
                    }
    return points.size() > before;
}

// Both ends are set even when one is empty and the result is E_INVALIDARG.
ResultT LineC::Create(const Point3DC& from, const Point3DC& to)
{
    SetFromPoint(from);
    SetToPoint(to);
    return from.IsEmpty() || to.IsEmpty() ? E_INVALIDARG : S_OK;
}

ResultT LineC::Create(const Point3DC& start, double azimuth, double length, int)
{
    // The azimuth is in radians and runs clockwise from north, hence the sine for x: a quarter
    // turn and a length of 10 lead 10 to the east. The end takes the height of the start.
    const Point3DC end(start.GetX() + length * std::sin(azimuth), start.GetY() + length * std::cos(azimuth),
                       start.GetZ());
    return Create(start, end);
}

PathT LineC::GetPath(double) const
{
    if (IsEmpty())
        return {};
    return {{placeOf(m_vVertices.front()), placeOf(m_vVertices.back())}};
}

bool CircularArcC::Create(const Point3DC& from, const Point3DC& mid, const Point3DC& to)
{
    // Points in line have no circle. The arc then keeps the vertices it had.
    if (CircleC(from.GetVertex(), mid.GetVertex(), to.GetVertex()).radius == 0)
        return false;
    m_vVertices = {from.GetVertex(), mid.GetVertex(), to.GetVertex()};
    return true;
}

bool CircularArcC::GetMidPoint(Point3DC& point) const
{
    // An arc that has not been created or read with three points has no middle.
    if (m_vVertices.size() != 3)
        return false;
    point = pointOf(m_vVertices[1]);
    return true;
}

PathT CircularArcC::GetPath(double tolerance) const
{
    if (IsEmpty() || m_vVertices.size() != 3)
        return {};
    // For longitude and latitude x is scaled to the ground before the circle is sought, and
    // divided by the same width on the way out. Without this the arc would be an ellipse on the
    // ground.
    const double width = widthAt(m_vVertices[1].GetY(), *this);
    std::vector<VertexC> round = m_vVertices;
    for (VertexC& vertex : round)
        vertex.SetX(vertex.GetX() * width);
    const CircleC circle(round[0], round[1], round[2]);
    std::vector<PlaceT> chain{placeOf(m_vVertices[0])};
    if (circle.radius > 0) {
        constexpr int MOST_PARTS = 10000;
        // The cosine of half the angle of one part, chosen so that the chord stays within the
        // tolerance of the arc. Radius 100 and tolerance 1 give 0.99, which makes 12 parts for
        // half a circle. The upper limit keeps the angle above 0, so that a tolerance of 0 does
        // not divide by zero.
        const double share = std::clamp(1 - std::max(tolerance, 0.0) / circle.radius, 0.0, 1 - 1e-9);
        const int parts =
            std::clamp(static_cast<int>(std::fabs(circle.sweep) / (2 * std::acos(share))) + 1, 4, MOST_PARTS);
        // Adds only the places between two points, since the points themselves are added exactly.
        // With 12 parts and the middle at 0.5, each half has 6 parts and 5 places between.
        const auto addParts = [&](double from, double to) {
            const int count = static_cast<int>(std::ceil(parts * (to - from)));
            for (int i = 1; i < count; ++i) {
                const double angle = circle.from + circle.sweep * std::lerp(from, to, double(i) / count);
                chain.emplace_back((circle.x + circle.radius * std::cos(angle)) / width,
                                   circle.y + circle.radius * std::sin(angle));
            }
        };
        // The chain leads exactly through the three points of the arc.
        addParts(0, circle.middle);
        chain.push_back(placeOf(m_vVertices[1]));
        addParts(circle.middle, 1);
    } else {
        // Without a circle, the path is straight from point to point.
        chain.push_back(placeOf(m_vVertices[1]));
    }
    chain.push_back(placeOf(m_vVertices[2]));
    return {chain};
}

void MultipointCurveC::AddPoints(unsigned count, const Point3DC* points)
{
    // The first and last vertex are the ends of the curve. Each new point goes right before the
    // last one, which keeps the points in the order given.
    for (unsigned i = 0; i < count; ++i)
        m_vVertices.insert(m_vVertices.end() - 1, points[i].GetVertex());
}

bool MultipointCurveC::GetPoint(int index, Point3DC& point) const
{
    if (index < 0 || index >= GetPointCount())
        return false;
    // The index counts only the points between the ends, so index 0 is the second vertex.
    point = pointOf(m_vVertices[static_cast<size_t>(index) + 1]);
    return true;
}

PathT MultipointCurveC::GetPath(double tolerance) const
{
    std::vector<PlaceT> places;
    // Ends that are not set yet are skipped, so a curve can be drawn from its inner points alone.
    for (const VertexC& vertex : m_vVertices)
        if (!vertex.IsEmpty())
            places.push_back(placeOf(vertex));
    if (places.empty())
        return {};
    // Two places leave nothing to bend, so they give a straight line.
    if (places.size() < 3)
        return {places};
    const double width = widthAt(places[places.size() / 2].second, *this);
    std::vector<PlaceT> chain{places.front()};
    for (size_t i = 0; i + 1 < places.size(); ++i) {
        const double length =
            std::hypot(places[i + 1].first - places[i].first, places[i + 1].second - places[i].second);
        // The gap between a curve and its chords shrinks with the square of the number of parts,
        // hence the root: length 100 with tolerance 1 gives 10 parts, with 0.01 it gives 100.
        const int parts =
            std::clamp(static_cast<int>(std::sqrt(length / std::max(tolerance, 1e-9))), 4, 1000);
        // At either end the point stands in for its missing neighbour; between() knows this by the
        // distance of 0.
        const PlaceT& before = places[i > 0 ? i - 1 : 0];
        const PlaceT& after = places[std::min(i + 2, places.size() - 1)];
        // Starts at 1, because the place at t = 0 is already the last one in the chain.
        for (int k = 1; k <= parts; ++k)
            chain.push_back(
                between(before, places[i], places[i + 1], after, static_cast<double>(k) / parts, width));
    }
    return {chain};
}

// The segments are cloned, not shared; otherwise a change to the copy, such as a projection, would
// move the original too.
SegmentCollectionC::SegmentCollectionC(const SegmentCollectionC& other) : GeometryC(other)
{
    for (const auto& segment : other.m_vSegments)
        m_vSegments.emplace_back(static_cast<SegmentC*>(segment->Clone().get()));
}

void SegmentCollectionC::SetSpatialReference(const SpatialReferencePtrT& reference)
{
    GeometryC::SetSpatialReference(reference);
    // Each segment measures and hands out points by its own reference, so it has to follow that of
    // the collection.
    for (const auto& segment : m_vSegments)
        segment->SetSpatialReference(reference);
}

// Null outside the range, which the methods below also use as their check of the index.
SegmentC* SegmentCollectionC::GetSegment(int index) const
{
    return index >= 0 && index < GetSegmentCount() ? m_vSegments[static_cast<size_t>(index)].get() : nullptr;
}

// Moves the start of segments first to last to the end of the one before, so the earlier segment
// decides where they meet. When closed, the last one ends where the first begins, whatever the
// range.
void SegmentCollectionC::join(int first, int last)
{
    Point3DC end;
    for (int i = std::max(first, 1); i <= std::min(last, GetSegmentCount() - 1); ++i) {
        GetSegment(i - 1)->GetToPoint(end);
        GetSegment(i)->SetFromPoint(end);
    }
    if (isClosed() && !m_vSegments.empty()) {
        m_vSegments.front()->GetFromPoint(end);
        m_vSegments.back()->SetToPoint(end);
    }
}

ResultT SegmentCollectionC::AddSegment(const RefCountPtrC<SegmentC>& segment)
{
    return InsertSegment(GetSegmentCount(), segment);
}

ResultT SegmentCollectionC::InsertSegment(int index, const RefCountPtrC<SegmentC>& segment)
{
    if (!segment || index < 0 || index > GetSegmentCount())
        return E_INVALIDARG;
    m_vSegments.insert(m_vSegments.begin() + index, segment);
    segment->SetSpatialReference(GetSpatialReference());
    // Two joints can be new: the start of the inserted segment and that of the next one. The
    // inserted segment itself is moved to fit, not a copy.
    join(index, index + 1);
    return S_OK;
}

ResultT SegmentCollectionC::ReplaceSegment(int index, const RefCountPtrC<SegmentC>& segment)
{
    if (!segment || !GetSegment(index))
        return E_INVALIDARG;
    m_vSegments[static_cast<size_t>(index)] = segment;
    segment->SetSpatialReference(GetSpatialReference());
    join(index, index + 1);
    return S_OK;
}

ResultT SegmentCollectionC::RemoveSegment(int index)
{
    if (!GetSegment(index))
        return E_INVALIDARG;
    m_vSegments.erase(m_vSegments.begin() + index);
    // The segment that moved up now starts at the end of the one before the gap.
    join(index, index);
    return S_OK;
}

double SegmentCollectionC::GetLength() const { return lengthOf(*this); }

// Adds up triangles between the first place and each part of the chain, so an open chain counts as
// closed. A square of side 2 gives 0 + 4 + 4 + 0, halved to 4. The direction does not matter, as
// the sign is dropped; a shape that cannot be converted gives NaN.
double SegmentCollectionC::GetArea() const
{
    const std::optional<PathT> path = pathInMetres(*this);
    double twice = path ? 0 : GetQuietNAN4Double();
    for (const auto& chain : path.value_or(PathT())) {
        // Measuring from the first place keeps the products small; large grid coordinates would
        // cost digits.
        const auto& [x0, y0] = chain.front();
        for (size_t i = 1; i < chain.size(); ++i)
            twice += (chain[i - 1].first - x0) * (chain[i].second - y0) -
                     (chain[i].first - x0) * (chain[i - 1].second - y0);
    }
    return std::fabs(twice) / 2;
}

PathT SegmentCollectionC::GetPath(double tolerance) const
{
    std::vector<PlaceT> chain;
    // All segments form one chain. From the second on, the first place is left out, because it
    // repeats the end of the segment before.
    for (const auto& segment : m_vSegments)
        for (const auto& part : segment->GetPath(tolerance))
            chain.insert(chain.end(), part.begin() + (chain.empty() ? 0 : 1), part.end());
    return chain.empty() ? PathT() : PathT{chain};
}

void SegmentCollectionC::ForEachVertex(const std::function<void(VertexC&)>& visit)
{
    // Where two segments meet, each has the vertex. Only one of the two is
    // visited; join copies it to the other.
    for (size_t i = 0; i < m_vSegments.size(); ++i) {
        // In a closed shape the last vertex of the last segment is the first of the whole, which
        // has been visited already. A triangle of three lines stores six vertices, and three are
        // visited.
        const bool closing = isClosed() && i + 1 == m_vSegments.size();
        const size_t last = m_vSegments[i]->vertices().size() - 1;
        size_t number = 0;
        m_vSegments[i]->ForEachVertex([&](VertexC& vertex) {
            const bool joint = (i > 0 && number == 0) || (closing && number == last && (i > 0 || last > 0));
            if (!joint)
                visit(vertex);
            ++number;
        });
    }
    // Runs after all visits, because it copies the changed vertices to the partners that were
    // skipped. Without it a projection would leave the segments apart.
    join(0, GetSegmentCount());
}

void SegmentCollectionC::write(API::BytesWriterC& writer) const
{
    writer(static_cast<std::uint32_t>(m_vSegments.size()));
    for (const auto& segment : m_vSegments) {
        // The type comes before each segment, so that read can create the right class.
        writer(static_cast<int>(segment->GetGeometryType()));
        static_cast<const GeometryC&>(*segment).write(writer);
    }
}

void SegmentCollectionC::read(API::BytesReaderC& reader)
{
    std::uint32_t count = 0;
    reader(count);
    for (std::uint32_t i = 0; i < count; ++i) {
        int type = 0;
        reader(type);
        // Only types that are segments are let through: the cast below depends on it, and a
        // collection cannot be nested in another.
        const bool isSegment = type == GT_LINE || type == GT_ARC || type == GT_MULTIPOINT_CURVE;
        const RefCountPtrC<GeometryC> segment = isSegment ? create(type) : nullptr;
        if (!segment) {
            reader.fail();
            return;
        }
        segment->read(reader);
        m_vSegments.emplace_back(static_cast<SegmentC*>(segment.get()));
    }
}

ResultT Area2DC::AddSegment(const RefCountPtrC<SegmentC>& segment)
{
    if (!segment)
        return E_INVALIDARG;
    // The last segment is the line that closes the area, so new segments go before it. After A to
    // B has been added, B to C goes between it and the closing line, which then leads from C to A.
    if (!m_vSegments.empty())
        return InsertSegment(GetSegmentCount() - 1, segment);
    // The first segment brings the closing line with it; join then gives that line both of its
    // ends.
    m_vSegments = {segment, RefCountPtrC<SegmentC>(new LineC)};
    // Hands the reference of the area to both new segments before their ends are joined.
    SetSpatialReference(GetSpatialReference());
    join(0, 1);
    return S_OK;
}

}  // namespace GMP
