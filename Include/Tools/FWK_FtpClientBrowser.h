#pragma once

#include "Tools/FWK_FtpClientFileList.h"

#include "BSS_Ftp.h"
#include "GUI_TabbedDialog.h"
#include "GUI_TableDialog.h"
#include "OBS_Observer.h"

namespace FWK {

/** The two folders between which files travel: one of a memory device, one of the server. */
class FtpClientBrowserModelC : public GUI::ModelC {
public:
    explicit FtpClientBrowserModelC(BSS::FTP::FtpFullClientC* client);

    BSS::FTP::FtpFullClientC& GetFtpClient() const { return *m_poClient; }
    FtpClientBrowserFileListIteratorC& GetLocalFiles() const { return *m_spLocalFiles; }
    FtpClientBrowserFileListIteratorC& GetServerFiles() const { return *m_spServerFiles; }

    /** Notifies 1 when the folder of the server has changed. */
    OBS::SubjectC* GetChangeSubject() { return &m_oChanged; }

    /** The memory device that is not shown now, or the one shown when there is no other. */
    int FindAvailableDevice() const;
    std::string GetDevicePath() const { return BSS::HAL::PathMapC::getRootPath(GetMemoryDevice()); }
    /** The folder in which files arrive and archives are made. */
    std::string GetTransferPath() const;

    UTL_FIELD(int, MemoryDevice, BSS::HAL::MEM_NONE)

private:
    BSS::FTP::FtpFullClientC* m_poClient;
    UTL::RefPtrC<FtpClientBrowserFileListIteratorC> m_spLocalFiles{new FtpClientBrowserFileListIteratorC};
    UTL::RefPtrC<FtpClientBrowserFileListIteratorC> m_spServerFiles{new FtpClientBrowserFileListIteratorC};
    OBS::SubjectC m_oChanged;
};

/** Tells the user why the server did not do what it should. */
void TellFtpResult(BSS::FTP::FtpFcRC result, const BSS::FTP::FtpFullClientC& client);

/** What the pages of both folders have in common. */
class FtpClientBrowserBaseControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    /** Enters the named folder, if a name is given, and reads what is in the folder. */
    virtual void RefreshList(const std::string& name) = 0;

    void OnTabActivated() override { RefreshList({}); }
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }

protected:
    FtpClientBrowserBaseControllerC(FtpClientBrowserModelC* model, FtpClientBrowserFileListIteratorC& files);

    FtpClientBrowserModelC& Model() const { return static_cast<FtpClientBrowserModelC&>(*GetModel()); }
    BSS::FTP::FtpFullClientC& GetFtpClient() const { return Model().GetFtpClient(); }

    /** After a lost connection: connects again, unless the user does not want to. Tells the user of any other
     * failure. */
    void HandleFtpResult(BSS::FTP::FtpFcRC result, bool silent);
    /** Connects again when it has to; false when the user was told that it cannot. */
    bool CheckConnection();
    void Say(unsigned short token) { GetActiveDialog()->ShowMsgTok(token); }
    /** Shows the keys that suit the selected entry. */
    virtual void UpdateKeys() = 0;

private:
    void OnListNotification(unsigned short code, unsigned long data);

    FtpClientBrowserFileListIteratorC& m_oFiles;
    OBS::ObserverC m_oListObserver;
};

/** A folder of the instrument. */
class FtpClientBrowserLocalControllerC : public FtpClientBrowserBaseControllerC {
public:
    explicit FtpClientBrowserLocalControllerC(FtpClientBrowserModelC* model);

    void OnInitController() override;
    void RefreshList(const std::string& name) override;

    /** F1 sends the entry, F2 unpacks it, F3 installs it, F5 shows the other device. */
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF5Pressed() override;

private:
    void OpenDevice();
    void UpdateKeys() override;
    bool IsInTransferFolder() const;
    /** False when the server has such a file, which the user wants to keep, or does not say what it has. */
    bool MayReplaceOnServer(const std::string& name);

    std::string m_sFolder;
};

/** A folder of the server. */
class FtpClientBrowserFtpControllerC : public FtpClientBrowserBaseControllerC {
public:
    explicit FtpClientBrowserFtpControllerC(FtpClientBrowserModelC* model);

    void RefreshList(const std::string& name) override;

    /** Fetches the entry and installs it. */
    void OnF1Pressed() override;
    void OnSHF5Pressed() override { RefreshList({}); }

private:
    void OnModelNotification(unsigned short, unsigned long) { RefreshList({}); }
    void UpdateKeys() override;
    BSS::FTP::FtpFcRC Fetch(const BSS::HAL::FILEINFO& entry);

    OBS::ObserverC m_oModelObserver;
};

class FtpClientBrowserTabbedControllerC : public GUI::TabbedControllerC {
public:
    explicit FtpClientBrowserTabbedControllerC(FtpClientBrowserModelC* model);

    void OnControllerActivated() override;
    /** Asks the user whether to end the connection. */
    bool ConfirmClose(bool ask) override;

private:
    FtpClientBrowserFtpControllerC* m_poServerPage;
};

}  // namespace FWK
