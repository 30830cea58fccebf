#include "Programs/FWK_UtiLogFiles.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Programs/FWK_FileManagement.h"

#include "BSS_Files.h"
#include "CPI_Files.h"
#include "GUI_Desktop.h"
#include "GUI_Input.h"
#include "Tokens/Programs.h"
#include "UTL_Files.h"

namespace FWK {

namespace {

const ComboLineFactoryC<LogFilesComboLineCtrlC, LINE_LOG_FILE, WRITE_LOG_FILE_TOK> s_line;

}  // namespace

FileComboBoxCtrlC::FileComboBoxCtrlC()
    : m_oObserver(this, &FileComboBoxCtrlC::OnComboBoxObserver),
      m_oClosedObserver(this, &FileComboBoxCtrlC::OnFileManagementClosed)
{
    DisableAutoOpenList();
    SetModel(new FileModelC);
    m_oObserver.Attach(GetSubject());
}

void FileComboBoxCtrlC::FillComboBox()
{
    const GUI::HourGlasC hourGlass;
    FileModelC& model = GetFileModel();
    SetEmpty();
    // A folder may hold thousands of files: they get their ids here, and are sorted only once, at the end.
    SetSortMode(SM_AsAdded);
    short id = 0;
    CPI::FileIteratorC files;
    CPI::FileInfoC file;
    for (long result = files.FindFirst(model.GetPath() + model.GetFileMask(), file);
         result == CPI::RC_OK && id >= 0; result = files.FindNext(file))
        if (!(file.GetAttribute() & BSS::HAL::FILEINFO::DIRECTORY))
            AddItemStr(file.GetName(), id++);
    SetSortMode(SM_ByText);
    const StringC wanted =
        model.GetCurrentFileName().IsEmpty() ? model.GetDefaultFileName() : model.GetCurrentFileName();
    if (!SetSelectedStr(wanted))
        ChooseOther(wanted);
    model.SetCurrentFileName(GetSelectedStr());
}

void FileComboBoxCtrlC::ChooseOther(const StringC&) { SetSelectedIndex(0); }

void FileComboBoxCtrlC::OnComboBoxObserver(unsigned short code, unsigned long)
{
    if (code == NTF_SELECTION_CHANGED)
        GetFileModel().SetCurrentFileName(GetSelectedStr());
    else if (code == NTF_LIST_WANTED)
        OpenList();
}

bool FileComboBoxCtrlC::handleKey(wchar_t key)
{
    const bool isUsed = ComboBoxCtrlC::handleKey(key);
    // The list opens later, and the letter that has opened it begins the search there. Without files there is
    // none.
    if (isUsed && GUI::IsCharacterKey(key))
        OBS::Later([key, before = GUI::AppMgntC::GetActiveApp()] {
            if (GUI::AppMgntC::GetActiveApp() != before)
                GUI::InputC::PressAgain(std::wstring(1, key));
        });
    return isUsed;
}

void FileComboBoxCtrlC::OpenList()
{
    auto* const files = new FileManagementAppC(&GetFileModel());
    m_oClosedObserver.Attach(files->GetOnApplicationClosedSubject());
    GUI::AppMgntC::SetActiveApp(files);
}

void FileComboBoxCtrlC::OnFileManagementClosed(unsigned short, unsigned long)
{
    const StringC before = GetSelectedStr();
    FillComboBox();
    if (GetSelectedStr() != before) {
        SetChangedByUser(true);
        notify(NTF_SELECTION_CHANGED);
    }
}

FileComboLineC::FileComboLineC(FileComboBoxCtrlC* box)
{
    SetModel(box->GetModel());
    SetInputCtrl(box, GUI::IC_ComboBox);
    SetCtrlState(CS_ReadWrite);
}

LogFilesComboBoxCtrlC::LogFilesComboBoxCtrlC()
{
    const bool internal = AppSystemInfoC::Instance()->GetMeasJobDevice() == AppSystemInfoC::MEM_Internal;
    std::string path;
    CDT::FIL::PathMapC::getPath(internal ? BSS::HAL::MEM_INTERNAL : BSS::HAL::MEM_CARD, CDT::FIL::PATH_DATA,
                                path);
    GetFileModel().SetPath(path);
    GetFileModel().SetTitleTok(LOG_FILES_TITLE_TOK);
    GetFileModel().SetNewEnabled(true);
}

void LogFilesComboBoxCtrlC::ChooseOther(const StringC& wanted)
{
    if (UTL::IsFileName(wanted)) {
        AddItemStr(wanted);
        SetSelectedStr(wanted);
    }
}

}  // namespace FWK
