/*
 * Installs, opens, lists and removes application libraries. A library enters itself: opening it
 * constructs its RegistrationC, which puts an ApplicationC into the shared registry and tells the
 * listeners, and closing it takes the entry out again. loadApp copies a library into the installed
 * folder, opens it and then writes the description, which makes the installation valid;
 * loadInstalledApps opens what is described there. Both use loadLibrary, which keeps the open
 * library in m_aLibraries, and both rely on removeUnneeded to delete files that no description
 * names.
 */
#include "LOD_Apps.h"

#include "BSS_Files.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_Text.h"

#include <dlfcn.h>
#include <openssl/evp.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <iterator>
#include <set>
#include <span>
#include <sstream>

namespace fs = std::filesystem;

using BSS::HAL::PathMapC;
using namespace CPI::RCE;

namespace LOD::APP {

/** The mark of this instrument's public headers, made by the build. */
extern const char HEADERS_MARK[];

namespace {

/** The loaded applications. Outlives every instrument, because libraries may be loaded before the first
 * one. */
struct RegistryT {
    using EventT = void (AppEventListenerI::*)(const ApplicationPtrT&);

    void tell(EventT event, const ApplicationPtrT& application) const
    {
        // Goes through a copy, because a listener may add or remove listeners during the event,
        // which would invalidate the iteration.
        for (AppEventListenerI* listener : std::vector(listeners))
            (listener->*event)(application);
    }

    std::vector<ApplicationPtrT> loaded;
    std::vector<AppEventListenerI*> listeners;
    VersionC apiVersion{9, 0};
};

RegistryT& registry()
{
    // Built at the first use, so it is ready for a RegistrationC whatever the order in which
    // static objects are constructed.
    static RegistryT registry;
    return registry;
}

/** Host path of the library in which an object lies. */
std::string libraryOf(const void* object)
{
    Dl_info info{};
    return dladdr(object, &info) && info.dli_fname ? info.dli_fname : "";
}

/** An exported function of a library that is loaded already; its file may be gone. */
void* functionOf(const std::string& library, const char* name)
{
    // RTLD_NOLOAD gives a handle only for a library that is in memory, and counts one more user.
    // dlclose gives that back, so the function is valid only as long as the library's owner keeps
    // it open.
    void* const handle = dlopen(library.c_str(), RTLD_NOW | RTLD_NOLOAD);
    void* const function = handle ? dlsym(handle, name) : nullptr;
    if (handle)
        dlclose(handle);
    return function;
}

/** SHA-256 of a file in hexadecimal digits. */
std::string digestOf(const std::string& hostPath)
{
    std::ifstream file(hostPath, std::ios::binary);
    const std::string content(std::istreambuf_iterator<char>(file), {});
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(content.data(), content.size(), digest, &size, EVP_sha256(), nullptr);
    std::ostringstream text;
    text << std::hex << std::setfill('0');
    // The width holds for one output only and is set for each byte; without it 0x0a would give one
    // digit instead of two.
    for (const unsigned char byte : std::span(digest, size))
        text << std::setw(2) << int(byte);
    return text.str();
}

/** What the lines "key value" of a description file tell of a loadable application. */
class DescriptionFileC {
public:
    explicit DescriptionFileC(const std::string& hostPath)
    {
        std::ifstream file(hostPath);
        // The key ends at the first blank and the value is the rest of the line, so "name My App"
        // gives "My App". When a key comes twice, the first value stays, because emplace does not
        // overwrite.
        for (std::string key, value; file >> key && std::getline(file >> std::ws, value);) {
            // This also takes off the carriage return of files with Windows line ends.
            while (!value.empty() && std::isspace(static_cast<unsigned char>(value.back())))
                value.pop_back();
            m_aLines.emplace(key, value);
        }
    }

    DescriptionT description() const
    {
        DescriptionT description;
        // A missing or unreadable number becomes 0. For the id that means unusable: loadApp
        // refuses it and installedApps leaves it out.
        description.id = number("id");
        description.type = number("type");
        description.displayName = text("name");
        description.shortName = text("short");
        description.version = VersionC(text("version"));
        description.apiVersion = VersionC(text("api"));
        description.articleNumber = text("article");
        description.logObjectType = number("object");
        return description;
    }

    /** File name of the library, which lies beside the description. */
    std::string library() const { return text("library"); }

    /** Digest of the library; empty when the description tells none. */
    std::string digest() const { return text("sha256"); }

    /** Mark of the public headers that the library was built with; empty when the description tells none. */
    std::string headers() const { return text("built"); }

    /** The text of this description, but with another name of the library. */
    std::string textFor(const std::string& library) const
    {
        // The new library line replaces the old one; the other lines follow sorted by key, as the
        // map holds them.
        std::string text = "library " + library + "\n";
        for (const auto& [key, value] : m_aLines)
            if (key != "library")
                text += key + " " + value + "\n";
        return text;
    }

private:
    std::string text(const char* key) const
    {
        const auto line = m_aLines.find(key);
        return line == m_aLines.end() ? "" : line->second;
    }
    unsigned long number(const char* key) const { return std::strtoul(text(key).c_str(), nullptr, 10); }

    std::map<std::string, std::string> m_aLines;
};

/** Host path of a library's texts, which lie beside it: Tunnel.txt for TunnelQ7_VC8.dll. */
std::string textsOf(const std::string& library)
{
    constexpr std::string_view ENDING = "Q7_VC8";
    // TunnelQ7_VC8.dll loses its extension and then the ending, which gives Tunnel.txt. An
    // installed 12a.dll has no such ending and gives 12a.txt.
    std::string path = fs::path(library).replace_extension();
    if (path.ends_with(ENDING))
        path.resize(path.size() - ENDING.size());
    return path + ".txt";
}

std::string installedFolder()
{
    std::string folder;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_APPLICATION, CDT::FIL::PATH_APPLICATION, folder);
    return folder;
}

/** Copies a library, with its texts if there are any. */
std::error_code copyLibrary(const std::string& from, const std::string& to)
{
    std::error_code error = UTL::CopyFile(from, to);
    // Each side derives the name of its texts from its own library, so Tunnel.txt arrives as
    // 12a.txt beside 12a.dll. Missing texts are no error.
    if (!error && fs::exists(textsOf(from), error))
        error = UTL::CopyFile(textsOf(from), textsOf(to));
    return error;
}

long resultOf(const std::error_code& error)
{
    return !error ? RC_OK : error == std::errc::no_space_on_device ? RC_LOADER_NO_MEMORY : RC_LOADER_DAMAGED;
}

/**
 * Writes down which library is being loaded. When that ends the instrument, the starts after it find the
 * note. One broken start may be a loss of power; after the second one the library is left alone.
 */
class TrialC {
public:
    static std::string noteOf(const std::string& library) { return library + ".try"; }

    explicit TrialC(const std::string& library) : m_sNote(noteOf(library))
    {
        std::error_code error;
        const std::uintmax_t size = fs::file_size(m_sNote, error);
        // The size of the note is the number of starts that ended while loading. Without a note it
        // is 0 and one mark is written; a note of one byte gets two; at two bytes nothing is
        // tried.
        m_uBroken = error ? 0 : size;
        if (mayBegin())
            UTL::WriteFile(m_sNote, std::string(m_uBroken + 1, '!'));
    }
    TrialC(const TrialC&) = delete;
    TrialC& operator=(const TrialC&) = delete;
    ~TrialC()
    {
        // Getting here means that loading came back, whether it succeeded or not, so the count
        // starts anew. After two broken starts the note stays, and later starts leave the library
        // alone as well.
        if (mayBegin())
            UTL::Remove(m_sNote);
    }

    bool mayBegin() const { return m_uBroken < 2; }

private:
    std::string m_sNote;
    std::uintmax_t m_uBroken;
};

}  // namespace

VersionC::VersionC(const std::string& text) : VersionC()
{
    char point = 0;
    // The minor part is read as a whole number, so "9.5" and "9.05" are the same version, which
    // toString writes as 9.05.
    std::istringstream(text) >> m_ulMajor >> point >> m_ulMinor;
}

void VersionC::toString(char* text, std::size_t size) const
{
    std::snprintf(text, size, "%lu.%02lu", m_ulMajor, m_ulMinor);
}

void ApplicationC::setLibrary(const std::string& hostPath)
{
    m_sLibrary = hostPath;
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(hostPath, error);
    m_ulLoadSize = error ? 0 : size;
}

bool ApplicationC::fits() const
{
    // The application may ask for an API up to and including the instrument's. A description that
    // tells no mark of the headers is judged by the version alone.
    return m_oDescription.apiVersion <= registry().apiVersion &&
           (m_sHeaders.empty() || m_sHeaders == HEADERS_MARK);
}

std::vector<unsigned long> ApplicationC::getUnresolvedDep() const
{
    std::vector<unsigned long> missing;
    std::ranges::copy_if(m_oDescription.needs, std::back_inserter(missing), [](unsigned long id) {
        return std::ranges::none_of(registry().loaded,
                                    [id](const auto& loaded) { return loaded->getAppId() == id; });
    });
    return missing;
}

// Runs an exported function of the application after checking state, version and dependencies.
// After RC_OK the start stays counted until stop is called, and mayRemove refuses the application
// for that long. Without an entry only the checks are made and nothing is counted.
long ApplicationC::start(const char* entry, unsigned long id, unsigned long argument, unsigned long* result)
{
    if (m_eState != STATE_LOADED)
        return RC_LOADER_NOT_FOUND;
    if (!fits())
        return RC_LOADER_VERSION;
    if (!getUnresolvedDep().empty())
        return RC_LOADER_UNRESOLVED;
    if (entry) {
        const auto function = reinterpret_cast<EntryT>(functionOf(m_sLibrary, entry));
        if (!function)
            return RC_LOADER_DAMAGED;
        unsigned long unused = 0;
        // Counted before the call: what the function opens may ask whether the library is needed.
        ++m_lStarts;
        long answer = RC_NOTOK;
        try {
            answer = function(id, argument, result ? result : &unused);
        } catch (...) {
            // A start that failed must not keep the application in use, so the count is taken back
            // before the exception goes on to the caller.
            stop();
            throw;
        }
        if (answer != RC_OK)
            stop();
        return answer;
    }
    return RC_OK;
}

long ApplicationC::stop()
{
    // Stays at 0 or above, since a start without an entry may be followed by a stop although it
    // counted nothing.
    m_lStarts = std::max(m_lStarts - 1, 0);
    return RC_OK;
}

bool ApplicationC::brings(const std::type_info& type) const { return libraryOf(&type) == m_sLibrary; }

RegistrationC::RegistrationC(DescriptionT description)
    : m_poApplication(new ApplicationC(std::move(description)))
{
    m_poApplication->m_eState = ApplicationC::STATE_LOADED;
    // The library is found by the address of this object, which therefore has to be a static
    // object of the library; one on the heap or the stack would lead to no library.
    m_poApplication->setLibrary(libraryOf(this));
    std::error_code error;
    if (const std::string texts = textsOf(m_poApplication->m_sLibrary); fs::exists(texts, error)) {
        m_sTexts = texts;
        UTL::TextsC::Load(m_sTexts);
    }
    // In the order of their ids, whenever they were loaded: users know the entries of the menu by their
    // place.
    std::vector<ApplicationPtrT>& loaded = registry().loaded;
    // Keeps the list sorted: with the ids 2, 5 and 9 loaded, 7 goes before the 9.
    const auto place = std::ranges::upper_bound(loaded, m_poApplication->getAppId(), {},
                                                [](const auto& one) { return one->getAppId(); });
    loaded.insert(place, m_poApplication);
    // Told last, so that listeners already find the application in the list and its texts loaded.
    registry().tell(&AppEventListenerI::onAppAdded, m_poApplication);
}

RegistrationC::~RegistrationC()
{
    // The state changes first, so a listener that still holds the pointer gets RC_LOADER_NOT_FOUND
    // from start. The texts go only after the listeners have been told.
    m_poApplication->m_eState = ApplicationC::STATE_LOADABLE;
    std::erase(registry().loaded, m_poApplication);
    registry().tell(&AppEventListenerI::onAppRemoved, m_poApplication);
    UTL::TextsC::Unload(m_sTexts);
}

long AppLoadManagerC::getLoadedApps(std::vector<ApplicationPtrT>& applications) const
{
    applications = registry().loaded;
    return RC_OK;
}

long AppLoadManagerC::getApp(unsigned long id, ApplicationPtrT& application) const
{
    const auto& loaded = registry().loaded;
    const auto place = std::ranges::find(loaded, id, [](const auto& one) { return one->getAppId(); });
    if (place == loaded.end())
        return RC_NA;
    application = *place;
    return RC_OK;
}

long AppLoadManagerC::getLoadableApps(const std::string& directory,
                                      std::vector<ApplicationPtrT>& applications) const
{
    applications.clear();
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO found;
    // The directory must end with its separator, because the pattern and the names are put right
    // behind it.
    for (long result = PathMapC::findFirstFile(directory + "*.app", search, found); result == RC_OK;
         result = PathMapC::findNextFile(search, found)) {
        const std::string path = UTL::HostPath(directory + found.name);
        const DescriptionFileC file(path);
        DescriptionT description = file.description();
        // Without a name the file name serves: 12.app is shown as "12".
        if (description.displayName.empty())
            description.displayName = fs::path(path).stem();
        ApplicationPtrT application(new ApplicationC(std::move(description)));
        application->m_sDescription = path;
        application->m_sDigest = file.digest();
        application->m_sHeaders = file.headers();
        // An application whose library name is refused is still listed, but has no library path.
        if (UTL::IsFileName(file.library()))
            application->setLibrary(UTL::HostPath(directory + file.library()));
        applications.push_back(application);
    }
    return RC_OK;
}

// m_aLibraries holds what loadLibrary has opened. Applications that registered in another way are
// refused as delivered; the others are refused while a start is counted or a listener says that it
// uses them.
long AppLoadManagerC::mayRemove(const ApplicationPtrT& application) const
{
    if (!m_aLibraries.contains(application->getAppId()))
        return RC_LOADER_DELIVERED;
    const bool isInUse =
        application->m_lStarts > 0 || std::ranges::any_of(registry().listeners, [&](const auto* listener) {
            return listener->isInUse(application);
        });
    return isInUse ? RC_LOADER_IN_USE : RC_OK;
}

// The refusals come first and leave a running application of the same id untouched. From the
// copying on, each failure goes through the branch that closes what is open for the id and brings
// the old application back.
long AppLoadManagerC::loadApp(const ApplicationPtrT& application)
{
    const unsigned long id = application->getAppId();
    if (id == 0)
        return RC_LOADER_DAMAGED;
    if (!application->fits())
        return RC_LOADER_VERSION;
    ApplicationPtrT running;
    if (getApp(id, running) == RC_OK)
        if (const long refused = mayRemove(running); refused != RC_OK)
            return refused;
    if (application->getLoadSize() > SIM::InstrumentC::Instance().memory().free(BSS::HAL::MEM_APPLICATION))
        return RC_LOADER_NO_MEMORY;

    // The files of the application that is replaced stay until the description names the new ones. That is
    // one step, so after a loss of power either is whole.
    const ApplicationPtrT old = findInstalled(id);
    const std::string place = UTL::HostPath(installedFolder()) + "/" + std::to_string(id);
    // The two letters take turns: while 12a.dll is installed, the new library becomes 12b.dll, and
    // the next one 12a.dll again. So the copy does not overwrite the file from which the old
    // application runs.
    const std::string library = place + (old && old->m_sLibrary == place + "a.dll" ? "b.dll" : "a.dll");
    long result = resultOf(copyLibrary(application->m_sLibrary, library));
    if (result == RC_OK) {
        // Closes the old library, so that its entry leaves the registry before the new one
        // arrives. Otherwise loadLibrary would find the old entry under this id and take the new
        // library for registered.
        m_aLibraries.erase(id);
        result = loadLibrary(*application, library);
        std::erase_if(m_vLeftOut, [id](const LeftOutT& out) { return out.application->getAppId() == id; });
    }
    if (result == RC_OK) {
        const DescriptionFileC description(application->m_sDescription);
        // From here on a start loads the new library. The old description file is overwritten
        // under its own name, so that no second description of the same id appears.
        result = resultOf(UTL::WriteFile(old ? old->m_sDescription : place + ".app",
                                         description.textFor(fs::path(library).filename())));
    }
    if (result != RC_OK) {
        // After a failed copy the old library is still open here; it is closed too and opened
        // again from its own file below.
        m_aLibraries.erase(id);
        // The application that was running comes back. One that was left out at the start does not: it could
        // end the instrument.
        if (old && running)
            loadLibrary(*old, old->m_sLibrary);
    }
    // Only one of the two letters is now named by a description; the files of the other go,
    // whether the loading succeeded or not.
    removeUnneeded();
    return result;
}

long AppLoadManagerC::unloadApp(const ApplicationPtrT& application)
{
    if (const long refused = mayRemove(application); refused != RC_OK)
        return refused;
    const unsigned long id = application->getAppId();
    const ApplicationPtrT installed = findInstalled(id);
    // Remove reports an error as true; then nothing has been changed yet. The description goes
    // first, because without it the next start no longer loads the application, even if the
    // instrument ends before the library is deleted.
    if (installed && UTL::Remove(installed->m_sDescription))
        return RC_FAILED;
    m_aLibraries.erase(id);
    removeUnneeded();
    return RC_OK;
}

void AppLoadManagerC::loadInstalledApps()
{
    // Deletes what an interrupted installation left, such as a copied library that no description
    // names yet.
    removeUnneeded();
    for (const ApplicationPtrT& application : installedApps()) {
        // Lives for one round of the loop: the note is on disk while loadLibrary runs and is
        // removed at the end of the round.
        const TrialC trial(application->m_sLibrary);
        const long result = !application->fits() ? RC_LOADER_VERSION
                            : trial.mayBegin()   ? loadLibrary(*application, application->m_sLibrary)
                                                 : RC_LOADER_DAMAGED;
        if (result == RC_OK)
            continue;
        // Kept with the reason; loadApp takes the entry out when a new library for this id has
        // been copied.
        m_vLeftOut.push_back({application, result});
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s is not loaded: %lx",
                                 application->getDisplayName(), result);
    }
}

std::vector<ApplicationPtrT> AppLoadManagerC::installedApps() const
{
    std::vector<ApplicationPtrT> installed;
    getLoadableApps(installedFolder(), installed);
    // Without an id a description counts as not installed, so removeUnneeded deletes it along with
    // its library.
    std::erase_if(installed, [](const auto& application) { return application->getAppId() == 0; });
    return installed;
}

ApplicationPtrT AppLoadManagerC::findInstalled(unsigned long id) const
{
    const std::vector<ApplicationPtrT> installed = installedApps();
    const auto place = std::ranges::find(installed, id, [](const auto& one) { return one->getAppId(); });
    return place == installed.end() ? nullptr : *place;
}

void AppLoadManagerC::removeUnneeded() const
{
    std::set<std::string> needed;
    // The note must be among the needed files: loadInstalledApps calls this before the trials, and
    // deleting the note would lose the count of broken starts. Paths are compared as text, so both
    // sides must be written in the same way.
    for (const ApplicationPtrT& application : installedApps())
        needed.insert({application->m_sDescription, application->m_sLibrary, textsOf(application->m_sLibrary),
                       TrialC::noteOf(application->m_sLibrary)});
    for (const std::string& path : UTL::ListFolder(UTL::HostPath(installedFolder())))
        if (!needed.contains(path))
            UTL::Remove(path);
}

long AppLoadManagerC::loadLibrary(const ApplicationC& application, const std::string& hostPath)
{
    // Damaged code would run when it is loaded, and could end the instrument.
    if (!application.m_sDigest.empty() && application.m_sDigest != digestOf(hostPath))
        return RC_LOADER_DAMAGED;
    // Opening runs the constructors of the library. On each early return below, the local object
    // closes it again.
    OS::LibraryC library(hostPath);
    if (!library) {
        // The library calls functions that this instrument does not have.
        const bool lacks = library.GetError().find("undefined symbol") != std::string::npos;
        return lacks ? RC_LOADER_VERSION : RC_LOADER_DAMAGED;
    }
    ApplicationPtrT registered;
    const unsigned long id = application.getAppId();
    // The library must have registered the id that its description tells; otherwise the two do not
    // belong together.
    if (getApp(id, registered) != RC_OK)
        return RC_LOADER_DAMAGED;
    // The move hands over the open handle, so the end of this method closes nothing.
    m_aLibraries.insert_or_assign(id, std::move(library));
    return RC_OK;
}

void AppLoadManagerC::addAppEventListener(AppEventListenerI* listener)
{
    // Only the pointer is kept: a listener has to be removed before it is destroyed.
    registry().listeners.push_back(listener);
}

void AppLoadManagerC::removeAppEventListener(AppEventListenerI* listener)
{
    std::erase(registry().listeners, listener);
}

void AppLoadManagerC::setAPIVersion(const VersionC& version) { registry().apiVersion = version; }

const VersionC& AppLoadManagerC::getAPIVersion() const { return registry().apiVersion; }

}  // namespace LOD::APP

namespace LOD {

CommonLoaderC* CommonLoaderC::getCommonLoaderInstance()
{
    return SIM::InstrumentC::Instance().service<CommonLoaderC>();
}

}  // namespace LOD
