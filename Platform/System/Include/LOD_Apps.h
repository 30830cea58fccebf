#pragma once

#include "BSS_SmartPtr.h"
#include "BSS_Task.h"
#include "CPI_Results.h"
#include "OS.h"

#include <compare>
#include <cstddef>
#include <map>
#include <string>
#include <typeinfo>
#include <utility>
#include <vector>

/** Add-on applications: libraries that the start loads from the program's folder, or the user from a memory
 * device. */
namespace LOD::APP {

class VersionC {
public:
    explicit VersionC(unsigned long major = 0, unsigned long minor = 0) : m_ulMajor(major), m_ulMinor(minor)
    {
    }

    /** From a text such as "9.00". */
    explicit VersionC(const std::string& text);
    unsigned long getMajorCode() const { return m_ulMajor; }
    unsigned long getMinorCode() const { return m_ulMinor; }

    /** "9.00", cut to the buffer. */
    void toString(char* text, std::size_t size) const;

    template <std::size_t SIZE>
    void toString(char (&text)[SIZE]) const
    {
        toString(text, SIZE);
    }

    friend auto operator<=>(const VersionC&, const VersionC&) = default;

private:
    unsigned long m_ulMajor;
    unsigned long m_ulMinor;
};

/** What an add-on library tells of itself. */
struct DescriptionT {
    /** A library serves other applications and is not listed. */
    static constexpr unsigned long TYPE_LIBRARY = 2;

    unsigned long id = 0;
    unsigned long type = 0;
    std::string displayName;
    std::string shortName;
    VersionC version;
    /** The version of this interface that the library was made for. */
    VersionC apiVersion{9, 0};
    /** Modified Julian date. */
    double releaseDate = 0;
    std::string articleNumber;
    unsigned long logObjectType = 0;
    /** Ids of the applications that must be loaded too. */
    std::vector<unsigned long> needs;
};

/** An add-on application, loaded or found in a folder from which it can be loaded. */
class ApplicationC : public BSS::UTI::RefCounterC {
public:
    enum StateT { STATE_LOADABLE = 0, STATE_LOADED = 1 };

    explicit ApplicationC(DescriptionT description) : m_oDescription(std::move(description)) {}

    unsigned long getAppId() const { return m_oDescription.id; }
    unsigned long getType() const { return m_oDescription.type; }
    StateT getState() const { return m_eState; }
    const std::string& getDisplayName() const { return m_oDescription.displayName; }
    const std::string& getShortName() const { return m_oDescription.shortName; }
    const VersionC& getVersion() const { return m_oDescription.version; }
    double getReleaseDate() const { return m_oDescription.releaseDate; }
    const std::string& getArticleNb() const { return m_oDescription.articleNumber; }
    unsigned long getLogObjectType() const { return m_oDescription.logObjectType; }

    /** Bytes of its library file. */
    unsigned long getLoadSize() const { return m_ulLoadSize; }

    /** Needed applications that are not loaded. */
    std::vector<unsigned long> getUnresolvedDep() const;

    using EntryT = long (*)(unsigned long id, unsigned long argument, unsigned long* result);

    /** Calls the library's exported C function of this name, an EntryT; without a name it only tells whether
     * the application could start. The library stays loaded until each successful start has had its stop. */
    long start(const char* entry, unsigned long id, unsigned long argument, unsigned long* result);
    long stop();

    /** Whether a class comes from the application's library. */
    bool brings(const std::type_info& type) const;

private:
    friend class AppLoadManagerC;
    friend class RegistrationC;

    void setLibrary(const std::string& hostPath);
    /** Whether the application was made for no newer interface and, if its description file tells that, with
     * this instrument's public headers. */
    bool fits() const;

    DescriptionT m_oDescription;
    StateT m_eState = STATE_LOADABLE;
    unsigned long m_ulLoadSize = 0;
    int m_lStarts = 0;

    /** Host path of the library. */
    std::string m_sLibrary;

    /** Host path of the description file; empty for an application that has registered itself. */
    std::string m_sDescription;

    // What the description file tells of the library; empty when it tells nothing
    /** SHA-256 of the library file. */
    std::string m_sDigest;
    /** The mark of the public headers that the library was built with. */
    std::string m_sHeaders;
};

using ApplicationPtrT = BSS::UTI::SmartPtrC<ApplicationC>;

/** A global object of this class makes an add-on library known while the library is loaded. It also loads the
 * library's texts, which lie beside it: Tunnel.txt for TunnelQ7_VC8.dll. */
class RegistrationC {
public:
    explicit RegistrationC(DescriptionT description);
    RegistrationC(const RegistrationC&) = delete;
    RegistrationC& operator=(const RegistrationC&) = delete;
    ~RegistrationC();

private:
    ApplicationPtrT m_poApplication;
    /** Host path of the texts; empty when there are none. */
    std::string m_sTexts;
};

class AppEventListenerI {
public:
    virtual ~AppEventListenerI() = default;
    virtual void onAppAdded(const ApplicationPtrT& application) = 0;
    virtual void onAppRemoved(const ApplicationPtrT& application) = 0;

    /** Whether something of the application is still open, so that its library has to stay. */
    virtual bool isInUse(const ApplicationPtrT&) const { return false; }
};

class AppLoadManagerC {
public:
    /** In the order of their ids. */
    long getLoadedApps(std::vector<ApplicationPtrT>& applications) const;
    long getLoadedApps(std::vector<ApplicationPtrT>* applications) const
    {
        return getLoadedApps(*applications);
    }

    /** RC_NA when no application of this id is loaded. */
    long getApp(unsigned long id, ApplicationPtrT& application) const;

    /** The applications that could be loaded from a folder of the instrument. One whose description is
     * damaged is listed by its file name. */
    long getLoadableApps(const std::string& directory, std::vector<ApplicationPtrT>& applications) const;

    /**
     * Copies a loadable application to the application memory and loads it. An application with the same id
     * is replaced; it stays when this fails or the power goes meanwhile.
     */
    long loadApp(const ApplicationPtrT& application);

    /** Removes the application, also from the application memory. Loading and unloading answer
     * RC_LOADER_IN_USE while something of the application is open, and RC_LOADER_DELIVERED when it came with
     * the instrument. */
    long unloadApp(const ApplicationPtrT& application);

    /**
     * Loads the applications of the application memory, before the tasks start; freeInstalledApps frees them
     * when the tasks have stopped. An application that has twice ended the instrument while it was being
     * loaded is left out.
     */
    void loadInstalledApps();

    struct LeftOutT {
        ApplicationPtrT application;
        long result;
    };
    /** The applications that loadInstalledApps has left out, and why. Each is told once. */
    std::vector<LeftOutT> takeLeftOut() { return std::exchange(m_vLeftOut, {}); }

    void freeInstalledApps() { m_aLibraries.clear(); }

    /** Listeners are called at once, not through the call queue, when an application comes or goes. */
    void addAppEventListener(AppEventListenerI* listener);
    void removeAppEventListener(AppEventListenerI* listener);

    void setAPIVersion(const VersionC& version);
    const VersionC& getAPIVersion() const;

private:
    /** The applications in the application memory, loaded or not. */
    std::vector<ApplicationPtrT> installedApps() const;
    /** Null when the application memory has no application with this id. */
    ApplicationPtrT findInstalled(unsigned long id) const;
    /** Removes the files that no description names: those of a replaced or removed application, and what was
     * left when loading broke off. */
    void removeUnneeded() const;
    long mayRemove(const ApplicationPtrT& application) const;
    /** The path is that of the application's library file or of a copy. */
    long loadLibrary(const ApplicationC& application, const std::string& hostPath);

    /** By application id. */
    std::map<unsigned long, OS::LibraryC> m_aLibraries;
    std::vector<LeftOutT> m_vLeftOut;
};

}  // namespace LOD::APP

namespace LOD {

class CommonLoaderC {
public:
    /** Null when the instrument has no loader. */
    static CommonLoaderC* getCommonLoaderInstance();

    APP::AppLoadManagerC* getAppLoadManager() { return &m_oManager; }

private:
    APP::AppLoadManagerC m_oManager;
};

/** A firmware file on a memory device. */
struct FileInfo {
    std::string name;
    unsigned short major = 0;
    unsigned short minor = 0;
    unsigned short type = 0;
};

/** Finds firmware files on a memory device and copies them to the instrument. */
class CommonUploadC {
public:
    /** RC_NA when there is no (further) file. */
    long getFirstUploadFileFromCF(FileInfo& file, int device);
    long getNextUploadFileFromCF(FileInfo& file, int device);
    void endOfFileListSession() { m_aFiles.clear(); }

    /** Copies the file to the system memory. */
    long uploadFromCF(const std::string& name, int device, bool);

private:
    std::vector<FileInfo> m_aFiles;
};

}  // namespace LOD
