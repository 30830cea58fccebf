/*
 * Reads the ids contained in feature geometries straight from the stored bytes, in one query and
 * without making feature objects.
 */
#include "ODM/FeaturePoints.h"

#include "ODM/Features.h"
#include "Store/Query.h"
#include "Store/Store.h"

namespace ODM {

DbFeaturePointsC::DbFeaturePointsC(const DbDatabaseC* database)
    : DbExtentBaseC(ClassOf<DbFeatureC>(), database)
{
}

std::vector<FeaturePointsC> DbFeaturePointsC::GetAll(const DbFeatureFilterC* filter) const
{
    StoreC& open = store();
    // The query would miss changes that are not yet written.
    open.changes().flush();
    QueryC query(ClassOf<DbFeatureC>());
    query.add(filter);
    // A terrain may be large.
    query.where("geometry_type<>?", {std::int64_t(GMP::GeometryBaseC::GT_TERRAIN)});
    query.order(nullptr);
    // The indexes 0 and 1 below follow the order of this column list.
    StatementC row = query.prepare(open.sqlite(), "t.id, t.geometry");
    std::vector<FeaturePointsC> all;
    while (row.step())
        all.push_back(
            {static_cast<unsigned long>(row.integer(0)), GMP::SegmentCollectionC::ReadIds(row.bytes(1))});
    return all;
}

}  // namespace ODM
