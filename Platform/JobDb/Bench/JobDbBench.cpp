/*
 * Times the ODM library and plain SQLite on matching work and prints both with their ratio. main
 * fills a temporary folder first: SMALL is an empty job, FULL has s_lPoints points, and a thousand
 * copies of SMALL serve the listing. Each entry of COMPARISONS is then registered twice, the
 * library before SQLite, and that order counts, as the bare storing runs write rows which the
 * library run before them left on the disk. ReporterC collects the times for the closing table. At
 * the end the program starts itself once more to measure the memory of an open list.
 */
#include <benchmark/benchmark.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <fstream>
#include <map>

#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "ODM/Transaction.h"
#include "UTL_Files.h"
#include "UTL_Test.h"

/**
 * The library against the bare SQLite below it, on the same work and in the same run. The bare side has the
 * same tables, rows and durability, and takes its values ready made.
 */
namespace {

using namespace ODM;

long s_lPoints = 100000;
constexpr size_t JOBS = 1000;
constexpr char MANY_JOBS[] = "\\card\\many";

// A failed step ends the whole program, since a benchmark that skipped work would only report a
// good time.
void check(bool holds, const std::string& what)
{
    if (!holds) {
        std::fprintf(stderr, "%s\n", what.c_str());
        std::exit(1);
    }
}

/** Plain SQLite, as anybody would use it. */
class BareC {
public:
    explicit BareC(const std::string& file)
    {
        check(sqlite3_open(file.c_str(), &m_poDatabase) == SQLITE_OK, "bare database does not open");
        // With a rollback journal and EXTRA each commit of new rows waits for the disk, including
        // the folder after the journal is deleted. Weaker settings here would make the ratios for
        // storing meaningless.
        run("PRAGMA journal_mode=DELETE; PRAGMA synchronous=EXTRA; PRAGMA temp_store=MEMORY");
    }
    ~BareC() { sqlite3_close_v2(m_poDatabase); }

    void run(const char* sql)
    {
        check(sqlite3_exec(m_poDatabase, sql, nullptr, nullptr, nullptr) == SQLITE_OK, sql);
    }
    sqlite3_stmt* prepare(const std::string& sql)
    {
        sqlite3_stmt* statement = nullptr;
        check(sqlite3_prepare_v2(m_poDatabase, sql.c_str(), -1, &statement, nullptr) == SQLITE_OK, sql);
        return statement;
    }
    /** Steps through the first rows and reads their first column. */
    size_t count(sqlite3_stmt* statement, size_t most = SIZE_MAX)
    {
        // The limit is tested before the step, so no row beyond it is fetched. The reset ends the
        // reading and lets the caller bind new values to the same statement.
        size_t rows = 0;
        while (rows < most && sqlite3_step(statement) == SQLITE_ROW) {
            benchmark::DoNotOptimize(sqlite3_column_int64(statement, 0));
            ++rows;
        }
        sqlite3_reset(statement);
        return rows;
    }

private:
    sqlite3* m_poDatabase = nullptr;
};

/** The rows of a table, ready to be written again. */
class RowsC {
public:
    RowsC(BareC& from, const std::string& table, const std::string& above)
    {
        // The columns keep the order of the table, which the INSERT without column names relies
        // on. Three columns give "INSERT INTO t VALUES(?,?,?)": the first mark stands already, so
        // the loop starts at 1.
        sqlite3_stmt* rows = from.prepare("SELECT * FROM " + table + " WHERE id>" + above);
        const int columns = sqlite3_column_count(rows);
        m_sInsert = "INSERT INTO " + table + " VALUES(?";
        for (int i = 1; i < columns; ++i)
            m_sInsert += ",?";
        m_sInsert += ")";
        while (sqlite3_step(rows) == SQLITE_ROW) {
            // A column's value is valid only until the next step, so each one is duplicated.
            auto& row = m_apoRows.emplace_back();
            for (int i = 0; i < columns; ++i)
                row.push_back(sqlite3_value_dup(sqlite3_column_value(rows, i)));
        }
        sqlite3_finalize(rows);
    }

    size_t size() const { return m_apoRows.size(); }
    const std::string& insert() const { return m_sInsert; }
    void write(sqlite3_stmt* statement, size_t row) const
    {
        int place = 0;
        for (sqlite3_value* value : m_apoRows[row])
            sqlite3_bind_value(statement, ++place, value);
        check(sqlite3_step(statement) == SQLITE_DONE, "bare row not written");
        sqlite3_reset(statement);
    }

private:
    std::string m_sInsert;
    std::vector<std::vector<sqlite3_value*>> m_apoRows;
};

class JobC {
public:
    explicit JobC(const std::string& name, bool isNew = false)
    {
        connection.Connect("\\card\\bench");
        if (isNew) {
            DbDatabaseInfoC info;
            info.SetDatabaseName(name);
            connection.CreateDatabase(info);
        }
        database.UseConnection(&connection);
        database.Open(name, DbDatabaseC::AS_Write);
    }

    // The database uses the connection; declared second, it is destroyed first.
    DbConnectionC connection;
    DbDatabaseC database;
};

class FolderC {
public:
    FolderC()
    {
        // The function captures this, so the object must stay where it is for as long as paths are
        // asked for. Each root gets the same folder, which is why file() finds the jobs of
        // \card\bench under /bench/.
        UTL::SetRoots([this](const std::string&) { return m_oFolder.path(); });
    }
    std::string file(const std::string& name) const { return m_oFolder.path() + "/bench/" + name + ".xcf"; }
    const std::string& path() const { return m_oFolder.path(); }
    // Overwrites, because two benchmarks write to BARE in turn. It copies the bare file, so the
    // job should be closed by then.
    std::string copy(const std::string& name, const std::string& to) const
    {
        std::filesystem::copy_file(file(name), file(to), std::filesystem::copy_options::overwrite_existing);
        return file(to);
    }

private:
    UTL::TemporaryFolderC m_oFolder;
};

StringC idOf(long number) { return StringC().Format("P%07ld", number); }

/** A GNSS point with all that a measurement brings. */
void storePoint(DbDatabaseC& job, long number)
{
    DbAbstractPointC* point = DbAbstractPointC::CreateAbstractPoint(&job);
    point->SetPointId(idOf(number));
    DbTechnicalPointC* measured = DbTechnicalPointC::CreateTechnicalPoint(&job);
    measured->SetAbstractPoint(point);
    // Spreads the points over rows of a thousand: number 12345 lies at 345, 12. The time below
    // rises with the number, so the point stored last heads the list.
    SDI::PositionC position({3, 1, 1}, {double(number % 1000), double(number / 1000), 400.0});
    position.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
    position.SetInstrumentGroup(SDI::PositionC::GROUP_GNSS);
    position.SetQuality({{1, 0, 0, 1, 0, 1}, 0.01, 7});
    measured->SetPosition(position);
    measured->SetTimeStamp(60000 + 0.0001 * double(number));
    SDI::GPSMeasDataC data;
    data.SetTime({2200, static_cast<unsigned long>(number)});
    data.SetSatInfo(20, 14);
    measured->SetGPSMeasData(data);
}

DbCodeDescriptorRefC codeOf(const DbDatabaseC& job, const StringC& id)
{
    DbCodeDescriptorC probe;
    probe.SetCodeId(id);
    const DbCodeDescriptorSortCriterionC byId(SO_Ascending, DbCodeDescriptorC::SC_CodeId);
    DbCodeDescriptorIteratorC codes;
    check(DbCodeDescriptorExtentC(&job).Find(codes, probe, &byId), "code not found");
    return codes.GetElement();
}

/** The job that all but the storing benchmarks read: points, a line for ten of them, 500 codes. */
void fillJob(DbDatabaseC& job)
{
    constexpr int CODES = 500;
    DbTransactionC transaction;
    transaction.Begin(true, false);
    std::vector<DbCodeDescriptorRefC> codes;
    for (int i = 0; i < CODES; ++i) {
        codes.push_back(DbCodeDescriptorC::CreateCodeDescriptor(&job));
        codes.back()->SetCodeId("C" + std::to_string(i));
        codes.back()->SetIntendedUse(DbCodeDescriptorC::IUK_PointCode);
    }
    for (long i = 0; i < s_lPoints; ++i) {
        storePoint(job, i);
        if (i % 10 == 0) {
            DbFeatureC* line = DbFeatureC::CreateFeature(&job);
            line->SetFeatureId("L" + std::to_string(i));
            line->SetFeatureType(DbFeatureC::FT_Ordinary);
            GMP::RefCountPtrC<GMP::SegmentC> segment = new GMP::LineC;
            segment->SetFromPoint({double(i), 0, 0});
            segment->SetToPoint({double(i), 9, 0});
            GMP::RefCountPtrC<GMP::Polyline2DC> polyline = new GMP::Polyline2DC;
            polyline->AddSegment(segment);
            line->SetGeometry(polyline.get());
        }
    }
    transaction.Checkpoint();
    DbTechnicalPointIteratorC points;
    const DbTechnicalPointExtentC extent(&job);
    // Each fifth measurement gives its point a code, with the codes taking turns: place 0 gets C0,
    // 5 gets C1, 2495 gets C499 and 2500 gets C0 again.
    long number = 0;
    for (extent.SetupIterator(points); points.Not_done(); points.Advance(), ++number)
        if (number % 5 == 0)
            codes[static_cast<size_t>(number / 5 % CODES)]->CreateCodeInstance()->SetOwner(
                points.GetElement()->GetAbstractPoint(), DbCodeInstanceC::COT_AbstractPoint);
    transaction.Commit();
}

// Benchmarks are plain functions that get only the state, so the folder reaches them this way. It
// belongs to main.
FolderC* s_poFolder = nullptr;

/** Rows that the library has written into a copy of the full job, beyond those of the job itself. */
struct NewRowsC {
    explicit NewRowsC(const std::string& file, const std::string& above = "0")
        : bare(file), names(bare, "abstract_point", above), points(bare, "technical_point", above)
    {
    }
    // Must stay the first member, as names and points are read through it while they are
    // initialised.
    BareC bare;
    RowsC names;
    RowsC points;
};

std::string lastId()
{
    BareC full(s_poFolder->file("FULL"));
    // The ids up to here are those of FULL; in a copy that was added to, anything higher is new. A
    // next_id of 501 gives "500".
    sqlite3_stmt* last = full.prepare("SELECT max(next_id) - 1 FROM meta");
    sqlite3_step(last);
    const std::string id = std::to_string(sqlite3_column_int64(last, 0));
    sqlite3_finalize(last);
    return id;
}

void storeSingly(benchmark::State& state)
{
    // Works on a copy so that FULL keeps the content the other benchmarks count on. Numbers go on
    // at s_lPoints, so no point id occurs twice.
    s_poFolder->copy("FULL", "SINGLE");
    JobC job("SINGLE");
    long number = s_lPoints;
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        storePoint(job.database, number++);
        transaction.Commit();
    }
}

void storeSinglyBare(benchmark::State& state)
{
    // Takes the rows that storeSingly has left in SINGLE, so it must run after it and with no more
    // iterations: each pass uses up one row. Row n of names and row n of points belong together,
    // as storePoint makes one of each.
    const NewRowsC rows(s_poFolder->file("SINGLE"), lastId());
    BareC bare(s_poFolder->copy("FULL", "BARE"));
    sqlite3_stmt* name = bare.prepare(rows.names.insert());
    sqlite3_stmt* point = bare.prepare(rows.points.insert());
    size_t row = 0;
    for (auto _ : state) {
        bare.run("BEGIN IMMEDIATE");
        rows.names.write(name, row);
        rows.points.write(point, row++);
        bare.run("COMMIT");
    }
}

void storeTogether(benchmark::State& state)
{
    // Made once outside the timing, so it suits a single iteration; a second would store the same
    // point ids again.
    JobC job("BULK", true);
    for (auto _ : state) {
        DbTransactionC transaction;
        transaction.Begin(true, false);
        for (long i = 0; i < s_lPoints; ++i)
            storePoint(job.database, i);
        transaction.Commit();
    }
}

void storeTogetherBare(benchmark::State& state)
{
    const NewRowsC rows(s_poFolder->file("BULK"));
    {
        // The job is closed at the end of this statement, before its file is copied. The copy has
        // the tables but no points, so the ids of the points in BULK are free.
        JobC("EMPTY", true);
    }
    BareC bare(s_poFolder->copy("EMPTY", "BARE"));
    sqlite3_stmt* name = bare.prepare(rows.names.insert());
    sqlite3_stmt* point = bare.prepare(rows.points.insert());
    for (auto _ : state) {
        bare.run("BEGIN IMMEDIATE");
        for (size_t i = 0; i < rows.names.size(); ++i) {
            rows.names.write(name, i);
            rows.points.write(point, i);
        }
        bare.run("COMMIT");
    }
}

constexpr int PAGE = 12;

/** The list as the instrument shows it: one measurement a point, the latest first. */
void selectMainPoints(const DbDatabaseC& job, DbTechnicalPointIteratorC& points)
{
    DbTechnicalPointFilterListC filters;
    filters.AppendFilter(DbTechPointStatusFilterC(0, 1));
    filters.AppendFilter(DbTechPointMainPointFilterC());
    const DbTechnicalPointSortCriterionC latest(SO_Descending, DbTechnicalPointC::SC_TimeStamp);
    DbTechnicalPointExtentC(&job).Select(&filters, &latest, points);
}

void openList(benchmark::State& state)
{
    for (auto _ : state) {
        JobC job("FULL");
        DbTechnicalPointIteratorC points;
        selectMainPoints(job.database, points);
        for (int i = 0; i < PAGE; ++i, points.Advance())
            benchmark::DoNotOptimize(points.GetElement()->GetAbstractPoint()->GetPointId().GetLength());
    }
}

void openListBare(benchmark::State& state)
{
    for (auto _ : state) {
        BareC bare(s_poFolder->file("FULL"));
        // Keeps a measurement if its point has no other one, also with status bit 1 clear, that
        // has a lower class, or the same class and a higher id. Of ids 7 and 9, both of class 35,
        // 9 stays; an id 4 of class 3 would beat both.
        sqlite3_stmt* rows =
            bare.prepare("SELECT * FROM technical_point t WHERE status & 1=0 AND NOT EXISTS(SELECT 1 FROM "
                         "technical_point b "
                         "WHERE b.abstract_point=t.abstract_point AND b.id<>t.id AND b.status & 1=0 AND "
                         "b.class<=t.class AND "
                         "(b.class<t.class OR b.id>t.id)) ORDER BY time_stamp DESC, id DESC");
        check(bare.count(rows, PAGE) == PAGE, "page too short");
        sqlite3_finalize(rows);
    }
}

void makeManyJobs()
{
    DbConnectionC connection;
    // Connect comes first, as copy_file does not make folders. The files are then copied without
    // the library, which leaves reading them to listJobs.
    connection.Connect(MANY_JOBS);
    const std::string folder = UTL::HostPath(MANY_JOBS) + "/";
    for (size_t i = 0; i < JOBS; ++i)
        std::filesystem::copy_file(s_poFolder->file("SMALL"), folder + std::to_string(i) + ".xcf");
}

/** Reads the names of all jobs of a folder that nobody has listed yet. */
void listJobs(benchmark::State& state)
{
    for (auto _ : state) {
        DbConnectionC connection;
        connection.Connect(MANY_JOBS);
        DbDatabaseInfoC info;
        size_t jobs = 0;
        for (bool more = connection.GetFirstDatabaseInfo(info); more;
             more = connection.GetNextDatabaseInfo(info))
            jobs += !info.GetSemanticFailureFlag();
        check(jobs == JOBS, "jobs are missing in the list");
    }
}

void listJobsBare(benchmark::State& state)
{
    for (auto _ : state)
        for (size_t i = 0; i < JOBS; ++i) {
            // The inner brackets make a std::string first; without them two character arrays would
            // be added, which does not compile. Number 7 becomes \card\many\7.xcf.
            BareC bare(UTL::HostPath(MANY_JOBS + ("\\" + std::to_string(i)) + ".xcf"));
            sqlite3_stmt* job = bare.prepare("SELECT name FROM job");
            check(bare.count(job) == 1, "no job record");
            sqlite3_finalize(job);
        }
}

void selectFiltered(benchmark::State& state)
{
    JobC job("FULL");
    DbTechPointCodeDescriptorFilterC codes;
    // Looked up before the loop, so the search for the codes is not timed. C0 to C249 are half of
    // the 500 codes.
    for (int i = 0; i < 250; ++i)
        codes.AppendCodeDescriptor(codeOf(job.database, "C" + std::to_string(i)));
    DbTechPointRectangleFilterC rectangle;
    // Only the first ordinate is cut: it runs from 0 to 999, so about half of the points pass,
    // while the second stays far below its limit.
    rectangle.AppendRectangle({{0, 0, 0}, {500, double(s_lPoints), 0}, {3, 1, 0}});
    const DbTechnicalPointSortCriterionC byId(SO_Ascending, DbTechnicalPointC::SC_PointId);
    double time = 0;
    for (auto _ : state) {
        DbTechnicalPointFilterListC filters;
        filters.AppendFilter(DbTechPointIdFilterC("P*5", true));
        filters.AppendFilter(codes);
        filters.AppendFilter(DbTechPointCoordinateClassFilterC(32));
        filters.AppendFilter(rectangle);
        // The range differs each time: otherwise the library would answer with the
        // selection that it knows already.
        filters.AppendFilter(DbTechPointTimeRangeFilterC(time -= 1, 99999));
        DbTechnicalPointIteratorC points;
        DbTechnicalPointExtentC(&job.database).Select(&filters, &byId, points);
        points.Reset(true);
        check(points.Not_done(), "nothing selected");
    }
}

void selectFilteredBare(benchmark::State& state)
{
    BareC bare(s_poFolder->file("FULL"));
    // Unique ids of the first 250 codes: fillJob stores the codes first, behind the job record with id 1.
    std::string codes = "2";
    for (int id = 3; id < 252; ++id)
        codes += "," + std::to_string(id);
    for (auto _ : state) {
        sqlite3_stmt* rows = bare.prepare(
            "SELECT id FROM technical_point WHERE status & 1=0 AND point_id GLOB 'P*5' AND class=35 AND "
            "frame=1 "
            "AND north BETWEEN 0 AND 500 AND east BETWEEN 0 AND 1e9 AND time_stamp BETWEEN 0 AND 99999 "
            "AND abstract_point IN (SELECT owner FROM code_instance WHERE owner_type=1 AND descriptor IN (" +
            codes + ")) ORDER BY point_id, id");
        check(bare.count(rows) > 0, "nothing selected");
        sqlite3_finalize(rows);
    }
}

void step(benchmark::State& state)
{
    JobC job("FULL");
    DbTechnicalPointIteratorC points;
    selectMainPoints(job.database, points);
    // Advances without asking Not_done, so the list must have more rows than the benchmark has
    // iterations: 20000, against one row for each of the 100000 points by default.
    for (auto _ : state) {
        points.Advance();
        benchmark::DoNotOptimize(points.GetElement()->GetPosition().GetOrd1());
    }
}

void stepBare(benchmark::State& state)
{
    BareC bare(s_poFolder->file("FULL"));
    sqlite3_stmt* row = bare.prepare("SELECT * FROM technical_point WHERE id=?");
    long id = 1000;
    for (auto _ : state) {
        sqlite3_bind_int64(row, 1, ++id);
        bare.count(row);
    }
}

void find(benchmark::State& state)
{
    JobC job("FULL");
    DbTechnicalPointIteratorC points;
    selectMainPoints(job.database, points);
    const DbTechnicalPointSortCriterionC byId(SO_Ascending, DbTechnicalPointC::SC_PointId);
    const DbTechnicalPointExtentC extent(&job.database);
    long number = 0;
    DbAbstractPointC name;
    DbTechnicalPointC probe;
    for (auto _ : state) {
        // Steps of 7919, a prime, scatter the searches over the job and reach each number once
        // before any repeats, unless s_lPoints is a multiple of it: 7919, 15838 and so on, and
        // with 100000 points the 13th is 102947 - 100000 = 2947.
        name.SetPointId(idOf(number = (number + 7919) % s_lPoints));
        probe.SetAbstractPoint(&name);
        check(extent.Find(points, probe, &byId), "point not found");
    }
}

void findBare(benchmark::State& state)
{
    BareC bare(s_poFolder->file("FULL"));
    sqlite3_stmt* row = bare.prepare("SELECT id FROM technical_point WHERE point_id=?");
    long number = 0;
    for (auto _ : state) {
        const std::string id = idOf(number = (number + 7919) % s_lPoints).ToNarrow();
        // SQLITE_STATIC means that no copy is made; id lives until the end of the pass, and count
        // has stepped and reset by then.
        sqlite3_bind_text(row, 1, id.c_str(), -1, SQLITE_STATIC);
        check(bare.count(row) == 1, "point not found");
    }
}

// One line of the closing table. must is text for the reader and is not compared with the times.
struct ComparisonC {
    const char* name;
    const char* must;
    int iterations;
    void (*library)(benchmark::State&);
    void (*bare)(benchmark::State&);
};

constexpr ComparisonC COMPARISONS[] = {
    {"store a point, each committed", "1.3 times", 300, storeSingly, storeSinglyBare},
    {"store all in one transaction", "3 times", 1, storeTogether, storeTogetherBare},
    {"list 1,000 jobs for the first time", "200 ms", 1, listJobs, listJobsBare},
    {"open the job, first page of its list", "50 ms", 20, openList, openListBare},
    {"select by id pattern, code, class, rectangle", "100 ms, 2 times", 10, selectFiltered,
     selectFilteredBare},
    {"one row forward", "0.1 ms", 20000, step, stepBare},
    {"find by point id", "0.1 ms", 20000, find, findBare},
};

class ReporterC : public benchmark::ConsoleReporter {
public:
    void ReportRuns(const std::vector<Run>& runs) override
    {
        ConsoleReporter::ReportRuns(runs);
        // function_name is the registered name, such as "find by point id/library", without the
        // suffixes for iterations and real time. Finalize builds the same keys. Times are in the
        // unit of the run, here milliseconds.
        for (const Run& run : runs)
            m_adTimes[run.run_name.function_name] = run.GetAdjustedRealTime();
    }

    void Finalize() override
    {
        std::printf("\n%-46s %11s %11s %6s   %s\n", (std::to_string(s_lPoints) + " points").c_str(),
                    "library ms", "SQLite ms", "ratio", "at most");
        for (const ComparisonC& one : COMPARISONS) {
            // A benchmark that was filtered out has no entry; operator[] gives 0 for it and its
            // line is dropped.
            const double library = m_adTimes[std::string(one.name) + "/library"];
            const double bare = m_adTimes[std::string(one.name) + "/SQLite"];
            if (library > 0 && bare > 0)
                std::printf("%-46s %11.4f %11.4f %6.2f   %s\n", one.name, library, bare, library / bare,
                            one.must);
        }
    }

private:
    std::map<std::string, double> m_adTimes;
};

/** Megabytes that the process holds. */
double memory()
{
    // statm counts in pages, total size first and resident second: 25000 pages of 4096 bytes are
    // 102.4 MB.
    long total = 0;
    long resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/** Prints how much memory an open list takes. Runs in a process of its own, whose
 * memory nothing has touched before. */
void printMemoryOfList(const std::string& folder)
{
    UTL::SetRoots([&](const std::string&) { return folder; });
    // Stays open so that what the library needs for any job is already counted in before.
    JobC empty("SMALL");
    const double before = memory();
    JobC job("FULL");
    DbTechnicalPointIteratorC points;
    selectMainPoints(job.database, points);
    points.Reset(true);
    for (int i = 0; i < PAGE; ++i, points.StepBack())
        benchmark::DoNotOptimize(points.GetElement()->GetPosition().GetOrd1());
    std::printf("%-46s %8.1f MB %18s   64 MB\n", "memory with the list open, above an empty job",
                memory() - before, "");
}

/** Takes an option out of the arguments when it stands first, and answers its value; otherwise null. */
const char* takeOption(const char* name, int& count, char**& arguments)
{
    const size_t length = std::strlen(name);
    if (count < 2 || std::strncmp(arguments[1], name, length) != 0)
        return nullptr;
    const char* value = arguments[1] + length;
    // Moves the program's name over the option and the array one place on: {prog, --points=5, --x}
    // turns into {prog, --x}. value stays valid, as it points into the text of the option itself.
    arguments[1] = arguments[0];
    ++arguments;
    --count;
    return value;
}

}  // namespace

/** --points=N makes a job of N points; all other options are those of Google Benchmark. */
int main(int count, char** arguments)
{
    if (const char* folder = takeOption("--memory=", count, arguments)) {
        printMemoryOfList(folder);
        return 0;
    }
    // Only the first argument is looked at, so --points must stand before the options of Google
    // Benchmark.
    if (const char* points = takeOption("--points=", count, arguments))
        s_lPoints = std::atol(points);
    benchmark::Initialize(&count, arguments);
    FolderC folder;
    s_poFolder = &folder;
    {
        // A temporary, closed again before makeManyJobs copies its file.
        JobC("SMALL", true);
    }
    {
        JobC full("FULL", true);
        fillJob(full.database);
    }
    makeManyJobs();
    for (const ComparisonC& one : COMPARISONS)
        for (const auto& [side, work] : {std::pair("/library", one.library), std::pair("/SQLite", one.bare)})
            benchmark::RegisterBenchmark((std::string(one.name) + side).c_str(), work)
                ->Iterations(one.iterations)
                ->Unit(benchmark::kMillisecond)
                ->UseRealTime();
    ReporterC reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    // Otherwise lines still in the buffer could come out behind those of the child.
    std::fflush(stdout);
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").string();
    return std::system(("\"" + program + "\" --memory=" + folder.path()).c_str());
}
