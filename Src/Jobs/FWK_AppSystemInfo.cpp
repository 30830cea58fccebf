/*
 * Keeps track of the jobs in use, for measuring, for data and for the terrain model, and of the
 * memory devices they lie on. A job is fetched lazily: the first request looks up the last
 * configuration, opens that job or a substitute, and tells the user when it is another one.
 * Setting a job updates the shared record first and then notifies the observers. Observers of
 * application start and close claim the memories, release them again, and flush the devices of
 * open jobs. A note in the system archive remembers which internal job stood in for one on a
 * missing card.
 */
#include "Jobs/FWK_AppSystemInfo.h"

#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_MemoryDevices.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_DTMJobManagement.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_GenericFeatureList.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "Tokens/Jobs.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

#include <bit>

namespace FWK {

namespace {

constexpr unsigned long SECONDS_SHOWN = 10;

// Made by the first call of Instance() and destroyed by Cleanup().
std::unique_ptr<AppSystemInfoC> s_upInstance;

/** The job of this database name; without it the one whose name comes first. Empty when there is none. */
ODM::DbDatabaseInfoC FindJob(ODM::DbConnectionC& connection, const std::string& name)
{
    ODM::DbDatabaseInfoC found;
    ODM::DbDatabaseInfoC info;
    for (bool more = connection.GetFirstDatabaseInfo(info); more;
         more = connection.GetNextDatabaseInfo(info)) {
        // Damaged jobs, jobs of an unsuitable version and special kinds such as terrain models are
        // passed over, also as a substitute.
        const bool usable = info.GetKind() == ODM::DbJobC::JK_Job &&
                            info.GetSubKind() == ODM::DbJobC::JSK_Ordinary && !info.GetVersionFailureFlag() &&
                            !info.GetSemanticFailureFlag();
        // An exact match ends the search at once; the substitute collected so far is dropped.
        if (usable && IsSameDatabase(info.GetDatabaseName(), name))
            return info;
        // Keeps the smallest job name seen so far. With B, A and C in the list, B is taken first,
        // then A replaces it and C does not. Of two equal names the later one stays.
        if (usable && (found.GetDatabaseName().empty() || info.GetJobName() <= found.GetJobName()))
            found = info;
    }
    return found;
}

/** The newest point that was stored in the job; 0 without one. Stations do not count: a survey makes them by
 * itself. */
unsigned long NewestPoint(const ODM::DbDatabaseC* job)
{
    using DB = DBCommonFunctionsC;
    // Every class except the reference positions takes part.
    const ODM::DbTechPointCoordinateClassFilterC filter(DB::ALL_CLASSES &
                                                        ~DB::MapCC2CCF(SDI::PositionC::CLASS_REFERENCE));
    // Descending by id, so the first element selected is the point stored last.
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    // Stays 0 if the reading below does not set it, which callers treat as a job without points.
    unsigned long newest = 0;
    TransactionManagerC::Read(
        [&] { newest = ODM::DbTechnicalPointExtentC(job).SelectElement(&filter, &latest).GetUniqueId(); },
        false);
    return newest;
}

/** While the card is missing, this job in the internal memory takes the place of one that lies there. */
void NoteJobWithoutCard(const ODM::DbDatabaseC* job)
{
    const StringC name = job->GetDBName();
    StringC noted;
    if (CPI::SystemArchiveC earlier(0, SYS_JOB_WITHOUT_CARD); earlier.Load())
        earlier >> noted;
    // The earlier note must stay as it is. Suppose it says 40 and points 41 and 42 follow: a
    // second start without the card would note 42, and the two points would no longer count as
    // new.
    if (noted == name)
        return;
    CPI::SystemArchiveC note(0, SYS_JOB_WITHOUT_CARD);
    // Name first, then point: TellOfJobWithoutCard() reads them in this order.
    note << name << NewestPoint(job);
    UTL_CHECK(note.Store());
}

/** The job on the card is in use again: tells where the points are that were stored without it. */
void TellOfJobWithoutCard()
{
    StringC name;
    unsigned long newest = 0;
    if (CPI::SystemArchiveC note(0, SYS_JOB_WITHOUT_CARD); note.Load())
        note >> name >> newest;
    if (name.IsEmpty())
        return;
    // Storing an empty archive clears the note. This comes before the job is opened, so the
    // message appears at most once, even if the job cannot be opened.
    UTL_CHECK(CPI::SystemArchiveC(0, SYS_JOB_WITHOUT_CARD).Store());
    JobHelperC other;
    const auto* const job =
        other.Open(name.ToNarrow().c_str(), AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job);
    // Compares with the point noted at the time. If 40 was noted and the newest is still 40,
    // nothing was stored without the card and nothing is told.
    if (job && NewestPoint(job) > newest)
        GUI::DesktopC::Instance()->MessageShow(StringC().Format(StringC(0, POINTS_WITHOUT_CARD_TOK),
                                                                other.GetDatabaseInfo().GetJobName() + L" " +
                                                                    StringC(0, ON_INTERNAL_MEMORY_TOK)),
                                               SECONDS_SHOWN);
}

/** Whoever works on jobs or files needs the memories; pages of settings and states only while they hold a
 * job. */
constexpr unsigned long NEED_MEMORY = COMMANDS_FUNCTIONS | COMMANDS_PROGRAMS | COMMANDS_MANAGEMENT |
                                      COMMANDS_EXPORT | COMMANDS_IMPORT | COMMANDS_TOOLS;

void BeginOrEnd(unsigned long application, bool begins)
{
    // The type is a set of bits, so one matching bit is enough. The calculator is excluded by its
    // own command although its type might match.
    const auto kind = CommandListingC::Instance()->GetCommandType(application);
    auto* devices = MemoryDevices();
    if (!(kind & NEED_MEMORY) || application == CMD_CALCULATOR || !devices)
        return;
    // Remote control is restricted while an application works on jobs or files. Data management is left out:
    // it may itself be operated by remote control.
    auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    if (configurator && kind != COMMANDS_MANAGEMENT)
        configurator->restrictRemoteControl(begins);
    // The same conditions apply at start and close, so that a claim made at the start is given
    // back at the close.
    ClaimDevices(begins);
}

}  // namespace

// The instrument

AppSystemInfoC::SensorPlatformT AppSystemInfoC::GetInstrumentType() { return GUI::SubSystemC::GetPlatform(); }

AppSystemInfoC::eDevicesT AppSystemInfoC::GetAvailableDevices()
{
    // The devices are bits that are joined, for example MEM_Internal | MEM_Card. Without a device
    // manager the result is MEM_None.
    int available = MEM_None;
    const auto* devices = MemoryDevices();
    for (const eDevicesT device : {MEM_Internal, MEM_Card, MEM_System, MEM_Application})
        if (devices && devices->isAvailable(NumberOf(device)))
            available |= device;
    return eDevicesT(available);
}

AppSystemInfoC::eDevicesT AppSystemInfoC::GetDefaultDevice()
{
    // The internal memory is chosen only when it is there and the card is not. With both, or with
    // neither, the answer is the card.
    return (GetAvailableDevices() & (MEM_Card | MEM_Internal)) == MEM_Internal ? MEM_Internal : MEM_Card;
}

unsigned long AppSystemInfoC::GetFreeSpaceOnDevice(eDevicesT device)
{
    std::uint32_t bytes = 0;
    const auto* devices = MemoryDevices();
    // 0 means no free space, but also that the device could not be asked.
    return devices && devices->getAvailableSpace(NumberOf(device), bytes) == RC_OK ? bytes : 0;
}

std::string AppSystemInfoC::GetDatabasePath(eDevicesT device, ODM::DbJobC::KindT kind)
{
    std::string path;
    // Code lists have a path of their own; the other kinds share the path of the jobs.
    const int place = kind == ODM::DbJobC::JK_Codelist ? CDT::FIL::PATH_CODELIST : CDT::FIL::PATH_JOB;
    CDT::FIL::PathMapC::getPath(NumberOf(device), place, path);
    return path;
}

std::string AppSystemInfoC::GetTffsDatabasePath() { return BSS::HAL::PathMapC::getTrueFFsPath(); }

std::string AppSystemInfoC::GetTffsDefaultDatabasePath() { return GetTffsDatabasePath() + "JDF\\Default"; }

// Begin and end

AppSystemInfoC* AppSystemInfoC::Instance()
{
    if (!s_upInstance)
        s_upInstance.reset(new AppSystemInfoC);
    return s_upInstance.get();
}

void AppSystemInfoC::Cleanup()
{
    if (s_upInstance) {
        // The jobs are released while the instance still exists. After the reset, a call of
        // Instance() would create a new one.
        EndUseOfJobs();
        s_upInstance.reset();
    }
}

AppSystemInfoC::AppSystemInfoC()
    : m_oStartObserver(this, &AppSystemInfoC::OnApplicationActivated),
      m_oCloseObserver(this, &AppSystemInfoC::OnApplicationClosed)
{
    m_oStartObserver.Attach(GUI::AppMgntC::GetAppStartSubject());
    m_oCloseObserver.Attach(GUI::AppMgntC::GetAppCloseSubject());
}

AppSystemInfoC::~AppSystemInfoC() = default;

// Jobs in use

ODM::DbDatabaseC* AppSystemInfoC::GetMeasJobDatabase(bool noRestore)
{
    // With noRestore the caller gets just what is open, possibly null. Otherwise the first request
    // opens the last job, which can also end with null.
    if (!m_oMeasJob.database && !noRestore)
        restore(JM_Measurement);
    return m_oMeasJob.database;
}

ODM::DbDatabaseC* AppSystemInfoC::GetDataJobDatabase(bool noRestore)
{
    if (!m_oDataJob.database && !noRestore)
        restore(JM_Data);
    return m_oDataJob.database;
}

void AppSystemInfoC::restore(eJobModeT mode)
{
    const bool measurement = mode == JM_Measurement;
    JobManagementConfigSetC last;
    last.LoadConfig();
    const eDevicesT device = measurement ? last.m_eMeasDevice : last.m_eDataDevice;
    const StringC& name = measurement ? last.m_sMeasJob : last.m_sDataJob;
    JobInUseT& job = measurement ? m_oMeasJob : m_oDataJob;
    // Can differ from the device of the last job, for example when the card is missing; the
    // comparisons below rely on both values.
    job.device = UsableDevice(device);
    if (!job.device) {
        // Without a usable memory no job is opened, but the device is still set to something that
        // later calls can work with.
        job.device = GetDefaultDevice();
        return;
    }
    const auto connection = JobManagementControllerC::CreateConnection(job.device, ODM::DbJobC::JK_Job);
    if (!connection)
        return;
    try {
        ODM::DbDatabaseInfoC found = FindJob(*connection, name.ToNarrow());
        // Not even a substitute exists, so a default job is created and described in found.
        if (found.GetDatabaseName().empty())
            JobManagementControllerC::CreateDefaultJob(&found, job.device);
        if (!JobManagementControllerC::RestoreDatabase(found, job.device, mode))
            return;
        // No job was noted before, so there is nothing to compare with: the opened one is noted
        // without a message.
        if (name.IsEmpty()) {
            JobManagementConfigSetC::NoteJob(mode, job.device, found.GetDatabaseName());
        } else if (job.device != device || !IsSameDatabase(found.GetDatabaseName(), name.ToNarrow())) {
            // When the file of the job used last is still there, the job could not be read.
            const bool isDamaged = job.device == device && UTL::FileExists(connection->GetAddress() + "\\" +
                                                                           name.ToNarrow() + ".xcf");
            // The message names the job that was opened instead, not the one that is missing.
            StringC other = found.GetJobName();
            // Both may be called Default.
            if (job.device != device)
                other += L" " + StringC(0, job.device == MEM_Card ? ON_CARD_TOK : ON_INTERNAL_MEMORY_TOK);
            GUI::DesktopC::Instance()->MessageShow(
                StringC().Format(StringC(0, isDamaged ? DAMAGED_JOB_TOK : OTHER_JOB_TOK), other),
                SECONDS_SHOWN);
            // Only measuring adds points that the user would later look for on the card, so the
            // data job leaves no note.
            if (measurement && job.device == MEM_Internal && device == MEM_Card)
                NoteJobWithoutCard(job.database);
        } else if (measurement && device == MEM_Card) {
            // Reached only when the last job was opened again on the same device. The card is
            // therefore back, and the note can be settled.
            TellOfJobWithoutCard();
        }
    } catch (const ODM::DbErrorC& error) {
        // An error ends the attempt here; the box is shown for the data job only.
        if (!measurement)
            TellError(error, MSG_OTHER);
    }
}

AppSystemInfoC::eDevicesT AppSystemInfoC::deviceOf(JobInUseT& job)
{
    // A device that has gone is replaced in the record itself, so the change lasts beyond this
    // call.
    if (!(GetAvailableDevices() & job.device))
        job.device = GetDefaultDevice();
    return job.device;
}

void AppSystemInfoC::use(JobInUseT& job, ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info,
                         eDevicesT device)
{
    job.database = database;
    // Without info the record gets an empty one, so that details of the previous job do not
    // remain.
    job.info = info ? *info : ODM::DbDatabaseInfoC();
    // Whatever system was remembered belonged to the previous job and has to be determined again.
    job.hasSystem = false;
    // A device of 0 keeps the earlier one: a job can be closed without forgetting where it lay.
    if (device)
        job.device = device;
}

void AppSystemInfoC::SetMeasJobDatabase(ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info,
                                        eDevicesT device)
{
    use(m_oMeasJob, database, info, device);
    // Closing a job updates the record, but observers are not called, as there is no job for them
    // to look at.
    if (!database)
        return;
    // Comes before the notification, so that observers already find the system of the new job.
    adoptSystemOfJob();
    m_oSubject.NotifySync(NC_ON_MEAS_JOB_CHANGED);
}

void AppSystemInfoC::SetDataJobDatabase(ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info,
                                        eDevicesT device)
{
    use(m_oDataJob, database, info, device);
    if (!database)
        return;
    m_oSubject.NotifySync(NC_ON_DATA_JOB_CHANGED);
}

// The terrain model in use

ODM::DbDatabaseC* AppSystemInfoC::GetDTMJobDatabase(bool noRestore)
{
    if (m_oDtmJob.database || noRestore)
        return m_oDtmJob.database;
    DTMJobManagementConfigSetC last;
    last.LoadLastDtmJob();
    // Device and layer are taken over even if the job is not found below, so both can still be
    // asked for.
    m_oDtmJob.device = last.m_eDevice;
    m_sDtmLayerName = last.m_sLayerName;
    const auto connection = JobManagementControllerC::CreateConnection(last.m_eDevice, ODM::DbJobC::JK_Job);
    if (last.m_sDatabaseName.IsEmpty() || !connection)
        return nullptr;
    ODM::DbDatabaseInfoC info;
    for (bool more = connection->GetFirstDatabaseInfo(info); more;
         more = connection->GetNextDatabaseInfo(info)) {
        // The name must match and the job must be a terrain model; an ordinary job of the same
        // name is passed over.
        if (info.GetSubKind() == ODM::DbJobC::JSK_Dtm &&
            IsSameDatabase(last.m_sDatabaseName.ToNarrow(), info.GetDatabaseName())) {
            // The job is set through the controller, which is why the member is read afresh after
            // the loop.
            DTMJobManagementControllerC::SetDTMDatabase(&info, last.m_eDevice, last.m_sLayerName);
            break;
        }
    }
    return m_oDtmJob.database;
}

AppSystemInfoC::JobInUseT& AppSystemInfoC::restoredDtmJob()
{
    // Called for its effect of opening the last terrain model; the record is returned even when
    // its database stays null.
    GetDTMJobDatabase(false);
    return m_oDtmJob;
}

void AppSystemInfoC::SetDTMJobDatabase(ODM::DbDatabaseC* database, const ODM::DbDatabaseInfoC* info,
                                       eDevicesT device, const StringC& layer)
{
    // The record must be updated first, because setDtmLayer() searches the layers of the job found
    // in it.
    use(m_oDtmJob, database, info, device);
    setDtmLayer(layer);
    // The choice is stored only while a measurement job is open. A closed terrain model is stored
    // with an empty name, and GetDTMJobDatabase() then opens none.
    if (m_oMeasJob.database) {
        DTMJobManagementConfigSetC last;
        last.m_sDatabaseName = database ? StringC(database->GetDBName()) : StringC();
        // The layer that was really found, which can differ from the one asked for.
        last.m_sLayerName = m_sDtmLayerName;
        last.m_eDevice = m_oDtmJob.device;
        last.StoreLastDtmJob();
    }
    if (database)
        m_oSubject.NotifySync(NC_ON_DTM_JOB_CHANGED);
}

/** The layer of this name, else the first one. */
void AppSystemInfoC::setDtmLayer(const StringC& name)
{
    // Kept as the wanted name when no terrain model is open; with one, it is replaced at the end
    // by the layer found.
    m_sDtmLayerName = name;
    // The old reference is dropped before anything else, so it cannot outlive a change to another
    // job or to none.
    m_oDtmLayer.Clear();
    if (!m_oDtmJob.database)
        return;
    GenericFeatureListIteratorC layers(ODM::DbFeatureC::FT_None, m_oDtmJob.database);
    // A failed search leaves the iterator elsewhere, so it is put back to the first layer. In a
    // job without layers the reference is null and the name becomes empty.
    if (!layers.Search(name))
        layers.Reset();
    m_oDtmLayer = layers.GetCurrentFeatureRef();
    m_sDtmLayerName = m_oDtmLayer.IsNull() ? StringC() : m_oDtmLayer->GetFeatureId();
}

// Configuration sets

StringC AppSystemInfoC::GetCurrentConfigurationSet()
{
    CCF::InfoConfigC active;
    active.get();
    return active.m_szConfigName;
}

// Applications

void AppSystemInfoC::OnApplicationActivated(unsigned short code, unsigned long data)
{
    // The application is named by code, or by data when code is 0. Closing uses the same rule, so
    // both ends refer to the same application.
    BeginOrEnd(code ? code : data, true);
}

void AppSystemInfoC::OnApplicationClosed(unsigned short code, unsigned long data)
{
    BeginOrEnd(code ? code : data, false);
    auto* devices = MemoryDevices();
    // Open jobs are flushed whichever application closes, also one that needs no memory. A device
    // that is not available is skipped, and one that holds two of the jobs is flushed twice.
    for (const JobInUseT* job : {&m_oMeasJob, &m_oDataJob, &m_oDtmJob})
        if (job->database && devices && devices->isAvailable(NumberOf(job->device)))
            devices->flush(NumberOf(job->device));
}

}  // namespace FWK
