#include "GUI_AppBase.h"
#include "GUI_Dialog.h"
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
    if (auto* page = dynamic_cast<DialogC*>(this)) {
        if (page->owner())
            page->owner()->DestroyDialog(GetId());
        return;
    }
    if (!m_poParent)
        return;
    const size_t level = m_poParent->dialog() ? m_poParent->dialog()->level() : 0;
    std::shared_ptr<WidgetC> gone = m_poParent->takeChild(*this);
    OBS::LaterAt(level, [gone]() mutable { gone.reset(); });
}

bool WidgetC::hasFocusNow() const
{
    DialogC* const page = const_cast<WidgetC*>(this)->dialog();
    return page && page->focused() == this;
}

bool WindowC::SetFocus()
{
    DialogC* const page = dialog();
    return page && page != this && page->setFocusTo(this);
}

bool WindowC::IsWindowVisible()
{
    const DialogC* const page = dialog();
    return page && page->isShown() && isVisible();
}

}  // namespace GUI
