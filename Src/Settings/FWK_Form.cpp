#include "Settings/FWK_Form.h"

#include "Framework/FWK_MessageInfo.h"

#include "GUI_TabbedDialog.h"

namespace FWK {

bool TakeOver(GUI::DialogC& page)
{
    GUI::BaseCtrlC* bad = nullptr;
    if (page.ValidateInput(bad) != GUI::InputValidationC::RES_Valid) {
        if (bad)
            bad->SetFocus();
        return false;
    }
    page.UpdateData();
    return true;
}

bool IsComplete(GUI::DialogC& page)
{
    GUI::BaseCtrlC* bad = nullptr;
    if (page.ValidateInput(bad) == GUI::InputValidationC::RES_Valid)
        return true;
    // The box says it.
    page.ShowMsgStr(StringC());
    if (auto* const line = dynamic_cast<GUI::ComboLineCtrlC*>(bad)) {
        const StringC name = line->GetTextCtrl()->GetTextStr();
        if (line->IsEmpty())
            ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, name));
        else
            ShowMessageBox(MsgInfoC::eMsgTypeError, MSG_NR_NO_PARAMETER_ENTERED,
                           MsgInfoC(StringC().Format(StringC(0, BAD_ENTRY_MSG_TOK), name)));
        bad->SetFocus();
    }
    return false;
}

FormControllerC::FormControllerC(GUI::ControllerC* parent, unsigned short key) : ControllerC(parent)
{
    SetFunctionKey(KEY_F1, key);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void FormControllerC::OnF1Pressed()
{
    if (TakeOver(*GetActiveDialog()) && Store())
        Close(EC_KEY_CONT);
}

bool AcceptsName(GUI::ComboLineCtrlC* line, bool isTaken)
{
    const StringC name = line->GetStringInputCtrl()->GetString();
    if (!name.IsEmpty() && !isTaken)
        return true;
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
    first.setFocusTo(first.focusable().front());
}

}  // namespace FWK
