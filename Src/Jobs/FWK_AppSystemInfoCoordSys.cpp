#include "Jobs/FWK_AppSystemInfo.h"

#include "FeatureRebuilding.h"
#include "NumberedName.h"

#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_OdmCvtAssignment.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"

#include "BSS_Files.h"
#include "BSS_Hardware.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CSC_Survey.h"
#include "CVT_Converter.h"
#include "GUI_Edit.h"
#include "OBS_Later.h"
#include "ODM/Salvage.h"
#include "Tokens/Jobs.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using TrfSetC = ODM::DbTransformationSetC;

constexpr double WGS84_SEMI_MAJOR_AXIS = 6378137;
constexpr double WGS84_FLATTENING = 1 / 298.257223563;

/** Coordinate systems come with the corrections of the reference stations. */
bool SystemsAreReceived() { return AskCommand(CMD_ASK_AUTO_COORDINATE_SYSTEM) == 1; }

bool StopReceivingSystems()
{
    CCF::RtmeInConfigC input;
    if (!UTL_CHECK(input.get() == RC_OK))
        return false;
    input.items.front().automaticCoordinateSystem = false;
    return UTL_CHECK(input.activate(true) == RC_OK);
}

constexpr char DAMAGED_SYSTEMS[] = "TRFSET.BAD";

/** Shows a message once the present work is done. A system may come into force while a job is being opened:
 * if a message waited for its answer then, the card might go, and the job with it. */
void TellLater(const MsgDefC& message)
{
    unsigned long answer = 0;
    bool isKept = false;
    // Where messages are suppressed now, none may come later.
    if (IsMessageBoxSuppressed(answer, isKept))
        ShowMessage(message);
    else
        OBS::Later([message] { Announce(message, ABOUT_NEWS); });
}

void TellLater(const ODM::DbErrorC& error)
{
    TellLater({GUI::MessageDialogC::MT_PLAIN, MSG_OTHER, DBErrorMsgInfoC(error).GetMessageA(),
               GUI::MessageDialogC::MR_OK});
}

void TellMissingFile(bool isGeoid, const std::string& file)
{
    const StringC name(0, IsGnss() ? WGS84_TOK : NONE_TOK);
    const unsigned short text = isGeoid ? GEOID_FILE_MISSING_TOK : CSCS_FILE_MISSING_TOK;
    const unsigned long forGnss = isGeoid ? MSG_GEOID_MISSING_NOW_WGS84 : MSG_CSCS_MISSING_NOW_WGS84;
    const unsigned long forOthers = isGeoid ? MSG_GEOID_MISSING_NOW_NONE : MSG_CSCS_MISSING_NOW_NONE;
    TellLater({GUI::MessageDialogC::MT_INFORMATION, IsGnss() ? forGnss : forOthers, 0, text,
               GUI::MessageDialogC::MR_OK, StringC(file.c_str()), name});
}

bool IsSame(const TrfSetC& a, const TrfSetC& b) { return a.GetName() == b.GetName() && HasSameValues(a, b); }

bool HasModelFiles(const TrfSetC& set)
{
    const auto geoid = set.GetGeoidModel();
    const auto grid = set.GetCSCSModel();
    int device = 0;
    return (!geoid.Ptr() || GeoidModelFileExists(geoid->GetFileName(), device)) &&
           (!grid.Ptr() || CscsModelFileExists(grid->GetFileName(), device));
}

TrfSetC StandardSystem()
{
    const auto* systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    const auto found =
        systems ? FindRecordByName<TrfSetC>(systems, GetDefaultTrfSetName()) : ODM::DbTransformationSetRefC();
    TrfSetC standard = found.IsInDB() ? *found : TrfSetC();
    standard.SetName(GetDefaultTrfSetName());
    return standard;
}

/** From now on coordinates are converted in this system. When it is damaged or lacks a model file, `set`
 * becomes the default system: otherwise that of the former job would go on converting. False then. */
bool ConvertIn(TrfSetC& set, const std::function<bool(CVT::TransformationSetC&)>& findFiles)
{
    CVT::TransformationSetC system;
    bool complete = false;
    try {
        OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(set, system);
        complete = findFiles(system);
    } catch (const ODM::DbErrorC& error) {
        TellLater(error);
    }
    if (!complete) {
        set = StandardSystem();
        OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(set, system);
    }
    try {
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem(system);
    } catch (const CVT::ErrorC& error) {
        TellLater({GUI::MessageDialogC::MT_PLAIN, MSG_OTHER, CvtErrorMsgInfoC(error).GetMessageA(),
                   GUI::MessageDialogC::MR_OK});
    }
    return complete;
}

/** The system of a job that is not the measurement job, while somebody works on that job: then it is in
 * force. */
std::unique_ptr<TrfSetC> s_upOfOtherJob;
/** How many have opened the measurement job above the pages of that other job: as long as there are any, the
 * system of the measurement job is in force. */
int s_iAbove = 0;

/** Whether both are the same job, which may be open more than once. */
bool IsOneFile(const ODM::DbDatabaseC& job, const ODM::DbDatabaseC* other)
{
    const auto placeOf = [](const ODM::DbDatabaseC& one) {
        return (one.GetConnection() ? one.GetConnection()->GetAddress() : "") + "\\" +
               (one.GetDBName() ? one.GetDBName() : "");
    };
    return other && IsSameDatabase(placeOf(job), placeOf(*other));
}

CVT::Helmert3dTrfParamC DefaultPZ90()
{
    CVT::Helmert3dTrfParamC parameters;
    parameters.SetShiftdX(-0.36);
    parameters.SetShiftdY(0.08);
    parameters.SetShiftdZ(0.18);
    parameters.SetScale(1);
    return parameters;
}

CSC::SVY::TransformationPZ90T ForReceiver(const CVT::Helmert3dTrfParamC& from)
{
    return {{from.GetShiftdX(), from.GetShiftdY(), from.GetShiftdZ(), from.GetScale(), from.GetRotationZ(),
             from.GetScale(), -from.GetRotationY(), from.GetRotationX(), from.GetScale()}};
}

ODM::DbTransformationSetRefC FindPZ90(const ODM::DbDatabaseC& database)
{
    for (const auto& set : AllRecordsByName<TrfSetC>(&database))
        if (set->GetKind() == TrfSetC::TSK_PZ90)
            return set;
    return {};
}

void CreatePZ90(ODM::DbDatabaseC& database, ODM::DbTransformationSetRefC set)
{
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    if (!set.IsInDB()) {
        set = TrfSetC::CreateTransformationSet(
            &database, TrfSetC(TrfSetC::TSK_PZ90, L"PZ90", 0, {}, now, TrfSetC::RDK_None));
    }
    set->SetDatumTransformation(ODM::DbTransformationC::CreateTransformation(
        &database, ODM::DbTransformationC(L"Dflt_PZ90", now, 0, DefaultPZ90())));
}

}  // namespace

StringC GetDefaultTrfSetName() { return IsGnss() ? SYSTEM_WGS84 : SYSTEM_NONE; }

StringC StoredSystemName(const StringC& shown)
{
    return shown == StringC(0, NONE_TOK)    ? StringC(SYSTEM_NONE)
           : shown == StringC(0, WGS84_TOK) ? StringC(SYSTEM_WGS84)
                                            : shown;
}

ODM::DbEllipsoidRefC Wgs84Ellipsoid(ODM::DbDatabaseC* database)
{
    const StringC name = SYSTEM_WGS84;
    const auto found = FindRecordByName<ODM::DbEllipsoidC>(database, name);
    return found.IsInDB()
               ? found
               : ODM::DbEllipsoidC::CreateEllipsoid(
                     database, ODM::DbEllipsoidC(name, WGS84_SEMI_MAJOR_AXIS, WGS84_FLATTENING,
                                                 GUI::EditTimeCtrlC::GetActualTime(), ODM::CS_PREDEFINED));
}

TrfSetC SystemInJob(const ODM::DbDatabaseC* job)
{
    const auto own = FirstRecordByName<TrfSetC>(job);
    return own.IsInDB() ? *own : StandardSystem();
}

// The databases of coordinate systems

bool OpenSystemsFile(ODM::DbDatabaseC& database, const std::string& folder)
{
    const std::string name = ODM::DbConnectionC::GetGlobalTrafoSetName();
    using BSS::HAL::PathMapC;
    // The damaged file stays in its place until a whole one takes it: the power may go meanwhile, or the
    // memory be full.
    const bool setAside = ODM::IsDamaged(folder + name) &&
                          PathMapC::copyFile(folder + name, folder + DAMAGED_SYSTEMS, true) == RC_OK;
    if (setAside && !ODM::Salvage(folder + DAMAGED_SYSTEMS, folder + name, ODM::DbJobC::JK_Job))
        PathMapC::removeFile(folder + name);
    database.Open(name, ODM::DbDatabaseC::AS_Write);
    return setAside;
}

void TellSystemsDamaged()
{
    const StringC text = StringC().Format(StringC(0, SYSTEMS_DAMAGED_TOK), StringC(DAMAGED_SYSTEMS));
    ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_OTHER, MsgInfoC(text));
}

ODM::DbDatabaseC* AppSystemInfoC::openSystems(SystemsT& systems, const std::string& folder)
{
    ODM::DbDatabaseC& database = systems.database;
    if (database.GetAccessStatus())
        return &database;
    std::string path;
    if (CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM, CDT::FIL::PATH_COORDINATE_SYSTEMS, path) != RC_OK)
        return nullptr;
    bool setAside = false;
    const bool ready = TransactionManagerC::Write(
        [&] {
            systems.connection.Connect(path + folder);
            database.UseConnection(&systems.connection);
            setAside = OpenSystemsFile(database, path + folder);
            // An instrument with the other sensor may have made the file, with its own default system.
            if (!FindRecordByName<TrfSetC>(&database, GetDefaultTrfSetName()).IsInDB())
                CreateDfltTrafoSet(&database);
        },
        false);
    if (!ready)
        database.Close();
    if (setAside)
        TellSystemsDamaged();
    return ready ? &database : nullptr;
}

std::unique_ptr<TrfSetC> AppSystemInfoC::CreateDfltTrafoSet(ODM::DbDatabaseC* database)
{
    try {
        TrfSetC system(IsGnss() ? TrfSetC::TSK_WGS84 : TrfSetC::TSK_None, GetDefaultTrfSetName(),
                       ODM::CS_PREDEFINED, {}, GUI::EditTimeCtrlC::GetActualTime(), TrfSetC::RDK_None);
        system.SetReferenceEllipsoid(Wgs84Ellipsoid(database));
        return std::make_unique<TrfSetC>(*TrfSetC::CreateTransformationSet(database, system));
    } catch (const ODM::DbErrorC& error) {
        ShowMessageBox(MsgInfoC::eMsgTypeInfo, MSG_DEFAULT_SYSTEM_NOT_MADE, DBErrorMsgInfoC(error));
        return nullptr;
    }
}

ODM::DbTransformationSetRefC AppSystemInfoC::FindTransformationSetByName(const StringC& name)
{
    const auto* systems = GetCoordSysDatabase();
    return systems ? FindRecordByName<TrfSetC>(systems, name) : ODM::DbTransformationSetRefC();
}

// Between the measurement job and the instrument

void AppSystemInfoC::AddTrfSet2TrafoDb(const TrfSetC& set)
{
    TransferC(m_oMeasJob.database, GetCoordSysDatabase(), false).TransferTransformationSet(true, false, &set);
}

void AppSystemInfoC::CopyTrafoDbTrfSet2Job(const TrfSetC& set)
{
    auto* job = GetMeasJobDatabase(false);
    TransactionManagerC::Write([&] {
        if (!TransferC(GetCoordSysDatabase(), job, false).TransferTransformationSet(true, false, &set))
            return;
        job->GetJobObject()->SetInitialRectangleLocal({});
        job->GetJobObject()->SetInitialRectangleLocal2({});
        job->GetJobObject()->SetInitialRectangleWGS84({});
    });
}

bool AppSystemInfoC::GetTrfSetFromJob(TrfSetC& set)
{
    return TransactionManagerC::Write(
        [&] {
            const auto found = FirstRecordByName<TrfSetC>(m_oMeasJob.database);
            const auto created = found.IsInDB() ? nullptr : CreateDfltTrafoSet(m_oMeasJob.database);
            set = found.IsInDB() ? *found : created ? *created : TrfSetC();
        },
        false);
}

/** Puts the system of the measurement job into force. While systems are received, the job gets the one
 * received last instead, unless the user ends the receiving. Its own system comes into force first all the
 * same: from there its control heights, lines and areas follow into the other one. */
void AppSystemInfoC::adoptSystemOfJob()
{
    TrfSetC ofJob;
    if (!GetTrfSetFromJob(ofJob)) {
        try {
            FirstRecordByName<TrfSetC>(m_oMeasJob.database);
        } catch (const ODM::DbErrorC& error) {
            TellLater(error);
        }
        // Else the system of the former job would stay in force.
        if (!SystemsAreReceived())
            activate(StandardSystem(), false);
        return;
    }
    JobManagementConfigSetC last;
    last.LoadConfig();
    const bool areReceived = SystemsAreReceived();
    if (!areReceived || ofJob.GetName() != last.m_sTrfSet)
        AddTrfSet2TrafoDb(ofJob);
    if (!areReceived) {
        SetCurrentTransformationSet(&ofJob, false);
        return;
    }
    if (!m_upTrfSet) {
        auto received = FindTransformationSetByName(last.m_sTrfSet);
        received = received.IsInDB() ? received : FindTransformationSetByName(GetDefaultTrfSetName());
        activate(ofJob, false);
        SetCurrentTransformationSet(received.Ptr(), true);
        return;
    }
    const auto inForce = FindTransformationSetByName(m_upTrfSet->GetName());
    if (inForce.IsInDB() && IsSame(*inForce, ofJob)) {
        activate(*inForce, false);
    } else if (ShowMessage(
                   MsgDefC(MSG_AUTO_SYSTEM_OFF_FOR_JOB, 0, m_oMeasJob.database->GetJobObject()->GetName())) ==
               GUI::MessageDialogC::MR_YES) {
        StopReceivingSystems();
        AddTrfSet2TrafoDb(ofJob);
        SetCurrentTransformationSet(&ofJob, false);
    } else {
        auto received = FindTransformationSetByName(m_upTrfSet->GetName());
        activate(ofJob, false);
        SetCurrentTransformationSet(received.Ptr(), true);
    }
}

// The system in force

TrfSetC* AppSystemInfoC::GetCurrentTransformationSet()
{
    if (!m_upTrfSet) {
        JobManagementConfigSetC last;
        last.LoadConfig();
        auto set = SystemsAreReceived() ? FindTransformationSetByName(last.m_sTrfSet)
                                        : ODM::DbTransformationSetRefC();
        set = set.IsInDB() ? set : FindTransformationSetByName(GetDefaultTrfSetName());
        const TrfSetC none;
        SetCurrentTransformationSet(set.IsInDB() ? set.Ptr() : &none, false);
    }
    return s_upOfOtherJob && !s_iAbove ? s_upOfOtherJob.get() : m_upTrfSet.get();
}

/** With copyIntoJob the system comes into force only when the job has really taken it. */
void AppSystemInfoC::SetCurrentTransformationSet(const TrfSetC* set, bool copyIntoJob)
{
    if (!set)
        return;
    // A copy, as `set` may change: a job that is opened by the next call first brings its own system into
    // force.
    const TrfSetC wanted(*set);
    if (copyIntoJob && GetMeasJobDatabase(false) && HasModelFiles(wanted)) {
        CopyTrafoDbTrfSet2Job(wanted);
        TrfSetC ofJob;
        if (!GetTrfSetFromJob(ofJob) || !IsSame(ofJob, wanted))
            return;
    }
    activate(wanted, true);
}

/** To be called by all who change records or model files of coordinate systems. The system of the measurement
 * job comes into force as the instrument has it now, and the job gets it, too. */
void AppSystemInfoC::ResetCurrentTransformationSet()
{
    TrfSetC ofJob;
    const bool hasJob = m_oMeasJob.database && GetTrfSetFromJob(ofJob);
    const StringC current = m_upTrfSet ? m_upTrfSet->GetName() : StringC();
    const auto stored = FindTransformationSetByName(hasJob ? ofJob.GetName() : current);
    if (hasJob && !stored.IsInDB())
        adoptSystemOfJob();
    else if (hasJob && !HasSameValues(*stored, ofJob))
        // While the user chooses a system for another job, the system of that job may have the name of this
        // one.
        FindUnderOtherNumber(GetCoordSysDatabase(), ofJob).IsInDB()
            ? SetCurrentTransformationSet(&ofJob, false)
            : SetCurrentTransformationSet(stored.Ptr(), true);
    else
        activate(stored.IsInDB() ? *stored : TrfSetC(), hasJob && stored->GetName() == current);
}

bool AppSystemInfoC::activate(const TrfSetC& set, bool tell)
{
    const CVT::ConverterC former = CVT::ActiveCoordSysC();
    // A job that is just being opened brings its own system: its points lie in that already.
    const bool hadOther = m_oMeasJob.database && m_oMeasJob.hasSystem;
    const SetupPlacesT before = hadOther ? PlacesOfSetup(m_oMeasJob.database) : SetupPlacesT();
    m_upTrfSet = std::make_unique<TrfSetC>(set);
    const bool complete = ConvertIn(*m_upTrfSet, [&](auto& system) { return findModelFiles(system, tell); });
    if (hadOther && !(CVT::ActiveCoordSysC() == former)) {
        FollowSystem(m_oMeasJob.database, before);
    } else if (m_oMeasJob.database) {
        // The power may have failed after the job had got its system, but before its control heights
        // followed.
        const auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
        if (hardware && hardware->isIrregularShutdown())
            LetHeightsFollow(m_oMeasJob.database);
        RebuildFeatures(m_oMeasJob.database);
    }
    m_oMeasJob.hasSystem = m_oMeasJob.database;
    if (s_upOfOtherJob && !s_iAbove)
        ConvertIn(*s_upOfOtherJob, [&](auto& system) { return findModelFiles(system, false); });
    JobManagementConfigSetC last;
    last.LoadConfig();
    last.m_sTrfSet = m_upTrfSet->GetName();
    last.SaveConfig();
    m_oSubject.Notify(NC_ON_COORDSYSTEM_CHANGED);
    return complete;
}

bool AppSystemInfoC::findModelFiles(CVT::TransformationSetC& system, bool tell) const
{
    return FindModelFiles(system, tell ? TellMissingFile : MissingFileT());
}

// Work on another job

static void ConvertInForce()
{
    ConvertIn(*AppSystemInfoC::Instance()->GetCurrentTransformationSet(),
              [](auto& system) { return FindModelFiles(system, {}); });
}

SystemOfJobC::SystemOfJobC(const ODM::DbDatabaseC* job)
{
    if (job && IsOneFile(*job, MeasJob())) {
        m_bAbove = s_upOfOtherJob != nullptr;
        if (m_bAbove && ++s_iAbove == 1)
            ConvertInForce();
        return;
    }
    if (!job || s_upOfOtherJob)
        return;
    const auto read = [&] { s_upOfOtherJob = std::make_unique<TrfSetC>(SystemInJob(job)); };
    if (!TransactionManagerC::Read(read, false))
        s_upOfOtherJob = std::make_unique<TrfSetC>(StandardSystem());
    m_oLock.emplace();
    ConvertIn(*s_upOfOtherJob, [](auto& system) { return FindModelFiles(system, TellMissingFile); });
}

SystemOfJobC::~SystemOfJobC()
{
    if (m_oLock)
        s_upOfOtherJob.reset();
    if (m_bAbove)
        --s_iAbove;
    if (m_oLock || m_bAbove)
        ConvertInForce();
}

bool AppSystemInfoC::CheckIfTrfSetChangeIsAllowed() const
{
    return !SystemsAreReceived() ||
           (ShowMessage(MsgDefC(MSG_AUTO_SYSTEM_OFF)) == GUI::MessageDialogC::MR_YES &&
            StopReceivingSystems());
}

// PZ90, in which the receiver gets the orbits of some satellites

void AppSystemInfoC::SetPZ90TransformationSet(bool& created)
{
    created = false;
    std::string path;
    auto* system = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (!system || CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM, CDT::FIL::PATH_PZ90, path) != RC_OK)
        return;
    ODM::DbConnectionC connection;
    ODM::DbDatabaseC database;
    TransactionManagerC::Write(
        [&] {
            connection.Connect(path);
            database.UseConnection(&connection);
            database.Open(ODM::DbConnectionC::GetGlobalTrafoSetName(), ODM::DbDatabaseC::AS_Write);
            auto set = FindPZ90(database);
            if (!set.IsInDB() || !set->GetDatumTransformation().Ptr()) {
                CreatePZ90(database, set);
                set = FindPZ90(database);
            }
            const auto* parameters = set->GetDatumTransformation()->GetTransformationParameters();
            const auto* helmert = dynamic_cast<const CVT::Helmert3dTrfParamC*>(parameters);
            system->getSurveyController()->SetTransformationsetPZ90ToWGS84(
                ForReceiver(helmert ? *helmert : DefaultPZ90()));
        },
        false);
}

}  // namespace FWK
