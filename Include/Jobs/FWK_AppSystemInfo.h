#pragma once

#include "GUI_SubSystem.h"
#include "OBS_Observer.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"
#include "ODM/Features.h"

#include <memory>
#include <string>

namespace CVT {
class TransformationSetC;
}

namespace FWK {

/** The two jobs on which every application works: points are stored in the one and read from the other. */
enum eJobModeT { JM_Measurement = 0, JM_Data = 1 };

/**
 * What the instrument is and has, and on what it works: jobs in use, coordinate system in force, active
 * configuration set. Jobs that were used last are opened on first demand.
 */
class AppSystemInfoC : public OBS::CommandC {
public:
    using SensorPlatformT = GUI::SensorPlatformT;

    /** Memory devices, single bits. */
    enum eDevicesT {
        MEM_None = 0,
        MEM_Internal = 1,
        MEM_Card = 2,
        MEM_System = 4,
        MEM_Application = 8,
    };

    static SensorPlatformT GetInstrumentType();

    /** The bits of all devices that are there now. */
    static eDevicesT GetAvailableDevices();

    /** The card when it is there, else the internal memory. */
    static eDevicesT GetDefaultDevice();

    /** In bytes; 0 also when the device is not there. */
    static unsigned long GetFreeSpaceOnDevice(eDevicesT device);

    /** Directory of the databases of jobs or codelists, ending in a backslash; empty
     * without device. */
    static std::string GetDatabasePath(eDevicesT device, ODM::DbJobC::KindT kind);

    static std::string GetTffsDatabasePath();
    static std::string GetTffsDefaultDatabasePath();

    /** Made on first use, also after Cleanup. */
    static AppSystemInfoC* Instance();
    /** Closes all jobs and forgets everything. */
    static void Cleanup();
    ~AppSystemInfoC() override;

    /** Codes that the subject notifies, with data 0. Other classes notify it, too: with some of these codes,
     * with CCF::NEW_CONFIG_SET, and with FreeCodeCtrlHandlerC::NC_ON_FREE_CODE_STORED. */
    enum NotificationT : unsigned short {
        NC_ON_MEAS_JOB_CHANGED = 1,
        NC_ON_DATA_JOB_CHANGED = 2,
        NC_ON_CODELIST_CHANGED = 3,
        NC_ON_DTM_JOB_CHANGED = 4,
        NC_ON_COORDSYSTEM_CHANGED = 5
    };
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

    // Jobs in use

    /** Opens the job used last, or the next best, unless noRestore. Null when there is none. */
    ODM::DbDatabaseC* GetMeasJobDatabase(bool noRestore);
    ODM::DbDatabaseC* GetDataJobDatabase(bool noRestore);
    ODM::DbDatabaseC* GetDTMJobDatabase(bool noRestore);

    ODM::DbDatabaseInfoC& GetMeasJobDbInfo() { return m_oMeasJob.info; }
    ODM::DbDatabaseInfoC& GetDataJobDbInfo() { return m_oDataJob.info; }
    ODM::DbDatabaseInfoC& GetDTMJobDbInfo() { return restoredDtmJob().info; }

    /** The memory device of each job. When that of the measurement or data job is gone, it is the default
     * device. */
    eDevicesT GetMeasJobDevice() { return deviceOf(m_oMeasJob); }
    eDevicesT GetDataJobDevice() { return deviceOf(m_oDataJob); }
    eDevicesT GetDTMJobDevice() { return restoredDtmJob().device; }

    /** The layer of the terrain model in use; null, and empty, without one. */
    const ODM::DbFeatureRefC& GetDTMLayerFeatureRef() { return restoredDtmJob(), m_oDtmLayer; }
    const StringC& GetDTMLayerName() { return restoredDtmJob(), m_sDtmLayerName; }

    /** How many job helpers have the job open: while there are any, no other job can take its place. Those of
     * a terrain model are not counted. */
    unsigned short GetMeasJobCount() const { return m_oMeasJob.users; }
    unsigned short GetDataJobCount() const { return m_oDataJob.users; }
    unsigned short GetDTMJobCount() const { return m_oDtmJob.users; }

    // Coordinate systems

    /** Null when it cannot be opened. It always holds the default system. */
    ODM::DbDatabaseC* GetCoordSysDatabase() { return openSystems(m_oSystems, ""); }
    /** The coordinate systems with which new instruments begin. */
    ODM::DbDatabaseC* GetDfltCrdSysDatabase() { return openSystems(m_oDefaultSystems, "Default\\"); }

    /** Close the databases of coordinate systems until they are needed again. Pages that hold one go on with
     * what is there then. */
    void ResetCrdSysDatabase() { m_oSystems.database.Close(); }
    void ResetDfltCrdSysDatabase() { m_oDefaultSystems.database.Close(); }

    /** The coordinate system in force. The copy is valid until the next change. */
    ODM::DbTransformationSetC* GetCurrentTransformationSet();
    /**
     * Puts the system into force, and with copyIntoJob makes it that of the measurement job. When its geoid
     * or grid model file is missing the user is told, the default system takes its place and the job keeps
     * its own.
     */
    void SetCurrentTransformationSet(const ODM::DbTransformationSetC* set, bool copyIntoJob);
    /** After a change of the database of coordinate systems: takes the present state of the system in force.
     */
    void ResetCurrentTransformationSet();
    /** Whether another system may come into force. While systems are received with the corrections, the user
     * is asked; when he agrees, no more are received. */
    bool CheckIfTrfSetChangeIsAllowed() const;

    /** Writes the default system into the database; needs a transaction. Null after an error, of which the
     * user was told. */
    static std::unique_ptr<ODM::DbTransformationSetC> CreateDfltTrafoSet(ODM::DbDatabaseC* database);
    /** Hands the transformation of PZ90 to the receiver; writes the default one when there is none. */
    void SetPZ90TransformationSet(bool& created);

    // Configuration sets

    enum CnfSetActivationResultT {
        CSA_Activated = 0,
        CSA_IsActive = 1,
        CSA_TooManyApplications = 2,
        CSA_Unknown = 3,
        CSA_Refused = 4,
        CSA_Failed = 5
    };
    static StringC GetCurrentConfigurationSet();
    /** A set whose interfaces do not fit is refused unless allowed; with ask the user decides. */
    static CnfSetActivationResultT SetCurrentConfigurationSet(const StringC& name, bool allowIncompatible,
                                                              bool ask);

private:
    friend class JobHelperC;
    friend class JobManagementControllerC;
    friend class DTMJobManagementControllerC;

    struct JobInUseT {
        ODM::DbDatabaseC* database = nullptr;
        ODM::DbDatabaseInfoC info;
        eDevicesT device = GetDefaultDevice();
        unsigned short users = 0;
        /** A coordinate system has come into force since the job was opened. */
        bool hasSystem = false;
    };
    struct SystemsT {
        ODM::DbConnectionC connection;
        ODM::DbDatabaseC database;
    };

    AppSystemInfoC();

    void IncrementMeasJobCount() { ++m_oMeasJob.users; }
    void DecrementMeasJobCount() { m_oMeasJob.users -= m_oMeasJob.users > 0; }
    void IncrementDataJobCount() { ++m_oDataJob.users; }
    void DecrementDataJobCount() { m_oDataJob.users -= m_oDataJob.users > 0; }

    /** Take another job into use; null ends the use. Device 0 leaves the device as it is. */
    void SetMeasJobDatabase(ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info, eDevicesT device);
    void SetDataJobDatabase(ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info, eDevicesT device);
    void SetDTMJobDatabase(ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info, eDevicesT device,
                           const StringC& layer);

    static void use(JobInUseT& job, ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info,
                    eDevicesT device);
    static eDevicesT deviceOf(JobInUseT& job);
    void restore(eJobModeT mode);
    JobInUseT& restoredDtmJob();
    void setDtmLayer(const StringC& name);

    static ODM::DbDatabaseC* openSystems(SystemsT& systems, const std::string& folder);
    ODM::DbTransformationSetRefC FindTransformationSetByName(const StringC& name);
    /** Copy a coordinate system, found by its name, between the measurement job and the database of
     * coordinate systems. */
    void AddTrfSet2TrafoDb(const ODM::DbTransformationSetC& set);
    void CopyTrafoDbTrfSet2Job(const ODM::DbTransformationSetC& set);
    bool GetTrfSetFromJob(ODM::DbTransformationSetC& set);
    void adoptSystemOfJob();

    /** Puts the system into force. False when it is damaged or lacks a model file: the default system is in
     * force then. */
    bool activate(const ODM::DbTransformationSetC& set, bool tell);
    bool findModelFiles(CVT::TransformationSetC& system, bool tell) const;

    void OnApplicationActivated(unsigned short code, unsigned long data);
    void OnApplicationClosed(unsigned short code, unsigned long data);

    JobInUseT m_oMeasJob;
    JobInUseT m_oDataJob;
    JobInUseT m_oDtmJob;
    ODM::DbFeatureRefC m_oDtmLayer;
    StringC m_sDtmLayerName;

    SystemsT m_oSystems;
    SystemsT m_oDefaultSystems;
    std::unique_ptr<ODM::DbTransformationSetC> m_upTrfSet;

    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oStartObserver;
    OBS::ObserverC m_oCloseObserver;
};

/** The measurement job; the one used last is opened when none is open. Null when there is none. */
inline ODM::DbDatabaseC* MeasJob() { return AppSystemInfoC::Instance()->GetMeasJobDatabase(false); }

}  // namespace FWK
