#pragma once

#include <sqlite3.h>

#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <random>
#include <string>
#include <vector>

namespace ODM {

struct OperationC {
    enum KindT { WRITE, TRUNCATE, SYNC, REMOVE, CONFIRMED } kind;
    std::string file = {};
    size_t offset = 0;
    std::string bytes = {};
};

/** What SQLite does to the files of the recorded path, in its order. Without a path nothing is recorded. */
inline std::string s_recordedPath;
inline std::vector<OperationC> s_record;

inline void record(OperationC operation)
{
    if (!s_recordedPath.empty() && operation.file.starts_with(s_recordedPath))
        s_record.push_back(std::move(operation));
}

/** SQLite's handle of a recorded file. The handle of the system's own file access lies right behind it. */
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

inline int writeFile(sqlite3_file* file, const void* buffer, int size, sqlite3_int64 offset)
{
    record({OperationC::WRITE, RecordedFileC::Of(file).path, static_cast<size_t>(offset),
            std::string(static_cast<const char*>(buffer), static_cast<size_t>(size))});
    return PassC<&sqlite3_io_methods::xWrite>::call(file, buffer, size, offset);
}

inline int truncateFile(sqlite3_file* file, sqlite3_int64 size)
{
    record({OperationC::TRUNCATE, RecordedFileC::Of(file).path, static_cast<size_t>(size)});
    return PassC<&sqlite3_io_methods::xTruncate>::call(file, size);
}

inline int syncFile(sqlite3_file* file, int flags)
{
    record({OperationC::SYNC, RecordedFileC::Of(file).path});
    return PassC<&sqlite3_io_methods::xSync>::call(file, flags);
}

inline constexpr sqlite3_io_methods METHODS = {1,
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

inline sqlite3_vfs* s_poSystem = nullptr;

inline int openFile(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* outFlags)
{
    RecordedFileC& recorded = RecordedFileC::Of(file);
    recorded.base.pMethods = nullptr;
    recorded.path = name ? name : "";
    const int result = s_poSystem->xOpen(s_poSystem, name, recorded.real(), flags, outFlags);
    if (recorded.real()->pMethods)
        recorded.base.pMethods = &METHODS;
    return result;
}

inline int removeFile(sqlite3_vfs*, const char* name, int isSafe)
{
    // A removal for which SQLite does not wait may be undone by the loss of power: it does not count.
    if (isSafe)
        record({OperationC::REMOVE, name});
    return s_poSystem->xDelete(s_poSystem, name, isSafe);
}

/** Makes the recorder the default file access, on which the library builds when it opens its first file. */
inline const int s_registered = [] {
    static sqlite3_vfs s_recorded = *(s_poSystem = sqlite3_vfs_find(nullptr));
    s_recorded.szOsFile += static_cast<int>(sizeof(RecordedFileC));
    s_recorded.zName = "recorded";
    s_recorded.xOpen = openFile;
    s_recorded.xDelete = removeFile;
    return sqlite3_vfs_register(&s_recorded, 1);
}();

/** Files as a loss of power leaves them: writes not synchronised are there whole, in part or not at all. */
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

/** Records the work on a database. Afterwards it puts the files into the state in which a loss of power at
 * any step of that work would have left them. */
class PowerCutC {
public:
    /** Records from now on, until Cut is called. */
    explicit PowerCutC(const std::string& hostPath) : m_sPath(hostPath)
    {
        std::ifstream file(hostPath, std::ios::binary);
        m_sBefore = {std::istreambuf_iterator<char>(file), {}};
        s_record.clear();
        s_recordedPath = hostPath;
    }
    ~PowerCutC() { s_recordedPath.clear(); }

    /** To be called after a commit: nothing that was stored until now may get lost. */
    void Confirm() { s_record.push_back({OperationC::CONFIRMED}); }

    /** Makes about so many cuts. After each it calls `check` with the number of confirmations before the cut.
     * The database must be closed. */
    template <class Check>
    void Cut(size_t cuts, const Check& check)
    {
        s_recordedPath.clear();
        DiskC disk(m_sPath, m_sBefore);
        std::mt19937 random(11);
        int confirmed = 0;
        for (const OperationC& operation : s_record) {
            if (operation.kind == OperationC::CONFIRMED)
                ++confirmed;
            else
                disk.take(operation);
            if (random() % s_record.size() >= cuts)
                continue;
            std::filesystem::remove(m_sPath + "-journal");
            disk.cut(random);
            check(confirmed);
        }
    }

private:
    std::string m_sPath;
    std::string m_sBefore;
};

}  // namespace ODM
