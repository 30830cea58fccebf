/*
 * Stocks the instrument's memory with files that lie beside the program, and holds that folder for
 * one process at a time. DataFolderC makes the folder and keeps it locked until it is destroyed.
 * deliverFiles copies whole folders that are missing, then has renewFormats compare single formats
 * with a record of the last delivery.
 */
#include "DataFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

#include "UTL_Files.h"

namespace fs = std::filesystem;

namespace {

/** What stands in the file; empty when there is none. */
std::string textOf(const fs::path& file)
{
    std::ostringstream text;
    text << std::ifstream(file, std::ios::binary).rdbuf();
    return text.str();
}

void copyFolder(const fs::path& from, const fs::path& to)
{
    // Leftovers of an interrupted copy go first, because fs::copy fails on files that exist
    // already. Each call resets error, so the test below sees the result of the copy alone.
    std::error_code error;
    const std::string unfinished = UTL::Unfinished(to);
    fs::remove_all(unfinished, error);
    fs::create_directories(unfinished, error);
    fs::copy(from, unfinished, error);
    if (!error)
        UTL::Publish(unfinished, to);
}

}  // namespace

void renewFormats(const fs::path& delivered, const fs::path& folder)
{
    const fs::path lastDelivered = folder / "Delivered";
    bool isOther = false;
    std::error_code error;
    for (const fs::directory_entry& format : fs::directory_iterator(delivered, error)) {
        const fs::path name = format.path().filename();
        const std::string last = textOf(lastDelivered / name);
        if (last == textOf(format))
            continue;
        isOther = true;
        // Say a format was delivered as "A" and is now "B": a file that still reads "A" is
        // replaced, one that reads "C" stays, and one that was removed stays away, since last is
        // not empty.
        const bool isOurs = fs::exists(folder / name) ? textOf(folder / name) == last : last.empty();
        // Leaving here keeps the old record in Delivered, so the next call finds the same
        // difference again.
        if (isOurs && UTL::CopyFile(format.path(), folder / name))
            return;
    }
    if (isOther)
        copyFolder(delivered, lastDelivered);
}

void deliverFiles(const fs::path& memory)
{
    std::error_code error;
    const fs::path program = fs::read_symlink("/proc/self/exe", error).parent_path();
    const fs::path models = memory / "System/Gps/Geoid", formats = memory / "System/Convert";
    if (!fs::exists(models))
        copyFolder(program / "models", models);
    if (!fs::exists(formats))
        copyFolder(program / "formats", formats);
    renewFormats(program / "formats", formats);
}

DataFolderC::DataFolderC(const std::string& wanted) : m_sPath(wanted), m_bFresh(wanted.empty())
{
    if (m_bFresh) {
        m_sPath = (std::filesystem::temp_directory_path() / "instrument-XXXXXX").string();
        if (!mkdtemp(m_sPath.data()))
            throw std::runtime_error("The instrument's memory cannot be made in " +
                                     std::filesystem::temp_directory_path().string() + ": " +
                                     std::strerror(errno) + ".");
    }
    try {
        take();
    } catch (...) {
        // The destructor does not run for an object whose constructor throws.
        close(m_iLock);
        throw;
    }
}

void DataFolderC::take()
{
    std::error_code error;
    std::filesystem::create_directories(m_sPath, error);
    if (error)
        throw std::runtime_error("The folder " + m_sPath + " cannot be made: " + error.message() + ".");
    const std::string file = m_sPath + "/lock";
    m_iLock = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
    // LOCK_NB makes flock answer at once instead of waiting for the other holder.
    if (m_iLock >= 0 && flock(m_iLock, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error("Another instrument is running with the memory in " + m_sPath + ".");
    // Room that the instrument needs to start; better to know now than to lose settings later.
    constexpr off_t NEEDED = 1 << 20;
    // posix_fallocate returns its error and does not set errno.
    const int result = m_iLock < 0 ? errno : posix_fallocate(m_iLock, 0, NEEDED);
    if (result != 0 || ftruncate(m_iLock, 0) != 0)
        throw std::runtime_error("The instrument cannot store anything in " + m_sPath + ": " +
                                 std::strerror(result) + ".");
}

DataFolderC::~DataFolderC()
{
    close(m_iLock);
    std::error_code error;
    if (m_bFresh)
        std::filesystem::remove_all(m_sPath, error);
}
