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

/** An instrument path, opened as fopen does; text stays as written. Null when the path is refused or not
 * there. */
std::FILE* openFile(const std::string& path, const char* mode);

/** A loaded library. Loading runs its global constructors and fails when a symbol is missing or when the file
   is not as long as it says; the destructor frees it again, and drops the calls that it has posted. */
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

    /** Address of an exported C function, or null. */
    void* GetFunction(const std::string& name) const;

    /** Whether a function or a constant lies in it. */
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
