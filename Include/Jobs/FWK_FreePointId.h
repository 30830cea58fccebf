#pragma once

#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

/** The wanted id, with a number behind it while it is taken; at most as long as ids are. */
template <class IsTaken>
StringC FreePointId(const StringC& wanted, const IsTaken& isTaken)
{
    constexpr int LENGTH = DBCommonFunctionsC::POINT_ID_LENGTH;
    StringC id = wanted.Right(LENGTH);
    for (int number = 1; isTaken(id); ++number) {
        const StringC suffix = StringC().Format(L"(%d)", number);
        id = wanted.Right(LENGTH - suffix.GetLength()) + suffix;
    }
    return id;
}

}  // namespace FWK
