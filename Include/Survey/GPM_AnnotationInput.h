#pragma once

#include "PointEntry/FWK_SurveyModel.h"

namespace GPM {

/**
 * Gives the notes of a survey the texts that devices send over the ASCII input, as the active configuration
 * set says. While seismic records are on, the last note is kept for them.
 */
class AnnotationInputC : public OBS::CommandC {
public:
    /** The survey model must outlast this object. */
    explicit AnnotationInputC(FWK::SurveyModelC* survey);
    AnnotationInputC(const AnnotationInputC&) = delete;
    AnnotationInputC& operator=(const AnnotationInputC&) = delete;
    ~AnnotationInputC() override;

private:
    /** Says who fills the note: bits of AnnotationControlT, 0 for the user. */
    void setSource(size_t note, unsigned long source);
    void followSettings();
    void OnConfigChanged(unsigned short code, unsigned long item);
    void OnText(unsigned short, unsigned long);

    FWK::SurveyModelC& m_oSurvey;
    std::array<bool, FWK::SurveyModelC::ANNOTATIONS> m_aFromDevice{};
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM
