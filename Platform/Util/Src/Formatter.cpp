/*
 * Formats and scans text with printf-like formats whose values carry their own type. FormatText
 * copies plain characters and, at a percent sign, lets readPlace collect flags, width, precision
 * and conversion; converted then turns the next value into text, with the C library's help for
 * numbers. Values are taken from left to right, including those for '*'. Because a value knows its
 * type, a conversion that does not fit converts it instead of misreading it. ScanText goes the
 * other way and stores numbers into targets.
 */
#include "UTL_Format.h"

#include <charconv>
#include <cmath>
#include <cstdio>
#include <cwchar>
#include <limits>

#include "Encoding.h"
#include "StringC.h"
#include "UTL_Log.h"

namespace UTL {

namespace {

// Bounds width and precision, and with them the buffer in printed.
constexpr int WIDEST = 500;

struct PlaceC {
    std::string flags;
    int width = 0;
    int precision = -1;
    wchar_t conversion = 0;
};

/** The values of one call, taken from left to right. */
class ValuesC {
public:
    explicit ValuesC(std::initializer_list<FormatValueC> values) : m_oValues(values) {}

    const FormatValueC* next()
    {
        return m_uNext < m_oValues.size() ? m_oValues.begin() + m_uNext++ : nullptr;
    }

private:
    std::initializer_list<FormatValueC> m_oValues;
    size_t m_uNext = 0;
};

std::wstring padded(std::wstring text, const PlaceC& place)
{
    if (place.precision >= 0 && text.size() > static_cast<size_t>(place.precision))
        text.resize(static_cast<size_t>(place.precision));
    const auto width = static_cast<size_t>(place.width);
    if (text.size() < width) {
        const bool left = place.flags.find('-') != std::string::npos;
        text.insert(left ? text.size() : 0, width - text.size(), L' ');
    }
    return text;
}

/** Runs one conversion of the C library on a number. */
template <class T>
std::wstring printed(const PlaceC& place, const char* length, char conversion, T value)
{
    const std::string format = "%" + place.flags + "*.*" + length + conversion;
    // Room for the longest case: some 309 digits of a double before the point and WIDEST after it.
    char buffer[2 * WIDEST + 400];
    const int size =
        std::snprintf(buffer, sizeof buffer, format.c_str(), place.width, place.precision, value);
    // snprintf returns a negative number on failure and the uncut length when the buffer is too
    // small; both are clamped.
    return std::wstring(buffer,
                        buffer + std::min<size_t>(static_cast<size_t>(std::max(size, 0)), sizeof buffer - 1));
}

std::wstring converted(const PlaceC& place, const FormatValueC& value)
{
    switch (place.conversion) {
    case L's':
    case L'S':
        return padded(value.text(), place);
    case L'c':
        return padded(value.isText() ? value.text() : std::wstring(1, static_cast<wchar_t>(value.whole())),
                      place);
    default:
        break;
    }
    // Text under a number's conversion is shown as text. The precision was meant for digits and
    // would cut it, so it is dropped.
    if (value.isText())
        return padded(value.text(), {place.flags, place.width, -1, L's'});
    switch (place.conversion) {
    case L'd':
    case L'i':
        return printed(place, "ll", 'd', value.whole());
    case L'u':
    case L'x':
    case L'X':
    case L'o':
        // bits keeps to the value's own size: -1 in four bytes gives ffffffff under %x, not
        // sixteen digits.
        return printed(place, "ll", static_cast<char>(place.conversion), value.bits());
    case L'p':
        return printed({place.flags, place.width, -1, L'x'}, "ll", 'x', value.bits());
    default:
        return printed(place, "", static_cast<char>(place.conversion), value.real());
    }
}

/** Reads digits or a '*' that takes a value. */
int readNumber(const wchar_t*& at, ValuesC& values)
{
    if (*at == L'*') {
        ++at;
        const FormatValueC* value = values.next();
        return value ? static_cast<int>(value->whole()) : 0;
    }
    int number = 0;
    // Clamped after each digit, so a long row of digits cannot overflow.
    for (; *at >= L'0' && *at <= L'9'; ++at)
        number = std::min(number * 10 + static_cast<int>(*at - L'0'), WIDEST);
    return number;
}

/** Reads what stands between the percent sign and the end of the conversion. */
PlaceC readPlace(const wchar_t*& at, ValuesC& values)
{
    PlaceC place;
    for (; *at && std::wcschr(L"-+ #0", *at); ++at)
        place.flags += static_cast<char>(*at);
    place.width = readNumber(at, values);
    // Comes from a '*': -8 means width 8, flush left, as in printf.
    if (place.width < 0) {
        place.flags += '-';
        place.width = -place.width;
    }
    place.width = std::min(place.width, WIDEST);
    if (*at == L'.') {
        ++at;
        // A lone point means 0. A negative value from '*' stays negative, which counts as no
        // precision.
        place.precision = std::min(readNumber(at, values), WIDEST);
    }
    // Size letters are skipped, since the value knows its own size.
    if (std::wcsncmp(at, L"I64", 3) == 0)
        at += 3;
    while (*at && std::wcschr(L"hlL", *at))
        ++at;
    place.conversion = *at;
    return place;
}

}  // namespace

FormatValueC::FormatValueC(const StringC& text) : FormatValueC(text.c_str()) {}

std::wstring FormatValueC::text() const
{
    char buffer[64];
    std::to_chars_result end{buffer, {}};
    switch (m_eKind) {
    case WIDE:
        return static_cast<const wchar_t*>(m_poText);
    case NARROW:
        return FromUtf8(static_cast<const char*>(m_poText));
    case REAL:
        // Gives the shortest digits that read back as the same number, and no terminator; hence
        // the use of end below.
        end = std::to_chars(buffer, std::end(buffer), m_dNumber);
        break;
    case SIGNED:
        end = std::to_chars(buffer, std::end(buffer), m_llNumber);
        break;
    default:
        end = std::to_chars(buffer, std::end(buffer), bits(), m_eKind == POINTER ? 16 : 10);
    }
    return std::wstring(buffer, end.ptr);
}

double FormatValueC::real() const
{
    if (m_eKind == REAL)
        return m_dNumber;
    return m_eKind == SIGNED ? static_cast<double>(m_llNumber) : static_cast<double>(bits());
}

long long FormatValueC::whole() const
{
    if (m_eKind != REAL)
        return m_llNumber;
    // Just below 2^63, beyond which llround has no defined result; such values, infinities and NaN
    // give 0.
    constexpr double LARGEST = 9.2e18;
    return std::isfinite(m_dNumber) && std::fabs(m_dNumber) < LARGEST ? std::llround(m_dNumber) : 0;
}

unsigned long long FormatValueC::bits() const
{
    const auto all = static_cast<unsigned long long>(whole());
    // A shift by all 64 bits is undefined, so the full size goes through unmasked. For two bytes
    // the mask is 0xFFFF.
    return m_uSize < sizeof all ? all & ((1ULL << (8 * m_uSize)) - 1) : all;
}

std::wstring FormatText(const wchar_t* format, std::initializer_list<FormatValueC> list)
{
    ValuesC values(list);
    std::wstring result;
    for (const wchar_t* at = format; *at; ++at) {
        if (*at != L'%') {
            result += *at;
            continue;
        }
        const wchar_t* const start = at++;
        const PlaceC place = readPlace(at, values);
        if (place.conversion == L'%') {
            result += L'%';
        } else if (!place.conversion || !std::wcschr(L"sScdiuxXopfFeEgG", place.conversion)) {
            // An unknown conversion is copied as it stands and takes no value. At the end of the
            // format, the break keeps the loop from stepping past the terminator.
            result.append(start, place.conversion ? at + 1 : at);
            if (!place.conversion)
                break;
        } else if (const FormatValueC* value = values.next()) {
            result += converted(place, *value);
        } else {
            result += L'?';
            Check(false, ToUtf8(std::wstring(L"a value for every place of: ") + format).c_str(), __FILE__,
                  __LINE__);
        }
    }
    return result;
}

// Returns how many targets were filled, up to the first mismatch. "12, 3.5" under "%d,%f" gives 2:
// the number functions skip the blank themselves.
int ScanText(const wchar_t* text, const wchar_t* format, std::initializer_list<ScanTargetC> targets)
{
    int read = 0;
    auto target = targets.begin();
    for (; *format && target != targets.end(); ++format) {
        if (*format != L'%') {
            // A blank in the format matches a run of blanks and tabs, even an empty one.
            if (*format == L' ')
                while (*text == L' ' || *text == L'\t')
                    ++text;
            else if (*text++ != *format)
                return read;
            continue;
        }
        // Steps over the percent sign first. Letters other than f, g and e lead to a whole decimal
        // number.
        while (*++format == L'l' || *format == L'h')
            ;
        wchar_t* end = nullptr;
        const bool real = *format == L'f' || *format == L'g' || *format == L'e';
        const long double value =
            real ? std::wcstod(text, &end) : static_cast<long double>(std::wcstoll(text, &end, 10));
        // Nothing was read as a number, so the target keeps its value.
        if (end == text)
            return read;
        (target++)->store(value);
        text = end;
        ++read;
    }
    return read;
}

}  // namespace UTL
