#pragma once

#include "StringC.h"
#include "Tokens/Transfer.h"

#include <vector>

namespace FWK {

/** A sentence about all of these, and a blank: it names the first one and counts the others. Empty without
 * any. */
inline StringC TellOf(const std::vector<StringC>& names, unsigned short text)
{
    if (names.empty())
        return {};
    const int others = static_cast<int>(names.size()) - 1;
    const StringC who =
        others ? StringC().Format(StringC(0, AND_MORE_TOK), names.front(), others) : names.front();
    return StringC().Format(StringC(0, text), who) + L" ";
}

}  // namespace FWK
