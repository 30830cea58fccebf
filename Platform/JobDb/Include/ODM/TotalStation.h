#pragma once

#include "ODM/GenericResult.h"
#include "SDI_Measurement.h"

namespace ODM {

class DbInstrumentInfoC : public DbObjectC {
    ODM_OBJECT(InstrumentInfo)
};

/** One run of an application that stored something. */
class DbApplicationC : public DbObjectC {
    ODM_OBJECT(Application)

    enum SortCriterionEnumT { SC_UniqueId = 0 };

    static DbApplicationC* CreateApplication(DbDatabaseC* database, const StringC& name, unsigned long domain,
                                             unsigned long number);

    /** The number it was created with. */
    unsigned long GetApplType() const { return m_ApplType; }

    ODM_FIELD(SDI::VersionInfoC, Version, {})
    ODM_FIELD(double, CreationTime, 0)
    ODM_FIELD(double, ModificationTime, 0)
    ODM_REFERENCE(DbInstrumentInfoC, InstrumentInfo)
    ODM_REFERENCE(DbOptoInstrumentSetupC, InstrumentSetup)
    ODM_BITS(unsigned long, ApplicationInfoFlag)
    ODM_BITS(unsigned long, LinkedObjectStatus)

    /** Like the set below, null for a free object that is no copy of a stored one. */
    DbOptoMeasurementSetC* GetOptoMeasurementSet() const;
    DbPointResultSetC* GetPointResultSet() const;
    bool HasPointResults() const;

private:
    StringC m_Name;
    unsigned long m_Domain = 0;
    unsigned long m_ApplType = 0;
    mutable PartC<DbOptoMeasurementSetC> m_oMeasurements;
    mutable PartC<DbPointResultSetC> m_oPointResults;
};

/** Station and orientation of a total station. */
class DbOptoInstrumentSetupC : public DbObjectC {
    ODM_OBJECT(OptoInstrumentSetup)

    ODM_FIELD(SDI::OptoSetupDataC, OptoSetupData, {})
    ODM_REFERENCE(DbTechnicalPointC, StationTechPoint)
    ODM_REFERENCE(DbTechnicalPointC, BackSideTechPoint)
};

/** The corrections that applied to measurements. */
class DbOptoCorrectionC : public DbObjectC {
    ODM_OBJECT(OptoCorrection)

    ODM_FIELD(SDI::OptoCorrectionDataC, OptoCorrectionData, {})
};

/** Angles and distance to a target. */
class DbOptoMeasurementC : public DbResultOwnerC {
    ODM_OBJECT(OptoMeasurement)

    enum SortCriterionEnumT { SC_UniqueId = 0 };

    ODM_FIELD(SDI::OptoMeasDataC, OptoMeasData, {})
    ODM_REFERENCE(DbApplicationC, Application)
    ODM_REFERENCE(DbOptoInstrumentSetupC, OptoInstrumentSetup)
    ODM_REFERENCE(DbTechnicalPointC, ResultTechPoint)
    ODM_REFERENCE(DbOptoCorrectionC, OptoCorrection)
};

/** Measurements whose result is the point. */
class DbOptoMeasTechPointFilterC : public DbOptoMeasurementFilterC {
public:
    explicit DbOptoMeasTechPointFilterC(const DbTechnicalPointRefC& point);
    ODM_FILTER(DbOptoMeasTechPointFilterC)

private:
    unsigned long m_uPoint;
};

/** Measurements of the application. */
class DbOptoMeasParentFilterC : public DbOptoMeasurementFilterC {
public:
    explicit DbOptoMeasParentFilterC(const DbApplicationRefC& application);
    ODM_FILTER(DbOptoMeasParentFilterC)

private:
    unsigned long m_uApplication;
};

}  // namespace ODM
