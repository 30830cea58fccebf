/*
 * Converts between UTF-8 bytes and wide text that holds a whole character in one wchar_t. FromUtf8
 * decodes strictly and, at the first fault, reads the whole text again through the Windows table,
 * so the bytes of one text are not read in two ways. ToUtf8 writes UTF-8 back, FittingBytes finds
 * where it may be cut, and the two letter case functions share one locale object.
 */
#include "Encoding.h"

#include <clocale>
#include <cwctype>

namespace UTL {

namespace {

constexpr wchar_t REPLACEMENT = 0xFFFD;

/** The characters of the bytes from 0x80 to 0x9F in text files of Windows. Its table for Western Europe
 * leaves five of them out: these are as in Central Europe, or else as in DOS, so that no letter is lost. */
constexpr unsigned char FIRST_OF_WINDOWS = 0x80;
constexpr std::wstring_view WINDOWS = L"€ü‚ƒ„…†‡ˆ‰Š‹ŒŤŽŹÉ‘’“”•–—˜™š›œťžŸ";

bool isContinuation(unsigned char byte) { return (byte & 0xC0) == 0x80; }

/** Bytes of the character that begins with this byte, 0 when none does. */
size_t lengthOf(unsigned char first)
{
    if (first < 0x80)
        return 1;
    // 0xC0 and 0xC1 could begin only a needlessly long form of a character below 0x80.
    if (first >= 0xC2 && first < 0xE0)
        return 2;
    if (first >= 0xE0 && first < 0xF0)
        return 3;
    return first >= 0xF0 && first < 0xF5 ? 4 : 0;
}

bool isCharacter(char32_t character, size_t length)
{
    // The least value that needs so many bytes. E0 80 AF yields 0x2F, which is below 0x800, and is
    // refused.
    constexpr char32_t LEAST[] = {0, 0, 0x80, 0x800, 0x10000};
    return character >= LEAST[length] && character <= 0x10FFFF && (character < 0xD800 || character > 0xDFFF);
}

/** False at the first byte that is not UTF-8. */
bool decode(std::string_view text, std::wstring& result)
{
    for (size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i]);
        const size_t length = lengthOf(first);
        if (length == 0 || i + length > text.size())
            return false;
        // Shifting the mask drops the length bits of the first byte. For C3 A9 it leaves 3, and
        // the second byte makes it 0xE9.
        char32_t character = length == 1 ? first : first & (0x7F >> length);
        for (size_t k = 1; k < length; ++k) {
            const auto next = static_cast<unsigned char>(text[i + k]);
            if (!isContinuation(next))
                return false;
            character = character << 6 | (next & 0x3F);
        }
        if (!isCharacter(character, length))
            return false;
        result += static_cast<wchar_t>(character);
        i += length;
    }
    return true;
}

locale_t unicode()
{
    static const locale_t s_locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return s_locale;
}

}  // namespace

std::wstring FromUtf8(std::string_view text)
{
    std::wstring result;
    result.reserve(text.size());
    if (decode(text, result))
        return result;
    // A failed decode leaves the front part of the text behind.
    result.clear();
    for (const char byte : text) {
        const auto character = static_cast<unsigned char>(byte);
        // Wraps to a huge number below 0x80, so one comparison picks the table's range: 0x80 gives
        // index 0, while 0x41 and 0xE9 keep their value.
        const size_t own = character - FIRST_OF_WINDOWS;
        result += own < WINDOWS.size() ? WINDOWS[own] : static_cast<wchar_t>(character);
    }
    return result;
}

std::string ToUtf8(std::wstring_view text)
{
    std::string result;
    result.reserve(text.size());
    for (const wchar_t wide : text) {
        auto character = static_cast<char32_t>(wide);
        // Surrogates and values past the end of Unicode have no UTF-8 form.
        if (character > 0x10FFFF || (character >= 0xD800 && character <= 0xDFFF))
            character = REPLACEMENT;
        if (character < 0x80) {
            result += static_cast<char>(character);
        } else if (character < 0x800) {
            result += static_cast<char>(0xC0 | character >> 6);
            result += static_cast<char>(0x80 | (character & 0x3F));
        } else if (character < 0x10000) {
            result += static_cast<char>(0xE0 | character >> 12);
            result += static_cast<char>(0x80 | (character >> 6 & 0x3F));
            result += static_cast<char>(0x80 | (character & 0x3F));
        } else {
            result += static_cast<char>(0xF0 | character >> 18);
            result += static_cast<char>(0x80 | (character >> 12 & 0x3F));
            result += static_cast<char>(0x80 | (character >> 6 & 0x3F));
            result += static_cast<char>(0x80 | (character & 0x3F));
        }
    }
    return result;
}

size_t FittingBytes(std::string_view text, size_t most)
{
    if (text.size() <= most)
        return text.size();
    // text[most] is the first byte cut off; if it continues a character, the cut goes back to that
    // character's start. For 61 C3 A9 and most 2, the result is 1.
    while (most > 0 && isContinuation(static_cast<unsigned char>(text[most])))
        --most;
    return most;
}

wchar_t ToLower(wchar_t character)
{
    return static_cast<wchar_t>(towlower_l(static_cast<wint_t>(character), unicode()));
}

wchar_t ToUpper(wchar_t character)
{
    return static_cast<wchar_t>(towupper_l(static_cast<wint_t>(character), unicode()));
}

}  // namespace UTL
