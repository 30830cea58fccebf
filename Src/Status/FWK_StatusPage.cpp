#include "Status/FWK_StatusPage.h"

#include "Settings/FWK_NewComboLine.h"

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
    auto* const line = NewComboLine(kind, label);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line;
}

GUI::ComboLineCtrlC* StatusPageC::AddLine(unsigned short label, GUI::InputControlT kind)
{
    GUI::ComboLineCtrlC* const line = MakeLine(label, kind);
    AddCtrl(line);
    return line;
}

void ValuesPageC::AddText(unsigned short label, std::function<TextT()> read)
{
    m_vShow.push_back(
        [line = AddLine(label), read = std::move(read)] { ShowText(line, read().value_or(StringC())); });
}

void ValuesPageC::AddNumber(unsigned short label, const StringC& unit, int decimals,
                            std::function<NumberT()> read)
{
    GUI::ComboLineCtrlC* const line = AddLine(label, GUI::IC_Value);
    line->GetValueInputCtrl()->SetGenericUnit(unit);
    line->GetValueInputCtrl()->SetDecimalPlaces(decimals);
    m_vShow.push_back([line, read = std::move(read)] {
        if (const NumberT number = read())
            line->GetValueInputCtrl()->SetValueStd(*number);
        else
            ShowNothing(line);
    });
}

void ValuesPageC::RefreshControls()
{
    for (const auto& show : m_vShow)
        show();
}

StatusPageControllerC::StatusPageControllerC(GUI::DialogC* page, long id)
{
    SetFunctionKey(KEY_F1, CONT_TOK);
    AddDialog(id, page, true);
}

}  // namespace FWK
