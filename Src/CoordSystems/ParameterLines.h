#pragma once

#include "GUI_StandardDialog.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace FWK {

/** How a number of a parameter set stands on a page. */
struct NumberKindT {
    unsigned short label;
    GUI::InputControlT input;
    double low = 0;
    double high = 0;
    int decimals = -1;
    /** What is shown for a number, and the number for what is shown; null: the number itself. */
    double (*shown)(double number) = nullptr;
    double (*number)(double shown) = nullptr;
    /** Takes the place of a number that was never set. */
    double initial = 0;
    /** A choice between these texts; the number is the place of the one chosen, counted from `low`. */
    std::array<unsigned short, 2> choices{};
};

/** Whether the user could enter the number on such a line. */
bool IsWithinLimits(const NumberKindT& kind, double number);

/** A line with such a number. */
class NumberLineC : public GUI::ComboLineCtrlC {
public:
    NumberLineC(const NumberKindT& kind, long id);

    const NumberKindT* GetKind() const { return &m_oKind; }

    void SetNumber(double number);
    double GetNumber() const;

    /** Refuses also 61 minutes, and a scale of 0. */
    ResultT Validate() override;

private:
    double shownNumber() const;

    const NumberKindT& m_oKind;
};

/** One number of a parameter set; without a kind, a gap between lines. */
template <class Parameters>
struct ParameterT {
    const NumberKindT* kind = nullptr;
    double (*get)(const Parameters&) = nullptr;
    /** Null for a number that follows from others. */
    void (*set)(Parameters&, double) = nullptr;
};

/** The parameter that a class of parameter sets reads and writes with these functions. */
template <class Parameters, auto get, auto set>
constexpr ParameterT<Parameters> Parameter(const NumberKindT& kind)
{
    return []<class Set, class Value>(const NumberKindT& of, void (Set::*)(const Value&)) {
        return ParameterT<Parameters>{
            &of,
            [](const Parameters& from) {
                return static_cast<double>((static_cast<const Set&>(from).*get)());
            },
            [](Parameters& to, double number) { (static_cast<Set&>(to).*set)(static_cast<Value>(number)); }};
    }(kind, set);
}

/** Whether the user could enter all of them. */
template <class Parameters>
bool AreWithinLimits(std::span<const ParameterT<Parameters>> table, const Parameters& parameters)
{
    return std::ranges::all_of(table, [&parameters](const ParameterT<Parameters>& parameter) {
        return !parameter.set || IsWithinLimits(*parameter.kind, parameter.get(parameters));
    });
}

/** The lines of one class of parameter sets on a page. */
template <class Parameters>
class ParameterLinesC {
public:
    using TableT = std::span<const ParameterT<Parameters>>;

    /** Adds the lines to the page, which owns them. Lines built before are removed. */
    void Build(GUI::StandardDialogC& page, TableT table)
    {
        std::ranges::for_each(m_vLines, &GUI::WidgetC::Destroy);
        std::ranges::for_each(m_vGaps, &GUI::WidgetC::Destroy);
        m_vLines.clear();
        m_vGaps.clear();
        m_oTable = table;
        for (const auto& [kind, get, set] : table) {
            if (!kind) {
                m_vGaps.push_back(page.InsertEmptyLineHalf());
                continue;
            }
            m_vLines.push_back(new NumberLineC(*kind, long(m_vLines.size()) + FIRST_ID));
            if (!set)
                m_vLines.back()->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
            page.AddCtrl(m_vLines.back());
        }
    }

    /** Null when the page has no line of this kind. */
    NumberLineC* GetLine(const NumberKindT& kind) const
    {
        const auto found = std::ranges::find(m_vLines, &kind, &NumberLineC::GetKind);
        return found == m_vLines.end() ? nullptr : *found;
    }

    void Show(const Parameters& parameters) const
    {
        forEach([&](NumberLineC& line, const ParameterT<Parameters>& parameter) {
            line.SetNumber(parameter.get(parameters));
        });
    }

    void Read(Parameters& parameters) const
    {
        forEach([&](const NumberLineC& line, const ParameterT<Parameters>& parameter) {
            if (parameter.set)
                parameter.set(parameters, line.GetNumber());
        });
    }

private:
    /** The ids of these lines begin behind those of the lines for name and kind. */
    static constexpr long FIRST_ID = 10;

    template <class Work>
    void forEach(const Work& work) const
    {
        auto line = m_vLines.begin();
        for (const auto& parameter : m_oTable)
            if (parameter.kind)
                work(**line++, parameter);
    }

    TableT m_oTable;
    std::vector<NumberLineC*> m_vLines;
    std::vector<GUI::WindowC*> m_vGaps;
};

}  // namespace FWK
