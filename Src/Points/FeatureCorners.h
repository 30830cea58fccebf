#pragma once

#include "FeatureShape.h"

#include <map>

namespace FWK {

/** By unique id. */
using PointsT = std::map<unsigned long, ODM::DbTechnicalPointRefC>;

/** The corners of a line or area in its job: on which points they stand, and who came to them. */
class FeatureCornersC : public FeatureShapeC {
public:
    /** Of a new one, without points. */
    FeatureCornersC(DMFeatureTypeT type, const ODM::DbDatabaseC* job) : FeatureShapeC(type), m_poJob(job) {}
    FeatureCornersC(const ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job);

    void Read(const ODM::DbFeatureC& feature);
    /** Needs a transaction. */
    void StoreIn(ODM::DbFeatureC& feature) const;

    /** Null when its point is gone or deleted. */
    ODM::DbTechnicalPointRefC PointAt(int place) const;
    StringC IdAt(int place) const;
    /** Only times tell what came before the instrument was switched on. For corners on one of the points,
     * among which the measurement is. */
    void Recall(const ODM::DbFeatureC& feature, const PointsT& points,
                const ODM::DbTechnicalPointRefC& measurement);

    void Bend(LineworkFlagT linework);

private:
    const ODM::DbDatabaseC* m_poJob;
};

/** Without coordinates when it has no place. */
GMP::Point3DC VertexOf(const ODM::DbTechnicalPointRefC& point);

/** The measurement has just come to the last corner of a line or area, also where a mean stands for it. Known
 * until the instrument is switched off. */
void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature,
                    const ODM::DbDatabaseC* job);

/** The last corner, to which a measurement has just come, bends the line or area as the user has chosen.
 * Needs a transaction. */
void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job);

}  // namespace FWK
