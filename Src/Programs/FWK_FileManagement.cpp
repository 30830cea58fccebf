#include "Programs/FWK_FileManagement.h"

#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_Messages.h"

#include "BSS_Files.h"
#include "CPI_Files.h"
#include "GUI_Edit.h"
#include "Tokens/Programs.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

constexpr unsigned short NAME_LENGTH = 12;

enum ColumnT { COL_NAME = 1, COL_DATE = 2 };

std::string PathOf(const FileModelC& model, const StringC& name) { return model.GetPath() + name.ToNarrow(); }

GUI::ListMultiColCtrlC* CreateTable()
{
    using ColsT = GUI::ListConfigColsC;
    auto* const table = new GUI::ListMultiColCtrlC;
    table->AddColTok(FILE_NAME_TOK, 0, COL_NAME);
    table->AddColTok(DATE_TOK, 0, COL_DATE);
    ColsT view;
    view.AddCol(ColsT::CW_AUTO, ColsT::AL_LEFT, COL_NAME);
    view.AddCol(ColsT::CW_12, ColsT::AL_RIGHT, COL_DATE);
    table->AddColConfig(view, true);
    table->SetConfig(0);
    return table;
}

}  // namespace

// New file

NewFileDlgControllerC::NewFileDlgControllerC(FileModelC* model)
    : m_poName(new GUI::ComboLineCtrlC(GUI::IC_String, 1))
{
    SetModel(model);
    m_poName->GetTextCtrl()->SetTextTok(FILE_NAME_TOK);
    m_poName->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
    m_poName->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_FileName);
    auto* const page = new GUI::StandardDialogC;
    page->SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    page->SetTitleTok(NEW_FILE_TITLE_TOK);
    page->SetHelpTok(NEW_FILE_HELP_TOK);
    page->AddCtrl(m_poName);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void NewFileDlgControllerC::OnF1Pressed()
{
    auto& model = static_cast<FileModelC&>(*GetModel());
    const StringC name = m_poName->GetStringInputCtrl()->GetString();
    const std::string path = PathOf(model, name);
    if (name.IsEmpty()) {
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, FILE_NAME_TOK)));
    } else if (UTL::FileExists(path)) {
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
    } else if (!UTL::IsFileName(name) || !std::ofstream(UTL::HostPath(path), std::ios::app)) {
        ShowMessage(MsgDefC(MSG_NAME_NOT_ALLOWED, 0, name));
    } else {
        model.SetCurrentFileName(name);
        model.Modified();
        model.GetSubject()->Notify(FileModelC::NC_FILE_MADE);
        Close(EC_KEY_CONT);
        return;
    }
    m_poName->SetFocus();
}

// List

FileManagementDlgControllerC::FileManagementDlgControllerC(FileModelC* model) : m_poTable(CreateTable())
{
    SetModel(model);
    auto* const page = new ListPageC(*this, m_poTable);
    page->SetTitleTok(model->GetTitleTok());
    page->SetHelpTok(FILES_HELP_TOK);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    FillTable();
}

void FileManagementDlgControllerC::FillTable()
{
    m_poTable->DestroyAll();
    unsigned short row = 0;
    unsigned short selected = 1;
    CPI::FileIteratorC files;
    CPI::FileInfoC file;
    for (long result = files.FindFirst(Model().GetPath() + Model().GetFileMask(), file); result == CPI::RC_OK;
         result = files.FindNext(file)) {
        if (file.GetAttribute() & BSS::HAL::FILEINFO::DIRECTORY)
            continue;
        m_poTable->AddRow(++row);
        m_poTable->SetCellStr(COL_NAME, row, file.GetName());
        m_poTable->SetCellStr(COL_DATE, row, GUI::EditDateCtrlC::Date2String(file.GetModificationTime()));
        if (Model().GetCurrentFileName() == file.GetName())
            selected = row;
    }
    m_poTable->SetSelectedId(selected);
    SetFunctionKey(KEY_F1, CONT_TOK, nullptr, row > 0);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK, nullptr, row > 0);
    if (Model().GetNewEnabled())
        SetFunctionKey(KEY_F2, NEW_KEY_TOK);
}

StringC FileManagementDlgControllerC::GetSelectedElement() const
{
    return m_poTable->GetCellStr(COL_NAME, m_poTable->GetSelectedId());
}

void FileManagementDlgControllerC::OnF1Pressed()
{
    Model().SetCurrentFileName(GetSelectedElement());
    Close(EC_KEY_CONT);
}

void FileManagementDlgControllerC::OnF2Pressed()
{
    AddController(0, new NewFileDlgControllerC(&Model()), true);
}

void FileManagementDlgControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    FillTable();
}

void FileManagementDlgControllerC::OnF4Pressed()
{
    using BSS::HAL::PathMapC;
    const StringC name = GetSelectedElement();
    const std::string path = PathOf(Model(), name);
    if (UTL::FileExists(path)) {
        if (ShowMessage(MsgDefC(MSG_DELETE, 0, name)) != GUI::MessageDialogC::MR_YES)
            return;
        PathMapC::setFileWriteable(path);
        if (PathMapC::removeFile(path) != CPI::RC_OK) {
            ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, name));
            return;
        }
    }
    if (Model().GetCurrentFileName() == name)
        Model().SetCurrentFileName({});
    Model().GetSubject()->Notify(FileModelC::NC_FILE_DELETED);
    FillTable();
}

}  // namespace FWK
