#pragma once

#include "Points/FWK_FeatureListIterator.h"
// Programs made before it had a header of its own look for RunThroughShown here.
#include "Points/FeaturesOnPoints.h"

#include "GMP_Geometry.h"

namespace FWK {

class FeatureCornersC;

/**
 * The points through which a line or area runs, the last one first, to be listed and changed. Where one comes
 * or goes the shape is straight; bent parts elsewhere stay.
 */
class FeatureVerticesC : public GUI::ListIteratorC {
public:
    /** Of a new one, without points. */
    FeatureVerticesC(DMFeatureTypeT type, const ODM::DbDatabaseC* job);
    ~FeatureVerticesC() override;

    /** Points were added or removed here. */
    bool IsChanged() const { return !m_vChanges.empty(); }
    /** Takes the points of the line or area as it is stored now; what was added and removed here is so there,
     * too. */
    void Follow(const ODM::DbFeatureC& feature);
    /** Needs a transaction. */
    void StoreIn(ODM::DbFeatureC& feature) const;
    GMP::RefCountPtrC<GMP::SegmentCollectionC> MakeShape() const;

    /** After the current one; false when it has no place in the shape. */
    bool InsertPoint(const ODM::DbTechnicalPointRefC& point);
    bool Contains(const StringC& pointId) const;
    /** Null when its point is gone or deleted. */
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
    /** One point more behind the last of the vertices, given by the unique ids of their points, or without it
     * that vertex less. */
    struct ChangeT {
        std::vector<unsigned long> ids;
        ODM::DbTechnicalPointRefC added;
        /** Of the last one's point, whose unique id ends with a mean. */
        StringC id;
    };

    int count() const;
    /** False when there is no such vertex; the position then stays. */
    bool goTo(int place);
    /** From the first vertex on. */
    std::vector<unsigned long> idsToCurrent() const;
    /** On the last one that is still there, else before all; false when that is not the last of them. */
    bool standOnLast(const std::vector<unsigned long>& ids);

    std::unique_ptr<FeatureCornersC> m_upCorners;
    int m_iPlace = 0;
    std::vector<ChangeT> m_vChanges;
    StringC m_sElement;
    StringC m_sUnique;
};

}  // namespace FWK
