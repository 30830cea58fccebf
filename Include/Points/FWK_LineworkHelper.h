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
    /** After HandleBeforeStore: as if the user had chosen to reopen this line or area. */
    void Reopen(const ODM::DbFeatureRefC& feature);
    /** Null when none is to be opened again. */
    const ODM::DbFeatureRefC& GetFeatureToOpen() const { return m_oToOpen; }
    /** Nothing was stored: puts back into the model the choice under Linework, and the code that was replaced
     * by that of a line or area. */
    void Abort();

    /**
     * Called in the transaction of the store, once the point is written: does what the linework value says,
     * and the point joins the open lines and areas. Without apply it only joins them. False when the store
     * has to fail.
     */
    bool AddTechnicalPointToLinesAreas(const ODM::DbTechnicalPointRefC& point, SurveyModelC* model,
                                       bool apply);

    /** While it lives no further auto point is stored, such as while the user is being asked. */
    class LineworkAutoLogLockC : public UseLockC<LineworkAutoLogLockC> {};

private:
    bool findToOpen(DMFeatureTypeT type, bool ask);
    void SetCodeOfFeatureActive();

    ODM::DbFeatureRefC m_oToOpen;
    /** The code that the user had entered before that of the reopened line or area took its place. */
    EnteredCodeC::StateT m_oChosen;
    std::set<size_t> m_oEntered;
    bool m_bNewString = false;
    unsigned short m_unLinework = LWF_None;
};

/** The line or area of the measurement job that was used last; null when there is none. */
ODM::DbFeatureRefC GetLastUsedFeature(DMFeatureTypeT type);
/** The line or area used last among those that pass filter and test. Auto points do not count as use of the
 * one given as logged, which they are drawing. */
ODM::DbFeatureRefC LastUsedOf(const ODM::DbFeatureFilterListC& filter,
                              const std::function<bool(const ODM::DbFeatureRefC&)>& test,
                              const ODM::DbFeatureRefC& logged = {});

}  // namespace FWK
