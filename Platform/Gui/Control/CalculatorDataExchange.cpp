/*
 * Hands a number from the focused edit field to the calculator and its result back. There is at
 * most one exchange at a time, and offer replaces it whenever it is called.
 */
#include "GUI_CalculatorDataExchange.h"

#include "GUI_ComboLine.h"

namespace GUI {

namespace {

std::unique_ptr<CalculatorDataExchangeC>& instance()
{
    static std::unique_ptr<CalculatorDataExchangeC> s_exchange;
    return s_exchange;
}

}  // namespace

CalculatorDataExchangeC::CalculatorDataExchangeC(EditNumberCtrlC& edit)
    : m_poEdit(&edit), m_wpLife(edit.life()), m_iUnitKind(edit.isAngle() ? UK_Angle : UK_Plain),
      m_bValid(!edit.IsEmpty())
{
    const double value = edit.toCalculator();
    if (m_bValid)
        m_dValue = value;
}

CalculatorDataExchangeC* CalculatorDataExchangeC::GetInstance() { return instance().get(); }

void CalculatorDataExchangeC::Destroy() { instance().reset(); }

void CalculatorDataExchangeC::offer(WidgetC* focused)
{
    Destroy();
    const auto* const line = dynamic_cast<ComboLineCtrlC*>(focused);
    // In a combo line the edit field is the input control inside it, not the focused line.
    auto* const edit = dynamic_cast<EditNumberCtrlC*>(line ? line->GetInputCtrl() : focused);
    if (edit && edit->GetCtrlState() == BaseCtrlC::CS_ReadWrite && edit->canCalculate())
        instance().reset(new CalculatorDataExchangeC(*edit));
}

void CalculatorDataExchangeC::SetCalcInUse(bool inUse)
{
    m_bInUse = inUse;
    // The calculator still reads and writes the value while it ends.
    if (!inUse)
        OBS::Later(Destroy);
}

void CalculatorDataExchangeC::SetCalculatorValue(double value)
{
    m_dValue = value;
    if (!m_bInUse || !m_poEdit)
        return;
    // The field may be gone by now, so its life is checked before the pointer is used.
    if (!m_wpLife.expired())
        m_poEdit->fromCalculator(value);
    // Only the first value set while in use reaches the field.
    m_poEdit = nullptr;
}

}  // namespace GUI
