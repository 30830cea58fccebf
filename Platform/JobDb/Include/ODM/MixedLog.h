#pragma once

#include "ODM/Object.h"

namespace ODM {

/** Walks the technical points, free codes and features of a job as one list. */
class DbMixedLogIteratorC : public DbIterator_Ref_BaseC {
public:
    enum ItemTypeT { MLI_None = 0, MLI_TechnicalPoint = 1, MLI_FreeCode = 2, MLI_Feature = 3 };

    ItemTypeT GetTypeOfCurrentItem() const;
    /** Each of these three answers null when the current item is something else. */
    DbTechnicalPointRefC GetTechnicalPoint() const;
    DbFreeCodeRefC GetFreeCode() const;
    DbFeatureRefC GetFeature() const;
};

/** What a job has stored, by time; points marked deleted are left out. */
class DbMixedLogC : private DbExtentBaseC {
public:
    explicit DbMixedLogC(const DbDatabaseC* database);

    /** Order 0 oldest first, 1 newest first. */
    void SetupIterator(DbMixedLogIteratorC& iterator, bool, int order, bool = false,
                       DbAbortTesterI* tester = nullptr) const;
};

}  // namespace ODM
