#pragma once

#include "Tools/FWK_FtpClientBrowser.h"

namespace FWK {

/** Whether the user wants to replace what has this name already. */
bool MayReplace(unsigned short kind, const StringC& name, const StringC& place);

/**
 * The path where the instrument looks for a file of this name on the device; empty when it has no use for the
 * file. `comesIn` is the name of the folder that brings the file: it decides where several places are
 * possible.
 */
std::string GetFtpDownloadTargetPath(int device, const std::string& name, const std::string& comesIn = {});

/** Moves a file, a job or a codelist from the folder to where the instrument looks for it. False when
 * something stays behind. */
bool InstallFile(const FtpClientBrowserModelC& model, const std::string& folder,
                 const BSS::HAL::FILEINFO& entry);
/** Installs all that is in the folder, also in its folders and archives. The folder is deleted when nothing
 * is left in it. */
bool InstallDirectory(const FtpClientBrowserModelC& model, const std::string& folder, int depth = 0);

/** Also when the letters of "zip" are capitals. */
bool IsArchive(const BSS::HAL::FILEINFO& file);

/** Unpacks the archive into a folder beside it that has its name, and deletes the archive. The user is told
 * of a failure. */
bool Unzip(const FtpClientBrowserModelC& model, const std::string& folder, const BSS::HAL::FILEINFO& archive);

/** The name under which an entry of the folder travels. */
std::string ArchiveNameOf(const std::string& folder, const BSS::HAL::FILEINFO& entry);

/** Packs the entry into an archive in the transfer folder and answers its path. Empty when that failed, or
 * when the user keeps another archive of this name. */
std::string CreateArchive(const FtpClientBrowserModelC& model, const std::string& folder,
                          const BSS::HAL::FILEINFO& entry);

/** All that lies in a folder, ".." included. */
FtpFilesT ReadFtpFolder(const std::string& folder);

}  // namespace FWK
