#pragma once

#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"

#include <optional>

namespace FWK {

/**
 * The corners of a line or area in their order, the curves and splines between them, and how it goes on. It
 * needs no job: a corner is a place with the unique id of its point.
 */
class FeatureShapeC {
public:
    explicit FeatureShapeC(DMFeatureTypeT type) : m_eType(type) {}

    /** As it is stored, with what is noted of how it goes on; null has no corners. */
    void Read(const GMP::SegmentCollectionC* shape, const BendingT& bending);
    GMP::RefCountPtrC<GMP::SegmentCollectionC> Make() const;

    int GetCount() const { return static_cast<int>(m_vVertices.size()); }
    /** Its unique id. */
    unsigned long GetPoint(int place) const { return m_vVertices[static_cast<size_t>(place)].GetID(); }
    const BendingT& GetBending() const { return m_oBending; }

    /** Nobody has noted how it goes on: the marks of its last point and of the one before tell. */
    void GuessBending(LineworkFlagT last, LineworkFlagT before);
    /** Lays what has begun through the corners that there are now, but no curve whose third one is a slip. */
    void Bend(LineworkFlagT linework, bool isSlip);

    // False when the point has no place in the shape, which stays as it is then.

    /** With the mark of the measurement that has brought the point there; without when that was done by hand.
     */
    bool Insert(int place, GMP::Point3DC point, std::optional<LineworkFlagT> mark);
    bool MoveTo(GMP::Point3DC point, int place);

    void TakeOut(int place);
    /** They have become one. */
    void JoinWithNext(int place);

private:
    /** A segment with points between its ends, by the places of those. */
    struct BendT {
        GMP::GeometryBaseC::TypeT type;
        int first;
        int last;
    };

    /** Those that still have two ends. The survey may go on with a spline of two points. */
    void keepBends(const std::vector<BendT>& bends);
    GMP::RefCountPtrC<GMP::SegmentC> makeSegment(int first, int last) const;

    DMFeatureTypeT m_eType;
    GMP::SpatialReferencePtrT m_spReference;
    std::vector<GMP::VertexC> m_vVertices;
    std::vector<BendT> m_vBends;
    BendingT m_oBending;
};

}  // namespace FWK
