#pragma once

#include "GUI_ComboLine.h"

namespace FWK {

/** A line with its label, for who adds it to a page. */
inline GUI::ComboLineCtrlC* NewComboLine(GUI::InputControlT kind, unsigned short label, long id = 0)
{
    auto* const line = new GUI::ComboLineCtrlC(kind, id);
    line->GetTextCtrl()->SetTextTok(label);
    return line;
}

/** A text that the user only reads. */
inline GUI::ComboLineCtrlC* NewShownText(unsigned short label, const StringC& text = {}, long id = 0)
{
    GUI::ComboLineCtrlC* const line = NewComboLine(GUI::IC_String, label, id);
    line->GetStringInputCtrl()->SetString(text);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line;
}

}  // namespace FWK
