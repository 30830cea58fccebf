#pragma once

#include "Programs/FWK_UtiLogFiles.h"

namespace FWK {

/** A choice of the format file that says how an export or a log file looks. Format files lie in the system
 * memory. */
class FormatFilesComboBoxCtrlC : public FileComboBoxCtrlC {
public:
    FormatFilesComboBoxCtrlC();
};

class FormatFilesComboLineCtrlC : public FileComboLineC {
public:
    FormatFilesComboLineCtrlC() : FileComboLineC(new FormatFilesComboBoxCtrlC) {}
};

}  // namespace FWK
