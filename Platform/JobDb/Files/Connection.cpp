/*
 * Treats one directory as a set of job databases, which can be listed, created, removed and
 * measured by name. Connect has to succeed first, since fileOf turns a name into a host path below
 * that directory and throws while there is no connection. A listing collects and sorts the paths
 * in GetFirstDatabaseInfo, and GetNextDatabaseInfo then hands them out one by one. Job details
 * come from the open store if there is one, otherwise from s_knownInfos, a cache shared by all
 * connections that reads a file again when its time or size has changed.
 */
#include <algorithm>
#include <atomic>
#include <filesystem>
#include <map>
#include <thread>

#include "Files/HostFile.h"
#include "Files/Markers.h"
#include "ODM/Codes.h"
#include "ODM/Database.h"
#include "ODM/Transaction.h"
#include "Store/Schema.h"
#include "Store/Store.h"
#include "UTL_Files.h"

namespace ODM {

namespace {

constexpr char STORAGE_TYPE[] = "Talvex_Varlo4";
constexpr char TRAFO_SET_NAME[] = "TRFSET.DAT";
constexpr size_t LONGEST_NAME = 60;

[[noreturn]] void throwMissing(const std::string& name)
{
    throw DbErrorC(DbErrorC::EK_NoDatabase, "no such database: " + name);
}

/** Fills the info from the job's record; throws when the file is none of ours. */
void readInfo(SqliteC& database, DbDatabaseInfoC& info)
{
    // The query reads both tables, since without one of them the job cannot be opened.
    StatementC job(
        database.get(),
        "SELECT name, kind, sub_kind, creation_time, creator, field_party, comment FROM job, meta");
    if (!job.step())
        throw DbErrorC(DbErrorC::EK_Damaged, "no job record");
    info.SetJobName(job.bytes(0));
    info.SetKind(DbJobC::KindT(job.integer(1)));
    info.SetSubKind(DbJobC::SubKindT(job.integer(2)));
    info.SetCreationTime(job.real(3));
    info.SetCreator(job.bytes(4));
    info.SetFieldParty(job.bytes(5));
    info.SetComment(job.bytes(6));
}

/** Remembers what a list of jobs shows of each file that nobody has open. A file is read again only when it
 * has changed: with many jobs, opening all of them for every list takes too long. */
class KnownInfosC {
public:
    /** Reads the files that have changed, unless they are few. Several are read at a time, since most of the
     * time is waiting for the device. */
    void ReadAhead(const std::vector<std::string>& files)
    {
        constexpr size_t FEW = 16;
        constexpr int READERS = 4;
        std::vector<std::string> changed;
        // Open files are left out because GetNextDatabaseInfo reads them through their store and
        // not from this cache.
        for (const std::string& host : files)
            if (!isKnown(host) && !StoreC::Find(host))
                changed.push_back(host);
        // With 15 changed files nothing happens here, and Get reads each one when the listing
        // reaches it; from 16 on the threads start.
        if (changed.size() < FEW)
            return;
        std::vector<KnownT> infos(changed.size());
        // Each next++ gives an index to exactly one thread, so no two threads write the same
        // element of infos.
        std::atomic<size_t> next = 0;
        {
            // The jthread destructors join at the end of this block, so all results are complete
            // before they move into the map. The threads stay away from m_aoKnown, which has no
            // lock.
            std::vector<std::jthread> readers(READERS);
            for (std::jthread& reader : readers)
                reader = std::jthread([&] {
                    for (size_t file = next++; file < changed.size(); file = next++)
                        infos[file] = tryRead(changed[file]);
                });
        }
        for (size_t file = 0; file < changed.size(); ++file)
            m_aoKnown[changed[file]] = std::move(infos[file]);
    }

    /** Throws when the file is none of ours. */
    const DbDatabaseInfoC& Get(const std::string& host)
    {
        // If read throws, no entry is added, because the right side of the assignment is evaluated
        // before the subscript. A later call therefore tries the file again.
        if (!isKnown(host))
            m_aoKnown[host] = read(host);
        return m_aoKnown[host].info;
    }

private:
    struct KnownT {
        std::filesystem::file_time_type time;
        std::uintmax_t size = 0;  // 0: not known
        DbDatabaseInfoC info;
    };

    // Time and size must both match the stored ones. The error_code overloads return failure
    // values instead of throwing, so a file that has vanished simply counts as changed.
    bool isKnown(const std::string& host) const
    {
        const auto known = m_aoKnown.find(host);
        std::error_code error;
        return known != m_aoKnown.end() && known->second.size != 0 &&
               known->second.time == std::filesystem::last_write_time(host, error) &&
               known->second.size == std::filesystem::file_size(host, error);
    }

    static KnownT read(const std::string& host)
    {
        std::error_code error;
        KnownT known;
        // The time is taken before the content: if someone writes during the read, the older time
        // stays here and the next isKnown asks for a new read.
        known.time = std::filesystem::last_write_time(host, error);
        SqliteC database(host, SqliteC::READ_WRITE);
        // One transaction, so that the file is locked only once.
        database.run("BEGIN");
        CheckSchema(database);
        readInfo(database, known.info);
        // Here error still holds the outcome of last_write_time. Without a valid time the size
        // becomes 0, which keeps the entry unknown.
        known.size = error ? 0 : std::filesystem::file_size(host, error);
        return known;
    }

    /** A file that cannot be read stays unknown: Get reads it again and throws the error. This runs in
     * threads, which no exception may leave. */
    static KnownT tryRead(const std::string& host)
    {
        try {
            return read(host);
        } catch (const std::exception&) {
            return {};
        }
    }

    std::map<std::string, KnownT> m_aoKnown;
};

KnownInfosC s_knownInfos;

}  // namespace

bool DbConnectionC::SelectStorageType(const std::string& name) { return name == STORAGE_TYPE; }

// Creates the directory when it is missing. The outcome of the creation is not looked at, as
// is_directory decides. The members change only after that test, so a failed call keeps the
// previous connection.
void DbConnectionC::Connect(const std::string& directory)
{
    const std::string host = UTL::HostPath(directory);
    std::error_code error;
    if (!host.empty())
        std::filesystem::create_directories(host, error);
    if (host.empty() || !std::filesystem::is_directory(host, error))
        throw DbErrorC(DbErrorC::EK_NoDatabase, "no such directory: " + directory);
    m_sAddress = directory;
    m_bConnected = true;
}

void DbConnectionC::Disconnect() { m_bConnected = false; }

// Only a name without a dot gets the extension: "SITE" becomes "SITE" plus DATABASE_EXTENSION,
// while "TRFSET.DAT" stays as it is. A name with a slash or backslash is refused like a missing
// database. The file itself need not exist, which CreateDatabase relies on.
std::string DbConnectionC::fileOf(const std::string& name) const
{
    const bool isPath = name.find_first_of("\\/") != std::string::npos;
    const std::string file = name.find('.') == std::string::npos ? name + DATABASE_EXTENSION : name;
    const std::string host =
        m_bConnected && !name.empty() && !isPath ? UTL::HostPath(m_sAddress + "\\" + file) : "";
    if (host.empty())
        throwMissing(name);
    return host;
}

bool DbConnectionC::GetFirstDatabaseInfo(DbDatabaseInfoC& info, bool)
{
    m_asFiles.clear();
    m_uNext = 0;
    // A card may be pulled out at any moment: no step may throw.
    std::error_code error;
    // Without a connection the empty path sets error at once and the list stays empty. A failure
    // in increment also ends the loop, and the files found so far are kept.
    for (std::filesystem::directory_iterator entry(m_bConnected ? UTL::HostPath(m_sAddress) : "", error), end;
         !error && entry != end; entry.increment(error))
        // Some computers put a file with "._" before its name beside every copy.
        if (HasExtension(entry->path(), DATABASE_EXTENSION) &&
            !entry->path().filename().string().starts_with("._"))
            m_asFiles.push_back(entry->path());
    // A directory iterator promises no order, so sorting gives the listing a stable one.
    std::sort(m_asFiles.begin(), m_asFiles.end());
    s_knownInfos.ReadAhead(m_asFiles);
    return GetNextDatabaseInfo(info);
}

// A file that cannot be read is still listed: it returns true with the file name as job name and
// one of the flags set. False means only that the list is at its end.
bool DbConnectionC::GetNextDatabaseInfo(DbDatabaseInfoC& info)
{
    if (m_uNext >= m_asFiles.size())
        return false;
    const std::string& host = m_asFiles[m_uNext++];
    const std::string name = std::filesystem::path(host).stem();
    info.Clear();
    try {
        // An open file is read through the connection of its store, which also sees its own
        // uncommitted changes; a second connection would not, and could meet a lock.
        if (StoreC* open = StoreC::Find(host))
            readInfo(open->sqlite(), info);
        else
            info = s_knownInfos.Get(host);
    } catch (const std::exception& error) {
        // An exception of another type gives a null pointer here and so counts as damaged, not as
        // newer.
        const auto* const known = dynamic_cast<const DbErrorC*>(&error);
        info.SetJobName(name);
        info.m_bNewer = known && known->GetKind() == DbErrorC::EK_NewerVersion;
        info.m_bDamaged = !info.m_bNewer;
    }
    // Set last, because readInfo does not fill it and the assignment from the cache replaces the
    // whole info.
    info.SetDatabaseName(name);
    return true;
}

const char* DbConnectionC::GetGlobalTrafoSetName() { return TRAFO_SET_NAME; }

// Turns the wanted name in the buffer into one that no file in the connected directory has.
// "Bridge 7.a" becomes "Bridge_7_a", and if that exists, "Bridge_7_a_1", then "Bridge_7_a_2". It
// throws through fileOf when there is no connection.
void DbConnectionC::ProduceUniqueDatabaseName(char (&name)[256]) const
{
    name[sizeof name - 1] = '\0';
    std::string wanted(name);
    for (char& character : wanted) {
        // The test goes byte by byte, so a letter stored in two bytes becomes two underscores.
        // Dots go too; otherwise fileOf would take the rest for an extension.
        const bool isPlain = (character >= 'a' && character <= 'z') ||
                             (character >= 'A' && character <= 'Z') ||
                             (character >= '0' && character <= '9') || character == '-';
        character = isPlain ? character : '_';
    }
    wanted.resize(std::min(wanted.size(), LONGEST_NAME));
    if (wanted.empty())
        wanted = "_";
    std::string unique = wanted;
    // Names that differ only in letter case count as equal: HostPath finds a file in any letter case.
    for (int number = 1; Exists(fileOf(unique)); ++number) {
        const std::string ending = "_" + std::to_string(number);
        // The stem gives way to the number: of 60 characters, 58 remain before "_1" and 57 before
        // "_10", so the limit holds.
        unique = wanted.substr(0, LONGEST_NAME - ending.size()) + ending;
    }
    UTL::UnicodeToAscii(unique, name);
}

void DbConnectionC::CreateDatabase(const DbDatabaseInfoC& info)
{
    const std::string host = fileOf(info.GetDatabaseName());
    if (Exists(host))
        throw DbErrorC(DbErrorC::EK_Storage, "the database exists: " + info.GetDatabaseName());
    DbJobC job;
    job.SetName(info.GetJobName());
    job.SetKind(info.GetKind());
    job.SetSubKind(info.GetSubKind());
    // The markers come after the schema, so none are written when CreateSchema throws.
    CreateSchema(host, &job);
    WriteMarkers(host, info.GetKind());
}

void DbConnectionC::RemoveDatabase(const DbDatabaseInfoC& info)
{
    const std::string host = fileOf(info.GetDatabaseName());
    if (StoreC::Find(host))
        throw DbErrorC(DbErrorC::EK_StillOpen, "the database is open: " + info.GetDatabaseName());
    std::error_code error;
    // remove returns false without an error when there was no such file, which tells a missing
    // database from one that could not be deleted.
    if (!std::filesystem::remove(host, error))
        error ? throw DbErrorC(DbErrorC::EK_Storage, error.message()) : throwMissing(info.GetDatabaseName());
    // SQLite would take a journal left behind for that of a new database with the same name.
    // Usually there is none, so the result is ignored.
    std::filesystem::remove(host + "-journal", error);
    RemoveMarkers(host);
}

unsigned long DbConnectionC::GetSize(const std::string& name) const { return SizeOf(fileOf(name)); }

unsigned long DbConnectionC::GetSizeOfLocalCodelist(const std::string& name) const
{
    // UseConnection gets a pointer to a connection that can be changed, so this const method lends
    // a copy. It is declared before the database and thus outlives it.
    DbConnectionC connection(*this);
    DbDatabaseC database;
    database.UseConnection(&connection);
    database.Open(name, DbDatabaseC::AS_Read);
    return BYTES_OF_RECORD *
           (DbCodeGroupExtentC(&database).Cardinality() + DbCodeDescriptorExtentC(&database).Cardinality() +
            DbCodeAttributeDescriptorExtentC(&database).Cardinality());
}

// Both databases must exist if they are jobs, but Open creates a missing target that has another
// extension. The two counts are required by the import and are not passed on to the caller.
void DbConnectionC::CopyCodelist(const std::string& targetName, const std::string& targetPath,
                                 const std::string& sourceName, const std::string& sourcePath)
{
    DbConnectionC connections[2];
    DbDatabaseC target;
    DbDatabaseC source;
    connections[0].Connect(targetPath);
    connections[1].Connect(sourcePath);
    target.UseConnection(&connections[0]);
    source.UseConnection(&connections[1]);
    target.Open(targetName, DbDatabaseC::AS_Write);
    source.Open(sourceName, DbDatabaseC::AS_Read);
    unsigned long imported = 0;
    unsigned long notImported = 0;
    DbJobC::ImportCodeDescriptors(&source, &target, imported, notImported);
}

void DbConnectionC::CompactGlobalTrafoSet(const std::string& directory)
{
    const std::string target = UTL::HostPath(directory + "\\" + TRAFO_SET_NAME);
    const std::string source = fileOf(TRAFO_SET_NAME);
    if (target.empty() || !Exists(source))
        throwMissing(TRAFO_SET_NAME);
    std::remove(target.c_str());
    SqliteC database(source, SqliteC::READ_WRITE);
    CheckSchema(database);
    // VACUUM INTO writes a compact copy and leaves the source as it is. SQLite refuses a target
    // that already has content, hence the removal above. As a bound value the path needs no
    // quoting.
    StatementC copy(database.get(), "VACUUM INTO ?1");
    copy.bind(1, target);
    copy.run();
}

}  // namespace ODM
