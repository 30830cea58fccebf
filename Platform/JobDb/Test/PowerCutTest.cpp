#include <sqlite3.h>

#include <fstream>
#include <map>
#include <random>

#include "JobTest.h"
#include "Store/Store.h"

namespace ODM {

namespace {

struct OperationC {
    enum KindT { WRITE, TRUNCATE, SYNC, REMOVE, CONFIRMED } kind;
    std::string file = {};
    size_t offset = 0;
    std::string bytes = {};
};

/** What SQLite asks of the disk, in its order; null while nobody writes it down. */
std::vector<OperationC>* s_poRecord = nullptr;

void record(OperationC operation)
{
    if (s_poRecord)
        s_poRecord->push_back(std::move(operation));
}

/** A file of the system below, which stands behind it. */
struct RecordedFileC {
    sqlite3_file base;
    const char* path;

    static RecordedFileC& Of(sqlite3_file* file) { return *reinterpret_cast<RecordedFileC*>(file); }
    sqlite3_file* real() { return reinterpret_cast<sqlite3_file*>(this + 1); }
};

template <auto method>
struct PassC;
template <class... Arguments, int (*sqlite3_io_methods::*method)(sqlite3_file*, Arguments...)>
struct PassC<method> {
    static int call(sqlite3_file* file, Arguments... arguments)
    {
        sqlite3_file* const real = RecordedFileC::Of(file).real();
        return (real->pMethods->*method)(real, arguments...);
    }
};

int writeFile(sqlite3_file* file, const void* buffer, int size, sqlite3_int64 offset)
{
    record({OperationC::WRITE, RecordedFileC::Of(file).path, static_cast<size_t>(offset),
            std::string(static_cast<const char*>(buffer), static_cast<size_t>(size))});
    return PassC<&sqlite3_io_methods::xWrite>::call(file, buffer, size, offset);
}

int truncateFile(sqlite3_file* file, sqlite3_int64 size)
{
    record({OperationC::TRUNCATE, RecordedFileC::Of(file).path, static_cast<size_t>(size)});
    return PassC<&sqlite3_io_methods::xTruncate>::call(file, size);
}

int syncFile(sqlite3_file* file, int flags)
{
    record({OperationC::SYNC, RecordedFileC::Of(file).path});
    return PassC<&sqlite3_io_methods::xSync>::call(file, flags);
}

constexpr sqlite3_io_methods METHODS = {1,
                                        PassC<&sqlite3_io_methods::xClose>::call,
                                        PassC<&sqlite3_io_methods::xRead>::call,
                                        writeFile,
                                        truncateFile,
                                        syncFile,
                                        PassC<&sqlite3_io_methods::xFileSize>::call,
                                        PassC<&sqlite3_io_methods::xLock>::call,
                                        PassC<&sqlite3_io_methods::xUnlock>::call,
                                        PassC<&sqlite3_io_methods::xCheckReservedLock>::call,
                                        PassC<&sqlite3_io_methods::xFileControl>::call,
                                        PassC<&sqlite3_io_methods::xSectorSize>::call,
                                        PassC<&sqlite3_io_methods::xDeviceCharacteristics>::call,
                                        nullptr,
                                        nullptr,
                                        nullptr,
                                        nullptr,
                                        nullptr,
                                        nullptr};

sqlite3_vfs* s_poSystem = nullptr;

int openFile(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags)
{
    RecordedFileC& recorded = RecordedFileC::Of(file);
    recorded.base.pMethods = nullptr;
    recorded.path = name ? name : "";
    const int result = s_poSystem->xOpen(s_poSystem, name, recorded.real(), flags, outFlags);
    if (recorded.real()->pMethods)
        recorded.base.pMethods = &METHODS;
    return result;
}

int removeFile(sqlite3_vfs*, const char* name, int isSafe)
{
    // A removal that nobody waits for may be undone by the loss of power.
    if (isSafe)
        record({OperationC::REMOVE, name});
    return s_poSystem->xDelete(s_poSystem, name, isSafe);
}

/** The library builds on the system that it finds when the first file is opened. */
const int s_registered = [] {
    static sqlite3_vfs s_recorded = *(s_poSystem = sqlite3_vfs_find(nullptr));
    s_recorded.szOsFile += static_cast<int>(sizeof(RecordedFileC));
    s_recorded.zName = "recorded";
    s_recorded.xOpen = openFile;
    s_recorded.xDelete = removeFile;
    return sqlite3_vfs_register(&s_recorded, 1);
}();

/** Files as a loss of power leaves them: what was not synchronised has arrived, or not, or in part. */
class DiskC {
public:
    DiskC(const std::string& file, const std::string& bytes) { m_aoFiles[file] = {bytes, true, {}}; }

    void take(const OperationC& operation)
    {
        FileC& file = m_aoFiles[operation.file];
        if (operation.kind == OperationC::SYNC) {
            for (const OperationC* waiting : file.waiting)
                apply(file.bytes, *waiting, waiting->bytes.size());
            file.waiting.clear();
            file.isThere = true;
        } else if (operation.kind == OperationC::REMOVE) {
            m_aoFiles.erase(operation.file);
        } else {
            file.waiting.push_back(&operation);
        }
    }

    void cut(std::mt19937& random) const
    {
        constexpr size_t SECTOR = 512;
        for (const auto& [path, file] : m_aoFiles) {
            std::string bytes = file.bytes;
            for (const OperationC* waiting : file.waiting)
                if (const auto chance = random() % 3)
                    apply(bytes, *waiting, chance == 1 ? waiting->bytes.size() : random() % 8 * SECTOR);
            if (file.isThere || random() % 2)
                std::ofstream(path, std::ios::binary) << bytes;
            else
                std::filesystem::remove(path);
        }
    }

private:
    struct FileC {
        std::string bytes;
        bool isThere = false;
        std::vector<const OperationC*> waiting;
    };

    static void apply(std::string& bytes, const OperationC& operation, size_t size)
    {
        if (operation.kind == OperationC::TRUNCATE) {
            bytes.resize(operation.offset);
            return;
        }
        const std::string arrived = operation.bytes.substr(0, size);
        bytes.resize(std::max(bytes.size(), operation.offset + arrived.size()));
        bytes.replace(operation.offset, arrived.size(), arrived);
    }

    std::map<std::string, FileC> m_aoFiles;
};

}  // namespace

/** At any step of a few commits, whatever part of the last writes has arrived. */
TEST_F(JobTest, LossOfPowerTakesNothingThatWasCommitted)
{
    constexpr int COMMITS = 6;
    constexpr int POINTS = 25;
    constexpr size_t CUTS = 100;
    const std::string path = hostPath("SITE");
    std::ifstream file(path, std::ios::binary);
    const std::string before{std::istreambuf_iterator<char>(file), {}};
    std::vector<OperationC> operations;
    // With little memory SQLite writes into the file long before the commit.
    StoreC::Find(path)->sqlite().run("PRAGMA cache_size=12");
    s_poRecord = &operations;
    for (int commit = 0; commit < COMMITS; ++commit) {
        {
            WriteC write;
            for (int i = 0; i < POINTS; ++i) {
                addPoint("P" + std::to_string(commit * POINTS + i), commit);
                DbFeatureC::CreateFeature(&job);
            }
        }
        operations.push_back({OperationC::CONFIRMED});
    }
    s_poRecord = nullptr;
    job.Close();

    DiskC disk(path, before);
    std::mt19937 random(11);
    int confirmed = 0;
    for (const OperationC& operation : operations) {
        if (operation.kind == OperationC::CONFIRMED)
            ++confirmed;
        else
            disk.take(operation);
        if (random() % operations.size() >= CUTS)
            continue;
        std::filesystem::remove(path + "-journal");
        disk.cut(random);
        job.Open("SITE", DbDatabaseC::AS_Write);
        const auto points = static_cast<int>(DbTechnicalPointExtentC(&job).Cardinality());
        ASSERT_TRUE(points == confirmed * POINTS || points == (confirmed + 1) * POINTS)
            << points << " after " << confirmed;
        ASSERT_EQ(DbFeatureExtentC(&job).Cardinality(), points);
        ASSERT_EQ(StoreC::Find(path)->sqlite().number("SELECT count(*) FROM pragma_integrity_check WHERE "
                                                      "integrity_check<>'ok'"),
                  0);
        job.Close();
    }
    EXPECT_EQ(confirmed, COMMITS);
    EXPECT_GT(operations.size(), CUTS);
}

}  // namespace ODM
