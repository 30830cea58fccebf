#pragma once

#include "PointEntry/FWK_MeasCtrlBase.h"
#include "PointEntry/GPM_SurveyModel.h"

namespace GPM {

/** A line that shows what only a GNSS survey has. It refuses the models of other surveys. */
class MeasCtrlC : public FWK::MeasCtrlBaseC {
public:
    bool SetModel(GUI::ModelC* model) override
    {
        return dynamic_cast<SurveyModelC*>(model) && MeasCtrlBaseC::SetModel(model);
    }

protected:
    using FWK::MeasCtrlBaseC::MeasCtrlBaseC;

    SurveyModelC& survey() const { return static_cast<SurveyModelC&>(*GetSurveyModel()); }

    virtual OBS::SubjectC* gnssSubject(SurveyModelC&) const { return nullptr; }

private:
    OBS::SubjectC* valueSubject(FWK::SurveyModelC& model) const final
    {
        return gnssSubject(static_cast<SurveyModelC&>(model));
    }
};

}  // namespace GPM
