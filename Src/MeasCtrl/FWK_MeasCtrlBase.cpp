/*
 * Base for lines that follow a survey model. The constructor attaches the observers that need no
 * model, SetModel adds those of the survey, and updateState turns the survey's access restrictions
 * into the state of the line. The constructor here sets no state, so derived constructors call
 * updateState once their input is set up.
 */
#include "MeasCtrl/FWK_MeasCtrlBase.h"

#include "Coding/FWK_CodeChangedSubject.h"

namespace FWK {

MeasCtrlBaseC::MeasCtrlBaseC(GUI::InputControlT kind, unsigned short lineId,
                             const LineRestrictionT& restriction)
    : ComboLineCtrlC(kind), m_oRestriction(restriction), m_oModelObserver(this, &MeasCtrlBaseC::ModelMessage),
      m_oInputObserver(this, &MeasCtrlBaseC::GuiCtrlMessage),
      m_oCodeObserver(this, &MeasCtrlBaseC::UtilCtrlMessage),
      m_oRestrictionObserver(this, &MeasCtrlBaseC::OnAccessRestrictionChanged)
{
    SetType(lineId);
    m_oInputObserver.Attach(GetSubject());
    m_oCodeObserver.Attach(GetStaticCodeChangedSubject());
}

bool MeasCtrlBaseC::SetModel(GUI::ModelC* model)
{
    // Null or a model of another type is refused before anything is attached, so the former model
    // stays in use.
    auto* const survey = dynamic_cast<SurveyModelC*>(model);
    if (!survey) {
        return false;
    }
    ModelHandlerC::SetModel(survey);
    m_oModelObserver.Attach(valueSubject(*survey));
    m_oCodeObserver.Attach(survey->GetCodeChangedSubject());
    m_oRestrictionObserver.Attach(survey->GetAccessRestrictionSubject());
    updateState();
    return true;
}

void MeasCtrlBaseC::updateState()
{
    const SurveyModelC* const survey = GetSurveyModel();
    const unsigned long restriction = survey ? survey->GetAccessRestriction() : 0;
    // Disabled is tested first and wins when both masks match. Without a model the restriction is
    // 0 and only isEditable decides.
    if (restriction & m_oRestriction.disabled) {
        SetCtrlState(CS_Disabled);
    } else if (restriction & m_oRestriction.noFocus || !isEditable()) {
        SetCtrlState(CS_FocusUnable);
    } else {
        SetCtrlState(CS_ReadWrite);
    }
}

}  // namespace FWK
