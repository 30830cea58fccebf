/*
 * Draws and drives a push button that can have an editable line below it. writeTo puts the button
 * on the screen first and then lets the base class add the line; keys and taps press the button
 * only while no editing is under way.
 */
#include "GUI_EditButton.h"

#include "GUI_Input.h"

namespace GUI {

namespace {

constexpr short LINE_HEIGHT = 17;

}  // namespace

EditButtonCtrlC::EditButtonCtrlC(short x, short y, short width, ButtonModeT, bool secondLine)
    : EditStringCtrlC(x, y, width, secondLine ? 2 * LINE_HEIGHT : LINE_HEIGHT), m_bSecondLine(secondLine)
{
}

bool EditButtonCtrlC::SetFirstLineStr(const StringC& text)
{
    m_sFirst = text;
    return true;
}

void EditButtonCtrlC::writeTo(ScreenT& screen)
{
    ScreenT::ItemT button;
    button.id = GetId();
    button.text = m_sFirst;
    button.rect = GetSize();
    button.rect.height = LINE_HEIGHT;
    button.button = true;
    button.enabled = GetCtrlState() != CS_Disabled;
    button.selected = HasFocus();
    screen.items.push_back(button);
    const bool isBlank = GetCtrlState() != CS_ReadWrite && GetSecondLineStr().IsEmpty();
    if (!m_bSecondLine || isBlank)
        return;
    EditStringCtrlC::writeTo(screen);
    // The base class has just appended its line, so back() is that one. It moves down by the
    // height of the button and keeps one of the control's two line heights.
    RectT& rect = screen.lines.back().rect;
    rect.y = static_cast<short>(rect.y + LINE_HEIGHT);
    rect.height = LINE_HEIGHT;
}

bool EditButtonCtrlC::handleKey(wchar_t key)
{
    if (isEditing() || key != KEYCODE_ENTER)
        return m_bSecondLine && EditStringCtrlC::handleKey(key);
    notify(NTF_BUTTON_PRESSED);
    return true;
}

void EditButtonCtrlC::handleTap(PointT)
{
    if (GetCtrlState() != CS_Disabled && !isEditing())
        notify(NTF_BUTTON_PRESSED);
}

}  // namespace GUI
