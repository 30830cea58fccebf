/*
 * Keeps one job at hand for its owner and gives it back in the way it was obtained. A job is
 * shared with AppSystemInfoC and counted there, opened on a connection of the helper's own, or
 * merely attached because someone else opened it; m_upOwn, m_bAttached and m_eUsage record which.
 * Opening a job first closes the former one, and release undoes counts and device claims. Without
 * an open job the same connection member serves to walk the databases of a device. The last
 * methods copy coordinate systems between the job and the global database.
 */
#include "Jobs/FWK_JobHelper.h"

#include "FeatureRebuilding.h"

#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_MemoryDevices.h"

#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"

#include "UTL_Log.h"

namespace FWK {

namespace {

using DevicesT = AppSystemInfoC::eDevicesT;

/** Walks the databases of the connection until one matches. */
template <class Matches>
bool Find(ODM::DbConnectionC& connection, ODM::DbDatabaseInfoC& info, const Matches& matches)
{
    // info is both the cursor and the result: after a match it describes that database, after a
    // failed search its contents mean nothing.
    for (bool more = connection.GetFirstDatabaseInfo(info); more; more = connection.GetNextDatabaseInfo(info))
        if (matches(info))
            return true;
    return false;
}

bool FindByJobName(const StringC& name, DevicesT device, ODM::DbJobC::KindT kind, ODM::DbDatabaseInfoC& info)
{
    const auto connection = JobManagementControllerC::CreateConnection(device, kind);
    return connection && Find(*connection, info, [&name](const ODM::DbDatabaseInfoC& candidate) {
               return candidate.GetJobName() == name;
           });
}

/** The device in whose directory the database lies. */
DevicesT DeviceOf(const std::string& directory, ODM::DbJobC::KindT kind)
{
    for (const DevicesT device : {AppSystemInfoC::MEM_Internal, AppSystemInfoC::MEM_Card,
                                  AppSystemInfoC::MEM_System, AppSystemInfoC::MEM_Application})
        if (!directory.empty() && IsSameDatabase(AppSystemInfoC::GetDatabasePath(device, kind), directory))
            return device;
    return AppSystemInfoC::MEM_None;
}

}  // namespace

JobHelperC::JobHelperC(const JobHelperC& other) : DatabaseObserverI() { *this = other; }

// Opens the job again for this helper instead of taking over pointers, so that each helper has its
// own count or registration to give back. The attached case is tested first, because m_poDatabase
// is set there, too. When the job cannot be opened again, this helper is left empty.
JobHelperC& JobHelperC::operator=(const JobHelperC& other)
{
    if (this == &other)
        return *this;
    if (other.m_bAttached)
        UTL_CHECK(AttachDatabase(other.m_poDatabase));
    else if (other.m_poDatabase)
        Open(other.m_oInfo, other.m_eDevice, other.m_eKind);
    else
        Close();
    return *this;
}

JobHelperC::~JobHelperC() { Close(); }

ODM::DbDatabaseC* JobHelperC::Open(JUT_JobUsage usage)
{
    // Tested before Close, so a usage that is refused leaves the present job open.
    if (usage != JUT_MeasJob && usage != JUT_DataJob)
        return nullptr;
    Close();
    return share(usage);
}

ODM::DbDatabaseC* JobHelperC::Open(const char* databaseName, DevicesT device, ODM::DbJobC::KindT kind)
{
    ODM::DbDatabaseInfoC info;
    info.SetDatabaseName(databaseName ? databaseName : "");
    info.SetKind(kind);
    return Open(info, device, kind);
}

ODM::DbDatabaseC* JobHelperC::Open(const StringC& jobName, DevicesT device, ODM::DbJobC::KindT kind)
{
    ODM::DbDatabaseInfoC info;
    Close();
    return FindByJobName(jobName, device, kind, info) ? Open(info, device, kind) : nullptr;
}

// A job already in use is shared instead of being opened a second time. The measurement job is
// compared first, so a job used for both purposes is counted there.
ODM::DbDatabaseC* JobHelperC::Open(const ODM::DbDatabaseInfoC& info, DevicesT device, ODM::DbJobC::KindT kind)
{
    // The description may be that of this helper, which Close empties.
    const ODM::DbDatabaseInfoC wanted = info;
    Close();
    m_eDevice = device;
    m_eKind = kind;
    const auto isInUse = [&](const ODM::DbDatabaseC* job, DevicesT jobDevice) {
        return kind == ODM::DbJobC::JK_Job && job && device == jobDevice &&
               IsSameDatabase(job->GetDBName(), wanted.GetDatabaseName());
    };
    auto& system = *AppSystemInfoC::Instance();
    if (isInUse(system.GetMeasJobDatabase(false), system.GetMeasJobDevice()))
        return share(JUT_MeasJob);
    if (isInUse(system.GetDataJobDatabase(true), system.GetDataJobDevice()))
        return share(JUT_DataJob);
    return openOwn(wanted);
}

// Expects a helper that is closed. The count raised here makes JobManagementControllerC::use
// refuse another job for this mode until release lowers it again.
ODM::DbDatabaseC* JobHelperC::share(JUT_JobUsage usage)
{
    auto& system = *AppSystemInfoC::Instance();
    const bool measurement = usage == JUT_MeasJob;
    auto* job = measurement ? system.GetMeasJobDatabase(false) : system.GetDataJobDatabase(false);
    if (!job)
        return nullptr;
    m_eDevice = measurement ? system.GetMeasJobDevice() : system.GetDataJobDevice();
    m_eKind = ODM::DbJobC::JK_Job;
    m_oInfo = measurement ? system.GetMeasJobDbInfo() : system.GetDataJobDbInfo();
    measurement ? system.IncrementMeasJobCount() : system.IncrementDataJobCount();
    UTL_CHECK(job->RegisterObserver(this));
    opened(job, usage);
    return job;
}

// m_oInfo and m_upOwn are filled only after the opening has succeeded. On failure m_poDatabase
// stays null, so release finds no count or claim to take back.
ODM::DbDatabaseC* JobHelperC::openOwn(const ODM::DbDatabaseInfoC& info)
{
    m_upConnection = JobManagementControllerC::CreateConnection(m_eDevice, m_eKind);
    if (!m_upConnection)
        return nullptr;
    auto database = std::make_unique<ODM::DbDatabaseC>();
    try {
        database->UseConnection(m_upConnection.get());
        database->Open(info, ODM::DbDatabaseC::AS_Write);
    } catch (const ODM::DbErrorC& error) {
        LogError(error);
        return nullptr;
    }
    m_oInfo = info;
    // The caller may know only the file of the job, not its name.
    if (const auto* job = database->GetJobObject())
        m_oInfo.SetJobName(job->GetName());
    m_upOwn = std::move(database);
    opened(m_upOwn.get(), JUT_OtherJob);
    return m_poDatabase;
}

void JobHelperC::opened(ODM::DbDatabaseC* database, JUT_JobUsage usage)
{
    m_poDatabase = database;
    m_eUsage = usage;
    ClaimDevices(true);
}

ODM::DbDatabaseC* JobHelperC::Use(ODM::DbDatabaseC* database)
{
    if (!database)
        return Open(JUT_MeasJob);
    return AttachDatabase(database) ? database : nullptr;
}

// Borrows a database: nothing is counted or claimed, so release gives nothing back for it. Null
// just closes the helper and succeeds. A database without a live connection or a job object is
// refused, but the former job is closed by then.
bool JobHelperC::AttachDatabase(ODM::DbDatabaseC* database)
{
    Close();
    if (!database)
        return true;
    const auto* connection = database->GetConnection();
    const auto* job = database->GetJobObject();
    if (!connection || !connection->IsConnected() || !job)
        return false;
    auto& system = *AppSystemInfoC::Instance();
    // Asked with true, so that a mere comparison does not bring back a job.
    m_eUsage = database == system.GetMeasJobDatabase(true)   ? JUT_MeasJob
               : database == system.GetDataJobDatabase(true) ? JUT_DataJob
                                                             : JUT_OtherJob;
    m_eKind = job->GetKind();
    m_eDevice = DeviceOf(connection->GetAddress(), m_eKind);
    m_oInfo.SetDatabaseName(database->GetDBName());
    m_oInfo.SetJobName(job->GetName());
    m_oInfo.SetKind(m_eKind);
    m_poDatabase = database;
    m_bAttached = true;
    UTL_CHECK(database->RegisterObserver(this));
    return true;
}

void JobHelperC::Close()
{
    // The deregistering needs m_poDatabase, which release clears, so it comes first. A database of
    // the helper's own was never registered.
    if (m_poDatabase && !m_upOwn)
        UTL_CHECK(m_poDatabase->DeregisterObserver(this));
    release();
}

// A second call changes no counts, since these depend on m_poDatabase, which the first call
// clears.
void JobHelperC::release()
{
    if (m_poDatabase && !m_bAttached) {
        ClaimDevices(false);
        if (m_eUsage == JUT_MeasJob)
            AppSystemInfoC::Instance()->DecrementMeasJobCount();
        else if (m_eUsage == JUT_DataJob)
            AppSystemInfoC::Instance()->DecrementDataJobCount();
    }
    m_poDatabase = nullptr;
    m_upOwn.reset();
    // Follows the reset of m_upOwn, because that database uses this connection to the end.
    m_upConnection.reset();
    m_oInfo.Clear();
    m_eUsage = JUT_None;
    m_bAttached = false;
}

void JobHelperC::OnDatabaseEvent(const ODM::DbDatabaseEventC& event)
{
    // Calls release instead of Close, which would still turn to the vanishing database to
    // deregister.
    if (event.GetEventKind() == ODM::DbDatabaseEventC::EVK_DatabaseGone)
        release();
}

// The jobs of a device

bool JobHelperC::GetFirstDatabaseInfo(ODM::DbDatabaseInfoC& info, DevicesT device, ODM::DbJobC::KindT kind)
{
    // The walk uses m_upConnection, which an open job may need. Opening a job in the middle of a
    // walk ends it, as Close drops the connection.
    if (IsOpen())
        return false;
    m_upConnection = JobManagementControllerC::CreateConnection(device, kind);
    return m_upConnection && m_upConnection->GetFirstDatabaseInfo(info);
}

bool JobHelperC::GetNextDatabaseInfo(ODM::DbDatabaseInfoC& info)
{
    return !IsOpen() && m_upConnection && m_upConnection->GetNextDatabaseInfo(info);
}

// A device without a connection also gives false, so the answer does not prove that the name is
// free.
bool JobHelperC::DoesExist(const StringC& jobName, DevicesT device)
{
    ODM::DbDatabaseInfoC info;
    return FindByJobName(jobName, device, ODM::DbJobC::JK_Job, info);
}

void JobHelperC::ForceDatabaseInfoRefresh(DevicesT device, ODM::DbJobC::KindT kind, bool refresh)
{
    if (const auto connection = JobManagementControllerC::CreateConnection(device, kind))
        connection->forceDatabaseInfoRefresh(refresh);
}

// The coordinate system of the job

bool JobHelperC::GetJobTrfSet(ODM::DbTransformationSetC& set) const
{
    // Kept apart from the result of Read, which tells only that the reading worked: a job can be
    // read well and still hold no system. In that case set stays unchanged.
    bool found = false;
    return m_poDatabase &&
           TransactionManagerC::Read(
               [&] {
                   const auto first = FirstRecordByName<ODM::DbTransformationSetC>(m_poDatabase);
                   found = first.IsInDB();
                   if (found)
                       set = *first;
               },
               false) &&
           found;
}

bool JobHelperC::TransferJobTrfSetToGlobal(bool overwrite, bool ask)
{
    ODM::DbTransformationSetC set;
    return GetJobTrfSet(set) &&
           TransferC(m_poDatabase, AppSystemInfoC::Instance()->GetCoordSysDatabase(), false)
               .TransferTransformationSet(overwrite, ask, &set);
}

void JobHelperC::ReturnSystemName()
{
    JobHelperC inUse;
    if (MeasJob() && UTL_CHECK(inUse.Open(JUT_MeasJob)))
        inUse.TransferJobTrfSetToGlobal(true, false);
}

bool JobHelperC::TransferGlobalTrfSetToJob(const StringC& name, bool overwrite, bool ask)
{
    if (!m_poDatabase)
        return false;
    // The places are read under the system that the job has now. This object goes before the
    // transfer and a new one is made afterwards, since one kept across it would date from before
    // the new system.
    std::optional<SystemOfJobC> system(m_poDatabase);
    const SetupPlacesT before = PlacesOfSetup(m_poDatabase);
    system.reset();
    ODM::DbTransformationSetC set;
    set.SetName(StoredSystemName(name));
    if (!TransferC(AppSystemInfoC::Instance()->GetCoordSysDatabase(), m_poDatabase, false)
             .TransferTransformationSet(overwrite, ask, &set))
        return false;
    system.emplace(m_poDatabase);
    FollowSystem(m_poDatabase, before);
    return true;
}

}  // namespace FWK
