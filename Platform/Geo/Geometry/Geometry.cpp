#include "GMP_Geometry.h"

#include <algorithm>
#include <cmath>

namespace GMP {

namespace {

constexpr std::uint32_t BYTES_MARK = 0x31504D47;

bool same(double a, double b)
{
    return a == b || (IsNAN(a) && IsNAN(b));
}

SDI::PositionC positionOf(const VertexC& vertex, const SpatialReferenceC& reference)
{
    SDI::CoordinateReferenceSystemC crs = reference.GetCoordinateReferenceSystem();
    const bool height = !IsNAN(vertex.GetZ());
    if (!height)
        crs.SetHeightKind(SDI::CoordinateReferenceSystemC::HEIGHT_NONE);
    return {crs, {vertex.GetY(), vertex.GetX(), height ? vertex.GetZ() : 0}};
}

void convertTo(SDI::PositionC& position, const SpatialReferenceC& from, const SpatialReferenceC& to,
               const CVT::ConverterC& given)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    // Two local systems of their own meet in WGS84; else the one local system knows the way.
    if (from.GetDatumKind() == CrsT::DATUM_LOCAL && to.GetDatumKind() == CrsT::DATUM_LOCAL &&
        !from.converter().isSame(to.converter()))
        from.converter().Convert2WGS84EllipsoidalPosition(position, position);
    const CVT::ConverterC& converter = to.converter().GetTransformationSet()     ? to.converter()
                                       : from.converter().GetTransformationSet() ? from.converter()
                                                                                 : given;
    if (to.GetDatumKind() == CrsT::DATUM_WGS84)
        converter.Convert2WGS84EllipsoidalPosition(position, position);
    else if (to.GetSystemKind() == CrsT::SYSTEM_GRID)
        converter.Convert2LocalGridPosition(position, position);
    else
        converter.Convert2LocalEllipsoidalPosition(position, position);
}

void project(VertexC& vertex, const SpatialReferenceC& from, const SpatialReferenceC& to,
             const CVT::ConverterC& given)
{
    if (vertex.IsEmpty())
        return;
    SDI::PositionC position = positionOf(vertex, from);
    convertTo(position, from, to, given);
    const bool height = position.GetCRS().GetHeightKind() != SDI::CoordinateReferenceSystemC::HEIGHT_NONE;
    vertex = VertexC(position.GetOrd2(), position.GetOrd1(),
                     height ? position.GetOrd3() : GetQuietNAN4Double(), vertex.GetID());
}

}  // namespace

bool VertexC::operator==(const VertexC& other) const
{
    return same(m_X, other.m_X) && same(m_Y, other.m_Y) && same(m_Z, other.m_Z) && m_ID == other.m_ID;
}

ResultT GeometryC::Project(const SpatialReferencePtrT& reference, const GeoTransformationSetC* set)
{
    if (!m_spReference || !reference)
        return E_INVALIDARG;
    if (m_spReference->IsEqual(*reference))
        return S_OK;
    if (!ProjectionHelperC::CanProject(m_spReference.get(), reference.get(), set))
        return E_FAIL;
    std::vector<VertexC> projected = vertices();
    try {
        for (VertexC& vertex : projected)
            project(vertex, *m_spReference, *reference, set ? set->converter() : CVT::ConverterC());
    } catch (const CVT::ErrorC&) {
        return E_FAIL;
    }
    auto next = projected.begin();
    ForEachVertex([&next](VertexC& vertex) { vertex = *next++; });
    m_spReference = reference;
    return S_OK;
}

std::vector<VertexC> GeometryC::vertices() const
{
    std::vector<VertexC> all;
    const_cast<GeometryC*>(this)->ForEachVertex([&all](VertexC& vertex) { all.push_back(vertex); });
    return all;
}

EnvelopeC GeometryC::GetEnvelope() const
{
    EnvelopeC envelope(m_spReference);
    for (const VertexC& vertex : vertices())
        envelope.Add(vertex.GetX(), vertex.GetY(), vertex.GetZ());
    constexpr double FINENESS = 1000;
    const double size = std::max(envelope.GetWidth(), envelope.GetHeight());
    for (const auto& chain : GetPath(size > 0 ? size / FINENESS : 1))
        for (const auto& [x, y] : chain)
            envelope.Add(x, y);
    return envelope;
}

std::string GeometryC::ToBytes() const
{
    API::BytesWriterC writer;
    const SDI::CoordinateReferenceSystemC crs =
        m_spReference ? m_spReference->GetCoordinateReferenceSystem() : SDI::CoordinateReferenceSystemC();
    const int reference = m_spReference ? m_spReference->GetType() : -1;
    writer(BYTES_MARK, static_cast<int>(GetGeometryType()), reference, crs);
    write(writer);
    return writer.take();
}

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
    std::uint32_t mark = 0;
    int type = 0;
    int referenceType = -1;
    SDI::CoordinateReferenceSystemC crs;
    reader(mark, type, referenceType, crs);
    const RefCountPtrC<GeometryC> geometry = mark == BYTES_MARK ? create(type) : nullptr;
    if (!geometry)
        return nullptr;
    geometry->read(reader);
    if (!reader.isComplete())
        return nullptr;
    const bool local = crs.GetDatumKind() == SDI::CoordinateReferenceSystemC::DATUM_LOCAL;
    if (referenceType < 0)
        return geometry;
    if (!local)
        geometry->SetSpatialReference(new GeographicCoordinateSystemC);
    else if (ActiveCoordSysDefC* definition = GetActiveCoordSysDef())
        geometry->SetSpatialReference(definition->GetSpatialReference());
    else
        geometry->SetSpatialReference(new UnknownCoordinateSystemC(crs.GetSystemKind()));
    return geometry;
}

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
    const double from[3] = {x, y, IsNAN(z) ? 0 : z};
    double to[3];
    for (int i = 0; i < 3; ++i)
        to[i] = m_aMatrix[i][0] * from[0] + m_aMatrix[i][1] * from[1] + m_aMatrix[i][2] * from[2];
    x = to[0];
    y = to[1];
    if (!IsNAN(z))
        z = to[2];
}

void TransformationC::SetShift(double x, double y, double z)
{
    m_aShift[0] = x;
    m_aShift[1] = y;
    m_aShift[2] = z;
}

void TransformationC::apply(VertexC& vertex) const
{
    double x = vertex.GetX(), y = vertex.GetY(), z = vertex.GetZ();
    m_oRotation.apply(x, y, z);
    vertex = VertexC(x + m_aShift[0], y + m_aShift[1], z + m_aShift[2], vertex.GetID());
}

void Point3DC::SetCoords(double x, double y, double z)
{
    m_oVertex = VertexC(x, y, z, m_oVertex.GetID());
}

void Point3DC::Rotate(const RotationC& rotation, const Point3DC& centre)
{
    const double height = IsNAN(centre.GetZ()) ? 0 : centre.GetZ();
    double x = GetX() - centre.GetX(), y = GetY() - centre.GetY(), z = GetZ() - height;
    rotation.apply(x, y, z);
    SetCoords(x + centre.GetX(), y + centre.GetY(), z + height);
}

PathT Point3DC::GetPath(double) const
{
    if (IsEmpty())
        return {};
    return {{{GetX(), GetY()}}};
}

bool MultipointC::GetPoint(int index, Point3DC& point) const
{
    if (!has(index))
        return false;
    point = Point3DC(m_vPoints[static_cast<size_t>(index)].vertex);
    return true;
}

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

void TerrainModelC::AddTriangle(const VertexC& a, const VertexC& b, const VertexC& c)
{
    m_vVertices.insert(m_vVertices.end(), {a, b, c});
}

PathT TerrainModelC::GetPath(double) const
{
    PathT path;
    for (size_t i = 0; i + 2 < m_vVertices.size(); i += 3) {
        path.emplace_back();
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

void EnvelopeC::SetLowerLeft(double x, double y)
{
    m_dMinX = x;
    m_dMinY = y;
}

void EnvelopeC::SetUpperRight(double x, double y)
{
    m_dMaxX = x;
    m_dMaxY = y;
}

void EnvelopeC::SetEmpty()
{
    *this = EnvelopeC(m_spReference);
}

void EnvelopeC::Add(double x, double y, double z)
{
    if (IsNAN(x) || IsNAN(y))
        return;
    // The smaller of a number and no number is the number.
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
    Add(other.m_dMinX, other.m_dMinY, other.m_dMinZ);
    Add(other.m_dMaxX, other.m_dMaxY, other.m_dMaxZ);
}

bool EnvelopeC::Contains(double x, double y) const
{
    return x >= m_dMinX && x <= m_dMaxX && y >= m_dMinY && y <= m_dMaxY;
}

bool EnvelopeC::Contains(const EnvelopeC& other) const
{
    return !other.IsEmpty() && Contains(other.m_dMinX, other.m_dMinY) &&
           Contains(other.m_dMaxX, other.m_dMaxY);
}

bool EnvelopeC::Overlaps(const EnvelopeC& other) const
{
    return !IsEmpty() && !other.IsEmpty() && m_dMinX <= other.m_dMaxX && other.m_dMinX <= m_dMaxX &&
           m_dMinY <= other.m_dMaxY && other.m_dMinY <= m_dMaxY;
}

ResultT EnvelopeC::Project(const SpatialReferencePtrT& reference, const GeoTransformationSetC* set)
{
    if (IsEmpty())
        return E_FAIL;
    MultipointC points;
    points.SetSpatialReference(m_spReference);
    const double middleX = (m_dMinX + m_dMaxX) / 2;
    const double middleY = (m_dMinY + m_dMaxY) / 2;
    for (const double x : {m_dMinX, middleX, m_dMaxX})
        for (const double y : {m_dMinY, middleY, m_dMaxY})
            points.AddPoint(Point3DC(x, y));
    const ResultT result = points.Project(reference, set);
    if (SUCCEEDED(result)) {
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
