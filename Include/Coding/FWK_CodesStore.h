#pragma once

#include "ODM/Codes.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

namespace FWK {

/** Works on the code of one point, line, area or free code. Errors of the database go to the caller. */
class CodesStoreC {
public:
    void AttachToPoint(const ODM::DbTechnicalPointRefC& point) { m_oPoint = point; }
    void AttachToFeature(const ODM::DbFeatureRefC& feature, bool) { m_oFeature = feature; }
    void AttachToFreeCode(const ODM::DbFreeCodeRefC& freeCode) { m_oFreeCode = freeCode; }

    // The code with its attributes. True also when there was none; false without an owner. Need a transaction.

    /** All technical points of the id lose it: it belongs to the abstract point. */
    bool DeleteCodeInstanceOnTechPoint();
    bool DeleteCodeInstanceOnFeature();
    bool DeleteCodeInstanceOnFreeCode();

private:
    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbFeatureRefC m_oFeature;
    ODM::DbFreeCodeRefC m_oFreeCode;
};

}  // namespace FWK
