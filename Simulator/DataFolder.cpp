#include "DataFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include "UTL_Files.h"

void deliverFiles(const std::filesystem::path& memory)
{
    std::error_code error;
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
    for (const auto& [files, folder] : {std::pair("models", "Gps/Geoid"), {"formats", "Convert"}}) {
        const std::filesystem::path target = memory / "System" / folder;
        if (!std::filesystem::exists(target)) {
            const std::string unfinished = UTL::Unfinished(target);
            std::filesystem::remove_all(unfinished, error);
            std::filesystem::create_directories(unfinished, error);
            std::filesystem::copy(program.parent_path() / files, unfinished, error);
            UTL::Publish(unfinished, target);
        }
    }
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
    if (m_iLock >= 0 && flock(m_iLock, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error("Another instrument is running with the memory in " + m_sPath + ".");
    // Room that the instrument needs to start; better to know now than to lose settings later.
    constexpr off_t NEEDED = 1 << 20;
    const int result = m_iLock < 0 ? errno : posix_fallocate(m_iLock, 0, NEEDED);
    if (result != 0 || ftruncate(m_iLock, 0) != 0)
        throw std::runtime_error("The instrument cannot store anything in " + m_sPath + ": " +
                                 std::strerror(result) + ".");
    deliverFiles(m_sPath);
}

DataFolderC::~DataFolderC()
{
    close(m_iLock);
    std::error_code error;
    if (m_bFresh)
        std::filesystem::remove_all(m_sPath, error);
}
