/*
 * Model of a calculator that works either with a stack (RPN) or with one input value and a pending
 * operation. Page and key select a table entry, which holds either a function of numbers or a
 * member function to call. Press runs that entry, and computed results go through put, which
 * refuses those that are missing or too large and otherwise updates the stack, or the input and
 * the formulas. Without a stack, a two-value key of the first page waits in m_poPending until
 * Enter brings the second value. The samples of the statistics are kept apart from both.
 */
#include "Tools/FWK_Calculator.h"

#include "CPI_Archive.h"
#include "MAT.h"
#include "Tokens/Tools.h"

#include <cmath>
#include <numbers>

namespace FWK {

namespace {

using SelfT = CalculatorModelC;

// Functions such as std::sqrt(-1) and std::asin(2) yield a NaN by themselves, so they need no
// check of their own. A NaN equals nothing, not even itself, so test for it with std::isnan as put
// does.
constexpr double NO_RESULT = std::numeric_limits<double>::quiet_NaN();
/** Below this a number counts as 0, and an angle as a multiple of a quarter turn. */
constexpr double NOTHING = 1e-12;
constexpr double TURN = 2 * std::numbers::pi;
/** Degrees, minutes and seconds take four decimals. */
constexpr const wchar_t* TO_THE_SECOND = L"%s (%1.4f) = %1.4f";

// The logarithm of 0 is minus infinity, which put would report as out of range. This makes it no
// result, as for negative numbers.
double WhenPositive(double value, double result) { return value > 0 ? result : NO_RESULT; }

}  // namespace

/** A key that computes with the value before, the value and one angle unit in radians, or does something
 * else. */
struct CalculatorModelC::KeyT {
    // 65535 marks a place without a key.
    unsigned short label = 65535;
    /** Values that a result replaces on the stack. */
    int drops = 0;
    // An entry with a label sets either compute or act. Press tries act first and then calls
    // compute without testing it for null.
    double (*compute)(double before, double value, double unit) = nullptr;
    ResultT (CalculatorModelC::*act)() = nullptr;
    // Receives label, value and result in this order. Keys with drops of 2 do not use it, because
    // their formula shows both values.
    const wchar_t* formula = L"%s (%1.3f) = %1.3f";
};

const CalculatorModelC::KeyT& CalculatorModelC::keyOf(int page, int key)
{
    constexpr KeyT NONE;
    // Static because the entries outlive the call: Press keeps the address of one in m_poPending
    // until a later Enter.
    static constexpr KeyT TABLE[PAGES][KEYS] = {
        {{ADD_TOK, 2, [](double y, double x, double) { return y + x; }},
         {SUBTRACT_TOK, 2, [](double y, double x, double) { return y - x; }},
         {MULTIPLY_TOK, 2, [](double y, double x, double) { return y * x; }},
         {DIVIDE_TOK, 2,
          [](double y, double x, double) { return std::abs(x) < NOTHING ? NO_RESULT : y / x; }},
         {CHANGE_SIGN_TOK, 0, [](double, double x, double) { return -x; }},
         {CLEAR_INPUT_TOK, 0, nullptr, &SelfT::clearInput}},
        {{ADD_SAMPLE_TOK, 0, nullptr, &SelfT::addSample},
         {REMOVE_SAMPLE_TOK, 0, nullptr, &SelfT::removeSample},
         {MEAN_TOK, 0, nullptr, &SelfT::mean},
         {DEVIATION_TOK, 0, nullptr, &SelfT::deviation},
         NONE,
         {CLEAR_SAMPLES_TOK, 0, nullptr, &SelfT::clearSamples}},
        {{SINE_TOK, 0, [](double, double x, double unit) { return std::sin(x * unit); }},
         {COSINE_TOK, 0, [](double, double x, double unit) { return std::cos(x * unit); }},
         {TANGENT_TOK, 0,
          [](double, double x, double unit) {
              // In floating point the cosine of 90 degrees is about 6e-17 rather than 0, so the
              // tangent would come out near 1.6e16 instead of having no result.
              return std::abs(std::cos(x * unit)) < NOTHING ? NO_RESULT : std::tan(x * unit);
          }},
         {ARC_SINE_TOK, 0, [](double, double x, double unit) { return std::asin(x) / unit; }},
         {ARC_COSINE_TOK, 0, [](double, double x, double unit) { return std::acos(x) / unit; }},
         {ARC_TANGENT_TOK, 0, [](double, double x, double unit) { return std::atan(x) / unit; }}},
        {{TO_DMS_TOK, 0,
          [](double, double x, double) { return MAT::ConvertAngle(x, MAT::ANGLE_DMS, MAT::ANGLE_DEGREE); },
          nullptr, TO_THE_SECOND},
         {FROM_DMS_TOK, 0,
          [](double, double x, double) { return MAT::ConvertAngle(x, MAT::ANGLE_DEGREE, MAT::ANGLE_DMS); },
          nullptr, TO_THE_SECOND},
         {PI_TOK, 0, nullptr, &SelfT::pi},
         NONE,
         {TO_RADIANS_TOK, 0, [](double, double x, double) { return x * TURN / 360; }},
         {FROM_RADIANS_TOK, 0, [](double, double x, double) { return x * 360 / TURN; }}},
        {{TO_POLAR_TOK, 0, nullptr, &SelfT::toPolar},
         {TO_RECTANGULAR_TOK, 0, nullptr, &SelfT::toRectangular},
         {SQUARE_ROOT_TOK, 1, [](double, double x, double) { return std::sqrt(x); }},
         {SQUARE_TOK, 1, [](double, double x, double) { return x * x; }},
         {RECIPROCAL_TOK, 1,
          [](double, double x, double) { return std::abs(x) < NOTHING ? NO_RESULT : 1 / x; }},
         {POWER_TOK, 2, [](double y, double x, double) { return std::pow(y, x); }}},
        {{LOGARITHM_TOK, 1, [](double, double x, double) { return WhenPositive(x, std::log10(x)); }},
         {POWER_OF_TEN_TOK, 1, [](double, double x, double) { return std::pow(10, x); }},
         {NATURAL_LOGARITHM_TOK, 1, [](double, double x, double) { return WhenPositive(x, std::log(x)); }},
         {POWER_OF_E_TOK, 1, [](double, double x, double) { return std::exp(x); }},
         NONE,
         {POWER_TOK, 2, [](double y, double x, double) { return std::pow(y, x); }}},
        {{STORE_VALUE_TOK, 0, nullptr, &SelfT::store},
         {RECALL_VALUE_TOK, 0, nullptr, &SelfT::recall},
         {EXCHANGE_TOK, 0, nullptr, &SelfT::exchange},
         {PREVIOUS_VALUE_TOK, 0, nullptr, &SelfT::previous},
         NONE,
         {CLEAR_ALL_TOK, 0, nullptr, &SelfT::clearAll}},
    };
    return TABLE[page][key];
}

// Gives the size of one angle unit in radians: 100 gon * TURN / 400 and 90 degrees * TURN / 360
// are both pi / 2. Functions of an angle multiply by it, their inverses divide by it.
double CalculatorConfigureModelC::GetRadians() const
{
    switch (m_AngleUnit) {
    case ANGLE_RADIAN:
        return 1;
    case ANGLE_GON:
        return TURN / 400;
    default:
        return TURN / 360;
    }
}

unsigned short CalculatorModelC::GetKeyTok(int key) const
{
    const unsigned short label = keyOf(m_iPage, key).label;
    // Without a stack these two keys show no label, and Press ignores them because it asks this
    // method first.
    const bool onStackOnly = label == CLEAR_INPUT_TOK || label == EXCHANGE_TOK;
    return onStackOnly && !IsRpn() ? 65535 : label;
}

unsigned short CalculatorModelC::GetHelpTok() const
{
    // The help tokens must follow each other in the order of the pages.
    return static_cast<unsigned short>(HELP_PAGE_1_TOK + m_iPage);
}

// Adding PAGES keeps the remainder from going negative: step -1 from page 0 gives PAGES - 1.
void CalculatorModelC::TurnPage(int step) { m_iPage = (m_iPage + step + PAGES) % PAGES; }

// Level 1 is the top of the stack. While a number is being typed or X is cleared, level 1 is not
// on the stack and reads as 0, and the others move up: with {5, 7} level 2 is then 7 instead of 5.
// Levels beyond the stack also read as 0.
double CalculatorModelC::GetLevel(int level, bool typing) const
{
    const int place = typing || m_bCleared ? level - 1 : level;
    const int count = static_cast<int>(m_vStack.size());
    return place < 1 || place > count ? 0 : m_vStack[static_cast<size_t>(count - place)];
}

// Number 1 is the latest formula. Numbers beyond the list give an empty text.
StringC CalculatorModelC::GetFormula(int number) const
{
    const int count = static_cast<int>(m_vsFormulas.size());
    return number > count ? StringC() : m_vsFormulas[static_cast<size_t>(count - number)];
}

// Takes a completed value. Without a stack it also finishes a pending key: after 12 and the add
// key, Enter(3) makes 15 the input and 3 the value before it.
CalculatorModelC::ResultT CalculatorModelC::Enter(double value)
{
    if (IsRpn())
        return put(value, 0, {});
    if (!m_poPending)
        return put(value, 0, StringC().Format(L"%1.5f", value));
    const double result = m_poPending->compute(m_dPendingValue, value, m_spConfig->GetRadians());
    const StringC formula = StringC().Format(L"%1.3f %s %1.3f = %1.3f", m_dPendingValue,
                                             StringC(0, m_poPending->label), value, result);
    const ResultT outcome = put(result, 0, formula);
    // After a failure, such as 12 divided by 0, the key stays pending and another second value can
    // follow. The operand is written here because put has just set m_dPrevious to the old input.
    if (outcome == RES_Done) {
        m_poPending = nullptr;
        m_dPrevious = value;
    }
    return outcome;
}

CalculatorModelC::ResultT CalculatorModelC::Begin(double value)
{
    const ResultT outcome = Enter(value);
    // Enter has checked the value by now, so both the stack and the input can start from it,
    // whichever mode is on.
    if (outcome == RES_Done) {
        m_vStack = {value};
        m_dInput = value;
    }
    return outcome;
}

CalculatorModelC::ResultT CalculatorModelC::Press(int key)
{
    const KeyT& pressed = keyOf(m_iPage, key);
    if (GetKeyTok(key) == 65535)
        return RES_Done;
    if (pressed.act)
        return (this->*pressed.act)();
    // The power keys on other pages also take two values, but they compute at once with the value
    // before.
    const bool needsSecond = m_iPage == 0 && pressed.drops == 2;
    if (IsRpn() || !needsSecond)
        return compute(pressed);
    // A second operation key replaces the pending one and keeps the first operand: 12, add,
    // multiply, 3 gives 36.
    if (!m_poPending) {
        m_dPendingValue = m_dInput;
        m_dInput = 0;
    }
    m_poPending = &pressed;
    return RES_Done;
}

CalculatorModelC::ResultT CalculatorModelC::compute(const KeyT& key)
{
    const double result = key.compute(valueBefore(), value(), m_spConfig->GetRadians());
    const StringC label(0, key.label);
    const StringC formula =
        key.drops == 2 ? StringC().Format(L"%1.3f %s %1.3f = %1.3f", valueBefore(), label, value(), result)
                       : StringC().Format(key.formula, label, value(), result);
    // Both operands are already in the formula here, as put overwrites them.
    return put(result, key.drops, formula);
}

/** The result becomes the value. Nothing changes when there is no result or when it is too large. */
CalculatorModelC::ResultT CalculatorModelC::put(double result, int drops, const StringC& formula)
{
    // This test has to come first: a NaN compares false with LARGEST and would pass the next one.
    // Infinity is caught there.
    if (std::isnan(result))
        return RES_NoResult;
    if (std::abs(result) > LARGEST)
        return RES_OutOfRange;
    if (IsRpn()) {
        // With drops of 1 a square turns {3} into {9}; with 0 the old value stays below the
        // result.
        drop(drops);
        m_vStack.push_back(result);
    } else {
        m_dPrevious = std::exchange(m_dInput, result);
        m_vsFormulas.push_back(formula);
    }
    return RES_Done;
}

/** Takes values off the stack. A cleared X counts as one of them, though the stack no longer has it. */
void CalculatorModelC::drop(int count)
{
    // The flag is reset even for a count of 0, so a new value takes the place of the cleared X.
    // With {5} and a cleared X, drop(2) removes just the 5.
    count -= std::exchange(m_bCleared, false) && count > 0 ? 1 : 0;
    m_vStack.resize(m_vStack.size() - std::min(m_vStack.size(), static_cast<size_t>(count)));
}

// Statistics

int CalculatorModelC::sampleCount() const
{
    int count = 0;
    for (const SampleT& sample : m_vSamples)
        count += sample.count;
    return count;
}

double CalculatorModelC::GetSumX() const
{
    double sum = 0;
    for (const SampleT& sample : m_vSamples)
        sum += sample.count * sample.x;
    return sum;
}

/** Computed from the differences to the first sample, so that coordinates of millions of metres keep their
 * millimetres. */
double CalculatorModelC::meanOfSamples() const
{
    // Needs a sample count other than 0. For 5000000.001 and 5000000.003 the distances are 0 and
    // 0.002, which gives 5000000.002.
    const double first = m_vSamples.front().x;
    double distances = 0;
    for (const SampleT& sample : m_vSamples)
        distances += sample.count * (sample.x - first);
    return first + distances / sampleCount();
}

/** The value joins the samples, or leaves them; the sum is the result. */
CalculatorModelC::ResultT CalculatorModelC::sample(int sign)
{
    const double x = value();
    if (sampleCount() + sign < 0)
        return RES_NoResult;
    const std::vector<SampleT> before = m_vSamples;
    // Removing a value cancels an equal sample. If there is none, an entry with count -1 is added
    // instead: 10 and 20 without 30 leave a count of 1 and a sum of 0.
    const auto same = std::ranges::find_if(
        m_vSamples, [&](const SampleT& one) { return one.x == x && one.count == -sign; });
    if (same != m_vSamples.end())
        m_vSamples.erase(same);
    else
        m_vSamples.push_back({x, sign});
    // Read before put, which pushes the sum and so moves the levels.
    const double y = IsRpn() ? GetLevel(2) : 0;
    const StringC label(0, sign > 0 ? ADD_SAMPLE_TOK : REMOVE_SAMPLE_TOK);
    const ResultT outcome = put(GetSumX(), 0, StringC().Format(L"%s %1.3f", label, x));
    if (outcome == RES_Done)
        m_dSumY += sign * y;
    else
        m_vSamples = before;
    return outcome;
}

CalculatorModelC::ResultT CalculatorModelC::mean()
{
    const double result = sampleCount() ? meanOfSamples() : NO_RESULT;
    return put(result, 0, StringC().Format(L"%s = %1.3f", StringC(0, MEAN_TOK), result));
}

CalculatorModelC::ResultT CalculatorModelC::deviation()
{
    const int count = sampleCount();
    double result = count == 0 ? NO_RESULT : value();
    if (count > 1) {
        const double mean = meanOfSamples();
        double squares = 0;
        for (const SampleT& sample : m_vSamples)
            squares += sample.count * (sample.x - mean) * (sample.x - mean);
        // Entries with count -1 can make the sum of squares negative, hence the lower bound of 0.
        // For 2, 4 and 6 the squares add up to 8, and the root of 8 / 2 is 2.
        result = std::sqrt(std::max(0.0, squares) / (count - 1));
    }
    return put(result, 0, StringC().Format(L"%s = %1.3f", StringC(0, DEVIATION_TOK), result));
}

CalculatorModelC::ResultT CalculatorModelC::clearSamples()
{
    m_vSamples.clear();
    m_dSumY = 0;
    return clearInput();
}

// Coordinates

CalculatorModelC::ResultT CalculatorModelC::toPolar()
{
    const double unit = m_spConfig->GetRadians();
    const double distance = std::hypot(value(), valueBefore());
    double angle = std::atan2(valueBefore(), value());
    // std::atan2 gives angles from minus to plus half a turn; negative ones are moved up by a
    // turn, so -45 degrees becomes 315.
    angle = (angle < 0 ? angle + TURN : angle) / unit;
    return putPair(angle, distance, StringC().Format(L"r = %1.3f  θ = %1.3f", distance, angle));
}

// Expects the pair as toPolar leaves it: the distance as the value, the angle before it.
CalculatorModelC::ResultT CalculatorModelC::toRectangular()
{
    const double angle = valueBefore() * m_spConfig->GetRadians();
    const double x = value() * std::cos(angle);
    const double y = value() * std::sin(angle);
    return putPair(y, x, StringC().Format(L"X = %1.3f  Y = %1.3f", x, y));
}

/** Stores two results at once: `first` becomes the value, `second` the one before it. */
CalculatorModelC::ResultT CalculatorModelC::putPair(double second, double first, const StringC& formula)
{
    // Checked before the first push, so that a refused pair does not leave half of itself on the
    // stack.
    if (std::abs(first) > LARGEST)
        return RES_OutOfRange;
    if (IsRpn()) {
        put(second, 0, {});
        return put(first, 0, {});
    }
    const ResultT outcome = put(first, 0, formula);
    // Has to follow put, which sets m_dPrevious to the old input.
    m_dPrevious = second;
    return outcome;
}

// Values

CalculatorModelC::ResultT CalculatorModelC::pi() { return Enter(std::numbers::pi); }

CalculatorModelC::ResultT CalculatorModelC::clearInput()
{
    // A second clear in a row takes nothing more off the stack.
    if (!m_bCleared)
        drop(1);
    m_bCleared = IsRpn();
    m_dInput = IsRpn() ? m_dInput : 0;
    return RES_Done;
}

CalculatorModelC::ResultT CalculatorModelC::store()
{
    m_dMemory = value();
    return RES_Done;
}

CalculatorModelC::ResultT CalculatorModelC::recall() { return Enter(m_dMemory); }

CalculatorModelC::ResultT CalculatorModelC::exchange()
{
    // Both levels are read before drop, which resets the cleared flag they depend on. With {5} and
    // a cleared X the stack becomes {0, 5}.
    const double x = GetLevel(1);
    const double y = GetLevel(2);
    drop(2);
    m_vStack.insert(m_vStack.end(), {x, y});
    return RES_Done;
}

CalculatorModelC::ResultT CalculatorModelC::previous() { return Enter(valueBefore()); }

// The stored memory value and the page are kept.
CalculatorModelC::ResultT CalculatorModelC::clearAll()
{
    m_vSamples.clear();
    m_dSumY = 0;
    m_vStack.clear();
    m_bCleared = false;
    m_dInput = 0;
    m_dPrevious = 0;
    m_poPending = nullptr;
    m_vsFormulas.clear();
    return RES_Done;
}

}  // namespace FWK
