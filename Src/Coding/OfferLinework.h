#pragma once

#include "StringC.h"

namespace FWK {

/** Tells that the code draws nothing while linework is off. With asks, the user can switch linework on at
 * once; the answer is stored. */
void OfferLinework(const StringC& codeId, bool asks);

}  // namespace FWK
