#include "JobTest.h"

namespace ODM {

using TransactionTest = JobTest;

enum HowT { COMMITTED, DESTROYED, ABORTED };

struct EndCaseC {
    const char* name;
    bool isWriter;
    HowT end;
    IdsT expected;
};

TEST_F(TransactionTest, TheEndDecidesWhatStays)
{
    const EndCaseC cases[] = {{"writer committed", true, COMMITTED, {"A", "B"}},
                              {"writer destroyed", true, DESTROYED, {"A"}},
                              {"writer aborted", true, ABORTED, {}},
                              {"reader committed", false, COMMITTED, {"A", "B"}},
                              {"reader destroyed", false, DESTROYED, {"A"}},
                              {"reader aborted", false, ABORTED, {"A"}}};
    for (const EndCaseC& one : cases) {
        SCOPED_TRACE(one.name);
        {
            DbTransactionC transaction;
            transaction.Begin(one.isWriter, !one.isWriter);
            addPoint("A");
            transaction.Checkpoint();
            addPoint("B");
            if (one.end == COMMITTED)
                transaction.Commit();
            if (one.end == ABORTED)
                transaction.Abort();
        }
        EXPECT_EQ(ids(), one.expected);

        // What stays is in the file, not only in memory.
        job.Close();
        job.Open("SITE", DbDatabaseC::AS_Write);
        EXPECT_EQ(ids(), one.expected);

        WriteC write;
        for (const DbTechnicalPointRefC& point : all<DbTechnicalPointC>())
            point->DeleteObject();
    }
}

}  // namespace ODM
