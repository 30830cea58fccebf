/*
 * Maps the paths that programs use to paths of the host, and changes files there so that work
 * broken off can be recognised afterwards. New content is first made under an unfinished name,
 * flushed, and renamed into place; a folder to be deleted gets such a name first. RemoveUnfinished
 * clears away what remained. The functions that name the roots and tell the storage state are set
 * from outside, each behind a mutex of its own.
 */
#include "UTL_Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <vector>

#include "Encoding.h"

namespace UTL {

namespace {

std::mutex s_mutex;
RootsT s_roots;

std::mutex s_storageMutex;
StorageStateT s_storageState;

std::string lower(const std::string& text)
{
    std::wstring wide = FromUtf8(text);
    std::transform(wide.begin(), wide.end(), wide.begin(), ToLower);
    return ToUtf8(wide);
}

std::vector<std::string> components(const std::string& path)
{
    // The last part is the one being filled, so there must be one from the start; separators in a
    // row add none. "/A//b/" gives A and b.
    std::vector<std::string> parts(1);
    for (const char character : path)
        if (character != '\\' && character != '/')
            parts.back() += character;
        else if (!parts.back().empty())
            parts.emplace_back();
    if (parts.back().empty())
        parts.pop_back();
    return parts;
}

// ".." would climb out of the root, and a NUL would end the path early at c_str().
bool isRefused(const std::string& part)
{
    return part == ".." || part.find(':') != std::string::npos || part.find('\0') != std::string::npos;
}

/** The entry of the folder that has this name in any letter case; else the name as it is. */
std::string entryOf(const std::string& folder, const std::string& name)
{
    struct stat status;
    if (lstat((folder + "/" + name).c_str(), &status) == 0)
        return name;
    const std::string wanted = lower(name);
    for (const std::string& path : ListFolder(folder)) {
        std::string found = std::filesystem::path(path).filename();
        if (lower(found) == wanted)
            return found;
    }
    return name;
}

/** The ending of unfinished files. A user never gives it: any file with this ending is deleted, wherever it
 * lies on the card. */
constexpr char UNFINISHED[] = ".unfinished";

std::error_code lastError() { return {errno, std::generic_category()}; }

// Contents come before the folder that lists them. For a plain file ListFolder is empty, and just
// the file is flushed.
std::error_code flushAll(const std::string& path)
{
    for (const std::string& inside : ListFolder(path))
        if (const std::error_code error = flushAll(inside))
            return error;
    return Flush(path);
}

std::string folderOf(const std::string& path) { return std::filesystem::path(path).parent_path(); }

// Takes the result of writing the unfinished file. After an error, from there or from Publish, the
// unfinished file is removed and that first error returned.
std::error_code publishOrForget(const std::string& hostPath, std::error_code error)
{
    const std::string unfinished = Unfinished(hostPath);
    if (!error)
        error = Publish(unfinished, hostPath);
    std::error_code ignored;
    if (error)
        std::filesystem::remove(unfinished, ignored);
    return error;
}

bool isLink(const std::string& path)
{
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

}  // namespace

void SetRoots(RootsT roots)
{
    std::lock_guard lock(s_mutex);
    s_roots = std::move(roots);
}

// Refused paths, unknown roots and links give an empty string.
std::string HostPath(const std::string& path)
{
    const std::vector<std::string> parts = components(path);
    if (parts.empty() || std::any_of(parts.begin(), parts.end(), isRefused))
        return {};
    RootsT roots;
    {
        // Copied so that the function runs without the lock and may call HostPath or SetRoots
        // itself.
        std::lock_guard lock(s_mutex);
        roots = s_roots;
    }
    std::string host = roots ? roots(lower(parts[0])) : std::string();
    if (host.empty())
        return {};
    for (size_t i = 1; i < parts.size(); ++i) {
        if (parts[i] == ".")
            continue;
        host += "/" + entryOf(host, parts[i]);
        // A link could lead out of the root, so this is tested at each step below it, before the
        // next part is looked up through it.
        if (isLink(host))
            return {};
    }
    return host;
}

void SetStorageState(StorageStateT state)
{
    std::lock_guard lock(s_storageMutex);
    s_storageState = std::move(state);
}

StorageT GetStorageState(const std::string& hostPath, std::uint64_t growth)
{
    std::lock_guard lock(s_storageMutex);
    // Called under the lock: once SetStorageState returns, the former function is no longer
    // running. The function must not come back to this mutex. With none set, storage counts as
    // ready.
    return s_storageState ? s_storageState(hostPath, growth) : STORAGE_READY;
}

bool IsFileName(const StringC& name)
{
    const std::wstring& text = name.Str();
    // The length 4 makes the NUL one of the refused characters; without it the literal would end
    // there.
    return !text.empty() && text != L"." && text != L".." &&
           text.find_first_of(std::wstring(L"\\/:\0", 4)) == std::wstring::npos;
}

std::error_code Flush(const std::string& hostPath)
{
    // Reading is enough for fsync and also opens folders, whose flush makes new names in them
    // last.
    const int descriptor = open(hostPath.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0)
        return lastError();
    // errno is read before close can change it.
    const std::error_code error = fsync(descriptor) == 0 ? std::error_code() : lastError();
    close(descriptor);
    return error;
}

std::string Unfinished(const std::string& hostPath) { return hostPath + UNFINISHED; }

std::error_code Publish(const std::string& unfinished, const std::string& hostPath)
{
    // Contents must be on the disk before the name is; else a power cut could leave the name on
    // incomplete data.
    if (const std::error_code error = flushAll(unfinished))
        return error;
    std::error_code error;
    // The journal of a lost database with this name would be played back into the new one.
    std::filesystem::remove(hostPath + "-journal", error);
    if (std::filesystem::is_directory(hostPath, error)) {
        // A folder cannot be renamed over another one, so the two change places. On a disk that cannot do
        // that, the old folder is deleted first.
        if (renameat2(AT_FDCWD, unfinished.c_str(), AT_FDCWD, hostPath.c_str(), RENAME_EXCHANGE) == 0) {
            // After the exchange the old folder bears the unfinished name. Failing to delete it is
            // no error, as RemoveUnfinished can do it later.
            error = Flush(folderOf(hostPath));
            std::error_code ignored;
            std::filesystem::remove_all(unfinished, ignored);
            return error;
        }
        std::filesystem::remove_all(hostPath, error);
    }
    std::filesystem::rename(unfinished, hostPath, error);
    return error ? error : Flush(folderOf(hostPath));
}

std::error_code WriteFile(const std::string& hostPath, const std::string& bytes)
{
    std::ofstream file(Unfinished(hostPath), std::ios::binary);
    file << bytes;
    // Closing writes what is still buffered, so a full disk may show only now; the state is tested
    // after it.
    file.close();
    return publishOrForget(hostPath, file ? std::error_code() : std::make_error_code(std::errc::io_error));
}

std::error_code CopyFile(const std::string& from, const std::string& to)
{
    std::error_code error;
    std::filesystem::copy_file(from, Unfinished(to), std::filesystem::copy_options::overwrite_existing,
                               error);
    // The copy of a write-protected file would be write-protected, too: nobody could measure into such a job.
    std::error_code ignored;
    std::filesystem::permissions(Unfinished(to), std::filesystem::perms::owner_write,
                                 std::filesystem::perm_options::add, ignored);
    return publishOrForget(to, error);
}

std::error_code Remove(const std::string& hostPath)
{
    std::error_code error;
    if (!std::filesystem::is_directory(hostPath, error)) {
        // A file that was not there is no error: remove then returns false and leaves error empty.
        const bool wasThere = std::filesystem::remove(hostPath, error);
        return wasThere ? Flush(folderOf(hostPath)) : error;
    }
    const std::string unfinished = Unfinished(hostPath);
    // A leftover of this name with contents would make the rename fail.
    std::filesystem::remove_all(unfinished, error);
    // The folder leaves its old name at once, and this is flushed before the deletion, so a power
    // cut does not bring back a half-empty folder under that name.
    std::filesystem::rename(hostPath, unfinished, error);
    if (error || (error = Flush(folderOf(hostPath))))
        return error;
    std::filesystem::remove_all(unfinished, error);
    return error;
}

void RemoveUnfinished(const std::string& folder)
{
    std::error_code error;
    // Collected first, because deleting during the walk would disturb the iterator.
    std::vector<std::filesystem::path> found;
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error))
        // A database that was being made has a journal beside it.
        if (const std::string extension = entry->path().extension();
            extension == UNFINISHED || extension == std::string(UNFINISHED) + "-journal") {
            found.push_back(entry->path());
            entry.disable_recursion_pending();
        }
    for (const auto& path : found)
        std::filesystem::remove_all(path, error);
}

// Also empty when the folder cannot be read or is a file; flushAll counts on that.
std::vector<std::string> ListFolder(const std::string& hostPath)
{
    std::vector<std::string> paths;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(hostPath, error), end; !error && entry != end;
         entry.increment(error))
        paths.push_back(entry->path());
    return paths;
}

bool FileExists(const std::string& path)
{
    const std::string host = HostPath(path);
    struct stat status;
    return !host.empty() && stat(host.c_str(), &status) == 0;
}

void SplitPath(const std::string& path, std::string& drive, std::string& directory, std::string& name,
               std::string& extension)
{
    const size_t colon = path.find(':');
    const size_t start = colon == std::string::npos ? 0 : colon + 1;
    const size_t separator = path.find_last_of("\\/");
    const size_t file = separator == std::string::npos ? start : separator + 1;
    const size_t dot = path.rfind('.');
    // A dot in a folder's name does not begin an extension: "a.b/c" has the name "c" and none.
    // "A:\Data\job.txt" splits into "A:", "\Data\", "job" and ".txt".
    const size_t end = dot == std::string::npos || dot < file ? path.size() : dot;
    // The results may be written into the very string that path refers to.
    const std::string whole = path;
    drive = whole.substr(0, start);
    directory = whole.substr(start, file - start);
    name = whole.substr(file, end - file);
    extension = whole.substr(end);
}

void UnicodeToAscii(const StringC& text, char* buffer, size_t size)
{
    if (size == 0)
        return;
    const std::string bytes = text.ToNarrow();
    // One byte is kept for the terminator, and no character is cut in half.
    const size_t count = FittingBytes(bytes, size - 1);
    std::memcpy(buffer, bytes.data(), count);
    buffer[count] = '\0';
}

void AsciiToUnicode(const char* text, wchar_t* buffer, size_t size)
{
    if (size == 0)
        return;
    const std::wstring wide = FromUtf8(text ? text : "");
    const size_t count = std::min(wide.size(), size - 1);
    std::copy_n(wide.begin(), count, buffer);
    buffer[count] = L'\0';
}

bool HasUnicodeCharacters(const StringC& text)
{
    return std::any_of(text.Str().begin(), text.Str().end(),
                       [](wchar_t character) { return character > 127; });
}

StringC Trim(StringC text)
{
    text.Trim();
    return text;
}

}  // namespace UTL
