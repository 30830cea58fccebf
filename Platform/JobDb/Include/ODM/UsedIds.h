#pragma once

#include <string>
#include <unordered_set>

#include "ODM/Codes.h"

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

/** The first code of a stored object, in a third of the time that the set of its codes takes. */
class DbFirstCodeC : private DbExtentBaseC {
public:
    /** Null when it has none. */
    static DbCodeInstanceRefC Of(const DbObjectC& owner, DbCodeInstanceC::CodeOwnerTypeT type);
    /** That of its id. */
    static DbCodeInstanceRefC Of(const DbTechnicalPointC& point);

private:
    explicit DbFirstCodeC(const DbObjectC& owner) : DbExtentBaseC(ClassOf<DbCodeInstanceC>(), owner, nullptr)
    {
    }
    DbCodeInstanceRefC find(unsigned long owner, DbCodeInstanceC::CodeOwnerTypeT type) const;
};

/** Whose code has this value of the attribute, by unique id: of a point each measurement. */
class DbCodeOwnersC : private DbExtentBaseC {
public:
    static std::vector<unsigned long> With(const DbCodeAttributeDescriptorC& attribute,
                                           const DbVariantC& value, DbCodeInstanceC::CodeOwnerTypeT type);

private:
    explicit DbCodeOwnersC(const DbObjectC& attribute)
        : DbExtentBaseC(ClassOf<DbCodeInstanceC>(), attribute, nullptr)
    {
    }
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
