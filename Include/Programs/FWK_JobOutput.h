#pragma once

#include "PRF_Controller.h"

namespace FWK {

/**
 * Gives the output the coordinate system of the job, the units of files and the remarks on areas; an
 * unreadable system is left out. False when a model file of it is missing. The user was told either way.
 */
bool SetOutputCoordSystem(PRF::ControllerC& output, const ODM::DbDatabaseC* job);

/** What files say beside the size of an area whose outline crosses itself; empty for all others. */
StringC RemarkOn(const ODM::DbFeatureC& feature);

/** Text files hold lengths in the unit that the instrument shows: what was written can be read again. */
MAT::DistanceUnitT UnitOfFiles();
/** A sentence that names the foot in which files hold lengths, and a blank; empty for other units. */
StringC FootOfFiles();

/** Warns the user of points that were written without coordinates or height, and of heights that do not
 * belong together. butHas is a sentence about what the file has although points lack their coordinates. */
void TellBlanks(const PRF::ControllerC& output, const StringC& butHas = {});

/** Tells the user why the file was not written. The device is MEM_NONE when the target is no memory. */
void TellOutputFailed(PRF::ResultT result, const StringC& target, int device);

}  // namespace FWK
