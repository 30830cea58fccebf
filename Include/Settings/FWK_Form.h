#pragma once

#include "Framework/FWK_Messages.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_Dialog.h"
#include "Tokens/common.h"

namespace FWK {

/** Whether all entries are valid. The first that is not has the focus then, and the message line names it. */
bool IsValid(GUI::DialogC& page);

/** The same, and takes over what the user entered when they are. */
bool TakeOver(GUI::DialogC& page);

/** As IsValid, but a box names the entry. */
bool IsComplete(GUI::DialogC& page);

/** Leads the user to a line that is empty or refused; a box names it. */
void AskFor(GUI::ComboLineCtrlC& line);

/** Whether the line holds what cannot be stored. An empty one does not, nor one that cannot be edited. */
bool IsRefused(GUI::ComboLineCtrlC& line);

/** The first such line behind the tabs, or null. */
GUI::ComboLineCtrlC* FindRefused(const GUI::TabbedDialogC& pages);

/** Whether there is one: it has the focus then, and the message line names it. */
bool ShowRefused(GUI::TabbedDialogC& pages);

/** A page that the user fills in: CONT, or STORE, takes it over, stores it and closes. */
class FormControllerC : public GUI::ControllerC {
public:
    explicit FormControllerC(GUI::ControllerC* parent = nullptr, unsigned short key = CONT_TOK);

    void OnF1Pressed() override;

protected:
    /** False when the user has to change something; they then know what. */
    virtual bool Store() { return true; }
};

/** Records of one list have different names. False when none was entered or another record has it: the user
 * then knows why, and the line has the focus. */
bool AcceptsName(GUI::ComboLineCtrlC* line, bool isTaken);

/** For a page, or pages, that begin with a name which was refused. */
void FocusName(GUI::DialogC& page);

/** Removes it when the user wants that, and says so when it stays all the same. False when they do not. */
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
