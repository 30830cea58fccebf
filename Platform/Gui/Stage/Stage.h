#pragma once

#include <vector>

#include "GUI_Application.h"
#include "GUI_TabbedDialog.h"
#include "OBS_Later.h"

namespace GUI {

/** What the user works with now, from the inside out; the function keys are looked up in this order. */
struct ViewC {
    DialogC* page = nullptr;
    /** The controller behind the tab shown. */
    ControllerC* pageController = nullptr;
    TabbedDialogC* frame = nullptr;
    ControllerC* controller = nullptr;
    ApplicationC* application = nullptr;
};

/** Gives the page and its tabs their places between title and message line or keys. */
void arrange(const ViewC& view);

/** What the page says in the message line. */
StringC messageOf(const ViewC& view);

/** Knows what is on the screen: the applications, the dialogs shown without an owner, the modal ones on top.
 */
class StageC {
public:
    static StageC& instance();

    /** What gets the keys: the topmost modal dialog, else the active page. */
    ViewC active() const;
    /** The page on the screen, beneath the message boxes. */
    ViewC painted() const;
    /** The topmost page beneath all modal dialogs. */
    ViewC base() const;

    /** Shows the dialogs that have become visible and hides those that no longer are; true when something
     * changed. */
    bool update();
    /** Hides every shown dialog that is this entry or lies in it. */
    void hideWithin(const AppBaseC::OpenC& entry);
    void hide(DialogC& dialog);
    void forget(DialogC& dialog);

    long runModal(DialogC& dialog);
    void endModal(DialogC& dialog);
    /** The topmost modal dialog, null when none is open. */
    DialogC* modal() const { return m_vModals.empty() ? nullptr : m_vModals.back().dialog; }

    /** Each modal dialog that the user sees has a number of its own; 0 while there is none. */
    unsigned long question() const;
    /** The topmost modal dialog shows nothing: a handler waits in it. */
    bool isWaiting() const { return modal() && isWait(*modal()); }

    /** Deletes all applications from the top one down, without telling them that they close. */
    void deleteApplications();

    /** Dialogs that were shown without an owner (DialogC::Show), the topmost last. */
    std::vector<DialogC*> free;
    /** What the page said when the message of the desktop came. */
    StringC saidBefore;

private:
    struct ModalC {
        DialogC* dialog;
        OBS::NestedLoopC* loop;
        /** The dialogs that were shown when this one opened. They stay shown until it has closed. */
        std::vector<DialogC*> beneath;
        unsigned long number;
    };

    StageC();

    static bool isWait(const DialogC& dialog);
    static void enter(AppBaseC& host, ViewC& view);
    static void enterDialog(DialogC& dialog, ViewC& view);
    std::vector<DialogC*> visible() const;
    void show(DialogC& dialog);
    void dropFrom(std::vector<DialogC*>& shown, DialogC& dialog);

    std::vector<DialogC*> m_vShown;
    std::vector<ModalC> m_vModals;
    unsigned long m_ulQuestions = 0;
    ViewC m_oPainted;
};

}  // namespace GUI
