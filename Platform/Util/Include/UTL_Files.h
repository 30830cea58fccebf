#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <system_error>
#include <vector>

#include "StringC.h"

namespace UTL {

/** Host folder of a root such as "card" (lower case); empty while it is not there. */
using RootsT = std::function<std::string(const std::string& root)>;

void SetRoots(RootsT roots);

/**
 * Host path of an instrument path such as "\Card\JDF\A.xcf", or an empty text when it is refused:
 * "..", drive letters, links, a root that is unknown or not there now. Letter case and the kind and
 * number of separators do not matter. Every library opens files through this function only.
 */
std::string HostPath(const std::string& path);

/** What would become of bytes written to a file of the host now. */
enum StorageT { STORAGE_READY, STORAGE_FULL, STORAGE_GONE };

/** Answers for the file with this host path, which is to grow by so many bytes; these may be 0. */
using StorageStateT = std::function<StorageT(const std::string& hostPath, std::uint64_t growth)>;

void SetStorageState(StorageStateT state);

/** Without a StorageStateT every file is ready. */
StorageT GetStorageState(const std::string& hostPath, std::uint64_t growth);

/** Whether the text names a file, and does not lead into another folder. To be asked for names from records
 * and from other instruments. */
bool IsFileName(const StringC& name);

/**
 * Puts a finished file or folder in its place. The old one stays until then, and the new one is on the disk
 * when this returns: a loss of power leaves either of them, whole. What is still unfinished has the name that
 * Unfinished gives; the next start after a loss of power removes it.
 */
std::error_code Publish(const std::string& unfinished, const std::string& hostPath);
std::string Unfinished(const std::string& hostPath);

/** Brings a file to the disk; for a folder, the names of the files in it. */
std::error_code Flush(const std::string& hostPath);

/** Both write a whole new file and put it in its place as Publish does. When that fails, nothing unfinished
 * stays. */
std::error_code WriteFile(const std::string& hostPath, const std::string& bytes);
std::error_code CopyFile(const std::string& from, const std::string& to);

/** Removes a file or folder with all that is in it, in one step as far as a loss of power can tell. */
std::error_code Remove(const std::string& hostPath);

/** Removes what a loss of power has left unfinished in the folder and below it. */
void RemoveUnfinished(const std::string& folder);

/** The host paths of what lies in a folder. What a worn card cannot tell is left out. */
std::vector<std::string> ListFolder(const std::string& hostPath);

/** Also true for a directory followed by ".". */
bool FileExists(const std::string& path);

/** Drive with its colon, directory with its last separator, extension with its dot. */
void SplitPath(const std::string& path, std::string& drive, std::string& directory, std::string& name,
               std::string& extension);

/** Fixed 8-bit fields: UTF-8, cut at a whole character, always terminated. */
void UnicodeToAscii(const StringC& text, char* buffer, size_t size);
void AsciiToUnicode(const char* text, wchar_t* buffer, size_t size);

template <size_t N>
void UnicodeToAscii(const StringC& text, char (&buffer)[N])
{
    UnicodeToAscii(text, buffer, N);
}
template <size_t N>
void AsciiToUnicode(const char* text, wchar_t (&buffer)[N])
{
    AsciiToUnicode(text, buffer, N);
}

/** Whether the text has a character above 127, and so cannot become the name of a file. */
bool HasUnicodeCharacters(const StringC& text);

/** The text without spaces and tabs at its ends. */
StringC Trim(StringC text);

}  // namespace UTL
