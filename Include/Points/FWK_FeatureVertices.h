#pragma once

#include "Points/FWK_FeatureListIterator.h"
// Add-ons written for older versions include this header for RunThroughShown.
#include "Points/FeaturesOnPoints.h"

#include "GMP_Geometry.h"

namespace FWK {

class FeatureCornersC;

/**
 * The points through which a line or area runs, the last one first, for a list in which the user adds and
 * removes some. Straight lines lead to a point that he adds. Where he removes one, a curve becomes straight,
 * and a spline goes on without it.
 */
class FeatureVerticesC : public GUI::ListIteratorC {
public:
    /** For a new line or area, without points. */
    FeatureVerticesC(DMFeatureTypeT type, const ODM::DbDatabaseC* job);
    ~FeatureVerticesC() override;

    /** The user has added or removed points in this list. */
    bool IsChanged() const { return !m_vChanges.empty(); }
    /** Reads the line or area as it is stored now, and repeats on it what the user has added and removed
     * here. */
    void Follow(const ODM::DbFeatureC& feature);
    /** Needs a transaction. */
    void StoreIn(ODM::DbFeatureC& feature) const;
    GMP::RefCountPtrC<GMP::SegmentCollectionC> MakeShape() const;

    /** Puts the point behind the current one, or in front of it; false when the point has no place in the
     * shape. */
    bool InsertPoint(const ODM::DbTechnicalPointRefC& point, bool inFront = false);
    bool Contains(const StringC& pointId) const;
    /** The current point; null when it is gone or deleted. */
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const;

    bool Advance() override { return goTo(m_iPlace - 1); }
    bool StepBack() override { return goTo(m_iPlace + 1); }
    bool Reset(bool toLast = false) override;
    bool IsAtBegin() override { return m_iPlace + 1 >= count(); }
    bool IsAtEnd() override { return m_iPlace <= 0; }
    bool IsEmpty() override { return count() == 0; }
    bool SearchUnique(const StringC& text, bool nearest = false) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    unsigned short GetItemCount() override { return static_cast<unsigned short>(count()); }
    bool IsDeletable() override { return true; }
    bool Delete() override;

private:
    /** What the user has added or removed. `ids` are the points from the first vertex to the current one.
     * `added` was put in behind the last of them; when it is null, the last of them was removed. */
    struct ChangeT {
        std::vector<unsigned long> ids;
        ODM::DbTechnicalPointRefC added;
        /** The point id of the last of `ids`. Its unique id changes when a mean takes the place of a
         * measurement, or the other way round. */
        StringC id;
    };

    int count() const;
    /** False when there is no such vertex; the current one stays then. */
    bool goTo(int place);
    /** The points from the first vertex to this one, by unique id. */
    std::vector<unsigned long> idsTo(int last) const;
    /** Goes to the last of these points that is still there, or before all vertices when none is. True when
     * it is the very last of them. */
    bool standOnLast(const std::vector<unsigned long>& ids);

    std::unique_ptr<FeatureCornersC> m_upCorners;
    int m_iPlace = 0;
    std::vector<ChangeT> m_vChanges;
    StringC m_sElement;
    StringC m_sUnique;
};

}  // namespace FWK
