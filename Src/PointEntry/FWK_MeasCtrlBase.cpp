/*
 * Ties a line of the page to one value of the survey model. A change in the model arrives through
 * ModelMessage(), while input by the user is validated and then handed to storeValue(). Whether
 * the line can be edited follows from the access restriction of the model first and from the state
 * given to allow() second. Input is ignored until SetModel() has accepted a model.
 */
#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_Messages.h"

#include "GUI_Desktop.h"
#include "Tokens/PointEntry.h"
#include "UTL_Clock.h"

namespace FWK {

MeasCtrlBaseC::MeasCtrlBaseC(GUI::InputControlT kind, unsigned short lineId,
                             const LineRestrictionT& restriction)
    : ComboLineCtrlC(kind), m_oRestriction(restriction), m_oModelObserver(this, &MeasCtrlBaseC::ModelMessage),
      m_oInputObserver(this, &MeasCtrlBaseC::GuiCtrlMessage),
      m_oRestrictionObserver(this, &MeasCtrlBaseC::OnAccessRestrictionChanged)
{
    SetType(lineId);
    if (const auto* factory = ComboLineFactoryContainerC::Instance()->GetFactory(lineId))
        GetTextCtrl()->SetTextTok(factory->GetNameTok(), factory->GetApplId());
    m_oInputObserver.Attach(GetSubject());
}

bool MeasCtrlBaseC::SetModel(GUI::ModelC* model)
{
    auto* const survey = dynamic_cast<SurveyModelC*>(model);
    if (!survey)
        return false;
    // Comes first because updateState() and showValue() read the model through GetSurveyModel().
    ModelHandlerC::SetModel(survey);
    m_oModelObserver.Attach(valueSubject(*survey));
    m_oRestrictionObserver.Attach(survey->GetAccessRestrictionSubject());
    updateState();
    showValue();
    return true;
}

void MeasCtrlBaseC::GuiCtrlMessage(unsigned short, unsigned long)
{
    if (!GetSurveyModel() || !takeChangeByUser())
        return;
    if (Validate() == RES_Valid) {
        storeValue();
        return;
    }
    // A refused text stays in the line until the user corrects it; meanwhile no point is measured or stored.
    if (IsEmpty())
        showValue();
    Tell(VALUE_REFUSED_TOK);
}

void MeasCtrlBaseC::allow(CtrlStateT state)
{
    // Remembered even while a restriction outranks it, so that it takes effect once the
    // restriction is lifted.
    m_eAllowed = state;
    updateState();
}

bool MeasCtrlBaseC::takeChangeByUser()
{
    const bool changed = GetChangedByUser();
    SetChangedByUser(false);
    return changed;
}

void MeasCtrlBaseC::updateState()
{
    const SurveyModelC* const survey = GetSurveyModel();
    const unsigned long restriction = survey ? survey->GetAccessRestriction() : 0;
    // An override of SetInvisible() that calls allow(), as in LineworkCtrlC, comes back here; such
    // a line must leave hidden at zero, or the calls would never end.
    if (m_oRestriction.hidden)
        SetInvisible(restriction & m_oRestriction.hidden);
    if (restriction & m_oRestriction.disabled)
        SetCtrlState(CS_Disabled);
    else if (restriction & m_oRestriction.noFocus)
        SetCtrlState(CS_FocusUnable);
    else
        SetCtrlState(m_eAllowed);
}

void TellReplaced(const StringC& entry, const StringC& before, const StringC& more)
{
    const StringC text = StringC().Format(StringC(0, ENTRY_REPLACED_TOK), entry, before) +
                         (more.IsEmpty() ? L"" : L" ") + more;
    Tell(text);
    // When F1 has ended the entry and stores the point, the message about the point covers this one: told
    // again it stands beside.
    UTL::CallQueueC::Post([text] {
        // Another text that has come up meanwhile is not overwritten. The text is captured by copy
        // because this call can run after TellReplaced() has returned.
        if (GUI::DesktopC::Instance()->GetMessageText() == text)
            Tell(text);
    });
}

void TellReplacedHeight(GUI::ComboLineCtrlC& line, double entry, double before, const StringC& more)
{
    // Heights are compared as displayed, so a difference too small to be seen is not reported as a
    // replacement; then only the additional text is told, if there is one.
    const auto text = [](double height) { return GUI::EditDistanceCtrlC::Value2String(height, 100, 8); };
    if (text(entry) != text(before))
        TellReplaced(line.GetTextCtrl()->GetTextStr() + L" " + text(entry), text(before), more);
    else if (!more.IsEmpty())
        Tell(more);
}

}  // namespace FWK
