#pragma once

#include "Jobs/FWK_LineworkMarks.h"
#include "Points/FWK_FeatureListIterator.h"

#include "GMP_Geometry.h"

#include <map>
#include <set>

namespace FWK {

/** Points by unique id, each with the one that now stands in its place: itself when it has moved, null when
 * there is none. */
using SuccessorsT = std::map<unsigned long, ODM::DbTechnicalPointRefC>;

/** From now on the other one, or none, stands in the place of the point, and of those in whose place that
 * stood. */
void Succeed(SuccessorsT& points, unsigned long point, const ODM::DbTechnicalPointRefC& successor);

/** Of the points that share an id lists show one: in the end all others have given their place to it. */
void SucceedByShown(SuccessorsT& points, const StringC& pointId, const ODM::DbDatabaseC* job);

/**
 * Whoever moves, replaces or deletes points tells it here, once for all of them: what refers to them follows.
 * That are lines, areas, setups and the centre of the job's filter. Needs a transaction.
 */
void MoveFeatures(const SuccessorsT& points, ODM::DbDatabaseC* job);

/** The same for the points of one id, among which a new one is. */
void RunThroughShown(const StringC& pointId, ODM::DbDatabaseC* job);

/** A measurement has left the others of its former id: the corners that it had brought to lines and areas go
 * with it. Needs a transaction. */
void TakeCornersAlong(const ODM::DbTechnicalPointRefC& point, const StringC& formerId, ODM::DbDatabaseC* job);

/** Before a measurement is deleted: when it is of another place than those that had its id before, the
 * corners to which it alone had come go with it, and do not run to that point. Needs a transaction. */
void DeleteCornersOf(const ODM::DbTechnicalPointRefC& slip, ODM::DbDatabaseC* job);

/** The measurement has just come to the last corner of a line or area, also where a mean stands for it. Known
 * until the instrument is switched off. */
void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature);

/** The last corner, to which a measurement has just come, bends the line or area as the user has chosen.
 * Needs a transaction. */
void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job);

/** The job's filter by a line or area follows its id, and ends with it: then the new one is empty. Needs a
 * transaction. */
void FollowFeatureId(const ODM::DbDatabaseC* job, const StringC& former, const StringC& id);

/**
 * The points through which a line or area runs, the last one first, to be listed and changed. Where one comes
 * or goes the shape is straight; bent parts elsewhere stay.
 */
class FeatureVerticesC : public GUI::ListIteratorC {
public:
    /** Of a new one, without points. */
    FeatureVerticesC(DMFeatureTypeT type, const ODM::DbDatabaseC* job) : m_eType(type), m_poJob(job) {}

    /** Points were added or removed here. */
    bool IsChanged() const { return !m_vChanges.empty(); }
    /** Takes the points of the line or area as it is stored now; what was added and removed here is so there,
     * too. */
    void Follow(const ODM::DbFeatureC& feature);
    /** Needs a transaction. */
    void StoreIn(ODM::DbFeatureC& feature) const;
    GMP::RefCountPtrC<GMP::SegmentCollectionC> MakeShape() const;

    /** After the current one; false when it has no place in the shape. */
    bool InsertPoint(const ODM::DbTechnicalPointRefC& point) { return insert(point, {}); }
    /** Lays what has begun through the corners that there are now. */
    void Bend(LineworkFlagT linework);
    bool Contains(const StringC& pointId) const;
    /**
     * Runs through those that stand in the place of its points, and past points without a successor. A point
     * whose successor has no place in the shape stays as long as it is there.
     */
    void FollowPoints(const SuccessorsT& points);
    /** The measurement had the id until now: a corner to which it alone had come goes with it, and where it
     * came with others it gets one of its own. meanwhile: those that had the id and were stored while the
     * line or area was open, in that order. False when nothing changes. */
    bool Separate(const ODM::DbTechnicalPointRefC& left, const StringC& id,
                  const std::vector<unsigned long>& meanwhile);
    /** Those to which it alone had come, or the last one of several; meanwhile as above. False when nothing
     * changes. */
    bool DeleteCornersOf(const ODM::DbTechnicalPointRefC& measurement,
                         const std::vector<unsigned long>& meanwhile);
    /** Null when its point is gone or deleted. */
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const { return pointAt(m_iPlace); }

    bool Advance() override;
    bool StepBack() override;
    bool Reset(bool toLast = false) override;
    bool IsAtBegin() override { return m_iPlace + 1 >= count(); }
    bool IsAtEnd() override { return m_iPlace <= 0; }
    bool IsEmpty() override { return m_vVertices.empty(); }
    bool SearchUnique(const StringC& text, bool nearest = false) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    unsigned short GetItemCount() override { return static_cast<unsigned short>(count()); }
    bool IsDeletable() override { return true; }
    bool Delete() override;

private:
    /** A segment with points between its ends, by the places of those. */
    struct BendT {
        GMP::GeometryBaseC::TypeT type;
        int first;
        int last;
    };

    /** One point more behind the last of the vertices, given by the unique ids of their points, or without it
     * that vertex less. */
    struct ChangeT {
        std::vector<unsigned long> ids;
        ODM::DbTechnicalPointRefC added;
        /** Of the last one's point, whose unique id ends with a mean. */
        StringC id;
    };

    void read(const ODM::DbFeatureC& feature);
    /** Of a line or area for which nobody has noted how it goes on. */
    BendingT bendingByMarks() const;
    /** From the first vertex on. */
    std::vector<unsigned long> idsToCurrent() const;
    /** On the last one that is still there, else before all; false when that is not the last of them. */
    bool standOnLast(const std::vector<unsigned long>& ids);
    /** Who came to the corners of the point, and of those with the id. */
    void recall(const ODM::DbTechnicalPointRefC& point, const StringC& id,
                std::vector<unsigned long> measured);
    int count() const { return static_cast<int>(m_vVertices.size()); }
    ODM::DbTechnicalPointRefC pointAt(int place) const;
    StringC idAt(int place) const;
    /** False when the point has no place in the shape, which stays as it is then. */
    bool moveTo(const ODM::DbTechnicalPointRefC& point, int place);
    /** Of two points that have become one. */
    bool standsTwice(int place) const;
    /** They have become one, to which the measurements of both came. */
    void joinWithNext(int place);
    /** The measurement has brought the point there; null when that was done by hand. */
    bool insert(const ODM::DbTechnicalPointRefC& point, const ODM::DbTechnicalPointRefC& measurement);
    void takeOut(int place);
    /** Those that still have two ends. The survey may go on with a spline of two points. */
    void keepBends(const std::vector<BendT>& bends);
    GMP::RefCountPtrC<GMP::SegmentC> makeSegment(int first, int last) const;

    DMFeatureTypeT m_eType;
    const ODM::DbDatabaseC* m_poJob;
    GMP::SpatialReferencePtrT m_spReference;
    /** In the order of the shape. */
    std::vector<GMP::VertexC> m_vVertices;
    /** Of each vertex, the measurements that came to it, or what was put in; none when that is not known. */
    std::vector<std::set<unsigned long>> m_vMeasured;
    std::vector<BendT> m_vBends;
    BendingT m_oBending;
    int m_iPlace = 0;
    std::vector<ChangeT> m_vChanges;
    StringC m_sElement;
    StringC m_sUnique;
};

}  // namespace FWK
