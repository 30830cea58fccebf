#pragma once

#include "Receiver/FWK_AntennaManagement.h"

namespace FWK {

// Every configuration set names antennas: the instrument's own, and that of the reference station. When an
// antenna changes, these functions change all sets.

/** Writes the new name of a renamed antenna into the settings. */
void RenameInSettings(const StringC& from, const StringC& to);

/** Whether settings had the antenna as the instrument's own, and as that of the reference station. */
struct AntennaUseT {
    bool own = false;
    bool reference = false;
};

/** Call this before an antenna is deleted. The antenna `by` takes its place as the instrument's own, with its
 * usual heights; that of the reference station becomes unknown. */
AntennaUseT ReplaceInSettings(const StringC& name, const StringC& by);

}  // namespace FWK
