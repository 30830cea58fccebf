/*
 * Manages the job for measurements and the job for data, which may be the same one. ActivateJob
 * leads through SetDatabase to use, which opens and checks the wanted job before it gives up the
 * former one; RestoreDatabase reaches use directly and is content with a job that can only be
 * read. s_spJobs owns the open jobs, while AppSystemInfoC has their pointers, descriptions and use
 * counts, so both must change together. use does not replace a job that still has users. The
 * config set remembers the choices in a system archive, and methods such as EditJob open a job by
 * its description for a single piece of work.
 */
#include "Jobs/FWK_JobManagement.h"

#include "JobCheck.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_MemoryDevices.h"
#include "Jobs/JobDefaults.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SensorManager.h"
#include "Jobs/FWK_AverageAccessor.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DTMJobManagement.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_FindAttachment.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Time.h"
#include "CCF_Items.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Jobs.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr char STORAGE[] = "Talvex_Varlo4";
// Must change with the order of the fields in SaveConfig: LoadConfig rejects an archive that
// carries another number.
constexpr unsigned long LAST_JOBS_VERSION = 2;
constexpr unsigned long SECONDS_SHOWN = 10;

/** A job in use. The measurement and the data job share this object when they are the same job: it closes
 * with the last of them. */
struct OpenJobT {
    // Declared before the database, so it is destroyed after it; the database works through a
    // plain pointer to it.
    std::unique_ptr<ODM::DbConnectionC> connection;
    ODM::DbDatabaseC database;
    // Set when the last check could not write to the job; use then checks again as soon as the job
    // is chosen once more.
    bool readOnly = false;
};
// Indexed by eJobModeT; null means that the mode has no job. AppSystemInfoC gets plain pointers
// into these objects.
std::shared_ptr<OpenJobT> s_spJobs[2];

unsigned short UsersOf(eJobModeT mode)
{
    const auto& system = *AppSystemInfoC::Instance();
    return mode == JM_Measurement ? system.GetMeasJobCount() : system.GetDataJobCount();
}

/** Whether measurements have the time of the instrument: those of GNSS, and of a total station with GNSS
 * functions. */
bool KeepsTime()
{
    return IsGnss() || CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES) || AskCommand(CMD_ASK_TANDEM) == 1;
}

/** Throws when nothing can be stored in the job, unless it is only to be read: then the user learns it when
 * they want to store something. */
void MakeReady(OpenJobT& job, bool toRead)
{
    try {
        // The check commits changes to the job and so serves as the test whether it can be
        // written.
        JobManagementControllerC::CheckJobParameter(&job.database);
        job.readOnly = false;
    } catch (const ODM::DbErrorC& error) {
        // Set before the error may be passed on, so a job already in use is checked again next
        // time. With toRead, a full device ends here with readOnly set; without it the same error
        // goes to the caller.
        job.readOnly = true;
        const bool isReadable =
            error.GetKind() == ODM::DbErrorC::EK_Storage || error.GetKind() == ODM::DbErrorC::EK_DeviceFull;
        if (!toRead || !isReadable)
            throw;
    }
}

/** Forgets the codes used last when another job comes into use, but not when the former job only comes back
 * with its card. The offset points of auto points stay switched on: they keep their codes. */
void ForgetCodesOfFormer(const ODM::DbDatabaseC& job)
{
    // The creation time tells a new job from an earlier one with the same database name. At the
    // start the pair is empty, so the first job counts as another one.
    static std::pair<StringC, double> s_former;
    const std::pair<StringC, double> now(job.GetDBName(), job.GetJobObject()->GetCreationTime());
    if (std::exchange(s_former, now) == now)
        return;
    // codes starts with its initial values and replaces the stored set: only the two offset codes
    // are carried over.
    CodeConfigSetC former;
    CodeConfigSetC codes;
    former.LoadTempConfig();
    codes.SetLastStoredAutoLogOffset1PointCode(former.GetLastStoredAutoLogOffset1PointCode());
    codes.SetLastStoredAutoLogOffset2PointCode(former.GetLastStoredAutoLogOffset2PointCode());
    codes.SaveTempConfig();
}

void RepairPointFilter(ODM::DbDatabaseC* database)
{
    // The const pointer is for reading, so a job without a stored filter does not get a record
    // here.
    const DMPointFilterAccessorC stored(static_cast<const ODM::DbDatabaseC*>(database));
    if (stored.IsAttached() && stored.GetPointFilter() > FilterChoicesC::PF_None) {
        DMPointFilterAccessorC(FilterAccessorC::CreateFilterSettings(database))
            .SetPointFilter(FilterChoicesC::PF_All);
    }
}

/** Opens a job, does the work in a transaction and closes the job again; others may have it open, too. False
 * when that is not possible. */
template <class Work>
bool InJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device, int access, const Work& work)
{
    if (!info || info->GetDatabaseName().empty())
        return false;
    const auto connection = JobManagementControllerC::CreateConnection(device, info->GetKind());
    ODM::DbDatabaseC database;
    // Opening is part of the transaction. Without a connection this is not called, because the
    // return statement tests it first.
    const auto open = [&] {
        database.UseConnection(connection.get());
        database.Open(*info, access);
        work(database);
    };
    return connection && (access == ODM::DbDatabaseC::AS_Write ? TransactionManagerC::Write(open)
                                                               : TransactionManagerC::Read(open));
}

}  // namespace

// What was used last

void JobManagementConfigSetC::LoadConfig()
{
    CPI::SystemArchiveC archive(0, SYS_LAST_JOBS);
    unsigned long version = LAST_JOBS_VERSION;
    // An archive without a version number is accepted, one with another number is not.
    const bool loaded =
        archive.Load() && (!archive.GetVersionNumber(version) || version == LAST_JOBS_VERSION);
    Init();
    if (loaded) {
        archive.Read(m_eMeasDevice, AppSystemInfoC::MEM_Card) >> m_sMeasJob;
        archive.Read(m_eDataDevice, AppSystemInfoC::MEM_Card) >> m_sDataJob >> m_sTrfSet;
    }
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE,
                             "LastUsed Job out of SystemArchive (Ret:%d,%s)\n", loaded, m_sMeasJob);
}

void JobManagementConfigSetC::SaveConfig() const
{
    CPI::SystemArchiveC archive(0, SYS_LAST_JOBS);
    archive.SetVersionNumber(LAST_JOBS_VERSION);
    // LoadConfig reads the fields in this same order.
    archive << long(m_eMeasDevice) << m_sMeasJob << long(m_eDataDevice) << m_sDataJob << m_sTrfSet;
    // The archive is stored by an argument of this log call, so the statement cannot be dropped as
    // mere logging.
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE,
                             "LastUsed Job in SystemArchive saved(Ret:%d,%s)\n", archive.Store(), m_sMeasJob);
}

void JobManagementConfigSetC::NoteJob(eJobModeT mode, AppSystemInfoC::eDevicesT device,
                                      const StringC& databaseName)
{
    const bool measurement = mode == JM_Measurement;
    // Loads everything first, so that the choice for the other mode and m_sTrfSet are written back
    // unchanged.
    JobManagementConfigSetC last;
    last.LoadConfig();
    (measurement ? last.m_eMeasDevice : last.m_eDataDevice) = device;
    (measurement ? last.m_sMeasJob : last.m_sDataJob) = databaseName;
    last.SaveConfig();
    // Whoever has chosen a job knows where the points are.
    if (measurement)
        UTL_CHECK(CPI::SystemArchiveC(0, SYS_JOB_WITHOUT_CARD).Store());
}

// Where the deleted job was the remembered choice, the job now in use takes its place. DeleteJob
// therefore calls this after it has restored the next job.
void JobManagementConfigSetC::ForgetJob(AppSystemInfoC::eDevicesT device, const std::string& databaseName)
{
    JobManagementConfigSetC last;
    last.LoadConfig();
    const auto isChoice = [&](AppSystemInfoC::eDevicesT chosenDevice, const StringC& chosen) {
        return chosenDevice == device && IsSameDatabase(chosen.ToNarrow(), databaseName);
    };
    const bool isChoiceOf[] = {isChoice(last.m_eMeasDevice, last.m_sMeasJob),
                               isChoice(last.m_eDataDevice, last.m_sDataJob)};
    for (const eJobModeT mode : {JM_Measurement, JM_Data})
        if (isChoiceOf[mode])
            NoteJob(mode, JobManagementControllerC::GetDevice(mode),
                    JobManagementControllerC::GetDBInfo(mode)->GetDatabaseName());
}

// Changes only the remembered choices, not the jobs in use; a choice on another device stays.
void JobManagementConfigSetC::ReplaceJobsOn(AppSystemInfoC::eDevicesT device, const StringC& databaseName)
{
    JobManagementConfigSetC last;
    last.LoadConfig();
    if (last.m_eMeasDevice == device)
        NoteJob(JM_Measurement, device, databaseName);
    if (last.m_eDataDevice == device)
        NoteJob(JM_Data, device, databaseName);
}

// The jobs in use

AppSystemInfoC::eDevicesT JobManagementControllerC::GetDevice(eJobModeT mode)
{
    auto& system = *AppSystemInfoC::Instance();
    return mode == JM_Measurement ? system.GetMeasJobDevice() : system.GetDataJobDevice();
}

ODM::DbDatabaseC* JobManagementControllerC::GetDatabase(eJobModeT mode, bool noRestore)
{
    auto& system = *AppSystemInfoC::Instance();
    return mode == JM_Measurement ? system.GetMeasJobDatabase(noRestore)
                                  : system.GetDataJobDatabase(noRestore);
}

ODM::DbDatabaseInfoC* JobManagementControllerC::GetDBInfo(eJobModeT mode)
{
    auto& system = *AppSystemInfoC::Instance();
    return mode == JM_Measurement ? &system.GetMeasJobDbInfo() : &system.GetDataJobDbInfo();
}

bool JobManagementControllerC::IsInUse(eJobModeT mode, const ODM::DbDatabaseInfoC& info,
                                       AppSystemInfoC::eDevicesT device)
{
    return s_spJobs[mode] && GetDevice(mode) == device &&
           IsSameDatabase(GetDBInfo(mode)->GetDatabaseName(), info.GetDatabaseName());
}

// Stricter than IsInUse: the job must have users counted in at this moment. An empty name asks for
// any job on the device.
bool JobManagementControllerC::IsWorkedOn(AppSystemInfoC::eDevicesT device, const std::string& databaseName)
{
    return std::ranges::any_of(std::array{JM_Measurement, JM_Data}, [&](eJobModeT mode) {
        return UsersOf(mode) && GetDevice(mode) == device &&
               (databaseName.empty() || IsSameDatabase(GetDBInfo(mode)->GetDatabaseName(), databaseName));
    });
}

void JobManagementControllerC::OpenDatabase(eJobModeT mode)
{
    auto* database = GetDatabase(mode, true);
    // When both modes share a job, the second call finds it open and does nothing.
    if (!database || database->GetAccessStatus())
        return;
    try {
        database->Open(*GetDBInfo(mode), ODM::DbDatabaseC::AS_Write);
    } catch (const ODM::DbErrorC& error) {
        TellError(error, MSG_JOB_NOT_OPENED);
    }
}

// Closes only the database; s_spJobs and AppSystemInfoC keep the job, so OpenDatabase can open the
// same object again.
void JobManagementControllerC::CloseDatabase(eJobModeT mode)
{
    auto* database = GetDatabase(mode, true);
    try {
        if (database)
            database->Close();
    } catch (const ODM::DbErrorC& error) {
        LogError(error, "Exception catched by closing (%d)\n");
    }
}

void JobManagementControllerC::ResetDatabase(eJobModeT mode)
{
    if (mode != JM_Measurement && mode != JM_Data)
        return;
    // The former job goes at the end of this function. Its helpers are told then, and count themselves out in
    // AppSystemInfoC.
    const auto former = std::exchange(s_spJobs[mode], nullptr);
    // AppSystemInfoC lets go of the pointer while former still holds the object. A job shared with
    // the other mode stays alive beyond this function.
    if (former && mode == JM_Measurement)
        AppSystemInfoC::Instance()->SetMeasJobDatabase(nullptr, nullptr, AppSystemInfoC::MEM_None);
    else if (former)
        AppSystemInfoC::Instance()->SetDataJobDatabase(nullptr, nullptr, AppSystemInfoC::MEM_None);
}

bool JobManagementControllerC::SetDatabase(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                                           eJobModeT mode, bool)
{
    if (!info || !use(*info, device, mode, false))
        return false;
    // Only a choice that succeeded is remembered; RestoreDatabase leaves the archive as it is.
    JobManagementConfigSetC::NoteJob(mode, device, GetDBInfo(mode)->GetDatabaseName());
    return true;
}

bool JobManagementControllerC::RestoreDatabase(const ODM::DbDatabaseInfoC& info,
                                               AppSystemInfoC::eDevicesT device, eJobModeT mode)
{
    return use(info, device, mode, true);
}

// wanted is a copy, because the caller may pass the description kept in AppSystemInfoC, which
// ResetDatabase changes. The new job is opened and checked before ResetDatabase runs: if either
// step fails, the former job stays in use.
bool JobManagementControllerC::use(ODM::DbDatabaseInfoC wanted, AppSystemInfoC::eDevicesT device,
                                   eJobModeT mode, bool toRead)
{
    if (!CheckCompatibility(&wanted, device, false))
        return false;
    const eJobModeT otherMode = mode == JM_Measurement ? JM_Data : JM_Measurement;
    std::shared_ptr<OpenJobT> job;
    try {
        // Choosing the job in use again opens nothing, but a read-only job gets another chance to
        // pass the check, for example after space was made on the device.
        if (IsInUse(mode, wanted, device)) {
            if (s_spJobs[mode]->readOnly)
                MakeReady(*s_spJobs[mode], toRead);
            return true;
        }
        // Helpers hold pointers to the former job, so it must not be replaced under them.
        if (UsersOf(mode))
            return false;
        // The same job for both modes is one object with two owners. It may be closed at the
        // moment, hence OpenDatabase.
        if (IsInUse(otherMode, wanted, device)) {
            job = s_spJobs[otherMode];
            OpenDatabase(otherMode);
        } else {
            job = std::make_shared<OpenJobT>();
            job->connection = CreateConnection(device, ODM::DbJobC::JK_Job);
            if (!job->connection)
                return false;
            job->database.UseConnection(job->connection.get());
            job->database.Open(wanted, ODM::DbDatabaseC::AS_Write);
        }
        MakeReady(*job, toRead);
    } catch (const ODM::DbErrorC& error) {
        if (toRead) {
            // No box: perhaps a page is being drawn that shows the job.
            LogError(error);
            GUI::DesktopC::Instance()->MessageShow(DBErrorMsgInfoC(error).GetMessageA(), SECONDS_SHOWN);
        } else {
            TellError(error, MSG_JOB_NOT_ACTIVATED);
        }
        return false;
    }
    ResetDatabase(mode);
    s_spJobs[mode] = job;
    auto& system = *AppSystemInfoC::Instance();
    // The active device, the default filters and the codes follow the measurement job alone.
    if (mode == JM_Data) {
        system.SetDataJobDatabase(&job->database, &wanted, device);
        return true;
    }
    if (auto* devices = MemoryDevices())
        devices->setActiveDevice(NumberOf(device));
    StoreDefaultFilterSettings(&job->database);
    ForgetCodesOfFormer(job->database);
    system.SetMeasJobDatabase(&job->database, &wanted, device);
    return true;
}

bool JobManagementControllerC::ActivateJob(JobsModelC* model, eJobModeT mode)
{
    const GUI::HourGlasC hourGlass;
    // Comes before the test for users, so the job in use can be chosen again while helpers have it
    // open.
    if (IsInUse(mode, *model->GetDbInfo(), model->GetDevice()))
        return use(*model->GetDbInfo(), model->GetDevice(), mode, false);
    if (UsersOf(mode)) {
        ShowMessage(MsgDefC(MSG_NOT_NOW));
        return false;
    }
    // The question is left out when the chosen job is already the measurement job. It does not
    // depend on mode: choosing another job for data stops the logging, too.
    if (SensorManagerC::IsBackGroundLogging() &&
        !IsInUse(JM_Measurement, *model->GetDbInfo(), model->GetDevice())) {
        if (ShowMessage(MsgDefC(MSG_STOP_BACKGROUND_LOGGING)) != GUI::MessageDialogC::MR_YES)
            return false;
        SensorManagerC::StopBackgroundLogging();
    }
    return SetDatabase(model->GetDbInfo(), model->GetDevice(), mode);
}

void EndUseOfJobs()
{
    constexpr void (*STEPS[])() = {
        [] { JobManagementControllerC::ResetDatabase(JM_Measurement); },
        [] { JobManagementControllerC::ResetDatabase(JM_Data); },
        &DTMJobManagementControllerC::ResetDTMDatabase,
    };
    // Each step has its own try block, so a database error in one does not keep the others from
    // closing.
    for (const auto& close : STEPS) {
        try {
            close();
        } catch (const ODM::DbErrorC& error) {
            LogError(error, "Job closed Exception catched (%d)\n");
        }
    }
}

// Closes the databases for as long as the object lives. Jobs in the replaced database are given up
// altogether; the others keep their objects and are opened again by the destructor.
JobsClosedC::JobsClosedC(AppSystemInfoC::eDevicesT device, const std::string& replaced)
{
    ODM::DbDatabaseInfoC info;
    info.SetDatabaseName(replaced);
    // Collected before the resets, after which IsInUse would no longer find them.
    for (const eJobModeT mode : {JM_Measurement, JM_Data})
        if (!replaced.empty() && JobManagementControllerC::IsInUse(mode, info, device))
            m_aReplaced.push_back(mode);
    std::ranges::for_each(m_aReplaced, JobManagementControllerC::ResetDatabase);
    JobManagementControllerC::CloseDatabase(JM_Measurement);
    JobManagementControllerC::CloseDatabase(JM_Data);
    DTMJobManagementControllerC::CloseDTMDatabase();
}

JobsClosedC::~JobsClosedC()
{
    JobManagementControllerC::OpenDatabase(JM_Measurement);
    JobManagementControllerC::OpenDatabase(JM_Data);
    DTMJobManagementControllerC::OpenDTMDatabase();
    // With noRestore false, AppSystemInfoC can bring back the job that the constructor gave up;
    // the pointer itself is not needed.
    for (const eJobModeT mode : m_aReplaced)
        JobManagementControllerC::GetDatabase(mode, false);
}

// All jobs

std::unique_ptr<ODM::DbConnectionC>
JobManagementControllerC::CreateConnection(AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind)
{
    auto connection = std::make_unique<ODM::DbConnectionC>();
    UTL_CHECK(connection->SelectStorageType(STORAGE));
    const std::string directory = AppSystemInfoC::GetDatabasePath(device, kind);
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Connection string: %s\n",
                             directory.c_str());
    // Callers get null for a device without a directory as well as for a failed connection, and
    // have to test for it.
    try {
        if (directory.empty())
            return nullptr;
        connection->Connect(directory);
        return connection;
    } catch (const ODM::DbErrorC& error) {
        LogError(error);
        return nullptr;
    }
}

bool JobManagementControllerC::CheckCompatibility(ODM::DbDatabaseInfoC* info,
                                                  AppSystemInfoC::eDevicesT device, bool showMessages)
{
    return !info || CheckJob(*info, device, ODM::DbJobC::JSK_Ordinary, showMessages);
}

bool JobManagementControllerC::EditJob(JobModelC* model)
{
    // Renames the job only inside: the database name, by which InJob opens it, stays the same.
    return InJob(&model->GetDbInfo(), model->GetDevice(), ODM::DbDatabaseC::AS_Write,
                 [model](ODM::DbDatabaseC& database) {
                     ODM::DbJobC& job = *database.GetJobObject();
                     job.SetName(model->GetDbInfo().GetJobName());
                     job.SetCreator(model->GetJob()->GetCreator());
                     job.SetFieldParty(model->GetJob()->GetFieldParty());
                     job.SetClient(model->GetJob()->GetClient());
                     job.SetComment(model->GetJob()->GetComment());
                 });
}

bool JobManagementControllerC::DeleteJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    DatabaseListIteratorC jobs(device, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary);
    if (!info || !jobs.Find(*info))
        return false;
    // A copy, as the description of the iterator is that of another job, or null, after the
    // deletion.
    const ODM::DbDatabaseInfoC job = *jobs.GetDbDatabaseInfo();
    std::vector<eJobModeT> modes;
    for (const eJobModeT mode : {JM_Measurement, JM_Data})
        if (IsInUse(mode, job, device))
            modes.push_back(mode);
    // Has to come before the resets: a refusal leaves both modes as they were.
    if (IsWorkedOn(device, job.GetDatabaseName()))
        return false;
    std::ranges::for_each(modes, ResetDatabase);
    const bool deleted = jobs.Delete();
    // The user did not choose the next job: when that can only be read, no message box has to say so.
    const ODM::DbDatabaseInfoC* next = deleted ? jobs.GetDbDatabaseInfo() : &job;
    // After a failed deletion next is the old job, so the modes get it back. A null next, when the
    // iterator has no job left, leaves them without one.
    for (const eJobModeT mode : modes)
        if (next)
            RestoreDatabase(*next, device, mode);
    if (deleted)
        JobManagementConfigSetC::ForgetJob(device, job.GetDatabaseName());
    return deleted;
}

// Brings the job in line with this instrument. An exception leaves before the commit, and
// MakeReady takes it as the sign that the job cannot be written.
void JobManagementControllerC::CheckJobParameter(ODM::DbDatabaseC* database)
{
    if (!database || !database->GetJobObject())
        return;
    TransactionManagerC transaction;
    transaction.Begin(true, false);
    ODM::DbJobC& job = *database->GetJobObject();
    // This instrument forms no means. But in a job that holds some, points would lie elsewhere without them.
    if (!CPI::HasProperty(CPI::PROP_POINT_AVERAGING) && job.GetAveragingMode() != ODM::DbJobC::AM_None &&
        !HoldsMeans(database))
        job.SetAveragingMode(ODM::DbJobC::AM_None);
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        RepairPointFilter(database);
    // Zero counts as a limit that was not set; other values stay.
    for (const LimitT& limit : LIMITS)
        if ((job.*limit.get)() == 0)
            (job.*limit.set)(limit.usual);
    if (KeepsTime()) {
        // The conversion comes before the division to keep fractions: a shift of 330 gives 5.5,
        // not 5.
        job.SetTimeZone(float(BSS::TIM::TimeZoneC::getTimeShift(BSS::TIM::TimeZoneC::getCurrent())) / 60);
        job.SetLeapSeconds(BSS::TIM::GpsC::getGpsUTCLeapSeconds());
        job.ModifyStatusFlag(3, 0);
    }
    transaction.Commit();
}

/** New jobs begin with the filters and the order that the lists of this job have now. */
void JobManagementControllerC::StoreDefaultFilterSettings(ODM::DbDatabaseC* database)
{
    const ODM::DbDatabaseC* job = database;
    DMFilterConfigSetC defaults;
    const auto read = [&] {
        defaults.GetPointFilterSettings() = DMPointFilterAccessorC(job);
        defaults.GetLineFilterSettings() = DMLineFilterAccessorC(job);
        defaults.GetAreaFilterSettings() = DMAreaFilterAccessorC(job);
    };
    // When the reading fails, the former defaults stay as they are.
    if (!TransactionManagerC::Read(read, false))
        return;
    // These filters look for codes, points, lines or areas of this one job.
    if (defaults.GetPointFilterSettings().GetPointFilter() >= FilterChoicesC::PF_Code)
        defaults.GetPointFilterSettings().SetPointFilter(FilterChoicesC::PF_None);
    // The job keeps its own filter; PF_None goes only into the defaults.
    defaults.SaveConfig();
}

bool JobManagementControllerC::IsAverageWeightingEnabled(const ODM::DbDatabaseInfoC* info,
                                                         AppSystemInfoC::eDevicesT device)
{
    // Weighting is the rule: true also stands when the job cannot be opened or has no attachment.
    bool used = true;
    InJob(info, device, ODM::DbDatabaseC::AS_Read, [&used](ODM::DbDatabaseC& database) {
        const auto attachment = FindAttachment(&database, AverageAccessorC::NAME);
        used = !attachment.IsInDB() || AverageAccessorC(*attachment->GetGenericResult()).IsWeightingUsed();
    });
    return used;
}

void JobManagementControllerC::SetAverageWeighting(const ODM::DbDatabaseInfoC* info,
                                                   AppSystemInfoC::eDevicesT device, bool used)
{
    InJob(info, device, ODM::DbDatabaseC::AS_Write, [used](ODM::DbDatabaseC& database) {
        auto attachment = FindAttachment(&database, AverageAccessorC::NAME);
        // A job gets its attachment the first time the choice is written; later calls find it by
        // the same name and replace its result.
        if (!attachment.IsInDB()) {
            attachment = ODM::DbJobAttachmentC::CreateJobAttachment(&database);
            attachment->SetIdentifier(AverageAccessorC::NAME);
        }
        AverageAccessorC average;
        average.SetWeightingUsed(used);
        attachment->SetGenericResult(average);
    });
}

}  // namespace FWK
