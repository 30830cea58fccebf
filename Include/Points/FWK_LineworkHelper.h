#pragma once

#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "PointEntry/FWK_SurveyModel.h"

#include <functional>
#include <set>

namespace FWK {

/**
 * Does to the lines and areas of the measurement job what the linework value of a survey model says: begins,
 * continues, ends, reopens and bends them. One helper serves the store of one point.
 */
class LineworkHelperC : public GUI::ModelHandlerC {
public:
    explicit LineworkHelperC(SurveyModelC* model) { SetModel(model); }
    SurveyModelC* GetModel() const { return static_cast<SurveyModelC*>(ModelHandlerC::GetModel()); }

    /**
     * Before anything is written: finds the line or area that is to be opened again, perhaps by asking the
     * user, and makes its code that of the model. False when the point must not be stored.
     */
    bool HandleBeforeStore();
    /** Null when none is to be opened again. */
    const ODM::DbFeatureRefC& GetFeatureToOpen() const { return m_oToOpen; }
    /** The point is not stored: the model has the code again that was there before that of a line or area. */
    void Abort();

    /**
     * In the transaction of the store, once the point is written. Without apply it only joins what is open.
     * False when the store has to fail.
     */
    bool AddTechnicalPointToLinesAreas(const ODM::DbTechnicalPointRefC& point, SurveyModelC* model,
                                       bool apply);

    /** While it lives points are not logged automatically: the user is being asked. */
    class LineworkAutoLogLockC : public UseLockC<LineworkAutoLogLockC> {};

private:
    bool findToOpen(DMFeatureTypeT type, bool ask);
    void SetCodeOfFeatureActive();

    ODM::DbFeatureRefC m_oToOpen;
    /** The code that was entered before it had to give way. */
    EnteredCodeC::StateT m_oChosen;
    std::set<size_t> m_oEntered;
    bool m_bNewString = false;
};

/** Null when the measurement job has none. */
ODM::DbFeatureRefC GetLastUsedFeature(DMFeatureTypeT type);
/** Of those that pass filter and test. The one given as logged counts as used only by points that the user
 * measured. */
ODM::DbFeatureRefC LastUsedOf(const ODM::DbFeatureFilterListC& filter,
                              const std::function<bool(const ODM::DbFeatureRefC&)>& test,
                              const ODM::DbFeatureRefC& logged = {});

}  // namespace FWK
