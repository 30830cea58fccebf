/*
 * Edits the corners of a line or area while keeping a current place and a list of the changes
 * made. Each change remembers the points up to its place, not a number, so that Follow can repeat
 * it on a feature that has changed meanwhile. Follow reads the corners anew and applies the
 * changes through InsertPoint and Delete, which record them again. StoreIn and MakeShape hand out
 * the result.
 */
#include "Points/FWK_FeatureVertices.h"

#include "FeatureCorners.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_PointsOfId.h"

namespace FWK {

FeatureVerticesC::FeatureVerticesC(DMFeatureTypeT type, const ODM::DbDatabaseC* job)
    : m_upCorners(new FeatureCornersC(type, job))
{
}

// Defined here because FeatureCornersC has to be complete where its owner destroys it.
FeatureVerticesC::~FeatureVerticesC() = default;

void FeatureVerticesC::Follow(const ODM::DbFeatureC& feature)
{
    // Has to be taken before Read replaces the corners.
    const auto current = idsTo(m_iPlace);
    const int place = m_iPlace;
    m_upCorners->Read(feature);
    // The list is emptied first, as the calls below fill it again. A change that no longer applies
    // drops out, such as an added point that is not stored any more.
    for (const ChangeT& change : std::exchange(m_vChanges, {})) {
        const bool isThere = standOnLast(change.ids);
        if (IsStored(change.added)) {
            // In place of the former point another one with the same id may stand there now, such as a
            // measurement whose mean was deleted.
            const int next = m_iPlace + 1;
            m_iPlace += !isThere && next < count() && m_upCorners->IdAt(next) == change.id;
            InsertPoint(change.added);
        } else if (isThere && change.added.IsNull()) {
            Delete();
        }
    }
    // When the former vertex is gone, its number is kept within the range: 5 of three vertices
    // becomes 2, and without vertices it is 0.
    if (!standOnLast(current))
        m_iPlace = std::clamp(place, 0, std::max(count() - 1, 0));
}

void FeatureVerticesC::StoreIn(ODM::DbFeatureC& feature) const { m_upCorners->StoreIn(feature); }

GMP::RefCountPtrC<GMP::SegmentCollectionC> FeatureVerticesC::MakeShape() const { return m_upCorners->Make(); }

int FeatureVerticesC::count() const { return m_upCorners->GetCount(); }

std::vector<unsigned long> FeatureVerticesC::idsTo(int last) const
{
    std::vector<unsigned long> ids;
    for (int place = 0; place <= last && place < count(); ++place)
        ids.push_back(m_upCorners->GetPoint(place));
    return ids;
}

/** When a line passes the same point several times, the vertex nearest to the former place counts. */
bool FeatureVerticesC::standOnLast(const std::vector<unsigned long>& ids)
{
    // Goes back through the points until one is found. With points 4, 7, 9 and corners 4, 7, 8 it
    // stands on 7. When none is found it stays at -1, and InsertPoint then puts the point first.
    m_iPlace = -1;
    int former = static_cast<int>(ids.size()) - 1;
    for (; former >= 0 && m_iPlace < 0; --former)
        for (int place = 0; place < count(); ++place)
            if (m_upCorners->GetPoint(place) == ids[static_cast<size_t>(former)] &&
                (m_iPlace < 0 || std::abs(place - former) < std::abs(m_iPlace - former)))
                m_iPlace = place;
    // The loop counts down once more after a find, so only the last point gives size - 2. In the
    // example former ends at 0, and 0 + 2 is not 3.
    return m_iPlace >= 0 && former + 2 == static_cast<int>(ids.size());
}

bool FeatureVerticesC::InsertPoint(const ODM::DbTechnicalPointRefC& point, bool inFront)
{
    // From place 2, a point goes to 3, or to 2 when it is put in front; the points remembered end
    // just before it.
    const int former = m_iPlace - inFront;
    const ChangeT change{idsTo(former), point, m_upCorners->IdAt(former)};
    const int place = IsEmpty() ? 0 : former + 1;
    if (!m_upCorners->Insert(place, VertexOf(point), {}))
        return false;
    m_vChanges.push_back(change);
    m_iPlace = place;
    return true;
}

bool FeatureVerticesC::Delete()
{
    if (IsEmpty())
        return false;
    // The points include the one deleted, and the empty reference marks the change as a deletion.
    m_vChanges.push_back({idsTo(m_iPlace), {}, {}});
    m_iPlace = m_upCorners->TakeOut(m_iPlace);
    return true;
}

ODM::DbTechnicalPointRefC FeatureVerticesC::GetCurrentPointRef() const
{
    return m_upCorners->PointAt(m_iPlace);
}

bool FeatureVerticesC::Contains(const StringC& pointId) const
{
    for (int place = 0; place < count(); ++place)
        if (m_upCorners->IdAt(place) == pointId)
            return true;
    return false;
}

bool FeatureVerticesC::Reset(bool toLast)
{
    m_iPlace = 0;
    return goTo(toLast ? 0 : count() - 1);
}

bool FeatureVerticesC::SearchUnique(const StringC& text, bool)
{
    int place = -1;
    // Reads the place that GetUniqueStr writes. A text without a number, or a place out of range,
    // leaves the current one.
    return text.Scan(L"%d", place) == 1 && goTo(place);
}

const StringC& FeatureVerticesC::GetElementStr() { return m_sElement = m_upCorners->IdAt(m_iPlace); }

const StringC& FeatureVerticesC::GetUniqueStr()
{
    return m_sUnique = IsEmpty() ? StringC() : StringC().Format(L"%d", m_iPlace);
}

bool FeatureVerticesC::goTo(int place)
{
    const bool isThere = place >= 0 && place < count();
    m_iPlace = isThere ? place : m_iPlace;
    return isThere;
}

}  // namespace FWK
