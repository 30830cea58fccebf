#include "ODM/Salvage.h"

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <string_view>
#include <unordered_set>
#include <variant>

#include "Files/HostFile.h"
#include "Files/Markers.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Points.h"
#include "ODM/Transaction.h"
#include "Store/Class.h"
#include "Store/PageCheck.h"
#include "Store/Schema.h"
#include "UTL_Files.h"

namespace ODM {

namespace {

// This file reads the pages of a damaged database by itself, in the file format of SQLite: each table and
// index is a tree of pages, whose leaves hold the rows. SQLite finds rows only from the root of the tree, so
// that one lost page may hide all others from it.

enum PageKindT : unsigned char { INDEX_NODE = 2, TABLE_NODE = 5, INDEX_LEAF = 10, TABLE_LEAF = 13 };

constexpr std::size_t USABLE = PAGE_SIZE - CHECKSUM_SIZE;

using ValueT = std::variant<std::monostate, std::int64_t, double, std::string>;
using RecordT = std::vector<ValueT>;

[[noreturn]] void throwDamaged() { throw DbErrorC(DbErrorC::EK_Damaged, "damaged page"); }

/** Reads numbers and texts from bytes, one after the other. Throws instead of reading beyond the end. */
class BytesC {
public:
    BytesC(std::string_view bytes, std::size_t place) : m_sBytes(bytes), m_uPlace(place) {}

    std::size_t place() const { return m_uPlace; }
    std::string_view take(std::uint64_t count)
    {
        if (m_uPlace > m_sBytes.size() || count > m_sBytes.size() - m_uPlace)
            throwDamaged();
        m_uPlace += count;
        return m_sBytes.substr(m_uPlace - count, count);
    }
    /** The highest byte comes first. */
    std::uint64_t number(std::size_t bytes)
    {
        std::uint64_t number = 0;
        for (const char byte : take(bytes))
            number = number << 8 | static_cast<unsigned char>(byte);
        return number;
    }
    /** A number of one to nine bytes: seven bits of each byte count, and the eighth says that another byte
     * follows. A ninth byte counts whole. */
    std::uint64_t shortNumber()
    {
        std::uint64_t result = 0;
        for (int i = 0; i < 8; ++i) {
            const std::uint64_t byte = number(1);
            result = result << 7 | (byte & 0x7F);
            if (byte < 0x80)
                return result;
        }
        return result << 8 | number(1);
    }

private:
    std::string_view m_sBytes;
    std::size_t m_uPlace;
};

ValueT ValueOf(std::uint64_t type, BytesC& bytes)
{
    constexpr std::size_t SIZES[] = {0, 1, 2, 3, 4, 6, 8, 8};
    constexpr std::uint64_t REAL = 7, ZERO = 8, ONE = 9, FIRST_TEXT = 12;
    if (type >= FIRST_TEXT)
        return std::string(bytes.take((type - FIRST_TEXT) / 2));
    if (type == ZERO || type == ONE)
        return std::int64_t(type - ZERO);
    if (type == 0 || type > ONE)
        return {};
    const std::uint64_t bits = bytes.number(SIZES[type]);
    const std::size_t unused = 64 - 8 * SIZES[type];
    if (type != REAL)
        return static_cast<std::int64_t>(bits << unused) >> unused;
    double real;
    std::memcpy(&real, &bits, sizeof real);
    return real;
}

RecordT RecordOf(std::string_view payload)
{
    BytesC types(payload, 0);
    const std::uint64_t end = types.shortNumber();
    BytesC values(payload, end);
    RecordT record;
    while (types.place() < end)
        record.push_back(ValueOf(types.shortNumber(), values));
    return record;
}

class PagesC {
public:
    explicit PagesC(const std::string& hostPath)
        : m_oFile(hostPath, std::ios::binary), m_uCount(SizeOf(hostPath) / PAGE_SIZE)
    {
    }

    std::uint64_t count() const { return m_uCount; }
    /** Reads a page; the first has the number 1. Throws when the page is not as it was written. */
    std::string read(std::uint64_t number)
    {
        std::string page(PAGE_SIZE, '\0');
        const auto offset = static_cast<std::int64_t>((number - 1) * PAGE_SIZE);
        m_oFile.clear();
        if (number < 1 || number > m_uCount || !m_oFile.seekg(offset) ||
            !m_oFile.read(page.data(), PAGE_SIZE) || !IsAsWritten(page.data(), offset))
            throwDamaged();
        return page;
    }
    /** The bytes of a row or index entry. Those that do not fit into the cell lie
     * in a chain of further pages. */
    std::string payloadOf(BytesC& cell, std::uint64_t size, bool isTable)
    {
        constexpr std::size_t LEAST = (USABLE - 12) * 32 / 255 - 23, IN_CHAIN = USABLE - 4;
        const std::size_t most = isTable ? USABLE - 35 : (USABLE - 12) * 64 / 255 - 23;
        if (size <= most)
            return std::string(cell.take(size));
        if (size > m_uCount * PAGE_SIZE)
            throwDamaged();
        const std::uint64_t here = LEAST + (size - LEAST) % IN_CHAIN;
        std::string payload(cell.take(here <= most ? here : LEAST));
        for (std::uint64_t next = cell.number(4); payload.size() < size;) {
            const std::string page = read(next);
            BytesC rest(page, 0);
            next = rest.number(4);
            payload += rest.take(std::min<std::uint64_t>(size - payload.size(), IN_CHAIN));
        }
        return payload;
    }

private:
    std::ifstream m_oFile;
    std::uint64_t m_uCount;
};

/** Statements that set right the records that refer to lost ones. */
constexpr const char* REPAIRS[] = {
    // A lost point is made again: each of its measurements has a copy of the point id.
    "INSERT OR IGNORE INTO abstract_point(id, point_id, status) SELECT abstract_point, max(point_id), 0 FROM"
    " technical_point WHERE abstract_point NOT IN (SELECT id FROM abstract_point) GROUP BY abstract_point",
    // Without one of its parts a coordinate system would give wrong coordinates.
    "DELETE FROM transformation WHERE location_part NOT IN (SELECT 0 UNION SELECT id FROM transformation)"
    " OR height_part NOT IN (SELECT 0 UNION SELECT id FROM transformation)",
    "DELETE FROM transformation_set WHERE ellipsoid NOT IN (SELECT 0 UNION SELECT id FROM ellipsoid)"
    " OR projection NOT IN (SELECT 0 UNION SELECT id FROM projection)"
    " OR datum_transformation NOT IN (SELECT 0 UNION SELECT id FROM transformation)"
    " OR projected_transformation NOT IN (SELECT 0 UNION SELECT id FROM transformation)"
    " OR local_transformation NOT IN (SELECT 0 UNION SELECT id FROM transformation)"
    " OR geoid_model NOT IN (SELECT 0 UNION SELECT id FROM geoid_model)"
    " OR cscs_model NOT IN (SELECT 0 UNION SELECT id FROM cscs_model)"};

/** Takes the rows of a damaged file into a new one. */
class SalvageC {
public:
    /** The damaged file says at which pages its trees begin. When that is lost, a job is still readable: its
     * trees begin at the same pages as those of the new job. */
    SalvageC(const std::string& damaged, const std::string& target, bool isJob)
        : m_oPages(damaged), m_abVisited(m_oPages.count() + 1), m_oTarget(target, SqliteC::READ_WRITE)
    {
        for (const ClassC* objects : ClassC::All()) {
            // REPLACE, since the new job already has a job record, in whose place the salvaged one goes.
            const std::string sql = "REPLACE" + objects->insertSql().substr(std::strlen("INSERT"));
            m_aoTables.push_back({objects, StatementC(m_oTarget.get(), sql)});
        }
        try {
            SqliteC database(damaged, SqliteC::READ_ONLY);
            findTrees(database);
            m_iNextId = database.number("SELECT next_id FROM meta");
        } catch (const DbErrorC&) {
            if (isJob)
                findTrees(m_oTarget);
        }
    }

    /** Answers what is lost; nothing when no row could be read. */
    std::optional<LossC> run()
    {
        // The new file needs no protection against a loss of power: nobody sees it before it is whole.
        m_oTarget.run("PRAGMA synchronous=OFF; PRAGMA journal_mode=OFF; BEGIN");
        for (TableT& table : m_aoTables) {
            for (std::size_t i = 0; i < table.trees.size(); ++i) {
                const unsigned long gaps = readTree(table, table.trees[i], i == 0);
                table.gaps += i == 0 ? gaps : 0;
                table.isAllKnown |= i > 0 && gaps == 0;
            }
        }
        readHiddenLeaves();
        if (m_aiTaken.empty())
            return std::nullopt;
        // New records must not get the unique ids of lost ones: references to
        // the lost records would find them.
        constexpr std::int64_t MORE_THAN_LOST = 100 * PAGE_SIZE;
        if (!m_iNextId)
            m_iNextId = m_iLastId + MORE_THAN_LOST;
        m_oTarget.run("UPDATE meta SET next_id=" + std::to_string(m_iNextId));
        for (const TableT& table : m_aoTables)
            // Without all control points a system that distributes residuals would give wrong coordinates.
            if (table.gaps && table.objects == &ClassOf<DbControlPointPairC>())
                m_oTarget.run("DELETE FROM transformation_set WHERE residual_distribution<>0");
        for (const char* repair : REPAIRS)
            m_oTarget.run(repair);
        m_oTarget.run("COMMIT");
        return loss();
    }

private:
    struct TableT {
        const ClassC* objects;
        StatementC insert;
        /** First pages of the trees: that of the rows, then one for each index. */
        std::vector<std::uint64_t> trees = {};
        /** Pages and rows that cannot be read. */
        unsigned long gaps = 0;
        /** Unique ids that the indexes of the table name. All rows are known when
         * one index can be read whole. */
        std::unordered_set<std::int64_t> known = {};
        bool isAllKnown = false;
    };

    void findTrees(SqliteC& database)
    {
        StatementC trees(database.get(),
                         "SELECT rootpage FROM sqlite_schema WHERE tbl_name=?1 ORDER BY type='table' DESC");
        for (TableT& table : m_aoTables) {
            trees.bind(1, table.objects->table());
            table.trees.clear();
            while (trees.step())
                table.trees.push_back(static_cast<std::uint64_t>(trees.integer(0)));
        }
    }

    /** Reads a tree from its first page. Answers how many pages and entries cannot be read. */
    unsigned long readTree(TableT& table, std::uint64_t root, bool isTable)
    {
        unsigned long gaps = 0;
        std::vector<std::uint64_t> ahead = {root};
        while (!ahead.empty()) {
            const std::uint64_t number = ahead.back();
            ahead.pop_back();
            try {
                const std::string page = m_oPages.read(number);
                const auto kind = PageKindT(page[0]);
                const bool isNode = kind == TABLE_NODE || kind == INDEX_NODE;
                if (m_abVisited[number] || isTable != (kind == TABLE_NODE || kind == TABLE_LEAF))
                    throwDamaged();
                m_abVisited[number] = true;
                if (isNode)
                    ahead.push_back(BytesC(page, 8).number(4));
                BytesC places(page, isNode ? 12 : 8);
                for (auto cells = BytesC(page, 3).number(2); cells > 0; --cells) {
                    BytesC cell(page, places.number(2));
                    if (isNode)
                        ahead.push_back(cell.number(4));
                    if (kind != TABLE_NODE)
                        gaps += !readCell(table, cell, isTable);
                }
            } catch (const DbErrorC& error) {
                if (error.GetKind() != DbErrorC::EK_Damaged)
                    throw;
                ++gaps;
            }
        }
        return gaps;
    }

    bool readCell(TableT& table, BytesC& cell, bool isTable)
    {
        const std::uint64_t size = cell.shortNumber();
        const auto id = static_cast<std::int64_t>(isTable ? cell.shortNumber() : 0);
        RecordT record;
        try {
            record = RecordOf(m_oPages.payloadOf(cell, size, isTable));
        } catch (const DbErrorC&) {
            return false;
        }
        // An index entry ends with the id of its row.
        if (!isTable && !record.empty() && std::holds_alternative<std::int64_t>(record.back()))
            note(table.known, std::get<std::int64_t>(record.back()));
        return !isTable || (fits(record, *table.objects) && take(table, id, record));
    }

    /** True when the record may be a row of the class. Its first value, the id, is always empty: SQLite
     * keeps the id in the tree instead. */
    static bool fits(const RecordT& record, const ClassC& objects)
    {
        constexpr std::string_view KINDS[] = {"", "INTEGER REAL", "REAL", "TEXT BLOB"};
        const std::vector<ColumnC>& columns = objects.columns();
        if (record.size() != columns.size() + 1 || record.front().index() != 0)
            return false;
        return std::equal(columns.begin(), columns.end(), record.begin() + 1,
                          [&](const ColumnC& column, const ValueT& value) {
                              return value.index() == 0 ||
                                     KINDS[value.index()].find(column.type) != std::string_view::npos;
                          });
    }

    bool take(TableT& table, std::int64_t id, const RecordT& record)
    {
        const std::vector<ColumnC>& columns = table.objects->columns();
        for (std::size_t i = 0; i < columns.size(); ++i) {
            const int place = static_cast<int>(i) + 1;
            const ValueT& value = record[i + 1];
            if (const auto* whole = std::get_if<std::int64_t>(&value))
                table.insert.bind(place, *whole);
            else if (const auto* real = std::get_if<double>(&value))
                table.insert.bind(place, *real);
            else if (const auto* bytes = std::get_if<std::string>(&value))
                columns[i].type == std::string_view("BLOB") ? table.insert.bindBytes(place, *bytes)
                                                            : table.insert.bind(place, *bytes);
            else
                table.insert.bind(place, std::numeric_limits<double>::quiet_NaN());
        }
        table.insert.bind(table.objects->placeOf("id"), id);
        table.insert.run();
        note(m_aiTaken, id);
        return true;
    }

    void note(std::unordered_set<std::int64_t>& ids, std::int64_t id)
    {
        ids.insert(id);
        m_iLastId = std::max(m_iLastId, id);
    }

    /** Reads the leaves that no tree reaches any more. Their table must be one that has lost a page. */
    void readHiddenLeaves()
    {
        for (std::uint64_t number = 1; number <= m_oPages.count(); ++number) {
            if (m_abVisited[number])
                continue;
            try {
                const std::string page = m_oPages.read(number);
                if (page[0] != TABLE_LEAF)
                    continue;
                BytesC cell(page, BytesC(page, 8).number(2));
                const std::uint64_t size = cell.shortNumber();
                cell.shortNumber();
                const RecordT record = RecordOf(m_oPages.payloadOf(cell, size, true));
                const auto owner = std::ranges::find_if(m_aoTables, [&](const TableT& table) {
                    return table.gaps && fits(record, *table.objects);
                });
                if (owner != m_aoTables.end())
                    owner->gaps += readTree(*owner, number, true);
            } catch (const DbErrorC& error) {
                if (error.GetKind() != DbErrorC::EK_Damaged)
                    throw;
            }
        }
    }

    LossC loss() const
    {
        LossC loss;
        for (const TableT& table : m_aoTables) {
            const auto isLost = [&](std::int64_t id) { return !m_aiTaken.contains(id); };
            const auto lost = static_cast<unsigned long>(std::ranges::count_if(table.known, isLost));
            const unsigned long atLeast = table.isAllKnown ? lost : std::max(lost, table.gaps);
            if (table.objects == &ClassOf<DbTechnicalPointC>())
                loss = {table.gaps && !table.isAllKnown, atLeast, loss.others};
            else if (table.objects != &ClassOf<DbAbstractPointC>())
                loss.others += atLeast;
        }
        // A lost page may have been empty: at most as many records are lost as there are unique ids
        // that were given and are not found.
        const auto unseen = static_cast<unsigned long>(m_iNextId - JOB_ID) - m_aiTaken.size();
        loss.others = std::min(loss.others, unseen);
        return loss;
    }

    PagesC m_oPages;
    std::vector<bool> m_abVisited;
    SqliteC m_oTarget;
    std::vector<TableT> m_aoTables;
    std::unordered_set<std::int64_t> m_aiTaken;
    /** The next unique id of the damaged file; 0 when it is lost. */
    std::int64_t m_iNextId = 0;
    std::int64_t m_iLastId = 0;
};

}  // namespace

bool IsDamaged(const std::string& path)
{
    const std::string host = UTL::HostPath(path);
    try {
        // Opening the file for writing first takes back what a loss of power has interrupted.
        SqliteC database(host, SqliteC::READ_WRITE);
        CheckSchema(database);
        PagesC pages(host);
        for (std::uint64_t number = 1; number <= pages.count(); ++number)
            pages.read(number);
        return false;
    } catch (const DbErrorC& error) {
        return error.GetKind() == DbErrorC::EK_Damaged;
    }
}

std::optional<LossC> Salvage(const std::string& damaged, const std::string& path, DbJobC::KindT kind)
{
    const std::string host = UTL::HostPath(path);
    const std::string unfinished = UTL::Unfinished(host);
    DbJobC job;
    job.SetName(std::filesystem::path(host).stem().string());
    job.SetKind(kind);
    std::optional<LossC> loss;
    try {
        const bool isJob = HasExtension(host, DATABASE_EXTENSION);
        CreateSchema(unfinished, isJob ? &job : nullptr);
        loss = SalvageC(UTL::HostPath(damaged), unfinished, isJob).run();
        if (loss)
            Publish(unfinished, host);
        if (loss && isJob)
            WriteMarkers(host, kind);
    } catch (const DbErrorC&) {
        UTL::Remove(unfinished);
        throw;
    }
    UTL::Remove(unfinished);
    return loss;
}

}  // namespace ODM
