#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "ODM/Transaction.h"

namespace FWK {

/**
 * The handle through which applications open a job. Whoever keeps a job beyond a single call has one of
 * these: as long as it is open, no other job takes the place of this one, and when the memory goes, its
 * application is closed first. The jobs in use are shared; any other job is opened for this helper alone.
 * When a job goes, its helpers are closed. A copy opens the same job once more.
 *
 * A closed helper walks the jobs of a device.
 */
class JobHelperC : private ODM::DatabaseObserverI {
public:
    enum JUT_JobUsage { JUT_None = 0, JUT_MeasJob = 1, JUT_DataJob = 2, JUT_OtherJob = 3 };

    JobHelperC() = default;
    JobHelperC(const JobHelperC& other);
    JobHelperC& operator=(const JobHelperC& other);
    ~JobHelperC() override;

    // Each closes the helper first and answers null, or false, when the job could not be opened.
    ODM::DbDatabaseC* Open(JUT_JobUsage usage);
    ODM::DbDatabaseC* Open(const char* databaseName, AppSystemInfoC::eDevicesT device,
                           ODM::DbJobC::KindT kind);
    ODM::DbDatabaseC* Open(const StringC& jobName, AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind);
    ODM::DbDatabaseC* Open(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                           ODM::DbJobC::KindT kind);
    /** Uses a job that the caller keeps open, without counting. Null only closes. */
    bool AttachDatabase(ODM::DbDatabaseC* database);
    /** For a page that shows a job of its caller, who keeps it open. Null opens the measurement job. */
    ODM::DbDatabaseC* Use(ODM::DbDatabaseC* database);
    void Close();

    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }
    bool IsOpen() const { return m_poDatabase; }
    AppSystemInfoC::eDevicesT GetDatabaseDevice() const { return m_eDevice; }
    JUT_JobUsage GetUsageType() const { return m_eUsage; }
    const ODM::DbDatabaseInfoC& GetDatabaseInfo() const { return m_oInfo; }

    /** False at the end, and while the helper is open. */
    bool GetFirstDatabaseInfo(ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                              ODM::DbJobC::KindT kind);
    bool GetNextDatabaseInfo(ODM::DbDatabaseInfoC& info);

    static bool DoesExist(const StringC& jobName, AppSystemInfoC::eDevicesT device);
    static void ForceDatabaseInfoRefresh(AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind, bool);
    static unsigned short GetMeasJobUsageCount() { return AppSystemInfoC::Instance()->GetMeasJobCount(); }
    static unsigned short GetDataJobUsageCount() { return AppSystemInfoC::Instance()->GetDataJobCount(); }

    // The coordinate system of the job; false when the job has none, or it could not be copied.
    bool GetJobTrfSet(ODM::DbTransformationSetC& set) const;
    bool TransferJobTrfSetToGlobal(bool overwrite, bool ask);
    /** Gives the coordinate system of the job in use its name back, when that of another job has taken it. */
    static void ReturnSystemName();
    bool TransferGlobalTrfSetToJob(const StringC& name, bool overwrite, bool ask);

private:
    void OnDatabaseEvent(const ODM::DbDatabaseEventC& event) override;

    ODM::DbDatabaseC* share(JUT_JobUsage usage);
    ODM::DbDatabaseC* openOwn(const ODM::DbDatabaseInfoC& info);
    void opened(ODM::DbDatabaseC* database, JUT_JobUsage usage);
    /** Gives back what the helper holds of a job. */
    void release();

    std::unique_ptr<ODM::DbConnectionC> m_upConnection;
    std::unique_ptr<ODM::DbDatabaseC> m_upOwn;
    ODM::DbDatabaseC* m_poDatabase = nullptr;
    ODM::DbDatabaseInfoC m_oInfo;
    AppSystemInfoC::eDevicesT m_eDevice = AppSystemInfoC::MEM_Card;
    ODM::DbJobC::KindT m_eKind = ODM::DbJobC::JK_Job;
    JUT_JobUsage m_eUsage = JUT_None;
    bool m_bAttached = false;
};

}  // namespace FWK
