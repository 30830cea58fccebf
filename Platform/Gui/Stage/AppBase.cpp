#include "GUI_AppBase.h"

#include <algorithm>

#include "GUI_TabbedDialog.h"
#include "OBS_Later.h"
#include "Stage.h"

namespace GUI {

AppBaseC::AppBaseC() = default;

AppBaseC::AppBaseC(const AppBaseC& other) : m_ulType(other.m_ulType) {}

AppBaseC::~AppBaseC()
{
    if (m_poInDialog)
        std::erase(m_poInDialog->m_vHosts, this);
    m_vOpen.clear();
    m_mControllers.clear();
    m_mDialogs.clear();
}

size_t AppBaseC::level() const
{
    for (const AppBaseC* host = this; host; host = host->aboveHost())
        if (host->m_poInDialog)
            return host->m_poInDialog->level();
    return 0;
}

void AppBaseC::joinDialog()
{
    auto* const widget = dynamic_cast<WidgetC*>(this);
    DialogC* const dialog = widget ? widget->dialog() : nullptr;
    if (dialog == m_poInDialog)
        return;
    if (m_poInDialog)
        std::erase(m_poInDialog->m_vHosts, this);
    m_poInDialog = dialog;
    if (dialog)
        dialog->m_vHosts.push_back(this);
}

bool AppBaseC::AddController(long id, ControllerC* controller, bool active)
{
    if (!controller)
        return false;
    DestroyController(id);
    controller->m_poOwner = this;
    m_mControllers[id].reset(controller);
    return !active || SetActiveController(id);
}

bool AppBaseC::AddDialog(long id, DialogC* dialog, bool active)
{
    if (!dialog)
        return false;
    DestroyDialog(id);
    dialog->m_poOwner = this;
    dialog->SetId(id);
    m_mDialogs[id].reset(dialog);
    return !active || SetActiveDialog(id);
}

ControllerC* AppBaseC::GetController(long id) const
{
    const auto found = m_mControllers.find(id);
    return found == m_mControllers.end() ? nullptr : found->second.get();
}

DialogC* AppBaseC::GetDialog(long id) const
{
    const auto found = m_mDialogs.find(id);
    return found == m_mDialogs.end() ? nullptr : found->second.get();
}

bool AppBaseC::SetActiveController(long id, bool again)
{
    ControllerC* const controller = GetController(id);
    if (controller)
        choose({id, controller, nullptr}, again);
    return controller != nullptr;
}

bool AppBaseC::SetActiveDialog(long id, bool again)
{
    DialogC* const dialog = GetDialog(id);
    if (!dialog)
        return false;
    choose({id, nullptr, dialog}, again);
    if (m_bInitialising)
        dialog->initialise();
    return true;
}

ControllerC* AppBaseC::GetActiveController() const
{
    for (auto entry = m_vOpen.rbegin(); entry != m_vOpen.rend(); ++entry)
        if (entry->controller)
            return entry->controller;
    return nullptr;
}

long AppBaseC::GetActiveControllerID() const
{
    for (auto entry = m_vOpen.rbegin(); entry != m_vOpen.rend(); ++entry)
        if (entry->controller)
            return entry->id;
    return -1;
}

DialogC* AppBaseC::GetActiveDialog() const
{
    for (auto entry = m_vOpen.rbegin(); entry != m_vOpen.rend(); ++entry)
        if (entry->dialog)
            return entry->dialog;
    return nullptr;
}

bool AppBaseC::isOpen(const OpenC& entry) const
{
    return std::find(m_vOpen.begin(), m_vOpen.end(), entry) != m_vOpen.end();
}

void AppBaseC::open(const OpenC& entry)
{
    m_vOpen.push_back(entry);
    if (entry.dialog) {
        entry.dialog->m_bOpen = true;
        return;
    }
    ControllerC& controller = *entry.controller;
    if (controller.m_vOpen.empty() && (controller.m_oFirst.dialog || controller.m_oFirst.controller))
        static_cast<AppBaseC&>(controller).open(controller.m_oFirst);
}

void AppBaseC::choose(const OpenC& entry, bool again)
{
    joinDialog();
    if (!m_vOpen.empty() && m_vOpen.back() == entry) {
        if (again)
            comeToLifeLater(entry);
        return;
    }
    std::erase(m_vOpen, entry);
    if (!m_bAlive || m_bStarting) {
        // Nothing of it has been shown: the new choice takes the place of the earlier one of its kind.
        std::erase_if(m_vOpen, [&entry](const OpenC& old) {
            if (bool(old.dialog) != bool(entry.dialog))
                return false;
            if (old.dialog)
                old.dialog->m_bOpen = false;
            return true;
        });
    }
    open(entry);
    comeToLifeLater(entry);
}

void AppBaseC::comeToLifeLater(const OpenC& entry)
{
    // A host that is no application or controller has no beginning of its own.
    const bool alive = m_bAlive || m_poInDialog;
    if (!alive || std::find(m_vPending.begin(), m_vPending.end(), entry) != m_vPending.end())
        return;
    m_vPending.push_back(entry);
    OBS::LaterAt(level(), [this, life = hostLife(), entry] {
        if (life.expired())
            return;
        std::erase(m_vPending, entry);
        if (isOpen(entry))
            bringToLife(entry);
    });
}

void AppBaseC::bringToLife(const OpenC& entry)
{
    if (entry.dialog)
        entry.dialog->activate();
    else
        start(*entry.controller);
}

void AppBaseC::start(ControllerC& controller)
{
    const std::weak_ptr<void> life = controller.hostLife();
    controller.m_bAlive = false;
    controller.Run();
    if (life.expired())
        return;
    controller.m_bInitialising = true;
    if (!std::exchange(controller.m_bInitialised, true))
        controller.OnInitController();
    if (life.expired())
        return;
    controller.m_bStarting = true;
    controller.OnControllerActivated();
    if (!life.expired())
        controller.m_bStarting = false;
}

void AppBaseC::activateOpen()
{
    m_bAlive = true;
    const std::weak_ptr<void> life = hostLife();
    const std::vector<OpenC> entries = m_vOpen;
    DialogC* const dialog = GetActiveDialog();
    if (dialog)
        dialog->activate();
    if (life.expired())
        return;
    for (const OpenC& entry : entries)
        if (entry.controller && !entry.controller->m_bAlive)
            comeToLifeLater(entry);
}

AppBaseC::ClosingC AppBaseC::detach(const OpenC& entry)
{
    ClosingC closing{entry, {}, {}};
    if (entry.dialog) {
        entry.dialog->m_bOpen = false;
        for (AppBaseC* host : entry.dialog->m_vHosts)
            for (ClosingC& covering : host->detachAll())
                closing.contents.push_back(std::move(covering));
        return closing;
    }
    if (const TabbedControllerC* const tabbed = dynamic_cast<TabbedControllerC*>(entry.controller))
        for (const auto& page : tabbed->m_vPages)
            closing.pages.push_back(detach({0, page.get(), nullptr}));
    closing.contents = entry.controller->detachAll();
    return closing;
}

std::vector<AppBaseC::ClosingC> AppBaseC::detachAll()
{
    std::vector<ClosingC> closing;
    if (!m_vOpen.empty())
        m_oFirst = m_vOpen.front();
    m_bAlive = false;
    while (!m_vOpen.empty()) {
        const OpenC entry = m_vOpen.back();
        m_vOpen.pop_back();
        closing.push_back(detach(entry));
    }
    return closing;
}

void AppBaseC::tellClosed(const ClosingC& closing, long code)
{
    for (const ClosingC& page : closing.pages)
        tellClosed(page, code);
    for (const ClosingC& inner : closing.contents)
        tellClosed(inner, code);
    if (closing.entry.dialog)
        closing.entry.dialog->OnDialogClosed(code);
    else
        closing.entry.controller->OnControllerClosed(code);
}

void AppBaseC::closeEntry(const OpenC& wanted, long code)
{
    const auto found = std::find(m_vOpen.begin(), m_vOpen.end(), wanted);
    if (found == m_vOpen.end())
        return;
    const OpenC entry = *found;
    if (m_vOpen.size() == 1)
        m_oFirst = entry;
    m_vOpen.erase(found);
    OBS::LaterAt(level(), [this, life = hostLife(), closing = detach(entry), code] {
        if (!life.expired())
            finishClose(closing, code);
    });
}

void AppBaseC::finishClose(const ClosingC& closing, long code)
{
    const OpenC entry = closing.entry;
    const std::weak_ptr<void> life = hostLife();
    if (!isOpen(entry))
        StageC::instance().hideWithin(entry);
    tellClosed(closing, code);
    if (life.expired())
        return;
    m_oClosing = entry;
    if (entry.dialog)
        OnActiveDialogClosed(entry.id, code);
    else
        OnActiveControllerClosed(entry.id, code);
    if (life.expired())
        return;
    m_oClosing = {};
    if (!m_vOpen.empty())
        return;
    if (!m_poInDialog)
        endEmpty(code);
    else if (auto* const widget = dynamic_cast<WidgetC*>(this))
        widget->pagesClosed(code);
}

template <class T>
void AppBaseC::discard(std::unique_ptr<T> object, const OpenC& entry)
{
    std::erase_if(m_vOpen, [&entry](const OpenC& open) { return open == entry; });
    if (m_oFirst == entry)
        m_oFirst = {};
    if (m_oClosing == entry)
        return;
    OBS::LaterAt(level(), [entry, gone = std::shared_ptr<T>(std::move(object))]() mutable {
        StageC::instance().hideWithin(entry);
        gone.reset();
    });
}

bool AppBaseC::DestroyController(long id)
{
    const auto found = m_mControllers.find(id);
    if (found == m_mControllers.end())
        return false;
    std::unique_ptr<ControllerC> controller = std::move(found->second);
    m_mControllers.erase(found);
    const OpenC entry{id, controller.get(), nullptr};
    discard(std::move(controller), entry);
    return true;
}

bool AppBaseC::DestroyDialog(long id)
{
    const auto found = m_mDialogs.find(id);
    if (found == m_mDialogs.end())
        return false;
    std::unique_ptr<DialogC> dialog = std::move(found->second);
    m_mDialogs.erase(found);
    const OpenC entry{id, nullptr, dialog.get()};
    discard(std::move(dialog), entry);
    return true;
}

void AppBaseC::DestroyAllControllers()
{
    while (!m_mControllers.empty())
        DestroyController(m_mControllers.begin()->first);
}

void AppBaseC::DestroyAllDialogs()
{
    while (!m_mDialogs.empty())
        DestroyDialog(m_mDialogs.begin()->first);
}

}  // namespace GUI
