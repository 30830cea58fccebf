#pragma once

#include "Receiver/FWK_AntennaManagement.h"

namespace FWK {

// Settings know an antenna by its name: those of the instrument's own antenna and of the reference station's,
// in every configuration set.

/** The antenna has got another name. */
void RenameInSettings(const StringC& from, const StringC& to);

/** The antenna is going to be deleted: the other one takes its place, with its usual heights, and the
 * reference station's becomes unknown. False when no settings named it. */
bool ReplaceInSettings(const StringC& name, const StringC& by);

}  // namespace FWK
