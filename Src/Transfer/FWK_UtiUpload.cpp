/*
 * Copies applications, firmware and languages from a memory device into the instrument, and
 * deletes loaded applications and languages. A common page shows the files that a subclass returns
 * from List, stores the chosen name in a settings record and passes the chosen position to the
 * subclass's Load. That position links the steps: the combo box ids, the rows of the list page and
 * the subclass's own vector have to keep the same order. Pages for loaded files follow the same
 * pattern with Fill, List and Delete, and read the list again after a deletion to see whether it
 * worked.
 */
#include "Transfer/FWK_UtiUpload.h"

#include "Configure/FWK_ConfigLanguage.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Records.h"
#include "Jobs/FWK_JobManagement.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"
#include "Settings/FWK_RecordListPage.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "GUI_TableDialog.h"
#include "Tokens/Transfer.h"
#include "UTL_Log.h"

#include <algorithm>

namespace FWK {

using namespace BSS::HAL;
using namespace CPI::RCE;
using CPI::HasProperty;
using GUI::MessageDialogC;

namespace {

const ApplicationCommandFactoryC<UtiUploadLoadableProgamAppC, CMD_UPLOAD_APPLICATIONS, 0, LOAD_PROGRAMS_TOK,
                                 L_MENU_UPLOAD_APP_PROGRAMS_TOK>
    s_programs;
const ApplicationCommandFactoryC<UtiUploadSysFirmwareAppC, CMD_UPLOAD_FIRMWARE, 0, LOAD_FIRMWARE_TOK,
                                 L_MENU_UPLOAD_SYS_FIRMWARE_TOK>
    s_firmware;
const ApplicationCommandFactoryC<UtiUploadSystemLangAppC, CMD_UPLOAD_LANGUAGES, 0, LOAD_LANGUAGES_TOK,
                                 L_MENU_UPLOAD_SYS_LANGUAGES_TOK>
    s_languages;

// ReadRecord and WriteRecord both get this number together with the same two values, a device and
// then a name. Change the number and both calls together.
constexpr unsigned long RECORD_VERSION = 1;
// Compared with the number of languages that getLoadedLangs returns, so the default language takes
// up a place whenever it is in that list.
constexpr size_t MOST_LANGUAGES = 3;
// A float, so that dividing a number of bytes keeps the fraction: 1536 bytes are shown as 1.5.
constexpr float BYTES_IN_KB = 1024;

// Types of files that belong to instruments of one brand only
constexpr unsigned long PROGRAM_SECOND_BRAND = 390, LANGUAGE_SECOND_BRAND = 395;
/** Firmware parts that are never loaded this way. */
constexpr unsigned short OTHER_FIRMWARE[] = {311, 312, 341, 342};
/** Firmware parts that work without a restart. */
constexpr unsigned short FIRMWARE_WITHOUT_RESTART = 350, OPERATING_SYSTEM = 370;

StringC TextOf(const LOD::APP::VersionC& version)
{
    // The minor number is padded to two digits: major 3 with minor 5 gives "v3.05", which cannot
    // be confused with "v3.50".
    return StringC().Format("v%lu.%02lu", version.getMajorCode(), version.getMinorCode());
}

LOD::APP::VersionC FirmwareVersion()
{
    // Reads the system entry of the configurator's version. Besides the version messages, the list
    // of loaded languages uses it for the default language.
    CCF::CommonVersionC version;
    UTL_CHECK(CMN::CommonSystemAccessorC::getCommonConfigurator()->getVersion(version) == RC_OK);
    return LOD::APP::VersionC(version.system.getVersionNumber(), version.system.getRelease());
}

void TellNoMemory(int device, const StringC& kind, unsigned long bytes)
{
    // Starts at 0, so the message has a defined value even if the controller writes nothing. Any
    // device other than MEM_SYSTEM is named as application memory.
    std::uint64_t free = 0;
    MemDeviceControllerC().getAvailableSpace64(device, free);
    const StringC memory(0, device == MEM_SYSTEM ? THE_SYSTEM_MEMORY_TOK : THE_APPLICATION_MEMORY_TOK);
    ShowMessage(MsgDefC(MSG_NO_SPACE_ONE, 0, memory, kind, kind, static_cast<float>(bytes) / BYTES_IN_KB,
                        memory, static_cast<float>(free) / BYTES_IN_KB));
}

/** What can be loaded, by name and version. */
class LoadableFilesC : public GUI::ControllerC {
public:
    using FileT = std::pair<StringC, LOD::APP::VersionC>;

    LoadableFilesC(unsigned short title, unsigned short column, const std::vector<FileT>& files,
                   GUI::ComboBoxCtrlC& choice)
        : m_oChoice(choice),
          m_poFiles(new RecordListPageC<FileT>(
              *this, TOOLS_CAPTION_TOK, title,
              {{column, ListColsT::CW_AUTO, [](const FileT& file) { return file.first; }},
               {VERSION_LINE_TOK, ListColsT::CW_8, [](const FileT& file) { return TextOf(file.second); },
                ListColsT::AL_RIGHT}}))
    {
        AddDialog(0, m_poFiles, true);
        SetFunctionKey(KEY_F1, CONT_TOK);
        HideFunctionKey(KEY_F4);
        SetFunctionKey(KEY_SHIFT_F2, FV_BEGINNING_TOK);
        SetFunctionKey(KEY_SHIFT_F3, FV_END_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
        m_poFiles->Show(files, [](const FileT&) { return false; });
        // The id in the combo box and the row id are both taken as the position in the same file
        // vector, so one can be used for the other. The rows have to exist before one is selected,
        // hence this comes after Show.
        m_poFiles->GetTable()->SetSelectedId(static_cast<unsigned short>(choice.GetSelectedId()));
    }

    void OnF1Pressed() override
    {
        // The choice goes back to the calling page through its combo box. No other method here
        // writes to it, so the earlier choice stands unless this key is pressed.
        m_oChoice.SetSelectedId(static_cast<short>(m_poFiles->GetTable()->GetSelectedId()));
        Close(EC_KEY_CONT);
    }
    void OnSHF2Pressed() override { m_poFiles->GetTable()->SetSelectedId(0); }
    void OnSHF3Pressed() override
    {
        // Rows count from 0, so with five files the last id is 4. OpenList does not create this
        // page for an empty list, which keeps the subtraction from going below 0.
        m_poFiles->GetTable()->SetSelectedId(m_poFiles->GetTable()->GetItemCount() - 1);
    }

private:
    // Belongs to the calling page, which therefore has to live longer than this controller.
    GUI::ComboBoxCtrlC& m_oChoice;
    RecordListPageC<FileT>* m_poFiles;
};

}  // namespace

// Common page

int UtiUploadSysFileAppC::GetSource()
{
    // Asked anew at each use, by the page, by the listing and by the loading, so that they agree
    // on the device without storing it.
    return CCF::SensorTypePropertiesC().hasExternalCFCard() ? MEM_CARD : MEM_INTERNAL;
}

std::string UtiUploadSysFileAppC::GetFolder(int pathId)
{
    std::string path;
    CDT::FIL::PathMapC::getPath(GetSource(), pathId, path);
    return path;
}

void UtiUploadSysFileAppC::OnInitApplication()
{
    // The steps below depend on their order: the files are listed before the combo box is filled,
    // and an item is selected before ShowVersion uses the selected id as an index.
    auto* const page = new GUI::StandardDialogC;
    page->SetCaptionTok(TOOLS_CAPTION_TOK);
    page->SetTitleTok(m_oWords.title);
    page->SetHelpTok(m_oWords.help);
    page->AddCtrl(NewShownText(FROM_DEVICE_TOK, NameOfDevice(GetSource())));
    page->AddCtrl(NewShownText(COPY_TO_DEVICE_TOK, StringC(0, m_oWords.target)));
    page->InsertEmptyLineHalf();
    auto* const file = NewComboLine(GUI::IC_ComboBox, m_oWords.label);
    page->AddCtrl(file);
    m_poFile = file->GetComboBoxInputCtrl();
    // OnFileEvent answers the wish for a list with a page of its own, which shows the versions
    // beside the names.
    m_poFile->DisableAutoOpenList();
    m_oObservers.Attach(file->GetSubject(), this, &UtiUploadSysFileAppC::OnFileEvent);
    auto* const version = NewShownText(VERSION_LINE_TOK);
    page->AddCtrl(version);
    m_poVersion = version->GetStringInputCtrl();

    m_vFiles = List();
    // The id of each item is its index in m_vFiles. ShowVersion and OnF1Pressed use it as an index
    // without a further range check.
    for (size_t i = 0; i < m_vFiles.size(); ++i)
        m_poFile->AddItemStr(m_vFiles[i].name, static_cast<short>(i));
    // This placeholder also has the id 0, but no entry in m_vFiles stands behind it. Methods that
    // use the selected id therefore test for an empty vector first.
    if (m_vFiles.empty())
        m_poFile->AddItemTok(NONE_ON_DEVICE_TOK, 0);
    CPI::ConfigSetArchiveC record(0, m_oWords.record);
    StringC last;
    // Read because it precedes the name in the record. The selection below depends on the name
    // alone.
    long device = 0;
    ReadRecord(record, RECORD_VERSION, device, last);
    // The file chosen last time may no longer be on the device, or no choice may have been stored
    // yet. The first item is then selected, so that there is a valid id in either case.
    if (!m_poFile->SetSelectedStr(last))
        m_poFile->SetSelectedIndex(0);
    ShowVersion();
    if (!m_vFiles.empty())
        SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddDialog(0, page, true);
}

void UtiUploadSysFileAppC::OnFileEvent(unsigned short code, unsigned long)
{
    // Every other event counts as a possible change of the selection and refreshes the version
    // line.
    if (code == GUI::BaseCtrlC::NTF_LIST_WANTED)
        OpenList();
    else
        ShowVersion();
}

void UtiUploadSysFileAppC::OpenList()
{
    if (m_vFiles.empty())
        return;
    // Copied in the order of m_vFiles, so that row 2 of the list page is item 2 of the combo box.
    std::vector<LoadableFilesC::FileT> files;
    for (const FileT& file : m_vFiles)
        files.emplace_back(file.name, file.version);
    AddController(0, new LoadableFilesC(m_oWords.title, m_oWords.label, files, *m_poFile), true);
}

void UtiUploadSysFileAppC::ShowVersion()
{
    // Without files the version line keeps its initial content, since the placeholder has no
    // version.
    if (!m_vFiles.empty())
        m_poVersion->SetString(TextOf(m_vFiles[m_poFile->GetSelectedId()].version));
}

void UtiUploadSysFileAppC::OnF1Pressed()
{
    if (m_vFiles.empty())
        return;
    const short chosen = m_poFile->GetSelectedId();
    // The choice is stored before loading starts, so it is offered again next time even if the
    // user declines or the loading fails.
    CPI::ConfigSetArchiveC record(0, m_oWords.record);
    // The device number goes in with 1 added. OnInitApplication reads this value but does not use
    // it, so a change here would not show on the page.
    UTL_CHECK(WriteRecord(record, RECORD_VERSION, long(GetSource() + 1), m_vFiles[chosen].name));
    Load(static_cast<size_t>(chosen));
}

// Firmware

UtiUploadSysFirmwareAppC::UtiUploadSysFirmwareAppC()
    : UtiUploadSysFileAppC({LOAD_FIRMWARE_TOK, LOAD_FIRMWARE_HELP_TOK, L_MENU_UPLOAD_SYS_FIRMWARE_TOK,
                            SYSTEM_MEMORY_TOK, SET_UPLOAD_FIRMWARE})
{
}

namespace {

std::vector<LOD::FileInfo> FirmwareFiles(int device)
{
    std::vector<LOD::FileInfo> files;
    // The uploader lists files in a session: the first file, then the next ones until a call does
    // not return RC_OK, then the end of the session. An error in between ends the list just as its
    // regular end does, and the files found so far are returned.
    LOD::CommonUploadC* const upload = CMN::CommonSystemAccessorC::getCommonUploadInstance();
    if (!UTL_CHECK(upload))
        return files;
    LOD::FileInfo file;
    for (long result = upload->getFirstUploadFileFromCF(file, device); result == RC_OK;
         result = upload->getNextUploadFileFromCF(file, device))
        files.push_back(file);
    // Reached also when the very first call finds no file, so a session that was begun is ended in
    // each case.
    upload->endOfFileListSession();
    return files;
}

bool FitsFirmware(unsigned short type)
{
    // The brand of the file has to match that of the instrument in both directions. Type 380 on an
    // instrument without the property compares true with false and is refused; type 350 compares
    // false with false and passes, as it is not among OTHER_FIRMWARE.
    const bool isSecondBrand = type == 380 || type == PROGRAM_SECOND_BRAND || type == LANGUAGE_SECOND_BRAND;
    return isSecondBrand == HasProperty(CPI::PROP_SECOND_BRAND) &&
           std::ranges::find(OTHER_FIRMWARE, type) == std::end(OTHER_FIRMWARE);
}

}  // namespace

std::vector<UtiUploadSysFileAppC::FileT> UtiUploadSysFirmwareAppC::List() const
{
    // Files that do not fit are listed too and refused in Load. Leaving them out here would shift
    // the positions against FirmwareFiles, which Load reads again.
    std::vector<FileT> files;
    for (const LOD::FileInfo& file : FirmwareFiles(GetSource()))
        files.push_back({file.name, LOD::APP::VersionC(file.major, file.minor)});
    return files;
}

void UtiUploadSysFirmwareAppC::Load(size_t index)
{
    // The device is read again because List keeps only names and versions. It may hold fewer files
    // by now, so the index is checked before use.
    const std::vector<LOD::FileInfo> files = FirmwareFiles(GetSource());
    if (index >= files.size() || ShowMessage(MsgDefC(MSG_LOAD_FIRMWARE)) != MessageDialogC::MR_YES)
        return;
    const LOD::FileInfo& file = files[index];
    if (!FitsFirmware(file.type)) {
        ShowMessage(MsgDefC(MSG_FILE_WRONG_TYPE));
        return;
    }
    // Stays outside the block below, whose end destroys the hourglass before a message is shown.
    long result = RC_OK;
    {
        const GUI::HourGlasC hourGlass;
        result = CMN::CommonSystemAccessorC::getCommonUploadInstance()->uploadFromCF(file.name, GetSource(),
                                                                                     false);
    }
    switch (result) {
    case RC_OK:
        // There are three ways to end after success: type 350 closes without a message, type 370
        // shows the message and closes, and every other type shows the message and goes on to
        // Restart.
        if (file.type == FIRMWARE_WITHOUT_RESTART) {
            Close(EC_KEY_CONT);
            return;
        }
        ShowMessage(MsgDefC(MSG_FIRMWARE_LOADED));
        if (file.type == OPERATING_SYSTEM)
            Close(EC_KEY_CONT);
        else
            Restart();
        return;
    // Both kinds of damage are reported with the name of the menu entry, whereas a missing file is
    // reported with its own name.
    case RC_LOADER_DAMAGED:
    case RC_UPLOAD_DAMAGED:
        ShowMessage(MsgDefC(MSG_FILE_NOT_LOADED, 0, StringC(0, L_MENU_UPLOAD_SYS_FIRMWARE_TOK)));
        return;
    case RC_UPLOAD_MISSING:
        ShowMessage(MsgDefC(MSG_FIRMWARE_FILE_MISSING, 0, StringC(file.name)));
        return;
    default:
        ShowMessage(MsgDefC(MSG_LOADING_FAILED));
    }
}

void UtiUploadSysFirmwareAppC::Restart()
{
    // Languages of the old firmware do not fit the new one.
    RSC::LangManagerC& languages = *RSC::LangManagerC::getInstance();
    // Comes first, because the language in use may be among those whose files are removed below.
    // The default language is the one that the loop spares.
    languages.setCurrentLang(languages.getDefaultLang());
    std::vector<RSC::LanguagePtrT> loaded;
    languages.getLoadedLangs(loaded);
    for (const RSC::LanguagePtrT& language : loaded)
        if (!language->isDefault())
            languages.removeAllLangFiles(language);

    // The databases are reset and the use of jobs is ended before the reboot is requested, so that
    // this work does not compete with the reboot.
    AppSystemInfoC::Instance()->ResetCrdSysDatabase();
    AppSystemInfoC::Instance()->ResetDfltCrdSysDatabase();
    EndUseOfJobs();
    CMN::CommonSystemAccessorC::getCommonHWController()->requestReboot(0, 0);
    Close(EC_KEY_CONT);
}

// Application programs

UtiUploadLoadableProgamAppC::UtiUploadLoadableProgamAppC()
    : UtiUploadSysFileAppC(
          {LOAD_PROGRAMS_TOK, LOAD_HELP_TOK, P_PROGRAM_TOK, APPLICATION_MEMORY_TOK, SET_UPLOAD_APPLICATIONS})
{
    // The key is labelled for deleting, but it opens the page of loaded programs, where one is
    // selected and deleted.
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
}

std::vector<UtiUploadSysFileAppC::FileT> UtiUploadLoadableProgamAppC::List() const
{
    // Fills m_vPrograms as well, although the method is const. Load takes its program from there
    // by index, so List has to run before Load, and the returned files have to keep the order of
    // m_vPrograms.
    LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager()->getLoadableApps(
        GetFolder(CDT::FIL::PATH_APPLICATION), m_vPrograms);
    std::vector<FileT> files;
    for (const LOD::APP::ApplicationPtrT& program : m_vPrograms)
        files.push_back({program->getDisplayName(), program->getVersion()});
    return files;
}

void UtiUploadLoadableProgamAppC::Load(size_t index)
{
    const LOD::APP::ApplicationPtrT program = m_vPrograms[index];
    LOD::APP::AppLoadManagerC& loader = *LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager();
    LOD::APP::ApplicationPtrT other;
    // The user is asked only if a program with the same id is loaded under a different name; a
    // program of the same name is replaced without a question. The name of the other program is
    // read only after getApp has succeeded.
    if (loader.getApp(program->getAppId(), other) == RC_OK &&
        other->getDisplayName() != program->getDisplayName() &&
        ShowMessage(MsgDefC(MessageDialogC::MT_QUESTION, 0,
                            StringC().Format(StringC(0, REPLACE_PROGRAM_TOK), program->getDisplayName(),
                                             other->getDisplayName()),
                            MessageDialogC::MR_YES | MessageDialogC::MR_NO)) != MessageDialogC::MR_YES)
        return;
    // Preset, so that a program of the wrong brand reaches the message about the type without the
    // loader being called. Type 390 on an instrument without the property is such a case.
    long result = RC_LOADER_TYPE;
    if ((program->getLogObjectType() == PROGRAM_SECOND_BRAND) == HasProperty(CPI::PROP_SECOND_BRAND)) {
        const GUI::HourGlasC hourGlass;
        result = loader.loadApp(program);
    }
    switch (result) {
    case RC_OK:
        // Only the answer "no" closes the page. After any other answer it stays open for a further
        // program.
        if (ShowMessage(MsgDefC(MSG_APPLICATION_LOADED)) == MessageDialogC::MR_NO)
            Close(EC_KEY_CONT);
        return;
    case RC_LOADER_DAMAGED:
        ShowMessage(MsgDefC(MSG_APPLICATION_DAMAGED, 0, StringC(program->getDisplayName())));
        return;
    case RC_LOADER_VERSION:
        ShowMessage(MsgDefC(MSG_APPLICATION_VERSION, 0,
                            StringC(program->getDisplayName()) + L" " + TextOf(program->getVersion()),
                            TextOf(FirmwareVersion())));
        return;
    case RC_LOADER_TYPE:
        ShowMessage(MsgDefC(MSG_FILE_WRONG_TYPE));
        return;
    case RC_LOADER_NO_MEMORY:
        TellNoMemory(MEM_APPLICATION, {0, PROGRAM_WORD_TOK}, program->getLoadSize());
        return;
    case RC_LOADER_IN_USE:
        GetActiveDialog()->ShowMsgTok(PROGRAM_RUNS_TOK);
        return;
    case RC_LOADER_DELIVERED:
        GetActiveDialog()->ShowMsgTok(PROGRAM_DELIVERED_TOK);
        return;
    default:
        ShowMessage(MsgDefC(MSG_LOADING_FAILED));
    }
}

void UtiUploadLoadableProgamAppC::OnF4Pressed()
{
    // Loaded programs have an application of their own, which is made the active one here, while
    // the language page runs a controller directly.
    GUI::AppMgntC::SetActiveApp(new AppFileNameManagementAppC);
}

AppFileNamesDlgControllerC::AppFileNamesDlgControllerC()
    : LoadedFilesControllerC(LOADED_PROGRAMS_TOK, P_PROGRAM_TOK, PROGRAM_WORD_TOK)
{
}

std::vector<LoadedFilesControllerC::FileT> AppFileNamesDlgControllerC::List()
{
    LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager()->getLoadedApps(m_vPrograms);
    // Libraries are removed from m_vPrograms itself and not just skipped in the list. With A, a
    // library and B loaded, B is row 1, and Delete then finds B at index 1 too.
    std::erase_if(m_vPrograms, [](const LOD::APP::ApplicationPtrT& program) {
        return program->getType() == LOD::APP::DescriptionT::TYPE_LIBRARY;
    });
    std::vector<FileT> files;
    for (const LOD::APP::ApplicationPtrT& program : m_vPrograms) {
        constexpr unsigned short NAME_IN_MENUS = 1;
        StringC name;
        // The name from the program's own texts is preferred. The display name stands in when that
        // text cannot be loaded.
        if (!name.LoadTxt(program->getAppId(), NAME_IN_MENUS))
            name = program->getDisplayName();
        files.push_back({name, program->getVersion()});
    }
    return files;
}

void AppFileNamesDlgControllerC::Delete(size_t index, const StringC& what)
{
    // Only failures are reported here. OnF4Pressed recognises success by the list having become
    // shorter.
    const long result =
        LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager()->unloadApp(m_vPrograms[index]);
    if (result == RC_LOADER_IN_USE)
        GetActiveDialog()->ShowMsgTok(PROGRAM_RUNS_TOK);
    else if (result == RC_LOADER_DELIVERED)
        GetActiveDialog()->ShowMsgTok(PROGRAM_DELIVERED_TOK);
    else if (result != RC_OK)
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
}

// What is loaded

LoadedFilesControllerC::LoadedFilesControllerC(unsigned short title, unsigned short column,
                                               unsigned short word)
    : m_poList(new GUI::ListMultiColCtrlC), m_unWord(word)
{
    // The numbers 1 and 2 identify the columns here, in AddView and in Fill. The rows are not
    // filled in this constructor, because a virtual call to List would not yet reach the subclass.
    m_poList->AddColTok(column, 0, 1);
    m_poList->AddColTok(VERSION_LINE_TOK, 0, 2);
    AddView(*m_poList,
            {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, 1}, {ListColsT::CW_8, ListColsT::AL_RIGHT, 2}});

    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(TOOLS_CAPTION_TOK);
    page->SetTitleTok(title);
    page->SetHelpTok(LOADED_FILES_HELP_TOK);
    page->AddTable(m_poList);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F2, FV_BEGINNING_TOK);
    SetFunctionKey(KEY_SHIFT_F3, FV_END_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void LoadedFilesControllerC::Fill()
{
    m_poList->DestroyAll();
    m_vFiles = List();
    // The row id is the index in m_vFiles and also in the vector that the subclass filled in List.
    // OnF4Pressed passes it on to Delete unchanged.
    for (unsigned short id = 0; id < m_vFiles.size(); ++id) {
        m_poList->AddRow(id);
        m_poList->SetCellStr(1, id, m_vFiles[id].name);
        m_poList->SetCellStr(2, id, TextOf(m_vFiles[id].version));
    }
    // Applies on opening as well as after the last file has been deleted.
    if (m_vFiles.empty())
        DisableFunctionKey(KEY_F4);
}

void LoadedFilesControllerC::OnF4Pressed()
{
    const unsigned short id = m_poList->GetSelectedId();
    // Covers an empty table and any other id without a file.
    if (id >= m_vFiles.size())
        return;
    // Built before the deletion, because Fill replaces the entry that the name comes from.
    const StringC what = Named(m_unWord, m_vFiles[id].name);
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, what)) != MessageDialogC::MR_YES)
        return;
    // Success is judged by the count: 3 files before and 2 after bring the message. After a
    // refusal it is still 3, and Delete has already told the user why.
    const size_t before = m_vFiles.size();
    Delete(id, what);
    Fill();
    if (m_vFiles.size() < before)
        GetActiveDialog()->ShowMsgTok(LOADED_FILE_DELETED_TOK);
}

// Languages

UtiUploadSystemLangAppC::UtiUploadSystemLangAppC()
    : UtiUploadSysFileAppC(
          {LOAD_LANGUAGES_TOK, LOAD_HELP_TOK, P_LANGUAGE_TOK, SYSTEM_MEMORY_TOK, SET_UPLOAD_LANGUAGES})
{
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
}

std::vector<UtiUploadSysFileAppC::FileT> UtiUploadSystemLangAppC::List() const
{
    // As with the programs, m_vLanguages is filled for Load, which uses the same index.
    RSC::LangManagerC::getInstance()->getLoadableLangs(GetFolder(CDT::FIL::PATH_LANGUAGE), m_vLanguages);
    std::vector<FileT> files;
    for (const RSC::LanguagePtrT& language : m_vLanguages)
        files.push_back({language->getName(), language->getVersion()});
    return files;
}

void UtiUploadSystemLangAppC::Load(size_t index)
{
    RSC::LangManagerC& languages = *RSC::LangManagerC::getInstance();
    std::vector<RSC::LanguagePtrT> loaded;
    languages.getLoadedLangs(loaded);
    const RSC::LanguagePtrT language = m_vLanguages[index];
    // A new version takes the place of the old one.
    const bool isLoaded = std::ranges::any_of(
        loaded, [&](const RSC::LanguagePtrT& other) { return other->getCode() == language->getCode(); });
    // With three languages loaded, a fourth code is refused, but a file with a code that is
    // already present goes on, since the number does not grow.
    if (loaded.size() >= MOST_LANGUAGES && !isLoaded) {
        ShowMessage(MsgDefC(MSG_TOO_MANY_LANGUAGES));
        return;
    }
    // Unlike for programs and firmware, an instrument with PROP_NO_INSTRUMENT_SELECTION counts as
    // second brand here too.
    const bool isSecondBrand =
        HasProperty(CPI::PROP_SECOND_BRAND) || HasProperty(CPI::PROP_NO_INSTRUMENT_SELECTION);
    long result = RC_LOADER_TYPE;
    if ((language->getLogObjectType() == LANGUAGE_SECOND_BRAND) == isSecondBrand) {
        const GUI::HourGlasC hourGlass;
        result = languages.loadLang(language);
    }
    const StringC kind(0, LANGUAGE_SUBJECT_TOK);
    switch (result) {
    case RC_OK:
        // UseLanguage is called only after "yes". If it fails, the user is told, but the language
        // stays loaded, and the page closes in either case.
        if (ShowMessage(MsgDefC(MSG_USE_LOADED_LANGUAGE)) == MessageDialogC::MR_YES &&
            !UseLanguage(*language))
            ShowMessage(MsgDefC(MSG_LANGUAGE_NOT_ACCEPTED));
        Close(EC_KEY_CONT);
        return;
    case RC_LOADER_DAMAGED:
        ShowMessage(MsgDefC(MSG_FILE_NOT_LOADED, 0, StringC(language->getName())));
        return;
    case RC_LOADER_VERSION:
        ShowMessage(
            MsgDefC(MSG_LANGUAGE_VERSION, 0, TextOf(language->getVersion()), TextOf(FirmwareVersion())));
        return;
    case RC_LOADER_TYPE:
        ShowMessage(MsgDefC(MSG_FILE_WRONG_TYPE));
        return;
    case RC_LOADER_NO_MEMORY:
        TellNoMemory(MEM_SYSTEM, kind, language->getLoadSize());
        return;
    default:
        ShowMessage(MsgDefC(MSG_LOADING_FAILED));
    }
}

void UtiUploadSystemLangAppC::OnF4Pressed() { (new LangFileNamesDlgControllerC)->Run(); }

LangFileNamesDlgControllerC::LangFileNamesDlgControllerC()
    : LoadedFilesControllerC(LOADED_LANGUAGES_TOK, P_LANGUAGE_TOK, LANGUAGE_SUBJECT_TOK)
{
}

std::vector<LoadedFilesControllerC::FileT> LangFileNamesDlgControllerC::List()
{
    // Keeps the languages for Delete in the order of the rows. The default language is shown too,
    // although Delete refuses it.
    RSC::LangManagerC::getInstance()->getLoadedLangs(m_vLanguages);
    std::vector<FileT> files;
    // The default language comes with the firmware and has its version.
    for (const RSC::LanguagePtrT& language : m_vLanguages)
        files.push_back(
            {language->getName(), language->isDefault() ? FirmwareVersion() : language->getVersion()});
    return files;
}

void LangFileNamesDlgControllerC::Delete(size_t index, const StringC& what)
{
    const RSC::LanguagePtrT language = m_vLanguages[index];
    // The default language and one in use get the same short hint, and unloadLang is not called
    // for them.
    if (language->isDefault() || language->getState() == RSC::LanguageC::STATE_IN_USE)
        GetActiveDialog()->ShowMsgTok(LANGUAGE_IN_USE_TOK);
    else if (RSC::LangManagerC::getInstance()->unloadLang(language) != RC_OK)
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
}

}  // namespace FWK
