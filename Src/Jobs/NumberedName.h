#pragma once

#include "StringC.h"

namespace FWK {

/** The name itself, then "Name(1)", "Name(2)" and so on, as long as the pages allow: for what has to stand
 * beside another record of its name. */
inline StringC Numbered(const StringC& name, int number)
{
    constexpr int NAME_LENGTH = 16;
    if (!number)
        return name;
    const StringC suffix = StringC().Format(L"(%d)", number);
    return name.Left(NAME_LENGTH - suffix.GetLength()) + suffix;
}

}  // namespace FWK
