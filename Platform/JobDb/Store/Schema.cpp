/*
 * Makes new job files, judges existing ones and brings older ones up to date. A new file is
 * written under an unfinished name in one transaction and handed to Publish only after its
 * connection has closed, so a failure on the way leaves nothing under the final name. An existing
 * file goes through CheckSchema first: the version it answers lies between 1 and SCHEMA_VERSION,
 * and UpgradeSchema relies on that range to index its steps.
 */
#include "Store/Schema.h"

#include <cstdio>
#include <random>

#include "Files/HostFile.h"
#include "Store/Class.h"
#include "Store/PageCheck.h"
#include "UTL_Files.h"

namespace ODM {

namespace {

constexpr int APPLICATION_ID = 0x4A4F4244;

/** Statements that bring a file from version i + 1 to i + 2. */
constexpr const char* STEPS[SCHEMA_VERSION] = {};

std::int64_t randomNumber()
{
    // The first draw fills bits 31 to 62 and the second is mixed into bits 0 to 31, so the result
    // uses 63 bits and is not negative.
    std::random_device random;
    return static_cast<std::int64_t>(random()) << 31 ^ random();
}

/** The file is shorter than its header says. */
bool isTruncated(SqliteC& database)
{
    // Size and header are read through SQLite's own file handle, without a second opening of the
    // file. If a call fails, as for a file of fewer than 32 bytes, the file counts as truncated.
    sqlite3_file* file = nullptr;
    sqlite3_file_control(database.get(), "main", SQLITE_FCNTL_FILE_POINTER, &file);
    sqlite3_int64 size = 0;
    unsigned char pages[4] = {};
    if (!file || !file->pMethods || file->pMethods->xFileSize(file, &size) != SQLITE_OK ||
        file->pMethods->xRead(file, pages, sizeof pages, 28) != SQLITE_OK)
        return true;
    // SQLite keeps the page count big-endian at byte 28: the bytes 0, 0, 1, 2 mean 258 pages, and
    // a file smaller than 258 * PAGE_SIZE has lost its end. A longer file passes.
    const std::int64_t count = pages[0] << 24 | pages[1] << 16 | pages[2] << 8 | pages[3];
    return count * PAGE_SIZE > size;
}

void writeSchema(const std::string& file, const DbJobC* job)
{
    SqliteC database(file, SqliteC::CREATE);
    // SQLite does not let `synchronous` change inside a transaction, so it comes before BEGIN. The
    // next id starts at 2 even without a job record, which keeps id 1 for the job.
    database.run("PRAGMA synchronous=EXTRA; BEGIN; PRAGMA application_id=" + std::to_string(APPLICATION_ID) +
                 "; PRAGMA user_version=" + std::to_string(SCHEMA_VERSION) +
                 "; CREATE TABLE meta(number INTEGER NOT NULL, next_id INTEGER NOT NULL); "
                 "INSERT INTO meta VALUES(" +
                 std::to_string(randomNumber()) + "," + std::to_string(JOB_ID + 1) + ")");
    // A class that ClassC::All() leaves out gets no table in new files.
    for (const ClassC* objects : ClassC::All())
        database.run(objects->createSql());
    if (job) {
        const ClassC& jobs = ClassOf<DbJobC>();
        StatementC record(database.get(), jobs.insertSql());
        jobs.write(*job, record, nullptr);
        // The id is bound last and on its own: the record gets JOB_ID, whatever id the given
        // object has.
        record.bind(jobs.placeOf("id"), std::int64_t(JOB_ID));
        record.run();
    }
    database.run("COMMIT");
}

}  // namespace

const std::vector<const ClassC*>& ClassC::All()
{
    static const std::vector<const ClassC*> s_apoAll = {&ClassOf<DbJobC>(),
                                                        &ClassOf<DbAbstractPointC>(),
                                                        &ClassOf<DbTechnicalPointC>(),
                                                        &ClassOf<DbPointResultC>(),
                                                        &ClassOf<DbGpsReferenceStationC>(),
                                                        &ClassOf<DbFeatureC>(),
                                                        &ClassOf<DbFeatureResultC>(),
                                                        &ClassOf<DbFeatureRelationC>(),
                                                        &ClassOf<DbRoadStationingC>(),
                                                        &ClassOf<DbCodeGroupC>(),
                                                        &ClassOf<DbCodeDescriptorC>(),
                                                        &ClassOf<DbCodeAttributeDescriptorC>(),
                                                        &ClassOf<DbCodeInstanceC>(),
                                                        &ClassOf<DbCodeAttributeInstanceC>(),
                                                        &ClassOf<DbFreeCodeC>(),
                                                        &ClassOf<DbApplicationC>(),
                                                        &ClassOf<DbInstrumentInfoC>(),
                                                        &ClassOf<DbOptoInstrumentSetupC>(),
                                                        &ClassOf<DbOptoMeasurementC>(),
                                                        &ClassOf<DbOptoCorrectionC>(),
                                                        &ClassOf<DbJobAttachmentC>(),
                                                        &ClassOf<DbTransformationSetC>(),
                                                        &ClassOf<DbEllipsoidC>(),
                                                        &ClassOf<DbProjectionC>(),
                                                        &ClassOf<DbTransformationC>(),
                                                        &ClassOf<DbGeoidModelC>(),
                                                        &ClassOf<DbCSCSModelC>(),
                                                        &ClassOf<DbControlPointPairC>()};
    return s_apoAll;
}

void CreateSchema(const std::string& hostPath, const DbJobC* job)
{
    const std::string unfinished = UTL::Unfinished(hostPath);
    // A leftover of an interrupted attempt would make CREATE TABLE fail, because its tables may
    // exist already.
    std::remove(unfinished.c_str());
    try {
        writeSchema(unfinished, job);
        Publish(unfinished, hostPath);
    } catch (const DbErrorC&) {
        // The unfinished file must not take room from a device that may be full.
        std::remove(unfinished.c_str());
        throw;
    }
}

int CheckSchema(SqliteC& database)
{
    const auto version = database.number("PRAGMA user_version");
    // Version 0 is SQLite's default for a file that nobody has numbered, so it is refused here.
    // The test for a newer version comes after these, since `user_version` means something only in
    // a file of ours.
    if (database.number("PRAGMA application_id") != APPLICATION_ID || version < 1 ||
        database.number("PRAGMA page_size") != PAGE_SIZE || isTruncated(database))
        throw DbErrorC(DbErrorC::EK_Damaged, "no job database, or a damaged one");
    if (version > SCHEMA_VERSION)
        throw DbErrorC(DbErrorC::EK_NewerVersion, "the database was made by a newer edition");
    return static_cast<int>(version);
}

void UpgradeSchema(SqliteC& database, int version)
{
    if (version == SCHEMA_VERSION)
        return;
    database.run("BEGIN IMMEDIATE");
    // STEPS counts from 0 and versions from 1: from version 1 to a SCHEMA_VERSION of 3, STEPS[0]
    // and STEPS[1] would run. The new version number is committed together with the steps, so a
    // file cannot claim tables that it lacks.
    for (int step = version; step < SCHEMA_VERSION; ++step)
        database.run(STEPS[step - 1]);
    database.run("PRAGMA user_version=" + std::to_string(SCHEMA_VERSION) + "; COMMIT");
}

}  // namespace ODM
