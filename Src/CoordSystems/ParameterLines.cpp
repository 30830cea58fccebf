/*
 * Input lines for numbers described by a NumberKindT, which gives the control, limits, initial
 * value and conversions. SetNumber turns a stored number into the shown one and GetNumber turns it
 * back, while limits always apply to the shown one. Validate refuses input that would not survive
 * this way there and back.
 */
#include "ParameterLines.h"

namespace FWK {

namespace {

/** Smaller numbers stand for one that was never set: an angle of less than a second, a scale factor of
 * nothing. */
constexpr double UNSET = 4.848e-6;

// With initial 1, a stored 0 becomes 1 while 0.5 stays. Kinds whose initial value is 0 keep every
// number.
double OrInitial(const NumberKindT& kind, double number)
{
    return kind.initial && std::abs(number) < UNSET ? kind.initial : number;
}

/** What a line shows for the number. */
double ShownFor(const NumberKindT& kind, double number)
{
    // Replaced before the conversion, because the initial value is in the stored unit.
    number = OrInitial(kind, number);
    return kind.shown ? kind.shown(number) : number;
}

}  // namespace

bool IsWithinLimits(const NumberKindT& kind, double number)
{
    const double shown = ShownFor(kind, number);
    const bool isChoice = kind.input == GUI::IC_ComboBox;
    // A choice has just two values, low and low + 1, and its high limit is ignored.
    return kind.low <= shown && shown <= (isChoice ? kind.low + 1 : kind.high);
}

NumberLineC::NumberLineC(const NumberKindT& kind, long id) : ComboLineCtrlC(kind.input, id), m_oKind(kind)
{
    GetTextCtrl()->SetTextTok(kind.label);
    auto* input = GetInputCtrl();
    if (auto* choice = GetComboBoxInputCtrl())
        for (const unsigned short text : kind.choices)
            choice->AddItemTok(text, 0);
    else if (auto* integer = GetIntegerInputCtrl())
        integer->SetRange(long(kind.low), long(kind.high));
    else if (auto* floating = dynamic_cast<GUI::EditFloatingCtrlC*>(input))
        floating->SetRange(kind.low, kind.high);
    else if (auto* value = dynamic_cast<GUI::EditUnitCtrlC*>(input))
        value->SetRangeStd(kind.low, kind.high);
    // Negative decimals leave the setting of the control alone. Other values need a number
    // control, or the cast throws.
    if (kind.decimals >= 0)
        dynamic_cast<GUI::EditNumberCtrlC&>(*input).SetDecimalPlaces(kind.decimals);
    if (auto* seconds = GetValueInputCtrl())
        seconds->SetGenericUnit(L"\"");
    if (auto* scale = GetFractionInputCtrl())
        scale->SetFractionMode(GUI::EditFractionCtrlC::FM_PartsPerMillion);
}

void NumberLineC::SetNumber(double number)
{
    const double shown = ShownFor(m_oKind, number);
    // The comparison gives index 0 or 1: with low 0, a shown 1 selects the second entry.
    if (auto* choice = GetComboBoxInputCtrl())
        choice->SetSelectedIndex(shown > m_oKind.low);
    else if (auto* integer = GetIntegerInputCtrl())
        integer->SetLong(std::lround(shown));
    else if (auto* floating = dynamic_cast<GUI::EditFloatingCtrlC*>(GetInputCtrl()))
        floating->SetDouble(shown);
    else
        dynamic_cast<GUI::EditUnitCtrlC&>(*GetInputCtrl()).SetValueStd(shown);
}

// Does not handle choices, so callers must deal with those first.
double NumberLineC::shownNumber() const
{
    if (const auto* integer = GetIntegerInputCtrl())
        return double(integer->GetLong());
    if (const auto* floating = dynamic_cast<const GUI::EditFloatingCtrlC*>(GetInputCtrl()))
        return floating->GetDouble();
    return dynamic_cast<const GUI::EditUnitCtrlC&>(*GetInputCtrl()).GetValueStd();
}

double NumberLineC::GetNumber() const
{
    if (const auto* choice = GetComboBoxInputCtrl())
        return m_oKind.low + choice->GetSelectedId();
    const double shown = shownNumber();
    // Converts first and then fills in the initial value, the reverse order of ShownFor.
    return OrInitial(m_oKind, m_oKind.number ? m_oKind.number(shown) : shown);
}

GUI::InputValidationC::ResultT NumberLineC::Validate()
{
    constexpr double ROUNDED = 1e-6;
    const ResultT result = ComboLineCtrlC::Validate();
    // Empty input and choices have no number to convert, so the result of the base class stands.
    if (result != RES_Valid || IsEmpty() || GetComboBoxInputCtrl())
        return result;
    const double shown = shownNumber();
    const double number = m_oKind.number ? m_oKind.number(shown) : shown;
    // Compares with a tolerance for rounding: a shown 5 that comes back as 5.0000005 is accepted.
    const bool comesBack = !m_oKind.shown || std::abs(m_oKind.shown(number) - shown) < ROUNDED;
    // Also refuses numbers that GetNumber would replace: with initial 1, an entered 0 would
    // silently become 1.
    return comesBack && OrInitial(m_oKind, number) == number ? RES_Valid : RES_Invalid;
}

}  // namespace FWK
