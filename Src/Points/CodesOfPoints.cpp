/*
 * Finds the code of a line or area from the codes of its points. CodeOfPoints reads the
 * neighbouring features, Junctions picks out the points they share, and StringOf walks the
 * vertices from the end and takes the best code. Vertices refer to points of the job by unique id.
 */
#include "CodesOfPoints.h"

#include "Jobs/FWK_TransactionManager.h"

namespace FWK {

std::vector<GMP::VertexC> VerticesOf(const ODM::DbFeatureC& feature)
{
    // The cast gives null for a missing geometry as well as for one of another kind; both end as
    // an empty list.
    const auto geometry = feature.GetGeometry();
    const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    return shape ? shape->vertices() : std::vector<GMP::VertexC>();
}

ODM::DbCodeInstanceRefC CodeAt(const GMP::VertexC& vertex, const ODM::DbDatabaseC* job)
{
    const auto code = CodeOf(ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(vertex.GetID()));
    return code.Ptr() && code->GetDescriptor().Ptr() ? code : ODM::DbCodeInstanceRefC();
}

std::set<unsigned long> Junctions(const std::vector<ODM::FeaturePointsC>& features)
{
    // The set of points is shared by all features. With 1, 2, 3 and 3, 4 the second 3 cannot be
    // inserted and becomes a junction; with 1, 1 the repetition is skipped.
    std::set<unsigned long> points;
    std::set<unsigned long> junctions;
    for (const auto& feature : features) {
        unsigned long before = 0;
        for (const unsigned long point : feature.points) {
            // A line with one point so far is stored as running from there to itself.
            if (point != std::exchange(before, point) && !points.insert(point).second)
                junctions.insert(point);
        }
    }
    return junctions;
}

ODM::DbCodeInstanceRefC StringOf(const ODM::DbFeatureRefC& feature, const std::set<unsigned long>& junctions,
                                 const ODM::DbDatabaseC* job)
{
    auto vertices = VerticesOf(*feature);
    // Moves junctions to the front and keeps the order otherwise. With J as the junction, A, J, B
    // becomes J, A, B, and the backward walk sees B, A, J.
    std::ranges::stable_partition(vertices,
                                  [&](const auto& vertex) { return junctions.contains(vertex.GetID()); });
    ODM::DbCodeInstanceRefC last;
    for (auto vertex = vertices.rbegin(); vertex != vertices.rend(); ++vertex) {
        const auto code = CodeAt(*vertex, job);
        if (code.Ptr() && code->GetDescriptor()->GetStringableFlag())
            return code;
        // Keeps the first code met, in case no later one draws.
        if (last.IsNull())
            last = code;
    }
    return last;
}

ODM::DbCodeInstanceRefC CodeOfPoints(const ODM::DbFeatureRefC& feature)
{
    ODM::DbCodeInstanceRefC code;
    TransactionManagerC::Read([&] {
        // Leaves the code null, and ensures that there is a geometry to take the envelope from.
        if (VerticesOf(*feature).empty())
            return;
        // Each auto point beside an open line asks for the code of that line: to read all lines of a large
        // job would take too long. Those that meet this one touch it.
        using CrsT = SDI::CoordinateReferenceSystemC;
        const auto shape = feature->GetGeometry();
        const GMP::EnvelopeC place = shape->GetEnvelope();
        const auto& system = shape->GetSpatialReference();
        ODM::DbFeatureRectangleFilterC touching;
        touching.SetRectangle({{place.GetMinY(), place.GetMinX(), 0},
                               {place.GetMaxY(), place.GetMaxX(), 0},
                               system ? system->GetCoordinateReferenceSystem()
                                      : CrsT(CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_NONE)});
        code = StringOf(feature, Junctions(ODM::DbFeaturePointsC(MeasJob()).GetAll(&touching)));
    });
    return code;
}

}  // namespace FWK
