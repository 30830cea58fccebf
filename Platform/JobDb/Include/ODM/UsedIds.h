#pragma once

#include <string>
#include <unordered_set>

#include "ODM/Codes.h"

namespace ODM {

/** The ids that the points or features of a job have, read without making an object for each. */
class DbUsedIdsC : private DbExtentBaseC {
public:
    enum KindT { UI_Points, UI_Features };

    DbUsedIdsC(const DbDatabaseC* database, KindT kind);

    std::unordered_set<std::string> GetAll() const;
    /** Number of technical points or features with the id; those marked deleted count, too. */
    unsigned long Count(const StringC& id) const;

private:
    KindT m_eKind;
};

/** The first code of a stored object, in a third of the time that the set of its codes takes. */
class DbFirstCodeC : private DbExtentBaseC {
public:
    /** Null when the owner has no code. */
    static DbCodeInstanceRefC Of(const DbObjectC& owner, DbCodeInstanceC::CodeOwnerTypeT type);
    /** The first code of the point id, which all measurements of the point share. */
    static DbCodeInstanceRefC Of(const DbTechnicalPointC& point);

private:
    explicit DbFirstCodeC(const DbObjectC& owner) : DbExtentBaseC(ClassOf<DbCodeInstanceC>(), owner, nullptr)
    {
    }
    DbCodeInstanceRefC find(unsigned long owner, DbCodeInstanceC::CodeOwnerTypeT type) const;
};

/** Finds the points and features that have a code with a certain value in one of its attributes. Answers the
 * unique ids of features and, for a point, of all its measurements. */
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

    /** In the order in which the features were stored. */
    std::vector<FeaturePointsC> GetAll(const DbFeatureFilterC* filter = nullptr) const;
};

/** Of each point id only the measurement that was stored first. */
class DbTechPointFirstFilterC : public DbTechnicalPointFilterC {
public:
    ODM_FILTER(DbTechPointFirstFilterC)
};

/** Only attributes that a code used in the job has: a codelist may bring hundreds of others. */
class DbUsedAttributeFilterC : public DbCodeAttributeDescriptorFilterC {
public:
    ODM_FILTER(DbUsedAttributeFilterC)
};

}  // namespace ODM
