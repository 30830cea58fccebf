/*
 * Commits points and features in batches while the file operations are recorded, then opens the
 * job as a loss of power at random steps would have left it. A batch must be there whole or not at
 * all.
 */
#include "PowerCut.h"
#include "JobTest.h"
#include "Store/Store.h"

namespace ODM {

TEST_F(JobTest, LossOfPowerTakesNothingThatWasCommitted)
{
    constexpr int COMMITS = 6;
    constexpr int POINTS = 25;
    constexpr size_t CUTS = 100;
    const std::string path = hostPath("SITE");
    // With little memory SQLite writes into the file long before the commit.
    StoreC::Find(path)->sqlite().run("PRAGMA cache_size=12");
    PowerCutC power(path);
    for (int commit = 0; commit < COMMITS; ++commit) {
        {
            WriteC write;
            for (int i = 0; i < POINTS; ++i) {
                addPoint("P" + std::to_string(commit * POINTS + i), commit);
                DbFeatureC::CreateFeature(&job);
            }
        }
        power.Confirm();
    }
    // Cut rewrites the files on disk, so the job must not hold them open.
    job.Close();

    int cuts = 0;
    power.Cut(CUTS, [&](int confirmed) {
        ++cuts;
        job.Open("SITE", DbDatabaseC::AS_Write);
        const auto points = static_cast<int>(DbTechnicalPointExtentC(&job).Cardinality());
        // A cut may fall between a finished commit and its Confirm: after 2 confirmations, 50 or
        // 75 points are right.
        EXPECT_TRUE(points == confirmed * POINTS || points == (confirmed + 1) * POINTS)
            << points << " after " << confirmed;
        EXPECT_EQ(DbFeatureExtentC(&job).Cardinality(), points);
        EXPECT_EQ(StoreC::Find(path)->sqlite().number("SELECT count(*) FROM pragma_integrity_check WHERE "
                                                      "integrity_check<>'ok'"),
                  0);
        job.Close();
    });
    // Guards against a run that passes because hardly a cut was made.
    EXPECT_GT(cuts, CUTS / 2);
}

}  // namespace ODM
