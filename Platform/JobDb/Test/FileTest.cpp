/*
 * Tests a job as a file on a device: how it is named, listed, copied and removed, and what happens
 * when it is damaged, read-only or out of room. Many tests change the file behind the library's
 * back, with write or a SqliteC of their own, and then compare error numbers, contents or bytes.
 * StoreC::Open returns a store that is still open, so the tests close the job or call CloseUnused
 * around such a change to have the file read afresh. A storage state that a test sets must be
 * reset with nullptr before it ends.
 */
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <numeric>
#include <random>

#include "JobTest.h"
#include "Store/Store.h"
#include "UTL_Files.h"

namespace ODM {

class FileTest : public JobTest {
protected:
    // A file that cannot be opened gives an empty string, not an error.
    static std::string read(const std::string& file)
    {
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    static void write(const std::string& file, const std::string& bytes)
    {
        // Replaces the old content. The temporary stream is closed at the end of the statement, so
        // the bytes can be read by the next one.
        std::ofstream(file, std::ios::binary) << bytes;
    }
    static DbDatabaseInfoC named(const std::string& name)
    {
        DbDatabaseInfoC info;
        info.SetDatabaseName(name);
        return info;
    }
    /** "name:flags" of everything that the connection lists; n newer, d damaged. */
    IdsT listed()
    {
        IdsT found;
        DbDatabaseInfoC info;
        // A sound file appears as "SITE:", with nothing behind the colon.
        for (bool more = connection.GetFirstDatabaseInfo(info); more;
             more = connection.GetNextDatabaseInfo(info))
            found.push_back(info.GetDatabaseName() + ":" + (info.GetVersionFailureFlag() ? "n" : "") +
                            (info.GetSemanticFailureFlag() ? "d" : ""));
        return found;
    }
    // Opens for writing, so that callers can also check that a refused file was not changed by the
    // attempt.
    long openError(const std::string& name)
    {
        DbDatabaseC database;
        database.UseConnection(&connection);
        return errorOf([&] { database.Open(name, DbDatabaseC::AS_Write); });
    }
    /** Reads the name and all points of a job; answers them as one text. */
    std::string readAll(const std::string& name)
    {
        DbDatabaseC database;
        database.UseConnection(&connection);
        database.Open(name, DbDatabaseC::AS_Read);
        std::string all = database.GetJobObject()->GetName().ToNarrow();
        DbTechnicalPointIteratorC points;
        const DbTechnicalPointExtentC extent(&database);
        // Goes through each point and asks for its id and position, so a row that cannot be read
        // shows up as an error instead of a shorter text.
        for (extent.SetupIterator(points); points.Not_done(); points.Advance()) {
            const DbTechnicalPointRefC point = points.GetElement();
            all += point->GetAbstractPoint()->GetPointId().ToNarrow() + " " +
                   std::to_string(point->GetPosition().GetOrd1()) + "\n";
        }
        return all;
    }
};

TEST_F(FileTest, ListsDamagedAndNewerFilesBesideTheOthers)
{
    // Each block makes a sound job, spoils one thing in it and closes the store, so that listing
    // and opening have to look at the file again.
    create("NEWER");
    StoreC::Open(hostPath("NEWER")).sqlite().run("PRAGMA user_version=99");
    StoreC::CloseUnused();
    create("FOREIGN");
    StoreC::Open(hostPath("FOREIGN")).sqlite().run("PRAGMA application_id=1");
    StoreC::CloseUnused();
    create("NORECORD");
    StoreC::Open(hostPath("NORECORD")).sqlite().run("DELETE FROM job");
    StoreC::CloseUnused();
    create("LOSTIDS");
    StoreC::Open(hostPath("LOSTIDS")).sqlite().run("DELETE FROM meta");
    StoreC::CloseUnused();
    create("SHORT");
    // Keeps 12288 bytes, three pages of 4096, and cuts off the rest in the middle of the database.
    write(hostPath("SHORT"), read(hostPath("SHORT")).substr(0, 3 * 4096));
    write(hostPath("TEXT"), "no database");
    write(hostPath("EMPTY"), "");

    EXPECT_EQ(listed(), (IdsT{"EMPTY:d", "FOREIGN:d", "LOSTIDS:d", "NEWER:n", "NORECORD:d", "SHORT:d",
                              "SITE:", "TEXT:d"}));
    for (const char* name : {"EMPTY", "FOREIGN", "LOSTIDS", "NEWER", "NORECORD", "SHORT", "TEXT"}) {
        SCOPED_TRACE(name);
        const std::string before = read(hostPath(name));
        // Two letters are compared because NORECORD begins with N as well; only NEWER matches
        // both.
        EXPECT_EQ(openError(name),
                  name[0] == 'N' && name[1] == 'E' ? DbErrorC::EK_NewerVersion : DbErrorC::EK_Damaged);
        // A refused file must keep every byte, even though it was to be opened for writing.
        EXPECT_EQ(read(hostPath(name)), before);
    }
    EXPECT_EQ(openError("MISSING"), DbErrorC::EK_NoDatabase);
    // SITE exists, but a name with a path in it must not lead to it.
    EXPECT_EQ(openError("..\\jobs\\SITE"), DbErrorC::EK_NoDatabase);
}

TEST_F(FileTest, NamesAreMadeFitAndUnique)
{
    // The name is changed in place, in a buffer of 256. Copying at most 255 characters keeps the
    // zero at the end, so the 300 letters below arrive as 255.
    const auto unique = [&](const std::string& wanted) {
        char name[256] = {};
        wanted.copy(name, sizeof name - 1);
        connection.ProduceUniqueDatabaseName(name);
        return std::string(name);
    };
    // The blank and the dot become one underscore each, and the Ä two, because it has two bytes in
    // UTF-8.
    EXPECT_EQ(unique("Road 5.Ä"), "Road_5___");
    // SITE is there already, and upper and lower case do not make names different. Once site_1
    // exists too, the next number is taken.
    EXPECT_EQ(unique("site"), "site_1");
    create("site_1");
    EXPECT_EQ(unique("site"), "site_2");
    EXPECT_EQ(unique(""), "_");
    EXPECT_EQ(unique(std::string(300, 'x')).size(), 60);
}

TEST_F(FileTest, MarkerFilesShowJobsAndCodelists)
{
    DbDatabaseInfoC info = named("CODES");
    info.SetKind(DbJobC::JK_Codelist);
    connection.CreateDatabase(info);
    const auto files = [&](const std::string& name, unsigned long mask) {
        std::string found;
        DbJobFileEnumeratorC enumerator;
        enumerator.UseConnection(&connection);
        DbFileInfoC file;
        for (bool more = enumerator.QueryFirstFile(file, name, mask); more;
             more = enumerator.QueryNextFile(file))
            found += file.GetFileName() + " ";
        return found;
    };
    // The job has an x01 file and the codelist has none; this is how the two kinds are told apart
    // below.
    EXPECT_EQ(files("SITE", 1), "SITE.xcf SITE.x01 SITE.x02 SITE.x03 ");
    EXPECT_EQ(files("CODES", 1), "CODES.xcf CODES.x02 CODES.x03 ");
    EXPECT_EQ(files("SITE", 8), "");

    {
        // The block ends the write before the job is closed, and the marker files are compared
        // only after closing.
        WriteC write;
        job.GetJobObject()->SetKind(DbJobC::JK_Codelist);
    }
    // An open job cannot be removed; after Close the same call succeeds, and a second one finds no
    // job any more.
    EXPECT_EQ(errorOf([&] { connection.RemoveDatabase(named("SITE")); }), DbErrorC::EK_StillOpen);
    job.Close();
    EXPECT_EQ(files("SITE", 1), "SITE.xcf SITE.x02 SITE.x03 ");
    connection.RemoveDatabase(named("SITE"));
    EXPECT_EQ(files("SITE", 1), "");
    EXPECT_EQ(errorOf([&] { connection.RemoveDatabase(named("SITE")); }), DbErrorC::EK_NoDatabase);
}

TEST_F(FileTest, CodelistIsCopiedFromAnotherFolder)
{
    {
        // Three objects that refer to each other, so the copy is right only if the references lead
        // to the copied objects.
        WriteC write;
        DbCodeDescriptorC* tree = DbCodeDescriptorC::CreateCodeDescriptor(&job);
        tree->SetCodeId("TREE");
        tree->SetCodeGroup(DbCodeGroupC::CreateCodeGroup(&job));
        DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job)->SetCodeDescriptor(tree);
    }
    DbConnectionC codelists;
    codelists.Connect("\\card\\codes");
    codelists.CreateDatabase(named("LIST"));
    // The target comes first: LIST was just created empty, and SITE is the source.
    connection.CopyCodelist("LIST", "\\card\\codes", "SITE", "\\card\\jobs");
    DbDatabaseC list;
    list.UseConnection(&codelists);
    list.Open("LIST", DbDatabaseC::AS_Read);
    const DbCodeDescriptorRefC copy = DbCodeDescriptorExtentC(&list).SelectElement(nullptr);
    EXPECT_EQ(copy->GetCodeId(), "TREE");
    EXPECT_TRUE(copy->GetCodeGroup().IsInDB());
    // Looks from the descriptor back to the attribute, the opposite direction to the one that was
    // set above.
    EXPECT_EQ(copy->GetCodeAttributeDescriptorSet()->Count(), 1);
}

TEST_F(FileTest, CoordinateSystemDatabaseIsMadeAndCompacted)
{
    const std::string name = DbConnectionC::GetGlobalTrafoSetName();
    DbDatabaseC systems;
    systems.UseConnection(&connection);
    // Opening for reading does not make the database, opening for writing does.
    EXPECT_EQ(errorOf([&] { systems.Open(name, DbDatabaseC::AS_Read); }), DbErrorC::EK_NoDatabase);
    systems.Open(name, DbDatabaseC::AS_Write);
    EXPECT_EQ(systems.GetDBName(), name);
    EXPECT_EQ(systems.GetJobObject(), nullptr);
    // Removes all ellipsoids and then creates 2000 or a single one.
    const auto fill = [&](bool isFull) {
        WriteC write;
        DbEllipsoidIteratorC ellipsoids;
        const DbEllipsoidExtentC extent(&systems);
        for (extent.SetupIterator(ellipsoids); ellipsoids.Not_done(); ellipsoids.Advance())
            ellipsoids.GetElement()->DeleteObject();
        for (int i = 0; i < (isFull ? 2000 : 1); ++i)
            DbEllipsoidC::CreateEllipsoid(&systems, {"BESSEL", 1, 0, 0, 0});
    };
    fill(true);
    // SQLite keeps the pages of deleted rows in the file, so it stays large with one ellipsoid
    // left. That is the size the compacted copy has to stay below.
    fill(false);
    const unsigned long size = systems.GetSize();
    EXPECT_EQ(systems.GetSizeOfTransformationSet({}), 512);
    systems.Close();
    // The database of coordinate systems lies in the same folder but is not listed as a job.
    EXPECT_EQ(listed(), IdsT{"SITE:"});

    DbConnectionC compact;
    compact.Connect("\\card\\compact");
    connection.CompactGlobalTrafoSet("\\card\\compact");
    systems.UseConnection(&compact);
    systems.Open(name, DbDatabaseC::AS_Read);
    EXPECT_EQ(DbEllipsoidExtentC(&systems).Cardinality(), 1);
    EXPECT_LT(systems.GetSize(), size);
}

/** A unique id above the counter would be given again later, or make lists as long as its number. */
TEST_F(FileTest, WhatTheSystemNeverWritesIsDamage)
{
    {
        WriteC write;
        addPoint("P");
        DbFeatureC::CreateFeature(&job);
    }
    job.Close();
    const std::string whole = read(hostPath("SITE"));
    // 2147483647 is the largest signed number of 32 bits and 4294967295 the largest unsigned one;
    // -1 turns into the latter when it is read as an unsigned id.
    for (const char* change :
         {"meta SET next_id=0", "meta SET next_id=2147483647", "technical_point SET id=4294967295",
          "technical_point SET id=-1", "feature SET geometry='none'"}) {
        SCOPED_TRACE(change);
        StoreC::CloseUnused();
        // Each round starts from the sound bytes, so the changes do not add up.
        write(hostPath("SITE"), whole);
        SqliteC(hostPath("SITE"), SqliteC::READ_WRITE).run(std::string("UPDATE ") + change);
        // readAll covers the counter and the points. It does not touch features, so the steps
        // after it ask for the geometry.
        EXPECT_EQ(errorOf([&] {
                      readAll("SITE");
                      DbDatabaseC database;
                      database.UseConnection(&connection);
                      database.Open("SITE", DbDatabaseC::AS_Read);
                      DbFeatureIteratorC feature;
                      DbFeatureExtentC(&database).SetupIterator(feature);
                      feature.GetElement()->GetGeometry();
                  }),
                  DbErrorC::EK_Damaged);
    }
}

/** A job may come from a stranger: its triggers and views do not run, no transformation is its own part. */
TEST_F(FileTest, JobMadeToHarmDoesNone)
{
    {
        WriteC write;
        auto* const part = DbTransformationC::CreateTransformation(&job);
        DbHybrid3dTrfParamC parts;
        parts.SetLocationTransformation(part);
        DbTransformationC::CreateTransformation(&job)->SetTransformationParameters(parts);
    }
    // Leaves the job closed, so the caller has to open it again before using it.
    const auto change = [&](const char* sql) {
        job.Close();
        StoreC::CloseUnused();
        SqliteC(hostPath("SITE"), SqliteC::READ_WRITE).run(sql);
    };
    // max picks the bytes of the hybrid set, and both rows get them. Its location is the first
    // transformation, which thereby becomes a part of itself.
    change("CREATE TRIGGER harm AFTER INSERT ON technical_point BEGIN DELETE FROM technical_point; END;"
           "UPDATE transformation SET parameters=(SELECT max(parameters) FROM transformation)");
    job.Open("SITE", DbDatabaseC::AS_Write);
    {
        WriteC write;
        addPoint("P");
    }
    // If the trigger had run, the new point would have been deleted at once.
    EXPECT_EQ(ids(), IdsT{"P"});
    for (const DbTransformationRefC& transformation : all<DbTransformationC>()) {
        const auto* parts = dynamic_cast<DbHybrid3dTrfParamC*>(transformation->GetTransformationParameters());
        ASSERT_TRUE(parts);
        // For the first transformation the location would be itself, for the second one a set that
        // contains itself; both must come back as no reference.
        EXPECT_FALSE(parts->GetLocationTransformation().IsInDB());
    }

    // A view without an end would hang the list of jobs.
    change("ALTER TABLE job RENAME TO own; CREATE VIEW job AS SELECT * FROM own");
    EXPECT_EQ(listed(), IdsT{"SITE:d"});
}

/** A journal can name any file as the common journal of several databases, and SQLite deletes that file. */
TEST_F(FileTest, JournalFromOutsideDeletesNothing)
{
    job.Close();
    const std::string victim = folder.path() + "/victim";
    write(victim, "mine");
    // Writes four bytes, the highest first: 4096 becomes 0, 0, 16, 0.
    const auto number = [](size_t value) {
        return std::string{char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
    };
    const std::string mark = "\xd9\xd5\x05\xf9\x20\xa1\x63\xd7";
    const size_t pages = read(hostPath("SITE")).size() / 4096;
    std::string journal = mark + number(0) + number(0) + number(pages) + number(512) + number(4096);
    // Fills up with zero bytes to 512, the size named in the header, so that the record begins
    // right behind it.
    journal.resize(512);
    const auto sum = std::accumulate(victim.begin(), victim.end(), size_t(0));
    write(hostPath("SITE") + "-journal",
          journal + number(0) + victim + number(victim.size()) + number(sum) + mark);
    // Listing already opens the file, which is enough to have the journal dealt with; the answer
    // does not matter here.
    listed();
    EXPECT_EQ(read(victim), "mine");
    EXPECT_FALSE(std::filesystem::exists(hostPath("SITE") + "-journal"));
}

TEST_F(FileTest, FullDeviceTakesNothingAway)
{
    {
        WriteC write;
        addPoint("FIRST");
    }
    SqliteC& file = StoreC::Find(hostPath("SITE"))->sqlite();
    // Leaves room for ten more pages, far too few for the thousand points below.
    const std::string pages = std::to_string(file.number("PRAGMA page_count") + 10);
    file.run("PRAGMA max_page_count=" + pages);
    DbTransactionC transaction;
    transaction.Begin(true, false);
    EXPECT_EQ(errorOf([&] {
                  for (int i = 0; i < 1000; ++i) {
                      addPoint("P" + std::to_string(i));
                      // The checkpoint writes the rows at once, so the error comes inside the loop
                      // and not first at the commit.
                      transaction.Checkpoint();
                  }
              }),
              DbErrorC::EK_DeviceFull);
    EXPECT_NE(errorOf([&] { transaction.Commit(); }), 0);
    // A failed commit does not take the transaction off the stack, so the caller can and must
    // still abort it.
    EXPECT_TRUE(transaction.Is_active());
    transaction.Abort();
    EXPECT_EQ(ids(), IdsT{"FIRST"});

    // The same open file has to take new points once there is room again.
    file.run("PRAGMA max_page_count=1000000");
    {
        WriteC write;
        addPoint("SECOND");
    }
    job.Close();
    job.Open("SITE", DbDatabaseC::AS_Write);
    EXPECT_EQ(ids(), (IdsT{"FIRST", "SECOND"}));
}

TEST_F(FileTest, JobForWhichThereIsNoRoomLeavesNothingBehind)
{
    DbDatabaseInfoC info;
    info.SetDatabaseName("NEW");
    info.SetJobName("NEW");
    // Only growth is refused, so the error comes from the first attempt to make a file larger.
    UTL::SetStorageState([](const std::string&, std::uint64_t growth) {
        return growth > 0 ? UTL::STORAGE_FULL : UTL::STORAGE_READY;
    });
    EXPECT_EQ(errorOf([&] { connection.CreateDatabase(info); }), DbErrorC::EK_DeviceFull);
    UTL::SetStorageState(nullptr);
    // The half-made file has a name of its own until it is complete, and it must be gone too.
    EXPECT_FALSE(std::filesystem::exists(UTL::Unfinished(hostPath("NEW"))));
}

/** The device fills up or is pulled out in the middle of a commit: pages written by then do not count. */
TEST_F(FileTest, DeviceThatFillsUpOrGoesLeavesTheJobAsItWas)
{
    {
        WriteC write;
        addPoint("FIRST");
    }
    const std::pair<UTL::StorageT, long> cases[] = {{UTL::STORAGE_FULL, DbErrorC::EK_DeviceFull},
                                                    {UTL::STORAGE_GONE, DbErrorC::EK_Storage}};
    for (const auto& [state, error] : cases) {
        // Five counted calls pass while the number goes from 5 to 0; the sixth and all later ones
        // get the error state. Calls that do not count leave the number alone.
        int pages = 5;
        UTL::SetStorageState([&](const std::string& file, std::uint64_t growth) {
            EXPECT_EQ(file, hostPath("SITE"));
            // A full device still lets existing pages be overwritten, while one that is gone
            // refuses each call.
            const bool counts = growth > 0 || state == UTL::STORAGE_GONE;
            return counts && pages-- <= 0 ? state : UTL::STORAGE_READY;
        });
        DbTransactionC transaction;
        transaction.Begin(true, false);
        for (int i = 0; i < 200; ++i)
            addPoint("P" + std::to_string(i));
        EXPECT_EQ(errorOf([&] { transaction.Commit(); }), error);
        // Comes before the state is reset: taking the changes back has to work while the device
        // still fails.
        transaction.Abort();
        UTL::SetStorageState(nullptr);
        EXPECT_EQ(ids(), IdsT{"FIRST"});
    }
    {
        WriteC write;
        addPoint("SECOND");
    }
    job.Close();
    job.Open("SITE", DbDatabaseC::AS_Write);
    EXPECT_EQ(ids(), (IdsT{"FIRST", "SECOND"}));
}

TEST_F(FileTest, ReadOnlyFileIsReadButNotChanged)
{
    job.Close();
    const std::string before = read(hostPath("SITE"));
    // The folders lose their write permission too, so no journal can be made beside the file.
    for (const std::string& path : {hostPath("SITE"), folder.path() + "/jobs", folder.path()})
        std::filesystem::permissions(path, std::filesystem::perms(0555));
    // The super-user can write whatever the permissions say.
    const bool isSuperUser = geteuid() == 0;
    // Only the effective user changes; the real one stays the super-user, which is why seteuid(0)
    // works again at the end.
    ASSERT_EQ(isSuperUser ? seteuid(65534) : 0, 0);
    EXPECT_EQ(listed(), IdsT{"SITE:"});
    job.Open("SITE", DbDatabaseC::AS_Write);
    DbTransactionC transaction;
    transaction.Begin(true, false);
    // Opening for writing succeeds; the error comes with the first change.
    EXPECT_EQ(errorOf([&] { job.GetJobObject()->SetName("changed"); }), DbErrorC::EK_Storage);
    transaction.Abort();
    EXPECT_EQ(job.GetJobObject()->GetName(), "SITE");
    job.Close();
    // The old user must be back before the permissions are restored, since the other one does not
    // own the files.
    ASSERT_EQ(isSuperUser ? seteuid(0) : 0, 0);
    for (const std::string& path : {folder.path(), folder.path() + "/jobs", hostPath("SITE")})
        std::filesystem::permissions(path, std::filesystem::perms(0755));
    EXPECT_EQ(read(hostPath("SITE")), before);
}

TEST_F(FileTest, DamageIsAnErrorAndNeverAWrongValue)
{
    {
        WriteC write;
        for (int i = 0; i < 60; ++i)
            addPoint("P" + std::to_string(i), i, 35, i);
    }
    job.Close();
    const std::string whole = read(hostPath("SITE"));
    const std::string expected = readAll("SITE");
    // The fixed seed gives the same damage in each run, so a failing round can be repeated.
    std::mt19937 random(7);
    int errors = 0;
    for (int round = 0; round < 120; ++round) {
        std::string damaged = whole;
        // Every fourth round also cuts the file at a random length, which may be 0.
        if (round % 4 == 0)
            damaged.resize(random() % whole.size());
        // Changes one to eight bytes, six in round 13. The first 80 rounds hit any place, the last
        // 40 only the first 110 bytes, where the header of the database lies. XOR with 1 to 255
        // changes the byte each time.
        for (int i = 0; i < 1 + round % 8 && !damaged.empty(); ++i)
            damaged[round < 80 ? random() % damaged.size()
                               : random() % std::min<size_t>(damaged.size(), 110)] ^=
                static_cast<char>(1 + random() % 255);
        write(hostPath("SITE"), damaged);
        std::string found;
        const long error = errorOf([&] { found = readAll("SITE"); });
        // A round may end in two ways only: the error for damage, or exactly the text of the sound
        // file because the change hit nothing that matters.
        EXPECT_TRUE(error ? error == DbErrorC::EK_Damaged : found == expected) << round << ": " << error;
        errors += error != 0;
        // Reading must not try to mend the file.
        EXPECT_EQ(read(hostPath("SITE")), damaged);
        listed();
        // A sound copy put in the place of the damaged file is read again.
        write(hostPath("SITE"), whole);
        EXPECT_EQ(readAll("SITE"), expected);
    }
    // More than half of the 120 rounds must be noticed as damage; otherwise the changes would be
    // too harmless to prove anything.
    EXPECT_GT(errors, 60);
}

}  // namespace ODM
