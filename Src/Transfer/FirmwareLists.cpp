/*
 * Fills a request with the lists that it asks for, straight into the request object. One overload
 * of Answer lists jobs, codelists, coordinate systems or languages by handing the request's
 * entries to one helper per kind, which appends to them. The other looks up one job or codelist by
 * name and then lists its files through a connection of their own. Both empty the list first, so a
 * request can be used again. The first reports success from the start, the second only once the
 * files are listed.
 */
#include "FirmwareRequests.h"
#include "TransferKinds.h"

#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "LOD_Apps.h"
#include "RSC_LangManager.h"

namespace FWK {

using namespace CSC::AXC;
using BSS::HAL::MEM_SYSTEM;
using ODM::DbJobC;

namespace {

using EntriesT = std::vector<InformationEntryT>;

InformationEntryT Entry(const std::string& name, const std::string& where, unsigned long major,
                        unsigned long minor)
{
    return {name, where, 0, static_cast<unsigned short>(major), static_cast<unsigned short>(minor)};
}

std::string FolderOf(int device, int pathId)
{
    std::string folder;
    CDT::FIL::PathMapC::getPath(device, pathId, folder);
    return folder;
}

// The filter arrives as a plain number in the request, so these values must stay as they are.
enum JobFilterT { FILTER_ALL = 0, FILTER_TERRAIN = 1, FILTER_OTHERS = 2 };

// FILTER_OTHERS takes the kinds from 1 up to the one before JSK_Dtm. A job of kind 0, or of one
// beyond JSK_Dtm, therefore shows up only under FILTER_ALL, and an unknown filter number lets
// nothing pass.
bool Passes(const ODM::DbDatabaseInfoC& info, int filter)
{
    const int kind = info.GetSubKind();
    return filter == FILTER_ALL || (filter == FILTER_TERRAIN && kind == DbJobC::JSK_Dtm) ||
           (filter == FILTER_OTHERS && kind >= 1 && kind < DbJobC::JSK_Dtm);
}

void ListDatabases(int device, DbJobC::KindT kind, int filter, EntriesT& entries)
{
    JobHelperC jobs;
    ODM::DbDatabaseInfoC info;
    // The helper carries the position of the search from one call to the next, so the same one
    // must serve the whole loop. Each call overwrites info.
    for (bool more = jobs.GetFirstDatabaseInfo(info, DeviceOf(device), kind); more;
         more = jobs.GetNextDatabaseInfo(info))
        if (Passes(info, filter))
            entries.push_back(
                {info.GetJobName().ToNarrow(), info.GetDatabaseName(), info.GetCreationTime(), 0, 0});
}

void ListSystems(int device, EntriesT& entries)
{
    for (const auto& system : KindOf(UtiTransferModelC::TO_CoordSystems).list(device))
        entries.push_back(
            Entry(system.objectName.ToNarrow(), ODM::DbConnectionC::GetGlobalTrafoSetName(), 0, 0));
}

void ListLanguages(int device, EntriesT& entries)
{
    const RSC::LangManagerC& manager = *RSC::LangManagerC::getInstance();
    std::vector<RSC::LanguagePtrT> languages;
    // Any device but the system memory is asked for language files that could be loaded from its
    // folder, and these carry their own version.
    if (device != MEM_SYSTEM) {
        manager.getLoadableLangs(FolderOf(device, CDT::FIL::PATH_LANGUAGE), languages);
        for (const RSC::LanguagePtrT& language : languages)
            entries.push_back(Entry(language->getName(), "", language->getVersion().getMajorCode(),
                                    language->getVersion().getMinorCode()));
        return;
    }
    // A loaded language has the version of the firmware.
    CCF::CommonVersionC version;
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getVersion(version);
    manager.getLoadedLangs(languages);
    for (const RSC::LanguagePtrT& language : languages)
        entries.push_back(
            Entry(language->getName(), "", version.system.getVersionNumber(), version.system.getRelease()));
}

void ListApplicationLanguages(int device, EntriesT& entries)
{
    const LOD::APP::AppLoadManagerC& manager =
        *LOD::CommonLoaderC::getCommonLoaderInstance()->getAppLoadManager();
    std::vector<LOD::APP::ApplicationPtrT> applications;
    // Numbers from MEM_SYSTEM upwards mean the applications already loaded, lower ones those
    // waiting in the folder of the device.
    if (device >= MEM_SYSTEM)
        manager.getLoadedApps(applications);
    else
        manager.getLoadableApps(FolderOf(device, CDT::FIL::PATH_APPLICATION), applications);
    for (const LOD::APP::ApplicationPtrT& application : applications) {
        const std::string& shortName = application->getShortName();
        std::vector<RSC::LanguagePtrT> languages;
        RSC::LangManagerC::getInstance()->getSupportedLangs(application->getAppId(), languages);
        // Each pair of application and language gives an entry: three languages give three entries
        // with the same name and version, and an application without languages gives none.
        for (const RSC::LanguagePtrT& language : languages)
            entries.push_back(Entry(shortName.empty() ? application->getDisplayName() : shortName,
                                    language->getName(), application->getVersion().getMajorCode(),
                                    application->getVersion().getMinorCode()));
    }
}

/** The groups of a job's files that have a type of their own. */
constexpr unsigned long GROUPS_OF_JOB = 2 | 4, GROUP_OF_RAW_DATA = 8;
enum FileListT { LIST_ALL = 0, LIST_OTHERS = 1, LIST_RAW_DATA = 2, LIST_CODELIST = 3 };

// A codelist's files are all of type 3. Otherwise the groups of the job are tested first: group 4
// gives 0, group 8 gives 2, group 1 gives 1, and a file in both 2 and 8 still gives 0.
std::uint8_t TypeOf(const ODM::DbFileInfoC& file, int list)
{
    if (list == LIST_CODELIST)
        return 3;
    return file.GetGroup() & GROUPS_OF_JOB ? 0 : file.GetGroup() & GROUP_OF_RAW_DATA ? 2 : 1;
}

}  // namespace

void Answer(ExchangeSystemInformationC& request)
{
    using RequestT = ExchangeSystemInformationC;
    request.entries.clear();
    request.result = RC_OK;
    // A kind without a case here ends with no entries and RC_OK.
    switch (request.kind) {
    case RequestT::JOBS:
        return ListDatabases(request.device, DbJobC::JK_Job, request.jobFilter, request.entries);
    case RequestT::CODELISTS:
        return ListDatabases(request.device, DbJobC::JK_Codelist, FILTER_ALL, request.entries);
    case RequestT::COORDINATE_SYSTEMS:
        return ListSystems(request.device, request.entries);
    case RequestT::SYSTEM_LANGUAGES:
        return ListLanguages(request.device, request.entries);
    case RequestT::APPLICATION_LANGUAGES:
        return ListApplicationLanguages(request.device, request.entries);
    }
}

void Answer(ExchangeJobFileListC& request)
{
    constexpr unsigned long FILES_OF_JOB = 1, RAW_DATA_FILES = 8;
    // Every number but LIST_CODELIST looks among the jobs.
    const auto kind = request.kind == LIST_CODELIST ? DbJobC::JK_Codelist : DbJobC::JK_Job;
    const auto device = DeviceOf(request.device);
    request.files.clear();
    // This stands for each early return below and is replaced only at the end.
    request.result = CPI::RCE::RC_NOTOK;

    JobHelperC jobs;
    ODM::DbDatabaseInfoC info;
    bool isFound = jobs.GetFirstDatabaseInfo(info, device, kind);
    // Names are compared one by one, and the first database that bears the name is taken; info
    // then holds its record for the query of the files.
    while (isFound && info.GetJobName() != StringC(request.name))
        isFound = jobs.GetNextDatabaseInfo(info);
    const auto connection = JobManagementControllerC::CreateConnection(device, kind);
    if (!isFound || !connection)
        return;

    ODM::DbJobFileEnumeratorC files;
    files.UseConnection(connection.get());
    ODM::DbFileInfoC file;
    // The mask already narrows the query. LIST_OTHERS shares the mask of LIST_ALL, so the loop has
    // to drop the files of groups 2, 4 and 8 itself.
    const unsigned long mask = request.kind == LIST_RAW_DATA ? RAW_DATA_FILES : FILES_OF_JOB;
    for (bool more = files.QueryFirstFile(file, info.GetDatabaseName(), mask); more;
         more = files.QueryNextFile(file))
        if (request.kind != LIST_OTHERS || !(file.GetGroup() & (GROUPS_OF_JOB | GROUP_OF_RAW_DATA)))
            request.files.push_back({TypeOf(file, request.kind), file.GetFileName()});
    // A job that has no matching file is a success with an empty list.
    request.result = RC_OK;
}

}  // namespace FWK
