/*
 * Starts and closes a controller according to its place: one without a host gets an application of
 * its own, which AppMgntC puts on the stack, while one behind tabs passes a close on to the tabbed
 * dialog.
 */
#include "GUI_Controller.h"

#include "GUI_Application.h"
#include "GUI_TabbedDialog.h"

namespace GUI {

ControllerC::ControllerC(const ControllerC& other)
    : AppBaseC(other), ModelHandlerC(other), FunctionKeyEventI(other), m_poApplication(other.m_poApplication),
      m_poParent(other.m_poParent), m_oTitle(other.m_oTitle), m_ulTxtApplication(other.m_ulTxtApplication)
{
}

AppBaseC* ControllerC::aboveHost() const { return m_poTabs ? static_cast<AppBaseC*>(m_poTabs) : m_poOwner; }

void ControllerC::Run()
{
    if (aboveHost())
        return;
    auto* const application = new SingleControllerAppC;
    // The type has to be set before the start, since SetActiveApp announces the application by its
    // type.
    application->SetType(GetType());
    application->SetController(this);
    AppMgntC::SetActiveApp(application);
}

bool ControllerC::Close(long code, bool ask)
{
    if (m_poTabs)
        return m_poTabs->Close(code, ask);
    const OpenC entry{0, this, nullptr};
    // A control that is a controller as well stays: only what it has opened closes.
    const bool isOpenNow = aroundDialog() ? !open().empty() : m_poOwner && m_poOwner->isOpen(entry);
    // Nothing open counts as closed, so the user is not asked.
    if (!isOpenNow)
        return true;
    if (ask && !confirmAll())
        return false;
    if (aroundDialog())
        closeAll(code);
    else
        m_poOwner->closeEntry(entry, code);
    return true;
}

void ControllerC::endEmpty(long code) { Close(code); }

}  // namespace GUI
