#pragma once

#include <string_view>

namespace ODM {

/**
 * Below 0 when the first id comes first, 0 when they are alike. Digits count as a number: 9 comes before 10,
 * and P07 is like P7.
 */
int CompareIds(std::string_view first, std::string_view second);

}  // namespace ODM
