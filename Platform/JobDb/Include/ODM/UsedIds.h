#pragma once

#include <string>
#include <unordered_set>

#include "ODM/Object.h"

namespace ODM {

/** The ids that a job has: to read them makes no objects. */
class DbUsedIdsC : private DbExtentBaseC {
public:
    enum KindT { UI_Points, UI_Features };

    DbUsedIdsC(const DbDatabaseC* database, KindT kind);

    std::unordered_set<std::string> GetAll() const;
    /** How many have the id, also those marked deleted. */
    unsigned long Count(const StringC& id) const;

private:
    KindT m_eKind;
};

/** Of the points only the measurement with which each id came into the job. */
class DbTechPointFirstFilterC : public DbTechnicalPointFilterC {
public:
    ODM_FILTER(DbTechPointFirstFilterC)
};

/** Of the attributes only those that a code in use has: a codelist may bring hundreds. */
class DbUsedAttributeFilterC : public DbCodeAttributeDescriptorFilterC {
public:
    ODM_FILTER(DbUsedAttributeFilterC)
};

}  // namespace ODM
