#pragma once

#include "Survey/FWK_SurveyModel.h"

namespace GPM {

/**
 * Gives the notes of a survey the texts that devices send over the ASCII input, as the active configuration
 * set says. While seismic records are on, the last note is kept for them.
 */
class AnnotationInputC : public OBS::CommandC {
public:
    /** The model must outlast it. */
    explicit AnnotationInputC(FWK::SurveyModelC* survey);

private:
    void followSettings();
    void OnConfigChanged(unsigned short code, unsigned long item);
    void OnText(unsigned short, unsigned long);

    FWK::SurveyModelC& m_oSurvey;
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM
