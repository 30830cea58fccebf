/*
 * Offers ticks, delays, file access and shared libraries on top of the host system. A LibraryC
 * owns one handle: the constructor opens a file only after isWhole has accepted it, a move hands
 * the handle on, and the destructor clears what refers to the library before closing it. A failed
 * opening leaves a null handle and a text in m_sError.
 */
#include "OS.h"

#include "BSS_Task.h"
#include "Files/Search.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"
#include "UTL_Replaceable.h"

#include <dlfcn.h>
#include <elf.h>
#include <link.h>

#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

namespace OS {

namespace {

/** The ticks begin here and not at 0, which applications take as never. */
constexpr std::uint32_t FIRST_TICK = 100000;

/** Whether the file holds all that its header names. Loading a library that was cut off would end the program
 * as soon as it reads the missing part. */
bool isWhole(const std::string& hostPath)
{
    std::ifstream file(hostPath, std::ios::binary);
    const auto read = [&file](auto& part) { file.read(reinterpret_cast<char*>(&part), sizeof part); };
    ElfW(Ehdr) header{};
    read(header);
    if (!file || std::memcmp(header.e_ident, ELFMAG, SELFMAG) != 0)
        return false;
    // The file must reach to the end of the section table and of each segment. A table at 9000
    // with 30 entries of 64 bytes ends at 10920, so a file of 10000 bytes is cut off.
    std::uint64_t end = header.e_shoff + std::uint64_t(header.e_shnum) * header.e_shentsize;
    file.seekg(std::streamoff(header.e_phoff));
    for (int i = 0; i < header.e_phnum && file; ++i) {
        ElfW(Phdr) segment{};
        read(segment);
        end = std::max(end, segment.p_offset + segment.p_filesz);
    }
    std::error_code error;
    // On an error file_size returns the greatest number, which would pass the comparison; hence
    // the test of the error after it.
    return file && end <= std::filesystem::file_size(hostPath, error) && !error;
}

}  // namespace

std::uint32_t tickCount() { return FIRST_TICK + UTL::ClockC::Ticks(); }

void sleep(unsigned long ms) { BSS::TSK::TaskC::delay(ms); }

std::string executableDirectory()
{
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().string() + "/";
}

std::vector<std::string> findFiles(const std::string& directory, const std::string& pattern)
{
    std::vector<std::string> names;
    for (const std::string& path : SearchFolder(directory, pattern))
        names.push_back(std::filesystem::path(path).filename());
    return names;
}

std::FILE* openFile(const std::string& path, const char* mode)
{
    const std::string host = UTL::HostPath(path);
    return host.empty() ? nullptr : std::fopen(host.c_str(), mode);
}

LibraryC::LibraryC(const std::string& hostPath)
{
    if (!isWhole(hostPath)) {
        m_sError = "The file is damaged.";
        return;
    }
    // RTLD_NOW resolves all functions here, so a missing one gives an error now and not a crash at
    // its first call. The loader searches this error text for "undefined symbol".
    m_pHandle = dlopen(hostPath.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!m_pHandle)
        m_sError = dlerror();
}

LibraryC::LibraryC(LibraryC&& other) noexcept
    : m_pHandle(std::exchange(other.m_pHandle, nullptr)), m_sError(std::move(other.m_sError))
{
}

LibraryC& LibraryC::operator=(LibraryC&& other) noexcept
{
    // The former handle goes to the other object, whose destructor closes it.
    std::swap(m_pHandle, other.m_pHandle);
    std::swap(m_sError, other.m_sError);
    return *this;
}

LibraryC::~LibraryC()
{
    if (!m_pHandle)
        return;
    // Both calls must come before dlclose: Holds needs the open handle, and anything left that
    // points into the library would lead to unmapped memory.
    UTL::CallQueueC::Drop([this](const std::type_info& type) { return Holds(&type); });
    UTL::ReplaceableI::Forget([this](const void* address) { return Holds(address); });
    dlclose(m_pHandle);
}

bool LibraryC::Holds(const void* address) const
{
    Dl_info info{};
    link_map* map = nullptr;
    // An address belongs to the library when the object found around it has the same load address
    // as this handle.
    return m_pHandle && dladdr(address, &info) && dlinfo(m_pHandle, RTLD_DI_LINKMAP, &map) == 0 &&
           info.dli_fbase == reinterpret_cast<const void*>(map->l_addr);
}

}  // namespace OS
