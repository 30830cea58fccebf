#include "OS.h"

#include "BSS_Task.h"
#include "Files/Search.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"

#include <dlfcn.h>

#include <filesystem>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace OS {

namespace {

/** The first tick: applications take 0 as never. */
constexpr std::uint32_t FIRST_TICK = 100000;

struct ThreadsT {
    ~ThreadsT()
    {
        for (std::thread& thread : threads)
            thread.join();
    }

    std::mutex mutex;
    std::vector<std::thread> threads;
} s_threads;

}  // namespace

std::uint32_t tickCount() { return FIRST_TICK + UTL::ClockC::Ticks(); }

void sleep(unsigned long ms) { BSS::TSK::TaskC::delay(ms); }

void startThread(std::function<void()> function)
{
    std::lock_guard lock(s_threads.mutex);
    s_threads.threads.emplace_back(std::move(function));
}

std::string executableDirectory()
{
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string() + "/";
}

std::vector<std::string> findFiles(const std::string& directory, const std::string& pattern)
{
    std::vector<std::string> names;
    for (const auto& entry : SearchFolder(directory, pattern))
        names.push_back(entry.path().filename());
    return names;
}

std::FILE* openFile(const std::string& path, const char* mode)
{
    const std::string host = UTL::HostPath(path);
    return host.empty() ? nullptr : std::fopen(host.c_str(), mode);
}

LibraryC::LibraryC(const std::string& hostPath) : m_pHandle(dlopen(hostPath.c_str(), RTLD_NOW | RTLD_LOCAL))
{
    if (!m_pHandle)
        m_sError = dlerror();
}

LibraryC::LibraryC(LibraryC&& other) noexcept
    : m_pHandle(std::exchange(other.m_pHandle, nullptr)), m_sError(std::move(other.m_sError))
{
}

LibraryC& LibraryC::operator=(LibraryC&& other) noexcept
{
    std::swap(m_pHandle, other.m_pHandle);
    std::swap(m_sError, other.m_sError);
    return *this;
}

LibraryC::~LibraryC()
{
    if (m_pHandle)
        dlclose(m_pHandle);
}

void* LibraryC::GetFunction(const std::string& name) const
{
    return m_pHandle ? dlsym(m_pHandle, name.c_str()) : nullptr;
}

}  // namespace OS
