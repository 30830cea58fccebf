#include "FeatureCorners.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_PointsOfId.h"

namespace FWK {

namespace {

/** A corner by the unique id of its point, and the measurements that came to it by theirs. */
struct CornerT {
    unsigned long point = 0;
    std::set<unsigned long> measured;
};
/** Another job may have the same unique ids, but made no line or area at the same time. */
std::map<std::pair<unsigned long, double>, std::vector<CornerT>> s_corners;

std::vector<CornerT>& CornersOf(const ODM::DbFeatureC& feature)
{
    return s_corners[{feature.GetUniqueId(), feature.GetCreationTime()}];
}

DMFeatureTypeT TypeOf(const ODM::DbFeatureC& feature)
{
    return feature.GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines;
}

}  // namespace

FeatureCornersC::FeatureCornersC(const ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job)
    : FeatureCornersC(TypeOf(feature), job)
{
    Read(feature);
}

void FeatureCornersC::Read(const ODM::DbFeatureC& feature)
{
    const auto geometry = feature.GetGeometry();
    m_oShape.Read(dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get()), BendingOf(feature));
    if (m_oShape.GetBending().bend == LWF_None)
        m_oShape.GuessBending(MarkOf(PointAt(GetCount() - 1)), MarkOf(PointAt(GetCount() - 2)));
    const auto& corners = CornersOf(feature);
    m_vMeasured.assign(static_cast<size_t>(GetCount()), {});
    for (size_t i = 0; i < std::min(corners.size(), m_vMeasured.size()); ++i)
        if (corners[i].point == m_oShape.GetPoint(static_cast<int>(i)))
            m_vMeasured[i] = corners[i].measured;
}

void FeatureCornersC::StoreIn(ODM::DbFeatureC& feature) const
{
    feature.SetGeometry(m_oShape.Make().get());
    NoteBending(feature, m_oShape.GetBending());
    auto& corners = CornersOf(feature);
    corners.clear();
    for (const auto& measured : m_vMeasured)
        corners.push_back({m_oShape.GetPoint(static_cast<int>(corners.size())), measured});
    LinesAreasManagerC::Instance()->GetPointsAddedSubject()->Notify(0);
}

ODM::DbTechnicalPointRefC FeatureCornersC::PointAt(int place) const
{
    if (place < 0 || place >= GetCount())
        return {};
    const auto point = ODM::DbTechnicalPointExtentC(m_poJob).CreateRefForUniqueId(m_oShape.GetPoint(place));
    return IsStored(point) ? point : ODM::DbTechnicalPointRefC();
}

StringC FeatureCornersC::IdAt(int place) const { return DBCommonFunctionsC::GetPointId(PointAt(place)); }

/** There may be poles among those who came: when they are more than the corners, nobody knows which. */
void FeatureCornersC::Recall(unsigned long point, const StringC& id, std::vector<unsigned long> measured)
{
    std::vector<int> places;
    for (int place = 0; place < GetCount(); ++place)
        if (MeasuredAt(place).empty() && (m_oShape.GetPoint(place) == point || IdAt(place) == id))
            places.push_back(place);
    for (const auto& known : m_vMeasured)
        std::erase_if(measured, [&](unsigned long one) { return known.contains(one); });
    for (size_t i = 0; i < places.size() && places.size() <= measured.size(); ++i)
        MeasuredAt(places[i]) = {places.size() == measured.size() ? measured[i] : SOMEONE};
}

// Changes

void FeatureCornersC::Bend(LineworkFlagT linework)
{
    // A third point under the id of the first one is a slip.
    const auto [bend, first] = m_oShape.GetBending();
    m_oShape.Bend(linework, bend == LWF_ThreePointCurve && IdAt(first) == IdAt(first + 2));
}

bool FeatureCornersC::Insert(int place, const ODM::DbTechnicalPointRefC& point,
                             const ODM::DbTechnicalPointRefC& measurement)
{
    GMP::Point3DC vertex;
    const auto mark = measurement.IsNull() ? std::nullopt : std::optional(MarkOf(measurement));
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex) || vertex.IsEmpty() ||
        !m_oShape.Insert(place, vertex, mark))
        return false;
    m_vMeasured.insert(m_vMeasured.begin() + place, std::set{point.GetUniqueId()});
    return true;
}

bool FeatureCornersC::MoveTo(const ODM::DbTechnicalPointRefC& point, int place)
{
    GMP::Point3DC vertex;
    return DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex) && !vertex.IsEmpty() &&
           m_oShape.MoveTo(vertex, place);
}

int FeatureCornersC::TakeOut(int place)
{
    m_oShape.TakeOut(place);
    m_vMeasured.erase(m_vMeasured.begin() + place);
    // Nothing leads from a point to itself.
    if (place == 0 || !StandsTwice(place - 1))
        return place;
    JoinWithNext(place - 1);
    return place - 1;
}

bool FeatureCornersC::StandsTwice(int place) const
{
    return place + 1 < GetCount() && m_oShape.GetPoint(place) == m_oShape.GetPoint(place + 1);
}

void FeatureCornersC::JoinWithNext(int place)
{
    auto& own = MeasuredAt(place);
    auto& next = MeasuredAt(place + 1);
    if (own.empty() != next.empty())
        next.insert(SOMEONE);
    next.merge(own);
    m_oShape.JoinWithNext(place);
    m_vMeasured.erase(m_vMeasured.begin() + place);
}

// What a measurement does to the corner to which it has just come

void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature)
{
    const auto geometry = feature->GetGeometry();
    const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
    if (!shape || shape->IsEmpty())
        return;
    const size_t count = LinesAreasManagerC::GetNumberOfPointsInFeature(TypeOf(*feature), shape);
    const unsigned long last = shape->vertices()[count - 1].GetID();
    auto& corners = CornersOf(*feature);
    corners.resize(count);
    if (last == point.GetUniqueId())
        corners.back() = {last, {}};
    else if (corners.back().point != last || corners.back().measured.empty())
        corners.back() = {last, {SOMEONE}};
    corners.back().measured.insert(point.GetUniqueId());
}

void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job)
{
    if (linework != LWF_ThreePointCurve && linework != LWF_BeginSpline &&
        BendingOf(feature).bend == LWF_Continue)
        return;
    FeatureCornersC corners(feature, job);
    corners.Bend(linework);
    corners.StoreIn(feature);
}

}  // namespace FWK
