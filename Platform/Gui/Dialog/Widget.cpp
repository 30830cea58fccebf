/*
 * Gives widgets their search, focus and deletion, relying on the parent chain to reach the
 * surrounding dialog.
 */
#include "GUI_AppBase.h"
#include "GUI_TabbedDialog.h"
#include "OBS_Later.h"

namespace GUI {

WidgetC::~WidgetC()
{
    if (m_poParent)
        if (DialogC* page = m_poParent->dialog())
            page->forgetFocus(*this);
}

WidgetC* WidgetC::Find(long id, bool deep)
{
    WidgetC* found = nullptr;
    forEachChild([&](WidgetC& child) {
        // The visit cannot be stopped, so later children are skipped once something is found. A
        // child is tested before its own descendants.
        if (!found)
            found = child.GetId() == id ? &child : deep ? child.Find(id, true) : nullptr;
    });
    return found;
}

DialogC* WidgetC::dialog()
{
    for (WidgetC* widget = this; widget; widget = widget->m_poParent)
        if (auto* found = dynamic_cast<DialogC*>(widget))
            return found;
    return nullptr;
}

void WidgetC::Destroy()
{
    size_t level = 0;
    if (auto* const page = dynamic_cast<DialogC*>(this)) {
        // A host deletes its own dialogs, and a modal dialog is left alone. Otherwise the widget
        // is first taken from its tabs or parent, so that it is not deleted twice.
        if (page->owner()) {
            page->owner()->DestroyDialog(GetId());
            return;
        }
        if (page->isModal())
            return;
        level = page->level();
        if (TabbedDialogC* tabs = page->tabs())
            tabs->RemovePage(tabs->indexOf(*page));
    } else if (m_poParent) {
        // The level is read first, as takeChild may clear the parent.
        if (const DialogC* around = m_poParent->dialog())
            level = around->level();
        if (!m_poParent->takeChild(*this).release())
            return;
    }
    // Deletion waits because a handler of this widget may still be running.
    OBS::LaterAt(level, [this, alive = life()] {
        if (!alive.expired())
            delete this;
    });
}

bool WidgetC::hasFocusNow() const
{
    DialogC* const page = const_cast<WidgetC*>(this)->dialog();
    return page && page->focused() == this;
}

bool WindowC::SetFocus()
{
    DialogC* const page = dialog();
    // A dialog cannot take the focus within itself.
    return page && page != this && page->setFocusTo(this);
}

bool WindowC::IsWindowVisible()
{
    const DialogC* const page = dialog();
    return page && page->isShown() && isVisible();
}

}  // namespace GUI
