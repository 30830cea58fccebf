#pragma once

#include "Framework/FWK_CommandFactory.h"

#include "BSS_Task.h"
#include "LOD_Apps.h"

#include <memory>
#include <vector>

namespace FWK {

/** Tells the user why the loader did not start an application, or left it out. */
void TellNotStarted(const LOD::APP::ApplicationC& application, long result);

/** Starts an add-on application, or one of its entries, by calling its function "Start<command id>". */
class StartableAppCmdC : public UTL::CommandI {
public:
    StartableAppCmdC(LOD::APP::ApplicationPtrT application, unsigned long commandId);

    /** The answer of the loader; a failure has been shown to the user. */
    long Execute() override;
    bool CanExecute() const override;
    std::unique_ptr<UTL::ExecuteTesterI> CreateExecuteTester() const override;

private:
    LOD::APP::ApplicationPtrT m_poApplication;
};

/** Registers the command of an add-on application, or of one of its entries. */
class StartableAppFactoryC : public RegisteredCommandFactoryC {
public:
    /** The command of the application as a whole: the application's texts 0 and 1 name it in lists and in
     * menus. */
    explicit StartableAppFactoryC(const LOD::APP::ApplicationPtrT& application);

    StartableAppFactoryC(const LOD::APP::ApplicationPtrT& application, unsigned long commandId,
                         unsigned short listTok, unsigned short menuTok);

    std::unique_ptr<UTL::CommandI> Create() const override;
    bool CanExecute() const override;
    bool SilentQueryCanExecute() const override;

    const LOD::APP::ApplicationPtrT& GetApplication() const { return m_poApplication; }

private:
    LOD::APP::ApplicationPtrT m_poApplication;
};

/** Keeps commands for all loaded add-on applications, also for those that come and go later. */
class LoadedAppMgntC : private LOD::APP::AppEventListenerI {
public:
    LoadedAppMgntC() = default;
    LoadedAppMgntC(const LoadedAppMgntC&) = delete;
    LoadedAppMgntC& operator=(const LoadedAppMgntC&) = delete;
    ~LoadedAppMgntC() override { Clear(); }

    void Collect();
    void Clear();

private:
    void onAppAdded(const LOD::APP::ApplicationPtrT& application) override;
    void onAppRemoved(const LOD::APP::ApplicationPtrT& application) override;
    bool isInUse(const LOD::APP::ApplicationPtrT& application) const override;

    BSS::TSK::MutexC m_oMutex;
    std::vector<std::unique_ptr<StartableAppFactoryC>> m_vecFactories;
};

/** Starts the library part of an application, by its function "LibraryLoad<id>", and stops it at its end. */
class LibraryLoaderC {
public:
    explicit LibraryLoaderC(unsigned long applicationId) : m_ulApplicationId(applicationId) {}
    LibraryLoaderC(const LibraryLoaderC&) = delete;
    LibraryLoaderC& operator=(const LibraryLoaderC&) = delete;
    ~LibraryLoaderC() { UnloadLibrary(); }

    /** False when the application is not there, when its library is loaded already, or when it did not
     * start. */
    bool LoadLibraryA();

    /** False when nothing was loaded. */
    bool UnloadLibrary();

private:
    unsigned long m_ulApplicationId;
    LOD::APP::ApplicationPtrT m_poApplication;
};

}  // namespace FWK
