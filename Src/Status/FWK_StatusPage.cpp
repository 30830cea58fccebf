#include "Status/FWK_StatusPage.h"

#include "GUI_Timer.h"
#include "Tokens/common.h"

namespace FWK {

void StatusPageC::OnShow()
{
    RefreshControls();
    if (m_ulPeriod > 0)
        SetTimer(m_ulPeriod / GUI::lMS_PER_TICK, m_ulPeriod / GUI::lMS_PER_TICK);
}

GUI::ComboLineCtrlC* StatusPageC::MakeLine(unsigned short label, GUI::InputControlT kind)
{
    auto* const line = new GUI::ComboLineCtrlC(kind);
    line->GetTextCtrl()->SetTextTok(label);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line;
}

GUI::ComboLineCtrlC* StatusPageC::AddLine(unsigned short label, GUI::InputControlT kind)
{
    GUI::ComboLineCtrlC* const line = MakeLine(label, kind);
    AddCtrl(line);
    return line;
}

StatusPageControllerC::StatusPageControllerC(GUI::DialogC* page, long id)
{
    SetFunctionKey(KEY_F1, CONT_TOK);
    AddDialog(id, page, true);
}

}  // namespace FWK
