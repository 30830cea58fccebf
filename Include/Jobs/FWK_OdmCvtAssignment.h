#pragma once

#include "GMP_Reference.h"
#include "ODM/CoordinateSystem.h"

#include <memory>

namespace FWK {

/** Makes the objects of coordinate conversion from the records of a job database. Null records give null. */
class OdmCvtAssignmentC {
public:
    static std::unique_ptr<CVT::ProjectionC> OdmProjection2CvtProjection(const ODM::DbProjectionC* record);
    static std::unique_ptr<CVT::TransformationC>
    OdmTransformation2CvtTransformation(const ODM::DbTransformationC* record);

    static void OdmTrfSet2CvtTrsSet(const ODM::DbTransformationSetC& record, CVT::TransformationSetC& set);
    static void OdmTrfSet2GeoTrfSet(const ODM::DbTransformationSetC& record, GMP::GeoTransformationSetC& set);
};

}  // namespace FWK
