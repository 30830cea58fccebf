#pragma once

#include "Survey/FWK_SurveyModel.h"

#include "GUI_ComboLine.h"

namespace FWK {

/** Bits of the survey model's access restriction that a family of lines obeys. */
struct LineRestrictionT {
    unsigned long disabled = 0;
    unsigned long noFocus = 0;
};

/**
 * A line of a measurement page. It shows a part of the page's survey model and writes back what the user
 * enters. Without a model it only shows its label.
 */
class MeasCtrlBaseC : public OBS::CommandC, public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    /** False for other models than a survey model. */
    bool SetModel(GUI::ModelC* model) override;
    SurveyModelC* GetSurveyModel() const { return static_cast<SurveyModelC*>(GetModel()); }

protected:
    MeasCtrlBaseC(GUI::InputControlT kind, unsigned short lineId, const LineRestrictionT& restriction = {});

    /** Of the value that the line shows; null when it shows none. */
    virtual OBS::SubjectC* valueSubject(const SurveyModelC&) const { return nullptr; }
    virtual void ModelMessage(unsigned short, unsigned long) {}
    /** What the line's subject notifies. */
    virtual void GuiCtrlMessage(unsigned short, unsigned long) {}
    /** What is said about codes: CodeEventT. Also without a model. */
    virtual void UtilCtrlMessage(unsigned short, unsigned long) {}

    /** Lets the user in as far as the model and the line allow. */
    void updateState();
    /** Whether the value can be changed where nothing else forbids it. */
    virtual bool isEditable() const { return true; }

private:
    void OnAccessRestrictionChanged(unsigned short, unsigned long) { updateState(); }

    LineRestrictionT m_oRestriction;
    OBS::ObserverC m_oModelObserver;
    OBS::ObserverC m_oInputObserver;
    OBS::ObserverC m_oCodeObserver;
    OBS::ObserverC m_oRestrictionObserver;
};

}  // namespace FWK
