/*
 * Walks a job's database and hands the callback one object after the other, each as a copy of the
 * owner's ThingT with its own pointers put in. ForEach picks the walk by the kind of block. Inner
 * kinds depend on what an outer walk has set: corners need the shape, targets the setup, and free
 * codes take the owner's point as their limit in time. Targets and free codes are cached between
 * calls, and the free codes are used up, so the order of calls matters. The callback must not keep
 * pointers to corners or attributes, which end with the walk.
 */
#include "JobReader.h"

#include "ODM/Codes.h"
#include "ODM/Setups.h"

namespace PRF {

namespace {

// Lines and areas share this walk and differ only in the bits of their geometry types. The
// features come in ascending order of their id, whatever order the points have.
void Features(const ThingT& owner, const ODM::DbFeatureFilterListC* filters, unsigned long types,
              const JobReaderC::WriteT& write)
{
    ODM::DbFeatureFilterListC wanted;
    wanted.AppendFilter(ODM::DbFeatureGeometryTypeFilterC(types));
    if (filters)
        wanted.AppendFilter(*filters);
    const ODM::DbFeatureSortCriterionC byName(ODM::SO_Ascending, ODM::DbFeatureC::SC_FeatureId);
    ODM::DbFeatureIteratorC features;
    const ODM::DbFeatureExtentC all(&owner.job);
    for (all.Select(&wanted, &byName, features); features.Not_done(); features.Advance()) {
        const auto feature = features.GetElement();
        const auto geometry = feature->GetGeometry();
        ThingT thing = owner;
        thing.feature = feature.Ptr();
        // Null when the geometry is no collection of segments. The feature is still handed out,
        // but Vertices then finds no corners for it.
        thing.shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
        if (!write(thing))
            return;
    }
}

/** Where the vertex lies, even when its point is gone. */
SDI::PositionC PlaceOf(const GMP::VertexC& vertex, const GMP::SpatialReferencePtrT& reference)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    if (!reference)
        return {};
    CrsT crs = reference->GetCoordinateReferenceSystem();
    // A height that is not a number must not get into the position. The vertex X = 5, Y = 7
    // without a height becomes (7, 5, 0), and HEIGHT_NONE tells that this 0 is no real height.
    if (GMP::IsNAN(vertex.GetZ()))
        crs.SetHeightKind(CrsT::HEIGHT_NONE);
    return {crs, {vertex.GetY(), vertex.GetX(), GMP::IsNAN(vertex.GetZ()) ? 0 : vertex.GetZ()}};
}

void Vertices(const ThingT& owner, const JobReaderC::WriteT& write)
{
    if (!owner.shape)
        return;
    const ODM::DbTechnicalPointExtentC points(&owner.job);
    for (const CornerT& corner : CornersOf(*owner.shape)) {
        const auto point = points.CreateRefForUniqueId(corner.vertex.GetID());
        ThingT thing = owner;
        thing.corner = &corner;
        thing.point = point.Ptr();
        // The point's own position goes before that of the vertex, which serves only when the
        // point can't be found.
        thing.position =
            point.Ptr() ? point->GetPosition() : PlaceOf(corner.vertex, owner.shape->GetSpatialReference());
        if (!write(thing))
            return;
    }
}

void Attributes(const ThingT& owner, const JobReaderC::WriteT& write)
{
    for (const AttributeT& attribute : AttributesOf(owner)) {
        ThingT thing = owner;
        thing.attribute = &attribute;
        if (!write(thing))
            return;
    }
}

/** True for a point that is marked deleted: its measurements are not written either. */
bool IsDeleted(const ODM::DbTechnicalPointRefC& point)
{
    // A reference without a point counts as not deleted, so a measurement that has no resulting
    // point is still written.
    return point.Ptr() && point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted;
}

/** True when the filters pass only one measurement of each point id. */
bool PassesOneOfEachId(const ODM::DbTechnicalPointFilterListC* filters)
{
    // Null filters end the loop at once and give false.
    for (unsigned long i = 0; filters && i < filters->GetCount(); ++i)
        if (filters->GetFilter(i)->GetFilterType() == ODM::DbAnyFilterC::FT_MainPoint)
            return true;
    return false;
}

}  // namespace

void JobReaderC::ForEach(BlockKindT kind, const ThingT& owner, const WriteT& write) const
{
    using GMP::GeometryBaseC;
    // Geometry types are numbers, the filter wants bits: a type with the number 3 would be 1 << 3
    // = 8. Thus one value can hold both kinds of polyline.
    constexpr unsigned long LINES = 1 << GeometryBaseC::GT_POLYLINE_2D | 1 << GeometryBaseC::GT_POLYLINE_3D;
    constexpr unsigned long AREAS = 1 << GeometryBaseC::GT_AREA;
    switch (kind) {
    case BLOCK_ONCE:
        write(owner);
        return;
    case BLOCK_POINT:
        return points(owner, write);
    case BLOCK_LINE:
        return Features(owner, m_oFeatures.lines, LINES, write);
    case BLOCK_AREA:
        return Features(owner, m_oFeatures.areas, AREAS, write);
    case BLOCK_VERTEX:
        return Vertices(owner, write);
    case BLOCK_SETUP:
        return setups(owner, write);
    case BLOCK_TARGET:
        return targets(owner, write);
    case BLOCK_MEASUREMENT:
        return measurements(owner, write);
    case BLOCK_FREE_CODE:
        return freeCodes(owner, write);
    case BLOCK_ATTRIBUTE:
        return Attributes(owner, write);
    }
}

void JobReaderC::points(const ThingT& owner, const WriteT& write) const
{
    ODM::DbTechnicalPointIteratorC points;
    const ODM::DbTechnicalPointExtentC all(&owner.job);
    const bool standsForId = PassesOneOfEachId(m_oPoints.filters);
    for (all.Select(m_oPoints.filters, m_oPoints.order, points); points.Not_done(); points.Advance()) {
        const auto point = points.GetElement();
        ThingT thing = owner;
        thing.point = point.Ptr();
        thing.position = point->GetPosition();
        thing.standsForId = standsForId;
        thing.part = points.GetPart();
        if (!write(thing))
            return;
    }
}

void JobReaderC::setups(const ThingT& owner, const WriteT& write) const
{
    ODM::DbOptoInstrumentSetupIteratorC setups;
    for (ODM::DbOptoInstrumentSetupExtentC(&owner.job).SetupIterator(setups); setups.Not_done();
         setups.Advance()) {
        const auto setup = setups.GetElement();
        // A run has one setup here, so with a run at most the setup that it refers to is handed
        // out.
        if (m_poRun && !(setup == (*m_poRun)->GetInstrumentSetup()))
            continue;
        ThingT thing = owner;
        thing.setup = setup.Ptr();
        if (!write(thing))
            return;
    }
}

// Goes through the measurements of all setup runs once and files their ids under the setup of
// each, so that targets() needs only a lookup per setup.
void JobReaderC::findTargets(const ODM::DbDatabaseC& job) const
{
    // Created before the search, so that a job without any targets also counts as searched and is
    // not gone through again for each setup.
    m_oTargets.emplace();
    ODM::DbApplicationIteratorC runs;
    const ODM::DbApplicationExtentC all(&job);
    for (all.SetupIterator(runs); runs.Not_done(); runs.Advance()) {
        const auto run = runs.GetElement();
        if (!ODM::IsSetup(run))
            continue;
        ODM::DbOptoMeasurementIteratorC measurements;
        for (run->GetOptoMeasurementSet()->SetupIterator(measurements); measurements.Not_done();
             measurements.Advance())
            if (const auto setup = measurements.GetElement()->GetOptoInstrumentSetup(); setup.Ptr())
                (*m_oTargets)[setup->GetUniqueId()].push_back(measurements.GetElement()->GetUniqueId());
    }
}

void JobReaderC::targets(const ThingT& owner, const WriteT& write) const
{
    if (!m_oTargets)
        findTargets(owner.job);
    const ODM::DbOptoMeasurementExtentC measurements(&owner.job);
    // The owner must have a setup. One without targets gets an empty list from the map, and
    // nothing is written.
    for (const unsigned long id : (*m_oTargets)[owner.setup->GetUniqueId()]) {
        const auto measurement = measurements.CreateRefForUniqueId(id);
        ThingT thing = owner;
        thing.measurement = measurement.Ptr();
        if (!write(thing))
            return;
    }
}

void JobReaderC::measurements(const ThingT& owner, const WriteT& write) const
{
    ODM::DbOptoMeasurementIteratorC measurements;
    for (ODM::DbOptoMeasurementExtentC(&owner.job).SetupIterator(measurements); measurements.Not_done();
         measurements.Advance()) {
        const auto measurement = measurements.GetElement();
        // With a run, measurements of other runs are left out. Those of setup runs are also left
        // out when they are to appear only as targets.
        const bool isOfOtherRun = m_poRun && !(measurement->GetApplication() == *m_poRun);
        if (isOfOtherRun || IsDeleted(measurement->GetResultTechPoint()) ||
            (m_bTargetsOnlyInSetup && ODM::IsSetup(measurement->GetApplication())))
            continue;
        const auto setup = measurement->GetOptoInstrumentSetup();
        ThingT thing = owner;
        thing.setup = setup.Ptr();
        thing.measurement = measurement.Ptr();
        if (!write(thing))
            return;
    }
}

void JobReaderC::freeCodes(const ThingT& owner, const WriteT& write) const
{
    // Free codes belong to no run of an application.
    if (m_poRun)
        return;
    // Without a sort order the earliest comes first.
    const bool latestFirst = m_oPoints.order && m_oPoints.order->GetSortOrder() == ODM::SO_Descending;
    // Negative times let the same map and the same comparison serve both directions. With the
    // latest first, codes of the times 10 and 20 get the keys -10 and -20. Before a point of the
    // time 15, key -15, only the code of 20 is due; that of 10 waits for an earlier point.
    const auto placeOf = [latestFirst](double time) { return latestFirst ? -time : time; };
    if (!m_oFreeCodes) {
        m_oFreeCodes.emplace();
        ODM::DbFreeCodeIteratorC codes;
        for (ODM::DbFreeCodeExtentC(&owner.job).SetupIterator(codes); codes.Not_done(); codes.Advance())
            m_oFreeCodes->emplace(placeOf(codes.GetElement()->GetTimeStamp()), codes.GetElement());
    }
    // The map is sorted, so the first code that is not due ends the loop. A code with the same
    // time as the point comes after it, since the comparison is strict.
    while (!m_oFreeCodes->empty() &&
           (!owner.point || m_oFreeCodes->begin()->first < placeOf(owner.point->GetTimeStamp()))) {
        // Taken out before it is written: it can't be handed out twice, and the node keeps its
        // reference alive during the callback.
        const auto code = m_oFreeCodes->extract(m_oFreeCodes->begin());
        ThingT thing = owner;
        // The owner's point was only the limit in time; the code does not belong to it.
        thing.point = nullptr;
        thing.freeCode = code.mapped().Ptr();
        if (!write(thing))
            return;
    }
    // The call without a point ends a pass. Dropping the empty map lets the next pass read the
    // codes anew; an empty map that stayed would yield none.
    if (!owner.point)
        m_oFreeCodes.reset();
}

}  // namespace PRF
