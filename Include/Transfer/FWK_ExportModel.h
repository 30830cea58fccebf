#pragma once

#include "GUI_Model.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_FilterSettings.h"

namespace FWK {

/** Which points of a job are exported, and how and where. It is kept in the configuration set. */
class ExportToJobModelC : public GUI::ModelC {
public:
    enum Export2DeviceT { E2D_PcCard = 0, E2D_InternalMemory = 1, E2D_RS232 = 2 };
    enum Export2PcCardDirectoryT { E2PCD_Data = 0, E2PCD_Rsf = 1, E2PCD_Root = 2 };
    enum SetupMeasurementT { SM_AllBlocks = 0, SM_SetupOnly = 1 };

    /** Begins with the settings of the last export. */
    ExportToJobModelC();

    void SetDefault();
    void LoadConfig();
    bool StoreConfig() const;

    /** With its separator; empty when the device is not there. */
    std::string GetOutputFolder() const;
    /** Empty for the serial port. */
    std::string GetOutputPath() const
    {
        return IsSerial() ? std::string() : GetOutputFolder() + GetLogFileName().ToNarrow();
    }
    bool IsSerial() const { return GetTargetDevice() == E2D_RS232; }

    UTL_FIELD(Export2DeviceT, TargetDevice, E2D_PcCard)
    UTL_FIELD(Export2PcCardDirectoryT, Directory, E2PCD_Data)
    UTL_FIELD(StringC, FormatFileName, {})
    UTL_FIELD(StringC, LogFileExt, L"txt")
    UTL_FIELD(SetupMeasurementT, SetupMsrmnts, SM_AllBlocks)
    /** For this job: the centre of a radius is a point of it, and it has the line or area. Without them there
     * is no such filter. */
    DMPointFilterSettingC GetPointFilter(const ODM::DbDatabaseC* job) const;
    /** As it was chosen in this job. */
    void SetPointFilter(const DMPointFilterSettingC& filter, const ODM::DbDatabaseC* job);

    // Not kept
    UTL_FIELD(StringC, LogFileName, {})
    UTL_FIELD(StringC, DbFileName, {})
    UTL_FIELD(AppSystemInfoC::eDevicesT, JobDevice, AppSystemInfoC::GetDefaultDevice())

private:
    Export2DeviceT targetToRemember() const;

    /** Stored for others who read the record. */
    bool m_bFlag = true;
    DMPointFilterSettingC m_oPointFilter;
    /** Of the radius: another job does not have it, and the setting outlives that. */
    unsigned long m_ulCentre = 0;
    StringC m_sCentreId;
};

}  // namespace FWK
