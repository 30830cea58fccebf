/*
 * Derives everything a class needs from its table out of one list of columns: the names and SQL
 * types, the binding of an object to a statement, and the filling of an object from a row. TableC
 * hands Columns<T>::visit one of three visitors, which is called column after column. Binding and
 * reading go by position and not by name, so both depend on the order of that list. The writer
 * counts from 1 and the reader from 0, as SQLite numbers its parameters and result columns. The
 * counters are not set back, so a visitor serves one object and one row.
 */
#pragma once

#include "Store/Class.h"
#include "Store/FileEntry.h"
#include "Store/Values.h"

namespace ODM {

// bool and the character types are integral as well, so they share the INTEGER column with numbers
// and enums.
template <class T>
inline constexpr bool IS_WHOLE = std::is_integral_v<T> || std::is_enum_v<T>;
// Holds for DbRefAnyC itself too, which lets link() of the lister and the writer pass the plain
// base on to operator().
template <class T>
inline constexpr bool IS_LINK = std::is_base_of_v<DbRefAnyC, T>;
template <class T>
inline constexpr bool IS_TEXT = std::is_same_v<T, StringC> || std::is_same_v<T, std::string>;

/** Visits the columns of a class to list them. */
class ColumnListerC {
public:
    template <class T>
    void operator()(const char* name, const T&)
    {
        columns.push_back({name, typeOf<T>(), false});
    }
    template <class Class>
    void link(const char* name, const DbRefAnyC& value, Class)
    {
        (*this)(name, value);
    }
    // The value is a function, and decltype only takes the type of its result: nothing is
    // calculated while the columns are listed.
    template <class Value>
    void derived(const char* name, Value value)
    {
        columns.push_back({name, typeOf<decltype(value())>(), true});
    }

    std::vector<ColumnC> columns;

private:
    // These branches must agree with those of RowWriterC: whatever is neither a number, a
    // reference nor a text is declared BLOB here and bound with bindBytes there.
    template <class T>
    static const char* typeOf()
    {
        if constexpr (IS_WHOLE<T> || IS_LINK<T>)
            return "INTEGER";
        else if constexpr (std::is_floating_point_v<T>)
            return "REAL";
        else
            return IS_TEXT<T> ? "TEXT" : "BLOB";
    }
};

/** Visits the columns of an object to bind them. */
class RowWriterC {
public:
    RowWriterC(StatementC& statement, const FileEntryC* file) : m_oStatement(statement), m_poFile(file) {}

    template <class T>
    void operator()(const char*, const T& value)
    {
        // Counted before the first use, so that the first column is bound at place 1.
        ++m_iPlace;
        if constexpr (IS_WHOLE<T>)
            m_oStatement.bind(m_iPlace, static_cast<std::int64_t>(value));
        else if constexpr (std::is_floating_point_v<T>)
            m_oStatement.bind(m_iPlace, static_cast<double>(value));
        else if constexpr (IS_LINK<T>)
            m_oStatement.bind(m_iPlace, static_cast<std::int64_t>(FileEntryC::IdIn(m_poFile, value)));
        else if constexpr (std::is_same_v<T, StringC>)
            m_oStatement.bind(m_iPlace, value.ToNarrow());
        else if constexpr (std::is_same_v<T, std::string>)
            m_oStatement.bind(m_iPlace, value);
        else
            m_oStatement.bindBytes(m_iPlace, ToStored(value, m_poFile));
    }
    template <class Class>
    void link(const char* name, const DbRefAnyC& value, Class)
    {
        (*this)(name, value);
    }
    // Calculates the value at the moment of writing and binds it at a place of its own, like a
    // field.
    template <class Value>
    void derived(const char* name, Value value)
    {
        (*this)(name, value());
    }

private:
    StatementC& m_oStatement;
    const FileEntryC* m_poFile;
    int m_iPlace = 0;
};

/** Visits the columns of an object to fill them from a row. */
class RowReaderC {
public:
    RowReaderC(const StatementC& row, FileEntryC& file) : m_oRow(row), m_oFile(file) {}

    template <class T>
    void operator()(const char*, T& value)
    {
        // Taken once ahead of the branches, so that each type moves on by exactly one column,
        // beginning with 0.
        const int column = m_iColumn++;
        if constexpr (IS_WHOLE<T>)
            value = static_cast<T>(m_oRow.integer(column));
        else if constexpr (std::is_floating_point_v<T>)
            value = static_cast<T>(m_oRow.real(column));
        else if constexpr (IS_TEXT<T>)
            value = T(m_oRow.bytes(column));
        else if (!FromStored(m_oRow.bytes(column), value, m_oFile))
            throw DbErrorC(DbErrorC::EK_Damaged, "damaged record");
    }
    // Chosen before the general template for a RefC field, as it is the more specialised one; the
    // class follows from the type of the field.
    template <class T>
    void operator()(const char* name, RefC<T>& value)
    {
        link(name, value, ClassOf<T>);
    }
    /** A reference whose class follows from the columns before it. */
    template <class Class>
    void link(const char*, DbRefAnyC& value, Class classOf)
    {
        // The class is asked for only now, when the columns before this one are already in the
        // object, so a function that looks at them sees the values of this row.
        value = m_oFile.link(&classOf(), static_cast<unsigned>(m_oRow.integer(m_iColumn++)));
    }
    // Reads nothing and leaves the counter where it is. The row must therefore hold no derived
    // column ahead of one that is still to be read.
    template <class Value>
    void derived(const char*, Value)
    {
    }

private:
    const StatementC& m_oRow;
    FileEntryC& m_oFile;
    int m_iColumn = 0;
};

/** The class of the objects T. Their table, reading, writing and copying all follow from one list: the
 * columns that Columns<T>::visit names, each once. */
template <class T>
class TableC : public ClassC {
public:
    TableC() : ClassC(Columns<T>::traits(), listed()) {}

    std::unique_ptr<DbObjectC> make() const override { return std::make_unique<T>(); }
    std::unique_ptr<DbObjectC> copy(const DbObjectC& object) const override
    {
        // The cast is not checked, here and in the methods below: the caller must pass objects
        // that really are of class T.
        return std::make_unique<T>(static_cast<const T&>(object));
    }
    void assign(DbObjectC& to, const DbObjectC& from) const override
    {
        static_cast<T&>(to) = static_cast<const T&>(from);
    }
    void write(const DbObjectC& object, StatementC& statement, const FileEntryC* file) const override
    {
        RowWriterC writer(statement, file);
        Columns<T>::visit(writer, static_cast<const T&>(object));
    }
    void read(DbObjectC& object, const StatementC& row, FileEntryC& file) const override
    {
        RowReaderC reader(row, file);
        Columns<T>::visit(reader, static_cast<T&>(object));
    }

private:
    static std::vector<ColumnC> listed()
    {
        ColumnListerC lister;
        // visit needs an object to name its fields; the lister looks only at their types, not at
        // their values.
        T object;
        Columns<T>::visit(lister, object);
        // A member of a local object is not moved by itself on return; without std::move the list
        // would be copied.
        return std::move(lister.columns);
    }
};

}  // namespace ODM

/** Makes the class known to the rest of the library. Stands behind the Columns of the class. */
#define ODM_TABLE(Name)                                                                                      \
    const ClassC& TableOf(const Name*)                                                                       \
    {                                                                                                        \
        static const TableC<Name> s_table;                                                                   \
        return s_table;                                                                                      \
    }
