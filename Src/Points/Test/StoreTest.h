/*
 * Sets up a survey model with a measured grid position, stores it through the results object and
 * looks up what has arrived in the job. A linework flag takes a detour: it waits in the line
 * object until the model asks its linework subject for an update, and is handed over then.
 */
#pragma once

#include "PointTest.h"

#include "Jobs/FWK_LineworkFlag.h"
#include "Points/FWK_MeasResults.h"

#include "GUI_Dialog.h"

namespace FWK {

/** Measures points as a survey does, with a page on the screen. */
class StoreTest : public PointTest {
protected:
    explicit StoreTest(SIM::EditionT edition = SIM::EDITION_GNSS) : PointTest(edition)
    {
        run(1);
        linework.Attach(model->GetLineworkSubject());
        results.SetModel(model.get());
        results.SetPointAveragingAllowed(true);
    }

    void measure(const StringC& id, double north, double east, LineworkFlagT flag = LWF_None)
    {
        PositionC position = grid(north, east);
        position.SetCoordinateClass(PositionC::CLASS_MEASURED);
        model->SetPointId(id);
        model->SetPosition(position);
        line.value = flag;
    }
    bool store(const StringC& id, double north, double east, LineworkFlagT flag = LWF_None)
    {
        measure(id, north, east, flag);
        // Counted up before each store, so that two points of one test do not carry the same time
        // stamp.
        results.SetTimeStamp(++time);
        return results.Store();
    }

    ODM::DbFeatureRefC feature(const StringC& id) const
    {
        // The probe carries just the id, which is the one thing the search compares. Without a
        // match the returned reference is null.
        ODM::DbFeatureC probe;
        probe.SetFeatureId(id);
        const ODM::DbFeatureSortCriterionC byId(0, ODM::DbFeatureC::SC_FeatureId);
        ODM::DbFeatureIteratorC place;
        return ODM::DbFeatureExtentC(job).Find(place, probe, &byId) ? place.GetElement()
                                                                    : ODM::DbFeatureRefC();
    }

    std::string shapeOf(const StringC& id) const
    {
        const auto found = feature(id);
        return found.IsNull() ? "none" : PointTest::shapeOf(found);
    }

    unsigned long countPoints() const { return ODM::DbTechnicalPointExtentC(job).Cardinality(); }

    // Declared before the line, which is built from its pointer; members are initialised in the
    // order of their declaration.
    const UTL::RefPtrC<SurveyModelC> model{new SurveyModelC};
    MeasResultsC results;

private:
    /** The linework line of the page. */
    struct LineC : OBS::CommandC {
        explicit LineC(SurveyModelC* survey) : model(survey) {}
        // The exchange empties the value, so a flag serves one update: the next one sets LWF_None
        // unless measure has given another.
        void OnAsked(unsigned short code, unsigned long)
        {
            // Lines that close while the point is stored take the choice away.
            if (code == SurveyModelC::NC_DO_MODEL_UPDATE)
                model->SetLineworkValue(std::exchange(value, LWF_None), false);
        }
        SurveyModelC* model;
        LineworkFlagT value = LWF_None;
    } line{model.get()};
    OBS::ObserverC linework{&line, &LineC::OnAsked};
};

}  // namespace FWK
