#pragma once

#include "Programs/FWK_UtiLogFiles.h"

namespace FWK {

/** Memory devices of data files. */
enum DeviceT : unsigned char { DEV_PCCard = 1, DEV_IntMemory = 2 };

/** Point files: lines of text with separators, or the words of a serial data exchange. */
enum ImportDataT : unsigned char { IDT_ASCII = 0, IDT_RSF = 1 };

/** A choice of the data file from which points are read. */
class DataFilesComboBoxCtrlC : public FileComboBoxCtrlC {
public:
    /** The folder of data files of this type, with its separator; empty when the device is not there. */
    static std::string GetPath(DeviceT device, ImportDataT type);

    void Show(DeviceT device, ImportDataT type);
    /** Tells the user that there is no file. The message has places for the kind of the files and for their
     * folder. */
    void TellNoFile(unsigned long message) const;

protected:
    void OpenList() override;

private:
    ImportDataT m_eType = IDT_ASCII;
};

class DataFilesComboLineCtrlC : public FileComboLineC {
public:
    DataFilesComboLineCtrlC() : FileComboLineC(new DataFilesComboBoxCtrlC) {}
};

}  // namespace FWK
