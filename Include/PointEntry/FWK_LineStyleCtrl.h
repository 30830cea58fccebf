#pragma once

#include "PointEntry/FWK_MeasCtrlBase.h"

namespace FWK {

/** A sample of each line style, with the style as its id. */
void FillLineStyles(GUI::ComboBoxCtrlC& box);
/** The colours that can be told apart on the map. */
GUI::ComboBoxCtrlC* CreateColourBox();

/**
 * How a line or area is drawn: as its code says, or as the user chooses where there is none. What they choose
 * for a new one shows on all pages.
 */
class DrawingCtrlC : public MeasCtrlBaseC {
public:
    /** Of the code, or those of a plain line with what is chosen here. */
    SDI::DisplayAttributesC GetDisplayAttributes() const;
    /** As if the user chose it. */
    void Choose(const SDI::DisplayAttributesC& attributes);
    /** For the pages of a stored one: what is chosen there concerns them alone. */
    void ShareOnly(OBS::SubjectC& choices);

protected:
    DrawingCtrlC(unsigned short lineId, unsigned short label, GUI::ComboBoxCtrlC* box);

    virtual short entryOf(const SDI::DisplayAttributesC& attributes) const = 0;
    virtual void write(SDI::DisplayAttributesC& attributes, short entry) const = 0;

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return &model.GetEnteredCode(); }
    void showValue() override;
    void GuiCtrlMessage(unsigned short code, unsigned long data) override;
    void OnChosenElsewhere(unsigned short lineId, unsigned long entry);

    std::optional<SDI::DisplayAttributesC> m_oOfCode;
    /** Event: the line, with the entry chosen in it. */
    OBS::SubjectC* m_poChoices = nullptr;
    OBS::ObserverC m_oChoiceObserver;
};

class LineTypeCtrlC : public DrawingCtrlC {
public:
    LineTypeCtrlC();

private:
    short entryOf(const SDI::DisplayAttributesC& attributes) const override;
    void write(SDI::DisplayAttributesC& attributes, short entry) const override;
};

class LineColourCtrlC : public DrawingCtrlC {
public:
    LineColourCtrlC();

private:
    short entryOf(const SDI::DisplayAttributesC& attributes) const override;
    void write(SDI::DisplayAttributesC& attributes, short entry) const override;
};

}  // namespace FWK
