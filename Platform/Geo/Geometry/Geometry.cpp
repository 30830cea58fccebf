/*
 * Implements the shapes that consist of vertices, their boxes, and the steps common to them:
 * projecting, drawing as a path, and writing to and reading from bytes. The common steps rest on
 * two methods of each shape: ForEachVertex hands out the vertices for change, and GetPath gives
 * chains of places for drawing and measuring. In vertices x is east or longitude and y north or
 * latitude, while positions take them in the other order. A height that is not a number means that
 * there is none.
 */
#include "GMP_Geometry.h"

#include <algorithm>
#include <cmath>

namespace GMP {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;

// Plain comparison would make a vertex without height differ from its own copy, since NaN is not
// equal to itself.
bool same(double a, double b) { return a == b || (IsNAN(a) && IsNAN(b)); }

/** Converts vertices from one reference to another. */
class RoadC {
public:
    // The way leads over WGS84 only when both sides are local but have different converters,
    // because one converter knows just its own local system.
    RoadC(const SpatialReferenceC& from, const SpatialReferenceC& to)
        : m_oFrom(from), m_oTo(to), m_bLocal(to.GetDatumKind() == CrsT::DATUM_LOCAL),
          m_bOverWgs84(m_bLocal && from.GetDatumKind() == CrsT::DATUM_LOCAL &&
                       !(from.converter() == to.converter()))
    {
    }

    /** Throws CVT::ErrorC when a place has no result. */
    void walk(VertexC& vertex) const
    {
        // An empty vertex has nothing to convert and stays in its place, so the number and order
        // of vertices remain.
        if (vertex.IsEmpty())
            return;
        const bool height = !IsNAN(vertex.GetZ());
        CrsT crs = m_oFrom.GetCoordinateReferenceSystem();
        // Without this the 0 put in for a missing height would be converted as a real one.
        if (!height)
            crs.SetHeightKind(CrsT::HEIGHT_NONE);
        // North or latitude is the first ordinate, so y goes before x here and the two are swapped
        // back below.
        SDI::PositionC position(crs, {vertex.GetY(), vertex.GetX(), height ? vertex.GetZ() : 0});
        convert(position);
        vertex.SetX(position.GetOrd2());
        vertex.SetY(position.GetOrd1());
        // A position that has only two dimensions gives the vertex no height, so the 0 from above
        // does not leak out.
        vertex.SetZ(position.GetNumOfDimensions() == 3 ? position.GetOrd3() : GetQuietNAN4Double());
    }

private:
    void convert(SDI::PositionC& position) const
    {
        // The local side owns the converter: the target when it is local, the source when the
        // target is WGS84.
        const CVT::ConverterC& converter = (m_bLocal ? m_oTo : m_oFrom).converter();
        // The first half of the way uses the converter of the source; the second half below then
        // starts from WGS84 with that of the target.
        if (m_bOverWgs84)
            m_oFrom.converter().Convert2WGS84EllipsoidalPosition(position, position);
        if (!m_bLocal)
            converter.Convert2WGS84EllipsoidalPosition(position, position);
        else if (m_oTo.GetSystemKind() == CrsT::SYSTEM_GRID)
            converter.Convert2LocalGridPosition(position, position);
        else
            converter.Convert2LocalEllipsoidalPosition(position, position);
        // An unknown reference gives no dependable kind of height, so the height is left as the
        // conversion delivered it.
        if (position.GetNumOfDimensions() == 3 && m_oTo.GetType() != SpatialReferenceC::SR_UNKNOWN)
            unifyHeight(position, converter);
    }

    /** Gives the height the kind of the target. Without a geoid model it keeps its
     * kind, as heights in the job do. */
    void unifyHeight(SDI::PositionC& position, const CVT::ConverterC& converter) const
    {
        try {
            if (m_oTo.GetHeightKind() == CrsT::HEIGHT_ELLIPSOIDAL)
                converter.Transform2EllipsHgt(position);
            else if (m_oTo.GetHeightKind() == CrsT::HEIGHT_ORTHOMETRIC)
                converter.Transform2OrthoHgt(position);
        } catch (const CVT::ErrorC&) {
            // Outside the geoid model the height keeps its kind, too.
        }
    }

    // Only references are held, so both spatial references must outlive this object.
    const SpatialReferenceC& m_oFrom;
    const SpatialReferenceC& m_oTo;
    bool m_bLocal;
    bool m_bOverWgs84;
};

/** The reference of a stored geometry. Local coordinates are those of the active system; when that has other
 * coordinates, grid or ellipsoidal, no more than their kind is known. */
SpatialReferencePtrT referenceOf(const CrsT& crs)
{
    // No system means no reference, and Project refuses such a geometry with E_INVALIDARG.
    if (crs.GetSystemKind() == CrsT::SYSTEM_NONE)
        return nullptr;
    if (crs.GetDatumKind() == CrsT::DATUM_WGS84)
        return new GeographicCoordinateSystemC;
    ActiveCoordSysDefC* const definition = GetActiveCoordSysDef();
    const SpatialReferencePtrT active = definition ? definition->GetSpatialReference() : nullptr;
    // The bytes hold only the kinds, not the converter, so the active system is taken when datum
    // and system agree. The kind of height is not compared.
    if (active && active->GetDatumKind() == crs.GetDatumKind() &&
        active->GetSystemKind() == crs.GetSystemKind())
        return active;
    return new UnknownCoordinateSystemC(crs.GetSystemKind());
}

}  // namespace

// The ID counts as well: two vertices at the same place with different IDs are not equal.
bool VertexC::operator==(const VertexC& other) const
{
    return same(m_X, other.m_X) && same(m_Y, other.m_Y) && same(m_Z, other.m_Z) && m_ID == other.m_ID;
}

// Converts all vertices or none. An equal reference returns at once and leaves the present
// reference object in place.
ResultT GeometryC::Project(const SpatialReferencePtrT& reference)
{
    if (!m_spReference || !reference)
        return E_INVALIDARG;
    if (m_spReference->IsEqual(*reference))
        return S_OK;
    if (!ProjectionHelperC::CanProject(m_spReference, reference))
        return E_FAIL;
    // The work is done on copies, so a vertex that fails halfway leaves the geometry as it was.
    std::vector<VertexC> projected = vertices();
    try {
        const RoadC road(*m_spReference, *reference);
        for (VertexC& vertex : projected)
            road.walk(vertex);
    } catch (const CVT::ErrorC&) {
        return E_FAIL;
    }
    // The results are written back by position, so ForEachVertex must visit the same vertices in
    // the same order as it did for vertices().
    auto next = projected.begin();
    ForEachVertex([&next](VertexC& vertex) { vertex = *next++; });
    // The reference changes last, when the coordinates already belong to it.
    SetSpatialReference(reference);
    return S_OK;
}

Point3DC GeometryC::pointOf(const VertexC& vertex) const
{
    Point3DC point(vertex);
    point.SetSpatialReference(m_spReference);
    return point;
}

// ForEachVertex hands out vertices for change and is therefore not const; the visitor here only
// copies them.
std::vector<VertexC> GeometryC::vertices() const
{
    std::vector<VertexC> all;
    const_cast<GeometryC*>(this)->ForEachVertex([&all](VertexC& vertex) { all.push_back(vertex); });
    return all;
}

EnvelopeC GeometryC::GetEnvelope() const
{
    EnvelopeC envelope(m_spReference);
    // Vertices come first because they carry the heights and give the size for the tolerance
    // below.
    for (const VertexC& vertex : vertices())
        envelope.Add(vertex.GetX(), vertex.GetY(), vertex.GetZ());
    constexpr double FINENESS = 1000;
    const double size = std::max(envelope.GetWidth(), envelope.GetHeight());
    // Bent parts can reach beyond their vertices, as an arc does between its points, so the path
    // is added too. A shape 500 wide is followed to 0.5; one without extent uses 1.
    for (const auto& chain : GetPath(size > 0 ? size / FINENESS : 1))
        for (const auto& [x, y] : chain)
            envelope.Add(x, y);
    return envelope;
}

std::string GeometryC::ToBytes() const
{
    API::BytesWriterC writer;
    const CrsT crs = m_spReference ? m_spReference->GetCoordinateReferenceSystem() : CrsT();
    // Version, type and system stand ahead of the content, where FromBytes and CountTriangles
    // expect them. Of the reference only its kinds are stored.
    writer(API::BYTES_VERSION, static_cast<int>(GetGeometryType()), crs);
    write(writer);
    return writer.take();
}

// Gives an empty shape for read to fill, or null for a type it does not know.
RefCountPtrC<GeometryC> GeometryC::create(int type)
{
    switch (type) {
    case GT_POINT:
        return new Point3DC;
    case GT_MULTIPOINT:
        return new MultipointC;
    case GT_POLYLINE_2D:
        return new Polyline2DC;
    case GT_POLYLINE_3D:
        return new Polyline3DC;
    case GT_AREA:
        return new Area2DC;
    case GT_LINE:
        return new LineC;
    case GT_ARC:
        return new CircularArcC;
    case GT_MULTIPOINT_CURVE:
        return new MultipointCurveC;
    case GT_TERRAIN:
        return new TerrainModelC;
    default:
        return nullptr;
    }
}

RefCountPtrC<GeometryC> GeometryC::FromBytes(const std::string& bytes)
{
    API::BytesReaderC reader(bytes);
    std::uint8_t version = 0;
    int type = 0;
    CrsT crs;
    reader(version, type, crs);
    // Another version may have another layout, so its content is not touched.
    const RefCountPtrC<GeometryC> geometry = version == API::BYTES_VERSION ? create(type) : nullptr;
    if (!geometry)
        return nullptr;
    geometry->read(reader);
    // Read errors are looked at once, after the whole shape, and a shape read only in part is
    // dropped.
    if (!reader.isComplete())
        return nullptr;
    // This must follow reading: a collection passes the reference on to the segments it has at
    // that moment.
    geometry->SetSpatialReference(referenceOf(crs));
    return geometry;
}

// Angles are in radians. The matrix turns about x first, then y, then z. With x and y at 0 and z
// at a quarter turn, the first row is 0, 1, 0 and the second -1, 0, 0, so a point at (0, 1) in the
// north moves to (1, 0) in the east.
void RotationC::SetRotations(double x, double y, double z)
{
    // The third angle counts clockwise, as azimuths do.
    const double cx = std::cos(x), sx = std::sin(x);
    const double cy = std::cos(y), sy = std::sin(y);
    const double cz = std::cos(z), sz = std::sin(z);
    const double matrix[3][3] = {{cz * cy, cz * sy * sx + sz * cx, -cz * sy * cx + sz * sx},
                                 {-sz * cy, -sz * sy * sx + cz * cx, sz * sy * cx + cz * sx},
                                 {sy, -cy * sx, cy * cx}};
    std::copy(&matrix[0][0], &matrix[0][0] + 9, &m_aMatrix[0][0]);
}

void RotationC::apply(double& x, double& y, double& z) const
{
    // A missing height counts as 0 for the plane and is still missing afterwards. The input is
    // copied first because x, y and z are also the output.
    const double from[3] = {x, y, IsNAN(z) ? 0 : z};
    double to[3];
    for (int i = 0; i < 3; ++i)
        to[i] = m_aMatrix[i][0] * from[0] + m_aMatrix[i][1] * from[1] + m_aMatrix[i][2] * from[2];
    x = to[0];
    y = to[1];
    if (!IsNAN(z))
        z = to[2];
}

void TransformationC::apply(VertexC& vertex) const
{
    double x = vertex.GetX(), y = vertex.GetY(), z = vertex.GetZ();
    m_oRotation.apply(x, y, z);
    vertex = VertexC(x, y, z, vertex.GetID());
}

void Point3DC::SetCoords(double x, double y, double z) { m_oVertex = VertexC(x, y, z, m_oVertex.GetID()); }

// The point is moved so that the centre is the origin, turned, and moved back. A centre without
// height counts as height 0; a point without height stays without.
ResultT Point3DC::Rotate(const RotationC& rotation, const Point3DC& centre)
{
    if (IsEmpty() || centre.IsEmpty())
        return E_INVALIDARG;
    const double height = IsNAN(centre.GetZ()) ? 0 : centre.GetZ();
    double x = GetX() - centre.GetX(), y = GetY() - centre.GetY(), z = GetZ() - height;
    rotation.apply(x, y, z);
    SetCoords(x + centre.GetX(), y + centre.GetY(), z + height);
    return S_OK;
}

PathT Point3DC::GetPath(double) const
{
    if (IsEmpty())
        return {};
    // One chain with a single place, which has no length.
    return {{{GetX(), GetY()}}};
}

bool MultipointC::GetPoint(int index, Point3DC& point) const
{
    if (!has(index))
        return false;
    point = pointOf(m_vPoints[static_cast<size_t>(index)].vertex);
    return true;
}

// An index equal to the number of points appends. The new point starts enabled.
ResultT MultipointC::InsertPoint(int index, const Point3DC& point)
{
    if (index < 0 || index > GetPointCount())
        return E_INVALIDARG;
    m_vPoints.insert(m_vPoints.begin() + index, {point.GetVertex(), true});
    return S_OK;
}

ResultT MultipointC::RemovePoints(int index, int count)
{
    if (!has(index, count))
        return E_INVALIDARG;
    m_vPoints.erase(m_vPoints.begin() + index, m_vPoints.begin() + index + count);
    return S_OK;
}

ResultT MultipointC::UpdatePoint(int index, const Point3DC& point)
{
    if (!has(index))
        return E_INVALIDARG;
    // Only the vertex changes; the point stays enabled or disabled as it was.
    m_vPoints[static_cast<size_t>(index)].vertex = point.GetVertex();
    return S_OK;
}

ResultT MultipointC::EnablePoint(bool enable, int index, int count)
{
    if (!has(index, count))
        return E_INVALIDARG;
    for (int i = index; i < index + count; ++i)
        m_vPoints[static_cast<size_t>(i)].enabled = enable;
    return S_OK;
}

bool MultipointC::IsEnabled(int index) const
{
    return has(index) && m_vPoints[static_cast<size_t>(index)].enabled;
}

// Each enabled point is a chain of its own, so no lines join them. Disabled points are left out
// here, but ForEachVertex still visits them: projecting moves them, and the envelope includes
// them.
PathT MultipointC::GetPath(double) const
{
    PathT path;
    for (const EntryC& entry : m_vPoints)
        if (entry.enabled && !entry.vertex.IsEmpty())
            path.push_back({{entry.vertex.GetX(), entry.vertex.GetY()}});
    return path;
}

void MultipointC::ForEachVertex(const std::function<void(VertexC&)>& visit)
{
    for (EntryC& entry : m_vPoints)
        visit(entry.vertex);
}

// Each triangle stores its own three corners, even where neighbours share them. The other methods
// rely on groups of three.
void TerrainModelC::AddTriangle(const VertexC& a, const VertexC& b, const VertexC& c)
{
    m_vVertices.insert(m_vVertices.end(), {a, b, c});
}

// Reads just the start of the bytes up to the number of vertices, so a large model need not be
// loaded: 12 vertices give 4 triangles. Other types and versions give 0.
int TerrainModelC::CountTriangles(const std::string& bytes)
{
    API::BytesReaderC reader(bytes);
    std::uint8_t version = 0;
    int type = 0;
    CrsT crs;
    std::uint32_t vertices = 0;
    reader(version, type, crs, vertices);
    return version == API::BYTES_VERSION && type == GT_TERRAIN ? static_cast<int>(vertices / 3) : 0;
}

PathT TerrainModelC::GetPath(double) const
{
    PathT path;
    for (size_t i = 0; i + 2 < m_vVertices.size(); i += 3) {
        path.emplace_back();
        // The first corner is repeated at the end to close the outline, so each triangle has four
        // places.
        for (const size_t corner : {i, i + 1, i + 2, i})
            path.back().emplace_back(m_vVertices[corner].GetX(), m_vVertices[corner].GetY());
    }
    return path;
}

void TerrainModelC::ForEachVertex(const std::function<void(VertexC&)>& visit)
{
    for (VertexC& vertex : m_vVertices)
        visit(vertex);
}

EnvelopeC::EnvelopeC(double minX, double minY, double maxX, double maxY,
                     const SpatialReferencePtrT& reference)
    : m_spReference(reference), m_dMinX(minX), m_dMinY(minY), m_dMaxX(maxX), m_dMaxY(maxY)
{
}

// A corner without x or y is refused and changes nothing; a missing height is accepted.
ResultT EnvelopeC::SetLowerLeft(double x, double y, double z)
{
    if (IsNAN(x) || IsNAN(y))
        return E_INVALIDARG;
    m_dMinX = x;
    m_dMinY = y;
    m_dMinZ = z;
    return S_OK;
}

ResultT EnvelopeC::SetUpperRight(double x, double y, double z)
{
    if (IsNAN(x) || IsNAN(y))
        return E_INVALIDARG;
    m_dMaxX = x;
    m_dMaxY = y;
    m_dMaxZ = z;
    return S_OK;
}

void EnvelopeC::SetEmpty() { *this = EnvelopeC(m_spReference); }

// Grows the box to take in a place; without x or y the call does nothing, and a missing height
// leaves the height limits alone.
void EnvelopeC::Add(double x, double y, double z)
{
    if (IsNAN(x) || IsNAN(y))
        return;
    // fmin and fmax leave out what is not a number: the first vertex sets all limits.
    m_dMinX = std::fmin(m_dMinX, x);
    m_dMinY = std::fmin(m_dMinY, y);
    m_dMinZ = std::fmin(m_dMinZ, z);
    m_dMaxX = std::fmax(m_dMaxX, x);
    m_dMaxY = std::fmax(m_dMaxY, y);
    m_dMaxZ = std::fmax(m_dMaxZ, z);
}

void EnvelopeC::Union(const EnvelopeC& other)
{
    if (other.IsEmpty())
        return;
    // Two opposite corners are enough, since the sides run along the axes.
    Add(other.m_dMinX, other.m_dMinY, other.m_dMinZ);
    Add(other.m_dMaxX, other.m_dMaxY, other.m_dMaxZ);
}

// The border counts as inside. Limits that are not a number fail each comparison, so such a box
// contains nothing.
bool EnvelopeC::Contains(double x, double y) const
{
    return x >= m_dMinX && x <= m_dMaxX && y >= m_dMinY && y <= m_dMaxY;
}

bool EnvelopeC::Contains(const EnvelopeC& other) const
{
    return !other.IsEmpty() && Contains(other.m_dMinX, other.m_dMinY) &&
           Contains(other.m_dMaxX, other.m_dMaxY);
}

// Boxes that only touch overlap as well: one from 0 to 5 meets one from 5 to 9.
bool EnvelopeC::Overlaps(const EnvelopeC& other) const
{
    return !IsEmpty() && !other.IsEmpty() && m_dMinX <= other.m_dMaxX && other.m_dMinX <= m_dMaxX &&
           m_dMinY <= other.m_dMaxY && other.m_dMinY <= m_dMaxY;
}

ResultT EnvelopeC::Project(const SpatialReferencePtrT& reference)
{
    if (IsEmpty())
        return E_FAIL;
    // Straight sides can bend when projected, so the middles of the sides and the centre are
    // converted along with the corners. The new box surrounds these nine places, and a failure
    // leaves the old box as it was.
    MultipointC points;
    points.SetSpatialReference(m_spReference);
    const double middleX = (m_dMinX + m_dMaxX) / 2;
    const double middleY = (m_dMinY + m_dMaxY) / 2;
    for (const double x : {m_dMinX, middleX, m_dMaxX})
        for (const double y : {m_dMinY, middleY, m_dMaxY})
            points.AddPoint(Point3DC(x, y));
    const ResultT result = points.Project(reference);
    if (SUCCEEDED(result)) {
        // The nine points carry no height, so the old limits are kept aside and put back without
        // conversion.
        const double minZ = m_dMinZ, maxZ = m_dMaxZ;
        *this = EnvelopeC(reference);
        for (const VertexC& vertex : points.vertices())
            Add(vertex.GetX(), vertex.GetY());
        m_dMinZ = minZ;
        m_dMaxZ = maxZ;
    }
    return result;
}

}  // namespace GMP
