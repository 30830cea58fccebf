#pragma once

#include <memory>

namespace GUI {

class EditNumberCtrlC;
class WidgetC;

/** Carries a number between the edit in focus and the calculator started from it. */
class CalculatorDataExchangeC {
public:
    enum UnitKindT { UK_Plain = 0, UK_Angle = 1 };

    /** Null unless an edit opened the calculator. */
    static CalculatorDataExchangeC* GetInstance();
    static void Destroy();

    /** Called by the calculator when it begins and when it ends. After its end the exchange is deleted. */
    void SetCalcInUse(bool inUse);
    bool GetCalcInUse() const { return m_bInUse; }

    /** Whether the edit had a value when the calculator was started. */
    bool GetValidCalcValue() const { return m_bValid; }
    void SetValidCalcValue(bool valid) { m_bValid = valid; }

    /** The number in the unit in which the edit shows it; angles in radians. */
    double GetCalculatorValue() const { return m_dValue; }
    /** The edit takes the first value set while the calculator is in use, as if the user had typed it. */
    void SetCalculatorValue(double value);
    int GetUnitKind() const { return m_iUnitKind; }

    /** Offers the calculator the number in this widget, when it is an edit that can be changed or a line with
     * one. */
    static void offer(WidgetC* focused);

private:
    explicit CalculatorDataExchangeC(EditNumberCtrlC& edit);

    EditNumberCtrlC* m_poEdit;
    std::weak_ptr<void> m_wpLife;
    double m_dValue = 0;
    int m_iUnitKind;
    bool m_bValid;
    bool m_bInUse = false;
};

}  // namespace GUI
