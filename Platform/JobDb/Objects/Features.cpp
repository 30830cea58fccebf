/*
 * Stores features with their results, relations and road stationing, and builds the conditions by
 * which they are selected. A geometry is held as bytes and becomes an object on demand. When a
 * feature is stored, a ShapeC unpacks the geometry once and fills derived columns with its frame,
 * its envelope and the number of the active coordinate system. The rectangle and old-system
 * filters then work on these columns alone, without touching the geometry.
 */
#include "ODM/Features.h"

#include "ODM/Codes.h"
#include "ODM/TotalStation.h"
#include "Store/Belonging.h"
#include "Store/Place.h"
#include "Store/Table.h"

namespace ODM {

namespace {

using TypeT = GMP::GeometryBaseC::TypeT;

/** Lines with and without heights are one kind for searches and the order of lists, and so are areas. */
int kindOf(TypeT type)
{
    // Types other than the two mapped here keep their own number. The result goes into the column
    // "kind", while geometry_type keeps the exact type.
    constexpr int AREA_3D = 7;
    if (type == GMP::GeometryBaseC::GT_POLYLINE_3D)
        return GMP::GeometryBaseC::GT_POLYLINE_2D;
    return type == AREA_3D ? int(GMP::GeometryBaseC::GT_AREA) : int(type);
}

/** A number that tells the active coordinate system from others; 0 while none is active. */
std::int64_t activeSystem()
{
    const CVT::ActiveCoordSysC active;
    if (!CVT::ActiveCoordSysC::IsActive() || !active.GetTransformationSet())
        return 0;
    // This is the 64-bit FNV-1a hash over the bytes of the transformation set. The cast to
    // unsigned char matters: a negative char would be sign-extended and change the upper bits as
    // well.
    std::uint64_t sum = 0xCBF29CE484222325;
    for (const char byte : active.GetTransformationSet()->ToBytes())
        sum = (sum ^ static_cast<unsigned char>(byte)) * 0x100000001B3;
    // Setting the lowest bit keeps the result from being 0, which stands for no active system. A
    // sum of 8 becomes 9, so sums that differ in this bit alone share a number.
    return static_cast<std::int64_t>(sum | 1);
}

}  // namespace

/** What selections compare of a geometry, which is written into columns of its own. */
struct ShapeC {
    FrameT frame = FRAME_NONE;
    GMP::EnvelopeC envelope;
    /** The coordinate system that is active when the shape is stored. Under another one the shape may have to
     * be made anew, in another grid. */
    std::int64_t system = activeSystem();

    // For a missing or empty geometry the frame stays FRAME_NONE and the envelope keeps its
    // initial state, but the system is recorded all the same.
    explicit ShapeC(const HeldGeometryC& held)
    {
        const auto geometry = held.made();
        if (!geometry || geometry->IsEmpty())
            return;
        const GMP::SpatialReferencePtrT& reference = geometry->GetSpatialReference();
        // A geometry without a spatial reference is taken to lie in the grid.
        frame = reference ? FrameOf(reference->GetCoordinateReferenceSystem()) : FRAME_GRID;
        envelope = geometry->GetEnvelope();
    }
};

std::string ToStored(const HeldGeometryC& geometry, const FileEntryC*) { return geometry.bytes(); }

// Takes the bytes unread and reports success even if they are damaged. The damage shows when
// DbFeatureC::GetGeometry() makes the object.
bool FromStored(const std::string& bytes, HeldGeometryC& geometry, FileEntryC&)
{
    geometry = HeldGeometryC(bytes);
    return true;
}

HeldGeometryC& HeldGeometryC::operator=(const HeldGeometryC& other)
{
    // The bytes are taken before anything changes, so assigning an object to itself works. The
    // object already made is dropped and not shared, and the copy makes its own when asked.
    std::string bytes = other.bytes();
    m_sBytes = std::move(bytes);
    m_spOwn = nullptr;
    return *this;
}

// Makes the geometry on the first call and keeps it, so later calls return the same object. If
// none could be made, the next call tries again.
const GMP::RefCountPtrC<GMP::GeometryC>& HeldGeometryC::own()
{
    if (!m_spOwn)
        m_spOwn = made();
    return m_spOwn;
}

GMP::RefCountPtrC<GMP::GeometryC> DbFeatureC::GetGeometry() const
{
    // A free feature hands out the one object it keeps. Otherwise made() is called anew each time.
    if (IsFree())
        return m_Geometry.own();
    auto geometry = m_Geometry.made();
    // Empty bytes simply mean that there is no geometry, and null is returned. Bytes from which
    // nothing can be made mean a damaged record.
    if (!geometry && !m_Geometry.bytes().empty())
        throw DbErrorC(DbErrorC::EK_Damaged, "damaged record");
    return geometry;
}

// Stores the geometry as bytes, so later changes to the caller's object have no effect here. The
// type is set along with it, and null clears both.
void DbFeatureC::SetGeometry(const GMP::GeometryC* geometry)
{
    mark_modified();
    m_Geometry = HeldGeometryC(geometry ? geometry->ToBytes() : std::string());
    m_GeometryType = geometry ? geometry->GetGeometryType() : TypeT();
}

// Changes the type alone and leaves the geometry as it is. GetProbe() looks at nothing but this
// type to decide whether to compare the kind.
void DbFeatureC::SetGeometryType(TypeT type)
{
    mark_modified();
    m_GeometryType = type;
}

DbCodeInstanceSetC* DbFeatureC::GetCodeInstanceSet() const
{
    return SetOf<DbCodeInstanceC>(
        m_oCodeInstances, *this,
        std::make_unique<DbCodeInstParentFilterC>(DbRefAnyC(this), DbCodeInstanceC::COT_Feature));
}

DbObjectC::ProbeC DbFeatureC::GetProbe() const
{
    const auto value = [](const char* column) {
        // Makes a numbered SQL parameter from the place of the column. For place 5 the text is
        // "?5", so the values of the probe have to be bound by column place.
        return "?" + std::to_string(ClassOf<DbFeatureC>().placeOf(column));
    };
    ProbeC probe;
    // A type of 0 means that none is set, and features of any kind may match.
    if (m_GeometryType)
        probe.condition = " AND kind=" + value("kind");
    // An id with a wildcard is compared as a pattern: "P*" finds "P1" and "P20". GLOB is
    // case-sensitive in SQLite. Other ids leave the match text unset.
    if (m_FeatureId.Find(L'*') >= 0 || m_FeatureId.Find(L'?') >= 0)
        probe.match = "feature_id GLOB " + value("feature_id");
    return probe;
}

void DbFeatureTypeFilterC::AppendTo(QueryC& query) const
{
    // Nearly all features have the same type. The "+" keeps SQLite from using the index of the type, so
    // that it can use that of the order.
    query.where("+feature_type=?", {std::int64_t(m_iType)});
}

void DbFeatureGeometryTypeFilterC::AppendTo(QueryC& query) const
{
    // Bit n of the mask stands for type n, so mask 6 accepts the types 1 and 2. The exact type is
    // tested and not the kind, so lines with and without heights need a bit each.
    query.where("(?>>geometry_type) & 1", {std::int64_t(m_uMask)});
}

void DbFeatureCodeDescriptorFilterC::AppendCodeDescriptor(const DbCodeDescriptorRefC& code)
{
    // Null references are skipped, unlike in DbCodeDescrGroupFilterC, which adds them as 0.
    if (code.Ptr())
        m_auCodes.push_back(code->GetUniqueId());
}

void DbFeatureCodeDescriptorFilterC::AppendTo(QueryC& query) const
{
    // The subquery needs the owner type, since ids of free codes and points share the owner
    // column. A feature with several matching codes still appears once.
    query.where("t.id IN (SELECT owner FROM code_instance WHERE owner_type=? AND descriptor IN " +
                    QueryC::ListOf(m_auCodes) + ")",
                {std::int64_t(DbCodeInstanceC::COT_Feature)});
}

DbFeatureApplicationFilterC::DbFeatureApplicationFilterC(const DbApplicationRefC& application)
    : m_uApplication(application.Ptr() ? application->GetUniqueId() : 0)
{
}

void DbFeatureApplicationFilterC::AppendTo(QueryC& query) const
{
    query.whereOwner("creator_application", m_uApplication);
}

void DbFeatureRectangleFilterC::AppendTo(QueryC& query) const
{
    // Finds envelopes that overlap the rectangle or touch its edge. For a rectangle from north 10
    // to 20, a feature from 20 to 30 matches, as 20<=20 and 30>=10. The frame must be equal too,
    // because coordinates of different frames cannot be compared.
    query.where("frame=? AND north<=? AND north_end>=? AND east<=? AND east_end>=?",
                {std::int64_t(FrameOf(m_oRectangle.GetCRS())), m_oRectangle.GetTopRight().GetOrd1(),
                 m_oRectangle.GetBottomLeft().GetOrd1(), m_oRectangle.GetTopRight().GetOrd2(),
                 m_oRectangle.GetBottomLeft().GetOrd2()});
}

// Finds features stored under another system than the present one, including those stored while
// none was active.
void DbFeatureOldSystemFilterC::AppendTo(QueryC& query) const { query.where("system<>?", {activeSystem()}); }

DbFeatureRelationParentFilterC::DbFeatureRelationParentFilterC(const DbFeatureRefC& parent, bool)
    : m_uParent(parent.Ptr() ? parent->GetUniqueId() : 0)
{
}

void DbFeatureRelationParentFilterC::AppendTo(QueryC& query) const { query.whereOwner("parent", m_uParent); }

void DbFeatureResultRolenameFilterC::AppendTo(QueryC& query) const
{
    query.where("role_name=?", {m_sName.ToNarrow()});
}

template <>
struct Columns<DbFeatureC> {
    // The key SC_TypeAndId sorts by kind and not by the exact type, and has an index with the same
    // columns.
    static TraitsC traits()
    {
        return {.table = "feature",
                .keys = {{DbFeatureC::SC_FeatureId, {"feature_id"}},
                         {DbFeatureC::SC_CreationTime, {"creation_time"}},
                         {DbFeatureC::SC_ModificationTime, {"modification_time"}},
                         {DbFeatureC::SC_CreatorApplication, {"creator_application"}},
                         {DbFeatureC::SC_TypeAndId, {"feature_type", "kind", "feature_id"}},
                         {DbFeatureC::SC_Place, {"frame", "north", "east"}}},
                .indexes = {"(feature_id)", "(feature_type, kind, feature_id)", "(creation_time)",
                            "(modification_time)", "(system)"},
                .eventId = DCI_Feature};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& feature)
    {
        column("feature_id", feature.m_FeatureId);
        column("feature_type", feature.m_FeatureType);
        column("stored_point_kind", feature.m_StoredPointKind);
        column("creation_time", feature.m_CreationTime);
        column("modification_time", feature.m_ModificationTime);
        column("creator_application", feature.m_CreatorApplication);
        column("display", feature.m_DisplayAttributes);
        column("status", feature.m_Status);
        column("geometry_type", feature.m_GeometryType);
        column("geometry", feature.m_Geometry);
        // Filled by the lambda for "frame" and read by the five after it, so "frame" has to stay
        // the first of the six. A visitor that calls none of them is spared unpacking the
        // geometry.
        std::optional<ShapeC> shape;
        column.derived("kind", [&] { return kindOf(feature.m_GeometryType); });
        column.derived("frame", [&] { return shape.emplace(feature.m_Geometry).frame; });
        // North is the Y axis of the envelope and east the X axis; the columns without "_end" hold
        // the lower bounds.
        column.derived("north", [&] { return shape->envelope.GetMinY(); });
        column.derived("east", [&] { return shape->envelope.GetMinX(); });
        column.derived("north_end", [&] { return shape->envelope.GetMaxY(); });
        column.derived("east_end", [&] { return shape->envelope.GetMaxX(); });
        column.derived("system", [&] { return shape->system; });
    }
};
ODM_TABLE(DbFeatureC)

template <>
struct Columns<DbFeatureResultC> {
    static TraitsC traits() { return {.table = "feature_result", .indexes = {"(role_name)"}}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& result)
    {
        column("feature", result.m_Feature);
        column("role_name", result.m_RoleName);
        column("time_stamp", result.m_TimeStamp);
        column("application", result.m_Application);
    }
};
ODM_TABLE(DbFeatureResultC)

template <>
struct Columns<DbFeatureRelationC> {
    // The index on the parent serves DbFeatureRelationParentFilterC.
    static TraitsC traits() { return {.table = "feature_relation", .indexes = {"(parent)"}}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& relation)
    {
        column("parent", relation.m_ParentFeature);
        column("child", relation.m_ChildFeature);
        column("roles", relation.m_RolesOfChildFlag);
    }
};
ODM_TABLE(DbFeatureRelationC)

template <>
struct Columns<DbRoadStationingC> {
    static TraitsC traits()
    {
        return {.table = "road_stationing", .keys = {{DbRoadStationingC::SC_Polyline, {"polyline"}}}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& stationing)
    {
        column("polyline", stationing.m_Polyline);
        column("centerline", stationing.m_Centerline);
    }
};
ODM_TABLE(DbRoadStationingC)

}  // namespace ODM
