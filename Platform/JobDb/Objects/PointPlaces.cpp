/*
 * Passes the id, abstract point and position of each filtered point to a function, reading the
 * rows without making point objects.
 */
#include "ODM/PointPlaces.h"

#include "ODM/Points.h"
#include "Store/Query.h"
#include "Store/Store.h"
#include "Store/Values.h"

namespace ODM {

DbPointPlacesC::DbPointPlacesC(const DbDatabaseC* database)
    : DbExtentBaseC(ClassOf<DbTechnicalPointC>(), database)
{
}

void DbPointPlacesC::ForEach(const DbTechnicalPointFilterC* filter,
                             const std::function<void(const PointPlaceC&)>& visit) const
{
    StoreC& open = store();
    // The query reads the database directly and would miss changes still held in memory.
    open.changes().flush();
    QueryC query(ClassOf<DbTechnicalPointC>());
    query.add(filter);
    StatementC row = query.prepare(open.sqlite(), "t.id, t.abstract_point, t.position");
    // One object serves all rows, so visitors must copy what they keep.
    PointPlaceC point;
    while (row.step()) {
        point.id = static_cast<unsigned long>(row.integer(0));
        point.abstractPoint = static_cast<unsigned long>(row.integer(1));
        if (FromStored(row.bytes(2), point.position, open.file()))
            visit(point);
    }
}

// The address of the file tells apart equal filters on different databases.
std::string DbPointPlacesC::Describe(const DbTechnicalPointFilterC& filter) const
{
    QueryC query(ClassOf<DbTechnicalPointC>());
    query.add(&filter);
    return query.write("t.id").text() + std::to_string(reinterpret_cast<std::uintptr_t>(&store().file()));
}

}  // namespace ODM
