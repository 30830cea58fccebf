/*
 * Turns instrument paths into host paths, works on them with the standard library and UTL helpers,
 * and translates the outcome into RC codes. An empty host path means that the path cannot be used,
 * and is answered with RC_NA. A search reads its whole folder in the first call and then hands out
 * stored entries, so it does not notice later changes. Two constant tables lead from folder ids
 * and file names to folders, which are made when their path is asked for. The iterator at the end
 * builds on the same search and keeps its own copy of the results.
 */
#include "BSS_Files.h"

#include "CPI_Files.h"
#include "CPI_Results.h"
#include "Files/Search.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>

namespace fs = std::filesystem;

namespace BSS::HAL {

namespace {

/** The instrument sets where the memory devices are on the host, so it has to exist first. */
std::string hostPath(const std::string& path)
{
    SIM::InstrumentC::Instance();
    return UTL::HostPath(path);
}

long resultOf(const std::error_code& error) { return error ? CPI::RCE::RC_FAILED : RC_OK; }

/** Asks the host once: a folder may hold tens of thousands of files. */
FILEINFO describe(const std::string& path)
{
    FILEINFO info;
    info.name = fs::path(path).filename();
    struct stat status;
    // When the host cannot answer, for instance because the file has just vanished, the entry
    // keeps its name with size 0 and no attribute instead of ending the search.
    if (stat(path.c_str(), &status) != 0)
        return info;
    if (S_ISDIR(status.st_mode))
        info.attribute = FILEINFO::DIRECTORY;
    else
        info.size = static_cast<std::uint64_t>(status.st_size);
    // Seconds and nanoseconds are joined to milliseconds: 12 s and 345000000 ns give 12000 + 345 =
    // 12345.
    constexpr long SECOND = 1000, MILLISECOND = 1000000;
    info.modified =
        TIM::GpsC::fromUnixTime(status.st_mtim.tv_sec * SECOND + status.st_mtim.tv_nsec / MILLISECOND);
    // The host keeps no time of creation.
    info.created = info.modified;
    return info;
}

/** Gives the host paths of a file and of its target. RC_OK when the target may be written. */
long findPair(const std::string& from, const std::string& to, bool overwrite, std::string& source,
              std::string& target)
{
    source = hostPath(from);
    target = hostPath(to);
    std::error_code error;
    // The error_code overload keeps exists from throwing. A source that cannot be examined counts
    // as missing.
    if (source.empty() || target.empty() || !fs::exists(source, error))
        return CPI::RC_NA;
    return !overwrite && fs::exists(target, error) ? CPI::RCE::RC_NOTOK : RC_OK;
}

}  // namespace

const char* PathMapC::getRootPath(int device)
{
    constexpr const char* ROOTS[] = {"\\Internal\\", "\\Card\\", "\\System\\", "\\Application\\"};
    // The device number is the index, so the order of ROOTS has to follow MemDeviceType. MEM_NONE
    // (255) lies outside and gives the empty string, never null, which callers may put straight
    // into a std::string.
    return device >= 0 && device < int(std::size(ROOTS)) ? ROOTS[device] : "";
}

std::uint64_t PathMapC::getCFCardSpace() { return SIM::InstrumentC::Instance().memory().size(MEM_CARD); }

long PathMapC::makeDir(const std::string& path)
{
    const std::string host = hostPath(path);
    if (host.empty())
        return CPI::RC_NA;
    std::error_code error;
    // create_directories returns false without an error when the folder was there before. That
    // case becomes RC_NOTOK, which getPath below accepts as success.
    const bool made = fs::create_directories(host, error);
    return error ? CPI::RCE::RC_FAILED : made ? RC_OK : CPI::RCE::RC_NOTOK;
}

long PathMapC::removeDir(const std::string& path)
{
    const std::string host = hostPath(path);
    std::error_code error;
    return host.empty() || !fs::is_directory(host, error) ? CPI::RC_NA : resultOf(UTL::Remove(host));
}

long PathMapC::removeFile(const std::string& path)
{
    const std::string host = hostPath(path);
    std::error_code error;
    // A missing path is not a directory either, so it passes this test and the result of
    // UTL::Remove decides. Only folders and unusable paths get RC_NA here.
    return host.empty() || fs::is_directory(host, error) ? CPI::RC_NA : resultOf(UTL::Remove(host));
}

long PathMapC::renameFile(const std::string& from, const std::string& to, bool overwrite)
{
    std::string source, target;
    const long result = findPair(from, to, overwrite, source, target);
    return result == RC_OK ? resultOf(UTL::Publish(source, target)) : result;
}

long PathMapC::copyFile(const std::string& from, const std::string& to, bool overwrite)
{
    std::string source, target;
    if (const long result = findPair(from, to, overwrite, source, target); result != RC_OK)
        return result;
    std::error_code error;
    // When both paths lead to the same file there is nothing to copy, and the file is not written
    // over itself. For a target that does not exist yet equivalent gives false, and the copy goes
    // ahead.
    return fs::equivalent(source, target, error) ? RC_OK : resultOf(UTL::CopyFile(source, target));
}

long PathMapC::setFileWriteable(const std::string& path)
{
    const std::string host = hostPath(path);
    if (host.empty())
        return CPI::RC_NA;
    std::error_code error;
    // The option add keeps the other permission bits; without it they would be replaced by
    // owner_write alone. A missing file shows up as an error here and gives RC_FAILED, not RC_NA.
    fs::permissions(host, fs::perms::owner_write, fs::perm_options::add, error);
    return resultOf(error);
}

long PathMapC::fileAccess(const std::string& path, int access)
{
    const std::string host = hostPath(path);
    std::error_code error;
    if (host.empty() || !fs::exists(host, error))
        return CPI::RC_NA;
    // Any access value other than ACCESS_DIRECTORY asks for something that is not a folder. The
    // wrong kind is answered like a missing path.
    return fs::is_directory(host, error) == (access == ACCESS_DIRECTORY) ? RC_OK : CPI::RC_NA;
}

long PathMapC::findFirstFile(const std::string& pattern, FileSearchC& search, FILEINFO& found)
{
    search = {};
    const PartsT parts = parseFilePath(pattern);
    // Works because the directory is the unchanged beginning of the pattern: "\Card\Data\*.txt"
    // has the directory "\Card\Data\" of 11 characters, which leaves "*.txt".
    const std::string name = pattern.substr(parts.directory.size());
    const std::string folder = hostPath(parts.directory);
    if (folder.empty())
        return CPI::RC_NA;
    for (const std::string& path : SearchFolder(folder, name))
        search.m_aFound.push_back(describe(path));
    // The first result comes from the same place as the later ones, so a search without a match
    // gives RC_NA and leaves `found` as it was.
    return findNextFile(search, found);
}

long PathMapC::findNextFile(FileSearchC& search, FILEINFO& found)
{
    // Also true for a new or closed search, where both sides are 0. At the end the position stays
    // put, so further calls keep giving RC_NA.
    if (search.m_ulNext == search.m_aFound.size())
        return CPI::RC_NA;
    found = search.m_aFound[search.m_ulNext++];
    return RC_OK;
}

long PathMapC::findClose(FileSearchC& search)
{
    search = {};
    return RC_OK;
}

PathMapC::PartsT PathMapC::parseFilePath(const std::string& path)
{
    std::string drive;
    PartsT parts;
    UTL::SplitPath(path, drive, parts.directory, parts.name, parts.extension);
    // The drive goes back in front so that the directory stays a true prefix of the path; both
    // searches cut the name off by its length.
    parts.directory = drive + parts.directory;
    // Turns ".txt" into "txt". On an empty extension erase does nothing.
    parts.extension.erase(0, 1);
    return parts;
}

}  // namespace BSS::HAL

namespace CDT::FIL {

namespace {

// `folder` is relative to the root of a device and ends with "\"; nullptr means that the id has an
// extension but no folder. `extension` is never null, only empty.
struct FolderT {
    int id;
    const char* folder;
    const char* extension;
};

constexpr FolderT FOLDERS[] = {
    {PATH_CONFIG, "Config\\", "xfg"},
    {PATH_GEOID, "Gps\\Geoid\\", "gem"},
    {PATH_JOB, "JDF\\", "xcf"},
    {PATH_COORDINATE_SYSTEMS, "JDF\\", "xcf"},
    {PATH_CODELIST, "Code\\", "xcf"},
    {PATH_RSF, "Rsf\\", "rsf"},
    {PATH_CSCS, "Gps\\Cscs\\", "csc"},
    {PATH_APPLICATION, "System\\Appl\\", "app"},
    {PATH_LANGUAGE, "System\\Lang\\", "lng"},
    {PATH_FORMAT, "Convert\\", "frt"},
    {PATH_PZ90, "Gps\\Pz90\\", ""},
    {PATH_ZIP, nullptr, "zip"},
    {PATH_TRANSFER, "Transfer\\", ""},
    {PATH_COORDINATE_SYSTEM_DATABASE, "System\\CrdSys\\", ""},
    {PATH_GPS, "Gps\\", ""},
    {PATH_DATA, "Data\\", ""},
    {PATH_RADIO, "Config\\Radio\\", "rcf"},
    {PATH_SYSTEM, "System\\", ""},
    {PATH_DEBUG, "DBG\\", ""},
};

// `files` is a pattern for FitsPattern, `folder` a PathIdT or 0. PATH_ZIP must not be used here,
// because findFolder builds a string from the folder's name, which is null for that id.
struct KeptT {
    const char* files;
    int folder;
};

/** The folder for files of a name, 0 for none. Special names stand before the general ones that fit them,
 * too. */
constexpr KeptT KEPT[] = {
    {"almanac.sys", PATH_GPS},   {"list.ant", PATH_GPS},
    {"*.asc", PATH_DATA},        {"list.a*", 0},
    {"trfset.dat", PATH_JOB},    {"trfset.dat", PATH_PZ90},
    {"debug.def", PATH_DEBUG},   {"system.ram", PATH_SYSTEM},
    {"*.gem", PATH_GEOID},       {"*.csc", PATH_CSCS},
    {"*.frt", PATH_FORMAT},      {"*.rsf", PATH_RSF},
    {"*.xfg", PATH_CONFIG},      {"*.rcf", PATH_RADIO},
    {"*.fil", PATH_GPS},         {"*.lng", PATH_LANGUAGE},
    {"*.app", PATH_APPLICATION}, {"*.dll", PATH_APPLICATION},
    {"*.cst", PATH_DATA},        {"*.csv", PATH_DATA},
    {"*.dxf", PATH_DATA},        {"*.log", PATH_DATA},
    {"*.txt", PATH_DATA},        {"*.txt", PATH_APPLICATION},
    {"*.fw", PATH_SYSTEM},       {"*.key", PATH_SYSTEM},
    {"*.a*", PATH_SYSTEM},       {"*.s*", PATH_SYSTEM},
};

const FolderT* find(int id)
{
    const FolderT* place = std::ranges::find(FOLDERS, id, &FolderT::id);
    return place == std::end(FOLDERS) ? nullptr : place;
}

}  // namespace

long PathMapC::getPath(int device, int id, std::string& path)
{
    // Cleared first, so that every failure below leaves an empty path.
    path.clear();
    const FolderT* folder = find(id);
    const std::string root = BSS::HAL::PathMapC::getRootPath(device);
    if (!folder || !folder->folder || root.empty())
        return CPI::RC_NA;
    // Device 1 with PATH_GEOID gives "\Card\" + "Gps\Geoid\" = "\Card\Gps\Geoid\".
    const std::string wanted = root + folder->folder;
    const long made = BSS::HAL::PathMapC::makeDir(wanted);
    if (made != RC_OK && made != CPI::RCE::RC_NOTOK)
        return CPI::RC_NA;
    path = wanted;
    return RC_OK;
}

long PathMapC::getPath(int device, int id, char* path, std::size_t size)
{
    std::string found;
    const long result = getPath(device, id, found);
    // Runs after a failure too, and then passes on the empty path.
    UTL::UnicodeToAscii(found, path, size);
    return result;
}

// Goes through KEPT in order and remembers the first pattern that fits, but a later one wins when
// its folder's last part is `comesIn`. "trfset.dat" first fits PATH_JOB; arriving in "Pz90" it
// goes on to PATH_PZ90, whose "\Gps\Pz90\" fits "*\Pz90\". Without `comesIn` it stays with
// PATH_JOB.
int PathMapC::findFolder(const std::string& file, const std::string& comesIn)
{
    const KeptT* first = nullptr;
    for (const KeptT& kept : KEPT) {
        if (!FitsPattern(file, kept.files))
            continue;
        const FolderT* const folder = find(kept.folder);
        // The "\" in front lets top folders such as "JDF\" fit as well, and makes `comesIn` match
        // a whole folder name, not just its end. An entry with folder 0 finds no FolderT and can
        // only be the fallback.
        if (folder && !comesIn.empty() &&
            FitsPattern(std::string("\\") + folder->folder, "*\\" + comesIn + "\\"))
            return kept.folder;
        first = first ? first : &kept;
    }
    return first ? first->folder : 0;
}

const char* PathMapC::getFileExtension(int id)
{
    const FolderT* folder = find(id);
    return folder ? folder->extension : "";
}

}  // namespace CDT::FIL

namespace CPI {

namespace {

// Takes the time by value, because toTimeBase changes the object and the stored file information
// has to stay as it is.
double localDays(BSS::TIM::TimeC time)
{
    time.toTimeBase(BSS::TIM::TIMEBASE_LOCAL);
    return BSS::TIM::ModJulC(time).getDays();
}

}  // namespace

double FileInfoC::GetCreationTime() const { return localDays(m_oInfo.created); }

double FileInfoC::GetModificationTime() const { return localDays(m_oInfo.modified); }

long FileIteratorC::FindFirst(const std::string& mask, FileInfoC& info)
{
    m_aFound.clear();
    m_ulNext = 0;
    const std::string directory = BSS::HAL::PathMapC::parseFilePath(mask).directory;
    const std::string name = mask.substr(directory.size());
    const bool all = name == "*.*" || name == "*";
    // SearchFolder leaves out names that begin with a dot, so these two are added by hand, and
    // only for a mask that matches everything in an existing folder. An empty folder therefore
    // still gives two entries.
    if (all && BSS::HAL::PathMapC::fileAccess(directory, BSS::HAL::PathMapC::ACCESS_DIRECTORY) == RC_OK)
        for (const char* parent : {".", ".."})
            m_aFound.push_back({parent, BSS::HAL::FILEINFO::DIRECTORY, 0, {}, {}});
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO found;
    for (long result = BSS::HAL::PathMapC::findFirstFile(mask, search, found); result == RC_OK;
         result = BSS::HAL::PathMapC::findNextFile(search, found))
        m_aFound.push_back(found);
    return FindNext(info);
}

long FileIteratorC::FindNext(FileInfoC& info)
{
    if (m_ulNext == m_aFound.size())
        return RC_NA;
    info.m_oInfo = m_aFound[m_ulNext++];
    return RC_OK;
}

}  // namespace CPI
