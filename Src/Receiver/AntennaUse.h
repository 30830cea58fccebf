#pragma once

#include "Receiver/FWK_AntennaManagement.h"

namespace FWK {

// Settings know an antenna by its name: those of the instrument's own antenna and of the reference station's,
// in every configuration set.

/** The antenna has got another name. */
void RenameInSettings(const StringC& from, const StringC& to);

/** For which antennas settings named it. */
struct AntennaUseT {
    bool own = false;
    bool reference = false;
};

/** The antenna is going to be deleted: the other one takes its place, with its usual heights, and the
 * reference station's becomes unknown. */
AntennaUseT ReplaceInSettings(const StringC& name, const StringC& by);

}  // namespace FWK
