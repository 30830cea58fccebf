#pragma once

#include "PointEntry/FWK_SurveyModel.h"

#include "GUI_ComboLine.h"

namespace FWK {

/** Bits of the survey model's access restriction that a family of lines obeys. */
struct LineRestrictionT {
    unsigned long disabled = 0;
    unsigned long noFocus = 0;
    unsigned long hidden = 0;
};

/**
 * A line of a measurement page. It shows a part of the page's survey model and writes back what the user
 * enters. Without a model it only shows its label, which is the name under which the user chooses the line
 * unless it sets another one.
 */
class MeasCtrlBaseC : public OBS::CommandC, public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
public:
    /** False for other models than a survey model. */
    bool SetModel(GUI::ModelC* model) override;
    SurveyModelC* GetSurveyModel() const { return static_cast<SurveyModelC*>(GetModel()); }

protected:
    MeasCtrlBaseC(GUI::InputControlT kind, unsigned short lineId, const LineRestrictionT& restriction = {});

    /** Tells of changes of the value that the line shows; null when it shows none. */
    virtual OBS::SubjectC* valueSubject(SurveyModelC&) const { return nullptr; }
    /** Shows what the model holds: when the model is set, and with every notification of the value. */
    virtual void showValue() {}
    virtual void ModelMessage(unsigned short, unsigned long) { showValue(); }
    /** Writes what the user entered into the model; not called for what the input refuses. */
    virtual void storeValue() {}
    /** Called with what the line's subject notifies. */
    virtual void GuiCtrlMessage(unsigned short code, unsigned long data);

    /** What the user may do with the line as long as the model does not restrict them more. */
    void allow(CtrlStateT state);
    /** True once for each change by the user. */
    bool takeChangeByUser();

private:
    void updateState();
    void OnAccessRestrictionChanged(unsigned short, unsigned long) { updateState(); }

    LineRestrictionT m_oRestriction;
    CtrlStateT m_eAllowed = CS_ReadWrite;
    OBS::ObserverC m_oModelObserver;
    OBS::ObserverC m_oInputObserver;
    OBS::ObserverC m_oRestrictionObserver;
};

/** Tells what the user's entry has replaced, and perhaps more. ENTER and a stored point leave the focus where
 * it is, so that an entry may have been meant for another line. */
void TellReplaced(const StringC& entry, const StringC& before, const StringC& more = {});
/** The same for the height of a pole. */
void TellReplacedHeight(GUI::ComboLineCtrlC& line, double entry, double before, const StringC& more = {});

}  // namespace FWK
