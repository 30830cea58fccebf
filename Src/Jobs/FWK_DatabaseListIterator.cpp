/*
 * Lists the databases of one kind on one device and answers questions about the selected one.
 * Refresh reads the infos into a vector of entries sorted by name, and the selection is a place in
 * that vector. The job object and the number of codes are read only when asked for, by opening the
 * database briefly through look, and are then kept in the entry until the next Refresh.
 * DatabaseDynListC turns the entries into rows.
 */
#include "Jobs/FWK_DatabaseListIterator.h"

#include "Framework/FWK_ListView.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/DatabaseErrors.h"

#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Edit.h"
#include "ODM/Codes.h"
#include "Tokens/Jobs.h"
#include "UTL_Names.h"

namespace FWK {

namespace {

constexpr int COLUMN_NAME = 1;
constexpr int COLUMN_DATE = 2;
constexpr int COLUMN_CREATOR = 3;
constexpr wchar_t NOTHING[] = L"-----";

}  // namespace

DatabaseListIteratorC::DatabaseListIteratorC(AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind,
                                             ODM::DbJobC::SubKindT subKind)
    : m_eDevice(device), m_eKind(kind), m_eSubKind(subKind)
{
    // Named with its class because a constructor does not reach overrides in derived classes
    // anyway.
    DatabaseListIteratorC::Refresh();
}

bool DatabaseListIteratorC::hasNone() const
{
    // These lists begin with an entry that stands for no choice. Lists of ordinary jobs have none
    // and get a default job instead when they would be empty.
    return m_eKind == ODM::DbJobC::JK_Codelist || m_eSubKind != ODM::DbJobC::JSK_Ordinary;
}

void DatabaseListIteratorC::Refresh()
{
    const auto* selected = GetDbDatabaseInfo();
    // Copied, because clearing the entries destroys the info that the pointer refers to.
    const ODM::DbDatabaseInfoC former = selected ? *selected : ODM::DbDatabaseInfoC();
    m_voEntries.clear();
    Reset();
    // The set belongs to the job that was selected before, so it must not outlive the old entries.
    m_oTrfSet.reset();
    read();
    Find(former);
}

void DatabaseListIteratorC::read()
{
    // Without a connection the list stays completely empty, even without the entry for no choice;
    // the same holds after a read error, where entries read so far are dropped.
    const auto connection = GetDbConnection();
    if (!connection)
        return;
    try {
        ODM::DbDatabaseInfoC info;
        for (bool more = connection->GetFirstDatabaseInfo(info); more;
             more = connection->GetNextDatabaseInfo(info)) {
            // A file that cannot be read does not tell its kind; its folder does.
            if (info.GetSemanticFailureFlag() || info.GetVersionFailureFlag())
                info.SetKind(m_eKind);
            // The global transformation set lies among the databases but is no job, so it is left
            // out by its name.
            if (info.GetDatabaseName() != ODM::DbConnectionC::GetGlobalTrafoSetName() &&
                info.GetKind() == m_eKind && info.GetSubKind() == m_eSubKind)
                m_voEntries.push_back({info, {}, {}});
        }
    } catch (const ODM::DbErrorC&) {
        m_voEntries.clear();
        return;
    }
    if (m_voEntries.empty() && !hasNone()) {
        ODM::DbDatabaseInfoC info;
        JobManagementControllerC::CreateDefaultJob(&info, m_eDevice);
        if (!info.GetDatabaseName().empty())
            m_voEntries.push_back({info, {}, {}});
    }
    // Sorted before the entry for no choice is inserted, so that entry stays first whatever its
    // text is. Entries with equal names keep the order in which they were read.
    std::ranges::stable_sort(m_voEntries, UTL::IsNameBefore, &EntryT::GetName);
    if (hasNone())
        m_voEntries.insert(m_voEntries.begin(), EntryT());
}

// An exact name wins, and it can also be the entry for no choice. With nearest set, the next name
// in sort order is taken, or the last one if the text sorts behind all names.
bool DatabaseListIteratorC::Search(const StringC& text, bool nearest)
{
    const auto found = std::ranges::find(m_voEntries, text, &EntryT::GetName);
    if (found != m_voEntries.end() || !nearest || IsEmpty())
        return GoTo(found - m_voEntries.begin());
    // The first entry is skipped because it is not in sort order, which the binary search relies
    // on.
    const auto first = m_voEntries.begin() + (hasNone() ? 1 : 0);
    const auto next =
        std::ranges::lower_bound(first, m_voEntries.end(), text, UTL::IsNameBefore, &EntryT::GetName);
    // With three entries and a text behind them all, next stands at place 3, which is cut to 2.
    return GoTo(std::min<size_t>(next - m_voEntries.begin(), m_voEntries.size() - 1));
}

bool DatabaseListIteratorC::Find(const ODM::DbDatabaseInfoC& info)
{
    // The database name identifies the entry; the job name is used only for an info that has no
    // database name.
    if (info.GetDatabaseName().empty())
        return Search(info.GetJobName());
    const auto found = std::ranges::find_if(m_voEntries, [&info](const EntryT& entry) {
        return entry.info && entry.info->GetDatabaseName() == info.GetDatabaseName();
    });
    return GoTo(found - m_voEntries.begin());
}

StringC DatabaseListIteratorC::EntryT::GetName() const
{
    return info ? StringC(info->GetJobName()) : StringC(0, NONE_TOK);
}

DatabaseListIteratorC::EntryT* DatabaseListIteratorC::current()
{
    // Points into the vector, so it is valid only until the next Refresh.
    return IsEmpty() ? nullptr : &m_voEntries[GetPlace()];
}

const StringC& DatabaseListIteratorC::GetElementStr()
{
    const auto* entry = current();
    // Kept in a member because the method returns a reference; the next call overwrites the text.
    return m_sShown = entry ? entry->GetName() : StringC();
}

ODM::DbDatabaseInfoC* DatabaseListIteratorC::GetDbDatabaseInfo()
{
    auto* entry = current();
    // Null both for an empty list and for the entry that stands for no choice, so callers need
    // only one test.
    return entry && entry->info ? &*entry->info : nullptr;
}

double DatabaseListIteratorC::GetDate()
{
    const auto* info = GetDbDatabaseInfo();
    return info ? info->GetCreationTime() : 0;
}

std::unique_ptr<ODM::DbConnectionC> DatabaseListIteratorC::GetDbConnection() const
{
    return JobManagementControllerC::CreateConnection(m_eDevice, m_eKind);
}

unsigned long DatabaseListIteratorC::GetDBSize()
{
    const auto* info = GetDbDatabaseInfo();
    const auto connection = info ? GetDbConnection() : nullptr;
    return connection ? connection->GetSize(info->GetDatabaseName()) : 0;
}

// Opens the selected database for reading, runs the work on it and closes it again. Errors from
// the work itself are caught here too and told with the given message number. Without a usable job
// or a connection it returns false and the work does not run.
template <class Work>
bool DatabaseListIteratorC::look(unsigned long messageNumber, const Work& work)
{
    auto* info = GetDbDatabaseInfo();
    const bool usable = info && JobManagementControllerC::CheckCompatibility(info, m_eDevice, false);
    const auto connection = usable ? GetDbConnection() : nullptr;
    if (!connection)
        return false;
    try {
        // Declared after the connection, so it is destroyed first. The work must copy what it
        // wants to keep, as the database ends with this block.
        ODM::DbDatabaseC database;
        database.UseConnection(connection.get());
        database.Open(*info, ODM::DbDatabaseC::AS_Read);
        work(database);
        return true;
    } catch (const ODM::DbErrorC& error) {
        TellError(error, messageNumber);
        return false;
    }
}

ODM::DbJobC* DatabaseListIteratorC::GetDbJob()
{
    auto* entry = current();
    // A failed reading leaves the entry without a job, so the next call tries again.
    if (entry && !entry->job)
        look(MSG_JOB_NOT_READ, [entry](const ODM::DbDatabaseC& job) { entry->job = *job.GetJobObject(); });
    return entry && entry->job ? &*entry->job : nullptr;
}

ODM::DbTransformationSetC* DatabaseListIteratorC::GetDBTrfSet()
{
    // Read anew at each call, unlike the job and the codes, so a pointer from an earlier call is
    // no longer valid.
    m_oTrfSet.reset();
    look(MSG_SYSTEM_OF_JOB_NOT_READ, [this](const ODM::DbDatabaseC& job) {
        const auto set = FirstRecordByName<ODM::DbTransformationSetC>(&job);
        if (set.IsInDB())
            m_oTrfSet = *set;
    });
    return m_oTrfSet ? &*m_oTrfSet : nullptr;
}

unsigned short DatabaseListIteratorC::GetNrOfCodes()
{
    auto* entry = current();
    if (entry && !entry->codes) {
        look(MSG_CODES_NOT_COUNTED, [this, entry](const ODM::DbDatabaseC& job) {
            // Each code adds 0 or 1: all of them count in a codelist, while in a job those that
            // came with a point do not.
            unsigned long count = 0;
            ODM::DbCodeDescriptorIteratorC code;
            const ODM::DbCodeDescriptorExtentC codes(&job);
            // A job that has codes only from copied or imported points still lacks its codelist.
            for (codes.SetupIterator(code); code.Not_done(); code.Advance())
                count += m_eKind == ODM::DbJobC::JK_Codelist ||
                         !(code.GetElement()->GetStatus() & ODM::DbCodeDescriptorC::ST_CameWithPoint);
            // Limited before the cast, because a larger count would wrap around: 70000 would turn
            // into 4464.
            entry->codes = static_cast<unsigned short>(std::min(count, 65534UL));
        });
    }
    // Also 0 when the codes could not be read. That is not stored in the entry, so the next call
    // counts again.
    return entry ? entry->codes.value_or(0) : 0;
}

bool DatabaseListIteratorC::Delete()
{
    const auto* info = GetDbDatabaseInfo();
    const auto connection = info ? GetDbConnection() : nullptr;
    if (!connection)
        return false;
    bool deleted = true;
    try {
        connection->RemoveDatabase(*info);
    } catch (const ODM::DbErrorC& error) {
        TellError(error, MSG_DATABASE_NOT_DELETED);
        deleted = false;
    }
    // Noted before Refresh, which resets the place. After deleting row 3, row 2 is selected; after
    // deleting row 0, the new row 0; after a failure, the same row again.
    const size_t place = GetPlace();
    Refresh();
    GoTo(deleted && place > 0 ? place - 1 : place);
    return deleted;
}

DatabaseDynListC::DatabaseDynListC(AppSystemInfoC::eDevicesT device, ODM::DbJobC::KindT kind,
                                   ODM::DbJobC::SubKindT subKind)
    : m_eDevice(device), m_eKind(kind), m_eSubKind(subKind)
{
    AddColTok(P_DB_TABLE_NAME_TOK, 0, COLUMN_NAME);
    AddColTok(DATE_TOK, 0, COLUMN_DATE);
    AddView(*this, {{ListColsT::CW_17, ListColsT::AL_LEFT, COLUMN_NAME},
                    {ListColsT::CW_10, ListColsT::AL_LEFT, COLUMN_DATE}});
    // Only codelists get a second view, which shows the creator where the first one shows the
    // date.
    if (m_eKind == ODM::DbJobC::JK_Codelist) {
        AddColTok(CREATOR_TOK, 0, COLUMN_CREATOR);
        AddView(*this, {{ListColsT::CW_17, ListColsT::AL_LEFT, COLUMN_NAME},
                        {ListColsT::CW_10, ListColsT::AL_LEFT, COLUMN_CREATOR}});
    }
    SetConfig(0);
}

GUI::ListIteratorC* DatabaseDynListC::CreateIterator()
{
    return new DatabaseListIteratorC(m_eDevice, m_eKind, m_eSubKind);
}

bool DatabaseDynListC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    // Relies on CreateIterator, which makes iterators of this type only.
    auto& jobs = static_cast<DatabaseListIteratorC&>(*iterator);
    const double date = jobs.GetDate();
    const auto* info = jobs.GetDbDatabaseInfo();
    row->SetItemStr(COLUMN_NAME, jobs.GetElementStr());
    row->SetItemStr(COLUMN_DATE, date > 0 ? GUI::EditDateCtrlC::Date2String(date) : StringC(NOTHING));
    // Filled for every kind, though only codelists have a column for it. The entry for no choice
    // has neither date nor creator and shows dashes for both.
    return row->SetItemStr(COLUMN_CREATOR, info ? info->GetCreator() : StringC(NOTHING));
}

}  // namespace FWK
