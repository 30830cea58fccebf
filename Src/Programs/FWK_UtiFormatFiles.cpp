#include "Programs/FWK_UtiFormatFiles.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"

#include "BSS_Files.h"
#include "Tokens/Programs.h"

namespace FWK {

namespace {

const ComboLineFactoryC<FormatFilesComboLineCtrlC, LINE_FORMAT_FILE, FORMAT_FILE_TOK> s_line;

}  // namespace

FormatFilesComboBoxCtrlC::FormatFilesComboBoxCtrlC()
{
    std::string path;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM, CDT::FIL::PATH_FORMAT, path);
    GetFileModel().SetPath(path);
    GetFileModel().SetFileMask("*.frt");
    GetFileModel().SetTitleTok(FORMAT_FILES_TITLE_TOK);
}

}  // namespace FWK
