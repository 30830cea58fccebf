/*
 * Holds a table with one entry for each kind of object that can be transferred, giving its texts,
 * folder, stored choice and the two functions that list and copy it. A list function returns the
 * elements found on a device, and one of these goes to the copy function of the same entry
 * together with the target device. Some kinds go through the transfer service, databases are
 * copied as files, and coordinate systems as records. Several copy functions report
 * RC_TRANSFER_EXISTS instead of replacing something, so that the caller can ask and call again
 * with overwrite set. Open databases and the system in force are shared through AppSystemInfoC and
 * are closed or read again around a copy.
 */
#include "TransferKinds.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_MemorySpace.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_SourceJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/FWK_Transfer.h"
#include "Settings/FWK_EachConfigSet.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "CVT_ModelFile.h"
#include "GUI_Edit.h"
#include "ODM/Salvage.h"
#include "Tokens/Transfer.h"
#include "UTL_Files.h"

#include <algorithm>
#include <concepts>
#include <set>

namespace FWK {

namespace {

using namespace BSS::HAL;
using CDT::ObjectT;
using CDT::TransferC;
using ElementT = CDT::TransferFileElementC;
using ElementsT = std::vector<ElementT>;
using ModelT = UtiTransferModelC;
using TrfSetC = ODM::DbTransformationSetC;

// What the transfer service copies

template <ObjectT kind>
ElementsT List(int device)
{
    CDT::TransferListC<kind> list;
    list.CreateList(device);
    return {list.begin(), list.end()};
}

/** Some operations take a target element, others only its device. */
template <ObjectT kind, auto transfer>
long Copy(const ElementT& source, int target, bool overwrite)
{
    using KindT = CDT::TransferElementC<kind>;
    KindT from;
    // Only the common part is taken over from the list. Whatever the derived element adds keeps
    // the value from its constructor.
    static_cast<ElementT&>(from) = source;
    // The signature of the member function picks the branch at compile time: a target element, a
    // device, or a device followed by two more arguments. Those two are written out as null, since
    // default arguments do not apply in a call through a member pointer.
    if constexpr (std::invocable<decltype(transfer), TransferC, const KindT&, const KindT&, bool>) {
        // The target is the source with another device, so the copy keeps the file name.
        KindT to = from;
        to.device = CDT::DeviceType(target);
        return (TransferC().*transfer)(from, to, overwrite);
    } else if constexpr (std::invocable<decltype(transfer), TransferC, const KindT&, int, bool>) {
        return (TransferC().*transfer)(from, target, overwrite);
    } else {
        return (TransferC().*transfer)(from, target, overwrite, nullptr, nullptr);
    }
}

/** False when only half of the file is there, as on a card that was pulled out of the PC too early. */
template <ObjectT kind>
bool IsWholeModel(const ElementT& model)
{
    constexpr bool IS_GEOID = kind == ObjectT::Geoid;
    std::string folder;
    CDT::FIL::PathMapC::getPath(model.device, IS_GEOID ? CDT::FIL::PATH_GEOID : CDT::FIL::PATH_CSCS, folder);
    try {
        // The body is thrown away; reading it to the end is the test. Only a CVT::ErrorC counts as
        // a damaged file, other exceptions pass on to the caller.
        CVT::ModelFileBodyC body;
        if constexpr (IS_GEOID)
            body = CVT::GeoidC::GetGeoidFileBody(folder + model.fileName);
        else
            CVT::CscsC::CSCS_GetCscsFileBodyData(folder + model.fileName, body);
        return true;
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

/** After the copy the coordinate system in force is read again, as its model may have got another file. */
template <ObjectT kind, auto transfer>
long CopyModel(const ElementT& source, int target, bool overwrite)
{
    // Comes before the copy, so a damaged source fails even where the target exists, and nobody is
    // asked to replace a good file with it.
    if (!IsWholeModel<kind>(source))
        return CPI::RCE::RC_NOTOK;
    const long result = Copy<kind, transfer>(source, target, overwrite);
    if (result == RC_OK)
        AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    return result;
}

/** Antennas that this instrument can use. */
ElementsT ListAntennas(int device)
{
    const bool isSecondBrand = CPI::HasProperty(CPI::PROP_SECOND_BRAND);
    // The first rule that matches the code decides. Code 46 is offered only on the second brand,
    // 53 on neither, and 68 or 88 only with the property. Other codes, such as 60, are always
    // offered on the first brand, but on the second only when the flag is 0.
    const auto isOffered = [&](const CDT::TransferAntennaElementC& antenna) {
        const int code = antenna.typeCode;
        if (code >= 45 && code <= 47)
            return isSecondBrand;
        if (code >= 51 && code <= 56)
            return false;
        if ((code >= 67 && code <= 70) || code == 88)
            return CPI::HasProperty(CPI::PROP_ANTENNAS_2046);
        return !isSecondBrand || antenna.flag == 0;
    };
    CDT::AntennaTransferListC list;
    list.CreateList(device);
    ElementsT offered;
    // Appending to a vector of plain elements drops the type code and the flag, so the choice has
    // to be made here, while they can still be read.
    std::ranges::copy_if(list, std::back_inserter(offered), isOffered);
    return offered;
}

ElementsT ListSettings(int device)
{
    // The element finds out for itself whether the device has settings, so the list has one entry
    // or none.
    const CDT::TransferSystemRamElementC settings{CDT::DeviceType(device)};
    return settings.bIsAvailable ? ElementsT{settings} : ElementsT();
}

long CopySettings(const ElementT& source, int target, bool overwrite)
{
    // The settings in use are about to be replaced, so the databases of coordinate systems are closed.
    if (target == MEM_SYSTEM) {
        AppSystemInfoC::Instance()->ResetCrdSysDatabase();
        AppSystemInfoC::Instance()->ResetDfltCrdSysDatabase();
    }
    // There is only one set of settings on a device, so the source element is built anew from its
    // device and nothing else of it is used.
    return TransferC().transferSystemRamElement(CDT::TransferSystemRamElementC(source.device), target,
                                                overwrite);
}

// Jobs and codelists, which are known by their names rather than those of their files

template <ODM::DbJobC::KindT kind>
ElementsT ListDatabases(int device)
{
    ElementsT found;
    // Devices are numbers in the transfer code but bits in AppSystemInfoC: device 0 becomes 1, and
    // device 2 becomes 4. Passing the plain number would name another device.
    const auto bit = AppSystemInfoC::eDevicesT(1 << device);
    const auto connection = JobManagementControllerC::CreateConnection(bit, kind);
    JobHelperC jobs;
    ODM::DbDatabaseInfoC info;
    for (bool more = jobs.GetFirstDatabaseInfo(info, bit, kind); more;
         more = jobs.GetNextDatabaseInfo(info)) {
        ElementT& element = found.emplace_back();
        element.objectName = info.GetJobName();
        // Codelists get the extension of jobs too. CopyDatabase cuts it off again to get the name
        // of the database.
        element.fileName =
            info.GetDatabaseName() + "." + CDT::FIL::PathMapC::getFileExtension(CDT::FIL::PATH_JOB);
        // The connection is needed only for the size. Without it the databases are still listed,
        // with size 0, and the check for free space in CopyDatabase then lets them pass.
        element.size = connection ? connection->GetSize(info.GetDatabaseName()) : 0;
        element.device = CDT::DeviceType(device);
    }
    return found;
}

/** Users know jobs and codelists by name: a copy whose name is taken on the device gets the name of its
 * file. */
template <ODM::DbJobC::KindT kind>
void NameApart(const std::string& file, int device)
{
    JobHelperC made;
    // A copy that cannot be opened keeps its name; the copying itself is not reported as failed
    // for that.
    if (!made.Open(file.c_str(), AppSystemInfoC::eDevicesT(1 << device), kind))
        return;
    ODM::DbJobC& record = *made.GetDatabase()->GetJobObject();
    // The copy is already on the device and counts itself, so one match is normal and only a
    // second means that the name is taken. If Bridge exists and a copy called Bridge arrives in
    // the file Bridge2, the copy is renamed to Bridge2.
    if (std::ranges::count(ListDatabases<kind>(device), record.GetName(), &ElementT::objectName) > 1)
        TransactionManagerC::Write([&] { record.SetName(file); });
}

/** Copies what can still be read of a damaged database into a sound one. */
template <ODM::DbJobC::KindT kind>
long CopyRest(const ElementT& source, const std::string& damaged, const std::string& folder,
              const std::string& file, int device)
{
    std::optional<ODM::LossC> loss;
    // Two failures are kept apart: the transaction did not go through, which ends in an abort, or
    // it did but nothing could be rescued, which leaves the optional empty and counts as a failed
    // copy.
    if (!TransactionManagerC::Read([&] { loss = ODM::Salvage(damaged, PathOfDatabase(folder, file), kind); }))
        return CPI::RCE::RC_ABORT;
    if (!loss)
        return CPI::RCE::RC_NOTOK;
    // Has to follow the rescue, because the name is changed in the database just written.
    NameApart<kind>(file, device);
    return TellLoss(source.objectName, *loss) ? COPIED_REST : RC_OK;
}

/** Copies a database and the files that mark it. The database comes first, its marks follow. */
template <ODM::DbJobC::KindT kind>
long CopyDatabase(const ElementT& source, int target, bool overwrite)
{
    constexpr unsigned long ALL_FILES = 1;
    const auto device = AppSystemInfoC::eDevicesT(1 << target);
    const std::string folder = AppSystemInfoC::GetDatabasePath(device, kind);
    const std::string name = PathMapC::parseFilePath(source.fileName).name;
    const auto from =
        JobManagementControllerC::CreateConnection(AppSystemInfoC::eDevicesT(1 << source.device), kind);
    if (!from)
        return CPI::RCE::RC_NOTOK;
    // Gives the file name to use on the target and whether a job that would be replaced is already
    // there. The name can differ from that of the source, when another job holds that file. An
    // empty name means that no place was found.
    const DatabasePlaceT place = FindDatabasePlace(folder, from->GetAddress(), name);
    if (place.file.empty())
        return CPI::RCE::RC_NOTOK;
    // Asked before the other checks, so the caller can put the question first and come back with
    // overwrite set.
    if (place.isTaken && !overwrite)
        return CPI::RCE::RC_TRANSFER_EXISTS;
    std::uint64_t space = 0;
    // A device that cannot tell its free space is not refused here; the copy is then simply tried.
    if (MemDeviceControllerC().getAvailableSpace64(target, space) == RC_OK && source.size > space)
        return CPI::RCE::RC_TRANSFER_NO_SPACE;
    const std::string path = PathOfDatabase(from->GetAddress(), name);
    // A damaged database is not copied byte by byte: its readable records go into a new one. The
    // marks are not copied on this path.
    if (ODM::IsDamaged(path))
        return CopyRest<kind>(source, path, folder, place.file, target);
    if (kind == ODM::DbJobC::JK_Job && place.isTaken &&
        JobManagementControllerC::IsWorkedOn(device, place.file)) {
        ShowMessage(MsgDefC(MSG_NOT_NOW));
        return CPI::RCE::RC_ABORT;
    }
    // Lives until the function returns, so it covers the copying of the files and the refresh at
    // the end. The name is empty when no job is replaced.
    const JobsClosedC closed(device, kind == ODM::DbJobC::JK_Job && place.isTaken ? place.file : "");
    ODM::DbJobFileEnumeratorC files;
    files.UseConnection(from.get());
    ODM::DbFileInfoC file;
    // Reads the file variable at the time of each call, so the same lambda serves the database and
    // its marks. The name changes and the extension stays: with Second as source and Bridge as
    // place, Second.x01 becomes Bridge.x01.
    const auto copy = [&] {
        const std::string extension = PathMapC::parseFilePath(file.GetFileName()).extension;
        return PathMapC::copyFile(from->GetAddress() + "\\" + file.GetFileName(),
                                  folder + "\\" + place.file + "." + extension, true);
    };
    // The first file found is the database, and its result alone is returned. If it fails, the
    // loop below does not run and no marks are left without a database.
    const long result = files.QueryFirstFile(file, name, ALL_FILES) ? copy() : CPI::RCE::RC_NOTOK;
    // The database is there by now, whatever becomes of its marks.
    while (result == RC_OK && files.QueryNextFile(file))
        copy();
    // Done after a failure as well, as a file may have been replaced or left incomplete by then.
    JobHelperC::ForceDatabaseInfoRefresh(device, kind, true);
    return result;
}

// Coordinate systems: records of a database on each device

/** The database of coordinate systems on a device. That of the instrument itself is open already. */
class SystemsOnC {
public:
    // With create false, a database that does not exist is left alone and get() returns null, so
    // merely listing a card writes no new file to it. With create true, the file is made when it
    // is missing.
    SystemsOnC(int device, bool create)
    {
        if (device == MEM_SYSTEM) {
            m_poDatabase = AppSystemInfoC::Instance()->GetCoordSysDatabase();
            return;
        }
        std::string folder;
        CDT::FIL::PathMapC::getPath(device, CDT::FIL::PATH_COORDINATE_SYSTEMS, folder);
        const std::string name = ODM::DbConnectionC::GetGlobalTrafoSetName();
        if (folder.empty() || (!create && !UTL::FileExists(folder + name)))
            return;
        bool wasDamaged = false;
        // The connection has to be set up before the database uses it. The pointer is set only if
        // the transaction went through, so a database that was half opened is never handed out.
        const bool isOpen = TransactionManagerC::Write([&] {
            m_oConnection.Connect(folder);
            m_oOwn.UseConnection(&m_oConnection);
            wasDamaged = OpenSystemsFile(m_oOwn, folder);
        });
        if (isOpen)
            m_poDatabase = &m_oOwn;
        // Told after the transaction has ended, so that none stays open while the user reads the
        // message.
        if (wasDamaged)
            TellSystemsDamaged();
    }

    // Null when the device has no usable database. Otherwise the pointer is valid only as long as
    // this object, since it may point to the member below.
    ODM::DbDatabaseC* get() const { return m_poDatabase; }

private:
    // Declared before the database that uses it, and therefore destroyed after it.
    ODM::DbConnectionC m_oConnection;
    ODM::DbDatabaseC m_oOwn;
    ODM::DbDatabaseC* m_poDatabase = nullptr;
};

ElementsT ListSystems(int device)
{
    ElementsT found;
    const SystemsOnC systems(device, false);
    if (!systems.get())
        return found;
    TransactionManagerC::Read([&] {
        for (const auto& system : AllRecordsByName<TrfSetC>(systems.get())) {
            // No file name is set, since a system is a record. CopySystem finds it by its name.
            ElementT& element = found.emplace_back();
            element.objectName = system->GetName();
            element.size = systems.get()->GetSizeOfTransformationSet(system);
            element.device = CDT::DeviceType(device);
        }
    });
    return found;
}

long CopySystem(const ElementT& source, int target, bool overwrite)
{
    // The measurement job is opened before: opened later, it would bring its own coordinate system in place
    // of the copy.
    if (target == MEM_SYSTEM)
        AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    const auto hasName = [&](const ElementT& element) { return element.objectName == source.objectName; };
    // The default systems are the same everywhere, and are never replaced.
    const bool isDefault = source.objectName == SYSTEM_WGS84 || source.objectName == SYSTEM_NONE;
    // A default system skips this check and is never reported as existing, so copying the whole
    // list asks only about systems made by users.
    if (!overwrite && !isDefault && std::ranges::any_of(ListSystems(target), hasName))
        return CPI::RCE::RC_TRANSFER_EXISTS;
    // The source must exist already, while the target may be created, as for the first copy to an
    // empty card. ListSystems has closed its own access to the target by now.
    const SystemsOnC from(source.device, false);
    const SystemsOnC to(target, true);
    if (!from.get() || !to.get())
        return CPI::RCE::RC_NOTOK;
    // Carries only the name, by which the transfer finds the record in the source.
    TrfSetC probe;
    probe.SetName(source.objectName);
    StringC name = source.objectName;
    const long result =
        FWK::TransferC(from.get(), to.get(), false)
            .TransferTransformationSet({0, COORD_SYSTEM_TOK}, name, NameOfDeviceInSentence(target), 1, true,
                                       false, true, &probe);
    // The record in force may have been replaced, so it is read again. This happens whatever the
    // result was.
    if (target == MEM_SYSTEM)
        AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
    return result == CPI::RCE::RC_NOTOK ? CPI::RCE::RC_ABORT : result;
}

// The transformation of the second satellite system: one file

constexpr char PZ90_FILE[] = "TRFSET.DAT";

std::string Pz90On(int device)
{
    std::string path;
    CDT::FIL::PathMapC::getPath(device, CDT::FIL::PATH_PZ90, path);
    // Stays empty when the device has no folder for it, instead of becoming a bare file name that
    // would be looked up elsewhere.
    return path.empty() ? path : path + PZ90_FILE;
}

ElementsT ListPz90(int device)
{
    FileSearchC search;
    FILEINFO file;
    // A damaged file is treated like a missing one, so it is never offered and cannot replace a
    // good one.
    if (PathMapC::findFirstFile(Pz90On(device), search, file) != RC_OK || ODM::IsDamaged(Pz90On(device)))
        return {};
    ElementT element;
    element.objectName = PZ90_FILE;
    element.size = std::uint32_t(file.size);
    element.device = CDT::DeviceType(device);
    return {element};
}

long CopyPz90(const ElementT& source, int target, bool overwrite)
{
    const std::string to = Pz90On(target);
    if (!overwrite && UTL::FileExists(to))
        return CPI::RCE::RC_TRANSFER_EXISTS;
    // Overwriting is always allowed here, because the question was settled just above.
    const long result = PathMapC::copyFile(Pz90On(source.device), to, true);
    bool isNew = false;
    if (result == RC_OK)
        AppSystemInfoC::Instance()->SetPZ90TransformationSet(isNew);
    return result;
}

// Declared ahead because the table names this function, while the function itself goes through the
// table.
long CopySet(const ElementT& source, int target, bool overwrite);

using enum ModelT::FWK_TransferObjectTypeT;

// The number after the folder names the archive record with the last choices of the page. Where it
// is 0, as for the PZ90 transformation and the radio configuration, CopySet has nothing to keep.
// The last two columns belong together: the copy function relies on what its list function fills
// in.
const TransferKindT KINDS[] = {
    {TO_Codelists, L_MENU_TRANSFER_CODELISTS_TOK, CODELIST_LINE_TOK, CODELIST_TOK, CODELISTS_TOK, L"Code",
     SET_TRANSFER_CODELISTS, true, ListDatabases<ODM::DbJobC::JK_Codelist>,
     CopyDatabase<ODM::DbJobC::JK_Codelist>},
    {TO_ConfigSets, L_MENU_TRANSFER_CONFIG_SETS_TOK, CONFIG_SET_TOK, CONFIG_SET_WORD_TOK, CONFIG_SETS_TOK,
     L"Config", SET_TRANSFER_CONFIG_SETS, true, List<ObjectT::Configuration>, CopySet},
    {TO_CoordSystems, L_MENU_TRANSFER_COORD_SYS_TOK, COORDINATE_SYSTEM_TOK, COORD_SYSTEM_TOK,
     COORD_SYSTEMS_TOK, L"JDF", SET_TRANSFER_COORDINATE_SYSTEMS, true, ListSystems, CopySystem},
    {TO_GeoidFldFile, L_MENU_TRANSFER_GEOID_FLD_FILE_TOK, GEOID_MODEL_TOK, GEOID_MODEL_WORD_TOK,
     GEOID_MODELS_TOK, L"Gps\\Geoid", SET_TRANSFER_GEOID_FILES, true, List<ObjectT::Geoid>,
     CopyModel<ObjectT::Geoid, &TransferC::transferGeoidElement>},
    {TO_CscsFldFile, L_MENU_TRANSFER_CSCS_FLD_FILE_TOK, CSCS_MODEL_TOK, CSCS_MODEL_WORD_TOK, CSCS_MODELS_TOK,
     L"Gps\\Cscs", SET_TRANSFER_CSCS_FILES, true, List<ObjectT::Cscs>,
     CopyModel<ObjectT::Cscs, &TransferC::transferCscsElement>},
    {TO_FormatFile, L_MENU_TRANSFER_FORMAT_FILE_TOK, FORMAT_FILE_TOK, A_FORMAT_FILE_TOK, FORMAT_FILES_TOK,
     L"Convert", SET_TRANSFER_FORMAT_FILES, true, List<ObjectT::Format>,
     Copy<ObjectT::Format, &TransferC::transferFormatElement>},
    {TO_JobFile, L_MENU_TRANSFER_ANY_FILE_TOK, EXPORTED_JOB_TOK, A_JOB_TOK, SOME_JOBS_TOK, L"JDF",
     SET_TRANSFER_JOBS, true, ListDatabases<ODM::DbJobC::JK_Job>, CopyDatabase<ODM::DbJobC::JK_Job>},
    {TO_SystemRam, L_MENU_TRANSFER_SYSTEM_RAM_TOK, FROM_FILE_TOK, SETTINGS_FILE_TOK, SETTINGS_FILE_TOK,
     L"System", SET_TRANSFER_SYSTEM_RAM, false, ListSettings, CopySettings},
    {TO_GsmStnFile, L_MENU_TRANSFER_MODEM_GSM_STNS_TOK, FROM_FILE_TOK, STATION_LIST_TOK, STATION_LIST_TOK,
     L"Gps", SET_TRANSFER_GSM_STATIONS, false, List<ObjectT::Station>,
     Copy<ObjectT::Station, &TransferC::transferStationElement>},
    {TO_HostFile, L_MENU_TRANSFER_IP_HOSTS_TOK, FROM_FILE_TOK, HOST_LIST_TOK, HOST_LIST_TOK, L"Gps",
     SET_TRANSFER_HOSTS, false, List<ObjectT::Host>, Copy<ObjectT::Host, &TransferC::transferHostElement>},
    {TO_Antenna, L_MENU_TRANSFER_ANTENNA_REC_TOK, ANTENNA_TOK, AN_ANTENNA_TOK, SOME_ANTENNAS_TOK, L"Gps",
     SET_TRANSFER_ANTENNAS, false, ListAntennas, Copy<ObjectT::Antenna, &TransferC::transferAntennaElement>},
    {TO_PZ90Trafo, L_PZ90_TRANSFORMATION_TOK, FROM_FILE_TOK, PZ90_FILE_TOK, PZ90_FILE_TOK, L"Gps\\Pz90", 0,
     false, ListPz90, CopyPz90},
    {TO_IntRadioConfig, RADIO_CONFIGS_TOK, FROM_FILE_TOK, RADIO_CONFIG_TOK, RADIO_CONFIG_TOK,
     L"Config\\Radio", 0, false, List<ObjectT::Corvel2Config>,
     Copy<ObjectT::Corvel2Config, &TransferC::transferCorvel2ConfigElement>},
};

/** The last choices of these pages stay as they are here: where the set was made, copies went to the card,
 * and here they would replace what the card brings. */
long CopySet(const ElementT& source, int target, bool overwrite)
{
    // Loaded before the copy, since the set that arrives brings choices of its own and the present
    // ones could not be read afterwards.
    std::vector<CPI::ConfigSetArchiveC> choices;
    for (const TransferKindT& kind : KINDS)
        if (kind.record)
            choices.emplace_back(0, kind.record).Load();
    const long result =
        Copy<ObjectT::Configuration, &TransferC::transferConfigurationElement>(source, target, overwrite);
    const auto keep = [&](const CCF::ConfigSetProxyPtrT& set) {
        CCF::InfoConfigC info;
        // Only the set just copied is changed. The other sets on the instrument keep their own
        // choices.
        if (info.get(set) != RC_OK || source.objectName != info.m_szConfigName)
            return;
        for (CPI::ConfigSetArchiveC& choice : choices) {
            // The archive keeps the values loaded above and is only pointed at another set, so
            // storing it writes the old choices over those that came with the set. If copies came
            // from the card before, they still do.
            choice.SetConfigSetProxy(set);
            choice.Store();
        }
    };
    // A set that goes to another device is left as it is.
    if (result == RC_OK && target == MEM_SYSTEM)
        ForEachConfigSet(keep);
    return result;
}

}  // namespace

// Returns the latest point that would vanish if the job on the target were replaced, as its id
// with date and time, or an empty string when there is none. A job that cannot be opened gives an
// empty string too.
StringC PointLostBy(const ElementT& copy, int target)
{
    using SDI::PositionC;
    constexpr auto JOB = ODM::DbJobC::JK_Job;
    JobHelperC coming;
    JobHelperC there;
    const std::string file = PathMapC::parseFilePath(copy.fileName).name;
    // The source is opened by its file, since two jobs on a card may share a name. The job to be
    // replaced is found by its job name, as that is what decides about replacing.
    if (!coming.Open(file.c_str(), AppSystemInfoC::eDevicesT(1 << copy.device), JOB) ||
        !there.Open(copy.objectName, AppSystemInfoC::eDevicesT(1 << target), JOB))
        return {};
    StringC lost;
    const auto compare = [&] {
        const ODM::DbTechPointCoordinateClassFilterC measured(
            DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_MEASURED) |
            DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_NAVIGATED));
        // The times tell: points may have been copied or renamed, and deleted on purpose.
        const ODM::DbTechPointStatusFilterC withDeleted(0, 0);
        // Times are compared exactly. That works because a copied point keeps its time unchanged.
        std::set<double> times;
        ODM::DbTechnicalPointIteratorC point;
        ODM::DbTechnicalPointExtentC(coming.GetDatabase()).Select(&withDeleted, nullptr, point);
        for (; point.Not_done(); point.Advance())
            times.insert(point.GetElement()->GetTimeStamp());
        const ODM::DbTechnicalPointSortCriterionC latestFirst(ODM::SO_Descending);
        ODM::DbTechnicalPointExtentC(there.GetDatabase()).Select(&measured, &latestFirst, point);
        // Goes back from the latest point and stops at the first time the source does not have.
        // With 60000, 60001 and 60003 in the source, 60003 is passed over and 60002 is the one
        // reported.
        while (point.Not_done() && times.contains(point.GetElement()->GetTimeStamp()))
            point.Advance();
        // The end was reached, so the source has all the times and the text stays empty.
        if (!point.Not_done())
            return;
        const auto last = point.GetElement();
        // Both jobs went on with the same ids, so the copy has another point of that id.
        const double time = last->GetTimeStamp();
        lost = DBCommonFunctionsC::GetPointId(last) + L" (" + GUI::EditDateCtrlC::Date2String(time) + L" " +
               GUI::EditTimeCtrlC::Time2String(time) + L")";
    };
    TransactionManagerC::Read(compare, false);
    return lost;
}

const TransferKindT& KindOf(ModelT::FWK_TransferObjectTypeT type)
{
    // The type must have an entry in the table, as the result of the search is used without a
    // check. The reference stays valid, because the table lasts as long as the program.
    return *std::ranges::find(KINDS, type, &TransferKindT::type);
}

}  // namespace FWK
