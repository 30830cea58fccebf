/*
 * Shows a question with yes, no, both of these for all, and cancel, and turns the pressed key into
 * the answer.
 */
#include "AskForAll.h"

#include "GUI_MessageDialog.h"
#include "Tokens/Transfer.h"

namespace FWK {

bool AskForAll(unsigned long number, const StringC& text, std::optional<bool>& forAll, bool& cancelled)
{
    using GUI::MessageDialogC;
    // An answer for all needs no box; cancelled then keeps its value.
    if (forAll)
        return *forAll;
    MessageDialogC box;
    box.SetMessageTitle(MessageDialogC::MT_QUESTION, number);
    box.SetMessageStr(text);
    box.SetFunctionKey(KEY_F1, CANCEL_TOK);
    box.SetFunctionKey(KEY_F3, YES_ALL_TOK);
    box.SetFunctionKey(KEY_F4, BOX_YES_TOK);
    box.SetFunctionKey(KEY_F5, NO_ALL_TOK);
    box.SetFunctionKey(KEY_F6, BOX_NO_TOK);
    // A result that belongs to none of the five keys matches nothing below: it counts as a no and
    // leaves forAll empty.
    const unsigned long key = box.Execute() - MessageDialogC::OWN_KEY;
    cancelled = key == KEY_F1;
    const bool agrees = key == KEY_F3 || key == KEY_F4;
    if (key == KEY_F3 || key == KEY_F5)
        forAll = agrees;
    return agrees;
}

}  // namespace FWK
