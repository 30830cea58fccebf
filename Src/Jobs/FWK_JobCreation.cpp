/*
 * Makes new jobs and writes their first contents. CreateNewJob and CreateDefaultJob hand CreateJob
 * a callback; CreateJob connects to the device, settles the name of the database, opens it for
 * writing and runs the callback in a transaction. The callbacks draw on the same helpers for
 * averaging limits, the code group and the coordinate system. SetDbDefaultValues goes another way
 * and writes the defaults into a database that its caller has already described. Connections must
 * outlive the databases, which get plain pointers to them.
 */
#include "Jobs/FWK_JobManagement.h"

#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/JobDefaults.h"

#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "GUI_Edit.h"
#include "ODM/Codes.h"
#include "Tokens/Jobs.h"
#include "UTL_Files.h"

namespace FWK {

namespace {

// Limits only the part taken from the job name; the underscore and the instrument id come on top.
constexpr size_t JOB_NAME_LENGTH = 16;
constexpr unsigned char BOTH_SYSTEMS = 3;

/** Writes settings into a job that has just been made. */
using SetUpT = std::function<void(ODM::DbDatabaseC& database)>;

/** Makes a job under a name that no list shows; it gets its own name when all is in it. False leaves no job
 * behind. The description gets the name of the database. */
bool CreateJob(ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device, const SetUpT& setUp,
               const std::function<void()>& finish = {})
{
    const auto connection = JobManagementControllerC::CreateConnection(device, ODM::DbJobC::JK_Job);
    if (!connection)
        return false;
    StringC jobName = info.GetJobName();
    jobName.Trim();
    info.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    char name[256] = "";
    // A name with Unicode characters leaves the buffer empty, and the database is then named after
    // the instrument id alone.
    if (!UTL::HasUnicodeCharacters(jobName))
        UTL::UnicodeToAscii(jobName, name);
    JobManagementControllerC::CreateUniqueJobName(connection.get(), name);
    return CreateWholeDatabase(*connection, info, name, [&] {
        const bool isSetUp = TransactionManagerC::Write(
            [&] {
                ODM::DbDatabaseC database;
                database.UseConnection(connection.get());
                database.Open(info, ODM::DbDatabaseC::AS_Write);
                database.GetJobObject()->SetName(info.GetJobName());
                database.GetJobObject()->SetCreationTime(info.GetCreationTime());
                setUp(database);
            },
            false);
        // finish runs in a second transaction, after the set-up has succeeded and its database
        // object is gone. When it fails, the result is false as for a failed set-up.
        return isSetUp && (!finish || TransactionManagerC::Write(finish, false));
    });
}

void CreateCodeGroup(ODM::DbDatabaseC& database)
{
    auto* group = ODM::DbCodeGroupC::CreateCodeGroup(&database);
    group->SetName(StringC(0, DEFAULT_CODE_GROUP_TOK));
    group->ModifyStatus(0, ODM::DbCodeGroupC::ST_Deactivated);
}

void CopySystem(const ODM::DbTransformationSetC& set, ODM::DbDatabaseC& database)
{
    TransferC(AppSystemInfoC::Instance()->GetCoordSysDatabase(), &database, false)
        .TransferTransformationSet(true, false, &set);
}

void WriteDefaults(ODM::DbDatabaseC& database)
{
    ODM::DbJobC& job = *database.GetJobObject();
    job.SetAveragingMode(CPI::HasProperty(CPI::PROP_POINT_AVERAGING) ? ODM::DbJobC::AM_Limits
                                                                     : ODM::DbJobC::AM_None);
    // Each entry pairs the getter and setter of one limit with its usual value, so a new entry in
    // LIMITS also reaches CopyAveraging and CheckJobParameter.
    for (const LimitT& limit : LIMITS)
        (job.*limit.set)(limit.usual);
    job.ModifyDatumForAveraging(BOTH_SYSTEMS, 0);
    CreateCodeGroup(database);
    CopySystem(*AppSystemInfoC::Instance()->GetCurrentTransformationSet(), database);
}

}  // namespace

// Gives the target the averaging settings of the source and tells whether they differed before.
// The comparison has to come first: after the copying both would be equal.
bool CopyAveraging(const ODM::DbJobC& source, ODM::DbJobC& target)
{
    const unsigned char systems = source.GetDatumForAveraging();
    const bool isOther = source.GetAveragingMode() != target.GetAveragingMode() ||
                         systems != target.GetDatumForAveraging() ||
                         std::ranges::any_of(LIMITS, [&](const LimitT& limit) {
                             return (target.*limit.get)() != (source.*limit.get)();
                         });
    target.SetAveragingMode(source.GetAveragingMode());
    for (const LimitT& limit : LIMITS)
        (target.*limit.set)((source.*limit.get)());
    // The first mask sets bits, the second clears them. With systems = 1 the masks are 1 and 254,
    // so a bit that only the target had does not survive.
    target.ModifyDatumForAveraging(systems, static_cast<unsigned char>(~systems));
    return isOther;
}

// One point with an averaged coordinate is enough: a null result of the selection means that there
// is none.
bool HoldsMeans(const ODM::DbDatabaseC* job)
{
    const ODM::DbTechPointCoordinateClassFilterC averaged(
        DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_AVERAGED));
    return !ODM::DbTechnicalPointExtentC(job).SelectElement(&averaged, nullptr).IsNull();
}

// Takes the wanted name in the buffer and returns the unique one there. With the id 1234,
// Bridge_North_Section is cut to 16 characters and becomes Bridge_North_Sec_1234 before the
// connection makes it unique; an empty name becomes 1234. Without a connection the buffer comes
// back empty.
void JobManagementControllerC::CreateUniqueJobName(ODM::DbConnectionC* connection, char (&name)[256])
{
    if (!connection) {
        name[0] = '\0';
        return;
    }
    CCF::InstIdConfigC instrument;
    instrument.get();
    instrument.id.Trim();
    std::string wanted = std::string(name).substr(0, JOB_NAME_LENGTH);
    wanted += (wanted.empty() ? "" : "_") + instrument.id.ToNarrow();
    UTL::UnicodeToAscii(wanted, name);
    connection->ProduceUniqueDatabaseName(name);
}

bool JobManagementControllerC::CreateNewJob(JobModelC* model, bool applyDefaults,
                                            const std::function<void()>& finish)
{
    const auto setUp = [=](ODM::DbDatabaseC& database) {
        ODM::DbJobC& job = *database.GetJobObject();
        job.SetCreator(model->GetJob()->GetCreator());
        job.SetClient(model->GetJob()->GetClient());
        job.SetComment(model->GetJob()->GetComment());
        if (applyDefaults) {
            WriteDefaults(database);
        } else {
            CopyAveraging(*model->GetJob(), job);
            CreateCodeGroup(database);
            // A copy, because the search in the global database needs the stored form of the name,
            // while the model keeps its own.
            ODM::DbTransformationSetC system = *model->GetTransformationSet();
            system.SetName(StoredSystemName(system.GetName()));
            CopySystem(system, database);
        }
        LoadDefaultFilterSettings(&database);
    };
    return CreateJob(model->GetDbInfo(), model->GetDevice(), setUp, finish);
}

bool JobManagementControllerC::CreateNewJob(JobModelC* model, const StringC& creator,
                                            const StringC& fieldParty, const StringC& comment)
{
    return CreateJob(model->GetDbInfo(), model->GetDevice(), [&](ODM::DbDatabaseC& database) {
        WriteDefaults(database);
        ODM::DbJobC& job = *database.GetJobObject();
        job.SetCreator(creator);
        job.SetFieldParty(fieldParty);
        job.SetComment(comment);
        job.SetClient(model->GetJob()->GetClient());
        LoadDefaultFilterSettings(&database);
    });
}

// The description is the only answer: it is emptied at the start and again on failure, so a caller
// finds a job name in it only after success.
void JobManagementControllerC::CreateDefaultJob(ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device)
{
    if (!info)
        return;
    info->Clear();
    info->SetJobName(StringC(0, DEFAULT_JOB_TOK));
    const bool done = CreateJob(*info, device, [](ODM::DbDatabaseC& database) {
        WriteDefaults(database);
        LoadDefaultFilterSettings(&database);
    });
    if (!done)
        info->Clear();
}

// Adds no filter settings and seeks no new database name. An ODM::DbErrorC from opening reaches
// the caller, and nothing is committed then.
void JobManagementControllerC::SetDbDefaultValues(ODM::DbDatabaseInfoC* info,
                                                  AppSystemInfoC::eDevicesT device)
{
    const auto connection = CreateConnection(device, ODM::DbJobC::JK_Job);
    if (!connection)
        return;
    if (info->GetJobName().IsEmpty())
        info->SetJobName(StringC(0, DEFAULT_JOB_TOK));
    ODM::DbDatabaseC database;
    database.UseConnection(connection.get());
    database.Open(*info, ODM::DbDatabaseC::AS_Write);
    TransactionManagerC transaction;
    transaction.Begin(true, false);
    database.GetJobObject()->SetName(info->GetJobName());
    WriteDefaults(database);
    transaction.Commit();
}

// Counterpart of StoreDefaultFilterSettings: takes the filters saved there into the job. The
// accessors all write to the one record that CreateFilterSettings returns.
void JobManagementControllerC::LoadDefaultFilterSettings(ODM::DbDatabaseC* database)
{
    DMFilterConfigSetC defaults;
    defaults.LoadConfig();
    auto* stored = FilterAccessorC::CreateFilterSettings(database);
    DMPointFilterAccessorC(stored).SetFilterSettings(&defaults.GetPointFilterSettings());
    DMLineFilterAccessorC(stored).SetFilterSettings(&defaults.GetLineFilterSettings());
    DMAreaFilterAccessorC(stored).SetFilterSettings(&defaults.GetAreaFilterSettings());
}

}  // namespace FWK
