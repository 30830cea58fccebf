/*
 * Stores the building blocks of coordinate systems and the transformation sets that link them by
 * reference. Projections and transformations hold their parameters as a cloned object, or null
 * when the kind is undefined. A hybrid transformation names two other transformations inside its
 * parameters, and these links are repeated in derived columns so that SQL can search them. The
 * CheckUnused() methods query the link columns and throw if a record still refers to the object,
 * so they depend on the column names given in the Columns specialisations further down.
 */
#include "ODM/CoordinateSystem.h"

#include "ODM/Transaction.h"
#include "Store/Belonging.h"
#include "Store/Store.h"
#include "Store/Table.h"

namespace ODM {

namespace {

/** Throws when a record of the table names the object in one of the columns. */
void checkUnused(const DbObjectC& object, FileEntryC& file, const std::string& table,
                 std::initializer_list<const char*> columns)
{
    StoreC& store = *file.store();
    // Writes pending changes first, since the queries below see just what is in the database. A
    // link that was set but not yet written would otherwise be missed.
    store.changes().flush();
    // Makes one query per column and throws at the first hit. Table and column names become part
    // of the SQL text, and the callers here pass them as literals; the id is bound as a parameter.
    for (const char* column : columns)
        if (!store
                 .idsOf("SELECT id FROM " + table + " WHERE " + column + "=?1",
                        static_cast<unsigned>(object.GetUniqueId()))
                 .empty())
            throw DbErrorC(DbErrorC::EK_InUse, "the record is still in use");
}

}  // namespace

DbProjectionC::DbProjectionC(const StringC& name, double time, unsigned char status,
                             const DbProjectionParamC& parameters)
    : m_Name(name), m_ModificationTime(time), m_Status(status)
{
    // Goes through the setter so that undefined parameters end up as null here too.
    SetProjectionParameters(parameters);
}

// Null parameters stand for an undefined projection, so callers need no test of their own.
ProjectionKindT DbProjectionC::GetProjectionKind() const
{
    return m_Parameters ? m_Parameters->GetKind() : CVT::PRJ_UNDEFINED;
}

void DbProjectionC::SetProjectionParameters(const DbProjectionParamC& parameters)
{
    mark_modified();
    // Keeps a clone, so the caller's object stays independent. Parameters of kind 0 are stored as
    // null, which GetProjectionKind() reports as PRJ_UNDEFINED.
    m_Parameters = parameters.GetKind() ? parameters.Clone() : nullptr;
}

DbTransformationC::DbTransformationC(const StringC& name, double time, unsigned char status,
                                     const DbTransformationParamC& parameters)
    : m_Name(name), m_ModificationTime(time), m_Status(status)
{
    // The setter also rejects hybrid parameters of the wrong class, so this constructor can throw.
    SetTransformationParameters(parameters);
}

// Keeps hybrids one level deep: a part that is itself a stored hybrid is replaced by an empty
// reference, and any other part is returned as it is. The kind is read only if the part is in the
// database.
DbTransformationRefC DbHybrid3dTrfParamC::single(const DbTransformationRefC& part)
{
    const bool hasParts = part.IsInDB() && part->GetTransformationKind() == CVT::TRF_HYBRID_3D;
    return hasParts ? DbTransformationRefC() : part;
}

TransformationKindT DbTransformationC::GetTransformationKind() const
{
    return m_Parameters ? m_Parameters->GetKind() : CVT::TRF_UNDEFINED;
}

// Parameters that claim to be hybrid must really be DbHybrid3dTrfParamC, because the derived
// columns get the two parts by a cast to that class. The test comes before any change, so a
// refused call leaves the object as it was.
void DbTransformationC::SetTransformationParameters(const DbTransformationParamC& parameters)
{
    if (parameters.GetKind() == CVT::TRF_HYBRID_3D && !dynamic_cast<const DbHybrid3dTrfParamC*>(&parameters))
        throw DbErrorC(DbErrorC::EK_Storage, "a stored hybrid set names records, not transformations");
    mark_modified();
    m_Parameters = parameters.GetKind() ? parameters.Clone() : nullptr;
}

DbControlPointPairSetC* DbTransformationC::GetControlPointPairSet() const
{
    // Pairs are tied to their transformation by this column of control_point_pair, which has an
    // index.
    return SetOf(m_oPairs, *this, "transformation");
}

void DbEllipsoidC::CheckUnused() const
{
    // The columns named in these checks have to cover the links in Columns<DbTransformationSetC>.
    // A new link column there needs an entry in the check of the class it refers to, or a record
    // in use would pass as unused.
    checkUnused(*this, *GetFile(), "transformation_set", {"ellipsoid"});
}

void DbProjectionC::CheckUnused() const
{
    checkUnused(*this, *GetFile(), "transformation_set", {"projection"});
}

void DbTransformationC::CheckUnused() const
{
    // A set can use a transformation in three roles, and one hit in any of them is enough to
    // throw.
    checkUnused(*this, *GetFile(), "transformation_set",
                {"datum_transformation", "projected_transformation", "local_transformation"});
    // Hybrid transformations refer to others as well. Their links sit inside the packed
    // parameters, so the search uses the derived copies.
    checkUnused(*this, *GetFile(), "transformation", {"location_part", "height_part"});
}

void DbGeoidModelC::CheckUnused() const
{
    checkUnused(*this, *GetFile(), "transformation_set", {"geoid_model"});
}

void DbCSCSModelC::CheckUnused() const
{
    checkUnused(*this, *GetFile(), "transformation_set", {"cscs_model"});
}

// Compares the derived column, since the kind is otherwise held just inside the parameters.
void DbTrfKindFilterC::AppendTo(QueryC& query) const { query.where("kind=?", {std::int64_t(m_iKind)}); }

void DbPrjStatusFilterC::AppendTo(QueryC& query) const
{
    // Every bit of m_uSet must be on and every bit of m_uClear off. With set 1 and clear 4, status
    // 3 passes and status 5 fails. A mask of 0 demands nothing. In SQLite "&" binds tighter than
    // "=", unlike in C++, so no parentheses are needed.
    query.where("status & ?=? AND status & ?=0",
                {std::int64_t(m_uSet), std::int64_t(m_uSet), std::int64_t(m_uClear)});
}

template <>
struct Columns<DbEllipsoidC> {
    static TraitsC traits()
    {
        return {.table = "ellipsoid",
                .keys = {{DbEllipsoidC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& ellipsoid)
    {
        column("name", ellipsoid.m_Name);
        column("semi_major_axis", ellipsoid.m_SemiMajorAxis);
        column("flattening", ellipsoid.m_Flattening);
        column("last_modified", ellipsoid.m_LastModified);
        column("status", ellipsoid.m_Status);
    }
};
ODM_TABLE(DbEllipsoidC)

template <>
struct Columns<DbProjectionC> {
    static TraitsC traits()
    {
        return {.table = "projection",
                .keys = {{DbProjectionC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& projection)
    {
        column("name", projection.m_Name);
        column("modification_time", projection.m_ModificationTime);
        column("status", projection.m_Status);
        // Stays null for an undefined projection.
        column("parameters", projection.m_Parameters);
    }
};
ODM_TABLE(DbProjectionC)

template <>
struct Columns<DbTransformationC> {
    static TraitsC traits()
    {
        return {.table = "transformation",
                .keys = {{DbTransformationC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& transformation)
    {
        column("name", transformation.m_Name);
        column("modification_time", transformation.m_ModificationTime);
        column("status", transformation.m_Status);
        column("parameters", transformation.m_Parameters);
        // Taken after the parameters were visited, since a visitor that fills them replaces the
        // object and an earlier pointer would be left dangling. The cast gives null for absent
        // parameters and for other kinds.
        const auto* hybrid = dynamic_cast<const DbHybrid3dTrfParamC*>(transformation.m_Parameters.get());
        // Derived columns have no member of their own. They are computed from the parameters, so
        // that filters and CheckUnused() can use them without unpacking the parameters.
        column.derived("kind", [&] { return transformation.GetTransformationKind(); });
        // Both part columns get an empty reference if the transformation is not a hybrid.
        column.derived("location_part",
                       [&] { return hybrid ? hybrid->GetLocationTransformation() : DbTransformationRefC(); });
        column.derived("height_part",
                       [&] { return hybrid ? hybrid->GetHeightTransformation() : DbTransformationRefC(); });
    }
};
ODM_TABLE(DbTransformationC)

template <>
struct Columns<DbGeoidModelC> {
    static TraitsC traits()
    {
        return {.table = "geoid_model",
                .keys = {{DbGeoidModelC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& model)
    {
        column("name", model.m_Name);
        column("file_name", model.m_FileName);
        column("system", model.m_SystemKind);
        column("datum", model.m_DatumKind);
        column("last_modified", model.m_LastModified);
        column("status", model.m_Status);
    }
};
ODM_TABLE(DbGeoidModelC)

template <>
struct Columns<DbCSCSModelC> {
    static TraitsC traits()
    {
        return {.table = "cscs_model",
                .keys = {{DbCSCSModelC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& model)
    {
        column("name", model.m_Name);
        column("file_name", model.m_FileName);
        column("original_file_name", model.m_OriginalFileName);
        column("model_kind", model.m_ModelKind);
        column("last_modified", model.m_LastModified);
        column("status", model.m_Status);
    }
};
ODM_TABLE(DbCSCSModelC)

template <>
struct Columns<DbTransformationSetC> {
    static TraitsC traits()
    {
        return {.table = "transformation_set",
                .keys = {{DbTransformationSetC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& set)
    {
        column("kind", set.m_Kind);
        column("name", set.m_Name);
        column("target_datum", set.m_TargetDatum);
        column("residual_distribution", set.m_ResidualDistributionKind);
        column("modification_time", set.m_ModificationTime);
        column("status", set.m_Status);
        // The seven links from here to cscs_model are the ones that the CheckUnused() methods
        // search by name.
        column("ellipsoid", set.m_ReferenceEllipsoid);
        column("projection", set.m_Projection);
        column("datum_transformation", set.m_DatumTransformation);
        column("projected_transformation", set.m_ProjectedTransformation);
        column("local_transformation", set.m_LocalTransformation);
        column("geoid_model", set.m_GeoidModel);
        column("cscs_model", set.m_CSCSModel);
    }
};
ODM_TABLE(DbTransformationSetC)

template <>
struct Columns<DbControlPointPairC> {
    // The index serves GetControlPointPairSet(), which looks up pairs by transformation.
    static TraitsC traits() { return {.table = "control_point_pair", .indexes = {"(transformation)"}}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& pair)
    {
        column("transformation", pair.m_Transformation);
        column("status", pair.m_Status);
        column("source", pair.m_SourcePoint);
        column("destination", pair.m_DestinationPoint);
        column("residual", pair.m_DestinationResidual);
    }
};
ODM_TABLE(DbControlPointPairC)

}  // namespace ODM
