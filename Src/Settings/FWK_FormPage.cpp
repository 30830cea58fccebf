/*
 * Builds settings pages out of lines and keeps the functions that tie each line to its value. The
 * Add functions create a line and register a pair of functions: RefreshControls runs the first to
 * show values, UpdateData the second to store them. Every line also calls ShowStates when it
 * changes, which updates the lines that depend on others and those that are only shown.
 */
#include "Settings/FWK_FormPage.h"

#include "Settings/FWK_NewComboLine.h"

namespace FWK {

using GUI::ComboLineCtrlC;

namespace {

constexpr GUI::BaseCtrlC::NotificationT CHANGES[] = {
    GUI::BaseCtrlC::NTF_SELECTION_CHANGED, GUI::BaseCtrlC::NTF_EDIT_END, GUI::BaseCtrlC::NTF_SLIDER_MOVED};

}  // namespace

void FillChoice(GUI::ComboBoxCtrlC& box, ChoicesT choices)
{
    // Emptying first lets the same box be filled again with other choices.
    box.SetEmpty();
    for (const ChoiceT& choice : choices)
        box.AddItemTok(choice.text, 0, choice.value);
}

void FormPageC::RefreshControls()
{
    for (const BoundT& field : m_vFields)
        field.show();
    // Comes after the fields, because the states depend on the selections that have just been
    // shown.
    ShowStates();
}

// Does not validate; TakeOver checks the page before it calls this.
void FormPageC::UpdateData()
{
    for (const BoundT& field : m_vFields)
        field.take();
}

void FormPageC::AddField(std::function<void()> show, std::function<void()> take)
{
    m_vFields.push_back({std::move(show), std::move(take)});
}

ComboLineCtrlC* FormPageC::AddLine(GUI::InputControlT kind, unsigned short label)
{
    auto* const line = NewComboLine(kind, label, ++m_lLastLine);
    AddCtrl(line);
    for (const auto event : CHANGES)
        When(event, line, [this] { ShowStates(); });
    return line;
}

// Registers no field, so UpdateData leaves the value alone. The getter runs again at each
// ShowStates, which keeps the text in line with the model.
ComboLineCtrlC* FormPageC::AddShown(unsigned short label, std::function<StringC()> get)
{
    auto* const line = AddLine(GUI::IC_String, label);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    m_vShown.emplace_back(line, std::move(get));
    return line;
}

ComboLineCtrlC* FormPageC::AddChoice(unsigned short label, ChoicesT choices)
{
    auto* const line = AddLine(GUI::IC_ComboBox, label);
    FillChoice(*line->GetComboBoxInputCtrl(), choices);
    return line;
}

ComboLineCtrlC* FormPageC::addChoice(unsigned short label, ChoicesT choices, std::function<short()> get,
                                     std::function<void(short)> set)
{
    auto* const line = AddChoice(label, choices);
    GUI::ComboBoxCtrlC* const box = line->GetComboBoxInputCtrl();
    AddField([box, get = std::move(get)] { box->SetSelectedId(get()); },
             [box, set = std::move(set)] {
                 // A value that the choice does not offer stays as it is.
                 if (!box->IsEmpty())
                     set(box->GetSelectedId());
             });
    return line;
}

// Keeps a reference to flags, which must outlive the page. With flags 5 and flag 4 the line shows
// 1; choosing 0 leaves 1, and choosing 1 again gives 5. The other bits are untouched.
ComboLineCtrlC* FormPageC::AddFlag(unsigned short label, std::uint8_t& flags, unsigned flag)
{
    return addChoice(
        label, YES_NO_CHOICES, [&flags, flag] { return static_cast<short>((flags & flag) != 0); },
        [&flags, flag](short on) { flags = static_cast<std::uint8_t>(on ? flags | flag : flags & ~flag); });
}

ComboLineCtrlC* FormPageC::addNumber(GUI::InputControlT kind, unsigned short label, double low, double high,
                                     std::function<double()> get, std::function<void(double)> set)
{
    auto* const line = AddLine(kind, label);
    // A null pointer here means that the line is not an integer input. The other branch then casts
    // without a check, so kind has to be an integer or a unit input.
    if (auto* const whole = line->GetIntegerInputCtrl()) {
        whole->SetRange(std::lround(low), std::lround(high));
        // Whole numbers are rounded on showing: 2.6 appears as 3, and UpdateData hands back 3.
        AddField([whole, get = std::move(get)] { whole->SetLong(std::lround(get())); },
                 [whole, set = std::move(set)] { set(static_cast<double>(whole->GetLong())); });
    } else {
        auto* const number = static_cast<GUI::EditUnitCtrlC*>(line->GetInputCtrl());
        number->SetRangeStd(low, high);
        AddField([number, get = std::move(get)] { number->SetValueStd(get()); },
                 [number, set = std::move(set)] { set(number->GetValueStd()); });
    }
    return line;
}

// The lambdas hold a reference to text, so it has to live as long as the page.
ComboLineCtrlC* FormPageC::AddText(unsigned short label, unsigned short length, StringC& text)
{
    return addText(
        label, length, [&text] { return text; }, [&text](const StringC& entered) { text = entered; });
}

ComboLineCtrlC* FormPageC::addText(unsigned short label, unsigned short length, std::function<StringC()> get,
                                   std::function<void(const StringC&)> set)
{
    auto* const line = AddLine(GUI::IC_String, label);
    GUI::EditStringCtrlC* const input = line->GetStringInputCtrl();
    input->SetCharsCountMax(length);
    line->SetEmptyAllowed(true);
    AddField([input, get = std::move(get)] { input->SetString(get()); },
             [input, set = std::move(set)] { set(input->GetString()); });
    return line;
}

void FormPageC::When(GUI::BaseCtrlC::NotificationT event, GUI::BaseCtrlC* line, std::function<void()> handler)
{
    // The subject keeps a pointer to the listener. Holding it by unique_ptr keeps its address the
    // same when the vector grows.
    ListenerT& listener = *m_vListeners.emplace_back(std::make_unique<ListenerT>());
    listener.event = event;
    listener.handler = std::move(handler);
    line->GetSubject()->Attach({&listener, &ListenerT::OnEvent}, listener.GetLife());
}

// Unlike When, this holds the handler back while the line's input is invalid. A control without
// validation triggers it at each event.
void FormPageC::WhenChanged(GUI::BaseCtrlC* line, const std::function<void()>& handler)
{
    auto* const input = dynamic_cast<GUI::InputValidationC*>(line);
    for (const auto event : CHANGES)
        When(event, line, [input, handler] {
            if (!input || input->Validate() == GUI::InputValidationC::RES_Valid)
                handler();
        });
}

// Only notes the pair; the state changes at the next ShowStates. The choice must be a combo box
// line, as its box is read there.
void FormPageC::EnableBy(ComboLineCtrlC* choice, ComboLineCtrlC* line)
{
    m_vEnabled.emplace_back(choice, line);
}

void FormPageC::ShowStates()
{
    // Id 0 closes the dependent line and any other id opens it. If a line is listed under two
    // choices, the later pair decides.
    for (const auto& [choice, line] : m_vEnabled)
        line->SetCtrlState(StateIf(choice->GetComboBoxInputCtrl()->GetSelectedId() != 0));
    for (const auto& [line, get] : m_vShown)
        line->GetStringInputCtrl()->SetString(get());
}

}  // namespace FWK
