#pragma once

#include "StringC.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/** Lists the members by which a structure is stored and compared. Stands below them. */
#define STORED_FIELDS(...)                                                                                   \
    void exchange(CCF::FieldsC& fields) { fields.list(#__VA_ARGS__, __VA_ARGS__); }

namespace CCF {

/** Moves the fields of a structure into its stored text or out of it, each under its name.
 *
 * A field that the text lacks, or that does not fit, keeps its value. What the text holds beside the fields
 * is kept. Passwords, PINs and PUKs are stored encrypted, which their names tell: password, pin, puk. */
class FieldsC {
public:
    template <class Structure>
    static void read(const std::string& text, Structure& structure)
    {
        FieldsC fields(text, true);
        structure.exchange(fields);
    }

    /** The text with the structure's fields written into it. The text given is the one stored before, or
     * empty. */
    template <class Structure>
    static std::string write(const std::string& text, const Structure& structure)
    {
        FieldsC fields(text, false);
        const_cast<Structure&>(structure).exchange(fields);
        return fields.text();
    }

    /** The names are parted by commas and stand in the order of the values. */
    template <class... T>
    void list(std::string_view names, T&... values)
    {
        (member(names, values), ...);
    }

private:
    struct StateC;

    FieldsC(const std::string& text, bool reading);
    ~FieldsC();

    std::string text() const;

    /** Steps into the field of the first name and cuts this name off the list. False when reading and there
     * is no such field. */
    bool enter(std::string_view& names);
    bool enter(std::size_t index);
    void leave();

    void number(std::int64_t& value);
    void number(double& value);
    void string(StringC& value);
    void string(char* value, std::size_t size);
    void string(wchar_t* value, std::size_t size);
    /** Number of elements: the stored one when reading, else the given one. */
    std::size_t count(std::size_t size);

    template <class T>
    void member(std::string_view& names, T& value)
    {
        if (enter(names)) {
            exchange(value);
            leave();
        }
    }

    template <class T>
    void exchange(T& value)
    {
        if constexpr (std::is_enum_v<T>) {
            auto underlying = static_cast<std::underlying_type_t<T>>(value);
            exchange(underlying);
            value = static_cast<T>(underlying);
        } else if constexpr (std::integral<T>) {
            std::int64_t wide = value;
            number(wide);
            if (static_cast<std::int64_t>(static_cast<T>(wide)) == wide)
                value = static_cast<T>(wide);
        } else if constexpr (std::floating_point<T>) {
            double wide = value;
            number(wide);
            value = static_cast<T>(wide);
        } else {
            value.exchange(*this);
        }
    }

    void exchange(StringC& value) { string(value); }

    template <std::size_t N>
    void exchange(char (&value)[N])
    {
        string(value, N);
    }

    template <std::size_t N>
    void exchange(wchar_t (&value)[N])
    {
        string(value, N);
    }

    template <class T, std::size_t N>
    void exchange(T (&values)[N])
    {
        count(N);
        elements(values, N);
    }

    template <class T>
    void exchange(std::vector<T>& values)
    {
        values.resize(count(values.size()));
        elements(values.data(), values.size());
    }

    template <class T>
    void elements(T* values, std::size_t size)
    {
        for (std::size_t i = 0; i < size; ++i) {
            if (enter(i)) {
                exchange(values[i]);
                leave();
            }
        }
    }

    std::unique_ptr<StateC> m_poState;
};

}  // namespace CCF
