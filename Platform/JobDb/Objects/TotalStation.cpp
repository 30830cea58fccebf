/*
 * Lays down how five classes are stored as tables and gives an application its sets of
 * measurements and point results. In each Columns specialization, traits names the table and visit
 * hands the columns to a visitor in a fixed order, with the field that belongs to each stored one.
 * The getters build their sets through SetOf, which picks rows by the owner's id in a column, and
 * the two filters pick measurements by an owner's id in the same way.
 */
#include "ODM/TotalStation.h"

#include "ODM/Points.h"
#include "ODM/Setups.h"
#include "Store/Belonging.h"
#include "Store/Table.h"

namespace ODM {

DbApplicationC* DbApplicationC::CreateApplication(DbDatabaseC* database, const StringC& name,
                                                  unsigned long domain, unsigned long number)
{
    DbApplicationC application;
    application.m_Name = name;
    application.m_Domain = domain;
    application.m_ApplType = number;
    return CreateApplication(database, application);
}

// A null reference answers false before its type is read. Both bounds count: 10070 and 10078 are
// setups, 10069 and 10079 are not.
bool IsSetup(const DbApplicationRefC& application)
{
    constexpr unsigned long FIRST = 10070, LAST = 10078;
    return application.Ptr() && application->GetApplType() >= FIRST && application->GetApplType() <= LAST;
}

// The set is made at the first call and kept in m_oMeasurements, so later calls answer the same
// pointer. While the application has no unique id, the answer is null and nothing is kept.
DbOptoMeasurementSetC* DbApplicationC::GetOptoMeasurementSet() const
{
    return SetOf(m_oMeasurements, *this, "application");
}

DbPointResultSetC* DbApplicationC::GetPointResultSet() const
{
    return SetOf(m_oPointResults, *this, "application");
}

// The null set of an application without an id counts as no results, so callers need not test for
// it.
bool DbApplicationC::HasPointResults() const
{
    const DbPointResultSetC* results = GetPointResultSet();
    return results && !results->IsEmpty();
}

// The id is taken once, here. The filter holds no reference to the point, and an id that the point
// gets later does not reach it. A null reference gives 0.
DbOptoMeasTechPointFilterC::DbOptoMeasTechPointFilterC(const DbTechnicalPointRefC& point)
    : m_uPoint(point.Ptr() ? point->GetUniqueId() : 0)
{
}

void DbOptoMeasTechPointFilterC::AppendTo(QueryC& query) const { query.whereOwner("result_point", m_uPoint); }

DbOptoMeasParentFilterC::DbOptoMeasParentFilterC(const DbApplicationRefC& application)
    : m_uApplication(application.Ptr() ? application->GetUniqueId() : 0)
{
}

void DbOptoMeasParentFilterC::AppendTo(QueryC& query) const
{
    query.whereOwner("application", m_uApplication);
}

// Without a column, updateSql would put WHERE directly behind SET, which SQLite refuses. The
// object itself is not touched.
template <>
struct Columns<DbInstrumentInfoC> {
    static TraitsC traits() { return {.table = "instrument_info"}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object&)
    {
        // The SQL statements need a column beside the id.
        column.derived("status", [] { return 0; });
    }
};
ODM_TABLE(DbInstrumentInfoC)

template <>
struct Columns<DbApplicationC> {
    // With no sort keys, sortColumns answers the id whatever the criterion.
    static TraitsC traits() { return {.table = "application"}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& application)
    {
        column("name", application.m_Name);
        column("domain", application.m_Domain);
        // The application type is stored under the column name number, which is the name that SQL
        // conditions must use.
        column("number", application.m_ApplType);
        column("version", application.m_Version);
        column("creation_time", application.m_CreationTime);
        column("modification_time", application.m_ModificationTime);
        column("instrument_info", application.m_InstrumentInfo);
        column("instrument_setup", application.m_InstrumentSetup);
        column("info_flag", application.m_ApplicationInfoFlag);
        column("linked_status", application.m_LinkedObjectStatus);
    }
};
ODM_TABLE(DbApplicationC)

template <>
struct Columns<DbOptoInstrumentSetupC> {
    static TraitsC traits() { return {.table = "opto_instrument_setup"}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& setup)
    {
        column("data", setup.m_OptoSetupData);
        column("station", setup.m_StationTechPoint);
        column("backsight", setup.m_BackSideTechPoint);
    }
};
ODM_TABLE(DbOptoInstrumentSetupC)

template <>
struct Columns<DbOptoCorrectionC> {
    static TraitsC traits() { return {.table = "opto_correction"}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& correction)
    {
        column("data", correction.m_OptoCorrectionData);
    }
};
ODM_TABLE(DbOptoCorrectionC)

template <>
struct Columns<DbOptoMeasurementC> {
    static TraitsC traits()
    {
        // These are the two columns by which the getter and the filters above look for
        // measurements. createSql numbers the indexes in this order, as opto_measurement_1 and
        // opto_measurement_2.
        return {.table = "opto_measurement", .indexes = {"(application)", "(result_point)"}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& measurement)
    {
        column("data", measurement.m_OptoMeasData);
        column("application", measurement.m_Application);
        column("setup", measurement.m_OptoInstrumentSetup);
        column("result_point", measurement.m_ResultTechPoint);
        column("correction", measurement.m_OptoCorrection);
        column("result", measurement.m_oResult);
    }
};
ODM_TABLE(DbOptoMeasurementC)

}  // namespace ODM
