#pragma once

#include <string>

#include "UTL_Format.h"

/**
 * A text of the instrument: one character a wchar_t, 8-bit text is UTF-8 on both sides.
 * Comparison is exact, character number by character number: the same order as the database's.
 */
class StringC {
public:
    StringC() = default;
    StringC(const wchar_t* text) : m_sText(text ? text : L"") {}
    StringC(std::wstring text) : m_sText(std::move(text)) {}
    /** UTF-8; text that is not is read as Windows writes it in Western Europe. */
    StringC(const char* text);
    StringC(const std::string& text);
    /** A text of the text files; a missing one shows as "[application:token]". */
    StringC(unsigned long application, unsigned short token) { LoadTxt(application, token); }

    bool LoadTxt(unsigned long application, unsigned short token);

    bool IsEmpty() const { return m_sText.empty(); }
    int GetLength() const { return static_cast<int>(m_sText.size()); }
    const wchar_t* c_str() const { return m_sText.c_str(); }
    const std::wstring& Str() const { return m_sText; }
    /** 0 beyond the end. */
    wchar_t operator[](long index) const
    {
        return index >= 0 && index < GetLength() ? m_sText[static_cast<size_t>(index)] : L'\0';
    }
    /** The whole text as UTF-8. */
    std::string ToNarrow() const;

    StringC& operator+=(const StringC& other);
    StringC& operator+=(wchar_t character);
    friend StringC operator+(StringC left, const StringC& right) { return std::move(left += right); }

    friend bool operator==(const StringC& a, const StringC& b) { return a.m_sText == b.m_sText; }
    friend auto operator<=>(const StringC& a, const StringC& b) { return a.m_sText.compare(b.m_sText) <=> 0; }
    /** Negative, 0 or positive; exact = false ignores letter case. */
    int Compare(const StringC& other, bool exact = true) const;

    StringC Left(long count) const;
    StringC Right(long count) const;
    StringC Mid(long from, long count = 0x7FFFFFFF) const;

    /** Place of the first occurrence at or after `from`, or -1. */
    int Find(const StringC& text, long from = 0) const;
    int Find(wchar_t character, long from = 0) const;
    void Replace(wchar_t from, wchar_t to);
    void ToUpper();
    /** Take spaces and tabs off both ends, or off the front. */
    void Trim();
    void TrimLeft();

    /** Fills a printf format with checked values; the text may be its own format. */
    template <class... Values>
    StringC& Format(const StringC& format, const Values&... values)
    {
        m_sText = UTL::FormatText(format.c_str(), {UTL::FormatValueC(values)...});
        return *this;
    }

    /** Reads "%d", "%ld", "%u", "%lu", "%lf" with plain text between; answers how many were read. */
    template <class... Variables>
    int Scan(const StringC& format, Variables&... variables) const
    {
        return UTL::ScanText(c_str(), format.c_str(), {UTL::ScanTargetC(variables)...});
    }

private:
    std::wstring m_sText;
};

/** Exact comparison: negative, 0 or positive. */
int lwcscmp(const wchar_t* a, const wchar_t* b);
