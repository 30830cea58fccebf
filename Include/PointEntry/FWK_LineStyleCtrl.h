#pragma once

#include "PointEntry/FWK_MeasCtrlBase.h"

namespace FWK {

/** A sample of each line style, with the style as its id. */
void FillLineStyles(GUI::ComboBoxCtrlC& box);
/** The colours that can be told apart on the map. */
GUI::ComboBoxCtrlC* CreateColourBox();

/** How a line or area is drawn: as its code says or, without a code, as the user chooses. What the user
 * chooses for a new line or area shows on all pages that begin one. */
class DrawingCtrlC : public MeasCtrlBaseC {
public:
    /** Those of the code or, without a code, those of a plain line with the style or colour that is chosen
     * here. */
    SDI::DisplayAttributesC GetDisplayAttributes() const;
    /** Chooses the style or colour of these attributes, as if the user did it. */
    void Choose(const SDI::DisplayAttributesC& attributes);
    /** Shares choices only with lines that have the same subject: for the pages of a stored line or area. */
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
    /** Notifies of each choice: the code is the number of the line, the data the entry chosen in it. */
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
