/*
 * Shows a bitmap that runs a command on Enter or a tap. The control owns the command, and its size
 * follows the bitmap.
 */
#include "GUI_Icon.h"

#include "GUI_Input.h"
#include "RSC_BitmapManager.h"

namespace GUI {

IconC::IconC(short x, short y, int bitmap) : BaseCtrlC(x, y, 0, 0) { ChangeBitmap(bitmap); }

void IconC::SetCommand(std::unique_ptr<UTL::CommandI> command) { m_upCommand = std::move(command); }

// An unknown bitmap changes nothing, so the icon keeps its old picture and size; in the
// constructor that means a size of 0 by 0.
bool IconC::ChangeBitmap(int bitmap)
{
    const RSC::BitmapManagerC& bitmaps = *RSC::BitmapManagerC::Instance();
    if (bitmaps.GetWidth(bitmap) == RSC::BitmapManagerC::UNKNOWN)
        return false;
    m_iBitmap = bitmap;
    setRect({GetSize().x, GetSize().y, static_cast<short>(bitmaps.GetWidth(bitmap)),
             static_cast<short>(bitmaps.GetHeight(bitmap))});
    return true;
}

void IconC::writeTo(ScreenT& screen)
{
    ScreenT::ItemT item;
    item.id = GetId();
    item.bitmap = m_iBitmap;
    item.rect = GetSize();
    item.enabled = GetCtrlState() != CS_Disabled;
    item.selected = HasFocus();
    screen.items.push_back(item);
}

// Without a command, or while the command can't be executed, this does nothing; handleKey still
// reports Enter as used.
void IconC::run()
{
    if (GetCtrlState() != CS_Disabled && m_upCommand && m_upCommand->CanExecute())
        m_upCommand->Execute();
}

bool IconC::handleKey(wchar_t key)
{
    if (key == KEYCODE_ENTER)
        run();
    return key == KEYCODE_ENTER;
}

void IconC::handleTap(PointT) { run(); }

}  // namespace GUI
