#pragma once

#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"
#include "StringC.h"

namespace FWK {

/** The name itself, then "Name(1)", "Name(2)" and so on, as long as the pages allow: for what has to stand
 * beside another record of its name. */
StringC Numbered(const StringC& name, int number);

/**
 * The same system under another number of its name. Two of one name exchange their numbers when a job brings
 * the other one, and while the user chooses a system for that job. Null when there is none.
 */
ODM::DbTransformationSetRefC FindUnderOtherNumber(const ODM::DbDatabaseC* systems,
                                                  const ODM::DbTransformationSetC& system);

/** The next name for one that has to give up this one. */
StringC FreeNumber(const ODM::DbDatabaseC* systems, const StringC& name);

}  // namespace FWK
