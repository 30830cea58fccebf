#pragma once

#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"

#include <optional>
#include <set>

namespace FWK {

constexpr bool BeginsBend(LineworkFlagT mark)
{
    return mark == LWF_ThreePointCurve || mark == LWF_BeginSpline;
}

/**
 * The corners of a line or area in their order, the curves and splines between them, and how it goes on. It
 * needs no job: points and measurements are known by their unique ids.
 */
class FeatureShapeC {
public:
    /** Stands for measurements that came to a corner when nobody took notes. */
    static constexpr unsigned long SOMEONE = 0;
    struct CornerT {
        GMP::VertexC vertex;
        /** What came there, or was put in; none where nobody has taken notes at all. */
        std::set<unsigned long> measured;
    };

    explicit FeatureShapeC(DMFeatureTypeT type) : m_eType(type) {}

    /** As it is stored, with what is noted of how it goes on; null has no corners. */
    void Read(const GMP::SegmentCollectionC* shape, const BendingT& bending);
    GMP::RefCountPtrC<GMP::SegmentCollectionC> Make() const;

    const std::vector<CornerT>& GetCorners() const { return m_vCorners; }
    int GetCount() const { return static_cast<int>(m_vCorners.size()); }
    unsigned long GetPoint(int place) const { return m_vCorners[static_cast<size_t>(place)].vertex.GetID(); }
    std::set<unsigned long>& MeasuredAt(int place) { return m_vCorners[static_cast<size_t>(place)].measured; }
    const BendingT& GetBending() const { return m_oBending; }

    /** Nobody has noted how it goes on: the marks of its last point and of the one before tell. */
    void GuessBending(LineworkFlagT last, LineworkFlagT before);
    /** Lays what has begun through the corners that there are now, but no curve whose third one is a slip. A
     * spline ends, too, where the user closes the line by hand: LinesAreasManagerC notes that. */
    void Bend(LineworkFlagT linework, bool isSlip);

    /** With the mark of the measurement that brought the point there; none when that was done by hand. False
     * when it has no place in the shape, which stays as it is then. */
    bool Insert(int place, GMP::Point3DC point, std::optional<LineworkFlagT> mark);
    bool MoveTo(GMP::Point3DC point, int place);
    /** Answers where the next one stands then, or the last one. */
    int TakeOut(int place);
    /** They have become one, to which the measurements of both came. */
    void JoinWithNext(int place);
    /** The same when both stand on one point; else false. */
    bool JoinTwins(int place);

private:
    /** A segment with points between its ends, by the places of those. */
    struct BendT {
        GMP::GeometryBaseC::TypeT type;
        int first, last;

        /** Nothing is left of it. The survey may go on with a spline of two points. */
        bool IsPoint() const { return last <= first; }
    };

    /** Also where one point stands beside itself then. isJoined: the next corner takes its place. */
    void erase(int place, bool isJoined = false);
    GMP::RefCountPtrC<GMP::SegmentC> makeSegment(const BendT& bend) const;

    DMFeatureTypeT m_eType;
    GMP::SpatialReferencePtrT m_spReference;
    std::vector<CornerT> m_vCorners;
    std::vector<BendT> m_vBends;
    BendingT m_oBending;
};

}  // namespace FWK
