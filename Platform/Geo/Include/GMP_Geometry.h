#pragma once

#include <functional>
#include <vector>

#include "GMP_Reference.h"

namespace GMP {

class EnvelopeC;
class Point3DC;

/** A corner of a shape; ID is the unique id of its stored point, 0 for none. */
class VertexC {
public:
    VertexC() = default;
    VertexC(double x, double y, double z = GetQuietNAN4Double(), unsigned long id = 0)
        : m_X(x), m_Y(y), m_Z(z), m_ID(id)
    {
    }
    /** Equal coordinates, missing ones included, and the same stored point. */
    bool operator==(const VertexC& other) const;
    bool IsEmpty() const { return IsNAN(m_X) || IsNAN(m_Y); }

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(m_X, m_Y, m_Z, m_ID);
    }

    UTL_FIELD(double, X, GetQuietNAN4Double())
    UTL_FIELD(double, Y, GetQuietNAN4Double())
    UTL_FIELD(double, Z, GetQuietNAN4Double())
    UTL_FIELD(unsigned long, ID, 0)
};

class GeometryBaseC : public RefCountC {
public:
    enum TypeT {
        GT_POINT = 1,
        GT_MULTIPOINT = 2,
        GT_POLYLINE_2D = 4,
        GT_POLYLINE_3D = 5,
        GT_AREA = 6,
        GT_LINE = 8,
        GT_ARC = 9,
        GT_MULTIPOINT_CURVE = 13,
        GT_TERRAIN = 14
    };
    virtual TypeT GetGeometryType() const = 0;
};

/** Chains of x, y for drawing. */
using PathT = std::vector<std::vector<std::pair<double, double>>>;

class GeometryC : public GeometryBaseC {
public:
    virtual bool IsEmpty() const = 0;
    virtual RefCountPtrC<GeometryC> Clone() const = 0;

    const SpatialReferencePtrT& GetSpatialReference() const { return m_spReference; }
    virtual void SetSpatialReference(const SpatialReferencePtrT& reference) { m_spReference = reference; }

    /**
     * Converts every vertex in place; the ids of the vertices stay. When one vertex fails, the whole shape
     * stays as it was. References know their coordinate systems, so no transformation set is needed.
     */
    ResultT Project(const SpatialReferencePtrT& reference);

    EnvelopeC GetEnvelope() const;

    /** The shape as chains of straight lines, which miss bent parts by no more than the
     * tolerance (in the unit of the shape). */
    virtual PathT GetPath(double tolerance) const = 0;

    /** Every vertex once, to read or to set it anew. */
    virtual void ForEachVertex(const std::function<void(VertexC&)>& visit) = 0;
    std::vector<VertexC> vertices() const;

    std::string ToBytes() const;
    /** Null for broken bytes. A shape that was stored in a local system comes back in the active one. */
    static RefCountPtrC<GeometryC> FromBytes(const std::string& bytes);

protected:
    friend class SegmentCollectionC;

    /** A vertex as a point of this geometry. */
    Point3DC pointOf(const VertexC& vertex) const;

    virtual void write(API::BytesWriterC& writer) const = 0;
    virtual void read(API::BytesReaderC& reader) = 0;

private:
    static RefCountPtrC<GeometryC> create(int type);

    SpatialReferencePtrT m_spReference;
};

class RotationC {
public:
    /** A positive third angle turns clockwise. */
    void SetRotations(double x, double y, double z);
    void apply(double& x, double& y, double& z) const;

private:
    double m_aMatrix[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
};

/** Turns about the origin. */
class TransformationC {
public:
    void SetRotation(const RotationC& rotation) { m_oRotation = rotation; }
    void apply(VertexC& vertex) const;

private:
    RotationC m_oRotation;
};

/** One vertex. Empty while x or y is missing. */
class Point3DC : public GeometryC {
public:
    Point3DC() = default;
    explicit Point3DC(const VertexC& vertex) : m_oVertex(vertex) {}
    Point3DC(double x, double y, double z = GetQuietNAN4Double()) : m_oVertex(x, y, z) {}
    bool operator==(const Point3DC& other) const { return m_oVertex == other.m_oVertex; }

    const VertexC& GetVertex() const { return m_oVertex; }
    VertexC& GetVertex() { return m_oVertex; }
    double GetX() const { return m_oVertex.GetX(); }
    double GetY() const { return m_oVertex.GetY(); }
    double GetZ() const { return m_oVertex.GetZ(); }
    unsigned long GetID() const { return m_oVertex.GetID(); }
    void SetID(unsigned long id) { m_oVertex.SetID(id); }
    void SetCoords(double x, double y, double z = GetQuietNAN4Double());
    void SetZ(double z) { m_oVertex.SetZ(z); }
    void SetEmpty() { m_oVertex = VertexC(); }
    ResultT Rotate(const RotationC& rotation, const Point3DC& centre);

    TypeT GetGeometryType() const override { return GT_POINT; }
    bool IsEmpty() const override { return m_oVertex.IsEmpty(); }
    RefCountPtrC<GeometryC> Clone() const override { return new Point3DC(*this); }
    PathT GetPath(double tolerance) const override;
    void ForEachVertex(const std::function<void(VertexC&)>& visit) override { visit(m_oVertex); }

protected:
    void write(API::BytesWriterC& writer) const override { writer(m_oVertex); }
    void read(API::BytesReaderC& reader) override { reader(m_oVertex); }

private:
    VertexC m_oVertex;
};

using Point3DCollectionC = std::vector<Point3DC>;

/** A piece between two ends, straight or bent. */
class SegmentC : public GeometryC {
public:
    bool GetFromPoint(Point3DC& point) const;
    bool GetToPoint(Point3DC& point) const;
    void SetFromPoint(const Point3DC& point) { m_vVertices.front() = point.GetVertex(); }
    void SetToPoint(const Point3DC& point) { m_vVertices.back() = point.GetVertex(); }

    double GetLength() const;
    /** Adds the points where both meet; false when there is none. */
    bool Intersect(const SegmentC& other, Point3DCollectionC& points) const;

    bool IsEmpty() const override;
    void ForEachVertex(const std::function<void(VertexC&)>& visit) override;

protected:
    void write(API::BytesWriterC& writer) const override { writer(m_vVertices); }
    void read(API::BytesReaderC& reader) override;

    /** The ends, and what lies between them in its order; at least two vertices. */
    std::vector<VertexC> m_vVertices{2};
};

class LineC : public SegmentC {
public:
    ResultT Create(const Point3DC& from, const Point3DC& to);
    /** Azimuth clockwise from north. */
    ResultT Create(const Point3DC& start, double azimuth, double length, int = 0);

    TypeT GetGeometryType() const override { return GT_LINE; }
    RefCountPtrC<GeometryC> Clone() const override { return new LineC(*this); }
    PathT GetPath(double tolerance) const override;
};

class CircularArcC : public SegmentC {
public:
    /** False when the three points lie in line. */
    bool Create(const Point3DC& from, const Point3DC& mid, const Point3DC& to);
    bool GetMidPoint(Point3DC& point) const;
    int GetOriginalFormat() const { return 4; }

    TypeT GetGeometryType() const override { return GT_ARC; }
    RefCountPtrC<GeometryC> Clone() const override { return new CircularArcC(*this); }
    PathT GetPath(double tolerance) const override;
};

/** A smooth curve through all its points. */
class MultipointCurveC : public SegmentC {
public:
    /** Adds points between the ends, behind those that are there already. */
    void AddPoints(unsigned count, const Point3DC* points);
    int GetPointCount() const { return static_cast<int>(m_vVertices.size()) - 2; }
    bool GetPoint(int index, Point3DC& point) const;

    TypeT GetGeometryType() const override { return GT_MULTIPOINT_CURVE; }
    RefCountPtrC<GeometryC> Clone() const override { return new MultipointCurveC(*this); }
    PathT GetPath(double tolerance) const override;
};

/**
 * A chain of segments. After every change each segment starts where the one before it ends; an area runs back
 * to its first point.
 */
class SegmentCollectionC : public GeometryC {
public:
    SegmentCollectionC() = default;
    SegmentCollectionC(const SegmentCollectionC& other);

    void SetSpatialReference(const SpatialReferencePtrT& reference) override;

    int GetSegmentCount() const { return static_cast<int>(m_vSegments.size()); }
    /** Null beyond the ends. */
    SegmentC* GetSegment(int index) const;
    virtual ResultT AddSegment(const RefCountPtrC<SegmentC>& segment);
    ResultT InsertSegment(int index, const RefCountPtrC<SegmentC>& segment);
    ResultT ReplaceSegment(int index, const RefCountPtrC<SegmentC>& segment);
    ResultT RemoveSegment(int index);
    void RemoveAllSegments() { m_vSegments.clear(); }

    /** Metres and square metres in every reference; not a number when a vertex cannot be converted. */
    double GetLength() const;
    double GetArea() const;

    bool IsEmpty() const override { return m_vSegments.empty(); }
    PathT GetPath(double tolerance) const override;
    void ForEachVertex(const std::function<void(VertexC&)>& visit) override;

protected:
    virtual bool isClosed() const { return false; }
    /** Lets each of these segments begin where the one before it ends, and closes an area. */
    void join(int first, int last);
    void write(API::BytesWriterC& writer) const override;
    void read(API::BytesReaderC& reader) override;

    std::vector<RefCountPtrC<SegmentC>> m_vSegments;
};

using PolycurveC = SegmentCollectionC;

class Polyline2DC : public SegmentCollectionC {
public:
    TypeT GetGeometryType() const override { return GT_POLYLINE_2D; }
    RefCountPtrC<GeometryC> Clone() const override { return new Polyline2DC(*this); }
};

class Polyline3DC : public SegmentCollectionC {
public:
    TypeT GetGeometryType() const override { return GT_POLYLINE_3D; }
    RefCountPtrC<GeometryC> Clone() const override { return new Polyline3DC(*this); }
};

/** A closed shape. The first segment added brings a second one that closes the area;
 * later segments go before that. */
class Area2DC : public SegmentCollectionC {
public:
    ResultT AddSegment(const RefCountPtrC<SegmentC>& segment) override;

    TypeT GetGeometryType() const override { return GT_AREA; }
    RefCountPtrC<GeometryC> Clone() const override { return new Area2DC(*this); }

protected:
    bool isClosed() const override { return true; }
};

/** Points that can be switched off one by one. */
class MultipointC : public GeometryC {
public:
    int GetPointCount() const { return static_cast<int>(m_vPoints.size()); }
    bool GetPoint(int index, Point3DC& point) const;
    ResultT AddPoint(const Point3DC& point) { return InsertPoint(GetPointCount(), point); }
    ResultT InsertPoint(int index, const Point3DC& point);
    ResultT RemovePoints(int index, int count = 1);
    ResultT UpdatePoint(int index, const Point3DC& point);
    ResultT EnablePoint(bool enable, int index, int count = 1);
    bool IsEnabled(int index) const;

    TypeT GetGeometryType() const override { return GT_MULTIPOINT; }
    bool IsEmpty() const override { return m_vPoints.empty(); }
    RefCountPtrC<GeometryC> Clone() const override { return new MultipointC(*this); }
    PathT GetPath(double tolerance) const override;
    void ForEachVertex(const std::function<void(VertexC&)>& visit) override;

protected:
    void write(API::BytesWriterC& writer) const override { writer(m_vPoints); }
    void read(API::BytesReaderC& reader) override { reader(m_vPoints); }

private:
    struct EntryC {
        VertexC vertex;
        bool enabled = true;

        template <class Visitor>
        void visit(Visitor& visitor)
        {
            visitor(vertex, enabled);
        }
    };
    bool has(int index, int count = 1) const
    {
        return index >= 0 && count > 0 && index <= GetPointCount() - count;
    }

    std::vector<EntryC> m_vPoints;
};

/** Triangles of a terrain. */
class TerrainModelC : public GeometryC {
public:
    void AddTriangle(const VertexC& a, const VertexC& b, const VertexC& c);
    int GetTriangleCount() const { return static_cast<int>(m_vVertices.size() / 3); }
    /** Triangles of a terrain given as bytes, counted without making it; 0 for another geometry. */
    static int CountTriangles(const std::string& bytes);

    TypeT GetGeometryType() const override { return GT_TERRAIN; }
    bool IsEmpty() const override { return m_vVertices.empty(); }
    RefCountPtrC<GeometryC> Clone() const override { return new TerrainModelC(*this); }
    PathT GetPath(double tolerance) const override;
    void ForEachVertex(const std::function<void(VertexC&)>& visit) override;

protected:
    void write(API::BytesWriterC& writer) const override { writer(m_vVertices); }
    void read(API::BytesReaderC& reader) override { reader(m_vVertices); }

private:
    std::vector<VertexC> m_vVertices;
};

/** Least and greatest coordinates; empty until something is put in. */
class EnvelopeC {
public:
    EnvelopeC() = default;
    explicit EnvelopeC(const SpatialReferencePtrT& reference) : m_spReference(reference) {}
    EnvelopeC(double minX, double minY, double maxX, double maxY, const SpatialReferencePtrT& reference = {});

    const SpatialReferencePtrT& GetSpatialReference() const { return m_spReference; }
    void SetSpatialReference(const SpatialReferencePtrT& reference) { m_spReference = reference; }
    /** Refuse a corner without x or y; its height may be missing. */
    ResultT SetLowerLeft(double x, double y, double z = GetQuietNAN4Double());
    ResultT SetUpperRight(double x, double y, double z = GetQuietNAN4Double());
    void SetEmpty();
    bool IsEmpty() const { return !(m_dMinX <= m_dMaxX && m_dMinY <= m_dMaxY); }

    double GetMinX() const { return m_dMinX; }
    double GetMinY() const { return m_dMinY; }
    double GetMaxX() const { return m_dMaxX; }
    double GetMaxY() const { return m_dMaxY; }
    double GetWidth() const { return IsEmpty() ? 0 : m_dMaxX - m_dMinX; }
    double GetHeight() const { return IsEmpty() ? 0 : m_dMaxY - m_dMinY; }

    void Union(const EnvelopeC& other);
    void Add(double x, double y, double z = GetQuietNAN4Double());
    bool Contains(double x, double y) const;
    bool Contains(const Point3DC& point) const { return Contains(point.GetX(), point.GetY()); }
    bool Contains(const EnvelopeC& other) const;
    bool Overlaps(const EnvelopeC& other) const;

    /** Converts corners, middles of the sides and centre, and becomes their envelope.
     * Stays unchanged when that fails. */
    ResultT Project(const SpatialReferencePtrT& reference);

private:
    SpatialReferencePtrT m_spReference;
    double m_dMinX = GetQuietNAN4Double();
    double m_dMinY = GetQuietNAN4Double();
    double m_dMinZ = GetQuietNAN4Double();
    double m_dMaxX = GetQuietNAN4Double();
    double m_dMaxY = GetQuietNAN4Double();
    double m_dMaxZ = GetQuietNAN4Double();
};

}  // namespace GMP
