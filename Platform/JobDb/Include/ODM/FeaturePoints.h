#pragma once

#include "ODM/Object.h"

namespace ODM {

/** A line or area by the unique ids of the points through which it runs, in their order. */
struct FeaturePointsC {
    unsigned long feature = 0;
    std::vector<unsigned long> points;
};

/** The lines and areas of a job by their points: a walk through all of them makes no shapes. */
class DbFeaturePointsC : private DbExtentBaseC {
public:
    explicit DbFeaturePointsC(const DbDatabaseC* database);

    /** As they were stored. */
    std::vector<FeaturePointsC> GetAll(const DbFeatureFilterC* filter = nullptr) const;
};

}  // namespace ODM
