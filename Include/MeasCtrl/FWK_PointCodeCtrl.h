#pragma once

#include "MeasCtrl/FWK_MeasCtrlBase.h"

namespace FWK {

class CodeInputC;

/**
 * The code of the next point: a choice from the codes of the measurement job or, where the coding settings
 * say so, a typed text. The line goes with the measurement job.
 */
class PointCodeCtrlC : public MeasCtrlBaseC {
public:
    explicit PointCodeCtrlC(unsigned short lineId);

    bool SetModel(GUI::ModelC* model) override;
    /** The line for automatic points begins with the code that they had last. */
    void OnPreShow() override;

private:
    OBS::SubjectC* valueSubject(const SurveyModelC& model) const override
    {
        return model.GetPointCodeSubject();
    }
    void ModelMessage(unsigned short code, unsigned long data) override;
    void GuiCtrlMessage(unsigned short code, unsigned long data) override;
    bool isEditable() const override { return m_poInput; }

    void buildInput();
    void OnSystemEvent(unsigned short code, unsigned long data);

    bool m_bTyped;
    /** Null without a measurement job. */
    CodeInputC* m_poInput = nullptr;
    bool m_bLastCodeWanted;
    OBS::ObserverC m_oSystemObserver;
};

/** What the code means. */
class PointCodeDescrCtrlC : public MeasCtrlBaseC {
public:
    PointCodeDescrCtrlC();

private:
    bool isEditable() const override { return false; }
    void UtilCtrlMessage(unsigned short event, unsigned long data) override;
};

}  // namespace FWK
