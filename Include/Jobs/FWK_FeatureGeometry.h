#pragma once

#include "ODM/Features.h"

namespace FWK {

/**
 * Lines and areas keep the places of their points as numbers. When the points have moved, this gives each
 * vertex the present place of its point; one whose point has gone or has no such place stays. Needs a
 * transaction. The modification time stays too.
 */
void RebuildGeometry(ODM::DbFeatureC& feature, const ODM::DbDatabaseC* job);

/** The same for all that was stored under another coordinate system than the one in force. */
void RebuildOldGeometries(ODM::DbDatabaseC* job);

}  // namespace FWK
