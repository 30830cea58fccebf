#include "FeatureRebuilding.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"

namespace FWK {

void DBCommonFunctionsC::RebuildFeature(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job)
{
    const ODM::DbTechnicalPointExtentC points(job);
    const auto geometry = feature->GetGeometry();
    if (!geometry)
        return;
    geometry->ForEachVertex([&](GMP::VertexC& vertex) {
        GMP::Point3DC place;
        if (MapTechPoint2GeoPoint(points.CreateRefForUniqueId(vertex.GetID()), place) &&
            GMP::SUCCEEDED(place.Project(geometry->GetSpatialReference())))
            vertex = place.GetVertex();
    });
    feature->SetGeometry(geometry);
}

void RebuildFeatures(ODM::DbDatabaseC* job)
{
    const GUI::HourGlasC hourglass;
    TransactionManagerC::Write([job] {
        const ODM::DbFeatureOldSystemFilterC ofOldSystem;
        ODM::DbFeatureIteratorC feature;
        ODM::DbFeatureExtentC(job).Select(&ofOldSystem, nullptr, feature);
        for (; feature.Not_done(); feature.Advance())
            DBCommonFunctionsC::RebuildFeature(feature.GetElement(), job);
    });
}

}  // namespace FWK
