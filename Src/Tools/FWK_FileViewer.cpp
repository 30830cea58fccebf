/*
 * Lets the user browse the folders of the internal memory or the card, delete files and read text
 * files. The application holds one model with the device, the path, the entries and the current
 * index, and shares it with a list controller and a text controller. The list fills the model and
 * closes with CODE_VIEW to ask for the current file; the application then adds the text
 * controller, and destroys it again when the user goes back. ViewFile skips the list and shows one
 * given file.
 */
#include "Tools/FWK_FileViewer.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_NotWritten.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Settings/FWK_Form.h"

#include "CPI_Files.h"
#include "CPI_Properties.h"
#include "CPI_Sensor.h"
#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "GUI_Help.h"
#include "GUI_Input.h"
#include "OBS_Later.h"
#include "Tokens/Tools.h"
#include "UTL_Files.h"
#include "UTL_TextFile.h"

#include <algorithm>
#include <optional>

namespace FWK {

using GUI::MessageDialogC;

namespace {

constexpr long CTL_LIST = 1;
constexpr long CTL_FILE = 2;
constexpr long DLG_LIST = 1;
constexpr long DLG_FILE = 601;

// 512000 bytes. AddFile refuses files of this size or more before they are opened.
constexpr unsigned long SIZE_LIMIT = 500 * 1024;
// The text controller closes with the same code on F1, so OnActiveControllerClosed also has to
// look at the id of the controller.
constexpr long CODE_VIEW = EC_KEY_CONT;

enum ColumnT { COL_NAME, COL_TIME, COL_SIZE };

constexpr char UP_NAME[] = "..";

// Adds the separator only where the folder does not already end with one.
StringC PathOf(const StringC& folder, const StringC& name)
{
    return folder + (folder.Str().ends_with(L'\\') ? L"" : L"\\") + name;
}

bool HasInternalMemory() { return AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::MEM_Internal; }

/** Folders first, then files, each as the device delivers them. */
void ReadFolder(FileViewerModelC& model, const StringC& path)
{
    // The two fixed entries come first, so ".." has index 1, and code that selects UP relies on
    // that place. They also keep the list from ever being empty.
    model.ClearFileList();
    for (const char* name : {".", UP_NAME})
        model.AddEntry({name, BSS::HAL::FILEINFO::DIRECTORY});
    std::vector<FileViewerEntryC> files;
    CPI::FileIteratorC found;
    CPI::FileInfoC info;
    for (long result = found.FindFirst(PathOf(path, L"*").ToNarrow(), info); result == CPI::RC_OK;
         result = found.FindNext(info)) {
        const FileViewerEntryC entry{info.GetName(), info.GetAttribute(), info.GetSize(),
                                     info.GetCreationTime(), info.GetModificationTime()};
        // Files wait in their own list until the search has ended, which puts them behind the
        // folders. The device's own "." and ".." are skipped, as they are already in the model.
        if (!entry.IsFolder())
            files.push_back(entry);
        else if (entry.name != "." && entry.name != UP_NAME)
            model.AddEntry(entry);
    }
    std::ranges::for_each(files, [&model](const FileViewerEntryC& file) { model.AddEntry(file); });
}

/** Whether the folder is that of the jobs: their files are not deleted here, but with the job in the list of
 * jobs. */
bool HoldsJobs(const FileViewerModelC& model)
{
    // Both sides go through the same conversion, so that they are compared in one form.
    const auto hostPath = [](const StringC& path) { return UTL::HostPath(path.ToNarrow()); };
    return hostPath(model.GetCurrentPath()) == hostPath(PathOf(model.GetRootPath(), L"JDF"));
}

std::string RootOf(FileViewerModelC::DeviceT device)
{
    const auto memory = device == FileViewerModelC::DEV_CARD ? CPI::devicePcCard : CPI::deviceInternal;
    std::string root = CPI::SensorC().GetPath(memory, CPI::ftUnknown);
    // Paths are built by appending a separator and a name, and going up cuts at the last
    // separator. A root without one at its end is therefore reached again in exactly this form,
    // and the title can show what follows it.
    while (root.ends_with('\\'))
        root.pop_back();
    return root;
}

// The year is cut to two digits and the time to its first five characters: 7 March 2024 starts
// with 07.03.24.
StringC TimeText(double time)
{
    int day = 0;
    int month = 0;
    int year = 0;
    GUI::UnitDateC::Std2DMY(time, day, month, year);
    return StringC().Format("%02d.%02d.%02d  %s", day, month, year % 100,
                            GUI::EditTimeCtrlC::Time2String(time, false).Left(5));
}

/** Breaks lines that are longer than the text box can scroll. */
StringC BreakLines(const std::wstring& text)
{
    constexpr int LONGEST = 240;
    std::wstring broken;
    int length = 0;
    for (const wchar_t character : text) {
        if (character == L'\n') {
            // The character that exceeds the limit starts the new line and counts as its first, so
            // 500 characters become lines of 240, 240 and 20.
            length = 0;
        } else if (++length > LONGEST) {
            broken += L'\n';
            length = 1;
        }
        broken += character;
    }
    return broken;
}

/** Judges by the beginning of the file. */
bool IsPlainText(std::string text)
{
    // The text is a copy, so cutting it here does not touch the caller's.
    constexpr size_t BEGINNING = 200;
    if (text.size() > BEGINNING) {
        text.resize(BEGINNING);
        // The last character may be cut.
        while (!text.empty() && static_cast<unsigned char>(text.back()) > 0x7F)
            text.pop_back();
    }
    return std::ranges::all_of(StringC(text).Str(), [](wchar_t character) {
        // Control characters from both ranges rule a file out, except tab to carriage return (9 to
        // 13). An empty file counts as text.
        const bool isControl = character < L' ' || (character >= 0x80 && character < 0xA0);
        return !isControl || (character >= L'\t' && character <= L'\r');
    });
}

/** Nothing when the file cannot be read to its end. */
std::optional<std::string> ReadFile(const StringC& path)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(path.ToNarrow()));
    if (!file)
        return std::nullopt;
    // Some letters need more room than in the file.
    std::string text(2 * SIZE_LIMIT, ' ');
    file->read(text.data(), std::streamsize(text.size()));
    // A file shorter than the buffer ends the read early and sets the fail bit, so gcount tells
    // the real length and bad() alone signals an error.
    text.resize(static_cast<size_t>(file->gcount()));
    return file->bad() ? std::nullopt : std::optional(text);
}

// States other than too large share one message, including that of a file that was not found.
void TellRefusal(long state)
{
    ShowMessage(
        MsgDefC(state == FileViewerApplicationC::STATE_TOO_LARGE ? MSG_FILE_TOO_LARGE : MSG_FILE_NOT_SHOWN));
}

}  // namespace

// Model

bool FileViewerEntryC::IsFolder() const { return attribute == BSS::HAL::FILEINFO::DIRECTORY; }

void FileViewerModelC::ClearFileList()
{
    // The index is set while the list is empty; until entries are added, GetCurrentEntry returns
    // null.
    m_aoEntries.clear();
    SetCurrentIndex(UP);
}

// The pointer leads into the list of entries, so it must not be used after ClearFileList. Null
// means that the index lies beyond the list.
const FileViewerEntryC* FileViewerModelC::GetCurrentEntry() const
{
    return GetCurrentIndex() < GetEntryCount() ? &m_aoEntries[GetCurrentIndex()] : nullptr;
}

// Text of a file

ContentViewerDlgC::ContentViewerDlgC(FileViewerModelC* model)
    : m_spModel(model), m_poText(new GUI::TextBoxCtrlC(0, 40, 319, 165))
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    m_poText->EnableWrap(false);
    AddControl(m_poText);
}

// Needs a current entry. Returns false, with title and text box unchanged, if the file cannot be
// read or is not plain text.
bool ContentViewerDlgC::ShowFile()
{
    const StringC name = m_spModel->GetCurrentEntry()->name;
    std::optional<std::string> text = ReadFile(PathOf(m_spModel->GetCurrentPath(), name));
    if (!text || !IsPlainText(*text))
        return false;
    // Lines from serial devices end with a carriage return alone.
    for (size_t at = text->find('\r'); at != text->npos; at = text->find('\r', at + 1))
        if (text->compare(at, 2, "\r\n") != 0)
            (*text)[at] = '\n';
    // The carriage returns left now belong to a pair with a line feed, so "a\rb\r\nc" ends up as
    // three lines. Zero characters can still occur after the part that IsPlainText has looked at.
    std::erase_if(*text, [](char character) { return character == '\r' || character == '\0'; });
    SetTitleStr(StringC().Format(StringC(0, FV_FILE_TOK), name));
    m_poText->SetTextStr(BreakLines(StringC(*text).Str()));
    return true;
}

ContentViewerControllerC::ContentViewerControllerC(GUI::ApplicationC* application, FileViewerModelC* model)
    : ControllerC(application), m_poDialog(new ContentViewerDlgC(model))
{
    SetModel(model);
    SetFunctionKey(KEY_F1, FV_BACK_TOK);
    SetFunctionKey(KEY_SHIFT_F1, HELP_TOK);
    SetFunctionKey(KEY_SHIFT_F2, FV_BEGINNING_TOK);
    SetFunctionKey(KEY_SHIFT_F3, FV_END_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddDialog(DLG_FILE, m_poDialog, true);
}

void ContentViewerControllerC::OnF1Pressed() { Close(EC_KEY_CONT); }

void ContentViewerControllerC::OnSHF1Pressed()
{
    GUI::ShowHelp(GetActiveDialog()->GetTitleStr(), StringC(0, FV_FILE_HELP_TOK));
}

void ContentViewerControllerC::OnSHF2Pressed() { m_poDialog->GetTextBox()->ScrollToBeginning(); }

void ContentViewerControllerC::OnSHF3Pressed() { m_poDialog->GetTextBox()->ScrollToEnd(); }

// List of files

FileViewerDlgC::FileViewerDlgC(FileViewerModelC* model, GUI::FunctionKeyI* controller)
    : m_spModel(model), m_poController(controller), m_poTable(new GUI::ListMultiColCtrlC),
      m_oListObserver(this, &FileViewerDlgC::OnListNotify)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    m_poTable->AddColTok(FV_NAME_TOK, 0, COL_NAME);
    m_poTable->AddColTok(FV_SIZE_TOK, 0, COL_SIZE);
    m_poTable->AddColTok(FV_TIME_TOK, 0, COL_TIME);
    // Makes two views, name with time and name with size. ShowOtherColumns switches between them
    // with 1 - GetConfig(), which works for exactly two.
    for (const ColumnT second : {COL_TIME, COL_SIZE}) {
        AddView(*m_poTable, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_NAME},
                             {ListColsT::CW_16, ListColsT::AL_RIGHT, second}});
    }
    AddTable(m_poTable);
    m_oListObserver.Attach(m_poTable->GetSubject());
}

// Rebuilds the table from the model, starting at UP, so the entry "." is not shown. The selected
// index must be one of the model's entries.
void FileViewerDlgC::FillList(unsigned short selected)
{
    const GUI::HourGlasC hourGlass;
    m_poTable->DestroyAll();
    for (unsigned short i = FileViewerModelC::UP; i < m_spModel->GetEntryCount(); ++i) {
        const FileViewerEntryC& entry = m_spModel->GetEntry(i);
        GUI::RowC& row = *m_poTable->CreateRow();
        row.SetItemStr(COL_NAME, entry.name);
        if (entry.name != UP_NAME) {
            row.SetItemStr(COL_TIME, TimeText(entry.modified));
            row.SetItemStr(COL_SIZE, entry.IsFolder()
                                         ? StringC("---")
                                         : StringC().Format("%1.2fKB", double(entry.size) / 1024));
        }
        // The index of the entry serves as the id of the row, so a selected id can go straight
        // into the model. When the table takes no more rows, the user is told and those added so
        // far remain.
        if (!m_poTable->AddItem(row, i)) {
            ShowMsgTok(FOLDER_TOO_LONG_TOK);
            break;
        }
    }
    m_poTable->SetSelectedId(selected);
    // Has to come before the update of the function keys, which depend on the current entry.
    m_spModel->SetCurrentIndex(selected);
    UpdateFunctionKeys();
}

void FileViewerDlgC::ShowOtherColumns() { m_poTable->SetConfig(1 - m_poTable->GetConfig()); }

// Moving the selection keeps the model in step with the table, as the key handlers read the model.
// Accepting a row acts like F1.
void FileViewerDlgC::OnListNotify(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_MOVED) {
        m_spModel->SetCurrentIndex(m_poTable->GetSelectedId());
        UpdateFunctionKeys();
    } else if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED) {
        m_poController->OnF1Pressed();
    }
}

void FileViewerDlgC::UpdateFunctionKeys()
{
    const FileViewerEntryC* entry = m_spModel->GetCurrentEntry();
    // At the root ".." leads nowhere, so it does not count as a folder and its keys are off.
    const bool isFolder = entry && entry->IsFolder() && !(m_spModel->IsAtRoot() && entry->name == UP_NAME);
    const bool isFile = entry && !entry->IsFolder();
    // The handlers for F2, F3 and F4 use the current entry without testing it for null, so these
    // keys must stay off when there is none.
    SetFunctionKey(KEY_F1, CONT_TOK, m_poController, isFolder || isFile);
    SetFunctionKey(KEY_F2, FV_FOLDER_TOK, m_poController, isFolder);
    SetFunctionKey(KEY_F3, FV_VIEW_TOK, m_poController, isFile);
    SetFunctionKey(KEY_F4, FV_DELETE_TOK, m_poController, isFile && !HoldsJobs(*m_spModel));
}

// Escape below the root goes up one folder, by selecting ".." and running the F2 handler. At the
// root, and for other keys, it returns true and does nothing.
bool FileViewerDlgC::OnKeyPress(wchar_t key, bool pressed)
{
    if (!pressed || key != GUI::KEYCODE_ESC || m_spModel->IsAtRoot())
        return true;
    m_spModel->SetCurrentIndex(FileViewerModelC::UP);
    m_poController->OnF2Pressed();
    return false;
}

FileViewerControllerC::FileViewerControllerC(GUI::ApplicationC* application, FileViewerModelC* model)
    : ControllerC(application)
{
    SetModel(model);
    const bool hasCard = !UTL::HostPath(RootOf(FileViewerModelC::DEV_CARD)).empty();
    // Without internal memory the card is the only choice. Otherwise the card comes first only if
    // it is present and the property asks for it.
    const bool onCard = !HasInternalMemory() || (hasCard && CPI::HasProperty(CPI::PROP_VIEWER_ON_CARD));
    // If the user gives up here, no dialog is created; AddList finds out through IsReady.
    if (!OpenDevice(onCard ? FileViewerModelC::DEV_CARD : FileViewerModelC::DEV_INTERNAL))
        return;
    SetFunctionKey(KEY_F5, FV_MORE_TOK);
    SetFunctionKey(KEY_SHIFT_F1, HELP_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    m_poDialog = new FileViewerDlgC(model, this);
    AddDialog(DLG_LIST, m_poDialog, true);
    // Needs the dialog, since it sets the title and fills the table.
    ShowFolder(FileViewerModelC::UP);
}

bool FileViewerControllerC::OpenDevice(FileViewerModelC::DeviceT device)
{
    const bool isCard = device == FileViewerModelC::DEV_CARD;
    const std::string root = RootOf(device);
    // Asks again until the device is there or the user stops. The model changes only after that,
    // so on false the old device and folder stay as they were.
    while (UTL::HostPath(root).empty())
        if (ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) != MessageDialogC::MR_RETRY)
            return false;
    Model().SetDevice(device);
    Model().SetRootPath(root);
    Model().SetCurrentPath(root);
    // The remembered rows belong to folders of the device that was open before.
    while (Model().GetRowCount())
        Model().EraseRowIndex(0);
    // The key names the other device, the one it would switch to, and is off without internal
    // memory.
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F6, isCard ? FV_TO_INTERNAL_TOK : FV_TO_CARD_TOK, nullptr, HasInternalMemory());
    return true;
}

// Reads the current folder again and selects the given row, or the nearest one that exists.
void FileViewerControllerC::ShowFolder(unsigned short selected)
{
    const StringC path = Model().GetCurrentPath();
    const int device =
        Model().GetDevice() == FileViewerModelC::DEV_CARD ? BSS::HAL::MEM_CARD : BSS::HAL::MEM_INTERNAL;
    m_poDialog->SetTitleStr(NameOfDevice(device) + path.Mid(Model().GetRootPath().GetLength()));
    ReadFolder(Model(), path);
    // From a root there is no way up.
    if (Model().IsAtRoot() && selected == FileViewerModelC::UP)
        ++selected;
    // After the last of five entries is deleted, index 4 becomes 3. In an empty root the result is
    // 1, the entry "..". The count is at least 2, so subtracting 1 cannot wrap around.
    m_poDialog->FillList(
        static_cast<unsigned short>(std::min<size_t>(selected, Model().GetEntryCount() - 1)));
}

// Opens whatever is selected: a folder through F2, a file through F3.
void FileViewerControllerC::OnF1Pressed()
{
    const FileViewerEntryC* entry = Model().GetCurrentEntry();
    if (entry && entry->IsFolder())
        OnF2Pressed();
    else if (entry)
        OnF3Pressed();
}

void FileViewerControllerC::OnF2Pressed()
{
    // A copy, because ShowFolder clears the entries from which the name comes.
    const StringC name = Model().GetCurrentEntry()->name;
    const StringC path = Model().GetCurrentPath();
    if (name != UP_NAME) {
        // One row is remembered for each level below the root, so that the way back up selects the
        // folder that was left.
        Model().PushRowIndex(Model().GetCurrentIndex());
        Model().SetCurrentPath(PathOf(path, name));
        ShowFolder(FileViewerModelC::UP);
    } else if (!Model().IsAtRoot()) {
        const size_t last = Model().GetRowCount() - 1;
        const unsigned short row = Model().GetRowIndex(last);
        Model().EraseRowIndex(last);
        // Cuts off the last folder, so that "\DATA\OLD" becomes "\DATA".
        Model().SetCurrentPath(path.Str().substr(0, path.Str().find_last_of(L'\\')));
        ShowFolder(row);
    }
}

// The text is not opened here: closing with this code makes the application add the text
// controller.
void FileViewerControllerC::OnF3Pressed() { Close(CODE_VIEW); }

void FileViewerControllerC::OnF4Pressed()
{
    const StringC name = Model().GetCurrentEntry()->name;
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, name)) != MessageDialogC::MR_YES)
        return;
    // A failure is reported, but the folder is read again in both cases.
    if (CPI::SensorC().RemoveFile(PathOf(Model().GetCurrentPath(), name).ToNarrow()) != CPI::RC_OK)
        ShowNotWritten(MsgDefC(MSG_NOT_DELETED, 0, Named(A_FILE_TOK, name)),
                       Model().GetDevice() == FileViewerModelC::DEV_CARD ? BSS::HAL::MEM_CARD
                                                                         : BSS::HAL::MEM_INTERNAL);
    // The index is passed by value before ReadFolder resets it to UP, so the selection stays at
    // the same place in the list.
    ShowFolder(Model().GetCurrentIndex());
}

void FileViewerControllerC::OnF5Pressed() { m_poDialog->ShowOtherColumns(); }

void FileViewerControllerC::OnF6Pressed()
{
    const bool isCard = Model().GetDevice() == FileViewerModelC::DEV_CARD;
    // If the other device cannot be opened, the current list stays on display.
    if (OpenDevice(isCard ? FileViewerModelC::DEV_INTERNAL : FileViewerModelC::DEV_CARD))
        ShowFolder(FileViewerModelC::UP);
}

void FileViewerControllerC::OnSHF1Pressed()
{
    GUI::ShowHelp(GetActiveDialog()->GetTitleStr(), StringC(0, FV_LIST_HELP_TOK));
}

// Application

FileViewerApplicationC::FileViewerApplicationC()
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetModel(new FileViewerModelC);
    AddList();
}

FileViewerApplicationC::FileViewerApplicationC(const StringC& folder, const StringC& file, long mode)
    : m_lMode(mode)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    auto* model = new FileViewerModelC;
    SetModel(model);
    model->SetCurrentPath(folder);
    CPI::FileInfoC info;
    // An empty folder has to be excluded first, as PathOf would turn it into a path that starts at
    // the root.
    if (folder.IsEmpty() ||
        CPI::FileIteratorC().FindFirst(PathOf(folder, file).ToNarrow(), info) != CPI::RC_OK) {
        m_lState = STATE_NO_FILE;
        m_lMode = MODE_LIST;
        return;
    }
    // The text dialog takes its file from the model's current entry, so the model gets this single
    // one, with index 0.
    model->AddEntry({file.ToNarrow(), info.GetAttribute(), info.GetSize()});
    model->SetCurrentIndex(0);
    if (m_lMode == MODE_FILE)
        m_lState = AddFile();
    else
        AddList();
}

// The cast relies on both constructors setting a FileViewerModelC.
FileViewerModelC& FileViewerApplicationC::Model() const
{
    return static_cast<FileViewerModelC&>(*GetModel());
}

void FileViewerApplicationC::AddList()
{
    auto* list = new FileViewerControllerC(this, &Model());
    AddController(CTL_LIST, list, true);
    // The list is not ready when its device could not be opened. StartFileViewer then discards the
    // application.
    if (!list->IsReady())
        m_lState = STATE_NO_FILE;
}

// Opens the current entry as text. The controller becomes active only after its file has been
// shown; otherwise it is destroyed, which leaves CTL_FILE free for the next attempt.
FileViewerApplicationC::StateT FileViewerApplicationC::AddFile()
{
    const GUI::HourGlasC hourGlass;
    if (Model().GetCurrentEntry()->size >= SIZE_LIMIT)
        return STATE_TOO_LARGE;
    auto* file = new ContentViewerControllerC(this, &Model());
    AddController(CTL_FILE, file);
    if (!file->ShowFile()) {
        DestroyController(CTL_FILE);
        return STATE_NO_TEXT;
    }
    SetActiveController(CTL_FILE);
    return STATE_READY;
}

void FileViewerApplicationC::OnActiveControllerClosed(long id, long code)
{
    // The application ends on quit, when it was started for a single file, or when the list closes
    // for another reason than to view a file.
    if (code == EC_KEY_QUIT || m_lMode == MODE_FILE || (id == CTL_LIST && code != CODE_VIEW)) {
        Close(code);
    } else if (id == CTL_LIST) {
        const StateT state = AddFile();
        if (state == STATE_READY)
            return;
        // The list has just closed itself, so it is made active again before the refusal is told.
        // The state is captured by value, as the message may come after this method has returned.
        SetActiveController(CTL_LIST);
        OBS::Later([state] { TellRefusal(state); });
    } else {
        DestroyController(CTL_FILE);
        SetActiveController(CTL_LIST);
    }
}

void StartFileViewer()
{
    auto application = std::make_unique<FileViewerApplicationC>();
    // No message is needed here, as OpenDevice has already asked the user. The unique_ptr deletes
    // the application unless it is released to become the active one.
    if (application->GetResultState() != FileViewerApplicationC::STATE_READY)
        return;
    application->SetType(CMD_FILE_VIEWER);
    GUI::AppMgntC::SetActiveApp(application.release());
}

void ViewFile(const StringC& folder, const StringC& file)
{
    using ViewerT = FileViewerApplicationC;
    // The constructor already reads the file, so its state tells at once whether there is
    // something to show.
    auto application = std::make_unique<ViewerT>(folder, file, ViewerT::MODE_FILE);
    if (application->GetResultState() == ViewerT::STATE_READY)
        GUI::AppMgntC::SetActiveApp(application.release());
    else
        TellRefusal(application->GetResultState());
}

}  // namespace FWK
