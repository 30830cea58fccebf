#pragma once

#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"
#include "StringC.h"

namespace FWK {

/** The name itself, then "Name(1)", "Name(2)" and so on, as long as the pages allow: for what has to stand
 * beside another record of its name. */
StringC Numbered(const StringC& name, int number);

/** The next name for one that has to give up this one. */
StringC FreeNumber(const ODM::DbDatabaseC* systems, const StringC& name);

}  // namespace FWK
