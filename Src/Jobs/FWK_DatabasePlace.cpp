/*
 * Finds the name a database gets in a folder, and creates databases that, outside a transaction of
 * the caller, receive their final name after they have been filled. The lookups share Find, which
 * tests one database after the other and logs a database error instead of passing it on, so an
 * unreadable folder answers like one without a match. CreateWholeDatabase creates, fills and
 * publishes in that order, and removes the database again when filling or publishing fails.
 */
#include "Jobs/FWK_DatabasePlace.h"

#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_TransactionManager.h"

#include "BSS_Files.h"
#include "ODM/Salvage.h"
#include "UTL_Files.h"

#include <optional>

namespace FWK {

namespace {

/** The first database in the folder that fits; none when the folder cannot be read. */
template <class Fits>
std::optional<ODM::DbDatabaseInfoC> Find(const std::string& folder, const Fits& fits)
{
    try {
        ODM::DbConnectionC connection;
        connection.Connect(folder);
        ODM::DbDatabaseInfoC info;
        for (bool more = connection.GetFirstDatabaseInfo(info); more;
             more = connection.GetNextDatabaseInfo(info))
            if (fits(info))
                return info;
    } catch (const ODM::DbErrorC& error) {
        LogError(error);
    }
    return std::nullopt;
}

}  // namespace

DatabasePlaceT FindDatabasePlace(const std::string& folder, const std::string& source,
                                 const std::string& file)
{
    const auto coming = Find(source, [&](const auto& info) { return info.GetDatabaseName() == file; });
    // A database with the semantic failure flag is recognised by its file name, the others by job
    // name and sub kind together. The lambda dereferences coming, so it may run only when the
    // source was found.
    const auto isSame = [&](const ODM::DbDatabaseInfoC& info) {
        return info.GetSemanticFailureFlag()
                   ? info.GetDatabaseName() == file
                   : info.GetJobName() == coming->GetJobName() && info.GetSubKind() == coming->GetSubKind();
    };
    const bool isWhole = coming && !coming->GetSemanticFailureFlag() && !coming->GetVersionFailureFlag() &&
                         !ODM::IsDamaged(PathOfDatabase(source, file));
    // This test also guards the dereference in isSame. A source that is missing, flagged or
    // damaged never replaces an existing database but gets a new name below.
    if (isWhole)
        if (const auto same = Find(folder, isSame))
            return {same->GetDatabaseName(), true};
    try {
        ODM::DbConnectionC connection;
        connection.Connect(folder);
        // The buffer goes both ways: it brings the wished name in and holds the unique one
        // afterwards.
        char free[256] = "";
        UTL::UnicodeToAscii(file, free);
        connection.ProduceUniqueDatabaseName(free);
        return {.file = free, .isNothing = !coming || coming->GetSemanticFailureFlag()};
    } catch (const ODM::DbErrorC& error) {
        LogError(error);
        return {};
    }
}

std::string PathOfDatabase(const std::string& folder, const std::string& file)
{
    using CDT::FIL::PathMapC;
    return folder + "\\" + file + "." + PathMapC::getFileExtension(CDT::FIL::PATH_JOB);
}

StringC NameOfDatabase(const std::string& folder, const std::string& file)
{
    const auto found = Find(folder, [&](const auto& info) { return info.GetDatabaseName() == file; });
    return found ? found->GetJobName() : StringC(file);
}

bool IsSameDatabase(const std::string& first, const std::string& second)
{
    return StringC(first.c_str()).Compare(StringC(second.c_str()), false) == 0;
}

bool CreateWholeDatabase(ODM::DbConnectionC& connection, ODM::DbDatabaseInfoC& info, const std::string& name,
                         const std::function<bool()>& fill)
{
    // Within a transaction of the caller the database has its name from the beginning: it could get another
    // one only when that transaction has ended.
    const auto* around = TransactionManagerC::Current();
    const bool isWithin = around && around->Is_active();
    info.SetDatabaseName(isWithin ? name : UTL::Unfinished(name));
    const std::string made = UTL::HostPath(connection.GetAddress() + "\\" + info.GetDatabaseName());
    const bool isMade = TransactionManagerC::Write([&] { connection.CreateDatabase(info); }, false);
    const auto publish = [&] {
        return isWithin || !UTL::Publish(made, UTL::HostPath(PathOfDatabase(connection.GetAddress(), name)));
    };
    // The order matters: publishing moves on to the final name only what fill has completed.
    if (isMade && fill() && publish()) {
        info.SetDatabaseName(name);
        return true;
    }
    // The removal needs the name used for creation, so info is cleared afterwards. An empty name
    // tells the caller that nothing was made.
    if (isMade)
        TransactionManagerC::Write([&] { connection.RemoveDatabase(info); }, false);
    info.SetDatabaseName({});
    return false;
}

std::map<std::string, StringC> NamesOfDatabases(const std::string& folder)
{
    std::map<std::string, StringC> names;
    // Answering false makes Find go on to the last database. If an error ends the walk early, the
    // names collected so far are returned.
    Find(folder, [&names](const auto& info) {
        names[info.GetDatabaseName()] = info.GetJobName();
        return false;
    });
    return names;
}

}  // namespace FWK
