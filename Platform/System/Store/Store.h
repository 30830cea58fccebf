#pragma once

#include <compare>
#include <cstdint>
#include <filesystem>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <string>

struct sqlite3;

namespace SIM {

/** Tables of the settings. All have the same columns: number, name, value. */
enum class TableT : int {
    Items,    ///< number: configuration set, 0 for what exists once
    Records,  ///< the same; name: owner and record
    Antennas,
    Templates,
    Devices,
    Stations,
    Hosts,
    Instrument,  ///< what the instrument remembers of itself
    UserSettings,
    Lock,       ///< the owner's PIN: never leaves the instrument
    Temporary,  ///< never on the disk
};

struct KeyT {
    TableT table;
    std::int64_t number;
    std::string name;

    friend auto operator<=>(const KeyT&, const KeyT&) = default;
};

/** Everything the instrument remembers beside its jobs, in the file settings.db.
 *
 * Reading costs no disk access. A damaged file is renamed, and a new one begun. When the file cannot be
 * written, its values are there all the same, and only changes are refused. */
class StoreC {
public:
    /** The settings of the running instrument. */
    StoreC();
    explicit StoreC(const std::filesystem::path& folder);
    ~StoreC();

    using ValuesT = std::map<KeyT, std::string>;
    using RangeT = std::ranges::subrange<ValuesT::const_iterator>;

    /** Null when there is no such value. Any write may end the life of the text. */
    const std::string* find(const KeyT& key) const;
    /** The values of a table, in the order of their numbers. A write ends the life of the answer. */
    RangeT select(TableT table) const { return selectFrom(table, FIRST); }
    RangeT selectFrom(TableT table, std::int64_t number) const
    {
        return between({table, number, ""}, {TableT(int(table) + 1), FIRST, ""});
    }
    RangeT select(TableT table, std::int64_t number) const
    {
        return between({table, number, ""}, {table, number + 1, ""});
    }
    /** First number above all that the table uses. */
    std::int64_t freeNumber(TableT table) const;

    /** New values by their keys; a key without a value is removed. */
    using ChangesT = std::map<KeyT, std::optional<std::string>>;

    /** Makes all the changes or none. True once they are on the disk. */
    bool write(const ChangesT& changes);
    bool write(const KeyT& key, const std::string& value) { return write({{key, value}}); }

    /** From now on new values are found but not yet written. Each begin needs its end. */
    void beginTogether() { ++m_lTogether; }
    /** The end of the outermost begin writes all new values or none. False when that failed. */
    bool endTogether();

    /** While trying, new values are found but never written; see CCF::TrialC. */
    void setTrying(bool trying) { m_bTrying = trying; }
    void endTrial(const KeyT& key) { m_aTrials.erase(key); }

    /** The values of a settings file that is not in use, such as one on the card; none when it is damaged or
     * not there. */
    static std::optional<ValuesT> readFile(const std::filesystem::path& file);
    /** Makes a new file with these values. */
    static bool writeFile(const std::filesystem::path& file, const ValuesT& values);

private:
    struct CloserT {
        void operator()(sqlite3* database) const;
    };
    using DatabasePtrT = std::unique_ptr<sqlite3, CloserT>;

    static constexpr auto FIRST = std::numeric_limits<std::int64_t>::min();

    RangeT between(const KeyT& from, const KeyT& to) const
    {
        return {m_aValues.lower_bound(from), m_aValues.lower_bound(to)};
    }

    int open(const std::filesystem::path& file);
    bool saveAll(const ChangesT& changes);
    /** Makes the changes in memory. The answer holds the changes that take them back. */
    ChangesT apply(const ChangesT& changes);
    /** Reads the values of a file that cannot be written. */
    void readCopy(const std::filesystem::path& file);

    DatabasePtrT m_poDatabase;
    ValuesT m_aValues;
    ValuesT m_aTrials;
    bool m_bTrying = false;
    int m_lTogether = 0;
    /** Changes that endTogether has to write, and the changes that take them back. */
    ChangesT m_aWaiting;
    ChangesT m_aBefore;
};

/** The store of the running instrument. */
StoreC& Store();

}  // namespace SIM
