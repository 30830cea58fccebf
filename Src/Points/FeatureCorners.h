#pragma once

#include "FeatureShape.h"

#include <map>

namespace FWK {

/** By unique id. */
using PointsT = std::map<unsigned long, ODM::DbTechnicalPointRefC>;

/** The corners of a line or area in its job: on which points they stand, and which measurements have come to
 * them. */
class FeatureCornersC : public FeatureShapeC {
public:
    /** For a new line or area, without points. */
    FeatureCornersC(DMFeatureTypeT type, const ODM::DbDatabaseC* job) : FeatureShapeC(type), m_poJob(job) {}
    FeatureCornersC(const ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job);

    void Read(const ODM::DbFeatureC& feature);
    /** Needs a transaction. */
    void StoreIn(ODM::DbFeatureC& feature) const;

    /** The point on which the corner stands; null when it is gone or deleted. */
    ODM::DbTechnicalPointRefC PointAt(int place) const;
    StringC IdAt(int place) const;
    /** The first corner that stands on a point with this id, or -1. */
    int PlaceOf(const StringC& id) const;
    /** Finds out from the times of the points which of them came to corners of which there are no notes, as
     * after the instrument was switched off. Looks only at corners that stand on one of the points given. The
     * measurement is that one of them which has got another id, or is to be deleted. */
    void Recall(const ODM::DbFeatureC& feature, const PointsT& points,
                const ODM::DbTechnicalPointRefC& measurement);
    /** For each corner the unique id of the measurement that first brought the line or area there, or of the
     * typed point. Where there are no notes, it is found out from the order of measuring; SOMEONE where that
     * does not tell. */
    std::vector<unsigned long> FirstMeasured(const ODM::DbFeatureC& feature) const;

    void Bend(LineworkFlagT linework);

private:
    /** The points have one id. Finds the corner that was measured again elsewhere, and got no second one. */
    void recallSameCorner(const ODM::DbFeatureC& feature, const PointsT& points);

    const ODM::DbDatabaseC* m_poJob;
};

/** The vertex for the place of the point; without coordinates when the point is null or has no place. */
GMP::Point3DC VertexOf(const ODM::DbTechnicalPointRefC& point);

/** Notes that this measurement has come to the last corner of the line or area, where the mean of its id may
 * stand. The note is lost when the instrument is switched off. */
void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                    const ODM::DbDatabaseC* job);

/** Whether the measurement lies clearly beside the point that is known under its id. */
bool IsElsewhere(const ODM::DbTechnicalPointRefC& measured, const ODM::DbTechnicalPointRefC& known);
/** The control point with the id of this measurement, or else the first other measurement of that id that the
 * user has not taken out of the mean; null when there is none. */
ODM::DbTechnicalPointRefC KnownBeside(const ODM::DbTechnicalPointRefC& measured, const ODM::DbDatabaseC* job);

/** Whether the point only comes again, and the line or area gets no corner for it. The outline of an area
 * runs through each point once: a corner that is measured again keeps its place, and the note tells of the
 * measurement. What was measured clearly elsewhere than its id says is no corner either, neither of an area
 * nor of a line, until its id is corrected. Otherwise lines may come back to a point, and so may an area in a
 * curve or spline. */
bool IsMeasuredAgain(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                     const ODM::DbDatabaseC* job);

/** A measurement has just come to the last corner: the line or area begins, goes on with or ends a curve or
 * spline there, as the linework value says. Needs a transaction. */
void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job);

}  // namespace FWK
