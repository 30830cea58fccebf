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
    /** The version of this interface that it was made for. */
    VersionC apiVersion{9, 0};
    /** Modified Julian date. */
    double releaseDate = 0;
    std::string articleNumber;
    unsigned long logObjectType = 0;
    /** Ids of the applications that must be loaded too. */
    std::vector<unsigned long> needs;
};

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
     * the application could start. Each start that is done holds the library until its stop. */
    long start(const char* entry, unsigned long id, unsigned long argument, unsigned long* result);
    long stop();

    /** Whether a class comes from its library. */
    bool brings(const std::type_info& type) const;

private:
    friend class AppLoadManagerC;
    friend class RegistrationC;

    void setLibrary(const std::string& hostPath);
    /** Whether it was made for this instrument: for its interface, with its public headers. */
    bool fits() const;

    DescriptionT m_oDescription;
    StateT m_eState = STATE_LOADABLE;
    unsigned long m_ulLoadSize = 0;
    int m_lStarts = 0;

    /** Host path. */
    std::string m_sLibrary;

    /** Host path of a loadable one. */
    std::string m_sDescription;

    // What its description tells of the library; empty when it does not
    /** What it must hold, as SHA-256. */
    std::string m_sDigest;
    /** The mark of the public headers that it was built with. */
    std::string m_sHeaders;
};

using ApplicationPtrT = BSS::UTI::SmartPtrC<ApplicationC>;

/** A global object of this class makes an add-on library known while it is loaded, and its texts: they lie
 * beside it, in Tunnel.txt for TunnelQ7_VC8.dll. */
class RegistrationC {
public:
    explicit RegistrationC(DescriptionT description);
    RegistrationC(const RegistrationC&) = delete;
    RegistrationC& operator=(const RegistrationC&) = delete;
    ~RegistrationC();

private:
    ApplicationPtrT m_poApplication;
    /** Host path; empty when there are none. */
    std::string m_sTexts;
};

class AppEventListenerI {
public:
    virtual ~AppEventListenerI() = default;
    virtual void onAppAdded(const ApplicationPtrT& application) = 0;
    virtual void onAppRemoved(const ApplicationPtrT& application) = 0;

    /** Something of it is still open, so its library has to stay. */
    virtual bool isInUse(const ApplicationPtrT&) const { return false; }
};

class AppLoadManagerC {
public:
    /** By their ids. */
    long getLoadedApps(std::vector<ApplicationPtrT>& applications) const;
    long getLoadedApps(std::vector<ApplicationPtrT>* applications) const
    {
        return getLoadedApps(*applications);
    }

    /** RC_NA when no application of this id is loaded. */
    long getApp(unsigned long id, ApplicationPtrT& application) const;

    /** What lies in an instrument's folder and could be loaded; a damaged description goes by its file name.
     */
    long getLoadableApps(const std::string& directory, std::vector<ApplicationPtrT>& applications) const;

    /**
     * Copies a loadable application to the application memory and loads it. It takes the place of one with
     * its id, which stays when this fails or the power goes meanwhile.
     */
    long loadApp(const ApplicationPtrT& application);

    /** Removes it from the application memory too. Both answer RC_LOADER_IN_USE while something of it is
     * open, and RC_LOADER_DELIVERED for what came with the instrument. */
    long unloadApp(const ApplicationPtrT& application);

    /**
     * What lies in the application memory is loaded before the tasks start and freed when they have stopped.
     * What ended the instrument while it was loaded is left out from then on.
     */
    void loadInstalledApps();

    struct LeftOutT {
        ApplicationPtrT application;
        long result;
    };
    /** What lies there and was not loaded, and why; each is told once. */
    std::vector<LeftOutT> takeLeftOut() { return std::exchange(m_vLeftOut, {}); }

    void freeInstalledApps() { m_aLibraries.clear(); }

    /** Called at once for what comes and goes. */
    void addAppEventListener(AppEventListenerI* listener);
    void removeAppEventListener(AppEventListenerI* listener);

    void setAPIVersion(const VersionC& version);
    const VersionC& getAPIVersion() const;

private:
    /** What lies in the application memory. */
    std::vector<ApplicationPtrT> installedApps() const;
    /** Null when none of this id lies there. */
    ApplicationPtrT findInstalled(unsigned long id) const;
    /** Files that no description names are left from something that was broken off. */
    void removeUnneeded() const;
    long mayRemove(const ApplicationPtrT& application) const;
    /** The file may be a copy of the application's own. */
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
