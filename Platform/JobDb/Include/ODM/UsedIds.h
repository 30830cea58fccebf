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

/** Who has a code of this name with the value in one of its attributes, by unique id: features, and points by
 * each of their measurements. */
class DbCodeOwnersC : private DbExtentBaseC {
public:
    explicit DbCodeOwnersC(const DbDatabaseC* database);

    std::vector<unsigned long> With(const StringC& code, const DbVariantC& value) const;
};

/** A line or area by the unique ids of the points through which it runs, in their order. */
struct FeaturePointsC {
    unsigned long feature = 0;
    std::vector<unsigned long> points;
};

/** The lines and areas of a job by their points, in half the time that their objects take. */
class DbFeaturePointsC : private DbExtentBaseC {
public:
    explicit DbFeaturePointsC(const DbDatabaseC* database);

    /** The oldest first. */
    std::vector<FeaturePointsC> GetAll(const DbFeatureFilterC* filter = nullptr) const;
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
