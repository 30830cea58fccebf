#include "LOD_Apps.h"

#include "BSS_Files.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

#include <dlfcn.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

using BSS::HAL::PathMapC;
using namespace CPI::RCE;

namespace LOD::APP {

namespace {

/** Outlives every instrument: libraries may be loaded before the first one. */
struct RegistryT {
    using EventT = void (AppEventListenerI::*)(const ApplicationPtrT&);

    void tell(EventT event, const ApplicationPtrT& application) const
    {
        for (AppEventListenerI* listener : std::vector(listeners))
            (listener->*event)(application);
    }

    std::vector<ApplicationPtrT> loaded;
    std::vector<AppEventListenerI*> listeners;
    VersionC apiVersion{9, 0};
};

RegistryT& registry()
{
    static RegistryT registry;
    return registry;
}

/** Host path of the library in which an object lies. */
std::string libraryOf(const void* object)
{
    Dl_info info{};
    return dladdr(object, &info) && info.dli_fname ? info.dli_fname : "";
}

/** What the lines "key value" of a description file tell of a loadable application. */
class DescriptionFileC {
public:
    explicit DescriptionFileC(const std::string& hostPath)
    {
        std::ifstream file(hostPath);
        for (std::string key, value; file >> key && std::getline(file >> std::ws, value);)
            m_aLines.emplace(key, value);
    }

    DescriptionT description() const
    {
        DescriptionT description;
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

    /** File name of the library. */
    std::string library() const { return text("library"); }

private:
    std::string text(const char* key) const
    {
        const auto line = m_aLines.find(key);
        return line == m_aLines.end() ? "" : line->second;
    }
    unsigned long number(const char* key) const { return std::strtoul(text(key).c_str(), nullptr, 10); }

    std::map<std::string, std::string> m_aLines;
};

std::string installedFolder()
{
    std::string folder;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_APPLICATION, CDT::FIL::PATH_APPLICATION, folder);
    return folder;
}

bool copyFiles(const std::vector<std::string>& files, const std::string& folder)
{
    return std::ranges::all_of(files, [&](const std::string& file) {
        const std::string name = file.substr(PathMapC::parseFilePath(file).directory.size());
        return PathMapC::copyFile(file, folder + name, true) == RC_OK;
    });
}

}  // namespace

VersionC::VersionC(const std::string& text) : VersionC()
{
    char point = 0;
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

void ApplicationC::removeFiles() const
{
    for (const std::string& file : m_aFiles)
        PathMapC::removeFile(file);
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

long ApplicationC::start(const char* entry, unsigned long id, unsigned long argument, unsigned long* result)
{
    if (m_eState != STATE_LOADED)
        return RC_LOADER_NOT_FOUND;
    if (m_oDescription.apiVersion > registry().apiVersion)
        return RC_LOADER_VERSION;
    if (!getUnresolvedDep().empty())
        return RC_LOADER_UNRESOLVED;
    if (entry) {
        const OS::LibraryC library(m_sLibrary);
        const auto function = reinterpret_cast<EntryT>(library.GetFunction(entry));
        if (!function)
            return RC_LOADER_DAMAGED;
        unsigned long unused = 0;
        if (const long answer = function(id, argument, result ? result : &unused); answer != RC_OK)
            return answer;
    }
    m_bRunning = true;
    return RC_OK;
}

long ApplicationC::stop()
{
    m_bRunning = false;
    return RC_OK;
}

RegistrationC::RegistrationC(DescriptionT description)
    : m_poApplication(new ApplicationC(std::move(description)))
{
    m_poApplication->m_eState = ApplicationC::STATE_LOADED;
    m_poApplication->setLibrary(libraryOf(this));
    registry().loaded.push_back(m_poApplication);
    registry().tell(&AppEventListenerI::onAppAdded, m_poApplication);
}

RegistrationC::~RegistrationC()
{
    m_poApplication->m_eState = ApplicationC::STATE_LOADABLE;
    std::erase(registry().loaded, m_poApplication);
    registry().tell(&AppEventListenerI::onAppRemoved, m_poApplication);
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
    for (long result = PathMapC::findFirstFile(directory + "*.app", search, found); result == RC_OK;
         result = PathMapC::findNextFile(search, found)) {
        const DescriptionFileC file(UTL::HostPath(directory + found.name));
        ApplicationPtrT application(new ApplicationC(file.description()));
        application->m_aFiles = {directory + found.name, directory + file.library()};
        application->setLibrary(UTL::HostPath(application->m_aFiles.back()));
        applications.push_back(application);
    }
    return RC_OK;
}

long AppLoadManagerC::loadApp(const ApplicationPtrT& application)
{
    if (application->m_oDescription.apiVersion > getAPIVersion())
        return RC_LOADER_VERSION;
    const unsigned long id = application->getAppId();
    const ApplicationPtrT old = findInstalled(id);
    const std::uint64_t space = SIM::InstrumentC::Instance().memory().free(BSS::HAL::MEM_APPLICATION);
    if (application->getLoadSize() > space + (old ? old->getLoadSize() : 0))
        return RC_LOADER_NO_MEMORY;

    const std::string kept = PathMapC::getDRamDiskPath() + std::string("Appl\\");
    PathMapC::makeDir(kept);
    if (old && !copyFiles(old->m_aFiles, kept))
        return RC_LOADER_NO_MEMORY;
    if (ApplicationPtrT loaded; getApp(id, loaded) == RC_OK) {
        if (const long refused = unloadApp(loaded); refused != RC_OK)
            return refused;
    }
    const bool isCopied = copyFiles(application->m_aFiles, installedFolder());
    const ApplicationPtrT installed = findInstalled(id);
    const long result = isCopied && installed ? loadLibrary(*installed) : RC_LOADER_NOT_FOUND;
    if (result != RC_OK && installed)
        installed->removeFiles();
    if (result != RC_OK && old) {
        // The one that worked goes on.
        for (const std::string& file : old->m_aFiles)
            copyFiles({kept + file.substr(installedFolder().size())}, installedFolder());
        loadLibrary(*old);
    }
    PathMapC::removeDir(kept);
    return result;
}

long AppLoadManagerC::unloadApp(const ApplicationPtrT& application)
{
    if (application->m_bRunning || !m_aLibraries.contains(application->getAppId()))
        return RC_LOADER_IN_USE;
    m_aLibraries.erase(application->getAppId());
    findInstalled(application->getAppId())->removeFiles();
    return RC_OK;
}

void AppLoadManagerC::loadInstalledApps()
{
    std::vector<ApplicationPtrT> installed;
    getLoadableApps(installedFolder(), installed);
    for (const ApplicationPtrT& application : installed) {
        if (const long result = loadLibrary(*application); result != RC_OK)
            UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s is not loaded: %lx",
                                     application->getDisplayName(), result);
    }
}

ApplicationPtrT AppLoadManagerC::findInstalled(unsigned long id) const
{
    std::vector<ApplicationPtrT> installed;
    getLoadableApps(installedFolder(), installed);
    const auto place = std::ranges::find(installed, id, [](const auto& one) { return one->getAppId(); });
    return place == installed.end() ? nullptr : *place;
}

long AppLoadManagerC::loadLibrary(const ApplicationC& installed)
{
    OS::LibraryC library(installed.m_sLibrary);
    if (!library) {
        const bool unresolved = library.GetError().find("undefined symbol") != std::string::npos;
        return unresolved ? RC_LOADER_UNRESOLVED : RC_LOADER_DAMAGED;
    }
    ApplicationPtrT registered;
    if (getApp(installed.getAppId(), registered) != RC_OK)
        return RC_LOADER_DAMAGED;
    m_aLibraries.insert_or_assign(installed.getAppId(), std::move(library));
    return RC_OK;
}

void AppLoadManagerC::addAppEventListener(AppEventListenerI* listener)
{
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
