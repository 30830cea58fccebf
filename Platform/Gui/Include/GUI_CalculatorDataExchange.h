#pragma once

namespace GUI {

/** Carries a number between an edit and the calculator opened from it. */
class CalculatorDataExchangeC {
public:
    enum UnitKindT { UK_Plain = 0, UK_Angle = 1 };

    /** Null unless an edit opened the calculator. */
    static CalculatorDataExchangeC* GetInstance();
    static void Destroy();

    void SetCalcInUse(bool inUse) { m_bInUse = inUse; }
    bool GetCalcInUse() const { return m_bInUse; }

    /** The calculator has a result for the edit. */
    void SetValidCalcValue(bool valid) { m_bValid = valid; }
    bool GetValidCalcValue() const { return m_bValid; }

    /** The edit takes the first value set. Angles are radians, others as the edit shows them. */
    void SetCalculatorValue(double value);
    double GetCalculatorValue() const { return m_dValue; }
    int GetUnitKind() const { return m_iUnitKind; }

private:
    double m_dValue = 0;
    int m_iUnitKind = UK_Plain;
    bool m_bInUse = false;
    bool m_bValid = false;
};

}  // namespace GUI
