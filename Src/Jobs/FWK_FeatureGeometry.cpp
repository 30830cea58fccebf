/*
 * Brings stored features back in line with the technical points that their vertex ids name, by
 * walking the features that the old-system filter selects and rewriting their geometry inside one
 * write transaction.
 */
#include "Jobs/FWK_FeatureGeometry.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

void RebuildGeometry(ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job)
{
    const GMP::RefCountPtrC<GMP::GeometryC> geometry = feature.GetGeometry();
    if (!geometry || !geometry->GetSpatialReference()) {
        return;
    }
    // The points are asked for their coordinates in the datum of the geometry, which is why a
    // shape without a spatial reference is left alone above.
    const auto datum =
        SDI::CoordinateReferenceSystemC::GeodeticDatumKindT(geometry->GetSpatialReference()->GetDatumKind());
    const ODM::DbTechnicalPointExtentC points(job);
    geometry->ForEachVertex([&](GMP::VertexC& vertex) {
        const auto point = points.CreateRefForUniqueId(vertex.GetID());
        GMP::Point3DC place;
        // A vertex whose point is gone or has no coordinates keeps its old place.
        if (point.IsInDB() && DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, datum, false) &&
            !place.IsEmpty()) {
            vertex = place.GetVertex();
        }
    });
    feature.SetGeometry(geometry);
}

void RebuildOldGeometries(ODM::DbDatabaseC* job)
{
    TransactionManagerC::Write(
        [job] {
            const ODM::DbFeatureOldSystemFilterC stored;
            ODM::DbFeatureIteratorC place;
            ODM::DbFeatureExtentC(job).Select(&stored, nullptr, place);
            for (; place.Not_done(); place.Advance()) {
                RebuildGeometry(*place.GetElement(), job);
            }
        },
        false);
}

}  // namespace FWK
