/*
 * Records what a folder would hold if the power failed at each step of some work. The program
 * defines write, rename, fsync and similar functions itself; each calls the real one and then
 * reports to the recorder that is running. A change adds pictures, while a flush updates which
 * names and bytes count as being on the disk. The constructor does the whole recording, and
 * restore() later turns a picture back into files.
 */
#include "PowerCut.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/uio.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <utility>

namespace {

// Null except while the work runs; the functions below then only pass their calls on.
PowerCutC* s_poRunning = nullptr;

// pread takes its own position, here the number of bytes read so far, so the descriptor's position
// is not moved.
std::string bytesOf(int descriptor)
{
    std::string bytes;
    char buffer[65536];
    for (ssize_t size = 0; (size = pread(descriptor, buffer, sizeof buffer, off_t(bytes.size()))) > 0;)
        bytes.append(buffer, std::size_t(size));
    return bytes;
}

template <class Function>
Function* realOne(const char* name)
{
    // RTLD_NEXT skips the definitions of this program; without it the functions below would find
    // and call themselves.
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

}  // namespace

PowerCutC::PowerCutC(const std::string& folder, const std::function<void()>& work) : m_sFolder(folder)
{
    // What is in the folder before the work counts as flushed, names and bytes alike. names() also
    // fills m_aOpen, which the loop needs.
    m_mFlushedNames = names();
    for (const int descriptor : m_aOpen) {
        struct stat status;
        fstat(descriptor, &status);
        m_mFlushedBytes[status.st_ino] = bytesOf(descriptor);
    }
    s_poRunning = this;
    work();
    s_poRunning = nullptr;
    // Taken from the flushed names alone: a name that the finished work has not flushed is missing
    // from the last picture.
    take(m_mFlushedNames);
    for (const int descriptor : m_aOpen)
        close(descriptor);
}

PowerCutC::NamesT PowerCutC::names()
{
    // Switches the recording off while the folder is walked, so that nothing done here is taken
    // for a part of the work.
    PowerCutC* const running = std::exchange(s_poRunning, nullptr);
    NamesT names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(m_sFolder)) {
        const std::string path = entry.path().string().substr(m_sFolder.size() + 1);
        if (entry.is_directory()) {
            // The 0 marks a folder, for which take() stores no bytes.
            names[path + "/"] = 0;
            continue;
        }
        struct stat status;
        if (stat(entry.path().c_str(), &status) != 0)
            continue;
        names[path] = status.st_ino;
        // A file seen for the first time starts with no flushed bytes; emplace leaves those of a
        // known file alone. Only new ones are opened, so each is held once.
        if (m_mFlushedBytes.emplace(status.st_ino, "").second)
            m_aOpen.push_back(open(entry.path().c_str(), O_RDONLY | O_CLOEXEC));
    }
    s_poRunning = running;
    return names;
}

void PowerCutC::take(const NamesT& names)
{
    PictureT picture;
    for (const auto& [path, file] : names)
        picture[path] = file ? m_mFlushedBytes[file] : "";
    // Equal neighbours are dropped, so a call that changes nothing on the disk adds no picture.
    if (m_aPictures.empty() || m_aPictures.back() != picture)
        m_aPictures.push_back(std::move(picture));
}

void PowerCutC::restore(std::size_t picture, const std::string& folder) const
{
    std::filesystem::create_directories(folder);
    // Folders come first, empty ones included, so that each file finds its place.
    for (const auto& [path, bytes] : m_aPictures.at(picture))
        if (path.ends_with('/'))
            std::filesystem::create_directories(folder + "/" + path);
    for (const auto& [path, bytes] : m_aPictures.at(picture))
        if (!path.ends_with('/'))
            std::ofstream(folder + "/" + path, std::ios::binary) << bytes;
}

// Takes the picture without the unflushed names first, then the one with them. If a new file "a"
// gets 5 bytes, the first lacks it and the second shows it empty; the bytes appear only in
// pictures taken after its fsync.
void PowerCutC::onChange()
{
    if (PowerCutC* const running = s_poRunning) {
        running->take(running->m_mFlushedNames);
        running->take(running->names());
    }
}

void PowerCutC::onFlush(int descriptor)
{
    PowerCutC* const running = s_poRunning;
    struct stat status;
    if (!running || fstat(descriptor, &status) != 0)
        return;
    // It brings every name to the disk that was given before, as the journal of a file system does.
    running->m_mFlushedNames = running->names();
    if (S_ISREG(status.st_mode)) {
        // The descriptor may be open for writing only, so the same file is opened again for
        // reading. This way needs no path, which may have changed.
        const int readable =
            open(("/proc/self/fd/" + std::to_string(descriptor)).c_str(), O_RDONLY | O_CLOEXEC);
        running->m_mFlushedBytes[status.st_ino] = bytesOf(readable);
        close(readable);
    }
}

// The functions by which a program changes a disk. Those of the test program come before those of the system.

#define CHANGES(result, name, parameters, arguments)                                                         \
    extern "C" result name parameters                                                                        \
    {                                                                                                        \
        static auto* const real = realOne<result parameters>(#name);                                         \
        const result answer = real arguments;                                                                \
        PowerCutC::onChange();                                                                               \
        return answer;                                                                                       \
    }

// The real function runs first, so the pictures show the folder after the change. The noexcept
// marks have to match the declarations in the system headers.
CHANGES(ssize_t, write, (int file, const void* bytes, size_t size), (file, bytes, size))
CHANGES(ssize_t, writev, (int file, const iovec* parts, int count), (file, parts, count))
CHANGES(ssize_t, pwrite64, (int file, const void* bytes, size_t size, off64_t at), (file, bytes, size, at))
CHANGES(ssize_t, sendfile, (int to, int from, off_t* at, size_t size), (to, from, at, size))
CHANGES(int, ftruncate64, (int file, off64_t size) noexcept, (file, size))
CHANGES(int, rename, (const char* from, const char* to) noexcept, (from, to))
CHANGES(int, renameat2, (int in, const char* from, int into, const char* to, unsigned how) noexcept,
        (in, from, into, to, how))
CHANGES(int, unlink, (const char* path) noexcept, (path))
CHANGES(int, unlinkat, (int in, const char* path, int how) noexcept, (in, path, how))
CHANGES(int, remove, (const char* path) noexcept, (path))
CHANGES(int, mkdir, (const char* path, mode_t mode) noexcept, (path, mode))

extern "C" int fsync(int file)
{
    static auto* const real = realOne<int(int)>("fsync");
    const int answer = real(file);
    PowerCutC::onFlush(file);
    return answer;
}

// Goes through the fsync above, so it counts as a flush in the same way.
extern "C" int fdatasync(int file) { return fsync(file); }
