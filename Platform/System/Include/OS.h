#pragma once

#include <cstdint>
#include <cstdio>
#include <functional>
#include <string>
#include <vector>

/** The calls that go to the operating system. */
namespace OS {

/** Milliseconds from the clock, 32 bits wide: wraps after 49 days. Never 0 at the start. */
std::uint32_t tickCount();

/** Waits, and nothing else runs meanwhile. Returns at once while the clock is held. */
void sleep(unsigned long ms);

/** Host path of the program's folder, with "/" at its end. */
std::string executableDirectory();

/** Names of the host's files that match a pattern with "*", in the order of their names. */
std::vector<std::string> findFiles(const std::string& directory, const std::string& pattern);

/** Opens the file at an instrument path as fopen does, without converting the ends of lines. Null when the
 * path is refused or not there. */
std::FILE* openFile(const std::string& path, const char* mode);

/** A loaded library. Loading runs its global constructors; it fails when a symbol is missing or the file has
 * been cut off. The destructor frees the library, and drops the calls that the library has posted. */
class LibraryC {
public:
    LibraryC() = default;
    explicit LibraryC(const std::string& hostPath);
    LibraryC(LibraryC&& other) noexcept;
    LibraryC& operator=(LibraryC&& other) noexcept;
    ~LibraryC();

    explicit operator bool() const { return m_pHandle; }

    /** Why loading failed. */
    const std::string& GetError() const { return m_sError; }

    /** Whether a function or a constant lies in the library. */
    bool Holds(const void* address) const;

private:
    void* m_pHandle = nullptr;
    std::string m_sError;
};

/** Numbers that outlast the power-off, below a key of their own. */
class UserSettingC {
public:
    /** False when the key is missing. */
    bool open(const std::string& key);

    /** Opens the key and makes it when it is missing. */
    bool create(const std::string& key);

    /** False when the value is missing; it then stays as it was. */
    bool readNumber(const std::string& name, unsigned long& value) const;
    bool writeNumber(const std::string& name, unsigned long value);

private:
    std::string m_sKey;
};

}  // namespace OS
