/*
 * Checks the input of settings pages, takes it over and leads the user to the line that needs
 * attention. IsValid, TakeOver and IsComplete work on one page, while FindRefused and ShowRefused
 * search all tabs. FormControllerC uses TakeOver when F1 is pressed.
 */
#include "Settings/FWK_Form.h"

#include "GUI_TabbedDialog.h"

namespace FWK {

bool IsValid(GUI::DialogC& page)
{
    GUI::BaseCtrlC* bad = nullptr;
    const bool isValid = page.ValidateInput(bad) == GUI::InputValidationC::RES_Valid;
    if (bad)
        bad->SetFocus();
    return isValid;
}

bool TakeOver(GUI::DialogC& page)
{
    // UpdateData runs only after a successful check, so invalid input does not reach the model.
    const bool isValid = IsValid(page);
    if (isValid)
        page.UpdateData();
    return isValid;
}

bool IsComplete(GUI::DialogC& page)
{
    GUI::BaseCtrlC* bad = nullptr;
    if (page.ValidateInput(bad) == GUI::InputValidationC::RES_Valid)
        return true;
    // The box of AskFor says it in place of the message line.
    page.ShowMsgStr(StringC());
    if (auto* const line = dynamic_cast<GUI::ComboLineCtrlC*>(bad))
        AskFor(*line);
    return false;
}

void AskFor(GUI::ComboLineCtrlC& line)
{
    // An empty line gets the message that a parameter is missing, with its label. For a filled
    // line the reason for the refusal replaces that text.
    MsgDefC message(MSG_NR_NO_PARAMETER_ENTERED, 0, line.GetTextCtrl()->GetTextStr());
    if (!line.IsEmpty())
        message.SetMsgText(line.refusal(line.GetTextCtrl()->GetTextStr()));
    ShowMessage(message);
    line.SetFocus();
}

// Empty lines and lines that cannot be edited do not count as refused.
bool IsRefused(GUI::ComboLineCtrlC& line)
{
    return line.GetCtrlState() == GUI::BaseCtrlC::CS_ReadWrite && !line.IsEmpty() &&
           line.Validate() != GUI::InputValidationC::RES_Valid;
}

GUI::ComboLineCtrlC* FindRefused(const GUI::TabbedDialogC& pages)
{
    for (int index = 0; index < pages.GetPageCount(); ++index)
        if (GUI::DialogC* const page = pages.GetDialogAtTabIndex(index))
            for (GUI::WidgetC* const widget : page->focusable())
                if (auto* const line = dynamic_cast<GUI::ComboLineCtrlC*>(widget); line && IsRefused(*line))
                    return line;
    return nullptr;
}

bool ShowRefused(GUI::TabbedDialogC& pages)
{
    GUI::ComboLineCtrlC* const line = FindRefused(pages);
    if (line) {
        // The tab is selected first, since the line may be on a page that is not shown.
        pages.SelectPage(pages.indexOf(*line->dialog()));
        line->SetFocus();
        line->dialog()->ShowMsgStr(line->refusal(line->GetTextCtrl()->GetTextStr()));
    }
    return line;
}

FormControllerC::FormControllerC(GUI::ControllerC* parent, unsigned short key) : ControllerC(parent)
{
    SetFunctionKey(KEY_F1, key);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void FormControllerC::OnF1Pressed()
{
    // Store is called only for valid input, and the form stays open if either step fails.
    if (TakeOver(*GetActiveDialog()) && Store())
        Close(EC_KEY_CONT);
}

bool AcceptsName(GUI::ComboLineCtrlC* line, bool isTaken)
{
    const StringC name = line->GetStringInputCtrl()->GetString();
    if (!name.IsEmpty() && !isTaken)
        return true;
    // An empty name is reported as missing even if isTaken is set.
    ShowMessage(name.IsEmpty() ? MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, line->GetTextCtrl()->GetTextStr())
                               : MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
    line->SetFocus();
    return false;
}

void FocusName(GUI::DialogC& page)
{
    auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(&page);
    if (tabs)
        tabs->SelectPage(0);
    GUI::DialogC& first = tabs ? *tabs->GetDialogAtTabIndex(0) : page;
    // Expects at least one focusable control on the page; the first one gets the focus.
    first.setFocusTo(first.focusable().front());
}

}  // namespace FWK
