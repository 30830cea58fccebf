/*
 * Puts a job on the card, opens it for writing and gives derived tests short ways to fill it. The
 * constructor connects the shared connection, creates the database and then opens it; the add
 * methods build their records in that open job. They start no transaction themselves, so a test
 * wraps them in write(), which passes the work to the transaction manager and checks that it
 * succeeded. The map of points lets later records of an id join the abstract point made for the
 * first one.
 */
#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_TransactionManager.h"

#include "ODM/Codes.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "SDI_Position.h"

namespace FWK {

/** An instrument with a job "Field" on its card, open for writing. */
class JobTest : public InstrumentTest {
protected:
    explicit JobTest(SIM::EditionT edition = SIM::EDITION_GNSS) : InstrumentTest(edition)
    {
        connection.Connect(AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
        createJob("Field");
        // The database has to exist and the job has to know its connection before Open, so these
        // steps keep their order.
        job.UseConnection(&connection);
        job.Open("Field", ODM::DbDatabaseC::AS_Write);
    }

    // Needs the connection to be connected already. It creates the database without opening it,
    // and one name serves for both database and job.
    ODM::DbDatabaseInfoC createJob(const char* name,
                                   ODM::DbJobC::SubKindT subKind = ODM::DbJobC::JSK_Ordinary)
    {
        ODM::DbDatabaseInfoC info;
        info.SetDatabaseName(name);
        info.SetJobName(name);
        info.SetSubKind(subKind);
        connection.CreateDatabase(info);
        return info;
    }

    /** Stores it; the test fails when that is not possible. */
    template <class Work>
    static void write(const Work& work)
    {
        EXPECT_TRUE(TransactionManagerC::Write(work));
    }

    static SDI::PositionC grid(double north, double east, double height = 0)
    {
        return {{SDI::CoordinateReferenceSystemC::SYSTEM_GRID, SDI::CoordinateReferenceSystemC::DATUM_LOCAL,
                 SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC},
                {north, east, height}};
    }

    /** A UTM zone comes into force. */
    static void useProjection(unsigned short zoneNumber = 33)
    {
        ODM::DbDatabaseC* systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
        // Zone 33 gives "UTM 33", and the projection, the ellipsoid and the set all carry that
        // name.
        const StringC name = StringC().Format(L"UTM %d", zoneNumber);
        using SetT = ODM::DbTransformationSetC;
        SetT utm;
        write([&] {
            ODM::DbUtmPrjParamC zone;
            zone.SetZoneNumber(zoneNumber);
            auto* projection = ODM::DbProjectionC::CreateProjection(systems);
            projection->SetName(name);
            projection->SetProjectionParameters(zone);
            auto* set = SetT::CreateTransformationSet(systems, SetT(SetT::TSK_Classic3D, name, 0, {}, 0, {}));
            set->SetReferenceEllipsoid(ODM::DbEllipsoidC::CreateEllipsoid(
                systems, ODM::DbEllipsoidC(name, 6378137, 1 / 298.257223563, 0, 0)));
            set->SetProjection(projection);
            // Copied out here, because the switch below happens after the transaction and needs a
            // set that outlives this lambda.
            utm = *set;
        });
        AppSystemInfoC::Instance()->SetCurrentTransformationSet(&utm, true);
    }

    /** One more point of the id; needs a transaction. */
    ODM::DbTechnicalPointRefC addPoint(const StringC& id,
                                       SDI::PositionC::CoordinateClassEnumT coordinateClass,
                                       const SDI::PositionC& position = grid(10, 20, 30))
    {
        // A reference into the map: a new id starts as a null entry, which the assignment below
        // fills. Two calls with "P1" thus give two technical points under one abstract point.
        auto& point = points[id];
        if (point.IsNull()) {
            point = ODM::DbAbstractPointC::CreateAbstractPoint(&job);
            point->SetPointId(id);
        }
        auto* technicalPoint = ODM::DbTechnicalPointC::CreateTechnicalPoint(&job);
        technicalPoint->SetAbstractPoint(point);
        technicalPoint->SetPosition(position);
        technicalPoint->SetCoordinateClass(coordinateClass);
        return technicalPoint;
    }

    ODM::DbFeatureRefC addLine(const StringC& id)
    {
        // The line starts with a geometry that has no corners yet.
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        auto* line = ODM::DbFeatureC::CreateFeature(&job);
        line->SetFeatureId(id);
        line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
        line->SetGeometry(shape.get());
        return line;
    }

    ODM::DbCodeDescriptorRefC addCode(const StringC& id, ODM::DbCodeDescriptorC::IntendedUseKindT use)
    {
        auto* code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(&job);
        code->SetCodeId(id);
        code->SetIntendedUse(use);
        return code;
    }

    // Members are destroyed in reverse order, so the points go first, then the job, and last the
    // connection it uses.
    ODM::DbConnectionC connection;
    ODM::DbDatabaseC job;
    std::map<StringC, ODM::DbAbstractPointRefC> points;
};

}  // namespace FWK
