/*
 * Fills the notes of a survey with texts that arrive from an external device. The settings decide
 * for each note whether it comes from the device, from the seismic record or from the user, and
 * this is marked in the note's control bits. When a text arrives, it is written to the notes that
 * accept it, except where the user has made an entry. On destruction the source marks are taken
 * back.
 */
#include "Survey/GPM_AnnotationInput.h"

#include "Framework/FWK_StatusController.h"
#include "Framework/FWK_SystemState.h"
#include "Settings/FWK_SeismicNote.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CPI_Results.h"

namespace GPM {

using FWK::SurveyModelC;

AnnotationInputC::AnnotationInputC(SurveyModelC* survey) : m_oSurvey(*survey)
{
    // Comes before the observers, so the sources are settled when the first text arrives.
    followSettings();
    m_oObservers.Attach(FWK::GetConfigSubject(), this, &AnnotationInputC::OnConfigChanged);
    m_oObservers.Attach(FWK::StatusController()->getAsciiInputSubject(), this, &AnnotationInputC::OnText);
}

/** Leaves the notes to the user: another survey may go on with them. */
AnnotationInputC::~AnnotationInputC()
{
    for (size_t note = 0; note < SurveyModelC::ANNOTATIONS; ++note)
        setSource(note, 0);
}

void AnnotationInputC::setSource(size_t note, unsigned long source)
{
    // Only these two bits are replaced; the others in the control word, such as that of a received
    // text, are kept.
    constexpr unsigned long SOURCES = SurveyModelC::AC_Awaited | SurveyModelC::AC_SeismicRecord;
    m_oSurvey.SetAnnotationControl(note, (m_oSurvey.GetAnnotationControl(note) & ~SOURCES) | source);
}

void AnnotationInputC::followSettings()
{
    CCF::AsciiInputConfigC devices;
    // If the settings cannot be read, no note takes texts from the device.
    const bool isRead = devices.get() == RC_OK;
    for (size_t note = 0; note < SurveyModelC::ANNOTATIONS; ++note) {
        // A seismic note belongs to its record, even if the device is set to deliver it.
        const bool isSeismic = FWK::IsSeismicNote(note);
        m_aFromDevice[note] =
            !isSeismic && isRead && devices.useDevice && devices.m_aAnnotations[note].accept;
        setSource(note, isSeismic             ? SurveyModelC::AC_OnPage | SurveyModelC::AC_SeismicRecord
                        : m_aFromDevice[note] ? SurveyModelC::AC_OnPage | SurveyModelC::AC_Awaited
                                              : 0ul);
    }
}

void AnnotationInputC::OnConfigChanged(unsigned short code, unsigned long item)
{
    // Three things matter here: new device settings, a whole new configuration set, and a change
    // of seismic recording.
    if ((code == 0 && (item == CCF::AsciiInputConfigC::EVENT || item == CCF::NEW_CONFIG_SET)) ||
        code == FWK::SET_SEISMIC_RECORDING)
        followSettings();
}

void AnnotationInputC::OnText(unsigned short, unsigned long)
{
    CDV::ASC::AsciiInputDataT data;
    if (FWK::StatusController()->getAsciiInputData(data) != RC_OK)
        return;
    for (size_t note = 0; note < SurveyModelC::ANNOTATIONS; ++note) {
        const unsigned long control = m_oSurvey.GetAnnotationControl(note);
        // A note that the user has entered is not replaced by a text of the device until the point is stored.
        const bool isUsers = !(control & (SurveyModelC::AC_Awaited | SurveyModelC::AC_Received)) &&
                             !m_oSurvey.GetAnnotation(note).IsEmpty();
        // A note counts as the user's if it has text but is marked neither awaited nor received.
        // One that was received keeps its mark, so a later text from the device may replace it.
        if (data.present[note] && m_aFromDevice[note] && !isUsers) {
            const char* const text = data.texts[note];
            m_oSurvey.SetAnnotationControl(note,
                                           (control & ~SurveyModelC::AC_Awaited) | SurveyModelC::AC_Received);
            // The length is bounded by the array, as a text that fills it completely need not end
            // with a zero.
            m_oSurvey.SetAnnotation(note, std::string(text, strnlen(text, std::size(data.texts[note]))));
        }
    }
}

}  // namespace GPM
