#pragma once

#include "Fields.h"

#include <functional>
#include <map>
#include <optional>

namespace PRF {

/** Finds the objects of a job for which the blocks are written. */
class JobReaderC {
public:
    struct PointsT {
        const ODM::DbTechnicalPointFilterListC* filters;
        const ODM::DbTechnicalPointSortCriterionC* order;
    };
    struct FeaturesT {
        const ODM::DbFeatureFilterListC* lines;
        const ODM::DbFeatureFilterListC* areas;
    };

    /** With a run of an application only its setups and measurements are written,
     * with null those of all runs. */
    JobReaderC(const PointsT& points, const FeaturesT& features, const ODM::DbApplicationRefC* run,
               bool targetsOnlyInSetup)
        : m_oPoints(points), m_oFeatures(features), m_poRun(run), m_bTargetsOnlyInSetup(targetsOnlyInSetup)
    {
    }

    /** Gets one object after the other; answers false when it wants no more. */
    using WriteT = std::function<bool(const ThingT&)>;
    /**
     * Hands out each object for which a block of this kind is written; blocks that belong to another get
     * those of the owner. Each free code is handed out once, by time: with a point as owner those before the
     * point, without one all that are left.
     */
    void ForEach(BlockKindT kind, const ThingT& owner, const WriteT& write) const;

private:
    void points(const ThingT& owner, const WriteT& write) const;
    void setups(const ThingT& owner, const WriteT& write) const;
    /** The measurements that oriented the owner's setup. */
    void targets(const ThingT& owner, const WriteT& write) const;
    void findTargets(const ODM::DbDatabaseC& job) const;
    void measurements(const ThingT& owner, const WriteT& write) const;
    void freeCodes(const ThingT& owner, const WriteT& write) const;

    PointsT m_oPoints;
    FeaturesT m_oFeatures;
    const ODM::DbApplicationRefC* m_poRun;
    bool m_bTargetsOnlyInSetup;
    /** Unique ids of measurements by the setup that they oriented. Found once for all setups, since
     * a job may have many of both. */
    mutable std::optional<std::map<unsigned long, std::vector<unsigned long>>> m_oTargets;
    /** Free codes that are not handed out yet, by time; by negative time when the latest comes first. */
    mutable std::optional<std::multimap<double, ODM::DbFreeCodeRefC>> m_oFreeCodes;
};

}  // namespace PRF
