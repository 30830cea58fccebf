/*
 * Orders names the way people read them and brings them to plain small letters. IsNameBefore walks
 * through both names at once, compares runs of digits as numbers and other characters without case
 * or accent, and falls back on the exact order for a tie. PlainName uses the same folding for each
 * character.
 */
#include "UTL_Names.h"

#include <algorithm>
#include <compare>
#include <cwctype>

#include "Encoding.h"

namespace UTL {

namespace {

/** The plain letters for the European letters from À on. */
constexpr wchar_t FIRST_ACCENT = L'À';
// The index is the distance from À, so × and ÷ must keep their places. Ö is 22 behind À and gives
// o; large and small letters give the same one.
constexpr std::wstring_view WITHOUT_ACCENT =
    L"aaaaaaaceeeeiiiidnooooo×ouuuuytsaaaaaaaceeeeiiiidnooooo÷ouuuuyty"
    L"aaaaaaccccccccddddeeeeeeeeeegggggggghhhhiiiiiiiiiiiijjkkklllllll"
    L"lllnnnnnnnnnoooooooorrrrrrssssssssttttttuuuuuuuuuuuuwwyyyzzzzzzs";

bool isDigit(wchar_t character) { return character >= L'0' && character <= L'9'; }

wchar_t plain(wchar_t character)
{
    const auto accent = static_cast<size_t>(character - FIRST_ACCENT);
    const bool hasAccent = character >= FIRST_ACCENT && accent < WITHOUT_ACCENT.size();
    return hasAccent ? WITHOUT_ACCENT[accent] : ToLower(character);
}

std::strong_ordering compare(const std::wstring& a, const std::wstring& b)
{
    const wchar_t* left = a.c_str();
    const wchar_t* right = b.c_str();
    while (*left && *right) {
        if (isDigit(*left) && isDigit(*right)) {
            wchar_t* leftEnd = nullptr;
            wchar_t* rightEnd = nullptr;
            // "P9" comes before "P10" because 9 < 10. "P01" and "P1" count as equal here, and the
            // comparison goes on behind the digits. A number too large for 64 bits becomes the
            // largest value.
            const auto leftNumber = std::wcstoull(left, &leftEnd, 10);
            const auto rightNumber = std::wcstoull(right, &rightEnd, 10);
            if (leftNumber != rightNumber)
                return leftNumber <=> rightNumber;
            left = leftEnd;
            right = rightEnd;
        } else if (const auto order = plain(*left++) <=> plain(*right++); order != 0) {
            return order;
        }
    }
    // At least one name has ended here. Its closing zero is the smaller value, so the shorter name
    // comes first.
    return *left <=> *right;
}

}  // namespace

StringC PlainName(const StringC& name)
{
    std::wstring text = name.Str();
    std::ranges::transform(text, text.begin(), plain);
    return text;
}

StringC SmallLetters(const StringC& text)
{
    std::wstring letters = text.Str();
    std::ranges::transform(letters, letters.begin(), ToLower);
    return letters;
}

bool IsNameBefore(const StringC& a, const StringC& b)
{
    const std::strong_ordering order = compare(a.Str(), b.Str());
    // "P1" and "p01" tie in compare(). The exact order then decides, so that a sort does not take
    // different names for the same one.
    return order != 0 ? order < 0 : a < b;
}

}  // namespace UTL
