#pragma once

#include "CCF_ConfigSetProxy.h"
#include "StringC.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

namespace SIM {
struct ConfigValueT;
}

namespace CPI {

/** A record of values, read in the order in which they were written.
 *
 * Numbers are kept by value: any integer type reads any integer that fits it. Reading past the end, or a
 * text as a number, leaves the target alone and turns good() false. */
class ArchiveC {
public:
    /** Reads the record from its first value on. False when there is none; the archive is then empty. */
    bool Load();
    /** Replaces the whole record; true once it is on the disk. Records of owner 0 are announced. */
    bool Store();
    void Clear();

    bool SetVersionNumber(unsigned long version);
    /** False when the record carries none; the target then keeps its value. */
    template <std::integral T>
    bool GetVersionNumber(T& version) const
    {
        return m_oVersion && assign(*m_oVersion, version);
    }

    /** Load and Store then use the configuration set of this proxy. Records that exist once, outside the
     * sets, ignore it. */
    void SetConfigSetProxy(const CCF::ConfigSetProxyPtrT& proxy) { m_spProxy = proxy; }

    /** False once a value could not be read. */
    bool good() const { return m_bGood; }

    template <std::integral T>
    ArchiveC& operator<<(T value)
    {
        if constexpr (std::signed_integral<T>)
            return append(std::int64_t(value));
        else
            return append(std::uint64_t(value));
    }
    /** A choice is stored as its number; Read gives it back. */
    template <class Choice>
    requires std::is_enum_v<Choice> ArchiveC& operator<<(Choice value)
    {
        return *this << std::int64_t(value);
    }
    ArchiveC& operator<<(double value) { return append(value); }
    ArchiveC& operator<<(const StringC& text) { return append(text.ToNarrow()); }
    ArchiveC& operator<<(const wchar_t* text) { return *this << StringC(text); }
    ArchiveC& operator<<(const char* text) { return *this << StringC(text); }

    template <std::integral T>
    ArchiveC& operator>>(T& value)
    {
        const ValueT* next = take();
        m_bGood = next && assign(*next, value) && m_bGood;
        return *this;
    }
    /** Reads one of the choices from 0 to `last`. With any other number, as damage leaves it, the target
     * keeps its value. */
    template <class Choice>
    ArchiveC& Read(Choice& value, std::type_identity_t<Choice> last)
    {
        std::int64_t number = -1;
        *this >> number;
        if (number >= 0 && number <= std::int64_t(last))
            value = Choice(number);
        return *this;
    }
    ArchiveC& operator>>(double& value);
    ArchiveC& operator>>(float& value);
    ArchiveC& operator>>(StringC& text);
    /** A text too long for the array is cut; the array always ends with a zero. */
    template <std::size_t N>
    ArchiveC& operator>>(wchar_t (&text)[N])
    {
        return readText(text, N);
    }
    template <std::size_t N>
    ArchiveC& operator>>(char (&text)[N])
    {
        return readText(text, N);
    }

protected:
    enum class PlaceT { ConfigSet, System, Temporary };

    ArchiveC(PlaceT place, unsigned long owner, unsigned long record);

private:
    using ValueT = std::variant<std::int64_t, std::uint64_t, double, std::string>;

    template <std::integral T>
    static bool assign(const ValueT& from, T& to)
    {
        return std::visit(
            [&to]<class Number>(const Number& number) {
                if constexpr (std::integral<Number>) {
                    const T narrowed = static_cast<T>(number);
                    if (static_cast<Number>(narrowed) != number || (narrowed < T()) != (number < Number()))
                        return false;
                    to = narrowed;
                    return true;
                } else {
                    return false;
                }
            },
            from);
    }

    SIM::ConfigValueT place() const;
    ArchiveC& append(ValueT value);
    const ValueT* take();
    const std::string* takeText();
    ArchiveC& readText(wchar_t* text, std::size_t size);
    ArchiveC& readText(char* text, std::size_t size);

    PlaceT m_ePlace;
    unsigned long m_lOwner;
    unsigned long m_lRecord;
    CCF::ConfigSetProxyPtrT m_spProxy;
    std::optional<ValueT> m_oVersion;
    std::vector<ValueT> m_aValues;
    std::size_t m_lNext = 0;
    bool m_bGood = true;
};

/** A record of the active configuration set, or of the set of a proxy. Owner 0 is the system, else an
 * application. */
class ConfigSetArchiveC : public ArchiveC {
public:
    ConfigSetArchiveC(unsigned long owner, unsigned long record) : ArchiveC(PlaceT::ConfigSet, owner, record)
    {
    }
};

/** A record that exists once on the instrument. */
class SystemArchiveC : public ArchiveC {
public:
    SystemArchiveC(unsigned long owner, unsigned long record) : ArchiveC(PlaceT::System, owner, record) {}
};

/** A record that lasts until the instrument is switched off. */
class TemporaryArchiveC : public ArchiveC {
public:
    TemporaryArchiveC(unsigned long owner, unsigned long record) : ArchiveC(PlaceT::Temporary, owner, record)
    {
    }
};

}  // namespace CPI
