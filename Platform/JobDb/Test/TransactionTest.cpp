/*
 * Checks what a transaction keeps and what it takes back: at its end, at checkpoints, when one
 * runs inside another, and across two open databases. The tests make changes through
 * DbTransactionC or a WriteC block and then look at a new selection or at an object they still
 * hold. ListenerC writes events down as short lines, so their number, order and contents can be
 * compared as text.
 */
#include "JobTest.h"

namespace ODM {

using TransactionTest = JobTest;

// DESTROYED means that neither Commit nor Abort is called, so the destructor has to end the
// transaction.
enum HowT { COMMITTED, DESTROYED, ABORTED };

struct EndCaseC {
    const char* name;
    bool isWriter;
    HowT end;
    IdsT expected;
};

TEST_F(TransactionTest, TheEndDecidesWhatStays)
{
    // A is followed by a checkpoint and B is not. Destruction falls back to the checkpoint. Abort
    // does the same for a reader, but takes a writer back to its beginning, so even A is lost.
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
        // Empties the job, as the next case expects to start without points.
        for (const DbTechnicalPointRefC& point : all<DbTechnicalPointC>())
            point->DeleteObject();
    }
}

TEST_F(TransactionTest, AnAbortedInnerOneLeavesTheWorkAroundIt)
{
    DbTransactionC outer;
    outer.Begin(true, false);
    DbTechnicalPointC* point = addPoint("A", 1);
    point->SetTimeStamp(2);
    {
        DbTransactionC inner;
        inner.Begin(true, false);
        EXPECT_EQ(DbTransactionC::Current(), &inner);
        point->SetTimeStamp(3);
        point->GetAbstractPoint()->SetPointId("X");
        addPoint("B");
        // A checkpoint does not save the inner work from the inner Abort. The point then returns
        // to time 2, which the outer transaction had set but not committed, and not to 1.
        inner.Checkpoint();
        EXPECT_EQ(ids(), (IdsT{"B", "X"}));
        inner.Abort();
    }
    EXPECT_EQ(DbTransactionC::Current(), &outer);
    EXPECT_EQ(point->GetTimeStamp(), 2);
    EXPECT_EQ(point->GetAbstractPoint()->GetPointId(), "A");
    outer.Commit();
    EXPECT_EQ(DbTransactionC::Current(), nullptr);
    EXPECT_EQ(ids(), IdsT{"A"});
}

TEST_F(TransactionTest, WhatAnInnerOneKeepsSharesTheFateOfTheOuterOne)
{
    for (const bool isAborted : {true, false}) {
        DbTransactionC outer;
        outer.Begin(true, false);
        {
            DbTransactionC inner;
            inner.Begin(true, false);
            addPoint("A");
            inner.Commit();
        }
        addPoint("B");
        if (isAborted)
            outer.Abort();
        // In the second round the outer transaction is still open here, so A and B both count. Its
        // destructor then drops B but keeps A: the inner Commit served as a checkpoint.
        EXPECT_EQ(ids().size(), isAborted ? 0 : 2);
    }
    EXPECT_EQ(ids(), IdsT{"A"});
}

TEST_F(TransactionTest, AbortReachesEveryFile)
{
    create("OTHER");
    DbDatabaseC other;
    other.UseConnection(&connection);
    other.Open("OTHER", DbDatabaseC::AS_Write);
    {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        addPoint("A");
        DbFreeCodeC::CreateFreeCode(&other);
        other.GetJobObject()->SetName("changed");
        // The checkpoint comes after changes in both databases, and Abort still takes all of them
        // back.
        transaction.Checkpoint();
        EXPECT_EQ(DbFreeCodeExtentC(&other).Cardinality(), 1);
        transaction.Abort();
    }
    EXPECT_EQ(ids(), IdsT());
    EXPECT_TRUE(DbFreeCodeExtentC(&other).IsEmpty());
    EXPECT_EQ(other.GetJobObject()->GetName(), "OTHER");
}

TEST_F(TransactionTest, DeletedObjectsComeBack)
{
    DbTechnicalPointRefC point;
    {
        WriteC write;
        point = addPoint("A");
    }
    DbTransactionC transaction;
    transaction.Begin(true, false);
    point->SetTimeStamp(5);
    point.DeleteObject();
    EXPECT_FALSE(point.IsInDB());
    // The reference keeps its object after the deletion. Abort puts that object back and also
    // undoes the time set before it was deleted.
    EXPECT_FALSE(point.IsNull());
    EXPECT_EQ(ids(), IdsT());
    transaction.Abort();
    EXPECT_TRUE(point.IsInDB());
    EXPECT_EQ(point->GetTimeStamp(), 0);
    EXPECT_EQ(ids(), IdsT{"A"});
}

TEST_F(TransactionTest, ChangesNeedATransaction)
{
    EXPECT_EQ(errorOf([&] { DbFreeCodeC::CreateFreeCode(&job); }), DbErrorC::EK_NoObject);
    EXPECT_EQ(errorOf([&] { job.GetJobObject()->SetName("x"); }), DbErrorC::EK_NoObject);
    EXPECT_EQ(job.GetJobObject()->GetName(), "SITE");

    DbTransactionC ended;
    // This transaction was never begun, so the three calls do nothing and do not throw.
    ended.Commit();
    ended.Abort();
    ended.Checkpoint();
    EXPECT_FALSE(ended.Is_active());
}

TEST_F(TransactionTest, AFileClosedWithinOneStaysUntilItsEnd)
{
    DbTransactionC transaction;
    transaction.Begin(true, false);
    const DbTechnicalPointRefC point = addPoint("A");
    job.Close();
    EXPECT_EQ(job.GetAccessStatus(), DbDatabaseC::AS_Closed);
    // For objects, Close takes effect only when the transaction ends, so the point stays in the
    // database until Commit.
    EXPECT_TRUE(point.IsInDB());
    transaction.Commit();
    EXPECT_FALSE(point.IsInDB());
    job.Open("SITE", DbDatabaseC::AS_Write);
    EXPECT_EQ(ids(), IdsT{"A"});
}

/** Notes what it hears, and reads the job meanwhile. */
class ListenerC : public DatabaseObserverI {
public:
    explicit ListenerC(const DbDatabaseC& job) : m_oJob(job) {}

    // A line holds the event kind, the times of those states that are points, and the number of
    // points. "2 1 3 of 1" is a change from time 1 to 3 with one point in the job. A null state
    // fails the cast and is skipped.
    void OnDatabaseEvent(const DbDatabaseEventC& event) override
    {
        EXPECT_EQ(DbTransactionC::Current(), nullptr);
        std::string line = std::to_string(event.GetEventKind());
        for (const DbObjectC* state : {event.GetOriginalObject(), event.GetObjectA()})
            if (const auto* point = dynamic_cast<const DbTechnicalPointC*>(state))
                line += " " + std::to_string(std::lround(point->GetTimeStamp()));
        if (m_oJob.GetAccessStatus())
            line += " of " + std::to_string(DbTechnicalPointExtentC(&m_oJob).Cardinality());
        heard.push_back(line);
    }

    std::vector<std::string> heard;

private:
    const DbDatabaseC& m_oJob;
};

TEST_F(TransactionTest, ObserversHearOfEachChangedObjectOnceAndAfterTheEnd)
{
    DbTechnicalPointRefC point;
    {
        WriteC write;
        point = addPoint("A", 1);
    }
    auto second = std::make_unique<DbDatabaseC>();
    second->UseConnection(&connection);
    second->Open("SITE", DbDatabaseC::AS_Write);
    ListenerC listener(job);
    EXPECT_TRUE(second->RegisterObserver(&listener));
    EXPECT_FALSE(second->RegisterObserver(&listener));
    {
        WriteC write;
        point->SetTimeStamp(2);
        DbTransactionC inner;
        inner.Begin(true, false);
        point->SetTimeStamp(3);
        addPoint("B", 7)->DeleteObject();
        inner.Commit();
        EXPECT_TRUE(listener.heard.empty());
    }
    // Time 2 was only passed through within the transaction and is not reported, nor is B, which
    // came and went in it.
    EXPECT_EQ(listener.heard, (IdsT{"2 1 3 of 1"}));

    listener.heard.clear();
    {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        point->SetTimeStamp(4);
        transaction.Checkpoint();
        transaction.Abort();
    }
    EXPECT_TRUE(listener.heard.empty());
    {
        WriteC write;
        addPoint("C", 9);
        point.DeleteObject();
    }
    // Both lines count one point, since the events come after both changes: C is in and A is out.
    EXPECT_EQ(listener.heard, (IdsT{"1 9 of 1", "3 3 of 1"}));

    listener.heard.clear();
    second.reset();
    EXPECT_EQ(listener.heard, (IdsT{"4 of 1"}));
}

}  // namespace ODM
