/*
 * Keeps the list of languages on the instrument and the one in use. A language is a folder whose
 * name ends in ".lng"; its description and size are read when a directory is listed. Loading
 * copies such a folder to the system memory and unloading removes it, and both then read the list
 * again. English has no folder and stays at the front of the list. Languages are matched by
 * folder, but the state "in use" depends on the object itself.
 */
#include "RSC_LangManager.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_Text.h"
#include "UTL_TextFile.h"

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

namespace RSC {

namespace {

using BSS::HAL::FILEINFO;
using CPI::RCE::RC_NOTOK;

constexpr char ENDING[] = ".lng";

// Holds the one manager. After cleanup the pointer is empty and getInstance makes a new manager,
// so a pointer obtained earlier must not be used any more.
std::unique_ptr<LangManagerC>& instance()
{
    static std::unique_ptr<LangManagerC> manager;
    return manager;
}

std::string languageFolder(int device)
{
    std::string folder;
    CDT::FIL::PathMapC::getPath(device, CDT::FIL::PATH_LANGUAGE, folder);
    return folder;
}

const std::string& nameOf(const LanguagePtrT& language) { return language->getName(); }

// Collects all matches and closes the search before the caller works on them, so callers can start
// further searches or open the files meanwhile.
std::vector<FILEINFO> filesOf(const std::string& folder, const std::string& pattern)
{
    std::vector<FILEINFO> files;
    BSS::HAL::FileSearchC search;
    FILEINFO found;
    for (long result = BSS::HAL::PathMapC::findFirstFile(folder + pattern, search, found); result == RC_OK;
         result = BSS::HAL::PathMapC::findNextFile(search, found))
        files.push_back(found);
    BSS::HAL::PathMapC::findClose(search);
    return files;
}

nlohmann::json descriptionOf(const std::string& folder)
{
    // The file is read as a text first: from the stream, the parser would throw when the card cannot be read.
    std::string text;
    std::ifstream file(UTL::HostPath(folder + "language.json"));
    // Reads up to the first zero byte, which for a text means the whole file. A missing file
    // leaves the text empty, and the description then becomes an empty object.
    std::getline(file, text, '\0');
    // With false as the last argument, broken text gives a discarded value instead of an
    // exception.
    nlohmann::json description = nlohmann::json::parse(text, nullptr, false);
    // Changed in place: copying a value that is nested very deeply would end the program.
    if (!description.is_object())
        description = nlohmann::json::object();
    return description;
}

/** The value of this name, when there is one of the kind wanted. */
template <class T>
T valueOf(const nlohmann::json& description, const char* name, T otherwise)
{
    const auto value = description.find(name);
    if (value == description.end())
        return otherwise;
    // The type of the fallback decides which kind is accepted: 0ul asks for an unsigned number, so
    // a "major" of -1 or "2" in quotes gives 0. Without this check, get would throw on a value of
    // another kind.
    const bool fits = std::is_same_v<T, std::string> ? value->is_string()
                      : std::is_same_v<T, bool>      ? value->is_boolean()
                                                     : value->is_number_unsigned();
    return fits ? value->get<T>() : otherwise;
}

bool hasTextsOf(const std::string& folder, unsigned long application)
{
    // The tab ends the number, so that application 12 does not match a row of application 123.
    const std::string start = std::to_string(application) + '\t';
    for (const FILEINFO& info : filesOf(folder, "*.txt")) {
        const auto file = UTL::OpenTextFile(UTL::HostPath(folder + info.name));
        for (std::string row; file && std::getline(*file, row);)
            if (row.starts_with(start))
                return true;
    }
    return false;
}

}  // namespace

LanguageC::StateT LanguageC::getState() const
{
    // Compares objects, not folders: a second object for the folder in use would not count as in
    // use. ResestLoadedLangs therefore keeps the current object in the list.
    if (LangManagerC::getInstance()->getCurrentLang().ptr() == this)
        return STATE_IN_USE;
    return isDefault() || m_sFolder.starts_with(languageFolder(BSS::HAL::MEM_SYSTEM)) ? STATE_LOADED
                                                                                      : STATE_LOADABLE;
}

LangManagerC* LangManagerC::getInstance()
{
    if (!instance())
        instance().reset(new LangManagerC);
    return instance().get();
}

void LangManagerC::cleanup() { instance().reset(); }

LangManagerC::LangManagerC()
{
    // English must be in the list and in use before the folders are read, because
    // ResestLoadedLangs keeps the first entry and looks at the current language.
    LanguagePtrT english = new LanguageC;
    english->m_sName = "English";
    english->m_sCode = "en";
    m_aLoaded.push_back(english);
    m_oCurrent = english;
    ResestLoadedLangs();
}

long LangManagerC::ResestLoadedLangs()
{
    std::vector<LanguagePtrT> found;
    getLoadableLangs(languageFolder(BSS::HAL::MEM_SYSTEM), found);
    // Cuts the list back to English. If the system folder has no path, nothing was found and
    // English stays alone.
    m_aLoaded.resize(1);
    for (const LanguagePtrT& language : found) {
        const bool inUse = m_oCurrent->m_sFolder == language->m_sFolder;
        m_aLoaded.push_back(inUse ? m_oCurrent : language);
    }
    return RC_OK;
}

long LangManagerC::getLoadedLangs(std::vector<LanguagePtrT>& languages) const
{
    languages = m_aLoaded;
    return RC_OK;
}

long LangManagerC::getLoadableLangs(const std::string& directory, std::vector<LanguagePtrT>& languages) const
{
    languages.clear();
    if (directory.empty())
        return RC_NOTOK;
    for (const FILEINFO& info : filesOf(directory, std::string("*") + ENDING)) {
        // A plain file may have the same ending, but only a folder can be a language.
        if (!(info.attribute & FILEINFO::DIRECTORY))
            continue;
        LanguagePtrT language = new LanguageC;
        language->m_sFolder = directory + info.name + "\\";
        // Cuts off the ending: "de.lng" gives "de", which is also the name when the description
        // has none.
        language->m_sCode = info.name.substr(0, info.name.size() - std::strlen(ENDING));
        const nlohmann::json description = descriptionOf(language->m_sFolder);
        language->m_sName = valueOf(description, "name", language->m_sCode);
        language->m_oVersion =
            LOD::APP::VersionC(valueOf(description, "major", 0ul), valueOf(description, "minor", 0ul));
        language->m_bEmbeddedFont = valueOf(description, "embeddedFont", true);
        language->m_ulLogObjectType = valueOf(description, "type", 0ul);
        for (const FILEINFO& file : filesOf(language->m_sFolder, "*"))
            language->m_ulLoadSize += file.size;
        languages.push_back(language);
    }
    // Languages of equal name keep the order in which the search found them.
    std::ranges::stable_sort(languages, {}, nameOf);
    return RC_OK;
}

long LangManagerC::getSupportedLangs(unsigned long application, std::vector<LanguagePtrT>& languages) const
{
    languages.clear();
    std::ranges::copy_if(m_aLoaded, std::back_inserter(languages),
                         [application](const LanguagePtrT& language) {
                             return language->isDefault() || hasTextsOf(language->m_sFolder, application);
                         });
    return RC_OK;
}

LanguagePtrT LangManagerC::findLoaded(const std::string& language) const
{
    // Names count before codes: a language that began as a copy of the English texts may still have their
    // code.
    for (const auto key : {&LanguageC::getName, &LanguageC::getCode})
        for (const LanguagePtrT& loaded : m_aLoaded)
            if ((loaded.ptr()->*key)() == language)
                return loaded;
    // Null is a valid answer here: setCurrentLang and unloadLang refuse it with RC_NOTOK.
    return nullptr;
}

long LangManagerC::setCurrentLang(const std::string& language)
{
    return setCurrentLang(findLoaded(language));
}

long LangManagerC::setCurrentLang(const LanguagePtrT& language)
{
    // Matching by folder also accepts an object from an earlier listing; the one from the list is
    // then used. Null matches nothing.
    const auto found = std::ranges::find_if(m_aLoaded, [&](const LanguagePtrT& loaded) {
        return language && loaded->m_sFolder == language->m_sFolder;
    });
    if (found == m_aLoaded.end())
        return RC_NOTOK;
    const LanguagePtrT loaded = *found;
    if (!UTL::TextsC::SetLanguage(loaded->isDefault() ? "" : UTL::HostPath(loaded->m_sFolder))) {
        // m_oCurrent has not changed yet, so it still names the language whose texts must come
        // back.
        UTL::TextsC::SetLanguage(m_oCurrent->isDefault() ? "" : UTL::HostPath(m_oCurrent->m_sFolder));
        return RC_NOTOK;
    }
    m_oCurrent = loaded;
    return RC_OK;
}

long LangManagerC::loadLang(const LanguagePtrT& language)
{
    const std::string target = languageFolder(BSS::HAL::MEM_SYSTEM);
    if (!language || language->isDefault() || target.empty())
        return RC_NOTOK;
    const std::string folder = UTL::HostPath(target + language->getCode() + ENDING);
    const std::string source = UTL::HostPath(language->m_sFolder);
    // The language already lies in its place in the system memory, so there is nothing to copy.
    if (folder == source)
        return RC_OK;
    if (!hasTextsOf(language->m_sFolder, 0))
        return CPI::RCE::RC_LOADER_DAMAGED;
    std::uint64_t space = 0;
    // The size counts only when the free space could be read; otherwise the copy is tried and
    // reports its own error.
    if (BSS::HAL::MemDeviceControllerC().getAvailableSpace64(BSS::HAL::MEM_SYSTEM, space) == RC_OK &&
        language->getLoadSize() > space)
        return CPI::RCE::RC_LOADER_NO_MEMORY;
    // The copy is made under another name and published when complete, so a copy that breaks off
    // does not leave half a language under the final name. What an earlier attempt left is removed
    // first, because copy reports an error for files that exist.
    const std::string part = UTL::Unfinished(folder);
    std::error_code error;
    std::filesystem::remove_all(part, error);
    std::filesystem::copy(source, part, std::filesystem::copy_options::recursive, error);
    if (!error)
        error = UTL::Publish(part, folder);
    // Kept now, because the next remove_all overwrites the error.
    const bool isLoaded = !error;
    std::filesystem::remove_all(part, error);
    return isLoaded ? ResestLoadedLangs() : RC_NOTOK;
}

long LangManagerC::loadLang(const std::string& name)
{
    for (const int device : {BSS::HAL::MEM_CARD, BSS::HAL::MEM_INTERNAL}) {
        std::vector<LanguagePtrT> languages;
        getLoadableLangs(languageFolder(device), languages);
        // Only the name counts here, while findLoaded also accepts the code. The first device that
        // has the name decides, even if loading from it then fails.
        const auto found = std::ranges::find(languages, name, nameOf);
        if (found != languages.end())
            return loadLang(*found);
    }
    return RC_NOTOK;
}

long LangManagerC::unloadLang(const LanguagePtrT& language)
{
    // The state also keeps languages outside the system memory from being deleted: one on the card
    // is STATE_LOADABLE and is refused.
    if (!language || language->isDefault() || language->getState() != LanguageC::STATE_LOADED)
        return RC_NOTOK;
    const long result = BSS::HAL::PathMapC::removeDir(language->m_sFolder);
    // Done even after a failure, since the folder may be partly removed.
    ResestLoadedLangs();
    return result == RC_OK ? RC_OK : RC_NOTOK;
}

long LangManagerC::unloadLang(const std::string& name) { return unloadLang(findLoaded(name)); }

}  // namespace RSC
