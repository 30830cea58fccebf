#pragma once

#include "BSS_Files.h"
#include "GUI_ListDyn.h"
#include "GUI_PlaceIterator.h"

namespace FWK {

/** What lies in a folder of the instrument or of a server. */
using FtpFilesT = std::vector<BSS::HAL::FILEINFO>;

/** Attributes of the entries; any other is a file. */
enum FtpEntryT : unsigned {
    FTP_ENTRY_FOLDER = BSS::HAL::FILEINFO::DIRECTORY,
    FTP_ENTRY_JOB = 241,
    FTP_ENTRY_CODELIST = 242,
    FTP_ENTRY_LINK = 255
};

/** The files of a job or codelist: they share its name. */
bool IsFileOfDatabase(const BSS::HAL::FILEINFO& file, const BSS::HAL::FILEINFO& database);

/** The entries of a folder as the user sees them: jobs and codelists are one entry each, folders come first.
 */
FtpFilesT BuildDisplayList(const FtpFilesT& files);

class FtpClientBrowserFileListIteratorC : public GUI::PlaceIteratorC {
public:
    /** Goes to the first entry. Jobs in a folder of the instrument have the names by which the user knows
     * them; on a server only their files do. */
    void SetFiles(FtpFilesT files, const std::string& folder = {});
    /** All files of the folder, also those that are shown as one job or codelist. */
    const FtpFilesT& GetFiles() const { return m_aoFiles; }
    /** The marked entry; null while the folder has none. */
    const BSS::HAL::FILEINFO* GetCurrent() const
    {
        return m_aoEntries.empty() ? nullptr : &m_aoEntries[GetPlace()];
    }

    bool SearchUnique(const StringC& name, bool) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    StringC GetSizeStr() const;

protected:
    std::size_t GetCount() const override { return m_aoEntries.size(); }

private:
    FtpFilesT m_aoFiles;
    FtpFilesT m_aoEntries;
    /** The names of the entries without extension, in the same order. */
    std::vector<StringC> m_asNames;
    StringC m_sText;
};

/** The list of the entries, with name and size. */
class FtpClientBrowserFileListDynCtrlC : public GUI::ListDynCtrlC {
public:
    explicit FtpClientBrowserFileListDynCtrlC(FtpClientBrowserFileListIteratorC* files);

    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;
};

}  // namespace FWK
