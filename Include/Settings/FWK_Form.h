#pragma once

#include "Framework/FWK_Messages.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_Dialog.h"
#include "Tokens/common.h"

namespace FWK {

/** Whether all entries are valid. The first that is not has the focus then, and the message line names it. */
bool IsValid(GUI::DialogC& page);

/** The same. When all entries are valid, the page also takes them over (UpdateData). */
bool TakeOver(GUI::DialogC& page);

/** As IsValid, but a box names the entry. */
bool IsComplete(GUI::DialogC& page);

/** Leads the user to a line that is empty or refused; a box names it. */
void AskFor(GUI::ComboLineCtrlC& line);

/** Whether the line holds an entry that cannot be stored. Empty lines and lines that cannot be edited never
 * do. */
bool IsRefused(GUI::ComboLineCtrlC& line);

/** The first refused line on any of the tabs, or null. */
GUI::ComboLineCtrlC* FindRefused(const GUI::TabbedDialogC& pages);

/** Whether a tab has a refused line. That line then has the focus, and the message line names it. */
bool ShowRefused(GUI::TabbedDialogC& pages);

/** A page that the user fills in: CONT, or STORE, takes it over, stores it and closes. */
class FormControllerC : public GUI::ControllerC {
public:
    explicit FormControllerC(GUI::ControllerC* parent = nullptr, unsigned short key = CONT_TOK);

    void OnF1Pressed() override;

protected:
    /** False when the user has to change something first; they have been told what. */
    virtual bool Store() { return true; }
};

/** Checks the name of a record: no two records of a list have the same. False when no name was entered or
 * another record has it. The user is then told why, and the line has the focus. */
bool AcceptsName(GUI::ComboLineCtrlC* line, bool isTaken);

/** Puts the focus on the first line of a page, or of its first tab: the name, which was refused. */
void FocusName(GUI::DialogC& page);

/** Asks the user whether to delete something, and calls `remove`. When `remove` fails, a message says so.
 * False when the user does not want to delete it. */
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
