/*
 * Fills a database with the ellipsoids and map projections that the instrument brings along. The
 * tables here and in StatePlaneZones.h hold the values in readable form, and the Write overloads
 * turn them into records through Own, which finds a record by name or creates it. The Add
 * functions put their records into one call of TransactionManagerC::Write each. Names are the
 * links throughout: a national projection names its ellipsoid, which must stand in ELLIPSOIDS
 * under exactly that name.
 */
#include "BuiltInRecords.h"

#include "StatePlaneZones.h"

#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"

#include <numbers>

namespace FWK {

namespace {

using CustomT = CVT::CustomizedPrjParamC;

// The flattening is kept as its inverse, in the way it is usually published; 297 is written to the
// record as 1 / 297, about 0.003367.
struct EllipsoidT {
    const wchar_t* name;
    double semiMajorAxis;
    double inverseFlattening;
};

// The name is the key of the record, so a changed name makes a new record beside the old one.
// Entries with equal values, such as Bessel and Bessel 1841, are separate records.
constexpr EllipsoidT ELLIPSOIDS[] = {
    {L"Airy", 6377563.396, 299.3249646},
    {L"ATS-77", 6378135, 298.257},
    {L"Modified Airy", 6377340.189, 299.3249646},
    {L"Australian National", 6378160, 298.25},
    {L"Bessel", 6377397.155, 299.15281285},
    {L"Bessel 1841", 6377397.155, 299.15281285},
    {L"Clarke 1866", 6378206.4, 294.9786982},
    {L"Clarke 1880", 6378249.145, 293.465},
    {L"Everest", 6377276.345, 300.8017},
    {L"Everest Brunei/E.Malaysia", 6377298.556, 300.8017},
    {L"Everest W.Malaysia/Singap", 6377304.063, 300.8017},
    {L"Fisher 1960(South Asia)", 6378155, 298.3},
    {L"Fisher 1960(Mercury)", 6378166, 298.3},
    {L"Fisher 1968", 6378150, 298.3},
    {L"GRS 1967", 6378160, 298.24716743},
    {L"GRS 1980", 6378137, 298.25722210088},
    {L"Helmert 1906", 6378200, 298.3},
    {L"Hough 1956", 6378270, 297},
    {L"International(Hayford)", 6378388, 297},
    {L"Krassowski", 6378245, 298.3},
    {L"South American 1969", 6378160, 298.25},
    {L"WGS 1972", 6378135, 298.26},
    {L"Beijing-54", 6378245, 298.3},
    {L"Xi'an-80", 6378140, 298.257},
};

// ellipsoid holds a name from ELLIPSOIDS, not values of its own.
struct NationalT {
    const wchar_t* name;
    CustomT::CustomizedPrjKindT kind;
    const wchar_t* ellipsoid;
};

constexpr wchar_t BESSEL[] = L"Bessel";
constexpr wchar_t INTERNATIONAL[] = L"International(Hayford)";

constexpr NationalT NATIONAL_PROJECTIONS[] = {
    {L"Swiss", CustomT::CUSTOM_SWISS, BESSEL},
    {L"New Zealand", CustomT::CUSTOM_NEW_ZEALAND, INTERNATIONAL},
    {L"Malayan", CustomT::CUSTOM_MALAYAN, L"Everest W.Malaysia/Singap"},
    {L"Hungarian", CustomT::CUSTOM_HUNGARIAN, L"GRS 1967"},
    {L"Dutch", CustomT::CUSTOM_DUTCH, BESSEL},
    {L"Finnish KKJ", CustomT::CUSTOM_FINNISH_KKJ, INTERNATIONAL},
    {L"Swiss95", CustomT::CUSTOM_SWISS_95, BESSEL},
    {L"DK Bornholm", CustomT::CUSTOM_DANISH_9, INTERNATIONAL},
    {L"DK Jylland", CustomT::CUSTOM_DANISH_10, INTERNATIONAL},
    {L"DK Sjelland", CustomT::CUSTOM_DANISH_11, INTERNATIONAL},
    {L"Czech and Slovak", CustomT::CUSTOM_CZECH_SLOVAK, BESSEL},
    {L"Romania Stereo 70", CustomT::CUSTOM_ROMANIA_STEREO_70, L"Krassowski"},
    {L"DK S34 Bornholm", CustomT::CUSTOM_DANISH_14, INTERNATIONAL},
    {L"DK S34 Jylland", CustomT::CUSTOM_DANISH_15, INTERNATIONAL},
    {L"DK S34 Sjelland", CustomT::CUSTOM_DANISH_16, INTERNATIONAL},
    {L"Czech JTSK", CustomT::CUSTOM_CZECH_JTSK, BESSEL},
};

/** The record of this name, made when there is none, marked as one that the instrument brings. */
template <class Record>
ODM::RefC<Record> Own(ODM::DbDatabaseC* database, const StringC& name)
{
    // Looking first means that a second run makes no duplicates. A record that exists is marked as
    // well, and the callers then write the table's values over its own.
    auto record = FindRecordByName<Record>(database, name);
    if (!record.IsInDB()) {
        Record fresh;
        fresh.SetName(name);
        record = CreateRecord(database, fresh);
    }
    record->ModifyStatus(ODM::CS_PREDEFINED, 0);
    SetChangedNow(*record);
    return record;
}

void Write(ODM::DbDatabaseC* database, const EllipsoidT& ellipsoid)
{
    const auto record = Own<ODM::DbEllipsoidC>(database, ellipsoid.name);
    record->SetSemiMajorAxis(ellipsoid.semiMajorAxis);
    record->SetFlattening(1 / ellipsoid.inverseFlattening);
}

void Write(ODM::DbDatabaseC* database, const wchar_t* name, const CVT::PrjParamC& parameters)
{
    Own<ODM::DbProjectionC>(database, name)->SetProjectionParameters(parameters);
}

const EllipsoidT& EllipsoidOf(const StringC& name)
{
    // Only for names that are in ELLIPSOIDS: the result of the search is used without a test for
    // the end of the table.
    return *std::ranges::find(ELLIPSOIDS, name, &EllipsoidT::name);
}

double Radians(double degrees) { return degrees * std::numbers::pi / 180; }

/** From 3750 for 37 degrees 50 minutes. */
double Angle(int packed) { return Radians(packed / 100 + packed % 100 / 60.0); }

// Sets what the Lambert and the Mercator zones have in common; zone can be of any type with these
// four fields. The callers add what belongs to their projection.
template <class Parameters>
Parameters WithOrigin(const auto& zone)
{
    Parameters parameters;
    parameters.SetFalseE(zone.falseEasting);
    parameters.SetFalseN(zone.falseNorthing);
    // 3750 gives 37 + 50 / 60.0 = 37.8333 degrees, which is 0.6603 radians.
    parameters.SetPhi0(Angle(zone.latitude));
    // The tables hold western longitudes as positive numbers, and the parameters count east as
    // positive, hence the minus.
    parameters.SetLambda0(-Angle(zone.longitude));
    return parameters;
}

CVT::ObliqueMercatorPrjParamC AlaskaZone1()
{
    CVT::ObliqueMercatorPrjParamC parameters;
    parameters.SetFalseE(5000000);
    parameters.SetFalseN(-5000000);
    parameters.SetPhi0(Angle(5700));
    parameters.SetLambda0(-Angle(13340));
    parameters.SetScale(0.9999);
    // The angle is given by its tangent: -0.75 is about -36.87 degrees. std::atan already returns
    // radians, so no conversion follows.
    parameters.SetAngle(std::atan(-0.75));
    parameters.SetAngleChoice(CVT::ObliqueMercatorPrjParamC::ANGLE_AT_CENTRE);
    return parameters;
}

}  // namespace

bool AddBuiltInEllipsoids(ODM::DbDatabaseC* database)
{
    return TransactionManagerC::Write([database] {
        for (const auto& ellipsoid : ELLIPSOIDS)
            Write(database, ellipsoid);
    });
}

bool AddNationalProjections(ODM::DbDatabaseC* database)
{
    return TransactionManagerC::Write([database] {
        for (const auto& projection : NATIONAL_PROJECTIONS) {
            CustomT parameters;
            parameters.SetCustPrjKind(projection.kind);
            Write(database, projection.name, parameters);
            // Writes the ellipsoid as well, so this works without AddBuiltInEllipsoids. Bessel
            // comes up several times, but Own finds the record of the first time again.
            Write(database, EllipsoidOf(projection.ellipsoid));
        }
    });
}

bool AddStatePlaneProjections(ODM::DbDatabaseC* database)
{
    return TransactionManagerC::Write([database] {
        for (const auto& zone : StatePlane::LAMBERT_ZONES) {
            auto parameters = WithOrigin<CVT::Lambert2PrjParamC>(zone);
            // The two parallels are packed degrees and minutes, like the origin.
            parameters.SetPhi1(Angle(zone.parallel1));
            parameters.SetPhi2(Angle(zone.parallel2));
            Write(database, zone.name, parameters);
        }
        for (const auto& zone : StatePlane::MERCATOR_ZONES) {
            auto parameters = WithOrigin<CVT::TransverseMercatorPrjParamC>(zone);
            parameters.SetScale0(zone.scale);
            // Unlike the other angles, the width is in plain degrees, so it goes to Radians and
            // not through Angle.
            parameters.SetZoneWidth(Radians(zone.width));
            Write(database, zone.name, parameters);
        }
        // The one zone with an oblique projection; it fits neither table and has its parameters in
        // a function.
        Write(database, L"Alaska Zone 1 NAD83", AlaskaZone1());
    });
}

const wchar_t* EllipsoidOfProjection(const ODM::DbProjectionC* projection)
{
    // Null for a missing projection and for one that is not of the national kind. Both are then
    // searched for as CUSTOM_NONE, which the table does not have, and the result is nullptr.
    const auto* parameters =
        dynamic_cast<const CustomT*>(projection ? projection->GetProjectionParameters() : nullptr);
    const auto* national =
        std::ranges::find(NATIONAL_PROJECTIONS,
                          parameters ? parameters->GetCustPrjKind() : CustomT::CUSTOM_NONE, &NationalT::kind);
    return national == std::end(NATIONAL_PROJECTIONS) ? nullptr : national->ellipsoid;
}

void AddEllipsoidOfProjection(ODM::DbDatabaseC* database, const wchar_t* name)
{
    TransactionManagerC::Write([=] {
        // Writes only when the name is missing, so an ellipsoid that is there keeps its values,
        // unlike in AddNationalProjections. The name has to be one that EllipsoidOf can find.
        if (!FindRecordByName<ODM::DbEllipsoidC>(database, name).IsInDB())
            Write(database, EllipsoidOf(name));
    });
}

}  // namespace FWK
