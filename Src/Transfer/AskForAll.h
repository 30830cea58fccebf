#pragma once

#include "StringC.h"

#include <optional>

namespace FWK {

/**
 * Asks once for a point, or for all of its sort: then the answer stands in forAll and counts from there on.
 * ESC is a no for this point alone.
 */
bool AskForAll(unsigned long number, const StringC& text, std::optional<bool>& forAll, bool& cancelled);

}  // namespace FWK
