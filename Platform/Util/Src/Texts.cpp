/*
 * Finds the texts of the program by application and token. The English folder is read when the
 * store is first used; SetLanguage puts one translation in front of it, and Load adds single files
 * that are searched last. Each row is parsed once and stored in both wordings, so
 * SetSmallInstrument only changes which one is given out. Find hands out bare pointers into the
 * tables, so tables taken out of use are kept rather than freed. One mutex guards the store.
 */
#include "UTL_Text.h"

#include <array>
#include <map>
#include <mutex>
#include <set>
#include <unordered_map>

#include "Encoding.h"
#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_TextFile.h"

namespace UTL {

namespace {

using KeyT = std::uint64_t;
/** The two wordings of a text: that of the full instruments and that of the small ones. */
using WordingsT = std::array<std::wstring, 2>;
using TableT = std::unordered_map<KeyT, WordingsT>;

constexpr unsigned short NIL_TOKEN = 0xFFFF;

// The token fills the low 16 bits and the application those above, so two pairs share a key only
// if their applications mean the same.
KeyT keyOf(unsigned long application, unsigned short token)
{
    // The applications 0, 22001 and 0xFFFFFFFF all mean the texts of the system itself.
    if (application == 0xFFFFFFFF || application == 22001)
        application = 0;
    return static_cast<KeyT>(application) << 16 | token;
}

/** False for an escape that does not exist. */
bool unescape(std::wstring& text)
{
    // Works in place: an escape reads two characters and writes one, so the writing position never
    // overtakes the reading one.
    size_t to = 0;
    for (size_t from = 0; from < text.size(); ++from, ++to) {
        wchar_t character = text[from];
        if (character == L'\\') {
            // A backslash at the very end gives zero here and is refused like an unknown escape.
            const wchar_t kind = ++from < text.size() ? text[from] : L'\0';
            if (kind != L'n' && kind != L't' && kind != L'\\')
                return false;
            character = kind == L'n' ? L'\n' : kind == L't' ? L'\t' : kind;
        }
        text[to] = character;
    }
    text.resize(to);
    return true;
}

/** The text with only that part of "{full|small}" that this kind of instrument shows; either part may be
 * missing. */
std::wstring wordingOf(const std::wstring& text, bool small)
{
    std::wstring wording;
    bool isInBraces = false;
    bool isForSmall = false;
    // "{card|memory}{ with CARD}{|, then F1}" gives "card with CARD" for full instruments and
    // "memory, then F1" for small ones. A bar outside braces is plain text.
    for (const wchar_t character : text)
        if (character == L'{' || character == L'}') {
            isInBraces = character == L'{';
            isForSmall = false;
        } else if (character == L'|' && isInBraces)
            isForSmall = true;
        else if (!isInBraces || isForSmall == small)
            wording += character;
    return wording;
}

// One row of a text file: application, token, name and text, separated by tabs.
struct RowC {
    KeyT key = 0;
    std::string name;
    std::wstring text;
};

bool parse(const std::string& line, RowC& row)
{
    // name and text are the places of the second and third tab. Without a first tab npos + 1 is 0,
    // and the second search finds nothing either.
    const size_t name = line.find('\t', line.find('\t') + 1);
    const size_t text = name == std::string::npos ? name : line.find('\t', name + 1);
    unsigned long application = 0;
    unsigned short token = 0;
    if (text == std::string::npos || StringC(line.substr(0, name)).Scan("%lu\t%u", application, token) != 2)
        return false;
    row.key = keyOf(application, token);
    row.name = line.substr(name + 1, text - name - 1);
    // Takes the rest of the line, so the text itself may contain tabs.
    row.text = FromUtf8(line.substr(text + 1));
    return unescape(row.text);
}

// Holds the tables behind TextsC. The public methods lock the mutex; the private ones rely on
// their caller for that, except in the constructor, where no other thread can reach the store yet.
class StoreC {
public:
    static StoreC& instance()
    {
        // Never destroyed: texts are asked for while libraries unload.
        static StoreC& s_store = *new StoreC;
        return s_store;
    }

    bool load(const std::string& file)
    {
        std::lock_guard lock(m_oMutex);
        // Names and keys must be new within this file. Loading it again without unload() finds its
        // entry filled and reports the rows as failed checks.
        return readFile(file, m_mFiles[file], true);
    }

    void unload(const std::string& file)
    {
        std::lock_guard lock(m_oMutex);
        const auto found = m_mFiles.find(file);
        if (found == m_mFiles.end())
            return;
        // find() may have given out pointers into this table. Moving it keeps the texts where they
        // are, while erasing it would leave those pointers dangling.
        m_vRetired.push_back(std::move(found->second.texts));
        m_mFiles.erase(found);
    }

    bool setLanguage(const std::string& folder)
    {
        std::lock_guard lock(m_oMutex);
        // Callers may still hold texts of the old language, so its table is kept as well. An empty
        // folder then simply leaves English in use.
        m_vRetired.push_back(std::exchange(m_oLanguage.texts, {}));
        m_oLanguage.names.clear();
        return folder.empty() || readFolder(folder, m_oLanguage, false);
    }

    void setSmall(bool small)
    {
        std::lock_guard lock(m_oMutex);
        m_bSmall = small;
    }

    // The language comes first, then English, then the loaded files in order of their names. A
    // loaded file can therefore add texts but not replace those of the system. The result is null
    // if no table has the key.
    const wchar_t* find(unsigned long application, unsigned short token)
    {
        const KeyT key = keyOf(application, token);
        std::lock_guard lock(m_oMutex);
        if (const wchar_t* text = findIn(m_oLanguage, key))
            return text;
        if (const wchar_t* text = findIn(m_oEnglish, key))
            return text;
        for (const auto& [file, table] : m_mFiles)
            if (const wchar_t* text = findIn(table, key))
                return text;
        // Noted once for each pair as it was asked: 0 and 22001 share a key but are listed apart.
        const std::pair asked(application, token);
        if (std::find(m_vMissing.begin(), m_vMissing.end(), asked) == m_vMissing.end())
            m_vMissing.push_back(asked);
        return nullptr;
    }

    std::vector<std::pair<unsigned long, unsigned short>> missing()
    {
        std::lock_guard lock(m_oMutex);
        return m_vMissing;
    }

private:
    struct FileC {
        TableT texts;
        std::set<std::string> names;
    };

    StoreC()
    {
        // The environment variable takes the place of the built-in folder; either one needs a
        // subfolder "en".
        const char* const moved = std::getenv("INSTRUMENT_TEXTS");
        readFolder(std::string(moved ? moved : TEXTS_FOLDER) + "/en", m_oEnglish, true);
    }

    const wchar_t* findIn(const FileC& file, KeyT key) const
    {
        const auto found = file.texts.find(key);
        // The bool is the index: 0 for the full wording, 1 for the small one. This must match the
        // order in which readFile fills the pair.
        return found == file.texts.end() ? nullptr : found->second[m_bSmall].c_str();
    }

    static bool readFolder(const std::string& folder, FileC& into, bool unique)
    {
        // The set sorts the files. Where two rows have the same key the first one stays, so the
        // result must not depend on the order in which the folder is listed.
        std::set<std::string> files;
        for (const std::string& file : ListFolder(folder))
            if (file.ends_with(".txt"))
                files.insert(file);
        for (const std::string& file : files)
            readFile(file, into, unique);
        // Fails only for a folder without text files. Bad rows and unreadable files are reported
        // on their own and do not change the result.
        return UTL_CHECK(!files.empty());
    }

    // unique is set for English and loaded files, whose names must not repeat. Translations are
    // read without it: their names are not compared and their empty texts are skipped.
    static bool readFile(const std::string& file, FileC& into, bool unique)
    {
        const auto stream = OpenTextFile(file);
        if (!UTL_CHECK(stream != nullptr))
            return false;
        std::string line;
        for (int number = 1; std::getline(*stream, line); ++number) {
            // The stream is binary, so lines that end in \r\n still carry the \r.
            if (line.ends_with('\r'))
                line.pop_back();
            if (line.empty() || line[0] == '#')
                continue;
            RowC row;
            const bool isRow = parse(line, row);
            // What is not translated yet stays English.
            if (isRow && !unique && row.text.empty())
                continue;
            // emplace does not overwrite, so the first row with a key stays and a later one is
            // reported.
            const bool good =
                isRow && (!unique || into.names.insert(row.name).second) &&
                into.texts.emplace(row.key, WordingsT{wordingOf(row.text, false), wordingOf(row.text, true)})
                    .second;
            // Passes the text file and its row as the source place, so the log points at the bad
            // row. The mutex may be held here, so logging must not ask for a text.
            if (!good)
                Check(false, ("a new text: " + line).c_str(), file.c_str(), number);
        }
        return true;
    }

    std::mutex m_oMutex;
    bool m_bSmall = false;
    FileC m_oEnglish;
    FileC m_oLanguage;
    std::map<std::string, FileC> m_mFiles;
    // Grows with each change of language and each unload and is never emptied; pointers from
    // find() rely on that.
    std::vector<TableT> m_vRetired;
    std::vector<std::pair<unsigned long, unsigned short>> m_vMissing;
};

}  // namespace

bool TextsC::Load(const std::string& file) { return StoreC::instance().load(file); }

void TextsC::Unload(const std::string& file) { StoreC::instance().unload(file); }

bool TextsC::SetLanguage(const std::string& folder) { return StoreC::instance().setLanguage(folder); }

void TextsC::SetSmallInstrument(bool small) { StoreC::instance().setSmall(small); }

const wchar_t* TextsC::Find(unsigned long application, unsigned short token)
{
    // Answered without the store, so that asking for no text does not count as a missing one.
    return token == NIL_TOKEN ? L"" : StoreC::instance().find(application, token);
}

std::vector<std::pair<unsigned long, unsigned short>> TextsC::Missing()
{
    return StoreC::instance().missing();
}

// Unlike Find, gives an empty text instead of null for a missing one, so the result can be used
// unchecked.
const wchar_t* TokenAccessorBridgeC::getToken(unsigned long application, unsigned short token)
{
    const wchar_t* const text = TextsC::Find(application, token);
    return text ? text : L"";
}

}  // namespace UTL
