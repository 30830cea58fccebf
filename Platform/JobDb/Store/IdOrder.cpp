/*
 * Compares two ids from left to right. Where both sides have digits, the whole numbers are
 * compared, elsewhere single characters. Numbers stay text, so even very long ones cannot
 * overflow.
 */
#include "Store/IdOrder.h"

#include <algorithm>

namespace ODM {

namespace {

constexpr std::string_view DIGITS = "0123456789";

bool beginsWithDigit(std::string_view text)
{
    return !text.empty() && DIGITS.find(text.front()) != DIGITS.npos;
}

/** Takes the number at the beginning away from the text; its zeros in front do not count. */
std::string_view takeNumber(std::string_view& text)
{
    // For "000" the search finds nothing, and min() limits the step to the whole text: zero
    // becomes an empty number.
    text.remove_prefix(std::min(text.find_first_not_of('0'), text.size()));
    const std::string_view number = text.substr(0, text.find_first_not_of(DIGITS));
    text.remove_prefix(number.size());
    return number;
}

}  // namespace

int CompareIds(std::string_view first, std::string_view second)
{
    while (!first.empty() && !second.empty()) {
        if (beginsWithDigit(first) && beginsWithDigit(second)) {
            const std::string_view one = takeNumber(first);
            const std::string_view other = takeNumber(second);
            // Without zeros in front the longer number is the larger: 9 and 10 have sizes 1 and 2,
            // which gives -1.
            if (one.size() != other.size())
                return one.size() < other.size() ? -1 : 1;
            if (const int order = one.compare(other))
                return order;
        } else {
            if (const int order = first.substr(0, 1).compare(second.substr(0, 1)))
                return order;
            first.remove_prefix(1);
            second.remove_prefix(1);
        }
    }
    // The id that ends first comes first: "P" and "P7" give 0 - 1 = -1.
    return int(second.empty()) - int(first.empty());
}

}  // namespace ODM
