#pragma once

#include "Tools/FWK_FtpClientBrowser.h"

namespace FWK {

/** Whether the user wants to replace what has this name already. */
bool MayReplace(unsigned short kind, const StringC& name, const StringC& place);

/** Where the instrument looks for a file of this name on the device, which may come in a folder of the
 * instrument; empty when it has no use for it. */
std::string GetFtpDownloadTargetPath(int device, const std::string& name, const std::string& comesIn = {});

/** All three: from a folder to where the instrument looks for them. False when something stays behind. */
bool InstallFile(const FtpClientBrowserModelC& model, const std::string& folder,
                 const BSS::HAL::FILEINFO& entry);
/** With what is in its folders and archives. The folder goes when nothing is left in it. */
bool InstallDirectory(const FtpClientBrowserModelC& model, const std::string& folder, int depth = 0);

/** Also when the letters of "zip" are capitals. */
bool IsArchive(const BSS::HAL::FILEINFO& file);

/** Into a folder beside the archive that has its name; the archive goes. The user is told of a failure. */
bool Unzip(const FtpClientBrowserModelC& model, const std::string& folder, const BSS::HAL::FILEINFO& archive);

/** The name under which an entry of the folder travels. */
std::string ArchiveNameOf(const std::string& folder, const BSS::HAL::FILEINFO& entry);

/** Packs the entry into an archive in the transfer folder; empty when it could not, or when the user keeps
 * another one. */
std::string CreateArchive(const FtpClientBrowserModelC& model, const std::string& folder,
                          const BSS::HAL::FILEINFO& entry);

/** All that lies in a folder, ".." included. */
FtpFilesT ReadFtpFolder(const std::string& folder);

}  // namespace FWK
