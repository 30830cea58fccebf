#pragma once

#include <initializer_list>
#include <string>
#include <type_traits>

class StringC;

namespace UTL {

/** One checked value of a printf format. Lives no longer than the call it is passed to. */
class FormatValueC {
public:
    enum KindT { SIGNED, UNSIGNED, REAL, WIDE, NARROW, POINTER };

    template <class T, std::enable_if_t<std::is_integral_v<T>, int> = 0>
    FormatValueC(T value) : m_eKind(std::is_signed_v<T> ? SIGNED : UNSIGNED), m_uSize(sizeof(T))
    {
        m_llNumber = static_cast<long long>(value);
    }
    template <class T, std::enable_if_t<std::is_enum_v<T>, int> = 0>
    FormatValueC(T value) : FormatValueC(static_cast<std::underlying_type_t<T>>(value))
    {
    }
    FormatValueC(double value) : m_eKind(REAL) { m_dNumber = value; }
    FormatValueC(const wchar_t* text) : m_eKind(WIDE) { m_poText = text ? text : L""; }
    FormatValueC(const char* text) : m_eKind(NARROW) { m_poText = text ? text : ""; }
    FormatValueC(const std::wstring& text) : FormatValueC(text.c_str()) {}
    FormatValueC(const std::string& text) : FormatValueC(text.c_str()) {}
    FormatValueC(const StringC& text);
    template <class T>
    FormatValueC(const T* pointer) : m_eKind(POINTER)
    {
        m_poText = pointer;
    }

    KindT kind() const { return m_eKind; }
    bool isText() const { return m_eKind == WIDE || m_eKind == NARROW; }
    std::wstring text() const;
    double real() const;
    /** The nearest whole number. */
    long long whole() const;
    /** The bits of the number in its own width, so that -1 of 32 bits is 4294967295. */
    unsigned long long bits() const;

private:
    KindT m_eKind;
    unsigned m_uSize = sizeof(long long);
    union {
        long long m_llNumber;
        double m_dNumber;
        const void* m_poText;
    };
};

/** Fills a printf format. A place without a value shows "?" and is noted as a failed check. */
std::wstring FormatText(const wchar_t* format, std::initializer_list<FormatValueC> values);

/** One variable that StringC::Scan fills. */
class ScanTargetC {
public:
    template <class T, std::enable_if_t<std::is_arithmetic_v<T>, int> = 0>
    ScanTargetC(T& variable)
        : m_poVariable(&variable),
          m_pfStore([](void* target, long double value) { *static_cast<T*>(target) = static_cast<T>(value); })
    {
        variable = T();
    }

    void store(long double value) const { m_pfStore(m_poVariable, value); }

private:
    void* m_poVariable;
    void (*m_pfStore)(void*, long double);
};

int ScanText(const wchar_t* text, const wchar_t* format, std::initializer_list<ScanTargetC> targets);

}  // namespace UTL
