#include "Programs/FWK_FileManagement.h"

#include "Settings/FWK_NewComboLine.h"

#include "BSS_Files.h"
#include "CPI_Files.h"
#include "GUI_Desktop.h"
#include "GUI_StandardDialog.h"
#include "Tokens/Programs.h"
#include "UTL_Files.h"
#include "UTL_Names.h"

#include <fstream>

namespace FWK {

namespace {

constexpr unsigned short NAME_LENGTH = 12;

std::string PathOf(const FileModelC& model, const StringC& name) { return model.GetPath() + name.ToNarrow(); }

}  // namespace

// New file

NewFileDlgControllerC::NewFileDlgControllerC(FileModelC* model)
    : FormControllerC(nullptr, STORE_KEY_TOK), m_poName(NewComboLine(GUI::IC_String, FILE_NAME_TOK, 1))
{
    SetModel(model);
    m_poName->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
    m_poName->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_FileName);
    m_poName->SetEmptyAllowed(true);
    auto* const page = new GUI::StandardDialogC;
    page->SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    page->SetTitleTok(NEW_FILE_TITLE_TOK);
    page->SetHelpTok(NEW_FILE_HELP_TOK);
    page->AddCtrl(m_poName);
    AddDialog(0, page, true);
}

bool NewFileDlgControllerC::Store()
{
    auto& model = static_cast<FileModelC&>(*GetModel());
    const StringC name = m_poName->GetStringInputCtrl()->GetString();
    const std::string path = PathOf(model, name);
    if (!AcceptsName(m_poName, UTL::FileExists(path)))
        return false;
    if (!UTL::IsFileName(name) || !std::ofstream(UTL::HostPath(path), std::ios::app)) {
        ShowMessage(MsgDefC(MSG_NAME_NOT_ALLOWED, 0, name));
        m_poName->SetFocus();
        return false;
    }
    model.SetCurrentFileName(name);
    model.Modified();
    model.GetSubject()->Notify(FileModelC::NC_FILE_MADE);
    return true;
}

// List

FileManagementDlgControllerC::FileManagementDlgControllerC(FileModelC* model)
    : m_poFiles(new RecordListPageC<FileT>(
          *this, MANAGEMENT_CAPTION_TOK, model->GetTitleTok(),
          {{FILE_NAME_TOK, GUI::ListConfigColsC::CW_AUTO, &FileT::name},
           {DATE_TOK, GUI::ListConfigColsC::CW_12,
            [](const FileT& file) { return GUI::EditDateCtrlC::Date2String(file.changed); },
            GUI::ListConfigColsC::AL_RIGHT}}))
{
    SetModel(model);
    m_poFiles->SetHelpTok(FILES_HELP_TOK);
    AddDialog(0, m_poFiles, true);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    fill();
}

void FileManagementDlgControllerC::fill()
{
    const GUI::HourGlasC hourGlass;
    std::vector<FileT> names;
    CPI::FileIteratorC files;
    CPI::FileInfoC file;
    for (long result = files.FindFirst(Model().GetPath() + Model().GetFileMask(), file); result == CPI::RC_OK;
         result = files.FindNext(file))
        if (!(file.GetAttribute() & BSS::HAL::FILEINFO::DIRECTORY))
            names.push_back({file.GetName(), file.GetModificationTime()});
    m_poFiles->Show(names, [this](const FileT& shown) { return shown.name == Model().GetCurrentFileName(); });
    SetFunctionKey(KEY_F1, CONT_TOK, nullptr, !names.empty());
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK, nullptr, !names.empty());
    if (Model().GetNewEnabled())
        SetFunctionKey(KEY_F2, NEW_KEY_TOK);
}

void FileManagementDlgControllerC::OnF1Pressed()
{
    const FileT* const marked = m_poFiles->GetMarked();
    if (!marked)
        return;
    // When no file begins with what was typed, the mark stands on another one.
    const StringC typed = UTL::Trim(m_poFiles->GetTable()->GetWholeSearchStr());
    if (UTL::PlainName(marked->name).Find(UTL::PlainName(typed)) < 0) {
        m_poFiles->ShowMsgStr(StringC().Format(StringC(0, NO_SUCH_FILE_TOK), typed));
        return;
    }
    Model().SetCurrentFileName(marked->name);
    Close(EC_KEY_CONT);
}

void FileManagementDlgControllerC::OnF2Pressed()
{
    AddController(0, new NewFileDlgControllerC(&Model()), true);
}

void FileManagementDlgControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    fill();
}

void FileManagementDlgControllerC::OnF4Pressed()
{
    using BSS::HAL::PathMapC;
    const StringC name = m_poFiles->GetMarked()->name;
    const unsigned short row = m_poFiles->GetTable()->GetSelectedId();
    const std::string path = PathOf(Model(), name);
    const bool wanted = DeleteWhenWanted(name, [&path] {
        PathMapC::setFileWriteable(path);
        return !UTL::FileExists(path) || PathMapC::removeFile(path) == CPI::RC_OK;
    });
    if (wanted && !UTL::FileExists(path)) {
        if (Model().GetCurrentFileName() == name)
            Model().SetCurrentFileName({});
        Model().GetSubject()->Notify(FileModelC::NC_FILE_DELETED);
    }
    fill();
    // The mark stays in its row, where the next file stands now.
    if (const unsigned short count = m_poFiles->GetTable()->GetItemCount())
        m_poFiles->GetTable()->SetSelectedId(std::min<unsigned short>(row, count - 1));
}

}  // namespace FWK
