#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "StringC.h"

/**
 * Values as bytes: a version byte, then the fields, numbers little endian. A class takes part by an operation
 * `visit`, which hands its fields to a visitor in their order.
 */
namespace API {

static_assert(std::endian::native == std::endian::little);

class BytesWriterC {
public:
    template <class... Fields>
    void operator()(const Fields&... fields)
    {
        (write(fields), ...);
    }
    std::string take() { return std::move(m_sBytes); }

private:
    template <class T>
    void write(const T& value)
    {
        if constexpr (std::is_enum_v<T>)
            write(static_cast<std::int32_t>(value));
        else if constexpr (std::is_arithmetic_v<T>)
            append(&value, sizeof value);
        else
            const_cast<T&>(value).visit(*this);
    }
    void write(const std::string& text)
    {
        write(static_cast<std::uint32_t>(text.size()));
        m_sBytes += text;
    }
    void write(const StringC& text) { write(text.ToNarrow()); }
    template <class T>
    void write(const std::vector<T>& list)
    {
        write(static_cast<std::uint32_t>(list.size()));
        for (const T& element : list)
            write(element);
    }
    template <class T>
    void write(const std::optional<T>& value)
    {
        write(value.has_value());
        if (value)
            write(*value);
    }

    void append(const void* bytes, size_t size) { m_sBytes.append(static_cast<const char*>(bytes), size); }

    std::string m_sBytes;
};

class BytesReaderC {
public:
    explicit BytesReaderC(const std::string& bytes) : m_sBytes(bytes) {}

    template <class... Fields>
    void operator()(Fields&... fields)
    {
        (read(fields), ...);
    }
    /** All bytes were read, and none was missing. */
    bool isComplete() const { return m_bGood && m_uNext == m_sBytes.size(); }
    void fail() { m_bGood = false; }

private:
    bool has(size_t size)
    {
        m_bGood = m_bGood && size <= m_sBytes.size() - m_uNext;
        return m_bGood;
    }
    template <class T>
    void read(T& value)
    {
        if constexpr (std::is_enum_v<T>) {
            std::int32_t number = 0;
            read(number);
            value = static_cast<T>(number);
        } else if constexpr (std::is_same_v<T, bool>) {
            std::uint8_t byte = 0;
            read(byte);
            m_bGood = m_bGood && byte <= 1;
            value = byte == 1;
        } else if constexpr (std::is_arithmetic_v<T>) {
            if (!has(sizeof value))
                return;
            std::memcpy(&value, m_sBytes.data() + m_uNext, sizeof value);
            m_uNext += sizeof value;
        } else {
            value.visit(*this);
        }
    }
    void read(std::string& text)
    {
        std::uint32_t size = 0;
        read(size);
        if (!has(size))
            return;
        text.assign(m_sBytes, m_uNext, size);
        m_uNext += size;
    }
    void read(StringC& text)
    {
        std::string narrow;
        read(narrow);
        text = StringC(narrow);
    }
    template <class T>
    void read(std::vector<T>& list)
    {
        std::uint32_t size = 0;
        read(size);
        list.clear();
        // Every element takes a byte at least: a damaged count cannot ask for more room than there are bytes.
        if (!has(size))
            return;
        list.reserve(size);
        for (std::uint32_t i = 0; m_bGood && i < size; ++i)
            read(list.emplace_back());
    }
    template <class T>
    void read(std::optional<T>& value)
    {
        bool there = false;
        read(there);
        value.reset();
        if (there)
            read(value.emplace());
    }

    const std::string& m_sBytes;
    size_t m_uNext = 0;
    bool m_bGood = true;
};

inline constexpr std::uint8_t BYTES_VERSION = 1;

template <class T>
std::string ToBytes(const T& value)
{
    BytesWriterC writer;
    writer(BYTES_VERSION, value);
    return writer.take();
}

/** False for shorter, longer or broken bytes; the value is then as it was. */
template <class T>
bool FromBytes(const std::string& bytes, T& value)
{
    BytesReaderC reader(bytes);
    std::uint8_t version = 0;
    T read;
    reader(version);
    if (version != BYTES_VERSION)
        return false;
    reader(read);
    if (!reader.isComplete())
        return false;
    value = std::move(read);
    return true;
}

}  // namespace API
