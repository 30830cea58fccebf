#pragma once

#include "PRF_Controller.h"

namespace FWK {

/**
 * Gives the output the coordinate system of the job; an unreadable one is left out. False when a model file
 * of it is missing. The user was told either way.
 */
bool SetOutputCoordSystem(PRF::ControllerC& output, const ODM::DbDatabaseC* job);

/** Tells the user why the file was not written. */
void TellOutputFailed(PRF::ResultT result, const StringC& file);

}  // namespace FWK
