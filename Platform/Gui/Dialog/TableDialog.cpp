/*
 * Lets a dialog own a single multi-column list that fills its whole room.
 */
#include "GUI_TableDialog.h"

#include "GUI_MessageDialog.h"

namespace GUI {

TableDialogC::~TableDialogC() = default;

bool TableDialogC::AddTable(ListMultiColCtrlC* list)
{
    if (!list)
        return false;
    // Resetting the pointer to the list it already holds would delete that list.
    if (list != m_upList.get())
        m_upList.reset(list);
    list->setParent(this);
    return true;
}

void TableDialogC::arrange(const RectT& room)
{
    DialogC::arrange(room);
    if (m_upList)
        m_upList->setRect(room);
}

void TableDialogC::forEachChild(const std::function<void(WidgetC&)>& visit)
{
    if (m_upList)
        visit(*m_upList);
}

std::unique_ptr<WidgetC> TableDialogC::takeChild(WidgetC& child)
{
    if (&child != m_upList.get())
        return nullptr;
    // Focus is dropped while the parent is still set, since the way to the dialog leads through
    // the parent.
    forgetFocus(child);
    child.setParent(nullptr);
    return std::move(m_upList);
}

long TableDialogModalC::Execute(WindowC*, bool) { return RunModal(*this); }

}  // namespace GUI
