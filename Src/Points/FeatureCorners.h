#pragma once

#include "FeatureShape.h"

#include <set>

namespace FWK {

/** Stands for the measurements that came to a corner before anybody took notes. */
constexpr unsigned long SOMEONE = 0;

/**
 * The corners of a line or area in its job: the points on which they stand, and who came to them. That is
 * known until the instrument is switched off; then times tell some of it.
 */
class FeatureCornersC {
public:
    /** Of a new one, without points. */
    FeatureCornersC(DMFeatureTypeT type, const ODM::DbDatabaseC* job) : m_oShape(type), m_poJob(job) {}
    FeatureCornersC(const ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job);

    void Read(const ODM::DbFeatureC& feature);
    /** Needs a transaction. */
    void StoreIn(ODM::DbFeatureC& feature) const;

    const FeatureShapeC& GetShape() const { return m_oShape; }
    int GetCount() const { return m_oShape.GetCount(); }
    /** Null when its point is gone or deleted. */
    ODM::DbTechnicalPointRefC PointAt(int place) const;
    StringC IdAt(int place) const;
    /** The measurements that came there, or what was put in; none when that is not known. */
    std::set<unsigned long>& MeasuredAt(int place) { return m_vMeasured[static_cast<size_t>(place)]; }
    /** For corners of which that is not known, on the point or with the id. measured: who may have come
     * there, in that order. */
    void Recall(unsigned long point, const StringC& id, std::vector<unsigned long> measured);

    void Bend(LineworkFlagT linework);
    /** The measurement has brought the point there; null when that was done by hand. False when it has no
     * place in the shape, which stays as it is then. */
    bool Insert(int place, const ODM::DbTechnicalPointRefC& point,
                const ODM::DbTechnicalPointRefC& measurement);
    bool MoveTo(const ODM::DbTechnicalPointRefC& point, int place);
    /** Answers where the next one stands then: those beside it may have become one. */
    int TakeOut(int place);
    /** Of two corners that have become one. */
    bool StandsTwice(int place) const;
    /** They have become one, to which the measurements of both came. */
    void JoinWithNext(int place);

private:
    FeatureShapeC m_oShape;
    const ODM::DbDatabaseC* m_poJob;
    std::vector<std::set<unsigned long>> m_vMeasured;
};

/** The measurement has just come to the last corner of a line or area, also where a mean stands for it. */
void RememberCorner(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& feature);

/** The last corner, to which a measurement has just come, bends the line or area as the user has chosen.
 * Needs a transaction. */
void Bend(ODM::DbFeatureC& feature, LineworkFlagT linework, const ODM::DbDatabaseC* job);

}  // namespace FWK
