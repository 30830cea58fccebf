#pragma once

#include "Framework/FWK_Messages.h"

#include "GUI_BaseCtrl.h"
#include "GUI_Controller.h"
#include "GUI_Dialog.h"
#include "Tokens/common.h"

namespace FWK {

/** A page that the user fills in: CONT takes what is valid, stores it and closes. */
class FormControllerC : public GUI::ControllerC {
public:
    explicit FormControllerC(GUI::ControllerC* parent) : ControllerC(parent)
    {
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    void OnF1Pressed() override
    {
        GUI::BaseCtrlC* bad = nullptr;
        if (GetActiveDialog()->ValidateInput(bad) != GUI::InputValidationC::RES_Valid) {
            if (bad)
                bad->SetFocus();
            return;
        }
        GetActiveDialog()->UpdateData();
        if (Store())
            Close(EC_KEY_CONT);
    }

protected:
    /** False when it cannot be stored; the user then knows why. */
    virtual bool Store() = 0;
};

/** Removes it when the user wants that, and says so when it stays all the same. False when he does not. */
template <class Remove>
bool DeleteWhenWanted(const StringC& what, Remove remove)
{
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, what)) != GUI::MessageDialogC::MR_YES)
        return false;
    if (!remove())
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
    return true;
}

/** "the code ABC": the subject of a message. */
inline StringC Named(unsigned short kind, const StringC& name) { return StringC(0, kind) + L" " + name; }

}  // namespace FWK
