#include "FeatureCorners.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointsOfId.h"

#include "MAT.h"

namespace FWK {

namespace {

/** What is noted of the corners of a line or area: how they were when a measurement came last, or when they
 * last changed. */
std::vector<FeatureShapeC::CornerT>& NotesOf(const ODM::DbFeatureC& feature)
{
    // The unique id alone would not do: a line in another job may have the same. But that was not made at the
    // same time.
    static std::map<std::pair<unsigned long, double>, std::vector<FeatureShapeC::CornerT>> s_notes;
    return s_notes[{feature.GetUniqueId(), feature.GetCreationTime()}];
}

}  // namespace

FeatureCornersC::FeatureCornersC(const ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job)
    : FeatureCornersC(feature.GetGeometryType() == GMP::GeometryBaseC::GT_AREA ? DMF_Areas : DMF_Lines, job)
{
    Read(feature);
}

void FeatureCornersC::Read(const ODM::DbFeatureC& feature)
{
    const auto geometry = feature.GetGeometry();
    FeatureShapeC::Read(dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get()), BendingOf(feature));
    if (GetBending().bend == LWF_None)
        GuessBending(MarkOf(PointAt(GetCount() - 1)), MarkOf(PointAt(GetCount() - 2)));
    const auto& notes = NotesOf(feature);
    for (size_t i = 0; i < std::min(notes.size(), GetCorners().size()); ++i)
        if (notes[i].vertex.GetID() == GetCorners()[i].vertex.GetID())
            MeasuredAt(static_cast<int>(i)) = notes[i].measured;
}

void FeatureCornersC::StoreIn(ODM::DbFeatureC& feature) const
{
    feature.SetGeometry(Make().get());
    NoteBending(feature, GetBending());
    NotesOf(feature) = GetCorners();
    LinesAreasManagerC::Instance()->GetPointsAddedSubject()->Notify(0);
}

ODM::DbTechnicalPointRefC FeatureCornersC::PointAt(int place) const
{
    if (place < 0 || place >= GetCount())
        return {};
    const auto point = ODM::DbTechnicalPointExtentC(m_poJob).CreateRefForUniqueId(GetPoint(place));
    return IsStored(point) ? point : ODM::DbTechnicalPointRefC();
}

StringC FeatureCornersC::IdAt(int place) const { return DBCommonFunctionsC::GetPointId(PointAt(place)); }

int FeatureCornersC::PlaceOf(const StringC& id) const
{
    const PointsOfIdC ofId(id, m_poJob);
    for (int place = 0; place < GetCount(); ++place)
        if (std::ranges::count(ofId.GetAll(), GetPoint(place), &ODM::DbTechnicalPointRefC::GetUniqueId))
            return place;
    return -1;
}

void FeatureCornersC::recallSameCorner(const ODM::DbFeatureC& feature, const PointsT& points)
{
    std::set<unsigned long> again;
    unsigned long first = FeatureShapeC::SOMEONE;
    for (const auto& [id, point] : points)
        if (IsSameCorner(point, feature))
            again.insert(id);
        else if (first == FeatureShapeC::SOMEONE &&
                 point->GetCoordinateClass() == SDI::PositionC::CLASS_MEASURED)
            first = id;
    for (int place = 0; place < GetCount() && !again.empty(); ++place)
        if (points.contains(GetPoint(place))) {
            if (MeasuredAt(place).empty()) {
                MeasuredAt(place) = again;
                MeasuredAt(place).insert(first);
            }
            return;
        }
}

void FeatureCornersC::Recall(const ODM::DbFeatureC& feature, const PointsT& points,
                             const ODM::DbTechnicalPointRefC& measurement)
{
    recallSameCorner(feature, points);
    std::vector<int> places;
    for (int place = 0; place < GetCount(); ++place)
        if (MeasuredAt(place).empty() && points.contains(GetPoint(place)))
            places.push_back(place);
    std::vector<unsigned long> measured;
    for (const auto& [id, point] : points) {
        const auto isKnown = [own = id](const CornerT& corner) { return corner.measured.contains(own); };
        if (point->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
            feature.GetCreationTime() <= point->GetTimeStamp() &&
            point->GetTimeStamp() <= feature.GetModificationTime() &&
            std::ranges::none_of(GetCorners(), isKnown))
            measured.push_back(id);
    }
    // Some of these measurements may not belong to the line, such as that of a pole beside it with the same
    // id. When they are more than the corners, nobody knows which one came to which corner.
    for (size_t i = 0; i < places.size() && places.size() <= measured.size(); ++i)
        MeasuredAt(places[i]) = {places.size() == measured.size() ? measured[i] : SOMEONE};
    // A point measured again at the last corner does not change the line: the time of the line does not tell
    // of it. But when the measurement moves to the corner before, these later ones keep the last corner.
    const int last = GetCount() - 1;
    const unsigned long own = measurement.GetUniqueId();
    if (!places.empty() && places.back() == last && MeasuredAt(last) == std::set{own} &&
        IdAt(last - 1) == DBCommonFunctionsC::GetPointId(measurement))
        for (const auto& [id, point] : points)
            if (id > own && point->GetCoordinateClass() == SDI::PositionC::CLASS_MEASURED)
                MeasuredAt(last).insert(id);
}

std::vector<unsigned long> FeatureCornersC::FirstMeasured(const ODM::DbFeatureC& feature) const
{
    std::vector<unsigned long> first;
    unsigned long before = SOMEONE;
    for (int place = 0; place < GetCount(); ++place) {
        const auto& noted = GetCorners()[static_cast<size_t>(place)].measured;
        unsigned long own = noted.empty() ? SOMEONE : *noted.begin();
        if (own == SOMEONE) {
            // The corner itself may stand on a control point, which was there before the line, or on a mean,
            // which came later. A line that runs back to a point came there with a later measurement.
            const PointsOfIdC ofId(IdAt(place), m_poJob);
            for (const auto& point : ofId.GetAll()) {
                const auto kind = point->GetCoordinateClass();
                // A point typed in Data joins the open line, too.
                const bool mayJoin = kind == SDI::PositionC::CLASS_MEASURED ||
                                     kind == SDI::PositionC::CLASS_NAVIGATED ||
                                     point->GetPosition().GetCoordinateSourcePos() == SOURCE_TYPED;
                if (own <= before && mayJoin && !IsBesideLines(point) &&
                    feature.GetCreationTime() <= point->GetTimeStamp())
                    own = point.GetUniqueId();
            }
            if (own == SOMEONE && GetPoint(place) > before)
                own = GetPoint(place);
        }
        first.push_back(own);
        before = own == SOMEONE ? before : own;
    }
    return first;
}

void FeatureCornersC::Bend(LineworkFlagT linework)
{
    // A third point under the id of the first one is a slip.
    const auto [bend, first] = GetBending();
    FeatureShapeC::Bend(linework, bend == LWF_ThreePointCurve && IdAt(first) == IdAt(first + 2));
}

GMP::Point3DC VertexOf(const ODM::DbTechnicalPointRefC& point)
{
    GMP::Point3DC vertex;
    DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex);
    return vertex;
}

void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                    const ODM::DbDatabaseC* job)
{
    FeatureCornersC corners(*feature, job);
    if (corners.GetCount() == 0)
        return;
    auto& measured = corners.MeasuredAt(corners.GetCount() - 1);
    if (corners.GetCorners().back().vertex.GetID() == point.GetUniqueId())
        measured.clear();
    else if (measured.empty())
        measured = {FeatureShapeC::SOMEONE};
    measured.insert(point.GetUniqueId());
    NotesOf(*feature) = corners.GetCorners();
}

bool IsElsewhere(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& known)
{
    constexpr auto PLACE = SDI::PositionC::CQ_POSITION;
    const SDI::PositionC there = known->GetPosition(), here = point->GetPosition();
    return there.GetCoordinateClass() != SDI::PositionC::CLASS_NAVIGATED &&
           MAT::SamePosition(there, here, PLACE, 0, AverageHelperC::BESIDE, 0) == MAT::PLACE_DIFFERS &&
           MAT::IsWay(there, here, PLACE);
}

ODM::DbTechnicalPointRefC KnownBeside(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job)
{
    const PointsOfIdC ofId(DBCommonFunctionsC::GetPointId(point), job);
    ODM::DbTechnicalPointRefC known;
    // The mean may still be that from before the id was corrected.
    for (const auto& other : ofId.GetAll())
        if (other != point && other->GetCoordinateClass() != SDI::PositionC::CLASS_AVERAGED &&
            !(other->GetAveragingStatus() & ODM::DbTechnicalPointC::AS_Never) &&
            (known.IsNull() || other->GetCoordinateClass() < known->GetCoordinateClass()))
            known = other;
    return known;
}

bool IsMeasuredAgain(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                     const ODM::DbDatabaseC* job)
{
    FeatureCornersC corners(*feature, job);
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    if (BendingOf(*feature).bend != LWF_Continue || id.IsEmpty() || corners.GetCount() == 0)
        return false;
    const int place = corners.PlaceOf(id);
    const auto known = place < 0 ? KnownBeside(point, job) : corners.PointAt(place);
    // Where the job forms no means, as none does without corrections, the point moves to where it was
    // measured last: a line then comes back to it.
    const bool isElsewhere = job->GetJobObject()->GetAveragingMode() != ODM::DbJobC::AM_None && known.Ptr() &&
                             IsElsewhere(point, known);
    const bool isArea = feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
    // Whoever ends a line at one of its corners says that it runs back there.
    const bool endsThere = !isArea && place >= 0 && MarkOf(point) == LWF_EndLine;
    // A corner drawn at an estimated place has waited for this measurement.
    const bool hasWaited =
        place >= 0 && known.Ptr() && known->GetCoordinateClass() == SDI::PositionC::CLASS_ESTIMATED;
    if (endsThere || (!isElsewhere && !hasWaited && (place < 0 || !isArea)))
        return false;
    // Only a measurement elsewhere may turn out to be of another point.
    if (isElsewhere || !AverageHelperC::IsOnePlace(known->GetPosition(), point->GetPosition(), job))
        NoteSameCorner(point, *feature);
    else
        return true;
    if (place < 0) {
        // After a start, too, the line goes on from the corner before.
        NoteBesideLines(point);
        return true;
    }
    auto& measured = corners.MeasuredAt(place);
    if (measured.empty())
        measured = {FeatureShapeC::SOMEONE};
    measured.insert(point.GetUniqueId());
    NotesOf(*feature) = corners.GetCorners();
    return true;
}

void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job)
{
    // Most lines go straight on: there is nothing to bend.
    if (!BeginsBend(linework) && BendingOf(feature).bend == LWF_Continue)
        return;
    FeatureCornersC corners(feature, job);
    corners.Bend(linework);
    corners.StoreIn(feature);
}

}  // namespace FWK
