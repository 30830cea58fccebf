#include "GUI_Controller.h"

#include "GUI_Application.h"
#include "GUI_TabbedDialog.h"

namespace GUI {

void ControllerC::SetTitleTok(unsigned long application, unsigned short token)
{
    m_ulTitleApplication = application;
    m_unTitle = token;
    m_sTitle = StringC();
}

void ControllerC::SetTitleStr(const StringC& text)
{
    m_sTitle = text;
    m_unTitle = 0xFFFF;
}

StringC ControllerC::GetTitleStr() const
{
    return m_sTitle.IsEmpty() ? StringC(m_ulTitleApplication, m_unTitle) : m_sTitle;
}

AppBaseC* ControllerC::aboveHost() const
{
    return m_poTabs ? static_cast<AppBaseC*>(m_poTabs) : m_poOwner;
}

void ControllerC::Run()
{
    if (aboveHost())
        return;
    auto* const application = new SingleControllerAppC;
    application->SetType(GetType());
    application->SetController(this);
    AppMgntC::SetActiveApp(application);
}

bool ControllerC::Close(long code, bool ask)
{
    if (m_poTabs)
        return m_poTabs->Close(code, ask);
    const OpenC entry{0, this, nullptr};
    if (!m_poOwner || !m_poOwner->isOpen(entry))
        return true;
    if (ask && !confirmAll())
        return false;
    m_poOwner->closeEntry(entry, code);
    return true;
}

void ControllerC::endEmpty(long code)
{
    Close(code);
}

}  // namespace GUI
