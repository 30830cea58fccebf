/*
 * Lines that show and edit the notes of a point. The survey model keeps a text and a set of
 * control bits for each note, and showValue derives both the shown text and the access from them.
 * storeValue and F4 write to the model, whose change message makes the line show the result. The
 * lines differ only by m_uIndex, so line ids, names and message codes have to run in the same
 * order.
 */
#include "PointEntry/FWK_Annotation.h"
#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"

#include "CCF_Items.h"
#include "CPI_Results.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

/** A note of the point. Notes can also come from a device or from the survey itself; the model says so. */
class AnnotationCtrlC : public MeasCtrlBaseC, public GUI::FunctionKeyEventI {
public:
    explicit AnnotationCtrlC(unsigned short lineId);

    bool SetModel(GUI::ModelC* model) override;
    void OnFocusGot() override;
    void OnF4Pressed() override;

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetAnnotationSubject(); }
    void ModelMessage(unsigned short code, unsigned long) override;
    void showValue() override;
    void storeValue() override;

    unsigned long control() const { return GetSurveyModel()->GetAnnotationControl(m_uIndex); }
    StringC text() const;
    void offerLast();

    size_t m_uIndex;
};

constexpr unsigned short NAMES[] = {P_ANNOTATION_1_TOK, P_ANNOTATION_2_TOK, P_ANNOTATION_3_TOK,
                                    P_ANNOTATION_4_TOK};
const ComboLineFactoriesC<AnnotationCtrlC, LINE_ANNOTATION_1, NAMES> s_lines;

AnnotationCtrlC::AnnotationCtrlC(unsigned short lineId)
    : MeasCtrlBaseC(GUI::IC_String, lineId,
                    {SurveyModelC::AR_AnnotationsDisabled, SurveyModelC::AR_AnnotationsNoFocus}),
      m_uIndex(lineId - LINE_ANNOTATION_1)
{
    GetStringInputCtrl()->SetCharsCountMax(ANNOTATION_LENGTH);
    SetEmptyAllowed(true);
}

bool AnnotationCtrlC::SetModel(GUI::ModelC* model)
{
    if (!MeasCtrlBaseC::SetModel(model))
        return false;
    // Adds one bit and keeps the others, so a note that is awaited from a device stays awaited.
    GetSurveyModel()->SetAnnotationControl(m_uIndex, control() | SurveyModelC::AC_OnPage);
    return true;
}

void AnnotationCtrlC::ModelMessage(unsigned short code, unsigned long)
{
    // Each note has its own message code: the line with index 2 answers only to
    // NC_ON_ANNOTATION_CHANGED + 2.
    if (code == SurveyModelC::NC_ON_ANNOTATION_CHANGED + m_uIndex)
        showValue();
}

StringC AnnotationCtrlC::text() const
{
    // A seismic record comes before an awaited note. For an awaited note the description from the
    // device settings is shown, and if these cannot be read, the text in the model.
    if (control() & SurveyModelC::AC_SeismicRecord)
        return {0, SEISMIC_RECORD_TOK};
    CCF::AsciiInputConfigC devices;
    if (control() & SurveyModelC::AC_Awaited && devices.get() == RC_OK)
        return devices.m_aAnnotations[m_uIndex].szMsgDesc;
    return GetSurveyModel()->GetAnnotation(m_uIndex);
}

void AnnotationCtrlC::showValue()
{
    GetStringInputCtrl()->SetString(text());
    // The awaited bit is tested first here, unlike in text(): with both bits set the line shows
    // the seismic text and is read-only.
    allow(control() & SurveyModelC::AC_Awaited         ? CS_ReadOnly
          : control() & SurveyModelC::AC_SeismicRecord ? CS_FocusUnable
                                                       : CS_ReadWrite);
    offerLast();
}

void AnnotationCtrlC::storeValue()
{
    // The text is read first: each of the two calls below makes the line show what the model holds.
    const StringC entered = GetStringInputCtrl()->GetString();
    GetSurveyModel()->SetAnnotationControl(m_uIndex, control() & ~SurveyModelC::AC_Received);
    GetSurveyModel()->SetAnnotation(m_uIndex, entered);
}

// F4 offers the note of the last point

void AnnotationCtrlC::offerLast()
{
    // F4 is offered only with a model and a last note that is not empty. OnF4Pressed relies on
    // this when it uses the model without a test.
    SetFunctionKey(KEY_F4, LAST_USED_KEY_TOK, this,
                   GetSurveyModel() && !GetSurveyModel()->GetLastAnnotation(m_uIndex).IsEmpty());
}

void AnnotationCtrlC::OnFocusGot()
{
    MeasCtrlBaseC::OnFocusGot();
    offerLast();
}

void AnnotationCtrlC::OnF4Pressed()
{
    SurveyModelC& survey = *GetSurveyModel();
    // The awaited bit has to go, because text() prefers the device's description to the note while
    // it is set.
    survey.SetAnnotationControl(m_uIndex, control() & ~SurveyModelC::AC_Awaited);
    survey.SetAnnotation(m_uIndex, survey.GetLastAnnotation(m_uIndex));
}

}  // namespace

}  // namespace FWK
