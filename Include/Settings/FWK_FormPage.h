#pragma once

#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"
#include "Tokens/common.h"
#include "UTL_Files.h"

#include <cmath>
#include <functional>
#include <span>

namespace FWK {

/** An entry of a choice and the value that it stands for. */
struct ChoiceT {
    unsigned short text;
    short value;
};
using ChoicesT = std::span<const ChoiceT>;

inline constexpr ChoiceT YES_NO_CHOICES[] = {{NO_CHOICE_TOK, 0}, {YES_CHOICE_TOK, 1}};

void FillChoice(GUI::ComboBoxCtrlC& box, ChoicesT choices);

/** A line that can be used now, or a grey one. */
inline GUI::BaseCtrlC::CtrlStateT StateIf(bool usable)
{
    return usable ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled;
}

/**
 * A page whose lines show values and take them over again. Each line is bound to its value where it is added:
 * to a variable, or to a part of the model with two members that read and set it. The variable or part has to
 * live as long as the page.
 */
class FormPageC : public GUI::StandardDialogC {
public:
    /** Shows the values. */
    void RefreshControls() override;
    /** Takes them over. */
    void UpdateData() override;

protected:
    // Lines

    GUI::ComboLineCtrlC* AddLine(GUI::InputControlT kind, unsigned short label);

    /** A text to read, which may follow from other lines. */
    GUI::ComboLineCtrlC* AddShown(unsigned short label, std::function<StringC()> get);

    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices);

    template <class Value>
    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices, Value& value)
    {
        return addChoice(
            label, choices, [&value] { return static_cast<short>(value); },
            [&value](short chosen) { value = static_cast<Value>(chosen); });
    }

    template <class Part, class Get, class Set>
    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices, Part& part, Get get, Set set)
    {
        using ValueT = std::decay_t<std::invoke_result_t<Get, Part&>>;
        return addChoice(
            label, choices, [&part, get] { return static_cast<short>(std::invoke(get, part)); },
            [&part, set](short chosen) { std::invoke(set, part, static_cast<ValueT>(chosen)); });
    }

    GUI::ComboLineCtrlC* AddYesNo(unsigned short label, auto&&... value)
    {
        return AddChoice(label, YES_NO_CHOICES, std::forward<decltype(value)>(value)...);
    }

    /** Yes while the flag is set. */
    GUI::ComboLineCtrlC* AddFlag(unsigned short label, std::uint8_t& flags, unsigned flag);

    /** A whole number, or a number with a unit, such as a length, which the variable holds in the standard
     * unit. When the variable counts in another unit, `unit` is the factor: 1000 for a variable in
     * milliseconds and a line in seconds. */
    template <class Value>
    GUI::ComboLineCtrlC* AddNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                   Value& value, double unit = 1)
    {
        return addNumber(
            kind, label, low, high, [&value, unit] { return value / unit; },
            [&value, unit](double entered) {
                if constexpr (std::is_integral_v<Value>)
                    value = static_cast<Value>(std::llround(entered * unit));
                else
                    value = static_cast<Value>(entered * unit);
            });
    }

    template <class Part, class Get, class Set>
    GUI::ComboLineCtrlC* AddNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                   Part& part, Get get, Set set)
    {
        constexpr bool isWhole = std::is_integral_v<std::decay_t<std::invoke_result_t<Get, Part&>>>;
        // A whole number is rounded as the line shows it.
        return addNumber(
            kind, label, low, high, [&part, get] { return double(std::invoke(get, part)); },
            [&part, set](double entered) {
                std::invoke(set, part, isWhole ? std::nearbyint(entered) : entered);
            });
    }

    /** A text of at most `length` characters, which may be empty. */
    GUI::ComboLineCtrlC* AddText(unsigned short label, unsigned short length, StringC& text);

    /** The same for a text in a field of fixed length. */
    template <class Char, std::size_t N>
    GUI::ComboLineCtrlC* AddText(unsigned short label, Char (&text)[N])
    {
        return addText(
            label, N - 1, [&text] { return StringC(text); },
            [&text](const StringC& entered) {
                if constexpr (std::is_same_v<Char, char>)
                    UTL::UnicodeToAscii(entered, text);
                else
                    UTL::AsciiToUnicode(entered.ToNarrow().c_str(), text);
            });
    }

    template <class Part, class Get, class Set>
    GUI::ComboLineCtrlC* AddText(unsigned short label, unsigned short length, Part& part, Get get, Set set)
    {
        return addText(
            label, length, [&part, get] { return StringC(std::invoke(get, part)); },
            [&part, set](const StringC& entered) { std::invoke(set, part, entered); });
    }

    /** For a line of another kind: `show` puts the value into the line, `take` reads it from there. */
    void AddField(std::function<void()> show, std::function<void()> take);

    // What depends on other lines

    /** The line can be used while the choice is not 0: none, never, off. */
    void EnableBy(GUI::ComboLineCtrlC* choice, GUI::ComboLineCtrlC* line);

    /** Makes lines usable or grey, and refreshes texts that follow from other lines. Called whenever the page
     * has shown its values, and after each change by the user. */
    virtual void ShowStates();

    /** Calls the handler when the user has changed the line and the entry is valid. */
    void WhenChanged(GUI::BaseCtrlC* line, const std::function<void()>& handler);
    /** Calls the handler when the line notifies another event. */
    void When(GUI::BaseCtrlC::NotificationT event, GUI::BaseCtrlC* line, std::function<void()> handler);

private:
    struct BoundT {
        std::function<void()> show;
        std::function<void()> take;
    };

    struct ListenerT : OBS::CommandC {
        void OnEvent(unsigned short code, unsigned long)
        {
            if (code == event)
                handler();
        }

        unsigned short event = 0;
        std::function<void()> handler;
    };

    GUI::ComboLineCtrlC* addChoice(unsigned short label, ChoicesT choices, std::function<short()> get,
                                   std::function<void(short)> set);
    GUI::ComboLineCtrlC* addNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                   std::function<double()> get, std::function<void(double)> set);
    GUI::ComboLineCtrlC* addText(unsigned short label, unsigned short length, std::function<StringC()> get,
                                 std::function<void(const StringC&)> set);

    std::vector<BoundT> m_vFields;
    /** Choices and the lines that go with them. */
    std::vector<std::pair<GUI::ComboLineCtrlC*, GUI::ComboLineCtrlC*>> m_vEnabled;
    std::vector<std::pair<GUI::ComboLineCtrlC*, std::function<StringC()>>> m_vShown;
    std::vector<std::unique_ptr<ListenerT>> m_vListeners;
    long m_lLastLine = 0;
};

}  // namespace FWK
