#pragma once

#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"

#include <optional>
#include <set>

namespace FWK {

/** Whether a curve or spline begins at a point with this mark. */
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
    /** Stands for measurements of which there are no notes, such as those from before the instrument was
     * switched on. */
    static constexpr unsigned long SOMEONE = 0;
    struct CornerT {
        GMP::VertexC vertex;
        /** The measurements that brought the line to this corner, or the point that the user has put in, by
         * unique id. Empty where there are no notes at all. */
        std::set<unsigned long> measured;
    };

    explicit FeatureShapeC(DMFeatureTypeT type) : m_eType(type) {}

    /** Takes a shape as it is stored, and what is noted of how it goes on. Null has no corners. */
    void Read(const GMP::SegmentCollectionC* shape, const BendingT& bending);
    GMP::RefCountPtrC<GMP::SegmentCollectionC> Make() const;

    const std::vector<CornerT>& GetCorners() const { return m_vCorners; }
    int GetCount() const { return static_cast<int>(m_vCorners.size()); }
    unsigned long GetPoint(int place) const { return m_vCorners[static_cast<size_t>(place)].vertex.GetID(); }
    std::set<unsigned long>& MeasuredAt(int place) { return m_vCorners[static_cast<size_t>(place)].measured; }
    const BendingT& GetBending() const { return m_oBending; }
    /** Whether a curve or spline runs through the corner, begins or ends there. */
    bool IsBent(int place) const;

    /** For a line of which nobody has noted how it goes on: the marks of its last point and of the one before
     * tell. */
    void GuessBending(LineworkFlagT last, LineworkFlagT before);
    /** A measurement has come to the last corner: a curve or spline that has begun is laid through it, and
     * one begins or ends there as the linework value says. isSlip: the third point of a curve is a mistake,
     * and the line stays straight until the user has corrected it. Where the user closes the line by hand,
     * LinesAreasManagerC ends its spline. */
    void Bend(LineworkFlagT linework, bool isSlip);

    /** Puts a point in as the corner with this place. The mark is that of the measurement which brought the
     * line there; none when the user puts the point in by hand. False when the point has no place in the
     * shape, which then stays as it is. */
    bool Insert(int place, GMP::Point3DC point, std::optional<LineworkFlagT> mark);
    bool MoveTo(GMP::Point3DC point, int place);
    /** Answers the place where the next corner stands then, or the last corner when there is no next one. */
    int TakeOut(int place);
    /** The corner and the next one become one corner, with the measurements of both. */
    void JoinWithNext(int place);
    /** Joins the corner with the next one when both stand on the same point; else false. */
    bool JoinTwins(int place);

private:
    /** A curve or spline, with the places of its first and last corner. */
    struct BendT {
        GMP::GeometryBaseC::TypeT type;
        int first, last;

        /** True when nothing is left of the curve or spline. One of two points still counts: the survey may
         * go on with it. */
        bool IsPoint() const { return last <= first; }
    };

    /** Takes a corner out, even if that leaves the same point twice in a row. isJoined: the next corner takes
     * its place. */
    void erase(int place, bool isJoined = false);
    GMP::RefCountPtrC<GMP::SegmentC> makeSegment(const BendT& bend) const;

    DMFeatureTypeT m_eType;
    GMP::SpatialReferencePtrT m_spReference;
    std::vector<CornerT> m_vCorners;
    std::vector<BendT> m_vBends;
    BendingT m_oBending;
};

}  // namespace FWK
