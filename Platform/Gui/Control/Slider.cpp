/*
 * Holds a number between two limits and lets arrow keys and taps change it. Both end in moveTo(),
 * which clamps the number and notifies only when it really changes, while SetValues() sets it
 * silently.
 */
#include "GUI_Slider.h"

#include "GUI_Input.h"

namespace GUI {

bool SliderCtrlC::SetValues(long value, long low, long high, bool)
{
    if (low > value || value > high)
        return false;
    m_lValue = value;
    m_lLow = low;
    m_lHigh = high;
    return true;
}

bool SliderCtrlC::SetScale(long step)
{
    if (step <= 0)
        return false;
    m_lStep = step;
    return true;
}

void SliderCtrlC::moveTo(long value)
{
    value = std::clamp(value, m_lLow, m_lHigh);
    if (value == m_lValue)
        return;
    m_lValue = value;
    SetChangedByUser(true);
    notify(NTF_SLIDER_MOVED);
}

void SliderCtrlC::writeValue(ScreenT::LineT& line)
{
    // Share of the way from 0 to 1: 30 between 20 and 60 gives 10 / 40 = 0.25. Equal limits would
    // divide by zero.
    line.slider = m_lHigh > m_lLow ? double(m_lValue - m_lLow) / double(m_lHigh - m_lLow) : 0;
    if (m_bShowValue)
        line.value = std::to_wstring(m_lValue);
}

bool SliderCtrlC::handleKey(wchar_t key)
{
    if (GetCtrlState() != CS_ReadWrite || !m_bKeys || (key != KEYCODE_LEFT && key != KEYCODE_RIGHT))
        return false;
    // The key counts as used even at a limit, so the focus does not jump away from the slider.
    moveTo(m_lValue + (key == KEYCODE_LEFT ? -m_lStep : m_lStep));
    return true;
}

void SliderCtrlC::handleTap(PointT point)
{
    // Pixels beside the way of the knob that still count as the slider. A tap on the label or the number only
    // marks the line.
    constexpr int REACH = 8;
    const RectT way = SliderWay(valueRect(), m_bShowValue);
    if (GetCtrlState() != CS_ReadWrite || point.x < way.x - REACH || point.x > way.x + way.width + REACH)
        return;
    // With limits 0 and 50 and a way 200 wide, a tap 80 from its left end gives 50 * 80 / 200 =
    // 20. Taps slightly beyond an end are clamped by moveTo().
    moveTo(m_lLow + std::lround(double(m_lHigh - m_lLow) * (point.x - way.x) / std::max<int>(way.width, 1)));
}

}  // namespace GUI
