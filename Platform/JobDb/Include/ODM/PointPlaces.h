#pragma once

#include <functional>

#include "ODM/Object.h"
#include "SDI_Position.h"

namespace ODM {

/** What a map needs of a point. */
struct PointPlaceC {
    unsigned long id = 0;
    unsigned long abstractPoint = 0;
    SDI::PositionC position;
};

/** The places of the points of a job, read for the map without making an object for each point. */
class DbPointPlacesC : private DbExtentBaseC {
public:
    explicit DbPointPlacesC(const DbDatabaseC* database);

    /** Calls `visit` for each point that passes the filter, in any order. */
    void ForEach(const DbTechnicalPointFilterC* filter,
                 const std::function<void(const PointPlaceC&)>& visit) const;

    /** A text that tells selections apart: it is the same for the same filter on the same job file. */
    std::string Describe(const DbTechnicalPointFilterC& filter) const;
};

}  // namespace ODM
