/*
 * Tests what a reference to a stored object promises while databases open, close and change
 * beneath it. Objects are created and changed inside a WriteC scope. References are kept outside
 * that scope and then checked for three things: whether they are null, whether their object is in
 * a database, and which object they yield. Closing and reopening the job between the steps shows
 * what rests on the file and what only on memory. Further tests cover free copies, copies into
 * another database, unique point ids and unique object ids.
 */
#include "JobTest.h"

namespace ODM {

using ReferenceTest = JobTest;

TEST_F(ReferenceTest, SurvivesClosingButNotAnotherFileInItsPlace)
{
    DbTechnicalPointRefC point;
    DbAbstractPointRefC name;
    {
        WriteC write;
        point = addPoint("A", 5);
        name = point->GetAbstractPoint();
    }
    // Taken as a plain number before closing, since nothing can be read through the reference
    // afterwards.
    const unsigned long id = point->GetUniqueId();
    job.Close();
    // A reference to a closed file is not null: it still names its object but yields no pointer,
    // and access through it raises EK_NoObject.
    EXPECT_FALSE(point.IsNull());
    EXPECT_FALSE(point.IsInDB());
    EXPECT_EQ(point.Ptr(), nullptr);
    EXPECT_EQ(errorOf([&] { point->GetTimeStamp(); }), DbErrorC::EK_NoObject);

    // Opening the file again revives the old references without any new lookup.
    job.Open("SITE", DbDatabaseC::AS_Write);
    ASSERT_TRUE(point.IsInDB());
    EXPECT_EQ(point->GetUniqueId(), id);
    EXPECT_EQ(point->GetTimeStamp(), 5);
    EXPECT_EQ(name->GetPointId(), "A");
    EXPECT_EQ(point, DbTechnicalPointExtentC(&job).CreateRefForUniqueId(id));

    // The database must be closed before it is removed and created anew. The new file bears the
    // same name and again holds a point, so a matching name alone must not revive the old
    // references.
    job.Close();
    DbDatabaseInfoC info;
    info.SetDatabaseName("SITE");
    connection.RemoveDatabase(info);
    create("SITE");
    job.Open("SITE", DbDatabaseC::AS_Write);
    {
        WriteC write;
        addPoint("B");
    }
    EXPECT_FALSE(point.IsInDB());
    EXPECT_FALSE(name.IsInDB());
}

TEST_F(ReferenceTest, FileClosesWholeWhenItsObjectsReferToEachOther)
{
    {
        WriteC write;
        for (int i = 0; i < 100; ++i) {
            auto* code = DbCodeDescriptorC::CreateCodeDescriptor(&job);
            code->SetCodeGroup(DbCodeGroupC::CreateCodeGroup(&job));
        }
    }
    job.Close();
    job.Open("SITE", DbDatabaseC::AS_Write);
    DbCodeGroupIteratorC group;
    const DbCodeGroupExtentC groups(&job);
    for (groups.SetupIterator(group); group.Not_done(); group.Advance())
        EXPECT_TRUE(group.GetElement().IsInDB());
    // Declared outside its loop because the iterator is asked for its element once more after the
    // job has closed.
    DbCodeDescriptorIteratorC code;
    const DbCodeDescriptorExtentC codes(&job);
    for (codes.SetupIterator(code); code.Not_done(); code.Advance())
        EXPECT_TRUE(code.GetElement()->GetCodeGroup().IsInDB());
    job.Close();
    EXPECT_FALSE(code.GetElement().IsInDB());
}

TEST_F(ReferenceTest, TwoDatabasesOnOneFileShareItsObjects)
{
    DbDatabaseC second;
    second.UseConnection(&connection);
    second.Open("SITE", DbDatabaseC::AS_Read);
    WriteC write;
    DbTechnicalPointC* point = addPoint("A");
    // Looking up the id through the second database yields the very same object in memory, not a
    // second copy of it.
    const DbTechnicalPointRefC same =
        DbTechnicalPointExtentC(&second).CreateRefForUniqueId(point->GetUniqueId());
    EXPECT_EQ(same.Ptr(), point);
    job.GetJobObject()->SetCreator("me");
    EXPECT_EQ(second.GetJobObject()->GetCreator(), "me");
    // The second database still has the file open, so the object lives on: the raw pointer from
    // the first one stays usable and sees the change to 8.
    job.Close();
    EXPECT_EQ(DbTechnicalPointExtentC(&second).Cardinality(), 1);
    same->SetTimeStamp(8);
    EXPECT_EQ(point->GetTimeStamp(), 8);
}

TEST_F(ReferenceTest, NamesNothingAStoredOrAFreeObject)
{
    struct CaseC {
        DbRefAnyC reference;
        bool isNull;
        bool isInDB;
        const DbObjectC* object;
    };
    WriteC write;
    const DbTechnicalPointC free;
    const DbTechnicalPointC* stored = addPoint("A");
    const DbRefAnyC gone(addPoint("B"));
    // Deletes through a temporary copy, so the reference under test is not touched itself and has
    // to notice that its object has gone.
    DbRefAnyC(gone).DeleteObject();
    // The cases are an empty reference, a stored object, a deleted one and a free one. Only the
    // empty one is null. The deleted one yields no object, while the free one yields its object
    // although it is in no database.
    for (const CaseC& one : {CaseC{{}, true, false, nullptr}, CaseC{stored, false, true, stored},
                             CaseC{gone, false, false, nullptr}, CaseC{&free, false, false, &free}}) {
        EXPECT_EQ(one.reference.IsNull(), one.isNull);
        EXPECT_EQ(one.reference.IsInDB(), one.isInDB);
        EXPECT_EQ(one.reference.Ptr(), one.object);
    }
    // Converting to a type that the object does not have gives null, while the fitting type keeps
    // the same object.
    EXPECT_TRUE(DbFeatureRefC(DbRefAnyC(stored)).IsNull());
    EXPECT_EQ(DbTechnicalPointRefC(DbRefAnyC(stored)).Ptr(), stored);
}

TEST_F(ReferenceTest, CopiesAreFreeAndAssignmentKeepsTheIdentity)
{
    DbTechnicalPointRefC point;
    {
        WriteC write;
        point = addPoint("A", 1);
        DbCodeInstanceC::CreateCodeInstance(&job)->SetOwner(point->GetAbstractPoint(),
                                                            DbCodeInstanceC::COT_AbstractPoint);
    }
    // Copying needs no write scope, because the result is a free object. It keeps the unique id,
    // yet changing it leaves the stored point at 1.
    DbTechnicalPointC copy = *point;
    copy.SetTimeStamp(2);
    EXPECT_EQ(point->GetTimeStamp(), 1);
    EXPECT_EQ(copy.GetUniqueId(), point->GetUniqueId());
    EXPECT_EQ(DbAbstractPointC(*copy.GetAbstractPoint()).GetCodeInstanceSet()->Count(), 1);
    EXPECT_EQ(DbAbstractPointC().GetCodeInstanceSet(), nullptr);

    // No WriteC is alive here, so assigning to the stored object fails and must leave its value as
    // it was.
    EXPECT_EQ(errorOf([&] { *point = copy; }), DbErrorC::EK_NoObject);
    EXPECT_EQ(point->GetTimeStamp(), 1);
    WriteC write;
    const DbTechnicalPointRefC other = addPoint("B");
    const unsigned long id = other->GetUniqueId();
    *other = copy;
    // Assignment takes over the contents, here time stamp 2, but the target keeps its own unique
    // id.
    EXPECT_EQ(other->GetTimeStamp(), 2);
    EXPECT_EQ(other->GetUniqueId(), id);
    EXPECT_EQ(DbTechnicalPointC::CreateTechnicalPoint(&job, copy)->GetAbstractPoint()->GetPointId(), "A");
    // The abstract point is taken over too. The assigned point therefore moves from "B" to "A",
    // and with the original and the newly created one there are three measurements of "A".
    EXPECT_EQ(ids(), (IdsT{"A", "A", "A"}));
}

TEST_F(ReferenceTest, IntoAnotherDatabaseIsStoredAsNull)
{
    create("OTHER");
    DbDatabaseC other;
    other.UseConnection(&connection);
    other.Open("OTHER", DbDatabaseC::AS_Write);
    WriteC write;
    DbTechnicalPointC* point = addPoint("A", 4);
    // Plain values such as the time stamp 4 go along, but a reference cannot lead into another
    // database and becomes null.
    const DbTechnicalPointC* copy = DbTechnicalPointC::CreateTechnicalPoint(&other, *point);
    EXPECT_EQ(copy->GetTimeStamp(), 4);
    EXPECT_TRUE(copy->GetAbstractPoint().IsNull());

    point->GetAbstractPoint().DeleteObject();
    EXPECT_TRUE(point->GetAbstractPoint().IsNull());
}

TEST_F(ReferenceTest, APointIdExistsOnce)
{
    {
        WriteC write;
        addPoint("A");
        DbAbstractPointC* second = DbAbstractPointC::CreateAbstractPoint(&job);
        second->SetPointId("B");
        // A refused id leaves the old one in place.
        EXPECT_EQ(errorOf([&] { second->SetPointId("A"); }), DbErrorC::EK_PointIdExists);
        EXPECT_EQ(second->GetPointId(), "B");
        // A free object may bear an id already in use; the clash shows only when it is to be
        // stored.
        DbAbstractPointC source;
        source.SetPointId("A");
        EXPECT_EQ(errorOf([&] { DbAbstractPointC::CreateAbstractPoint(&job, source); }),
                  DbErrorC::EK_PointIdExists);
    }
    {
        // No measurement uses "B": the id is free for another point.
        WriteC write;
        // "A" and "B" only: the refused creation has left no object behind.
        EXPECT_EQ(DbAbstractPointExtentC(&job).Cardinality(), 2);
        const DbAbstractPointRefC unused = pointOf("B");
        addPoint("NEW")->GetAbstractPoint()->SetPointId("B");
        EXPECT_FALSE(unused.IsInDB());
        // "A" exists already, so its abstract point is shared. The count goes from 2 to 3 with
        // "NEW", back to 2 when the unused "B" gives way, and stays there.
        addPoint("A", 1);
        EXPECT_EQ(DbAbstractPointExtentC(&job).Cardinality(), 2);
        // Points without an id do not clash with each other. Having no measurement, they do not
        // show up in ids() below.
        DbAbstractPointC::CreateAbstractPoint(&job);
        DbAbstractPointC::CreateAbstractPoint(&job);
    }
    EXPECT_EQ(ids(), (IdsT{"A", "A", "B"}));
    {
        WriteC write;
        // Both measurements share this abstract point, so one change renames both, and the sorted
        // list now starts with "B".
        pointOf("A")->SetPointId("C");
    }
    EXPECT_EQ(ids(), (IdsT{"B", "C", "C"}));
}

TEST_F(ReferenceTest, UniqueIdsAreNeverUsedAgain)
{
    // Kept across the reopenings: each new id must exceed that of a point deleted before the file
    // was closed, so it cannot be derived from the points still stored.
    unsigned long last = 0;
    for (int i = 0; i < 3; ++i) {
        {
            WriteC write;
            DbTechnicalPointC* point = addPoint("A");
            EXPECT_GT(point->GetUniqueId(), last);
            last = point->GetUniqueId();
            point->DeleteObject();
        }
        job.Close();
        job.Open("SITE", DbDatabaseC::AS_Write);
    }
}

}  // namespace ODM
