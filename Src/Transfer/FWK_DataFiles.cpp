#include "Transfer/FWK_DataFiles.h"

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
    GetFileModel().SetFileMask(type == IDT_RSF ? "*.rsf" : "*.*");
    GetFileModel().SetTitleTok(type == IDT_RSF ? RSF_FILES_TITLE_TOK : POINT_FILES_TITLE_TOK);
    GetFileModel().SetPath(GetPath(device, type));
    FillComboBox();
}

}  // namespace FWK
