/*
 * Implements StringC on top of a wide string: conversion from and to UTF-8, loading by token,
 * cutting, searching, changing case and trimming. Positions and counts outside the text are
 * brought into range instead of throwing, and a search without a result gives -1. LoadTxt gets its
 * texts from UTL::TextsC.
 */
#include "StringC.h"

#include <algorithm>
#include <cwchar>
#include <cwctype>

#include "Encoding.h"
#include "UTL_Text.h"

namespace {

constexpr wchar_t BLANKS[] = L" \t";

// Negative positions and counts become 0; a plain cast would make them huge.
size_t place(long index) { return static_cast<size_t>(std::max(index, 0L)); }

}  // namespace

StringC::StringC(const char* text) : m_sText(text ? UTL::FromUtf8(text) : std::wstring()) {}

StringC::StringC(const std::string& text) : m_sText(UTL::FromUtf8(text)) {}

bool StringC::LoadTxt(unsigned long application, unsigned short token)
{
    // This token stands for no text. It succeeds without a search, so it is not noted as missing.
    if (token == 0xFFFF) {
        m_sText.clear();
        return true;
    }
    if (const wchar_t* text = UTL::TextsC::Find(application, token)) {
        m_sText = text;
        return true;
    }
    // A missing text shows its numbers, such as [77:4711], so that the gap can be found on the
    // screen.
    Format(L"[%lu:%u]", application, token);
    return false;
}

std::string StringC::ToNarrow() const { return UTL::ToUtf8(m_sText); }

StringC& StringC::operator+=(const StringC& other)
{
    m_sText += other.m_sText;
    return *this;
}

StringC& StringC::operator+=(wchar_t character)
{
    m_sText += character;
    return *this;
}

int StringC::Compare(const StringC& other, bool exact) const
{
    if (exact)
        return m_sText.compare(other.m_sText);
    // Takes its text by value, so folding leaves both strings as they were.
    const auto fold = [](std::wstring text) {
        for (wchar_t& character : text)
            character = UTL::ToLower(character);
        return text;
    };
    return fold(m_sText).compare(fold(other.m_sText));
}

StringC StringC::Left(long count) const { return m_sText.substr(0, place(count)); }

StringC StringC::Right(long count) const
{
    // The count is held to the length, or the subtraction would wrap around. Right(50) of nine
    // characters starts at 0 and gives the whole text.
    return m_sText.substr(m_sText.size() - std::min(m_sText.size(), place(count)));
}

StringC StringC::Mid(long from, long count) const
{
    // substr throws for a start behind the end. Mid(50, 2) of nine characters starts at 9 instead
    // and gives an empty text.
    return m_sText.substr(std::min(place(from), m_sText.size()), place(count));
}

int StringC::Find(const StringC& text, long from) const
{
    const size_t found = m_sText.find(text.m_sText, place(from));
    return found == std::wstring::npos ? -1 : static_cast<int>(found);
}

int StringC::Find(wchar_t character, long from) const
{
    const size_t found = m_sText.find(character, place(from));
    return found == std::wstring::npos ? -1 : static_cast<int>(found);
}

void StringC::Replace(wchar_t from, wchar_t to) { std::replace(m_sText.begin(), m_sText.end(), from, to); }

void StringC::ToUpper()
{
    for (wchar_t& character : m_sText)
        character = UTL::ToUpper(character);
}

void StringC::Trim()
{
    // If there are only blanks, find_last_not_of gives npos; adding 1 makes that 0 and the whole
    // text goes.
    m_sText.erase(m_sText.find_last_not_of(BLANKS) + 1);
    TrimLeft();
}

void StringC::TrimLeft() { m_sText.erase(0, std::min(m_sText.find_first_not_of(BLANKS), m_sText.size())); }

int lwcscmp(const wchar_t* a, const wchar_t* b) { return std::wcscmp(a ? a : L"", b ? b : L""); }
