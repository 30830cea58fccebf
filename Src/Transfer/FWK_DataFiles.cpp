/*
 * Fills a combo box with the files that an import may read from one device, and tells the user
 * when the folder has none. Show must come first: it stores the type that TellNoFile reads, and
 * sets the mask and folder before the list is filled.
 */
#include "Transfer/FWK_DataFiles.h"

#include "Framework/FWK_Messages.h"

#include "BSS_Files.h"
#include "Tokens/Transfer.h"

namespace FWK {

std::string DataFilesComboBoxCtrlC::GetPath(DeviceT device, ImportDataT type)
{
    using namespace CDT::FIL;
    std::string path;
    PathMapC::getPath(device == DEV_PCCard ? BSS::HAL::MEM_CARD : BSS::HAL::MEM_INTERNAL,
                      type == IDT_RSF ? PATH_RSF : PATH_DATA, path);
    return path;
}

void DataFilesComboBoxCtrlC::Show(DeviceT device, ImportDataT type)
{
    m_eType = type;
    GetFileModel().SetFileMask(type == IDT_RSF ? "*.rsf" : "*.*");
    GetFileModel().SetTitleTok(type == IDT_RSF ? RSF_FILES_TITLE_TOK : POINT_FILES_TITLE_TOK);
    GetFileModel().SetPath(GetPath(device, type));
    FillComboBox();
}

void DataFilesComboBoxCtrlC::TellNoFile(unsigned long message) const
{
    const bool isRsf = m_eType == IDT_RSF;
    ShowMessage(MsgDefC(message, 0, StringC(0, isRsf ? RSF_FILES_LIE_TOK : TEXT_FILES_LIE_TOK),
                        StringC(0, isRsf ? RSF_FOLDER_TOK : TEXT_FOLDER_TOK)));
}

void DataFilesComboBoxCtrlC::OpenList()
{
    // Filled again before the count is taken, so that an empty box gives the message instead of an
    // empty list.
    FillComboBox();
    if (GetItemCount() > 0)
        FileComboBoxCtrlC::OpenList();
    else
        TellNoFile(MSG_NO_IMPORT_FILES);
}

}  // namespace FWK
