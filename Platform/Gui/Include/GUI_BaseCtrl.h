#pragma once

#include "GUI_InputValidation.h"
#include "GUI_Widget.h"
#include "OBS_Observer.h"

namespace GUI {

/** A control: it has a state, a place and a subject. Setting it by program never notifies. */
class BaseCtrlC : public WidgetC {
public:
    /** Grey; shown; takes the focus; can be changed. */
    enum CtrlStateT { CS_Disabled, CS_FocusUnable, CS_ReadOnly, CS_ReadWrite };

    /** What the subject notifies; the data is the id of the control, 0 for lists. */
    enum NotificationT : unsigned short {
        NTF_SELECTION_CHANGED = 1,
        NTF_ROW_ACCEPTED = 2,
        /** The user took an entry in the list of a choice, maybe the same again. */
        NTF_ENTRY_TAKEN = 3,
        NTF_LIST_WANTED = 4,
        NTF_EDIT_BEGIN = 5,
        NTF_EDIT_END = 6,
        NTF_ROW_MOVED = 9,
        NTF_SLIDER_MOVED = 11,
        NTF_BUTTON_PRESSED = 100
    };

    BaseCtrlC() = default;
    BaseCtrlC(short x, short y, short width, short height = 17) { setRect({x, y, width, height}); }

    /** An invisible line takes no room on its page. */
    virtual bool SetInvisible(bool invisible = true);
    virtual bool IsInvisible() const { return m_bInvisible; }
    virtual bool SetCtrlState(CtrlStateT state);
    virtual CtrlStateT GetCtrlState() const { return m_eState; }

    /** False when it cannot take the focus. */
    virtual bool SetFocus();
    virtual bool HasFocus() const { return hasFocusNow(); }

    /** Pixels of the screen; pages with lines choose the places themselves. */
    virtual bool SetPosition(short x, short y);
    virtual PointT GetPosition() const { return {GetSize().x, GetSize().y}; }

    virtual OBS::SubjectC* GetSubject() { return &m_oSubject; }

    bool isVisible() const override { return !IsInvisible(); }
    bool canTakeFocus() const override { return GetCtrlState() >= CS_ReadOnly; }

protected:
    void notify(NotificationT code);

private:
    CtrlStateT m_eState = CS_ReadWrite;
    bool m_bInvisible = false;
    OBS::SubjectC m_oSubject;
};

/** A control that holds a value. In a line it stands behind the colon, alone where it was put. */
class InputCtrlC : public BaseCtrlC, public InputValidationC {
public:
    using BaseCtrlC::BaseCtrlC;

    void writeTo(ScreenT& screen) override;
    /** Adds value, unit, cursor and open list. */
    virtual void writeValue(ScreenT::LineT& line) = 0;
    /** SetFocus and HasFocus of an input in a line are about the focus of the line. */
    bool SetFocus() override;
    bool HasFocus() const override;

protected:
    /** Where the value stands on the screen. */
    RectT valueRect() const;
};

/** A control whose choice is put into force by its page, not by itself. */
class ActivateSelectionI {
public:
    virtual ~ActivateSelectionI() = default;
    /** Both answer false when the choice is refused; the control has told the user why. */
    virtual bool Activate() { return true; }
    virtual bool ValidateActivate() { return true; }
};

}  // namespace GUI
