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

/** Knows what is on the screen: the applications, the dialogs shown without an owner, the modal ones on top.
 */
class StageC {
public:
    static StageC& instance();

    /** What gets the keys. */
    ViewC active() const;
    /** The page on the screen, beneath the message boxes. */
    ViewC painted() const;
    /** What lies on top beneath all modal dialogs. */
    ViewC base() const;

    /** Brings to light what is visible now and hides what no longer is; true when something changed. */
    bool update();
    /** Hides every shown dialog that is this entry or lies in it. */
    void hideWithin(const AppBaseC::OpenC& entry);
    void hide(DialogC& dialog);
    void forget(DialogC& dialog);

    long runModal(DialogC& dialog);
    void endModal(DialogC& dialog);
    /** The topmost one, null when none is open. */
    DialogC* modal() const { return m_vModals.empty() ? nullptr : m_vModals.back().dialog; }

    /** Each modal dialog that the user sees has a number of its own; 0 while there is none. */
    unsigned long question() const;
    /** The topmost modal dialog shows nothing: a handler waits in it. */
    bool isWaiting() const { return modal() && isWait(*modal()); }

    /** From the top, without any closing call. */
    void deleteApplications();

    std::vector<DialogC*> free;

private:
    struct ModalC {
        DialogC* dialog;
        OBS::NestedLoopC* loop;
        /** What was shown when it opened stays so until it has closed. */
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
