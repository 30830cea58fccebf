/*
 * Turns the raw files of a folder into the rows of the FTP client's file list. BuildDisplayList
 * groups files by base name and folds a group that makes up a job or codelist into one entry.
 * SetFiles stores these entries beside a list of names in the same order, and the iterator reads
 * both by its current place, so the two must be replaced together. The list control then asks the
 * iterator for the texts of a row.
 */
#include "Tools/FWK_FtpClientFileList.h"

#include "Framework/FWK_ListView.h"
#include "Jobs/FWK_DatabasePlace.h"

#include "Tokens/Tools.h"

#include <algorithm>
#include <unordered_map>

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

/** The extension in small letters. */
std::string ExtensionOf(const FILEINFO& file)
{
    std::string extension = PathMapC::parseFilePath(file.name).extension;
    std::ranges::transform(extension, extension.begin(),
                           [](unsigned char letter) { return std::tolower(letter); });
    return extension;
}

std::string BaseOf(const FILEINFO& file) { return PathMapC::parseFilePath(file.name).name; }

/** Whether the file can be part of a job or codelist, by its extension. */
bool IsPart(const FILEINFO& file)
{
    const std::string extension = ExtensionOf(file);
    // The extension is in small letters by now, so "X01" passes like "x01", while "x1" fails by
    // its length.
    return !IsFolder(file) && extension.size() == 3 && extension[0] == 'x';
}

/** Files of one name, which may be those of a job or codelist. */
struct GroupT {
    // Points into the list that is being grouped, so that list must stay unchanged while the group
    // is in use.
    const FILEINFO* database = nullptr;
    int members = 0;
    bool hasJobFile = false;
    std::uint64_t size = 0;

    void Add(const FILEINFO& file)
    {
        const std::string extension = ExtensionOf(file);
        ++members;
        size += file.size;
        hasJobFile = hasJobFile || extension == "x01" || extension == "x18";
        if (extension == "xcf")
            database = &file;
    }

    /** FTP_ENTRY_JOB or FTP_ENTRY_CODELIST; 0 when the files are neither. */
    unsigned GetKind() const
    {
        // The database counts as a member. Four files are a job with an x01 or x18 among them and
        // a codelist without; three with such a file are neither, and five are a job in either
        // case.
        if (database && (members >= 5 || (members == 4 && hasJobFile)))
            return FTP_ENTRY_JOB;
        return database && members >= 3 && !hasJobFile ? unsigned(FTP_ENTRY_CODELIST) : 0;
    }
};

/** Shortens a name to what the list has room for, but keeps its extension. */
StringC Shorten(const StringC& name)
{
    const long length = name.GetLength();
    if (length <= NAME_LENGTH)
        return name;
    // Only the last four characters are searched for the dot. A name of 30 characters that ends in
    // ".txt" keeps 21 - 4 = 17 characters, then the ellipsis and the 4 of the ending: 22 in all.
    const std::size_t dot = name.Str().find(L'.', std::size_t(length - 4));
    const StringC end = dot == std::wstring::npos ? StringC() : name.Mid(long(dot));
    return name.Left(NAME_LENGTH - 1 - end.GetLength()) + L"…" + end;
}

}  // namespace

bool IsFileOfDatabase(const FILEINFO& file, const FILEINFO& database)
{
    return IsPart(file) && BaseOf(file) == BaseOf(database);
}

FtpFilesT BuildDisplayList(const FtpFilesT& files)
{
    std::unordered_map<std::string, GroupT> groups;
    // All groups have to be complete before the next loop, since the kind depends on the number of
    // members.
    for (const FILEINFO& file : files)
        if (IsPart(file))
            groups[BaseOf(file)].Add(file);
    FtpFilesT databases;
    FtpFilesT others;
    for (const FILEINFO& file : files) {
        const GroupT group = IsPart(file) ? groups[BaseOf(file)] : GroupT();
        if (group.GetKind() == 0) {
            others.push_back(file);
        } else if (group.database == &file) {
            // Only the xcf file gets here, recognised by its address in the given list. The other
            // members get no entry, but their sizes are in the sum.
            databases.push_back(file);
            databases.back().attribute = group.GetKind();
            databases.back().size = group.size;
        }
    }
    FtpFilesT entries = std::move(databases);
    std::ranges::move(others, std::back_inserter(entries));
    // The partition is stable, so folders and links come first, then jobs and codelists, then
    // other files, each in the order they were read.
    std::ranges::stable_partition(entries, IsFolder);
    return entries;
}

// Iterator

void FtpClientBrowserFileListIteratorC::SetFiles(FtpFilesT files, const std::string& folder)
{
    m_aoFiles = std::move(files);
    m_aoEntries = BuildDisplayList(m_aoFiles);
    m_asNames.clear();
    const auto isDatabase = [](const FILEINFO& entry) {
        return entry.attribute == FTP_ENTRY_JOB || entry.attribute == FTP_ENTRY_CODELIST;
    };
    std::map<std::string, StringC> names;
    if (!folder.empty() && std::ranges::any_of(m_aoEntries, isDatabase))
        names = NamesOfDatabases(folder);
    for (const FILEINFO& entry : m_aoEntries) {
        const auto name = isDatabase(entry) ? names.find(BaseOf(entry)) : names.end();
        // One name for each entry, also for plain files, keeps the indexes equal. A database
        // without a known name shows its base name.
        m_asNames.push_back(name != names.end() ? name->second : StringC(BaseOf(entry)));
    }
    Reset();
}

bool FtpClientBrowserFileListIteratorC::SearchUnique(const StringC& name, bool)
{
    // Without a match the index is the size of the list, one past the last entry.
    const auto found = std::ranges::find(m_aoEntries, name.ToNarrow(), &FILEINFO::name);
    return GoTo(std::size_t(found - m_aoEntries.begin()));
}

// The answer refers to m_sText, which the next call of this method or of GetUniqueStr overwrites.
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
    // Shortened last, so that the backslash, the arrow or the words around a job name count
    // towards the room too.
    return m_sText = Shorten(m_sText);
}

const StringC& FtpClientBrowserFileListIteratorC::GetUniqueStr()
{
    // This is the full file name, for a job that of its database, and so the text that
    // SearchUnique compares.
    return m_sText = GetCurrent() ? StringC(GetCurrent()->name) : StringC();
}

StringC FtpClientBrowserFileListIteratorC::GetSizeStr() const
{
    const FILEINFO* const entry = GetCurrent();
    if (!entry || IsFolder(*entry))
        return {};
    const double kilobytes = double(entry->size) / 1024;
    // 1536 bytes give "1.5KB" and 1048576 bytes "1.0MB".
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
