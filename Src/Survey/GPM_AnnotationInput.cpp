#include "Survey/GPM_AnnotationInput.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_SystemState.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "CSC_Status.h"

namespace GPM {

using FWK::SurveyModelC;

namespace {

constexpr unsigned long ITEM_ASCII_INPUT = 2013;
constexpr size_t SEISMIC_NOTE = 3;

CSC::CommonStatusControllerC* Receiver()
{
    return CMN::CommonSystemAccessorC::getCommonSystemController()->getCommonStatusController();
}

bool AreSeismicRecordsOn()
{
    CPI::ConfigSetArchiveC record(0, FWK::SET_SEISMIC_RECORDING);
    bool isOn = false;
    if (record.Load()) {
        record >> isOn;
    }
    return isOn;
}

}  // namespace

AnnotationInputC::AnnotationInputC(SurveyModelC* survey) : m_oSurvey(*survey)
{
    followSettings();
    m_oObservers.Attach(FWK::GetConfigSubject(), this, &AnnotationInputC::OnConfigChanged);
    m_oObservers.Attach(Receiver()->getAsciiInputSubject(), this, &AnnotationInputC::OnText);
}

void AnnotationInputC::followSettings()
{
    CCF::AsciiInputConfigC devices;
    const bool isRead = devices.get() == RC_OK;
    for (size_t note = 0; note < SurveyModelC::ANNOTATIONS; ++note) {
        const bool isSeismic = note == SEISMIC_NOTE && AreSeismicRecordsOn();
        const bool isAwaited = isRead && devices.useDevice && devices.m_aAnnotations[note].accept;
        const unsigned long control = m_oSurvey.GetAnnotationControl(note) &
                                      ~(SurveyModelC::AC_Awaited | SurveyModelC::AC_SeismicRecord);
        m_oSurvey.SetAnnotationControl(
            note, control | (isSeismic   ? SurveyModelC::AC_OnPage | SurveyModelC::AC_SeismicRecord
                             : isAwaited ? SurveyModelC::AC_OnPage | SurveyModelC::AC_Awaited
                                         : 0ul));
    }
}

void AnnotationInputC::OnConfigChanged(unsigned short code, unsigned long item)
{
    if ((code == 0 && (item == ITEM_ASCII_INPUT || item == CCF::NEW_CONFIG_SET)) ||
        code == FWK::SET_SEISMIC_RECORDING) {
        followSettings();
    }
}

void AnnotationInputC::OnText(unsigned short, unsigned long)
{
    CDV::ASC::AsciiInputDataT data;
    if (Receiver()->getAsciiInputData(data) != RC_OK) {
        return;
    }
    for (size_t note = 0; note < SurveyModelC::ANNOTATIONS; ++note) {
        const unsigned long control = m_oSurvey.GetAnnotationControl(note);
        // The user may have entered a note of his own in its place.
        if (data.present[note] && control & (SurveyModelC::AC_Awaited | SurveyModelC::AC_Received)) {
            const char* const text = data.texts[note];
            m_oSurvey.SetAnnotationControl(note,
                                           (control & ~SurveyModelC::AC_Awaited) | SurveyModelC::AC_Received);
            m_oSurvey.SetAnnotation(note, std::string(text, strnlen(text, std::size(data.texts[note]))));
        }
    }
}

}  // namespace GPM
