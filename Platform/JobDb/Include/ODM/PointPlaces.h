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

/** The points of a job as places: a walk through all of them makes no objects. */
class DbPointPlacesC : private DbExtentBaseC {
public:
    explicit DbPointPlacesC(const DbDatabaseC* database);

    /** In no order. */
    void ForEach(const DbTechnicalPointFilterC* filter,
                 const std::function<void(const PointPlaceC&)>& visit) const;

    /** The same text for the same selection of the same job. */
    std::string Describe(const DbTechnicalPointFilterC& filter) const;
};

}  // namespace ODM
