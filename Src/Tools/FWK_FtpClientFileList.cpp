#include "Tools/FWK_FtpClientFileList.h"

#include "Framework/FWK_ListView.h"
#include "Jobs/FWK_DatabasePlace.h"

#include "Tokens/Tools.h"

#include <algorithm>

namespace FWK {

using BSS::HAL::FILEINFO;
using BSS::HAL::PathMapC;

namespace {

constexpr long NAME_LENGTH = 22;

enum ColumnT { COL_NAME = 1, COL_SIZE = 2 };

bool IsFolder(const FILEINFO& file)
{
    return file.attribute == FTP_ENTRY_FOLDER || file.attribute == FTP_ENTRY_LINK;
}

/** In small letters. */
std::string ExtensionOf(const FILEINFO& file)
{
    std::string extension = PathMapC::parseFilePath(file.name).extension;
    std::ranges::transform(extension, extension.begin(),
                           [](unsigned char letter) { return std::tolower(letter); });
    return extension;
}

/** The job or codelist to which this file and its neighbours belong; a file when they are neither. */
FILEINFO GroupOf(const FILEINFO& database, const FtpFilesT& files)
{
    FILEINFO group = database;
    group.size = 0;
    int members = 0;
    bool isJob = false;
    for (const FILEINFO& file : files) {
        if (IsFileOfDatabase(file, database)) {
            ++members;
            group.size += file.size;
            isJob = isJob || ExtensionOf(file) == "x01" || ExtensionOf(file) == "x18";
        }
    }
    if (members >= 5 || (members == 4 && isJob))
        group.attribute = FTP_ENTRY_JOB;
    else if (members >= 3 && !isJob)
        group.attribute = FTP_ENTRY_CODELIST;
    return group;
}

/** Keeps the extension. */
StringC Shorten(const StringC& name)
{
    const long length = name.GetLength();
    if (length <= NAME_LENGTH)
        return name;
    const std::size_t dot = name.Str().find(L'.', std::size_t(length - 4));
    const StringC end = dot == std::wstring::npos ? StringC() : name.Mid(long(dot));
    return name.Left(NAME_LENGTH - 1 - end.GetLength()) + L"…" + end;
}

}  // namespace

bool IsFileOfDatabase(const FILEINFO& file, const FILEINFO& database)
{
    const std::string extension = ExtensionOf(file);
    return !IsFolder(file) && extension.size() == 3 && extension[0] == 'x' &&
           PathMapC::parseFilePath(file.name).name == PathMapC::parseFilePath(database.name).name;
}

FtpFilesT BuildDisplayList(const FtpFilesT& files)
{
    FtpFilesT groups;
    for (const FILEINFO& file : files) {
        if (!IsFolder(file) && ExtensionOf(file) == "xcf") {
            const FILEINFO group = GroupOf(file, files);
            if (group.attribute == FTP_ENTRY_JOB || group.attribute == FTP_ENTRY_CODELIST)
                groups.push_back(group);
        }
    }
    FtpFilesT entries = groups;
    std::ranges::copy_if(files, std::back_inserter(entries), [&groups](const FILEINFO& file) {
        return std::ranges::none_of(groups,
                                    [&file](const FILEINFO& group) { return IsFileOfDatabase(file, group); });
    });
    std::ranges::stable_partition(entries, IsFolder);
    return entries;
}

// Iterator

void FtpClientBrowserFileListIteratorC::SetFiles(FtpFilesT files, const std::string& folder)
{
    m_aoFiles = std::move(files);
    m_aoEntries = BuildDisplayList(m_aoFiles);
    m_asNames.clear();
    for (const FILEINFO& entry : m_aoEntries) {
        const std::string base = PathMapC::parseFilePath(entry.name).name;
        const bool isDatabase = entry.attribute == FTP_ENTRY_JOB || entry.attribute == FTP_ENTRY_CODELIST;
        m_asNames.push_back(isDatabase && !folder.empty() ? NameOfDatabase(folder, base) : StringC(base));
    }
    Reset();
}

bool FtpClientBrowserFileListIteratorC::SearchUnique(const StringC& name, bool)
{
    const auto found = std::ranges::find(m_aoEntries, name.ToNarrow(), &FILEINFO::name);
    return GoTo(std::size_t(found - m_aoEntries.begin()));
}

const StringC& FtpClientBrowserFileListIteratorC::GetElementStr()
{
    const FILEINFO* const entry = GetCurrent();
    if (!entry)
        return m_sText = {};
    const StringC name = entry->name;
    switch (entry->attribute) {
    case FTP_ENTRY_FOLDER:
        m_sText = entry->name == ".." ? name : L"\\" + name;
        break;
    case FTP_ENTRY_JOB:
        m_sText.Format(StringC(0, FTP_JOB_TOK), m_asNames[GetPlace()]);
        break;
    case FTP_ENTRY_CODELIST:
        m_sText.Format(StringC(0, FTP_CODELIST_TOK), m_asNames[GetPlace()]);
        break;
    case FTP_ENTRY_LINK:
        m_sText = L"->" + name;
        break;
    default:
        m_sText = name;
    }
    return m_sText = Shorten(m_sText);
}

const StringC& FtpClientBrowserFileListIteratorC::GetUniqueStr()
{
    return m_sText = GetCurrent() ? StringC(GetCurrent()->name) : StringC();
}

StringC FtpClientBrowserFileListIteratorC::GetSizeStr() const
{
    const FILEINFO* const entry = GetCurrent();
    if (!entry || IsFolder(*entry))
        return {};
    const double kilobytes = double(entry->size) / 1024;
    return kilobytes >= 1024 ? StringC().Format(L"%.1fMB", kilobytes / 1024)
                             : StringC().Format(L"%.1fKB", kilobytes);
}

// List

FtpClientBrowserFileListDynCtrlC::FtpClientBrowserFileListDynCtrlC(FtpClientBrowserFileListIteratorC* files)
    : ListDynCtrlC(files)
{
    AddColTok(FV_NAME_TOK, 0, COL_NAME);
    AddColTok(FV_SIZE_TOK, 0, COL_SIZE);
    AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_NAME},
                    {ListColsT::CW_8, ListColsT::AL_RIGHT, COL_SIZE}});
    SetConfig(0);
    DisableSearch();
}

bool FtpClientBrowserFileListDynCtrlC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    row->SetItemStr(COL_NAME, iterator->GetElementStr());
    row->SetItemStr(COL_SIZE, static_cast<FtpClientBrowserFileListIteratorC*>(iterator)->GetSizeStr());
    return !iterator->IsEmpty();
}

}  // namespace FWK
