#pragma once

#include "Fields.h"

#include <functional>
#include <map>
#include <optional>

namespace PRF {

/** Hands out the things of a job that blocks are written for. */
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

    /** Setups and measurements of one run alone, or with null of all. */
    JobReaderC(const PointsT& points, const FeaturesT& features, const ODM::DbApplicationRefC* run,
               bool targetsOnlyInSetup)
        : m_oPoints(points), m_oFeatures(features), m_poRun(run), m_bTargetsOnlyInSetup(targetsOnlyInSetup)
    {
    }

    /** False when no more is wanted. */
    using WriteT = std::function<bool(const ThingT&)>;
    /** What such a block is written for within the owner. For a point the free codes are those before it that
     * have not come yet, without one the rest. */
    void ForEach(BlockKindT kind, const ThingT& owner, const WriteT& write) const;

private:
    void points(const ThingT& owner, const WriteT& write) const;
    void setups(const ThingT& owner, const WriteT& write) const;
    /** Those that oriented the owner's setup. */
    void targets(const ThingT& owner, const WriteT& write) const;
    void findTargets(const ODM::DbDatabaseC& job) const;
    void measurements(const ThingT& owner, const WriteT& write) const;
    void freeCodes(const ThingT& owner, const WriteT& write) const;

    PointsT m_oPoints;
    FeaturesT m_oFeatures;
    const ODM::DbApplicationRefC* m_poRun;
    bool m_bTargetsOnlyInSetup;
    /** Measurements by the setup that they oriented: looked up once, since there may be many of both. */
    mutable std::optional<std::map<unsigned long, std::vector<unsigned long>>> m_oTargets;
    /** Those to come, by time; below zero when the latest comes first. */
    mutable std::optional<std::multimap<double, ODM::DbFreeCodeRefC>> m_oFreeCodes;
};

}  // namespace PRF
