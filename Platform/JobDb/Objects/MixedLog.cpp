/*
 * Lists technical points, free codes and features of a job together in the order of time. One SQL
 * query joins the three tables, and the iterator finds out the kind of each item by trying the
 * references one after the other.
 */
#include "ODM/MixedLog.h"

#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "Store/Store.h"

namespace ODM {

DbTechnicalPointRefC DbMixedLogIteratorC::GetTechnicalPoint() const { return GetElement(); }

DbFreeCodeRefC DbMixedLogIteratorC::GetFreeCode() const { return GetElement(); }

DbFeatureRefC DbMixedLogIteratorC::GetFeature() const { return GetElement(); }

DbMixedLogIteratorC::ItemTypeT DbMixedLogIteratorC::GetTypeOfCurrentItem() const
{
    if (!GetTechnicalPoint().IsNull())
        return MLI_TechnicalPoint;
    if (!GetFreeCode().IsNull())
        return MLI_FreeCode;
    return GetFeature().IsNull() ? MLI_None : MLI_Feature;
}

DbMixedLogC::DbMixedLogC(const DbDatabaseC* database) : DbExtentBaseC(ClassOf<DbTechnicalPointC>(), database)
{
}

void DbMixedLogC::SetupIterator(DbMixedLogIteratorC& iterator, bool, int order, bool,
                                DbAbortTesterI* tester) const
{
    // Applies to the time and to the id, which decides between items of equal time, so those are
    // turned round as well.
    const std::string direction = order == SO_Descending ? " DESC" : "";
    // When averaging is off, the averaged points that the job still has are not shown.
    const std::string sql =
        "SELECT id, 0, time_stamp FROM technical_point WHERE status & 1 = 0 AND (class<>" +
        std::to_string(SDI::PositionC::CLASS_AVERAGED) + " OR (SELECT averaging_mode FROM job)<>" +
        std::to_string(DbJobC::AM_None) +
        ") UNION ALL SELECT id, 1, time_stamp FROM free_code "
        "UNION ALL SELECT id, 2, creation_time FROM feature ORDER BY 3" +
        direction + ", 1" + direction;
    // The second column of a row is the index into this list of classes: 0 is a technical point, 1
    // a free code, 2 a feature. Both must keep the same order.
    const auto selection = store().select(
        sql, {&ClassOf<DbTechnicalPointC>(), &ClassOf<DbFreeCodeC>(), &ClassOf<DbFeatureC>()},
        [&] { return StatementC(store().sqlite().get(), sql); }, false);
    take(selection, iterator, tester);
}

}  // namespace ODM
