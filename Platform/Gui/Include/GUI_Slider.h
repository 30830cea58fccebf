#pragma once

#include "GUI_BaseCtrl.h"

namespace GUI {

/** A whole number between two ends, moved with LEFT and RIGHT or a tap. */
class SliderCtrlC : public InputCtrlC {
public:
    using InputCtrlC::InputCtrlC;

    /** False when the value lies outside. */
    bool SetValues(long value, long low, long high, bool = true);
    long GetValue() const { return m_lValue; }

    /** By how much one press of a key changes the value. */
    bool SetScale(long step);
    void ShowValue(bool value, bool = false, bool = true) { m_bShowValue = value; }
    void EnableKeyNavigation(bool enable = true) { m_bKeys = enable; }

    ResultT Validate() override { return RES_Valid; }
    bool IsEmpty() const override { return false; }

    void writeValue(ScreenT::LineT& line) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;

private:
    void moveTo(long value);

    long m_lValue = 0;
    long m_lLow = 0;
    long m_lHigh = 100;
    long m_lStep = 1;
    bool m_bShowValue = true;
    bool m_bKeys = true;
};

}  // namespace GUI
