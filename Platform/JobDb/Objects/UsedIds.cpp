/*
 * Answers questions about ids, codes and feature lines directly in SQL instead of walking through
 * the objects. The queries share their first steps: store() gives the open database or throws, and
 * flush writes pending rows, since SQL would otherwise miss changes of the running transaction.
 * Fixed statements come from the store by their text, while those built with QueryC are prepared
 * for the one call. The two filters at the end run nothing themselves and add a condition to
 * somebody else's query.
 */
#include "ODM/UsedIds.h"

#include "ODM/Features.h"
#include "ODM/Points.h"
#include "Store/Query.h"
#include "Store/Store.h"
#include "Store/Values.h"

namespace ODM {

namespace {

// Any kind other than UI_Points means features; GetAll and Count choose their columns by the same
// test, so a new kind needs a change in all three.
const ClassC& ClassFor(DbUsedIdsC::KindT kind)
{
    return kind == DbUsedIdsC::UI_Points ? ClassOf<DbTechnicalPointC>() : ClassOf<DbFeatureC>();
}

}  // namespace

DbUsedIdsC::DbUsedIdsC(const DbDatabaseC* database, KindT kind)
    : DbExtentBaseC(ClassFor(kind), database), m_eKind(kind)
{
}

// An id that several rows carry comes once; Count tells how many rows have it.
std::unordered_set<std::string> DbUsedIdsC::GetAll() const
{
    StoreC& open = store();
    open.changes().flush();
    StatementC row =
        QueryC(ClassFor(m_eKind)).prepare(open.sqlite(), m_eKind == UI_Points ? "point_id" : "feature_id");
    std::unordered_set<std::string> ids;
    while (row.step())
        ids.insert(row.bytes(0));
    return ids;
}

unsigned long DbUsedIdsC::Count(const StringC& id) const
{
    StoreC& open = store();
    open.changes().flush();
    StatementC& row =
        open.statement(m_eKind == UI_Points ? "SELECT count(*) FROM technical_point WHERE point_id=?1"
                                            : "SELECT count(*) FROM feature WHERE feature_id=?1");
    RunC run(row);
    row.bind(1, id.ToNarrow());
    // An aggregate without GROUP BY gives one row even when nothing matches, so the result of the
    // step needs no test and an unknown id counts 0.
    row.step();
    return static_cast<unsigned long>(row.integer(0));
}

DbCodeInstanceRefC DbFirstCodeC::Of(const DbObjectC& owner, DbCodeInstanceC::CodeOwnerTypeT type)
{
    return DbFirstCodeC(owner).find(owner.GetUniqueId(), type);
}

// The codes of a point belong to its abstract point, so the search uses that object's id together
// with COT_AbstractPoint, not the id of the technical point.
DbCodeInstanceRefC DbFirstCodeC::Of(const DbTechnicalPointC& point)
{
    return DbFirstCodeC(point).find(point.m_AbstractPoint.GetUniqueId(), DbCodeInstanceC::COT_AbstractPoint);
}

DbCodeInstanceRefC DbFirstCodeC::find(unsigned long owner, DbCodeInstanceC::CodeOwnerTypeT type) const
{
    StoreC& open = store();
    open.changes().flush();
    StatementC& row =
        open.statement("SELECT id FROM code_instance WHERE owner_type=?1 AND owner=?2 ORDER BY id");
    RunC run(row);
    row.bind(1, std::int64_t(type));
    row.bind(2, std::int64_t(owner));
    // Ordered by id, the first row is the instance with the lowest id: of 7 and 3 it is 3. No row
    // gives an empty reference, and so does an object that refForId cannot get.
    return row.step() ? refForId(open.file().given(row.integer(0))) : DbRefAnyC();
}

DbCodeOwnersC::DbCodeOwnersC(const DbDatabaseC* database)
    : DbExtentBaseC(ClassOf<DbCodeInstanceC>(), database)
{
}

// Where a technical point refers to the owner as its abstract point, the id of the technical point
// is answered, otherwise the owner's own id. If point 40 has the abstract point 12, a code of 12
// gives 40. The list has no order, and an owner comes twice when two of its attributes match.
std::vector<unsigned long> DbCodeOwnersC::With(const StringC& code, const DbVariantC& value) const
{
    StoreC& open = store();
    open.changes().flush();
    // CROSS JOIN makes SQLite begin with the attributes: thousands may have the
    // code, but few of them the value.
    StatementC& row = open.statement(
        "SELECT ifnull(p.id,c.owner) FROM code_attribute_instance a CROSS JOIN code_instance c ON"
        " c.id=a.code_instance CROSS JOIN code_descriptor d ON d.id=c.descriptor AND d.code_id=?1"
        " LEFT JOIN technical_point p ON p.abstract_point=c.owner WHERE a.value=?2");
    RunC run(row);
    row.bind(1, code.ToNarrow());
    row.bindBytes(2, ToStored(value, &open.file()));
    std::vector<unsigned long> owners;
    while (row.step())
        owners.push_back(static_cast<unsigned long>(row.integer(0)));
    return owners;
}

DbFeaturePointsC::DbFeaturePointsC(const DbDatabaseC* database)
    : DbExtentBaseC(ClassOf<DbFeatureC>(), database)
{
}

std::vector<FeaturePointsC> DbFeaturePointsC::GetAll(const DbFeatureFilterC* filter) const
{
    StoreC& open = store();
    open.changes().flush();
    QueryC query(ClassOf<DbFeatureC>());
    query.add(filter);
    // Terrain layers are left out: they are no lines, and may be large.
    query.where("geometry_type<>?", {std::int64_t(GMP::GeometryBaseC::GT_TERRAIN)});
    query.order(nullptr);
    StatementC row = query.prepare(open.sqlite(), "t.id, t.geometry");
    std::vector<FeaturePointsC> all;
    while (row.step()) {
        // The entry is made before the geometry is looked at, so a feature without a line is still
        // in the list, with no points.
        FeaturePointsC& one = all.emplace_back(static_cast<unsigned long>(row.integer(0)));
        const auto geometry = GMP::GeometryC::FromBytes(row.bytes(1));
        // Some programs store single points or groups of them as features: no line runs through these.
        if (auto* const shape = dynamic_cast<GMP::SegmentCollectionC*>(geometry.get()))
            shape->ForEachVertex([&](const GMP::VertexC& vertex) { one.points.push_back(vertex.GetID()); });
    }
    return all;
}

// Of the rows 5, 8 and 9 with one point_id, only 5 passes. If the lowest status bit of 5 is set,
// it hides no other row, and 8 passes as well. SQLite binds & more tightly than =, so the bit is
// masked before the comparison.
void DbTechPointFirstFilterC::AppendTo(QueryC& query) const
{
    query.where("NOT EXISTS(SELECT 1 FROM technical_point b WHERE b.point_id=t.point_id AND b.id<t.id AND"
                " b.status & 1=0)");
}

// IN lets a descriptor through once, however many attribute instances name it, where a join would
// repeat it.
void DbUsedAttributeFilterC::AppendTo(QueryC& query) const
{
    query.where("id IN (SELECT descriptor FROM code_attribute_instance)");
}

}  // namespace ODM
