/*
 * Holds the basic state changes of controls and reports their events through the subject. An input
 * control within a combo line leaves the focus to that line, and any other asks its dialog.
 */
#include "GUI_BaseCtrl.h"

#include "GUI_ComboLine.h"
#include "GUI_Dialog.h"

namespace GUI {

bool BaseCtrlC::SetInvisible(bool invisible)
{
    m_bInvisible = invisible;
    return true;
}

bool BaseCtrlC::SetCtrlState(CtrlStateT state)
{
    m_eState = state;
    return true;
}

bool BaseCtrlC::SetFocus()
{
    DialogC* const page = dialog();
    // Without a dialog there is nothing to focus, and the answer is false.
    return page && page->setFocusTo(this);
}

bool BaseCtrlC::SetPosition(short x, short y)
{
    setRect({x, y, GetSize().width, GetSize().height});
    return true;
}

void BaseCtrlC::notify(NotificationT code)
{
    GetSubject()->Notify(code, static_cast<unsigned long>(GetId()));
}

void InputCtrlC::writeTo(ScreenT& screen)
{
    ScreenT::LineT line;
    line.id = GetId();
    line.state = GetCtrlState();
    line.focus = HasFocus();
    line.rect = GetSize();
    // The derived control adds its value to the line already filled with id, state, focus and
    // size.
    writeValue(line);
    screen.lines.push_back(line);
}

bool InputCtrlC::SetFocus()
{
    auto* const line = dynamic_cast<ComboLineCtrlC*>(parent());
    return line ? line->SetFocus() : BaseCtrlC::SetFocus();
}

bool InputCtrlC::HasFocus() const
{
    const auto* const line = dynamic_cast<ComboLineCtrlC*>(parent());
    return line ? line->HasFocus() : BaseCtrlC::HasFocus();
}

RectT InputCtrlC::valueRect() const
{
    const auto* const line = dynamic_cast<ComboLineCtrlC*>(parent());
    if (!line)
        return GetSize();
    // Within a combo line the value begins at the colon and takes the remaining width.
    RectT rect = line->GetSize();
    rect.x = static_cast<short>(rect.x + line->GetColonPosition());
    rect.width = static_cast<short>(rect.width - line->GetColonPosition());
    return rect;
}

}  // namespace GUI
