#include "Tools/FWK_FtpClientBrowser.h"

#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_NotWritten.h"
#include "FtpInstallation.h"

#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Tools.h"
#include "UTL_Files.h"

#include <algorithm>

namespace FWK {

using namespace BSS::FTP;
using BSS::HAL::FILEINFO;
using FilesC = BSS::HAL::PathMapC;
using GUI::MessageDialogC;

namespace {

constexpr unsigned short NC_SERVER_CHANGED = 1;
constexpr unsigned long SECONDS_SHOWN = 3;

/** Shows the hourglass, and what is being done, until it is done. */
class WorkC {
public:
    WorkC() = default;
    WorkC(const WorkC&) = delete;
    WorkC& operator=(const WorkC&) = delete;
    ~WorkC()
    {
        if (m_bTold)
            GUI::DesktopC::Instance()->MessageShow(StringC(), 0);
    }

    void Tell(unsigned short token)
    {
        m_bTold = true;
        GUI::DesktopC::Instance()->MessageShow(token, 0, SECONDS_SHOWN, false);
        GUI::DesktopC::Instance()->Publish();
    }

private:
    GUI::HourGlasC m_oHourGlass;
    bool m_bTold = false;
};

bool LeadsFurther(const FILEINFO& entry)
{
    return entry.attribute == FTP_ENTRY_FOLDER || entry.attribute == FTP_ENTRY_LINK;
}

/** The folder above, with its separator. */
std::string Above(const std::string& folder)
{
    return folder.substr(0, folder.find_last_of('\\', folder.size() - 2) + 1);
}

unsigned short KindOf(const FILEINFO& entry)
{
    switch (entry.attribute) {
    case FTP_ENTRY_FOLDER:
        return A_FOLDER_TOK;
    case FTP_ENTRY_JOB:
        return A_JOB_TOK;
    case FTP_ENTRY_CODELIST:
        return CODELIST_TOK;
    default:
        return A_FILE_TOK;
    }
}

}  // namespace

void TellFtpResult(FtpFcRC result, const FtpFullClientC& client)
{
    constexpr long LONGEST_RESPONSE = 120;
    switch (result) {
    case FTP_OK:
    case FTP_BROKEN_OFF:
    case FTP_TOO_DEEP:
        break;
    case FTP_CONNECTION_LOST:
    case FTP_NO_SERVER:
        ShowMessage(MsgDefC(MSG_FTP_NO_SERVER));
        break;
    case FTP_LOGIN_REFUSED:
        ShowMessage(MsgDefC(MSG_FTP_LOGIN_REFUSED));
        break;
    case FTP_NO_DATA_CONNECTION:
        ShowMessage(MsgDefC(MSG_FTP_REFUSED, 0,
                            StringC(L"A data connection could not be established. Please retry again or "
                                    L"refresh with shift f5.")));
        break;
    default:
        ShowMessage(MsgDefC(MSG_FTP_REFUSED, 0, StringC(client.GetLastResponse()).Left(LONGEST_RESPONSE)));
    }
}

// Model

FtpClientBrowserModelC::FtpClientBrowserModelC(FtpFullClientC* client) : m_poClient(client)
{
    SetMemoryDevice(FindAvailableDevice());
}

int FtpClientBrowserModelC::FindAvailableDevice() const
{
    using namespace BSS::HAL;
    const int current = GetMemoryDevice();
    const MemDeviceControllerC devices;
    for (const int device : {MEM_CARD, MEM_INTERNAL})
        if (device != current && devices.isAvailable(device))
            return device;
    return current;
}

std::string FtpClientBrowserModelC::GetTransferPath() const
{
    std::string path;
    CDT::FIL::PathMapC::getPath(GetMemoryDevice(), CDT::FIL::PATH_TRANSFER, path);
    return path;
}

// Both pages

FtpClientBrowserBaseControllerC::FtpClientBrowserBaseControllerC(FtpClientBrowserModelC* model,
                                                                 FtpClientBrowserFileListIteratorC& files)
    : m_oFiles(files), m_oListObserver(this, &FtpClientBrowserBaseControllerC::OnListNotification)
{
    SetModel(model);
    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(TOOLS_CAPTION_TOK);
    page->SetHelpTok(FTP_FILES_HELP_TOK);
    page->AddTable(new FtpClientBrowserFileListDynCtrlC(&files));
    m_oListObserver.Attach(page->GetTable()->GetSubject());
    AddDialog(0, page, true);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void FtpClientBrowserBaseControllerC::OnListNotification(unsigned short code, unsigned long)
{
    const FILEINFO* const entry = m_oFiles.GetCurrent();
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED && entry && LeadsFurther(*entry))
        RefreshList(std::string(entry->name));
    else if (code == GUI::BaseCtrlC::NTF_ROW_MOVED)
        UpdateKeys();
}

void FtpClientBrowserBaseControllerC::HandleFtpResult(FtpFcRC result, bool silent)
{
    if (result == FTP_NOT_STORED) {
        const int device = Model().GetMemoryDevice();
        ShowNotWritten(MsgDefC(MSG_DEVICE_NOT_USABLE, 0, NameOfDeviceInSentence(device)), device);
        return;
    }
    if (result == FTP_BROKEN_OFF)
        Say(FTP_BROKEN_OFF_TOK);
    if (result == FTP_TOO_DEEP)
        Say(FTP_TOO_DEEP_TOK);
    if (result != FTP_CONNECTION_LOST) {
        TellFtpResult(result, GetFtpClient());
        return;
    }
    if (!silent && ShowMessage(MsgDefC(MSG_FTP_CONNECTION_LOST)) != MessageDialogC::MR_YES)
        return;
    if (const FtpFcRC login = GetFtpClient().Login(); login != FTP_OK)
        TellFtpResult(login, GetFtpClient());
    else
        Say(FTP_CONNECTED_TOK);
}

bool FtpClientBrowserBaseControllerC::CheckConnection()
{
    std::string folder;
    const FtpFcRC result = GetFtpClient().Pwd(folder);
    HandleFtpResult(result, true);
    return result == FTP_OK || (result == FTP_CONNECTION_LOST && GetFtpClient().IsConnected());
}

// Instrument

FtpClientBrowserLocalControllerC::FtpClientBrowserLocalControllerC(FtpClientBrowserModelC* model)
    : FtpClientBrowserBaseControllerC(model, model->GetLocalFiles())
{
}

void FtpClientBrowserLocalControllerC::OnInitController() { OpenDevice(); }

void FtpClientBrowserLocalControllerC::OpenDevice()
{
    m_sFolder = Model().GetDevicePath();
    GetParent()->SetTitleStr(StringC(0, FTP_BROWSER_TITLE_TOK) + L" (" +
                             NameOfDevice(Model().GetMemoryDevice()) + L")");
    RefreshList({});
}

void FtpClientBrowserLocalControllerC::RefreshList(const std::string& name)
{
    const GUI::HourGlasC hourGlass;
    const std::string root = Model().GetDevicePath();
    if (name == "..")
        m_sFolder = m_sFolder == root ? root : Above(m_sFolder);
    else if (!name.empty())
        m_sFolder += name + "\\";
    FtpFilesT files = root.empty() ? FtpFilesT() : ReadFtpFolder(m_sFolder);
    if (m_sFolder == root)
        std::erase_if(files, [](const FILEINFO& file) { return file.name == ".."; });
    Model().GetLocalFiles().SetFiles(std::move(files), m_sFolder);
    UpdateKeys();
}

bool FtpClientBrowserLocalControllerC::IsInTransferFolder() const
{
    const std::string transfer = Model().GetTransferPath();
    return !transfer.empty() && m_sFolder.starts_with(transfer);
}

void FtpClientBrowserLocalControllerC::UpdateKeys()
{
    const FILEINFO* const entry = Model().GetLocalFiles().GetCurrent();
    const bool isEntry = entry && entry->name != "..";
    const bool arrived = isEntry && IsInTransferFolder();
    const bool hasPlace =
        arrived && (KindOf(*entry) != A_FILE_TOK ||
                    !GetFtpDownloadTargetPath(Model().GetMemoryDevice(), entry->name).empty());
    const int other = Model().FindAvailableDevice();
    SetFunctionKey(KEY_F1, FTP_SEND_KEY_TOK, nullptr, isEntry);
    SetFunctionKey(KEY_F2, FTP_UNPACK_KEY_TOK, nullptr, arrived && IsArchive(*entry));
    SetFunctionKey(KEY_F3, FTP_INSTALL_KEY_TOK, nullptr, hasPlace);
    SetFunctionKey(KEY_F5, other == BSS::HAL::MEM_CARD ? FV_TO_CARD_TOK : FV_TO_INTERNAL_TOK, nullptr,
                   other != Model().GetMemoryDevice());
}

bool FtpClientBrowserLocalControllerC::MayReplaceOnServer(const std::string& name)
{
    // The list of the other page may be missing or old, as others send files, too.
    FtpFilesT files;
    const FtpFcRC result = GetFtpClient().Dir(files);
    HandleFtpResult(result, false);
    return result == FTP_OK && (std::ranges::find(files, name, &FILEINFO::name) == files.end() ||
                                MayReplace(A_FILE_TOK, name, StringC(0, THE_SERVER_TOK)));
}

void FtpClientBrowserLocalControllerC::OnF1Pressed()
{
    WorkC work;
    if (!Model().GetLocalFiles().GetCurrent() || !CheckConnection())
        return;
    const FILEINFO entry = *Model().GetLocalFiles().GetCurrent();
    if (!MayReplaceOnServer(ArchiveNameOf(m_sFolder, entry)))
        return;
    std::string path = m_sFolder + entry.name;
    if (!IsArchive(entry)) {
        work.Tell(FTP_PACKING_TOK);
        path = CreateArchive(Model(), m_sFolder, entry);
    }
    if (path.empty())
        return;
    work.Tell(FTP_SENDING_TOK);
    if (const FtpFcRC result = GetFtpClient().UploadFile(path); result != FTP_OK) {
        HandleFtpResult(result, false);
        return;
    }
    Say(FTP_DONE_TOK);
    Model().GetChangeSubject()->Notify(NC_SERVER_CHANGED);
    if (!IsArchive(entry) && FilesC::removeFile(path) != RC_OK)
        Say(FTP_ARCHIVE_STAYS_TOK);
}

void FtpClientBrowserLocalControllerC::OnF2Pressed()
{
    const GUI::HourGlasC hourGlass;
    const FILEINFO entry = *Model().GetLocalFiles().GetCurrent();
    if (!Unzip(Model(), m_sFolder, entry)) {
        RefreshList({});
        return;
    }
    Say(FTP_UNPACKED_TOK);
    RefreshList(FilesC::parseFilePath(entry.name).name);
}

void FtpClientBrowserLocalControllerC::OnF3Pressed()
{
    const GUI::HourGlasC hourGlass;
    const FILEINFO entry = *Model().GetLocalFiles().GetCurrent();
    const bool isInstalled = entry.attribute == FTP_ENTRY_FOLDER
                                 ? InstallDirectory(Model(), m_sFolder + entry.name + "\\")
                                 : InstallFile(Model(), m_sFolder, entry);
    Say(isInstalled ? FTP_INSTALLED_TOK : FTP_NOT_INSTALLED_TOK);
    RefreshList({});
}

void FtpClientBrowserLocalControllerC::OnF5Pressed()
{
    Model().SetMemoryDevice(Model().FindAvailableDevice());
    OpenDevice();
}

// Server

FtpClientBrowserFtpControllerC::FtpClientBrowserFtpControllerC(FtpClientBrowserModelC* model)
    : FtpClientBrowserBaseControllerC(model, model->GetServerFiles()),
      m_oModelObserver(this, &FtpClientBrowserFtpControllerC::OnModelNotification)
{
    m_oModelObserver.Attach(model->GetChangeSubject());
    SetFunctionKey(KEY_SHIFT_F5, FTP_REFRESH_KEY_TOK);
}

void FtpClientBrowserFtpControllerC::UpdateKeys()
{
    const FILEINFO* const entry = Model().GetServerFiles().GetCurrent();
    SetFunctionKey(KEY_F1, FTP_FETCH_KEY_TOK, nullptr, entry && entry->name != "..");
}

void FtpClientBrowserFtpControllerC::RefreshList(const std::string& name)
{
    const GUI::HourGlasC hourGlass;
    if (!CheckConnection())
        return;
    FtpFilesT files;
    const FtpFcRC result = GetFtpClient().Dir(files, name);
    if (result == FTP_OK)
        Model().GetServerFiles().SetFiles(std::move(files));
    HandleFtpResult(result, false);
    UpdateKeys();
}

FtpFcRC FtpClientBrowserFtpControllerC::Fetch(const FILEINFO& entry)
{
    const std::string transfer = Model().GetTransferPath();
    if (entry.attribute == FTP_ENTRY_FOLDER)
        return GetFtpClient().DownloadDir(transfer, entry.name);
    if (entry.attribute != FTP_ENTRY_JOB && entry.attribute != FTP_ENTRY_CODELIST)
        return GetFtpClient().DownloadFile(transfer + entry.name, entry.name);
    for (const FILEINFO& file : Model().GetServerFiles().GetFiles()) {
        if (IsFileOfDatabase(file, entry)) {
            if (const FtpFcRC result = GetFtpClient().DownloadFile(transfer + file.name, file.name);
                result != FTP_OK)
                return result;
        }
    }
    return FTP_OK;
}

void FtpClientBrowserFtpControllerC::OnF1Pressed()
{
    WorkC work;
    if (!Model().GetServerFiles().GetCurrent() || !CheckConnection())
        return;
    const FILEINFO entry = *Model().GetServerFiles().GetCurrent();
    const std::string transfer = Model().GetTransferPath();
    if (transfer.empty()) {
        HandleFtpResult(FTP_NOT_STORED, false);
        return;
    }
    if (UTL::FileExists(transfer + entry.name) &&
        !MayReplace(KindOf(entry), entry.name, StringC(0, THE_INSTRUMENT_TOK)))
        return;
    if (const FtpFcRC result = Fetch(entry); result != FTP_OK) {
        HandleFtpResult(result, false);
        return;
    }
    work.Tell(FTP_INSTALLING_TOK);
    std::string folder;
    if (entry.attribute == FTP_ENTRY_FOLDER)
        folder = transfer + entry.name + "\\";
    else if (IsArchive(entry) && Unzip(Model(), transfer, entry))
        folder = transfer + FilesC::parseFilePath(entry.name).name + "\\";
    const bool isInstalled =
        folder.empty() ? InstallFile(Model(), transfer, entry) : InstallDirectory(Model(), folder);
    Say(isInstalled ? FTP_DONE_TOK : FTP_NOT_INSTALLED_TOK);
}

// Both

FtpClientBrowserTabbedControllerC::FtpClientBrowserTabbedControllerC(FtpClientBrowserModelC* model)
    : m_poServerPage(new FtpClientBrowserFtpControllerC(model))
{
    SetModel(model);
    auto* const localPage = new FtpClientBrowserLocalControllerC(model);
    localPage->SetParent(this);
    m_poServerPage->SetParent(this);
    AddPage(localPage, 0, FTP_INSTRUMENT_TOK);
    AddPage(m_poServerPage, 0, FTP_SERVER_TOK);
}

void FtpClientBrowserTabbedControllerC::OnControllerActivated()
{
    TabbedControllerC::OnControllerActivated();
    m_poServerPage->RefreshList({});
    GetPageController(GetActivePage())->GetActiveDialog()->ShowMsgTok(FTP_CONNECTED_TOK);
}

bool FtpClientBrowserTabbedControllerC::ConfirmClose(bool ask)
{
    return !ask ||
           ShowMessage(MsgDefC(MessageDialogC::MT_QUESTION, MSG_DELETE, StringC(0, FTP_END_MSG_TOK),
                               MessageDialogC::MR_YES | MessageDialogC::MR_NO)) == MessageDialogC::MR_YES;
}

}  // namespace FWK
