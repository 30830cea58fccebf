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

/** Knows what is on the screen: the applications, the dialogs shown without an owner, the modal ones on top.
 */
class StageC {
public:
    static StageC& instance();

    struct ModalC {
        DialogC* dialog;
        OBS::NestedLoopC* loop;
    };

    /** What gets the keys. */
    ViewC active() const;
    /** The page that is painted: the one beneath the message boxes. */
    ViewC painted() const;

    /** From the top, without any closing call. */
    void deleteApplications();

    /** Brings to light what is visible now and hides what no longer is; true when something changed. */
    bool update();
    /** Hides every shown dialog that is this entry or lies in it. */
    void hideWithin(const AppBaseC::OpenC& entry);
    void hide(DialogC& dialog);
    void forget(DialogC& dialog);

    long runModal(DialogC& dialog);
    void endModal(DialogC& dialog);
    const std::vector<ModalC>& modals() const { return m_vModals; }

    std::vector<DialogC*> free;

private:
    StageC();

    static void enter(const AppBaseC& host, ViewC& view);
    static void enterDialog(DialogC& dialog, ViewC& view);
    ViewC base() const;
    std::vector<DialogC*> visible() const;
    void show(DialogC& dialog);

    std::vector<DialogC*> m_vShown;
    std::vector<ModalC> m_vModals;
};

/** The room of a page between title or tabs and message line or keys. */
RectT pageRoom(const ViewC& view, bool message);

}  // namespace GUI
