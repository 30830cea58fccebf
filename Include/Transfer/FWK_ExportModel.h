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

    /** The folder of the exported file, with its separator; empty when the device is not there. */
    std::string GetOutputFolder() const;
    /** The path of the exported file; empty for the serial port. */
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
    /** The filter as it works in this job. When the job does not have the point, line or area by which it
     * selects, all points pass. */
    DMPointFilterSettingC GetPointFilter(const ODM::DbDatabaseC* job) const;
    /** Keeps the filter that the user has chosen in this job. */
    void SetPointFilter(const DMPointFilterSettingC& filter, const ODM::DbDatabaseC* job);

    // Not kept in the configuration set
    UTL_FIELD(StringC, LogFileName, {})
    UTL_FIELD(StringC, DbFileName, {})
    UTL_FIELD(AppSystemInfoC::eDevicesT, JobDevice, AppSystemInfoC::GetDefaultDevice())

private:
    Export2DeviceT targetToRemember() const;

    /** Has no meaning here: it is stored for others who read the record. */
    bool m_bFlag = true;
    DMPointFilterSettingC m_oPointFilter;
    /** The centre of the radius, by its unique id and its point id. The setting stays while the user exports
     * jobs that do not have this point. */
    unsigned long m_ulCentre = 0;
    StringC m_sCentreId;
};

}  // namespace FWK
