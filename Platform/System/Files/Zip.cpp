/*
 * Packs files into a zip archive or unpacks one with libzip, within the call that hands in the
 * job. Both directions first build their result under the name from UTL::Unfinished and publish it
 * under the final name only when it is complete. Unpacking checks the names and sizes of all
 * entries before it writes the first one. Failures of any kind end in RC_NOTOK.
 */
#include "BSS_Zip.h"

#include "CPI_Results.h"
#include "UTL_Files.h"

#include <zip.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>

namespace fs = std::filesystem;

namespace BSS::ZIP {

namespace {

using ArchiveT = std::unique_ptr<zip_t, decltype(&zip_discard)>;

// The deleter is zip_discard, so leaving early drops changes without writing them. An empty path
// gives a null archive, for which no deleter runs.
ArchiveT openArchive(const std::string& path, int flags)
{
    return {path.empty() ? nullptr : zip_open(path.c_str(), flags, nullptr), zip_discard};
}

/** Name of an entry, which ends in "/" for a folder. Archives of some programs have "\" in their names. */
std::string nameOf(zip_t* archive, zip_int64_t index)
{
    const char* const raw = zip_get_name(archive, zip_uint64_t(index), 0);
    std::string name = raw ? raw : "";
    std::ranges::replace(name, '\\', '/');
    return name;
}

/** Whether a name from an archive leads only down, into the folder where it is unpacked. */
bool staysInside(std::string name)
{
    // A folder entry such as "a/b/" would otherwise end in an empty part; this way "a" and "b" are
    // tested.
    if (name.ends_with('/'))
        name.pop_back();
    for (std::size_t end = name.find('/'); end != std::string::npos; end = name.find('/')) {
        if (!UTL::IsFileName(name.substr(0, end)))
            return false;
        name.erase(0, end + 1);
    }
    return UTL::IsFileName(name);
}

bool extract(zip_t* archive, zip_int64_t index, const std::string& path)
{
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(
        zip_fopen_index(archive, zip_uint64_t(index), 0), zip_fclose);
    std::ofstream target(path, std::ios::binary);
    char buffer[65536];
    // Only 0, the regular end of the data, counts as success. An entry that cannot be opened
    // starts at -1, and a read error leaves a negative value too.
    zip_int64_t read = file ? 0 : -1;
    while (file && (read = zip_fread(file.get(), buffer, sizeof buffer)) > 0)
        if (UTL::GetStorageState(path, std::uint64_t(read)) != UTL::STORAGE_READY ||
            !target.write(buffer, read))
            return false;
    // Buffered data may reach the disk only now, so the stream is tested after closing.
    target.close();
    return read == 0 && target;
}

bool extractAll(zip_t* archive, const std::string& folder)
{
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    std::uint64_t size = 0;
    for (zip_int64_t i = 0; i < count; ++i) {
        zip_stat_t info;
        if (!staysInside(nameOf(archive, i)) || zip_stat_index(archive, zip_uint64_t(i), 0, &info) != 0)
            return false;
        size += info.size;
    }
    std::error_code error;
    // create_directory gives false for a folder that exists already, so the caller has to remove
    // old remains first.
    if (UTL::GetStorageState(folder, size) != UTL::STORAGE_READY || !fs::create_directory(folder, error))
        return false;
    for (zip_int64_t i = 0; i < count; ++i) {
        const std::string name = nameOf(archive, i);
        const fs::path path = folder + "/" + name;
        // For the entry "a/b/" the parent path is "a/b" inside the folder, so this line makes the
        // folder itself; for "a/c.txt" it makes "a". Archives need not list their folders before
        // the files in them.
        fs::create_directories(path.parent_path(), error);
        if (error || (!name.ends_with('/') && !extract(archive, i, path)))
            return false;
    }
    return true;
}

}  // namespace

long ZipControllerC::CheckInNewJob(const ZipJobC& job)
{
    return job.m_eKind == ZipJobC::KIND_PACK ? pack(job) : unpack(job);
}

long ZipControllerC::pack(const ZipJobC& job)
{
    const std::string target = UTL::HostPath(job.m_sArchivePath);
    ArchiveT archive =
        openArchive(target.empty() ? target : UTL::Unfinished(target), ZIP_CREATE | ZIP_TRUNCATE);
    if (!archive || job.m_asFiles.empty())
        return CPI::RCE::RC_NOTOK;
    std::uint64_t size = 0;
    for (const std::string& file : job.m_asFiles) {
        const std::string host = UTL::HostPath(file);
        std::error_code error;
        size += fs::file_size(host, error);
        // On an error file_size returns the largest value, which spoils `size`, but the function
        // ends here before using it.
        if (error || !file.starts_with(job.m_sRootPath))
            return CPI::RCE::RC_NOTOK;
        // The root path should end with its separator: "\Card\Data\" and "\Card\Data\Jobs\A.txt"
        // give "Jobs/A.txt", otherwise the name would begin with "/".
        std::string name = file.substr(job.m_sRootPath.size());
        std::ranges::replace(name, '\\', '/');
        zip_source_t* const source = zip_source_file(archive.get(), host.c_str(), 0, -1);
        // Once added, the source belongs to the archive; only after a failure does it have to be
        // freed here.
        if (zip_file_add(archive.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8) < 0) {
            zip_source_free(source);
            return CPI::RCE::RC_NOTOK;
        }
    }
    // libzip reads the files and writes the archive in zip_close, so room is checked just before.
    // A successful close frees the archive, and the pointer must then be released so that
    // zip_discard does not run on it. After a failed close the archive is still open and is
    // discarded.
    if (UTL::GetStorageState(target, size) != UTL::STORAGE_READY || zip_close(archive.get()) != 0)
        return CPI::RCE::RC_NOTOK;
    (void)archive.release();
    return UTL::Publish(UTL::Unfinished(target), target) ? CPI::RCE::RC_NOTOK : RC_OK;
}

long ZipControllerC::unpack(const ZipJobC& job)
{
    const ArchiveT archive = openArchive(UTL::HostPath(job.m_sArchivePath), ZIP_RDONLY);
    std::string folder = UTL::HostPath(job.m_sRootPath);
    while (folder.ends_with('/'))
        folder.pop_back();
    if (!archive || folder.empty())
        return CPI::RCE::RC_NOTOK;
    const std::string part = UTL::Unfinished(folder);
    std::error_code error;
    // Remains of an interrupted run would make extractAll fail.
    fs::remove_all(part, error);
    const bool isInPlace = extractAll(archive.get(), part) && !UTL::Publish(part, folder);
    // Clears away a half unpacked folder after a failure. Its own error does not change the
    // result.
    fs::remove_all(part, error);
    return isInPlace ? RC_OK : CPI::RCE::RC_NOTOK;
}

}  // namespace BSS::ZIP
