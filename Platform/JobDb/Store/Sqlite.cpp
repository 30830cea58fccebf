/*
 * Wraps an SQLite connection and its prepared statements, and turns failed calls into DbErrorC. A
 * statement made from a SqliteC goes back to it at the end of its life and is handed out again for
 * the same text, so the connection must outlive it. One made from the bare handle is destroyed
 * instead. After its last row or an error, step() leaves a statement reset; whoever stops earlier
 * has to reset it, for which RunC serves.
 */
#include "Store/Sqlite.h"

#include "ODM/Transaction.h"
#include "Store/IdOrder.h"
#include "Store/PageCheck.h"
#include "UTL_Log.h"
#include "UTL_Names.h"

namespace ODM {

namespace {

DbErrorC::KindT kindOf(int result)
{
    // These are primary result codes. An extended code would match no case and become EK_Storage.
    switch (result) {
    case SQLITE_NOMEM:
        return DbErrorC::EK_OutOfMemory;
    case SQLITE_FULL:
        return DbErrorC::EK_DeviceFull;
    case SQLITE_CORRUPT:
    case SQLITE_NOTADB:
    case SQLITE_FORMAT:
        return DbErrorC::EK_Damaged;
    default:
        return DbErrorC::EK_Storage;
    }
}

/** Compares two texts in the form in which SQLite calls a collation. */
template <int (*Compare)(std::string_view, std::string_view)>
int compareTexts(void*, int firstSize, const void* first, int secondSize, const void* second)
{
    const auto text = [](const void* bytes, int size) {
        return std::string_view(static_cast<const char*>(bytes), static_cast<size_t>(size));
    };
    return Compare(text(first, firstSize), text(second, secondSize));
}

int compareNames(std::string_view first, std::string_view second)
{
    // IsNameBefore knows only before or not before, while a collation needs a third answer for
    // equal texts.
    if (first == second)
        return 0;
    return UTL::IsNameBefore(StringC(std::string(first)), StringC(std::string(second))) ? -1 : 1;
}

}  // namespace

void throwError(sqlite3* database, int result)
{
    // The connection's message is more precise, but belongs to its latest call. If that had
    // another result, or there is no connection, the general text for the code is used.
    const bool isLast = database && sqlite3_errcode(database) == result;
    throw DbErrorC(kindOf(result), isLast ? sqlite3_errmsg(database) : sqlite3_errstr(result));
}

StatementC::StatementC(sqlite3* database, const std::string& sql)
{
    sqlite3_stmt* statement = nullptr;
    // Only the first statement of the text is compiled; for several at once there is SqliteC::run.
    const int result =
        sqlite3_prepare_v2(database, sql.c_str(), static_cast<int>(sql.size()), &statement, nullptr);
    m_poStatement.reset(statement);
    if (result != SQLITE_OK)
        throwError(database, result);
}

StatementC::StatementC(SqliteC& database, const std::string& sql)
{
    // A newly compiled statement is taken out of its temporary owner, which would otherwise
    // destroy it at the end of the line.
    sqlite3_stmt* const kept = database.takeKept(sql);
    m_poStatement = {kept ? kept : StatementC(database.get(), sql).m_poStatement.release(),
                     EndOfStatementC{&database}};
}

void EndOfStatementC::operator()(sqlite3_stmt* statement) const
{
    if (keeper)
        keeper->keep(statement);
    else
        sqlite3_finalize(statement);
}

bool StatementC::step()
{
    const int result = sqlite3_step(get());
    if (result == SQLITE_ROW)
        return true;
    if (result == SQLITE_DONE) {
        // Without the reset the statement would refuse new values. The bound ones outlast it.
        sqlite3_reset(get());
        return false;
    }
    sqlite3* database = sqlite3_db_handle(get());
    // The reset keeps the error, and leaves the statement fit for another try.
    sqlite3_reset(get());
    throwError(database, result);
}

void StatementC::run()
{
    RunC run(*this);
    while (step()) {
    }
}

std::string StatementC::bytes(int column) const
{
    // The pointer is fetched before the size, the order SQLite asks for. It is null for NULL and
    // for an empty blob, and both give an empty string.
    const void* bytes = sqlite3_column_blob(get(), column);
    const int size = sqlite3_column_bytes(get(), column);
    return bytes ? std::string(static_cast<const char*>(bytes), static_cast<size_t>(size)) : std::string();
}

SqliteC::SqliteC(const std::string& hostPath, ModeT mode)
{
    // Indexed by ModeT, so the order must follow that enum.
    constexpr int FLAGS[] = {SQLITE_OPEN_READONLY, SQLITE_OPEN_READWRITE,
                             SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE};
    sqlite3* database = nullptr;
    const int result =
        sqlite3_open_v2(hostPath.c_str(), &database, FLAGS[mode] | SQLITE_OPEN_NOMUTEX, CheckedPages());
    // SQLite can give a handle even when opening fails. It is taken over before the check so that
    // it gets closed.
    m_poDatabase.reset(database);
    if (result != SQLITE_OK)
        throwError(database, result);
    // A job may come from a stranger: views and triggers that it defines must not run.
    for (const int kind : {SQLITE_DBCONFIG_ENABLE_VIEW, SQLITE_DBCONFIG_ENABLE_TRIGGER})
        sqlite3_db_config(database, kind, 0, nullptr);
    // These two orders are for queries only: other programs could not read a
    // table or an index that uses them.
    sqlite3_create_collation(database, "ID_ORDER", SQLITE_UTF8, nullptr, compareTexts<CompareIds>);
    sqlite3_create_collation(database, "NAME_ORDER", SQLITE_UTF8, nullptr, compareTexts<compareNames>);
    if (mode == CREATE) {
        // The room for the checksum and the page size must be set while the file is still empty:
        // the first write fixes the layout of its pages.
        int reserved = CHECKSUM_SIZE;
        sqlite3_file_control(database, "main", SQLITE_FCNTL_RESERVE_BYTES, &reserved);
        run("PRAGMA page_size=" + std::to_string(PAGE_SIZE));
    }
}

sqlite3_stmt* SqliteC::takeKept(const std::string& sql)
{
    const auto kept = m_aoKept.find(sql);
    if (kept == m_aoKept.end())
        return nullptr;
    // Released first, since erasing the entry would otherwise destroy the statement.
    sqlite3_stmt* const statement = kept->second.m_poStatement.release();
    m_aoKept.erase(kept);
    return statement;
}

void SqliteC::keep(sqlite3_stmt* statement)
{
    constexpr size_t MOST = 100;
    if (m_aoKept.size() == MOST)
        m_aoKept.clear();
    // The next user must find neither old values nor a read still going on.
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    StatementC kept;
    // Kept statements have no keeper: clearing the map then destroys them rather than calling
    // keep() again.
    kept.m_poStatement = {statement, {}};
    m_aoKept.emplace(sqlite3_sql(statement), std::move(kept));
}

void SqliteC::run(const std::string& sql)
{
    const int result = sqlite3_exec(get(), sql.c_str(), nullptr, nullptr, nullptr);
    if (result != SQLITE_OK)
        throwError(get(), result);
}

void SqliteC::tryTo(const std::string& sql)
{
    try {
        run(sql);
    } catch (const DbErrorC& error) {
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_FAILED_CHECK, "%s: %s", sql,
                                 error.GetErrorString());
    }
}

std::int64_t SqliteC::number(const std::string& sql)
{
    // This statement is destroyed on return, which ends the read although it may have stopped at
    // its first row.
    StatementC statement(get(), sql);
    return statement.step() ? statement.integer(0) : 0;
}

}  // namespace ODM
