#pragma once

#include "GUI_ComboLine.h"
#include "GUI_StandardDialog.h"
#include "Tokens/common.h"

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

inline void FillChoice(GUI::ComboBoxCtrlC& box, ChoicesT choices)
{
    box.SetEmpty();
    for (const ChoiceT& choice : choices)
        box.AddItemTok(choice.text, 0, choice.value);
}

/** A page whose lines show values of a model and take them over again. */
template <class Model>
class SettingsPageC : public GUI::StandardDialogC {
public:
    explicit SettingsPageC(Model* model) : m_poModel(model) { SetCaptionTok(CONFIG_CAPTION_TOK); }

    void RefreshControls() override
    {
        for (const FieldT& field : m_vFields)
            field.show();
        showStates();
        StandardDialogC::RefreshControls();
    }

    void UpdateData() override
    {
        for (const FieldT& field : m_vFields)
            field.take();
        m_poModel->Modified();
    }

protected:
    Model& model() const { return *m_poModel; }

    GUI::ComboLineCtrlC* AddLine(GUI::InputControlT kind, unsigned short label)
    {
        auto* const line = new GUI::ComboLineCtrlC(kind, ++m_lLastLine);
        line->GetTextCtrl()->SetTextTok(label);
        AddCtrl(line);
        return line;
    }

    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices)
    {
        auto* const line = AddLine(GUI::IC_ComboBox, label);
        FillChoice(*line->GetComboBoxInputCtrl(), choices);
        return line;
    }

    /** A choice for the value that the two members of the model read and set. */
    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices, Get get, Set set)
    {
        using ValueT = std::decay_t<std::invoke_result_t<Get, Model&>>;
        auto* const line = AddChoice(label, choices);
        GUI::ComboBoxCtrlC* const box = line->GetComboBoxInputCtrl();
        AddField([this, box, get] { box->SetSelectedId(static_cast<short>(std::invoke(get, *m_poModel))); },
                 [this, box, set] {
                     if (!box->IsEmpty())
                         std::invoke(set, *m_poModel, static_cast<ValueT>(box->GetSelectedId()));
                 });
        return line;
    }

    /** The same for a value that stays where it is as long as the page. */
    template <class Value>
    requires(!std::is_member_pointer_v<Value>) GUI::ComboLineCtrlC* AddChoice(unsigned short label,
                                                                              ChoicesT choices, Value& value)
    {
        return AddChoice(
            label, choices, [&value](Model&) { return value; },
            [&value](Model&, Value chosen) { value = chosen; });
    }

    /** The same for a value of a part of the model. */
    template <class Part, class Get, class Set>
    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices, Part& part, Get get, Set set)
    {
        return AddChoice(
            label, choices, [&part, get](Model&) { return std::invoke(get, part); },
            [&part, set](Model&, const auto& value) { std::invoke(set, part, value); });
    }

    /** The line can be used while the choice is not 0: none, never, off. */
    void EnableBy(GUI::ComboLineCtrlC* choice, GUI::ComboLineCtrlC* line)
    {
        m_vStates.emplace_back(choice, line);
        choice->GetSubject()->Attach({this, &SettingsPageC::OnChosen}, life());
    }

    /** The same for a value of the item that the model calls m_oSettings. */
    template <class Item, class Value>
    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices, Value Item::*setting)
    {
        return AddChoice(
            label, choices, [setting](Model& model) { return model.m_oSettings.*setting; },
            [setting](Model& model, Value value) { model.m_oSettings.*setting = value; });
    }

    GUI::ComboLineCtrlC* AddYesNo(unsigned short label, auto&&... value)
    {
        return AddChoice(label, YES_NO_CHOICES, std::forward<decltype(value)>(value)...);
    }

    /** A whole number, or a number with a unit that is read and set in its standard unit. */
    GUI::ComboLineCtrlC* AddNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                   std::function<double()> get, std::function<void(double)> set)
    {
        auto* const line = AddLine(kind, label);
        if (auto* const whole = line->GetIntegerInputCtrl()) {
            whole->SetRange(std::lround(low), std::lround(high));
            AddField([whole, get] { whole->SetLong(std::lround(get())); },
                     [whole, set] { set(static_cast<double>(whole->GetLong())); });
        } else {
            auto* const number = static_cast<GUI::EditUnitCtrlC*>(line->GetInputCtrl());
            number->SetRangeStd(low, high);
            AddField([number, get] { number->SetValueStd(get()); },
                     [number, set] { set(number->GetValueStd()); });
        }
        return line;
    }

    /** The same for a number of a part of the model. */
    template <class Part, class Get, class Set>
    GUI::ComboLineCtrlC* AddNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                   Part& part, Get get, Set set)
    {
        return AddNumber(
            kind, label, low, high, [&part, get] { return double(std::invoke(get, part)); },
            [&part, set](double value) { std::invoke(set, part, value); });
    }

    /** The same for a number that stays where it is as long as the page; the page shows it by this unit. */
    template <class Value>
    GUI::ComboLineCtrlC* AddNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                   Value& value, double unit = 1)
    {
        return AddNumber(
            kind, label, low, high, [&value, unit] { return value / unit; },
            [&value, unit](double shown) {
                if constexpr (std::is_integral_v<Value>)
                    value = static_cast<Value>(std::llround(shown * unit));
                else
                    value = static_cast<Value>(shown * unit);
            });
    }

    /** A text of at most so many characters, which may be missing. */
    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddText(unsigned short label, unsigned short length, Get get, Set set)
    {
        auto* const line = AddLine(GUI::IC_String, label);
        auto* const input = line->GetStringInputCtrl();
        input->SetCharsCountMax(length);
        line->SetEmptyAllowed(true);
        AddField([this, input, get] { input->SetString(std::invoke(get, *m_poModel)); },
                 [this, input, set] { std::invoke(set, *m_poModel, input->GetString()); });
        return line;
    }

    void AddField(std::function<void()> show, std::function<void()> take)
    {
        m_vFields.push_back({std::move(show), std::move(take)});
    }

private:
    struct FieldT {
        std::function<void()> show;
        std::function<void()> take;
    };

    void OnChosen(unsigned short, unsigned long) { showStates(); }
    void showStates()
    {
        for (const auto& [choice, line] : m_vStates) {
            const bool on = choice->GetComboBoxInputCtrl()->GetSelectedId() != 0;
            line->SetCtrlState(on ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
        }
    }

    Model* m_poModel;
    std::vector<FieldT> m_vFields;
    std::vector<std::pair<GUI::ComboLineCtrlC*, GUI::ComboLineCtrlC*>> m_vStates;
    long m_lLastLine = 0;
};

}  // namespace FWK
