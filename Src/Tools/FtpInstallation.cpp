/*
 * Brings received files to the places where the device looks for them, and packs entries of a
 * folder into archives for the way out. InstallDirectory walks a folder, unpacks archives, calls
 * itself for what it finds inside, and hands the rest to InstallFile, which passes jobs and
 * codelists on to InstallDatabase. The results travel back up as "nothing stays behind", and only
 * then is a folder deleted. Folder paths end with a backslash throughout, as names are simply
 * appended to them. Questions to the user come before the move they are about, so a no leaves that
 * entry where it was.
 */
#include "FtpInstallation.h"

#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"

#include "BSS_Zip.h"
#include "CPI_Files.h"
#include "GUI_Desktop.h"
#include "Tokens/Tools.h"
#include "UTL_Files.h"

#include <algorithm>

namespace FWK {

using namespace CDT::FIL;
using BSS::HAL::FILEINFO;
using FilesC = BSS::HAL::PathMapC;

namespace {

/** Archives in archives and folders in folders, as deep as anybody needs them. */
constexpr int DEEPEST = 16;
constexpr unsigned long SECONDS_SHOWN = 10;

std::string PathOf(int device, int id)
{
    std::string path;
    CDT::FIL::PathMapC::getPath(device, id, path);
    return path;
}

bool IsDatabase(const FILEINFO& entry)
{
    return entry.attribute == FTP_ENTRY_JOB || entry.attribute == FTP_ENTRY_CODELIST;
}

unsigned short KindOf(const FILEINFO& entry)
{
    return entry.attribute == FTP_ENTRY_JOB ? A_JOB_TOK : CODELIST_TOK;
}

std::string BaseOf(const FILEINFO& entry) { return FilesC::parseFilePath(entry.name).name; }

/** Splits a path that ends with "\\" into the name of the folder and the path of the folder above. */
std::pair<std::string, std::string> SplitFolder(const std::string& path)
{
    // The search starts before the closing backslash. "A\B\" gives "B" and "A\"; for "B\" nothing
    // is found, npos + 1 is 0, and the result is "B" and an empty path.
    const std::size_t begin = path.find_last_of('\\', path.size() - 2) + 1;
    return {path.substr(begin, path.size() - 1 - begin), path.substr(0, begin)};
}

/** The files of a job or codelist in the order in which they are installed: the database comes first, as its
 * marks mean nothing without it. */
FtpFilesT FilesOf(const FILEINFO& database, FtpFilesT files)
{
    std::erase_if(files, [&database](const FILEINFO& file) { return !IsFileOfDatabase(file, database); });
    // Compared by name, because the entry is a copy from the display list whose attribute and size
    // were changed there.
    std::ranges::stable_partition(files, [&](const FILEINFO& file) { return file.name == database.name; });
    return files;
}

bool InstallDatabase(const FtpClientBrowserModelC& model, const std::string& folder, const FILEINFO& entry)
{
    const bool isJob = entry.attribute == FTP_ENTRY_JOB;
    const std::string target = PathOf(model.GetMemoryDevice(), isJob ? PATH_JOB : PATH_CODELIST);
    const StringC name = NameOfDatabase(folder, BaseOf(entry));
    const DatabasePlaceT place = FindDatabasePlace(target, folder, BaseOf(entry));
    const FtpFilesT files = FilesOf(entry, ReadFtpFolder(folder));
    // Asked before the first file moves: after a no, all is as it was.
    if (place.file.empty() || files.empty() ||
        (place.isTaken && !MayReplace(KindOf(entry), name, NameOfDeviceInSentence(model.GetMemoryDevice()))))
        return false;
    if (place.isNothing) {
        GUI::DesktopC::Instance()->MessageShow(StringC().Format(StringC(0, FTP_NOTHING_IN_IT_TOK), name),
                                               SECONDS_SHOWN);
        return false;
    }
    // The device is a number in the model but a bit here: device 2 becomes 1 << 2 = 4.
    const auto device = AppSystemInfoC::eDevicesT(1 << model.GetMemoryDevice());
    if (isJob && place.isTaken && JobManagementControllerC::IsWorkedOn(device, place.file)) {
        ShowMessage(MsgDefC(MSG_NOT_NOW));
        return false;
    }
    // Lives until the method returns, so it spans the moves and the refresh below. A job is named
    // only when its files are about to be replaced.
    const JobsClosedC closed(device, isJob && place.isTaken ? place.file : "");
    const auto move = [&](const FILEINFO& file) {
        const std::string extension = FilesC::parseFilePath(file.name).extension;
        // The base name becomes the one that was found for this place, and only the extension is
        // kept. All files of the group therefore still share one name afterwards.
        return FilesC::renameFile(folder + file.name, target + place.file + "." + extension, true) == RC_OK;
    };
    const bool isDone = move(files.front());
    // The database is there by now, whatever becomes of its marks.
    if (isDone)
        std::for_each(files.begin() + 1, files.end(), move);
    // Also done when the move failed, so that the list of jobs is read again in either case.
    JobHelperC::ForceDatabaseInfoRefresh(device, isJob ? ODM::DbJobC::JK_Job : ODM::DbJobC::JK_Codelist,
                                         true);
    return isDone;
}

/** Whether the folder is a language, whose texts have to stay together. */
bool IsLanguage(const std::string& folder)
{
    const std::string ending = std::string(".") + CDT::FIL::PathMapC::getFileExtension(PATH_LANGUAGE);
    const auto isText = [](const FILEINFO& file) {
        return file.attribute != FTP_ENTRY_FOLDER && file.name.ends_with(".txt");
    };
    // Both signs are needed: the ending in the folder's name and at least one text in it. A folder
    // with the ending alone is installed file by file.
    return SplitFolder(folder).first.ends_with(ending) && std::ranges::any_of(ReadFtpFolder(folder), isText);
}

bool InstallLanguage(const FtpClientBrowserModelC& model, const std::string& folder)
{
    const std::string name = SplitFolder(folder).first;
    const std::string target = PathOf(model.GetMemoryDevice(), PATH_LANGUAGE) + name;
    // The folder moves as a whole, so its path is passed without the closing backslash, like the
    // target. The user is asked only when the target exists.
    return (!UTL::FileExists(target) ||
            MayReplace(A_FOLDER_TOK, name, NameOfDeviceInSentence(model.GetMemoryDevice()))) &&
           FilesC::renameFile(folder.substr(0, folder.size() - 1), target, true) == RC_OK;
}

void AddDirectoryToArchive(BSS::ZIP::ZipJobC& job, const std::string& folder)
{
    for (const FILEINFO& file : ReadFtpFolder(folder))
        if (file.attribute != FTP_ENTRY_FOLDER)
            job.AddFileToZip(folder + file.name);
        else if (file.name != "..")
            AddDirectoryToArchive(job, folder + file.name + "\\");
}

}  // namespace

bool MayReplace(unsigned short kind, const StringC& name, const StringC& place)
{
    const StringC kindName(0, kind);
    // The message takes the kind twice, around name and place. Any answer other than yes counts as
    // a no.
    return ShowMessage(MsgDefC(MSG_REPLACE, 0, kindName, name, place, kindName)) ==
           GUI::MessageDialogC::MR_YES;
}

FtpFilesT ReadFtpFolder(const std::string& folder)
{
    FtpFilesT files;
    CPI::FileIteratorC iterator;
    CPI::FileInfoC info;
    // The loop ends at the first result that is not RC_OK, so a folder that can't be read gives an
    // empty list. Only "." is left out; callers that go into folders have to skip ".." themselves.
    for (long result = iterator.FindFirst(folder + "*.*", info); result == RC_OK;
         result = iterator.FindNext(info))
        if (info.GetName() != ".")
            files.push_back({info.GetName(), info.GetAttribute(), info.GetSize(), {}, {}});
    return files;
}

// Installing

std::string GetFtpDownloadTargetPath(int device, const std::string& file, const std::string& comesIn)
{
    using PlacesC = CDT::FIL::PathMapC;
    // The name is appended to a path below, so one that is no plain file name gets no target at
    // all.
    if (!UTL::IsFileName(file))
        return {};
    int folder = PlacesC::findFolder(file, comesIn);
    // The texts of a program follow its description.
    const std::string programs = PathOf(device, PATH_APPLICATION);
    const std::string description =
        programs + FilesC::parseFilePath(file).name + "." + PlacesC::getFileExtension(PATH_APPLICATION);
    // The name of the program folder serves as the hint here, in place of comesIn. This asks
    // whether the file could belong to a program at all; only then does a description of the same
    // base name on the device draw the file into the program folder.
    if (PlacesC::findFolder(file, SplitFolder(programs).first) == PATH_APPLICATION &&
        UTL::FileExists(description))
        folder = PATH_APPLICATION;
    const std::string path = PathOf(device, folder);
    return path.empty() ? path : path + file;
}

bool InstallFile(const FtpClientBrowserModelC& model, const std::string& folder, const FILEINFO& entry)
{
    if (IsDatabase(entry))
        return InstallDatabase(model, folder, entry);
    // The folder that brings the file gives the hint, which is why CreateArchive packs the folder
    // along where the place depends on it.
    const std::string target =
        GetFtpDownloadTargetPath(model.GetMemoryDevice(), entry.name, SplitFolder(folder).first);
    if (target.empty() ||
        (UTL::FileExists(target) &&
         !MayReplace(A_FILE_TOK, entry.name, NameOfDeviceInSentence(model.GetMemoryDevice()))))
        return false;
    // The folder may not exist on this device yet. Whether it could be made shows in the result of
    // the move.
    FilesC::makeDir(FilesC::parseFilePath(target).directory);
    return FilesC::renameFile(folder + entry.name, target, true) == RC_OK;
}

bool InstallDirectory(const FtpClientBrowserModelC& model, const std::string& folder, int depth)
{
    // Folders and archives both add one level, so an archive that contains itself ends here too.
    // What lies deeper stays, and so do all folders above it.
    if (depth > DEEPEST)
        return false;
    if (IsLanguage(folder))
        return InstallLanguage(model, folder);
    bool isEmpty = true;
    // The display list makes one entry of the files of a job, so they are installed together. It
    // is taken before anything is unpacked, so a folder that Unzip creates is not in it and has to
    // be visited at once.
    for (const FILEINFO& entry : BuildDisplayList(ReadFtpFolder(folder))) {
        if (entry.name == "..")
            continue;
        bool isInstalled = false;
        if (entry.attribute == FTP_ENTRY_FOLDER) {
            isInstalled = InstallDirectory(model, folder + entry.name + "\\", depth + 1);
        } else if (IsArchive(entry)) {
            // Short-circuit: after a failed or refused Unzip there is no new folder to go into,
            // and the archive stays.
            isInstalled = Unzip(model, folder, entry) &&
                          InstallDirectory(model, folder + BaseOf(entry) + "\\", depth + 1);
        } else {
            isInstalled = InstallFile(model, folder, entry);
        }
        // One failure doesn't stop the loop. The other entries are still installed, but the folder
        // is kept.
        isEmpty = isInstalled && isEmpty;
    }
    return isEmpty && FilesC::removeDir(folder) == RC_OK;
}

// Archives

bool IsArchive(const FILEINFO& file)
{
    std::string extension = FilesC::parseFilePath(file.name).extension;
    std::ranges::transform(extension, extension.begin(),
                           [](unsigned char letter) { return std::tolower(letter); });
    return file.attribute != FTP_ENTRY_FOLDER && extension == CDT::FIL::PathMapC::getFileExtension(PATH_ZIP);
}

bool Unzip(const FtpClientBrowserModelC& model, const std::string& folder, const FILEINFO& archive)
{
    using BSS::ZIP::ZipJobC;
    const std::string name = BaseOf(archive);
    // A name such as "...zip" would lead to the folder above.
    if (!IsArchive(archive) || !UTL::IsFileName(name) ||
        (UTL::FileExists(folder + name) &&
         !MayReplace(A_FOLDER_TOK, name, NameOfDeviceInSentence(model.GetMemoryDevice()))))
        return false;
    const std::string path = folder + archive.name;
    if (BSS::ZIP::ZipControllerC().CheckInNewJob({ZipJobC::KIND_UNPACK, folder + name + "\\", path}) !=
        RC_OK) {
        ShowMessage(MsgDefC(MSG_ARCHIVE_NOT_UNPACKED));
        return false;
    }
    // Deleted only after the unpacking succeeded. If the deletion fails the user gets a message,
    // but the result is still true, as the content is there to be installed.
    if (FilesC::removeFile(path) != RC_OK)
        GUI::DesktopC::Instance()->GetCurrentWindow()->ShowMsgTok(FTP_ARCHIVE_STAYS_TOK);
    return true;
}

std::string ArchiveNameOf(const std::string& folder, const FILEINFO& entry)
{
    if (IsArchive(entry))
        return entry.name;
    const char* const kind = entry.attribute == FTP_ENTRY_JOB        ? "JDF_"
                             : entry.attribute == FTP_ENTRY_CODELIST ? "Code_"
                                                                     : "";
    // A plain file loses its extension here, so "a.txt" and "a.csv" lead to the same archive name;
    // CreateArchive asks before it replaces one.
    std::string name = entry.attribute == FTP_ENTRY_FOLDER ? entry.name : BaseOf(entry);
    // The files of a job or codelist have only the plain letters of its name. When it has other letters, the
    // archive gets both names.
    const StringC given = IsDatabase(entry) ? NameOfDatabase(folder, BaseOf(entry)) : StringC();
    if (UTL::HasUnicodeCharacters(given)) {
        std::string plain = given.ToNarrow();
        // Each letter is tested behind a "_", so that it is judged as part of a name and not as a
        // whole one. With base name ABC a job then becomes "JDF_", the letters that are left, and
        // "_ABC".
        std::erase_if(plain, [](char letter) { return !UTL::IsFileName(std::string("_") + letter); });
        name = plain + "_" + name;
    }
    return kind + name + "." + CDT::FIL::PathMapC::getFileExtension(PATH_ZIP);
}

std::string CreateArchive(const FtpClientBrowserModelC& model, const std::string& folder,
                          const FILEINFO& entry)
{
    const std::string name = ArchiveNameOf(folder, entry);
    const std::string path = model.GetTransferPath() + name;
    if (UTL::FileExists(path) &&
        !MayReplace(A_FILE_TOK, name, NameOfDeviceInSentence(model.GetMemoryDevice())))
        return {};
    // Stays in force until the method returns, so it covers both the listing of the files and the
    // packing.
    const JobsClosedC closed;
    // Reading the job first makes it take back what a loss of power left half written.
    if (IsDatabase(entry))
        NameOfDatabase(folder, BaseOf(entry));
    // A file that belongs here, though its name does not say so, is packed with its folder.
    const auto [here, above] = SplitFolder(folder);
    // The place is looked up with and without the folder's name as a hint. If the answers differ,
    // the name alone would lead the receiver to another place, so the paths in the archive start
    // one folder higher. On arrival InstallFile gets that folder name as its hint again.
    const bool needsFolder =
        CDT::FIL::PathMapC::findFolder(entry.name, here) != CDT::FIL::PathMapC::findFolder(entry.name);
    BSS::ZIP::ZipJobC job(BSS::ZIP::ZipJobC::KIND_PACK, needsFolder ? above : folder, path);
    if (entry.attribute == FTP_ENTRY_FOLDER)
        AddDirectoryToArchive(job, folder + entry.name + "\\");
    else if (IsDatabase(entry))
        for (const FILEINFO& file : FilesOf(entry, ReadFtpFolder(folder)))
            job.AddFileToZip(folder + file.name);
    else
        job.AddFileToZip(folder + entry.name);
    if (BSS::ZIP::ZipControllerC().CheckInNewJob(job) != RC_OK) {
        GUI::DesktopC::Instance()->GetCurrentWindow()->ShowMsgTok(FTP_NOT_PACKED_TOK);
        return {};
    }
    return path;
}

}  // namespace FWK
