#pragma once

#include "GUI_Application.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_List.h"
#include "GUI_StandardDialog.h"
#include "LOD_Apps.h"
#include "OBS_Observer.h"
#include "RSC_LangManager.h"

namespace FWK {

/** Loads a system file from a memory device into the instrument. */
class UtiUploadSysFileAppC : public OBS::CommandC, public GUI::ApplicationC {
public:
    void OnInitApplication() override;
    void OnF1Pressed() override;
    void OnSHF6Pressed() override { Close(EC_KEY_QUIT); }
    void OnActiveControllerClosed(long id, long) override
    {
        DestroyController(id);
        ShowVersion();
    }

protected:
    struct FileT {
        StringC name;
        LOD::APP::VersionC version;
    };
    struct WordsT {
        unsigned short title;
        unsigned short help;
        unsigned short label;
        unsigned short target;
        /** Record of the last choice. */
        unsigned long record;
    };
    explicit UtiUploadSysFileAppC(const WordsT& words) : m_oWords(words) {}

    /** The memory device from which files are loaded: the card, on instruments that have one. */
    static int GetSource();
    /** The folder of the source in which files of this kind lie; a PATH_ number of CDT::FIL. */
    static std::string GetFolder(int pathId);

private:
    virtual std::vector<FileT> List() const = 0;
    /** Loads the file with this index in the list. */
    virtual void Load(size_t index) = 0;

    void ShowVersion();
    void OnFileEvent(unsigned short code, unsigned long);
    /** Opens the list of all files with their versions, from which the user chooses. */
    void OpenList();

    WordsT m_oWords;
    std::vector<FileT> m_vFiles;
    GUI::ComboBoxCtrlC* m_poFile = nullptr;
    GUI::EditStringCtrlC* m_poVersion = nullptr;
    OBS::ObserverListC m_oObservers;
};

/** The instrument starts again with its new firmware. */
class UtiUploadSysFirmwareAppC : public UtiUploadSysFileAppC {
public:
    UtiUploadSysFirmwareAppC();

private:
    std::vector<FileT> List() const override;
    void Load(size_t index) override;
    void Restart();
};

class UtiUploadLoadableProgamAppC : public UtiUploadSysFileAppC {
public:
    UtiUploadLoadableProgamAppC();
    /** Opens the list of the loaded programs, where they can be deleted. */
    void OnF4Pressed() override;

private:
    std::vector<FileT> List() const override;
    void Load(size_t index) override;

    mutable std::vector<LOD::APP::ApplicationPtrT> m_vPrograms;
};

class UtiUploadSystemLangAppC : public UtiUploadSysFileAppC {
public:
    UtiUploadSystemLangAppC();
    /** Opens the list of the loaded languages, where they can be deleted. */
    void OnF4Pressed() override;

private:
    std::vector<FileT> List() const override;
    void Load(size_t index) override;

    mutable std::vector<RSC::LanguagePtrT> m_vLanguages;
};

/** Names and versions of what was loaded into the instrument, to be deleted. */
class LoadedFilesControllerC : public GUI::ControllerC {
public:
    void OnInitController() override { Fill(); }
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF4Pressed() override;
    /** Go to the first and to the last file. */
    void OnSHF2Pressed() override { m_poList->SetSelectedId(0); }
    void OnSHF3Pressed() override { m_poList->SetSelectedId(m_poList->GetItemCount() - 1); }

protected:
    struct FileT {
        StringC name;
        LOD::APP::VersionC version;
    };
    /** The word names such a file within a sentence. */
    LoadedFilesControllerC(unsigned short title, unsigned short column, unsigned short word);

private:
    virtual std::vector<FileT> List() = 0;
    /** Deletes the file with this index in the list. When that is not possible the user is told. */
    virtual void Delete(size_t index, const StringC& what) = 0;

    void Fill();

    GUI::ListMultiColCtrlC* m_poList;
    unsigned short m_unWord;
    std::vector<FileT> m_vFiles;
};

class AppFileNamesDlgControllerC : public LoadedFilesControllerC {
public:
    AppFileNamesDlgControllerC();

private:
    std::vector<FileT> List() override;
    void Delete(size_t index, const StringC& what) override;

    std::vector<LOD::APP::ApplicationPtrT> m_vPrograms;
};

class LangFileNamesDlgControllerC : public LoadedFilesControllerC {
public:
    LangFileNamesDlgControllerC();

private:
    std::vector<FileT> List() override;
    void Delete(size_t index, const StringC& what) override;

    std::vector<RSC::LanguagePtrT> m_vLanguages;
};

class AppFileNameManagementAppC : public GUI::SingleControllerAppC {
public:
    AppFileNameManagementAppC() { SetController(new AppFileNamesDlgControllerC); }
};

}  // namespace FWK
