#pragma once

#include "ODM/Database.h"
#include "ODM/GenericResult.h"

namespace FWK {

/** What a module keeps in the job under this name; null when there is none. */
inline ODM::DbJobAttachmentRefC FindAttachment(const ODM::DbDatabaseC* job, const StringC& name)
{
    ODM::DbJobAttachmentC probe;
    probe.SetIdentifier(name);
    const ODM::DbJobAttachmentSortCriterionC byName(ODM::SO_Ascending, ODM::DbJobAttachmentC::SC_Identifier);
    ODM::DbJobAttachmentIteratorC place;
    const bool found = ODM::DbJobAttachmentExtentC(job).Find(place, probe, &byName);
    return found ? place.GetElement() : ODM::DbJobAttachmentRefC();
}

}  // namespace FWK
