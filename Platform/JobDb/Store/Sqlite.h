#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

namespace ODM {

/** Throws the error of a failed SQLite call as the library's own. */
[[noreturn]] void throwError(sqlite3* database, int result);

class SqliteC;

/** Gives a statement back to its keeper after use, or destroys it when it has none. */
struct EndOfStatementC {
    SqliteC* keeper = nullptr;
    void operator()(sqlite3_stmt* statement) const;
};

/** One prepared statement. It copies the texts and blobs bound to it, which need not live as long. */
class StatementC {
public:
    StatementC() = default;
    StatementC(sqlite3* database, const std::string& sql);
    /** After use the database keeps the statement for the next one with the same text: to compile a statement
     * takes longer than most runs. */
    StatementC(SqliteC& database, const std::string& sql);

    void bind(int place, std::int64_t value) { check(sqlite3_bind_int64(get(), place, value)); }
    void bind(int place, double value) { check(sqlite3_bind_double(get(), place, value)); }
    void bind(int place, const std::string& text)
    {
        check(sqlite3_bind_text64(get(), place, text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8));
    }
    void bindBytes(int place, const std::string& bytes)
    {
        check(sqlite3_bind_blob64(get(), place, bytes.data(), bytes.size(), SQLITE_TRANSIENT));
    }

    /** Goes to the next row. False when there is none: the statement is then ready for the next run. */
    bool step();
    /** Ends a run before its last row. */
    void reset() { sqlite3_reset(get()); }
    /** Runs a statement that gives no rows. */
    void run();

    std::int64_t integer(int column) const { return sqlite3_column_int64(get(), column); }
    /** NaN for null, as which SQLite stores NaN. */
    double real(int column) const
    {
        return isNull(column) ? std::numeric_limits<double>::quiet_NaN()
                              : sqlite3_column_double(get(), column);
    }
    bool isNull(int column) const { return sqlite3_column_type(get(), column) == SQLITE_NULL; }
    /** Text or bytes. */
    std::string bytes(int column) const;

    explicit operator bool() const { return m_poStatement != nullptr; }

private:
    friend class SqliteC;

    sqlite3_stmt* get() const { return m_poStatement.get(); }
    void check(int result) const
    {
        if (result != SQLITE_OK)
            throwError(sqlite3_db_handle(get()), result);
    }

    std::unique_ptr<sqlite3_stmt, EndOfStatementC> m_poStatement;
};

/** Ends a statement's run with the scope, even when an error leaves it. */
class RunC {
public:
    explicit RunC(StatementC& statement) : m_oStatement(statement) {}
    RunC(const RunC&) = delete;
    RunC& operator=(const RunC&) = delete;
    ~RunC() { m_oStatement.reset(); }

private:
    StatementC& m_oStatement;
};

/** An open database file. */
class SqliteC {
public:
    enum ModeT { READ_ONLY, READ_WRITE, CREATE };

    SqliteC(const std::string& hostPath, ModeT mode);

    sqlite3* get() const { return m_poDatabase.get(); }
    void run(const std::string& sql);
    /** Runs a statement whose error is only logged, since nobody could do anything about it. */
    void tryTo(const std::string& sql);
    /** The first value of the first row, or 0. */
    std::int64_t number(const std::string& sql);
    bool isReadOnly() const { return sqlite3_db_readonly(get(), "main") == 1; }
    /** True without a transaction: none was begun, or an error has ended it. */
    bool isIdle() const { return sqlite3_get_autocommit(get()) != 0; }

private:
    friend class StatementC;
    friend struct EndOfStatementC;
    struct CloseC {
        void operator()(sqlite3* database) const { sqlite3_close_v2(database); }
    };

    /** A kept statement with this text; null when none is free. */
    sqlite3_stmt* takeKept(const std::string& sql);
    void keep(sqlite3_stmt* statement);

    std::unique_ptr<sqlite3, CloseC> m_poDatabase;
    std::unordered_multimap<std::string, StatementC> m_aoKept;
};

}  // namespace ODM
