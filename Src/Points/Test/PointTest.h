/*
 * Gives point and line tests a measurement job to fill and to read back. A test adds points and
 * features through the helpers, which store inside a transaction, lets the code under test work on
 * the same job, and then compares positions or the text of a shape. The helpers share the job and
 * a running clock, so the order of calls is also the order of creation times. The lines manager
 * and the active coordinate system are reached through static calls and outlive a single fixture,
 * hence the preparation and cleanup around a test.
 */
#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CCF_Configurator.h"
#include "CCF_IdTemplates.h"
#include "CMN_Accessor.h"
#include "ODM/Codes.h"
#include "ODM/Points.h"

namespace FWK {

/** An instrument with its measurement job open. */
class PointTest : public InstrumentTest {
protected:
    using PositionC = SDI::PositionC;

    explicit PointTest(SIM::EditionT edition = SIM::EDITION_GNSS)
        : InstrumentTest(edition), job(AppSystemInfoC::Instance()->GetMeasJobDatabase(false))
    {
        // Set anew for each test, because a coordinate system left active by an earlier one would
        // otherwise still apply.
        CVT::TransformationSetC none;
        none.SetKind(1);
        CVT::ActiveCoordSysC::SetActiveCoordinateSystem(none);
    }
    ~PointTest() override { LinesAreasManagerC::Cleanup(); }

    /** Stores it; the test fails when that is not possible. */
    template <class Work>
    static void write(const Work& work)
    {
        // EXPECT and not ASSERT: a refused write marks the test as failed, but the helper still
        // returns and the test runs on.
        EXPECT_TRUE(TransactionManagerC::Write(work));
    }

    static PositionC grid(double north, double east)
    {
        using CrsT = SDI::CoordinateReferenceSystemC;
        return {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC}, {north, east, 100}};
    }

    ODM::DbTechnicalPointRefC
    addPoint(const StringC& id, const PositionC& position = grid(10, 20),
             PositionC::CoordinateClassEnumT coordinateClass = PositionC::CLASS_MEASURED)
    {
        ODM::DbTechnicalPointRefC point;
        write([&] {
            // The id lives on the abstract point and the coordinates on the technical one, so
            // several technical points can share an id.
            auto* named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
            named->SetPointId(id);
            point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(named);
            point->SetPosition(position);
            point->SetCoordinateClass(coordinateClass);
            // Counts up before use: the first object gets 14001, the next 14002.
            point->SetTimeStamp(++time);
        });
        return point;
    }

    ODM::DbFeatureRefC addFeature(const StringC& id, DMFeatureTypeT type)
    {
        ODM::DbFeatureRefC feature;
        write([&] {
            feature = ODM::DbFeatureC::CreateFeature(job);
            feature->SetFeatureId(id);
            feature->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
            feature->SetStoredPointKind(ODM::DbFeatureC::SPK_All);
            feature->SetCreationTime(++time);
            // Any type but DMF_Lines keeps this area shape.
            GMP::RefCountPtrC<GMP::GeometryC> shape(new GMP::Area2DC);
            if (type == DMF_Lines)
                shape = new GMP::Polyline2DC;
            feature->SetGeometry(shape);
        });
        return feature;
    }
    ODM::DbFeatureRefC addLine(const StringC& id) { return addFeature(id, DMF_Lines); }
    ODM::DbFeatureRefC addArea(const StringC& id) { return addFeature(id, DMF_Areas); }

    /** Point ids in the order of the shape: straight "A-B", bent "A(B)C", open or closed. */
    std::string shapeOf(const ODM::DbFeatureRefC& feature) const
    {
        const auto geometry = feature->GetGeometry();
        const auto* shape = dynamic_cast<const GMP::SegmentCollectionC*>(geometry.get());
        StringC text;
        for (int i = 0; shape && i < shape->GetSegmentCount(); ++i) {
            const auto vertices = shape->GetSegment(i)->vertices();
            // A later segment begins where the one before it ended, so its first vertex is
            // skipped: A to B and B to C give "A-B-C".
            for (size_t v = i == 0 ? 0 : 1; v < vertices.size(); ++v) {
                const bool isInner = v > 0 && v + 1 < vertices.size();
                const bool isStraight = v > 0 && vertices.size() == 2;
                text += (isStraight ? L"-" : L"") +
                        (isInner ? L"(" + idOf(vertices[v]) + L")" : idOf(vertices[v]));
            }
        }
        return text.ToNarrow();
    }

    StringC idOf(const GMP::VertexC& vertex) const
    {
        // The vertex carries the unique id of a technical point; one that the job cannot resolve
        // shows as "?".
        const auto point = ODM::DbTechnicalPointExtentC(job).CreateRefForUniqueId(vertex.GetID());
        return point.Ptr() ? point->GetAbstractPoint()->GetPointId() : L"?";
    }

    /** For the ids of points and lines. */
    static void useTemplate(std::int32_t handle)
    {
        CDT::IDG::IdGeneratorC entry;
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->GetAt(handle, entry);
        CCF::UniqueIdT id;
        entry.GetUniqueGeneratorId(id);
        CCF::IdGeneratorConfigC item;
        item.get();
        // Points and lines draw from the same generator. Listeners are told last, when the new
        // templates are already active.
        item.SetUniqueIdSurveyPoint(id);
        item.SetUniqueIdLines(id);
        item.activate(true);
        GetConfigSubject()->NotifySync(0, CCF::NEW_ID_TEMPLATES);
    }

    static LinesAreasManagerC& open() { return *LinesAreasManagerC::Instance(); }

    ODM::DbDatabaseC* const job;
    double time = 14000;
};

}  // namespace FWK
