#pragma once

#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"
#include "StringC.h"

namespace FWK {

/** The name itself for 0, then "Name(1)", "Name(2)" and so on, no longer than the pages allow: for a record
 * that has to stand beside another one of its name. */
StringC Numbered(const StringC& name, int number);

/** The next free name for a system that has to give up this one. */
StringC FreeNumber(const ODM::DbDatabaseC* systems, const StringC& name);

}  // namespace FWK
