/*
 * Holds the settings in memory and mirrors them in an SQLite file. The constructor opens the file
 * and loads its tables into one map, from which find() and select() answer. It tries a second time
 * after most errors, renames a damaged file and, when the file stays unusable, reads a copy.
 * write() saves to the disk first and then changes the map, except between beginTogether() and
 * endTogether(), where the map changes at once and the disk follows at the end. While trying, new
 * values go to a separate map that find() asks first.
 */
#include "Store/Store.h"

#include "CCF_Storing.h"
#include "SIM_Instrument.h"
#include "Store/ConfigSets.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

#include <nlohmann/json.hpp>
#include <sqlite3.h>

#include <algorithm>
#include <array>

namespace SIM {

namespace {

struct TableNameT {
    TableT table;
    const char* name;
};

// Temporary has no entry here, so it gets no table, and load() and save() pass it by. The names go
// unquoted into the SQL text, so they have to be plain identifiers.
constexpr std::array TABLES = {
    TableNameT{TableT::Items, "items"},
    TableNameT{TableT::Records, "records"},
    TableNameT{TableT::Antennas, "antennas"},
    TableNameT{TableT::Templates, "templates"},
    TableNameT{TableT::Devices, "devices"},
    TableNameT{TableT::Stations, "stations"},
    TableNameT{TableT::Hosts, "hosts"},
    TableNameT{TableT::Instrument, "instrument"},
    TableNameT{TableT::UserSettings, "usersettings"},
    TableNameT{TableT::Lock, "lock"},
};

// The value is the name under which the damaged file was kept; that the key exists is the sign of
// damage.
const KeyT DAMAGE{TableT::Instrument, 0, "damage"};

/** A prepared statement. */
class StatementC {
public:
    // A failure to prepare is remembered and comes back from step(), so callers have one result to
    // check.
    StatementC(sqlite3* database, const std::string& sql)
    {
        m_lResult = sqlite3_prepare_v2(database, sql.c_str(), -1, &m_poStatement, nullptr);
    }
    StatementC(const StatementC&) = delete;
    StatementC& operator=(const StatementC&) = delete;
    ~StatementC() { sqlite3_finalize(m_poStatement); }

    void bind(int place, std::int64_t number) { sqlite3_bind_int64(m_poStatement, place, number); }
    void bind(int place, const std::string& text)
    {
        // SQLITE_TRANSIENT lets SQLite copy the text, so a temporary such as file.string() may be
        // gone before step().
        sqlite3_bind_text(m_poStatement, place, text.data(), int(text.size()), SQLITE_TRANSIENT);
    }

    /** SQLITE_ROW, SQLITE_DONE or an error. */
    int step() { return m_lResult == SQLITE_OK ? sqlite3_step(m_poStatement) : m_lResult; }

    std::int64_t number(int column) const { return sqlite3_column_int64(m_poStatement, column); }
    std::string text(int column) const
    {
        // Asked for before the length, so that the length counts the same UTF-8 bytes. A NULL
        // column gives a null pointer.
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_poStatement, column));
        return text ? std::string(text, std::size_t(sqlite3_column_bytes(m_poStatement, column)))
                    : std::string();
    }

private:
    sqlite3_stmt* m_poStatement = nullptr;
    int m_lResult;
};

int run(sqlite3* database, const std::string& sql)
{
    return sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr);
}

/** Makes the tables that the file does not have yet. */
int createTables(sqlite3* database)
{
    std::string sql = "BEGIN;";
    for (const TableNameT& table : TABLES) {
        sql += std::string("CREATE TABLE IF NOT EXISTS ") + table.name +
               "(number INTEGER, name TEXT, value TEXT, PRIMARY KEY(number, name)) WITHOUT ROWID;";
    }
    return run(database, sql + "COMMIT;");
}

int load(sqlite3* database, StoreC::ValuesT& values)
{
    StatementC check(database, "PRAGMA quick_check(1)");
    // quick_check answers with a row: "ok" or the first problem that it found. Without a row the
    // check itself could not run.
    if (const int result = check.step(); result != SQLITE_ROW)
        return result;
    if (check.text(0) != "ok")
        return SQLITE_CORRUPT;
    for (const TableNameT& table : TABLES) {
        StatementC rows(database, std::string("SELECT number, name, value FROM ") + table.name);
        int result;
        while ((result = rows.step()) == SQLITE_ROW)
            values[{table.table, rows.number(0), rows.text(1)}] = rows.text(2);
        if (result != SQLITE_DONE)
            return result;
    }
    return SQLITE_OK;
}

int save(sqlite3* database, const StoreC::ChangesT& changes)
{
    // After the first failure the remaining changes are skipped and the transaction stays open:
    // saveAll() has to roll it back, or the next BEGIN would fail.
    int result = run(database, "BEGIN");
    for (const auto& [key, value] : changes) {
        const auto table = std::ranges::find(TABLES, key.table, &TableNameT::table);
        if (table == TABLES.end())
            continue;
        StatementC statement(database, value ? std::string("REPLACE INTO ") + table->name + " VALUES(?, ?, ?)"
                                             : std::string("DELETE FROM ") + table->name +
                                                   " WHERE number = ? AND name = ?");
        statement.bind(1, key.number);
        statement.bind(2, key.name);
        if (value)
            statement.bind(3, *value);
        if (result == SQLITE_OK) {
            const int done = statement.step();
            result = done == SQLITE_DONE ? SQLITE_OK : done;
        }
    }
    return result == SQLITE_OK ? run(database, "COMMIT") : result;
}

/** Whether a value has so many levels that copying or writing it, one call a level, could overflow the
 * stack. */
bool isTooDeep(const std::string& text)
{
    constexpr int DEEPEST = 100;
    bool isDeep = false;
    // Returning false discards what was parsed, so once a value is too deep the rest is not kept
    // either, and no deep tree is built.
    const auto look = [&](int depth, auto, auto&) { return !(isDeep |= depth > DEEPEST); };
    [[maybe_unused]] const auto read = nlohmann::json::parse(text, look, false);
    return isDeep;
}

bool isDamage(int result)
{
    // SQLITE_ERROR comes, for instance, when a table lacks a column that load() selects. A busy
    // file is not damage and keeps its name.
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT || result == SQLITE_ERROR;
}

void log(const char* format, const std::filesystem::path& file)
{
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, format, file.string());
}

/** Renames the file and its journal to the first free name. */
std::filesystem::path keepAside(const std::filesystem::path& file)
{
    std::filesystem::path aside;
    // The condition also sets the name: when .damaged1 is there already, the loop ends at
    // .damaged2.
    for (int number = 1;
         std::filesystem::exists(aside = file.string() + ".damaged" + std::to_string(number));)
        ++number;
    std::error_code ignored;
    std::filesystem::rename(file, aside, ignored);
    // SQLite finds the journal by the name of its database, so it has to move along; left behind,
    // it would lie beside the new file.
    std::filesystem::rename(file.string() + "-wal", aside.string() + "-wal", ignored);
    return aside;
}

}  // namespace

void StoreC::CloserT::operator()(sqlite3* database) const { sqlite3_close(database); }

StoreC::StoreC() : StoreC(InstrumentC::Instance().dataDirectory())
{
    // A new file, or one begun anew after damage, has no items yet and gets its first
    // configuration set here.
    if (select(TableT::Items).empty())
        write(firstConfigSet());
}

StoreC::StoreC(const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "settings.db";
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);

    int result = open(file);
    // The error may be over a moment later, so try once more. A file that another program writes is the
    // exception: SQLite has already waited for that program.
    if (result != SQLITE_OK && result != SQLITE_BUSY)
        result = open(file);
    if (isDamage(result)) {
        m_poDatabase.reset();
        const std::filesystem::path aside = keepAside(file);
        log("Settings damaged, kept as %s and begun anew.\n", aside);
        result = open(file);
        write(DAMAGE, aside.filename());
    }
    if (result != SQLITE_OK) {
        log("Settings cannot be written: %s\n", file);
        readCopy(file);
    }
    UTL::Flush(folder);
}

StoreC::~StoreC() = default;

int StoreC::open(const std::filesystem::path& file)
{
    // An earlier connection may hold the file exclusively and would keep the new one out, so it
    // goes first. The values go too, for a failed load may have left some of them.
    m_poDatabase.reset();
    m_aValues.clear();
    sqlite3* database = nullptr;
    int result =
        sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
    // Taken over before the check: SQLite may hand out a connection even when opening fails, and
    // that one has to be closed as well.
    m_poDatabase.reset(database);
    if (result != SQLITE_OK)
        return result;
    sqlite3_busy_timeout(database, 2000);
    // With this journal a change needs only one flush. Full synchronisation waits for it: what was written
    // survives a loss of power.
    result = run(database, "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL");
    if (result == SQLITE_OK)
        result = createTables(database);
    return result == SQLITE_OK ? load(database, m_aValues) : result;
}

void StoreC::readCopy(const std::filesystem::path& file)
{
    // Reading needs the journal, too, and SQLite wants to write it: both files are copied to where it can.
    std::string folder = (std::filesystem::temp_directory_path() / "settings-XXXXXX").string();
    if (!mkdtemp(folder.data()))
        return;
    const std::filesystem::path copy = folder + "/settings.db";
    std::error_code ignored;
    std::filesystem::copy_file(file, copy, ignored);
    std::filesystem::copy_file(file.string() + "-wal", copy.string() + "-wal", ignored);
    // The copy takes over the permissions of its source, which may forbid writing.
    std::filesystem::permissions(copy, std::filesystem::perms::owner_write,
                                 std::filesystem::perm_options::add, ignored);
    open(copy);
    // Without a connection saveAll() refuses changes meant for the disk, while the values just
    // read stay in memory.
    m_poDatabase.reset();
    std::filesystem::remove_all(folder, ignored);
}

std::optional<StoreC::ValuesT> StoreC::readFile(const std::filesystem::path& file)
{
    sqlite3* database = nullptr;
    const int result = sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READONLY, nullptr);
    const DatabasePtrT closer(database);
    ValuesT values;
    // The file comes from outside: views and triggers that it may define must not run.
    if (result != SQLITE_OK || run(database, "PRAGMA trusted_schema=OFF") != SQLITE_OK ||
        sqlite3_db_config(database, SQLITE_DBCONFIG_ENABLE_VIEW, 0, nullptr) != SQLITE_OK ||
        load(database, values) != SQLITE_OK)
        return {};
    // Whoever goes through all records, or adds one, counts on from the last number. That would overflow
    // after the highest number there is, so records with such numbers are left out.
    std::erase_if(values, [](const auto& value) {
        constexpr std::int64_t HIGHEST = 1'000'000'000;
        return value.first.number > HIGHEST || isTooDeep(value.second);
    });
    return values;
}

bool StoreC::writeFile(const std::filesystem::path& file, const ValuesT& values)
{
    std::error_code ignored;
    // VACUUM INTO, used below, refuses a target that already has content.
    std::filesystem::remove(file, ignored);
    sqlite3* database = nullptr;
    const int result = sqlite3_open(":memory:", &database);
    const DatabasePtrT closer(database);
    if (result != SQLITE_OK || createTables(database) != SQLITE_OK ||
        save(database, {values.begin(), values.end()}) != SQLITE_OK)
        return false;
    StatementC copy(database, "VACUUM INTO ?");
    copy.bind(1, file.string());
    return copy.step() == SQLITE_DONE;
}

const std::string* StoreC::find(const KeyT& key) const
{
    // A trial value hides the stored one until endTrial() takes it away; setTrying(false) does not
    // do that. select() does not see trial values.
    const auto tried = m_aTrials.find(key);
    if (tried != m_aTrials.end())
        return &tried->second;
    const auto found = m_aValues.find(key);
    return found == m_aValues.end() ? nullptr : &found->second;
}

std::int64_t StoreC::freeNumber(TableT table) const
{
    const auto values = select(table);
    // The last entry has the highest number: after 7 comes 8. An empty table, or one whose numbers
    // end at 0 or below, gives 1.
    return values.empty() ? 1 : std::max<std::int64_t>(std::prev(values.end())->first.number, 0) + 1;
}

bool StoreC::write(const ChangesT& changes)
{
    if (m_bTrying) {
        // A removal becomes an empty text here, so find() then gives "" and not null.
        for (const auto& [key, value] : changes)
            m_aTrials[key] = value.value_or("");
        return true;
    }
    if (m_lTogether == 0 && !saveAll(changes))
        return false;
    ChangesT before = apply(changes);
    if (m_lTogether > 0) {
        // merge() keeps entries that are already there, so the oldest value wins: when a value
        // goes from 1 to 2 to 3 in one group, m_aBefore holds 1 and m_aWaiting holds 3.
        m_aBefore.merge(before);
        for (const auto& [key, value] : changes)
            m_aWaiting[key] = value;
    }
    return true;
}

bool StoreC::endTogether()
{
    // An inner end leaves the writing to the outermost one and returns true, though nothing is on
    // the disk yet.
    if (--m_lTogether > 0)
        return true;
    const ChangesT before = std::exchange(m_aBefore, {});
    const bool isSaved = saveAll(std::exchange(m_aWaiting, {}));
    if (!isSaved)
        apply(before);
    return isSaved;
}

bool StoreC::saveAll(const ChangesT& changes)
{
    // True for an empty set of changes as well, so a group without writes does not touch the disk.
    const bool memoryOnly = std::ranges::all_of(
        changes, [](const auto& change) { return change.first.table == TableT::Temporary; });
    if (memoryOnly || (m_poDatabase && save(m_poDatabase.get(), changes) == SQLITE_OK))
        return true;
    if (m_poDatabase)
        run(m_poDatabase.get(), "ROLLBACK");
    CCF::GetNotStoredSubject()->notify(0);
    return false;
}

StoreC::ChangesT StoreC::apply(const ChangesT& changes)
{
    ChangesT before;
    for (const auto& [key, value] : changes) {
        const auto old = m_aValues.find(key);
        // A key that was not there is noted without a value, so taking the change back removes it.
        before[key] = old != m_aValues.end() ? std::optional(old->second) : std::nullopt;
        if (value)
            m_aValues[key] = *value;
        else
            m_aValues.erase(key);
    }
    return before;
}

StoreC& Store() { return *InstrumentC::Instance().service<StoreC>(); }

}  // namespace SIM

namespace CCF {

namespace {

struct NotStoredT {
    BSS::TSK::SubjectC subject;
};

}  // namespace

BSS::TSK::SubjectC* GetNotStoredSubject()
{
    return &SIM::InstrumentC::Instance().service<NotStoredT>()->subject;
}

bool WereSettingsDamaged() { return SIM::Store().find(SIM::DAMAGE); }

void NoteDamageIsKnown() { SIM::Store().write({{SIM::DAMAGE, std::nullopt}}); }

TrialC::TrialC() { SIM::Store().setTrying(true); }

TrialC::~TrialC() { SIM::Store().setTrying(false); }

TogetherC::TogetherC() { SIM::Store().beginTogether(); }

TogetherC::~TogetherC() { Store(); }

// The exchange lets the end run once: after an explicit Store() the destructor does nothing more.
// The destructor drops the result, so whoever needs it calls Store() first.
bool TogetherC::Store() { return !std::exchange(m_bOpen, false) || SIM::Store().endTogether(); }

}  // namespace CCF
